/*
 * Draws the two rulers on canvases, and again when something they show changes. Each one
 * subscribes to a text made from its part of the view and the page, and to the theme; a change in
 * these, in its length or in the pixel ratio runs the effect that sizes the canvas and calls
 * drawRuler. Both share one measured box of the selection. A press on a ruler or on the corner
 * starts a drag.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { unionRect } from '../core/geometry/rect.ts';
import { keptBounds } from '../core/model/bounds.ts';
import { shapeBounds } from '../core/model/frame.ts';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { Page, Rect } from '../core/types/index.ts';
import { ppi } from '../core/view/viewport.ts';
import { run } from '../ui/commands.ts';
import { dragCorner, dragGuide } from './guide-drag.ts';
import { usePixelRatio } from './pixel-ratio.ts';
import { drawRuler, RULER, type RulerLook } from './ruler-drawing.ts';
import './rulers.css';

/**
 * Holds as long as the page and the list of ids are the same objects, so it relies on both being
 * replaced, not altered in place, when they change.
 */
let measured: { page: Page; sel: readonly string[]; bounds: Rect | null } | undefined;

/** The selection's box, measured once for both rulers. */
function selectionBounds(): Rect | null {
  const { docPage: page, sel } = store;
  if (measured?.page !== page || measured.sel !== sel) {
    // The records of a drag don't last.
    const boundsOf = store.previewing ? shapeBounds : keptBounds;
    // Ids without a shape on this page are passed over. An empty selection gives null, and no
    // strip is drawn for it.
    const bounds = sel.reduce<Rect | null>(
      (all, id) => (page.shapes[id] ? unionRect(all, boundsOf(page, page.shapes[id])) : all),
      null,
    );
    measured = { page, sel, bounds };
  }
  return measured.bounds;
}

/**
 * A canvas can't resolve CSS variables, so their values are read at each drawing, which also picks
 * up a new theme. Custom properties may keep the space after the colon, hence the trim.
 */
function rulerLook(): RulerLook {
  const style = getComputedStyle(document.documentElement);
  const value = (name: string) => style.getPropertyValue(name).trim();
  return {
    back: value('--ruler'),
    page: value('--ruler-page'),
    mark: value('--ruler-mark'),
    selection: value('--ruler-selection'),
    font: value('--font'),
  };
}

/** All that a ruler shows, as a text that changes with it. */
function shown(vertical: boolean): string {
  // A text is compared by its contents, so a new page object with the same numbers doesn't run the
  // drawing effect. The vertical ruler leaves out scroll.x, and so isn't drawn again when the view
  // moves sideways.
  const { docPage, scroll, zoom } = store;
  const { w, h, units, scale, rg } = docPage;
  const bounds = selectionBounds();
  const extent = bounds && (vertical ? [bounds.y, bounds.h] : [bounds.x, bounds.w]);
  return JSON.stringify([vertical ? [scroll.y, h] : [scroll.x, w, h], zoom, units, scale, rg, extent]);
}

function Ruler({ vertical }: { vertical: boolean }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [length, setLength] = useState(0);
  const state = useStoreValue(() => shown(vertical));
  const theme = useStoreValue(() => document.documentElement.dataset.theme);
  const ratio = usePixelRatio();

  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect;
      setLength(vertical ? height : width);
    });
    observer.observe(canvas.current!);
    return () => observer.disconnect();
  }, [vertical]);

  // `state` and `theme` aren't used inside; they stand in the dependencies only to run this again,
  // and the values come fresh from the store.
  useLayoutEffect(() => {
    const element = canvas.current!;
    const [width, height] = vertical ? [RULER, length] : [length, RULER];
    // Setting the size clears the canvas and resets its transform, so the scale has to follow and
    // doesn't add up. At ratio 1.5 a horizontal ruler 800 long gets 1200 by 30 pixels, while
    // drawRuler goes on counting in 800 by 20.
    element.width = Math.round(width * ratio);
    element.height = Math.round(height * ratio);
    const context = element.getContext('2d')!;
    context.scale(ratio, ratio);
    const bounds = selectionBounds();
    const from = vertical ? store.scroll.y : store.scroll.x;
    drawRuler(context, vertical, {
      page: store.docPage,
      from,
      ppi: ppi(),
      length,
      selection: bounds && (vertical ? [bounds.y, bounds.y + bounds.h] : [bounds.x, bounds.x + bounds.w]),
      look: rulerLook(),
    });
  }, [state, theme, length, vertical, ratio]);

  const side = vertical ? 'vertical' : 'horizontal';
  return (
    <canvas
      ref={canvas}
      class={`ruler ${side}`}
      title={`Drag to add a ${side} guide`}
      data-testid={`ruler-${side}`}
      onPointerDown={event => dragGuide(event, vertical)}
    />
  );
}

/** The rulers above and beside the page, and the square where they meet. */
export function Rulers() {
  return (
    <>
      <div
        class="ruler-corner"
        title="Drag onto the page for a guide point. Ctrl+drag moves the ruler zero point; double-click resets it."
        data-testid="ruler-corner"
        onPointerDown={dragCorner}
        onDblClick={() => run('resetRulerZero')}
      />
      <Ruler vertical={false} />
      <Ruler vertical={true} />
    </>
  );
}
