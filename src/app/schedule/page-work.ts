import type { Page, Shape } from '../core/types/index.ts';
import { plain } from '../core/update.ts';

/** A draft page on which a schedule brings its shapes into place: read as plain records, changed through `edit`. */
export class PageWork {
  page: Page;
  private readonly edited = new Set<string>();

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

  /** The record of a shape to write to, its `sol` included; call it only when something changes. */
  edit(id: string): Shape {
    if (this.edited.size === 0) this.page = { ...this.page, shapes: { ...this.page.shapes } };
    const { shapes } = this.page;
    if (!this.edited.has(id)) {
      const { sol, ...rest } = shapes[id]!;
      shapes[id] = { ...rest, ...(sol && { sol: { ...sol } }) };
      this.draft.shapes[id] = shapes[id];
      this.edited.add(id);
      this.changed.add(id);
    }
    return shapes[id]!;
  }
}
