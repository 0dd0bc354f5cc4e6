import { effectiveStyle } from '../../../core/style/effective.ts';
import { styleSheetStyle } from '../../../core/style/sheet.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { CharStyle, Doc, FillStyle, Page, ResolvedTheme, Shape, Style } from '../../../core/types/index.ts';
import { stopsOf } from '../gradient-cells.ts';
import { cellOfEnd } from '../line-end-cells.ts';
import type { OwnShape } from '../private-rows.ts';

/** Fields that no cell tells; whatever the record has in them still holds. */
const UNTOLD = new Set(
  'highlight lang unlisted bulletSize bulletFont tabs defaultTab focus rotate preset kind perspective distance ofLine'.split(
    ' ',
  ),
);

/** What a missing field means. Letters are written small where they are shown so. */
const MEANING: Record<string, unknown> = {
  caps: 'none',
  pos: 'normal',
  compound: 'single',
  direction: 'horizontal',
  cap: 'round',
  lineSpacing: 1.2,
  beginArrowSize: 2,
  endArrowSize: 2,
  pattern: 1,
};

function meaningOf(key: string, value: unknown): unknown {
  // A gradient without an angle runs downwards, one of 0 degrees doesn't.
  if (key === 'angle') return value ?? 90;
  // Files know round ends and others.
  if (value === 'flat') return 'square';
  // Nor dashes under letters.
  if (value === 'dashed') return true;
  if (key === 'beginArrow' || key === 'endArrow') return cellOfEnd(Number(value ?? 0)) || undefined;
  return [MEANING[key], false, 0, null, 'lower'].includes(value as string) ? undefined : value;
}

/** Sizes of letters are read in half points. */
const isHalfPointOf = (read: unknown, size: unknown): boolean =>
  typeof size === 'number' && read !== size && read === Math.round(size * 2) / 2;

/** Whether the cells say the same as the record does, but for rounding and for what cells can't say. */
export function looksSame(key: string, cells: unknown, record: unknown, theme: ResolvedTheme): boolean {
  if (UNTOLD.has(key)) return true;
  const [a, b] = [meaningOf(key, cells), meaningOf(key, record)];
  if (a === b) return true;
  if (typeof a === 'number' || typeof b === 'number') return Math.abs(Number(a ?? 0) - Number(b ?? 0)) < 0.02;
  if (typeof a === 'string' && typeof b === 'string') {
    return a.toLowerCase() === b.toLowerCase() || resolveColor(a, theme) === resolveColor(b, theme).toLowerCase();
  }
  if (typeof a !== 'object' && typeof b !== 'object') return false;
  const [one, other] = [(a ?? {}) as Record<string, unknown>, (b ?? {}) as Record<string, unknown>];
  if (key === 'char' && isHalfPointOf(one.size, other.size))
    return looksSame(key, { ...one, size: other.size }, other, theme);
  return [...new Set([...Object.keys(one), ...Object.keys(other)])].every(name =>
    looksSame(name, one[name], other[name], theme),
  );
}

const PARTS = ['fill', 'line', 'char', 'para', 'block', 'effects'] as const;

/** A fill whose transparency is that of its stops, as it is written. */
const inStops = (part: object | undefined): object | undefined => {
  const fill = part as FillStyle | undefined;
  if (fill?.type !== 'gradient' || !fill.gradient) return part;
  return { ...fill, transparency: undefined, gradient: { ...fill.gradient, stops: stopsOf(fill) } };
};

/** Each part of a style as it was written, where the cells still say the same; `looks` are those with what is inherited. */
export function restoredStyle(
  cells: Style,
  written: Style | undefined,
  theme: ResolvedTheme,
  looks: { read: Style; written: Style } = { read: cells, written: written ?? {} },
): Style {
  const style: Style = {};
  for (const part of PARTS) {
    const isSame = looksSame(part, inStops(looks.read[part]), inStops(looks.written[part]), theme);
    const kept = (isSame ? written : cells)?.[part];
    if (kept) Object.assign(style, { [part]: kept });
  }
  return style;
}

const PLAIN: CharStyle = { bold: false, italic: false, underline: false, strike: false, caps: 'none', pos: 'normal' };

/** What a shape says of its letters when the cells leave something out that its master has; sheets go on holding. */
function plainLetters(doc: Doc, { style, ...bare }: Shape, theme: ResolvedTheme): CharStyle {
  const inherited = effectiveStyle(doc, bare, theme).char;
  const sheet = styleSheetStyle(doc, bare.styleRefs?.text).char ?? {};
  const off = Object.entries(PLAIN).filter(([name, value]) => {
    const key = name as keyof CharStyle;
    return sheet[key] === undefined && (inherited[key] ?? value) !== value;
  });
  return { ...Object.fromEntries(off), ...style?.char };
}

/** The style that cells give, with what they leave out and the record says to be plain, against the page's theme. */
function withPlain(cells: Style = {}, own: Style = {}): Style {
  const isSharp = own.line?.rounding === 0 && cells.line?.rounding === undefined;
  const isUnshaded = own.effects?.shadow?.type === 'none' && !cells.effects?.shadow;
  return {
    ...cells,
    ...(isSharp && { line: { ...cells.line, rounding: 0 } }),
    ...(isUnshaded && { effects: { ...cells.effects, shadow: { type: 'none' } } }),
  };
}

/** Gives a shape its own style back where that looks as the cells say; so it goes on following theme and sheets. */
export function restoreStyle(doc: Doc, page: Page, shape: Shape, own: OwnShape): void {
  const theme = themeOf(doc, page);
  const { style: _, ...bare } = shape;
  shape.style = withPlain(shape.style, own.style);
  if (shape.style.char) shape.style = { ...shape.style, char: plainLetters(doc, shape, theme) };
  const record = { ...bare, ...(own.style && { style: own.style }) };
  const style = restoredStyle(shape.style, own.style, theme, {
    read: effectiveStyle(doc, { ...shape }, theme),
    written: effectiveStyle(doc, record, theme),
  });
  if (Object.keys(style).length) shape.style = style;
  else delete shape.style;
}
