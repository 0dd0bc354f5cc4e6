import { centerOf, unionRect } from '../geometry/rect.ts';
import { boundsOfIds } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { goingAlong, type LayoutGraph } from './graph.ts';
import { lineRoom } from './line-room.ts';
import { linesThrough } from './parts-in-lines.ts';
import { segmentBounds } from './segments.ts';

/**
 * The boxes of shapes with what goes along with them, and of containers with what sticks out of them. The shapes stand in the
 * middle of theirs, or all as far beside it: not where lines leave them on all sides, nor in lanes.
 */
export function boxesOf(doc: Doc, page: Page, { nodeIds, hanging }: LayoutGraph, mayStandAside: boolean): Rect[] {
  const room = lineRoom(page, nodeIds);
  const spans = spansOf(doc, page, { nodeIds, hanging });
  const aside = mayStandAside ? commonShift(spans) : 0;
  return nodeIds.map((id, i) => {
    const { middle, all } = spans[i]!;
    // As much room on the other sides, so that connectors run straight from one shape's middle to the next.
    const x = middle.x + aside;
    const w = 2 * (Math.max(x - all.x, all.x + all.w - x) + (room.get(id) ?? 0));
    const h = 2 * Math.max(middle.y - all.y, all.y + all.h - middle.y);
    return { x: x - w / 2, y: middle.y - h / 2, w, h };
  });
}

interface Span {
  middle: Point;
  all: Rect;
}

/** The spans of shapes; the middle of a valve is where its pipe runs through it. */
function spansOf(doc: Doc, page: Page, { nodeIds, hanging }: Pick<LayoutGraph, 'nodeIds' | 'hanging'>): Span[] {
  const through = linesThrough(doc, page, nodeIds);
  return nodeIds.map(id => {
    const { middle, all } = spanOf(doc, page, page.shapes[id]!, hanging.get(id) ?? []);
    return { middle: { ...middle, ...through.get(id) }, all };
  });
}

/** The middle of a shape with what goes along, and the box of that with all that it shows beside itself. */
function spanOf(doc: Doc, page: Page, shape: Shape, lines: readonly string[]): Span {
  const others = [...(shape.cont?.members ?? []), ...goingAlong(page, shape)];
  const box = unionRect(shapeBounds(page, shape), boundsOfIds(page, others));
  const texts = unionRect(slots.besideBounds?.(doc, page, shape) ?? null, segmentBounds(doc, page, shape));
  const beside = unionRect(texts, boundsOfIds(page, lines));
  return { middle: centerOf(box), all: unionRect(box, beside) };
}

/** How far all shapes stand left of the middle of their room: most show their data on the same side. */
function commonShift(spans: readonly Span[]): number {
  const shifts = spans.map(({ middle, all }) => centerOf(all).x - middle.x).sort((a, b) => a - b);
  return shifts[Math.floor(shifts.length / 2)] ?? 0;
}

/** Inches from the top of arranged boxes to the first shape, or what one shows above itself. */
export function blankAbove(doc: Doc, page: Page, graph: LayoutGraph, offsets: readonly Point[]) {
  const tops = spansOf(doc, page, graph).map(({ middle, all }, i) => offsets[i]!.y + all.y - middle.y);
  const top = Math.min(...tops);
  return top > 1e-9 ? top : 0;
}
