import { IDENTITY, multiplyMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds } from '../../core/geometry/path.ts';
import { pointDistance, unionRect } from '../../core/geometry/rect.ts';
import type { Matrix, Point, Rect, Segment, Segments } from '../../core/types/index.ts';
import { ownMatrix } from './element-matrix.ts';
import { outlineOf } from './element-outline.ts';
import { copiedBy, namedBy } from './named-by.ts';

/** Line ends for the markers of other programs: a dot, an open and a filled arrow. */
const [DOT, OPEN_ARROW, ARROW] = [10, 1, 4];

/** The line end that looks most like a marker; 0 for none. */
export function arrowFor(marker: Element | null): number {
  if (!marker) return 0;
  if (marker.querySelector('circle, ellipse')) return DOT;
  const figure = marker.querySelector('path, polygon, polyline');
  return figure && getComputedStyle(figure).fill === 'none' ? OPEN_ARROW : ARROW;
}

/** Markers may hold copies, and these others. */
const DEEPEST = 4;

function boundsIn(element: Element, matrix: Matrix, depth = 0): Rect | null {
  const own = multiplyMatrix(matrix, ownMatrix(element));
  const inside = [...element.children, ...[copiedBy(element)].filter(copy => copy !== null)];
  return inside.reduce<Rect | null>(
    (all, child) => (depth < DEEPEST ? unionRect(all, boundsIn(child, own, depth + 1)) : all),
    pathBounds(outlineOf(element), own),
  );
}

/** How far beyond the end of its line a marker has its tip; less than 0 where it lies before that. */
function overhang(marker: Element | null, width: number, isStart: boolean): number {
  if (!(marker instanceof SVGMarkerElement) || arrowFor(marker) === DOT) return 0;
  const bounds = boundsIn(marker, IDENTITY);
  if (!bounds) return 0;
  const at = marker.refX.baseVal.value;
  const isBackwards = isStart && marker.getAttribute('orient') !== 'auto-start-reverse';
  const reach = isBackwards ? at - bounds.x : bounds.x + bounds.w - at;
  const view = marker.viewBox.baseVal;
  const scale =
    view?.width && view.height
      ? Math.min(marker.markerWidth.baseVal.value / view.width, marker.markerHeight.baseVal.value / view.height)
      : 1;
  const unit = marker.markerUnits.baseVal === SVGMarkerElement.SVG_MARKERUNITS_STROKEWIDTH ? width : 1;
  return reach * scale * unit;
}

const endOf = (seg: Segment): Point => (seg[0] === 3 ? { x: 0, y: 0 } : { x: seg.at(-2)!, y: seg.at(-1)! });

/** How an end has to move for its line to go on by a distance; not at all where so much can't be taken away. */
function moveOn(before: Point, end: Point, distance: number): Point {
  const length = pointDistance(before, end);
  const share = length > 0 && length + distance > 0 ? distance / length : 0;
  return { x: (end.x - before.x) * share, y: (end.y - before.y) * share };
}

/** A single line that ends at the tips of its markers, as our lines do; in other programs the two may lie apart. */
export function toTips(segs: Segments, element: Element, width: number): Segments {
  const { markerStart, markerEnd } = getComputedStyle(element);
  const isOneLine = segs.length > 1 && segs.every((seg, i) => seg[0] !== 3 && (seg[0] === 0) === (i === 0));
  if (!isOneLine || (markerStart === 'none' && markerEnd === 'none')) return segs;
  const next = [...segs];

  const last = next.at(-1)!;
  const end = endOf(last);
  const isCurved = last[0] === 2;
  const on = moveOn(
    isCurved ? { x: last[3], y: last[4] } : endOf(next.at(-2)!),
    end,
    overhang(namedBy(element, markerEnd), width, false),
  );
  next[next.length - 1] = isCurved
    ? [2, last[1], last[2], last[3] + on.x, last[4] + on.y, end.x + on.x, end.y + on.y]
    : [1, end.x + on.x, end.y + on.y];

  const second = next[1]!;
  const start = endOf(next[0]!);
  const back = moveOn(
    second[0] === 2 ? { x: second[1], y: second[2] } : endOf(second),
    start,
    overhang(namedBy(element, markerStart), width, true),
  );
  next[0] = [0, start.x + back.x, start.y + back.y];
  if (second[0] === 2) {
    const [, x1, y1, ...others] = second;
    next[1] = [2, x1 + back.x, y1 + back.y, ...others];
  }
  return next;
}
