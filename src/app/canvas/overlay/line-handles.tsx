/*
 * Draws what can be dragged on one selected line: squares at its ends and on its inner legs, a
 * diamond for its text and more diamonds for a dimension. Most positions come from `linePlaces` in
 * canvas pixels, while those of a dimension are worked out here from its geometry. With the
 * connector tool, an end that is glued or lies on another line gets no handle, so that a press
 * there can begin a new connector.
 */
import { apply } from '../../core/geometry/matrix.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { inflateRect } from '../../core/geometry/rect.ts';
import { routeOnPage } from '../../core/model/bounds.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { type DimensionLine, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { dragMoved } from '../gesture/drag.ts';
import { snapTargets } from '../snap/targets.ts';
import { DiamondHandle, HANDLE_SIZE, SquareHandle } from './handle.tsx';
import { linePlaces } from './line-places.ts';

/** Inches within which an end lies on another line. */
const ON_LINE = 0.01;

/**
 * The search box around the end finds candidates by area; the distance to their drawn route then
 * decides. The line itself is left out, or it would match at once.
 */
function isOnOther(page: Page, line: Shape, end: 'begin' | 'end'): boolean {
  const at = routeOnPage(page, line).at(end === 'begin' ? 0 : -1)!;
  const near = snapTargets(page, inflateRect({ ...at, w: 0, h: 0 }, ON_LINE), new Set([line.id]));
  return near.some(({ shape }) => shape.kind === 'line' && distanceToPolyline(at, routeOnPage(page, shape)) < ON_LINE);
}

/** The handles of a single selected line. */
export function LineHandles({ page, line }: { page: Page; line: Shape }) {
  // `legs` begins with the second leg, hence index i + 1: a route of five points has four legs,
  // and those numbered 1 and 2 get handles.
  const { ends, legs, label } = linePlaces(page, line);
  const { conn } = line;
  return (
    <>
      {legs.map(({ at, isLevel }, i) => (
        <SquareHandle key={i} name="seg" index={i + 1} at={at} class={isLevel ? 'h-seg level' : 'h-seg upright'} />
      ))}
      {(['begin', 'end'] as const).map(
        end =>
          // Where one connector begins on a shape or a line, the next one may begin.
          !(store.tool === 'connector' && (conn?.[end] || isOnOther(page, line, end))) && (
            <SquareHandle
              key={end}
              name={end}
              at={ends[end]}
              class={conn?.[end] ? 'h-end glued' : 'h-end'}
              size={HANDLE_SIZE}
            />
          ),
      )}
      {label && <DiamondHandle name="label" at={label} class="h-ctl label" tip="Move the text" />}
      {isDimension(line) && <DimensionHandles page={page} line={line} />}
    </>
  );
}

function DimensionHandles({ page, line }: { page: Page; line: DimensionLine }) {
  // One that is dragged would cover the value that changes with it.
  if (dragMoved()) return null;
  // Handle positions are in the coordinates of the line's parent, so they pass through the page
  // before the screen.
  const toPage = parentMatrix(page, line);
  // Text size is in points, 72 to the inch: the fallback of 8 becomes about 0.11 inches.
  const size = effectiveStyle(store.renderDoc, line, store.theme).char.size ?? 8;
  return (
    <>
      {dimGeometry(page, line, size / 72).handles.map(({ i, pos }) => (
        <DiamondHandle key={i} name="dim" index={i} at={toScreen(apply(toPage, pos))} class="h-ctl" />
      ))}
    </>
  );
}
