import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { rectInside } from '../core/geometry/rect.ts';
import { altTextOf } from '../core/model/alt-text.ts';
import { store } from '../core/store/store.ts';
import { useStore } from '../core/store/use-store.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Point, Rect } from '../core/types/index.ts';
import { PPI } from '../core/view/units.ts';
import { ppi, setViewport, toScreen, visibleRect } from '../core/view/viewport.ts';
import { backPages } from '../render/back-pages.ts';
import { px } from '../ui/px.ts';
import { MiniQuickShapes } from './overlay/auto-connect-arrows.tsx';
import { CanvasOverlay } from './overlay/canvas-overlay.tsx';
import { EmptyPage } from './overlay/empty-page.tsx';
import { SelectionOutlines } from './overlay/selection.tsx';
import './canvas.css';
import { canvasLayers, drawnHooks } from '../core/registries/canvas.ts';
import { useDragKeys } from './view/drag-keys.ts';
import { DropGhost } from './view/drop-ghost.tsx';
import { useFirstView } from './view/first-view.ts';
import { type Size, useNear } from './view/near.ts';
import { OutlineRule } from './view/outline-rule.tsx';
import { PageGrid } from './view/page-grid.tsx';
import { PageShapes } from './view/page-shapes.tsx';
import { pointerHandlers } from './view/pointer.ts';
import { rowDropHandlers } from './view/row-drop.ts';
import { Scrollbars } from './view/scrollbars.tsx';
import { Sheet } from './view/sheet.tsx';
import { followStencilDrags } from './view/stencil-pointer.ts';
import { usePanningKey, useWheel } from './view/wheel.ts';

const NOTHING: readonly string[] = [];

/** The page of a window, in as much room as its parent gives. */
export function Canvas() {
  const { page, renderDoc: doc, tool, fileName, editing, previewBase, liveDoc, sel, view } = useStore();
  const element = useRef<HTMLDivElement>(null);
  const size = useSize(element);
  const { near, isMoving } = useNear(page.id, size);
  const isPanning = usePanningKey();
  useWheel(element);
  useDragKeys();
  useFirstView(page, size, element, followSize);
  useEffect(() => followStencilDrags(element.current!), []);
  useEffect(() => {
    for (const hook of drawnHooks) hook();
  });

  const corner = toScreen({ x: 0, y: 0 });
  const atRest = liveDoc ? undefined : previewBase?.pages.find(({ id }) => id === page.id);
  const shown = { doc, fileName, near };
  const behind = backPages(doc, page);
  // The outline of such a box follows what is typed, with the text editor.
  const { isTextBox, textAutoHeight } = (editing && page.shapes[editing.id]?.beh) || {};
  const classes = [`canvas tool-${tool}`, store.formatPainter && 'painter', isPanning && 'panning'];
  return (
    <div
      class={classes.filter(Boolean).join(' ')}
      ref={element}
      tabIndex={0}
      role="application"
      aria-roledescription="drawing page"
      aria-label={`Drawing page ${[page.name, altTextOf(page)].filter(Boolean).join('. ')}. Tab moves between shapes; Enter edits a shape's text. F6 leads to the other parts of the window.`}
      data-testid="canvas"
      {...pointerHandlers}
      {...rowDropHandlers}
    >
      <OutlineRule />
      <div
        class="paper"
        style={{
          transform: `translate(${corner.x}px, ${corner.y}px)`,
          width: px(page.w * ppi()),
          height: px(page.h * ppi()),
          background: resolveColor(page.fill || '#ffffff', store.theme),
          boxShadow: `0 ${0.012 * ppi()}px ${0.04 * ppi()}px rgb(0 0 0 / 35%)`,
        }}
      />
      {behind.map(back => (
        <Sheet key={back.id} isMoving={isMoving} isBack>
          <PageShapes prefix={`b${back.id}-`} page={back} {...shown} />
        </Sheet>
      ))}
      {view.grid && <PageGrid page={page} size={size} isOnPaper={behind.length === 0} />}
      {page.root.length === 0 && behind.length === 0 && <EmptyPage doc={doc} page={page} />}
      <Sheet key={page.id} isMoving={isMoving}>
        <PageShapes
          prefix="c-"
          page={page}
          {...shown}
          editing={editing?.id}
          editedCell={editing?.cell}
          atRest={atRest}
          withExtras
        />
      </Sheet>
      <Sheet isMoving={isMoving} isBack>
        <SelectionOutlines page={page} ids={isTextBox && textAutoHeight ? NOTHING : sel} near={near} />
      </Sheet>
      <CanvasOverlay page={page} size={size} />
      {canvasLayers.map((Layer, i) => (
        <Layer key={i} />
      ))}
      <MiniQuickShapes page={page} />
      <Scrollbars page={atRest ?? page} size={size} />
      <DropGhost />
    </div>
  );
}

/** How large the canvas was when the view was last scrolled for it; it may have been away since, behind a slide show. */
let seenSize: Size | undefined;

/** What was in the middle stays there when a pane opens beside it or the window changes. */
function followSize({ w, h }: Size): void {
  const [dx, dy] = seenSize ? [(seenSize.w - w) / 2, (seenSize.h - h) / 2] : [0, 0];
  if (dx || dy) store.scrollPages(zoom => ({ x: dx / (PPI * zoom), y: dy / (PPI * zoom) }));
  seenSize = { w, h };
  setViewport(w, h);
}

/** How far the view then went aside for selected shapes, and where it came to: it goes back when the pane is closed. */
let aside: { by: Point; to: Point } | undefined;

/** Pixels between such shapes and the edge of the view. */
const AIR = 24;

/** How far the view has to go along one axis for something to be in sight. */
function wayTo(start: number, length: number, from: number, seen: number): number {
  const air = Math.min(AIR / ppi(), Math.max(0, seen - length) / 2);
  return start < from ? start - air - from : Math.max(0, start + length + air - from - seen);
}

function goAside(to: Rect): void {
  const seen = visibleRect();
  const by = { x: wayTo(to.x, to.w, seen.x, seen.w), y: wayTo(to.y, to.h, seen.y, seen.h) };
  if (!by.x && !by.y) return;
  store.set('scroll', { x: seen.x + by.x, y: seen.y + by.y });
  aside = { by, to: store.scroll };
}

function useSize(element: { current: HTMLElement | null }): Size {
  const [size, setSize] = useState<Size>({ w: 0, h: 0 });
  useLayoutEffect(() => {
    const canvas = element.current!;
    const measure = () => {
      const { clientWidth: w, clientHeight: h } = canvas;
      if (!w || !h) return;
      const selected = store.selectionBounds();
      const isInSight = selected && rectInside(selected, visibleRect());
      if (aside && store.scroll === aside.to) store.scroll = { x: aside.to.x - aside.by.x, y: aside.to.y - aside.by.y };
      aside = undefined;
      followSize({ w, h });
      // The pane may be there to change the selected shapes.
      if (isInSight) goAside(selected);
      setSize(old => (old.w === w && old.h === h ? old : { w, h }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(canvas);
    return () => observer.disconnect();
  }, []);
  return size;
}
