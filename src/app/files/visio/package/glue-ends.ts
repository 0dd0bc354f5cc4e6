/*
 * Carries the glue between raw sheets over to the imported shapes. One function sums up which
 * sheets join others and which are joined at connection points; the other sets the ends of lines,
 * following glue from line to line until it reaches something else. Shapes must be on the page and
 * in `idMap` before ends are glued, or the glue is dropped.
 */
import type { ConnEnd } from '../../../core/types/index.ts';
import type { PageGlue, PageImportState } from './page-state.ts';
import type { RawConnect } from './raw-page.ts';

export function glueOf(connects: readonly RawConnect[]): PageGlue {
  const from = (cell: RegExp) =>
    new Set(connects.flatMap(({ fromSheet, fromCell }) => (cell.test(fromCell) ? fromSheet : [])));
  const ends = from(/^End/);
  return {
    joining: new Set([...from(/^Begin/)].filter(sheet => ends.has(sheet))),
    joined: new Set(connects.flatMap(({ toSheet, toCell }) => (/^Connections\./.test(toCell) ? toSheet : []))),
  };
}

const sideOf = (cell: string) => /^(?:Begin|End)/.exec(cell)?.[0];

/** Glues the ends of lines. One at the end of another line is glued to what that one is glued to there. */
export function glueEnds(state: PageImportState, connects: readonly RawConnect[]): void {
  // Keys look like "Begin 5". When an end is listed twice, the later entry wins.
  const byEnd = new Map(connects.map(connect => [`${sideOf(connect.fromCell)} ${connect.fromSheet}`, connect]));
  for (const connect of connects) {
    // Lines glued to each other in a ring would otherwise keep this loop running forever.
    const passed = new Set([connect]);
    let last = connect;
    for (let side = sideOf(last.toCell); side; side = sideOf(last.toCell)) {
      const next = byEnd.get(`${side} ${last.toSheet}`);
      if (!next || passed.has(next)) break;
      passed.add(next);
      last = next;
    }
    glue(state, connect, last);
  }
}

function glue(
  { page, idMap }: PageImportState,
  { fromSheet, fromCell }: RawConnect,
  { toSheet, toCell, toPart }: RawConnect,
): void {
  const [from, to] = [idMap.get(fromSheet), idMap.get(toSheet)];
  const shape = from === undefined ? undefined : page.shapes[from];
  if (!shape || to === undefined || !page.shapes[to] || from === to) return;
  const side = /^Begin/.test(fromCell) ? 'begin' : /^End/.test(fromCell) ? 'end' : undefined;
  if (!side || (shape.kind !== 'line' && !shape.oneD)) return;
  // A line has no places to be glued to: what ends on it stays where it is.
  if (page.shapes[to].kind === 'line') return;

  const row = /^Connections\.(?:X|Row_)(\d+)$/.exec(toCell)?.[1];
  const part = Number(toPart);
  // Part 101 gives point 1, and so does `Connections.X2` when the part gives none: rows count from
  // one, points from zero.
  const point = part >= 100 ? part - 100 : row === undefined ? undefined : Number(row) - 1;
  const end: ConnEnd = point === undefined || toCell === 'PinX' ? { shape: to } : { shape: to, point };
  if (shape.oneD) shape.oneD[side] = end;
  else shape.conn = { route: 'rightAngle', dynamic: false, ...shape.conn, [side]: end };
}
