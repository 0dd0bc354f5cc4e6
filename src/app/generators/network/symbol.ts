/*
 * Draws the symbols of network devices and registers them as the generator `netSymbol`. The
 * generator measures the box once and hands the measures to the drawing that `kind` selects in
 * `KINDS`, which returns its paths with the body under the marks. The connection points are then
 * taken from the bounds of these paths, so that they sit on the figure even where it fills only a
 * part of the box. The cloud brings points of its own.
 */
import { pathBounds } from '../../core/geometry/path.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, Point, Rect, ResolvedPath, Segments } from '../../core/types/index.ts';
import { nameBelow, outlinePoints } from '../named.ts';
import { circle } from './equipment.ts';

const { rect, rrect, line, ellipse, P } = PATH_KIT;

const body = (segs: Segments): ResolvedPath => P(segs);
/** A line on the symbol. */
const mark = (segs: Segments): ResolvedPath => ({ ...P(segs, 'white', false), isMark: true });
/** Arrowheads on the symbol. */
const heads = (segs: Segments): ResolvedPath => ({ ...P(segs, 'white', true, false), isMark: true });
/**
 * For the ring and the radio waves, which have no area to fill. Unlike `mark` it sets no `isMark`,
 * because these lines are the figure itself.
 */
const outline = (segs: Segments): ResolvedPath => P(segs, 'none', false);

const RIGHT = { x: 1, y: 0 };
const LEFT = { x: -1, y: 0 };
/**
 * Steps of length 1, with y growing downwards. `fourWays` multiplies them by distances, so another
 * length would stretch the arrows.
 */
const WAYS = [RIGHT, LEFT, { x: 0, y: 1 }, { x: 0, y: -1 }];

/** A triangle whose tip points in a direction. */
function arrowHead(tip: Point, { x: dx, y: dy }: Point, size: number): Segments {
  // The tip is the given point and the base lies `size` behind it. A tip at (1, 0) that points
  // right with size 0.1 has its base corners at (0.9, 0.06) and (0.9, -0.06).
  const [backX, backY] = [tip.x - size * dx, tip.y - size * dy];
  const [asideX, asideY] = [-0.6 * size * dy, 0.6 * size * dx];
  return [...line(tip, { x: backX + asideX, y: backY + asideY }, { x: backX - asideX, y: backY - asideY }), [3]];
}

/** Four arrows out of the middle, which may point inwards as well. */
function fourWays(c: Point, R: number, reach: number, bothWays = false): ResolvedPath[] {
  const at = ({ x, y }: Point, distance: number) => ({ x: c.x + distance * R * x, y: c.y + distance * R * y });
  const size = (bothWays ? 0.19 : 0.22) * R;
  // Distances are fractions of `R`. The shaft stops 0.1 before the tip, which is still inside the
  // head of 0.22 or 0.19, so neither a gap nor a blunt end shows. With inward heads it starts at
  // 0.25, since those reach from 0.1 to 0.29.
  const shafts = WAYS.flatMap(way => line(at(way, bothWays ? 0.25 : 0.12), at(way, reach - 0.1)));
  const tips = WAYS.flatMap(way => {
    const outer = arrowHead(at(way, reach), way, size);
    // The inner head gets the reversed direction, so its tip at 0.1 points at the middle.
    return bothWays ? [...outer, ...arrowHead(at(way, 0.1), { x: -way.x, y: -way.y }, size)] : outer;
  });
  return [mark(shafts), heads(tips)];
}

interface Box {
  w: number;
  h: number;
  c: Point;
  /** Half of the shorter side. */
  R: number;
  /** A place in fractions of the box. */
  at: (x: number, y: number) => Point;
}

/**
 * Keys are the values of `kind`. Whatever is added here gets its connection points from `sidesOf`
 * without further work.
 */
