/** Formats that have a number in place of a code. */
const BUILT_IN: Readonly<Record<number, string>> = {
  2: '0.00',
  3: '#,##0',
  4: '#,##0.00',
  5: '$#,##0',
  6: '$#,##0',
  7: '$#,##0.00',
  8: '$#,##0.00',
  9: '0%',
  10: '0.00%',
  37: '#,##0',
  38: '#,##0',
  39: '#,##0.00',
  40: '#,##0.00',
  41: '#,##0',
  42: '$#,##0',
  43: '#,##0.00',
  44: '$#,##0.00',
};

/**
 * How a workbook's format shows a number: digits, such as "#,##0.00", and what stands beside them. Nothing where that is
 * the number as it is, and for fractions, powers, dates and texts.
 */
export function numberFormat(id: number, code = BUILT_IN[id]): string | undefined {
  // What follows a semicolon is for negative numbers; the rest of a code only keeps columns in line.
  const section = /^(?:"[^"]*"|\\.|[^;"\\])*/.exec(code ?? '')?.[0] ?? '';
  const parts = section.match(/"[^"]*"|\\.|_.|\*.|\[[^\]]*\]|[^"\\_*[]+/gs) ?? [];
  let format = '';
  for (const part of parts) {
    if (part.startsWith('\\')) format += part[1] === ' ' ? ' ' : `"${part[1]}"`;
    else if (part.startsWith('[')) format += part.startsWith('[$') ? `"${part.slice(2).split(/[-\]]/)[0]}"` : '';
    else if (!/^[_*]/.test(part)) format += part;
  }
  const bare = format.replace(/"[^"]*"/g, '');
  const isNumber = /[0#]/.test(bare) && !/[ehmsdy?@/]|general/i.test(bare) && !/^[0#]+$/.test(format.trim());
  // Commas at the end would divide by thousands.
  return isNumber && !/[0#],+(?![0#])/.test(bare) ? format.trim() : undefined;
}
