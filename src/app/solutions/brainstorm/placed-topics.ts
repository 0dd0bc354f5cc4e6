import { lyingOn } from '../../core/layout/lying-on.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { parentTopic } from './topics.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /**
     * Of the line that leads to a topic: where the layout has put that from the one above it. Who finds it elsewhere knows
     * that the user has moved it.
     */
    bsAt?: Point;
  }
}

/** Inches by which a topic is hardly moved on purpose. */
const SLIGHT = 0.05;

const from = (a: Point, b: Point): Point => ({ x: b.x - a.x, y: b.y - a.y });
const isSame = (a: Point, b: Point): boolean => Math.hypot(a.x - b.x, a.y - b.y) < SLIGHT;

/** The lines by which the topics of a plain page hang below others, by these topics. */
function linesTo(page: Page): Map<string, string> {
  const lines = new Map<string, string>();
  for (const { id, kind, conn } of Object.values(page.shapes)) {
    if (kind !== 'line' || !conn?.begin || !conn.end) continue;
    const topic = topAncestor(page, conn.end.shape);
    if (parentTopic(page, topic) === topAncestor(page, conn.begin.shape) && !lines.has(topic)) lines.set(topic, id);
  }
  return lines;
}

/** A topic that stays where it was, and whether it is the user who has put it there, not one that it hangs on. */
export type Placed = ReadonlyMap<string, 'itself' | 'along'>;

/** The topics of a plain page that the user has placed, and those that hang on them. `ids` are from the top down. */
function placedOf(page: Page, ids: readonly string[]): Placed {
  const lines = linesTo(page);
  const placed = new Map<string, 'itself' | 'along'>();
  for (const id of ids) {
    const above = parentTopic(page, id) ?? '';
    const at = page.shapes[lines.get(id) ?? '']?.sol?.bsAt;
    if (!at || !page.shapes[above]) continue;
    if (!isSame(from(page.shapes[above], page.shapes[id]!), at)) placed.set(id, 'itself');
    else if (placed.has(above)) placed.set(id, 'along');
  }
  return placed;
}

/**
 * A plain page with the topics of a map where the layout has put them: those that the user has placed keep their turn there,
 * so that the others need not move up. `ids` are from the top down.
 */
export function asLaidOut(page: Page, ids: readonly string[]): Page {
  const placed = placedOf(page, ids);
  if (placed.size === 0) return page;
  const lines = linesTo(page);
  const shapes = { ...page.shapes };
  for (const id of ids) {
    const above = parentTopic(page, id) ?? '';
    const [top, now] = [shapes[above], page.shapes[id]!];
    if (!top) continue;
    const way = placed.get(id) === 'itself' ? page.shapes[lines.get(id)!]!.sol!.bsAt! : from(page.shapes[above]!, now);
    shapes[id] = { ...now, x: top.x + way.x, y: top.y + way.y };
  }
  return { ...page, shapes };
}

/**
 * Brings the topics of a map that the user has placed back to where they were before the map of a draft page was laid out;
 * what is new there follows them. `ids` are its topics from the top down. Gives those that stay.
 */
export function keepPlaced(page: Page, before: Page, ids: readonly string[]): Placed {
  const placed = placedOf(before, ids);
  if (placed.size === 0) return placed;
  const laid = plain(page).shapes;
  const now = new Map<string, Point>();
  for (const id of ids) {
    const above = parentTopic(before, id) ?? '';
    const top = now.get(above);
    const way = top ? from(laid[above]!, laid[id]!) : undefined;
    const to = placed.has(id) ? before.shapes[id]! : way ? { x: top!.x + way.x, y: top!.y + way.y } : laid[id]!;
    now.set(id, to);
    const { x, y } = from(laid[id]!, to);
    if (x || y) moveShapes(page, [id, ...lyingOn(before, id)], x, y);
  }
  return placed;
}

/**
 * Notes where the topics of a draft page belong as far as the layout is concerned: where they are now, and those that the user
 * has placed where they were on the page as it was `laid` out.
 */
export function notePlaces(page: Page, laid: Page, ids: readonly string[], placed: Placed): void {
  const now = plain(page);
  const lines = linesTo(now);
  for (const id of ids) {
    const { shapes } = placed.get(id) === 'itself' ? laid : now;
    const above = shapes[parentTopic(laid, id) ?? ''];
    const line = page.shapes[lines.get(id) ?? ''];
    if (!above || !line) continue;
    const way = from(above, shapes[id]!);
    const at = { x: rounded(way.x, 3), y: rounded(way.y, 3) };
    if (!line.sol?.bsAt || !isSame(line.sol.bsAt, at)) line.sol = { ...plain(line.sol), bsAt: at };
  }
}
