import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isTopic } from './topics.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The layout has chosen the sides at which this line leaves a topic and reaches the next. */
    bsFanned?: boolean;
  }
}

/** Inches between two topics that a line needs to swing from one to the other. */
const ROOM = 0.2;
/** With more topics in a quarter of a ring none is tried at another side. */
const MOST = 40;

/** A way from the middle of a map to a topic, by the sides at which it begins and ends, as parts of their boxes. */
interface Way {
  line: string;
  begin: Point;
  end: Point;
  points: Point[];
}

/** Out at the right or left and in at the facing side, halfway over; nothing where there is no room. */
function besideWay(line: string, main: Rect, topic: Rect): Way | undefined {
  const isRight = topic.x > main.x + main.w + ROOM;
  if (!isRight && topic.x + topic.w > main.x - ROOM) return undefined;
  const from = { x: isRight ? main.x + main.w : main.x, y: main.y + main.h / 2 };
  const to = { x: isRight ? topic.x : topic.x + topic.w, y: topic.y + topic.h / 2 };
  const x = (from.x + to.x) / 2;
  const points = [from, { x, y: from.y }, { x, y: to.y }, to];
  return { line, begin: { x: isRight ? 1 : 0, y: 0.5 }, end: { x: isRight ? 0 : 1, y: 0.5 }, points };
}

const turnedBox = ({ x, y, w, h }: Rect): Rect => ({ x: y, y: x, w: h, h: w });
const turnedPoint = ({ x, y }: Point): Point => ({ x: y, y: x });

/** The same out at the top or bottom. */
function aboveWay(line: string, main: Rect, topic: Rect): Way | undefined {
  const way = besideWay(line, turnedBox(main), turnedBox(topic));
  return way && { line, begin: turnedPoint(way.begin), end: turnedPoint(way.end), points: way.points.map(turnedPoint) };
}

const between = (value: number, a: number, b: number) => value > Math.min(a, b) + 1e-6 && value < Math.max(a, b) - 1e-6;

/** Whether a level leg and an upright one cross. */
const legsCross = (a: Point, b: Point, c: Point, d: Point): boolean =>
  a.y === b.y && c.x === d.x && between(c.x, a.x, b.x) && between(a.y, c.y, d.y);

const doCross = (one: Way, other: Way): boolean =>
  one.points.some((b, i) => {
    const a = one.points[i - 1];
    return other.points.some((d, k) => {
      const c = other.points[k - 1];
      return a !== undefined && c !== undefined && (legsCross(a, b, c, d) || legsCross(c, d, a, b));
    });
  });

const crossings = (ways: readonly Way[]): number =>
  ways.reduce((sum, way, i) => sum + ways.slice(i + 1).filter(other => doCross(way, other)).length, 0);

/** The ways to the topics of a quarter: to those nearest above or below out there, to all others out at the side. */
function waysInQuarter(main: Rect, topics: readonly { line: string; box: Rect }[]): Way[] {
  const steep = ({ box }: { box: Rect }) =>
    Math.abs(box.x + box.w / 2 - main.x - main.w / 2) / (Math.abs(box.y + box.h / 2 - main.y - main.h / 2) || 1e-6);
  const sorted = [...topics].sort((a, b) => steep(a) - steep(b));
  let best: Way[] = [];
  let least = Infinity;
  for (let above = 0; above <= sorted.length; above++) {
    const ways = sorted.flatMap(({ line, box }, i) => {
      const [first, second] = i < above ? [aboveWay, besideWay] : [besideWay, aboveWay];
      return first(line, main, box) ?? second(line, main, box) ?? [];
    });
    const count = crossings(ways);
    if (count < least) [best, least] = [ways, count];
    if (count === 0) break;
  }
  return best;
}

/** Has the lines from the middle of a radial map fan out, so that none crosses its neighbour. */
export function fanOut(page: Page, root: string): void {
  const now = plain(page);
  const main = shapeBounds(now, now.shapes[root]!);
  const quarters = new Map<string, { line: string; box: Rect }[]>();
  for (const { id, kind, conn } of Object.values(now.shapes)) {
    if (kind !== 'line' || conn?.begin?.shape !== root || !conn.end || !conn.dynamic) continue;
    const topic = now.shapes[topAncestor(now, conn.end.shape)];
    if (!isTopic(topic)) continue;
    const box = shapeBounds(now, topic!);
    const key = `${box.x + box.w / 2 > main.x + main.w / 2} ${box.y + box.h / 2 > main.y + main.h / 2}`;
    const quarter = quarters.get(key);
    if (quarter) quarter.push({ line: id, box });
    else quarters.set(key, [{ line: id, box }]);
  }
  for (const topics of quarters.values()) {
    if (topics.length > MOST) continue;
    for (const { line, begin, end } of waysInQuarter(main, topics)) {
      const shape = page.shapes[line]!;
      const { conn, sol } = now.shapes[line]!;
      shape.conn = { ...conn!, begin: { shape: root, rel: begin }, end: { shape: conn!.end!.shape, rel: end } };
      shape.sol = { ...sol, bsFanned: true };
    }
  }
}

const fannedLines = idsOfKind(({ sol }) => sol?.bsFanned === true);

const hasMoved = (was: Shape | undefined, is: Shape | undefined): boolean =>
  was !== undefined && is !== undefined && (was.x !== is.x || was.y !== is.y);

// The line to a topic that is dragged elsewhere finds its way by itself again.
recalcHooks.add(({ before, base, page, changed }) => {
  if (!before) return;
  const moved = new Set(
    [...changed].filter(id => isTopic(base.shapes[id]) && hasMoved(before.shapes[id], base.shapes[id])),
  );
  if (moved.size === 0) return;
  for (const id of fannedLines(base)) {
    const { conn, sol } = base.shapes[id]!;
    const { begin, end } = conn ?? {};
    // What the layout has just laid stays.
    if (!begin || !end || before.shapes[id]?.conn !== conn || moved.has(begin.shape) === moved.has(end.shape)) continue;
    const { bsFanned, ...kept } = sol!;
    const line = page.shapes[id]!;
    line.conn = { ...conn!, begin: { shape: begin.shape }, end: { shape: end.shape } };
    if (Object.keys(kept).length > 0) line.sol = kept;
    else delete line.sol;
    changed.add(id);
  }
});
