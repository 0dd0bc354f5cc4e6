import { useMemo } from 'preact/hooks';
import { overlayParts } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { dragKind, dragMoved } from '../gesture/drag.ts';
import type { Size } from '../view/near.ts';
import { AutoConnectArrows } from './auto-connect-arrows.tsx';
import { BoxHandles } from './box-handles.tsx';
import { CommentFlags } from './comment-flags.tsx';
import { ConnectionPoints } from './connection-points.tsx';
import { DragTip, FeedbackMarks } from './feedback-marks.tsx';
import { Guides, PageBreaks } from './guides.tsx';
import { LaneArrows } from './lane-arrows.tsx';
import { LineHandles } from './line-handles.tsx';
import './overlay.css';

/** Everything on the canvas that is no part of the drawing, in canvas pixels. */
export function CanvasOverlay({ page, size }: { page: Page; size: Size }) {
  // With their own tool, connection points are what is grabbed where handles stand too.
  const areOnTop = store.tool === 'connPoint';
  return (
    <svg class="overlay" aria-hidden="true" width={size.w} height={size.h}>
      <Guides page={page} size={size} />
      <PageBreaks page={page} />
      {!areOnTop && <ConnectionPoints page={page} />}
      <FeedbackMarks page={page} />
      {/* The handles of what is selected lie on the arrows of what is under the pointer. */}
      <AutoConnectArrows page={page} />
      <Handles page={page} />
      {areOnTop && <ConnectionPoints page={page} />}
      {overlayParts.map((Part, i) => (
        <Part key={i} page={page} />
      ))}
      <LaneArrows page={page} />
      <DragTip page={page} />
      <CommentFlags page={page} />
    </svg>
  );
}

/** Scrolling, and the drags of the handles themselves. */
const KEEPS_HANDLES = new Set(['pan', 'resize', 'rotate', 'control', 'textBlock']);

function Handles({ page }: { page: Page }) {
  const { sel, editing } = store;
  const shapes = useMemo(() => sel.flatMap(id => page.shapes[id] ?? []), [page.shapes, sel]);
  const [first] = shapes;
  if (editing || !first) return null;
  if (shapes.length === 1 && first.kind === 'line') return <LineHandles page={page} line={first} />;
  // Connectors begin where handles would be, at the sides of a shape.
  if (store.tool === 'connector') return null;
  // Handles would stand in the way of what moves, but not of what they set.
  const isBusy = dragMoved() && !KEEPS_HANDLES.has(dragKind()!);
  return isBusy ? null : <BoxHandles page={page} shapes={shapes} />;
}
