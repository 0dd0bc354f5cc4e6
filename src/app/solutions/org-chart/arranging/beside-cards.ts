/*
 * Measures what is drawn beside cards and gives each box relative to its card's top-left corner,
 * so that Arrangement can shift it along with the team.
 */
import { shapeBounds } from '../../../core/model/frame.ts';
import type { Doc, Page, Rect } from '../../../core/types/index.ts';
import { original, plain } from '../../../core/update.ts';
import { extrasBounds } from '../../../render/extras-bounds.ts';
import { orgShapes } from '../positions.ts';
import { shifted } from './arrangement.ts';

/**
 * Being empty, it makes Arrangement skip the data and cards of teams.
 */
const NOTHING: ReadonlyMap<string, Rect> = new Map();

/** What the cards of a plain page show beside them, as boxes about their corners. */
export function besideCards(doc: Doc, page: Page): ReadonlyMap<string, Rect> {
  const ids = orgShapes(page).filter(id => page.shapes[id]!.dg);
  if (ids.length === 0) return NOTHING;
  const now = { ...original(doc), dataGraphics: plain(doc.dataGraphics) };
  return new Map(
    ids.flatMap(id => {
      const shape = page.shapes[id]!;
      const box = extrasBounds(now, page, shape);
      const { x, y } = shapeBounds(page, shape);
      // A card at x 3 with its box at x 5 gives 2; without a box there is no entry.
      return box ? [[id, shifted(box, -x, -y)] as const] : [];
    }),
  );
}
