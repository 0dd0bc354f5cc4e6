/*
 * Builds small drawings, renders them to SVG text and checks with regular expressions which shapes
 * come out, in which order and with which attributes. Most tests go from drawing through draw to
 * order; those about page bounds, backgrounds or page descriptions call pageSvg instead. Positions
 * in expected results follow from the defaults in drawing, where x and y are the centre of a one
 * by one box. Some tests enter a figure in the shared GENERATORS registry and take it out at their
 * end, so later tests don't find it.
 */
import { expect, test, vi } from 'vitest';
import { pathGeom } from '../core/catalogue/master.ts';
import { newDoc } from '../core/model/create.ts';
import { textOf } from '../core/model/rich-text.ts';
import { makePath, rectSegs } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, Layer, LineStyle, Shape } from '../core/types/index.ts';
import { backPages } from './back-pages.ts';
import { type ContextOptions, renderContext } from './context.ts';
import { pageSvg } from './page-svg.tsx';
import { renderShapes } from './render-shape.tsx';
import { shownPicture } from './shown-picture.ts';
import { svgText } from './svg-text.ts';
import { itemColor } from './text-items.tsx';

type Part = Partial<Shape>;

/** A drawing whose shapes are the given records, ids s1, s2, …; members of groups name their parent. */
function drawing(...parts: Part[]): Doc {
  const doc = newDoc();
  const page = doc.pages[0]!;
  // Shape number i stands at x = i + 1 unless its record says otherwise, because the record is
  // spread last. A record with a parent stays out of the root list and is drawn through the
  // children of its group, which the test has to fill in itself.
  parts.forEach((part, i) => {
    const id = `s${i + 1}`;
    page.shapes[id] = { id, kind: 'shape', name: '', x: i + 1, y: 1, w: 1, h: 1, ...part };
    if (!part.parent) page.root.push(id);
  });
  return doc;
}
/**
 * Renders the root shapes of the first page alone, without its background pages.
 */
const draw = (doc: Doc, options: ContextOptions = {}) =>
  svgText(renderShapes(renderContext(doc, doc.pages[0]!, options), doc.pages[0]!.root));
/**
 * The pattern needs the g flag, else matchAll throws. A first group that takes no part in a match
 * gives undefined, which the test of broken shapes relies on.
 */
const order = (svg: string, pattern: RegExp) => [...svg.matchAll(pattern)].map(match => match[1]);
const words = (text: string): Part => ({ text: textOf(text) });

/**
 * The defaults give a layer that is shown and printed, so a test names just what departs from
 * that.
 */
const layer = (id: string, change: Partial<Layer> = {}): Layer => ({
  id,
  name: id,
  visible: true,
  print: true,
  active: false,
  lock: false,
  snap: true,
  glue: true,
  color: null,
  ...change,
});

test('one visible layer shows a shape; colours and transparency of layers are drawn', () => {
  // s1 is on a hidden layer alone, while s2 is saved by its second one. The layer of s3 isn't on
  // the page, and that must not hide the shape.
  const doc = drawing(
    { layers: ['off'] },
    { layers: ['off', 'on'] },
    { layers: ['gone'] },
    { layers: ['screen'] },
    { layers: ['red'], text: textOf('red') },
    { layers: ['faint'] },
  );
  doc.pages[0]!.layers = [
    layer('off', { visible: false }),
    layer('on'),
    layer('screen', { print: false }),
    layer('red', { color: '#ff0000', transparency: 0.4 }),
    layer('faint', { transparency: 0.4 }),
  ];
  expect(order(draw(doc), /data-sid="(\w+)"/g)).toEqual(['s2', 's3', 's4', 's5', 's6']);
  expect(order(draw(doc, { printing: true }), /data-sid="(\w+)"/g)).toEqual(['s2', 's3', 's5', 's6']);
  // A transparency of 0.4 leaves an opacity of 0.6. The layer of s6 has the same transparency but
  // no colour, and there no opacity is expected.
  expect(order(draw(doc), /<g opacity="([\d.]+)"><g [^>]*data-sid="s5"/g)).toEqual(['0.6']);
  expect(draw(doc)).toMatch(/<text [^>]*fill="#ff0000"[^>]*>red</);
  expect(draw(doc)).not.toMatch(/opacity="[\d.]+"><g [^>]*data-sid="s6"/);
});

