import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { isEqual } from '../../core/equal.ts';
import { followInMasters } from '../../core/masters/holders.ts';
import { withoutOldNames } from '../../core/masters/merged.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { rebuildInstances } from '../../core/masters/rebuild.ts';
import { newPage } from '../../core/model/create.ts';
import { isStateOf } from '../../core/model/keep-master.ts';
import { editedMasterName, masterPageName } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Master, Page } from '../../core/types/index.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { counted } from '../../lib/counted.ts';
import { masterById } from '../../library/master-by-id.ts';
import { replaceUserMaster } from '../../library/user-stencils/my-shapes.ts';
import { userStencil } from '../../library/user-stencils/user-stencil.ts';
import { def } from '../../ui/commands.ts';
import { masterFromPage, standAlone } from './master-from-page.ts';
import type { UserMasterRef } from './stencils.ts';

const NO_MASTER = 'Select a shape made from a master, or right-click a master in the Document Stencil.';

const STAYS_LINE =
  'Lines are made from this master, which can’t hold other shapes. Leave only the line on this page, or close without saving.';
const STAYS_SHAPE =
  'Shapes are made from this master, which can’t become a line. Draw a shape, or close without saving.';

const isEditing = () => store.docPage.masterEdit !== undefined;

/** The master that Edit Master means; tells the user when it can't be edited. */
function masterToEdit(arg?: string | UserMasterRef): Master | undefined {
  if (typeof arg === 'object') {
    const stencil = userStencil(arg.stencil);
    if (!stencil || store.editStencils.includes(stencil.id)) return stencil?.masters.find(({ id }) => id === arg.id);
    store.showToast("Turn on Edit Stencil to change this stencil's masters.");
    return undefined;
  }
  const id = arg ?? store.primary?.master;
  if (!id) store.showToast(NO_MASTER);
  return id ? masterById(store.doc, id) : undefined;
}

/**
 * Puts the master onto its page as a shape that stands for itself and can be changed like any other. The page names the
 * state of it that the drawing has: shapes made from an earlier one stay as they are.
 */
function placeForEditing(doc: Doc, page: Page, master: Master): void {
  const shape = placeMaster(doc, page, master, page.w / 2, page.h / 2);
  page.masterEdit = shape.master!;
  standAlone(shape, master);
  // So it is known again when more has been drawn beside it.
  shape.part = page.masterEdit;
}

/** Inches that the page of a small master has at least, and room around a larger one. */
const LEAST = 2;
const ROOM = 2;
/** Milliseconds until the window has changed around a master. */
const BAR = 40;

def('editMaster', {
  label: 'Edit Master Shape',
  icon: 'master',
  tip: 'Open the master shape to change it. Closing it updates every shape made from it.',
  enabled: () => !isEditing(),
  run: (arg?: string | UserMasterRef) => {
    const master = masterToEdit(arg);
    if (!master) return;
    const masterStencil = typeof arg === 'object' ? arg.stencil : undefined;
    // A page that was left for another one has no tab any more; what was changed there goes on.
    const left = store.doc.pages.find(
      ({ masterEdit = '', masterStencil: from }) =>
        from === masterStencil && (from ? isStateOf(masterEdit, master.id) : masterEdit === master.id),
    );
    if (left) {
      store.setPage(left.id);
      return;
    }
    const options = { pageId: '' };
    const side = (length: number) => Math.max(LEAST, 2 * length + ROOM);
    const back = store.docPage.id;
    store.execDoc(
      'Edit Master',
      doc => {
        const page = newPage(doc, masterPageName(master.name), {
          w: side(master.w),
          h: side(master.h || 0.5),
          autoSize: false,
          masterEdit: master.id,
          masterBack: back,
          ...(masterStencil !== undefined && { masterStencil }),
        });
        doc.pages.push(page);
        placeForEditing(doc, doc.pages.at(-1)!, master);
        options.pageId = page.id;
      },
      options,
    );
    opened.set(options.pageId, store.docPage);
    fitPage();
    // The bar that comes above the page takes some of its room.
    setTimeout(() => store.pageId === options.pageId && fitPage(), BAR);
  },
});

/** A master that has been edited, with its fields under their new names alone. */
const named = (master: Master): Master => ({
  ...withoutOldNames(master),
  ...(master.shapes && { shapes: master.shapes.map(withoutOldNames) }),
});

/** Puts a changed master into a draft document; all shapes made from it follow. Gives their number. */
function updateMaster(doc: Doc, pages: readonly Page[], old: Master | undefined, master: Master): number {
  let following = 0;
  applyChange(doc.masters, { [master.id]: named(master) });
  if (old) followInMasters(doc, master, old);
  for (const [at, page] of pages.entries()) {
    const made = Object.values(page.shapes).filter(
      ({ master: from, parent }) => from === master.id && !parent?.startsWith('__'),
    );
    if (made.length === 0) continue;
    const ids = made.map(({ id }) => id);
    rebuildInstances(doc, doc.pages[at]!, ids, master, old);
    following += made.length;
  }
  return following;
}

