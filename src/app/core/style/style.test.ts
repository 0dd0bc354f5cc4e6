/*
 * Checks how a shape's geometry, its place on the page and its effective style are worked out from
 * shape, master, style sheets and theme. Most tests build a document with a single shape through
 * the drawing helper, giving it changes for the shape and for its master, and compare what the
 * functions return. Some also check object identity, because kept results must be reused while
 * nothing has changed and replaced once something has.
 */
import { describe, expect, test } from 'vitest';
import { placeBasic, placeMaster } from '../masters/place.ts';
import { newDoc } from '../model/create.ts';
import { styleHooks } from '../registries/hooks.ts';
import { resolveTheme } from '../theme/resolve.ts';
import type { Doc, Geom, Master, Page, Segments, Shape, Style, StyleSheet } from '../types/index.ts';
import { update } from '../update.ts';
import { effectiveStyle, styleSheetStyle } from './effective.ts';
import { adjustsOf, connPoints, outlinePolylines, shapeGeometry, vertexPolylines, visualBounds } from './geometry.ts';

const theme = resolveTheme({ id: 'orvandel' });
/**
 * The unit box, closed by a last line back to its first point.
 */
const SQUARE: Segments = [
  [0, 0, 0],
  [1, 1, 0],
  [1, 1, 1],
  [1, 0, 1],
  [1, 0, 0],
];
/**
 * Without fill, it can be told from the rectangle preset that the helper's master uses.
 */
const OUTLINE: Geom = { t: 'path', paths: [{ segs: SQUARE, fill: false }] };

/** A 2 by 1 shape at (5, 5), made from a master with the given parts and changed as said. */
function drawing(own: Partial<Shape> = {}, master: Partial<Master> = {}): { doc: Doc; page: Page; shape: Shape } {
  const doc = newDoc();
  const page = doc.pages[0]!;
  const source: Master = {
    id: 'm.x',
    name: 'X',
    kind: 'shape',
    w: 2,
    h: 1,
    geom: { t: 'preset', p: 'rect' },
    ...master,
  };
  // The changes are laid over the placed shape, so they win over whatever placing took from the
  // master. Its centre is (5, 5), so it covers 4 to 6 across and 4.5 to 5.5 down.
  const shape = Object.assign(placeMaster(doc, page, source, 5, 5), own);
  return { doc, page, shape };
}

