/*
 * Checks what the generators return as data: the words of their text items, their connection
 * points and the number of their paths. Most tests draw one shape by name through `draw` and read
 * the result with `words`; one lays out a small document to see where a wire ends. The two imports
 * without names have to stay, since loading them is what registers the generators.
 */
import { expect, test } from 'vitest';
import { flattenPath } from '../../core/geometry/path.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { GenParams, Shape } from '../../core/types/index.ts';
import '../form-grid.ts';
import '../index.ts';

const draw = (name: string, w: number, h: number, params: GenParams, shape: Partial<Shape> = {}) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, ...shape }, w, h, params);

const words = (geometry: ReturnType<typeof draw>) => (geometry.extra?.items ?? []).map(({ text }) => text);
const field = (key: string, value: string) => ({ data: [{ key, label: key, type: 'string', value } as const] });

// The numbers come row by row, left before right, so the even places of the list are the left side
// and the odd ones the right.
test('the pins of a chip are numbered down the left side and up the right one, each with its point', () => {
  const chip = draw('dip', 1.2, 1.5, { pins: 14 });
  expect(words(chip).filter((_, i) => i % 2 === 0)).toEqual(['1', '2', '3', '4', '5', '6', '7']);
  expect(words(chip).filter((_, i) => i % 2 === 1)).toEqual(['14', '13', '12', '11', '10', '9', '8']);
  expect(chip.cxn.slice(0, 2)).toMatchObject([
    { x: 0, y: expect.closeTo(1 / 14, 9) },
    { x: 1, y: expect.closeTo(1 / 14, 9) },
  ]);
});

// Both limits, the fallback for text and zero, and the rounding to pairs: 13.6 gives 2 *
// round(6.8) = 14.
test.each([
  [100, 64],
  [2, 4],
  ['x', 8],
  [0, 8],
  [13.6, 14],
  [13, 14],
])('a chip with %s pins has %d', (pins, count) => {
  expect(draw('dip', 1.2, 1, { pins }).cxn).toHaveLength(count);
});

// Ports are counted in box widths from the left edge of the first box, so 1.3 lies 0.3 into the
// second. The last row shows that `back` changes nothing with three positions.
test.each([
  [2, 2, [0.3], [0.3]],
  [2, 3, [0.3, 0.7], [0.3]],
  [2, 4, [0.3, 0.7], [0.3, 0.7]],
  [3, 4, [1.3, 1.7], [1.3, 1.7]],
  [2, 5, [0.15, 0.5, 0.85], [0.3, 0.7]],
  [2, 5, [1.15, 1.5, 1.85], [1.3, 1.7], 'back'],
  [3, 4, [1.3, 1.7], [1.3, 1.7], 'back'],
])(
  'the lines of a valve of %d positions and %d ways are at the box in which it rests',
  (pos, ways, below, above, rests = '') => {
    const { cxn } = draw('dcv', 1.1, 0.5, { pos, ways, rests });
    const boxes = (1.1 - 2 * 0.198) / pos;
    // Undoes the generator's scaling: the fraction times the width of 1.1, less the zone of 0.18 *
    // 1.1 = 0.198, in units of one box.
    const at = (y: number) => cxn.filter(point => point.y === y).map(({ x }) => (x * 1.1 - 0.198) / boxes);
    expect([at(1), at(0)]).toEqual([below, above].map(ports => ports.map(port => expect.closeTo(port, 9))));
  },
);

test('an actuator that nobody knows is not drawn', () => {
  const count = (act: string, ret: string) => draw('dcv', 1.1, 0.5, { act, ret }).paths.length;
  // The solenoid has three paths and the spring one, hence 4. Plain objects inherit `constructor`,
  // so that name fails if the lookup accepts more than the table's own keys.
  expect(count('solenoid', 'spring')).toBe(count('none', 'constructor') + 4);
});

test('the cells of a tolerance frame come from its shape data, then from the record, and fill the frame', () => {
  const cells = (shape: Partial<Shape>) => words(draw('fcf', 1.95, 0.3, { cells: '⟂|0.1|A' }, shape));
  expect(cells({})).toEqual(['⟂', '0.1', 'A']);
  expect(cells({ sol: { fcf: '⏥|0.05' } })).toEqual(['⏥', '0.05']);
  expect(cells({ sol: { fcf: '⏥|0.05' }, ...field('Cells', '⌖ | ⌀0.2 | B') })).toEqual(['⌖', '⌀0.2', 'B']);
  // A blank field doesn't count as an entry, so the record's cells are used.
  expect(cells({ sol: { fcf: '⏥|0.05' }, ...field('Cells', ' ') })).toEqual(['⏥', '0.05']);
  const { items } = draw('fcf', 1.95, 0.3, {}).extra!;
  // The usual tolerance has 6 characters and needs 0.07 * 6 + 0.12 = 0.54; the other four cells
  // take the minimum of 0.28. Together that is 1.66, stretched to 1.95.
  const natural = [0.28, 0.54, 0.28, 0.28, 0.28].map(width => expect.closeTo((width * 1.95) / 1.66, 9));
  expect(items.map(({ w }) => w)).toEqual(natural);
});

