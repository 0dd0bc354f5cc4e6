import { expect, test } from 'vitest';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { headerText } from './header-text.ts';
import { printHtml } from './print-html.ts';
import { sheetLayout } from './sheets.ts';

const LETTER = { w: 8.5, h: 11 };
const WIDE = { w: 17, h: 11 };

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
] as const)('%s', (_, drawn, paper, options, [across, down, scale]) => {
  const layout = sheetLayout(drawn, paper, options);
  expect(layout).toMatchObject({ across, down, scale });
  expect(layout.places).toHaveLength(across * down);
});

test('a drawing that fits is centred when asked, a tiled one begins at the corner', () => {
  expect(sheetLayout({ w: 4.5, h: 5 }, LETTER, { center: true }).places).toEqual([{ x: 2, y: 3 }]);
  expect(sheetLayout({ w: 4.5, h: 5 }, LETTER, {}).places[0]).toMatchObject({ x: -0, y: -0 });
  expect(sheetLayout(WIDE, LETTER, { center: true }).places[1]).toMatchObject({ x: -8.5 });
});

test('codes in headers are filled in', () => {
  const context = { page: 2, pages: 5, name: 'Plan & cost', file: 'House.v2.orvandel' };
  expect(headerText('&p/&P &n, &f (&e) &&p &x', context)).toBe('2/5 Plan & cost, House.v2 (orvandel) &p &x');
  expect(headerText('&f&e', { ...context, file: '' })).toBe('Drawing1');
});

test('each sheet is a block with its own paper, header and part of the drawing', () => {
  const doc = drawing({ a: box(2, 2) }, { w: 17, h: 11, name: 'A <b>' });
  const second = { ...doc.pages[0]!, id: 'pg2', w: 8.5 };
  const header = { hl: '&p of &P', fc: '&n', color: 'red; background: url(x)' };
  const { html, css } = printHtml(doc, [doc.pages[0]!, second], { paper: LETTER, header, gray: true });
  expect(html.match(/class="pg sz0 gray"/g)).toHaveLength(3);
  expect(html.match(/(?<=left: )-?[\d.]+in(?=; top: -?0in")/g)).toEqual(['0in', '-8.5in', '0in']);
  expect(html).toContain('<span>3 of 3</span>');
  expect(html).toContain('A &lt;b&gt;');
  expect(html).not.toContain('url(x)');
  expect(css).toContain('@page sz0 { size: 8.500in 11.000in; margin: 0; }');
  expect(css).not.toContain('sz1');
  const preview = printHtml(doc, [doc.pages[0]!, second], { paper: LETTER, header, firstSheetOnly: true }).html;
  expect([preview.match(/class="pg /g)?.length, preview.includes('<span>1 of 3</span>')]).toEqual([1, true]);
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
