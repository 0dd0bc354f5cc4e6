/*
 * Builds the context menu of a master and carries out those of its entries that are not commands.
 * Entries with cmd leave the work to the command of that name, while entries with action call the
 * functions here. Saving and deleting are asynchronous, and their failures end as a toast, since
 * the menu waits for none of them.
 */
import { masterPayload } from '../../canvas/clipboard/payload.ts';
import { writeClipboard } from '../../canvas/clipboard/system-clipboard.ts';
import { store } from '../../core/store/store.ts';
import type { Master, MenuItem } from '../../core/types/index.ts';
import { reasonOf } from '../../lib/reason.ts';
import { openStencil, stencilMasters } from '../../library/open-stencils.ts';
import {
  addMasterToUserStencil,
  newUserStencil,
  removeUserMaster,
  userStencils,
} from '../../library/user-stencils/my-shapes.ts';
import { setQuick } from '../../library/user-stencils/quick-shapes.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { ask } from '../../ui/message.ts';

const failed = (error: unknown) => store.showToast(`Couldn't save the stencil: ${reasonOf(error)}`, 'error');

/** Asks for a name and puts the master into a stencil of that name. */
function addToNewStencil(master: Master): void {
  // A blank name becomes "Stencil". The new stencil is opened only after the master is in it; if
  // none was made, nothing more happens.
  const add = async (typed: string) => {
    const stencil = await newUserStencil(typed.trim() || 'Stencil');
    if (!stencil) return;
    await addMasterToUserStencil(master, stencil.id);
    openStencil(stencil.id);
  };
  // With two user stencils the name offered is Stencil3.
  store.openDialog('prompt', {
    title: 'New Stencil',
    label: 'Stencil name',
    value: `Stencil${userStencils().length + 1}`,
    onOk: (typed: string) => void add(typed).catch(failed),
  });
}

function copyMaster(master: Master): void {
  const text = JSON.stringify({ orvandel: 'master', master });
  // The message appears only when the write reports success; a rejected write passes silently.
  writeClipboard(masterPayload(master), text).then(
    isThere => isThere && store.showToast(`Copied ${master.name}.`),
    () => {},
  );
}

/** The stencil's file is written at once, and Undo goes back only as far as the drawing that is open. */
async function deleteFromFile(stencil: string, master: Master): Promise<void> {
  // The stencil must be one of the user's, or reading its name throws.
  const { name } = userStencils().find(({ id }) => id === stencil)!;
  const answer = await ask(
    `Do you want to delete "${master.name}" from your stencil "${name}"?`,
    'Undo brings it back as long as this drawing is open.',
    ['Delete', 'Cancel'],
  );
  // The answer is the index of the button, so 0 is Delete and anything else leaves the master
  // alone.
  if (answer === 0) await removeUserMaster(stencil, master.id);
}

/** What can be done with a master beyond placing it, by the stencil that lists it. */
function ownerItems(master: Master): MenuItem[] {
  // A search lists masters of other stencils too.
  const isListed = stencilMasters(store.activeStencil).includes(master);
  // A master that the active stencil doesn't list gets only the plain edit entry further down, so
  // it can't be renamed or deleted through the wrong stencil.
  const stencil = isListed ? store.activeStencil : '';
  if (stencil === 'document') {
    const edit: MenuItem[] = [
      { label: 'Edit Master Shape', cmd: 'editMaster', arg: master.id },
      { label: 'Master Properties...', cmd: 'masterProperties', arg: master.id },
    ];
    return [
      { label: 'Edit Master', sub: edit },
      { label: 'Delete Master', cmd: 'deleteMaster', arg: master.id },
    ];
  }
  if (!stencil.startsWith('user:')) return [{ label: 'Edit Master Shape', cmd: 'editMaster', arg: master.id }];
  // Until a user's stencil is open for editing, that is the one thing offered; the entries that
  // change its masters come after.
  if (!store.editStencils.includes(stencil)) return [{ label: 'Edit Stencil', cmd: 'editStencil', arg: stencil }];
  // Here commands need the stencil along with the id; for other masters editMaster gets the bare
  // id.
  const arg = { stencil, id: master.id };
  return [
    { label: 'Rename Master...', cmd: 'renameStencilMaster', arg },
    { label: 'Edit Master Shape', cmd: 'editMaster', arg },
    { label: 'Master Properties...', cmd: 'masterProperties', arg },
    { label: 'Delete Master', action: () => deleteFromFile(stencil, master).catch(failed) },
  ];
}

/** Opens the context menu of a master at a point of the window. */
export function masterMenu(master: Master, x: number, y: number): void {
  const isQuick = stencilMasters('quick').some(({ id }) => id === master.id);
  const own = userStencils().map(({ id, name }) => ({
    label: name,
    action: () => addMasterToUserStencil(master, id).catch(failed),
  }));
  // The separator is left out when there are no user stencils to part from the last entry.
  const items: MenuItem[] = [
    {
      label: 'Add to My Shapes',
      sub: [
        ...own,
        ...(own.length ? [{ sep: true }] : []),
        { label: 'Add to New Stencil...', action: () => addToNewStencil(master) },
      ],
    },
    {
      label: isQuick ? 'Remove from Quick Shapes' : 'Add to Quick Shapes',
      // Sets the opposite of what held when the menu was opened, in line with the label shown.
      action: () => setQuick(master.id, !isQuick),
    },
    { sep: true },
    { label: 'Copy', icon: 'copy', action: () => copyMaster(master) },
    { sep: true },
    ...ownerItems(master),
  ];
  openMenu(items, { x, y });
}
