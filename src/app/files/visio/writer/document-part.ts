/*
 * Writes the document part: settings, colours, font names, style sheets and the sheet of the
 * document itself. The style sheets come in ready as XML and the fonts as a set, while the
 * document's own cells and user rows are filled into a new sheet here. The caller's `rowText`
 * turns the document's private row into the text that is kept in the file.
 */
import type { Doc } from '../../../core/types/index.ts';
import { docRow, PRIVATE_ROWS, type PrivateRow } from '../private-rows.ts';
import { NAMESPACES, VISIO_DECLARATION } from './namespaces.ts';
import { sheetUserRows } from './page-sheet.ts';
import { attributes, type Cells, Sheet } from './sheet.ts';
import type { StyleSheets } from './style-sheets.ts';

const SETTINGS: [string, number][] = [
  ['DynamicGridEnabled', 1],
  ['ProtectStyles', 0],
  ['ProtectShapes', 0],
  ['ProtectMasters', 0],
  ['ProtectBkgnds', 0],
];

/** Settings, fonts and style sheets; `fonts` are those that all other parts use. */
export function documentPart(
  doc: Doc,
  sheets: StyleSheets,
  fonts: ReadonlySet<string>,
  rowText: (row: PrivateRow) => string | undefined,
): string {
  const heads = attributes({
    TopPage: 0,
    DefaultTextStyle: 1,
    DefaultLineStyle: 1,
    DefaultFillStyle: 1,
    DefaultGuideStyle: 3,
  });
  const settings =
    '<GlueSettings>9</GlueSettings><SnapSettings>65847</SnapSettings><SnapExtensions>34</SnapExtensions><SnapAngles/>' +
    SETTINGS.map(([name, value]) => `<${name}>${value}</${name}>`).join('');
  // The set is read at this moment, so a font that is added to it afterwards gets no entry. Faces
  // differ in their name only; the ranges, character sets and flags are the same for each.
  const faces = [...fonts].map(
    NameU =>
      `<FaceName${attributes({ NameU, UnicodeRanges: '-536870145 1073786111 1 0', CharSets: '536871071 0', Flags: 325 })}/>`,
  );
  const names = attributes({
    ...{ NameU: 'TheDoc', IsCustomNameU: 1, Name: 'TheDoc', IsCustomName: 1 },
    ...{ LineStyle: 0, FillStyle: 0, TextStyle: 0 },
  });
  return (
    `${VISIO_DECLARATION}<VisioDocument ${NAMESPACES}><DocumentSettings${heads}>${settings}</DocumentSettings>` +
    `<Colors><ColorEntry IX='24' RGB='#000000'/></Colors><FaceNames>${faces.join('')}</FaceNames>` +
    `<StyleSheets>${sheets.xml}</StyleSheets>` +
    `<DocumentSheet${names}>${documentSheet(doc, rowText(docRow(doc))).xml}</DocumentSheet></VisioDocument>`
  );
}

/**
 * `own` is the text of the private row. Without it, or when it is empty, the sheet has no such
 * row.
 */
function documentSheet(doc: Doc, own: string | undefined): Cells {
  const sheet = new Sheet();
  for (const name of ['OutputFormat', 'LockPreview', 'AddMarkup', 'ViewMarkup']) sheet.set(name, 0);
  for (const name of ['DocLockReplace', 'NoCoauth', 'DocLockDuplicatePage']) sheet.set(name, 0, 'BOOL');
  sheet.set('PreviewQuality', 0).set('PreviewScope', 0).set('DocLangID', 'en-US');
  const section = sheet.section('User');
  // The document's user rows go into the section first, and the private row is added to the same
  // section after them.
  sheetUserRows(section, doc);
  if (own) section.row({ n: PRIVATE_ROWS.doc }).set('Value', own, 'STR').set('Prompt', '');
  return sheet;
}
