/*
 * Draws the roads of a plan as one set of SVG strokes in page coordinates. Roads are sorted by
 * width, and their strokes go into layers that are stacked only at the end, so surfaces that meet
 * run into each other. Centre markings are worked out against the network of marked roads, which
 * must be complete before the first road is drawn. The pointer is answered by separate transparent
 * shapes.
 */
import type { VNode } from 'preact';
import { apply } from '../../core/geometry/matrix.ts';
import { segsToPath } from '../../core/geometry/path.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { Page, ResolvedTheme, Shape } from '../../core/types/index.ts';
import { round4 } from '../round.ts';
import { isRoad, lineSegs, type Road, roadCenterPath, roadOf } from './road.ts';
import { type RoadGeometry, roadGeometry, roadMarkPath } from './road-marking.ts';

/** Kinds whose markings make room for each other. */
const MARKED = new Set(['road', 'street', 'highway', 'roundabout']);

/** The parts of the drawing from bottom to top; roads that meet merge, since all edges lie under all surfaces. */
const PARTS = ['rivers', 'edges', 'surfaces', 'markings', 'islands', 'rails', 'bridges'] as const;
type Parts = Record<(typeof PARTS)[number], VNode[]>;

/** The roads among the shapes as one drawing in page coordinates; null when there is no visible road. */
export function renderRoads(
  page: Page,
  theme: ResolvedTheme,
  ids: readonly string[],
  visible: (shape: Shape) => boolean,
): VNode | null {
  const shapes = ids
    .map(id => page.shapes[id])
    .filter(isRoad)
    .filter(visible);
  if (shapes.length === 0) return null;
  const roads = shapes.map(shape => ({ shape, road: roadOf(shape)! }));
  // Rivers, rails and bridges stay out, so they neither cut the markings of others nor have their
  // own cut.
  const network = new Map<string, RoadGeometry>();
  for (const { shape, road } of roads) {
    const geometry = MARKED.has(road.kind) ? roadGeometry(page, shape) : null;
    if (geometry) network.set(shape.id, geometry);
  }
  // Within a layer wider roads come later and cover narrower ones. The 1000 puts roundabouts last:
  // one of 0.3 counts as 1000.3, after a road of 0.6.
  const order = ({ kind, t }: Road) => t + (kind === 'roundabout' ? 1000 : 0);
  roads.sort((a, b) => order(a.road) - order(b.road));

  const parts: Parts = { rivers: [], edges: [], surfaces: [], markings: [], islands: [], rails: [], bridges: [] };
  const others = [...network.values()];
  roads.forEach(({ shape, road }, i) => {
    const { d } = roadCenterPath(page, shape);
    if (!d) return;
    const own = network.get(shape.id);
    // Worked out only on demand, since rivers, rails and bridges never ask for it. A roundabout
    // keeps its whole ring as marking but still cuts the roads that reach it.
    const marking = () => (own && road.kind !== 'roundabout' ? roadMarkPath(own, others) : d);
    drawRoad(parts, page, theme, shape, road, d, marking, i);
  });
  return (
    <g class="roads" pointer-events="none">
      {PARTS.flatMap(part => parts[part])}
    </g>
  );
}

interface Pen {
  stroke: string;
  width: number;
  dashes?: [number, number];
  cap?: 'round';
  class?: string;
  'data-road'?: string;
}

