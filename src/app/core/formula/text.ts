import { isHexColor, parseHexColor } from '../../lib/color.ts';
import { formatDate } from './dates.ts';
import { parseFormula } from './parse.ts';
import type { CellValue, ErrorValue } from './types.ts';
import { fromBase, UNIT_ABBREVIATIONS } from './units.ts';
import { errorValue } from './value.ts';

/** A value as a number in base units, or the error that it is or makes. */
export function toNumber(value: CellValue): number | ErrorValue {
  switch (value.k) {
    case 'n':
      return value.v;
    case 's':
      return textNumber(value.v) ?? errorValue('#VALUE!');
    case 'c':
      return isHexColor(value.v) ? Number.parseInt(value.v.slice(1), 16) : 0;
    case 'e':
      return value;
    case 'r':
      return errorValue('#VALUE!');
  }
}

function textNumber(text: string): number | undefined {
  const body = text.trim();
  if (!body) return 0;
  if (/^true$/i.test(body)) return 1;
  if (/^false$/i.test(body)) return 0;
  // Only what can begin a number literal is worth parsing: most texts are names and sentences.
  if (!/^[-+(=\s]*\.?\d/.test(body)) return undefined;
  try {
    const node = parseFormula(body);
    if (node.t === 'num') return node.v;
    return node.t === 'neg' && node.a.t === 'num' ? -node.a.v : undefined;
  } catch {
    return undefined;
  }
}

/** Rounds at a number of decimals, halves upwards, as the number is written and not as its bits have it. */
export function roundAt(value: number, decimals: number): number {
  return atDecimals(value, decimals, Math.round);
}

/** Applies a rounding to the number moved by some decimals, free of the dust that moving it leaves. */
export function atDecimals(value: number, decimals: number, round: (n: number) => number): number {
  const places = Math.trunc(Math.min(300, Math.max(-300, decimals)));
  const scale = 10 ** Math.abs(places);
  const moved = places < 0 ? value / scale : value * scale;
  if (!Number.isFinite(moved)) return value;
  const rounded = round(withoutDust(moved));
  return places < 0 ? rounded * scale : rounded / scale;
}

export const withoutDust = (value: number): number => Number(value.toPrecision(15));

/** A number with at most so many decimals, and never "-0". */
export function numberText(value: number, decimals: number): string {
  const rounded = roundAt(value, decimals);
  return rounded === 0 ? '0' : String(withoutDust(rounded));
}

/** A value as a person reads it: numbers in their own unit, without its name. */
export function valueText(value: CellValue, decimals = 4): string {
  if (value.k === 'r') return value.sheet === undefined ? value.cell : `${value.sheet}!${value.cell}`;
  if (value.k !== 'n') return value.v;
  if (value.u === 'bool') return value.v ? 'TRUE' : 'FALSE';
  if (value.u === 'date') return formatDate(value.v, 'General Date');
  return numberText(fromBase(value.v, value.u), decimals);
}

/** A value as the formula bar and the cells of a sheet show it, such as 2 in or RGB(255,0,0). */
export function valueToFormula(value: CellValue, decimals = 4): string {
  if (value.k === 's') return `"${value.v}"`;
  if (value.k === 'c') return colorFormula(value.v);
  const text = valueText(value, decimals);
  const unit = value.k === 'n' && UNIT_ABBREVIATIONS[value.u];
  return unit ? `${text} ${unit}` : text;
}

/** A value as formula text that evaluates to the same value again. */
export function formulaLiteral(value: CellValue, decimals = 6): string {
  if (value.k === 's') return `"${value.v.replaceAll('"', '""')}"`;
  if (value.k === 'n' && value.u === 'date') return `DATETIME("${valueText(value)}")`;
  return valueToFormula(value, decimals);
}

function colorFormula(color: string): string {
  if (isHexColor(color)) return `RGB(${parseHexColor(color).join(',')})`;
  return color.startsWith('@') ? `THEMEVAL("${color.slice(1)}")` : color;
}
