/*
 * Brings outlines in as topics and writes topics out as text, Excel or Word. An import turns the
 * source into lines with a depth, places and links a topic for each in a single store.exec, then
 * dresses, grows and lays them out. The exports share topicsToExport, which gives a flat list of
 * texts with depths or tells the user that there are none. They report success only after saveFile
 * confirms it.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import { outlineDocx } from '../../exchange/export/docx.ts';
import { bridge } from '../../lib/bridge.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { readUserFile } from '../../lib/user-files.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { dressTopics } from './diagram-styles.ts';
import { addSolution, connectTopics } from './edit-topics.ts';
import { growTopic } from './grow-topics.ts';
import { relayoutTopics } from './layout.ts';
import { type OutlineLine, parseOutline } from './outline-text.ts';
import { type OutlineItem, outlineItems } from './topics.ts';

async function askForOutline(): Promise<string | undefined> {
  // Without a bridge, or when no file is chosen, there is no path and the result is undefined.
  const path = await bridge?.openDialog({
    title: 'Import Outline',
    filters: [{ name: 'Outlines', extensions: ['txt', 'md', 'opml', 'xml'] }],
  });
  return path ? decodeText(await readUserFile(path)) : undefined;
}

/** Adds the topics of an outline. Each hangs below the last one that is less deep, however many levels it skips. */
function addOutline(lines: readonly OutlineLine[]): void {
  const center = viewCenter();
  store.exec(
    'Import Outline',
    (doc, page) => {
      addSolution(doc);
      // The chain of topics from a main topic down to the last one added. Its depths rise
      // strictly, and its length is the level of the next topic.
      const open: { id: string; depth: number }[] = [];
      const ids = lines.map(({ text, depth }, i) => {
        // Closes topics as deep as this line or deeper. With depths 0, 2, 2, 1 the last three
        // lines all end at level 1 below the first, since each closes the one before it.
        while (open.length > 0 && open.at(-1)!.depth >= depth) open.pop();
        const level = open.length;
        const master = builtinMaster(level === 0 ? 'bs.main' : 'bs.topic')!;
        // These places are provisional, as relayoutTopics runs at the end. The fourth line at
        // level 1 starts 2 to the right of the center and 1.8 below it, so siblings stand in the
        // order of their lines.
        const { id } = placeMaster(doc, page, master, center.x + 2 * level, center.y + 0.6 * i, { text });
        if (level > 0) connectTopics(doc, page, open.at(-1)!.id, id);
        open.push({ id, depth });
        return id;
      });
      dressTopics(page, new Set(ids));
      // Dressing, growing and laying out follow the same order as when subtopics are added, so the
      // layout works with the final sizes.
      for (const id of ids) growTopic(doc, page, id);
      relayoutTopics(doc, page);
      return ids;
    },
    { arranges: true },
  );
}

def('bsImportOutline', {
  label: 'Import Outline...',
  icon: 'open',
  tip: 'Make topics from an outline: indented text, a Markdown list or OPML.',
  run: async (text?: unknown) => {
    // Text passed by the caller skips the file dialog.
    const source = typeof text === 'string' ? text : await askForOutline();
    // Cancelling ends quietly, while an empty file is still an empty string and goes on to the
    // message below.
    if (source === undefined) return;
    const lines = parseOutline(source);
    if (lines.length === 0) return store.showToast('That file has no outline to import.');
    addOutline(lines);
    store.showToast(`Imported ${lines.length} ${lines.length === 1 ? 'topic' : 'topics'}.`);
  },
});

/** The topics of the page; says so when there are none. */
function topicsToExport(): readonly OutlineItem[] | undefined {
  const items = outlineItems(shownPage(store.docPage));
  if (items.length > 0) return items;
  store.showToast('There are no brainstorming topics on this page.');
  return undefined;
}

def('bsExport', {
  label: 'Export Outline',
  icon: 'export',
  run: async () => {
    const items = topicsToExport();
    if (!items) return;
    // One tab for each level, so a topic at depth 2 starts with two tabs.
    const text = items.map(item => `${'\t'.repeat(item.depth)}${item.text}`).join('\r\n');
    const filter = { name: 'Text outline', extensions: ['txt'] };
    if (await saveFile(`${baseName()} - Outline.txt`, text, filter)) store.showToast('Exported the outline.');
  },
});

/** One column for each level. */
export function topicRows(items: readonly OutlineItem[]): string[][] {
  // Depth counts from 0, hence the extra one. An empty list would give one row without cells, but
  // topicsToExport never returns one.
  const levels = Math.max(...items.map(({ depth }) => depth)) + 1;
  const columns = Array.from({ length: levels }, (_, i) => i);
  // A main topic A with B below it gives the rows "Main topic, Level 2", then A in the first
  // column, then B in the second. Every row has the same number of cells.
  return [
    columns.map(i => (i === 0 ? 'Main topic' : `Level ${i + 1}`)),
    ...items.map(({ text, depth }) => columns.map(i => (i === depth ? text : ''))),
  ];
}

def('bsExportExcel', {
  label: 'Export to Excel',
  icon: 'export',
  run: async () => {
    const items = topicsToExport();
    if (!items) return;
    const bytes = await writeXlsx(topicRows(items), 'Topics');
    const filter = { name: 'Excel Workbook', extensions: ['xlsx'] };
    if (await saveFile(`${baseName()} - Topics.xlsx`, bytes, filter)) store.showToast('Exported the topics to Excel.');
  },
});

def('bsExportWord', {
  label: 'Export to Word',
  icon: 'export',
  run: async () => {
    const items = topicsToExport();
    if (!items) return;
    // The page's name goes along with the items, while the file name comes from baseName.
    const bytes = outlineDocx(store.docPage.name, items);
    const filter = { name: 'Word Document', extensions: ['docx'] };
    if (await saveFile(`${baseName()} - Outline.docx`, bytes, filter)) store.showToast('Exported the outline to Word.');
  },
});
