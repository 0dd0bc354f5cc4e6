/*
 * Draws mathematical figures such as axes, curves and angle marks, and registers the generator
 * `mathShape` for them. The shape's `kind` picks a function from a table; it gets the width and
 * height of the box and returns paths in the box's own coordinates, with y growing downwards. Open
 * lines go through `stroke`, arrowheads and points through `dot`. The tone 'text' that `dot` sets
 * is the mark by which the generator finds the paths to recolour, so a new filled mark has to use
 * it too.
 */
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import type { Point, ResolvedPath, Segments } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, line, ellipse, P } = PATH_KIT;

const at = (x: number, y: number): Point => ({ x, y });

const stroke = (segs: Segments): ResolvedPath => P(segs, 'line', false);

const dot = (segs: Segments): ResolvedPath => P(segs, 'text', true, false);

/** A filled triangle; `dir` is the unit vector in which it points. */
function mathArrowHead(tip: Point, dir: Point, size = 0.07): ResolvedPath {
  // Goes back from the tip by `size` and then sideways by 0.45 of it. With the tip at (1, 0.5) and
  // `dir` (1, 0), the corners are (0.93, 0.5315) and (0.93, 0.4685).
  const corner = (side: number) =>
    at(tip.x - size * dir.x - side * 0.45 * size * dir.y, tip.y - size * dir.y + side * 0.45 * size * dir.x);
  return dot([...line(tip, corner(1), corner(-1)), [3]]);
}

/** The curve through f(0) to f(1). */
const mathCurve = (f: (t: number) => Point, steps = 80): Segments =>
  line(...Array.from({ length: steps + 1 }, (_, j) => f(j / steps)));

const RIGHT = at(1, 0);
const LEFT = at(-1, 0);
const UP = at(0, -1);
const DOWN = at(0, 1);

/** The ticks of an axis on both sides of its origin, clear of its ends. */
const tickPlaces = (origin: number, length: number): number[] =>
  Array.from({ length: 19 }, (_, i) => i - 9)
    .filter(k => k !== 0)
    .map(k => origin + (k * length) / 10)
    .filter(place => place > 0.05 && place < length - 0.05);

function axes(w: number, h: number, ox: number, oy: number): ResolvedPath[] {
  // For `xy` with a width of 2 the origin is at 0.2, so the places run from 0 to 2 in steps of
  // 0.2. Those at 0 and 2 are too near the ends, which leaves eight ticks from 0.4 to 1.8.
  const ticks: Segments = [
    ...tickPlaces(ox, w).flatMap(x => line(at(x, oy - 0.03), at(x, oy + 0.03))),
    ...tickPlaces(oy, h).flatMap(y => line(at(ox - 0.03, y), at(ox + 0.03, y))),
  ];
  // A very small box has no room for ticks, and then no empty path is added.
  return [
    stroke([...line(at(0, oy), at(w, oy)), ...line(at(ox, h), at(ox, 0))]),
    mathArrowHead(at(w, oy), RIGHT),
    mathArrowHead(at(ox, 0), UP),
    ...(ticks.length ? [stroke(ticks)] : []),
  ];
}

/**
 * Two full periods over the width. The factor 0.45 keeps a margin of a twentieth of the height
 * above and below: sine at an eighth of the width is 1, which lands at 0.05 of the height.
 */
const wave = (f: (radians: number) => number) => (w: number, h: number) => [
  stroke(mathCurve(t => at(t * w, h / 2 - f(4 * Math.PI * t) * 0.45 * h))),
];

/** A curve over the box: `f` gives the height for a place from left to right, both 0 to 1. */
const graph = (f: (t: number) => number) => (w: number, h: number) => [stroke(mathCurve(t => at(t * w, h - h * f(t))))];

