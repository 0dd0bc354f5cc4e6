/*
 * Checks what the business generators draw, mostly by running one by name on a bare shape and
 * comparing the texts, paths, bounds and connection points of its geometry. The helper `draw`
 * makes that shape, and `texts` and `boundsOf` reduce the result to what a test compares. A few
 * tests call layout functions directly, where positions or days are easier to check than a
 * drawing. The import of the generators' index is for its side effect, since drawing by name needs
 * them registered. The clock stands still during each test, so drawings that depend on today come
 * out the same.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pathBounds } from '../../core/geometry/path.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { newDoc } from '../../core/model/create.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { GenParams, Rect, ResolvedGeom, Shape, SolutionData } from '../../core/types/index.ts';
import '../index.ts';
import type { ChartRecord } from './chart/record.ts';
import { moonPhases } from './moon.ts';
import { convexHull } from './perspective.ts';
import { umlLayout } from './uml-class.ts';

// A Monday.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 10, 30, 15) }));
afterEach(() => void vi.useRealTimers());

/**
 * The size goes in twice, on the shape and as arguments, and `more` is spread last so that it can
 * replace any of the defaults.
 */
const draw = (name: string, w: number, h: number, sol?: SolutionData, params: GenParams = {}, more?: Partial<Shape>) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, sol, ...more }, w, h, params);

const texts = (geometry: ResolvedGeom) => geometry.extra?.items.map(item => item.text);
/**
 * Without a colour the bounds of all paths come back, in drawing order. The filter looks at
 * `color` only, so a path known by its `strokeColor` is not found.
 */
const boundsOf = ({ paths }: ResolvedGeom, color?: string) =>
  paths.filter(path => !color || path.color === color).map(path => pathBounds(path.segs)!);

test('a record that can not be read draws the default figure', () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // `cols` is a string instead of a list, which the types forbid, hence the double cast.
  const broken = { table: { name: 'Orders', cols: 'id, name' } } as unknown as SolutionData;
  expect(texts(draw('dbTable', 2, 1, broken))?.[0]).toBe('Table');
  expect(warned).toHaveBeenCalledOnce();
  warned.mockRestore();
});

test('a table has a pair of connection points for each column after those of its sides', () => {
  const cols = [{ name: 'ID', key: 'PK' }, { name: 'Name' }, { name: 'Mail' }];
  const { cxn } = draw('dbTable', 2, 1, { table: { name: 'Customer', cols } });
  // Four points for the sides and two for each of three columns make ten. Points 4 and 7 are the
  // left and right ends of the first column, with x as a share of the width: 1, though the table
  // is 2 wide.
  expect(cxn).toHaveLength(10);
  expect([cxn[4], cxn[7]]).toEqual([
    { x: 0, y: expect.closeTo(0.425), dir: { x: -1, y: 0 } },
    { x: 1, y: expect.closeTo(0.425), dir: { x: 1, y: 0 } },
  ]);
});

test('rows of a class lie below its header, also those to come', () => {
  const { rows, rowIn, height } = umlLayout({ name: 'Order', stereo: 'entity', attrs: ['a', 'b'], ops: [] });
  expect(rows.map(({ section, y }) => [section, y])).toEqual([
    ['name', 0.16],
    ['attrs', expect.closeTo(0.45)],
    ['attrs', expect.closeTo(0.62)],
  ]);
  // `ops` is empty and so has no entry in `rows`, yet `rowIn` tells where its first row would go,
  // and the height already reaches below that.
  expect([rowIn('ops', 0).y, height]).toEqual([expect.closeTo(0.85), expect.closeTo(0.99)]);
});

test('a card leaves room for its picture unless that is hidden', () => {
  const left = (sol: SolutionData, image?: Shape['image']) => draw('orgCard', 2, 1, sol, {}, { image }).text.l;
  const image = { asset: 'a' };
  // Room is kept only when there is an image and it is not hidden; an image alone moves the text
  // in by 0.68.
  expect([left({}), left({}, image), left({ showPicture: false }, image)]).toEqual([0, expect.closeTo(0.68), 0]);
  expect(left({ style: 9 })).toBeCloseTo(0.92);
});

test('white text turns dark on cards that are white behind it', () => {
  const doc = newDoc();
  const colorOf = (style: number) => {
    const card: Shape = { id: 's1', kind: 'shape', name: '', x: 0, y: 0, w: 2, h: 1, quick: { c: 0, s: 3 } };
    const drawn = { ...card, sol: { style }, geom: { t: 'gen', g: 'orgCard' } as const };
    return effectiveStyle(doc, drawn, themeOf(doc)).char.color;
  };
  expect([0, 2, 7].map(style => colorOf(style) === '@dk1')).toEqual([false, true, false]);
});

