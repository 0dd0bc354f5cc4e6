/*
 * Registers three references on an invented `test` field, then checks through real copy and delete
 * edits that the ids kept there are renamed, kept or ended. Shape d names a, b and c, and each
 * case compares what is left of its record.
 */
import { expect, test } from 'vitest';
import { copyShapes } from '../pages/copy.ts';
import { deleteShapes } from '../pages/delete.ts';
import { addPage } from '../pages/page-list.ts';
import { box, drawing } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { SolutionData } from '../types/index.ts';
import { addReference, namedShapes } from './references.ts';

declare module '../types/solution.ts' {
  interface SolutionData {
    test?: { line?: string; frame?: { id: string; at: number }; marks?: { id: string }[] };
  }
}

addReference({ at: 'sol.test.line', stays: true });
// The whole frame goes with its id, so `at` never stays behind alone.
addReference({ at: 'sol.test.frame.id', ends: 'sol.test.frame' });
addReference({ at: 'sol.test.marks.*.id', ends: 'sol.test.marks.*' });

const sol: SolutionData = {
  test: { line: 'a', frame: { id: 'b', at: 2 }, marks: [{ id: 'a' }, { id: 'b' }, { id: 'c' }] },
};
const doc = () => drawing({ a: box(1, 1), b: box(3, 1), c: box(5, 1), d: box(7, 1, 1, 1, { sol }) });

test('what diagram types keep about other shapes goes along with copies', () => {
  // An id is given once for each place that names it: a stands in `line` and in the first mark.
  expect(namedShapes(doc().pages[0]!.shapes.d!).sort()).toEqual(['a', 'a', 'b', 'b', 'c']);
  const copied = (ids: string[], elsewhere = false) => {
    let target = '';
    const page = edit(doc(), (doc, page) => {
      const on = elsewhere ? addPage(doc, null) : page;
      // Relies on copies coming in the order of `ids`, so d has to be last.
      target = copyShapes(doc, page, on, ids).at(-1)!;
      if (elsewhere) page.shapes[target] = { ...on.shapes[target]! };
    });
    return page.shapes[target]!.sol!.test;
  };
  // c was not copied, so its mark is dropped.
  expect(copied(['a', 'b', 'd'])).toEqual({
    line: 's1000',
    frame: { id: 's1001', at: 2 },
    marks: [{ id: 's1000' }, { id: 's1001' }],
  });
  // `stays` keeps only `line`; the emptied list remains.
  expect(copied(['d'])).toEqual({ line: 'a', marks: [] });
  expect(copied(['d'], true)).toEqual({ marks: [] });
});

test('and ends when those are deleted', () => {
  const page = edit(doc(), (_, page) => deleteShapes(page, ['a', 'b']));
  // `stays` doesn't save `line` from a deletion.
  expect(page.shapes.d!.sol!.test).toEqual({ marks: [{ id: 'c' }] });
});
