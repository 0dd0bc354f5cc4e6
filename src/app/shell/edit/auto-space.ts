import { labelGap } from '../../core/connectors/labels/label-gap.ts';
import { textBeside } from '../../core/connectors/route/texts-in-way.ts';
import { centerOf, rectInside, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { stepRooms } from '../../core/layout/step-rooms.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { ownLayouts } from '../../core/registries/own-layouts.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

const SPACING = 0.75;

/** Centres that differ by less are in line. */
const IN_LINE = 0.01;

/** Shapes that come closer than this, and were not as close before, seem to lie on each other. */
const CLOSE = 0.1;

/** Shapes whose middles differ by less stand in a row. */
const ROW = 0.1;

type Axis = 'x' | 'y';

interface Pair {
  from: string;
  to: string;
  line: Shape;
}

interface Way {
  align: boolean;
  space: boolean;
  spacing: number;
}

const SIZE = { x: 'w', y: 'h' } as const;
const ACROSS = { x: 'y', y: 'x' } as const;

/** What may be moved: no lines, ink, containers, backgrounds or parts of a cross-functional flowchart. */
const isFree = (shape: Shape | undefined): shape is Shape =>
  shape !== undefined &&
  shape.kind !== 'line' &&
  !shape.cont &&
  !isInk(shape) &&
  !hasSolution(shape, 'cff') &&
  !hasSolution(shape, 'background');

const hasSolution = ({ sol }: Shape, name: string) => Boolean((sol as Record<string, unknown> | undefined)?.[name]);

/** Pairs of shapes that a line joins, in the order of the page's shapes. */
function joinedPairs(page: Page, ids: ReadonlySet<string>): Pair[] {
  return Object.values(page.shapes).flatMap((line): Pair[] => {
    const from = line.conn?.begin?.shape;
    const to = line.conn?.end?.shape;
    return line.kind === 'line' && from && to && from !== to && ids.has(from) && ids.has(to)
      ? [{ from, to, line }]
      : [];
  });
}

/** A shape that follows another, at an offset from its middle. */
interface Follower {
  id: string;
  line: Shape;
  offset: Point;
  axis: Axis | undefined;
}

const moved = (box: Rect, { x, y }: Point): Rect => ({ ...box, x: box.x + x, y: box.y + y });

const STILL: Point = { x: 0, y: 0 };

/** Brings shapes into line with those that lead to them, and to the usual distance; a place that is taken is none. */
class Spacing {
  /** Where all solid shapes stood, without and with the texts beside them. */
  private readonly boxes = new Map<string, Rect>();
  private readonly bodies = new Map<string, Rect>();
  private readonly shifts = new Map<string, Point>();
  /** Those that have their place already. */
  private readonly placed = new Set<string>();
  private readonly followers = new Map<string, Follower[]>();
  private readonly led = new Set<string>();

  constructor(
    private readonly doc: Doc,
    private readonly page: Page,
    private readonly pairs: readonly Pair[],
    private readonly way: Way,
  ) {
    const joined = new Set(pairs.flatMap(({ from, to }) => [from, to]));
    const isSolid = (shape: Shape | undefined) =>
      shape !== undefined &&
      !['line', 'guide'].includes(shape.kind) &&
      !isScenery(shape) &&
      !isInk(shape) &&
      takesPart(page, shape);
    const others = page.root.filter(id => !joined.has(id) && isSolid(page.shapes[id]));
    for (const id of [...joined, ...others]) {
      const shape = page.shapes[id]!;
      const box = shapeBounds(page, shape);
      this.boxes.set(id, box);
      this.bodies.set(id, unionRect(box, textBeside(doc, page, shape) ?? box));
    }
    for (const id of others) this.placed.add(id);
    this.findFollowers();
  }

  /** The first line into a shape says what it follows, unless it leads back. */
  private findFollowers(): void {
    const leaders = new Map<string, string>();
    const leadsBack = (from: string, to: string) => {
      for (let up: string | undefined = from; up !== undefined; up = leaders.get(up)) if (up === to) return true;
      return false;
    };
    for (const { from, to, line } of this.pairs) {
      if (this.led.has(to) || leadsBack(from, to)) continue;
      leaders.set(to, from);
      this.led.add(to);
      const [a, b] = [centerOf(this.boxes.get(from)!), centerOf(this.boxes.get(to)!)];
      const offset = { x: b.x - a.x, y: b.y - a.y };
      const follower = { id: to, line, offset, axis: this.axisOf(from, to, offset) };
      this.followers.set(from, [...(this.followers.get(from) ?? []), follower]);
    }
  }

  /** The axis along which a shape follows another, if they are in line or nearly so. */
  private axisOf(from: string, to: string, offset: Point): Axis | undefined {
    const [dx, dy] = [Math.abs(offset.x), Math.abs(offset.y)];
    if (!this.way.align) return dx < IN_LINE ? 'y' : dy < IN_LINE ? 'x' : undefined;
    const [a, b] = [this.boxes.get(from)!, this.boxes.get(to)!];
    if (dx < dy) return dx < Math.max(a.w, b.w) ? 'y' : undefined;
    return dy < Math.max(a.h, b.h) ? 'x' : undefined;
  }

  /** How far shapes go. */
  moves(): ReadonlyMap<string, Point> {
    const queue = [...new Set(this.pairs.map(({ from }) => from))].filter(id => !this.led.has(id));
    for (const id of queue) this.placed.add(id);
    // What is added while the loop runs is visited too.
    for (const from of queue) {
      for (const row of rowsOf(this.followers.get(from) ?? [])) this.placeRow(from, row);
      queue.push(...(this.followers.get(from) ?? []).map(({ id }) => id));
    }
    this.putBack();
    return this.shifts;
  }

  /** Puts shapes in place that stand beside each other behind the one that leads to them. */
  private placeRow(from: string, row: readonly Follower[]): void {
    const axis = row.find(({ axis }) => axis)?.axis;
    if (axis) {
      const across = ACROSS[axis];
      const along = this.way.space ? this.shiftAlong(from, row, axis) : 0;
      const leader = this.shifts.get(from) ?? STILL;
      const ownWay = (isInLine: boolean, { offset }: Follower): Point =>
        ({ [axis]: along, [across]: leader[across] - (isInLine ? offset[across] : 0) }) as unknown as Point;
      for (const isInLine of [true, false]) {
        const ways = row.map(one => this.allowed(one.id, ownWay(isInLine && isMiddle(row, one, across), one)));
        if (!row.every(({ id }, i) => this.isFree(id, ways[i]!))) continue;
        for (const [i, { id }] of row.entries()) if (ways[i]!.x || ways[i]!.y) this.shifts.set(id, ways[i]!);
        break;
      }
    }
    for (const { id } of row) this.placed.add(id);
  }

  /** How far a row goes to stand at the right distance, with room for the texts of the lines that lead there. */
  private shiftAlong(from: string, row: readonly Follower[], axis: Axis): number {
    const size = SIZE[axis];
    const leader = moved(this.bodies.get(from)!, this.shifts.get(from) ?? STILL);
    const bodies = row.map(({ id }) => this.bodies.get(id)!);
    const gap = Math.max(this.way.spacing, ...row.map(({ line }) => labelGap(this.doc, this.page, line, axis)));
    return row[0]!.offset[axis] >= 0
      ? leader[axis] + leader[size] + gap - Math.min(...bodies.map(body => body[axis]))
      : leader[axis] - gap - Math.max(...bodies.map(body => body[axis] + body[size]));
  }

  /** The part of a way that a shape may go; rounding alone moves nothing. */
  private allowed(id: string, { x, y }: Point): Point {
    const { prot } = this.page.shapes[id]!;
    return { x: prot?.x || Math.abs(x) < 1e-9 ? 0 : x, y: prot?.y || Math.abs(y) < 1e-9 ? 0 : y };
  }

  /** Whether a shape that goes so far comes onto none that has its place, and stays in its lane, its phase and its fixed container. */
  private isFree(id: string, way: Point): boolean {
    if (!way.x && !way.y) return true;
    for (const other of this.placed) if (this.comesOnto(id, way, other)) return false;
    const shape = this.page.shapes[id]!;
    const box = this.boxes.get(id)!;
    if (!stepRooms(this.page, shape).every(room => rectInside(moved(box, way), room))) return false;
    const home = this.page.shapes[shape.memberOf ?? ''];
    if (!home || home.cont?.autoResize === 'expand' || home.cont?.autoResize === 'fit') return true;
    const room = shapeBounds(this.page, home);
    return !rectInside(box, room) || rectInside(moved(box, way), room);
  }

  /** Whether a shape that goes so far lies on another, and did not do so before. */
  private comesOnto(id: string, way: Point, other: string): boolean {
    const [own, taken] = [this.bodies.get(id)!, this.bodies.get(other)!];
    const there = moved(taken, this.shifts.get(other) ?? STILL);
    return id !== other && rectsIntersect(moved(own, way), there, CLOSE) && !rectsIntersect(own, taken, CLOSE);
  }

  /** Where shapes stay for which there is no place, others must not lie on them: these go back as well. */
  private putBack(): void {
    const queue = [...this.led].filter(id => !this.shifts.has(id));
    for (const id of queue) {
      for (const [other, way] of this.shifts) {
        if (!this.comesOnto(other, way, id)) continue;
        this.shifts.delete(other);
        queue.push(other);
      }
    }
  }
}

/** Followers that stand beside each other, by the first that is in line with their leader. */
function rowsOf(followers: readonly Follower[]): Follower[][] {
  const left = new Set(followers);
  const rows = followers.flatMap(first => {
    const { axis, offset } = first;
    if (!axis || !left.has(first)) return [];
    const row = [...left].filter(
      other => (other.axis ?? axis) === axis && Math.abs(other.offset[axis] - offset[axis]) < ROW,
    );
    for (const other of row) left.delete(other);
    return [row];
  });
  return [...rows, ...[...left].map(other => [other])];
}

/** Whether a shape is the one in the middle of its row, which its leader is brought into line with. */
const isMiddle = (row: readonly Follower[], { id, offset }: Follower, across: Axis): boolean =>
  row.every(other => other.id === id || Math.abs(other.offset[across] - offset[across]) > 4 * Math.abs(offset[across]));

for (const [id, label, icon, align, space] of [
  ['autoAlign', 'Auto Align', 'objCenter', true, false],
  ['autoSpace', 'Auto Space', 'distV', false, true],
  ['autoAlignSpace', 'Auto Align & Space', 'layoutFlow', true, true],
] as const) {
  def(id, {
    label,
    icon,
    run: () => {
      const now = store.docPage;
      const shown = () => now.root.filter(shape => takesPart(now, now.shapes[shape]!));
      const ids = (util.hasSel() ? store.sel : shown()).filter(shape => isFree(now.shapes[shape]));
      if (ids.length < 2) return;
      const charts = ownLayouts.filter(({ has }) => ids.some(shape => has(now.shapes[shape]!)));
      const others = ids.filter(shape => !charts.some(({ has }) => has(now.shapes[shape]!)));
      const pairs = joinedPairs(now, new Set(others));
      if (pairs.length === 0 && charts.length === 0) {
        store.showToast(`${label} is for shapes that connectors join. Align and Distribute are for all others.`);
        return;
      }
      const way = { align, space, spacing: now.layout.spacing ?? SPACING };
      const arrange = (doc: Doc, page: Page) => {
        for (const chart of charts) chart.arrange(doc, page);
        for (const [shape, { x, y }] of new Spacing(store.doc, now, pairs, way).moves())
          moveFreely(page, [shape], x, y);
      };
      store.exec(label, arrange, { arranges: true });
    },
  });
}
