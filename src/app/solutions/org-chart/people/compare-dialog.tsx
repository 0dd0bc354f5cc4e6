/*
 * Compares the chart on the open page with one from another drawing and shows the differences in a
 * dialog. `orgCompare` takes the other version from its caller or asks for a file, picks the page
 * that fits, and turns both pages into records for `compareOrg`. The result goes to
 * `OrgCompareDialog`, which lists it by groups and can export the same rows to a workbook. Neither
 * drawing is changed.
 */
import { store } from '../../../core/store/store.ts';
import type { Doc } from '../../../core/types/index.ts';
import { readDrawing } from '../../../files/readers.ts';
import { bridge } from '../../../lib/bridge.ts';
import { base } from '../../../lib/file-name.ts';
import { writeXlsx } from '../../../lib/tables/write-xlsx.ts';
import { readUserFile } from '../../../lib/user-files.ts';
import { def } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { orTell } from '../../../ui/or-tell.ts';
import { saveFile } from '../../../ui/save-file.ts';
import { baseName } from '../../../ui/selection.ts';
import { hasPositions } from '../arranging/layout-commands.ts';
import { orgPeople } from '../positions.ts';
import { compareOrg, type OrgComparison, orgRecords } from './compare.ts';
import '../org-chart.css';

/**
 * Without `older` the other version counts as the older one; `false` must be given to turn the
 * comparison round.
 */
interface OtherVersion {
  doc: Doc;
  name?: string;
  older?: boolean;
}

/**
 * Gives undefined without a bridge, when no file is chosen and when reading fails. The failure is
 * told here, so the caller can just stop.
 */
async function askForOther(): Promise<OtherVersion | undefined> {
  const path = await bridge?.openDialog({
    title: 'Compare Organization Data',
    filters: [{ name: 'Drawings', extensions: ['orvandel', 'vsdx', 'vsd', 'vdx'] }],
  });
  if (!bridge || !path) return undefined;
  const name = base(path);
  try {
    const { doc } = await readDrawing(await readUserFile(path), path);
    return { doc, name };
  } catch (error) {
    console.error(error);
    store.showToast(`Couldn't read ${name}.`, 'error');
    return undefined;
  }
}

def('orgCompare', {
  label: 'Compare',
  icon: 'gitCompare',
  tip: 'Compare this org chart with another version of it: who was added, removed, moved or changed.',
  enabled: hasPositions,
  run: async (given?: OtherVersion) => {
    if (!hasPositions()) return store.showToast('There is no org chart on this page.');
    const other = given?.doc ? given : await askForOther();
    if (!other) return;
    const charts = other.doc.pages.filter(candidate => orgPeople(candidate).length > 0);
    // The page of a department is compared with that of the same department.
    const { id, name: title } = store.docPage;
    // The same id wins over the same name, and the first chart is the last resort. With "Sales"
    // open, a page that has its id is taken even if it is called "Marketing" now.
    const page = charts.find(one => one.id === id) ?? charts.find(one => one.name === title) ?? charts[0];
    const name = other.name ?? 'the other version';
    if (!page) return store.showToast(`${name} has no org chart.`);
    const [here, there] = [orgRecords(store.docPage, store.doc), orgRecords(page, other.doc)];
    const isOlder = other.older !== false;
    // `compareOrg` wants the older records first. In the wrong order, people who were added would
    // be listed as removed.
    const result = isOlder ? compareOrg(there, here) : compareOrg(here, there);
    store.openDialog('orgCompare', { result, name, isOlder });
  },
});

/**
 * The first of each pair is a key of `OrgComparison`, the second its heading. Their order holds
 * for the dialog and the workbook alike.
 */
const GROUPS = [
  ['added', 'Added'],
  ['removed', 'Removed'],
  ['moved', 'Moved'],
  ['changed', 'Changed'],
] as const;

/**
 * `isOlder` speaks of the other version, the one called `name`, not of the open chart.
 */
interface Props {
  result: OrgComparison;
  name: string;
  isOlder: boolean;
}

function OrgCompareDialog({ result, name, isOlder }: Props) {
  // One row for each change, with its group in front: one person added and two moved make three
  // rows. They match the four headers in `save`, and an empty list disables the export button.
  const rows = GROUPS.flatMap(([id, title]) =>
    result[id].map(change => [title, change.name, change.before, change.after]),
  );
  const save = async () => {
    const bytes = await writeXlsx([['Change', 'Name', 'Before', 'After'], ...rows], 'Changes');
    const filter = { name: 'Excel Workbook', extensions: ['xlsx'] };
    // The message depends on what `saveFile` returns, so it doesn't appear when that is falsy.
    if (await saveFile(`${baseName()} - Changes.xlsx`, bytes, filter)) store.showToast('Exported the changes.');
  };
  return (
    <Dialog
      title="Organization Chart Comparison"
      width={620}
      noOk
      cancelLabel="Close"
      extra={
        <button type="button" class="button" disabled={rows.length === 0} onClick={() => orTell(save())}>
          Export to Excel...
        </button>
      }
    >
      <p class="pane-hint">{`This chart compared with ${name} (the ${isOlder ? 'older' : 'newer'} version).`}</p>
      <div class="org-changes">
        {GROUPS.map(([id, title]) => (
          <section key={id}>
            <h3>{`${title} (${result[id].length})`}</h3>
            {result[id].length === 0 ? (
              <p>None.</p>
            ) : (
              <table>
                <tbody>
                  {result[id].map((change, i) => (
                    <tr key={i}>
                      <td>{change.name}</td>
                      <td>{change.before}</td>
                      <td>{change.after}</td>
                    </tr>
                  ))}
                </tbody>
              </table>
            )}
          </section>
        ))}
      </div>
    </Dialog>
  );
}

registerDialog('orgCompare', OrgCompareDialog);
