import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import { lyingOn } from './lying-on.ts';

test('what lies on two shapes alike belongs to the first of them, also after these change places', () => {
  const page = drawing({ a: box(1, 1), b: box(1, 1), mark: box(1, 1, 0.2, 0.2) }).pages[0]!;
  expect(lyingOn(page, 'a')).toEqual(['mark']);
  expect(lyingOn({ ...page, root: ['b', 'a', 'mark'] }, 'b')).toEqual(['mark']);
});