test('a legend draws its symbols in miniature, and a bar for what it does not know', () => {
  const rows = [
    { kind: 'text', label: 'known', master: 'flow.decision', mw: 1, mh: 0.75, line: '#112233' },
    { kind: 'text', label: 'unknown', mw: 1, mh: 1 },
  ];
  const usual = draw('dgLegend', 2, 1, { rows });
  expect(usual.paths.slice(1).map(path => path.strokeColor ?? path.color)).toEqual(['#112233', '@accent2']);

  // It grows with its letters.
  const large = draw('dgLegend', 4, 2, { rows }, {}, { style: { char: { size: 16 } } });
  // The box doubles along with the letters, so the last text must have exactly twice the size and
  // twice the distance from the top.
  const last = ({ extra }: ResolvedGeom) => extra!.items.at(-1)!;
  expect([last(large).size, last(large).y]).toEqual([2 * last(usual).size!, 2 * last(usual).y]);
  const [a, b] = [usual, large].map(legend => boundsOf(legend).at(-1)!);
  expect([b!.x, b!.w]).toEqual([expect.closeTo(2 * a!.x), expect.closeTo(2 * a!.w)]);
});

test('a month with two full moons shows both', () => {
  vi.stubEnv('TZ', 'UTC');
  // Months count from 0, so 4 is May. Phase 2 is the full moon, found on days 1 and 31, and 0 is
  // the new moon. The zone is fixed because the day of a phase depends on it.
  expect(moonPhases(2026, 4)).toEqual([
    { day: 1, phase: 2 },
    { day: 9, phase: 3 },
    { day: 16, phase: 0 },
    { day: 23, phase: 1 },
    { day: 31, phase: 2 },
  ]);
  vi.unstubAllEnvs();
});

test('the text and dates of a short interval stand above it, one above the other', () => {
  const sol = { start: '2026-02-01', end: '2026-02-14' };
  const short = draw('tlInterval', 0.3, 0.6, sol);
  const [dates] = short.extra!.items;
  expect(dates).toMatchObject({ text: '2/1/2026 – 2/14/2026', color: 'dim' });
  // The dates are wider than the body of 0.3, so their box gets at least 1.2 and is centred on
  // 0.15. It ends at half the height, 0.3, where the body begins.
  expect([dates!.w >= 1.2, dates!.x + dates!.w / 2, dates!.y + dates!.h]).toEqual([true, expect.closeTo(0.15), 0.3]);
  expect(short.text.b).toBeCloseTo(dates!.y);
  // Over a width of 3 the dates fit, so they move into the body, whose room begins at 0.5 * 0.6 =
  // 0.3.
  expect(draw('tlInterval', 3, 0.6, sol).extra!.items[0]).toMatchObject({ x: 0, w: 3, y: 0.3, color: 'light' });
});

test.each<[string, number, SolutionData, number]>([
  ['timeline', 14, { timeline: { start: '1789-01-01', end: '1815-12-31' } }, 14],
  ['tlMilestone', 18, { date: '1789-07-14' }, 14],
  ['calMonth', 32, { cal: {} }, 18],
  ['fishbone', 24, {}, 22],
  ['titleBlock', 28, {}, 16],
  ['colorKey', 18, {}, 16],
  ['pertNode', 18, { pert: { lf: '5' } }, 16],
  ['umlClass', 18, {}, 16],
  ['gantt', 18, {}, 12],
  ['vsmTimeline', 18, {}, 12],
  ['idef0Box', 18, {}, 10.5],
  ['idef0Frame', 15, {}, 13.5],
  ['ganttLegend', 16, {}, 16],
  ['hoq', 18, {}, 16],
  ['dbTable', 18, {}, 14],
  ['tlInterval', 16, { start: '1793-09-05', end: '1794-07-28' }, 14],
])('the texts of a %s grow with its font size', (name, size, sol, shown) => {
  const { extra } = draw(name, 8, 6, sol, {}, { style: { char: { size } } });
  // Only the last text is compared. For `hoq`, 18 points are twice the usual 9, so its signs go
  // from 8 to 16; the dates of `tlInterval` come to 7 * 16 / 8 = 14.
  expect(extra!.items.at(-1)!.size).toBe(shown);
});

test.each(['umlClass', 'dbTable'])('the rows of a %s stay in a box that has no room for larger ones', name => {
  const last = draw(name, 2, 1, {}, {}, { style: { char: { size: 27 } } }).extra!.items.at(-1)!;
  // The rows must still grow somewhat, just not by the full factor of the letters. The bound below
  // leaves a little over the height of 1 for rounding.
  expect(last.size).toBeGreaterThan(8);
  expect(last.y + last.h).toBeLessThan(1.001);
});

test('the texts of a chart take the font colour that they are given, but not those on its slices', () => {
  const chart: ChartRecord = {
    type: 'pie',
    title: 'Marks',
    categories: ['A', 'B'],
    series: [{ name: 'S', values: [1, 2] }],
  };
  const { extra } = draw('chart', 4, 3, { chart }, {}, { style: { char: { color: '#ffff00' } } });
  expect(new Set(extra!.items.map(item => item.color))).toEqual(new Set(['#ffff00', 'light']));
});

