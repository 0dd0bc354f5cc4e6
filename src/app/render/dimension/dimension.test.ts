/*
 * Tests the texts and geometry of dimensions as plain data, without rendering. The first tests
 * check how lengths, areas and angles are written; the later ones build a bare dimension line,
 * pass it through dimGeometry or dimHandleEdit and compare labels, positions or the edited record.
 * The letter size is 0.1 inches throughout, which matters where a label has to fit.
 */
import { expect, test } from 'vitest';
import { newDoc } from '../../core/model/create.ts';
import { textOf } from '../../core/model/rich-text.ts';
import type { Page, Point } from '../../core/types/index.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { type DimensionLine, dimGeometry, dimHandleEdit } from './dimension.ts';
import { dimText, fmtArea, fmtDimAngle, fmtUnitLen } from './length-text.ts';

// Rounding comes before the split into feet: 143.9 goes to 144 in half-inch steps and reads
// 12'-0", not 11'-12". The last two rows are halves that lose a little on the way through inches
// and must still go up.
test.each([
  [14.5, 'ftin', undefined, `1'-2 1/2"`],
  [143.9, 'ftin', undefined, `12'-0"`],
  [-7.3, 'ftin', '0.0', `0'-7.3"`],
  [0.3, 'in', undefined, '5/16"'],
  [1.2345, 'in', undefined, '1 1/4"'],
  [0.01, 'in', undefined, '0"'],
  [0.999, 'in', '1/8', '1"'],
  [1.2345, 'in', '0.00', '1.23"'],
  [3, 'in', '1', '3"'],
  [25.4, 'mm', undefined, '645 mm'],
  [30, 'ft', undefined, `2.50'`],
  [100, 'm', undefined, '2.54 m'],
  [1.2345, 'cm', undefined, '3.14 cm'],
  [24.365 / 0.0254, 'm', undefined, '24.37 m'],
  [26.365 / 0.0254 - 1e-9, 'm', undefined, '26.37 m'],
])('%d inches in %s at %s read %s', (length, unit, precision, text) => {
  expect(fmtUnitLen(length, unit, precision)).toBe(text);
});

/**
 * Inches come before the change is spread in, so a test can still set its own units.
 */
const page = (change: Partial<Page> = {}): Page => ({ ...newDoc().pages[0]!, units: 'in', ...change });

test('lengths and areas follow the drawing scale and the units of the page', () => {
  // One inch stands for 10 feet, a factor of 120: 2 inches are 240 inches or 20 feet. Areas take
  // the factor squared: 100 × 14,400 / 144 = 10,000 square feet.
  const plan = page({ scale: { page: 1, drawing: 10, unit: 'ft' } });
  expect(dimText(plan, 2)).toBe(`20'-0"`);
  expect(dimText(plan, 2, { units: 'm', precision: '0.0' })).toBe('6.1 m');
  expect(fmtArea(plan, 100)).toBe('10,000 sq. ft.');
  expect(fmtArea(page(), 6)).toBe('6.0 sq. in.');
  expect(fmtArea(page({ units: 'm' }), 1550.0031)).toBe('1.00 m²');
  // Points aren't among the units for dimensions, so inches are used.
  expect(dimText(page({ units: 'pt' }), 1.5)).toBe('1 1/2"');
  expect([fmtDimAngle(45, {}), fmtDimAngle(-12.34, {}), fmtDimAngle(5, { precision: '0.00' })]).toEqual([
    '45°',
    '12.3°',
    '5.00°',
  ]);
});

test.each([
  ['mm', 7.5, '7.5 mm', '8 mm'],
  ['mm', 22.498, '22.5 mm', '22 mm'],
  ['mm', 49.998, '50 mm', '50 mm'],
  ['in', 25.4 * 1.25, '1 1/4"', '1 1/4"'],
  ['in', 30, '1.181"', '1 3/16"'],
] as const)('in %s, %d millimetres of a part read %s, and %s on a plan', (units, length, part, plan) => {
  const texts = ['eng', 'arch'].map(style => dimText(page({ units }), length / 25.4, { style }));
  expect(texts).toEqual([part, plan]);
  // A precision chosen on the page switches the finer measuring of parts off.
  expect(dimText(page({ units, layout: { dimPrecision: '0' } }), length / 25.4, { style: 'eng' })).not.toContain('.');
});

const line = (dim: DimensionData, [x0, y0, x1, y1] = [0, 0, 4, 0], text?: string): DimensionLine => ({
  id: 's1',
  kind: 'line',
  name: '',
  x: 0,
  y: 0,
  w: 0,
  h: 0,
  begin: { x: x0!, y: y0! },
  end: { x: x1!, y: y1! },
  sol: { dim },
  ...(text && { text: textOf(text) }),
});
const labels = (dimension: DimensionLine) => dimGeometry(page(), dimension, 0.1).labels.map(label => label.text);