test('a connector goes with the shapes that it joins when their layer is hidden or does not print', () => {
  const joins = (begin: string, end: string): Part => {
    const ends = [1, 2].map(x => ({ x, y: 1 }));
    const conn = { route: 'straight', dynamic: true, jumps: true, textPos: 0.5 } as const;
    return { kind: 'line', route: ends, conn: { ...conn, begin: { shape: begin }, end: { shape: end } } };
  };
  // The connectors are s4 and s5. s4 ends at s2, which is hidden, so it is gone in both drawings.
  // s5 begins at s3, which is on the screen but not on paper, so it goes in print although its
  // other end, s1, is printed.
  const doc = drawing({}, { layers: ['off'] }, { layers: ['screen'] }, joins('s1', 's2'), joins('s3', 's1'));
  doc.pages[0]!.layers = [layer('off', { visible: false }), layer('screen', { print: false })];
  expect(order(draw(doc), /data-sid="(\w+)"/g)).toEqual(['s1', 's3', 's5']);
  expect(order(draw(doc, { printing: true }), /data-sid="(\w+)"/g)).toEqual(['s1']);
});

test.each([
  [undefined, ['path', 'member', 'own']],
  ['front', ['member', 'path', 'own']],
  ['behind', ['path', 'own', 'member']],
  ['hide', ['member']],
] as const)('a group of kind %s draws %j', (groupData, expected) => {
  // The child s9 doesn't exist, so this also checks that a missing member is passed over. The
  // member has no outline of its own, so the one path found belongs to the group.
  const group = {
    kind: 'group',
    geom: { t: 'preset', p: 'ellipse' },
    beh: { groupData },
    children: ['s2', 's9'],
  } as const;
  const doc = drawing(
    { ...group, children: [...group.children], ...words('own') },
    { parent: 's1', geom: { t: 'none' }, ...words('member') },
  );
  // Document order is painting order: what comes later lies on top. With hide, the outline and the
  // text of the group both go and the member stays.
  expect(order(draw(doc), /(path|>member|>own)/g).map(found => found!.replace('>', ''))).toEqual(expected);
});

test('merged roads and walls stand below the first road and the first wall', () => {
  const wall: Part = { kind: 'line', sol: { wall: { t: 0.1 } }, end: { x: 4, y: 4 } };
  const road: Part = { kind: 'line', sol: { road: { kind: 'road', t: 0.3 } }, end: { x: 4, y: 4 } };
  // The second road is s5, behind s3 in the list, yet its band is part of the one drawn before s2.
  // The road and wall shapes still keep their own elements at their places in the order.
  const svg = draw(drawing({}, road, {}, wall, road, wall));
  expect(order(svg, /(?:data-sid|class)="(s\d|roads|walls)"/g)).toEqual([
    's1',
    'roads',
    's2',
    's3',
    'walls',
    's4',
    's5',
    's6',
  ]);
});

// Addresses that would run a script or open inline data must give no link, also when control
// characters, blanks or capitals disguise the scheme. A bare www address gets https, and a
// relative path stays as it is.
test.each([
  ['https://example.org/a b', 'https://example.org/a b'],
  ['WWW.example.org', 'https://WWW.example.org'],
  ['plans/floor.pdf', 'plans/floor.pdf'],
  ['javascript:alert(1)', undefined],
  [' \u0001java\tscr\nipt:alert(1)', undefined],
  ['VBScript:x', undefined],
  ['data:text/html,x', undefined],
  ['blob:null/1', undefined],
  ['', '#pg-2'],
])('the address %j leads to %j', (address, href) => {
  // Link a comes first but leads nowhere; b has to be taken because it is the default. A row
  // without an address tests a link to a page, whose address comes from pageHref.
  const doc = drawing({
    links: [{ id: 'a' }, { id: 'b', isDefault: true, ...(address ? { address } : { sub: '2' }) }],
  });
  const svg = draw(doc, { links: true, pageHref: page => `#pg-${page}` });
  expect(order(svg, /<a href="([^"]*)"/g)).toEqual(href === undefined ? [] : [href]);
  // A new window is expected for outside addresses, not for links to pages or for addresses that
  // were refused.
  expect(svg.includes('_blank')).toBe(Boolean(address && href));
});

