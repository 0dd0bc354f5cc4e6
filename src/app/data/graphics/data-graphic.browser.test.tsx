/*
 * Draws small one-shape drawings in a real browser and measures where the data graphic's items
 * land, since text widths and mirrored boxes are known only after layout. `shown` builds a drawing
 * with one data field, and `places` renders it and turns pixels into page inches. Some tests
 * compare those places with `extrasBounds`, so what is drawn and what is reported as covered must
 * agree. The bare import of `data-graphic.tsx` is needed: loading it registers the renderer and
 * its reach.
 */
import { render } from 'preact';
import { beforeAll, expect, test } from 'vitest';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { DataGraphicItem, Doc, Shape } from '../../core/types/index.ts';
import { renderContext } from '../../render/context.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { renderShapes } from '../../render/render-shape.tsx';
import './data-graphic.tsx';

// Too long also where the machine has no font for it, and writes narrow boxes.
const LONG = '这是一个非常长的中文说明文字'.repeat(8);

/**
 * Items get an id, the kind `text` and the field `F` unless they bring their own. `more` is spread
 * last into the shape, so it can override even its data.
 */
function shown(items: Partial<DataGraphicItem>[], value: string, more: Partial<Shape> = {}): Doc {
  const data = [{ key: 'F', label: 'Field', type: 'string' as const, value }];
  const doc = drawing({ a: box(4, 4, 2, 1, { data, dg: 'g', ...more }) }, { w: 10, h: 8 });
  const all = items.map((item, i) => ({ id: `i${i}`, kind: 'text', field: 'F', ...item }) as DataGraphicItem);
  doc.dataGraphics.g = { id: 'g', name: 'G', items: all };
  return doc;
}

/** Draws the page and gives the places of its texts, bars and icons in page inches. */
function places(doc: Doc) {
  const [page] = doc.pages;
  const shapes = renderShapes(renderContext(doc, page!, { prefix: 't' }), page!.root);
  render(
    <svg width="1000" height="800" viewBox="0 0 10 8">
      {shapes}
    </svg>,
    document.body,
  );
  // The view box of 10 by 8 fills 1000 by 800 pixels, so 100 pixels are an inch. Subtracting the
  // drawing's own corner removes the margin of the body.
  const svg = document.querySelector('svg')!.getBoundingClientRect();
  // One element per item that is shown, in the order of the items; those that draw nothing are
  // missing here and don't leave a gap.
  return [...document.querySelectorAll('.dg > g')].map(element => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { x: (left - svg.left) / 100, y: (top - svg.top) / 100, w: width / 100, h: height / 100, element };
  });
}

beforeAll(() => {
  document.body.innerHTML = '';
});

test('items at one place stand on top of each other, downward or upward', () => {
  const at = (v: 'top' | 'bottom') =>
    places(
      shown(
        [{}, {}].map(() => ({ pos: { h: 'farRight', v } })),
        'x',
      ),
    );
  const [first, second] = at('top');
  // With one digit the difference may be just under 0.05, so gaps from about -0.02 to 0.08 pass.
  expect(second!.y - first!.y - first!.h).toBeCloseTo(0.03, 1);
  const [low, high] = at('bottom');
  expect(high!.y).toBeLessThan(low!.y);
});

test.each([{}, { flipX: true }, { flipX: true, flipY: true }, { angle: 90 }])(
  'on a shape with %j callouts can be read, and nothing is drawn outside of what they say to cover',
  more => {
    const doc = shown([{}, { kind: 'bar' }, { style: 'bubble' }, { kind: 'icon', style: 'stars' }], '50', more);
    const [page] = doc.pages;
    const drawn = places(doc);
    expect(drawn).toHaveLength(4);
    const matrix = (drawn[0]!.element as SVGGraphicsElement).getScreenCTM()!;
    // A mirrored matrix has a negative determinant: -1 and 1 on the diagonal give -1. Turning
    // alone keeps it positive.
    expect(matrix.a * matrix.d - matrix.b * matrix.c).toBeGreaterThan(0);
    const cover = extrasBounds(doc, page!, page!.shapes.a!)!;
    for (const { x, y, w, h } of drawn) {
      expect(x).toBeGreaterThan(cover.x - 0.02);
      expect(y).toBeGreaterThan(cover.y - 0.02);
      expect(x + w).toBeLessThan(cover.x + cover.w + 0.02);
      expect(y + h).toBeLessThan(cover.y + cover.h + 0.02);
    }
  },
);

test('a long text in any script ends within its box', () => {
  const [callout] = places(shown([{}], LONG));
  const [back, text] = ['rect', 'text'].map(name => callout!.element.querySelector(name)!.getBoundingClientRect());
  // The text has 112 characters and no space to break at, so it has to be cut, which the ellipsis
  // shows.
  expect(callout!.element.textContent).toMatch(/…$/);
  expect(callout!.w).toBeLessThan(2.9);
  expect(text!.right).toBeLessThan(back!.right);
});

test('a value that is no number leaves a bar empty; icons without a rule for it, hidden ones and lines show nothing', () => {
  const rules = [{ op: '=', a: '1', icon: 0 }];
  const [bar, ...more] = places(shown([{ kind: 'icon', rules }, { kind: 'bar' }, { field: 'other' }], 'n/a'));
  // The icon comes first in the list, so finding the bar first proves that the icon was left out.
  // The second `rect` is the filled part.
  expect([bar!.element.querySelectorAll('rect')[1]!.getAttribute('width'), more]).toEqual(['0', []]);
});

test('what members of a group show counts for the group', () => {
  const doc = shown([{}], 'x');
  const [page] = doc.pages;
  const grouped = drawing({ a: box(1, 1, 2, 1, { data: page!.shapes.a!.data, dg: 'g' }), g: group(4, 4, 2, 2, ['a']) });
  grouped.dataGraphics = doc.dataGraphics;
  const [other] = grouped.pages;
  const cover = extrasBounds(grouped, other!, other!.shapes.g!)!;
  // The cover starts near the right side of the member, so it holds the item and not the box of
  // the shape.
  expect(cover.x).toBeGreaterThan(shapeBounds(other!, other!.shapes.a!).x + 1.9);
});

test.each([{}, { flipY: true }])('what stands below a shape with %j leaves room for its name there', more => {
  // Flipping turns a block above the box into one below it. Both reach 0.3 beyond the edge: 1 +
  // 0.3 - 1 unflipped, and 0.3 above zero when flipped.
  const textBlock = { x: 0, y: more.flipY ? -0.3 : 1, w: 1, h: 0.3 };
  const items: Partial<DataGraphicItem>[] = [{ kind: 'bar' }, { kind: 'icon', pos: { h: 'center', v: 'above' } }];
  const [bar, icon] = places(shown(items, '50', { text: textOf('Web server'), textBlock, ...more }));
  const name = document.querySelector('text')!.getBoundingClientRect();
  const top = document.querySelector('svg')!.getBoundingClientRect().top;
  expect(name.top - top).toBeGreaterThan(430);
  expect(bar!.y * 100).toBeGreaterThan(name.bottom - top - 3);
  // No name stands on this side, so the icon stays close to the shape; room kept here too would
  // push it further up.
  expect(icon!.y).toBeGreaterThan(3.1);
});
