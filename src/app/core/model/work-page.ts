import { withFields } from '../fields.ts';
import { pointDistance } from '../geometry/rect.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { isSearched, noteEdit } from './found-on-page.ts';
import { shapeBounds } from './frame.ts';
import { isHeldInPlace, withoutPlace } from './held.ts';
import { laidOver, layersOf } from './laid-over.ts';
import { isOnLockedLayer } from './locked-layers.ts';
import { isOnlyMoved } from './only-moved.ts';
import { indexOf, isIndexedAlike, PageIndex } from './page-index.ts';
import { sideFactors, stretched } from './stretched.ts';
import { descendants } from './tree.ts';

/** Whether a connector only runs elsewhere, in whose box nobody is interested who looks for shapes. */
const isOnlyLed = (was: Shape, now: Shape): boolean =>
  now.kind === 'line' && isOnlyMoved({ ...was, w: now.w, h: now.h }, now);

/** How an edit is followed. */
export interface Following {
  /** The edit is shown while it goes on, and what is dragged stays at the pointer. */
  isGoingOn?: boolean;
  /** The drawing itself changes its shapes: what lies on a locked layer may move, too. */
  ofItself?: boolean;
}

interface WorkEdit {
  before: Page | undefined;
  changed: Set<string>;
  others: ReadonlySet<string>;
  how?: Following;
}

/**
 * A page on its way from an edit to its final state. What is replaced lies over the shapes as the edit left them, which
 * nobody changes; `finished` gives the page to keep.
 */
export class WorkPage {
  readonly doc: Doc;
  /** The page as it is now. One that was searched stays as it is, but for the ways of its lines. */
  page: Page;
  /** The page before the edit, if there was one. */
  readonly before: Page | undefined;
  /** Shapes that the edit or the pass changed; each step adds what it moves. */
  readonly changed: Set<string>;
  /** Further shapes that differ from the page before, the deleted ones included. */
  readonly others: ReadonlySet<string>;
  /** The shapes that the pass replaced. */
  readonly replaced = new Set<string>();
  /** The connectors that went along with their shapes as they were, and how far: nothing leads them elsewhere any more. */
  readonly carried = new Map<string, Point>();
  readonly index: PageIndex;
  /** The edit neither added nor removed shapes, and left their kinds and their glue as they were. */
  readonly isSteady: boolean;
  /** The edit is shown while it goes on, and done again from the page before with each move of the pointer. */
  readonly isGoingOn: boolean;

  /** Some shapes may be held in their places. */
  private readonly holds: boolean;
  /** The page as the edit left it. */
  private readonly left: Page;
  /** The shapes over which the new records lie, and these. */
  private readonly below: Page['shapes'];
  private records: Page['shapes'];
  /** The shapes that were replaced since the page is this one. */
  private since = new Set<string>();

  constructor(doc: Doc, page: Page, { before, changed, others, how = {} }: WorkEdit) {
    this.isGoingOn = how.isGoingOn === true;
    this.holds = !how.ofItself && page.layers.some(({ lock }) => lock);
    this.doc = doc;
    this.left = page;
    this.page = page;
    const { below, others: records } = layersOf(page.shapes);
    this.below = below;
    this.records = records;
    this.before = before;
    this.changed = changed;
    this.others = others;
    const isAlike = (id: string) => {
      const was = before!.shapes[id];
      const is = page.shapes[id];
      return was !== undefined && is !== undefined && isIndexedAlike(was, is);
    };
    const isAllAlike = before !== undefined && [...changed].every(isAlike) && [...others].every(isAlike);
    this.isSteady = isAllAlike && others.size === 0;
    if (!isAllAlike) this.index = new PageIndex(page);
    else this.index = this.isSteady ? indexOf(before) : indexOf(before).after(page);
  }

  get(id: string): Shape | undefined {
    // Much quicker than to ask the page, and thousands of times.
    return this.records[id] ?? this.below[id];
  }

  bounds(shape: Shape): Rect {
    return shapeBounds(this.page, shape);
  }

  /** Whether a shape or another connector went where a connector did that was carried along. */
  wentAlong({ id: line }: Shape, id: string): boolean {
    const by = this.carried.get(line);
    const [was, now] = [this.before?.shapes[id], this.get(id)];
    if (!by || !now) return false;
    if (!was) return this.before?.shapes[line] === undefined;
    const way = now.kind === 'line' ? this.carried.get(id) : { x: now.x - was.x, y: now.y - was.y };
    return way !== undefined && pointDistance(way, by) < 1e-6;
  }

  /** Whether a connector runs elsewhere only when its own shapes make it: it lies on a locked layer, or went along as it was. */
  staysPut(line: Shape): boolean {
    return this.carried.has(line.id) || isOnLockedLayer(this.page, line);
  }

  /**
   * Replaces fields of a shape; those without a value are removed. Gives the new record. A shape that is held stays in its
   * place.
   */
  put(id: string, wanted: Partial<Shape>): Shape {
    const old = this.page.shapes[id]!;
    const fields = this.holds && isHeldInPlace(this.left, old) ? withoutPlace(wanted) : wanted;
    if (fields !== wanted && Object.keys(fields).length === 0) return old;
    const shape = withFields(old, fields);
    if (this.page === this.left || (isSearched(this.page) && !isOnlyLed(old, shape))) this.turnPage();
    this.records[id] = shape;
    this.since.add(id);
    this.replaced.add(id);
    return shape;
  }

  /** Leaves the page as it is to those who have searched it, and goes on with another one. */
  private turnPage(): void {
    const last = this.page;
    this.since = new Set();
    this.records = { ...this.records };
    this.page = { ...this.left, shapes: laidOver(this.below, this.records) };
    noteEdit(last, this.page, this.since);
  }

  /** A shape as the edit left it, before anything followed from that. */
  asLeft(id: string): Shape | undefined {
    return this.left.shapes[id];
  }

  /** Has a shape that was replaced stay as the edit left it. */
  leave(id: string): void {
    this.records[id] = this.left.shapes[id]!;
    this.since.add(id);
    this.replaced.delete(id);
  }

  /** The page once all has settled: the one that the edit left when nothing was replaced. */
  finished(): Page {
    const { left, below, records, replaced } = this;
    return replaced.size === 0 ? left : { ...left, shapes: laidOver(below, records) };
  }

  /** The same for a shape that moves or changes its size: later steps treat it as edited, and its members with it. */
  change(id: string, fields: Partial<Shape>): Shape {
    this.changed.add(id);
    for (const below of descendants(this.page, id)) this.changed.add(below);
    return this.put(id, fields);
  }

  /** Stretches what a group holds with its box. */
  stretchMembers({ children = [] }: Shape, fx: number, fy: number): void {
    for (const id of children) {
      const member = this.get(id);
      if (!member) continue;
      this.put(id, stretched(member, fx, fy));
      const by = sideFactors(member, fx, fy);
      this.stretchMembers(member, by.w, by.h);
    }
  }
}
