/*
 * Checks which connectors jump over which, how the result is kept between edits, and what shape
 * the jumps take. Pages are built from bare coordinate lists; `computeJumps` finds the jumps on
 * them, and `jumpPath` is also called directly with jump points made by hand. The order in which
 * lines are listed matters, since the later one lies above.
 */
import { expect, test } from 'vitest';
import { newDoc, newLayer } from '../core/model/create.ts';
import { editFew } from '../core/model/edit-few.ts';
import type { Page, PageLayout, Shape } from '../core/types/index.ts';
import { update } from '../core/update.ts';
import { computeJumps, jumpPath } from './jumps.ts';
import { drawnJumps } from './trunk-jumps.ts';

/** Connectors by id, each a list of coordinates. */
function pageOf(lines: Record<string, number[]>, layout: PageLayout = {}, change: Partial<Shape> = {}): Page {
  const page = newDoc().pages[0]!;
  Object.assign(page.layout, { jumpOn: 'last', jumpStyle: 'arc' }, layout);
  for (const [id, at] of Object.entries(lines)) {
    // Pairs up the flat list: `[0, 1, 2, 1]` becomes the points (0, 1) and (2, 1).
    const route = at.flatMap((x, i) => (i % 2 ? [] : { x, y: at[i + 1]! }));
    page.shapes[id] = { id, kind: 'line', name: '', x: 0, y: 0, w: 0, h: 0, route, conn: { route: 'straight' } };
    page.root.push(id);
  }
  // Changes the line listed first alone, which is `across` in pages made from `CROSS`.
  Object.assign(Object.values(page.shapes)[0] ?? {}, change);
  return page;
}
/**
 * The two cross at (1, 1), in the middle of both, so either has room to jump and `down`, listed
 * later, does.
 */
const CROSS = { across: [0, 1, 2, 1], down: [1, 0, 1, 2] };
const jumping = (page: Page) => [...computeJumps(page)].map(([id, points]) => `${id} ${points.length}`);

// Two cases depend on room, of which a jump needs 0.08. The corner at 0.95 lies only 0.05 from the
// crossing at 1. The end at 1.15 leaves 0.15, of which the arrowhead takes 0.12 and so leaves
// 0.03. Both times `across` has to jump instead.
test.each<[string, Page, string[]]>([
  ['the upper of two lines jumps', pageOf(CROSS), ['down 1']],
  ['horizontal lines jump wherever they lie', pageOf(CROSS, { jumpOn: 'horizontal' }), ['across 1']],
  ['vertical lines jump', pageOf(CROSS, { jumpOn: 'vertical' }), ['down 1']],
  [
    'two slanted lines never do so by direction',
    pageOf({ a: [0, 0, 2, 2], b: [2, 0, 0, 2] }, { jumpOn: 'vertical' }),
    [],
  ],
  ['nothing jumps when switched off', pageOf(CROSS, { jumpOn: 'none' }), []],
  ['nor without a style', pageOf(CROSS, { jumpStyle: 'none' }), []],
  ['a line that ends on another makes no jump', pageOf({ across: [0, 1, 2, 1], down: [1, 0, 1, 1] }), []],
  [
    'the lower one jumps beside a corner of the upper',
    pageOf({ ...CROSS, down: [0, 0.95, 1, 0.95, 1, 9] }),
    ['across 1'],
  ],
  ['and under its arrowhead', pageOf({ ...CROSS, down: [1, 0, 1, 1.15] }), ['across 1']],
  ['a curved one takes no part', pageOf(CROSS, {}, { conn: { route: 'curved' } }), []],
  ['nor one that may not', pageOf(CROSS, {}, { conn: { route: 'straight', jumps: false } }), []],
  ['nor an arc', pageOf(CROSS, {}, { arc: 0.2 }), []],
  ['nor a member of a group', pageOf(CROSS, {}, { parent: 'g' }), []],
  ['nor a hidden one', pageOf(CROSS, {}, { hidden: true }), []],
  ['nor a dimension, which is drawn beside its route', pageOf(CROSS, {}, { sol: { dim: { kind: 'aligned' } } }), []],
])('%s', (_, page, expected) => expect(jumping(page)).toEqual(expected));

