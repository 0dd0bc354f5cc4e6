/*
 * Sends small SVG texts through the whole import in a browser and checks the shapes that come out.
 * Most tests hand only the inner markup to `shapesOf`, which wraps it in a fixed root, imports it
 * into a new drawing and returns the shapes in their order on the page. Ten units are one inch and
 * the page origin is 1, 1, so a position of 20 units is expected at 1 + 20/10 = 3, while a length
 * of 20 units is just 2. `cleanSvg` and `namedFont` are also called directly, for what the
 * finished shapes don't show.
 */
import { expect, test } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { darkSystem } from '../../core/testing/dark-system.ts';
import { drawing } from '../../core/testing/drawing.ts';
import type { Shape } from '../../core/types/index.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../lib/data-url.ts';
import { encodePng } from '../../lib/pictures/png.ts';
import { textOfBytes } from '../../lib/zip.ts';
import { cleanSvg } from './clean-svg.ts';
import { namedFont } from './named-font.ts';
import { svgToShapes } from './svg-to-shapes.ts';

/**
 * The root stays open here, as each test adds its content and the closing tag. It declares the
 * `xlink` prefix because many samples use `xlink:href`.
 */
const START =
  '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" viewBox="0 0 200 100">';

/** The shapes of a drawing of 200 by 100 units that is placed at 1, 1 with ten units to the inch. */
function shapesOf(content: string): Shape[] {
  const doc = drawing({});
  const page = doc.pages[0]!;
  // 200 by 100 units go into 20 by 10 inches, the same proportion, so nothing is stretched or
  // centred and the expected numbers can be worked out by hand.
  const ids = svgToShapes(doc, page, `${START}${content}</svg>`, { x: 1, y: 1, w: 20, h: 10 });
  // The page was empty before, so the returned ids must name everything that was added, in the
  // same order. Tests that pick shapes by their position in the list rely on this.
  expect(Object.keys(page.shapes)).toEqual(ids);
  return ids.map(id => page.shapes[id]!);
}

/**
 * Gives left, top, width and height in inches, not the centre that `x` and `y` of most shapes
 * hold. Rounding to hundredths keeps the small errors of matrix arithmetic out of exact
 * comparisons.
 */
const place = (shape: Shape) =>
  Object.values(shapeBounds(drawing({}).pages[0]!, shape)).map(value => Math.round(value * 100) / 100);
/**
 * Falls back to the type of the fill where it has no colour, so that a fill of type `none` can be
 * told from a shape without any fill, which gives undefined.
 */
const fillOf = ({ style }: Shape) => style?.fill?.color ?? style?.fill?.type;

