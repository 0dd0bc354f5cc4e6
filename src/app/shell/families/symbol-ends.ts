import { mirrorForFlow } from '../../canvas/tools/one-way.ts';
import { liesInLines, throughs } from '../../canvas/tools/onto-connector.ts';
import { apply, rotateMatrix } from '../../core/geometry/matrix.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { wayIntoFrame } from '../../core/model/frame.ts';
import { connectorsOf } from '../../core/model/glued-lines.ts';
import { mayTurn, rotateShapes } from '../../core/pages/turn.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/*
 * A symbol that becomes another one has the same lines at the same ends: it is turned and moved until they are where the
 * old ones were.
 */

interface Drawing {
  doc: Doc;
  page: Page;
}

/** An end of a symbol that holds a line. */
interface HeldEnd extends PagePoint {
  /** The line leads to the symbol, not away from it. */
  arrives: boolean;
}

const isSameWay = (a: Point | null, b: Point | null) => a !== null && b !== null && pointDistance(a, b) < 0.1;

function heldEnds({ doc, page }: Drawing, id: string): HeldEnd[] {
  const points = connPoints(doc, page, page.shapes[id]!);
  return connectorsOf(page, new Set([id])).flatMap(line => {
    const { conn } = page.shapes[line]!;
    return (['begin', 'end'] as const).flatMap(side => {
      if (conn![side]?.shape !== id) return [];
      const tip = pageRoutePoints(page, page.shapes[line]!).at(side === 'begin' ? 0 : -1)!;
      const nearest = points.toSorted((a, b) => pointDistance(a.p, tip) - pointDistance(b.p, tip))[0];
      const held = points[conn![side].point ?? -1] ?? nearest;
      return held ? { ...held, arrives: side === 'end' } : [];
    });
  });
}

/** Turns a symbol that lies in lines until its ends look as those did that held the lines, and lets what flows in first. */
export function turnToEnds(before: Drawing, doc: Doc, page: Page, id: string): void {
  const now = plain(page);
  const points = connPoints(plain(doc), now, now.shapes[id]!);
  if (throughs(points).length === 0 || !mayTurn(now.shapes[id]!)) return;
  const held = heldEnds(before, id);
  const hasFlow = held.some(({ arrives }) => arrives) && held.some(({ arrives }) => !arrives);
  const fitOf = (turn: number) => {
    const ways = points.map(({ dir }) => dir && apply(rotateMatrix(turn), dir));
    const isLike = ({ dir, idx, arrives }: HeldEnd) => isSameWay(dir, ways[hasFlow ? Number(!arrives) : idx] ?? null);
    const met = new Set(held.flatMap(({ dir }) => ways.findIndex(way => isSameWay(way, dir))).filter(i => i >= 0));
    return { ends: met.size, order: held.filter(isLike).length };
  };
  const usual = fitOf(0);
  const [turned] = [90, -90]
    .map(turn => ({ turn, ...fitOf(turn) }))
    .sort((a, b) => b.ends - a.ends || b.order - a.order);
  if (turned!.ends > usual.ends) rotateShapes(page, [id], turned!.turn, now.shapes[id]!);
}

/** Mirrors a part that would let nothing through of what its lines bring; these stay where they are. */
export function turnWithFlow(before: Drawing, doc: Doc, page: Page, id: string): void {
  const now = plain(page);
  const { master } = now.shapes[id]!;
  const points = connPoints(plain(doc), now, now.shapes[id]!);
  if (points.length !== 2) return;
  const mirrors = heldEnds(before, id).map(({ dir, arrives }) => {
    const at = points.findIndex(point => isSameWay(point.dir, dir));
    return at < 0 ? undefined : mirrorForFlow(master, arrives ? at : 1 - at);
  });
  const [mirror] = mirrors;
  if (!mirror || mirrors.includes(undefined)) return;
  page.shapes[id]![mirror] = !now.shapes[id]![mirror];
  for (const line of connectorsOf(now, new Set([id]))) {
    for (const side of ['begin', 'end'] as const) {
      const glue = now.shapes[line]!.conn![side];
      if (glue?.shape === id && glue.point !== undefined) page.shapes[line]!.conn![side]!.point = 1 - glue.point;
    }
  }
}

/** Moves a symbol so that its ends lie in line with those that looked the same way: lines to them stay straight. */
export function moveToEnds(before: Drawing, doc: Doc, page: Page, id: string): void {
  const now = plain(page);
  const [was, is] = [before.page.shapes[id]!, now.shapes[id]!];
  const points = connPoints(plain(doc), now, is);
  // Only symbols that lie in lines have their ends at other heights in a box of the same size.
  if (was.w === is.w && was.h === is.h && was.angle === is.angle && !liesInLines(points)) return;
  const ways = connPoints(before.doc, before.page, was).flatMap(({ p, dir }) => {
    const same = dir && points.find(point => isSameWay(point.dir, dir));
    return same ? { x: p.x - same.p.x, y: p.y - same.p.y, dir } : [];
  });
  if (ways.length === 0) return;
  /** What lies across the ends counts first: along them a line only grows longer. */
  const middle = (axis: 'x' | 'y') => {
    const across = ways.filter(({ dir }) => Math.abs(dir[axis]) < 0.1);
    const all = across.length > 0 ? across : ways;
    return all.reduce((sum, way) => sum + way[axis], 0) / all.length;
  };
  const way = wayIntoFrame(now, is, { x: middle('x'), y: middle('y') });
  if (Math.hypot(way.x, way.y) < 1e-9) return;
  Object.assign(page.shapes[id]!, { x: is.x + way.x, y: is.y + way.y });
}
