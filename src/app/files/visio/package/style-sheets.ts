import { isEqual } from '../../../core/equal.ts';
import { styleSheetStyle } from '../../../core/style/sheet.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { Doc, Shape, Style, StyleSheet } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { PLAIN_PAGE } from './page-look.ts';
import type { RawShape, VisioStyleSheet } from './raw-shape.ts';
import { readVisioStyle } from './read-style.ts';
import { restoredStyle } from './restore-style.ts';
import { toldStyle } from './told-style.ts';

/** Sheets that every file has; nobody made them. */
const BUILT_IN =
  /^(?:no style|normal|none|text only|connector|guide|theme|basic|callout|flow normal|flow connector|flow ?chart|visio \d+|.*\.\d+)$/i;

/** What the program itself wrote about a style sheet. */
const ownStyleOf = ({ ownStyles }: VisioImportContext, { name }: VisioStyleSheet): StyleSheet | undefined =>
  ownStyles.find(style => style.name === name);

export const isBuiltInStyle = (context: VisioImportContext, sheet: VisioStyleSheet): boolean =>
  BUILT_IN.test(sheet.name) && !ownStyleOf(context, sheet);

export const styleIdOf = (context: VisioImportContext, sheet: VisioStyleSheet): string =>
  ownStyleOf(context, sheet)?.id ?? `vst${sheet.id}`;

const KINDS = ['text', 'line', 'fill'] as const;

/** The parts of a style that each kind of style sheet gives. */
const PARTS = { text: ['char', 'para', 'block'], line: ['line'], fill: ['fill', 'effects'] } as const;

/** Takes away what a style sheet gives anyway, so that the sheet keeps its hold. */
function dropGiven(style: Style, given: Style, parts: readonly (keyof Style)[]): void {
  for (const part of parts) {
    const own: object | undefined = style[part];
    const below: object | undefined = given[part];
    if (!own || !below) continue;
    if (part === 'fill') {
      if (isEqual(own, below)) delete style.fill;
      continue;
    }
    const left = Object.entries(own).filter(([key, value]) => !isEqual(value, (below as Record<string, unknown>)[key]));
    if (left.length) Object.assign(style, { [part]: Object.fromEntries(left) });
    else delete style[part];
  }
}

/** The document's style sheet for one of the file; it is made when it is first asked for. */
export function styleSheetFromVisio(context: VisioImportContext, sheet: VisioStyleSheet): StyleSheet {
  const { doc, styles } = context;
  const id = styleIdOf(context, sheet);
  const known = doc.styles?.find(style => style.id === id);
  if (known) return known;

  const isOn = (kind: string) => sheet.cells.get(`Enable${kind}Props`)?.v !== '0';
  const links = { lineStyle: sheet.id, fillStyle: sheet.id, textStyle: sheet.id };
  const whole: Style = readVisioStyle(context, { cells: new Map(), sections: new Map(), ...links }, [], PLAIN_PAGE);
  const own = ownStyleOf(context, sheet);
  const style = own ? restoredStyle(toldStyle(sheet, whole), own.style, themeOf(doc)) : whole;
  const made: StyleSheet = {
    id,
    name: sheet.name || `Style ${sheet.id}`,
    includes: { text: isOn('Text'), line: isOn('Line'), fill: isOn('Fill') },
    style,
  };
  if (own && KINDS.every(kind => Boolean(own.includes[kind]) === made.includes[kind])) made.includes = own.includes;
  if (sheet.cells.get('HideForApply')?.v === '1') made.hidden = true;
  // Entered first, so that sheets based on each other come to an end.
  doc.styles = [...(doc.styles ?? []), made];

  const parent = KINDS.map(kind => styles.get(sheet[`${kind}Style`] ?? '')).find(
    found => found && found !== sheet && !isBuiltInStyle(context, found),
  );
  if (parent) {
    const { id: basedOn } = styleSheetFromVisio(context, parent);
    if (!leadsTo(doc, basedOn, id)) {
      made.basedOn = basedOn;
      if (own) return made;
      for (const parts of Object.values(PARTS)) dropGiven(style, styleSheetStyle(doc, basedOn), parts);
    }
  }
  return made;
}

function leadsTo(doc: Doc, from: string, to: string): boolean {
  const passed = new Set<string>();
  for (let id: string | undefined = from; id && !passed.has(id); ) {
    if (id === to) return true;
    passed.add(id);
    id = doc.styles?.find(style => style.id === id)?.basedOn;
  }
  return false;
}

/** Gives the shape the style sheets that it names itself, unless they are built in. */
export function applyStyleRefs(context: VisioImportContext, raw: RawShape, shape: Shape): void {
  for (const kind of KINDS) {
    const sheet = context.styles.get(raw[`${kind}Style`] ?? '');
    if (!sheet || isBuiltInStyle(context, sheet)) continue;
    const { id } = styleSheetFromVisio(context, sheet);
    shape.styleRefs = { ...shape.styleRefs, [kind]: id };
    if (shape.style) dropGiven(shape.style, styleSheetStyle(context.doc, id), PARTS[kind]);
  }
}
