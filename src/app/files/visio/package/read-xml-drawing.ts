/*
 * Reads a drawing held in one XML text and returns the document with its kind, masters and
 * warnings. The steps share one context and run in a fixed order: colours, fonts and styles go in
 * first, then masters, then pages, and finishPages gets the states that addPages made. The
 * finished document passes through soundDoc last.
 */
import { newDoc } from '../../../core/model/create.ts';
import { keepMaster } from '../../../core/model/keep-master.ts';
import { soundDoc } from '../../../core/records/sound.ts';
import type { XmlElement } from '../../../lib/plain-xml.ts';
import { parseXml } from '../../../lib/xml.ts';
import type { ImportResult } from '../import-result.ts';
import { addMasters, addPages, finishPages, makeMasters } from './build-drawing.ts';
import { VisioImportContext } from './import-context.ts';
import { readRawMaster, readRawPage } from './raw-page.ts';
import { attr, childElement, childElements, readStyleLinks } from './raw-shape.ts';
import { kindOf } from './read-package.ts';
import { readUserCells } from './sheet-user-cells.ts';
import { readXmlSheet } from './xml-sheet.ts';

/** Reads a Visio drawing, stencil or template that is one XML text. */
export function readVdx(text: string, name = ''): ImportResult {
  const root = rootOf(text);
  const context = new VisioImportContext(newDoc());
  context.doc.theme = context.docTheme;
  context.readColors(root);
  for (const list of ['Fonts', 'FaceNames']) {
    for (const font of childElement(root, list)?.children ?? []) {
      const face = attr(font, 'Name') || 'Arial';
      // Each face is stored under its ID and under its own name, so either can be looked up. A
      // font without a name counts as Arial.
      context.fonts.set(attr(font, 'ID') ?? '', face);
      context.fonts.set(face, face);
    }
  }
  for (const sheet of childElements(childElement(root, 'StyleSheets'), 'StyleSheet')) {
    const id = attr(sheet, 'ID') ?? '';
    context.styles.set(id, { id, name: attr(sheet, 'NameU') ?? '', ...readStyleLinks(sheet), ...readXmlSheet(sheet) });
  }
  const sheet = childElement(root, 'DocumentSheet');
  const user = sheet ? readUserCells(readXmlSheet(sheet)) : {};
  if (Object.keys(user).length) context.doc.user = user;
  const pageOf = (element: XmlElement) => readRawPage(element, element, undefined, readXmlSheet);
  const kind = kindOf(name);
  const list = childElements(childElement(root, 'Masters'), 'Master');
  const raw = list.map(element => readRawMaster(element, pageOf(element)));
  addMasters(context, raw);
  // Only a stencil has its masters built here. For other kinds the list stays empty, and the loop
  // that keeps masters below does nothing.
  const masters = kind === 'stencil' ? makeMasters(context, raw) : [];
  const states = addPages(context, childElements(childElement(root, 'Pages'), 'Page').map(pageOf));
  finishPages(context, states);
  for (const master of masters) keepMaster(context.doc, master);
  const { warnings, incomplete } = context;
  return {
    doc: soundDoc(context.doc),
    kind,
    masters,
    warnings: [...warnings],
    ...(incomplete && { incomplete }),
    ...(states.size === 0 && { lacksPages: true }),
  };
}

function rootOf(text: string): Element {
  let root: Element | undefined;
  // Only excessive nesting gets its own message. After any other parse error `root` stays
  // undefined.
  try {
    root = parseXml(text).documentElement;
  } catch (error) {
    // Else the message below says it in the user's words.
    if (/excessive (?:node nesting|depth)/i.test(String(error)))
      throw new Error('Something in it is nested too deeply.');
  }
  // This catches both a failed parse and well-formed XML with another root. The local name is
  // compared, so a namespace prefix makes no difference.
  if (root?.localName !== 'VisioDocument') throw new Error('This file is not a Visio XML drawing.');
  return root;
}
