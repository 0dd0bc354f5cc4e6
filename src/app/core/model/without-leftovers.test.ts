/*
 * Checks that withoutLeftovers drops an unused stencil master and an unlinked gone row, while a
 * master of the drawing's own stays.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import type { Master } from '../types/index.ts';
import { withoutLeftovers } from './without-leftovers.ts';

const master = (id: string): Master => ({ id, name: id, kind: 'shape', w: 1, h: 1, geom: { t: 'none' } });

test('files keep nothing of shapes that are gone, but all that the user made for the drawing', () => {
  const linked = { master: 'um1', dlink: { rs: 'r', row: '1' } };
  const doc = drawing({ a: box(1, 1, 1, 1, linked) });
  doc.masters = Object.fromEntries(['um1', 'um2', 'doc.own'].map(id => [id, master(id)]));
  const row = (id: string) => ({ id, cells: { Name: `vault ${id}` } });
  // Shape a links to row 1 of r, so of these two only row 2 may go.
  Object.assign(doc, { recordsets: [{ id: 'r', name: 'R', rows: [], gone: [row('1'), row('2')] }] });
  const kept = withoutLeftovers(doc);
  expect([Object.keys(kept.masters), kept.recordsets[0]!.gone]).toEqual([['um1', 'doc.own'], [row('1')]]);
  // With nothing more to drop, the very same document comes back, not an equal copy.
  expect(withoutLeftovers(kept)).toBe(kept);
});
