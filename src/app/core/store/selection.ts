import { boundsOfIds } from '../model/bounds.ts';
import { hasText } from '../model/rich-text.ts';
import { topAncestor } from '../model/tree.ts';
import { liesInOneOf } from '../pages/move.ts';
import { textMeant } from '../pages/text-meant.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { Views } from './views.ts';

/** What is selected on the page that a window shows. */
export class Selection extends Views {
  /** The shape that was pressed last, which may lie in the selected group. */
  pressed: string | undefined;
  private selected: { sel: string[]; shapes: Page['shapes']; list: Shape[] } | null = null;

  get selShapes(): Shape[] {
    const { sel } = this;
    const { shapes } = this.docPage;
    // Dozens of commands ask for it after every change.
    if (this.selected?.sel !== sel || this.selected.shapes !== shapes) {
      this.selected = { sel, shapes, list: sel.flatMap(id => shapes[id] ?? []) };
    }
    return this.selected.list;
  }

  get primary(): Shape | undefined {
    return this.selShapes[0];
  }

  selectionBounds(): Rect | null {
    return boundsOfIds(this.docPage, this.sel);
  }

  topOf(id: string): string {
    return topAncestor(this.docPage, id);
  }

  /** The shape whose text is edited when the user writes on `id`; `under` is the shape below the pointer, `at` that itself. */
  textTarget(id: string, under = this.pressed, at?: Point): string {
    const { doc, docPage } = this;
    const target = docPage.shapes[this.memberMeant(id, under)];
    return target ? textMeant(doc, docPage, target, under, at) : id;
  }

  /** The shape itself, or the member that takes what is written on a group which takes no text. */
  private memberMeant(id: string, under: string | undefined): string {
    const { shapes } = this.docPage;
    const group = shapes[id];
    if (group?.kind !== 'group' || !group.children?.length || group.beh?.groupTextEdit !== false) return id;
    for (let at = under && under !== id ? shapes[under] : undefined; at; at = shapes[at.parent ?? '']) {
      if (at.parent === id) return at.id;
    }
    return group.children.find(member => shapes[member] && hasText(shapes[member])) ?? group.children[0]!;
  }

  /** A group that was opened is closed when nothing in it is selected any more. */
  select(ids: readonly string[], { add, toggle }: { add?: boolean; toggle?: boolean } = {}): void {
    this.vertexSel = null;
    this.cpSel = null;
    this.guideSel = null;
    const kept = this.existing(ids);
    if (toggle) {
      const next = new Set(this.sel);
      for (const id of kept) if (!next.delete(id)) next.add(id);
      this.sel = [...next];
    } else this.sel = add ? [...new Set([...this.sel, ...kept])] : kept;
    if (this.openGroupId) {
      const open = new Set([this.openGroupId]);
      if (!this.selShapes.some(shape => liesInOneOf(this.docPage, shape, open))) this.openGroupId = null;
    }
    this.emit();
  }

  /** The ids that are shapes of the current page; the list of the selection itself when these are the same. */
  protected existing(ids: readonly string[]): string[] {
    const { shapes } = this.docPage;
    const found = ids.filter(id => Object.hasOwn(shapes, id));
    const { sel } = this;
    return found.length === sel.length && found.every((id, i) => id === sel[i]) ? sel : found;
  }
}
