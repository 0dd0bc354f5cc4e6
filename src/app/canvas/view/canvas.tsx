/*
 * Draws the store's current page as a sheet of paper, its shapes, and the registered layers over
 * them. The wheel writes scroll and zoom back to the store, and a size observer reports the room
 * there is, so both lead to a new drawing with other shapes near. A press selects what lies below
 * it.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { topAncestor } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import type { Point } from '../../core/types/index.ts';
import './canvas.css';
import { ppi, setViewport, toScreen, zoomTo } from '../../core/view/viewport.ts';
import { canvasLayers } from './entry-points.ts';
import { type Size, useNear } from './near.ts';
import { PageShapes } from './page-shapes.tsx';

/** The page of a window, in as much room as its parent gives. */
export function Canvas() {
  const { page, renderDoc: doc, tool, zoom, fileName, editing, previewBase, liveDoc } = useStore();
  const element = useRef<HTMLDivElement>(null);
  // Stands in until the observer reports the element's real size.
  const [size, setSize] = useState<Size>({ w: 800, h: 600 });
  const { near, isMoving } = useNear(size);
  const at = (event: MouseEvent): Point => {
    const box = element.current!.getBoundingClientRect();
    return { x: event.clientX - box.left, y: event.clientY - box.top };
  };

  // The listener is added by hand because preventDefault needs one that isn't passive. Once is
  // enough: it reads the store and the element anew at each event.
  useLayoutEffect(() => {
    const turn = (event: WheelEvent) => {
      event.preventDefault();
      // A deltaY of -100 enlarges about 1.16 times, and 100 undoes just that, since the factors
      // multiply to 1.
      if (event.ctrlKey) return zoomTo(store.zoom * 1.0015 ** -event.deltaY, at(event));
      // Divided by the scale, so the page keeps step with the wheel at each zoom: 50 pixels at a
      // ppi of 100 scroll by 0.5.
      const { x, y } = store.scroll;
      store.set('scroll', { x: x + event.deltaX / ppi(), y: y + event.deltaY / ppi() });
    };
    const canvas = element.current!;
    canvas.addEventListener('wheel', turn, { passive: false });
    const observer = new ResizeObserver(() => {
      setSize({ w: canvas.clientWidth, h: canvas.clientHeight });
      setViewport(canvas.clientWidth, canvas.clientHeight);
    });
    observer.observe(canvas);
    return () => {
      canvas.removeEventListener('wheel', turn);
      observer.disconnect();
    };
  }, []);

  const select = (event: PointerEvent) => {
    const hit = (event.target as Element).closest('[data-sid]')?.getAttribute('data-sid');
    // A press on a member of a group selects the outermost group, and one on bare paper passes an
    // empty list.
    store.select(hit ? [topAncestor(store.docPage, hit)] : [], { toggle: event.shiftKey });
  };
  const corner = toScreen({ x: 0, y: 0 });
  const atRest = liveDoc ? undefined : previewBase?.pages.find(({ id }) => id === page.id);
  return (
    <div class={`canvas tool-${tool}`} ref={element} tabIndex={0} data-testid="canvas" onPointerDown={select}>
      <div
        class="paper"
        style={{ left: corner.x, top: corner.y, width: page.w * ppi(), height: page.h * ppi(), background: '#fff' }}
      />
      <PageShapes
        key={page.id}
        prefix="c-"
        place={{ ...corner, zoom }}
        isMoving={isMoving}
        doc={doc}
        page={page}
        fileName={fileName}
        near={near}
        editing={editing?.id}
        atRest={atRest}
        withExtras
      />
      {canvasLayers.map((Layer, i) => (
        <Layer key={i} />
      ))}
    </div>
  );
}
