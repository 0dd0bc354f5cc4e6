/*
 * Registers the commands that select, duplicate, open a text and delete. Delete has the most
 * branches: the first case that fits wins, from a guide over a point of an outline or a connection
 * point to the shapes themselves. Once shapes are gone, the page from before the step is compared
 * with the new one, to tell the user about formulas that followed them.
 */
import { copySelection } from '../../canvas/clipboard/copy-selection.ts';
import { calledNames, followedNames } from '../../core/pages/called-names.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import { duplicateHooks } from '../../core/registries/hooks.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { def, deleteHooks, editing, run, util } from '../../ui/commands.ts';
import { deletesPoints } from './vertices.ts';

def('selectAll', {
  label: 'Select All',
  search: 'select shapes',
  icon: 'select',
  keys: 'Ctrl+A',
  run: () => {
    const { docPage } = store;
    store.select(docPage.root.filter(id => isSelectable(docPage, docPage.shapes[id]!)));
  },
});

def('duplicate', {
  label: 'Duplicate',
  icon: 'copy',
  keys: 'Ctrl+D',
  enabled: util.hasSel,
  run: () =>
    store.asOneStep(() => {
      const { sel, docPage } = store;
      copySelection('Duplicate');
      // The hooks get the shapes selected before and after the copy. A page object that is still
      // the same means that nothing was copied, so they aren't called.
      if (store.docPage !== docPage) for (const hook of duplicateHooks) hook(sel, store.sel);
    }),
});

def('editText', {
  label: 'Edit Text',
  icon: 'text',
  keys: 'F2',
  keepsTyping: true,
  enabled: () => store.sel.length === 1 || editing(),
  run: () => {
    if (editing()) return slots.commitTextEdit?.();
    const id = store.textTarget(store.sel[0]!);
    store.select([id]);
    store.set('editing', { id, select: 'all' });
  },
});

def('delete', {
  label: 'Delete',
  icon: 'trash',
  keys: 'Delete',
  enabled: () => util.hasSel() || store.guideSel !== null,
  run: () => {
    const guide = store.guideSel;
    // The order of these cases matters: a shape stays selected while one of its points is, so the
    // points have to be asked about before the shape is deleted.
    if (guide && !util.hasSel()) return deleteGuide(guide);
    if (store.vertexSel && slots.editPointsTarget?.()) return run('vertexDelete');
    if (deletesPoints()) return run('editPoints');
    if (store.cpSel && store.tool === 'connPoint') return run('cpDelete');
    // The first hook that returns true has dealt with the deletion; the hooks after it aren't
    // asked.
    if (deleteHooks.some(hook => hook([...store.sel]))) return;
    const { sel } = store;
    const connectors = store.settings.deleteConnectors !== false;
    const before = store.docPage;
    store.exec('Delete', (doc, page) => deleteShapes(page, sel, { connectors, doc }), { select: [] });
    tellFollowers(before);
  },
});

/** Shapes that follow a deleted one by a formula stay as they are, and can't say so themselves. */
function tellFollowers(before: Page): void {
  const { shapes } = store.docPage;
  if (calledNames(before).size === 0) return;
  const left = Object.keys(before.shapes).filter(id => shapes[id]?.fx);
  const [name] = followedNames(before, left, id => !shapes[id]);
  if (name) store.showToast(`Shapes that follow "${name}" keep the values that they had.`);
}

/** Deletes a guide and frees the shapes that hold on to it. */
function deleteGuide(guide: string): void {
  store.set('guideSel', null);
  // Relies on withoutGuide returning the very same object when the guide isn't in it, so a
  // different object marks a shape that is bound.
  const bound = Object.values(store.docPage.shapes).filter(({ gg }) => gg && withoutGuide(gg, guide) !== gg);
  store.exec('Delete Guide', (_, page: Page) => {
    const at = page.guides.findIndex(({ id }) => id === guide);
    if (at >= 0) page.guides.splice(at, 1);
    for (const { id, gg } of bound) {
      const left = withoutGuide(gg!, guide);
      if (Object.keys(left).length) page.shapes[id]!.gg = left;
      else delete page.shapes[id]!.gg;
    }
  });
}

type GuideGlue = NonNullable<Shape['gg']>;

const withoutGuide = (glue: GuideGlue, guide: string): GuideGlue => {
  const entries = Object.entries(glue);
  // An entry names its guide as a plain string or in the field g. Of two entries 'a' and { g: 'b'
  // }, taking away 'a' leaves just the second.
  const left = entries.filter(([, to]) => (typeof to === 'string' ? to : to?.g) !== guide);
  return left.length === entries.length ? glue : Object.fromEntries(left);
};