// Each row has a drawing, the expected left, top, width and height, and the fill. In the moved
// group, the path's corner at 5, 5 goes to 5 × 2 + 10 = 20 across and 5 × 2 = 10 down, which is 3
// and 2 inches, and its 10 units become 20, or 2 inches. In the copy of copies both offsets add
// up: 10 + 10 = 20 units, again 3 inches.
test.each([
  ['a rectangle', '<rect x="10" y="20" width="40" height="10" rx="3" fill="red"/>', [2, 3, 4, 1], '#ff0000'],
  ['a circle', '<circle cx="50" cy="50" r="20"/>', [4, 4, 4, 4], '#000000'],
  ['a polygon', '<polygon points="0,0 10,0 10,10" style="fill:#00f"/>', [1, 1, 1, 1], '#0000ff'],
  [
    'a group that moves, grows and fades',
    '<g transform="translate(10) scale(2)" opacity=".5"><path d="M5 5h10v10z" fill="lime"/></g>',
    [3, 2, 2, 2],
    '#00ff00',
  ],
  [
    'what a style sheet says',
    '<style>:root{--c:teal} rect{fill:var(--c)}</style><rect width="10" height="10"/>',
    [1, 1, 1, 1],
    '#008080',
  ],
  [
    'the first colour of a gradient',
    '<linearGradient id="a"><stop stop-color="#123456"/><stop offset="1"/></linearGradient><linearGradient id="b" xlink:href="#a"/><rect width="10" height="10" fill="url(#b)"/>',
    [1, 1, 1, 1],
    '#123456',
  ],
  [
    'the colour for a gradient that is missing',
    '<rect width="10" height="10" fill="url(#b) orange"/>',
    [1, 1, 1, 1],
    '#ffa500',
  ],
  [
    'a gradient without colours',
    '<linearGradient id="a"/><rect width="10" height="10" fill="url(#a)" stroke="red"/>',
    [1, 1, 1, 1],
    'none',
  ],
  [
    'a copy',
    '<defs><path id="p" d="M0 0h10v10z"/></defs><use xlink:href="#p" x="10" y="20" fill="red"/>',
    [2, 3, 1, 1],
    '#ff0000',
  ],
  [
    'a symbol in its own size',
    '<symbol id="p" viewBox="0 0 1 1"><path d="M0 0h1v1z"/></symbol><use href="#p" x="20" width="40" height="40"/>',
    [3, 1, 4, 4],
    '#000000',
  ],
  [
    'a copy of copies',
    '<defs><path id="p" d="M0 0h10v10z"/><g id="g"><use href="#p" x="10"/></g></defs><use href="#g" x="10" fill="red"/>',
    [3, 1, 1, 1],
    '#ff0000',
  ],
])('%s comes in where it was', (_, content, expected, color) => {
  const [shape, ...others] = shapesOf(content);
  // One shape is all that may come: style sheets, gradients, symbols and what stands in `defs`
  // must leave none of their own.
  expect(others).toEqual([]);
  expect([place(shape!), fillOf(shape!)]).toEqual([expected, color]);
});

// In the third row the gradient runs from 0 to 100 in the drawing's units, but the box covers only
// 60 to 100. It therefore starts with 40% red and 60% blue: 102 and 153 of 255, which is
// `#660099`. In the fourth the colours turn back halfway, so blue stands twice at 0.5 and red
// returns at 1.
test.each([
  ['linear', '', 'width="100" height="10"', { angle: 0 }, '0 #ff0000, 1 #0000ff'],
  ['linear', 'gradientTransform="rotate(90)"', 'width="100" height="10"', { angle: 90 }, '0 #ff0000, 1 #0000ff'],
  [
    'linear',
    'gradientUnits="userSpaceOnUse" x2="0" y2="100"',
    'y="60" width="10" height="40"',
    { angle: 90 },
    '0 #660099, 1 #0000ff',
  ],
  [
    'linear',
    'x2=".5" spreadMethod="reflect"',
    'width="10" height="10"',
    { angle: 0 },
    '0 #ff0000, 0.5 #0000ff, 0.5 #0000ff, 1 #ff0000',
  ],
  ['radial', '', 'width="10" height="10"', { kind: 'path', focus: 'center' }, '0 #ff0000, 0.9615 #0000ff, 1 #0000ff'],
])('a %s gradient %s fills a shape as it did', (kind, how, box, expected, stops) => {
  // The opacity stands on the group, not on the box, so the expected transparency of 0.5 shows
  // that it is handed down to a gradient fill too.
  const [shape] = shapesOf(
    `<${kind}Gradient id="a" ${how}><stop stop-color="red"/><stop offset="1" stop-color="blue"/></${kind}Gradient>` +
      `<g opacity=".5"><rect ${box} fill="url(#a)"/></g>`,
  );
  const { type, transparency, gradient } = shape!.style!.fill!;
  expect([type, transparency, gradient]).toMatchObject(['gradient', 0.5, expected]);
  expect(gradient!.stops.map(({ pos, color }) => `${pos} ${color}`).join(', ')).toBe(stops);
});

