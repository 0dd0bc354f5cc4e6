import type { VNode } from 'preact';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { wordMarks } from '../../core/registries/canvas.ts';
import type { MarkedWord } from '../../core/text/marked-words.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import type { RenderContext } from '../../render/context.ts';
import { extrasRenderer } from '../../render/extras.ts';
import { fieldContext } from '../../render/field-context.ts';
import { renderShape, roadsLayer, wallsLayer } from '../../render/render-shape.tsx';
import { shownPicture } from '../../render/shown-picture.ts';
import { drawnJumps } from '../../render/trunk-jumps.ts';
import { sharedTrunks } from '../../render/trunks.ts';
import { DrawnMembers } from './drawn-members.tsx';
import { followItems, type Item, type PageView } from './item.ts';
import { Lifted } from './lifted.ts';
import { reachOf } from './reach.ts';
import { fieldReads, isSame, pageReads } from './reads.ts';

/** So many neighbours in the stacking order are compared with the window when one of them changes, and no others. */
const BUNDLE = 32;

/** Of a group with more members only those are drawn that are near. */
const LARGE_GROUP = 500;

interface Bundle {
  nodes: VNode[];
  shift: Point;
  content: VNode;
  element: VNode;
}

/** A component, since the view library passes over the same component as before, but not over the same element. */
const Group = ({ nodes, transform }: { nodes: VNode | VNode[]; transform?: string }) => (
  <g transform={transform}>{nodes}</g>
);
const List = ({ nodes }: { nodes: VNode[] }) => <>{nodes}</>;

const IN_INCHES = `scale(${PPI})`;
const STILL: Point = { x: 0, y: 0 };

const isSamePoint = (p: Point, q: Point) => Math.abs(p.x - q.x) < 1e-9 && Math.abs(p.y - q.y) < 1e-9;

/**
 * The elements of a page, kept from one record of the page to the next. A shape is drawn again only when something that
 * its drawing reads is no longer the same record, and is in the window only when it is near.
 */
export class DrawnPage {
  private view?: PageView;
  private common: readonly unknown[] = [];
  private items: Item[] = [];
  private bundles: Bundle[] = [];
  private readonly lifted = new Lifted();
  private readonly members = new DrawnMembers();
  private context?: RenderContext;
  /** The marked words of the texts that were drawn, by shape, and the version that they were compared with. */
  private readonly marked = new Map<string, readonly (readonly MarkedWord[])[] | undefined>();
  private marksVersion = 0;
  /** What rests, as one element; the same one as before when nothing in it changed. */
  still: VNode = <g />;
  /** How far that element has moved since it was drawn, in inches. */
  shift: Point = STILL;
  /** What moves in the running drag, and what lies over it. */
  moving: VNode[] = [];

  constructor(private readonly prefix: string) {}

  update(view: PageView): void {
    const old = this.view;
    const { doc, page, atRest, editing } = view;
    const common = pageReads(doc, page);
    const hasOldMarks = this.marksVersion !== wordMarks.version;
    if (old && !hasOldMarks && isSame(Object.values(old), Object.values(view)) && isSame(common, this.common)) return;
    this.view = view;
    this.context = undefined;
    const before = this.items;
    const hasSameShapes =
      old?.doc === doc && old.page === page && old.atRest === atRest && old.fileName === view.fileName;
    if (!hasSameShapes) {
      const still = atRest ?? page;
      this.items = followItems(before, view, drawnJumps(still), sharedTrunks(still), old);
    }
    if (!isSame(common, this.common)) {
      for (const item of this.items) item.node = undefined;
      this.members.forget();
    }
    this.common = common;
    if (editing !== old?.editing || view.editedCell !== old?.editedCell) this.forget([editing, old?.editing]);
    if (hasOldMarks) this.forgetOldMarks();
    this.lifted.follow(view, this.items, before);
    this.bundle();
  }

  /** Draws the items again that are, or hold, one of the shapes. */
  private forget(ids: readonly (string | undefined)[]): void {
    const wanted = new Set(ids);
    const { shapes } = this.view!.page;
    const members = new Set<unknown>(ids.flatMap(id => (id && shapes[id]?.parent && shapes[id]) || []));
    for (const item of this.items) {
      if (wanted.has(item.id) || (members.size > 0 && item.reads?.some(read => members.has(read))))
        item.node = undefined;
    }
  }

  /** Draws the texts again whose marked words are others now. */
  private forgetOldMarks(): void {
    this.marksVersion = wordMarks.version;
    const { page } = this.view!;
    const others: string[] = [];
    for (const [id, old] of this.marked) {
      const shape = page.shapes[id];
      if (!shape) this.marked.delete(id);
      else if (!isSame(wordMarks.of?.(shape) ?? [], old ?? [])) {
        others.push(id);
        this.members.forgetOne(page, shape);
      }
    }
    this.forget(others);
  }

