import { idsOfKind } from '../../../core/model/found-on-page.ts';
import { topAncestor } from '../../../core/model/tree.ts';
import { recalcHooks } from '../../../core/registries/hooks.ts';
import type { Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { directReports, isOrgShape } from '../positions.ts';
import { RIGHT, TOP } from './arrangement.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** The sides of the cards that a dotted line joins were chosen for it. */
    orgSides?: boolean;
  }
}

const BOTTOM = 2;
const LEFT = 3;

type Sides = readonly [begin: number, end: number];

/** The sides at which reporting lines reach the cards of a plain page. */
const takenSides = ({ shapes }: Page): ReadonlyMap<string, number> =>
  new Map(
    Object.values(shapes).flatMap(({ sol, conn }) =>
      sol?.orgLine && conn?.end?.point !== undefined ? [[conn.end.shape, conn.end.point] as const] : [],
    ),
  );

/** The sides at which a dotted line leaves one card and reaches another in a column; nothing where it finds its way itself. */
function sidesOf(page: Page, taken: ReadonlyMap<string, number>, from: string, to: string): Sides | undefined {
  const free = (id: string) => {
    const side = taken.get(id) ?? TOP;
    return side === TOP || side === BOTTOM ? undefined : side === RIGHT ? LEFT : RIGHT;
  };
  const end = free(to);
  if (end === undefined) return undefined;
  const begin = free(from) ?? end;
  return [begin === end || directReports(page, from).length > 0 ? begin : BOTTOM, end];
}

const isFree = ({ sol, conn }: Shape): boolean =>
  Boolean(sol?.orgDotted && conn?.begin && conn.end) &&
  (Boolean(sol!.orgSides) || (conn!.begin!.point === undefined && conn!.end!.point === undefined));

export const dottedLines = idsOfKind(({ sol }) => Boolean(sol?.orgDotted));

/** Keeps dotted lines of a draft page off the solid ones beside columns, where they would read as reports. */
export function keepDottedApart(page: Page, lines: readonly string[]): void {
  if (lines.length === 0) return;
  const now = plain(page);
  const dotted = lines.map(id => now.shapes[id]!).filter(isFree);
  const taken = takenSides(now);
  for (const { id, sol, conn } of dotted) {
    const [begin, end] = [conn!.begin!, conn!.end!];
    const [from, to] = [begin, end].map(({ shape }) => topAncestor(now, shape)) as [string, string];
    if (!isOrgShape(now.shapes[from]) || !isOrgShape(now.shapes[to])) continue;
    const sides = sidesOf(now, taken, from, to);
    if (begin.point === sides?.[0] && end.point === sides?.[1]) continue;
    const glued = (shape: string, point: number | undefined) => ({ shape, ...(point !== undefined && { point }) });
    const { manual: _, ...kept } = conn!;
    const { orgSides: __, ...rest } = sol!;
    page.shapes[id]!.conn = { ...kept, begin: glued(begin.shape, sides?.[0]), end: glued(end.shape, sides?.[1]) };
    page.shapes[id]!.sol = { ...rest, ...(sides && { orgSides: true }) };
  }
}

/** Whether the user has glued an end of a line to a certain point of a card. */
const isGluedAnew = (was: Shape | undefined, { conn }: Shape): boolean =>
  (['begin', 'end'] as const).some(
    end => conn?.[end]?.point !== undefined && conn[end].point !== was?.conn?.[end]?.point,
  );

// A dotted line that is drawn between people who stand in columns.
recalcHooks.add(({ before, base, page, changed, isGoingOn }) => {
  if (!before || isGoingOn) return;
  const drawn: string[] = [];
  for (const id of changed) {
    const [was, line] = [before.shapes[id], base.shapes[id]];
    if (!line?.sol?.orgDotted || line.conn === was?.conn) continue;
    if (!isGluedAnew(was, line)) drawn.push(id);
    // The layout gives both at once.
    else if (line.sol.orgSides && line.sol === was?.sol) delete page.shapes[id]!.sol!.orgSides;
  }
  keepDottedApart(page, drawn);
});
