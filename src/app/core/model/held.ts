import { withFields } from '../fields.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { touchedSince } from './changes.ts';
import { editFew } from './edit-few.ts';
import { isOnLockedLayer } from './locked-layers.ts';

const PLACE = ['x', 'y', 'w', 'h', 'angle'] as const;

/**
 * Whether a shape stays where it is, whatever follows from an edit: it lies on a locked layer. Lines there go on following
 * their shapes, members their groups, and what has formulas these.
 */
export const isHeldInPlace = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' && shape.parent === undefined && !shape.fx && isOnLockedLayer(page, shape);

/** The fields without those that would put a shape elsewhere. */
export const withoutPlace = (fields: Partial<Shape>): Partial<Shape> =>
  Object.fromEntries(Object.entries(fields).filter(([key]) => !(PLACE as readonly string[]).includes(key)));

/** Puts back what diagram types moved after an edit though it is held. */
export function holdLocked(edited: Doc, doc: Doc): Doc {
  let held = doc;
  for (const [at, page] of doc.pages.entries()) {
    const old = edited.pages.find(({ id }) => id === page.id);
    if (!old || old.shapes === page.shapes || !old.layers.some(({ lock }) => lock)) continue;
    const moved = [...touchedSince(old, page)].filter(id => {
      const [was, now] = [old.shapes[id], page.shapes[id]];
      return was && now && isHeldInPlace(old, was) && PLACE.some(key => was[key] !== now[key]);
    });
    if (moved.length === 0) continue;
    held = editFew(held, ({ pages }) => {
      for (const id of moved) {
        const { x, y, w, h, angle } = old.shapes[id]!;
        pages[at]!.shapes[id] = withFields(page.shapes[id]!, { x, y, w, h, angle });
      }
    });
  }
  return held;
}
