import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameOf } from '../lanes/chart.ts';
import { lineOf } from '../lanes/lane-data.ts';
import { dressLike, HEADING } from '../lanes/new-chart.ts';
import { isPool } from '../lanes/pool-lanes.ts';

/** Inches between the ends of a pool and its steps, and from it to the edges of its page. */
const BESIDE = 0.4;
const MARGIN = 0.5;

/** The pools and lanes around some shapes, the outer ones first. */
export interface Pools {
  around: readonly Shape[];
  /** The innermost one of each shape, by its id. */
  of: ReadonlyMap<string, Shape>;
}

/** The innermost pool that a shape lies in, perhaps in another container there. */
function poolOf(page: Page, shape: Shape): Shape | undefined {
  const seen = new Set([shape]);
  // What is added while the loop runs is visited too.
  for (const { memberOf } of seen) {
    const home = page.shapes[memberOf ?? ''];
    if (isPool(home)) return home;
    if (home) seen.add(home);
  }
  return undefined;
}

/** The pools of business processes that some shapes of a plain page lie in, without these; nothing when there are none. */
export function poolsAround(page: Page, ids: readonly string[]): Pools | undefined {
  if (ids.some(id => page.shapes[id]!.sol?.cff)) return undefined;
  const of = new Map<string, Shape>();
  const around = new Map<Shape, number>();
  for (const id of ids) {
    const home = poolOf(page, page.shapes[id]!);
    if (!home || frameOf(page, home)) continue;
    of.set(id, home);
    const way: Shape[] = [];
    for (let up: Shape | undefined = home; isPool(up) && !way.includes(up); up = page.shapes[up.memberOf ?? ''])
      way.unshift(up);
    for (const [depth, pool] of way.entries()) around.set(pool, depth);
  }
  if (of.size === 0) return undefined;
  return { around: [...around].sort(([, a], [, b]) => a - b).map(([pool]) => pool), of };
}

/** Draws the pools and lanes of steps under them on the draft page to which they came. `now` is the page that they come from. */
export function bringPools(doc: Doc, now: Page, page: Page, { around, of }: Pools): void {
  const { along, length, across, breadth } = axesOf(around[0]!);
  const here = plain(page);
  // A page that was added in the same edit isn't noted as it was.
  const tops = [...here.root];
  const [step] = of.keys();
  const moved = shapeBounds(here, here.shapes[step!]!)[across] - shapeBounds(now, now.shapes[step!]!)[across];
  const all = boundsOfIds(here, tops)!;
  const ids = new Map<string, string>();
  const depthOf = (pool: Shape): number => {
    const outer = around.find(({ id }) => id === pool.memberOf);
    return outer ? depthOf(outer) + 1 : 0;
  };
  const most = Math.max(...around.map(depthOf));
  for (const pool of around) {
    const box = shapeBounds(now, pool);
    const start = all[along] - BESIDE - HEADING * (most - depthOf(pool) + 1);
    const place = {
      ...box,
      [along]: start,
      [length]: all[along] + all[length] + BESIDE - start,
      [across]: box[across] + moved,
    };
    const made = placeMaster(doc, page, builtinMaster('bpmn.pool')!, 0, 0, { text: lineOf(pool) });
    dressLike(made, pool);
    if (pool.sol) made.sol = { ...made.sol, ...(pool.sol.dir && { dir: pool.sol.dir }) };
    setBox(page, made.id, { ...place, [breadth]: box[breadth] });
    ids.set(pool.id, made.id);
  }
  const made = [...ids.values()];
  page.root = [...made, ...page.root.filter(id => !made.includes(id))];
  for (const pool of around) {
    const outer = ids.get(pool.memberOf ?? '');
    if (outer) setContainer(page, ids.get(pool.id)!, outer);
  }
  const placed = plain(page);
  for (const id of tops) {
    const shape = placed.shapes[id]!;
    // What came with its container stays in that.
    if (shape.kind === 'line' || placed.shapes[shape.memberOf ?? '']) continue;
    const home = ids.get(of.get(id)?.id ?? '') ?? poolUnder(placed, made, shape);
    if (home) setContainer(page, id, home);
  }
  const { x, y } = boundsOfIds(placed, made)!;
  moveShapes(page, [...page.root], Math.max(0, MARGIN - x), Math.max(0, MARGIN - y), { withMembers: false });
}

/** The innermost of some pools, the outer ones first, that a shape lies in. */
function poolUnder(page: Page, pools: readonly string[], shape: Shape): string | undefined {
  const { x, y } = shape;
  return pools.findLast(id => {
    const box = shapeBounds(page, page.shapes[id]!);
    return box.x <= x && x <= box.x + box.w && box.y <= y && y <= box.y + box.h;
  });
}

/** The step that stands for others of several lanes names them. */
export function nameLanes(page: Page, { of }: Pools, id: string): void {
  const names = [...new Set([...of.values()].map(lineOf))].filter(Boolean);
  if (names.length < 2) return;
  page.shapes[id]!.text = textOf(`${plainTextOf(plain(page).shapes[id]!)}\n${names.join(', ')}`);
}
