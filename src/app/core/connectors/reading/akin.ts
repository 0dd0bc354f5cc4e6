import { pointDistance } from '../../geometry/rect.ts';
import { pairLines, pipedTemplates, pipes } from '../../registries/pair-lines.ts';
import type { Conn, ConnEnd, Doc, Shape } from '../../types/index.ts';

/** Whether the program alone lays a connector's way. */
export const isLaid = ({ conn }: Shape): boolean =>
  Boolean(conn?.dynamic) && conn!.route === 'rightAngle' && !conn!.manual;

/** Whether an end may lie anywhere at its shape. */
export const isFree = (end: ConnEnd | undefined): end is ConnEnd =>
  end !== undefined && end.point === undefined && !end.rel;

/** Whether a connector runs between places that it can't leave, such as the pins of chips. */
export const isHeld = ({ conn }: Shape): boolean => !isFree(conn?.begin) && !isFree(conn?.end);

/** Masters of lines that differ only in the marks at their ends, such as relationships: by their ids what they are together. */
export const families = new Map<string, string>();

/** Whether two lines are of one kind to who follows them. */
export const areOfOneKind = ({ master: a = '' }: Shape, { master: b = '' }: Shape): boolean =>
  a === b || (families.has(a) && families.get(a) === families.get(b));

/**
 * Lines of one kind that leave one shape or one place of a line, or lead to one, may share their way; not so two between the
 * same shapes, nor loops, nor a message and a flow. Lines that join pairs never do, and pipes only where they are joined.
 */
export const isAkin = ({ template = '' }: Doc, line: Shape, other: Shape): boolean => {
  const isPiped = pipes.has(line.master ?? '') || pipedTemplates.has(template);
  const isSame = (side: Side) =>
    isOneEnd(line, other, side) && !(isPiped && (isFree(line.conn![side]) || isFree(other.conn![side])));
  return (
    areOfOneKind(line, other) &&
    !pairLines.has(line.master ?? '') &&
    isSame('begin') !== isSame('end') &&
    (!(isLoop(line.conn) || isLoop(other.conn)) || (isHeld(line) && isHeld(other)))
  );
};

const isLoop = (conn: Conn | undefined): boolean => conn?.begin !== undefined && conn.begin.shape === conn.end?.shape;

/** Whether one line leaves the shape that another leads to. */
export const goesOnAs = ({ conn: a }: Shape, { conn: b }: Shape): boolean =>
  a?.end !== undefined && a.end.shape === b?.begin?.shape;

type Side = 'begin' | 'end';

/** Inches between two ends at one place of a line, at most. */
const ONE_PLACE = 1e-3;

/**
 * Whether two lines begin or end at one shape, and not held at different places of it, such as the rows of a table. Those that
 * are glued to none do so at one place of the page: they branch off another line there.
 */
export function isOneEnd(line: Shape, other: Shape, side: Side): boolean {
  const [a, b] = [line.conn?.[side], other.conn?.[side]];
  if (!a && !b) {
    const [p, q] = [line[side], other[side]];
    return p !== undefined && q !== undefined && line.parent === other.parent && pointDistance(p, q) < ONE_PLACE;
  }
  if (a === undefined || a.shape !== b?.shape) return false;
  const [p, q] = [a, b].map(({ point, rel }) => point ?? (rel && `${rel.x} ${rel.y}`));
  return p === undefined || q === undefined || p === q;
}
