/*
 * Checks which shapes take a dropped table row as a link, using one drawing and two small tables;
 * each case drops the first row of its table.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { DataField, Recordset } from '../../core/types/index.ts';
import { takesRow } from './row-target.ts';

/**
 * The key doubles as id and name, and the columns come from the first row, so at least one row is
 * needed.
 */
const table = (key: string, ...rows: Record<string, string>[]): Recordset => ({
  id: key,
  name: key,
  source: '',
  columns: Object.keys(rows[0]!),
  key,
  rows: rows.map((cells, i) => ({ id: `r${i}`, cells })),
  refreshed: '',
});
const rooms = table('Room', { Room: '0.05', Area: '12' }, { Room: '0.06', Area: '14' });
/**
 * Ann's row names room 0.05 too, but not in the key or first column, so it doesn't count as a row
 * about that room.
 */
const people = table('Name', { Name: 'Ann', Room: '0.05' }, { Name: 'Bob', Room: '0.06' });

const named = (value: string): { data: DataField[] } => ({ data: [{ key: 'No', label: '', type: 'string', value }] });
/**
 * The desk stands within "room", which therefore holds things and refuses Ann; "bare" has nothing
 * in it and takes either table's row.
 */
const doc = drawing({
  room: box(2, 2, 3, 3, { sol: { space: true }, ...named('0.05') }),
  bare: box(6, 2, 3, 3, { sol: { space: true } }),
  desk: box(2, 2, 1, 1),
});

test.each([
  ['rooms', 'room', true],
  ['rooms', 'bare', true],
  ['people', 'room', false],
  ['people', 'bare', true],
  ['people', 'desk', true],
])('a row of the table of %s that is dropped on "%s"', (name, id, expected) => {
  const [page] = doc.pages;
  const recordset = { rooms, people }[name]!;
  expect(takesRow(doc, page!, page!.shapes[id]!, recordset, recordset.rows[0]!)).toBe(expected);
});
