/*
 * Moves the pointer off one shape and checks which shape counts as hovered afterwards.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { currentHover } from '../gesture/hover.ts';
import { hoverOver } from './hover-over.ts';

test('the arrows around a shape can be reached across its lane and its lines, but not across other shapes', () => {
  store.setDoc(drawing({ lane: box(4, 4, 8, 4), a: box(3, 4), b: box(4.1, 4), ab: line('a', 'b') }));
  store.zoom = 1;
  const after = (id: string | undefined, x: number, y = 4) => {
    hoverOver('a', { x: 3, y: 4 });
    hoverOver(id, { x, y });
    return currentHover().shape;
  };
  // The lane encloses `a`, so nearness to `a` decides.
  expect(after('lane', 3, 4.5)).toBe('a');
  expect(after('ab', 3.55)).toBe('a');
  // `b` neither is a line nor encloses `a`, so it takes over at any distance.
  expect(after('b', 3.65)).toBe('b');
  // 1.5 below the start is beyond the reach of `a`.
  expect(after('lane', 3, 5.5)).toBe('lane');
  expect(after(undefined, 9)).toBeUndefined();
});
