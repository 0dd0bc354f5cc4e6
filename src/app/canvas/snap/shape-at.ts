import { pointInRect, rectInside } from '../../core/geometry/rect.ts';
import { routeOnPage } from '../../core/model/bounds.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { allTargets, type Target } from './targets.ts';
import { LINE_REACH, type Touch, touchOf } from './touch.ts';

/** How far beside its box a shape may be touched, in inches: names stand there, and arcs bow out of it. */
const BESIDE = 1;

interface Search {
  /** The shape that the window shows there, on whatever part of it. */
  shown?: string;
  /** Whether a shape is looked for at all. */
  takes?: (shape: Shape) => boolean;
}

/**
 * The innermost shape that is meant at a page point: a click selects it, and a connector is glued to it. It is the
 * frontmost one; but where one looks through that, what is seen there is meant. A line that is only near leaves the place to
 * the shape there.
 */
export function shapeAt(doc: Doc, page: Page, p: Point, search: Search = {}): Shape | undefined {
  const found = meantAt(doc, page, p, search);
  if (found?.touch !== 'near') return found?.target.shape;
  const under = meantAt(doc, page, p, { ...search, onLines: true });
  return (under && hidesBehind(under, found.target) ? found : (under ?? found)).target.shape;
}

interface Meant {
  target: Target;
  touch: Touch;
}

/** Canvas pixels from which on a shape of thin lines has room enough to be hit beside a line. */
const ROOMY = 8 * LINE_REACH;

/** Inches from the edge of a shape at which a line ends in it, not at it. */
const INSIDE = 0.02;

/** Whether a shape is but the ground of what is near a line: it is paper for others, or one looks through it. */
function hidesBehind({ target: { shape, bounds }, touch }: Meant, line: Target): boolean {
  const { cont, kind } = shape;
  // Another line that is hit itself is meant, however far it reaches.
  if (kind === 'line') return false;
  if (cont || isChartPart(shape) || isScenery(shape) || isSpace(shape) || rectInside(line.bounds, bounds)) return true;
  return touch === 'open' && Math.min(bounds.w, bounds.h) * ppi() > ROOMY;
}

function meantAt(
  doc: Doc,
  page: Page,
  p: Point,
  { shown, takes, onLines }: Search & { onLines?: boolean },
): Meant | undefined {
  const targets = allTargets(page);
  let open: Target | undefined;
  for (let i = targets.length - 1; i >= 0; i--) {
    const target = targets[i]!;
    const { shape, bounds } = target;
    const isShown = shape.id === shown;
    if (!isShown && !pointInRect(bounds, p, BESIDE + 2 * Math.abs(shape.arc ?? 0))) continue;
    if (takes && !takes(shape)) continue;
    let touch = touchOf(doc, page, shape, p);
    // Also at the edge of a thick line.
    if (isShown && touch !== 'open') touch = 'drawn';
    if (touch === 'drawn' && endsInDot(page, shape, p)) touch = 'near';
    if (!touch || (touch === 'near' && onLines) || (open && !leavesTo(open, target, touch))) continue;
    if (touch !== 'open') return { target, touch };
    open = target;
  }
  return open && { target: open, touch: 'open' };
}

/** Whether a line ends within a small shape at a point, such as a junction: there that is meant, not one of its lines. */
const endsInDot = (page: Page, line: Shape, p: Point): boolean =>
  [line.conn?.begin, line.conn?.end].some((glue, i) => {
    const dot = glue && page.shapes[glue.shape];
    if (!dot) return false;
    const bounds = shapeBounds(page, dot);
    const isSmall = Math.min(bounds.w, bounds.h) * ppi() < ROOMY;
    return isSmall && pointInRect(bounds, p) && pointInRect(bounds, routeOnPage(page, line).at(-i)!, -INSIDE);
  });

/**
 * Whether a point where one looks through a shape is meant for another one behind it: not for the paper that both lie on, nor
 * for the room into which a door opens.
 */
const leavesTo = ({ shape, bounds }: Target, behind: Target, touch: Touch): boolean => {
  if (touch === 'open') return rectInside(behind.bounds, bounds);
  return !rectInside(bounds, behind.bounds) && !(shape.sol?.opening && isSpace(behind.shape));
};
