/*
 * Draws stairs in plan as straight, L-shaped, U-shaped or spiral. The generator picks a flight
 * function by `kind`, settles the number of steps and the size of the arrow head, and wraps the
 * resulting paths with a text area. The flight functions share one signature and return paths from
 * back to front, with the outline first so that its fill doesn't hide the treads. Lengths are in
 * the units of the box, and y grows downwards.
 */
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { PATH_KIT, SIDE_CONNECTIONS } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, GenParams, Point, ResolvedPath, Segments, Shape } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';

const { ellipse, line, P, rect } = PATH_KIT;

/** As the shape's data say, else as its master has it. */
function stairStepCount({ data }: Pick<Shape, 'data'>, params: GenParams): number {
  const field = data?.find(({ key }) => key === 'Steps');
  // `||` passes over 0 as well as text that is no number, so either falls through to the
  // parameters and then to 12. A negative number is kept and ends at 2 through the clamp.
  const steps = Number(field?.value) || Number(params.steps) || 12;
  return clamp(Math.round(steps), 2, 60);
}

const across = (y: number, from: number, to: number): Segments => line({ x: from, y }, { x: to, y });
const down = (x: number, from: number, to: number): Segments => line({ x, y: from }, { x, y: to });
/**
 * One unfilled path for many lines; they stay separate because `line` starts each with its own
 * move.
 */
const treads = (segs: Segments[]): ResolvedPath => P(segs.flat(), 'line', false);
const count = (n: number) => Array.from({ length: n }, (_, i) => i + 1);

/** The way up, with its head at the last point. */
function arrow(size: number, ...points: Point[]): ResolvedPath[] {
  // Needs at least two points, as the last two give the head its direction.
  const [before, tip] = points.slice(-2) as [Point, Point];
  // When the last two points coincide the length is 0, and 1 stands in to keep the division
  // finite.
  const length = Math.hypot(tip.x - before.x, tip.y - before.y) || 1;
  const u = { x: (tip.x - before.x) / length, y: (tip.y - before.y) / length };
  const back = { x: tip.x - size * u.x, y: tip.y - size * u.y };
  // The direction turned by a right angle, half a head long. Going straight up with a size of
  // 0.06, `u` is (0, -1), `back` lies 0.06 below the tip and `side` is (0.03, 0), so the head is
  // as wide as it is long.
  const side = { x: (-size * u.y) / 2, y: (size * u.x) / 2 };
  const head = [tip, { x: back.x + side.x, y: back.y + side.y }, { x: back.x - side.x, y: back.y - side.y }];
  return [P(line(...points), 'line', false), P(polylineToSegs(head, true), 'text', true, false)];
}

type Flight = (w: number, h: number, steps: number, head: number) => ResolvedPath[];

/**
 * Runs from the middle of the lowest step to the middle of the highest; with 14 steps on a height
 * of 3, the lines are 3 / 14 apart.
 */
const straight: Flight = (w, h, n, head) => [
  P(rect(0, 0, w, h)),
  treads(count(n - 1).map(k => across((k * h) / n, 0, w))),
  ...arrow(head, { x: w / 2, y: h - h / n / 2 }, { x: w / 2, y: h / n / 2 }),
];

/**
 * Shared by the drawing and its connection points, which would drift apart if only one of them
 * changed.
 */
const landingOf = (w: number, h: number) => 0.38 * Math.min(w, h);

/** The sides of stairs with a bend: below and to the right only where the flights end. */
function angledEnds(w: number, h: number): ConnPoint[] {
  // Relies on the order top, right, bottom, left. For 2 by 2.5 the landing is 0.76, so the right
  // point moves to 0.38 / 2.5 = 0.152 and the bottom one to 0.38 / 2 = 0.19.
  const [top, right, bottom, left] = SIDE_CONNECTIONS as [ConnPoint, ConnPoint, ConnPoint, ConnPoint];
  const middle = landingOf(w, h) / 2;
  return [top, { ...right, y: middle / (h || 1) }, { ...bottom, x: middle / (w || 1) }, left];
}

