import { useLayoutEffect, useRef } from 'preact/hooks';
import { topAncestor } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import { useStore } from '../../core/store/use-store.ts';
import type { Point } from '../../core/types/index.ts';
import { renderContext } from '../../render/context.ts';
import { renderShapes } from '../../render/render-shape.tsx';
import './canvas.css';
import { canvasLayers } from './entry-points.ts';
import { ppi, zoomTo } from './viewport.ts';

/** The page of a window, in as much room as its parent gives. */
export function Canvas() {
  const { page, renderDoc, scroll, tool } = useStore();
  const element = useRef<HTMLDivElement>(null);
  const at = (event: MouseEvent): Point => {
    const box = element.current!.getBoundingClientRect();
    return { x: event.clientX - box.left, y: event.clientY - box.top };
  };

  useLayoutEffect(() => {
    const turn = (event: WheelEvent) => {
      event.preventDefault();
      if (event.ctrlKey) return zoomTo(store.zoom * 1.0015 ** -event.deltaY, at(event));
      const { x, y } = store.scroll;
      store.set('scroll', { x: x + event.deltaX / ppi(), y: y + event.deltaY / ppi() });
    };
    const canvas = element.current!;
    canvas.addEventListener('wheel', turn, { passive: false });
    return () => canvas.removeEventListener('wheel', turn);
  }, []);

  const select = (event: PointerEvent) => {
    const hit = (event.target as Element).closest('[data-sid]')?.getAttribute('data-sid');
    store.select(hit ? [topAncestor(store.docPage, hit)] : [], { toggle: event.shiftKey });
  };
  return (
    <div class={`canvas tool-${tool}`} ref={element} tabIndex={0} data-testid="canvas" onPointerDown={select}>
      <svg class="drawing" width="100%" height="100%">
        <g transform={`scale(${ppi()}) translate(${-scroll.x} ${-scroll.y})`}>
          <rect width={page.w} height={page.h} fill={page.fill ?? '#ffffff'} pointer-events="none" />
          {renderShapes(renderContext(renderDoc, page, { prefix: 'c-', hitW: 8, hitOnScreen: true }), page.root)}
        </g>
      </svg>
      {canvasLayers.map((Layer, i) => (
        <Layer key={i} />
      ))}
    </div>
  );
}
