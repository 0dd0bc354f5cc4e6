import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { store } from '../../core/store/store.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { findGlue } from '../snap/glue.ts';
import { isGlueOn } from './snap-drag.ts';

/** Inches below which nothing is drawn. */
export const SHORTEST = 0.02;

/** Canvas pixels within which the ends of a drawn line find a connection point. */
const END_REACH = 6;

const lineShape = (id: string, name: string, begin: Point, end: Point): Shape => ({
  id,
  kind: 'line',
  name,
  ...pointsBounds([begin, end]),
  begin: { ...begin },
  end: { ...end },
  route: [{ ...begin }, { ...end }],
  // What is drawn isn't wired: a centre line runs over the edges of a part, not round them.
  conn: { route: 'straight', dynamic: false, jumps: false },
});

/** Puts a straight line on top of a draft page. */
export function placeLine(doc: Doc, page: Page, name: string, begin: Point, end: Point): Shape {
  const line = lineShape(nextShapeId(doc), name, begin, end);
  page.shapes[line.id] = line;
  page.root.push(line.id);
  return line;
}

/** The ends of a drawn line that are glued to nothing, since the user holds Alt there. */
export interface FreeEnds {
  begin?: boolean;
  end?: boolean;
}

/** What the end of a drawn line is glued to: the connection point that it meets, if any. */
export function endGlue(p: Point, isFree = false): ConnEnd | undefined {
  if (isFree || !isGlueOn()) return undefined;
  return findGlue(store.doc, store.docPage, p, END_REACH / ppi(), new Set(), { points: true })?.glue;
}

/** Draws a line between two page points and glues it to the connection points that it meets; bowed when it is an arc. */
export function drawLine(name: 'Line' | 'Arc', begin: Point, end: Point, free: FreeEnds = {}): void {
  const length = pointDistance(begin, end);
  if (length < SHORTEST) return;
  const glue = { begin: endGlue(begin, free.begin), end: endGlue(end, free.end) };
  store.exec(name, (draft, page) => {
    const line = placeLine(draft, page, name, begin, end);
    if (name === 'Arc') line.arc = -0.2 * length;
    if (glue.begin) line.conn!.begin = glue.begin;
    if (glue.end) line.conn!.end = glue.end;
    return [line.id];
  });
}
