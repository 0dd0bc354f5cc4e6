/*
 * Checks the JSON rows that carry what Visio cells can't hold, and the trace that tells whether an
 * outline is still the one written. Rows are built from small drawings and parsed again, so the
 * tests compare fields and not the text of the JSON.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Segments } from '../../core/types/index.ts';
import { docRow, pageRow, sameTrace, shapeRow, traceOf } from './private-rows.ts';

const square: Segments = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [1, 0, 1], [3]];

test('an outline is known again however it is closed and rounded, but not after a change', () => {
  const trace = (segs: Segments, looks?: string) => traceOf([{ paths: [{ segs }], ...(looks && { looks }) }]);
  // Closed by a line instead of the mark [3]. That line ends within 1e-6 of the start and is
  // skipped, so both outlines count 4 points.
  const written: Segments = [
    [0, 0, 1e-9],
    [1, 1, 0],
    [1, 0.999999999, 1],
    [1, 0, 1],
    [1, 0, 0],
  ];
  const same = (segs: Segments, looks?: string) => sameTrace(trace(square), trace(segs, looks));
  expect(same(written)).toBe(true);
  // The third point weighs 4, so y shifts by 0.004, far above the allowed 1e-5 * (1 + 4).
  expect(same(square.with(2, [1, 1, 0.999]))).toBe(false);
  // Plain sums would be equal here; the weights 3 and 4 change places and turn the y sum from 9
  // into 8.
  expect(same([square[0]!, square[2]!, square[1]!, square[3]!, [3]])).toBe(false);
  expect(same(square, 'text')).toBe(false);
});

test('a row has what no cell holds', () => {
  const doc = drawing({
    s1: box(1, 1, 1, 1, { geom: { t: 'gen', g: 'chart' }, beh: { hideText: true, upright: true } }),
  });
  const [page] = doc.pages;
  const read = ({ value }: { value?: string }) => JSON.parse(value ?? 'null');
  expect(read(shapeRow(doc, page!.shapes.s1!, new Map()))).toMatchObject({
    geom: { t: 'gen', g: 'chart' },
    beh: { upright: true },
  });
  expect(read(pageRow(page!, new Map()))).toMatchObject({ id: page!.id, print: { paper: 'Letter' } });
});

test('a shape says what it took from a master that only its drawing has', () => {
  const doc = drawing({ s1: box(1, 1, 1, 1, { geom: undefined, master: 'mine', style: { line: { weight: 2 } } }) });
  const geom = { t: 'preset', p: 'star5' } as const;
  const style = { line: { weight: 1, color: '@accent2' } };
  doc.masters.mine = { id: 'mine', name: 'Mine', kind: 'shape', w: 1, h: 1, geom, style, quick: { c: 2, s: 3 } };
  const { value } = shapeRow(doc, doc.pages[0]!.shapes.s1!, new Map());
  expect(JSON.parse(value!)).toMatchObject({
    geom,
    quick: { c: 2, s: 3 },
    style: { line: { weight: 2, color: '@accent2' } },
  });
  // The row must not name a master that a reader could not find by its id.
  expect(value).not.toContain('mine');
});

test('a row that grows too long loses its longest fields', () => {
  // The name alone has ROW_LIMIT letters, so the JSON around it takes the row over the limit.
  const doc = { ...drawing({}), macros: [{ name: 'x'.repeat(60_000), steps: [] }] };
  const { value, leftOut } = docRow(doc);
  expect(leftOut).toEqual(['macros']);
  expect(JSON.parse(value!)).toMatchObject({ theme: doc.theme });
});
