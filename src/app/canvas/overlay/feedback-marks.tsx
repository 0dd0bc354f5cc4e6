/*
 * Draws the passing marks of a gesture from the shared `overlay` state, which the gesture code
 * owns and this code only reads. Page coordinates go through `toScreen` right before drawing, so
 * sizes such as the 10 pixels of a glue point stay the same at each zoom. `FeedbackMarks` shows
 * targets, guides and the rubber band, while `DragTip` is a separate component that follows the
 * pointer, so that other marks can be drawn between the two.
 */
import { pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { fmtAngle, toUnits } from '../../core/view/units.ts';
import { ppi, toScreen } from '../../core/view/viewport.ts';
import { numberText } from '../../lib/region.ts';
import { type Feedback, overlay } from '../gesture/feedback.ts';
import { pointer } from '../gesture/hover.ts';

/** The points of a polygon or polyline in canvas pixels. */
const screenPoints = (points: readonly Point[]): string =>
  points
    .map(toScreen)
    .map(({ x, y }) => `${x},${y}`)
    .join(' ');

/**
 * Gives undefined without an id, and also when the page has no such shape, so a stale id draws
 * nothing.
 */
const cornersOf = (page: Page, id: string | undefined): string | undefined => {
  const shape = id === undefined ? undefined : page.shapes[id];
  return shape && screenPoints(cornerPoints(page, shape));
};

/** What a gesture shows while it goes on. */
export function FeedbackMarks({ page }: { page: Page }) {
  const { glue, listBar, container, dropConnector, snap, guides, rubber } = overlay;
  const glued = cornersOf(page, glue?.shape);
  const taking = cornersOf(page, container);
  // As it was: the line may give way to what is dragged.
  const split = cornersOf(store.committedPage, dropConnector);
  // A glue target may have no point of its own; then only the outline of its shape is shown.
  const gluePoint = glue?.point && toScreen(glue.point);
  return (
    <>
      {glued && <polygon class="glue-shape" points={glued} />}
      {gluePoint && <rect class="glue-point" x={gluePoint.x - 5} y={gluePoint.y - 5} width={10} height={10} />}
      {listBar && <ListBar a={toScreen(listBar.a)} b={toScreen(listBar.b)} />}
      {taking && <polygon class="container-hl" points={taking} />}
      {split && <polyline class="drop-connector" points={split} />}
      {snap && <SnapMark at={toScreen(snap.p)} label={snap.label} />}
      {guides?.map(({ x1, y1, x2, y2, kind }, i) => {
        const [a, b] = [toScreen({ x: x1, y: y1 }), toScreen({ x: x2, y: y2 })];
        return (
          <line key={i} class={kind === 'space' ? 'dyn-space' : 'dyn-align'} x1={a.x} y1={a.y} x2={b.x} y2={b.y} />
        );
      })}
      {rubber && <RubberBand {...rubber} />}
    </>
  );
}

function ListBar({ a, b }: { a: Point; b: Point }) {
  return (
    <>
      <line class="list-bar" data-testid="list-bar" x1={a.x} y1={a.y} x2={b.x} y2={b.y} />
      <circle class="list-bar-end" cx={a.x} cy={a.y} r={3} />
      <circle class="list-bar-end" cx={b.x} cy={b.y} r={3} />
    </>
  );
}

/**
 * The square is turned by 45 degrees about its own middle to make a diamond; without the middle,
 * `rotate` would swing it about the canvas origin.
 */
function SnapMark({ at: { x, y }, label }: { at: Point; label?: string }) {
  return (
    <g class="snap-mark" data-testid="snap-mark">
      <rect x={x - 4} y={y - 4} width={8} height={8} transform={`rotate(45 ${x} ${y})`} />
      {label && (
        <text x={x + 9} y={y - 8}>
          {label}
        </text>
      )}
    </g>
  );
}

function RubberBand({ kind, pts }: NonNullable<Feedback['rubber']>) {
  // Ink is handled first because it needs its whole path and the look of the pen. Its width
  // follows the pixels per inch but stays at least 1: a width of 0.5 at 96 per inch gives 0.67,
  // drawn as 1.
  if (kind === 'ink') {
    const { color, opacity, width } = store.inkPen;
    return (
      <polyline
        class="rubber-ink"
        points={screenPoints(pts)}
        stroke={resolveColor(color, store.theme)}
        stroke-opacity={opacity}
        stroke-width={Math.max(1, (width / 72) * ppi())}
      />
    );
  }
  // The first two points span the simple kinds. With fewer than two, nothing is drawn, not even a
  // lasso.
  const [a, b] = pts.slice(0, 2).map(toScreen);
  if (!a || !b) return null;
  // A drag may go up or to the left, and SVG takes no negative width or height, so the bounds put
  // the corners in order.
  const { x, y, w, h } = pointsBounds([a, b]);
  switch (kind) {
    case 'marquee':
    case 'rect':
      return <rect class={kind === 'rect' ? 'rubber' : 'marquee'} x={x} y={y} width={w} height={h} />;
    case 'ellipse':
      return <ellipse class="rubber" cx={x + w / 2} cy={y + h / 2} rx={w / 2} ry={h / 2} />;
    case 'line':
      // Uses the points themselves, since the bounds no longer tell which diagonal was drawn.
      return <line class="rubber" x1={a.x} y1={a.y} x2={b.x} y2={b.y} />;
    default:
      // Other kinds follow their full list of points, not just the first two.
      return <polyline class={kind === 'lasso' ? 'marquee' : 'rubber'} points={screenPoints(pts)} />;
  }
}

/** What is being set, beside the pointer: the size, the angle or something else. */
export function DragTip({ page }: { page: Page }) {
  const { size, angle, tip } = overlay;
  const { at } = pointer;
  const short = (inches: number) => numberText(toUnits(page, inches), 2);
  const degrees = angle === undefined ? undefined : fmtAngle(angle, 0);
  // `??` lets an explicit tip win over the angle and the angle over the size. An angle of 0 is
  // still shown, while an empty tip hides the label.
  const text = tip ?? degrees ?? (size && `${short(size.w)} × ${short(size.h)}`);
  if (!at || !text) return null;
  // SVG doesn't fit a rect to its text, so the width is estimated at 7 pixels a character plus 12:
  // ten characters give 82.
  const width = 7 * text.length + 12;
  return (
    <g class="drag-tip">
      <rect x={at.x + 14} y={at.y + 16} width={width} height={20} rx={3} />
      <text x={at.x + 14 + width / 2} y={at.y + 30} text-anchor="middle">
        {text}
      </text>
    </g>
  );
}