test('an area that is filled with a drawing shows it, and keeps its line', () => {
  // Pattern `q` is empty and takes its drawing from `p`, so the reference has to be followed
  // before the fill counts as a drawing. The picture comes before the outline in the list and thus
  // lies behind the blue line.
  const shapes = shapesOf(
    '<pattern id="p" width=".5" height="1"><circle r="2" fill="red"/></pattern><pattern id="q" href="#p"/>' +
      '<rect width="20" height="20" stroke="blue" fill="url(#q)"/>',
  );
  expect(shapes.map(({ kind, style }) => [kind, style?.line?.color])).toEqual([
    ['image', undefined],
    ['shape', '#0000ff'],
  ]);
  // This part needs the document itself, since the picture's data is kept in `doc.assets` and
  // `shapesOf` returns only shapes. The path has its fill from the group, and the picture must
  // still contain the pattern's circle.
  const doc = drawing({});
  const group =
    '<pattern id="p" width="1" height="1"><circle r="2"/></pattern><g fill="url(#p)"><path d="M0 0H9V9Z"/></g>';
  svgToShapes(doc, doc.pages[0]!, `${START}${group}</svg>`, { x: 1, y: 1, w: 20, h: 10 });
  const [picture] = Object.values(doc.assets).map(({ data }) => textOfBytes(dataUrlToBytes(data)!.bytes));
  expect(picture).toContain('<circle');
});

test('a gradient begins with the last of several colours at its start', () => {
  // Neither stop has an offset, so both stand at 0. As SVG has it, the later one counts from there
  // on, and black is never seen.
  const stops = ['black', 'red'].map(color => `<stop stop-color="${color}"/>`).join('');
  const [shape] = shapesOf(
    `<radialGradient id="a">${stops}<stop offset="1" stop-color="blue"/></radialGradient><circle r="9" fill="url(#a)"/>`,
  );
  expect(shape!.style!.fill!.gradient!.stops[0]).toEqual({ pos: 0, color: '#ff0000' });
});

test('lines keep their width, dashes and arrows, and holes stay open', () => {
  const [line, ring] = shapesOf(
    '<marker id="m" refX="9"><path d="M0 0L9 5L0 9z"/></marker><g transform="scale(2)"><line x1="5" y1="5" x2="20" y2="5" stroke="navy"' +
      ' stroke-width=".1" stroke-dasharray=".6 .3" marker-end="url(#m)"/></g>' +
      '<path fill-rule="evenodd" d="M0 0h30v30h-30zM10 10h10v10h-10z"/>',
  );
  // The group doubles everything: x from 5 to 20 becomes 10 to 40 units, or 2 to 5 inches. The
  // stroke of 0.1 becomes 0.2 units, 0.02 inches, which is 1.44 points. The marker's tip lies on
  // its reference point, so the arrow doesn't move the end.
  expect(line).toMatchObject({
    kind: 'line',
    begin: { x: 2, y: 2 },
    end: { x: 5, y: 2 },
    style: { line: { color: '#000080', weight: 1.44, pattern: 2, endArrow: 4 } },
  });
  const geom = ring!.geom as { paths: { segs: number[][] }[] };
  // The two squares run against each other.
  const turns = geom.paths[0]!.segs.filter(seg => seg[0] === 1).map(([, x, y]) => `${x!.toFixed(2)},${y!.toFixed(2)}`);
  // Points are fractions of the shape's box. The outer square first runs right along its top; the
  // inner one would reach 0.67, 0.33 first if it ran the same way. Opposite directions keep the
  // hole open even where the even-odd rule isn't applied.
  expect([turns[0], turns[3]]).toEqual(['1.00,0.00', '0.67,0.67']);
});

// The last number is how far the arrow's tip lies beyond the path's end, in units. The tip is at 2
// in the marker, and markers grow with the stroke width of 2 unless they use the drawing's units.
// With `refX="-1"` that is (2 + 1) × 2 = 6, with `refX="4"` it is (2 − 4) × 2 = −4. In the first
// row the view box doubles the size once more: 2 × 2 × 2 = 8.
test.each([
  ['M0 0h10', 'viewBox="0 0 2 2" markerWidth="4" markerHeight="4"', 8],
  ['M0 0h10', 'markerUnits="userSpaceOnUse" refX="1"', 1],
  ['M0 0h10', 'refX="-1"', 6],
  ['M0 0h10', 'refX="4"', -4],
  ['M0 0C3 0 7 0 10 0', 'refX="1"', 2],
])('a line %s ends where its arrow %s does', (path, how, beyond) => {
  const marker = `<defs><path id="t" d="M-1 1L0 0L-1 -1z"/></defs><marker id="m" ${how}><use href="#t" transform="translate(2)"/></marker>`;
  const arrow = `stroke="red" stroke-width="2" fill="none" marker-end="url(#m)"`;
  const [line] = shapesOf(`${marker}<path d="${path}" ${arrow}/>`);
  // The path is 10 units long, one inch, and the line is made longer or shorter until it ends at
  // the tip: 8 units beyond give 1.8 inches, −4 give 0.6.
  expect([line!.w, line!.style!.line!.endArrow]).toEqual([expect.closeTo(1 + beyond / 10), 4]);
});

