/*
 * Keeps the blocks of a page turned to its vanishing point and lets the user set how deep they
 * reach. A recalc hook refits the blocks after an edit, and a drop hook adds the point where the
 * page has none. The depth command writes no more than the block's data; its edit sets off the
 * recalc hook, which reads that field through `depthOf` and carries it into `sol`.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { dropHooks, recalcHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { choices } from '../../shell/ribbon/controls.ts';
import { def } from '../../ui/commands.ts';
import { editSelected, someSelected } from '../edit-selected.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { depthOf, faceVanishingPoint, isBlock, isVanishingPoint, setDepth } from './blocks.ts';

const blocks = shapesOfKind(isBlock);

/** The blocks of a page all lead to its vanishing point. */
recalcHooks.add(edit => {
  // Geometry is read from the plain records of `edit.now()`, while the results are written to the
  // draft `page`.
  const { before, page, changed, base } = edit;
  const all = blocks(before, base, changed);
  if (all.length === 0) return;
  for (const id of faceVanishingPoint(page, edit.now(), all)) changed.add(id);
});

/** The first block of a page brings the vanishing point along. */
dropHooks.add((id, { sol }) => {
  const { shapes, root } = store.docPage;
  // Falsy when the dropped shape is no block or a point is already there, so a second block adds
  // none.
  const master = sol?.bp && !root.some(other => isVanishingPoint(shapes[other]!)) && builtinMaster('bp.vanish');
  if (!master) return;
  store.exec('Vanishing Point', (doc, page) => {
    // On a page 10 high the point lies at 1.2; on one 3 high, 0.36 is raised to 0.4.
    placeMaster(doc, page, master, page.w / 2, Math.max(0.4, 0.12 * page.h), { text: 'Vanishing Point' });
    return [id];
  });
});

def('bpDepth', {
  label: 'Depth',
  icon: 'cube',
  tip: 'How far each selected block reaches toward the vanishing point.',
  needs: 'choice',
  enabled: () => someSelected(isBlock),
  run: (percent?: unknown) => {
    // The negated range also turns away NaN, which a plain `percent < 0 || percent > 95` would let
    // through.
    if (typeof percent !== 'number' || !(percent >= 0 && percent <= 95)) return;
    editSelected('Block Depth', isBlock, block => setDepth(block, percent));
  },
});

const depthItems = () => {
  const block = store.selShapes.find(isBlock);
  return choices(
    'bpDepth',
    [10, 20, 30, 40, 50].map(percent => [`${percent}%`, percent]),
    percent => block !== undefined && Math.abs(depthOf(block) * 100 - percent) < 1e-6,
  );
};

shapeMenuHooks.add(shape => (isBlock(shape) ? [{ label: 'Depth', icon: 'cube', sub: depthItems }] : undefined));
