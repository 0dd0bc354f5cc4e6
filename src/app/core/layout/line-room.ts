import type { Page } from '../types/index.ts';
import { keepsPlace } from './free-connectors.ts';

/** What a line needs beside others that run next to a shape, in inches. */
const TRACK = 0.1;
/** Lines at the places that every shape has find their room between the shapes. */
const USUAL = 4;

/**
 * The room that shapes need on their left and right for lines that are held at many places, such as the rows of tables:
 * each turns in a track of its own there.
 */
export function lineRoom(page: Page, ids: readonly string[]): ReadonlyMap<string, number> {
  const places = new Map(ids.map(id => [id, [] as number[]]));
  for (const { kind, conn } of Object.values(page.shapes)) {
    if (kind !== 'line' || !conn?.begin || !conn.end) continue;
    const ends = [conn.begin, conn.end];
    if (!ends.every(end => end.point !== undefined && keepsPlace(page, conn, end))) continue;
    for (const { shape, point } of ends) places.get(shape)?.push(point!);
  }
  return new Map(
    [...places].flatMap(([id, points]) => (points.some(point => point >= USUAL) ? [[id, TRACK * points.length]] : [])),
  );
}