// Each row lists the texts of the shapes, back to front. An empty one is the ground of a label, a
// shape without words that has to come before its text so as to lie behind it. In a `switch` only
// the web page's words may appear, not the shortened text meant for programs that can't show it.
test.each([
  [
    'lines become paragraphs',
    '<text x="10" y="20" font-size="10"><tspan x="10">First line</tspan><tspan x="10" dy="12">Second <tspan font-weight="bold">one</tspan></tspan></text>',
    ['First line\nSecond one'],
  ],
  ['words set apart stay apart', '<text font-size="10" y="9">One<tspan dx="4">two</tspan></text>', ['One two']],
  ['columns are texts of their own', '<text font-size="10" y="9">One<tspan x="90">two</tspan></text>', ['One', 'two']],
  ['blanks are drawn together', '<text font-size="10" y="9">\n  One \n <tspan> two</tspan>\n</text>', ['One two']],
  [
    'labels that are pieces of web pages keep their words',
    '<foreignObject width="60" height="24"><div xmlns="http://www.w3.org/1999/xhtml"><style>a</style><p>Mer<b>maid</b></p><p>two</p></div></foreignObject>' +
      '<switch><foreignObject width="100%" height="100%"><div xmlns="http://www.w3.org/1999/xhtml">All of it</div></foreignObject><text x="150" y="50">All...</text></switch>',
    ['Mermaid\ntwo', 'All of it'],
  ],
  [
    'labels of web pages end their lines where those do, and hide what lies behind them',
    '<switch><foreignObject width="100%"><div xmlns="http://www.w3.org/1999/xhtml" style="width:60px"><i style="background-color:#fff">Hardware layer</i></div></foreignObject><text x="50" y="50" font-size="12" text-anchor="middle">H...</text></switch>',
    ['', 'Hardware\nlayer'],
  ],
  [
    'labels that have no other text are as wide as their room, on the ground that a style sheet gives them',
    '<style>.label { background-color: #eee }</style>' +
      '<foreignObject width="90" height="48"><div xmlns="http://www.w3.org/1999/xhtml" class="label">Check the <i style="background:none">result</i></div></foreignObject>',
    ['', 'Check the\nresult'],
  ],
])('%s', (_, content, expected) => {
  expect(shapesOf(content).map(shape => plainTextOf(shape).trimEnd())).toEqual(expected);
});

test('the ground of a label hides the line behind it, whatever a style sheet says of boxes', () => {
  // The rule for `g rect` would fit a rectangle that stands in for the label's ground. The ground
  // must have neither its red line nor its half opacity, or the line behind the label would shine
  // through.
  const [ground] = shapesOf(
    '<style>.label { background-color: #eee } g rect { opacity: 0.5; stroke: red }</style>' +
      '<g><foreignObject width="90" height="24"><p xmlns="http://www.w3.org/1999/xhtml" class="label">Yes</p></foreignObject></g>',
  );
  expect(ground!.style).toMatchObject({ fill: { color: '#eeeeee' }, line: { pattern: 0 } });
  // A shape may have no transparency at all, which means the same as 0.
  expect(ground!.style!.fill!.transparency ?? 0).toBe(0);
});

