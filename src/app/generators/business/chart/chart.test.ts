/*
 * Runs the registered `chart` generator on a fixed shape and checks the geometry it returns, not
 * rendered pixels. Importing `./index.ts` for its side effect has to come before the tests, as
 * `runGenerator` finds the generator by its name. Most tests go through `draw`, then pick out
 * parts of the chart by what marks them: the fill colour for bars, dots and slices, the stroke
 * width for lines, the text or colour for labels. A change of such a mark therefore breaks these
 * filters even where the picture stays right.
 */
import { expect, test } from 'vitest';
import { pathBounds } from '../../../core/geometry/path.ts';
import { centerOf, pointDistance, pointInRect, rectsIntersect } from '../../../core/geometry/rect.ts';
import { runGenerator } from '../../../core/presets/generator.ts';
import type { Rect, Shape, Style } from '../../../core/types/index.ts';
import { MONTH_NAMES } from '../../../lib/days.ts';
import { measuredWidth } from '../../text-width.ts';
import './index.ts';
import { CHART_TYPES, type ChartRecord, type ChartType } from './record.ts';
import { coveredBy } from './value-labels.ts';

/**
 * In inches: font sizes are divided by 72 wherever they are compared with these lengths.
 */
const [W, H] = [4, 3];
const SHAPE: Shape = { id: 's1', kind: 'shape', name: '', x: 0, y: 0, w: W, h: H };

/**
 * Without a `chart` the generator falls back on its sample data. The order of `paths` and `items`
 * is kept, and tests rely on it: the ground is the first path, and the numbers of the data come
 * after the ticks of the axis.
 */
function draw(chart?: ChartRecord, size?: number) {
  const { paths, extra } = runGenerator('chart', { ...SHAPE, sol: { chart }, style: { char: { size } } }, W, H, {});
  // Matches the fill colour only. A line has its colour in `strokeColor`, so it never turns up
  // here, while the marks of a legend do.
  const boxes = (color: string) => paths.filter(path => path.color === color).map(path => pathBounds(path.segs)!);
  return { paths, boxes, texts: extra!.items.map(item => item.text), items: extra!.items };
}

const series = (...values: number[][]) => values.map((list, i) => ({ name: `S${i + 1}`, values: list }));

test('without data three columns are drawn, and a single series has no legend', () => {
  const { boxes, texts } = draw();
  expect(boxes('@accent1')).toHaveLength(3);
  expect(texts).toEqual(['0', '2', '4', '6', 'A', 'B', 'C']);
});

test('the font size of a chart is that of its texts, which find room in it', () => {
  const [usual, large] = [undefined, 20].map(size => draw({ title: 'Marks' }, size));
  // An item without a size counts as 10, the usual size, so 20 has to double each one: 7 becomes
  // 14.
  expect(large!.items.map(({ size }) => size)).toEqual(usual!.items.map(({ size = 10 }) => 2 * size));
  const bounds = ({ paths }: typeof large & object) => pathBounds(paths.flatMap(({ segs }) => segs));
  // Larger letters take their room from inside the chart; its outer bounds stay the same.
  expect(bounds(large!)).toEqual(bounds(usual!));
});

test('a chart stands on white until it is given a fill, and has the outline that it is given', () => {
  const ground = (style: Style) => {
    const { fill, stroke, color } = runGenerator('chart', { ...SHAPE, style }, W, H, {}).paths[0]!;
    return [fill, stroke, color];
  };
  expect(ground({})).toEqual([true, false, '#ffffff']);
  // The ground stays a filled path even with a fill of type `none`. Only its own white goes, so
  // that the style of the shape decides what is seen.
  expect(ground({ fill: { type: 'none' }, line: { pattern: 1 } })).toEqual([true, true, undefined]);
});

