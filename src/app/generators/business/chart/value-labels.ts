import { distanceToSegment, runsThrough, segmentIntersection } from '../../../core/geometry/polyline.ts';
import {
  centerOf,
  clamp,
  inflateRect,
  pointDistance,
  pointInRect,
  rectInside,
  rectsIntersect,
} from '../../../core/geometry/rect.ts';
import { PATH_KIT } from '../../../core/presets/path-kit.ts';
import type { Point, Rect, TextItem } from '../../../core/types/index.ts';
import { strokePath } from '../../colored-paths.ts';
import { measuredWidth } from '../../text-width.ts';
import type { Figure } from './figure.ts';
import { type ChartSeries, hasValue, valueAt } from './record.ts';

type Place = Omit<TextItem, 'text' | 'size'>;

/** A number beside what it belongs to, with the places that it may take, the best one first. */
export interface ValueLabel {
  text: string;
  places: Place[];
  /** Where it may stand upright, when numbers have no room side by side. */
  upright?: Place[];
  /** The point whose value it is, where others lie about it. */
  of?: Point;
  /** The bar whose value it is. */
  bar?: Rect;
  /** The highest, the lowest or the last of its series: others give way to it. */
  isTelling?: boolean;
}

/** What is drawn where numbers may stand. */
export interface Drawn {
  lines: (readonly Point[])[];
  /** The numbers of all points, shown or not. */
  points: readonly Pick<ValueLabel, 'of' | 'text'>[];
  bars?: readonly Rect[];
  /** What is written along the axes. */
  ticks?: readonly TextItem[];
}

const SIZES = [7, 6, 5];
const APART = 0.01;

/** The height of figures, in shares of their size. */
const FIGURES = 0.75;

/** What the figures of a number cover, which may stand upright and is read from below then. */
export function coveredBy({ x, y, w, h, align, angle }: Place, text: string, size: number): Rect {
  const width = measuredWidth(text, size);
  const height = (FIGURES * size) / 72;
  /** From the middle of the place to that of the text. */
  const along = align === 'left' ? (width - w) / 2 : align === 'right' ? (w - width) / 2 : 0;
  const [middle, center] = [x + w / 2, y + h / 2];
  return angle
    ? { x: middle - height / 2, y: center - along - width / 2, w: height, h: width }
    : { x: middle + along - width / 2, y: center - height / 2, w: width, h: height };
}

/** Half the width of a line. */
const LINE = 0.014;
/** By so much a number is nearer to its own point than to any other, so that one sees it. */
const NEARER = 0.03;

/** Whether a number lies on a bar that isn't its own. */
const isOnOther = (box: Rect, { bar }: ValueLabel, { bars = [] }: Drawn): boolean =>
  bar !== undefined && bars.some(other => other !== bar && rectsIntersect(box, other, -APART));

/** How far a number seems from a point: from its edge, and a little from its middle. */
const seemsApart = (box: Rect, p: Point): number =>
  pointDistance(p, nearestIn(box, p)) + 0.2 * pointDistance(p, centerOf(box));

const nearestIn = ({ x, y, w, h }: Rect, p: Point): Point => ({ x: clamp(p.x, x, x + w), y: clamp(p.y, y, y + h) });

const isFree = (box: Rect, { lines, points }: Drawn): boolean =>
  !lines.some(line => line.some((p, i) => i > 0 && runsThrough(line[i - 1]!, p, box))) &&
  !points.some(({ of }) => of && pointInRect(box, of));

/** Whether everybody takes a number there for that of its own point, and can read it. */
function isClear(box: Rect, { text, of }: ValueLabel, near: Drawn): boolean {
  if (!isFree(inflateRect(box, LINE), near)) return false;
  const own = of ? seemsApart(box, of) + NEARER : 0;
  return near.points.every(other => !other.of || other.text === text || seemsApart(box, other.of) >= own);
}