test('exported shapes tell their name, layers, tip and visible data', () => {
  const field = { type: 'string', label: '', value: '' } as const;
  // Cost is told by its key and Owner by its label, which goes before its key x. The field marked
  // hidden must not leave the drawing.
  const doc = drawing({
    name: 'Box',
    tip: 'a < b',
    layers: ['l'],
    data: [
      { ...field, key: 'Cost', value: '5' },
      { ...field, key: 'x', label: 'Owner', value: 'Ann' },
      { ...field, key: 'none' },
      { ...field, key: 'secret', value: '1', hidden: true },
    ],
  });
  // The helper gives a layer its id as name, so the expected data-layer can't tell which of the
  // two is written.
  doc.pages[0]!.layers = [layer('l')];
  expect(draw(doc, { meta: true })).toContain(
    '<g data-name="Box" data-layer="l"><title>a &lt; b</title><desc>Cost: 5\nOwner: Ann</desc><g ',
  );
});

test('a page goes out with what is said of it and of its shapes', () => {
  const doc = drawing({ alt: { title: 'A <gate>', desc: 'Open' } }, { alt: { desc: 'Shut' } }, {});
  const page = doc.pages[0]!;
  page.alt = { title: 'Plan' };
  const { svg } = pageSvg(doc, page, { title: 'Works' });
  // The title of the page itself goes before the one given for the export, which still becomes the
  // title element. Title and description of a shape are joined by a full stop; s3 has neither and
  // gets no label.
  expect(order(svg, /aria-label="([^"]*)"/g)).toEqual(['Plan', 'A &lt;gate&gt;. Open', 'Shut']);
  expect(order(svg, /<(?:title|desc)>([^<]*)</g)).toEqual(['Works', 'A &lt;gate&gt;', 'Open', 'Shut']);
  const printed = pageSvg(doc, page, { printing: true }).svg;
  // In print the page is described on a rect and the two described shapes on groups.
  expect(order(printed, /<(\w+)[^>]* role="img"/g)).toEqual(['rect', 'g', 'g']);
  // The link of a shape reaches as far as what stands for its description.
  const { x, y } = page.shapes.s1!;
  expect(printed).toContain(`<text x="${x}" y="${y}" font-size="0.01">`);
});

test('letters and lines are light on the dark parts of a background, unless they were given a colour', () => {
  // The second path covers the upper half of the first in dark blue. The background fills 11 by
  // 8.5, so dark ends at y = 4.25: s2, s4 and the line at y = 1 lie on it, s3 at y = 7 lies on
  // white.
  GENERATORS.halfDark = (_, w, h) => ({
    paths: [makePath(rectSegs(0, 0, w, h)), makePath(rectSegs(0, 0, w, h / 2))].map((path, i) => ({
      ...path,
      color: i ? '#1f4e8c' : '#ffffff',
    })),
    text: { l: 0, t: 0, r: w, b: h },
    handles: [],
    cxn: [],
  });
  // Without a fill of their own the texts stand directly on the background, whose colour then
  // decides.
  const bare = { fill: { type: 'none' } } as const;
  const line: Part = { kind: 'line', begin: { x: 1, y: 1 }, end: { x: 3, y: 1 } };
  const doc = drawing(
    { x: 5.5, y: 4.25, w: 11, h: 8.5, geom: { t: 'gen', g: 'halfDark' }, sol: { background: 'halfDark' } },
    { ...words('over'), style: bare },
    { ...words('under'), y: 7, style: bare },
    { ...words('chosen'), style: { ...bare, char: { color: '#000000' } } },
    line,
  );
  const svg = draw(doc);
  // s4 also stands on the dark part but keeps its black, since that was chosen.
  expect(order(svg, /<text [^>]*fill="(#\w+)"[^>]*>\w/g)).toEqual(['#ffffff', '#000000', '#000000']);
  // Cutting the text off before s5 keeps a white stroke of an earlier shape from passing for that
  // of the line.
  expect(svg.slice(svg.indexOf('data-sid="s5"'))).toContain('stroke="#ffffff"');
  delete GENERATORS.halfDark;
});