/** The second one notes which shapes it touched. */
test.each<[string, (page: Page, recipe: (draft: Page) => void) => Page]>([
  ['an edit', update],
  [
    'an edit of a few shapes',
    (page, recipe) => editFew({ ...newDoc(), pages: [page] }, d => recipe(d.pages[0]!)).pages[0]!,
  ],
])('after %s the jumps are those of a page computed anew, and untouched lists stay', (_, edit) => {
  const lines: Record<string, number[]> = {};
  // A grid in which every `h` crosses every `v`. Lines alternate in the order, so `h7` jumps over
  // `v0` to `v6`, but `h2` only over `v0` and `v1`.
  for (let i = 0; i < 8; i++) {
    lines[`h${i}`] = [0, i + 0.5, 8, i + 0.5];
    lines[`v${i}`] = [i + 0.5, 0, i + 0.5, 8];
  }
  const page = pageOf(lines);
  const before = computeJumps(page);
  expect(computeJumps(page)).toBe(before);
  // Another id keeps the page away from the result cached under its own. Entries are sorted
  // because an edit may leave the connectors in another order.
  const isAsNew = (edited: Page) =>
    expect(new Map([...computeJumps(edited)].sort())).toEqual(
      new Map([...computeJumps({ ...edited, id: 'fresh' })].sort()),
    );
  // `v3` now ends at 4 and no longer reaches `h7` at 7.5, while `h0` starts at 3 and loses its
  // crossings with `v0` to `v2`.
  const edited = edit(page, draft => {
    draft.shapes.v3!.route = [
      { x: 3.5, y: 0 },
      { x: 3.5, y: 4 },
    ];
    draft.shapes.h0!.route = [
      { x: 3, y: 0.5 },
      { x: 8, y: 0.5 },
    ];
  });
  isAsNew(edited);
  const after = computeJumps(edited);
  expect(after.get('h7')).toEqual(before.get('h7')?.filter(point => point.by !== 'v3'));
  // `h2` jumps over neither edited line, so its list must be the same object, not just an equal
  // one.
  expect(after.get('h2')).toBe(before.get('h2'));
  // The box is no connector, so even the whole map has to stay the same object.
  const moved = edit(edited, draft => {
    draft.shapes.box = { id: 'box', kind: 'shape', name: '', x: 1, y: 1, w: 1, h: 1 };
  });
  expect(computeJumps(moved)).toBe(after);
  // Hiding `v2` changes which connectors take part, so lines can't just be replaced in their
  // places.
  const hidden = edit(moved, draft => {
    draft.shapes.v1!.route![0]!.y = 3;
    draft.shapes.v2!.hidden = true;
  });
  isAsNew(hidden);
  // Back to an earlier page, as after an undo, while the cache holds the later one.
  isAsNew(moved);
  // Reversing the order changes which line is the upper one at the crossings.
  isAsNew(edit(moved, draft => void draft.root.reverse()));
  const off = edit(moved, draft => {
    draft.layout.jumpStyle = 'none';
  });
  expect(computeJumps(off).size).toBe(0);
});

test('nothing jumps over a line whose layer is hidden, from the moment when it is', () => {
  const page = { ...pageOf(CROSS, {}, { layers: ['wires'] }), layers: [{ ...newLayer('Wires'), id: 'wires' }] };
  expect(jumping(page)).toEqual(['down 1']);
  // Shapes and order are the same objects as before; only the layers differ, so the cache has to
  // compare those too.
  expect(jumping({ ...page, layers: [{ ...page.layers[0]!, visible: false }] })).toEqual([]);
});

