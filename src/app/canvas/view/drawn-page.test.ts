/*
 * Checks which elements DrawnPage makes anew after an edit, and which it hands out again. Most
 * tests draw a page twice with one DrawnPage and compare the elements by identity, since an equal
 * but new element would mean that the shape was drawn again. Others read the rendered markup, to
 * see that a new day is shown and that a large group leaves out members far from the window.
 */
import type { VNode } from 'preact';
import { renderToString } from 'preact-render-to-string';
import { expect, test, vi } from 'vitest';
import { newDoc, newLayer } from '../../core/model/create.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { todayIso } from '../../lib/days.ts';
import { DrawnPage } from './drawn-page.tsx';

const base = update(newDoc(), doc => {
  const page = doc.pages[0]!;
  // The ids follow the order, from s1 to s9. The lines s4 and s5 cross at (2, 1), so moving one
  // can change the other's jump; s7 sits in the wall s6, and s8 shows the page's name.
  const parts: Partial<Shape>[] = [
    {},
    { kind: 'group', children: ['s3'] },
    { parent: 's2' },
    { kind: 'line', conn: { route: 'straight' }, begin: { x: 0, y: 1 }, end: { x: 4, y: 1 } },
    { kind: 'line', conn: { route: 'straight' }, begin: { x: 2, y: 0 }, end: { x: 2, y: 3 } },
    { kind: 'line', sol: { wall: { t: 0.2 } } },
    { sol: { inWall: { id: 's6', at: 0 } } },
    { text: { paras: [{ runs: [{ t: '', f: { type: 'pageName' } }] }] } },
    { image: { asset: 'a' } },
  ];
  parts.forEach((part, i) => {
    const id = `s${i + 1}`;
    // The part comes last, so its kind replaces the default one.
    page.shapes[id] = { id, kind: 'shape', name: '', x: 1, y: 1, w: 1, h: 1, ...part };
    // s3 has a parent and stays out of the root list, so a change to it must show up as its group
    // s2.
    if (!part.parent) page.root.push(id);
  });
});

/** The elements of a page's shapes by id. */
function drawnShapes(drawn: DrawnPage): Map<unknown, VNode> {
  const shapes = new Map<unknown, VNode>();
  const walk = (part: unknown): void => {
    if (Array.isArray(part)) part.forEach(walk);
    else if (part && typeof part === 'object' && 'props' in part) {
      const { key, props } = part as VNode<{ nodes?: unknown }>;
      // Elements with nodes are the wrappers around layers and bundles; the first one without them
      // is a shape's own, and the walk goes no deeper.
      if (props.nodes) walk(props.nodes);
      else shapes.set(key, part as VNode);
    }
  };
  walk(drawn.still);
  return shapes;
}

/** The top-level shapes that are drawn again after an edit. */
function redrawn(edit: (doc: Doc) => unknown, editing?: string): string[] {
  // Both drawings need the same DrawnPage, since a new one has nothing kept and would draw
  // everything again.
  const drawn = new DrawnPage('c-');
  const near = { x: 0, y: 0, w: 20, h: 20 };
  const draw = (doc: Doc, editing?: string) => {
    drawn.update({ doc, page: doc.pages[0]!, fileName: '', near, editing });
    return drawnShapes(drawn);
  };
  const before = draw(base);
  const after = draw(update(base, edit), editing);
  // Going through the root list gives the answer in stacking order, which the expected lists
  // follow.
  return base.pages[0]!.root.filter(id => before.get(id) !== after.get(id));
}
const page = (doc: Doc) => doc.pages[0]!;

// The last two cases change what all drawings read, so every top-level shape is expected.
test.each<[string, (doc: Doc) => unknown, string[]]>([
  ['nothing', () => undefined, []],
  ['a shape', doc => Object.assign(page(doc).shapes.s1!, { x: 3 }), ['s1']],
  ['a member of a group', doc => Object.assign(page(doc).shapes.s3!, { x: 3 }), ['s2']],
  ['a line under another', doc => Object.assign(page(doc).shapes.s4!.begin!, { y: 2 }), ['s4', 's5']],
  ['a wall with a door', doc => Object.assign(page(doc).shapes.s6!.sol!.wall!, { t: 0.4 }), ['s6', 's7']],
  ['the name of the page', doc => Object.assign(page(doc), { name: 'New' }), ['s8']],
  ['a picture', doc => Object.assign(doc.assets, { a: { mime: 'image/png', data: 'data:image/png;base64,' } }), ['s9']],
  ['the colour of the page', doc => Object.assign(page(doc), { fill: '#eeeeee' }), page(base).root],
  ['the style of jumps', doc => Object.assign(page(doc).layout!, { jumpStyle: 'gap' }), page(base).root],
])('changing %s draws only what shows it', (_, edit, expected) => expect(redrawn(edit)).toEqual(expected));

