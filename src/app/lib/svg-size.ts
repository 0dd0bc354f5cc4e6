import { inchesIn } from './length-units.ts';

/** Of a unit, or nothing where none stands: a pixel. */
const inchesOf = (unit: string): number | undefined =>
  unit === '' || unit === 'px' ? 1 / 96 : /^(?:in|cm|mm|pt|pc)$/.test(unit) ? inchesIn(unit) : undefined;

/** A CSS length in inches, if it has one: percentages and lengths by the font have none. */
function cssLengthIn(text: string | null): number | undefined {
  const [, number, unit] = /^\s*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)\s*([a-z]*)\s*$/i.exec(text ?? '') ?? [];
  const inches = Number(number) * (inchesOf(unit?.toLowerCase() ?? '') ?? Number.NaN);
  return inches > 0 && Number.isFinite(inches) ? inches : undefined;
}

export interface SvgSize {
  /** Inches. */
  w: number;
  h: number;
  /** The part of its plane that the drawing shows, in its own units. */
  vb: [x: number, y: number, w: number, h: number];
}

/** How large an SVG drawing wants to be shown; what it doesn't say follows from its view box, or is 4 by 3 inches. */
export function svgSize(root: Element): SvgSize {
  const width = cssLengthIn(root.getAttribute('width'));
  const height = cssLengthIn(root.getAttribute('height'));
  const box = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  const isBox = box.length === 4 && box.every(Number.isFinite) && box[2]! > 0 && box[3]! > 0;
  const vb = (isBox ? box : [0, 0, (width ?? 4) * 96, (height ?? 3) * 96]) as SvgSize['vb'];
  const [, , across, down] = vb;
  return {
    w: width ?? (height ? (height * across) / down : across / 96),
    h: height ?? (width ? (width * down) / across : down / 96),
    vb,
  };
}