test('labels that are pieces of web pages keep their bold words, sizes and colours', () => {
  const [shape] = shapesOf(
    '<switch><foreignObject width="100%" height="100%"><div xmlns="http://www.w3.org/1999/xhtml" style="font-size:0">' +
      '<div style="font-size:10px;color:#f00">Device <b>nrf52</b></div></div></foreignObject>' +
      '<text x="50" y="50" font-size="8">Device...</text></switch>',
  );
  const runs = shape!.text!.paras[0]!.runs;
  expect(runs.map(({ t, s }) => [t.trim(), s?.bold ?? false])).toEqual([
    ['Device', false],
    ['nrf52', true],
  ]);
  // The size is that of the inner element: 10 units are one inch, 72 points. The outer element's 0
  // would give nothing, and the 8 of the other text would give 57.6.
  expect(shape!.style!.char).toMatchObject({ size: 72, color: '#ff0000' });
});

test('a drawing with colours for dark windows comes in those for white paper, also where the system is dark', async () => {
  // Has to be done before the import, so that the dark rule really applies in the browser while
  // the drawing is read. Otherwise red would come out anyway and the test would prove nothing.
  await darkSystem();
  const [shape] = shapesOf(
    '<style>rect { fill: red } @media (prefers-color-scheme: dark) { rect { fill: black } }</style><rect width="9" height="9"/>',
  );
  expect(fillOf(shape!)).toBe('#ff0000');
});

test('lines keep their gradients', () => {
  const stops = '<stop stop-color="red"/><stop offset="1" stop-color="blue"/>';
  const [line] = shapesOf(
    `<linearGradient id="a">${stops}</linearGradient><rect width="40" height="20" fill="none" stroke="url(#a)"/>`,
  );
  const colors = [
    { pos: 0, color: '#ff0000' },
    { pos: 1, color: '#0000ff' },
  ];
  expect(line!.style!.line!.gradient).toEqual({ angle: 0, stops: colors });
});

// The first two rows differ only in Carlito: with it in the list it is chosen over the unknown
// name, without it the first name stays rather than the generic `serif`. The other two are
// PostScript names, whose endings must become a plain family name and a bold flag.
test.each([
  ['Nowhere Sans, Carlito, serif', 'Carlito', false],
  ['Nowhere Sans, serif', 'Nowhere Sans', false],
  ['Arial-BoldMT', 'Arial', true],
  ['TimesNewRomanPSMT', 'Times New Roman', false],
])('the fonts %s mean %s', (families, font, bold) => {
  expect(namedFont(families)).toEqual({ font, bold, italic: false });
});

test('texts placed by their middle or top stand where they are seen', () => {
  const [plain, top] = shapesOf(
    '<text y="20" font-size="10">x</text><text y="20" font-size="10" dominant-baseline="hanging">x</text>',
  );
  // Both texts have the same y, but one stands on that line and the other hangs below it. The
  // distance depends on the font, so only a range is checked: less than the letter size of one
  // inch.
  expect(top!.y - plain!.y).toBeGreaterThan(0.6);
  expect(top!.y - plain!.y).toBeLessThan(1);
});

test('squeezed texts are as wide as they were', () => {
  const [plain, narrow] = shapesOf(
    '<text y="20" font-size="10">x</text><text y="20" font-size="10" transform="scale(.5 1)">x</text>',
  );
  expect(narrow!.style!.char!.size! / plain!.style!.char!.size!).toBeCloseTo(0.55);
});

// The letters run leftwards while the number and the Latin word run rightwards, so pieces that
// follow each other in the text don't follow each other from left to right. They must not be taken
// for columns, and the text must keep its reading order.
test('words that are read from the right stay together', () => {
  const text = 'שלום עולם 12 abc';
  const shapes = shapesOf(`<text x="100" y="50" font-size="10" text-anchor="middle">${text}</text>`);
  expect(shapes.map(plainTextOf)).toEqual([text]);
  const { x, w } = shapes[0]!;
  expect(x).toBeCloseTo(11, 1);
  expect(w).toBeLessThan(12);
});

test('a turned text is a turned shape with its first letter where it was', () => {
  const [upwards, flat] = shapesOf(
    '<text transform="translate(50 80) rotate(-90)" font-size="10">Axis</text><text x="50" y="80" font-size="10">Axis</text>',
  );
  expect(upwards).toMatchObject({ angle: 90, style: { char: { size: 72 }, para: { align: 'left' } } });
  expect(upwards!.w).toBeCloseTo(flat!.w, 1);
  // `x` and `y` are the centre of a shape and `w` is the length of the text even when it is
  // turned. The text runs upwards from 80 units, so its start lies half its length below the
  // centre: 1 + 80/10 = 9. For the flat one the start lies half its length to the left: 1 + 50/10
  // = 6.
  expect(upwards!.y + upwards!.w / 2).toBeCloseTo(9, 1);
  expect(flat!.x - flat!.w / 2).toBeCloseTo(6, 1);
});

