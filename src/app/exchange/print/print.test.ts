/*
 * Checks how drawings are laid out on paper, from the arithmetic of sheetLayout through the choice
 * of sheets in pageSheets to the HTML and CSS of printHtml, along with header codes and the counts
 * of shapes that are cut or missed. Each test builds its own small drawing, in which a box is
 * given by its middle and then its size. Where no margins are given, pageSheets leaves a quarter
 * of an inch at each side of tiled sheets, whereas sheetLayout leaves none.
 */
import { expect, test } from 'vitest';
import { newLayer } from '../../core/model/create.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Page } from '../../core/types/index.ts';
import { countBeside, countCutOff } from './drawn-areas.ts';
import { headerText } from './header-text.ts';
import { type PageSheetsOptions, pageSheets } from './page-sheets.ts';
import { printHtml } from './print-html.ts';
import { type SheetPlacing, type Size, sheetLayout } from './sheets.ts';

const LETTER = { w: 8.5, h: 11 };
const WIDE = { w: 17, h: 11 };
/**
 * Shapes get onto this layer by naming its id, `l`, in their own layers.
 */
const UNPRINTED = { ...newLayer('Notes'), id: 'l', print: false };

// Each row ends with the sheets across, the sheets down and the scale. An overlap of 9 is held to
// 4.25, half the paper's width, so (17 - 4.25) / 4.25 gives 3 sheets. Three by three sheets with
// an overlap of 0.5 show 24.5 by 32 inches; the width limits the scale to 24.5 / 17, and the
// height, then about 15.9 inches, needs only two rows.
test.each([
  ['a page of two sheets', WIDE, LETTER, {}, [2, 1, 1]],
  ['sheets that overlap', WIDE, LETTER, { overlap: 0.5 }, [3, 1, 1]],
  ['an overlap wider than half the paper', WIDE, LETTER, { overlap: 9 }, [3, 1, 1]],
  [
    'fitted to sheets that overlap',
    WIDE,
    LETTER,
    { fit: 'sheets', across: 3, down: 3, overlap: 0.5 },
    [3, 2, 24.5 / 17],
  ],
  ['fitted to two sheets', WIDE, { w: 11, h: 8.5 }, { fit: 'sheets', across: 2 }, [2, 1, 8.5 / 11]],
  ['fitted to one sheet', WIDE, LETTER, { fit: 'fit' }, [1, 1, 0.5]],
  ['half as large', { w: 22, h: 17 }, LETTER, { fit: 'percent', percent: 50 }, [2, 1, 0.5]],
  ['with margins', WIDE, LETTER, { margins: 0.5 }, [3, 1, 1]],
  ['with margins, fitted to one sheet', { w: 30, h: 20 }, LETTER, { fit: 'fit', margins: 0.5 }, [1, 1, 0.25]],
  ['as large as its paper', LETTER, LETTER, { margins: 0.5 }, [1, 1, 1]],
  ['as large as the paper that it is fitted to', LETTER, LETTER, { fit: 'fit', margins: 0.5 }, [1, 1, 1]],
  ['of A3 in millimetres', { w: 297 / 25.4, h: 420 / 25.4 }, { w: 11.693, h: 16.535 }, { margins: 0.5 }, [1, 1, 1]],
] as const)('%s', (_, drawn, paper, options, [across, down, scale]) => {
  const layout = sheetLayout(drawn, paper, options);
  expect(layout.scale).toBeCloseTo(scale, 9);
  // Sheets of one column share the same x and those of one row the same y, so distinct values
  // count columns and rows.
  const count = (side: 'x' | 'y') => new Set(layout.places.map(({ at }) => at[side])).size;
  expect([count('x'), count('y'), layout.places.length]).toEqual([across, down, across * down]);
});

test('a drawing that fits is centred when asked, else it begins at the margins, which tiled ones leave free', () => {
  const starts = (drawn: Size, options: SheetPlacing) =>
    sheetLayout(drawn, LETTER, options).places.map(({ at, frame }) => [at.x, at.y, frame.x, frame.w]);
  // Centred means half of what is left over: (8.5 - 4.5) / 2 = 2 and (11 - 5) / 2 = 3.
  expect(starts({ w: 4.5, h: 5 }, { center: true, margins: 0.5 })).toEqual([[2, 3, 0, 8.5]]);
  // Above and below only (11 - 10.5) / 2 = 0.25 is left, less than the margin, so the drawing
  // begins there instead of at 0.5.
  expect(starts({ w: 4.5, h: 10.5 }, { margins: 0.5 })).toEqual([[0.5, 0.25, 0, 8.5]]);
  // At 14 inches the drawing needs two sheets that show 7.5 each, so centring no longer applies
  // and the second start is 0.5 - 7.5 = -7.
  expect(starts({ w: 14, h: 5 }, { center: true, margins: 0.5 })).toEqual([
    [0.5, 0.5, 0.5, 7.5],
    [-7, 0.5, 0.5, 7.5],
  ]);
});

