/*
 * Reads project files into new charts and saves the tasks of a chart as XML, a workbook or CSV.
 * Import leads from the file dialog through `readProject`, which returns a whole chart or null, to
 * a page from `onFreePage`; notes collected while reading are shown at the end. Export turns the
 * selected chart into text or a table and passes it to `saveFile`. A reader for drawings is added
 * as well, which does nothing but send people with a project file to Import.
 */
import { store } from '../../../core/store/store.ts';
import { readers } from '../../../files/readers.ts';
import { bridge } from '../../../lib/bridge.ts';
import { decodeText } from '../../../lib/decode-text.ts';
import { asFileName, base, extOf, stemOf } from '../../../lib/file-name.ts';
import { csvText } from '../../../lib/tables/delimited.ts';
import { readTableFile } from '../../../lib/tables/read-table-file.ts';
import { writeXlsx } from '../../../lib/tables/write-xlsx.ts';
import { readUserFile } from '../../../lib/user-files.ts';
import { def } from '../../../ui/commands.ts';
import { info } from '../../../ui/message.ts';
import { saveFile } from '../../../ui/save-file.ts';
import { onFreePage } from '../../on-free-page.ts';
import { addGanttChart } from '../chart-shape.ts';
import type { GanttDef } from '../definition.ts';
import { projectXml } from '../exchange/project-xml.ts';
import { tasksFromProjectXml } from '../exchange/read-project-xml.ts';
import { tasksFromTable } from '../exchange/read-table.ts';
import { tasksTable } from '../exchange/tasks-table.ts';
import { hasChart, selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';

const PROJECT = { name: 'Microsoft Project XML', extensions: ['xml'] };
const WORKBOOK = { name: 'Excel Workbook', extensions: ['xlsx'] };
const CSV = { name: 'CSV', extensions: ['csv'] };
const SOURCES = [
  { name: 'Project Data', extensions: ['xml', 'xlsx', 'xlsm', 'csv', 'txt'] },
  PROJECT,
  { name: 'Excel Workbook', extensions: ['xlsx', 'xlsm'] },
  { name: 'CSV', extensions: ['csv', 'txt'] },
];

/** The chart of a project file or of the first table in a file that has tasks; null without any. */
async function readProject(path: string, bytes: Uint8Array, notes: string[]): Promise<GanttDef | null> {
  // An XML file in which no project is found isn't given up yet: it goes on to the table reader
  // below.
  const project = extOf(path) === 'xml' ? tasksFromProjectXml(decodeText(bytes), notes) : null;
  if (project) return project;
  for (const { rows } of await readTableFile(path, bytes)) {
    const found = tasksFromTable(rows, notes);
    if (found) return found;
  }
  return null;
}

const AT = { x: 0.5, y: 0.9 };

def('ganttImport', {
  label: 'Import',
  icon: 'fileInput',
  tip: 'Make a chart of a Microsoft Project XML file, an Excel workbook or a CSV file.',
  search: 'project data gantt',
  run: async () => {
    const path = await bridge?.openDialog({ title: 'Import Project Data', filters: SOURCES });
    // Ends without a message when the dialog was cancelled or there is no bridge to open one.
    if (!bridge || !path) return;
    // The readers add to this array in place. It is shown only after the chart is on its page, as
    // one message.
    const notes: string[] = [];
    const chart = await readProject(path, await readUserFile(path), notes);
    if (!chart) {
      await info(
        'No tasks found.',
        'Orvandel reads Microsoft Project XML files, and Excel or CSV files with a Task Name column (and Start, Finish, Duration, % Complete, Resource Names, Outline Level or Predecessors if you have them).',
      );
      return;
    }
    onFreePage('Import Project Data', stemOf(base(path)) || 'Gantt Chart', (doc, page) => [
      addGanttChart(doc, page, chart, AT).id,
    ]);
    if (notes.length > 0) store.showToast(notes.join(' '));
  },
});

// Who opens a project like a drawing learns where it belongs.
readers.add({
  takes: ({ root }) => root === 'Project',
  read() {
    throw new Error('It holds a project plan. Start a Gantt Chart, and choose Import on its tab.');
  },
});

def('ganttExport', {
  label: 'Export',
  icon: 'export',
  tip: 'Save the tasks for Microsoft Project, or as a table.',
  search: 'project data gantt',
  enabled: hasChart,
  run: async (format?: unknown) => {
    const chart = ganttDef(selectedChart());
    // The format picks a function from the record below by its name, so nothing but these three
    // may pass. Any other argument, or none, opens the dialog.
    if (format !== 'xml' && format !== 'xlsx' && format !== 'csv') return store.openDialog('ganttExport');
    if (!chart) return;
    const name = asFileName(stemOf(store.fileName));
    // Only the function that was picked is called, so no workbook is written for a CSV file.
    const saved = await {
      xml: () => saveFile(`${name}.xml`, projectXml(chart, name), PROJECT),
      xlsx: async () => saveFile(`${name}.xlsx`, await writeXlsx(tasksTable(chart), 'Tasks'), WORKBOOK),
      // The byte order mark lets Excel recognize the text as UTF-8; without it, letters outside
      // ASCII may come out wrong.
      csv: () => saveFile(`${name}.csv`, `\ufeff${csvText(tasksTable(chart))}`, CSV),
    }[format]();
    // Without a path nothing was saved, so nothing is announced.
    if (saved) store.showToast(`Saved ${base(saved)}.`);
  },
});
