/*
 * Brings timelines in from project XML, workbooks and delimited text, and writes the current one
 * out as a table. Each way in is first turned into `TimelineItems`, and `build` then either draws
 * them on a free page or says that no dates were found. A project with several outline levels
 * takes a detour: the dialog gets its XML and runs the import again with the chosen number of
 * levels.
 */
import { shownPage } from '../../../core/model/shown-page.ts';
import { store } from '../../../core/store/store.ts';
import { bridge } from '../../../lib/bridge.ts';
import { decodeText } from '../../../lib/decode-text.ts';
import { base, extOf, stemOf } from '../../../lib/file-name.ts';
import { csvText } from '../../../lib/tables/delimited.ts';
import { readTableFile } from '../../../lib/tables/read-table-file.ts';
import { writeXlsx } from '../../../lib/tables/write-xlsx.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { readUserFile, writeUserFile } from '../../../lib/user-files.ts';
import { def } from '../../../ui/commands.ts';
import { info } from '../../../ui/message.ts';
import { baseName } from '../../../ui/selection.ts';
import { tasksFromProjectXml } from '../../gantt/exchange/read-project-xml.ts';
import { onFreePage } from '../../on-free-page.ts';
import { currentTimeline } from '../current.ts';
import { makeImportedTimeline } from '../exchange/imported-timeline.ts';
import { type TimelineItems, timelineItemsFromRows, timelineItemsFromTasks } from '../exchange/items.ts';
import { timelineTable } from '../exchange/table.ts';

const SOURCE = { name: 'Timeline Data', extensions: ['xml', 'xlsx', 'xlsm', 'csv', 'txt'] };
const WORKBOOK = { name: 'Excel Workbook', extensions: ['xlsx'] };
const CSV = { name: 'CSV', extensions: ['csv'] };

/** Levels of outline in a project at most. */
const MOST_LEVELS = 9;
const LONGEST_NAME = 120;

/**
 * A period alone is enough for a timeline, even without items on it.
 */
const isEmpty = ({ items, period }: TimelineItems) => items.length === 0 && !period;

async function build(found: TimelineItems, name: string, notes: readonly string[]): Promise<void> {
  if (isEmpty(found)) {
    await info(
      'No dates found.',
      'Orvandel reads Microsoft Project XML files, and Excel or CSV files with Description, Start and Finish columns.',
    );
    return;
  }
  // The page is named after the file without its extension; when nothing is left of that, it is
  // called Timeline.
  onFreePage('Import Timeline Data', stemOf(name) || 'Timeline', (doc, page) => [
    makeImportedTimeline(doc, page, found).id,
  ]);
  // Notes are shown last, after the timeline is there, and only as a toast.
  if (notes.length > 0) store.showToast(notes.join(' '));
}

const fromProject = (xml: string, levels = MOST_LEVELS): TimelineItems =>
  timelineItemsFromTasks(tasksFromProjectXml(xml)?.tasks ?? [], levels);

/** How many levels the outline of a project has. */
const depthOf = ({ items }: TimelineItems): number => Math.max(0, ...items.map(({ level = 0 }) => level)) + 1;

async function importFile(path: string, bytes: Uint8Array): Promise<void> {
  const name = base(path);
  if (extOf(path) === 'xml') {
    const xml = decodeText(bytes);
    const found = fromProject(xml);
    // Levels count from 0, so items on levels 0 to 2 give a depth of 3.
    const depth = depthOf(found);
    // Nothing is built yet at this point: the dialog keeps the XML, so the file isn't read a
    // second time.
    if (depth > 1) return store.openDialog('timelineLevels', { xml, name, depth });
    if (!isEmpty(found)) return build(found, name, []);
  }
  // The first table with usable dates wins and the others are ignored. Notes start afresh for
  // each, so that a rejected table leaves none behind. XML without items also comes through here.
  for (const { rows } of await readTableFile(path, bytes)) {
    const notes: string[] = [];
    const found = timelineItemsFromRows(rows, notes);
    if (!isEmpty(found)) return build(found, name, notes);
  }
  // An empty result on purpose: `build` turns it into the message.
  return build({ items: [] }, name, []);
}

/**
 * Keeps a level count between 1 and 9: 3.6 becomes 4 and 20 becomes 9. Anything below 1 or not a
 * number, NaN included, gives the other value.
 */
const numberOr = (value: unknown, otherwise: number) =>
  typeof value === 'number' && value >= 1 ? Math.min(MOST_LEVELS, Math.round(value)) : otherwise;

def('timelineImport', {
  label: 'Import Data',
  icon: 'fileInput',
  tip: 'Make a timeline from Microsoft Project XML, an Excel workbook or a CSV file.',
  search: 'timeline project',
  run: async (arg?: unknown) => {
    // The form in which the dialog hands back a project. The name is cut, as it comes from an
    // argument.
    if (isRecord(arg) && typeof arg.xml === 'string') {
      const name = typeof arg.name === 'string' ? arg.name.slice(0, LONGEST_NAME) : 'Timeline';
      return build(fromProject(arg.xml, numberOr(arg.levels, MOST_LEVELS)), name, []);
    }
    // Text must begin with `<`, after blanks at most; other text does nothing.
    if (typeof arg === 'string') return /^\s*</.test(arg) ? build(fromProject(arg), 'Timeline', []) : undefined;
    // Rows given directly. Cells become strings, null and undefined become empty ones, and a row
    // that is no array counts as an empty row.
    if (Array.isArray(arg)) {
      const notes: string[] = [];
      return build(
        timelineItemsFromRows(
          arg.map(row => (Array.isArray(row) ? row.map(cell => String(cell ?? '')) : [])),
          notes,
        ),
        'Timeline',
        notes,
      );
    }
    // Only a call without an argument may open the file dialog.
    if (arg !== undefined) return undefined;
    const path = await bridge?.openDialog({ title: 'Import Timeline Data', filters: [SOURCE] });
    return bridge && path ? importFile(path, await readUserFile(path)) : undefined;
  },
});

def('timelineExport', {
  label: 'Export Data',
  icon: 'export',
  tip: 'Save the timeline, its milestones and intervals as an Excel workbook or a CSV file.',
  search: 'timeline',
  enabled: () => currentTimeline() !== undefined,
  run: async (format?: unknown) => {
    const timeline = currentTimeline();
    if (!timeline) return;
    const rows = timelineTable(shownPage(store.docPage), timeline);
    const name = baseName() || 'Timeline';
    const filters = format === 'csv' ? [CSV] : [WORKBOOK, CSV];
    const path = await bridge?.saveDialog({ name: `${name}.${filters[0]!.extensions[0]}`, filters });
    if (!path) return;
    // The extension of the chosen path decides, not the `format` argument, so a user who types
    // another ending gets that kind of file.
    await writeUserFile(path, extOf(path) === 'csv' ? csvText(rows) : await writeXlsx(rows, 'Timeline'));
    store.showToast(`Saved ${base(path)}.`);
  },
});
