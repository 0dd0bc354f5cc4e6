/*
 * Keeps calculated PERT dates up to date after an edit. The recalc hook first rules out edits that
 * can't alter the dates or that wrote dates themselves, then leaves the work to `followEdit` and
 * reports the shapes that differ.
 */
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { followEdit, isPertBox } from './calculate.ts';

const pertBoxes = shapesOfKind(isPertBox);

/** What the dates follow from: durations, links, and which shapes are there. */
const factsOf = (shape: Shape | undefined): string =>
  [shape?.hidden, shape?.sol?.pert?.dur, shape?.conn?.begin?.shape, shape?.conn?.end?.shape].join();

/** Dates that the edit itself wrote stay: somebody typed them. */
const isDated = (was: Shape | undefined, is: Shape | undefined): boolean => {
  const datesOf = (shape: Shape | undefined) => {
    const { es, ef, ls, lf, slack } = shape?.sol?.pert ?? {};
    return [es, ef, ls, lf, slack].join();
  };
  return was !== undefined && is !== undefined && datesOf(was) !== datesOf(is);
};

/**
 * A deleted shape is missed by looking through the old root; a new one has no record in `before`.
 */
const isConcerned = (before: Page, base: Page, changed: ReadonlySet<string>): boolean =>
  before.root.some(id => !base.shapes[id]) ||
  [...changed].some(id => !before.shapes[id] || factsOf(before.shapes[id]) !== factsOf(base.shapes[id]));

recalcHooks.add(({ before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn || pertBoxes(before, base, changed).length === 0) return;
  if (!isConcerned(before, base, changed)) return;
  if ([...changed].some(id => isDated(before.shapes[id], base.shapes[id]))) return;
  followEdit(before, base, page);
  const now = plain(page);
  // Compared by identity: a record that is no longer the one in `base` has been replaced since the
  // edit.
  for (const id in now.shapes) if (now.shapes[id] !== base.shapes[id]) changed.add(id);
}, 'last');
