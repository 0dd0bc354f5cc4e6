/*
 * Turns the positions of the shown page into a table, one row for each, and saves it as CSV under
 * the command orgExport. The command orgImport reads nothing itself; it only opens the orgWizard
 * dialog.
 */
import { shownDoc, shownPage } from '../../../core/model/shown-page.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { csvText } from '../../../lib/tables/delimited.ts';
import { def } from '../../../ui/commands.ts';
import { saveFile } from '../../../ui/save-file.ts';
import { baseName } from '../../../ui/selection.ts';
import { fieldOf, nameOf, titleOf } from '../fields.ts';
import { managerAnywhere } from '../pages/managers-elsewhere.ts';
import { orgPeople } from '../positions.ts';

const HEADER = ['Name', 'Title', 'Reports To', 'Type', 'Department', 'Telephone', 'E-mail'];

/** The positions of a page, as a table from which the chart can be made again. */
export function orgRows(page: Page, doc: Pick<Doc, 'pages'> = { pages: [page] }): string[][] {
  const rows = orgPeople(page).map(id => {
    const shape = page.shapes[id]!;
    // The manager is looked for through the given pages, not just this one. With the default
    // document, this page is all there is to search.
    const manager = managerAnywhere(doc, page, id);
    // These are Department, Telephone and E-mail. The four cells before them are filled by
    // position below, so a column added to HEADER has to go at the end.
    const more = HEADER.slice(4).map(name => fieldOf(shape, name));
    return [nameOf(shape), titleOf(shape), manager ? nameOf(manager) : '', shape.sol!.org!, ...more];
  });
  return [HEADER, ...rows];
}

def('orgExport', {
  label: 'Export',
  icon: 'export',
  run: async () => {
    const rows = orgRows(shownPage(store.docPage), shownDoc(store.doc));
    // The header is counted, so a page without positions gives a length of 1.
    if (rows.length < 2) return store.showToast('There are no org chart shapes on this page.');
    const filter = { name: 'CSV (Comma delimited)', extensions: ['csv'] };
    const path = await saveFile(`${baseName()} - Organization.csv`, `\ufeff${csvText(rows)}`, filter);
    if (path) store.showToast('Exported the organization data.');
  },
});

def('orgImport', { label: 'Import', icon: 'fileInput', run: () => store.openDialog('orgWizard') });