/** What the user is told; `others` is the number of shapes made from earlier states of the master. */
function updated(following: number, others: number): string {
  const all =
    following > 0
      ? `The master and ${counted(following, 'shape')} made from it were updated.`
      : 'The master was updated.';
  if (others > 0) return `${all} ${counted(others, 'shape')} made from an earlier version of it didn't change.`;
  return following > 0 ? all : `${all} No shape in this drawing is made from it.`;
}

/** Shapes made from other states of a master in a stencil of the user's. */
const madeEarlier = (pages: readonly Page[], id: string, tile: string): number =>
  pages
    .flatMap(({ shapes }) => Object.values(shapes))
    .filter(({ master }) => master !== undefined && master !== id && isStateOf(master, tile)).length;

/** Pages of masters as they were opened. */
const opened = new Map<string, Page>();

/** Whether a master is closed as it was opened. */
const isUntouched = ({ id, name, shapes }: Page): boolean =>
  opened.get(id)?.name === name && isEqual(opened.get(id)!.shapes, shapes);

const isUsed = (pages: readonly Page[], id: string) =>
  pages.some(page => Object.values(page.shapes).some(shape => shape.master === id));

/** A master of the drawing that has a shape made from the one of the given id in it. */
const masterWith = ({ masters }: Doc, id: string): Master | undefined =>
  Object.values(masters).find(master => master.id !== id && master.shapes?.some(shape => shape.master === id));

def('closeMaster', {
  label: 'Close Master',
  icon: 'x',
  enabled: isEditing,
  run: async (how?: 'discard') => {
    const { doc, docPage: page } = store;
    const id = page.masterEdit!;
    const { masterStencil: stencil, masterBack } = page;
    const old = masterById(doc, id);
    const blank: Master = {
      id,
      name: editedMasterName(page),
      kind: 'shape',
      w: 1,
      h: 1,
      geom: { t: 'none' },
    };
    const tile = stencil && userStencil(stencil)?.masters.find(each => isStateOf(id, each.id));
    const isKept = how === 'discard' || isUntouched(page);
    const master = isKept ? undefined : masterFromPage(doc, page, old ?? blank);
    if (master && builtinMaster(id)) master.edited = true;
    let following = 0;
    const others = doc.pages.filter(other => other !== page);
    if (master && old && (old.kind === 'line') !== (master.kind === 'line') && (master.edited || isUsed(others, id))) {
      store.showToast(old.kind === 'line' ? STAYS_LINE : STAYS_SHAPE, 'error');
      return;
    }
    const back = others.find(other => other.id === masterBack) ?? others.find(other => !other.masterEdit);

    const isOfDrawing = master && (!stencil || isUsed(others, id) || masterWith(doc, id));
    const isClosed = store.execDoc(
      master ? 'Update Master' : 'Close Master',
      draft => {
        draft.pages.splice(doc.pages.indexOf(page), 1);
        if (master) following = updateMaster(draft, others, old, master);
        if (stencil && draft.masters[id] && !isUsed(others, id) && !masterWith(doc, id)) delete draft.masters[id];
      },
      // Shapes follow their master also where the user may not change them, unless the drawing is protected as a whole.
      { pageId: back?.id, ofItself: !doc.protect || !isOfDrawing },
    );
    if (!master || !isClosed) return;
    if (tile) await replaceUserMaster(stencil!, { ...named(master), id: tile.id }, store.undoStack.at(-1));
    store.showToast(updated(following, tile ? madeEarlier(others, id, tile.id) : 0));
  },
});

// Masters of the drawing

def('newMaster', {
  label: 'New Master...',
  icon: 'plus',
  run: () => store.openDialog('masterProps', { create: true }),
});

def('masterProperties', {
  label: 'Master Properties...',
  icon: 'settings',
  run: (ref: string | UserMasterRef | undefined = store.primary?.master) => {
    if (!ref) store.showToast(NO_MASTER);
    else store.openDialog('masterProps', typeof ref === 'string' ? { id: ref } : { ...ref });
  },
});

def('deleteMaster', {
  label: 'Delete Master',
  icon: 'trash',
  needs: 'argument',
  run: (id?: string) => {
    if (!id || !Object.hasOwn(store.doc.masters, id)) return;
    if (isUsed(store.doc.pages, id)) {
      store.showToast('Shapes on the pages use this master, so it can’t be deleted. Delete those shapes first.');
      return;
    }
    const holder = masterWith(store.doc, id);
    if (holder) {
      store.showToast(`The master ${holder.name} holds a shape made from this one, so it can’t be deleted.`);
      return;
    }
    store.execDoc('Delete Master', doc => {
      delete doc.masters[id];
    });
  },
});