/** What of a drawing may come near a label: the parts of lines beside its point, and the points on them. */
function drawnNear({ places }: ValueLabel, { lines, points, bars = [] }: Drawn): Drawn {
  const from = Math.min(...places.map(({ x }) => x)) - 0.1;
  const to = Math.max(...places.map(({ x, w }) => x + w)) + 0.1;
  const parts = lines.flatMap(line =>
    line.flatMap((p, i) => {
      const last = line[i - 1];
      return last && Math.max(last.x, p.x) >= from && Math.min(last.x, p.x) <= to ? [[last, p]] : [];
    }),
  );
  return {
    lines: parts,
    points: points.filter(({ of }) => of && of.x >= from && of.x <= to),
    bars: bars.filter(({ x, w }) => x + w >= from && x <= to),
  };
}

/** Numbers that have found their places. */
class Placed {
  readonly items = new Map<ValueLabel, TextItem>();
  readonly leaders: (readonly [from: Point, to: Point])[] = [];
  private readonly taken: Rect[];

  constructor(
    private readonly room: Rect,
    private readonly near: ReadonlyMap<ValueLabel, Drawn>,
    ticks: readonly TextItem[] = [],
  ) {
    this.taken = ticks.map(tick => coveredBy(tick, tick.text, tick.size!));
  }

  /** How much is told: what is highest, lowest or last counts more. */
  get worth(): number {
    return [...this.items.keys()].reduce((sum, { isTelling }) => sum + (isTelling ? 2 : 1), 0);
  }

  put(label: ValueLabel, places: readonly Place[], size: number): boolean {
    const { text, bar } = label;
    const others = this.near.get(label);
    for (const place of places) {
      const box = coveredBy(place, text, size);
      if (!this.hasRoom(box) || (place.ground && bar && !rectInside(box, bar, APART))) continue;
      if (others && (!isClear(box, label, others) || isOnOther(box, label, others))) continue;
      this.keep(label, box, { ...place, text, size });
      return true;
    }
    return false;
  }

  /** Puts a number where there is room near its point, with a thin line to that. */
  lead(label: ValueLabel, size: number): boolean {
    const { text, of } = label;
    const others = this.near.get(label);
    if (!of || !others) return false;
    const [w, h] = [measuredWidth(text, size), 0.18];
    for (const { x, y } of AROUND) {
      const place: Place = { x: of.x + x - w / 2, y: of.y + y - h / 2, w, h, color: '@dk1' };
      const box = coveredBy(place, text, size);
      if (!this.hasRoom(box) || !isFree(inflateRect(box, LINE), others)) continue;
      const to = nearestIn(inflateRect(box, LINE), of);
      const isCrossed =
        this.taken.some(other => runsThrough(of, to, other)) ||
        this.leaders.some(([a, b]) => segmentIntersection(of, to, a, b)) ||
        others.points.some(other => other.of && other !== label && distanceToSegment(other.of, of, to) < 0.06);
      if (isCrossed) continue;
      this.leaders.push([of, to]);
      this.keep(label, box, { ...place, text, size });
      return true;
    }
    return false;
  }

  private hasRoom(box: Rect): boolean {
    return (
      rectInside(box, this.room) &&
      !this.taken.some(other => rectsIntersect(box, other, APART)) &&
      !this.leaders.some(([from, to]) => runsThrough(from, to, box))
    );
  }

  private keep(label: ValueLabel, box: Rect, item: TextItem): void {
    this.taken.push(box);
    this.items.set(label, item);
  }
}

/** From a point to the middle of a number that a line joins with it: above and below before beside. */
const AROUND: readonly Point[] = [0.3, 0.42, 0.55].flatMap(r =>
  [90, 60, 120, -90, -60, -120, 30, 150, -30, -150].map(degrees => ({
    x: r * Math.cos((degrees * Math.PI) / 180),
    y: -r * Math.sin((degrees * Math.PI) / 180),
  })),
);