test('codes in headers are filled in', () => {
  const context = { page: 2, pages: 5, name: 'Plan & cost', file: 'House.v2.orvandel' };
  // Only what follows the last dot is the extension. A doubled & gives a single one and leaves the
  // p after it as text, and an unknown code stays as written.
  expect(headerText('&p/&P &n, &f (&e) &&p &x', context)).toBe('2/5 Plan & cost, House.v2 (orvandel) &p &x');
  expect(headerText('&f&e', { ...context, file: '' })).toBe('Drawing1');
});

test('a poster is printed down to the end of its background, a page that grew only where something is drawn', () => {
  const doc = drawing({ a: box(2, 2), back: box(8, 10, 16, 20, { sol: { background: 'flow' } }) }, { w: 16, h: 20 });
  const count = (page: Page, options = {}) => pageSheets(doc, page, { paper: LETTER, ...options }).places.length;
  const page = doc.pages[0]!;
  // The background covers all 16 by 20 inches, which takes two columns and two rows.
  expect(count(page)).toBe(4);
  expect(count({ ...page, autoBase: { x: 0, y: 0, w: 8, h: 10 } })).toBe(1);
  expect(count(page, { noBackground: true })).toBe(1);
  // A page of one sheet on slightly smaller paper.
  expect(count({ ...page, w: 8.5, h: 11 }, { paper: { w: 8.27, h: 11.69 } })).toBe(1);
});

test('pages of both kinds turn the paper as they are set up, unless one way is asked for', () => {
  const { pages, ...doc } = drawing({ a: box(2, 2), b: box(2, 10) }, { w: 8.5, h: 11 });
  const [upright] = pages as [Page];
  const page = { ...upright, print: { ...upright.print, landscape: false } };
  const count = (ownWay: boolean) => {
    const { paper, places } = pageSheets({ ...doc, pages }, page, { paper: { w: 11, h: 8.5 }, ownWay });
    return [paper.w, places.length];
  };
  // Turned upright, the paper holds the whole page. Left lying, it is 8.5 high for a page of 11,
  // and the box at a height of 10 brings in the second sheet.
  expect([count(true), count(false)]).toEqual([
    [8.5, 1],
    [11, 2],
  ]);
});

