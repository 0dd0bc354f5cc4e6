import { expect, test } from 'vitest';
import { pathBounds } from '../../../core/geometry/path.ts';
import { runGenerator } from '../../../core/presets/generator.ts';
import '../../../generators/index.ts';
import { BACKGROUNDS } from './backgrounds.tsx';
import { BORDERS } from './borders.tsx';

test.each([
  ['pageBg', BACKGROUNDS],
  ['pageBorder', BORDERS],
])('all choices of %s look different, and nothing sticks out of the page', (name, choices) => {
  for (const [w, h] of [
    [11, 8.5],
    [8.27, 11.69],
    [4, 3],
  ] as const) {
    const drawings = choices.map(([style]) => {
      const { paths, text } = runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h }, w, h, { style });
      const outside = paths.filter(({ segs }) => {
        const { x, y, w: across, h: down } = pathBounds(segs)!;
        return !(Math.min(x, y, w - x - across, h - y - down) > -1e-9);
      });
      expect([style, outside, text.l >= 0 && text.t >= 0 && text.r <= w && text.b <= h]).toEqual([style, [], true]);
      return JSON.stringify(paths);
    });
    expect(new Set(drawings).size).toBe(16);
  }
});
