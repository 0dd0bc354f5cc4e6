/** Columns and rows that one cell may span. */
const WIDEST = 1000;

/** The tables of a web page that hold something; a cell that spans several stands in the first of them. */
export const htmlTables = (html: string): string[][][] =>
  [...new DOMParser().parseFromString(html, 'text/html').querySelectorAll('table')]
    // A table that only puts others in their places isn't one itself.
    .filter(table => !table.querySelector('table'))
    .map(tableRows)
    .filter(rows => rows.length > 0);

function tableRows(table: HTMLTableElement): string[][] {
  const rows: string[][] = [];
  for (const [index, tr] of [...table.rows].entries()) {
    rows[index] ??= [];
    const row = rows[index];
    let column = 0;
    for (const cell of tr.cells) {
      while (row[column] !== undefined) column++;
      const right = column + Math.min(cell.colSpan, WIDEST);
      for (let below = index; below < index + Math.min(cell.rowSpan || 1, table.rows.length - index); below++) {
        const spanned = rows[below] ?? [];
        rows[below] = spanned;
        for (let at = column; at < right; at++) spanned[at] = '';
      }
      row[column] = cellText(cell);
      column = right;
    }
  }
  return rows.map(row => Array.from(row, cell => cell ?? '')).filter(row => row.some(cell => cell !== ''));
}

/** White space in the page's source means nothing; line breaks do. */
function cellText(cell: Element): string {
  for (const lineBreak of cell.querySelectorAll('br')) lineBreak.replaceWith('\u2028');
  return cell.textContent
    .replace(/[^\S\u2028]+/g, ' ')
    .replace(/ ?\u2028 ?/g, '\n')
    .trim();
}