// The data are chosen to strain the scales: more names than usual, some of them twice, with values
// from -28 up; a span from -1e308 to 1e308, which overflows to Infinity, next to a NaN; only
// zeros, in a list shorter than the names; and no series at all.
test.each(Object.keys(CHART_TYPES) as ChartType[])('a %s chart stays in its box, whatever its data are', type => {
  const names = [...MONTH_NAMES, 'January', 'February', 'March'];
  const some = names.map((_, i) => (i - 4) * 7);
  for (const data of [series(some, some), series([1e308, -1e308, Number.NaN]), series([0, 0]), []]) {
    for (const legend of ['right', 'bottom'] as const) {
      const { paths } = draw({ type, categories: names, series: data, legend, title: 'Title' });
      for (const { segs } of paths) {
        const { x, y, w, h } = pathBounds(segs)!;
        // A bound that is NaN fails as well, since comparisons with NaN are false.
        expect([x > -0.1, y > -0.1, x + w < W + 0.1, y + h < H + 0.1]).toEqual([true, true, true, true]);
      }
    }
  }
});

test.each(Object.keys(CHART_TYPES) as ChartType[])(
  'the words and numbers of a %s chart stay on it in large letters',
  type => {
    const data = series([1_200_000, -350_000, 900_000], [400_000, 1_500_000, 20_000]);
    const { items } = draw(
      {
        type,
        title: 'Costs of all departments in this year',
        categories: ['Customer acquisition', 'Product development', 'Research'],
        series: data,
        numFmt: '$#,##0',
        labels: true,
      },
      16,
    );
    // Slanted and upright texts are skipped, because their width does not run along x.
    for (const { text, x, w, size, align = 'center', angle } of items) {
      if (angle) continue;
      // A text of several lines is as wide as its place at most.
      const width = Math.min(w, measuredWidth(text, size!));
      // Where the letters begin inside their place. With x = 1, w = 2 and letters 0.5 wide that is
      // 1 for left, 2.5 for right and 1.75 for centred text.
      const left = x + (align === 'left' ? 0 : (w - width) / (align === 'right' ? 1 : 2));
      // The text is part of the comparison only so that a failure shows which one has left the
      // chart.
      expect([text, left > -0.05, left + width < W + 0.05]).toEqual([text, true, true]);
    }
  },
);

test('stacked columns grow away from zero on either side', () => {
  const { boxes } = draw({ type: 'stacked', categories: ['A'], series: series([2], [-1], [3]), legend: false });
  const [first, below, second] = ['@accent1', '@accent2', '@accent3'].map(color => boxes(color)[0]);
  // y grows downwards, so the bottom of the third series meets the top of the first, while the
  // negative one hangs from the zero line at the first one's bottom. Heights follow the values: 3
  // / 2 = 1.5 and 1 / 2 = 0.5.
  expect(second!.y + second!.h).toBeCloseTo(first!.y);
  expect(below!.y).toBeCloseTo(first!.y + first!.h);
  expect([second!.h / first!.h, below!.h / first!.h]).toEqual([expect.closeTo(1.5), expect.closeTo(0.5)]);
});

test('a combination draws its last series as a line unless told otherwise', () => {
  const lines = (asLine?: boolean) => {
    const data = series([1, 2], [3, 4]);
    const { paths } = draw({ type: 'combo', categories: ['A', 'B'], series: [{ ...data[0]!, asLine }, data[1]!] });
    // Only the lines of series are 2 wide here, which tells them from gridlines at 0.5.
    return paths.filter(path => path.strokeW === 2).map(path => path.strokeColor);
  };
  expect([lines(), lines(true)]).toEqual([['@accent2'], ['@accent1', '@accent2']]);
});

