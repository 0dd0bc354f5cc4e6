/*
 * Builds small Visio packages in memory and reads them back, to check how the private rows of
 * document, page and shape work together with the ordinary cells beside them. `again` does this
 * for a whole drawing: it turns the effective look of a shape into cells, adds the rows written
 * from the same shape and returns the document read. Changes go into the cells alone, so a test
 * can set the two at odds and see which one wins. The later tests put their packages together by
 * hand, for groups, connectors, other forms, comments and rows of wrong types.
 */
import { expect, test } from 'vitest';
import { smoothPolylineSegs } from '../../../core/geometry/polyline.ts';
import { labelPoint } from '../../../core/model/label-point.ts';
import { textOf } from '../../../core/model/rich-text.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { shapeGeometry } from '../../../core/style/geometry.ts';
import { box, drawing, line } from '../../../core/testing/drawing.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type { Doc, Segments, Shape } from '../../../core/types/index.ts';
import { docRow, looksOf, PRIVATE_ROWS, pageRow, type ShownPart, shapeRow } from '../private-rows.ts';
import { readVisioPackage } from './read-package.ts';
import { type Cells, cells, rectangle, section, shape, visioPackage } from './testing/visio-package.ts';

const numbers = new Map([['s1', 1]]);
const userRow = (name: string, { value }: { value?: string }, more: Record<string, Cells> = {}) =>
  section('User', { ...more, [name]: { Value: { v: value ?? '', u: 'STR' } } });

/** The outline as rows, x and y in fractions of the box. */
function geometry(segs: Segments): string {
  // The last two numbers of a segment are its end point; y turns over because cells count it from
  // the bottom, so 0.25 is written as 0.75. A closing segment (3) gives no row. The index in the
  // keys keeps rows of one type apart, which `Object.fromEntries` would otherwise merge.
  const rows = segs.flatMap((seg, i): [string, Cells][] => {
    if (seg[0] === 3) return [];
    const [X, Y] = [seg.at(-2)!, 1 - seg.at(-1)!];
    if (seg[0] === 2) return [[`RelCubBezTo#${i}`, { X, Y, A: seg[1], B: 1 - seg[2], C: seg[3], D: 1 - seg[4] }]];
    return [[`${seg[0] ? 'RelLineTo' : 'RelMoveTo'}#${i}`, { X, Y }]];
  });
  return section('Geometry#0', Object.fromEntries(rows));
}

/**
 * Place 0 of a segment is its kind and stays as it is; odd places hold x and are divided by the
 * width, even ones hold y and are divided by the height.
 */
const drawn = (doc: Doc, s: Shape) =>
  shapeGeometry(doc, s).paths.map(({ segs }) =>
    segs.map(seg => seg.map((v, i) => (i ? v / (i % 2 ? s.w : s.h) : v)) as Segments[0]),
  );

/**
 * Reads a drawing of one shape back from cells that say how it looks, with the given changes. Up to the second form of files
 * connection points looked out of their shapes.
 */
function again(doc: Doc, change: Cells = {}, bend = (segs: Segments) => segs, form = 3): Doc {
  const [page] = doc.pages as [Doc['pages'][0]];
  const s = page.shapes.s1!;
  const theme = themeOf(doc, page);
  const look = effectiveStyle(doc, s, theme);
  const color = (ref: string | undefined) => resolveColor(ref, theme);
  const [segs] = drawn(doc, s) as [Segments];
  const { l, t, r, b } = shapeGeometry(doc, s).text;
  // Positions count y from the bottom, and sizes in points become inches by the division by 72.
  // `change` is spread last so that it replaces what the shape itself gave.
  const values: Cells = {
    ...{ PinX: s.x, PinY: page.h - s.y, Width: s.w, Height: s.h, FillForegnd: color(look.fill.color) },
    ...{ TxtPinX: (l + r) / 2, TxtPinY: s.h - (t + b) / 2, TxtWidth: r - l, TxtHeight: b - t },
    ...{ TxtLocPinX: (r - l) / 2, TxtLocPinY: (b - t) / 2 },
    ...{ LineColor: color(look.line.color), LineWeight: look.line.weight! / 72, EndArrow: look.line.endArrow ?? 0 },
    ...change,
  };
  const text = section('Character', {
    '#0': { Size: look.char.size! / 72, Color: color(look.char.color), Font: look.char.font! },
  });
  // Form 3 turns the directions round, and y is negated besides because it points up in the file:
  // a point that faces right, (1, 0), gets DirX 1 in form 2 and -1 in form 3.
  const out = form < 3 ? 1 : -1;
  const points = shapeGeometry(doc, s).cxn.map(({ x, y, dir }, i) => {
    const way = { DirX: out * (dir?.x ?? 0), DirY: -out * (dir?.y ?? 0) };
    return [`#${i}`, { X: x * s.w, Y: (1 - y) * s.h, ...way }] as const;
  });
  const connections = section('Connection', Object.fromEntries(points));
  // The row gets the outline before `bend` and the shape before `change`, so it still tells of the
  // original while the cells tell of the edit.
  const row = shapeRow(doc, s, numbers, { parts: [{ paths: [{ segs }] }] });
  // Relies on `docRow` writing exactly this text; otherwise the row would keep its own form
  // whatever `form` asks for.
  const written = { value: docRow(doc).value!.replace('"form":3', `"form":${form}`) };
  return readVisioPackage(
    visioPackage({
      document: `<DocumentSheet>${userRow(PRIVATE_ROWS.doc, written)}</DocumentSheet>`,
      pages: [
        {
          sheet: cells({ PageWidth: page.w, PageHeight: page.h }) + userRow(PRIVATE_ROWS.page, pageRow(page, numbers)),
          shapes: [
            shape(1, values, { more: geometry(bend(segs)) + text + connections + userRow(PRIVATE_ROWS.shape, row) }),
          ],
        },
      ],
    }),
    'own.vsdx',
  ).doc;
}

