/*
 * Defines the commands that align, distribute, turn, mirror, reorder and group the selected
 * shapes. Loading the module registers them; each then reads the selection from the store when it
 * runs and makes its change in a labelled step through store.exec. Ungrouping does more: it first
 * tries its work on a draft, to find shape data that would be lost, and asks before the real step.
 * Taking members out of a group also clears away groups that are left empty.
 */
import { shownData } from '../../core/cells/stored.ts';
import { keepInRooms } from '../../core/layout/step-rooms.ts';
import { type Alignment, alignShapes, distributeShapes } from '../../core/pages/align.ts';
import { liftOntoPage } from '../../core/pages/copy.ts';
import { deleteShapes, isBareGroup } from '../../core/pages/delete.ts';
import { addToGroup, dataOnlyOnGroup, groupShapes, ungroupShapes } from '../../core/pages/group.ts';
import { withContainerMembers } from '../../core/pages/move.ts';
import { type OrderMove, reorderShapes } from '../../core/pages/order.ts';
import { flipShapes, rotateShapes, turnsAny } from '../../core/pages/turn.ts';
import { Edit } from '../../core/recalc/edit.ts';
import { pinRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import type { DataField, Doc, Page, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';
import { ask } from '../../ui/message.ts';

/** An undoable step on the selected shapes. */
const edit = (label: string, step: (page: Page, ids: string[]) => unknown) => {
  // The selection is read before the step starts, and void drops what the step returns, so a
  // result such as a count or a list never reaches store.exec.
  const { sel } = store;
  store.exec(label, (_, page) => void step(page, sel));
};

// In line and evenly spaced

for (const [how, label, icon] of [
  ['left', 'Align Left', 'objLeft'],
  ['center', 'Align Center', 'objCenter'],
  ['right', 'Align Right', 'objRight'],
  ['top', 'Align Top', 'objTop'],
  ['middle', 'Align Middle', 'objMiddle'],
  ['bottom', 'Align Bottom', 'objBottom'],
] as [Alignment, string, string][]) {
  def(`align.${how}`, {
    label,
    icon,
    enabled: util.has2,
    run: () => {
      const ids = util.ids2d();
      store.exec(label, (_, page) => alignShapes(page, ids, how));
    },
  });
}

for (const [id, label, horizontal] of [
  ['distH', 'Distribute Horizontally', true],
  ['distV', 'Distribute Vertically', false],
] as const) {
  def(id, {
    label,
    icon: id,
    // Two shapes have only one gap between them, so there is nothing to even out below three.
    enabled: () => store.sel.length > 2,
    run: () => {
      const ids = util.ids2d();
      store.exec(label, (_, page) => {
        distributeShapes(page, ids, horizontal);
        // This has to come after distributing, as it works on the places the shapes have just been
        // given.
        keepInRooms(page, ids);
      });
    },
  });
}

// Turned and mirrored

for (const [id, label, keys, step, degrees] of [
  ['rotateRight', 'Rotate Right 90°', 'Ctrl+R', 'Rotate Right', -90],
  ['rotateLeft', 'Rotate Left 90°', 'Ctrl+L', 'Rotate Left', 90],
] as const) {
  def(id, {
    label,
    icon: id,
    keys,
    // A selection in which nothing can turn disables the command. Degrees count to the left, which
    // is why Rotate Right passes -90.
    enabled: () => turnsAny(store.docPage, store.selShapes),
    run: () => edit(step, (page, ids) => rotateShapes(page, ids, degrees)),
  });
}

for (const [id, label, keys, horizontal] of [
  ['flipH', 'Flip Horizontal', 'Ctrl+H', true],
  ['flipV', 'Flip Vertical', 'Ctrl+J', false],
] as const) {
  def(id, {
    label,
    icon: id,
    keys,
    enabled: util.hasSel,
    run: () => {
      // Document and toast are kept from before the edit, to be compared by identity afterwards.
      const { doc, toast, selShapes } = store;
      edit(label, (page, ids) => flipShapes(page, ids, horizontal));
      // A lamp looks the same when it is mirrored in its wire.
      const isSymbol = ({ id }: Shape) => pinRules.some(rule => rule(store.docPage, { shape: id, point: 0 }));
      // The hint appears only if the document is still the same object, so nothing was mirrored,
      // and no other toast came up meanwhile. One line or one symbol with a pin rule in the
      // selection is enough to leave it out.
      const isForm =
        store.doc === doc &&
        store.toast === toast &&
        selShapes.every(shape => shape.kind !== 'line' && !isSymbol(shape));
      if (isForm) store.showToast("What is read in a fixed order isn't mirrored.");
    },
  });
}

// In front and behind

for (const [id, label, order, icon, keys] of [
  ['bringFront', 'Bring to Front', 'front', 'bringFront', 'Ctrl+Shift+F'],
  ['bringForward', 'Bring Forward', 'forward', 'bringFront', undefined],
  ['sendBack', 'Send to Back', 'back', 'sendBack', 'Ctrl+Shift+B'],
  ['sendBackward', 'Send Backward', 'backward', 'sendBack', undefined],
] as [string, string, OrderMove, string, string | undefined][]) {
  def(id, {
    label,
    icon,
    keys,
    enabled: util.hasSel,
    run: () => edit(label, (page, ids) => reorderShapes(page, ids, order)),
  });
}

// Groups

const selectedGroups = () => store.selShapes.filter(shape => shape.kind === 'group').map(shape => shape.id);

def('group', {
  label: 'Group',
  icon: 'group',
  keys: 'Ctrl+G',
  enabled: util.has2,
  run: () => {
    // Members of selected containers join the group too, even when they are not selected
    // themselves.
    const ids = [...withContainerMembers(store.docPage, store.sel)];
    store.exec('Group', (doc, page) => {
      const id = groupShapes(doc, page, ids);
      return id ? [id] : undefined;
    });
  },
});

/** The fields of groups that are gone once these are dissolved: what a chart writes on its steps stands on the members then. */
function lostWith(fields: readonly DataField[], work: (doc: Doc, page: Page) => string[]): readonly DataField[] {
  // Without fields at stake the trial run is spared.
  if (fields.length === 0) return fields;
  let freed: string[] = [];
  // The page is found by its position, because the same index has to serve for the draft and for
  // the document that comes out of the trial.
  const at = store.doc.pages.findIndex(({ id }) => id === store.pageId);
  // The work runs on a draft that is never handed to the store; it only shows which shapes come
  // free and what they carry afterwards.
  const trial = new Edit(store.doc, draft => {
    freed = work(draft, draft.pages[at]!);
  });
  const { doc } = trial.followed();
  const { shapes } = doc.pages[at]!;
  // Key and value must both match on one freed shape: a group's field with value 5 counts as lost
  // if a member has the same key with value 7.
  const isKept = ({ key, value }: DataField) =>
    freed.some(id => shapes[id]?.data?.some(field => field.key === key && field.value === value));
  return fields.filter(field => !isKept(field));
}

def('ungroup', {
  label: 'Ungroup',
  icon: 'ungroup',
  keys: 'Ctrl+Shift+U',
  enabled: () => selectedGroups().length > 0,
  run: async () => {
    const groups = selectedGroups();
    const others = store.sel.filter(id => !groups.includes(id));
    const { doc, docPage } = store;
    // This runs twice, in the trial and in the real step, so it may change only the draft and page
    // it is given. Selected shapes that are no groups are returned along with the freed members.
    const work = (draft: Doc, page: Page) => [...others, ...ungroupShapes(page, groups, draft)];
    const lost = lostWith(
      groups.flatMap(id => dataOnlyOnGroup(doc, docPage.shapes[id]!)),
      work,
    );
    if (lost.length > 0) {
      const named = lost.map(field => `${field.label || field.key}: ${shownData(field)}`).join('\n');
      // Any answer but the first, 0, leaves the groups as they are.
      if ((await ask("Ungroup and lose the group's shape data?", named)) !== 0) return;
    }
    store.exec('Ungroup', work);
  },
});

def('addToGroup', {
  label: 'Add to Group',
  icon: 'squarePlus',
  // With two groups selected it would be unclear which one takes in the other shapes.
  enabled: () => util.has2() && selectedGroups().length === 1,
  run: () => {
    const group = selectedGroups()[0]!;
    const others = store.sel.filter(id => id !== group);
    store.exec('Add to Group', (_, page) => (addToGroup(page, group, others) ? [group] : undefined));
  },
});

def('removeFromGroup', {
  label: 'Remove from Group',
  icon: 'ungroup',
  enabled: () => store.selShapes.some(shape => shape.parent !== undefined),
  run: () => {
    // These shapes are taken from before the step because their parent is needed later, when
    // takeOutOfGroup has already deleted it on the page.
    const members = store.selShapes.filter(shape => shape.parent !== undefined);
    const ids = members.map(({ id }) => id);
    store.exec('Remove from Group', (doc, page) => {
      for (const id of ids) takeOutOfGroup(page, id);
      // Groups are looked at only after all members are out, since one may lose its last child in
      // the loop. Two members of the same group list it twice.
      const left = members.flatMap(({ parent }) => page.shapes[parent!] ?? []);
      // An empty group goes only if it is bare as well; otherwise it stays on the page.
      const unseen = left.filter(group => !group.children?.length && isBareGroup(doc, group)).map(({ id }) => id);
      deleteShapes(page, unseen, { connectors: false });
      return ids;
    });
  },
});

/** Puts a member of a group in front of everything on the page, where it looks as before. */
function takeOutOfGroup(page: Page, id: string): void {
  const shape = page.shapes[id];
  const group = shape?.parent && page.shapes[shape.parent];
  if (!shape || !group) return;
  // This comes before the parent is deleted, while the shape still belongs to the group its place
  // depends on.
  liftOntoPage(shape, page, shape);
  delete shape.parent;
  group.children = group.children?.filter(child => child !== id);
  // The end of the root list is the front. Taking out a and then b leaves b in front of a.
  page.root.push(id);
}
