import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { setFields, succeed } from '../../core/pages/successor.ts';
import type { Doc, Master, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

const lineKey = ({ conn }: Partial<Shape>): string => `${conn?.begin?.shape} ${conn?.end?.shape}`;

/**
 * The shapes of a diagram on a draft page while it is made anew. Each that is wanted again stays, with its id and what
 * the user has attached to it; those that nobody asked for are removed at the end.
 */
export class DiagramParts {
  private readonly old = new Map<string, Shape>();
  private readonly newLines: string[] = [];

  /** `keys` names the nodes that there will be, `now` is the page as it is. */
  constructor(
    private readonly doc: Doc,
    private readonly page: Page,
    private readonly topId: string,
    now: Page,
    keys: ReadonlySet<string>,
  ) {
    for (const shape of Object.values(now.shapes)) {
      const { pivotOf, pivotRole, pivotKey = '' } = shape.sol ?? {};
      if (pivotOf !== topId || shape.id === topId) continue;
      // Of copies that were pasted into the diagram all but one go.
      const name = `${pivotRole} ${pivotRole === 'line' ? lineKey(shape) : pivotKey}`;
      this.old.set(this.old.has(name) ? shape.id : name, shape);
    }
    // While the page has hardly changed, this takes the least time. Lines go with their nodes.
    this.remove(shape => shape.sol!.pivotRole !== 'line' && !keys.has(shape.sol!.pivotKey ?? ''));
  }

  private remove(isMeant: (shape: Shape) => boolean): void {
    const gone = [...this.old].filter(([, shape]) => isMeant(shape));
    if (gone.length === 0) return;
    for (const [name] of gone) this.old.delete(name);
    const ids = gone.map(([, { id }]) => id);
    deleteShapes(this.page, ids, { heal: false, ofItself: true });
  }

  private take(name: string): Shape | undefined {
    const shape = this.old.get(name);
    this.old.delete(name);
    return shape;
  }

  /** Gives the id of the shape that now has these fields. */
  put(role: 'node' | 'break' | 'legend', key: string, master: Master, at: Rect, fields: Partial<Shape>): string {
    const known = this.take(`${role} ${key}`);
    const wanted = { ...at, ...fields, sol: { pivotOf: this.topId, pivotRole: role, pivotKey: key } };
    if (known?.master === master.id) {
      setFields(this.page, known, wanted);
      return known.id;
    }
    const placed = placeMaster(this.doc, this.page, master, at.x, at.y, { w: at.w, h: at.h, text: '' });
    const shape = known ? succeed(this.page, placed, known) : placed;
    return Object.assign(shape, wanted).id;
  }

  putLine(fields: Partial<Shape>, style: Shape['style']): void {
    const known = this.take(`line ${lineKey(fields)}`);
    if (known) {
      setFields(this.page, known, fields);
      return;
    }
    const line = placeMaster(this.doc, this.page, builtinMaster('conn.dynamic')!, 0, 0);
    Object.assign(line, fields, { style, sol: { pivotOf: this.topId, pivotRole: 'line' } });
    this.newLines.push(line.id);
  }

  /** Removes what is left over, and puts new lines behind everything else. */
  finish(): void {
    this.remove(({ id }) => id in this.page.shapes);
    if (this.newLines.length === 0) return;
    const lines = new Set(this.newLines);
    this.page.root = [...lines, ...plain(this.page.root).filter(id => !lines.has(id))];
  }
}