test('years below a timeline come in even steps', () => {
  const { items } = draw('timeline', 6, 0.6, { timeline: { start: '1868-01-01', end: '1918-12-31' } }).extra!;
  // Texts that are not plain numbers, such as full dates, become NaN and drop out.
  const years = items.map(({ text }) => Number(text)).filter(Boolean);
  expect(years).toEqual(Array.from({ length: 10 }, (_, i) => 1870 + 5 * i));
});

test('dates in a divided timeline can be read on their cells', () => {
  const timeline = { start: '2026-01-10', end: '2026-04-10', scale: 'month', style: 5, showEnds: false } as const;
  const { paths, extra } = draw('timeline', 8, 0.6, { timeline });
  expect(paths.slice(0, -1).map(path => path.tone)).toEqual(['norm', 'light', 'norm', 'light']);
  // Cells alternate from January on, which gets no label here. February lies on a light cell and
  // is dark, March on a normal one and is light.
  expect(extra!.items.map(({ text, color }) => [text, color])).toEqual([
    ['Feb 2026', '@dk1'],
    ['Mar', 'light'],
    ['Apr', '@dk1'],
  ]);
});

test('blocks show the sides that look towards the vanishing point, the nearest in front', () => {
  const { paths } = draw('bpBlock', 1, 1, { vp: { x: 0.5, y: -3 }, depth: 0.5 });
  // These are the lower edges of the sides, without the front, which is painted last. The side
  // reaching down to 1 comes first and the one ending at 0, the top, covers it.
  const tops = paths.slice(0, -1).map(path => pathBounds(path.segs)!.y + pathBounds(path.segs)!.h);
  expect([tops[0], tops.at(-1)]).toEqual([1, 0]);
  expect(paths.at(-1)!.tone).toBe('norm');
  const square = [0, 1, 2].flatMap(x => [0, 1, 2].map(y => ({ x, y })));
  // Of nine grid points only the corners remain; points along an edge are dropped too.
  expect(convexHull(square)).toHaveLength(4);
});

test('the roof of the House of Quality ends below its title', () => {
  const house = draw('hoq', 4, 3.4);
  const all = boundsOf(house).reduce<Rect | null>((all, box) => unionRect(all, box), null)!;
  // The title ends at 0.12 * 3.4 = 0.408. The roof rises 6 * 0.0907 from 1.02, so its ridge is at
  // 0.476, which keeps a gap of 0.02 of the height.
  expect(all.y).toBeGreaterThan(house.text.b);
  expect([all.x, all.x + all.w, all.y + all.h]).toEqual([0, expect.closeTo(4), expect.closeTo(3.4)]);
});

test('bones of a fishbone take turns above and below the spine', () => {
  const categories = ['People', 'Methods', 'Machines'].map(name => ({ name, causes: ['one'] }));
  const { items } = draw('fishbone', 9, 5, { fishbone: { effect: '', categories } }).extra!;
  const above = items.filter(({ text }) => text !== 'one').map(({ text, y }) => [text, y < 2]);
  expect(above).toEqual([
    ['Effect', false],
    ['People', true],
    ['Methods', false],
    ['Machines', true],
  ]);
  const effect = 'Customers wait more than ten minutes at the hotline';
  expect(draw('fishbone', 9, 5, { fishbone: { effect, categories } }).extra!.items[0]!.size).toBeGreaterThan(9);
});

test('a value stream adds up its waiting and processing times', () => {
  const steps = [
    { wait: 5, proc: 30 },
    { wait: 2.5, proc: 45 },
    { wait: 1 / 3, proc: 60 },
  ];
  // The waits 5 + 2.5 + 1/3 are rounded to 7.83 days, and 30 + 45 + 60 gives 135 seconds.
  expect(texts(draw('vsmTimeline', 8, 1, { vsmTimeline: { steps } }))?.slice(-3)).toEqual([
    '60 sec',
    'Production lead time\n7.83 days',
    'Processing time\n135 sec',
  ]);
});

test('a task of one day is one day long, and progress ends with its task', () => {
  const tasks = [
    { name: 'A', start: '2026-01-01', end: '2026-01-01', pct: 250 },
    { name: 'B', start: '2026-01-10', end: '2026-01-10', milestone: true },
  ];
  const chart = draw('gantt', 12.2, 2, { gantt: { tasks } });
  const [bar, done] = [boundsOf(chart, '@var+40')[0]!, boundsOf(chart, '@var')[0]!];
  // Start and end on the same day still count as one day, here 1 inch. Progress of 250 percent is
  // held to the bar's width instead of reaching 2.5.
  expect([bar.w, done.w]).toEqual([expect.closeTo(1), expect.closeTo(1)]);
  expect(texts(draw('gantt', 6, 2))).toContain('Task 1');
});