/**
 * `again` writes no cell for the adjustment, quick style, behavior, theme or solutions as such, so
 * they can come back only through the private rows.
 */
const star = () => {
  const doc = drawing({
    s1: box(3, 3, 2, 1, {
      geom: { t: 'preset', p: 'star5' },
      adj: { adj: 30_000 },
      quick: { c: 2, s: 3 },
      beh: { upright: true },
    }),
  });
  doc.theme = { id: 'harbor', variant: 1 };
  doc.solutions = ['org'];
  return doc;
};

test.each([2, 3])('a drawing of our own comes back as it was: form %i', form => {
  const doc = star();
  const read = again(doc, {}, undefined, form);
  // The shape reads back as Sheet.1 whatever it was called, so its name is left out of the
  // comparison.
  const { name: _, ...was } = doc.pages[0]!.shapes.s1!;
  expect(read.pages[0]!.shapes.s1).toEqual({ ...was, name: 'Sheet.1' });
  expect(read).toMatchObject({ theme: doc.theme, solutions: ['org'], pages: [{ id: doc.pages[0]!.id }] });
});

test('what another program changed stays changed', () => {
  const recolored = again(star(), { FillForegnd: '#123456' }).pages[0]!.shapes.s1!;
  expect(recolored.style).toEqual({ fill: { type: 'solid', color: '#123456' } });
  expect(recolored.geom).toEqual({ t: 'preset', p: 'star5' });
  // `with` copies the outline, so the row keeps the star while the geometry has a line to the
  // middle as its third segment.
  const bent = again(star(), {}, segs => segs.with(2, [1, 0.5, 0.5])).pages[0]!.shapes.s1!;
  expect(bent.geom).toMatchObject({ t: 'path' });
  // A new width alone keeps the preset: the geometry rows are fractions of the box and stay equal.
  expect(again(star(), { Width: 4 }).pages[0]!.shapes.s1).toMatchObject({ w: 4, geom: { t: 'preset' } });
});

test('a group written for one shape is that shape again, unless a member was changed', () => {
  const doc = drawing({ s1: box(3, 3, 2, 1, { geom: { t: 'gen', g: 'chart', p: { bars: 2 } } }) });
  // The left half of the 2 by 1 box, where the member lies as a 1 by 1 square around (0.5, 0.5).
  const half: Segments = [[0, 0, 1], [1, 0.5, 1], [1, 0.5, 0], [1, 0, 0], [3]];
  const looks = looksOf('One', { FillForegnd: '#ff0000' });
  const parts: ShownPart[] = [{ paths: [{ segs: half }], looks }];
  const row = userRow(PRIVATE_ROWS.shape, shapeRow(doc, doc.pages[0]!.shapes.s1!, numbers, { parts }));
  const read = (text: string) => {
    // The color differs from that in `looks` by its capitals alone, which must not count as a
    // change; the text is what the two readings vary.
    const member = rectangle(2, [0.5, 0.5, 1, 1], { FillForegnd: '#FF0000' }, { text });
    const group = shape(1, { PinX: 3, PinY: 3, Width: 2, Height: 1 }, { children: [member], more: row });
    return readVisioPackage(visioPackage({ pages: [{ shapes: [group] }] }), '').doc.pages[0]!.shapes;
  };
  expect(Object.keys(read('One'))).toEqual(['s1']);
  expect(read('One').s1).toMatchObject({ kind: 'shape', geom: { t: 'gen', g: 'chart', p: { bars: 2 } } });
  expect(read('Two')).toMatchObject({ s1: { kind: 'group', children: ['s2'] }, s2: { kind: 'shape' } });
});

