import { runsThrough } from '../../../core/geometry/polyline.ts';
import {
  centerOf,
  inflateRect,
  pointDistance,
  pointInRect,
  rectInside,
  rectsIntersect,
} from '../../../core/geometry/rect.ts';
import type { Point, Rect, TextItem } from '../../../core/types/index.ts';
import { measuredWidth } from '../../text-width.ts';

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
}

/** What is drawn where numbers may stand. */
export interface Drawn {
  lines: (readonly Point[])[];
  /** The numbers of all points, shown or not. */
  points: readonly Pick<ValueLabel, 'of' | 'text'>[];
  bars?: readonly Rect[];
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
/** As much nearer is a number to its own point than to any other. */
const NEARER = 0.005;

/** Whether a number lies on a bar that isn't its own. */
const isOnOther = (box: Rect, { bar }: ValueLabel, { bars = [] }: Drawn): boolean =>
  bar !== undefined && bars.some(other => other !== bar && rectsIntersect(box, other, -APART));

/** Whether everybody takes a number there for that of its own point, and can read it. */
function isClear(box: Rect, { text, of }: ValueLabel, near: Drawn): boolean {
  const room = inflateRect(box, LINE);
  if (near.lines.some(line => line.some((p, i) => i > 0 && runsThrough(line[i - 1]!, p, room)))) return false;
  const middle = centerOf(box);
  const own = of ? pointDistance(middle, of) + NEARER : 0;
  return near.points.every(
    other =>
      !other.of || (!pointInRect(room, other.of) && (other.text === text || pointDistance(middle, other.of) >= own)),
  );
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

type Near = ReadonlyMap<ValueLabel, Drawn>;

function placed(labels: readonly ValueLabel[], room: Rect, near: Near, size: number, isUpright: boolean): TextItem[] {
  const taken: Rect[] = [];
  const items = new Map<ValueLabel, TextItem>();
  // Of two points close above each other the upper one has its number above.
  for (const label of labels.toSorted((a, b) => a.places[0]!.y - b.places[0]!.y)) {
    const { text } = label;
    const others = near.get(label);
    for (const place of (isUpright && label.upright) || label.places) {
      const box = coveredBy(place, text, size);
      if (!rectInside(box, room) || taken.some(other => rectsIntersect(box, other, APART))) continue;
      if (others && (!isClear(box, label, others) || isOnOther(box, label, others))) continue;
      taken.push(box);
      items.set(label, { ...place, text, size });
      break;
    }
  }
  return labels.flatMap(label => items.get(label) ?? []);
}

/**
 * The numbers of a chart, none on another or nearer to another point than to its own: upright or smaller where that shows
 * many more of them, and without those that find no room.
 */
export function placeLabels(labels: readonly ValueLabel[], room: Rect, drawn?: Drawn): TextItem[] {
  const near: Near = new Map(drawn && labels.map(label => [label, drawnNear(label, drawn)]));
  const ways = labels.some(({ upright }) => upright) ? [false, true] : [false];
  let best: TextItem[] = [];
  for (const [size, isUpright] of SIZES.flatMap(size => ways.map(way => [size, way] as const))) {
    const items = placed(labels, room, near, size, isUpright);
    // Letters that can hardly be read are no gain for a number or two.
    if (items.length > 1.2 * best.length) best = items;
    if (items.length === labels.length) break;
  }
  return best;
}

/** A value above the middle of a point or below it, or else beside it. */
export function pointLabel(x: number, y: number, text: string): ValueLabel {
  const ink = { h: 0.18, color: '@dk1' };
  const middle: Omit<Place, 'y'> = { ...ink, x: x - 0.3, w: 0.6 };
  const right: Omit<Place, 'y'> = { ...ink, x: x + 0.04, w: 0.6, align: 'left' };
  const left: Omit<Place, 'y'> = { ...ink, x: x - 0.64, w: 0.6, align: 'right' };
  return {
    text,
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
