/*
 * Checks that update shares what a recipe leaves alone, and that a deepCopy taken inside a recipe
 * can be used after it ends.
 */
import { expect, test } from 'vitest';
import { deepCopy, isDraft, original, update } from './update.ts';

const base = { a: { n: 1 }, b: { list: [1, 2] } };

test('unchanged parts keep their identity and a recipe without effect gives the base', () => {
  const next = update(base, draft => {
    draft.a.n = 2;
    return { a: { n: 9 }, b: { list: [] } };
  });
  expect(next).toEqual({ a: { n: 2 }, b: { list: [1, 2] } });
  expect(next.b).toBe(base.b);
  // Returning a draft is no change, because the wrapper in update passes nothing on to the
  // library.
  expect(update(base, draft => draft.a)).toBe(base);
});

test('a copy of a draft holds its changes and is no draft itself', () => {
  let kept: typeof base.b | undefined;
  update(base, draft => {
    draft.b.list.push(3);
    kept = deepCopy(draft.b);
    expect(original(draft.b)).toBe(base.b);
  });
  expect(isDraft(kept!.list)).toBe(false);
  expect(kept).toEqual({ list: [1, 2, 3] });
});
