import { expect, test } from 'vitest';
import { pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { endTextBox, endTexts } from './end-texts.ts';

test.each([-1e-8, 0, 1e-8])('multiplicities stand to the right of an upright line whose end is off by %s', off => {
  const [way, ends] = [
    [
      { x: 2, y: 1 },
      { x: 2 + off, y: 3 },
    ],
    { b: '1', e: '0..*', eRole: 'items' },
  ];
  const sides = (points: typeof way) => endTexts(points, ends).map(({ text, anchor }) => [text, anchor]);
  for (const points of [way, way.toReversed()]) {
    expect(sides(points)).toEqual([
      ['1', 'start'],
      ['0..*', 'start'],
      ['items', 'end'],
    ]);
  }
});

const at = (...places: [x: number, y: number][]) => places.map(([x, y]) => ({ x, y }));
const USUAL = { b: '1', bRole: 'subscriber', e: '0..*', eRole: 'subscriptions' };

test.each([
  ['a level line', at([1, 1], [4, 1]), USUAL],
  ['one where the roles would meet', at([1, 1], [2.5, 1]), USUAL],
  [
    'one between classes that stand close',
    at([1, 1], [1.7, 1]),
    { b: '1', bRole: 'customer', e: '1..*', eRole: 'orders' },
  ],
  ['one that turns into a role', at([1, 1], [1.7, 1], [1.7, 3], [4, 3]), { ...USUAL, bRole: 'grantedTeams' }],
])('the texts of %s cover neither a shape, nor each other, nor their line', (_, way, ends) => {
  const [begin, end] = [way[0]!, way.at(-1)!];
  const shapes = [
    { x: begin.x - 1, y: begin.y - 0.5, w: 1, h: 1 },
    { x: end.x, y: end.y - 0.5, w: 1, h: 1 },
  ];
  const legs = way.slice(1).map((p, i) => pointsBounds([way[i]!, p]));
  const texts = endTexts(way, ends, 10).map(endTextBox);
  const met = texts.flatMap((box, i) =>
    [...texts.slice(i + 1), ...legs, ...shapes].filter(other => rectsIntersect(box, other)),
  );
  expect(texts).toHaveLength(4);
  expect(met).toEqual([]);
});
