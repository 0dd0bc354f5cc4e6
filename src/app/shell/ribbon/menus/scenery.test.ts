/*
 * Checks page backgrounds and borders, and how the colours of shapes adapt to what lies behind
 * them. Most tests put a drawing into the store, run the ribbon's own commands on it and then read
 * colours from the style functions, from the page's SVG or from the items of the canvas. The
 * generators and the scenery family are imported for what they register on loading.
 */
import { expect, test } from 'vitest';
import { followItems, type Item, type PageView } from '../../../canvas/view/item.ts';
import { TEXT_ONLY_STYLE } from '../../../core/catalogue/master.ts';
import { pathBounds } from '../../../core/geometry/path.ts';
import { textOf } from '../../../core/model/rich-text.ts';
import { runGenerator } from '../../../core/presets/generator.ts';
import { doubleClicks } from '../../../core/registries/canvas.ts';
import { store } from '../../../core/store/store.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { box, drawing } from '../../../core/testing/drawing.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import type { Page } from '../../../core/types/index.ts';
import { toScreen } from '../../../core/view/viewport.ts';
import '../../../generators/index.ts';
import { contrast } from '../../../lib/color.ts';
import { geometryOverBackground } from '../../../render/geometry-over-background.ts';
import { groundOfLetters } from '../../../render/ground-at.ts';
import { styleOverBackground } from '../../../render/over-background.ts';
import { pageSvg } from '../../../render/page-svg.tsx';
import { run } from '../../../ui/commands.ts';
import '../../families/scenery.ts';
import { BACKGROUNDS } from './backgrounds.tsx';
import { BORDERS } from './borders.tsx';

test.each([
  ['pageBg', BACKGROUNDS],
  ['pageBorder', BORDERS],
])('all choices of %s look different, and nothing sticks out of the page', (name, choices) => {
  // A landscape page, a portrait one and a small one, as parts with fixed sizes could stick out of
  // the last.
  for (const [w, h] of [
    [11, 8.5],
    [8.27, 11.69],
    [4, 3],
  ] as const) {
    const drawings = choices.map(([style]) => {
      const { paths, text } = runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h }, w, h, { style });
      const outside = paths.filter(({ segs }) => {
        const { x, y, w: across, h: down } = pathBounds(segs)!;
        // The negated comparison also catches NaN, which a plain "less than" would let pass; the
        // small slack allows for rounding.
        return !(Math.min(x, y, w - x - across, h - y - down) > -1e-9);
      });
      // The style is part of both sides, so that a failure tells which choice it was.
      expect([style, outside, text.l >= 0 && text.t >= 0 && text.r <= w && text.b <= h]).toEqual([style, [], true]);
      return JSON.stringify(paths);
    });
    // Equal drawings fall together in the set, so 16 means that no two of the choices look the
    // same.
    expect(new Set(drawings).size).toBe(16);
  }
});

test('titles and title blocks can be read on a dark background', () => {
  store.setDoc(drawing({}));
  run('applyBackground', 'blueprint');
  // Collects the styles that fail, so that one run names them all.
  const pale = BORDERS.flatMap(([style]) => {
    run('applyBorder', style);
    const { doc, theme } = store;
    // The border is looked up on the background page, where the commands put it, not on the page
    // that is shown.
    const page = doc.pages.find(page => page.bg)!;
    const border = Object.values(page.shapes).find(shape => shape.sol?.border)!;
    const { char } = styleOverBackground({ doc, page, theme }, border, effectiveStyle(doc, border, theme));
    const { paths } = geometryOverBackground({ doc, page, theme }, border);
    const lines = paths.flatMap(({ strokeColor }) => (strokeColor?.startsWith('#') ? strokeColor : []));
    const ratio = contrast(resolveColor(char.color, theme), groundOfLetters(doc, page, border)!);
    // A style fails if its letters have a contrast below 4.5 to the ground under them, or if a
    // line of it is given a fixed '#' colour over the background.
    return ratio < 4.5 || lines.length > 0 ? [style] : [];
  });
  expect(pale).toEqual([]);
});

test('on a dark background icons are light, and text on a fill that it shines through', () => {
  const fill = { type: 'solid', color: '#4475ca', transparency: 0.6 } as const;
  const icon = { geom: { t: 'icon', vb: [1, 1], els: [{ d: 'M0 0h1' }] }, style: { line: { color: '@dk1' } } } as const;
  store.setDoc(drawing({ a: box(2, 2, 2, 2, { style: { fill } }), b: box(5, 2, 1, 1, icon as never) }));
  const inks = () => {
    const { doc, docPage: page, theme } = store;
    const [a, b] = ['a', 'b'].map(id => {
      const shape = page.shapes[id]!;
      return styleOverBackground({ doc, page, theme }, shape, effectiveStyle(doc, shape, theme));
    });
    // The text of a and the line of b are compared, since the icon is drawn with its line colour.
    return [a!.char.color, b!.line.color];
  };
  const picture = () => pageSvg(store.doc, store.docPage, { area: 'selection', ids: ['a', 'b'] }).svg;
  // Taken before the background is applied, to be compared with the same picture afterwards.
  const alone = picture();
  expect(inks()).toEqual(['@dk1', '@dk1']);
  run('applyBackground', 'blueprint');
  expect(inks()).toEqual(['@lt1', '@lt1']);
  // A picture of the shapes alone goes without the background.
  expect(picture()).toBe(alone);
});

