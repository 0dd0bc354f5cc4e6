/*
 * Draws flat figures as raised blocks: a front face in the upper left of the box and dark sides
 * reaching towards the lower right. An outline in unit coordinates is scaled to the front,
 * `visibleSides` picks the edges that show a side, and the front is painted last, over them.
 * Connection points are then moved onto the finished paths by `onOutline`, so the paths must exist
 * first. Circles take a way of their own, which keeps their curves smooth.
 */
import { flattenPath } from '../core/geometry/path.ts';
import { segmentIntersection } from '../core/geometry/polyline.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { ConnPoint, Point, ResolvedGeom, ResolvedPath, Segments } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { line, ellipse, P, sides } = PATH_KIT;

/**
 * Fractions of the front face, not of the whole box. Corners must follow one another around the
 * figure, in either direction.
 */
type Outline = [x: number, y: number][];

/** Points as in an SVG polygon. */
const polygon = (points: string): Outline =>
  points.split(' ').map(point => point.split(',').map(Number) as [number, number]);

/**
 * Angles are in degrees, with 0 to the right and growing clockwise on the page.
 */
const round = (count: number, at: (k: number) => { angle: number; rx: number; ry: number }): Outline =>
  Array.from({ length: count }, (_, k) => {
    const { angle, rx, ry } = at(k);
    const radians = (angle * Math.PI) / 180;
    return [0.5 + rx * Math.cos(radians), 0.5 + ry * Math.sin(radians)];
  });

/** Outlines of the raised blocks in the unit box, closed. */
const RAISED_OUTLINES: Record<string, Outline> = {
  box: polygon('0,0 1,0 1,1 0,1'),
  arrowR: polygon('0,.3 .62,.3 .62,0 1,.5 .62,1 .62,.7 0,.7'),
  arrowL: polygon('1,.3 .38,.3 .38,0 0,.5 .38,1 .38,.7 1,.7'),
  arrowU: polygon('.3,1 .3,.38 0,.38 .5,0 1,.38 .7,.38 .7,1'),
  arrowD: polygon('.3,0 .3,.62 0,.62 .5,1 1,.62 .7,.62 .7,0'),
  arrowLR: polygon('0,.5 .25,0 .25,.3 .75,.3 .75,0 1,.5 .75,1 .75,.7 .25,.7 .25,1'),
  arrowUD: polygon('.5,0 1,.25 .7,.25 .7,.75 1,.75 .5,1 0,.75 .3,.75 .3,.25 0,.25'),
  elbow: polygon('0,0 .38,0 .38,.62 1,.62 1,1 0,1'),
  elbow2: polygon('0,0 1,0 1,1 .62,1 .62,.38 0,.38'),
  tee: polygon('0,0 1,0 1,.36 .68,.36 .68,1 .32,1 .32,.36 0,.36'),
  cross: polygon('.32,0 .68,0 .68,.32 1,.32 1,.68 .68,.68 .68,1 .32,1 .32,.68 0,.68 0,.32 .32,.32'),
  diamond: polygon('.5,0 1,.5 .5,1 0,.5'),
  triangle: polygon('.5,0 1,1 0,1'),
  hexagon: polygon('.25,0 .75,0 1,.5 .75,1 .25,1 0,.5'),
  octagon: polygon('.3,0 .7,0 1,.3 1,.7 .7,1 .3,1 0,.7 0,.3'),
  chevron: polygon('0,0 .75,0 1,.5 .75,1 0,1 .25,.5'),
  pentArrow: polygon('0,0 .75,0 1,.5 .75,1 0,1'),
  parallelogram: polygon('.25,0 1,0 .75,1 0,1'),
  star: round(10, k => {
    // Ten corners 36 degrees apart, starting at the top: even ones are tips at 0.5, odd ones the
    // notches at 0.2.
    const r = k % 2 ? 0.2 : 0.5;
    return { angle: -90 + 36 * k, rx: r, ry: 1.05 * r };
  }),
  circle: round(40, k => ({ angle: 9 * k, rx: 0.5, ry: 0.5 })),
};

const closed = (...points: Point[]): Segments => [...line(...points), [3]];

/**
 * No stroke, so that a patch can join its neighbours without a visible seam.
 */
const shade = (segs: Segments) => P(segs, 'dark', true, false);

