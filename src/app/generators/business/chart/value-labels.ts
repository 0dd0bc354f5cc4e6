import { rectInside, rectsIntersect } from '../../../core/geometry/rect.ts';
import type { Rect, TextItem } from '../../../core/types/index.ts';
import { measuredWidth } from '../../text-width.ts';

type Place = Omit<TextItem, 'text' | 'size'>;

/** A number beside what it belongs to, with the places that it may take, the best one first. */
export interface ValueLabel {
  text: string;
  places: Place[];
}

const SIZES = [7, 6, 5];
const APART = 0.01;

/** What the letters of a text cover. */
function coveredBy({ x, y, w, h, align }: Place, text: string, size: number): Rect {
  const width = measuredWidth(text, size);
  const height = (0.95 * size) / 72;
  const free = w - width;
  return {
    x: x + (align === 'left' ? 0 : align === 'right' ? free : free / 2),
    y: y + (h - height) / 2,
    w: width,
    h: height,
  };
}

function placed(labels: readonly ValueLabel[], room: Rect, size: number): TextItem[] {
  const taken: Rect[] = [];
  const items = new Map<ValueLabel, TextItem>();
  // Of two points close above each other the upper one has its number above.
  for (const label of labels.toSorted((a, b) => a.places[0]!.y - b.places[0]!.y)) {
    const { text, places } = label;
    for (const place of places) {
      const box = coveredBy(place, text, size);
      if (!rectInside(box, room) || taken.some(other => rectsIntersect(box, other, APART))) continue;
      taken.push(box);
      items.set(label, { ...place, text, size });
      break;
    }
  }
  return labels.flatMap(label => items.get(label) ?? []);
}

/** The numbers of a chart, none on another: smaller where that shows more of them, and without those that find no room. */
export function placeLabels(labels: readonly ValueLabel[], room: Rect): TextItem[] {
  let best: TextItem[] = [];
  for (const size of SIZES) {
    const items = placed(labels, room, size);
    if (items.length > best.length) best = items;
    if (items.length === labels.length) break;
  }
  return best;
}

/** A value above the middle of a point, or below it. */
export const pointLabel = (x: number, y: number, text: string): ValueLabel => {
  const place = { x: x - 0.3, w: 0.6, h: 0.18, color: '@dk1' };
  return {
    text,
    places: [
      { ...place, y: y - 0.22 },
      { ...place, y: y + 0.04 },
    ],
  };
};

/** The same for a point that no line leads to, which leaves its sides free. */
export function freePointLabel(x: number, y: number, text: string): ValueLabel {
  const { places } = pointLabel(x, y, text);
  const beside = { y: y - 0.09, w: 0.6, h: 0.18, color: '@dk1' };
  const right: Place = { ...beside, x: x + 0.07, align: 'left' };
  return { text, places: [...places, right, { ...beside, x: x - 0.67, align: 'right' }] };
}

/** The part of a chart that its numbers may stand on: its plot area with what is free around it. */
export const labelRoom = ({ x, y, w, h }: Rect): Rect => ({ x: x - 0.1, y: y - 0.24, w: w + 0.24, h: h + 0.25 });
