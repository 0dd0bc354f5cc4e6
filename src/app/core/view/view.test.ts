/*
 * Tests typed and shown lengths, grid steps, zooming and scrolling, and the temporary enlarging of
 * small text. All of it reads the shared store, so zoom, scroll and canvas size are reset before
 * each test, while settings are not. The text zoom tests change store.editing and call emitNow to
 * run the subscriber at once; they end by calling the function that watchTextZoom returned, or the
 * watcher would go on reacting in later tests.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { newDoc } from '../model/create.ts';
import { store } from '../store/store.ts';
import { box, drawing } from '../testing/drawing.ts';
import type { Page } from '../types/index.ts';
import { watchTextZoom } from './text-zoom.ts';
import { fmtAngle, fmtLen, gridStep, heavyEvery, parseLen } from './units.ts';
import { fitPage, scrollIntoView, setViewport, toPage, zoomTo, zoomToRect } from './viewport.ts';

const page = (fields: Partial<Page> = {}): Page => ({ ...newDoc().pages[0]!, units: 'in', w: 11, h: 8.5, ...fields });
/**
 * One page inch stands for 10 feet.
 */
const plan = page({ scale: { page: 1, drawing: 10, unit: 'ft' } });

beforeEach(() => {
  setViewport(1000, 700);
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
});

// A comma may be a decimal sign, as in 2,54, or part of a thousand, as in 1,270. A minus subtracts
// only with space on both sides, so "2-3" is no length. Yards are refused because they are known
// only as the unit of a drawing scale, and the row of nines because it is farther than a page can
// reach.
test.each([
  ['3', 3],
  ['2 ft 6 in', 30],
  ["5'", 60],
  ['5\'6"', 66],
  ['25.4 mm', 1],
  ['-.5', -0.5],
  ['5.', 5],
  ['1 ft + 6 in - 3 in', 15],
  ['72pt', 1],
  ['2,54 cm + 0,125', 1.125],
  ['1,270 mm', 50],
  ['2-3', null],
  ['3 + abc', null],
  ['3 yd', null],
  ['1e3', null],
  ['99999999', null],
  ['', null],
])('the length "%s" is %s inches', (text, inches) => {
  const length = parseLen(page(), text);
  if (inches === null) expect(length).toBeNull();
  else expect(length).toBeCloseTo(inches, 9);
});

test('lengths of a scaled page are those of the drawing', () => {
  expect(parseLen(plan, '20 ft')).toBeCloseTo(2, 9);
  expect(parseLen(plan, '20')).toBeCloseTo(2, 9);
  // 120 inches are 10 feet of the drawing, which is one inch on the page.
  expect(parseLen(plan, '120 in')).toBeCloseTo(1, 9);
  expect(fmtLen(plan, 1.5)).toBe('15 ft.');
  expect(fmtLen(page({ units: 'mm' }), 1)).toBe('25.4 mm');
});

test('a map is measured in the miles or kilometers of its scale', () => {
  const map = page({ scale: { page: 1, drawing: 2, unit: 'km' } });
  expect(fmtLen(map, 1.5)).toBe('3 km');
  expect(parseLen(map, '3 km')).toBeCloseTo(1.5, 9);
  // Meters are converted to the scale's own unit first: 0.5 km, at 2 km to the inch, is 0.25.
  expect(parseLen(map, '500 m')).toBeCloseTo(0.25, 9);
});

test('angles show in the unit of the settings', () => {
  expect(fmtAngle(90)).toBe('90°');
  store.settings.unitAngle = 'rad';
  // Radians get at least four decimals, even though the default is two.
  expect(fmtAngle(90)).toBe('1.5708 rad');
  store.settings.unitAngle = 'deg';
});

// Lines must be 14 pixels apart: at zoom 1 an eighth of an inch gives 12 and a quarter 24. Coarse
// doubles the demand to 28, hence a half. In the last row even 100 inches are less than a pixel,
// so the step grows by tens to 10,000, which gives 96.
test.each([
  [1, {}, 1 / 4],
  [4, {}, 1 / 16],
  [1, { gridH: 'coarse' }, 1 / 2],
  [1, { gridH: 'fixed', fixedH: 0.3 }, 0.3],
  [1, { minH: 0.9 }, 1],
  [0.0001, {}, 10_000],
] as const)('at zoom %s the grid step of %o is %s', (zoom, rg, step) => {
  store.zoom = zoom;
  expect(gridStep(page({ rg }))).toBe(step);
});

test('on a map the steps of the ruler go on', () => {
  store.zoom = 1;
  // The largest listed step, 100 m, is a ten-thousandth of a page inch here, so both results come
  // from multiplying by ten.
  const map = page({ units: 'in', scale: { page: 1, drawing: 1_000_000, unit: 'm' } });
  expect(gridStep(map, 6)).toBeCloseTo(0.1, 9);
  expect(gridStep(map, 50)).toBeCloseTo(1, 9);
});