test('a pie leaves out empty slices, and thin ones have their number beside them', () => {
  const pie = (values: number[], numFmt?: string) => {
    const { paths, texts } = draw({
      type: 'pie',
      categories: values.map(String),
      series: series(values),
      legend: false,
      numFmt,
    });
    // The ground is not a slice, hence the 1 taken off.
    return [paths.length - 1, texts];
  };
  expect(pie([60, 0, 37, 3])).toEqual([3, ['60%', '37%', '3%']]);
  expect(pie([0, 0])).toEqual([0, []]);
  // With a number format the values themselves are written; without one it is their share, which
  // for 3 and 1 would be 75% and 25%.
  expect(pie([3, 1], '$#,##0')).toEqual([2, ['$3', '$1']]);
});

test('no number of a ring stands over its hole', () => {
  const values = [50, 30, 20];
  const { items, paths } = draw({
    type: 'doughnut',
    categories: ['A', 'B', 'C'],
    series: series(values),
    legend: false,
  });
  const numbers = items.filter(({ text }) => text.endsWith('%'));
  expect(numbers).toHaveLength(3);
  const { x, y, w, h } = pathBounds(paths.slice(1).flatMap(({ segs }) => segs))!;
  for (const { text, size, bold, ...place } of numbers) {
    const across = measuredWidth(text, size!, { bold }) / 2;
    const middle = centerOf(place);
    // The point of the text nearest to the centre of the ring, at the height of the text's middle;
    // 0 across when the text spans the centre. In a ring 2 wide, a number centred 0.8 to the right
    // and 0.3 wide comes as near as 0.65, and has to stay beyond w / 4 = 0.5.
    const nearest = { x: Math.max(0, Math.abs(middle.x - x - w / 2) - across), y: middle.y - y - h / 2 };
    expect(Math.hypot(nearest.x, nearest.y)).toBeGreaterThan(w / 4);
  }
});

test('each of fifteen slices can be found in the legend by its colour', () => {
  const values = Array.from({ length: 15 }, (_, i) => i + 1);
  const { paths } = draw({ type: 'pie', categories: values.map(String), series: series(values), legend: false });
  expect(new Set(paths.slice(1).flatMap(({ fill, color }) => (fill ? [color] : []))).size).toBe(15);
});

test('every column has its name, smaller or slanted where there is little room', () => {
  const named = (categories: string[]) =>
    draw({ categories, series: series(categories.map((_, i) => i + 1)), legend: false }).items.filter(({ text }) =>
      categories.includes(text),
    );
  // Twelve names share at most 4 inches, so a band is at most 0.33 wide, too narrow for the longer
  // months even at the least size. Slanted at 6 points a line takes 0.1 / 0.707, about 0.14, which
  // still fits the band, so no month is skipped.
  const [wide, months] = [named(['North America', 'Europe']), named([...MONTH_NAMES])];
  expect(wide.map(({ size, angle }) => [size, angle])).toEqual([
    [7, undefined],
    [7, undefined],
  ]);
  // `named` finds whole names only, so this also fails when a month is cut short.
  expect(months.map(({ text }) => text)).toEqual(MONTH_NAMES);
  expect(new Set(months.map(({ angle }) => angle))).toEqual(new Set([45]));
});

test('names in a legend are whole, on two lines if need be, and all inside the chart', () => {
  const names = ['Operating income', 'Net revenue after taxes', 'Other'];
  const data = names.map(name => ({ name, values: [1, 2] }));
  for (const size of [10, 16]) {
    const { items } = draw({ categories: ['A', 'B'], series: data }, size);
    const legend = items.filter(({ text }) => names.includes(text));
    expect(legend.map(({ text }) => text)).toEqual(names);
    for (const { x, w } of legend) expect(x + w).toBeLessThanOrEqual(W);
  }
});

test('years in a legend and numbers never break, however wide the letters are; long names may', () => {
  const data = ['2024', '2025'].map(name => ({ name, values: [1000, 2000] }));
  const { items } = draw({ categories: ['Rent and energy', 'B'], series: data, legend: 'bottom', labels: true });
  // The single-word name 'B' may not break either, which leaves the one name that has spaces.
  expect(items.filter(({ oneLine }) => !oneLine).map(({ text }) => text)).toEqual(['Rent and energy']);
});

