import { pointDistance } from '../geometry/rect.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { ConnEnd, ConnPoint, Doc, Page, Point } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { ontoOutline } from './new-outline.ts';
import { followCells, withoutRow } from './rename-cells.ts';

/**
 * Deletes a connection point of a shape, counted from 0, on a draft page. What was glued to it is glued to the shape as a
 * whole; glue and formulas follow the points behind it, which move up by one.
 */
export function deleteConnPoint(doc: Doc, page: Page, id: string, index: number): void {
  const target = page.shapes[id];
  const now = plain(page);
  const points = target ? shapeGeometry(plain(doc), now.shapes[id]!).cxn : [];
  if (!target || !points[index]) return;
  target.conns = points.filter((_point, at) => at !== index).map(point => deepCopy(point));

  for (const other of gluedTo(now, id)) {
    const shape = page.shapes[other]!;
    for (const end of [shape.conn?.begin, shape.conn?.end, shape.oneD?.begin, shape.oneD?.end]) {
      if (end?.shape === id) forgetPoint(end, index);
    }
    if (shape.glue2d?.shape !== id) continue;
    if (shape.glue2d.point === index) delete shape.glue2d;
    else if (shape.glue2d.point > index) shape.glue2d.point--;
  }

  const { rename, gone } = withoutRow(/^(Connections\.(?:X|Y|DirX|DirY|Type))(\d+)$/i, index + 1);
  followCells(doc, page, { t: 'shape', s: target }, rename, gone);
}

/**
 * Keeps what is glued to connection points of a shape of a draft page at them, when the shape got others from its master.
 * What was at a point that is gone ends at the same place of the shape: as a whole, that would lead to another point.
 */
export function followPoints(doc: Doc, page: Page, id: string, was: readonly ConnPoint[]): void {
  const now = plain(page.shapes[id]!);
  const { cxn, paths } = shapeGeometry(doc, now);
  const numbers = newNumbers(was, cxn);
  if (numbers.every((number, at) => number === at)) return;
  const [w, h] = [now.w || 1, now.h || 1];
  const placeOf = ({ x, y, dir }: ConnPoint): Point => {
    const outline = paths.map(({ segs }) => segs);
    const at = ontoOutline({ x: x * w, y: y * h }, dir, outline);
    return { x: at.x / w, y: at.y / h };
  };
  for (const other of gluedTo(plain(page), id)) {
    const shape = page.shapes[other]!;
    for (const end of [shape.conn?.begin, shape.conn?.end, shape.oneD?.begin, shape.oneD?.end, shape.glue2d]) {
      if (end?.shape !== id || end.point === undefined) continue;
      const [point, number] = [was[end.point], numbers[end.point]];
      if (number !== undefined) end.point = number;
      else if (end === shape.glue2d) delete shape.glue2d;
      else {
        delete (end as ConnEnd).point;
        if (point) (end as ConnEnd).rel = placeOf(point);
      }
    }
  }
}

/**
 * Points are known by their names, else by their places. One that was moved looks the same way, stands in its row between
 * the same others, and isn't far away: any other one is new, and nothing was ever in it.
 */
function newNumbers(was: readonly ConnPoint[], is: readonly ConnPoint[]): (number | undefined)[] {
  const numbers: (number | undefined)[] = was.map(() => undefined);
  // A file that was read again may have lost the names.
  const hasNames = is.some(({ name }) => name !== undefined && was.some(point => point.name === name));
  const isNamed = ({ name }: ConnPoint) => hasNames && name !== undefined;
  const isHere = (a: ConnPoint, b: ConnPoint) => (isNamed(a) ? a.name === b.name : pointDistance(a, b) < SAME_PLACE);
  const looksSame = ({ dir: a }: ConnPoint, { dir: b }: ConnPoint) => (a && b ? pointDistance(a, b) < 0.1 : !a === !b);
  const isInRow = (at: number, number: number) =>
    numbers.every((other, i) => other === undefined || i === at || other < number === i < at);
  const pairs = was.flatMap((point, at) =>
    is.map((other, number) => ({ point, at, other, number, away: pointDistance(point, other) })),
  );
  pairs.sort((a, b) => a.away - b.away);
  const match = (isOne: (pair: (typeof pairs)[0]) => boolean) => {
    for (const pair of pairs) {
      const { at, number } = pair;
      if (numbers[at] === undefined && !numbers.includes(number) && isOne(pair)) numbers[at] = number;
    }
  };
  match(({ point, other }) => isHere(point, other));
  match(
    ({ point, at, other, number, away }) =>
      !isNamed(point) && away < MOVED && looksSame(point, other) && isInRow(at, number),
  );
  return numbers;
}

/** Fractions of a box by which a point may have been moved at most. */
const MOVED = 0.51;

/** Fractions of a box by which one place may seem two. */
const SAME_PLACE = 1e-3;

/** Shapes with an end or a side at a connection point of the given one. */
const gluedTo = (page: Page, id: string): string[] =>
  Object.values(page.shapes)
    .filter(({ conn, oneD, glue2d }) =>
      [conn?.begin, conn?.end, oneD?.begin, oneD?.end, glue2d].some(
        end => end?.shape === id && end.point !== undefined,
      ),
    )
    .map(shape => shape.id);

function forgetPoint(end: ConnEnd, index: number): void {
  if (end.point === index) delete end.point;
  else if (end.point !== undefined && end.point > index) end.point--;
}