test('a line that a figure draws thicker has gaps as much larger when it is dashed', () => {
  const outline = makePath(rectSegs(0, 0, 1, 1));
  GENERATORS.bold = () => ({
    paths: [outline, { ...outline, strokeW: 10 }],
    text: { l: 0, t: 0, r: 1, b: 1 },
    handles: [],
    cxn: [],
  });
  const svg = draw(drawing({ geom: { t: 'gen', g: 'bold' }, style: { line: { pattern: 2, weight: 1 } } }));
  // The pattern catches the first number of each dash list. With a weight of 1 and a strokeW of 10
  // for the second path, its dash must be ten times as long.
  const [thin, thick] = order(svg, /stroke-dasharray="([\d.]+)/g).map(Number);
  expect(thick! / thin!).toBeCloseTo(10);
  delete GENERATORS.bold;
});

test('the text being edited is left out, the ends of a line are not', () => {
  const doc = drawing(words('box'), {
    kind: 'line',
    end: { x: 4, y: 1 },
    sol: { ends: { b: '0..1' } },
    ...words('label'),
  });
  expect(draw(doc, { editingId: 's1' })).not.toContain('>box<');
  const svg = draw(doc, { editingId: 's2' });
  expect(svg).not.toContain('>label<');
  // The multiplicity comes from sol.ends, not from the text of the line, so the editor doesn't
  // show it and the drawing has to.
  expect(svg).toContain('>0..1<');
});

test('a text has one colour; lines that run over the fill onto paper like their letters take the fill along', () => {
  // Gives the distinct looks of the text lines in order of appearance, each a letter colour, with
  // the stroke colour behind it when there is one.
  const looks = (text: string, more: Part = {}, paper = '#ffffff') => {
    const doc = drawing({ ...words(text), geom: { t: 'preset', p: 'rect' }, ...more });
    doc.pages[0]!.fill = paper;
    return [...new Set(order(draw(doc), /<text[^>]*fill="(#\w+(?:" stroke="#\w+)?)"/g))];
  };
  const long = 'more words than the box has room for '.repeat(4);
  const pale = { style: { fill: { type: 'solid', color: '#eeeeee' }, char: { color: '#000000' } } } as const;
  expect(looks('fits')).toEqual(['#ffffff']);
  // The lines outside the box would be white on white paper, so they carry the blue of the fill as
  // a stroke; those inside need none. On dark paper the same white letters can be read without it.
  expect(looks(long)).toEqual(['#ffffff" stroke="#4475ca', '#ffffff']);
  expect(looks(long, {}, '#102040')).toEqual(['#ffffff']);
  expect(looks(long, pale)).toEqual(['#000000']);
  // The reverse case: black letters are lost on dark paper, so here the pale fill goes along,
  // while on white paper it doesn't.
  expect(looks(long, pale, '#102040')).toEqual(['#000000" stroke="#eeeeee', '#000000']);
  expect(looks(long, { style: { fill: { type: 'none' } } })).toEqual(['#000000']);
  // Chosen for a picture or a dark shape behind it.
  expect(looks(long, { style: { fill: { type: 'none' }, char: { color: '#ffffff' } } })).toEqual(['#ffffff']);
  // The whole box of an edited outline is meant for text, filled or not.
  const corner = { geom: pathGeom(1, 1, 'M0 0 L1 0 L0 1.2 Z') };
  // The slanted edge runs from (1, 0) to (0, 1.2), so at a height of 0.5 it stands at x = 1 - 0.5
  // / 1.2, about 0.58. To the right of that the box is bare paper, and even a short word can run
  // onto it.
  expect(looks('fits', corner)).toEqual(['#ffffff" stroke="#4475ca']);
});

test('no paper shows between the words of a line that takes the fill along', () => {
  const svg = draw(
    drawing({ ...words('more words than the box has room for '.repeat(4)), geom: { t: 'preset', p: 'rect' } }),
  );
  const lines = order(svg, /<text x="([^"]*)"[^>]* stroke="#4475ca"/g);
  // Two empty lists would be equal as well, so there must be lines to compare. Then each of them
  // needs one rectangle in the fill colour that starts at the same x.
  expect(lines.length).toBeGreaterThan(1);
  expect(order(svg, /<rect x="([^"]*)"[^>]* fill="#4475ca"/g)).toEqual(lines);
});