const FIGURES: Record<string, (w: number, h: number) => ResolvedPath[]> = {
  xy: (w, h) => axes(w, h, 0.1 * w, 0.9 * h),

  xy4: (w, h) => [...axes(w, h, w / 2, h / 2), mathArrowHead(at(0, h / 2), LEFT), mathArrowHead(at(w / 2, h), DOWN)],

  xyz: (w, h) => {
    const origin = at(0.4 * w, 0.6 * h);
    const [x, y, z] = [at(w, 0.6 * h), at(0.4 * w, 0), at(0, h)] as const;
    return [
      stroke([x, y, z].flatMap(end => line(origin, end))),
      mathArrowHead(x, RIGHT),
      mathArrowHead(y, UP),
      mathArrowHead(z, at(-0.55, 0.83)),
    ];
  },

  numberLine: (w, h) => [
    stroke(line(at(0, h / 2), at(w, h / 2))),
    mathArrowHead(at(w, h / 2), RIGHT),
    mathArrowHead(at(0, h / 2), LEFT),
    stroke(
      Array.from({ length: 9 }, (_, i) => ((i + 1) * w) / 10).flatMap(x =>
        line(at(x, h / 2 - 0.06), at(x, h / 2 + 0.06)),
      ),
    ),
  ],

  grid: (w, h) => {
    const tenths = Array.from({ length: 11 }, (_, k) => k / 10);
    const rules = [
      ...tenths.flatMap(k => line(at(k * w, 0), at(k * w, h))),
      ...tenths.flatMap(k => line(at(0, k * h), at(w, k * h))),
    ];
    // The white ground comes first, so that the rules are drawn over it.
    return [P(rect(0, 0, w, h), 'white', true, false), stroke(rules)];
  },

  sine: wave(Math.sin),
  cosine: wave(Math.cos),
  parabola: graph(t => 1 - (2 * t - 1) ** 2),
  exp: graph(t => (Math.exp(3 * t) - 1) / (Math.exp(3) - 1)),
  log: graph(t => Math.log(1 + 19 * t) / Math.log(20)),
  normal: graph(t => Math.exp(-(((t - 0.5) * 6) ** 2) / 2)),
  cubic: graph(t => {
    // `u` runs from -1 to 1. The curve starts at 0.14 and ends at 0.86, and its two bends, near
    // 0.66 and 0.34, stay between these, so it doesn't leave the box.
    const u = 2 * t - 1;
    return 0.5 + 0.9 * (u ** 3 - 0.6 * u);
  }),

  step: (w, h) => {
    const corners: [x: number, y: number][] = [
      [0, 1],
      [0.25, 1],
      [0.25, 0.66],
      [0.5, 0.66],
      [0.5, 0.33],
      [0.75, 0.33],
      [0.75, 0],
      [1, 0],
    ];
    return [stroke(line(...corners.map(([x, y]) => at(x * w, y * h))))];
  },

  polar: (w, h) => {
    const spokes = Array.from({ length: 12 }, (_, k) => (k * Math.PI) / 6).flatMap(a =>
      line(at(w / 2, h / 2), at(w / 2 + (w / 2) * Math.cos(a), h / 2 + (h / 2) * Math.sin(a))),
    );
    // The outermost of the four ellipses has the same half-axes as the spokes, so the spokes end
    // exactly on it even when the box isn't square.
    return [...[1, 2, 3, 4].map(k => stroke(ellipse(w / 2, h / 2, (k * w) / 8, (k * h) / 8))), stroke(spokes)];
  },

  rightAngle: (w, h) => {
    const k = 0.25 * Math.min(w, h);
    return [stroke([...line(at(0, 0), at(0, h), at(w, h)), ...line(at(0, h - k), at(k, h - k), at(k, h))])];
  },

  angle: (w, h) => {
    const r = 0.4 * Math.min(w, h);
    // Negative because y grows downwards: the arc turns from the base line up to the diagonal. In
    // a box of 1 by 1 it ends at about (0.28, 0.72), which lies on the diagonal.
    const end = -Math.atan2(h, w);
    return [
      stroke(line(at(w, 0), at(0, h), at(w, h))),
      stroke(mathCurve(t => at(r * Math.cos(t * end), h + r * Math.sin(t * end)), 20)),
    ];
  },

  vector: (w, h) => {
    // A box without any size would divide by zero below.
    const length = Math.hypot(w, h) || 1;
    const size = Math.min(0.12, 0.3 * Math.min(w, h));
    return [stroke(line(at(0, h), at(w, 0))), mathArrowHead(at(w, 0), at(w / length, -h / length), size)];
  },

  point: (w, h) => {
    const r = Math.min(w, h) / 2;
    return [dot(ellipse(w / 2, h / 2, r, r))];
  },

  parallel: (w, h) => {
    const mark = (y: number) => line(at(0.45 * w, (y - 0.1) * h), at(0.52 * w, y * h), at(0.45 * w, (y + 0.1) * h));
    return [
      stroke(line(at(0, 0.25 * h), at(w, 0.25 * h))),
      stroke(line(at(0, 0.75 * h), at(w, 0.75 * h))),
      stroke([...mark(0.25), ...mark(0.75)]),
    ];
  },

  perpendicular: (w, h) => {
    const k = 0.15 * Math.min(w, h);
    return [
      stroke([
        ...line(at(0, h), at(w, h)),
        ...line(at(w / 2, 0), at(w / 2, h)),
        ...line(at(w / 2, h - k), at(w / 2 + k, h - k), at(w / 2 + k, h)),
      ]),
    ];
  },

  radius: (w, h) => [
    P(ellipse(w / 2, h / 2, w / 2, h / 2)),
    stroke(line(at(w / 2, h / 2), at(w, h / 2))),
    dot(ellipse(w / 2, h / 2, 0.025, 0.025)),
  ],

  triangleLabeled: (w, h) => [P([...line(at(0, h), at(w, h), at(0.3 * w, 0)), [3]])],
};

GENERATORS.mathShape = ({ style }, w, h, { kind }) => {
  // `hasOwn` keeps a kind such as 'toString' from finding an inherited function; unknown kinds
  // become plain axes.
  const figure = FIGURES[Object.hasOwn(FIGURES, kind) ? kind : 'xy']!;
  // A point is smaller than its name.
  const beside = Math.max(0, 0.5 - w / 2);
  const color = style?.line?.color;
  // Dots and arrowheads have the colour that somebody gives to the lines.
  const paths = figure(w, h).map(path => (color && path.tone === 'text' ? { ...path, color } : path));
  // The text area is at least 1 wide and stays centred: for a width of 0.2, `beside` is 0.4 and
  // the area runs from -0.4 to 0.6.
  return drawing(paths, textRect(-beside, h, w + beside, h + 0.3));
};
