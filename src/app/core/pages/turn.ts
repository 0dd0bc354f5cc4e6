import { apply, invertMatrix, multiplyMatrix, rotateMatrix, translateMatrix } from '../geometry/matrix.ts';
import { centerOfIds } from '../model/bounds.ts';
import { parentMatrix } from '../model/frame.ts';
import { lineTurnRules, uprightRules } from '../registries/rules.ts';
import type { Matrix, Page, Point, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { liesInOneOf, withContainerMembers } from './move.ts';
import { frameStance, normalAngle, type Stance, setStance, stanceInto, stanceOutOf } from './stance.ts';

export const mayTurn = (shape: Shape): boolean => !shape.prot?.rotate && !uprightRules.some(rule => rule(shape));

/** Those of some shapes that may not turn, with all that they keep upright. */
const keptUpright = (page: Page, ids: readonly string[]): Set<string> =>
  withContainerMembers(
    page,
    ids.filter(id => page.shapes[id] && !mayTurn(page.shapes[id])),
  );

/** Whether a shape is a line that is glued at both ends. */
const onlyFollows = ({ conn }: Shape): boolean => Boolean(conn?.begin && conn.end);

/** Whether a turn of some shapes changes anything: a line that is glued at both ends only follows others. */
export function turnsAny(page: Page, shapes: readonly Shape[]): boolean {
  const staying = keptUpright(
    page,
    shapes.map(({ id }) => id),
  );
  return shapes.some(shape => !staying.has(shape.id) && !onlyFollows(shape));
}

/** Turns or mirrors a line; its glued ends go with their shapes. */
function turnLine(line: Shape, M: Matrix, turned: ReadonlySet<string>): void {
  const { begin, end, conn } = plain(line);
  const staysAt = (id: string | undefined) => id !== undefined && !turned.has(id);
  if (!staysAt(conn?.begin?.shape) && !staysAt(conn?.end?.shape)) for (const rule of lineTurnRules) rule(line, M);
  if (begin && !conn?.begin) line.begin = apply(M, begin);
  if (end && !conn?.end) line.end = apply(M, end);
}

/** The shapes with all that goes along with them, each once. */
function withContents(page: Page, ids: readonly string[]): Shape[] {
  const all = withContainerMembers(page, ids);
  return [...all].flatMap(id => {
    const shape = page.shapes[id];
    return shape && !liesInOneOf(page, shape, all) ? shape : [];
  });
}

/**
 * Turns shapes of a draft page about a page point, when missing the common centre of those that may turn; counter-clockwise.
 * Containers take along what they hold, and those that may not turn keep it.
 */
export function rotateShapes(page: Page, ids: readonly string[], degrees: number, center?: Point): void {
  if (!degrees) return;
  const staying = keptUpright(page, ids);
  const going = staying.size > 0 ? ids.filter(id => !staying.has(id)) : ids;
  const c = center ?? centerOfIds(page, staying.size > 0 ? going.filter(id => !onlyFollows(page.shapes[id]!)) : ids);
  const turn = multiplyMatrix(
    translateMatrix(c.x, c.y),
    multiplyMatrix(rotateMatrix(degrees), translateMatrix(-c.x, -c.y)),
  );
  const shapes = withContents(page, going).filter(mayTurn);
  const turned = new Set(shapes.map(({ id }) => id));
  for (const shape of shapes) {
    const M = inFrameOf(page, shape, turn);
    if (shape.kind === 'line') {
      const { conn, route } = plain(shape);
      turnLine(shape, M, turned);
      if (route && !conn?.begin && !conn?.end) shape.route = route.map(p => apply(M, p));
      continue;
    }
    Object.assign(shape, apply(M, shape));
    const { angle } = stanceOnPage(page, shape, onPage => ({ ...onPage, angle: (onPage.angle ?? 0) + degrees }));
    shape.angle = angle ?? 0;
  }
}

/** Mirrors shapes of a draft page, with what they hold: a single one about its pin, several about their common centre. */
export function flipShapes(page: Page, ids: readonly string[], horizontal: boolean): void {
  const c = centerOfIds(page, ids);
  const mirror: Matrix = horizontal ? [-1, 0, 0, 1, 2 * c.x, 0] : [1, 0, 0, -1, 0, 2 * c.y];
  const shapes = withContents(page, ids);
  const turned = new Set(shapes.map(({ id }) => id));
  for (const shape of shapes) {
    const M = inFrameOf(page, shape, mirror);
    if (shape.kind === 'line') {
      const { route } = plain(shape);
      turnLine(shape, M, turned);
      if (route) shape.route = route.map(p => apply(M, p));
      if (shape.arc) shape.arc = -shape.arc;
      continue;
    }
    if (shapes.length > 1) Object.assign(shape, apply(M, shape));
    setStance(
      shape,
      stanceOnPage(page, shape, ({ angle = 0, flipX, flipY }) => ({
        angle: normalAngle(-angle),
        flipX: horizontal ? !flipX : flipX,
        flipY: horizontal ? flipY : !flipY,
      })),
    );
  }
}

/** A change of the page as it looks from the frame that a shape lies in. */
function inFrameOf(page: Page, shape: Shape, M: Matrix): Matrix {
  if (!shape.parent) return M;
  const frame = parentMatrix(page, shape);
  return multiplyMatrix(invertMatrix(frame), multiplyMatrix(M, frame));
}

function stanceOnPage(page: Page, shape: Shape, change: (onPage: Stance) => Stance): Stance {
  const frame = frameStance(page, shape);
  return stanceInto(frame, change(stanceOutOf(frame, shape)));
}
