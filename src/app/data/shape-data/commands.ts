/*
 * Registers the commands for shape data. Two of them just open their dialogs, while the export
 * does the work itself: it gathers rows from the chosen pages, writes them as CSV or as a workbook
 * and reports the outcome in a toast.
 */
import { shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import { asFileName, base, stemOf } from '../../lib/file-name.ts';
import { csvText } from '../../lib/tables/delimited.ts';
import { writeXlsx } from '../../lib/tables/write-xlsx.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { columnsOfNames, shapeDataRows, workbookValue } from './export-rows.ts';

const CSV = { name: 'CSV (Comma delimited)', extensions: ['csv'] };
const WORKBOOK = { name: 'Excel Workbook', extensions: ['xlsx'] };

def('defineShapeData', {
  label: 'Define Shape Data...',
  icon: 'shapeData',
  enabled: () => store.sel.length > 0,
  run: () => store.openDialog('defineShapeData'),
});

def('shapeDataSets', {
  label: 'Shape Data Sets...',
  icon: 'shapeData',
  tip: 'Named sets of shape data fields kept in the drawing: give a whole set to the selected shapes.',
  run: () => store.openDialog('shapeDataSets'),
});

def('exportShapeData', {
  label: 'Export Shape Data...',
  icon: 'download',
  tip: 'Save the shape data of this page or the whole drawing as a CSV file or an Excel workbook.',
  run: async (arg?: unknown) => {
    // Called without a record of options, the command opens its dialog; with `scope`, `fmt` and
    // `all` it exports at once.
    if (!isRecord(arg)) return store.openDialog('exportShapeData');
    const { doc, docPage } = store;
    // Background pages are left out of a whole-drawing export, but the current page is taken even
    // if it is one.
    const pages = (arg.scope === 'doc' ? doc.pages.filter(({ bg }) => !bg) : [docPage]).map(shownPage);
    const rows = shapeDataRows(doc, pages, !arg.all, arg.fmt === 'csv' ? undefined : workbookValue);
    // A single row means that no shape contributed any data.
    if (rows.length < 2) return store.showToast('No shapes with shape data to export.');
    const names = columnsOfNames(pages, rows);
    const name = asFileName(`${stemOf(store.fileName)} shape data`);
    // The byte order mark lets spreadsheet programs recognise the CSV as UTF-8.
    const path =
      arg.fmt === 'csv'
        ? await saveFile(`${name}.csv`, `\ufeff${csvText(rows)}`, CSV)
        : await saveFile(`${name}.xlsx`, await writeXlsx(rows, 'Shape Data', { names }), WORKBOOK);
    if (path) store.showToast(`Exported ${base(path)}`);
  },
});