test('editing a text draws its shape alone', () => {
  // The group's record doesn't change here; it is found because the edited member is among what
  // its drawing reads.
  expect(redrawn(() => undefined, 's3')).toEqual(['s2']);
});

test('a new day redraws what may show it', () => {
  const doc = update(newDoc(), ({ pages: [page] }) => {
    page!.shapes.s1 = { id: 's1', kind: 'shape', name: '', x: 1, y: 1, w: 1, h: 1, geom: { t: 'gen', g: 'dayTest' } };
    page!.root.push('s1');
  });
  // Writes the current day into the drawing, so the outcome tells when it was drawn, though the
  // document stays the same.
  GENERATORS.dayTest = (_shape, w, h) => {
    const items = [{ x: 0, y: 0, w, h, text: todayIso() }];
    return { paths: [], text: { l: 0, t: 0, r: w, b: h }, handles: [], cxn: [], extra: { items } };
  };
  const drawn = new DrawnPage('c-');
  // One minute before midnight, so the 60,000 milliseconds below lead into the next day.
  vi.useFakeTimers({ now: new Date(2026, 6, 4, 23, 59) });
  try {
    const shown = ['2026-07-04', '2026-07-05'].map(day => {
      drawn.update({ doc, page: doc.pages[0]!, fileName: '', near: { x: 0, y: 0, w: 20, h: 20 } });
      // The clock moves on before the markup is read: the first pass must still show the day on
      // which it was drawn, and the second, with the same document, the next one.
      vi.advanceTimersByTime(60_000);
      return renderToString(drawn.still).includes(day);
    });
    expect(shown).toEqual([true, true]);
  } finally {
    // The clock and the table of generators are shared with other tests, so both are put back even
    // when the expectation fails.
    vi.useRealTimers();
    delete GENERATORS.dayTest;
  }
});

test('of a large group only the members near the window are drawn, also after it has moved', () => {
  // More than the 500 members up to which a group is drawn whole.
  const ids = Array.from({ length: 600 }, (_, i) => `m${i}`);
  const doc = update(newDoc(), ({ pages: [page] }) => {
    const box = { kind: 'shape', name: '', w: 1, h: 1 } as const;
    // Member i reaches from 2i to 2i + 1, so a window from 100 to 110 meets m50 up to m55, the
    // last one just at its edge.
    for (const [i, id] of ids.entries()) page!.shapes[id] = { ...box, id, parent: 'g', x: 0.5, y: i * 2 + 0.5 };
    // With its middle at 600 and a height of 1200 the group begins at 0, so its members' places
    // are also places on the page.
    page!.shapes.g = { ...box, id: 'g', kind: 'group', children: ids, x: 0.5, y: 600, h: 1200 };
    page!.root.push('g');
  });
  const drawn = new DrawnPage('c-');
  const shown = (doc: Doc, y: number) => {
    drawn.update({ doc, page: page(doc), fileName: '', near: { x: 0, y, w: 10, h: 10 } });
    const found = renderToString(drawn.still).matchAll(/data-sid="m(\d+)"/g);
    return [...found].map(([, i]) => Number(i));
  };
  const six = (first: number) => Array.from({ length: 6 }, (_, i) => first + i);
  expect(shown(doc, 100)).toEqual(six(50));
  expect(shown(doc, 600)).toEqual(six(300));
  const moved = update(doc, doc => {
    page(doc).shapes.g!.y += 100;
  });
  // The group now begins at 100, so the member at 600 is number (600 - 100) / 2 = 250; places
  // remembered from before the move would give 300.
  expect(shown(moved, 600)).toEqual(six(250));
});

test('a connector is drawn anew when a shape at its end comes to a hidden layer', () => {
  const drawn = new DrawnPage('c-');
  let doc = update(base, ({ pages: [page] }) => {
    page!.layers = [{ ...newLayer('Hidden'), visible: false }];
    // Ties the end of s4 to s1, so that its drawing depends on a shape other than itself.
    page!.shapes.s4!.conn!.end = { shape: 's1' };
  });
  const draw = () => {
    drawn.update({ doc, page: page(doc), fileName: '', near: { x: 0, y: 0, w: 20, h: 20 } });
    return drawnShapes(drawn).get('s4');
  };
  const shown = draw();
  doc = update(doc, ({ pages: [page] }) => Object.assign(page!.shapes.s1!, { x: 2 }));
  // s1 has a new record here, yet the connector keeps its element: only the change of layer below
  // may replace it.
  expect(draw()).toBe(shown);
  doc = update(doc, ({ pages: [page] }) => Object.assign(page!.shapes.s1!, { layers: [page!.layers[0]!.id] }));
  expect(draw()).not.toBe(shown);
});
