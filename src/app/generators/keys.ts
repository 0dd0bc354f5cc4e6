/*
 * Draws keys for colours and for line styles: a header, then rows of equal height with a sample at
 * the left and its name at the right. Names typed in the shape data come first, and the usual
 * names fill in when there are none. The samples and labels of a key share one row height, so that
 * they stay level. Letters grow with the font size of the shape, but the header keeps its height.
 */
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { ColorRef, ResolvedPath, Shape, SolutionData, TextItem } from '../core/types/index.ts';
import { drawing, onPaper, textRect } from './drawing.ts';
import { entered } from './entered.ts';
import { letterScale } from './letter-scale.ts';
import { formGround, onForm } from './own-look.ts';

declare module '../core/types/solution.ts' {
  interface SolutionData {
    /** The rows of a colour key. */
    keyRows?: { color: ColorRef; label: string }[];
  }
}

const { rect, line, P } = PATH_KIT;

/** Inches above the rows of a key. */
export const HEADER = 0.28;

/** The shape data with the entries of a key, "|" between them. */
export const KEY_ENTRIES = 'Entries';

export const COLOR_NAMES = ['Category 1', 'Category 2', 'Category 3', 'Category 4'];
export const LINE_NAMES = ['Solid', 'Dashed', 'Dotted', 'Dash-dot'];

/**
 * The theme's accents repeat after six, so the seventh row takes accent 1 again.
 */
const accent = (i: number): ColorRef => `@accent${1 + (i % 6)}`;

function entriesOf(shape: Shape): string[] | undefined {
  const typed = entered(shape, KEY_ENTRIES);
  // Blank data gives undefined and not an empty list, which lets the callers fall back with `??`.
  // An empty entry between two bars stays as a row without a name.
  return typed ? typed.split('|').map(entry => entry.trim()) : undefined;
}

/** The font size of keys in their stencil, in points. */
const LETTERS = 9;

const header = (text: string, w: number, scale: number): TextItem => ({
  x: 0,
  y: 0,
  w,
  h: HEADER,
  text,
  size: 9 * scale,
  bold: true,
  color: '@dk1',
  align: 'center',
  isTitle: true,
});

const background = (shape: Shape, w: number, h: number): ResolvedPath =>
  formGround(shape, { ...P(rect(0, 0, w, h)), color: '#ffffff' });

/** The rows of a colour key, with the colours that were chosen for them. */
export function keyRowsOf(shape: Shape): NonNullable<SolutionData['keyRows']> {
  const given = shape.sol?.keyRows;
  // Typed names replace the labels but not the colours, which are matched by position: with two
  // colours given and three names typed, the third row takes accent 3.
  const names = entriesOf(shape) ?? given?.map(({ label }) => label) ?? COLOR_NAMES;
  return names.map((label, i) => ({ label, color: given?.[i]?.color ?? accent(i) }));
}

GENERATORS.colorKey = (shape, w, h) => {
  const scale = letterScale(shape, LETTERS);
  const rows = keyRowsOf(shape);
  // Without rows this divides by zero, which does no harm, as no swatch or label is then made from
  // it.
  const rowH = (h - HEADER) / rows.length;
  // A swatch fills 0.7 of its row up to 0.3 inches: in a key 1.4 high with 4 rows, a row is 0.28
  // and the swatch 0.196.
  const size = Math.min(0.3, 0.7 * rowH);
  const swatches = rows.map(({ color }, i) => ({
    ...P(rect(0.1, HEADER + i * rowH + (rowH - size) / 2, size, size)),
    color,
  }));
  const labels = rows.map(
    ({ label }, i): TextItem => ({
      x: 0.2 + size,
      y: HEADER + i * rowH,
      w: w - size - 0.3,
      h: rowH,
      text: label,
      size: 8 * scale,
      color: '@dk1',
      align: 'left',
    }),
  );
  const items = [header('Key', w, scale), ...labels];
  return onPaper(
    drawing([background(shape, w, h), ...swatches], textRect(0, 0, w, HEADER), undefined, onForm(shape, items)),
  );
};

GENERATORS.lineKey = (shape, w, h) => {
  const scale = letterScale(shape, LETTERS);
  const names = entriesOf(shape) ?? LINE_NAMES;
  const rowH = (h - HEADER) / names.length;
  const samples = names.map((_, i): ResolvedPath => {
    const y = HEADER + i * rowH + rowH / 2;
    const sample = P(line({ x: 0.1, y }, { x: 0.45 * w, y }), 'line', false);
    // The first line stays solid, and the others take the dash numbers 2, 3, 4 and so on by
    // position.
    return { ...sample, strokeColor: '@dk1', strokeW: 1.25, ...(i > 0 && { dash: i + 1 }) };
  });
  const labels = names.map(
    (text, i): TextItem => ({
      x: 0.5 * w,
      y: HEADER + i * rowH,
      w: 0.48 * w,
      h: rowH,
      text,
      size: 8 * scale,
      color: '@dk1',
      align: 'left',
    }),
  );
  const items = [header('Line Key', w, scale), ...labels];
  return onPaper(
    drawing([background(shape, w, h), ...samples], textRect(0, 0, w, HEADER), undefined, onForm(shape, items)),
  );
};