test('of a text that runs far beyond the page only what can be seen is drawn', () => {
  const doc = newDoc();
  const page = doc.pages[0]!;
  const text = textOf(Array.from({ length: 5000 }, (_, i) => `Line ${i}.`).join('\n'));
  page.shapes.a = { id: 'a', kind: 'shape', name: 'a', x: 5, y: 4, w: 1, h: 1, text };
  page.root.push('a');
  const { svg } = pageSvg(doc, page);
  expect(svg.match(/<text/g)!.length).toBeLessThan(500);
  // The text spreads both up and down from its small box, so its middle line, 2500 of 5000, is one
  // that must be seen. A drawing that merely kept the first lines would fail here.
  expect(svg).toContain('Line 2500.');
});

test('the multiplicities at the ends of a short line stand apart', () => {
  const doc = drawing({
    kind: 'line',
    begin: { x: 1, y: 1 },
    end: { x: 1, y: 1.5 },
    sol: { ends: { b: '1', e: '1..*' } },
  });
  // The label at the beginning is written first, and the line runs down from y = 1 to 1.5, so the
  // first number is the upper one.
  const [top, bottom] = order(draw(doc), /class="end-label" x="[^"]*" y="([^"]*)"/g).map(Number) as [number, number];
  expect(bottom - top).toBeGreaterThan(0.12);
});

test('a page goes out as well-formed SVG with its background pages, each once', () => {
  const doc = drawing(words('a\u0001 < b & c'));
  const [page] = doc.pages as [Doc['pages'][0]];
  const back = drawing(words('behind')).pages[0]!;
  // The background names the page as its own background, which makes a ring. The drawing has to
  // come to an end and show each of the two texts once, the background first because it lies
  // beneath.
  doc.pages.push({ ...back, id: 'back', bg: true, backPage: page.id });
  page.backPage = 'back';
  const { svg, bounds } = pageSvg(doc, page);
  expect(bounds).toEqual({ x: 0, y: 0, w: page.w, h: page.h });
  // The control character may not occur in XML and has to be gone; the angle bracket and the
  // ampersand are escaped.
  expect(order(svg, />(behind|a &lt; b &amp; c)</g)).toEqual(['behind', 'a &lt; b &amp; c']);
  expect(pageSvg(doc, page, { noBackPages: true }).svg).not.toContain('behind');
  // A picture of selected shapes leaves the background out without being asked.
  expect(pageSvg(doc, page, { area: 'selection', ids: ['s1'] }).svg).not.toContain('behind');
});

test('buttons on a background lead from each page where they say', () => {
  const doc = drawing();
  const [page] = doc.pages as [Doc['pages'][0]];
  const back = drawing({ links: [{ id: 'l', sub: 'Home' }] }).pages[0]!;
  doc.pages.push({ ...back, id: 'back', bg: true });
  page.backPage = 'back';
  const { svg } = pageSvg(doc, page, { links: true, pageHref: sub => `#${sub}` });
  // What the link names is handed to pageHref as it stands, also from a shape on a background.
  expect(order(svg, /<a href="([^"]*)"/g)).toEqual(['#Home']);
});

test('fields on a background tell of the page before it', () => {
  const doc = drawing();
  const [page] = doc.pages as [Doc['pages'][0]];
  const field = (type: string) => ({ paras: [{ runs: [{ t: '', f: { type } }] }] });
  const back = drawing({ text: field('pageName') }, { text: field('pageNumber') }).pages[0]!;
  // Both pages share one background, so its fields can't have a fixed text: they must be worked
  // out anew for the page in front. The background stands last in the list and doesn't shift the
  // numbers.
  doc.pages.push({ ...page, id: 'second', name: 'Second', backPage: 'back' }, { ...back, id: 'back', bg: true });
  page.backPage = 'back';
  const shown = doc.pages.slice(0, 2).map(front => order(pageSvg(doc, front).svg, />([^<>]+)<\/tspan>/g));
  expect(shown).toEqual([
    [page.name, '1'],
    ['Second', '2'],
  ]);
});

test('a background covers the pages before it, whatever their size and theme; other shapes behind stay as they are', () => {
  const doc = drawing();
  const [page] = doc.pages as [Doc['pages'][0]];
  const { w, h } = page;
  const back = drawing({ x: w / 2, y: h / 2, w, h, sol: { background: 'flow' } }, { w: 2 }).pages[0]!;
  doc.pages.push({ ...back, id: 'back', bg: true });
  const theme = { id: 'wisp', variant: 1 };
  // The background was made with the old size of the page, so its scenery has to be stretched to
  // 20 by 30 and centred at 10, 15. s2 is no scenery and keeps x = 2.
  Object.assign(page, { backPage: 'back', w: 20, h: 30, theme });
  const [behind] = backPages(doc, page);
  expect(behind!.theme).toBe(theme);
  expect(behind!.shapes).toMatchObject({ s1: { x: 10, y: 15, w: 20, h: 30 }, s2: { x: 2, w: 2 } });
  // Asking again without a change must give the very same object, so that code comparing by
  // identity sees nothing new.
  expect(backPages(doc, page)[0]).toBe(behind);
  // What is no scenery stays with the sheet that the page began with.
  page.autoBase = { x: 8, y: 0, w: 12, h: 30 };
  // s2 moves along with the sheet, 2 + 8 = 10, while the scenery still covers the whole page. The
  // page object is the same as before, so a kept result must not be given out once autoBase has
  // changed.
  expect(backPages(doc, page)[0]!.shapes).toMatchObject({ s1: { x: 10, y: 15 }, s2: { x: 10, w: 2 } });
});

test('pictures of an area cover the names below its icons', () => {
  const icon = { geom: { t: 'icon', vb: [1, 1], els: [] }, text: textOf('a name') } as Partial<Shape>;
  const doc = drawing(icon);
  const { y, h } = pageSvg(doc, doc.pages[0]!, { area: 'drawing', margin: 0 }).bounds;
  // The box of the icon ends at y = 1.5 and the margin is 0, so whatever lies beyond comes from
  // the name.
  expect(y + h).toBeGreaterThan(1.6);
});

test('pictures of an area cover its shapes, or the page when there are none', () => {
  // s1 spans 0.5 to 1.5 and s3 spans 3.5 to 4.5, which gives a width of 4. The background s2 is 9
  // wide and must not count.
  const doc = drawing({}, { sol: { background: true }, w: 9 }, { x: 4 });
  const [page] = doc.pages as [Doc['pages'][0]];
  const bounds = (area: Parameters<typeof pageSvg>[2]) => pageSvg(doc, page, { margin: 0, ...area }).bounds;
  expect(bounds({ area: 'drawing' })).toEqual({ x: 0.5, y: 0.5, w: 4, h: 1 });
  expect(bounds({ area: 'selection', ids: ['s3', 'gone'] })).toEqual({ x: 3.5, y: 0.5, w: 1, h: 1 });
  // Ids without a shape are passed over. When none is left the page itself is taken, with the
  // margin added on both sides: from -1, and 2 larger.
  expect(bounds({ area: 'selection', ids: ['gone'], margin: 1 })).toEqual({
    x: -1,
    y: -1,
    w: page.w + 2,
    h: page.h + 2,
  });
  expect(bounds({ area: 'view', view: { x: 1, y: 2, w: 3, h: 4 } })).toEqual({ x: 1, y: 2, w: 3, h: 4 });
});

test('a shape that can’t be drawn is a marked box, and the rest stays', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Text that isn't a text record makes the drawing of the shape fail. One such shape stands at
  // the root and one in a group, where neither the group nor the other member may be lost.
  const odd = { text: 'not a text' } as unknown as Part;
  const doc = drawing(
    { ...odd, x: 3 },
    {},
    { kind: 'group', children: ['s4', 's5'] },
    { ...odd, parent: 's3' },
    { parent: 's3' },
  );
  const svg = draw(doc);
  expect(order(svg, /<g class="shp( broken)?" data-sid/g)).toEqual([
    ' broken',
    undefined,
    undefined,
    ' broken',
    undefined,
  ]);
  // The marked box keeps the place of its shape: the centre x = 3 less half the width is 2.5.
  expect(svg).toContain('data-sid="s1" transform="matrix(1 0 0 1 2.5 0.5)"');
  // Drawing again must not report the same failures again: two broken shapes give two errors, not
  // four.
  draw(doc);
  expect(error).toHaveBeenCalledTimes(2);
  error.mockRestore();
});

