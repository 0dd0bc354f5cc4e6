import { expect, test } from 'vitest';
import { DEFAULT_PANE_LAYOUT, layoutFrom } from './pane-layout.ts';

test.each([
  [null, {}],
  ['no JSON', {}],
  ['[1]', {}],
  ['{"tabs":false}', { tabs: false }],
  ['{"size":{"left":350}}', { size: { right: 300, left: 350, bottom: 220 } }],
  ['{"places":{"gone":{"dock":"left"}},"size":7}', { places: { gone: { dock: 'left' } } }],
])('a stored layout %j is taken as far as it goes', (stored, changes) => {
  expect(layoutFrom(stored)).toEqual({ ...DEFAULT_PANE_LAYOUT, ...changes });
});
