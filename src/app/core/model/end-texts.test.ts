import { expect, test } from 'vitest';
import { endTexts } from './end-texts.ts';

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
