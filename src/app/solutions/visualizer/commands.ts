import { openLinkedFile } from '../../canvas/menus/linked-file.ts';
import { store } from '../../core/store/store.ts';
import { plain } from '../../core/update.ts';
import { isChosenSource } from '../../data/recordsets/known-sources.ts';
import { bridge } from '../../lib/bridge.ts';
import { extOf } from '../../lib/file-name.ts';
import { DATA_FILES } from '../../lib/tables/pick-data-file.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { def, runsForDrawing } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { DV_COLUMNS, linkOf } from './process-link.ts';
import { refreshDiagram } from './refresh.ts';
import { updateSourceData } from './update-source.ts';

const SAMPLE = [
  [...DV_COLUMNS],
  ['P100', 'Start', 'P200', '', 'Start', 'Sales', 'Phase 1', 'The process starts'],
  ['P200', 'Take the order', 'P300', '', 'Process', 'Sales', 'Phase 1', ''],
  ['P300', 'In stock?', 'P400,P500', 'Yes,No', 'Decision', 'Warehouse', 'Phase 1', ''],
  ['P400', 'Ship the order', 'P600', '', 'Process', 'Warehouse', 'Phase 2', ''],
  ['P500', 'Order more stock', 'P400', '', 'Process', 'Purchasing', 'Phase 2', ''],
  ['P600', 'End', '', '', 'End', 'Sales', 'Phase 2', 'The process ends'],
];

/** A workbook with a small process, to be filled in. */
export const dvTemplate = (): Promise<Uint8Array> => writeXlsx(SAMPLE, 'Process Map');

const hasSource = () => linkOf(store.docPage) !== undefined;

/** What a drawing does by itself neither reads nor opens the files that it names. */
const byUser = (work: () => unknown) => () => (runsForDrawing() ? undefined : work());

def('createFromData', {
  label: 'Create from Data',
  icon: 'workflow',
  run: () => store.openDialog('dataVisualizer'),
});

def('dvTemplate', {
  label: 'Excel Template',
  tip: "Save a workbook with the Data Visualizer's columns to fill in, then use Create from Data.",
  run: async () => {
    await saveFile('Process Map.xlsx', await dvTemplate(), { name: 'Excel Workbook', extensions: ['xlsx'] });
  },
});

def('dvRefresh', {
  label: 'Refresh Diagram',
  icon: 'refresh',
  tip: 'Bring in the changes made in the workbook.',
  enabled: hasSource,
  run: byUser(refreshDiagram),
});

def('dvUpdateSource', {
  label: 'Update Source Data',
  icon: 'upload',
  tip: "Write the diagram's steps back to the workbook.",
  enabled: hasSource,
  run: byUser(updateSourceData),
});

def('dvOpenSource', {
  label: 'Open Source Data',
  icon: 'fileInput',
  enabled: hasSource,
  run: byUser(async () => {
    const { path } = linkOf(store.docPage)!;
    // Drawings from elsewhere can name programs too.
    if (!DATA_FILES[0]!.extensions.includes(extOf(path))) {
      return store.showToast(`"${path}" is no table, and stays closed.`, 'error');
    }
    // One that nobody chose for this drawing is like any other file that a drawing links to.
    if (!(await isChosenSource(path))) return openLinkedFile(path);
    const problem = await bridge?.openPath(path);
    if (problem) store.showToast(problem, 'error');
  }),
});

def('dvUnlink', {
  label: 'Unlink from Source',
  enabled: hasSource,
  run: () =>
    store.exec('Unlink Diagram', (_, page) => {
      delete page.dv;
      // What the rows said may be gone from the steps since, and isn't for others.
      for (const { id, sol } of Object.values(plain(page).shapes)) {
        if (sol?.dvSaid) delete page.shapes[id]!.sol!.dvSaid;
        if (sol?.dvCells) delete page.shapes[id]!.sol!.dvCells;
      }
    }),
});
