/*
 * Builds one document that uses a wide range of what a drawing can hold, as input for tests.
 * `drawing` makes the first page with its shapes, and the rest is then added to that document in
 * place: page settings, two more pages, style sheets, records, masters and assets. These parts
 * refer to each other by plain string ids, often before the thing named exists, so an id has to be
 * changed in every place at once. The first two imports bind no names and are there for what
 * loading them does.
 */
import '../../../../library/stencils/index.ts';
import '../../../../generators/index.ts';
import { builtinMaster } from '../../../../core/catalogue/catalogue.ts';
import { parsePath } from '../../../../core/geometry/path.ts';
import { newLayer, newPage } from '../../../../core/model/create.ts';
import { keepMaster } from '../../../../core/model/keep-master.ts';
import { textOf } from '../../../../core/model/rich-text.ts';
import { box, drawing, group, line } from '../../../../core/testing/drawing.ts';
import type { Comment, Doc, Page, Shape } from '../../../../core/types/index.ts';

/**
 * A complete data URL, so that the picture needs no file beside the test. The shape `picture`
 * reaches it through the asset `png`.
 */
const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * Twice as wide as high, 20 by 10, while the shapes `drawn` and `round` that show it are square.
 * `btoa` throws on characters above U+00FF, so the markup has to keep to Latin-1.
 */
const SVG = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"><rect width="20" height="10" fill="#ff0000"/></svg>')}`;

/**
 * The time is a fixed string, so that each run builds the same comments. Replies use this form as
 * it is, and `comment` adds to it.
 */
const said = (author: string, text: string) => ({ author, text, date: '2024-03-01T10:00:00Z' });
/**
 * The text doubles as the id, so two comments on a page need different texts. The initials are the
 * author's first letter, 'B' for 'Bob', which an empty name would leave undefined. `more` is
 * spread last and so wins over the defaults, as with `replies`.
 */
const comment = (author: string, text: string, more: Partial<Comment> = {}): Comment => ({
  ...said(author, text),
  ...{ id: text, initials: author[0]!, replies: [], ...more },
});

