/*
 * Checks the helpers that turn line and fill styles into SVG paint and change paths before they
 * are drawn. Most tests call a helper directly with short segment lists and compare numbers; where
 * a helper returns a node, `svgText` makes it text and the attributes are read from there. In the
 * segments, 0 moves, 1 draws a line, 2 a curve and 3 closes the path. Coordinates are page inches
 * and line weights are points, so a weight is divided by 72.
 */
import type { VNode } from 'preact';
import { expect, test } from 'vitest';
import { parsePath, pathBounds } from '../core/geometry/path.ts';
import { newDoc } from '../core/model/create.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { FillStyle, LineStyle, Segments } from '../core/types/index.ts';
import { compoundOutline } from './compound-line.tsx';
import { fillPaint, toneFill } from './fill.tsx';
import { addArrowheads, lineEndShape, trimPathEnds } from './line-ends.tsx';
import { sketchSegs } from './sketch.tsx';
import { roundPathCorners, strokeAttrs } from './stroke.tsx';
import { svgText } from './svg-text.ts';

const theme = themeOf(newDoc());
const ORIGIN = { x: 0, y: 0 };
const RIGHT = { x: 1, y: 0 };

// A weight of 3 gives 3 / 72 = 0.04167. Pattern 10 at weight 2 has dashes of a hundredth of the
// line's width, which show as dots by their round caps, so the flat cap asked for is overruled.
// The unknown pattern 99 falls back to the dashes of pattern 2.
test.each<[LineStyle, object]>([
  [
    { pattern: 2, weight: 0.5 },
    { 'stroke-dasharray': '0.0625 0.03125', 'stroke-linecap': 'round' },
  ],
  [
    { pattern: 99, cap: 'flat' },
    { 'stroke-dasharray': '0.0625 0.03125', 'stroke-linecap': 'butt' },
  ],
  [
    { pattern: 10, weight: 2, cap: 'flat' },
    { 'stroke-dasharray': '0.00028 0.06944', 'stroke-linecap': 'round' },
  ],
  [
    { pattern: 1, weight: 3, color: '#123456', transparency: 0.25 },
    { stroke: '#123456', 'stroke-width': 0.04167, 'stroke-opacity': 0.75 },
  ],
  [{ pattern: 0 }, { stroke: 'none' }],
])('the line %j is drawn with %j', (line, attrs) => expect(strokeAttrs(theme, line)).toMatchObject(attrs));

test('line ends grow with the line, and an unknown one is a triangle', () => {
  // The tip is at the origin and points right, so the head lies at negative x and the largest `-x`
  // is its length. A closing segment has no x and counts as 0.
  const length = (id: number, size: number | undefined, weight: number) =>
    Math.max(...lineEndShape(id, size, weight, ORIGIN, RIGHT)!.segs.map(seg => -(seg[1] ?? 0)));
  expect(length(4, undefined, 0.5)).toBeCloseTo(0.08);
  expect(length(4, 2, 3)).toBeCloseTo(0.1715, 4);
  expect(length(4, 9, 0.5)).toBeCloseTo(0.3);
  expect(lineEndShape(77, 2, 1, ORIGIN, RIGHT)).toEqual(lineEndShape(4, 2, 1, ORIGIN, RIGHT));
  expect(lineEndShape(0, 2, 1, ORIGIN, RIGHT)).toBeUndefined();
});

