/*
 * Draws the marks by which a selection is sized, turned and adjusted, as SVG in canvas pixels. The
 * corners of the selection go to `boxPlaces`, which decides which handles there are and where, and
 * each place then becomes an element with its cursor or class. With the text block tool, a single
 * shape that is no group also gets the frame and corners of its text.
 */
import { useMemo } from 'preact/hooks';
import { apply } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { boxPlaces, selectionCorners } from './box-places.ts';
import { DiamondHandle, HANDLE_SIZE, SquareHandle } from './handle.tsx';

/**
 * In steps of 45 degrees clockwise from straight up. Opposite handles share a cursor, so four
 * names do for eight directions.
 */
const TURNS = ['ns', 'nesw', 'ew', 'nwse'];

/** The cursor of a handle, by the way in which it pulls on the screen. */
function cursorOf(center: Point, at: Point): string {
  // Screen y grows downwards, so its difference is taken the other way round to make angles run
  // counterclockwise from the right.
  const angle = (Math.atan2(center.y - at.y, at.x - center.x) * 180) / Math.PI;
  // `%` keeps the sign, hence the added 4: a handle on the left has the angle 180, so (90 - 180) /
  // 45 gives -2, which becomes 2, 'ew'.
  return `${TURNS[(((Math.round((90 - angle) / 45) % 4) + 4) % 4) as 0]}-resize`;
}

/** The handles around the selection, and those of a single selected shape. */
export function BoxHandles({ page, shapes }: { page: Page; shapes: readonly Shape[] }) {
  // These are page coordinates, which a zoom leaves valid; the pixels that `boxPlaces` makes of
  // them are worked out on each render.
  const corners = useMemo(() => selectionCorners(page, shapes), [page, shapes]);
  const { center, sizes, turn, controls } = boxPlaces(page, shapes, corners);
  const single = shapes.length === 1 && shapes[0]!.kind !== 'group' ? shapes[0]! : undefined;
  const hasTextBlock = single && store.tool === 'textBlock';
  return (
    <>
      {hasTextBlock && <TextFrame page={page} shape={single} />}
      {sizes.map(([name, at]) => (
        <g key={name} style={{ cursor: cursorOf(center, at) }}>
          <SquareHandle name={name} at={at} class={`h-size h-${name}`} size={HANDLE_SIZE} />
        </g>
      ))}
      {turn && <RotationHandle top={turn[0]} at={turn[1]} />}
      {controls.map(({ i, at }) => (
        <DiamondHandle key={i} name="ctl" index={i} at={at} class="h-ctl" tip={single?.controls?.[i]?.prompt} />
      ))}
      {hasTextBlock &&
        textCorners(page, single).map((at, i) => (
          <SquareHandle key={`tb${i}`} name={['tbnw', 'tbne', 'tbse', 'tbsw'][i]!} at={at} class="h-tb" />
        ))}
    </>
  );
}

function RotationHandle({ top, at }: { top: Point; at: Point }) {
  return (
    <>
      <line class="rot-line" x1={top.x} y1={top.y} x2={at.x} y2={at.y} />
      <circle class="handle h-rot" data-handle="rotate" cx={at.x} cy={at.y} r={5} />
    </>
  );
}

/** The corners of the rectangle in which a shape's text is laid out, in canvas pixels. */
function textCorners(page: Page, shape: Shape): Point[] {
  const { l, t, r, b } = shapeGeometry(store.renderDoc, shape).text;
  // Clockwise from the top left, the order in which `BoxHandles` names them from 'tbnw' to 'tbsw'.
  const corners = [
    { x: l, y: t },
    { x: r, y: t },
    { x: r, y: b },
    { x: l, y: b },
  ];
  const toPage = worldMatrix(page, shape);
  return corners.map(p => toScreen(apply(toPage, p)));
}

/**
 * A polygon and not a rect, since the world matrix may turn the corners. It comes before the
 * handles, which therefore lie above it.
 */
function TextFrame({ page, shape }: { page: Page; shape: Shape }) {
  const points = textCorners(page, shape).map(({ x, y }) => `${x},${y}`);
  return <polygon class="tb-box" data-handle="tbmove" points={points.join(' ')} />;
}