test('a text that is a link is there, and one branch of a choice', () => {
  // The first branch asks for a language that the browser doesn't have and is passed over. The
  // next one has no condition and is taken, and all after it are left out, though nothing speaks
  // against them.
  const shapes = shapesOf(
    '<text><a href="#x">Linked</a></text><switch><g systemLanguage="xx"><text y="50">foreign</text></g>' +
      '<text y="50">shown</text><text y="90">other</text></switch>',
  );
  expect(shapes.map(plainTextOf)).toEqual(['Linked', 'shown']);
});

test('outlines are cut off at the clips round them, and left alone where these hide nothing of them', () => {
  // The clip covers 10 to 20 units across and 0 to 10 down, so 2 to 3 and 1 to 2 inches. The
  // circle keeps its right half, 10 to 14 units. The line from 0 to 15 keeps 10 to 15, half an
  // inch. The closed path from 8 to 17 down keeps 8 to 10, and whatever starts at 30 is gone.
  const clip = '<clipPath id="c"><rect width="10" height="10" transform="translate(10 0)"/></clipPath>';
  const shapes = shapesOf(
    `${clip}<g clip-path="url(#c)"><circle cx="10" cy="5" r="4" stroke="red"/><rect x="12" y="2" width="5" height="5" stroke="red"/>` +
      '<rect x="30" width="5" height="5"/><g fill="none" stroke="red"><path d="M0 5h15"/><path d="M5 10h10M30 0h9"/>' +
      '<path d="M12 8v9h4v-9z"/><path d="M30 0h9"/></g></g>',
  );
  expect(
    shapes.map(({ kind, x, y, w, h }) => [kind, ...(kind === 'line' ? [x, y] : [x - w / 2, y - h / 2]), w, h]),
  ).toEqual(
    [
      ['shape', 2, 1.1, 0.4, 0.8],
      ['shape', 2.2, 1.2, 0.5, 0.5],
      ['line', 2, 1.5, 0.5, 0],
      ['line', 2, 2, 0.5, 0],
      ['shape', 2.2, 1.8, 0.4, 0.2],
    ].map(expected => expected.map(value => (typeof value === 'number' ? expect.closeTo(value) : value))),
  );
  // The half of the circle has a line round it, but none where it was cut.
  const { paths } = shapes[0]!.geom as { paths: { segs: number[][] }[] };
  expect(paths.map(({ segs }) => segs.some(seg => seg[0] === 3))).toEqual([true, false]);
});

// The last number is the width that is left of a box of 40 units. The clip in parts of the box
// keeps a quarter, 10 units. The inner drawing halves everything, so the box is 20 wide there, and
// its frame cuts that to 10; with visible overflow all 20 stay, 2 inches.
test.each([
  ['a mask', '<mask id="m" fill="#fff"><rect width="20" height="20"/></mask><g mask="url(#m)">', '</g>', 2],
  ['a gray mask', '<mask id="m"><rect width="20" height="20" fill="gray"/></mask><g mask="url(#m)">', '</g>', 2],
  [
    'a clip in parts of the box',
    '<clipPath id="c" clipPathUnits="objectBoundingBox"><rect width=".25" height="1"/></clipPath><g clip-path="url(#c)">',
    '</g>',
    1,
  ],
  ['the frame of an inner drawing', '<svg x="10" width="10" height="10" viewBox="0 0 20 20">', '</svg>', 1],
  ['a frame that is none', '<svg width="10" height="10" viewBox="0 0 20 20" overflow="visible">', '</svg>', 2],
])('%s cuts off what it hides', (_, start, end, width) => {
  const [shape] = shapesOf(`${start}<rect width="40" height="5"/>${end}`);
  expect(shape!.w).toBeCloseTo(width);
});

