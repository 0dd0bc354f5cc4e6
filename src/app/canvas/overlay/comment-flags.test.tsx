/*
 * Renders the flags to a string and reads their positions back from the path data, without a
 * browser.
 */
import { render } from 'preact-render-to-string';
import { expect, test } from 'vitest';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { CommentFlags } from './comment-flags.tsx';

test('what is said about a line stands on the line, and not on the shape that it leads to', () => {
  const said = { author: 'Ada', initials: 'A', date: '', text: '', replies: [] };
  const comments = ['a', 'c', 'hidden'].map(shape => ({ id: shape, shape, ...said }));
  // Its comment is open too, but must yield no flag.
  const hidden = box(8, 1, 1, 1, { hidden: true });
  const { pages } = drawing({ a: box(1, 1, 1, 1), b: box(4, 1, 1, 1), c: line('a', 'b'), hidden }, { comments });
  // A flag's path starts 2 pixels right of its place, which is taken off again.
  const flags = [...render(<CommentFlags page={pages[0]!} />).matchAll(/M(\S+) /g)].map(([, x]) => Number(x) - 2);
  // The line runs from 1.5 to 3.5, and a quarter of that is 2.
  expect(flags).toEqual([toScreen({ x: 1.5, y: 0 }).x, toScreen({ x: 2, y: 0 }).x]);
});
