import type { VNode } from 'preact';
import { pathNum, pointsToPath } from '../../core/geometry/path.ts';
import { routePoints } from '../../core/model/frame.ts';
import { addReference } from '../../core/registries/references.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { masterOf, shapeGeometry, vertexPolylines } from '../../core/style/geometry.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { Doc, Page, Rect, ResolvedTheme, Shape, SolutionData } from '../../core/types/index.ts';
import { round4 } from '../round.ts';
import { drawnBack, hiddenEnds, joinRuns } from './wall-runs.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A line that is a wall; `t` is the thickness in inches. */
    wall?: { t?: number };
    /** A closed shape whose outline is walls. */
    wallRoom?: { t?: number };
    /** The wall in which an opening sits, at a length along the wall's outline. */
    inWall?: { id: string; at: number };
    /** The fraction of an opening's height at which the wall's centre line runs, 0.5 when absent. */
    wallY?: number;
  }
}

addReference({ at: 'sol.inWall.id', ends: 'sol.inWall', stays: true });

export type Wall = Shape & { sol: SolutionData };

export const isWall = (shape: Shape | undefined): shape is Wall =>
  Boolean(shape && !shape.hidden && (shape.kind === 'line' ? shape.sol?.wall : shape.sol?.wallRoom));

/** The thickness in inches. */
export const wallWidthOf = ({ sol }: Shape): number =>
  Math.max(0.005, Number(sol?.wall?.t || sol?.wallRoom?.t) || 0.125);

const wallLine = (doc: Doc, theme: ResolvedTheme, wall: Shape) => {
  const { color, weight } = effectiveStyle(doc, wall, theme).line;
  return {
    color: resolveColor(color ?? '@dk1', theme, '#404040'),
    width: Math.max(0.004, (weight ?? 0.75) / 72),
  };
};

const pageColor = ({ fill }: Page, theme: ResolvedTheme) => resolveColor(fill || '#ffffff', theme, '#ffffff');

function innerColor(doc: Doc, page: Page, theme: ResolvedTheme, wall: Shape): string {
  const fill =
    wall.kind === 'line'
      ? (wall.style?.fill ?? masterOf(doc, wall)?.style?.fill)
      : effectiveStyle(doc, wall, theme).fill;
  if (!fill || fill.type === 'none') return pageColor(page, theme);
  return resolveColor(fill.color ?? '#ffffff', theme, '#ffffff');
}

interface Pen {
  color: string;
  /** Inches. */
  width: number;
}

/** The strokes along its middle that make a wall: the outline, and what fills it. */
export function wallPens(doc: Doc, page: Page, theme: ResolvedTheme, wall: Shape): { outline: Pen; inside?: Pen } {
  const thickness = wallWidthOf(wall);
  const { color, width } = wallLine(doc, theme, wall);
  if (page.layout.wallStyle === 'single') return { outline: { color, width: Math.max(2 * width, 0.02) } };
  return {
    outline: { color, width: thickness + 2 * width },
    inside: { color: innerColor(doc, page, theme, wall), width: thickness },
  };
}

/**
 * The walls among the shapes as one drawing in page coordinates. Every outline lies under every fill, so walls that meet
 * show one band. Null when there is no visible wall.
 */