describe('geometry', () => {
  const geometry = (own: Partial<Shape>, master?: Partial<Master>) => {
    const { doc, shape } = drawing(own, master);
    return shapeGeometry(doc, shape);
  };

  test('a preset brings its shades, its text rectangle, handles and sites', () => {
    const can: Geom = { t: 'preset', p: 'can' };
    const own = geometry({ geom: can });
    expect(own.paths.map(path => [path.fill, path.stroke, path.tone])).toEqual([
      [true, false, 'norm'],
      [true, false, 'lighter'],
      [false, true, 'norm'],
    ]);
    expect(own.handles).toHaveLength(1);
    expect(own.text).toEqual({ l: 0, t: 0.25, r: 2, b: 0.875 });
    // The master's rectangle replaces that of the preset, moving the top of the text from 0.25 to
    // 0.5.
    expect(geometry({}, { geom: can, textRect: [0, 0.5, 1, 1] }).text.t).toBe(0.5);
    // Without a width no fraction can be worked out, so the site falls to the middle.
    expect(geometry({ geom: can, w: 0 }).cxn[0]!.x).toBe(0.5);
    expect(geometry({ geom: { t: 'preset', p: 'no such' } }).paths).toHaveLength(1);
  });

  test('adjust values of the shape win over those of its master and of the preset', () => {
    const { doc, shape } = drawing({ adj: { adj: 3 } }, { geom: { t: 'preset', p: 'roundRect' }, adj: { adj: 2 } });
    expect(adjustsOf(doc, shape)).toEqual({ adj: 3 });
    // An undefined adj on the shape leaves the master's value in force; the outline below takes no
    // adjust values at all.
    expect(adjustsOf(doc, { ...shape, adj: undefined })).toEqual({ adj: 2 });
    expect(adjustsOf(doc, { ...shape, geom: OUTLINE })).toEqual({});
  });

  test('paths fill the box; hidden controls have no handle', () => {
    // The code 5 is the first that hides a control. Only the second control gets a handle, which
    // keeps its index 1.
    const controls = [
      { name: 'a', x: 1, y: 0.25, xCon: 5 },
      { name: 'b', x: 1, y: 0.25 },
    ];
    const { paths, handles } = geometry({ geom: OUTLINE, controls });
    expect(paths).toEqual([
      {
        segs: [
          [0, 0, 0],
          [1, 2, 0],
          [1, 2, 1],
          [1, 0, 1],
          [1, 0, 0],
        ],
        fill: false,
        stroke: true,
        tone: 'norm',
      },
    ]);
    expect(handles).toEqual([{ pos: { x: 1, y: 0.75 }, i: 1 }]);
  });

  test('an icon is centred, its caption below', () => {
    // The grid of 24 is scaled by 1/24, the smaller of 2/24 and 1/24, so the icon is 1 inch wide
    // with half an inch free on either side.
    const { paths, text } = geometry({ geom: { t: 'icon', vb: [24, 24], els: [{ d: 'M0 0L24 24' }] } });
    expect(paths).toMatchObject([
      {
        segs: [
          [0, 0.5, 0],
          [1, 1.5, 1],
        ],
        fill: false,
        stroke: true,
        tone: 'line',
      },
    ]);
    expect(text).toEqual({ l: 0, t: 1, r: 2, b: 1.3 });
  });

  test('text blocks and connection points: the shape, then the master, then the geometry', () => {
    const textRect: [number, number, number, number] = [0, 0, 0.5, 1];
    const textBlock = { x: 0.5, y: 0, w: 0.5, h: 2 };
    expect(geometry({}, { textRect }).text).toEqual({ l: 0, t: 0, r: 1, b: 1 });
    // The shape's block wins over the master's rectangle: 0.5 of the width of 2 is 1, and a height
    // of 2 reaches below the box.
    expect(geometry({ textBlock }, { textRect }).text).toEqual({ l: 1, t: 0, r: 2, b: 2 });
    const conns = [{ x: 0, y: 0 }];
    expect(geometry({}, { conns: 'none' }).cxn).toEqual([]);
    // The list is passed on as the same object, and it beats the master's 'none'.
    expect(geometry({ conns }, { conns: 'none' }).cxn).toBe(conns);
    // This geometry has no points of its own, so the four come from 'sides'.
    expect(geometry({ geom: { t: 'none' } }, { conns: 'sides' }).cxn).toHaveLength(4);
  });

  test('an unchanged shape is drawn once, another master or size draws it anew', () => {
    const { doc, shape } = drawing();
    const first = shapeGeometry(doc, shape);
    const renamed = update(doc, draft => {
      // The draft leads back to the same record, so the result from before the edit is found.
      expect(shapeGeometry(draft, draft.pages[0]!.shapes[shape.id]!)).toBe(first);
      draft.pages[0]!.name = 'Other';
    });
    expect(shapeGeometry(renamed, shape)).toBe(first);
    const edited = update(doc, draft => {
      // Editing the master makes another master object while the shape's record stays as it was,
      // so the comparison of masters must notice it.
      draft.masters['m.x']!.geom = OUTLINE;
      expect(shapeGeometry(draft, draft.pages[0]!.shapes[shape.id]!).paths[0]!.fill).toBe(false);
    });
    expect(shapeGeometry(edited, shape).paths[0]!.fill).toBe(false);
    // Changed in place, the shape is still the same key, so only comparing the kept inputs can
    // tell that the result is out of date.
    shape.w = 4;
    expect(shapeGeometry(doc, shape).text.r).toBe(4);
  });

  test('a shape that the edit has just made is not kept while it may still change', () => {
    // A clone, because the test adds to its list of paths and OUTLINE is shared with other tests.
    const geom = structuredClone(OUTLINE) as Extract<Geom, { t: 'path' }>;
    const doc = update(newDoc(), draft => {
      const shape = placeBasic(draft, draft.pages[0]!, 'rect', 1, 1, 1, 1);
      shape.geom = geom;
      expect(shapeGeometry(draft, shape).paths).toHaveLength(1);
      // This changes neither the reference to the geometry nor the size, so a result kept by the
      // call before would still show one path after the edit.
      geom.paths.push(geom.paths[0]!);
    });
    expect(shapeGeometry(doc, doc.pages[0]!.shapes.s1!).paths).toHaveLength(2);
  });
});

