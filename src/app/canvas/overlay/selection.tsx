import { useRef } from 'preact/hooks';
import { multiplyMatrix, scaleMatrix } from '../../core/geometry/matrix.ts';
import { pointsToPath, segsToPath } from '../../core/geometry/path.ts';
import { pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { cornerPoints, worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { ppi } from '../../core/view/viewport.ts';
import { lineSegs } from '../../render/plan/road.ts';
import { movedBy } from '../view/shift.ts';
import { labelOnPage } from './label-box.ts';
import { type Frame, outset } from './outset.ts';

/** Canvas pixels around what is near in which outlines are drawn too, so that they may move that far as a picture. */
const ROOM = 96;
/** Canvas pixels between a box and its outline, which covers nothing of the shape so. */
const GAP = 2;

interface Props {
  page: Page;
  ids: readonly string[];
  near: Rect;
}

interface Outlines extends Props {
  /** Path data by the class that tells how it looks. */
  paths: Record<string, string>;
  /** What the marks of lines leave out, as an area with holes; missing without labels. */
  labels?: string;
  /** How far the selection has moved since, and may move, in inches. */
  shift: Point;
  room: number;
}

/** The way of a line as it is drawn. */
const linePath = (page: Page, line: Shape): string =>
  segsToPath(lineSegs(line), multiplyMatrix(scaleMatrix(PPI), worldMatrix(page, line)));

/** The outlines of the selected shapes near the window, joined by how they look: thousands are as quick as one. */
function selectionPaths({ page, ids, near }: Props, room: number): Record<string, string> {
  const paths: Record<string, string> = {};
  const primary = ids.find(id => page.shapes[id]);
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape) continue;
    const corners = cornerPoints(page, shape);
    if (!rectsIntersect(pointsBounds(corners), near, room)) continue;
    const isLine = shape.kind === 'line';
    const kind = isLine ? 'sel-line' : ids.length === 1 ? 'sel-box' : id === primary ? 'sel-primary' : 'sel-member';
    const frame = () => pointsToPath(outset(corners as unknown as Frame, GAP / ppi()), true, PPI);
    paths[kind] = (paths[kind] ?? '') + (isLine ? linePath(page, shape) : frame());
  }
  return paths;
}

/** Of more lines than these, the marks run through the labels. */
const MOST_LABELS = 50;
const FAR = 1e6;

/** Everywhere but on the labels of the selected lines. */
function besideLabels({ page, ids }: Props): string | undefined {
  if (ids.length > MOST_LABELS) return undefined;
  const holes = ids.flatMap(id => (page.shapes[id] && labelOnPage(page, page.shapes[id])) ?? []);
  if (!holes.length) return undefined;
  const everywhere = { x: -FAR, y: -FAR, w: 2 * FAR, h: 2 * FAR };
  return [everywhere, ...holes].map(rectPath).join('');
}

function rectPath({ x, y, w, h }: Rect): string {
  const corners = [
    { x, y },
    { x: x + w, y },
    { x: x + w, y: y + h },
    { x, y: y + h },
  ];
  return pointsToPath(corners, true, PPI);
}

/** How far the whole selection has moved between two records of the page; undefined when it has changed otherwise. */
function selectionShift(ids: readonly string[], old: Page, page: Page): Point | undefined {
  let all: Point | undefined;
  for (const id of ids) {
    const [before, after] = [old.shapes[id], page.shapes[id]];
    const by = before && after && !after.parent ? movedBy(before, after) : undefined;
    if (!by) return undefined;
    all ??= by;
    if (Math.abs(by.x - all.x) > 1e-9 || Math.abs(by.y - all.y) > 1e-9) return undefined;
  }
  return all;
}

function follow(last: Outlines | undefined, props: Props): Outlines {
  const { page, ids, near } = props;
  if (last?.ids === ids && last.near === near) {
    if (last.page.shapes === page.shapes) return last;
    const by = selectionShift(ids, last.page, page);
    const shift = by && { x: last.shift.x + by.x, y: last.shift.y + by.y };
    if (shift && Math.hypot(shift.x, shift.y) < last.room) return { ...last, page, shift };
  }
  const room = ROOM / ppi();
  return { ...props, room, paths: selectionPaths(props, room), labels: besideLabels(props), shift: { x: 0, y: 0 } };
}

/** In page coordinates at zoom 1; the strokes keep their width on the screen. */
export function SelectionOutlines(props: Props) {
  const drawn = useRef<Outlines>(undefined);
  drawn.current = follow(drawn.current, props);
  const { paths, labels, shift } = drawn.current;
  const transform = `translate(${shift.x * PPI}px, ${shift.y * PPI}px)`;
  const { 'sel-line': lines, ...boxes } = paths;
  const edges = Object.values(boxes).join('');
  return (
    <svg class="selection" aria-hidden="true" style={{ '--pixel': 1 / store.zoom, transform }}>
      {labels && (
        <clipPath id="beside-labels">
          <path clip-rule="evenodd" d={labels} />
        </clipPath>
      )}
      {lines && <path class="sel-line" d={lines} clip-path={labels && 'url(#beside-labels)'} />}
      {/* On a shape of any colour the outline is seen against a light one. */}
      {edges && <path class="sel-ground" d={edges} />}
      {Object.entries(boxes).map(([kind, d]) => (
        <path key={kind} class={kind} d={d} />
      ))}
    </svg>
  );
}