test('each sheet is a block with its own paper, header and part of the drawing', () => {
  const doc = drawing({ a: box(2, 2), b: box(12, 2) }, { w: 17, h: 11, name: 'A <b>' });
  const second = { ...doc.pages[0]!, id: 'pg2', w: 8.5 };
  doc.pages.push(second, { ...second, id: 'pg3' });
  const header = { hl: '&p of &P', fc: '&n', color: 'red; background: url(x)' };
  const { html, css } = printHtml(doc, doc.pages.slice(0, 2), { paper: LETTER, header, gray: true });
  expect(html.match(/class="pg sz0 gray"/g)).toHaveLength(3);
  // A quarter of an inch stays white around the parts of the wide page.
  expect(html.match(/(?<=left: )-?[\d.]+in(?=; top: -?0in")/g)).toEqual(['0in', '-8in', '0in']);
  // The second sheet is tiled across, so it shows 8 inches between its margins; downwards the page
  // fits the paper, whose full 11 inches are shown.
  expect(html.match(/(?<=class="part" style=")[^"]*/g)?.[1]).toBe('left: 0.25in; top: 0in; width: 8in; height: 11in');
  // Both sheets of the wide page carry its number, and the third page counts although it isn't
  // printed.
  expect(html.match(/\d of \d/g)).toEqual(['1 of 3', '1 of 3', '2 of 3']);
  expect(html).toContain('A &lt;b&gt;');
  expect(html).not.toContain('url(x)');
  expect(css).toContain('@page sz0 { size: 8.500in 11.000in; margin: 0; }');
  expect(css).not.toContain('sz1');
  // Printed alone, the second page still keeps its number from the document.
  const preview = printHtml(doc, [second], { paper: LETTER, header, firstSheetOnly: true }).html;
  expect([preview.match(/class="pg /g)?.length, preview.includes('<span>2 of 3</span>')]).toEqual([1, true]);
});

test.each<[string, Partial<Page>, PageSheetsOptions, number, number]>([
  ['what is drawn', {}, {}, 2, 1],
  ['what is drawn without hidden shapes and layers that are not printed', { layers: [UNPRINTED] }, {}, 1, 1],
  [
    'what is drawn when the page grew by itself',
    { autoBase: { x: 0, y: 0, w: 8.5, h: 11 } },
    { fit: 'fit' },
    1,
    8 / 26,
  ],
  ['the whole page when it was made so large', {}, { fit: 'fit' }, 1, 8 / 34],
])('a page takes no more sheets than %s', (_, page, options, count, scale) => {
  // Only `a` and `b` call for sheets. The stretch between them holds just the hidden `c` and takes
  // none, and without the layer of `b` one sheet remains.
  const shapes = { a: box(2, 2), b: box(27, 2, 1, 1, { layers: ['l'] }), c: box(12, 2, 1, 1, { hidden: true }) };
  const doc = drawing(shapes, { w: 34, h: 22, ...page });
  const sheets = pageSheets(doc, doc.pages[0]!, { paper: LETTER, ...options });
  expect(sheets.places).toHaveLength(count);
  // One digit allows a difference of 0.05, still enough to tell 8 / 26 from 8 / 34.
  expect(sheets.scale).toBeCloseTo(scale, 1);
});

test.each([
  ['actual size', {}, 1],
  ['an overlap that shows it whole', { overlap: 1.5 }, 0],
  ['one sheet', { fit: 'fit' }, 0],
] as const)('shapes that are cut between sheets are counted: %s', (_, options, cut) => {
  const lane = box(8.2, 4, 1, 1, { sol: { cff: 'lane' } });
  // Only `cut` counts at actual size: the first sheet ends at 8 inches, within its 7.7 to 8.7. An
  // overlap of 1.5 starts the second sheet at 6.5, which shows it whole. `wide` is wider than any
  // sheet and isn't counted.
  const shapes = { a: box(2, 2), cut: box(8.2, 2), wide: box(8.5, 6, 16, 1), beside: box(17, 9), lane };
  const doc = drawing(shapes, WIDE);
  expect(pageSheets(doc, doc.pages[0]!, { paper: LETTER, ...options }).cut).toBe(cut);
});

test('without paper each page has a sheet of its own size', () => {
  const doc = drawing({ a: box(2, 2) }, { w: 17, h: 11 });
  const { css } = printHtml(doc, [doc.pages[0]!, { ...doc.pages[0]!, w: 5 }], { bookmarks: true });
  expect(css).toContain('sz1 { size: 5.000in 11.000in');
});

test('a selected member of a group is printed where its group has it', () => {
  const turned = group(4, 4, 2, 2, ['m'], { angle: 90 });
  const doc = drawing({ m: box(1.5, 0.5, 1, 1, 'Member'), n: box(0.5, 1.5, 1, 1, 'Other'), g: turned, z: box(8, 8) });
  const { html, css } = printHtml(doc, doc.pages, { ids: ['m'] });
  expect(html).toContain('>Member<');
  expect(html).not.toContain('>Other<');
  // The upper right of the group, a quarter turn counter-clockwise.
  expect(html).toMatch(/viewBox="2\.9\d* 2\.9\d* 1\.\d+ 1\.\d+"/);
  expect(css).not.toContain('8.5');
});

test('shapes that no sheet shows are counted; what hangs over the edge and what is never printed is not', () => {
  const doc = drawing({
    on: box(2, 2),
    over: box(11, 2, 2, 1),
    beside: box(14, 2),
    above: box(2, -3),
    notes: box(14, 5, 1, 1, { layers: ['l'] }),
  });
  const [page] = doc.pages;
  page!.layers.push(UNPRINTED);
  // `beside` and `above` lie wholly off the page, while `over` lies across its edge; `notes` is in
  // neither count because its layer isn't printed.
  expect([countBeside(doc, page!), countCutOff(page!)]).toEqual([2, 1]);
});
