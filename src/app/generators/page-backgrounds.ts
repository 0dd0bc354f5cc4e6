/*
 * Draws backgrounds that cover a whole page and registers them as the generator `pageBg`. The
 * generator takes a design by its name and a colour from the shape's fill, and the design returns
 * paths that are painted in order: first the sheet, then what lies on it. Designs keep their
 * figures within the page, either by limiting the sizes of rectangles and lines or by cutting
 * areas with `onPage`. The result has no connection points.
 */
import { flattenPath } from '../core/geometry/path.ts';
import { polylineToSegs } from '../core/geometry/polyline.ts';
import { lerpPoint } from '../core/geometry/rect.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import { shadeRef, tintRef } from '../core/theme/color.ts';
import type { ColorRef, Point, ResolvedPath, Segments } from '../core/types/index.ts';
import { fillPath, strokePath } from './colored-paths.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, line, ellipse } = PATH_KIT;

const WHITE = '#ffffff';

/** Draws a page of w by h inches in tints of a colour. */
type Design = (w: number, h: number, color: ColorRef) => ResolvedPath[];

/** 0, 1, 2 … below a number, however little it is off. */
const upTo = (end: number): number[] => Array.from({ length: Math.max(0, Math.ceil(end - 1e-9)) }, (_, i) => i);

/**
 * The corners are joined in the given order and the outline is closed, so the first corner isn't
 * repeated.
 */
const polygon = (...corners: [x: number, y: number][]): Segments =>
  polylineToSegs(
    corners.map(([x, y]) => ({ x, y })),
    true,
  );

/** The part of a convex area that lies on the page, or no path at all. */
function onPage(area: Segments, w: number, h: number, color: ColorRef): ResolvedPath[] {
  // Only the first outline is looked at, so an area must consist of a single one.
  const outline = flattenPath(area, 0.001)[0]!.pts;
  // How far inside of each edge a point lies.
  const depths: ((p: Point) => number)[] = [p => p.x, p => w - p.x, p => p.y, p => h - p.y];
  // Cuts the outline at one edge after the other, each time going on with what the last cut left.
  // This gives a single correct outline only for convex areas; a hollow one could fall into
  // several parts.
  const left = depths.reduce<Point[]>(
    (points, depth) =>
      points.flatMap((p, i) => {
        // For the first point `at(-1)` is the last one, which closes the round.
        const last = points.at(i - 1)!;
        const [from, to] = [depth(last), depth(p)];
        // A side crosses the edge when just one of its ends is outside. With depths of -1 and 3
        // the crossing lies at -1 / (-1 - 3) = 0.25 of the way. The divisor can't be zero, as the
        // two signs differ.
        const crossing = from < 0 !== to < 0 ? [lerpPoint(last, p, from / (from - to))] : [];
        return to < 0 ? crossing : [...crossing, p];
      }),
    outline,
  );
  // Points that no edge cut off are still the same objects, so comparing by identity shows that
  // nothing changed. The area then keeps its true curves instead of the flattened outline.
  if (left.length === outline.length && left.every((p, i) => p === outline[i])) return [fillPath(area, color)];
  // Fewer than three points enclose nothing: the area lies outside or only touches an edge.
  return left.length > 2 ? [fillPath(polylineToSegs(left, true), color)] : [];
}

/** Lines every quarter of an inch up to the edges, those on whole inches apart and over the others. */
function squares(w: number, h: number, fine: [ColorRef, number], whole: [ColorRef, number]): ResolvedPath[] {
  // The count includes the line at 0 and one on the far edge if that falls on a quarter: 8.5
  // inches give 35 lines, the last at 8.5. The tiny addition saves that line when the product
  // comes out just below a whole number.
  const quarters = (length: number) => upTo(Math.floor(4 * length + 1e-9) + 1);
  const lines = (isWanted: (i: number) => boolean): Segments => [
    ...quarters(w)
      .filter(isWanted)
      .flatMap(i => line({ x: i / 4, y: 0 }, { x: i / 4, y: h })),
    ...quarters(h)
      .filter(isWanted)
      .flatMap(i => line({ x: 0, y: i / 4 }, { x: w, y: i / 4 })),
  ];
  return [
    strokePath(
      lines(i => i % 4 !== 0),
      ...fine,
    ),
    strokePath(
      lines(i => i % 4 === 0),
      ...whole,
    ),
  ];
}

