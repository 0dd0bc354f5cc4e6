/*
 * Renders small drawings to SVG text through `pageSvg` and looks for the traces that effects leave
 * in it. The patterns rely on the order of attributes and on the suffixes of ids, so a change to
 * either in the drawing code can fail a test though the picture looks the same.
 */
import { expect, test } from 'vitest';
import { box, drawing, group } from '../core/testing/drawing.ts';
import type { Effects, LineStyle } from '../core/types/index.ts';
import { pageSvg } from './page-svg.tsx';

const drawn = (effects: Effects) => {
  const doc = drawing({ a: box(2, 2, 2, 1, { style: { effects } }) });
  return pageSvg(doc, doc.pages[0]!).svg;
};

test('each kind of bevel looks different from the others', () => {
  const kinds = 'circle relaxed cross cool angle soft convex slope divot riblet hard art'.split(' ');
  // The set merges equal strings, so two kinds that render alike bring the count below twelve.
  expect(new Set(kinds.map(kind => drawn({ bevel: { kind, size: 6 } }))).size).toBe(12);
});

test('a shadow inside falls within the outline, along the side that it is named for', () => {
  const svg = drawn({ shadow: { type: 'inner', dx: 3.6, dy: 0, blur: 4 } });
  // The shape that casts the shadow lies around the outline and moves against the offset: 3.6 / 72
  // = 0.05 to the right becomes -0.05.
  expect(svg).toMatch(/<g clip-path="url\(#[^"]+-ic\)"[^>]*><path [^>]*transform="translate\(-0\.05 0\)"/);
});

test('shadows, reflections and light fall to the same side of the page, however a shape stands', () => {
  const effects: Effects = {
    shadow: { type: 'outer', dx: 7.2, dy: 3.6 },
    reflection: { size: 0.5, distance: 7.2 },
    bevel: { kind: 'angle', size: 6 },
  };
  const inGroup = drawing({
    m: box(1, 1, 2, 2, { style: { effects } }),
    g: group(2, 2, 2, 2, ['m'], { flipX: true }),
  });
  const shapes = [{}, { flipX: true }, { flipY: true }, { angle: 90 }, { angle: 180, flipX: true }].map(stance =>
    drawing({ a: box(2, 2, 2, 2, { ...stance, style: { effects } }) }),
  );
  const found = [...shapes, inGroup].map(doc => {
    const { svg } = pageSvg(doc, doc.pages[0]!);
    // This finds the shadow only while it has no blur, since a `filter` would stand between
    // `transform` and `pointer-events`.
    const [, x, y] = /transform="translate\((\S+) (\S+)\)" pointer/.exec(svg)!;
    const [, top] = /<mask [^>]* y="(\S+)"/.exec(svg)!;
    const [, x1, y1] = /-bg0" x1="(\S+)" y1="(\S+)"/.exec(svg)!;
    return [x, y, top, x1, y1].join(' ');
  });
  // Numbers are in each shape's own box, so they differ where the direction on the page is the
  // same. Upright, the shadow is 7.2 / 72 = 0.1 and 3.6 / 72 = 0.05, and the reflection starts at
  // 2 + 0.1 = 2.1. Upside down it starts at -0.1 - 1 = -1.1, its height being half of 2. A flipped
  // group must give the same row as a flipped shape.
  expect(found).toEqual([
    '0.1 0.05 2.1 0 0',
    '-0.1 0.05 2.1 1 0',
    '0.1 -0.05 -1.1 0 1',
    '-0.05 0.1 2.1 1 0',
    '0.1 -0.05 -1.1 0 1',
    '-0.1 0.05 2.1 1 0',
  ]);
});

test('a picture without an outline has a border in front of it, and a shadow of what it shows', () => {
  const picture = (line: LineStyle, effects: Effects = {}) => {
    const style = { fill: { type: 'none' }, line, effects } as const;
    const image = box(2, 2, 2, 1, { kind: 'image', geom: { t: 'none' }, image: { asset: 'a' }, style });
    const doc = { ...drawing({ image }), assets: { a: { mime: 'image/png', data: 'data:image/png;base64,' } } };
    return pageSvg(doc, doc.pages[0]!).svg;
  };
  expect(picture({ pattern: 0 })).not.toMatch(/<path|<use/);
  expect(picture({ pattern: 1, color: '#c00000' })).toMatch(/<image .*<path [^>]*stroke="#c00000"/);
  // The id is taken from one rendering and looked up in another, so ids have to come out the same
  // each time.
  const [, source] = /<use href="#([^"]+)"/.exec(picture({ pattern: 0 }, { shadow: { type: 'outer', dx: 3 } }))!;
  expect(picture({ pattern: 0 }, { shadow: { type: 'outer', dx: 3 } })).toContain(`<g id="${source}"`);
});