test('a title that a shape gives itself makes way for its own text, also while that is typed', () => {
  GENERATORS.titled = (_shape, w, h) => {
    const items = [{ x: 0, y: 0, w, h, text: 'Given', isTitle: true }];
    return { paths: [], text: { l: 0, t: 0, r: w, b: h }, handles: [], cxn: [], extra: { items } };
  };
  const titled: Part = { geom: { t: 'gen', g: 'titled' } };
  const shown = (part: Part, options?: ContextOptions) =>
    draw(drawing({ ...titled, ...part }), options).includes('Given');
  // The third case has no text yet, but while it is being typed the given title would lie beneath
  // the editor.
  expect([shown({}), shown(words('Mine')), shown({}, { editingId: 's1' })]).toEqual([true, false, false]);
  delete GENERATORS.titled;
});

test('the rows of a class can be read on a dark fill, and never run into each other', () => {
  GENERATORS.rows = (_shape, w, h) => {
    // Twenty wide letters don't fit a row of width 1 at full size, so the row has to shrink. The
    // colour asks for dark, yet isOnFill lets the fill overrule it.
    const row = { x: 0, y: 0, w: 1, h: 0.2, text: 'W'.repeat(20), color: '@dk1', isOnFill: true, oneLine: true };
    const list = { ...row, list: 'names' };
    // The row with a negative width must not lead to a negative font size. The last two form a
    // list, in which the short one has to follow the long one.
    const items = [row, { ...row, w: -0.1, text: 'no room' }, { ...list, text: 'short' }, list];
    const paths = [makePath(rectSegs(0, 0, w, h))];
    return { paths, text: { l: 0, t: 0, r: w, b: h }, handles: [], cxn: [], extra: { items } };
  };
  const svg = (color: string) =>
    draw(drawing({ geom: { t: 'gen', g: 'rows' }, style: { fill: { type: 'solid', color } } }));
  const between = (...colors: string[]) => {
    // The position is the index of the colour, so two colours lie at 0 and 1, the ends of the
    // gradient.
    const stops = colors.map((color, pos) => ({ pos, color }));
    return draw(
      drawing({
        geom: { t: 'gen', g: 'rows' },
        style: { fill: { type: 'gradient', gradient: { kind: 'linear', stops } } },
      }),
    );
  };
  const row = / font-size="([\d.]+)" fill="(#\w+)"[^>]*>(W+)</;
  const [, size, ink, text] = row.exec(svg('#102040'))!;
  expect([Number(size) < 10, ink, text]).toEqual([true, '#ffffff', 'W'.repeat(20)]);
  expect(row.exec(svg('#ffffff'))![2]).toBe('#000000');
  // White letters would vanish at the white end, so black is expected. With two dark ends white
  // can stay.
  expect(row.exec(between('#2255cc', '#ffffff'))![2]).toBe('#000000');
  expect(row.exec(between('#102040', '#2255aa'))![2]).toBe('#ffffff');
  expect(svg('#ffffff')).not.toContain('font-size="-');
  // Those of one list are as small as the longest of them.
  expect(/font-size="([\d.]+)"[^>]*>short</.exec(svg('#ffffff'))![1]).toBe(size);
  delete GENERATORS.rows;
});