test('the number of a negative value stands at the end of its bar', () => {
  const { items, boxes } = draw({ type: 'bar', categories: ['A', 'B'], series: series([5, -4]), labels: true });
  // The last match is needed because a tick of the axis can read '-4' too. A negative bar ends at
  // its left edge, so the number's right edge lies 0.02 before that.
  const { x, w } = items.findLast(({ text }) => text === '-4')!;
  expect(x + w).toBeCloseTo(boxes('@accent1')[1]!.x - 0.02);
});

test('numbers lie on no other, and the upper one of two points has the upper number', () => {
  const data = series([2, 4, 3], [2.1, 4.2, 3.1]);
  const { items } = draw({ type: 'line', categories: ['A', 'B', 'C'], series: data, labels: true });
  const top = (text: string) => items.findLast(item => item.text === text)!.y;
  expect([top('4.2') < top('4') - 0.1, top('3.1') < top('3') - 0.1]).toEqual([true, true]);
});

test('long numbers of the first points stand on none of those along the axis', () => {
  const data = series([1200.5, 1900, 2100, 2050, 3000, 2700, 2650], [-300, -200, 150, 90, 80, 70, 60]);
  for (const type of ['line', 'area', 'scatter'] as const) {
    const { items } = draw({ type, categories: [...'1234567'], series: data, labels: true, numFmt: '€#,##0.00' });
    // Ticks are told from the numbers of points by the colour 'dim'. `coveredBy` narrows each
    // place to what its letters cover, as the places themselves may overlap harmlessly.
    const covered = (isTick: boolean) =>
      items.flatMap(item =>
        item.text.includes('€') && (item.color === 'dim') === isTick ? [coveredBy(item, item.text, item.size!)] : [],
      );
    const numbers = covered(false);
    // Numbers without room may be left out, so this keeps the next check from passing on an almost
    // empty list.
    expect(numbers.length).toBeGreaterThan(10);
    expect(covered(true).filter(tick => numbers.some(number => rectsIntersect(tick, number)))).toEqual([]);
  }
});

test('an axis of years has whole years', () => {
  const { texts } = draw({ type: 'scatter', categories: ['2017', '2018', '2019'], series: series([1, 2, 3]) });
  expect(texts.filter(text => text.startsWith('201'))).toEqual(['2017', '2018', '2019']);
});

test('a missing value is a gap, not 0', () => {
  const data = [{ name: 'S', values: [1, null, 3, 4] }];
  const { paths, texts } = draw({ type: 'line', categories: [...'ABCD'], series: data, labels: true });
  const lines = paths.filter(({ strokeW }) => strokeW === 2);
  // One line of two segments, from 3 to 4. The 1 before the gap has no neighbour to join, yet its
  // number is written.
  expect(lines.map(({ segs }) => segs.length)).toEqual([2]);
  expect(texts.slice(-3)).toEqual(['1', '3', '4']);
});

test('the axes of a scatter chart fit its points, and years are written in full', () => {
  const { texts, boxes } = draw({
    type: 'scatter',
    categories: ['2015', '2019', '2023'],
    series: series([52, 55, 58]),
  });
  expect(texts).toEqual(['52', '54', '56', '58', '2014', '2016', '2018', '2020', '2022', '2024']);
  // The points span 2015 to 2023, 8 of the 10 years on the axis, and so 0.8 of the plot's width.
  expect(boxes('@accent1').at(-1)!.x - boxes('@accent1')[0]!.x).toBeGreaterThan(W / 2);
});

test('points of a scatter chart that have names stand where the first series says', () => {
  const data = [
    { name: 'Price', values: [900, 400] },
    { name: 'Quality', values: [4, 2] },
  ];
  const { texts, boxes } = draw({ type: 'scatter', categories: ['Acme', 'Bolt'], series: data, named: true });
  expect(texts).toEqual(expect.arrayContaining(['Price', 'Quality', 'Acme', 'Bolt', '1k']));
  // The first series gives x and the second y, so the dots have the second one's colour. Acme at
  // (900, 4) lies right of and above Bolt at (400, 2).
  const [acme, bolt] = boxes('@accent2');
  expect([acme!.x > bolt!.x + 1, acme!.y < bolt!.y]).toEqual([true, true]);
});