GENERATORS.raised = (_shape, w, h, { kind }): ResolvedGeom => {
  // The depth of the block. The front gives up this much of the width and the height, so that the
  // shifted copy still ends at the edge of the box.
  const d = 0.14 * Math.min(w, h);
  const text = textRect(0, 0, w - d, h - d);
  const behind = ({ x, y }: Point): Point => ({ x: x + d, y: y + d });
  if (kind === 'circle') return drawing(raisedCircle((w - d) / 2, (h - d) / 2, d, behind), text);

  // Asking for own keys keeps inherited names such as "constructor" from being taken for an
  // outline; they become a box.
  const outline = RAISED_OUTLINES[Object.hasOwn(RAISED_OUTLINES, kind) ? kind : 'box']!;
  const front = outline.map(([x, y]): Point => ({ x: x * (w - d), y: y * (h - d) }));
  const paths = [
    ...visibleSides(front).map(([p, q]) => P(closed(p, q, behind(q), behind(p)), 'dark')),
    P(closed(...front)),
  ];
  const [top, right, bottom, left] = sides;
  // The middle of the front instead of the box. For 2 by 1, `d` is 0.14 and x is 0.5 - 0.14 / 4 =
  // 0.465, which is half of the front's 1.86. `|| 1` avoids dividing by a width of 0.
  const cxn: ConnPoint[] = [
    { ...top, x: 0.5 - d / (2 * w || 1) },
    right,
    bottom,
    { ...left, y: 0.5 - d / (2 * h || 1) },
  ];
  return drawing(
    paths,
    text,
    cxn.map(point => onOutline(point, paths, w, h)),
  );
};

/** A place on a side of the box, moved to where one meets the figure straight before it. */
function onOutline(point: ConnPoint, paths: readonly ResolvedPath[], w: number, h: number): ConnPoint {
  const { x, y, dir } = point;
  // The search line starts one box size outside the point and ends one inside. For a point on the
  // top edge facing up, it runs from -h to h and so crosses the whole figure. The point must have
  // a `dir`.
  const from = { x: (x + dir!.x) * w, y: (y + dir!.y) * h };
  const to = { x: (x - dir!.x) * w, y: (y - dir!.y) * h };
  // At `i = 0`, `at(-1)` is the last point, which adds the closing edge. Edges that aren't met
  // give an empty list and vanish in `flatMap`.
  const hits = paths
    .flatMap(({ segs }) => flattenPath(segs))
    .flatMap(({ pts }) => pts.flatMap((p, i) => segmentIntersection(from, to, pts.at(i - 1)!, p) ?? []));
  // The smallest `t` is the crossing nearest to the outside. Without any crossing the point stays
  // where it was.
  const [first] = hits.sort((a, b) => a.t - b.t);
  return first ? { ...point, x: first.p.x / w, y: first.p.y / h } : point;
}

/** The edges whose sides one sees from the front, above and left, the farthest first. */
function visibleSides(outline: readonly Point[]): [Point, Point][] {
  const edges = outline.map((p, i): [Point, Point] => [p, outline[(i + 1) % outline.length]!]);
  // The sign of the area tells which way the outline runs: 1 when clockwise on the page.
  // Multiplying by it makes the test below work for both directions.
  const turn = Math.sign(edges.reduce((area, [p, q]) => area + p.x * q.y - q.x * p.y, 0));
  const along = ([p, q]: [Point, Point]) => p.x + q.x + p.y + q.y;
  // Keeps edges whose outward side faces the lower right. A clockwise box keeps its right edge (0,
  // 1) and its bottom edge (-1, 0), but not the top (1, 0). Edges parallel to the shift would give
  // a side without area, and the small limit drops them despite rounding. Sorting by `along`
  // paints from the upper left to the lower right, so later sides cover earlier ones.
  return edges.filter(([p, q]) => turn * (q.y - p.y - (q.x - p.x)) > 1e-9).sort((a, b) => along(a) - along(b));
}

function raisedCircle(a: number, b: number, d: number, behind: (point: Point) => Point) {
  // The lower left and upper right of the front, where a circle's tangent runs along the shift.
  // With `a` and `b` of 1 they are about (0.29, 1.71) and (1.71, 0.29).
  const p1 = { x: a - Math.SQRT1_2 * a, y: b + Math.SQRT1_2 * b };
  const p2 = { x: a + Math.SQRT1_2 * a, y: b - Math.SQRT1_2 * b };
  // The order matters: the band hides the near part of the back ellipse's outline, and the front
  // then covers the band's inner edge. The band has no stroke, which would draw a line across the
  // back, so its two outer edges are added by themselves.
  return [
    P(ellipse(a + d, b + d, a, b), 'dark'),
    shade(closed(p1, behind(p1), behind(p2), p2)),
    P(line(p1, behind(p1)), 'line', false),
    P(line(p2, behind(p2)), 'line', false),
    P(ellipse(a, b, a, b)),
  ];
}