/** Numbers of a chart in their places. */
export interface PlacedLabels extends Figure {
  /** How many have found no room. */
  missing: number;
}

/**
 * The numbers of a chart, none on another or nearer to another point than to its own: upright or smaller where that shows
 * many more of them. Where one has no room it gets smaller alone, or a line leads to it.
 */
export function placeLabels(labels: readonly ValueLabel[], room: Rect, drawn?: Drawn): PlacedLabels {
  const near = new Map(drawn && labels.map(label => [label, drawnNear(label, drawn)] as const));
  // Of two points close above each other the upper one has its number above.
  const downwards = labels.toSorted((a, b) => a.places[0]!.y - b.places[0]!.y);
  const tellingFirst = downwards.toSorted((a, b) => Number(b.isTelling ?? false) - Number(a.isTelling ?? false));
  const ways = labels.some(({ upright }) => upright) ? [false, true] : [false];
  let best = new Placed(room, near, drawn?.ticks);
  let usual = SIZES[0]!;
  for (const [size, isUpright] of SIZES.flatMap(size => ways.map(way => [size, way] as const))) {
    for (const order of [downwards, tellingFirst]) {
      const placed = new Placed(room, near, drawn?.ticks);
      for (const label of order) placed.put(label, (isUpright && label.upright) || label.places, size);
      // Letters that can hardly be read are no gain for a number or two.
      if (placed.worth > (size === usual ? 1 : 1.2) * best.worth) [best, usual] = [placed, size];
      if (placed.items.size === labels.length) break;
    }
    if (best.items.size === labels.length) break;
  }
  const smaller = SIZES.filter(size => size <= usual);
  for (const label of tellingFirst) {
    if (best.items.has(label)) continue;
    const all = [...label.places, ...(label.upright ?? [])];
    if (!smaller.some(size => best.put(label, all, size))) smaller.some(size => best.lead(label, size));
  }
  return {
    paths: best.leaders.map(([from, to]) => strokePath(PATH_KIT.line(from, to), '#7f7f7f', 0.5)),
    items: labels.flatMap(label => best.items.get(label) ?? []),
    missing: labels.length - best.items.size,
  };
}

/** A value above the middle of a point or below it, or else beside it. */
export function pointLabel(x: number, y: number, text: string, isTelling = false): ValueLabel {
  const ink = { h: 0.18, color: '@dk1' };
  const middle: Omit<Place, 'y'> = { ...ink, x: x - 0.3, w: 0.6 };
  const right: Omit<Place, 'y'> = { ...ink, x: x + 0.04, w: 0.6, align: 'left' };
  const left: Omit<Place, 'y'> = { ...ink, x: x - 0.64, w: 0.6, align: 'right' };
  return {
    text,
    isTelling,
    of: { x, y },
    places: [
      { ...middle, y: y - 0.22 },
      { ...middle, y: y + 0.04 },
      { ...right, y: y - 0.09, x: x + 0.07 },
      { ...left, y: y - 0.09, x: x - 0.67 },
      { ...right, y: y - 0.18 },
      { ...left, y: y - 0.18 },
      { ...right, y },
      { ...left, y },
    ],
  };
}

/** The part of a chart that its numbers may stand on: its plot area with what is free around it, but not the names beside it. */
export const labelRoom = ({ x, y, w, h }: Rect, hasNamesBeside = false): Rect => {
  const [left, below] = hasNamesBeside ? [0, 0.05] : [0.1, 0.01];
  return { x: x - left, y: y - 0.24, w: w + left + 0.14, h: h + 0.24 + below };
};

/** The categories with the highest, the lowest and the last value of a series. */
export function tellingOf(one: ChartSeries): ReadonlySet<number> {
  const own = one.values.flatMap((_, i) => (hasValue(one, i) ? [i] : []));
  const byValue = own.toSorted((a, b) => valueAt(one, a) - valueAt(one, b));
  return new Set([byValue[0], byValue.at(-1), own.at(-1)].filter(i => i !== undefined));
}