export function renderWalls(
  doc: Doc,
  page: Page,
  theme: ResolvedTheme,
  ids: readonly string[],
  visible: (shape: Shape) => boolean,
): VNode | null {
  const walls = ids
    .map(id => page.shapes[id])
    .filter(isWall)
    .filter(visible);
  if (walls.length === 0) return null;
  const hasReference = page.layout.wallStyle === 'reference';
  const runs = walls.flatMap(wall => {
    const look = {
      ...wallPens(doc, page, theme, wall),
      line: wallLine(doc, theme, wall),
      thickness: wallWidthOf(wall),
    };
    const key = JSON.stringify(look);
    return vertexPolylines(doc, page, wall).map(({ pts, closed }) => ({ pts, closed, look, key }));
  });
  const outer: VNode[] = [];
  const inner: VNode[] = [];
  const reference: VNode[] = [];
  const joined = joinRuns(runs);
  const hidden = hiddenEnds(joined);
  joined.forEach(({ pts, closed, look: { outline, inside, line, thickness } }, i) => {
    const path = (width: number) =>
      ({
        d: pointsToPath(closed ? pts : drawnBack(pts, hidden[i]!, width / 2), closed),
        fill: 'none',
        'stroke-width': round4(width),
        'stroke-linejoin': 'miter',
        'stroke-miterlimit': 8,
        'stroke-linecap': closed ? 'butt' : 'square',
      }) as const;
    outer.push(<path key={`o${i}`} {...path(outline.width)} stroke={outline.color} />);
    if (inside) inner.push(<path key={`i${i}`} {...path(inside.width)} stroke={inside.color} />);
    if (!hasReference) return;
    reference.push(
      <path
        key={`r${i}`}
        {...path(0.6 * line.width)}
        stroke={line.color}
        stroke-dasharray={`${round4(1.5 * thickness)} ${round4(0.6 * thickness)}`}
        stroke-linecap="butt"
      />,
    );
  });
  return (
    <g class="walls" pointer-events="none">
      {outer}
      {inner}
      {reference}
    </g>
  );
}

/** The gap that a door or window makes in its wall, in the box of the opening, and the line at its ends. */
export interface WallGap {
  area: Rect;
  color: string;
  line: Pen;
}

/** Nothing when the shape sits in no wall. */
export function wallGap(doc: Doc, page: Page, opening: Shape, theme: ResolvedTheme): WallGap | undefined {
  const wall = opening.sol?.inWall && page.shapes[opening.sol.inWall.id];
  if (!wall || !isWall(wall) || page.layout.wallStyle === 'single') return undefined;
  const line = wallLine(doc, theme, wall);
  const middle = (opening.sol?.wallY ?? 0.5) * opening.h;
  const half = wallWidthOf(wall) / 2 + line.width;
  return { area: { x: 0, y: middle - half, w: opening.w, h: 2 * half }, color: pageColor(page, theme), line };
}

/** The gap as it is drawn; null when the shape sits in no wall. */
export function wallCutOut(doc: Doc, page: Page, opening: Shape, theme: ResolvedTheme): VNode | null {
  const gap = wallGap(doc, page, opening, theme);
  if (!gap) return null;
  const { area, color, line } = gap;
  const top = pathNum(area.y + line.width / 2);
  const bottom = pathNum(area.y + area.h - line.width / 2);
  const right = pathNum(area.w);
  // Its stroke takes away what is left of the wall's outline in half-covered pixels; at the sides the lines hide it.
  const clear = { fill: color, stroke: color, 'stroke-width': round4(line.width) };
  return (
    <g key="cut" pointer-events="none">
      <rect x={0} y={round4(area.y - 0.002)} width={round4(area.w)} height={round4(area.h + 0.004)} {...clear} />
      <path
        d={`M0 ${top}V${bottom}M${right} ${top}V${bottom}`}
        fill="none"
        stroke={line.color}
        stroke-width={round4(line.width)}
      />
    </g>
  );
}

/** What answers the pointer for a wall: its band, never the inside of a room. */
export function wallHitArea(doc: Doc, wall: Shape): VNode[] {
  const band = { fill: 'none', stroke: 'transparent', 'stroke-width': wallWidthOf(wall), 'pointer-events': 'stroke' };
  if (wall.kind === 'line') {
    return [<path key="hit" d={pointsToPath(routePoints(wall), false)} {...band} stroke-linecap="square" />];
  }
  return shapeGeometry(doc, wall).paths.flatMap(({ segs }, i) => {
    const points = segs.flatMap(seg => (seg[0] === 3 ? [] : { x: seg.at(-2)!, y: seg.at(-1)! }));
    return points.length > 1 ? <path key={`hit${i}`} d={pointsToPath(points, true)} {...band} /> : [];
  });
}
