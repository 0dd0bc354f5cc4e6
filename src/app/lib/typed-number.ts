/** Whether the user's language groups digits by commas, as English does. */
const groupsByCommas = (): boolean =>
  new Intl.NumberFormat().formatToParts(1e6).some(({ type, value }) => type === 'group' && value === ',');

const WITH_COMMA = /(?<![\d.,])\d[\d.]*,\d[\d.,]*(?![\d.,])/g;

/**
 * A typed text in which all numbers have points: "2,54 cm" is "2.54 cm". "1,500" is 1500 where the user's language groups
 * digits by commas, else 1.5; "1.234,5" and "1,234.5" can't be mistaken.
 */
export const withPoints = (text: string, groups = groupsByCommas()): string =>
  text.replace(WITH_COMMA, number => {
    const [comma, point] = [number.lastIndexOf(','), number.lastIndexOf('.')];
    if (comma < point) return number.replaceAll(',', '');
    const isGrouped = /^[1-9]\d{0,2}(?:,\d{3})+$/.test(number);
    if (isGrouped && (groups || comma !== number.indexOf(','))) return number.replaceAll(',', '');
    return number.replaceAll('.', '').replace(',', '.');
  });

/** The number that was typed, or null for a text that is none. */
export function typedNumber(text: string): number | null {
  const plain = withPoints(text.trim()).replace(/^−/, '-');
  return /^[+-]?(?:\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null;
}