test.each([
  ['@accent1', '#ffffff'],
  ['@accent4', '@dk1'],
])('white writing on a fill of %s is shown as %s', (color, shown) => {
  const item = { x: 0, y: 0, w: 1, h: 1, text: 'June', color: 'light', isOnFill: true };
  const doc = drawing({ style: { fill: { type: 'solid', color } } });
  const theme = themeOf(doc);
  const style = effectiveStyle(doc, doc.pages[0]!.shapes.s1!, theme);
  expect(itemColor(item, style, theme)).toBe(shown);
  // A ground given by the item itself goes before the fill of the shape, so white stays white in
  // both rows of the table.
  expect(itemColor({ ...item, ground: '@accent1' }, style, theme)).toBe('#ffffff');
});

test('a large picture is shown from an address of the window, and written with its data', () => {
  // This makes 80,000 characters of data, against four in the small picture, which is expected to
  // stay as it is.
  const data = `data:image/png;base64,${'AAAA'.repeat(20_000)}`;
  const doc = drawing({ image: { asset: 'a' } }, { image: { asset: 'b' } });
  doc.assets = { a: { mime: 'image/png', data }, b: { mime: 'image/png', data: 'data:image/png;base64,AAAA' } };
  const shown = order(draw(doc, { pictureAddress: shownPicture }), /href="([^"]*)"/g);
  expect(shown).toEqual([expect.stringMatching(/^blob:/), 'data:image/png;base64,AAAA']);
  // The second drawing must reuse the address instead of making a new one for the same picture.
  expect(order(draw(doc, { pictureAddress: shownPicture }), /href="([^"]*)"/g)).toEqual(shown);
  // An address of the window means nothing outside it, so without pictureAddress the data itself
  // has to be written.
  expect(draw(doc)).toContain(data);
});