  private marksOf(shape: Shape) {
    const marks = wordMarks.of?.(shape);
    this.marked.set(shape.id, marks);
    return marks;
  }

  private bundle(): void {
    const { near } = this.view!;
    const drawn: { nodes: VNode[]; shift?: Point }[] = [];
    const moving: VNode[] = [];
    for (let start = 0; start < this.items.length; start += BUNDLE) {
      const items: Item[] = [];
      for (const item of this.items.slice(start, start + BUNDLE)) {
        if (!rectsIntersect(item.reach, near)) continue;
        if (item.drawnFor && !rectInside(near, item.drawnFor)) item.node = undefined;
        if (!this.lifted.has(item)) items.push(item);
        else moving.push(...this.nodesOf([item], STILL));
      }
      // What moved as one is moved as one.
      const shift = items[0]?.shift ?? STILL;
      const isOne = items.every(item => item.node !== undefined && isSamePoint(item.shift, shift));
      const nodes = this.nodesOf(items, isOne ? shift : STILL);
      drawn.push({ nodes, shift: items.length > 0 ? (isOne ? shift : STILL) : undefined });
    }
    // The same for the whole page, whose picture then stays as it is.
    const shifts = drawn.flatMap(({ shift }) => shift ?? []);
    if (shifts.every(shift => isSamePoint(shift, shifts[0]!))) this.shift = shifts[0] ?? STILL;
    const bundles = drawn.map(({ nodes, shift = this.shift }, i) => {
      const own = isSamePoint(shift, this.shift) ? STILL : { x: shift.x - this.shift.x, y: shift.y - this.shift.y };
      return this.bundleOf(i, nodes, own);
    });
    if (!isSame(bundles, this.bundles)) {
      this.still = (
        <Group
          nodes={bundles.flatMap(({ nodes, element }) => (nodes.length > 0 ? element : []))}
          transform={IN_INCHES}
        />
      );
    }
    this.bundles = bundles;
    this.moving = moving;
  }

  /** The elements of items in a layer that is shifted; what has moved otherwise is drawn again. */
  private nodesOf(items: readonly Item[], shift: Point): VNode[] {
    return items.flatMap(item => {
      if (item.node === undefined || !isSamePoint(item.shift, shift)) {
        item.node = this.draw(item);
        item.shift = STILL;
      }
      return item.node ?? [];
    });
  }

  private bundleOf(i: number, nodes: VNode[], shift: Point): Bundle {
    const old = this.bundles[i];
    const isAsBefore = old !== undefined && isSame(old.nodes, nodes);
    if (isAsBefore && isSamePoint(old.shift, shift)) return old;
    const content = isAsBefore ? old.content : <List nodes={nodes} />;
    const transform = shift.x || shift.y ? `translate(${shift.x} ${shift.y})` : undefined;
    return { nodes, shift, content, element: <Group key={i} nodes={content} transform={transform} /> };
  }

  private draw(item: Item): VNode | null {
    const { shape, plan, jumps, trunks } = item;
    this.context ??= this.makeContext();
    const { context } = this;
    if (shape?.children && shape.children.length > LARGE_GROUP) {
      item.drawnFor = this.view!.near;
      return renderShape({ ...context, member: this.nearMembers(item, shape.children) }, shape);
    }
    if (!shape) return (plan === 'roads' ? roadsLayer : wallsLayer)(context, context.page.root);
    if (!jumps && !trunks) return renderShape(context, shape);
    const way = {
      ...(jumps && { jumps: new Map([[shape.id, jumps]]) }),
      ...(trunks && { trunks: new Map([[shape.id, trunks]]) }),
    };
    return renderShape({ ...context, ...way }, shape);
  }

  /** Leaves out what is far away; members of members are drawn whole, since they are kept. */
  private nearMembers(item: Item, ids: readonly string[]): RenderContext['member'] {
    const { doc, page, member: drawMember } = this.context!;
    const { near } = this.view!;
    item.members ??= new Map(
      ids.flatMap(id => (page.shapes[id] ? [[id, reachOf(doc, page, page.shapes[id])] as const] : [])),
    );
    const { members } = item;
    return (member, draw) => {
      const reach = members.get(member.id);
      return reach && !rectsIntersect(reach, near) ? null : drawMember!(member, draw);
    };
  }

  private makeContext(): RenderContext {
    const { doc, page, fileName, editing, editedCell, withExtras } = this.view!;
    return {
      doc,
      page,
      theme: themeOf(doc, page),
      prefix: this.prefix,
      onScreen: true,
      layers: new Map(page.layers.map(layer => [layer.id, layer])),
      fc: fieldContext(doc, page, fileName),
      extras: withExtras ? extrasRenderer(doc, page) : undefined,
      pictureAddress: shownPicture,
      editingId: editing,
      editedCell,
      marks: withExtras ? shape => this.marksOf(shape) : undefined,
      member: this.members.drawer(doc, page, () => fieldReads(doc, page, fileName), editing),
    };
  }
}