test('on a dark background texts and dates are light, but dark on a white panel, wherever that is put', () => {
  const text = (id: string, x: number) => ({
    [id]: box(x, 2, 2, 0.5, { style: TEXT_ONLY_STYLE, text: textOf('Open') }),
  });
  const white = { fill: { type: 'solid', color: '@lt1' } } as const;
  const timeline = {
    geom: { t: 'gen', g: 'timeline' },
    sol: { timeline: { start: '2027-01-01', end: '2027-07-01' } },
  };
  store.setDoc(
    drawing({
      panel: box(2, 2, 3, 1, { style: white }),
      ...text('a', 2),
      ...text('b', 8),
      t: box(5, 6, 6, 1, timeline as never),
    }),
  );
  run('applyBackground', 'blueprint');
  const inks = () => {
    const { svg } = pageSvg(store.doc, store.docPage, {});
    return ['a', 'b', 't'].map(id => {
      const [, own = ''] = svg.split(`data-sid="${id}"`);
      // Cuts out the markup between this shape's id and the next one, and joins the different fill
      // colours of its texts; a shape without any gives an empty string.
      return [...new Set(own.split('data-sid=')[0]!.match(/(?<=<text[^>]* fill=")[^"]+/g))].join();
    });
  };
  // Text a lies on the white panel and stays black, while b and the dates of the timeline lie on
  // the dark background.
  expect(inks()).toEqual(['#000000', '#ffffff', '#ffffff']);
  store.exec('Move', doc => {
    doc.pages[0]!.shapes.panel!.x = 8;
  });
  // With the panel moved from a to b the two colours swap, and the timeline keeps its own.
  expect(inks()).toEqual(['#ffffff', '#000000', '#ffffff']);
});

test('after each edit the canvas knows again what lies behind the shapes of a dark page', () => {
  const text = (x: number) => box(x, 2, 1, 0.5, { style: TEXT_ONLY_STYLE, text: textOf('Open') });
  const white = { fill: { type: 'solid', color: '@lt1' } } as const;
  store.setDoc(drawing({ panel: box(2, 2, 3, 1, { style: white }), a: text(2), b: text(8), c: text(5) }));
  run('applyBackground', 'blueprint');
  const view = (atRest?: Page): PageView => {
    const { doc, page, fileName } = store;
    return { doc, page, fileName, near: { x: 0, y: 0, w: 9, h: 9 }, ...(atRest && { atRest }) };
  };
  let last = view();
  let items = followItems([], last, new Map());
  const groundsOf = (items: readonly Item[]) => items.map(({ id, ground }) => [id, ground]);
  // Updates the items from the previous ones and the previous view, as opposed to building them
  // from nothing; last may only move on after that call.
  const look = (atRest?: Page) => {
    const now = view(atRest);
    items = followItems(items, now, new Map(), undefined, last);
    last = now;
  };
  // The edits build on each other: the panel moves, goes to the end of the order, then to the
  // second place, loses its fill and gets it back.
  const edits: ((page: Page) => void)[] = [
    ({ shapes }) => void Object.assign(shapes.panel!, { x: 8 }),
    ({ root }) => void root.push(...root.splice(root.indexOf('panel'), 1)),
    ({ root }) => void root.splice(1, 0, ...root.splice(root.indexOf('panel'), 1)),
    ({ shapes }) => void Object.assign(shapes.panel!, { style: { fill: { type: 'none' } } }),
    ({ shapes }) => void Object.assign(shapes.panel!, { style: white }),
  ];
  const found = edits.map(edit => {
    store.exec('Edit', (_, page) => edit(page));
    look();
    // The updated items must know the same grounds as items built from nothing.
    expect(groundsOf(items)).toEqual(groundsOf(followItems([], last, new Map())));
    // Sorted, so that a mere change of order does not count as a different result.
    return JSON.stringify(groundsOf(items).sort());
  });
  // Guards against a comparison that holds only because the grounds never change.
  expect(new Set(found).size).toBeGreaterThan(1);
  // The page as it was before the drag, handed along with each preview step.
  const atRest = store.docPage;
  for (const x of [6, 5]) {
    store.preview((_, page) => void Object.assign(page.shapes.panel!, { x }));
    look(atRest);
  }
  store.commitPreview('Drag');
  look();
  expect(groundsOf(items)).toEqual(groundsOf(followItems([], last, new Map())));
});

test('a double-click on the title that is seen of a border leads to it', () => {
  store.setDoc(drawing({}));
  const { id } = store.docPage;
  run('applyBorder', 'banner');
  const doubleClick = (x: number, y: number) => {
    // Goes back to the drawing's own page, as an earlier double-click may have led to the
    // background.
    store.setPage(id);
    const at = toScreen({ x, y });
    for (const hook of doubleClicks) hook({ clientX: 0, clientY: 0 } as MouseEvent, {}, at);
    // Tells whether a background page is shown now and which border, if any, has its text edited.
    return [store.docPage.bg, store.docPage.shapes[store.editing?.id ?? '']?.sol?.border];
  };
  expect(doubleClick(5, 0.3)).toEqual([true, 'banner']);
  // Otherwise the edit begun by the first double-click would still be there to be read after the
  // second.
  store.set('editing', null);
  expect(doubleClick(5, 4)).toEqual([false, undefined]);
});
