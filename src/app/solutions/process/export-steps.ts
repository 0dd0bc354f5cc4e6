/*
 * Registers two commands that save the process steps of the shown page, one as a CSV table and one
 * as a Word document. Both get their steps from stepsToExport and stop when it gives nothing. For
 * Word, processDocument builds a flat list of blocks in reading order, with the rows of each
 * step's table from itemsOf and the images from picture, and makeDocx turns that list into the
 * bytes to save.
 */
import { shownData } from '../../core/cells/stored.ts';
import { shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { captionOf } from '../../data/fields.ts';
import { type DocxBlock, makeDocx } from '../../exchange/export/docx.ts';
import { asFileName } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { csvText } from '../../lib/tables/delimited.ts';
import { type ExportArea, exportBounds } from '../../render/page-svg.tsx';
import { pagePng } from '../../render/picture-file.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { type ProcessStep, processSteps, stepTable } from './step-list.ts';

/** The steps of the page that is shown; says so when there are none. */
function stepsToExport(): ProcessStep[] | undefined {
  const steps = processSteps(store.doc, shownPage(store.docPage));
  if (steps.length > 0) return steps;
  store.showToast('There are no process steps on this page.');
  return undefined;
}

def('exportProcessCsv', {
  label: 'Export Steps',
  icon: 'export',
  run: async () => {
    const steps = stepsToExport();
    if (!steps) return;
    const name = asFileName(`${baseName()} - ${store.docPage.name}`);
    const filter = { name: 'CSV (Comma delimited)', extensions: ['csv'] };
    // The byte order mark in front tells spreadsheet programs that the text is UTF-8; without it,
    // some would garble accented letters. The message follows only when saveFile reports success.
    if (await saveFile(`${name}.csv`, `\ufeff${csvText(stepTable(steps))}`, filter)) {
      store.showToast('Exported the process steps.');
    }
  },
});

def('exportProcessWord', {
  label: 'Export to Word',
  icon: 'export',
  tip: 'Make a Word document that describes each step of the process: its text, shape data, picture and what comes next.',
  run: async () => {
    const steps = stepsToExport();
    if (!steps) return;
    const { doc } = store;
    const page = shownPage(store.docPage);
    const title = `${doc.props.title || baseName()} - ${page.name}`;
    try {
      store.set('status', 'Making the document...');
      const bytes = makeDocx(title, await processDocument(doc, page, title, steps));
      const filter = { name: 'Word Document', extensions: ['docx'] };
      if (await saveFile(`${asFileName(title)}.docx`, bytes, filter)) {
        store.showToast('Exported the process to Word.');
      }
    } catch (error) {
      store.showToast(`Couldn't make the document: ${reasonOf(error)}`, 'error');
    } finally {
      // Runs after a failure and after a save that didn't happen, too, so the status text can't
      // stay behind.
      store.set('status', '');
    }
  },
});

/** A picture of an area of a page, as large as what it shows. */
async function picture(doc: Doc, page: Page, sharpness: number, shown: ExportArea, name: string): Promise<DocxBlock> {
  const area = { ...shown, background: '#ffffff' };
  // Measured from the same area that is drawn, so the size in the document keeps the proportions
  // of the image.
  const { w, h } = exportBounds(doc, page, area);
  return { type: 'img', png: await pagePng(doc, page, sharpness, area), wIn: w, hIn: h, name };
}

/** A document that shows a process and describes each of its steps. */
async function processDocument(
  doc: Doc,
  page: Page,
  title: string,
  steps: readonly ProcessStep[],
): Promise<DocxBlock[]> {
  // A failure of this picture of the whole drawing isn't caught here: it rejects the promise and
  // ends the export with the error message of the command.
  const blocks: DocxBlock[] = [
    { type: 'title', text: title },
    await picture(doc, page, 110, { area: 'drawing' }, page.name),
    { type: 'pageBreak' },
  ];
  for (const step of steps) {
    const { shape, number, text, type } = step;
    // A step numbered 3 without a text but of type Decision is headed "3. Decision".
    blocks.push({ type: 'h', level: 1, text: `${number}. ${text || type || 'Step'}` });
    blocks.push({ type: 'table', header: true, rows: [['Item', 'Value'], ...itemsOf(step)] });
    const alone: ExportArea = { area: 'selection', ids: [shape.id] };
    // Without its picture the step is still described.
    const shown = await picture(doc, page, 140, alone, text || 'Step').catch(() => undefined);
    if (shown) blocks.push(shown);
  }
  return blocks;
}

function itemsOf({ shape, type, lane, next }: ProcessStep): string[][] {
  // A next step 4 with the label Yes reads "4 (Yes)", and just "4" when the label is empty. One
  // without a number gives an empty array, which flatMap drops.
  const after = next.flatMap(({ number, label }) => (number ? `${number}${label && ` (${label})`}` : []));
  const items = [['Shape type', type]];
  if (lane) items.push(['Function or swimlane', lane]);
  if (after.length > 0) items.push(['Next step', after.join(', ')]);
  for (const field of shape.data ?? []) {
    // Charts with lanes write on their steps where these are.
    const isSaid = field.key === 'Function' && field.value === lane;
    // Hidden fields, blank values and a Function that repeats the lane's row are left out.
    if (!field.hidden && !isSaid && field.value.trim()) items.push([captionOf(field), shownData(field)]);
  }
  return items;
}
