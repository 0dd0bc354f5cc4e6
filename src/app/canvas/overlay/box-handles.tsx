import { useMemo } from 'preact/hooks';
import { apply } from '../../core/geometry/matrix.ts';
import { lerpPoint, pointDistance, rectInside, unionRect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { cornerPoints, shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { turnsAny } from '../../core/pages/turn.ts';
import { store } from '../../core/store/store.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Page, Point, Protection, Shape } from '../../core/types/index.ts';
import { toPage, toScreen } from '../../core/view/viewport.ts';
import { shapeAt } from '../snap/shape-at.ts';
import { DiamondHandle, SquareHandle } from './handle.tsx';
import { HANDLE_SIZE } from './line-handles.tsx';
import { type Frame, outset } from './outset.ts';

/** Sides shorter than this have no handle in their middle. */
const SHORT_SIDE = 24;
/** How far the handles of a short side stand outside it. */
const OUTSIDE = HANDLE_SIZE;
/** From the top side to the handle that turns. */
const ROTATION_ARM = 22;

const TURNS = ['ns', 'nesw', 'ew', 'nwse'];

/** The cursor of a handle, by the way in which it pulls on the screen. */
function cursorOf(center: Point, at: Point): string {
  const angle = (Math.atan2(center.y - at.y, at.x - center.x) * 180) / Math.PI;
  return `${TURNS[(((Math.round((90 - angle) / 45) % 4) + 4) % 4) as 0]}-resize`;
}

/** The handles around the selection, and those of a single selected shape. */
export function BoxHandles({ page, shapes }: { page: Page; shapes: readonly Shape[] }) {
  const single = shapes.length === 1 ? shapes[0]! : undefined;
  const corners = useMemo(() => (single ? cornerPoints(page, single) : boxCorners(page, shapes)), [page, shapes]);
  const own = corners.map(toScreen) as unknown as Frame;
  const frame = roomy(own);
  // Between others, such as in a stack, the handles of a flat shape stand at its ends.
  const isTaken = (at: Point) => pointDistance(frame[0], own[0]) > 1 && isOnNeighbour(page, shapes, at);
  const hasOwn = single && single.kind !== 'group';
  const isFixed = shapes.every(({ beh, prot }) => beh?.noResize || (prot?.width && prot.height));
  const turns = useMemo(() => turnsAny(page, shapes), [page, shapes]);
  return (
    <>
      {hasOwn && store.tool === 'textBlock' && <TextFrame page={page} shape={single} />}
      {!isFixed && <SizeHandles frame={frame} fixed={single?.prot} ends={besideEnds(own)} isTaken={isTaken} />}
      {turns && !isTaken(rotationPlace(frame)) && <RotationHandle frame={frame} />}
      {hasOwn && <OwnHandles page={page} shape={single} />}
    </>
  );
}

/** A frame around what is so small on the screen that its handles would leave nothing to take hold of. */
function roomy(frame: Frame): Frame {
  const [nw, ne, , sw] = frame;
  const room = (side: number) => (side < SHORT_SIDE ? OUTSIDE : 0);
  const [dx, dy] = [room(pointDistance(nw, ne)), room(pointDistance(nw, sw))];
  return dx || dy ? outset(frame, dx, dy) : frame;
}

/** Whether a handle outside the selection would lie on a shape beside it, which then could not be taken hold of. */
function isOnNeighbour(page: Page, shapes: readonly Shape[], at: Point): boolean {
  const there = shapeAt(store.renderDoc, page, toPage(at), { takes: ({ kind }) => kind !== 'line' });
  const own = shapes.map(shape => shapeBounds(page, shape));
  // What lies under the whole selection is no neighbour of it.
  return (
    there !== undefined &&
    !shapes.some(({ id }) => id === there.id) &&
    !own.every(box => rectInside(box, shapeBounds(page, there), 0.01))
  );
}

/** The corners of a small shape beside its short sides, as far as two have room there. */
function besideEnds([nw, ne, se, sw]: Frame): Frame {
  const sides = [pointDistance(nw, ne), pointDistance(nw, sw)];
  const [dx, dy] = sides.map(side => (side < SHORT_SIDE ? Math.max(0, (HANDLE_SIZE + 2 - side) / 2) : OUTSIDE));
  return outset([nw, ne, se, sw], dx!, dy!);
}

function boxCorners(page: Page, shapes: readonly Shape[]): Point[] {
  const { x, y, w, h } = shapes.map(shape => keptBounds(page, shape)).reduce((all, box) => unionRect(all, box));
  return [
    { x, y },
    { x: x + w, y },
    { x: x + w, y: y + h },
    { x, y: y + h },
  ];
}

interface SizeHandlesProps {
  frame: Frame;
  /** Where the corners stand when others lie at those of the frame. */
  ends: Frame;
  isTaken(at: Point): boolean;
  fixed?: Protection | undefined;
}

/** On a flat shape that keeps its height only the ends do something; the same for a narrow one that keeps its width. */
function SizeHandles({ frame, ends, isTaken, fixed = {} }: SizeHandlesProps) {
  const [nw, ne, se, sw] = frame;
  const [nwEnd, neEnd, seEnd, swEnd] = frame.some(isTaken) ? ends : frame;
  const center = lerpPoint(nw, se, 0.5);
  const isNarrow = pointDistance(nw, ne) < SHORT_SIDE;
  const isFlat = pointDistance(nw, sw) < SHORT_SIDE;
  const hasEndsOnly = (isFlat && fixed.height) || (isNarrow && fixed.width);
  const hasTop = hasEndsOnly ? fixed.width : !isNarrow;
  const hasSides = hasEndsOnly ? fixed.height : !isFlat;
  const places: [string, Point, boolean | undefined][] = [
    ['nw', nwEnd, !hasEndsOnly],
    ['n', lerpPoint(nw, ne, 0.5), hasTop],
    ['ne', neEnd, !hasEndsOnly],
    ['e', lerpPoint(ne, se, 0.5), hasSides],
    ['se', seEnd, !hasEndsOnly],
    ['s', lerpPoint(sw, se, 0.5), hasTop],
    ['sw', swEnd, !hasEndsOnly],
    ['w', lerpPoint(nw, sw, 0.5), hasSides],
  ];
  return (
    <>
      {places.map(
        ([name, at, isShown]) =>
          isShown &&
          (name.length > 1 || !isTaken(at)) && (
            <g key={name} style={{ cursor: cursorOf(center, at) }}>
              <SquareHandle name={name} at={at} class={`h-size h-${name}`} size={HANDLE_SIZE} />
            </g>
          ),
      )}
    </>
  );
}

function rotationPlace([nw, ne, se, sw]: Frame): Point {
  const top = lerpPoint(nw, ne, 0.5);
  const bottom = lerpPoint(sw, se, 0.5);
  const length = pointDistance(top, bottom);
  const up = length ? { x: (top.x - bottom.x) / length, y: (top.y - bottom.y) / length } : { x: 0, y: -1 };
  return { x: top.x + up.x * ROTATION_ARM, y: top.y + up.y * ROTATION_ARM };
}

function RotationHandle({ frame }: { frame: Frame }) {
  const top = lerpPoint(frame[0], frame[1], 0.5);
  const at = rotationPlace(frame);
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
  const corners = [
    { x: l, y: t },
    { x: r, y: t },
    { x: r, y: b },
    { x: l, y: b },
  ];
  const toPage = worldMatrix(page, shape);
  return corners.map(p => toScreen(apply(toPage, p)));
}

function TextFrame({ page, shape }: { page: Page; shape: Shape }) {
  const points = textCorners(page, shape).map(({ x, y }) => `${x},${y}`);
  return <polygon class="tb-box" data-handle="tbmove" points={points.join(' ')} />;
}

/** What adjusts the outline of a shape, and the corners of its text block. */
function OwnHandles({ page, shape }: { page: Page; shape: Shape }) {
  const doc = store.renderDoc;
  const toPage = worldMatrix(page, shape);
  const { handles } = shapeGeometry(doc, shape);
  const hasControls = shape.controls || geomOf(doc, shape).t === 'preset';
  return (
    <>
      {hasControls &&
        handles.map(({ i, pos }) => (
          <DiamondHandle
            key={i}
            name="ctl"
            index={i}
            at={toScreen(apply(toPage, pos))}
            class="h-ctl"
            tip={shape.controls?.[i]?.prompt}
          />
        ))}
      {store.tool === 'textBlock' &&
        textCorners(page, shape).map((at, i) => (
          <SquareHandle key={`tb${i}`} name={['tbnw', 'tbne', 'tbse', 'tbsw'][i]!} at={at} class="h-tb" />
        ))}
    </>
  );
}
