import type { VNode } from 'preact';
import { invertMatrix, svgMatrix } from '../core/geometry/matrix.ts';
import { altOf, altTextOf } from '../core/model/alt-text.ts';
import { worldMatrix } from '../core/model/frame.ts';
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

const WALLS = '__walls';
const ROADS = '__roads';

/**
 * The elements of top-level shapes, back to front; the merged roads and walls stand before the first road and the first
 * wall.
 */
export const renderShapes = (ctx: RenderContext, ids: readonly string[]): VNode[] =>
  withPlans(ctx, ids, id => {
    const shape = ctx.page.shapes[id];
    return shape ? renderShape(ctx, shape) : null;
  });

/** Shapes that stand side by side, with the roads and the walls among them, each kind joined. */
function withPlans(ctx: RenderContext, ids: readonly string[], draw: (id: string) => VNode | null): VNode[] {
  const { shapes } = ctx.page;
  const firstRoad = ids.find(id => isRoad(shapes[id]));
  const firstWall = ids.find(id => isWall(shapes[id]));
  return ids.flatMap(id => {
    const nodes = [id === firstRoad && roadsLayer(ctx, ids), id === firstWall && wallsLayer(ctx, ids), draw(id)];
    return nodes.filter(node => node !== null && node !== false);
  });
}

/** The walls of the given shapes as one drawing; null when none of them is a visible wall. */
export function wallsLayer(ctx: RenderContext, ids: readonly string[]): VNode | null {
  const layer = guarded('Drawing the walls', () =>
    renderWalls(ctx.doc, ctx.page, ctx.theme, ids, shape => layerState(ctx, shape).visible),
  );
  return layer ? keyed(layer, WALLS) : null;
}

/** The roads of the given shapes as one drawing; null when none of them is a visible road. */
export function roadsLayer(ctx: RenderContext, ids: readonly string[]): VNode | null {
  const layer = guarded('Drawing the roads', () =>
    renderRoads(ctx.page, ctx.theme, ids, shape => layerState(ctx, shape).visible),
  );
  return layer ? keyed(layer, ROADS) : null;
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
  const members = () => drawMembers(ctx, shape);
  let node = drawShape(ctx, shape, members);
  if (!node) return null;
  const { transparency } = layerState(ctx, shape);
  if (transparency) node = <g opacity={round5(1 - Math.min(1, Math.max(0, transparency)))}>{node}</g>;
  if (ctx.meta) node = withMeta(ctx, shape, node);
  if (ctx.altText) node = withAltText(ctx, shape, node);
  if (ctx.links) node = withLink(ctx, shape, node);
  return keyed(node, shape.id);
}

function drawMembers(ctx: RenderContext, group: Shape): VNode[] {
  const { page, member: kept } = ctx;
  let intoGroup: string | undefined;
  return withPlans(ctx, group.children ?? [], id => {
    const member = page.shapes[id];
    if (!member) return null;
    const draw = () => renderShape(ctx, member);
    return kept ? kept(member, draw) : draw();
  }).map(node => {
    if (node.key !== ROADS && node.key !== WALLS) return node;
    // They are drawn in page coordinates.
    intoGroup ??= svgMatrix(invertMatrix(worldMatrix(page, group)));
    return (
      <g key={node.key} transform={intoGroup}>
        {node}
      </g>
    );
  });
}

/** Name, layers, screen tip and shape data for the readers of an exported drawing. */
function withMeta({ layers, meta }: RenderContext, shape: Shape, node: VNode): VNode {
  const { name, tip } = shape;
  const title = tip && <title>{tip}</title>;
  if (meta === 'tips') {
    return title ? (
      <g>
        {title}
        {node}
      </g>
    ) : (
      node
    );
  }
  const fields = shape.data?.filter(field => !field.hidden && field.value) ?? [];
  const layerNames = shape.layers?.flatMap(id => layers?.get(id)?.name ?? []).join(';');
  if (!name && !layerNames && !tip && fields.length === 0) return node;
  return (
    <g data-name={name || undefined} data-layer={layerNames || undefined}>
      {title}
      {fields.length > 0 && (
        <desc>{fields.map(({ key, label, value }) => `${label || key}: ${value}`).join('\n')}</desc>
      )}
      {node}
    </g>
  );
}

/** What a shape shows, for those who can't see it. */
function withAltText({ printing }: RenderContext, shape: Shape, node: VNode): VNode {
  const alt = altOf(shape);
  const said = altTextOf({ alt });
  if (!said) return node;
  const { x, y } = shape.begin ?? shape;
  return (
    <g role="img" aria-label={said}>
      {alt?.title && <title>{alt.title}</title>}
      {alt?.desc && <desc>{alt.desc}</desc>}
      {node}
      {printing && (
        <text x={round5(x)} y={round5(y)} font-size={0.01}>
          {TRACE}
        </text>
      )}
    </g>
  );
}

/**
 * Browsers say in a PDF only what those elements show in which there is a letter. It stands on the shape: a link covers all
 * that is drawn in it.
 */
const TRACE = '\u00a0';

function withLink({ pageHref, printing }: RenderContext, shape: Shape, node: VNode): VNode {
  const link = linkTarget(shape, pageHref);
  // What is printed is made within the program, where an address without a beginning would lead.
  if (!link || (printing && link.external && !URL.canParse(link.href))) return node;
  const target: Record<string, string> = { href: link.href, 'xlink:href': link.href };
  if (link.external) target.target = '_blank';
  // A picture of lines is followed between its lines, too.
  if (shape.kind !== 'line') target['pointer-events'] = 'bounding-box';
  if (!printing) return <a {...target}>{node}</a>;
  return (
    <g transform={`scale(${1 / LINK_STEPS})`}>
      <a {...target}>
        <g transform={`scale(${LINK_STEPS})`}>{node}</g>
      </a>
    </g>
  );
}

/** Steps to an inch: browsers round where a link lies in a PDF to whole units of its own surroundings. */
const LINK_STEPS = 100;
