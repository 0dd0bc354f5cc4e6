import type { VNode } from 'preact';
import { frameStance } from '../../core/pages/stance.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { isSame, planKind, readsMore, shapeReads } from './reads.ts';

interface Drawn {
  node: VNode | null;
  master: unknown;
  /** What the drawing reads, when that is more than the record and its master. */
  reads?: readonly unknown[];
  /** How the groups around it stand, which turns texts. */
  stance: string;
}

/** A component, since the view library passes over the same component as before, but not over the same element. */
const Member = ({ node }: { node: VNode }) => node;

/** What is drawn for the members of groups, kept by record: a chart has thousands, of which an edit changes a few. */
export class DrawnMembers {
  private kept = new WeakMap<Shape, Drawn>();

  /** To be called when something has changed that every drawing reads. */
  forget(): void {
    this.kept = new WeakMap();
  }

  /** The same for one member alone, and for the groups that it is drawn in. */
  forgetOne(page: Page, member: Shape): void {
    for (let at: Shape | undefined = member; at; at = page.shapes[at.parent ?? '']) this.kept.delete(at);
  }

  /** For one record of the page; `editing` is the shape whose text is being edited in place. */
  drawer(doc: Doc, page: Page, fields: () => string, editing: string | undefined) {
    /** The edited shape and the groups around it are drawn as they are, and not kept. */
    const open = new Set<string>();
    for (let up = editing; up !== undefined && !open.has(up); up = page.shapes[up]?.parent) open.add(up);
    let read: string | undefined;
    const readFields = () => {
      read ??= fields();
      return read;
    };
    const stances = new Map<string, string>();
    const stanceIn = (parent: string, member: Shape) => {
      let stance = stances.get(parent);
      if (stance === undefined) {
        stance = JSON.stringify(frameStance(page, member));
        stances.set(parent, stance);
      }
      return stance;
    };

    return (member: Shape, draw: () => VNode | null): VNode | null => {
      if (open.has(member.id) || planKind(member)) return draw();
      const stance = stanceIn(member.parent ?? '', member);
      const master = member.master && doc.masters[member.master];
      const reads = readsMore(member) ? shapeReads(doc, page, member, readFields) : undefined;
      const old = this.kept.get(member);
      if (old && old.stance === stance && old.master === master && isSame(old.reads ?? [], reads ?? []))
        return old.node;
      const drawn = draw();
      const node = drawn && <Member key={member.id} node={drawn} />;
      this.kept.set(member, { node, master, reads, stance });
      return node;
    };
  }
}
