import { groupSign } from './region.ts';

const WITH_COMMA = /(?<![\d.,])\d[\d.]*,\d[\d.,]*(?![\d.,])/g;

/** Thousands apart by blanks: "12 500". */
const WITH_BLANKS = /(?<![\d.,]|\d\s)[1-9]\d{0,2}(?:\s\d{3})+(?![\d/]|\s\d)/g;

/**
 * A typed text in which all numbers have points: "2,54 cm" is "2.54 cm". "1,500" is 1500 where the user lives in a region
 * that groups digits by commas, else 1.5; "1.234,5" and "1,234.5" can't be mistaken. A single point is always the decimal
 * sign: number pads have it everywhere.
 */
export const withPoints = (text: string, group = groupSign()): string =>
  (/\s/.test(group) ? text.replace(WITH_BLANKS, number => number.replace(/\s/g, '')) : text).replace(
    WITH_COMMA,
    number => {
      const [comma, point] = [number.lastIndexOf(','), number.lastIndexOf('.')];
      if (comma < point) return number.replaceAll(',', '');
      const isGrouped = /^[1-9]\d{0,2}(?:,\d{3})+$/.test(number);
      if (isGrouped && (group === ',' || comma !== number.indexOf(','))) return number.replaceAll(',', '');
      return number.replaceAll('.', '').replace(',', '.');
    },
  );

/** The number that was typed, or null for a text that is none. */
export function typedNumber(text: string): number | null {
  const plain = withPoints(text.trim()).replace(/^−/, '-');
  return /^[+-]?(?:\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null;
}