describe('on the page', () => {
  // Turning goes through sines and cosines, which leave tiny remainders such as 6e-17 where 0 is
  // meant.
  const near = (n: number) => expect.closeTo(n, 9);

  test('connection points turn with the shape', () => {
    const { doc, page, shape } = drawing({ angle: 90 }, { conns: 'sides' });
    // The middle of a long side lies half the height, 0.5, from the centre; after a quarter turn
    // it is at x 4.5, and its direction has turned with it.
    expect(connPoints(doc, page, shape)[0]).toEqual({
      p: { x: near(4.5), y: near(5) },
      dir: { x: near(-1), y: near(0) },
      idx: 0,
    });
    // A line offers no points to join, even when its master asks for 'sides'.
    expect(connPoints(doc, page, { ...shape, kind: 'line' })).toEqual([]);
  });

  test('outlines, vertices and what a shape covers', () => {
    const { doc, page, shape } = drawing({ geom: OUTLINE });
    // The outline repeats its first point at the end; the vertices below leave out the repeated
    // one and are marked as closed instead.
    expect(outlinePolylines(doc, page, shape)[0]).toHaveLength(5);
    expect(vertexPolylines(doc, page, shape)).toEqual([
      {
        pts: [
          { x: 4, y: 4.5 },
          { x: 6, y: 4.5 },
          { x: 6, y: 5.5 },
          { x: 4, y: 5.5 },
        ],
        closed: true,
      },
    ]);
    // A shape that draws nothing still has an outline of four points.
    expect(outlinePolylines(doc, page, { ...shape, geom: { t: 'none' } })[0]).toHaveLength(4);
    const outside: Geom = {
      t: 'path',
      paths: [
        {
          segs: [
            [0, 0.5, 0],
            [1, 2, 0.5],
          ],
        },
      ],
    };
    // The path ends at twice the width, 4 inches from the left edge at 4, so at 8. It starts at 5,
    // so the left edge and the full height come from the box.
    expect(visualBounds(doc, page, { ...shape, geom: outside })).toEqual({ x: 4, y: 4.5, w: 4, h: 1 });
    const line = { ...shape, kind: 'line', begin: { x: 1, y: 1 }, end: { x: 3, y: 1 } } as Shape;
    // The line is 2 inches long, and 0.05 is added on each side, which gives 2.1 by 0.1.
    expect(visualBounds(doc, page, line)).toEqual({ x: near(0.95), y: near(0.95), w: near(2.1), h: near(0.1) });
  });

  test.each<[string, Partial<Shape>, number]>([
    ['its members alone', {}, 1],
    ['its outline', { geom: { t: 'preset', p: 'rect' } }, 4],
    ['its text', { text: { paras: [{ runs: [{ t: 'Team' }] }] } }, 4],
    ['no outline that gives way to its members', { geom: { t: 'preset', p: 'rect' }, beh: { groupData: 'hide' } }, 1],
  ])('a group covers %s', (_, own, width) => {
    // The member is 1 inch wide and placed in the coordinates of its group, which is 4 wide, so
    // the width tells which of the two was measured.
    const { doc, page, shape } = drawing({ w: 1, h: 1, x: 0.5, y: 0.5, parent: 'g' });
    const group: Shape = { id: 'g', kind: 'group', name: 'g', x: 5, y: 5, w: 4, h: 2, children: [shape.id], ...own };
    page.shapes.g = group;
    expect(visualBounds(doc, page, group).w).toBe(width);
  });
});

