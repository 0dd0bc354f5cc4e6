/*
 * Lists the built-in reports ahead of those kept in the document, and runs the chosen one to a
 * file or to a table on the page. A run first computes the whole report from the document and page
 * on show. The result then goes either to a writer of REPORT_FILES and on to a save prompt, or
 * into a store command that draws the table, after which the view scrolls to it. New, copied and
 * modified definitions pass through the wizard dialog, opened over this one, while removal edits
 * the document here.
 */
import { useState } from 'preact/hooks';
import { rectInside } from '../../core/geometry/rect.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { SAME_LENGTH } from '../../core/model/paper.ts';
import { shownDoc, shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Page, ReportDef } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { scrollIntoView, visibleRect } from '../../core/view/viewport.ts';
import { asFileName, base } from '../../lib/file-name.ts';
import { newId } from '../../lib/ids.ts';
import { def } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { openDialogOver } from '../../ui/dialog-stack.ts';
import { GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { clearOfOthers, viewCenter } from '../../ui/view-area.ts';
import { BUILTIN_REPORTS, fieldHeading, isBuiltin } from './definitions.ts';
import { REPORT_FILES } from './report-file.ts';
import { reportTable } from './report-table.ts';
import { runReport } from './run-report.ts';

/**
 * A format added to REPORT_FILES widens this type by itself, but gets a radio button only when
 * OUTPUTS names it too.
 */
type Output = keyof typeof REPORT_FILES | 'table';

const OUTPUTS: readonly Option<Output>[] = [
  ['xlsx', 'Excel workbook (.xlsx)'],
  ['html', 'Web page (HTML)'],
  ['table', 'A table on the drawing'],
  ['xml', 'XML'],
];

/** Scrolls to where a table on a page begins, and says when it has found no room there. */
function showTable(page: Page, id: string): void {
  const seen = visibleRect();
  const { x, y, w, h } = boundsOfIds(page, [id])!;
  // A table larger than the window is cut to the window's size from its top left corner, so the
  // target is its beginning and not its middle.
  scrollIntoView({ x, y, w: Math.min(w, seen.w), h: Math.min(h, seen.h) });
  if (!rectInside({ x, y, w, h }, { x: 0, y: 0, w: page.w, h: page.h }, SAME_LENGTH))
    store.showToast('The page has no room for the table. What lies beside the page is neither printed nor exported.');
}

/** Makes a report; false when the user doesn't say where to save it. */
async function makeReport(definition: ReportDef, output: Output): Promise<boolean> {
  // Computed before the command draws anything, so the new table can't be among the shapes it
  // lists.
  const report = runReport(shownDoc(store.doc), definition, shownPage(store.docPage), store.sel);
  if (output === 'table') {
    // Set inside the command, because the id exists only once the table is drawn, and read after
    // it for scrolling.
    let table = '';
    const isMade = store.exec('Shape Report', (doc, page) => {
      table = reportTable(doc, page, report, viewCenter());
      clearOfOthers(page, [table]);
      // What was listed stays selected for the next report.
      return definition.scope === 'sel' ? undefined : [table];
    });
    // Reads the page from the store again, since the draft was only for the command.
    if (isMade) showTable(store.docPage, table);
    return isMade;
  }
  // Only file formats get here: the table has returned above, which narrows the key.
  const { filter, write } = REPORT_FILES[output];
  const name = `${asFileName(`${baseName()} - ${report.title}`)}.${filter.extensions[0]}`;
  // The content is written in full before the user is asked for a place; a null path means that
  // none was given.
  const path = await saveFile(name, await write(report), filter);
  if (path) store.showToast(`Exported ${base(path)}`);
  return path !== null;
}

/** Lists the reports that there are, and runs one. */
function Reports() {
  const own = useStoreValue(({ doc }) => doc.reports) ?? [];
  const reports = [...BUILTIN_REPORTS, ...own];
  const [chosen, setChosen] = useState(reports[0]!.id);
  const [output, setOutput] = useState<Output>('xlsx');
  // The chosen id may name a report that was just removed; the first built-in one then takes its
  // place.
  const current = reports.find(({ id }) => id === chosen) ?? reports[0]!;

  const edit = (report?: ReportDef) => openDialogOver('reportWizard', { report, onSaved: setChosen });
  // The copy needs an id of its own, or it would stand for the built-in report it came from, and a
  // deep copy, so that edits don't reach that one's lists.
  const copy = () => edit({ ...deepCopy(current), id: newId('rpt'), name: `${current.name} (copy)` });
  const remove = () =>
    store.execDoc('Remove Report', doc => {
      // The button is disabled for built-in reports, so the current one is among the document's
      // own here.
      doc.reports = own.filter(({ id }) => id !== current.id);
    });
  return (
    <Dialog title="Reports" width={560} okLabel="Run" onOk={() => makeReport(current, output)}>
      <div class="list-and-buttons">
        <ListBox
          options={reports.map(
            report => [report.id, `${report.name}${isBuiltin(report) ? ' · built-in' : ''}`] as const,
          )}
          value={current.id}
          onChange={setChosen}
          height={150}
          label="Reports"
          autofocus
        />
        <div class="button-column">
          <button type="button" class="button" onClick={() => edit()}>
            New...
          </button>
          <button type="button" class="button" onClick={isBuiltin(current) ? copy : () => edit(current)}>
            {isBuiltin(current) ? 'Copy...' : 'Modify...'}
          </button>
          <button type="button" class="button" disabled={isBuiltin(current)} onClick={remove}>
            Remove
          </button>
        </div>
      </div>
      <p class="pane-hint">{current.desc || `${current.props.map(fieldHeading).join(', ')}.`}</p>
      <GroupBox title="Run the report to">
        <RadioGroup value={output} options={OUTPUTS} onChange={setOutput} />
      </GroupBox>
    </Dialog>
  );
}

registerDialog('reports', Reports);

def('shapeReports', {
  label: 'Shape Reports',
  icon: 'report',
  run: () => store.openDialog('reports'),
});
