import type { PathSpec, Point, Segment, Segments } from '../types/index.ts';
import { flattenPath } from './path.ts';
import { pointInPolygon, signedArea } from './polyline.ts';
import { lerpPoint, pointsBounds, rectsIntersect } from './rect.ts';

/** Figures of which a path may consist for its holes to be looked for. */
const MOST = 500;

/**
 * An outline whose holes lie where every second figure around them would put them, as one whose holes run against the
 * figure around them. That is how shapes are filled.
 */
export function holesTurned(segs: Segments): Segments {
  const figures = figuresOf(segs);
  if (figures.length < 2 || figures.length > MOST) return segs;
  const polygons = figures.map(figure => flattenPath(figure)[0]?.pts ?? []);
  const areas = polygons.map(signedArea);
  const depths = polygons.map(([first], i) => {
    // Of two that cross, each may begin in the other: the larger one is around.
    const isLarger = (other: number) => Math.abs(areas[other]!) > Math.abs(areas[i]!);
    const isAround = (polygon: readonly Point[], other: number) =>
      isLarger(other) && first !== undefined && pointInPolygon(polygon, first);
    return polygons.filter(isAround).length;
  });
  // Two that cross leave a hole where they do.
  if (figures.length === 2 && !depths.some(Boolean)) depths[1] = 1;
  return figures.flatMap((figure, i) => {
    const isHole = depths[i]! % 2 === 1;
    return areas[i]! < 0 === isHole ? figure : reversed(figure);
  });
}

/**
 * The paths of a shape whose filled ones are filled together, as Visio does it: where they lie over each other, every
 * second one is a hole. They come first, so that no fill hides a line.
 */
export function filledTogether<P extends PathSpec>(all: readonly P[]): P[] {
  const filled = all.filter(({ fill }) => fill);
  const paths = [...filled, ...all.filter(({ fill }) => !fill)];
  const outlines = filled.length > 1 && filled.length <= MOST ? filled.map(({ segs }) => polygonsOf(segs)) : [];
  const overlapping = new Set(
    filled.filter((_, i) =>
      outlines.some((other, j) => j !== i && (overlaps(outlines[i]!, other) || overlaps(other, outlines[i]!))),
    ),
  );
  const turned = (path: P): P => (path.fill ? { ...path, segs: holesTurned(path.segs) } : path);
  if (overlapping.size === 0) return paths.map(turned);
  const [first] = overlapping;
  const isStroked = [...overlapping].every(({ stroke }) => stroke === first!.stroke);
  return paths.flatMap(path => {
    if (!overlapping.has(path)) return turned(path);
    const lines = isStroked || !path.stroke ? [] : [{ ...path, fill: false }];
    if (path !== first) return lines;
    const segs = holesTurned([...overlapping].flatMap(one => one.segs));
    return [{ ...path, segs, stroke: isStroked && path.stroke }, ...lines];
  });
}

/** The areas in an outline; lines have none. */
const polygonsOf = (segs: Segments): Point[][] =>
  flattenPath(segs).flatMap(({ pts }) => (Math.abs(signedArea(pts)) > 1e-9 ? [pts] : []));

/** Whether a corner of the one lies in the other; areas that only touch don't overlap. */
function overlaps(outline: readonly Point[][], other: readonly Point[][]): boolean {
  return outline.some(pts => {
    const box = pointsBounds(pts);
    const middle = { x: box.x + box.w / 2, y: box.y + box.h / 2 };
    return other.some(
      polygon =>
        rectsIntersect(box, pointsBounds(polygon)) &&
        pts.some(p => pointInPolygon(polygon, lerpPoint(p, middle, 0.01))),
    );
  });
}

function figuresOf(segs: Segments): Segments[] {
  const figures: Segments[] = [];
  let start: Segment = [0, 0, 0];
  let isClosed = true;
  for (const seg of segs) {
    if (seg[0] === 0) {
      start = seg;
      figures.push([seg]);
    } else {
      // What follows a closed figure without a move begins where that one did.
      if (isClosed && seg[0] !== 3) figures.push([start]);
      figures.at(-1)?.push(seg);
    }
    isClosed = seg[0] === 3;
  }
  return figures.filter(figure => figure.length > 1);
}

/** The same figure, drawn the other way round. */
function reversed(figure: Segments): Segments {
  const drawn = figure.filter(seg => seg[0] !== 3) as Exclude<Segment, readonly [3]>[];
  const ends = drawn.map((seg): Point => (seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] }));
  const back: Segments = [[0, ends.at(-1)!.x, ends.at(-1)!.y]];
  for (let i = drawn.length - 1; i > 0; i--) {
    const seg = drawn[i]!;
    const { x, y } = ends[i - 1]!;
    back.push(seg[0] === 2 ? [2, seg[3], seg[4], seg[1], seg[2], x, y] : [1, x, y]);
  }
  if (drawn.length < figure.length) back.push([3]);
  return back;
}
