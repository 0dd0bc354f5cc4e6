/*
 * Feeds unusable, partial and complete-looking kept values to the reader of layouts and expects
 * the defaults wherever a part is missing or no record.
 */
import { expect, test } from 'vitest';
import { DEFAULT_PANE_LAYOUT, layoutFrom } from './pane-layout.ts';

test.each([
  [null, {}],
  ['a text', {}],
  [[1], {}],
  [{ tabs: false }, { tabs: false }],
  [{ size: { left: 350 } }, { size: { right: 300, left: 350, bottom: 220 } }],
  [{ places: { gone: { dock: 'left' } }, size: 7 }, { places: { gone: { dock: 'left' } } }],
])('a kept layout %j is taken as far as it goes', (kept, changes) => {
  expect(layoutFrom(kept)).toEqual({ ...DEFAULT_PANE_LAYOUT, ...changes });
});
