/*
 * Checks which shapes lyingOn assigns to a carrier: marks, names, remarks and ink, and the cases
 * where nothing may be assigned. Each test builds a small page whose coordinates put a shape just
 * on one side of a rule. Boxes are given by centre, then width and height.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { layoutNodes } from './graph.ts';
import { lyingOn } from './lying-on.ts';

test('what lies on two shapes alike belongs to the first of them, also after these change places', () => {
  const page = drawing({ a: box(1, 1), b: box(1, 1), mark: box(1, 1, 0.2, 0.2) }).pages[0]!;
  expect(lyingOn(page, 'a')).toEqual(['mark']);
  // This page shares its shapes object with the first one, so a result remembered by shapes alone
  // would still name a; the order of the root has to be compared too.
  expect(lyingOn({ ...page, root: ['b', 'a', 'mark'] }, 'b')).toEqual(['mark']);
});

test('a name stands right below its shape or above it; a wide one above is the title of the drawing', () => {
  const text = { text: textOf('Inspect'), beh: { isTextBox: true } };
  const page = (w: number, y: number) => drawing({ a: box(4, 4, 0.5, 0.5), name: box(4, y, w, 0.4, text) }).pages[0]!;
  const isOn = (w: number, y: number) => lyingOn(page(w, y), 'a').length > 0;
  // The shape is 0.5 wide, so a text above it names it only below a width of 1.5. Below the shape
  // the width does not matter.
  expect([isOn(1, 4.5), isOn(1, 3.5), isOn(4, 4.5), isOn(4, 3.5)]).toEqual([true, true, true, false]);
});

test('a text between two steps belongs to the one that it is nearer to', () => {
  const isOn = (id: string, y: number) => {
    const text = box(2, y, 0.8, 0.2, { text: textOf('at 9'), beh: { isTextBox: true } });
    // The large step ends at y 1.4 and the small one begins at 2. A text centred at 1.76 is 0.14
    // from the small one and 0.26 from the large one; at 1.64 it is the other way round.
    const page = drawing({ small: box(2, 2.3, 0.8, 0.6), large: box(2, 1, 1, 0.8), text }).pages[0]!;
    return lyingOn(page, id).length > 0;
  };
  expect([isOn('small', 1.76), isOn('large', 1.76)]).toEqual([true, false]);
  expect([isOn('small', 1.64), isOn('large', 1.64)]).toEqual([false, true]);
});

test('what stands between the members of a group far apart lies on none of them', () => {
  const members = { b: box(0.5, 0.375), c: box(5.5, 4.375) };
  // The centre of a is within the group's bounds, but a touches neither member, even with the gap
  // for names added around them.
  const page = drawing({ ...members, g: group(4, 4, 6, 4.75, ['b', 'c']), a: box(4, 4) }).pages[0]!;
  expect(lyingOn(page, 'g')).toEqual([]);
});

test('a remark belongs to the step that it stands beside, also behind its tick', () => {
  const remark = box(2.4, 1, 1, 0.5, { master: 'audit.annotation' });
  const tick = box(3.25, 1, 0.4, 0.4, { master: 'audit.tickmark' });
  const far = box(4, 2.5, 1, 0.5, { master: 'flow.annotation' });
  const page = drawing({ remark, tick, far, a: box(4, 1), b: box(4, 4), ab: line('a', 'b') }).pages[0]!;
  expect(lyingOn(page, 'a').toSorted()).toEqual(['remark', 'tick']);
});

test('what is drawn by hand around a step or beside it goes with it, and what goes around several stays', () => {
  const ink = { sol: { ink: { pen: 'red', pts: [] } } };
  const [around, arrow] = [box(1, 1, 1.6, 1.2, ink), box(2.2, 0.8, 0.6, 0.3, ink)];
  const [all, far] = [box(1, 3, 2, 6, ink), box(6, 6, 1, 1, ink)];
  const page = drawing({ a: box(1, 1), b: box(1, 4), ab: line('a', 'b'), around, arrow, all, far }).pages[0]!;
  // None of the ink meets the size and place rules for marks, so what a gets here comes from the
  // pass for remarks.
  expect([lyingOn(page, 'a').toSorted(), lyingOn(page, 'b')]).toEqual([['around', 'arrow'], []]);
  expect(layoutNodes(page)).toEqual(['a', 'b']);
});
