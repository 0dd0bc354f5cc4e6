/*
 * Shows the page in small with a frame around the visible part, and a row of controls for the
 * zoom. A press or drag on the picture sets the scroll in the store, and the slider and buttons
 * call zoomTo. The frame and the slider are drawn from the store and the viewport, so they also
 * follow changes made elsewhere.
 */
import { useRef } from 'preact/hooks';
import { clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Page } from '../../core/types/index.ts';
import { lastViewport, ppi, visibleRect, zoomTo } from '../../core/view/viewport.ts';
import { leaveField } from '../../ui/field-keys.ts';
import { IconButton } from '../../ui/icon-button.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { PagePicture } from './page-picture.tsx';
import './pan-zoom-pane.css';

/**
 * A factor, not an amount: from 100% the buttons ask for 125% or 80%.
 */
const STEP = 1.25;

/** The visible part of the page, as a frame over its picture. */
function ViewFrame({ page }: { page: Pick<Page, 'w' | 'h'> }) {
  // The results of these three reads are not used. They make the frame follow scroll, zoom and
  // viewport, since visibleRect takes no arguments that would show a change.
  useStoreValue(store => store.scroll);
  useStoreValue(store => store.zoom);
  useStoreValue(() => lastViewport);
  const { x, y, w, h } = visibleRect();
  const across = (length: number) => `${(length / page.w) * 100}%`;
  const down = (length: number) => `${(length / page.h) * 100}%`;
  return <div class="view-frame" style={{ left: across(x), top: down(y), width: across(w), height: down(h) }} />;
}

function ZoomRow() {
  const zoom = useStoreValue(store => store.zoom);
  const percent = Math.round(zoom * 100);
  return (
    <div class="pan-zoom-row">
      <IconButton icon="minus" tip="Zoom out" onClick={() => zoomTo(store.zoom / STEP)} />
      <input
        type="range"
        class="slider"
        min={10}
        max={400}
        value={percent}
        aria-label="Zoom"
        data-testid="pan-zoom-slider"
        onInput={event => zoomTo(Number(event.currentTarget.value) / 100)}
        onPointerUp={event => leaveField(event.currentTarget)}
      />
      <IconButton icon="plus" tip="Zoom in" onClick={() => zoomTo(store.zoom * STEP)} />
      <output>{percent}%</output>
    </div>
  );
}

function PanZoomPane() {
  const { w, h } = useStoreValue(store => store.page);
  const picture = useRef<HTMLDivElement>(null);

  /** Puts the middle of the view where the pointer is, or was when it left the page. */
  const goTo = ({ clientX, clientY }: PointerEvent) => {
    const box = picture.current!.getBoundingClientRect();
    // Pixels of the picture for one unit of the page. The height uses it as well, which holds
    // because the box is given the proportions of the page.
    const scale = box.width / w;
    // The scroll is the corner of the view, so half the visible size is taken off. With a page 10
    // wide in a box of 200 pixels, 50 pixels in is 2.5; if 5 units are visible, the scroll becomes
    // 0. Only the middle is kept on the page, so the scroll can be negative.
    store.set('scroll', {
      x: clamp((clientX - box.left) / scale, 0, w) - lastViewport.w / ppi() / 2,
      y: clamp((clientY - box.top) / scale, 0, h) - lastViewport.h / ppi() / 2,
    });
  };
  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    // The capture brings moves from outside the picture too, and it is also the sign of a drag
    // that the move handler checks.
    picture.current!.setPointerCapture(event.pointerId);
    goTo(event);
  };
  return (
    <TaskPane id="panZoom" title="Pan & Zoom">
      <div
        ref={picture}
        class="page-picture"
        style={{ '--shape': w / h }}
        data-testid="pan-zoom-page"
        onPointerDown={onPointerDown}
        onPointerMove={event => picture.current!.hasPointerCapture(event.pointerId) && goTo(event)}
      >
        <PagePicture />
        <ViewFrame page={{ w, h }} />
      </div>
      <ZoomRow />
    </TaskPane>
  );
}

registerPane({ id: 'panZoom', title: 'Pan & Zoom', icon: 'panZoom', view: PanZoomPane });