test.each([1, 4, 18])('the point of line end %i ends where the line does, whatever its weight', id => {
  const line: Segments = [
    [0, 0, 0],
    [1, 2, 0],
  ];
  const { segs, heads } = addArrowheads({ pattern: 1, weight: 6, endArrow: id }, line, '#000000');
  const outline = parsePath(svgText(heads[0]!).match(/ d="([^"]*)/)![1]!);
  // The sides of these points lie 0.45 to 1 from their middles, about.
  const slope = { 18: 0.495 }[id] ?? 0.45;
  // A head's own stroke reaches past its outline at the point, by half the line's width over the
  // sine of half the angle. With weight 6 and slope 0.45 that is 0.0417 × 2.437, about 0.10, so
  // the outline has to end near 1.90 for the paint to end at 2.
  const reach = (6 / 72 / 2) * (Math.hypot(1, slope) / slope);
  expect(pathBounds(outline)!.x + pathBounds(outline)!.w + reach).toBeCloseTo(2, 2);
  // The line itself must stop no later than the outline's point, or its blunt end would show
  // around the tip.
  expect(segs[1]![1]).toBeLessThan(2 - reach + 0.01);
});

test('a line is shortened under its ends, never past the next point', () => {
  const line: Segments = [
    [0, 0, 0],
    [1, 1, 0],
    [1, 1.05, 0],
  ];
  // The last piece is 0.05 long but 0.2 is to be cut, so its end stops at the point before and the
  // piece keeps its place with no length.
  expect(trimPathEnds(line, 0.25, 0.2)).toEqual([
    [0, 0.25, 0],
    [1, 1, 0],
    [1, 1, 0],
  ]);
  // With nothing to cut, the same array comes back, not a copy.
  expect(trimPathEnds(line, 0, 0)).toBe(line);
});

test('a closed outline has no ends', () => {
  const square: Segments = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [3]];
  expect(addArrowheads({ pattern: 1, weight: 1, beginArrow: 4, endArrow: 4 }, square, '#000000')).toEqual({
    segs: square,
    heads: [],
  });
});

test('a curve leads straight into its head', () => {
  // The control points are those of a quarter circle, so the curve leaves its start vertically and
  // arrives horizontally.
  const quarter: Segments = [
    [0, 0, 1],
    [2, 0, 0.4477, 0.4477, 0, 1, 0],
  ];
  const { segs, heads } = addArrowheads({ pattern: 1, weight: 6, beginArrow: 4, endArrow: 4 }, quarter, '#000000');
  const ends = heads.map(head => parsePath(svgText(head).match(/ d="([^"]*)/)![1]!));
  // The outline of a head begins with its tip, which is skipped; the next two points are the ends
  // of its base.
  const baseMiddle = ([, one, other]: Segments) => [(one![1]! + other![1]!) / 2, (one![2]! + other![2]!) / 2];
  const [start, end] = [segs[0]!.slice(-2), segs[1]!.slice(-2)] as [number[], number[]];
  const gap = ([x, y]: number[], [a, b]: number[]) => Math.hypot(x! - a!, y! - b!);
  // A filled triangle covers the last twelfth of its line.
  expect(gap(start, baseMiddle(ends[0]!))).toBeLessThan(0.03);
  expect(gap(end, baseMiddle(ends[1]!))).toBeLessThan(0.03);
  // The shortened piece must still be a curve; a straight piece in its place would change the
  // bend.
  expect(segs[1]![0]).toBe(2);
});

const gradient = (kind: 'linear' | 'rect', more: object = {}): FillStyle => ({
  type: 'gradient',
  gradient: { kind, angle: 0, stops: [{ pos: 0, color: '#ff0000' }], ...more },
});

test('gradients turn with their shape unless they keep their direction', () => {
  const defs: VNode[] = [];
  for (const rotate of [undefined, false]) {
    // A fixed answer that differs from the shape's own direction shows whether the function was
    // used: it makes the gradient run 0.5 up and down from the middle, from y 0 to 1, as the
    // second result expects.
    const intoBox = () => ({ x: 0, y: 0.5 });
    expect(fillPaint(theme, gradient('linear', { rotate }), 'g', defs, intoBox).fill).toBe('url(#g)');
  }
  fillPaint(theme, gradient('rect', { focus: 'tr' }), 'g', defs);
  const ends = defs.map(def =>
    svgText(def)
      .match(/ [xycr]\w*="[^"]*"/g)
      ?.join(''),
  );
  expect(ends).toEqual([
    ' x1="0" y1="0.5" x2="1" y2="0.5"',
    ' x1="0.5" y1="0" x2="0.5" y2="1"',
    ' cx="1" cy="0" r="1.2"',
  ]);
});