const KINDS: Record<string, (box: Box) => ResolvedPath[]> = {
  // The ellipse is only 0.62 `R` high to each side, so the arrows have to end before that; 0.55
  // leaves a small margin above and below.
  router: ({ c, R }) => [body(ellipse(c.x, c.y, R, 0.62 * R)), ...fourWays(c, R, 0.55)],
  switch: ({ w, h, R, at }) => [
    body(rect(0, 0.18 * h, w, 0.64 * h)),
    mark([...line(at(0.15, 0.35), at(0.82, 0.35)), ...line(at(0.85, 0.65), at(0.18, 0.65))]),
    heads([...arrowHead(at(0.85, 0.35), RIGHT, 0.2 * R), ...arrowHead(at(0.15, 0.65), LEFT, 0.2 * R)]),
  ],
  mlswitch: ({ w, h, c, R }) => [body(rect(0.1 * w, 0.1 * h, 0.8 * w, 0.8 * h)), ...fourWays(c, R, 0.7, true)],
  hub: ({ w, h, at }) => [
    body(rect(0, 0.25 * h, w, 0.5 * h)),
    mark([0.2, 0.4, 0.6, 0.8].flatMap(x => line(at(x, 0.35), at(x, 0.65)))),
  ],
  bridge: ({ w, h, R, at }) => [
    body(rect(0, 0.25 * h, w, 0.5 * h)),
    mark(line(at(0.13, 0.5), at(0.87, 0.5))),
    heads([...arrowHead(at(0.9, 0.5), RIGHT, 0.2 * R), ...arrowHead(at(0.1, 0.5), LEFT, 0.2 * R)]),
  ],
  firewall: ({ w, h, at }) => {
    const beds = [0.25, 0.5, 0.75].flatMap(y => line(at(0, y), at(1, y)));
    const joints = [0, 1, 2, 3].flatMap(row =>
      [0.25, 0.5, 0.75].flatMap(x => {
        // Odd rows move by half a brick: their joints stand at 0.375, 0.625 and 0.875, those of
        // even rows at 0.25, 0.5 and 0.75. The joint at 0.125 is missing from this series and is
        // added by `halves`.
        const joint = x + (row % 2 ? 0.125 : 0);
        return line(at(joint, row / 4), at(joint, (row + 1) / 4));
      }),
    );
    // The first brick of every second row is a half one.
    const halves = [1, 3].flatMap(row => line(at(0.125, row / 4), at(0.125, (row + 1) / 4)));
    return [body(rect(0, 0, w, h)), mark([...beds, ...joints, ...halves])];
  },
  gateway: ({ c, R, at }) => [
    body([...line(at(0.5, 0), at(1, 0.5), at(0.5, 1), at(0, 0.5)), [3]]),
    ...fourWays(c, R, 0.45),
  ],
  modem: ({ w, h, at }) => [
    body(rrect(0, 0.3 * h, w, 0.4 * h, 0.08 * h)),
    mark(line(at(0.2, 0.5), at(0.35, 0.4), at(0.5, 0.6), at(0.65, 0.4), at(0.8, 0.5))),
  ],
  atm: ({ w, h, at }) => [
    body(rect(0.1 * w, 0.1 * h, 0.8 * w, 0.8 * h)),
    mark([...line(at(0.25, 0.25), at(0.75, 0.75)), ...line(at(0.75, 0.25), at(0.25, 0.75))]),
  ],
  server: ({ w, h, at }) => [
    body(rect(0.25 * w, 0, 0.5 * w, h)),
    mark([...line(at(0.32, 0.2), at(0.68, 0.2)), ...line(at(0.32, 0.35), at(0.68, 0.35))]),
  ],
  ring: ({ c, R }) => [outline([...circle(c.x, c.y, R), ...circle(c.x, c.y, 0.85 * R)])],
  bus: ({ w, h }) => [body(rect(0, 0.42 * h, w, 0.16 * h))],
  wireless: ({ w, h, R }) => {
    const wave = (k: number) =>
      line(
        ...Array.from({ length: 13 }, (_, j) => {
          // Thirteen points from -135 to -45 degrees, 7.5 apart, make an arc that opens upwards.
          // The three waves have radii of 0.3, 0.6 and 0.9 `R` around the dot near the bottom.
          const angle = ((-135 + 7.5 * j) * Math.PI) / 180;
          return { x: w / 2 + 0.3 * k * R * Math.cos(angle), y: 0.85 * h + 0.3 * k * R * Math.sin(angle) };
        }),
      );
    return [outline([1, 2, 3].flatMap(wave)), body(circle(w / 2, 0.85 * h, 0.08 * R))];
  },
  cloud: ({ w, h }) => [
    body([
      [0, 0.25 * w, 0.85 * h],
      [2, -0.05 * w, 0.85 * h, 0, 0.45 * h, 0.22 * w, 0.5 * h],
      [2, 0.2 * w, 0.15 * h, 0.55 * w, 0.05 * h, 0.6 * w, 0.32 * h],
      [2, 0.75 * w, 0.15 * h, w, 0.35 * h, 0.88 * w, 0.55 * h],
      [2, 1.05 * w, 0.7 * h, 0.95 * w, 0.9 * h, 0.75 * w, 0.85 * h],
      [3],
    ]),
  ],
};

GENERATORS.netSymbol = (_shape, w, h, { kind }) => {
  const name = String(kind);
  const c = { x: w / 2, y: h / 2 };
  const R = Math.min(w, h) / 2;
  const at = (x: number, y: number) => ({ x: x * w, y: y * h });
  // `hasOwn` keeps inherited names such as `constructor` from being taken for a drawing. An
  // unknown kind becomes a plain circle.
  const paths = Object.hasOwn(KINDS, name) ? KINDS[name]!({ w, h, c, R, at }) : [body(circle(c.x, c.y, R))];
  return nameBelow(paths, w, h, name === 'cloud' ? CLOUD_POINTS : sidesOf(paths, w, h));
};

/**
 * In the order of `sidesOf`: top, right, bottom, left. The middles of the bounds would miss the
 * uneven outline, whose left bulge lies lower, at 0.68 of the height.
 */
const CLOUD_POINTS = outlinePoints([0.5, 0.19], [0.9, 0.5], [0.5, 0.85], [0.03, 0.68]);

/** The middles of the sides of what is drawn. */
function sidesOf(paths: readonly ResolvedPath[], w: number, h: number): ConnPoint[] | undefined {
  const box = paths.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  // Without a path or with a side of zero there are no fractions to compute, and the divisions
  // below would yield no usable numbers.
  if (!box || !w || !h) return undefined;
  // For the bus, drawn from 0.42 to 0.58 of the height, the points become (0.5, 0.42), (1, 0.5),
  // (0.5, 0.58) and (0, 0.5).
  const [left, right, x] = [box.x / w, (box.x + box.w) / w, (box.x + box.w / 2) / w];
  const [top, bottom, y] = [box.y / h, (box.y + box.h) / h, (box.y + box.h / 2) / h];
  return outlinePoints([x, top], [right, y], [x, bottom], [left, y]);
}
