import { withFields } from '../fields.ts';
import { copyOf, openCopy } from '../model/edit-copy.ts';
import { shapeBounds } from '../model/frame.ts';
import { descendants } from '../model/tree.ts';
import { sideFactors, stretched } from '../pages/size.ts';
import type { Doc, Page, Rect, Shape } from '../types/index.ts';
import { indexOf, isIndexedAlike, PageIndex } from './page-index.ts';

interface WorkEdit {
  before: Page | undefined;
  changed: Set<string>;
  others: ReadonlySet<string>;
  isGoingOn?: boolean;
  /** The edit has made its own copy of all shapes, in which the pass may write. */
  isCopied?: boolean;
}

/**
 * A page on its way from an edit to its final state. Shapes are replaced, never changed in place, so everything that is
 * kept by record stays right; a page of which nothing is replaced stays the same record.
 */
export class WorkPage {
  readonly doc: Doc;
  page: Page;
  /** The page before the edit, if there was one. */
  readonly before: Page | undefined;
  /** Shapes that the edit or the pass changed; each step adds what it moves. */
  readonly changed: Set<string>;
  /** Further shapes that differ from the page before, the deleted ones included. */
  readonly others: ReadonlySet<string>;
  /** The shapes that the pass replaced. */
  readonly replaced = new Set<string>();
  readonly index: PageIndex;
  /** The edit neither added nor removed shapes, and left their kinds and their glue as they were. */
  readonly isSteady: boolean;
  /** The edit is shown while it goes on, and done again from the page before with each move of the pointer. */
  readonly isGoingOn: boolean;

  private readonly isCopied: boolean;
  /** What the edit left where the pass wrote in its copy. */
  private edited: Map<string, Shape> | undefined;

  constructor(doc: Doc, page: Page, { before, changed, others, isGoingOn = false, isCopied = false }: WorkEdit) {
    this.isGoingOn = isGoingOn;
    this.doc = doc;
    this.page = page;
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
    // Another index than that of the page before would change with the copy.
    this.isCopied = isCopied && this.isSteady;
  }

  get(id: string): Shape | undefined {
    return this.page.shapes[id];
  }

  bounds(shape: Shape): Rect {
    return shapeBounds(this.page, shape);
  }

  /** Replaces fields of a shape; those without a value are removed. Gives the new record. */
  put(id: string, fields: Partial<Shape>): Shape {
    if (this.replaced.size === 0) {
      const { shapes } = this.page;
      this.edited = this.isCopied ? openCopy(shapes) : undefined;
      this.page = { ...this.page, shapes: this.edited ? shapes : copyOf(shapes) };
    }
    const old = this.page.shapes[id]!;
    if (!this.replaced.has(id)) this.edited?.set(id, old);
    const shape = withFields(old, fields);
    this.page.shapes[id] = shape;
    this.replaced.add(id);
    return shape;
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