// A transparency of 0.5 becomes the opacity after the colour. Letters take the character colour
// without it, and under a layer's colour the body turns into a tint while the letters stay as they
// are.
test('the tones of a path come from the fill, or from the colour of the layer', () => {
  const style = { fill: { type: 'solid', color: '#808080', transparency: 0.5 }, char: { color: '#010203' } } as const;
  const tone = (name: Parameters<typeof toneFill>[2], layerColor?: string) =>
    Object.values(toneFill(theme, style, name, 'x', [], { layerColor })).join(' ');
  expect([tone('norm'), tone('light'), tone('darker'), tone('text'), tone('line'), tone('none')]).toEqual([
    '#808080 0.5',
    '#b3b3b3 0.5',
    '#535353 0.5',
    '#010203',
    'none',
    'transparent',
  ]);
  expect([tone('norm', '#ff0000'), tone('text', '#ff0000')]).toEqual(['#ffb3b3', '#010203']);
});

const square = (...corners: [number, number][]): Segments => [
  ...corners.map(([x, y], i): Segments[0] => [i ? 1 : 0, x, y]),
  [3],
];
const clockwise = square([0, 0], [1, 0], [1, 1], [0, 1]);

// A radius of 9 is far too large for sides of 1, so the corners share them and each curve ends at
// the middle of a side. The last one, at 0.5, 0, belongs to the corner where the path starts and
// closes.
test('all corners of a closed path are rounded alike, also those of small ones; curves stay', () => {
  expect(roundPathCorners(clockwise, 0.1).filter(seg => seg[0] === 2)).toHaveLength(4);
  const ends = roundPathCorners(clockwise, 9).flatMap(seg => (seg[0] === 2 ? [seg.slice(-2)] : []));
  expect(ends).toEqual([
    [1, 0.5],
    [0.5, 1],
    [0, 0.5],
    [0.5, 0],
  ]);
  const curved: Segments = [
    [0, 0, 0],
    [2, 1, 0, 1, 1, 0, 1],
  ];
  // A path without corners is handed back as the same array.
  expect(roundPathCorners(curved, 0.1)).toBe(curved);
});

test('the thick band of a compound line lies outside, however the path runs', () => {
  const anticlockwise = square([0, 0], [0, 1], [1, 1], [1, 0]);
  // Collects the x of the points. A band around a square has an outer and an inner ring of four
  // points, so the first eight numbers are the first band and the rest the second.
  const extent = (path: Segments, kind: string) =>
    [...compoundOutline(path, 0.2, kind).matchAll(/[ML](\S+) /g)].map(match => Number(match[1]));
  for (const path of [clockwise, anticlockwise]) {
    // Half the width of 0.2 lies outside the path, hence -0.1; the second band starts at 0.05
    // inside it, in both directions of travel.
    expect(Math.min(...extent(path, 'thickThin').slice(0, 8))).toBe(-0.1);
    expect(Math.min(...extent(path, 'thickThin').slice(8))).toBe(0.05);
  }
  expect(compoundOutline(clockwise, 0.2, 'unknown')).toBe('');
});

// The id seeds the wobble, so drawing a shape again doesn't make it jump, while two shapes with
// the same outline differ.
test('a sketched shape wobbles the same way every time', () => {
  const drawn = sketchSegs(clockwise, 0.02, 's1');
  expect(drawn).toHaveLength(10);
  expect(sketchSegs(clockwise, 0.02, 's1')).toEqual(drawn);
  expect(sketchSegs(clockwise, 0.02, 's2')).not.toEqual(drawn);
});