function drawRoad(
  parts: Parts,
  page: Page,
  theme: ResolvedTheme,
  shape: Shape,
  { kind, t }: Road,
  d: string,
  marking: () => string,
  i: number,
): void {
  // Shows on both sides of the surface: a width of 0.3 gives 0.018, so the stroke under it is
  // 0.336 wide.
  const edge = Math.max(0.01, 0.06 * t);
  const fillColor = (byDefault: string) => resolveColor(shape.style?.fill?.color ?? byDefault, theme, '#a7aab0');
  const lineColor = (byDefault: string) => resolveColor(shape.style?.line?.color ?? byDefault, theme, '#5c5f66');
  const draw = (part: keyof Parts, key: string, path: string, { width, dashes, cap, ...pen }: Pen) =>
    parts[part].push(
      <path
        key={`${key}-${i}`}
        d={path}
        fill="none"
        {...pen}
        stroke-width={round4(width)}
        stroke-dasharray={dashes?.map(round4).join(' ')}
        stroke-linejoin="round"
        stroke-linecap={cap ?? 'butt'}
      />,
    );

  if (kind === 'river') {
    draw('rivers', 'rv-o', d, { stroke: lineColor('#4f8fc4'), width: t + 2 * edge, cap: 'round' });
    draw('rivers', 'rv-i', d, { stroke: fillColor('#8cc4ec'), width: t, cap: 'round' });
    return;
  }
  if (kind === 'rail') {
    const ties: Pen = { stroke: fillColor('#8a6a45'), width: t, dashes: [0.22 * t, 0.38 * t] };
    draw('rails', 'rl-t', d, ties);
    draw('rails', 'rl-s', d, { stroke: lineColor('#4a4d52'), width: 0.62 * t });
    // Hollows out the stroke before it and leaves two rails of 0.08 * t each. That also hides the
    // ties between them, so the next stroke draws these again with the same dashes, which keeps
    // them in line.
    draw('rails', 'rl-g', d, { stroke: resolveColor(page.fill || '#ffffff', theme, '#ffffff'), width: 0.46 * t });
    draw('rails', 'rl-x', d, { ...ties, width: 0.46 * t });
    return;
  }
  const surface = fillColor(kind === 'highway' ? '#8c8f94' : '#a7aab0');
  const white: Pen = { stroke: '#ffffff', width: Math.max(0.006, 0.05 * t), dashes: [0.5 * t, 0.4 * t] };
  if (kind === 'bridge') {
    // For a width of 0.3 the three strokes are 0.408, 0.336 and 0.3 wide, which leaves a dark rim
    // of 0.036 and a light one of 0.018 on each side.
    draw('bridges', 'br-o', d, { stroke: '#3b3e44', width: t + 6 * edge });
    draw('bridges', 'br-r', d, { stroke: '#d9dbe0', width: t + 2 * edge });
    draw('bridges', 'br-i', d, { stroke: surface, width: t });
    draw('bridges', 'br-c', d, white);
    return;
  }
  const edgeColor = lineColor('#5c5f66');
  draw('edges', 'e', d, { stroke: edgeColor, width: t + 2 * edge });
  draw('surfaces', 's', d, { stroke: surface, width: t });
  // Empty when the gaps leave nothing to draw; a street narrower than 0.15 gets no marking either.
  const mark = marking();
  const marked = { class: 'road-mark', 'data-road': shape.id };
  if (mark && kind === 'highway') {
    draw('markings', 'm', mark, { stroke: '#f2c230', width: Math.max(0.008, 0.1 * t), ...marked });
    // Covers the middle of the yellow stroke with the surface's colour, so that two thin lines
    // remain.
    draw('markings', 'm2', mark, { stroke: surface, width: Math.max(0.003, 0.035 * t) });
  } else if (mark && (kind !== 'street' || t >= 0.15)) draw('markings', 'm', mark, { ...white, ...marked });
  if (kind === 'roundabout') parts.islands.push(drawIsland(page, shape, t, edgeColor, edge, i));
}

function drawIsland(page: Page, shape: Shape, t: number, color: string, edge: number, i: number): VNode {
  const { w, h } = shape;
  const toPage = worldMatrix(page, shape);
  const scale = Math.hypot(toPage[0], toPage[1]);
  const center = apply(toPage, { x: w / 2, y: h / 2 });
  // The ring's centre line has the radius (w - t) / 2, so its inner edge is at w / 2 - t: a width
  // of 2 and a road of 0.3 give 0.7 before scaling. The lower limit keeps the radius positive when
  // the road fills the box.
  return (
    <ellipse
      key={`is${i}`}
      cx={round4(center.x)}
      cy={round4(center.y)}
      rx={round4(Math.max(0.01, (w / 2 - t) * scale))}
      ry={round4(Math.max(0.01, (h / 2 - t) * scale))}
      fill="#9ccc7a"
      stroke={color}
      stroke-width={round4(edge)}
    />
  );
}

/** What answers the pointer for a road, in the coordinates in which the shape is drawn. */
export function roadHitArea(shape: Shape): VNode {
  if (shape.kind === 'line') {
    return (
      <path
        key="hit"
        d={segsToPath(lineSegs(shape))}
        fill="none"
        stroke="transparent"
        stroke-width={roadOf(shape)?.t}
        pointer-events="stroke"
      />
    );
  }
  // The island answers too, as the whole ellipse takes the pointer. These are coordinates of the
  // shape's own box, while a line above uses those of its parent.
  const { w, h } = shape;
  return <ellipse key="hit" cx={w / 2} cy={h / 2} rx={w / 2} ry={h / 2} fill="transparent" pointer-events="fill" />;
}
