import type { VNode } from 'preact';
import { effectiveStyle } from '../../core/style/effective.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { darkBackground, groundBehind, standsOnOthers } from '../../render/dark-background.ts';
import type { JumpPoint, PageJumps } from '../../render/jumps.ts';
import { labelGap } from '../../render/label-gap.ts';
import { isAlike, type PageTrunks, type SharedPart } from '../../render/trunks.ts';
import { groundChanges } from './ground-changes.ts';
import { EVERYWHERE, reachOf } from './reach.ts';
import { fieldReads, isSame, planKind, readsMore, shapeReads } from './reads.ts';
import { shiftBetween } from './shift.ts';

/** What the canvas draws at one height of the page: a top-level shape, or all merged roads or walls. */
export interface Item {
  id: string;
  /** Missing for merged roads and walls. */
  shape?: Shape;
  master?: unknown;
  /** What the drawing reads, when that is more than the record and its master. */
  reads?: readonly unknown[];
  /** The parts of a dark background that it lies on: its letters and lines are lighter there. */
  ground?: string;
  jumps?: readonly JumpPoint[];
  /** The parts of a line that others in front of it draw. */
  trunks?: readonly SharedPart[];
  /** The merged drawing that this is, or that the shape is a part of. */
  plan?: 'roads' | 'walls';
  /** Everything that is drawn lies in this rectangle of the page. */
  reach: Rect;
  /** The rectangles that it covers; worked out when they are asked for. */
  cover?: Rect[];
  /** Undefined until it is needed, and after a change. */
  node?: VNode | null;
  /** How far the shape has moved since it was drawn. */
  shift: Point;
  /** The part of the page for which it was drawn, when that is not all of it. */
  drawnFor?: Rect;
  /** The reach of each member, of a group that is drawn in parts. */
  members?: ReadonlyMap<string, Rect>;
}

export interface PageView {
  doc: Doc;
  page: Page;
  fileName: string;
  /** The part of the page that is drawn. */
  near: Rect;
  /** The shape whose text is being edited in place. */
  editing?: string;
  /** Which of its cells, where only that is edited. */
  editedCell?: number;
  /** The page as it was before the drag that is going on. */
  atRest?: Page;
  withExtras?: boolean;
}

const STILL: Point = { x: 0, y: 0 };

/** Whether a line jumps at the same places of its way. */
const isJumpingAlike = (a: Item['jumps'] = [], b: Item['jumps'] = []): boolean =>
  a === b || (a.length === b.length && a.every(({ seg, t }, i) => b[i]!.seg === seg && Math.abs(b[i]!.t - t) < 1e-9));

/** Finds items of an earlier time, asked in an order that is mostly theirs. */
export function finder(before: readonly Item[]): (id: string) => Item | undefined {
  let places: Map<string, number> | undefined;
  let next = 0;
  return id => {
    // One that is gone, or that nobody asks about.
    if (before[next]?.id !== id && before[next + 1]?.id === id) next++;
    if (before[next]?.id !== id) {
      places ??= new Map(before.map((item, i) => [item.id, i]));
      const place = places.get(id);
      if (place === undefined) return undefined;
      next = place;
    }
    return before[next++];
  };
}

/**
 * The items of a page, back to front. Those that look as before are the same objects; those that only moved keep what
 * was drawn for them. `last` is the view of the earlier ones.
 */
export function followItems(
  before: readonly Item[],
  { doc, page, fileName, atRest }: PageView,
  allJumps: PageJumps,
  allTrunks: PageTrunks = new Map(),
  last?: PageView,
): Item[] {
  const items: Item[] = [];
  const merged = new Map<string, Item & { reads: unknown[] }>();
  const oldItem = finder(before);
  let fields: string | undefined;
  const readFields = () => {
    fields ??= fieldReads(doc, page, fileName);
    return fields;
  };
  const theme = themeOf(doc, page);
  const isPlainGround = !darkBackground(doc, page, theme);
  // What a panel is dragged under is drawn again where the drag ends.
  const hasOtherGround = atRest
    ? () => false
    : groundChanges(last && { ...last, page: last.atRest ?? last.page }, { doc, page });
  const groundOf = (shape: Shape): string => {
    const isLabel = shape.kind === 'line' && isPlainGround;
    const own = isLabel
      ? String(labelGap({ doc, page, theme }, shape, effectiveStyle(doc, shape, theme)) !== undefined)
      : (groundBehind(doc, page, shape, theme) ?? '');
    return shape.children ? [own, ...shape.children.map(id => groundOf(page.shapes[id]!))].join() : own;
  };
  for (const id of page.root) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const old = oldItem(id);
    const isSameShape = old?.shape === shape;
    const plan = isSameShape ? old.plan : planKind(shape);
    if (plan) {
      const all = merged.get(plan) ?? { id: `__${plan}`, plan, reads: [], reach: EVERYWHERE, shift: STILL };
      if (all.reads.length === 0) {
        merged.set(plan, all);
        items.push(all);
      }
      all.reads.push(shape);
    }
    const master = shape.master && doc.masters[shape.master];
    const hasReads = isSameShape ? old.reads !== undefined : readsMore(shape);
    const reads = hasReads ? shapeReads(doc, page, shape, readFields) : undefined;
    const isBare = isPlainGround && !shape.children && !standsOnOthers(doc, shape, theme);
    const isLeft = !isBare && isSameShape && !hasOtherGround(shape);
    const ground = isBare ? undefined : isLeft ? old.ground : groundOf(shape);
    let jumps = allJumps.get(id);
    // Jumps of a line that moves would stand where it was.
    if (jumps && atRest && atRest.shapes[id] !== shape) jumps = undefined;
    let trunks = allTrunks.get(id);
    const isMoved = (line: string) => atRest!.shapes[line] !== page.shapes[line];
    if (trunks && atRest && (isMoved(id) || trunks.some(({ by }) => isMoved(by)))) trunks = undefined;
    const hasSameWay = isSameShape && old.ground === ground && old.jumps === jumps && old.trunks === trunks;
    const isAsBefore = hasSameWay && old.master === master && isSame(reads ?? [], old.reads ?? []);
    if (isAsBefore) {
      items.push(old);
      continue;
    }
    const canShift = !plan && old?.shape && old.master === master && isJumpingAlike(old.jumps, jumps);
    const by = canShift && old.ground === ground && shiftBetween(old, shape, reads);
    if (by && isAlike(old.trunks, trunks, by)) {
      const moved = (rect: Rect) => ({ ...rect, x: rect.x + by.x, y: rect.y + by.y });
      const shift = { x: old.shift.x + by.x, y: old.shift.y + by.y };
      const drawnFor = old.drawnFor && moved(old.drawnFor);
      const cover = old.cover?.map(moved);
      items.push({
        ...old,
        shape,
        reads,
        jumps,
        trunks,
        shift,
        reach: moved(old.reach),
        drawnFor,
        cover,
        members: undefined,
      });
    } else
      items.push({
        id,
        shape,
        master,
        reads,
        ground,
        jumps,
        trunks,
        plan,
        reach: reachOf(doc, page, shape),
        shift: STILL,
      });
  }
  for (const all of merged.values()) {
    const last = before.find(({ id }) => id === all.id);
    if (last && isSame(last.reads!, all.reads)) items[items.indexOf(all)] = last;
  }
  return items;
}
