import { masterOf } from '../core/style/master.ts';
import { fieldText } from '../core/text/field.ts';
import type { Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';

/**
 * What the drawing of every shape depends on. Elements that were drawn in one context serve in another whose list holds
 * the same, as long as the shape's own reads are the same too.
 */
export const contextReads = ({ doc, page, theme, prefix, hitW, printing }: RenderContext): unknown[] => [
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
  printing,
];

/** What else the drawing of one shape depends on, its members included; nearly always the shape and its master alone. */
export function shapeReads(ctx: RenderContext, shape: Shape, into: unknown[] = []): unknown[] {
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

export const sameReads = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, i) => value === b[i]);