describe('style', () => {
  const styleOf = (own: Partial<Shape>, master?: Partial<Master>, inTheme = theme) => {
    const { doc, shape } = drawing(own, master);
    return effectiveStyle(doc, shape, inTheme);
  };

  test('layers from theme to shape', () => {
    const master: Style = {
      line: { weight: 3, color: '#111111' },
      fill: { type: 'solid', color: '#222222' },
      block: { marginL: 9 },
    };
    // Layers merge by property: the shape replaces only the line's colour, the master's weight of
    // 3 stays, and the pattern comes from below both.
    const style = styleOf({ style: { line: { color: '#333333' }, char: { size: 20 } } }, { style: master });
    expect(style).toMatchObject({
      fill: { color: '#222222' },
      line: { pattern: 1, weight: 3, color: '#333333' },
      char: { font: 'Calibri', size: 20, color: '@lt1', bold: false },
      para: { align: 'center', lineSpacing: 1.2 },
      block: { marginL: 9, marginR: 4, vAlign: 'middle' },
    });
    expect(styleOf({}, {}, resolveTheme({ id: 'meadow' })).line.rounding).toBe(0.06);
  });

  test('connectors take the arrow of the theme', () => {
    const line = { kind: 'line', h: 0 } as const;
    expect(styleOf({}, line)).toMatchObject({
      fill: { type: 'none' },
      line: { endArrow: 13 },
      block: { background: '@lt1' },
    });
    expect(styleOf({}, line, resolveTheme({ id: 'none' })).line.endArrow).toBe(0);
    // An arrow that the master sets itself wins over the theme's; a line whose conn is not dynamic
    // gets none from the theme.
    expect(styleOf({}, { ...line, style: { line: { endArrow: 2 } } }).line.endArrow).toBe(2);
    expect(styleOf({}, { ...line, conn: { dynamic: false } }).line.endArrow).toBeUndefined();
  });

  test('light text turns dark where nothing lies behind it', () => {
    const none: Style = { fill: { type: 'none' } };
    // The theme's light text would be lost without a fill, but a colour set on the shape stays,
    // and an image counts as something behind the text.
    expect(styleOf({ style: none }).char.color).toBe('@dk1');
    expect(styleOf({ style: { ...none, char: { color: '#ffffff' } } }).char.color).toBe('#ffffff');
    expect(styleOf({ style: none, image: { asset: 'a' } }).char.color).toBe('@lt1');
    expect(styleOf({ style: { effects: { sketch: { fill: true } } } }).char.color).toBe('@dk1');
  });

  test('text that is lost on the fill that a shape was given turns light or dark', () => {
    // The char part is added only when a colour is given, so that otherwise the shape sets no text
    // colour of its own.
    const color = (fill: string, own?: string, master?: Partial<Master>) =>
      styleOf({ style: { fill: { type: 'solid', color: fill }, ...(own && { char: { color: own } }) } }, master).char
        .color;
    expect([color('#ffffff'), color('#202020'), color('#4475ca')]).toEqual(['@dk1', '@lt1', '@lt1']);
    const dark: Partial<Master> = { style: { char: { color: '@dk1' } } };
    // The master's dark text gives way on a dark fill, whereas a colour chosen on the shape itself
    // is kept even there.
    expect([color('#102040', undefined, dark), color('#102040', '#000000', dark)]).toEqual(['@lt1', '#000000']);
    const accent = (c: number, s = 3) => styleOf({ quick: { c, s } }).char.color;
    expect([accent(0), accent(3), accent(4), accent(4, 4), accent(7)]).toEqual([
      '@lt1',
      '@dk1',
      '@dk1',
      '@dk1',
      '@lt1',
    ]);
    // Its text stands below.
    expect(color('#102040', undefined, { ...dark, textRect: [0, 1, 1, 2] })).toBe('@dk1');
  });

  test('text can be read on a fill that one looks through, too', () => {
    const color = (fill: string, transparency: number) =>
      styleOf({ style: { fill: { type: 'solid', color: fill, transparency } } }).char.color;
    // The same blue keeps light text when it is opaque; at half transparency dark text is
    // expected.
    expect([color('#eef2e0', 0.4), color('#4475ca', 0.5)]).toEqual(['@dk1', '@dk1']);
    // Such panels mostly lie on photos.
    expect(color('#000000', 0.6)).toBe('@lt1');
  });

  test('style sheets lie between master and shape, and end their own cycles', () => {
    const sheet = (id: string, basedOn: string, style: Style, includes: StyleSheet['includes']): StyleSheet => ({
      id,
      name: id,
      basedOn,
      includes,
      style,
    });
    const { doc, shape } = drawing(
      { styleRefs: { fill: 'b', line: 'b', text: 'a' } },
      { style: { line: { weight: 3 } } },
    );
    // Each sheet carries parts that it does not include, such as the weight 9 and the size 5, and
    // these must not come through.
    doc.styles = [
      sheet('a', 'b', { char: { size: 30 }, line: { weight: 9 } }, { text: true }),
      sheet('b', 'a', { line: { color: '#123456' }, fill: { type: 'none' }, char: { size: 5 } }, { line: true }),
    ];
    // The line colour comes from b, the size from a; the way back from b to a adds nothing.
    expect(styleSheetStyle(doc, 'a')).toEqual({ char: { size: 30 }, line: { color: '#123456' } });
    const style = effectiveStyle(doc, shape, theme);
    // The shape refers to b for its fill, but b does not include fills, so the solid one from
    // below remains.
    expect(style).toMatchObject({ line: { weight: 3, color: '#123456' }, char: { size: 30 }, fill: { type: 'solid' } });
  });

  test('a style is kept until theme, master, sheets or data graphics change', () => {
    const { doc, shape } = drawing({ dg: 'x' });
    let calls = 0;
    // The hook counts how often a style is really worked out and writes into the style it is
    // handed.
    styleHooks.add((_doc, _shape, style) => {
      calls++;
      style.fill = { type: 'solid', color: '#ff0000' };
    });
    const style = effectiveStyle(doc, shape, theme);
    expect(style.fill.color).toBe('#ff0000');
    // A copied document with the same sheets and a theme resolved again from the same id must
    // still give the same object.
    expect(effectiveStyle({ ...doc }, shape, resolveTheme({ id: 'orvandel' }))).toBe(style);
    expect(calls).toBe(1);
    for (const change of [{ styles: [] }, { dataGraphics: {} }]) effectiveStyle({ ...doc, ...change }, shape, theme);
    effectiveStyle(doc, shape, resolveTheme({ id: 'ember' }));
    // One call for the first style, two for the changed sheets and data graphics, one for the
    // other theme.
    expect(calls).toBe(4);
  });
});
