import type { VNode } from 'preact';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import type { RenderContext } from '../../render/context.ts';
import { extrasRenderer } from '../../render/extras.ts';
import { fieldContext } from '../../render/field-context.ts';
import { computeJumps, type JumpPoint, type PageJumps } from '../../render/jumps.ts';
import { renderShape, roadsLayer, wallsLayer } from '../../render/render-shape.tsx';
import { Lifted } from './lifted.ts';
import { EVERYWHERE, reachOf } from './reach.ts';
import { fieldReads, isSame, pageReads, planKind, readsMore, shapeReads } from './reads.ts';

/** What the canvas draws at one height of the page: a top-level shape, or all merged roads or walls. */
export interface Item {
  id: string;
  /** Missing for merged roads and walls. */
  shape?: Shape;
  master?: unknown;
  /** What the drawing reads, when that is more than the record and its master. */
  reads?: readonly unknown[];
  jumps?: readonly JumpPoint[];
  plan?: 'roads' | 'walls';
  /** Everything that is drawn lies in this rectangle of the page. */
  reach: Rect;
  /** The rectangles that it covers; worked out when they are asked for. */
  cover?: Rect[];
  /** Undefined until it is needed, and after a change. */
  node?: VNode | null;
}

export interface PageView {
  doc: Doc;
  page: Page;
  fileName: string;
  /** The part of the page that is drawn. */
  near: Rect;
  /** The shape whose text is being edited in place. */
  editing?: string;
  /** The page as it was before the drag that is going on. */
  atRest?: Page;
  withExtras?: boolean;
}

/** So many neighbours in the stacking order are compared with the window when one of them changes, and no others. */
const BUNDLE = 48;

interface Bundle {
  nodes: VNode[];
  element: VNode;
}

const NO_JUMPS: PageJumps = new Map();

/**
 * The elements of a page, kept from one record of the page to the next. A shape is drawn again only when something that
 * its drawing reads is no longer the same record, and is in the window only when it is near.
 */
export class DrawnPage {
  private view?: PageView;
  private common: readonly unknown[] = [];
  private jumps = NO_JUMPS;
  private items: Item[] = [];
  private bundles: Bundle[] = [];
  private readonly lifted = new Lifted();
  /** What rests, as one element; the same one as before when nothing in it changed. */
  still: VNode = <g />;
  /** What moves in the running drag, and what lies over it. */
  moving: VNode[] = [];

  constructor(private readonly prefix: string) {}

  update(view: PageView): void {
    const old = this.view;
    if (old && isSame(Object.values(old), Object.values(view))) return;
    this.view = view;
    const { doc, page, atRest } = view;
    const common = pageReads(doc, page);
    const isRedrawn = !isSame(common, this.common);
    this.common = common;
    this.jumps = computeJumps(atRest ?? page);
    const before = this.items;
    this.items = this.followed(isRedrawn, old);
    this.lifted.follow(view, this.items, before);
    this.bundle();
  }

  /** The items of the page as it is now; those that look as before are the same. */
  private followed(isRedrawn: boolean, old: PageView | undefined): Item[] {
    const { doc, page, editing, fileName, atRest } = this.view!;
    const before = this.items;
    const items: Item[] = [];
    const merged = new Map<string, Item & { reads: unknown[] }>();
    let places: Map<string, number> | undefined;
    let next = 0;
    const oldItem = (id: string): Item | undefined => {
      if (before[next]?.id !== id) {
        places ??= new Map(before.map((item, i) => [item.id, i]));
        next = places.get(id) ?? next;
        if (before[next]?.id !== id) return undefined;
      }
      return before[next++];
    };

    let fields: string | undefined;
    const readFields = () => {
      fields ??= fieldReads(doc, page, fileName);
      return fields;
    };
    for (const id of page.root) {
      const shape = page.shapes[id];
      if (!shape) continue;
      const plan = planKind(shape);
      if (plan) {
        const all = merged.get(plan) ?? { id: `__${plan}`, plan, reads: [], reach: EVERYWHERE };
        if (all.reads.length === 0) {
          merged.set(plan, all);
          items.push(all);
        }
        all.reads.push(shape);
      }
      let item = oldItem(id);
      const master = shape.master && doc.masters[shape.master];
      const reads = readsMore(shape) ? shapeReads(doc, page, shape, readFields) : undefined;
      const isAsBefore = item?.shape === shape && item.master === master && isSame(reads ?? [], item.reads ?? []);
      if (!item || !isAsBefore) item = { id, shape, master, reads, reach: reachOf(doc, page, shape) };
      // Jumps of a line that moves would stand where it was.
      const jumps = atRest && atRest.shapes[id] !== shape ? undefined : this.jumps.get(id);
      if (
        isRedrawn ||
        jumps !== item.jumps ||
        (editing !== old?.editing && (reads || id === editing || id === old?.editing))
      )
        item.node = undefined;
      item.jumps = jumps;
      items.push(item);
    }
    for (const [i, item] of items.entries()) {
      const last = !item.shape && before.find(({ id }) => id === item.id);
      if (last && !isRedrawn && isSame(last.reads!, item.reads!)) items[i] = last;
    }
    return items;
  }

  private bundle(): void {
    const { near } = this.view!;
    const bundles: Bundle[] = [];
    const moving: VNode[] = [];
    let context: RenderContext | undefined;
    for (let start = 0; start < this.items.length; start += BUNDLE) {
      const nodes: VNode[] = [];
      for (const item of this.items.slice(start, start + BUNDLE)) {
        if (!rectsIntersect(item.reach, near)) continue;
        if (item.node === undefined) {
          context ??= this.context();
          item.node = draw(context, item);
        }
        if (item.node) (this.lifted.has(item) ? moving : nodes).push(item.node);
      }
      const old = this.bundles[bundles.length];
      bundles.push(old && isSame(old.nodes, nodes) ? old : { nodes, element: <g key={start}>{nodes}</g> });
    }
    if (!isSame(bundles, this.bundles)) {
      this.still = <g transform={`scale(${PPI})`}>{bundles.map(({ element }) => element)}</g>;
    }
    this.bundles = bundles;
    this.moving = moving;
  }

  private context(): RenderContext {
    const { doc, page, fileName, editing, withExtras } = this.view!;
    return {
      doc,
      page,
      theme: themeOf(doc, page),
      prefix: this.prefix,
      layers: new Map(page.layers.map(layer => [layer.id, layer])),
      fc: fieldContext(doc, page, fileName),
      extras: withExtras ? extrasRenderer(doc, page) : undefined,
      editingId: editing,
    };
  }
}

function draw(context: RenderContext, { shape, plan, jumps }: Item): VNode | null {
  if (!shape) return (plan === 'roads' ? roadsLayer : wallsLayer)(context, context.page.root);
  return renderShape(jumps ? { ...context, jumps: new Map([[shape.id, jumps]]) } : context, shape);
}