test('zooming keeps its limits and the point under the pointer', () => {
  const at = { x: 300, y: 200 };
  const before = toPage(at);
  zoomTo(100, at);
  expect(store.zoom).toBe(36);
  // The scroll position must be worked out from the limited zoom, 36, and not from the 100 asked
  // for, or the point would drift.
  expect(toPage(at).x).toBeCloseTo(before.x, 9);
  zoomTo(0);
  expect(store.zoom).toBe(0.1);
});

test('a page and a part of it fit the view', () => {
  fitPage(page());
  // Height decides: 700 less 40 pixels of room over 8.5 * 96 = 816. The width would allow a larger
  // zoom.
  expect(store.zoom).toBeCloseTo(660 / 816, 9);
  expect(toPage({ x: 500, y: 350 })).toEqual({ x: expect.closeTo(5.5, 9), y: expect.closeTo(4.25, 9) });
  // A rectangle without size is widened to 0.2 inches about its centre, which avoids a division by
  // zero.
  zoomToRect({ x: 2, y: 2, w: 0, h: 0 });
  expect(toPage({ x: 500, y: 350 })).toEqual({ x: expect.closeTo(2, 9), y: expect.closeTo(2, 9) });
});

test('what is in sight is not scrolled to', () => {
  const emit = vi.spyOn(store, 'emit');
  scrollIntoView({ x: 1, y: 1, w: 1, h: 1 });
  expect(emit).not.toHaveBeenCalled();
  scrollIntoView({ x: 1, y: 20, w: 1, h: 1 });
  // Only y changes, since x was in sight; the middle of the rectangle, 20.5, goes to the middle of
  // the canvas.
  expect(store.scroll).toEqual({ x: 0, y: expect.closeTo(20.5 - 350 / 96, 9) });
});

test('the text that is enlarged is in sight, also where it is a heading', () => {
  store.setDoc(drawing({ a: box(20, 20, 10, 30, { textBlock: { x: 0, y: 0, w: 1, h: 0.02 } }) }, { w: 40, h: 40 }));
  store.zoom = 0.2;
  const end = watchTextZoom(() => 12);
  store.editing = { id: 'a' };
  store.emitNow();
  // Text of 12 points shows as 2.4 at zoom 0.2, below the limit of 6, and is brought to 12.
  expect(store.zoom).toBe(1);
  // The heading is at the shape's top edge, y = 5. The view is only about 7.3 inches high, so
  // centring on the shape's middle at y = 20 would miss it.
  expect(toPage({ x: 0, y: 0 }).y).toBeLessThan(5);
  expect(toPage({ x: 0, y: 700 }).y).toBeGreaterThan(5.4);
  store.editing = null;
  end();
});

test('text too small to read is enlarged while it is typed, unless the user moves the view', () => {
  store.setDoc(drawing({ a: box(1, 1), b: box(4, 1) }));
  const end = watchTextZoom(() => 12);
  const edit = (id: string | null) => {
    store.editing = id === null ? null : { id };
    store.emitNow();
    return store.zoom;
  };
  // 12 points at 0.6 show as 7.2, which is still readable; at 0.4 they show as 4.8.
  store.zoom = 0.6;
  expect(edit('a')).toBe(0.6);
  expect(edit(null)).toBe(0.6);
  store.zoom = 0.4;
  store.scroll = { x: 1, y: 2 };
  // Going straight from a to b keeps the view saved before a, so the end of editing restores zoom
  // and scroll together.
  expect([edit('a'), edit('b'), edit(null), store.scroll]).toEqual([1, 1, 0.4, { x: 1, y: 2 }]);
  edit('a');
  store.scroll = { x: 9, y: 2 };
  expect([edit(null), store.scroll]).toEqual([1, { x: 9, y: 2 }]);
  end();
});

test('small text stays enlarged from one cell of a table to the next', () => {
  store.setDoc(drawing({ a: box(1, 1), b: box(4, 1) }));
  const end = watchTextZoom(
    () => 12,
    undefined,
    from => (store.primary?.id ?? from) !== from,
  );
  store.zoom = 0.4;
  // With b selected, the first null comes after a and keeps the zoom; the second comes after b and
  // lets it go back.
  const zooms = [{ id: 'a' }, null, { id: 'b' }, null].map(editing => {
    store.sel = ['b'];
    store.editing = editing;
    store.emitNow();
    return store.zoom;
  });
  expect(zooms).toEqual([1, 1, 1, 0.4]);
  end();
});

test.each([0.3, 0.45, 0.6, 0.9, 1, 1.4, 2, 3, 5])(
  'at zoom %s heavy lines of a metric grid are at numbers of the ruler',
  zoom => {
    store.zoom = zoom;
    const metric = page({ units: 'mm' });
    const step = gridStep(metric);
    const numbers = (heavyEvery(metric, step) * step) / gridStep(metric, 50);
    expect(numbers).toBeCloseTo(Math.round(numbers), 6);
    // Heavy lines may skip a number: at zoom 0.3 the grid step is 20 mm and numbers are 50 mm
    // apart, so they first meet at 100 mm.
    expect(numbers).toBeLessThan(2.5);
  },
);
