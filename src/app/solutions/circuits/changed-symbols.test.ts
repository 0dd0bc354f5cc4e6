/*
 * Puts a symbol on a page with lines glued to its pins, turns it into another one by the
 * changeShape command and checks where the lines end up. Everything goes through the shared store,
 * so each test sets its own document and selects the part before it runs the command. Pins are
 * compared by name, since the same name may have another number in the next symbol.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import '../../shell/families/change-shape.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';

/** The names of a part's pins; those of symbols without names are their numbers, as "#2". */
const pins = () => shapeGeometry(store.doc, store.docPage.shapes.part!).cxn.map(({ name }, i) => name ?? `#${i + 1}`);

// One line is glued to each pin in held; then gives the pins of those lines afterwards, in the
// same order, with "-" for an end without a pin. J > K Q becomes D > - Q, as K has no counterpart
// in a D flip-flop.
test.each<[from: string, into: string, held: string, then: string]>([
  ['fluid.dcv52solenoidspring', 'fluid.dcv43solenoidsolenoid', 'T P T2 A B', 'T P T A B'],
  ['fluid.dcv42solenoidspring', 'fluid.dcv32solenoidspring', 'P T A B', 'P T A -'],
  ['fluid.dcv42solenoidspring', 'fluid.dcv52solenoidspring', 'P T A B', 'P T A B'],
  ['ic.dip14', 'ic.dip16', '1 2 3 5 6 7 14', '1 2 3 5 6 7 14'],
  ['ic.dip14', 'ic.dip8', '1 7 8 14', '1 7 8 -'],
  ['ic.dip8', 'ic.timer', '1 4 5 8', '1 4 5 8'],
  ['logic.and', 'logic.not', '#1 #2 #3', '#1 - #2'],
  ['logic.jkff', 'logic.dff', 'J > K Q', 'D > - Q'],
  ['term.terminal', 'term.earth', '#1 #2', '#1 #1'],
  ['el.resistor', 'fluid.filter', '#1 #2', '#1 #2'],
])('when %s becomes %s, what was at %s is at %s', (from, into, held, then) => {
  const { w, h } = builtinMaster(from)!;
  store.setDoc(drawing({ part: box(5, 4, w, h, { master: from, geom: undefined }) }));
  store.exec('Draw', (_, page) => {
    const names = pins();
    for (const [i, name] of held.split(' ').entries()) {
      page.shapes[`l${i}`] = line([1 + i, 1], { shape: 'part', point: names.indexOf(name) })(`l${i}`, page);
      page.root.push(`l${i}`);
    }
  });
  store.set('toast', null);
  store.select(['part']);
  run('changeShape', into);
  const names = pins();
  const ends = held.split(' ').map((_, i) => store.docPage.shapes[`l${i}`]!.conn!.end!);
  expect(ends.map(({ point }) => (point === undefined ? '-' : names[point])).join(' ')).toBe(then);
  // The message must come exactly when some end has lost its pin. The toast is cleared before the
  // command, so one from an earlier row can't count.
  expect(store.toast?.text.includes('no pin') ?? false).toBe(then.includes('-'));
});

test('a button that becomes another one leaves its wires straight', () => {
  const { w, h } = builtinMaster('sw.pbNc')!;
  store.setDoc(
    drawing({
      left: box(1, 4.11),
      part: box(4, 4, w, h, { master: 'sw.pbNc', geom: undefined }),
      into: line({ shape: 'left', point: 1 }, { shape: 'part', point: 0 }),
    }),
  );
  // A pin's y is a share of the height, counted from the top, while the part's y is its middle: a
  // pin at 0.75 of a part 0.4 high at 4 is at 4.1.
  const heightOfPin = () => {
    const { y, h } = store.docPage.shapes.part!;
    return y + (shapeGeometry(store.doc, store.docPage.shapes.part!).cxn[0]!.y - 0.5) * h;
  };
  const before = heightOfPin();
  store.select(['part']);
  run('changeShape', 'sw.pbNo');
  expect(heightOfPin()).toBeCloseTo(before, 6);
});
