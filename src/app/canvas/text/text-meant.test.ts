/*
 * Checks which shape's text store.textTarget picks, given a shape id and, for a double-click, also
 * the pressed id and the point. Each test opens a small drawing of boxes in a group and compares
 * the id that comes back. Where no point is passed, store.pressed stands for the last press and is
 * set by hand before the call.
 */
import { expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import '../../render/outside-texts.ts';
import { open } from '../tools/testing/mouse.ts';

const text = textOf('Web');
const [x, y] = [3, 3];

test.each([
  ['the text of the group that stands there', { text }, {}, [x, y], 'g'],
  ['also beside its letters', { text }, {}, [x - 0.9, y], 'g'],
  ['the text of another member that lies on the box', {}, { text }, [x - 0.9, y], 'label'],
  ['an empty text where none is seen', {}, {}, [x, y], 'part'],
  ['an empty text in a part that lies beside all others', { text }, {}, [x, y + 1], 'foot'],
] as const)('a double-click on a part without a text of its own opens %s', (_, own, labelled, [px, py], expected) => {
  // The group's top left corner is at (2, 2.5), so part, centred at (1, 0.5) within it, has its
  // centre at (3, 3), the clicked point. x - 0.9 is still on part but left of label, which starts
  // at 2.5.
  open(
    drawing({
      part: box(1, 0.5, 2, 1),
      label: box(1, 0.5, 1, 0.4, labelled),
      foot: box(1, 1.5, 2, 0.2),
      g: group(x, y + 0.5, 2, 2, ['part', 'label', 'foot'], { ...own, textBlock: { x: 0, y: 0, w: 1, h: 0.5 } }),
    }),
  );
  const pressed = expected === 'foot' ? 'foot' : 'part';
  expect(store.textTarget(pressed, pressed, { x: px, y: py })).toBe(expected);
  // Finding the target must not leave a step to undo.
  expect(store.undoLabels()).toEqual([]);
});

test('a double-click on an icon opens the name that stands below it', () => {
  // Fractions of the group's height: 1.1 of 2 puts the name at 4.2, below the lower edge at 4.
  const name = { text, textBlock: { x: 0, y: 1.1, w: 1, h: 0.3 } };
  open(drawing({ screen: box(1, 0.5, 2, 1), foot: box(1, 1.5, 1, 1), g: group(x, y, 2, 2, ['screen', 'foot'], name) }));
  expect(store.textTarget('screen', 'screen', { x, y: y - 0.5 })).toBe('g');
});

test.each([
  ['that was clicked', 'name', {}, 'name'],
  ['in its middle, where its own would lie on it', 'frame', {}, 'rows'],
  ['in its middle, also when it was chosen by a key', undefined, {}, 'rows'],
  ['of its own', 'name', { text }, 'g'],
  ['of its own where there is room for it', 'frame', { textBlock: { x: 0, y: 1.1, w: 1, h: 0.3 } }, 'g'],
] as const)('what is typed on a group goes into the text %s', (_, pressed, own, expected) => {
  open(
    drawing({
      frame: box(1, 1, 2, 2),
      name: box(1, 0.2, 2, 0.4, 'Order'),
      rows: box(1, 1, 2, 1, { text: textOf('id\ndate'), textBlock: { x: 0, y: 0, w: 1, h: 1 } }),
      g: group(x, y, 2, 2, ['frame', 'name', 'rows'], own),
    }),
  );
  // The group itself is asked for below, so only this tells which member was clicked.
  store.pressed = pressed;
  expect(store.textTarget('g')).toBe(expected);
});

test('what is typed after keys have gone on to another part goes into that', () => {
  const cell = (col: number, more = {}) => box(col + 0.5, 0.25, 1, 0.5, more);
  open(drawing({ name: cell(0, 'Dig'), who: cell(1), row: group(x, y, 2, 0.5, ['name', 'who']) }));
  // The earlier press must not win over the part now asked for.
  store.pressed = 'name';
  expect(store.textTarget('who')).toBe('who');
  store.pressed = 'who';
  expect(store.textTarget('name')).toBe('name');
});