test('a dimension measures what its kind says, unless a text is typed', () => {
  // Sides of 3 and 4 make a length of 5, so each direction of measuring gives a different number.
  const slanted: [number, number, number, number] = [0, 0, 3, 4];
  expect(labels(line({ kind: 'horizontal' }, slanted))).toEqual(['3"']);
  expect(labels(line({ kind: 'vertical' }, slanted))).toEqual(['4"']);
  expect(labels(line({ kind: 'aligned' }, slanted))).toEqual(['5"']);
  expect(labels(line({ kind: 'radius' }, slanted))).toEqual(['R 5"']);
  expect(labels(line({ kind: 'diameter' }, slanted))).toEqual(['Ø 5"']);
  expect(labels(line({ kind: 'ordinate' }, slanted))).toEqual(['0', '3"']);
  // Tiers are sorted by distance, not by the order of the marks: 0.25 × 4 = 1 comes before 0.75 ×
  // 4 = 3. Typed text replaces the last tier's alone.
  expect(labels(line({ kind: 'baseline', marks: [0.75, 0.25] }, undefined, 'typed'))).toEqual(['1"', '3"', 'typed']);
  expect(labels(line({ kind: 'angle', sweep: 30 }))).toEqual(['30°']);
  expect(labels(line({ kind: 'horizontal' }, undefined, '<> typ.'))).toEqual(['4" typ.']);
  expect(labels(line({ kind: 'horizontal' }, undefined, 'about\nso'))).toEqual(['about so']);
});

// Targets must be places the handle can reach. Handle 0 sits at the middle of the first tier,
// which for a mark at 0.5 of 4 inches is x = 1; handle 1 at x = 3 means a mark of 0.75.
test.each<[DimensionData['kind'], number, Point]>([
  ['horizontal', 0, { x: 2, y: -0.7 }],
  ['vertical', 0, { x: 0.7, y: 0 }],
  ['aligned', 0, { x: 2, y: -0.7 }],
  ['baseline', 0, { x: 1, y: -0.7 }],
  ['baseline', 1, { x: 3, y: -0.375 }],
  ['angle', 0, { x: 0, y: -4 }],
  ['arc', 0, { x: 0, y: 4 }],
])('the handle of a dimension of kind %s (%i) goes where it is dragged', (kind, handle, to) => {
  const before = line({ kind, marks: [0.5] });
  const after = line(dimHandleEdit(before, handle, to));
  const { pos } = dimGeometry(page(), after, 0.1).handles.find(({ i }) => i === handle)!;
  // Edited offsets and sweeps are rounded to four decimals, so the positions are compared to
  // three.
  expect({ x: pos.x, y: pos.y }).toEqual({ x: expect.closeTo(to.x, 3), y: expect.closeTo(to.y, 3) });
});

test('the number of a small hole stands outside, on its line', () => {
  // Tells whether the label's middle lies past the end point, and whether a line runs on beyond
  // that middle.
  const drawn = (x: number, kind: DimensionData['kind']) => {
    const { labels, lines } = dimGeometry(page(), line({ kind }, [0, 0, x, 0]), 0.1);
    return [labels[0]!.at.x > x, Math.max(...lines.flatMap(({ pts }) => pts.map(p => p.x))) > labels[0]!.at.x];
  };
  // "R 1/8"" is about 0.33 wide, but a radius of 0.15 less one arrowhead of 0.09 leaves 0.06.
  expect([drawn(0.15, 'radius'), drawn(0.3, 'diameter')]).toEqual(Array(2).fill([true, true]));
  expect([drawn(2, 'radius'), drawn(2, 'diameter')]).toEqual(Array(2).fill([false, true]));
});

test('marks stay between the ends, and an angle never closes', () => {
  // 9 / 4 = 2.25 is held at 0.98. Dragging onto the first arm gives 0 degrees, held at 0.5.
  expect(dimHandleEdit(line({ kind: 'baseline', marks: [0.5] }), 1, { x: 9, y: 0 }).marks).toEqual([0.98]);
  expect(dimHandleEdit(line({ kind: 'angle' }), 0, { x: 4, y: 0 }).sweep).toBe(0.5);
});

test('an angle is that of the corner, on both sides of its first arm', () => {
  // y grows downwards, so -4 lies above the arm and gives 45. Below it the turn is 315, which an
  // angle takes as 315 - 360 = -45.
  const sweeps = [-4, 4].map(y => dimHandleEdit(line({ kind: 'angle' }), 0, { x: 4, y }).sweep);
  expect(sweeps).toEqual([45, -45]);
});
