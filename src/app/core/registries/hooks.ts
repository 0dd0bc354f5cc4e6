import type { ComponentChildren } from 'preact';
import type {
  ConnEnd,
  Doc,
  FullStyle,
  Master,
  MenuItem,
  Page,
  Point,
  Rect,
  ResolvedTheme,
  Shape,
} from '../types/index.ts';

/** A hook list. `first` and `last` hold their place whatever the order of loading. */
export class Hooks<T> {
  private readonly placed: { hook: T; place: number }[] = [];

  add(hook: T, place: 'first' | 'middle' | 'last' = 'middle'): void {
    const order = { first: 0, middle: 1, last: 2 }[place];
    const at = this.placed.findIndex(other => other.place > order);
    this.placed.splice(at < 0 ? this.placed.length : at, 0, { hook, place: order });
  }

  *[Symbol.iterator](): Iterator<T> {
    for (const { hook } of [...this.placed]) yield hook;
  }
}

/** An edit of a page, for what a diagram type adds to it. */
export interface PageEdit {
  /** The page before the edit, if there was one. */
  readonly before: Page | undefined;
  /** The page as the edit left it, as plain records: search there. */
  readonly base: Page;
  /** The page as a draft: change it, never loop over it. */
  readonly page: Page;
  /** The drawing as a draft. */
  readonly doc: Doc;
  /** The shapes that are others than before. Add what you change; others may have changed these since, so see `now`. */
  readonly changed: Set<string>;
  /** The edit is shown while it goes on, and what is dragged stays at the pointer. */
  readonly isGoingOn: boolean;
  /** The page with all that was done to the changed shapes so far, as plain records. */
  now(): Page;
  /**
   * Moves shapes out of the way or along, by a way on the page, with what they hold. Those that are protected from that stay,
   * and so does what lies on a locked layer.
   */
  move(ids: readonly string[], dx: number, dy: number): void;
}

/**
 * Runs in every edit of a page's shapes or size; not when plain shapes were all moved by the same way. Ask first whether
 * the edit concerns the hook at all.
 */
export type RecalcHook = (edit: PageEdit) => void;
export const recalcHooks = new Hooks<RecalcHook>();

/**
 * What somebody's edit means once all has followed it on its own pages, and lines have found their ways: also for others,
 * such as pages that show copies. Gets the drawing before the edit and after it, and gives the one to go on with.
 */
export type SettledHook = (before: Doc, after: Doc) => Doc;
export const settledHooks = new Hooks<SettledHook>();

/** Runs on every document that is taken in; what it gives replaces the document. */
export type DocLoadHook = (doc: Doc) => Doc | undefined;
export const docLoadHooks = new Hooks<DocLoadHook>();

/** Leaves out of a drawing that goes into a file what was made for shapes that are gone; the same drawing when that is nothing. */
export type LeftoverHook = (doc: Doc) => Doc;
export const leftoverHooks = new Hooks<LeftoverHook>();

/** May change the resolved style of a shape that carries a data graphic. Called while drawing: keep it cheap. */
export type StyleHook = (doc: Doc, shape: Shape, style: FullStyle, theme: ResolvedTheme) => void;
export const styleHooks = new Hooks<StyleHook>();

/** Runs after a master was dropped; the shape is on the store's current page. */
export type DropHook = (shapeId: string, master: Master) => void;
export const dropHooks = new Hooks<DropHook>();

/** After shapes were duplicated on their page: each copy lies a step beside its original, at the same place of the two lists. */
export type DuplicateHook = (originals: readonly string[], copies: readonly string[]) => void;
export const duplicateHooks = new Hooks<DuplicateHook>();

/** Where the end of a line snaps to on the page, and what it holds on to there. */
export interface EndSnap extends Point {
  glue?: ConnEnd;
}

/** Asked for a snapped page point while the end of a line is dragged; the first answer wins. */
export type EndSnapHook = (
  doc: Doc,
  page: Page,
  line: Shape,
  end: 'begin' | 'end',
  point: Point,
) => EndSnap | null | undefined;
export const endSnapHooks = new Hooks<EndSnapHook>();

/** Takes a double-clicked shape; answers true when it did something with it. */
export type DblClickHook = (shape: Shape) => boolean | undefined;
export const dblClickHooks = new Hooks<DblClickHook>();

/** Adds entries to the context menu of a shape. */
export type ShapeMenuHook = (shape: Shape) => MenuItem[] | undefined;
export const shapeMenuHooks = new Hooks<ShapeMenuHook>();

/** The parts of the shape's box coordinates that its extra drawing may cover; nothing when there are none. */
export type ExtraReach = (doc: Doc, page: Page, shape: Shape) => Rect | readonly Rect[] | undefined;

/**
 * Extra drawing of shapes, in the shape's box: one main renderer and any number of further ones. What draws beyond the
 * box says so in `reach`, or it is cut off.
 */
export type ExtraRenderer = (doc: Doc, page: Page, shape: Shape) => ComponentChildren;
export const renderExtensions: { render?: ExtraRenderer; more: ExtraRenderer[]; reach: ExtraReach[] } = {
  more: [],
  reach: [],
};
