import { centerOf } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { pointRules } from '../../registries/rules.ts';
import { connPoints, geomOf } from '../../style/geometry.ts';
import { shapeGeometry } from '../../style/shape-geometry.ts';
import type { Doc, Page, Point, Shape } from '../../types/index.ts';
import { outlineExit } from './flow-route.ts';
import { keptInBatch } from './obstacles.ts';
import { axisDir, type RoutePort } from './port.ts';

/** An end that slides stays this near to the middle of its side, as a part of the side. */
const REACH = 1 / 3;
/** Where the outline runs back by more than this for each inch along the side, it is no side: that of a diamond does less. */
const STEEPEST = 1.5;
/** Inches that an end keeps from where its side ends. */
const CORNER = 0.03;
/** Inches by which pins stand out at least. */
const PIN = 0.02;
/** As a part of the way to the next row an end moves no further, or it would seem to be between the two. */
const WITHIN = 1 / 3;

/**
 * Whether the end of a line that may end anywhere on its shape may slide along the side into line with a point ahead: where it
 * is about one of several places there, such as a row of a table, it must not seem to be about the next one.
 */
export function maySlide(
  doc: Doc,
  page: Page,
  line: Shape,
  shape: Shape,
  end: Point,
  ahead: Point,
  isUpright: boolean,
) {
  const [across, along] = isUpright ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const mayEnd = (idx: number) => pointRules.every(rule => rule(page, line, shape, idx));
  // Nearly all shapes take lines everywhere.
  if (shapeGeometry(doc, shape).cxn.every((_, idx) => mayEnd(idx))) return true;
  const onSide = connPoints(doc, page, shape).filter(({ p }) => Math.abs(p[along] - end[along]) < PIN);
  const others = onSide.filter(({ idx }) => !mayEnd(idx));
  const room = Math.min(...others.map(({ p }) => Math.abs(p[across] - end[across]) * WITHIN));
  return Math.abs(ahead[across] - end[across]) <= room;
}

/**
 * Where the end of a connector stands when it slides along its shape's side into line with a point ahead of it. Null where
 * the side ends, or where the outline runs elsewhere: the end has a place of its own there.
 */
export function slideEnd(
  doc: Doc,
  page: Page,
  shape: Shape,
  end: Point,
  ahead: Point,
  isUpright: boolean,
  reach = REACH,
) {
  const bounds = shapeBounds(page, shape);
  const center = centerOf(bounds);
  const [across, along] = isUpright ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const side = isUpright ? bounds.w : bounds.h;
  if (Math.abs(ahead[across] - center[across]) > reach * side + 1e-6) return null;
  const moved = { ...end, [across]: ahead[across] };
  const geom = geomOf(doc, shape);
  if (geom.t === 'icon') return moved;
  // Wires meet the pins of a symbol, not the box round it that nobody sees.
  if (geom.t === 'path' && geom.paths[0]?.stroke === false) return null;
  /** Nowhere, if the outline leaves a gap there. */
  const outlineAt = (place: number): number => {
    const from = { ...ahead, [across]: place };
    const exit = outlineExit(doc, page, shape, from, { ...center, [across]: place });
    return exit === from ? Infinity : exit[along];
  };
  // A pin that stands out from the outline is the only place there.
  if (Math.abs(outlineAt(end[across]) - end[along]) > PIN) return null;
  const at = outlineAt(ahead[across]);
  const by = ahead[across] - end[across];
  if (Math.abs(at - end[along]) > STEEPEST * Math.abs(by) + 1e-6) return null;
  // At its very corner a part such as a valve is hardly met.
  const next = outlineAt(ahead[across] + Math.sign(by) * CORNER);
  if (Math.abs(next - at) > 2 * STEEPEST * CORNER) return null;
  // Where a side bends, as that of a hexagon does, a line seems to have missed its middle.
  const isBent = () => Math.abs(next + outlineAt(ahead[across] - Math.sign(by) * CORNER) - 2 * at) > FLAT;
  const isMiddle = Math.abs(ahead[across] - center[across]) < 1e-6;
  return Math.abs(by) > CORNER && !isMiddle && isBent() ? null : { ...moved, [along]: at };
}

/** How far an end moves to make room for another, and the most that a flat side recedes there. */
const [BESIDE, FLAT] = [0.1, 0.02];

/** Whether two lines can end beside each other at a place of a shape: not at the corner of a diamond. */
export const hasRoomBeside = (doc: Doc, page: Page, shape: Shape, port: RoutePort): boolean =>
  port.dir !== null &&
  keptInBatch(`${shape.id} ${port.p.x} ${port.p.y} ${port.dir!.x} ${port.dir!.y}`, () =>
    findRoomBeside(doc, page, shape, port.p, port.dir!),
  );

function findRoomBeside(doc: Doc, page: Page, shape: Shape, p: Point, dir: Point): boolean {
  const out = axisDir(dir);
  const isUpright = out.x === 0;
  const aside = { x: p.x + out.x + (isUpright ? BESIDE : 0), y: p.y + out.y + (isUpright ? 0 : BESIDE) };
  const at = slideEnd(doc, page, shape, p, aside, isUpright);
  return at !== null && Math.abs(isUpright ? at.y - p.y : at.x - p.x) < FLAT;
}