const angled: Flight = (w, h, n, head) => {
  // An odd step goes to the lower flight: 13 steps split into 7 and 6.
  const lower = Math.ceil(n / 2);
  const upper = n - lower;
  const landing = landingOf(w, h);
  const outline = line(
    { x: 0, y: 0 },
    { x: w, y: 0 },
    { x: w, y: landing },
    { x: landing, y: landing },
    { x: landing, y: h },
    { x: 0, y: h },
  );
  // The last lower tread, at `k = lower`, falls on the edge of the landing. The upper flight
  // divides by `upper + 1`, so its last tread stays clear of the right edge, and the two together
  // have `n` lines.
  return [
    P([...outline, [3]]),
    treads([
      ...count(lower).map(k => across(landing + ((h - landing) * (lower - k)) / lower, 0, landing)),
      ...count(upper).map(k => down(landing + ((w - landing) * k) / (upper + 1), 0, landing)),
    ]),
    ...arrow(
      head,
      { x: landing / 2, y: h - 0.04 },
      { x: landing / 2, y: landing / 2 },
      { x: w - 0.04, y: landing / 2 },
    ),
  ];
};

const turning: Flight = (w, h, n, head) => {
  const [flight, landing] = [0.45 * w, 0.22 * h];
  const up = Math.ceil(n / 2);
  // Only the edges inside a flight. With the least number of 2 steps each flight has one, and the
  // list is empty.
  const edges = (steps: number, from: number) =>
    count(steps - 1).map(k => across(landing + ((h - landing) * k) / steps, from, from + flight));
  return [
    P(rect(0, 0, w, h)),
    treads([down(flight, landing, h), down(w - flight, landing, h)]),
    treads([...edges(up, 0), ...edges(n - up, w - flight), across(landing, 0, flight), across(landing, w - flight, w)]),
    ...arrow(
      head,
      { x: flight / 2, y: h - 0.04 },
      { x: flight / 2, y: landing / 2 },
      { x: w - flight / 2, y: landing / 2 },
      { x: w - flight / 2, y: h - 0.08 },
    ),
  ];
};

/** Winds by 0.85 of a turn around its post. */
const spiral: Flight = (w, h, n) => {
  const r = Math.min(w, h) / 2;
  const at = (radius: number, angle: number) => ({
    x: w / 2 + radius * Math.cos(angle),
    y: h / 2 + radius * Math.sin(angle),
  });
  const steps = count(n).map(k => {
    // Starts at the top and goes clockwise, as y points down. Dividing by `n` leaves the last
    // tread short of the full 306 degrees: 12 steps are 25.5 apart and end 280.5 after the first.
    const angle = ((-90 + (306 * (k - 1)) / n) * Math.PI) / 180;
    return line(at(0.15 * r, angle), at(r, angle));
  });
  return [P(ellipse(w / 2, h / 2, r, r)), P(ellipse(w / 2, h / 2, 0.15 * r, 0.15 * r)), treads(steps)];
};

/**
 * A map finds only what was put in, so a `kind` such as "constructor" gets no inherited value and
 * goes on to the spiral.
 */
const FLIGHTS = new Map<unknown, Flight>([
  ['straight', straight],
  ['L', angled],
  ['U', turning],
]);

GENERATORS.stairs = (shape, w, h, params) => {
  const { kind = 'straight' } = params;
  const draw = FLIGHTS.get(kind) ?? spiral;
  const paths = draw(w, h, stairStepCount(shape, params), 0.06 * Math.min(w, h));
  const text = kind === 'spiral' ? textRect(0, h, w, h + 0.2) : textRect(0, 0, w, h);
  return drawing(paths, text, kind === 'L' ? angledEnds(w, h) : undefined);
};
