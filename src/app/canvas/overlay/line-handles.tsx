import { apply } from '../../core/geometry/matrix.ts';
import { lerpPoint, pointInRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { type DimensionLine, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { dragMoved } from '../gesture/drag.ts';
import { DiamondHandle, SquareHandle } from './handle.tsx';
import { labelOnScreen } from './label-box.ts';

/** The side of the handles at the ends of lines and around boxes, in pixels. */
export const HANDLE_SIZE = 7;

/** Where the handle of a leg may stand, as parts of the leg, the best place first. */
const ON_LEG = [0.5, 0.35, 0.65, 0.25, 0.75, 0.15, 0.85];

/** The handles of a single selected line. */
export function LineHandles({ page, line }: { page: Page; line: Shape }) {
  const points = pageRoutePoints(page, line).map(toScreen);
  const { conn } = line;
  const inner = conn?.dynamic && conn.route === 'rightAngle' ? points.slice(1, -2) : [];
  const label = labelOnScreen(page, line);
  /** The middle of a leg, or the place nearest to it that the label leaves free. */
  const placeOn = (a: Point, b: Point) =>
    ON_LEG.map(t => lerpPoint(a, b, t)).find(at => !label || !pointInRect(label, at, HANDLE_SIZE)) ??
    lerpPoint(a, b, 0.5);
  return (
    <>
      {inner.map((p, i) => (
        <SquareHandle
          key={i}
          name="seg"
          index={i + 1}
          at={placeOn(p, points[i + 2]!)}
          class={Math.abs(p.y - points[i + 2]!.y) < 0.5 ? 'h-seg level' : 'h-seg upright'}
        />
      ))}
      {(['begin', 'end'] as const).map(
        end =>
          // Where one connector is glued, the next one may begin.
          !(conn?.[end] && store.tool === 'connector') && (
            <SquareHandle
              key={end}
              name={end}
              at={end === 'begin' ? points[0]! : points.at(-1)!}
              class={conn?.[end] ? 'h-end glued' : 'h-end'}
              size={HANDLE_SIZE}
            />
          ),
      )}
      {label && (
        <DiamondHandle
          name="label"
          at={{ x: label.x + label.w + HANDLE_SIZE, y: label.y }}
          class="h-ctl label"
          tip="Move the text"
        />
      )}
      {isDimension(line) && <DimensionHandles page={page} line={line} />}
    </>
  );
}

function DimensionHandles({ page, line }: { page: Page; line: DimensionLine }) {
  // One that is dragged would cover the value that changes with it.
  if (dragMoved()) return null;
  const toPage = parentMatrix(page, line);
  const size = effectiveStyle(store.renderDoc, line, store.theme).char.size ?? 8;
  return (
    <>
      {dimGeometry(page, line, size / 72).handles.map(({ i, pos }) => (
        <DiamondHandle key={i} name="dim" index={i} at={toScreen(apply(toPage, pos))} class="h-ctl" />
      ))}
    </>
  );
}
