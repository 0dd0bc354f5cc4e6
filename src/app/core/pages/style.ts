import { isEqual } from '../equal.ts';
import { withFields, without } from '../fields.ts';
import type {
  BlockStyle,
  CharStyle,
  Effects,
  FillStyle,
  LineStyle,
  Page,
  ParaStyle,
  Shape,
  Style,
} from '../types/index.ts';
import { plain } from '../update.ts';

/** Formatting that a group hands on to everything in it. */
const SHARED: ReadonlySet<keyof Style> = new Set(['char', 'para', 'fill', 'line']);

/** All in a shape that takes on its formatting: members that are protected from that keep theirs, and what is in them. */
export const formattedMembers = (page: Pick<Page, 'shapes'>, id: string): string[] =>
  (page.shapes[id]?.children ?? []).flatMap(member =>
    page.shapes[member]?.prot?.group ? [] : [member, ...formattedMembers(page, member)],
  );

/**
 * Writes values into one section of the local style of shapes; an undefined value takes the old one away, and null the
 * whole section. Shapes protected against formatting are left out, members of a group are not.
 */
export function setStyle<Section extends keyof Style>(
  page: Page,
  ids: readonly string[],
  section: Section,
  values: Style[Section] | null,
  { replace = false }: { replace?: boolean } = {},
): void {
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape || shape.prot?.format) continue;
    const members = shape.kind === 'group' && SHARED.has(section) ? formattedMembers(page, id) : [];
    for (const member of [...members, id]) {
      const target = page.shapes[member];
      if (target) writeStyle(target, section, values, { replace });
    }
  }
}

/** The same for one draft shape, whose members keep their looks. */
export function writeStyle<Section extends keyof Style>(
  shape: Shape,
  section: Section,
  values: Style[Section] | null,
  { replace = false }: { replace?: boolean } = {},
): void {
  const old = plain(shape).style?.[section];
  if (values === null) {
    if (old) delete shape.style![section];
    return;
  }
  const next = withFields<object>((!replace && old) || {}, values ?? {});
  if (isEqual(old ?? {}, next)) return;
  shape.style ??= {};
  shape.style[section] = next as Style[Section];
}

export function setFillStyle(page: Page, ids: readonly string[], values: FillStyle | null, replace = true): void {
  setStyle(page, ids, 'fill', values, { replace });
}

export function setLineStyle(page: Page, ids: readonly string[], values: LineStyle | null): void {
  setStyle(page, ids, 'line', values);
}

/** The whole text takes the values: what its runs say about the same keys goes. */
export function setCharStyle(page: Page, ids: readonly string[], values: CharStyle): void {
  setStyle(page, ids, 'char', values);
  forgetRunStyles(page, ids, values);
}

/** Every size in the texts of shapes takes a step of its own; `sizeOf` gives that of a text as a whole. */
export function stepFontSizes(
  page: Page,
  ids: Iterable<string>,
  sizeOf: (id: string) => number,
  next: (size: number) => number,
): void {
  const free = [...new Set(ids)].filter(id => page.shapes[id] && !page.shapes[id].prot?.format);
  for (const id of free) writeStyle(page.shapes[id]!, 'char', { size: next(sizeOf(id)) });
  forEachPara(page, free, (was, para) => {
    was.runs.forEach(({ s }, i) => {
      if (s?.size !== undefined) para().runs[i]!.s!.size = next(s.size);
    });
  });
}

/** The runs of texts stop saying anything about the keys of a format. */
export function forgetRunStyles(page: Page, ids: readonly string[], format: CharStyle): void {
  forEachPara(page, ids, (was, para) => {
    was.runs.forEach(({ s }, i) => {
      const kept = without(s, Object.keys(format));
      if (kept === s) return;
      if (kept) para().runs[i]!.s = kept;
      else delete para().runs[i]!.s;
    });
  });
}

/** The whole text takes the values: what its paragraphs say about the same keys goes. */
export function setParaStyle(page: Page, ids: readonly string[], values: ParaStyle): void {
  setStyle(page, ids, 'para', values);
  forEachPara(page, ids, (was, para) => {
    const kept = without(was.s, Object.keys(values));
    if (kept === was.s) return;
    if (kept) para().s = kept;
    else delete para().s;
  });
}

export function setBlockStyle(page: Page, ids: readonly string[], values: BlockStyle): void {
  setStyle(page, ids, 'block', values);
}

export function setEffectsStyle(page: Page, ids: readonly string[], values: Effects): void {
  setStyle(page, ids, 'effects', values);
}

/** Removes all local formatting but the text block's. */
export function clearLocalStyles(page: Page, ids: readonly string[]): void {
  for (const id of ids) {
    const shape = page.shapes[id];
    const style = shape && plain(shape).style;
    if (!style) continue;
    if (!style.block) delete shape.style;
    else if (Object.keys(style).length > 1) shape.style = { block: style.block };
  }
  forEachPara(page, ids, (was, para) => {
    if (was.s) delete para().s;
    was.runs.forEach((run, i) => {
      if (run.s) delete para().runs[i]!.s;
    });
  });
}

type Para = NonNullable<Shape['text']>['paras'][number];

/** Visits the paragraphs of shapes as plain records, with a way to the draft of each. */
function forEachPara(page: Page, ids: readonly string[], visit: (was: Para, para: () => Para) => void): void {
  for (const id of ids) {
    const shape = page.shapes[id];
    const text = shape && plain(shape).text;
    text?.paras.forEach((was, i) => {
      visit(was, () => shape!.text!.paras[i]!);
    });
  }
}