/** Shapes of every kind, with everything that shapes can have. */
export function everything(): Doc {
  // Leaves out the key `s` when no style is given: run('Second') is { t: 'Second' }, without an
  // undefined `s`.
  const run = (t: string, s?: object) => ({ t, ...(s && { s }) });
  // The keys are the ids by which groups, containers, callouts and glued lines name other shapes.
  // Stored values agree with their formulas: `text` is 3 wide and 1.5 high for Width/2, and its
  // Mine is 3, three times the width of s7. In `text`, the two '#' paragraphs count 1 and 2, and
  // the last paragraph has no runs at all. Its fields cover both outcomes of `fieldRow`: the page
  // name becomes a formula, while fileName has none and is written as plain text.
  const doc = drawing(
    {
      s7: box(1, 1, 1, 0.75, 'Plain'),
      styled: box(3, 1, 1.5, 1, {
        angle: 30,
        flipX: true,
        locX: 0.25,
        locY: 0.75,
        geom: { t: 'preset', p: 'star5' },
        adj: { adj: 30_000 },
        quick: { c: 2, s: 4 },
        style: {
          fill: {
            type: 'gradient',
            transparency: 0.3,
            gradient: {
              kind: 'linear',
              angle: 45,
              stops: [
                { pos: 0, color: '@accent1' },
                { pos: 0.4, color: '#123456', transparency: 0.2 },
                { pos: 1, color: '#ffffff' },
              ],
            },
          },
          line: { color: '@accent2-25', weight: 3, pattern: 4, compound: 'double', rounding: 0.1 },
          effects: {
            shadow: { type: 'outer', color: '#112233', transparency: 0, dx: 3, dy: 4, blur: 2 },
            glow: { color: '@accent3', size: 5, transparency: 0.2 },
            sketch: { amount: 2, fill: true },
          },
          block: { vAlign: 'top', marginL: 10, background: '#ffff00', direction: 'vertical' },
        },
      }),
      text: box(6, 1, 3, 1.5, {
        text: {
          paras: [
            {
              s: { align: 'left', bullet: '#', indentLeft: 18, tabs: [{ pos: 36, align: 'decimal' }] },
              runs: [
                run('Bold ', { bold: true, underline: 'double', color: '@accent4' }),
                run('<plain> & "quoted"\u000b'),
              ],
            },
            { s: { bullet: '#' }, runs: [run('Second'), run(' UPPER', { caps: 'lower', highlight: '#00ff00' })] },
            {
              runs: [
                { t: '', f: { type: 'pageName' } },
                run(' of '),
                { t: '', f: { type: 'formula', arg: 'Width*2', fmt: '0.0' } },
              ],
            },
            {
              runs: [
                { t: '', f: { type: 'prop', arg: 'Cost €' } },
                { t: '', f: { type: 'fileName' } },
              ],
            },
            { runs: [] },
          ],
        },
        data: [
          { key: 'Cost €', label: 'Cost €', type: 'currency', value: '5', ask: true },
          {
            key: 'Cost $',
            label: 'Cost $',
            type: 'number',
            value: '7',
            format: '0.0',
            prompt: 'How much?',
            hidden: true,
          },
          { key: '費用', label: '費用', type: 'string', value: 'line one\nline two', sort: '1' },
          { key: '日付', label: '日付', type: 'date', value: '2024-03-01' },
          { key: 'On', label: 'On', type: 'bool', value: 'TRUE' },
          { key: 'Kind', label: 'Kind', type: 'list', value: 'b', format: 'a;b' },
        ],
        user: { Mine: '3', Other: 'a text' },
        cells: { 'Scratch.A2': '2 mm', 'Scratch.X1': '1', 'Scratch.B2': 'TRUE' },
        fx: { Height: 'Width/2', 'User.Mine': 'Sheet.7!Width*3' },
        links: [
          {
            id: 'l',
            address: 'https://example.com/?a=1&b=2',
            sub: 'Page-2',
            desc: 'There',
            newWindow: true,
            isMade: true,
          },
        ],
        actions: [{ name: 'Turn', menu: '&Turn', action: 'SETF(GetRef(Angle),"90 deg")', checked: true, sep: true }],
        events: { dblClick: 'OPENTEXTWIN()+0' },
        prot: { width: true, begin: true, themeColors: true, crop: true, group: true },
        tip: 'A tip',
        alt: { title: 'Title', desc: 'Text' },
      }),
      icon: box(9, 1, 1, 1, { master: 'ico.Baby', geom: undefined, text: textOf('Caption') }),
      can: box(1, 3, 1, 1, { geom: { t: 'preset', p: 'can' }, text: textOf('Data') }),
      upright: box(2.5, 3, 1, 0.5, {
        angle: 45,
        beh: { upright: true, hideText: true, keepAspect: true },
        text: textOf('Up'),
      }),
      hidden: box(4, 3, 1, 1, { hidden: true, layers: ['second'], text: textOf('Hidden') }),
      a: box(0.5, 0.5, 1, 1),
      b: box(2.5, 0.5, 1, 1, { hidden: true }),
      inside: line([0.5, 1.5], [2.5, 1.5]),
      group: group(6, 3.5, 3, 2, ['a', 'b', 'inside'], {
        angle: 90,
        flipY: true,
        dg: 'bars',
        beh: { groupOnly: true, acceptDrop: true, groupTextEdit: false },
        text: textOf('Group'),
      }),
      star: box(11.4, 4.6, 1, 1, { master: 'basic.star4', geom: undefined, text: textOf('Word') }),
      plug: box(12, 7, 0.5, 0.5, {
        conns: [
          { x: 0, y: 0.5, kind: 'out' },
          { x: 1, y: 0.5, dir: { x: 1, y: 0 }, kind: 'inout' },
        ],
      }),
      bath: box(10.3, 7.2, 1, 0.6, {
        geom: {
          t: 'path',
          paths: ['M0 0H1V1H0Z', 'M0.1 0.1H0.7V0.9H0.1Z', 'M0.5 0.3H0.9V0.7H0.5Z'].map(text => ({
            segs: parsePath(text),
            fill: true,
            stroke: true,
          })),
        },
      }),
      framed: box(10.3, 8.2, 0.8, 0.5, {
        style: {
          fill: {
            type: 'gradient',
            gradient: {
              ...{ kind: 'rect', focus: 'tl' },
              stops: [
                { pos: 0, color: '#ffffff' },
                { pos: 1, color: '@accent5' },
              ],
            },
          },
        },
      }),
      worded: box(8.9, 8.2, 0.8, 0.5, {
        textBlock: { x: 0.2, y: 0.1, w: 0.6, h: 0.8, reach: { l: 0.1, r: 0.2 } },
        text: textOf('Words'),
      }),
      lid: box(0.3, 0.9, 0.3, 0.3),
      shaded: group(11.2, 1.2, 1, 1.2, ['lid'], { geom: { t: 'preset', p: 'can' } }),
      picture: box(9, 3, 2, 1, {
        kind: 'image',
        geom: { t: 'none' },
        image: { asset: 'png', crop: { l: 0.1, t: 0.2, r: 0, b: 0.25 } },
      }),
      drawn: box(9, 5, 1, 1, {
        kind: 'image',
        geom: { t: 'none' },
        image: { asset: 'svg', crop: { l: 0.1, t: 0, r: 0, b: 0 } },
      }),
      round: box(11, 3, 1, 1, {
        geom: { t: 'preset', p: 'rect' },
        image: { asset: 'svg', round: true, brightness: 0.2, box: { x: 0.1, y: 0.1, w: 0.5, h: 0.5 } },
      }),
      container: box(3, 6, 4, 1.5, {
        cont: { kind: 'container', members: ['one', 'two'], heading: 'left', headingSize: 0.4, margin: 0.1, style: 3 },
        text: textOf('Container'),
      }),
      one: box(2, 6, 1, 1, { memberOf: 'container' }),
      two: box(4, 6, 1, 1, { memberOf: 'container', styleRefs: { line: 'thick', text: 'big' } }),
      callout: box(6.5, 6, 1, 0.5, { callout: { target: 'two', dx: 2, dy: 0.5 }, text: textOf('Look') }),
      right: line('s7', 'styled', {
        text: textOf('Label'),
        conn: { route: 'rightAngle', dynamic: true, textPos: 0.3 },
      }),
      point: line({ shape: 'one', point: 1 }, { shape: 'two', rel: { x: 0, y: 0.25 } }),
      curved: line('can', 'one', { conn: { route: 'curved', dynamic: true } }),
      unseen: box(10, 6, 1, 0.25, { oneD: { b: { x: 0, y: 0 }, e: { x: 1, y: 0.25 } }, geom: { t: 'none' } }),
      arc: line([9, 6], [11, 6], { arc: 0.5, style: { line: { beginArrow: 16, endArrow: 28 } } }),
      bent: line([9, 7], [11, 7], {
        route: [
          { x: 9, y: 7 },
          { x: 10, y: 7.5 },
          { x: 11, y: 7 },
        ],
        conn: { route: 'straight', poly: true },
      }),
      follows: box(5, 8, 1, 0.5, { glue2d: { shape: 'two', point: 2, from: 0 }, gg: { x: { g: 'g1', at: 0.5 } } }),
      bus: box(8, 8, 3, 0.2, {
        sol: { netBus: true },
        controls: [{ name: 'Row_1', x: 1, y: 2, prompt: 'Drag', glue: { shape: 'one' } }],
      }),
      oneD: box(4, 8, 1, 0.3, {
        oneD: { b: { x: 0, y: 0.15 }, e: { x: 1, y: 0.15 }, begin: { shape: 'one', point: 0 } },
      }),
      door: box(1, 8, 1, 0.3, { sol: { inWall: { id: 'two', at: 1 }, name: 's7' } as Shape['sol'] }),
      own: box(11, 8, 1, 1, { master: 'mine', geom: undefined, style: { char: { bold: true, italic: false } } }),
      chart: box(1.5, 4.8, 2, 1, { geom: { t: 'gen', g: 'chart', p: {} } }),
      legend: box(6, 7.2, 2, 0.7, { master: 'legend.symbols', geom: undefined, sol: { symbolLegend: true } }),
    },
    {
      w: 12,
      h: 9,
      layers: [
        { ...newLayer('First'), id: 'first', color: '#ff0000', transparency: 0.5, lock: true },
        { ...newLayer('Second'), id: 'second', visible: false },
      ],
      guides: [
        { id: 'g1', vertical: true, pos: 2 },
        { id: 'g2', vertical: false, pos: 3, angle: 30, layers: ['first'] },
      ],
    },
  );
  // Taken while the document has its first page alone. It is the same object as in `doc.pages`, so
  // what is set on it below changes the document.
  const [page] = doc.pages as [Page];
  // Object.assign replaces whole values and does not merge deeper, which is why `layout` spreads
  // the present one before it changes three settings. The paper size is that of an upright A3
  // sheet in inches, with `landscape` as a separate flag. `satisfies` checks the names and types
  // without widening the literal.
  Object.assign(page, {
    fx: { 'User.PageCell': 'Sheet.7!Height+1' },
    autoBase: { x: 0, y: 0, w: 11, h: 8.5 },
    fitted: { x: 1, y: 0.5 },
    units: 'cm',
    fill: '@accent1+80',
    user: { PageCell: '1' },
    data: [{ key: 'Floor', label: 'Floor', type: 'string', value: '3' }],
    alt: { title: 'Everything', desc: 'One of each' },
    readingOrder: ['can', 's7'],
    rg: { gridH: 'fixed', fixedH: 0.5, originX: 1, zeroY: 2, subV: 'fine' },
    print: {
      paper: 'A3',
      w: 11.69,
      h: 16.54,
      landscape: true,
      fit: 'fit',
      fitW: 2,
      fitH: 1,
      margins: 0.5,
      center: true,
    },
    layout: { ...page.layout, jumpStyle: 'gap', routeStyle: 'tree', wallStyle: 'single' },
    comments: [
      comment('Ada Lovelace', 'First\n<b>', { shape: 'can', done: true, replies: [said('Bob', 'Reply')] }),
      comment('Bob', 'Second'),
    ],
  } satisfies Partial<Page>);
  // Matches the one comment above that names `can`; its reply is not counted. Another comment on
  // that shape would need a higher number here.
  page.shapes.can!.comments = 1;
  // The scale is 1 to 4, as 1 / 0.25 = 4. `backPage` names a page that is made only further down,
  // with the id 'back'.
  const scaled = newPage(doc, 'Scaled', { scale: { page: 0.25, drawing: 1, unit: 'ft' }, backPage: 'back' });
  // `box` gives a function that still needs an id and a page, not a finished shape. The size fits
  // the formula: a width of 2 makes Width/2 the height of 1.
  const room = box(3, 3, 2, 1, { style: { line: { rounding: 0.1 } }, fx: { Height: 'Width/2' }, text: textOf('Room') });
  // Without `drawing` to do it, each shape is finished by hand. The id passed in has to be the key
  // under which the shape is stored.
  scaled.shapes = {
    r1: room('r1', scaled),
    r2: line([1, 1], [4, 1], { sol: { dim: { kind: 'aligned' } } as Shape['sol'] })('r2', scaled),
    r3: line([1, 5], [4, 5], { sol: { wall: { t: 0.2 } } })('r3', scaled),
  };
  // Lists the shapes that stand directly on the page. None of the three is in a group, so all of
  // them belong here, and a shape added above needs its id here too.
  scaled.root = ['r1', 'r2', 'r3'];
  // The id has to be the one that `backPage` of the scaled page names. This page also has a theme
  // of its own.
  const back = newPage(doc, 'Background', { id: 'back', bg: true, theme: { id: 'harbor', variant: 2 } });
  // The fill names a theme colour instead of a fixed one, so its look depends on which page's
  // theme is asked.
  back.shapes = { b1: box(1, 1, 1, 1, { style: { fill: { type: 'solid', color: '@accent2' } } })('b1', back) };
  back.root = ['b1'];
  // The background goes last, so anything that walks the pages in order meets the reference to it
  // before the page itself.
  doc.pages.push(scaled, back);
  // The sheet `big` is based on `thick` but includes only text and fill, so its line cells come
  // from its base alone. It has effects and no fill, which still gives its fill part cells. The
  // shape `two` takes its line from `thick` and its text from `big`, and names no sheet for its
  // fill.
  doc.styles = [
    { id: 'thick', name: 'Basic', includes: { line: true }, style: { line: { weight: 4, color: '@accent2' } } },
    {
      id: 'big',
      name: 'Big & bold',
      basedOn: 'thick',
      includes: { text: true, fill: true },
      hidden: true,
      style: {
        char: { bold: true, size: 20 },
        para: { align: 'left' },
        block: { marginL: 9 },
        effects: { glow: { size: 3, color: '#ff0000', transparency: 0.1 } },
      },
    },
  ];
  // The rows are uneven on purpose of coverage: r1 has no value for 'Cost $', and the name in r2
  // holds a line feed and a quotation mark. Row r9 is listed under `gone` and not among `rows`.
  doc.recordsets = [
    {
      id: 'rs',
      name: 'Devices',
      source: '/home/me/a & b.xlsx',
      columns: ['Name', 'Cost €', 'Cost $'],
      key: 'Cost €',
      refreshed: '2024-01-02T03:04:05.000Z',
      rows: [
        { id: 'r1', cells: { Name: 'A', 'Cost €': '1' } },
        { id: 'r2', cells: { Name: 'B\n"', 'Cost €': '2', 'Cost $': '3' } },
      ],
      cols: { Name: { label: 'Called' }, 'Cost $': { hidden: true, type: 'currency' } },
      refresh: { every: 5 },
      sheet: 'Table 2',
      gone: [{ id: 'r9', cells: { Name: 'C' } }],
    },
  ];
  // Linked to the row under `gone`, whereas s7 below is linked to r2, which is among the present
  // rows. Both kinds of link are thus in the document.
  page.shapes.can!.dlink = { rs: 'rs', row: 'r9' };
  page.shapes.s7!.dlink = { rs: 'rs', row: 'r2' };
  // The shape `group` names this id in its `dg`, so the key, the id and that reference have to
  // stay equal.
  doc.dataGraphics.bars = { id: 'bars', name: 'Bars', items: [], hideText: true };
  // `props` is spread first, so properties that the document has already stay unless they are
  // named here. The title holds angle brackets, which XML cannot take unescaped in text.
  Object.assign(doc, {
    solutions: ['org'],
    stencils: ['basic'],
    headerFooter: { hl: '&p' },
    macros: [{ name: 'M', steps: [{ cmd: 'bold' }] }],
    user: { DocCell: 'x' },
    props: { ...doc.props, title: 'T <1>', author: 'Me', company: 'C', language: 'de', hyperlinkBase: 'https://x/' },
  } satisfies Partial<Doc>);
  // The `!` only quiets the compiler. The id has to be one that the catalogue knows, and the same
  // that the shape `icon` has as its master.
  keepMaster(doc, builtinMaster('ico.Baby')!);
  // No shape above uses this master, so the document also holds a built-in one without instances.
  keepMaster(doc, builtinMaster('ico.Hospital')!);
  keepMaster(doc, builtinMaster('basic.star4')!);
  keepMaster(doc, builtinMaster('legend.symbols')!);
  // Stored directly, so the key and the id have to be kept equal by hand. The shape `own` is based
  // on it and has no geometry itself; its style sets italic to false where the master says true,
  // and adds bold.
  doc.masters.mine = {
    id: 'mine',
    name: 'Mine',
    kind: 'shape',
    w: 1,
    h: 1,
    geom: { t: 'preset', p: 'can' },
    quick: { c: 3, s: 2 },
    style: { line: { weight: 2 }, char: { italic: true } },
    text: 'Mine',
  };
  // Differs from `mine` in id, name and geometry, and no shape uses it. The spread is shallow: the
  // object passed on shares `style` and `quick` with `mine`.
  keepMaster(doc, { ...doc.masters.mine, id: 'unused', name: 'Unused', geom: { t: 'preset', p: 'star5' } });
  // Replaces the whole record. The keys are what the `asset` of an image names: `png` for
  // `picture`, `svg` for `drawn` and `round`. Only `svg` has a `source` beside its data.
  doc.assets = {
    png: { mime: 'image/png', data: PNG },
    svg: { mime: 'image/svg+xml', data: SVG, source: 'data:application/dxf;base64,MA==' },
  };
  return doc;
}
