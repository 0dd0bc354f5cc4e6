import { isEqual } from '../core/equal.ts';
import { deleteShapes } from '../core/pages/delete.ts';
import type { Page, Shape } from '../core/types/index.ts';
import { plain } from '../core/update.ts';

/** A draft page on which a schedule brings its shapes into place: read as plain records, changed through `edit`. */
export class PageWork {
  page: Page;
  private readonly edited = new Set<string>();
  private isOwn = false;

  constructor(
    private readonly draft: Page,
    /** Gets the ids of all that is edited. */
    readonly changed: Set<string> = new Set(),
  ) {
    this.page = plain(draft);
  }

  get(id: string | undefined): Shape | undefined {
    return id === undefined ? undefined : this.page.shapes[id];
  }

  /** The shapes, to write to. */
  private own(): Page['shapes'] {
    if (!this.isOwn) this.page = { ...this.page, shapes: { ...this.page.shapes } };
    this.isOwn = true;
    return this.page.shapes;
  }

  /** The record of a shape to write to, its `sol` included; call it only when something changes. */
  edit(id: string): Shape {
    const shapes = this.own();
    if (!this.edited.has(id)) {
      const { sol, ...rest } = shapes[id]!;
      shapes[id] = { ...rest, ...(sol && { sol: { ...sol } }) };
      this.draft.shapes[id] = shapes[id];
      this.edited.add(id);
      this.changed.add(id);
    }
    return shapes[id]!;
  }

  /** Puts a new shape directly in front of another one. */
  add(shape: Shape, behind: string): void {
    const { parent } = shape;
    const order = (parent && this.draft.shapes[parent]?.children) || this.draft.root;
    order.splice(order.indexOf(behind) + 1, 0, shape.id);
    this.own()[shape.id] = shape;
    this.draft.shapes[shape.id] = shape;
    this.edited.add(shape.id);
    this.changed.add(shape.id);
  }

  /** Puts a shape directly behind the first of these among its siblings, unless it is there or further behind. */
  putBehind(id: string, isAny: (other: Shape) => boolean): void {
    const { parent } = this.get(id)!;
    const order = (parent && this.draft.shapes[parent]?.children) || this.draft.root;
    const to = order.findIndex(other => isAny(this.get(other)!));
    const from = order.indexOf(id);
    if (to >= 0 && to < from) order.splice(to, 0, ...order.splice(from, 1));
  }

  /** Shapes that are again as they were before the edit are the same records. */
  keepEqual(before: Page): void {
    for (const id of this.edited) {
      const was = before.shapes[id];
      if (was && isEqual(was, this.get(id))) this.draft.shapes[id] = was;
    }
  }

  remove(ids: readonly string[]): void {
    if (ids.length === 0) return;
    deleteShapes(this.draft, ids, { ofItself: true });
    const shapes = this.own();
    for (const id of ids) delete shapes[id];
  }
}
