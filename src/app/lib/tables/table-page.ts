/*
 * Builds a complete HTML page from a title and rows of texts. The first row becomes the thead and
 * the others the tbody, through one row builder that escapes every cell.
 */
import { xmlEscape } from '../xml.ts';

const CSS = `body { font-family: "Segoe UI", Arial, sans-serif; margin: 24px; color: #222; }
h1 { font-size: 20px; }
table { border-collapse: collapse; font-size: 13px; }
th, td { border: 1px solid #c8ccd2; padding: 4px 8px; text-align: left; }
th { background: #3c5aa6; color: white; }
tbody tr:nth-child(even) { background: #f4f6fa; }
p { color: #888; font-size: 11px; }`;

const line = (tag: 'th' | 'td', row: readonly string[]) =>
  `<tr>${row.map(cell => `<${tag}>${xmlEscape(cell)}</${tag}>`).join('')}</tr>`;

/** A web page with a table, whose first row is the header. */
export function tablePage(title: string, [header = [], ...rows]: readonly (readonly string[])[]): string {
  // Escaped once for its two places, the title element and the heading. An empty list of rows
  // still gives a page, with an empty header row.
  const name = xmlEscape(title);
  return `<!DOCTYPE html>
<html lang="en">
<head><meta charset="utf-8"><title>${name}</title><style>
${CSS}
</style></head>
<body><h1>${name}</h1>
<table><thead>${line('th', header)}</thead>
<tbody>
${rows.map(row => line('td', row)).join('\n')}
</tbody></table>
<p>Created with Orvandel</p></body>
</html>
`;
}