test('a curved connector keeps the corners that it comes from', () => {
  const route = [
    { x: 1, y: 1 },
    { x: 3, y: 1 },
    { x: 3, y: 4 },
    { x: 5, y: 4 },
  ];
  const doc = drawing({
    s1: line([1, 1], [5, 4], { route, conn: { route: 'curved', dynamic: true, textPos: 0.25 }, text: textOf('Label') }),
  });
  const s = doc.pages[0]!.shapes.s1!;
  // The box starts at (1, 1) and is 4 by 3, so x = 3 becomes (3 - 1) / 4 = 0.5. These rows hold
  // the smoothed curve, and the corners have to come from the private row.
  const inBox = smoothPolylineSegs(s.route!).map(
    seg => seg.map((v, i) => (i ? (v - 1) / (i % 2 ? 4 : 3) : v)) as Segments[0],
  );
  const more = geometry(inBox) + userRow(PRIVATE_ROWS.shape, shapeRow(doc, s, numbers));
  const read = () => {
    // On a page 11 high, y = 1 at the start becomes 10 and y = 4 at the end becomes 7.
    const at = { PinX: 3, PinY: 8.5, Width: 4, Height: 3, BeginX: 1, BeginY: 10, EndX: 5, EndY: 7, ObjType: 2 };
    const label = labelPoint(s);
    const text = { TxtPinX: label.x - 1, TxtPinY: 4 - label.y };
    return readVisioPackage(
      visioPackage({ pages: [{ shapes: [shape(1, { ...at, ...text }, { more, text: 'Label' })] }] }),
      '',
    ).doc.pages[0]!.shapes.s1!;
  };
  expect(read()).toMatchObject({ route: s.route });
  expect(read().conn).toEqual(s.conn);
});

test.each([
  ['of today', '2', { endArrow: 14, lineSpacing: 1 }],
  ['of earlier versions', 'null', { endArrow: 16, lineSpacing: 1.2 }],
])('line ends and spaces between lines are as they were in files %s', (_, form, expected) => {
  // The cells are the same in both cases, EndArrow 16 and SpLine -1; the form in the document row
  // alone decides how they are read.
  const value = docRow(drawing({})).value!.replace(/"form":\d+/, `"form":${form}`);
  const document = `<DocumentSheet>${userRow(PRIVATE_ROWS.doc, { value })}</DocumentSheet>`;
  const more = section('Paragraph', { '#0': { SpLine: -1 } });
  const shapes = [rectangle(1, [1, 1, 1, 1], { EndArrow: 16 }, { more })];
  const { style } = readVisioPackage(visioPackage({ document, pages: [{ shapes }] }), '').doc.pages[0]!.shapes.s1!;
  expect({ ...style!.line, ...style!.para }).toMatchObject(expected);
});

test('replies answer their comments again', () => {
  const doc = drawing({});
  const said = { author: 'Ada', date: '2024-03-01T10:00:00Z' };
  const comment = (id: string, text: string, replies: string[]) => ({
    ...said,
    ...{ id, text, initials: 'A', replies: replies.map(reply => ({ ...said, text: reply })) },
  });
  doc.pages[0]!.comments = [comment('a', 'One', ['Two']), comment('b', 'Three', [])];
  // The file lists the reply as an entry like the others, so that Two belongs to One is known from
  // the document row.
  const entries = ['One', 'Two', 'Three'].map(
    (text, i) => `<CommentEntry PageID='0' CommentID='${i}'>${text}</CommentEntry>`,
  );
  const comments = `<Comments><CommentList>${entries.join('')}</CommentList></Comments>`;
  const document = `<DocumentSheet>${userRow(PRIVATE_ROWS.doc, docRow(doc))}</DocumentSheet>`;
  const [page] = readVisioPackage(visioPackage({ document, parts: { comments } }), '').doc.pages;
  expect(page!.comments).toMatchObject([
    { text: 'One', replies: [{ text: 'Two' }] },
    { text: 'Three', replies: [] },
  ]);
});

test('unsound rows are left out', () => {
  // Each value but `alt` has a wrong type or a forbidden key. The good one must survive its
  // neighbors, and so must the ordinary user row `mine`.
  const odd = {
    value: '{"geom":{"t":"path","paths":7},"hidden":"yes","alt":{"title":"T"},"conn":5,"__proto__":{"a":1}}',
  };
  const shapes = [rectangle(1, [1, 1, 1, 1], {}, { more: userRow(PRIVATE_ROWS.shape, odd, { mine: { Value: 1 } }) })];
  const { s1 } = readVisioPackage(visioPackage({ pages: [{ shapes }] }), '').doc.pages[0]!.shapes;
  expect(s1).toMatchObject({ kind: 'shape', alt: { title: 'T' }, user: { mine: '1' } });
  // Needs its own check, since `toMatchObject` passes over properties that it was not told of.
  expect(s1!.hidden).toBeUndefined();
});