/** A disc of two curves: round enough for its size, and a large page has tens of thousands. */
const dot = (x: number, y: number, r: number): Segments => [
  [0, x - r, y],
  [2, x - r, y - (4 / 3) * r, x + r, y - (4 / 3) * r, x + r, y],
  [2, x + r, y + (4 / 3) * r, x - r, y + (4 / 3) * r, x - r, y],
  [3],
];

const page = (w: number, h: number, color: ColorRef = WHITE): ResolvedPath => fillPath(rect(0, 0, w, h), color);

/**
 * The first path of a design covers the page, since later ones leave parts of it open. Sizes are
 * in inches, mostly with a share of the page as the limit for small pages.
 */
const DESIGNS: Record<string, Design> = {
  solid: (w, h, color) => [page(w, h, tintRef(color, 80))],

  gradient: (w, h, color) =>
    upTo(24).map(i => {
      // The tint runs from 100 in the first strip to 70 in the last, and at 100 plain white stands
      // in for it.
      const [y, tint] = [(i * h) / 24, Math.round(100 - (30 * i) / 23)];
      // Strips overlap by 0.01 so that no seam shows between them; the last is cut at the bottom
      // edge.
      return fillPath(rect(0, y, w, Math.min(h / 24 + 0.01, h - y)), tint < 100 ? tintRef(color, tint) : WHITE);
    }),

  vertical: (w, h, color) => {
    const band = Math.min(1, 0.12 * w);
    return [page(w, h), fillPath(rect(0, 0, band, h), color), fillPath(rect(band, 0, 0.06, h), tintRef(color, 50))];
  },

  flow: (w, h, color) => {
    const wave = (from: number, c1: Point, c2: Point, to: number): Segments => [
      [0, 0, from * h],
      [2, c1.x * w, c1.y * h, c2.x * w, c2.y * h, w, to * h],
      [1, w, h],
      [1, 0, h],
      [3],
    ];
    return [
      page(w, h),
      fillPath(wave(0.78, { x: 0.3, y: 0.62 }, { x: 0.6, y: 0.95 }, 0.7), tintRef(color, 70)),
      fillPath(wave(0.86, { x: 0.35, y: 0.74 }, { x: 0.65, y: 1 }, 0.8), tintRef(color, 30)),
    ];
  },

  technic: (w, h, color) => {
    const [top, bottom] = [Math.min(0.75, 0.1 * h), h - Math.min(0.5, 0.07 * h)];
    // Lines stand half an inch apart, without those on the edges: a width of 8.5 gives 16 lines,
    // from 0.5 to 8.
    const lines = upTo(2 * w).slice(1);
    return [
      page(w, h),
      fillPath(rect(0, 0, w, top), shadeRef(color, 25)),
      fillPath(rect(0, bottom, w, h - bottom), color),
      strokePath(
        lines.flatMap(i => line({ x: i / 2, y: top }, { x: i / 2, y: bottom })),
        tintRef(color, 85),
        0.25,
      ),
    ];
  },

  world: (w, h, color) => {
    // Both radii come from the width, so the disc stays round on a page of any shape. It reaches
    // over the right edge, as 0.82 + 0.3 is already more than 1.
    const disc = (radius: number) => ellipse(0.82 * w, 0.85 * h, radius * w, radius * w);
    return [
      page(w, h, tintRef(color, 85)),
      ...onPage(disc(0.45), w, h, tintRef(color, 55)),
      ...onPage(disc(0.3), w, h, tintRef(color, 35)),
    ];
  },

  center: (w, h, color) => [
    page(w, h, tintRef(color, 60)),
    ...upTo(18).flatMap(i => {
      // Sizes shrink from 0.75 to about 0.04 of the page while the tint rises from 60 to 100.
      // Larger ellipses come first, or they would hide the smaller ones. Those above 0.5 are cut
      // at the edges.
      const size = 0.75 * (1 - i / 18);
      const area = ellipse(w / 2, h / 2, size * w, size * h);
      return onPage(area, w, h, tintRef(color, Math.round(60 + (40 * i) / 17)));
    }),
  ],

  bevel: (w, h, color) => {
    const b = Math.min(0.4, 0.05 * Math.min(w, h));
    // The top and left edges as one area. Right and bottom need none, because the sheet in the
    // full colour shows there.
    const lit = polygon([0, 0], [w, 0], [w - b, b], [b, b], [b, h - b], [0, h]);
    return [page(w, h, color), fillPath(rect(b, b, w - 2 * b, h - 2 * b), WHITE), fillPath(lit, tintRef(color, 30))];
  },

  stripes: (w, h, color) => [
    page(w, h),
    ...upTo(2 * h).map(i => fillPath(rect(0, i / 2, w, Math.min(0.25, h - i / 2)), tintRef(color, 88))),
  ],

  grid: (w, h, color) => [page(w, h), ...squares(w, h, [tintRef(color, 80), 0.25], [tintRef(color, 55), 0.5])],

  dots: (w, h, color) => {
    const rows = upTo(4 * h).slice(1);
    const columns = upTo(4 * w).slice(1);
    // Both edges are left out, which makes 33 by 43 dots on 8.5 by 11 inches. They share one path
    // instead of having one each.
    const dots = rows.flatMap(j => columns.flatMap(i => dot(i / 4, j / 4, 0.012)));
    return [page(w, h), fillPath(dots, tintRef(color, 30))];
  },

  blueprint: (w, h) => [page(w, h, '#1f4e8c'), ...squares(w, h, ['#3d6aa8', 0.3], ['#6f97d0', 0.6])],

  wave: (w, h, color) => [
    page(w, h),
    fillPath(
      [[0, 0, 0], [1, w, 0], [1, w, 0.12 * h], [2, 0.7 * w, 0.2 * h, 0.35 * w, 0.04 * h, 0, 0.16 * h], [3]],
      tintRef(color, 40),
    ),
    fillPath(
      [[0, 0, h], [1, w, h], [1, w, 0.9 * h], [2, 0.65 * w, 0.82 * h, 0.3 * w, 0.98 * h, 0, 0.88 * h], [3]],
      tintRef(color, 65),
    ),
  ],

  diagonal: (w, h, color) => [
    page(w, h),
    ...upTo((w + h) / 0.6).flatMap(i => {
      // Stripes rise to the right at 45 degrees, so the first has to start at -h to meet the top
      // left corner. At 8.5 by 11 there are 33, the last starting at 8.2 on the bottom edge.
      const x = 0.6 * i - h;
      return onPage(polygon([x, h], [x + h, 0], [x + h + 0.2, 0], [x + 0.2, h]), w, h, tintRef(color, 92));
    }),
  ],

  frameBg: (w, h, color) => {
    const b = Math.min(0.5, 0.06 * Math.min(w, h));
    return [page(w, h, tintRef(color, 70)), fillPath(rect(b, b, w - 2 * b, h - 2 * b), WHITE)];
  },

  cornerBg: (w, h, color) => [
    page(w, h),
    fillPath(polygon([0, 0], [0.35 * w, 0], [0, 0.45 * h]), tintRef(color, 35)),
    fillPath(polygon([w, h], [0.65 * w, h], [w, 0.55 * h]), tintRef(color, 60)),
  ],
};

/** What lies behind a whole page, in tints of the shape's fill or else of the theme's main colour. */
GENERATORS.pageBg = ({ style }, w, h, params) => {
  const { type, color } = style?.fill ?? {};
  const design = Object.hasOwn(DESIGNS, params.style) ? DESIGNS[params.style]! : DESIGNS.solid!;
  return drawing(design(w, h, (type === 'solid' && color) || '@var'), textRect(0, 0, w, h), []);
};
