import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { distanceToPolyline, isCovered } from '../../core/geometry/polyline.ts';
import { isSameRect, pointInRect, pointsBounds, rectInside, unionRect } from '../../core/geometry/rect.ts';
import { intoBox, parentMatrix } from '../../core/model/frame.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, FullStyle, Page, Point, Rect, ResolvedGeom, ResolvedPath, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isOnText } from '../../render/outside-texts.ts';
import { lineSegs } from '../../render/plan/road.ts';
import { isWall } from '../../render/plan/walls.tsx';

/** Canvas pixels on both sides of a line, and of an outline without a filling, that answer the pointer. */
export const LINE_REACH = 5.6;
const OUTLINE_REACH = 4;
/** Those within which a line is hit itself. */
const ON_LINE = 2.5;

/** What a point meets of a shape: something that is drawn, a part of it that one looks through, or of a line the air beside it. */
export type Touch = 'drawn' | 'open' | 'near';

export function touchOf(doc: Doc, page: Page, shape: Shape, p: Point): Touch | undefined {
  // Between its ends lies what it measures, and in a room what furnishes it.
  if (isDimension(shape) || (isWall(shape) && shape.kind !== 'line')) return undefined;
  if (shape.kind === 'line') {
    const pixels = distanceToLine(page, shape, p) * ppi();
    if (pixels < ON_LINE || isOnText(doc, page, shape, p)) return 'drawn';
    return pixels < LINE_REACH ? 'near' : undefined;
  }
  const at = intoBox(page, shape, p);
  const isInBox = pointInRect({ x: 0, y: 0, w: shape.w, h: shape.h }, at);
  const touch = figureAt(doc, shape, at, isInBox);
  return touch !== 'drawn' && isOnText(doc, page, shape, p) ? 'drawn' : touch;
}

function distanceToLine(page: Page, line: Shape, p: Point): number {
  const way = flattenPath(transformSegs(lineSegs(line), parentMatrix(page, line)));
  return Math.min(...way.map(({ pts }) => distanceToPolyline(p, pts)));
}

/** The same for a point in the coordinates of the shape's box, without its text. */
function figureAt(doc: Doc, shape: Shape, at: Point, isInBox: boolean): Touch | undefined {
  const geometry = shapeGeometry(doc, shape);
  const style = effectiveStyle(doc, shape, store.theme);
  const isIcon = geomOf(doc, shape).t === 'icon';
  if (isInBox && (shape.image || (isIcon && isFilled(style)))) return 'drawn';
  const reach = OUTLINE_REACH / ppi();
  let isInside = isInBox && (isIcon || isSymbol(shape, geometry));
  for (const { path, lines, box } of outlinesOf(geometry)) {
    if (!pointInRect(box, at, reach)) continue;
    const covers = path.fill && isCovered(lines, at);
    const isSolid = path.fill && shows(path, style);
    if (covers && isSolid) return 'drawn';
    const isDrawn = path.stroke && Boolean(style.line.pattern || path.strokeColor);
    const isNear = isDrawn && (isInBox || !isSolid) && lines.some(pts => distanceToPolyline(at, pts) < reach);
    if (isNear) return 'drawn';
    isInside ||= covers;
  }
  return isInside ? 'open' : undefined;
}

const isFilled = ({ fill }: FullStyle): boolean => fill.type !== 'none' && (fill.transparency ?? 0) < 1;

const UNSEEN = new Set<ResolvedPath['tone']>(['line', 'none']);

const shows = ({ tone, color }: ResolvedPath, style: FullStyle): boolean =>
  !UNSEEN.has(tone) && (tone === 'white' || tone === 'text' || color !== undefined || isFilled(style));

interface Outline {
  path: ResolvedPath;
  lines: Point[][];
  box: Rect;
}

const kept = new WeakMap<ResolvedGeom, Outline[]>();

function outlinesOf(geometry: ResolvedGeom): Outline[] {
  let outlines = kept.get(geometry);
  if (!outlines) {
    outlines = geometry.paths.map(path => {
      const lines = flattenPath(path.segs).map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts));
      return { path, lines, box: pointsBounds(lines.flat()) };
    });
    kept.set(geometry, outlines);
  }
  return outlines;
}

const boxOf = (outlines: readonly Outline[]): Rect | null =>
  outlines.reduce<Rect | null>((all, { box }) => unionRect(all, box), null);

/**
 * Whether a shape is a symbol that is made up of lines or members, or lines lead out of its filled parts: it can hardly be
 * hit but by its box. What frames others is none.
 */
function isSymbol(shape: Shape, geometry: ResolvedGeom): boolean {
  const { kind, master, cont, w, h } = shape;
  if (!master || cont || isScenery(shape)) return false;
  const outlines = outlinesOf(geometry);
  const lines = outlines.filter(({ path }) => path.stroke && !path.fill);
  const filled = boxOf(outlines.filter(({ path }) => path.fill));
  if (lines.length === 0) return kind === 'group' && !filled;
  const isFrame = ({ path, box }: Outline) =>
    path.segs.at(-1)?.[0] === 3 && isSameRect(box, { x: 0, y: 0, w, h }, 0.01);
  return !lines.some(isFrame) && !(filled && rectInside(boxOf(lines)!, filled, 0.01));
}
