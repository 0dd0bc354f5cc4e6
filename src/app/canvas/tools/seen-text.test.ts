/*
 * Checks which shape of a group a double-click would write on, depending on who has text there and
 * where the pointer is.
 */
import { expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import { withSeenText } from './seen-text.ts';
import { open } from './testing/mouse.ts';

const text = textOf('Web');
const [x, y] = [3, 3];

test.each([
  ['the text of the group that stands there', { text }, {}, [x, y], 'g'],
  ['also beside its letters', { text }, {}, [x - 0.9, y], 'g'],
  ['the text of another member that lies on the box', {}, { text }, [x - 0.9, y], 'label'],
  ['an empty text where none is seen', {}, {}, [x, y], 'part'],
  ['an empty text in a part that lies beside all others', { text }, {}, [x, y + 1], 'foot'],
] as const)('a double-click on a part without a text of its own opens %s', (_, own, labelled, [px, py], expected) => {
  // The group's left top corner is at 2, 2.5, so `part` and `label` both have their middle at 3, 3
  // and `foot` at 3, 4. The group's text block covers the upper half only, over `part`. A click at
  // x 2.1 is on `part` but beside the label.
  open(
    drawing({
      part: box(1, 0.5, 2, 1),
      label: box(1, 0.5, 1, 0.4, labelled),
      foot: box(1, 1.5, 2, 0.2),
      g: group(x, y + 0.5, 2, 2, ['part', 'label', 'foot'], { ...own, textBlock: { x: 0, y: 0, w: 1, h: 0.5 } }),
    }),
  );
  const pressed = expected === 'foot' ? 'foot' : 'part';
  expect(withSeenText(pressed, pressed, { x: px, y: py })).toBe(expected);
  // Finding the text must not change the document.
  expect(store.undoLabels()).toEqual([]);
});