test('slices take the colours that they are given', () => {
  const data = series([1, 1]);
  const { boxes } = draw({ type: 'pie', categories: ['A', 'B'], series: data, sliceColors: [null, '#ff8800'] });
  // Two of each colour: the slice and its mark in the legend.
  expect([boxes('@accent1').length, boxes('#ff8800').length]).toEqual([2, 2]);
});

test('points without a number for their place stand at their place in the list', () => {
  const { boxes } = draw({ type: 'scatter', categories: ['4', 'abc', ''], series: series([1, 1, 1]) });
  const [first, second, third] = boxes('@accent1').map(({ x }) => x);
  // The places are 4, 2 and 3, so the ratio is (4 - 3) / (3 - 2) = 1. An empty name read as the
  // number 0 would give -2.
  expect((first! - third!) / (third! - second!)).toBeCloseTo(1);
});

test.each([
  [[25], [24], [23]],
  [
    [25, 24, 23, 25, 26, 24],
    [24, 23, 24, 26, 25, 25],
    [23, 25, 25, 24, 24, 23],
    [22, 22, 21, 23, 23, 22],
    [26, 26, 24, 22, 22, 26],
    [21, 24, 22, 21, 25, 24],
  ],
])('each number beside close lines is nearer to its own point than to others, or a line leads to it', (...values) => {
  const categories = values[0]!.map((_, i) => `Week ${i + 1}`);
  const { items, paths } = draw({ type: 'line', categories, series: series(...values), labels: true });
  const dots = paths.flatMap(({ fill, color, segs }) => (fill && color !== '#ffffff' ? [pathBounds(segs)!] : []));
  // Dots come series by series, so point i of series k is at k * length + i. The width limit drops
  // other filled shapes before counting.
  const points = values.flatMap((list, k) =>
    list.map((value, i) => ({ value, dot: centerOf(dots.filter(({ w }) => w < 0.1)[k * list.length + i]!) })),
  );
  const numbers = items.filter(({ text, h, color }) => Number(text) > 20 && h === 0.18 && color === '@dk1');
  expect(numbers.length).toBeGreaterThanOrEqual(2 * categories.length);
  const leaders = paths.filter(({ strokeW, strokeColor }) => strokeW === 0.5 && strokeColor === '#7f7f7f');
  // A leader counts for a number when its second segment ends at that number's place, give or take
  // 0.03.
  const isLed = ({ x, y, w, h }: Rect) =>
    leaders.some(({ segs }) => pointInRect({ x, y, w, h }, { x: segs[1]![1]!, y: segs[1]![2]! }, 0.03));
  for (const { text, x, y, w, h, size, align } of numbers.filter(number => !isLed(number))) {
    const half = measuredWidth(text, size!) / 2;
    // The middle of the letters, not of their place, which can be much wider on one side.
    const middle = { x: align === 'left' ? x + half : align === 'right' ? x + w - half : x + w / 2, y: y + h / 2 };
    const nearest = points.toSorted((a, b) => pointDistance(a.dot, middle) - pointDistance(b.dot, middle))[0]!;
    // Compares values, not points: a neighbour with the same value would mislead nobody.
    expect(nearest.value).toBe(Number(text));
  }
});

