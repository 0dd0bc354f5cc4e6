/*
 * Checks which of several containers under one point takes a shape: the smallest that doesn't
 * refuse it, by registered rules or by the built-in ones.
 */
import { afterEach, expect, test } from 'vitest';
import { dropRules } from '../registries/rules.ts';
import { box, drawing } from '../testing/drawing.ts';
import { containerAt } from './drop-target.ts';

afterEach(() => {
  // The rules are one shared list, so one left behind would also answer in later tests.
  dropRules.length = 0;
});

test('a diagram type says what its containers take in, and leaves the others alone', () => {
  const holds = { cont: { kind: 'container' as const, members: [] } };
  const page = drawing({ wide: box(3, 3, 5, 5, holds), narrow: box(3, 3, 2, 2, holds), a: box(3, 3, 3, 1) }).pages[0]!;
  const taker = () => containerAt(page, { x: 3, y: 3 }, new Set(), page.shapes.a!)?.id;
  expect(taker()).toBe('narrow');
  // The shape is 3 wide: narrow, at 2, is refused, while undefined for wide, at 5, leaves the
  // answer to the built-in checks.
  dropRules.push((_, container, shape) => (shape.w > container.w ? false : undefined));
  expect(taker()).toBe('wide');
});

test('a container that never grows takes in nothing wider than itself; lists do', () => {
  const takerOf = (w: number, more: object) => {
    const cont = { members: [], autoResize: 'none' as const, ...more };
    const page = drawing({ line: box(3, 3, 1, 5, { cont } as never), frame: box(3, 3, w, 1) }).pages[0]!;
    return containerAt(page, { x: 3, y: 3 }, new Set(), page.shapes.frame!)?.id;
  };
  // The line is 1 wide: 0.2 fits and 4 lies across it, but the width check applies only to the
  // container kind.
  expect([
    takerOf(0.2, { kind: 'container' }),
    takerOf(4, { kind: 'container' }),
    takerOf(4, { kind: 'list' }),
  ]).toEqual(['line', undefined, 'line']);
});

test('a stroke over an item of a list is no item, but goes along with what holds the list', () => {
  const ink = { sol: { ink: { pen: 'red', pts: [] } } };
  const takerOf = (stroke: object, kind: 'container' | 'list') => {
    const cont = { kind, members: [] };
    const page = drawing({
      frame: box(3, 3, 5, 5, { cont }),
      list: box(3, 3, 2, 4, { cont: { kind: 'list', members: [] } }),
    });
    const on = {
      ...page.pages[0]!,
      shapes: { ...page.pages[0]!.shapes, mark: box(3, 3, 1, 0.5, stroke)('mark', page.pages[0]!) },
    };
    return containerAt(on, { x: 3, y: 3 }, new Set(), on.shapes.mark!)?.id;
  };
  // A plain shape goes to the list, whose area of 8 is below the frame's 25; ink is refused by
  // lists and falls through to the frame, unless that is a list too.
  expect([takerOf({}, 'container'), takerOf(ink, 'container'), takerOf(ink, 'list')]).toEqual([
    'list',
    'frame',
    undefined,
  ]);
});
