/*
 * Checks which left edge `leastInWay` picks for one fixed menu as the shapes under it vary.
 */
import { expect, test } from 'vitest';
import { leastInWay } from './off-subject.ts';

const menu = { left: 770, top: 70, width: 414, height: 550 };
/**
 * The menu spans 70 to 620 downwards, so 300 overlaps it and 700 doesn't.
 */
const shapes = (x: number, w: number, y = 300) => ({ x, y, w, h: 80 });

test.each([
  ['leaves free shapes alone', shapes(500, 200), 770],
  ['leaves shapes below it alone', shapes(800, 200, 700), 770],
  ['goes to the right of them', shapes(700, 100), 810],
  ['goes to the left of them', shapes(900, 200), 476],
  ['hides as little as it can where there is no room beside them', shapes(600, 350), 866],
  ['stays when nothing is gained', shapes(300, 980), 770],
])('a menu that shows its choices on shapes %s', (_, subject, left) => {
  // Edges are clamped to 356 (770 - 414) through 866 (1280 - 414): shapes ending at 950 ask for
  // 960 and get 866.
  expect(leastInWay(menu, subject, [770, 954], 1280)).toBe(left);
});