test('numbers of columns stand on no other column, upright where they have no room side by side', () => {
  const categories = ['Q1', 'Q2', 'Q3', 'Q4'];
  for (const [data, isUpright] of [
    [series([90, 99, 70, 50], [60, 65, 45, 40], [20, 25, 30, 35]), false],
    [series([1205, 1302, 990, 800], [810, 755, 600, 651], [200, 250, 300, 350]), true],
  ] as const) {
    const { items, boxes } = draw({ categories, series: data, labels: true, numFmt: '#,##0' });
    const numbers = items.filter(({ color, ground, text }) => (color === '@dk1' || ground) && /^[\d,]+$/.test(text));
    expect(numbers).toHaveLength(12);
    for (const item of numbers) {
      expect(Boolean(item.angle)).toBe(isUpright);
      const { x, y, w, h } = coveredBy(item, item.text, item.size!);
      const value = Number(item.text.replace(',', ''));
      for (const [i, { values }] of data.entries()) {
        // Leaves out the number's own bar, known by its value, which is why no value occurs twice
        // in the data.
        const others = boxes(`@accent${i + 1}`).filter((_, q) => values[q] !== value);
        // Touching is allowed: a bar is covered only where it lies under more than a quarter of
        // the number's width.
        const covers = (bar: Rect) =>
          Math.min(x + w, bar.x + bar.w) - Math.max(x, bar.x) > 0.25 * w && y + h > bar.y + 0.02 && y < bar.y + bar.h;
        expect([item.text, others.some(covers)]).toEqual([item.text, false]);
      }
    }
  }
});

test('many bars have their names beside each other, and no number stands among them', () => {
  const categories = Array.from({ length: 26 }, (_, i) => (i % 4 ? `Country ${i}` : `Bosnia and Herzegovina ${i}`));
  for (const size of [10, 14]) {
    const { items } = draw(
      { type: 'bar', categories, series: series(categories.map((_, i) => (i * 37) % 50)), labels: true },
      size,
    );
    const names = items.filter(({ text }) => categories.includes(text));
    expect(names).toHaveLength(26);
    for (const [i, { y, h, size }] of names.entries()) {
      expect(size! / 72).toBeLessThanOrEqual(h);
      // `placeBeside` lets a line be up to 1.15 times its band before it skips names, so
      // neighbours may be as close as 1 / 1.15, about 0.87 of a line.
      if (i > 0) expect(y).toBeGreaterThanOrEqual(names[i - 1]!.y + 0.85 * h);
    }
    const axis = names[0]!.x + names[0]!.w;
    // 0 is exempt, as it belongs at the axis itself.
    for (const { text, x } of items) if (/^\d+$/.test(text) && text !== '0') expect(x).toBeGreaterThan(axis - 0.1);
  }
});

test('small areas lie in front of large ones, in whichever order they come', () => {
  const colors = (...values: number[][]) =>
    draw({ type: 'area', categories: ['A', 'B'], series: series(...values) }).paths.flatMap(({ fill, color }) =>
      fill && color?.endsWith('+30') ? [color] : [],
    );
  // Later paths cover earlier ones, so the series with small values has to come last.
  expect(colors([1, 2], [5, 6])).toEqual(['@accent2+30', '@accent1+30']);
  expect(colors([5, 6], [1, 2])).toEqual(['@accent1+30', '@accent2+30']);
});

test('a chart with a fill shows it in the hole of a doughnut, and writes in letters that can be read on it', () => {
  const style: Style = { fill: { type: 'solid', color: '#102040' }, char: { color: '@dk1' } };
  const chart: ChartRecord = { type: 'doughnut', title: 'Parts', categories: ['A', 'B'], series: series([1, 2]) };
  const drawn = (style: Style) => runGenerator('chart', { ...SHAPE, sol: { chart }, style }, W, H, {});
  const { paths, extra } = drawn(style);
  expect(paths.some(({ color }) => color === '#ffffff')).toBe(false);
  expect(extra!.items.every(({ isOnFill, ground }) => isOnFill || ground)).toBe(true);
  const chosen = drawn({ ...style, char: { color: '#ffcc00' } }).extra!.items;
  expect(chosen.some(({ isOnFill }) => isOnFill)).toBe(false);
});
