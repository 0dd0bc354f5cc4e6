/*
 * Checks that wires keep their pins while symbols are turned, moved, replaced or laid out, and on
 * which side new connectors start. All tests but the last build a drawing, change it through edit
 * and read the ends from the result. The last one goes through the store, where autoConnect finds
 * its document. Importing the index registers the rules and hooks that do the work.
 */
import { expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { keepEnds } from '../../core/cells/new-outline.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../generators/engineering/flip-flop.ts';
import '../../library/stencils/index.ts';
import './index.ts';

const geom = { t: 'gen' as const, g: 'flipFlop', p: { kind: 'd' } };

// The wire is glued to the flip-flop as a whole. Its source at 1.76 is level with a quarter of the
// height, (1.76 - 1.52) / 0.96, where pin 0 is; each change takes that pin away from the source,
// and the end must still be there.
test.each<[string, object]>([
  ['turned', { angle: 180 }],
  ['mirrored', { flipX: true }],
  ['moved to the other side of its source', { x: 1 }],
])('a wire let go on a flip-flop stays at its input when that is %s', (_, change) => {
  const flip = box(6, 2, 0.8, 0.96, { geom, master: 'logic.dff' });
  const doc = drawing({ source: box(3.5, 1.76, 0.5, 0.5), flip, wire: line('source', 'flip') });
  const { wire } = edit(doc, (_, page) => Object.assign(page.shapes.flip!, change)).shapes;
  expect(wire!.conn!.end).toEqual({ shape: 'flip', point: 0 });
});

// Here the source is level with three quarters of the height, (2.24 - 1.52) / 0.96, so the wire
// comes to the clock. The hook for whole ends skips held, which has a pin already; its number
// still has to go from 3 to 4, as the new symbol has one more input.
test('the clock stays at the clock when a flip-flop becomes another one', () => {
  const flip = box(6, 2, 0.8, 0.96, { geom, master: 'logic.dff' });
  const wire = line('source', 'flip');
  const held = line('source', { shape: 'flip', point: 3 });
  const doc = drawing({ source: box(3.5, 2.24, 0.5, 0.5), flip, wire, held });
  const change = { master: 'logic.jkff', h: 1.12, geom: { ...geom, p: { kind: 'jk' } } };
  const { shapes } = edit(doc, (draft, page) => {
    Object.assign(page.shapes.flip!, change);
    keepEnds({ doc, page: doc.pages[0]! }, draft, page, new Set(['flip']));
  });
  expect(shapes.wire!.conn!.end).toEqual({ shape: 'flip', point: 1 });
  expect(shapes.held!.conn!.end).toEqual({ shape: 'flip', point: 4 });
});

// The valve goes from 6 to 2, past the tank at 4. Pin 0 was the near one, at 5.8; afterwards pin 1
// at 2.2 is nearer to the tank, and the pipe must not change over to it.
test('a pipe stays at the inlet of a check valve that is moved to the other side', () => {
  const conns = [-1, 1].map(x => ({ x: (x + 1) / 2, y: 0.5, dir: { x, y: 0 } }));
  const doc = drawing({
    tank: box(4, 2),
    valve: box(6, 2, 0.4, 0.24, { conns, master: 'pidv.check' }),
    pipe: line('tank', 'valve'),
  });
  const { pipe } = edit(doc, (_, page) => Object.assign(page.shapes.valve!, { x: 2 })).shapes;
  expect(pipe!.conn!.end).toEqual({ shape: 'valve', point: 0 });
});

// Both ends have pins from the start, so this rests on the pin rule and not on the hook that finds
// a pin for whole ends.
test('a layout leaves wires at their pins, so that a battery keeps its poles', () => {
  const conns = [0, 1].map(y => ({ x: 0.5, y, dir: { x: 0, y: y * 2 - 1 } }));
  const ends = { begin: { shape: 'battery', point: 0 }, end: { shape: 'lamp', point: 1 } };
  const doc = drawing({
    battery: box(1, 3, 0.4, 1, { conns, master: 'el.battery' }),
    lamp: box(6, 3, 0.4, 1, { conns, master: 'el.lamp' }),
    wire: line('battery', 'lamp', { conn: { ...ends, route: 'rightAngle', dynamic: true } }),
  });
  const { wire } = edit(doc, (draft, page) => layoutShapes(draft, page, 'flow-tb')).shapes;
  expect(wire!.conn).toMatchObject(ends);
});

// Turned by 270 degrees, pins 1 and 2 are 0.3 to either side of the middle at x 6, and pin 1 is
// taken. Any pin number will do for the new lines; what counts is that each has one and begins on
// the side asked for.
test('the arrow beside a turned symbol leads from the free pin on its side', () => {
  const pin = (x: number, y: number, dir: { x: number; y: number }) => ({ x, y, dir });
  const conns = [pin(0, 0.5, { x: -1, y: 0 }), pin(0.65, 0, { x: 0, y: -1 }), pin(0.65, 1, { x: 0, y: 1 })];
  const transistor = box(6, 3, 0.8, 0.6, { conns, master: 'el.npn', angle: 270 });
  store.setDoc(drawing({ transistor, load: box(6, 6), taken: line({ shape: 'transistor', point: 1 }, 'load') }));
  for (const direction of ['left', 'right'] as const) autoConnect('transistor', direction);
  const lines = Object.values(store.docPage.shapes).filter(({ id, kind }) => kind === 'line' && id !== 'taken');
  const ends = lines.map(({ conn, begin }) => [conn!.begin!.point, begin!.x < 6]);
  expect(ends).toEqual([
    [expect.any(Number), true],
    [expect.any(Number), false],
  ]);
});
