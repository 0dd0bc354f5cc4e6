import type { VNode } from 'preact';
import { masterOf } from '../core/style/master.ts';
import { fieldText } from '../core/text/field.ts';
import type { Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';
import { renderShape } from './render-shape.tsx';

interface Kept {
  reads: unknown[];
  node: VNode | null;
}

/**
 * The elements of one view's shapes, kept by record for as long as nothing that they show has changed. Preact passes over
 * an element that it has already drawn, so an edit costs what it changed.
 */
export class KeptDrawings {
  private context: { ctx?: RenderContext; reads: unknown[] } = { reads: [] };
  private shapes = new WeakMap<Shape, Kept>();

  /** What `renderShape` gives; the same element as before where it can be. */
  draw(ctx: RenderContext, shape: Shape): VNode | null {
    if (ctx !== this.context.ctx) {
      const reads = contextReads(ctx);
      if (!sameReads(reads, this.context.reads)) this.shapes = new WeakMap();
      this.context = { ctx, reads };
    }
    const reads = shapeReads(ctx, shape);
    const last = this.shapes.get(shape);
    if (last && sameReads(last.reads, reads)) return last.node;
    const node = renderShape(ctx, shape);
    this.shapes.set(shape, { reads, node });
    return node;
  }
}

/** What the drawing of every shape depends on. */
const contextReads = ({ doc, page, theme, prefix, hitW, hitOnScreen, printing }: RenderContext): unknown[] => [
  theme,
  doc.styles,
  doc.dataGraphics,
  doc.recordsets,
  page.layers,
  page.layout,
  page.scale,
  page.units,
  page.fill,
  prefix,
  hitW,
  hitOnScreen,
  printing,
];

/** What else the drawing of one shape depends on, its members included; nearly always the shape and its master alone. */
function shapeReads(ctx: RenderContext, shape: Shape, into: unknown[] = []): unknown[] {
  const { doc, page } = ctx;
  into.push(shape, shape.master && masterOf(doc, shape));
  if (shape.kind === 'line') into.push(ctx.jumps?.get(shape.id));
  if (shape.image) into.push(doc.assets[shape.image.asset]);
  if (shape.sol?.inWall) into.push(page.shapes[shape.sol.inWall.id]);
  if (shape.id === ctx.editingId) into.push('edited');
  if (shape.text?.paras.some(({ runs }) => runs.some(run => run.f))) into.push(fieldTexts(ctx, shape));
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    if (member) shapeReads(ctx, member, into);
  }
  return into;
}

/** Fields may show anything of the drawing, so what counts is what they show. */
function fieldTexts({ fc }: RenderContext, shape: Shape): string {
  const context = fc?.(shape);
  const runs = shape.text?.paras.flatMap(para => para.runs) ?? [];
  return context ? runs.map(({ f }) => (f ? fieldText(f, context) : '')).join('\n') : '';
}

const sameReads = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, i) => value === b[i]);
