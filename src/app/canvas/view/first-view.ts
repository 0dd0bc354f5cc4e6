import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { ppi } from '../../core/view/viewport.ts';
import type { Size } from './near.ts';

/** A canvas narrower than this is still being laid out. */
const NARROWEST = 50;
const ROOM = 40;

/**
 * Shows a page whole when it is turned to for the first time, or as a read drawing asks for. Before that the
 * other pages follow the size of the canvas.
 */
export function useFirstView(
  page: Page,
  size: Size,
  canvas: RefObject<HTMLElement | null>,
  follow: (size: Size) => void,
): void {
  const isReady = size.w >= NARROWEST;
  const isSeen = store.viewOf === page.id;
  useLayoutEffect(() => {
    if (!isReady || isSeen) return;
    // What comes with the page, such as the bar over a master, may have left less room than was known.
    const { clientWidth: w, clientHeight: h } = canvas.current!;
    if (!w || !h) return;
    store.viewOf = page.id;
    follow({ w, h });
    const fitting = Math.min((w - ROOM) / (page.w * PPI), (h - ROOM) / (page.h * PPI));
    const whole = { zoom: clamp(fitting, 0.1, 4), cx: page.w / 2, cy: page.h / 2 };
    const isAsked = page.view && [page.view.zoom, page.view.cx, page.view.cy].every(Number.isFinite);
    const { zoom, cx, cy } = isAsked ? page.view! : whole;
    store.zoom = clamp(zoom, 0.1, 36);
    store.scroll = { x: cx - w / 2 / ppi(), y: cy - h / 2 / ppi() };
    store.emit();
  }, [page.id, isReady, isSeen]);
}
