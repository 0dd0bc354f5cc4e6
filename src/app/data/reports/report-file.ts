import type { FileFilter } from '../../../../host/bridge.ts';
import { isDay } from '../../lib/days.ts';
import { tablePage } from '../../lib/tables/table-page.ts';
import { isPlainNumber, writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { xmlEscape, xmlText } from '../../lib/xml.ts';
import { isNameHere } from '../number-names.ts';
import type { Report, ReportRow } from './run-report.ts';

/** What the name of an XML element may begin with, of all scripts, and what else it may hold. */
const LETTERS = 'A-Za-z_\u00c0-\u00d6\u00d8-\u00f6\u00f8-\u02ff\u0370-\u037d\u037f-\u1fff\u3001-\ud7ff';
const BEGINS = new RegExp(`^[${LETTERS}]`);
const OTHERS = new RegExp(`[^${LETTERS}\u0300-\u036f0-9.-]+`, 'g');

/** The name of a column as the name of an element. */
function elementName(label: string): string {
  const name = label.replace(/[<>]/g, '').replace(OTHERS, '_');
  if (!name) return 'Field';
  return BEGINS.test(name) ? name : `_${name}`;
}

export function reportXml({ title, header, rows }: Report, now = new Date()): string {
  const names = header.map(elementName);
  const lines = rows.map(({ kind, cells }) => {
    const fields = cells.map((cell, i) => `<${names[i]}>${xmlText(cell)}</${names[i]}>`);
    return `  <Row kind="${kind}">${fields.join('')}</Row>`;
  });
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<Report title="${xmlEscape(title)}" generated="${now.toISOString()}">`,
    ...lines,
    '</Report>',
  ].join('\n');
}

/** A workbook writes numbers and days as its reader does; all else is as people read it. */
const workbookCells = ({ cells, shown = cells }: ReportRow): string[] =>
  cells.map((cell, i) => (isPlainNumber(cell) || isDay(cell) ? cell : shown[i]!));

/** The title's row has all columns, since the workbook takes their widths from it. */
const workbookRows = (report: Report): string[][] => [
  report.header.map((_, i) => (i === 0 ? report.title : '')),
  [],
  report.header,
  ...report.rows.map(workbookCells),
];

/** The columns of rooms and the like: amounts are shown with commas. */
const columnsOfNames = ({ header, rows }: Report): number[] =>
  header.flatMap((_, i) =>
    rows.some(({ cells, shown = cells }) => cells[i] === shown[i] && isNameHere(cells[i] ?? '')) ? i : [],
  );

interface ReportForm {
  filter: FileFilter;
  write: (report: Report) => string | Promise<Uint8Array>;
}

/** The files that a report can be saved as. */
export const REPORT_FILES = {
  xlsx: {
    filter: { name: 'Excel Workbook', extensions: ['xlsx'] },
    write: report =>
      writeXlsx(workbookRows(report), report.title || 'Report', {
        names: columnsOfNames(report),
      }),
  },
  html: {
    filter: { name: 'Web Page', extensions: ['html'] },
    write: report => tablePage(report.title, [report.header, ...report.rows.map(({ cells, shown = cells }) => shown)]),
  },
  xml: { filter: { name: 'XML', extensions: ['xml'] }, write: report => reportXml(report) },
} satisfies Record<string, ReportForm>;