// A tag that can't be split, such as one of several words, stays whole on one line, and an empty
// one gives no line.
test.each([
  ['pic-100', ['PIC', '100']],
  ['FT 101', ['FT', '101']],
  ['TE100', ['TE', '100']],
  ['PI-', ['PI', '']],
  ['FT - 100', ['FT', '100']],
  ['FT-100-X', ['FT', '100-X']],
  ['20-PIC-101', ['20-PIC', '101']],
  ['PIC 101 A', ['PIC', '101 A']],
  ['PIC-101 ', ['PIC', '101']],
  ['FT-XXX', ['FT', 'XXX']],
  ['101', ['101']],
  ['to be named', ['to be named']],
  ['', []],
])('the tag "%s" of an instrument reads %j', (tag, read) => {
  const bubble = draw('isaBubble', 0.45, 0.45, {}, field('Tag', tag));
  expect(words(bubble)).toEqual(read);
  // Without a tag the text stands in the instrument.
  expect(bubble.text.t).toBe(read.length ? 0.45 : 0);
});

// The circle has a radius of 0.25 in a box 1 wide, so it spans 0.25 to 0.75, while the body of
// `plc` reaches the edges.
test('lines end on an instrument that is not as high as wide', () => {
  expect(draw('isaBubble', 1, 0.5, { kind: 'discrete' }).cxn.map(({ x }) => x)).toEqual([0.5, 0.75, 0.5, 0.25]);
  expect(draw('isaBubble', 1, 0.5, { kind: 'plc' }).cxn.map(({ x }) => x)).toEqual([0.5, 1, 0.5, 0]);
});

test('the zones of a sheet are numbered from the right and lettered from the top', () => {
  expect(words(draw('titleBlockSheet', 11, 8.5, { size: 'A' })).slice(0, 6)).toEqual(['4', '3', '2', '1', 'A', 'B']);
  const metric = draw('titleBlockSheet', 11.69, 8.27, { size: 'A4' });
  expect([words(metric)[0], words(metric).at(-1)]).toEqual(['8', 'A4']);
});

test('each pin of a flip-flop has its name beside it', () => {
  const { extra, cxn, paths } = draw('flipFlop', 0.8, 1.12, { kind: 'jk' });
  // The middle of a letter as a fraction of the height, to compare with the connection points. The
  // clock has no letter, so its 0.5 is written out.
  const heightOf = (name: string) => {
    const item = extra!.items.find(({ text }) => text === name)!;
    return expect.closeTo((item.y + item.h / 2) / 1.12, 9);
  };
  expect(cxn.map(({ y }) => y)).toEqual([heightOf('J'), 0.5, heightOf('K'), heightOf('Q'), heightOf('Q̄')]);
  // Five leads and the mark of the clock.
  expect(flattenPath(paths[1]!.segs)).toHaveLength(6);
});

test('the fields of a title block show the shape data of their names', () => {
  // The caption is DRAWN BY, so the field has to be found in spite of case and spacing.
  const data = [{ key: 'DrawnBy', label: 'Drawn By', type: 'string', value: 'Ada' } as const];
  for (const [name, params] of Object.entries({ titleBlockSheet: {}, formGrid: { kind: 'title' } })) {
    const texts = words(draw(name, 11, 8.5, params, { data }));
    expect(texts[texts.indexOf('DRAWN BY') + 1]).toBe('Ada');
    expect(words(draw(name, 11, 8.5, params))).not.toContain('');
  }
});

test('a wire that comes to a flip-flop a little off its pins ends at a pin, not between them', () => {
  const geom = { t: 'gen' as const, g: 'flipFlop', p: { kind: 'jk' } };
  const doc = drawing({ a: box(1, 2.06, 0.8, 0.48), flip: box(4, 2, 0.8, 1.12, { geom }), l: line('a', 'flip') });
  const { x, y } = doc.pages[0]!.shapes.l!.end!;
  // The box is centred on 4, 2, so its left edge is at 3.6 and its top at 1.44. Pins at 10/56,
  // 28/56 and 46/56 of 1.12 then lie at 1.64, 2 and 2.36, while the other box is centred at 2.06.
  expect([x, [1.64, 2, 2.36].some(pin => Math.abs(pin - y) < 1e-6)]).toEqual([expect.closeTo(3.6), true]);
});

test.each([
  ['letteredValve', { kind: 'motor' }],
  ['wiredMotor', {}],
])('the letter of a motor stays upright: %s', (generator, options) => {
  expect(draw(generator, 1, 0.4, options).extra!.items).toMatchObject([{ text: 'M', isUpright: true }]);
});