test('a clip has its holes', () => {
  const [shape] = shapesOf(
    '<clipPath id="c"><path clip-rule="evenodd" d="M0 0h30v30h-30zM10 10h10v10h-10z"/></clipPath><rect width="30" height="30" clip-path="url(#c)"/>',
  );
  const { paths } = shape!.geom as { paths: { segs: number[][] }[] };
  // Segments of kind 0 begin a new ring. The box alone has one ring, so two of them show that the
  // hole of the clip was kept.
  expect(paths[0]!.segs.filter(([kind]) => kind === 0)).toHaveLength(2);
});

test('what lies behind a mask of shades stays as transparent as it is', () => {
  const shadow = '<rect width="40" height="20"';
  const png = bytesToDataUrl(encodePng({ w: 1, h: 1, rgba: new Uint8ClampedArray([99, 99, 99, 255]) }), 'image/png');
  // The first mask turns its content white but keeps its opacity of 0.3, a single shade, so the
  // box stays a shape with a transparency of 0.7. The second has a picture as its mask, and what
  // it covers becomes a picture itself. The empty mask hides everything, so the last image leaves
  // no shape.
  const shapes = shapesOf(
    '<filter id="alpha"><feColorMatrix values="0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 0 0 0 1 0"/></filter>' +
      `<mask id="even"><g filter="url(#alpha)">${shadow} fill-opacity=".3"/></g></mask><g mask="url(#even)">${shadow}/></g>` +
      `<defs><image id="soft" width="40" height="20" href="${png}"/></defs><mask id="m"><use href="#soft"/></mask>` +
      `<g transform="translate(10)" fill="blue"><g mask="url(#m)">${shadow}/></g></g>` +
      `<mask id="none"/><image mask="url(#none)" width="9" height="9" href="${png}"/>`,
  );
  expect(shapes.map(shape => [shape.kind, ...place(shape), shape.style?.fill?.transparency])).toEqual([
    ['shape', 1, 1, 4, 2, 0.7],
    ['image', 2, 1, 4, 2, undefined],
  ]);
});

test('pictures come in turned and cut off, those from outside do not', () => {
  const data = 'data:image/gif;base64,R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs=';
  const [picture, ...others] = shapesOf(
    `<clipPath id="c"><rect x="10" y="0" width="10" height="10"/></clipPath><image transform="rotate(90) translate(0 -40)" width="20" height="10" preserveAspectRatio="none" clip-path="url(#c)" xlink:href="${data}"/>` +
      '<image width="9" height="9" xlink:href="http://a.example/b.png"/>',
  );
  expect(others).toEqual([]);
  // The clip is turned along with the image, so it keeps the right half of the picture as it was
  // before turning: 10 of 20 units, hence `l: 0.5`. Angles count against the clock, so a quarter
  // turn with the clock is 270.
  expect(picture).toMatchObject({
    kind: 'image',
    angle: 270,
    w: expect.closeTo(1),
    h: expect.closeTo(1),
    image: { crop: { l: 0.5, t: 0, r: 0, b: 0 } },
  });
});

test('pictures keep their proportions in their frame, also those that fill an outline', () => {
  const data = encodePng({ w: 4, h: 2, rgba: new Uint8ClampedArray(32) });
  const picture = `width="20" height="20" href="${bytesToDataUrl(data, 'image/png')}"`;
  const shapes = shapesOf(
    `<image ${picture}/><image ${picture} preserveAspectRatio="xMinYMax slice"/><image ${picture} preserveAspectRatio="none"/>` +
      `<pattern id="p" patternContentUnits="objectBoundingBox" width="1" height="1"><use href="#i" transform="scale(.05 .1)"/></pattern>` +
      `<defs><image id="i" ${picture} preserveAspectRatio="xMinYMin"/></defs><circle cx="50" cy="20" r="10" fill="url(#p)" stroke="red"/>` +
      `<rect id="r" width="10" height="100"/><clipPath id="c"><use href="#r"/></clipPath><g clip-path="url(#c)"><image ${picture}/><image x="50" ${picture}/></g>`,
  );
  // The picture is twice as wide as high. Fitted into the square frame it is 2 by 1 inches and
  // centred, so it starts at 1.5; filling the frame it would be 4 wide, and half is cropped. The
  // circle gives a picture for its fill and a shape for its red line. The last clip is 10 units
  // wide and leaves half of one image, and the other image lies outside it.
  expect(shapes.map(shape => [shape.kind, ...place(shape), shape.image?.crop?.r.toFixed(3)])).toEqual([
    ['image', 1, 1.5, 2, 1, undefined],
    ['image', 1, 1, 2, 2, '0.500'],
    ['image', 1, 1, 2, 2, undefined],
    ['image', 5, 2, 2, 2, '0.000'],
    ['shape', 5, 2, 2, 2, undefined],
    ['shape', 1, 1, 1, 10, undefined],
    ['image', 1, 1.5, 1, 1, '0.500'],
  ]);
  expect(shapes[3]!.image!.round).toBe(true);
});

