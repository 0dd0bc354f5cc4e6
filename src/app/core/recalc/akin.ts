import { pairLines } from '../registries/pair-lines.ts';
import type { Conn, ConnEnd, Shape } from '../types/index.ts';

/** Whether the program alone lays a connector's way. */
export const isLaid = ({ conn }: Shape): boolean =>
  Boolean(conn?.dynamic) && conn!.route === 'rightAngle' && !conn!.manual;

/** Whether an end may lie anywhere at its shape. */
export const isFree = (end: ConnEnd | undefined): end is ConnEnd =>
  end !== undefined && end.point === undefined && !end.rel;

/** Whether a connector runs between places that it can't leave, such as the pins of chips. */
export const isHeld = ({ conn }: Shape): boolean => !isFree(conn?.begin) && !isFree(conn?.end);

/**
 * Lines of one kind that leave one shape, or lead to one, may share their way; not so two between the same shapes, nor
 * loops, nor a message and a flow. Lines that join pairs never do.
 */
export const isAkin = ({ conn: a, master: kind }: Shape, { conn: b, master: other }: Shape): boolean =>
  kind === other &&
  !pairLines.has(kind ?? '') &&
  isOneEnd(a?.begin, b?.begin) !== isOneEnd(a?.end, b?.end) &&
  !isLoop(a) &&
  !isLoop(b);

const isLoop = (conn: Conn | undefined): boolean => conn?.begin !== undefined && conn.begin.shape === conn.end?.shape;

/** Whether one line leaves the shape that another leads to. */
export const goesOnAs = ({ conn: a }: Shape, { conn: b }: Shape): boolean =>
  a?.end !== undefined && a.end.shape === b?.begin?.shape;

/** Whether two ends are at one shape, and not held at different places of it, such as the rows of a table. */
function isOneEnd(a: ConnEnd | undefined, b: ConnEnd | undefined): boolean {
  if (a === undefined || a.shape !== b?.shape) return false;
  const [p, q] = [a, b].map(({ point, rel }) => point ?? (rel && `${rel.x} ${rel.y}`));
  return p === undefined || q === undefined || p === q;
}
