/*
 * Draws the canvas's two scrollbars and scrolls the view when a thumb is dragged. Scrollbars
 * measures in inches what can be scrolled and what is seen; Scrollbar turns one axis of that into
 * pixels of its track. A drag writes store.scroll, from which the thumb's place is worked out
 * again.
 */
import { useMemo } from 'preact/hooks';
import { unionRect } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { ppi, scrollExtents } from '../../core/view/viewport.ts';
import { followPointer } from '../../ui/follow-pointer.ts';
import { px } from '../../ui/px.ts';
import type { Size } from './near.ts';

/** Pixels that the two bars leave to each other, and the shortest thumb. */
const CORNER = 14;
const SHORTEST = 30;

/** The two scrollbars; `page` is the page at rest, which doesn't change during a drag. */
export function Scrollbars({ page, size: { w, h } }: { page: Page; size: Size }) {
  const extents = useMemo(() => scrollExtents(page), [page.shapes, page.w, page.h]);
  const { scroll } = store;
  const seen = { x: scroll.x, y: scroll.y, w: w / ppi(), h: h / ppi() };
  // The view may lie beyond the extents; with it in the range, the offset can't be negative nor
  // seen exceed the range.
  const range = unionRect(extents, seen);
  return (
    <>
      <Scrollbar axis="x" track={w - CORNER} start={range.x} range={range.w} from={seen.x} seen={seen.w} />
      <Scrollbar axis="y" track={h - CORNER} start={range.y} range={range.h} from={seen.y} seen={seen.h} />
    </>
  );
}

interface Props {
  axis: 'x' | 'y';
  /** Pixels. */
  track: number;
  /** Inches. */
  start: number;
  range: number;
  from: number;
  seen: number;
}

function Scrollbar({ axis, track, start, range, from, seen }: Props) {
  // With a range of 20 in, 5 in seen and a track of 400 px, the thumb is 100 px long.
  const length = Math.max(SHORTEST, (seen / range) * track);
  const offset = ((from - start) / range) * track;
  const placeOf = ({ clientX, clientY }: PointerEvent) => (axis === 'x' ? clientX : clientY);
  const drag = (press: PointerEvent) =>
    followPointer(press, {
      move: event => {
        const by = placeOf(event) - placeOf(press);
        // Counts from the press with that render's from, range and track, so moves don't add up
        // and a range that grows meanwhile doesn't change the pace.
        store.set('scroll', { ...store.scroll, [axis]: from + (by * range) / track });
      },
    });
  return (
    <div class={`scrollbar ${axis === 'x' ? 'across' : 'down'}`} data-own-pointer aria-hidden="true">
      <div
        class="thumb"
        style={axis === 'x' ? { left: px(offset), width: px(length) } : { top: px(offset), height: px(length) }}
        onPointerDown={drag}
      />
    </div>
  );
}
