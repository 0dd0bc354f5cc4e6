/*
 * Commands for stencils: they collect shapes in the user's own ones, create, open, save and edit
 * these, and export masters as a .vssx file. A command without an id works on the stencil that is
 * active in the store, and one that can't find a user's stencil does nothing or says so. Whether a
 * stencil may be edited is a list of ids in the store, which Edit Stencil switches and Rename
 * Master checks before it asks for a name.
 */
import { store } from '../../core/store/store.ts';
import { addStencilFile } from '../../files/commands/stencil-file.ts';
import { exportVssx } from '../../files/visio/export-vssx.ts';
import { bridge } from '../../lib/bridge.ts';
import { readUserFile } from '../../lib/user-files.ts';
import { openStencil } from '../../library/open-stencils.ts';
import {
  addToMyShapes,
  newUserStencil,
  renameUserMaster,
  saveUserStencil,
} from '../../library/user-stencils/my-shapes.ts';
import { type UserStencil, userStencil, userStencils } from '../../library/user-stencils/user-stencil.ts';
import { def, util } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';

/** The user's stencil of an id, the one shown in the Shapes window when missing. */
const chosenStencil = (id: string = store.activeStencil): UserStencil | undefined => userStencil(id);

/**
 * Also serves as the `enabled` test of commands: without an id it asks about the active stencil,
 * which may be one that isn't the user's.
 */
const hasUserStencil = (id?: string) => chosenStencil(id) !== undefined;

const hasMasters = () => Object.keys(store.doc.masters).length > 0;

// Files

def('addToMyShapes', {
  label: 'Add to My Shapes',
  icon: 'library',
  enabled: util.hasSel,
  run: async () => {
    await addToMyShapes(store.selShapes);
    // Opened again after the shapes are in, and only if the active stencil is one of the user's.
    if (hasUserStencil()) openStencil(store.activeStencil);
  },
});

def('saveStencilAs', {
  label: 'Save Stencil As...',
  icon: 'save',
  tip: 'Save the Document Stencil (or a My Shapes stencil) as a Visio stencil (.vssx).',
  enabled: (id?: string) => hasMasters() || hasUserStencil(id),
  // Without an id the Document Stencil goes first, even if one of the user's stencils is active;
  // that one is taken when the document has no masters.
  run: async (id: string = hasMasters() ? 'document' : store.activeStencil) => {
    const own = id.startsWith('user:') ? chosenStencil(id) : undefined;
    // The prefix `user:` decides the source: an id with it that isn't found gives an empty list
    // and so the message below, and any other id means the document's masters.
    const masters = id.startsWith('user:') ? (own?.masters ?? []) : Object.values(store.doc.masters);
    if (!masters.length) {
      store.showToast('This stencil has no shapes to save.', 'error');
      return;
    }
    const name = own ? own.name : `${baseName()} stencil`;
    const filter = { name: 'Visio Stencil', extensions: ['vssx'] };
    const bytes = await exportVssx(masters, store.doc);
    // The message depends on what saveFile gives back, so a save that yields nothing passes in
    // silence.
    if (await saveFile(`${name}.vssx`, bytes, filter)) store.showToast('Stencil saved.');
  },
});

def('newStencil', {
  label: 'New Stencil',
  icon: 'stencil',
  run: () =>
    store.openDialog('prompt', {
      title: 'New Stencil',
      label: 'Stencil name',
      value: `Stencil${userStencils().length + 1}`,
      onOk: async (name: string) => {
        // A blank name becomes "Stencil". The stencil is opened only if one was really made.
        const stencil = await newUserStencil(name.trim() || 'Stencil');
        if (stencil) openStencil(stencil.id);
      },
    }),
});

def('openStencilFile', {
  label: 'Open Stencil...',
  icon: 'open',
  run: async () => {
    const filters = [{ name: 'Stencils', extensions: ['ovstencil', 'vssx', 'vssm', 'vss'] }];
    const path = await bridge?.openDialog({ title: 'Open Stencil', filters });
    // Covers both a missing bridge, where no dialog can be shown, and a dialog closed without a
    // choice.
    if (!bridge || !path) return;
    await addStencilFile(await readUserFile(path), path);
  },
});

// Editing

def('editStencil', {
  label: 'Edit Stencil',
  icon: 'pencil',
  tip: 'Turn on editing for a My Shapes stencil: rename, change and delete its masters.',
  enabled: hasUserStencil,
  checked: () => store.editStencils.includes(store.activeStencil),
  run: (id?: string) => {
    const stencil = chosenStencil(id);
    if (!stencil) return;
    const others = store.editStencils.filter(other => other !== stencil.id);
    // Equal lengths mean that the id wasn't in the list, so editing goes on. With [a, b] and the
    // id b, `others` is [a], one shorter, and editing of b goes off.
    const isOn = others.length === store.editStencils.length;
    store.set('editStencils', isOn ? [...others, stencil.id] : others);
    store.showToast(
      isOn
        ? `Editing ${stencil.name}. Right-click a master to rename, change or delete it.`
        : `${stencil.name} is read-only again.`,
    );
  },
});

def('saveStencil', {
  label: 'Save Stencil',
  icon: 'save',
  enabled: hasUserStencil,
  run: async (id?: string) => {
    const stencil = chosenStencil(id);
    if (!stencil) return;
    // Awaited so that the message isn't shown before the save is done; if it fails, the message is
    // left out.
    await saveUserStencil(stencil.id);
    store.showToast(`${stencil.name} saved.`);
  },
});

/** A master of one of the user's stencils. */
export interface UserMasterRef {
  stencil: string;
  id: string;
}

def('renameStencilMaster', {
  label: 'Rename Master...',
  icon: 'textInput',
  needs: 'argument',
  run: (ref?: UserMasterRef) => {
    const stencil = ref && chosenStencil(ref.stencil);
    // `ref!` holds because there is a stencil only when a ref was given.
    const master = stencil?.masters.find(({ id }) => id === ref!.id);
    if (!stencil || !master) return;
    if (!store.editStencils.includes(stencil.id)) {
      store.showToast('Turn on Edit Stencil to rename masters.');
      return;
    }
    store.openDialog('prompt', {
      title: 'Rename Master',
      label: 'Name',
      value: master.name,
      onOk: (text: string) => {
        const name = text.trim();
        // A blank or unchanged name writes nothing. Otherwise the promise or value of the renaming
        // is handed back to the dialog.
        return name && name !== master.name ? renameUserMaster(stencil.id, master.id, name) : undefined;
      },
    });
  },
});