test('jumps bulge up, to the left on upright legs, and are smaller near the ends of their leg', () => {
  const at = (x: number, y: number, t: number) => [{ seg: 0, t, p: { x, y }, by: 'b' }];
  const points = (...xy: [number, number][]) => xy.map(([x, y]) => ({ x, y }));
  // With style `2` a jump is a triangle. Segment 0 is the start and 1 leads to the jump, so
  // segment 2 ends at its peak.
  const peak = (route: { x: number; y: number }[], jumps: ReturnType<typeof at>) =>
    jumpPath(route, jumps, '2', 0.1)[2]
      ?.slice(1)
      .map(n => Math.round((n as number) * 100) / 100);
  expect(peak(points([0, 0], [2, 0]), at(1, 0, 0.5))).toEqual([1, -0.1]);
  expect(peak(points([2, 0], [0, 0]), at(1, 0, 0.5))).toEqual([1, -0.1]);
  expect(peak(points([0, 0], [0, 2]), at(0, 1, 0.5))).toEqual([-0.1, 1]);
  expect(peak(points([0, 2], [0, 0]), at(0, 1, 0.5))).toEqual([-0.1, 1]);
  // The crossing lies 0.06 from the start of the leg, which limits the jump to 0.06 / 1.2 = 0.05.
  expect(peak(points([0, 0], [2, 0]), at(0.06, 0, 0.03))).toEqual([0.06, -0.05]);
  expect(jumpPath(points([0, 0], [2, 0]), at(1, 0, 0.5), 'gap', 0.1)).toEqual([
    [0, 0, 0],
    [1, 0.9, 0],
    [0, 1.1, 0],
    [1, 2, 0],
  ]);
});

test('a jump bulges away from the arrowhead beside it', () => {
  const turned = (down: number[]) => computeJumps(pageOf({ ...CROSS, down })).get('across')?.[0]?.isTurned ?? false;
  // Both ends lie 0.12 from the crossing, but only the first lies above it, on the side to which a
  // horizontal leg's jumps bulge.
  expect([turned([1, 2, 1, 0.88]), turned([1, 0, 1, 1.12])]).toEqual([true, false]);
  const [jump] = computeJumps(pageOf({ ...CROSS, down: [1, 2, 1, 0.88] })).get('across')!;
  const route = [0, 2].map(x => ({ x, y: 1 }));
  expect(jumpPath(route, [jump!], '2', 0.1)[2]?.at(-1)).toBeCloseTo(1.1);
});

test('over lines that run close to each other goes one jump, and no line under it', () => {
  // The crossings lie 0 and 0.05 apart, less than two jump sizes (0.2), so one jump runs from 1 -
  // 0.1 to 1.05 + 0.1.
  const jumps = [1, 1, 1.05].map(x => ({ seg: 0, t: x / 2, p: { x, y: 0 }, by: 'b' }));
  const route = [
    { x: 0, y: 0 },
    { x: 2, y: 0 },
  ];
  for (const style of ['arc', 'gap', 'square', '2', '3', '6']) {
    const ends = jumpPath(route, jumps, style, 0.1).map(seg => seg.slice(-2) as [number, number]);
    const across = ends.map(([x]) => x);
    // Ends already in ascending order show that no segment runs back under the jump.
    expect(across, style).toEqual([...across].sort((a, b) => a - b));
    expect(across[1], style).toBeCloseTo(0.9);
    expect(across.at(-2), style).toBeCloseTo(1.15);
  }
});

test('where a trunk of several lines crosses another one, only one of them jumps', () => {
  // Two from one shape, and a third that lies between them in the order.
  const page = pageOf({ back: [0, 1, 4, 1, 4, 3], between: [1, 0, 1, 2], front: [0, 1, 3, 1, 3, 3] });
  for (const id of ['back', 'front']) page.shapes[id]!.conn = { route: 'rightAngle', begin: { shape: 'switch' } };
  expect(jumping(page)).toEqual(['between 1', 'front 1']);
  // `back` and `front` share their first stretch and both begin at `switch`, so of the two jumps
  // at (1, 1) only that of `front` is drawn.
  expect([...drawnJumps(page).keys()]).toEqual(['front']);
});