test('nothing in a drawing runs, loads or touches the window', () => {
  // The sample mixes what has to go with what has to stay. One address is written with a CSS
  // escape in the word `url`, so searching the raw text for that word wouldn't find it. References
  // within the drawing, such as `#f` and `#ok`, and pictures held as data remain.
  const root = cleanSvg(
    `${START}<script>x</script><style>@import url(//a.example); @font-face{font-family:a;src:url(//a.example/f)}` +
      ' a{fill:red;background:u\\72l(//a.example/b)} :host{left:0!important} .c{filter:url(#f)}</style>' +
      '<a href="javascript:x" onclick="x" style="fill:blue;mask:url(//a.example/c)"/><foreignObject/>' +
      '<rect fill="url(http://a.example/d#e)" stroke="url(#ok)"/><image href="data:image/png;base64,AA=="/>' +
      '<p xmlns="http://www.w3.org/1999/xhtml"/></svg>',
  )!;
  const text = root.outerHTML;
  expect(text).not.toMatch(/example|script|onclick|host|foreign|xhtml/);
  expect(text).toMatch(/a \{ fill: red;/);
  // The quotes are optional in the pattern, because the rule is compared as the browser writes it
  // out again.
  expect(text).toMatch(/\.c \{ filter: url\("?#f"?\); \}/);
  expect(text).toMatch(/style="fill: blue;.*stroke="url\(#ok\)".*data:image\/png/);

  const before = document.body.innerHTML;
  shapesOf('<style>*{display:none!important}</style><rect width="9" height="9"/>');
  // The drawing's own style would hide every element it reached. The page's markup must be the
  // same afterwards, so whatever is put there for measuring has to be removed again.
  expect(document.body.innerHTML).toBe(before);
  expect(cleanSvg('<html/>')).toBeNull();
  expect(cleanSvg('<svg')).toBeNull();
  // The prefix `xlink` isn't declared here, which strict XML refuses, yet the drawing must still
  // be read.
  expect(cleanSvg('<svg viewBox="0 0 1 1"><use xlink:href="#a"/></svg>')?.localName).toBe('svg');
});

test('copies that hold themselves are left out, and too many are refused', () => {
  expect(
    shapesOf(
      '<g id="a"><use href="#a"/><use href="#b"/></g><g id="b"><use href="#a"/></g><rect width="9" height="9"/>',
    ),
  ).toHaveLength(1);
  // Each level copies the one before it ten times, so `f` stands for 10 × 10 × 10 × 10 × 10 =
  // 100,000 paths in a few lines of text. The import must give up with an error instead of
  // expanding them all.
  const ten = (of: string, id: string) => `<g id="${id}">${`<use href="#${of}"/>`.repeat(10)}</g>`;
  const bomb = `<defs><path id="a" d="M0 0h9v9z"/>${ten('a', 'b')}${ten('b', 'c')}${ten('c', 'd')}${ten('d', 'e')}${ten('e', 'f')}</defs>`;
  expect(() => shapesOf(`${bomb}<use href="#f"/>`)).toThrow('too many parts');
  expect(() => svgToShapes(drawing({}), drawing({}).pages[0]!, '<p/>', { x: 0, y: 0, w: 1, h: 1 })).toThrow(
    'not an SVG drawing',
  );
});
