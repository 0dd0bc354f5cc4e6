import type { VNode } from 'preact';
import type { Shape } from '../core/types/index.ts';
import { guarded } from '../lib/guarded.ts';
import { brokenShape } from './broken-shape.tsx';
import { layerState, type RenderContext } from './context.ts';
import { isRoad } from './plan/road.ts';
import { renderRoads } from './plan/roads.tsx';
import { isWall, renderWalls } from './plan/walls.tsx';
import { round5 } from './round.ts';
import { drawShape } from './shape.tsx';
import { linkTarget } from './shape-link.ts';

/**
 * The elements of top-level shapes, back to front; the merged roads and walls stand before the first road and the first
 * wall.
 */
export function renderShapes(ctx: RenderContext, ids: readonly string[]): VNode[] {
  const { shapes } = ctx.page;
  const firstRoad = ids.find(id => isRoad(shapes[id]));
  const firstWall = ids.find(id => isWall(shapes[id]));
  const nodes: VNode[] = [];
  for (const id of ids) {
    const merged = [id === firstRoad && roadsLayer(ctx, ids), id === firstWall && wallsLayer(ctx, ids)];
    for (const node of merged) if (node) nodes.push(node);
    const shape = shapes[id];
    const drawn = shape && renderShape(ctx, shape);
    if (drawn) nodes.push(drawn);
  }
  return nodes;
}

/** The walls of the given shapes as one drawing; null when none of them is a visible wall. */
export function wallsLayer(ctx: RenderContext, ids: readonly string[]): VNode | null {
  const layer = guarded('Drawing the walls', () =>
    renderWalls(ctx.doc, ctx.page, ctx.theme, ids, shape => layerState(ctx, shape).visible),
  );
  return layer ? keyed(layer, '__walls') : null;
}

/** The roads of the given shapes as one drawing; null when none of them is a visible road. */
export function roadsLayer(ctx: RenderContext, ids: readonly string[]): VNode | null {
  const layer = guarded('Drawing the roads', () =>
    renderRoads(ctx.page, ctx.theme, ids, shape => layerState(ctx, shape).visible),
  );
  return layer ? keyed(layer, '__roads') : null;
}

/** Gives an element that was just made the key by which lists tell it from others. */
function keyed(node: VNode, key: string): VNode {
  node.key = key;
  return node;
}

/**
 * One shape with its members, wrapped as the context asks; null when there is nothing to see, and a marked box when it
 * can't be drawn. Keyed by the shape's id.
 */
export function renderShape(ctx: RenderContext, shape: Shape): VNode | null {
  try {
    return wrapped(ctx, shape);
  } catch (error) {
    return keyed(brokenShape(shape, error), shape.id);
  }
}

function wrapped(ctx: RenderContext, shape: Shape): VNode | null {
  const members = () => (shape.children ?? []).flatMap(id => drawMember(ctx, id));
  let node = drawShape(ctx, shape, members);
  if (!node) return null;
  const { transparency } = layerState(ctx, shape);
  if (transparency) node = <g opacity={round5(1 - Math.min(1, Math.max(0, transparency)))}>{node}</g>;
  if (ctx.meta) node = withMeta(ctx, shape, node);
  if (ctx.links) node = withLink(ctx, shape, node);
  return keyed(node, shape.id);
}

function drawMember(ctx: RenderContext, id: string): VNode | [] {
  const member = ctx.page.shapes[id];
  if (!member) return [];
  const draw = () => renderShape(ctx, member);
  return (ctx.member ? ctx.member(member, draw) : draw()) ?? [];
}

/** Name, layers, screen tip and shape data for the readers of an exported drawing. */
function withMeta({ layers }: RenderContext, shape: Shape, node: VNode): VNode {
  const fields = shape.data?.filter(field => !field.hidden && field.value) ?? [];
  const layerNames = shape.layers?.flatMap(id => layers?.get(id)?.name ?? []).join(';');
  const { name, tip } = shape;
  if (!name && !layerNames && !tip && fields.length === 0) return node;
  return (
    <g data-name={name || undefined} data-layer={layerNames || undefined}>
      {tip && <title>{tip}</title>}
      {fields.length > 0 && (
        <desc>{fields.map(({ key, label, value }) => `${label || key}: ${value}`).join('\n')}</desc>
      )}
      {node}
    </g>
  );
}

function withLink({ pageHref }: RenderContext, shape: Shape, node: VNode): VNode {
  const link = linkTarget(shape, pageHref);
  if (!link) return node;
  const target: Record<string, string> = { href: link.href, 'xlink:href': link.href };
  if (link.external) target.target = '_blank';
  return <a {...target}>{node}</a>;
}