test('the lines of an icon grow with it until somebody chooses a width or dashes', () => {
  const pen = (line?: LineStyle) => {
    const doc = drawing({ geom: { t: 'icon', vb: [24, 24], els: [{ d: 'M4 4H20' }] }, style: { line } });
    const width = effectiveStyle(doc, doc.pages[0]!.shapes.s1!, themeOf(doc, doc.pages[0]!)).line.weight!;
    // Gives the weight in the style, the width as drawn and whether there are dashes. The drawn
    // width is in inches, so times 72 it is in points and can be compared with the first.
    return [width, Number(/stroke-width="([^"]*)"/.exec(draw(doc))![1]) * 72, draw(doc).includes('stroke-dasharray')];
  };
  // The icon is 24 units wide in a box of one inch, so a unit is 72 / 24 = 3 points and the
  // expected 6 points are two units. A larger box would make the lines thicker; a chosen weight of
  // 1.5 stays 1.5.
  expect(pen()).toEqual([6, expect.closeTo(6, 2), false]);
  expect(pen({ weight: 1.5, pattern: 2 })).toEqual([1.5, expect.closeTo(1.5, 2), true]);
});

test('a line icon can be taken hold of between its lines', () => {
  const doc = drawing({ geom: { t: 'icon', vb: [24, 24], els: [{ d: 'M4 4H20V20H4Z' }] } });
  const isSolid = (options: ContextOptions) => draw(doc, options).includes('pointer-events="fill"');
  // An absent hitW and one of 0 differ: with 0 the area between the lines must not answer the
  // pointer.
  expect([isSolid({ hitW: undefined }), isSolid({ hitW: 0 })]).toEqual([true, false]);
});
