/*
 * Checks the wireframe controls and the UML figures by what they draw: the words, the colours and
 * the bounds of their paths. Importing the index registers the generators that `runGenerator`
 * looks up by name, so the tests depend on that import. Several tests reach a part by its place in
 * `paths`, which makes the drawing order of those figures something the tests hold fixed. Bounds
 * are compared in inches, often with a small allowance for rounding.
 */
import { expect, test } from 'vitest';
import { pathBounds } from '../../core/geometry/path.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { runGenerator } from '../../core/presets/generator.ts';
import type { GenParams, ResolvedGeom, Shape } from '../../core/types/index.ts';
import '../index.ts';

const draw = (name: string, w: number, h: number, params: GenParams = {}, more: Partial<Shape> = {}) =>
  runGenerator(name, { id: 's1', kind: 'shape', name, x: 0, y: 0, w, h, ...more }, w, h, params);

/**
 * `sol` carries the settings of a single control, such as its entries, selection or state, while
 * `kind` chooses the control.
 */
const control = (kind: string, w: number, h: number, sol: Shape['sol'] = {}) => draw('wfCtl', w, h, { kind }, { sol });
/**
 * Fails outright when a drawing has no `extra`, so it suits only figures that bring words of their
 * own.
 */
const texts = ({ extra }: ResolvedGeom) => extra!.items.map(({ text }) => text);
/** Of what can be seen. */
const colors = ({ paths }: ResolvedGeom) => paths.filter(({ tone }) => tone !== 'none').map(({ color }) => color);

// At a height of 0.5 the list has room for two of its three entries, and the number 2 is shown as
// text. Tabs and spaces before a tree entry don't appear in its words. An empty list of tabs gives
// the usual three.
test.each([
  ['listbox', 1.6, 1.2, {}, ['Item 1', 'Item 2', 'Item 3', 'Item 4', 'Item 5']],
  ['listbox', 1.6, 0.5, { items: ['a', 2, 'c'] }, ['a', '2']],
  ['menu', 1.8, 0.6, {}, ['Cut', 'Ctrl+X', 'Copy', 'Ctrl+C']],
  ['menubar', 2.6, 0.28, {}, ['File', 'Edit', 'View', 'Insert', 'Format', 'Tools', 'Help']],
  ['tree', 1.6, 1.1, { items: ['A', '\tB', '  C'] }, ['A', 'B', 'C']],
  ['tabs', 3, 1, { items: [] }, ['Tab 1', 'Tab 2', 'Tab 3']],
])('a %s of %d by %d inches shows the entries that fit', (kind, w, h, sol, expected) => {
  expect(texts(control(kind, w, h, sol))).toEqual(expected);
});

test.each(['listbox', 'tree', 'tabs', 'menu', 'accordion', 'breadcrumb', 'pagination'])(
  'the entries of a %s have the size and the colour that somebody chose',
  kind => {
    const drawn = draw('wfCtl', 5, 2, { kind }, { style: { char: { size: 12, color: '#c00000' } } });
    // Picked by colour, since a control may also hold words that don't take the chosen style. More
    // than one must be left, or the check of the sizes would prove little.
    const letters = drawn.extra!.items.filter(({ color }) => color === '#c00000');
    expect(letters.length).toBeGreaterThan(1);
    expect(new Set(letters.map(({ size }) => size))).toEqual(new Set([12]));
  },
);

test('the words that a figure brings along give way to what is typed on it', () => {
  const typed = (kind: string) => texts(draw('wfCtl', 6, 2, { kind }, { text: textOf('Coffee') }));
  // Both figures have words of their own until text is typed; then no item may remain beside it.
  expect(['productTile', 'footer'].map(typed)).toEqual([[], []]);
});

test('a breadcrumb keeps all of its entries inside, the longest shortened, with even gaps', () => {
  const items = ['Home', 'Products', 'Kitchen appliances and machines', 'Coffee', 'Grinder'];
  // The separators are items too and would spoil both the list of words and the gaps.
  const words = control('breadcrumb', 2.2, 0.25, { items }).extra!.items.filter(({ text }) => text !== '›');
  expect(words.map(({ text }) => text.replace(/.…$/, '…'))).toEqual([
    'Home',
    'Products',
    expect.stringMatching(/^Kitchen.*…$/),
    'Coffee',
    'Grinder',
  ]);
  expect(words.at(-1)!.x + words.at(-1)!.w).toBeLessThan(2.22);
  // `slice(1)` shifts the index, so `words[i]` is the entry before the one at `x`. The gap runs
  // from the end of one to the start of the next.
  const gaps = words.slice(1).map(({ x }, i) => x - words[i]!.x - words[i]!.w);
  for (const gap of gaps) expect(gap).toBeCloseTo(gaps[0]!);
});

test.each(['login', 'dialog', 'wizard', 'pagination', 'hero'])('a small %s keeps all of its parts inside', kind => {
  const { paths, extra } = control(kind, 1, 0.8);
  // Paths are checked only at the bottom, words at the right as well; both may pass the edge by
  // less than 0.01.
  for (const { segs } of paths) expect(pathBounds(segs)!.y + pathBounds(segs)!.h).toBeLessThan(0.81);
  for (const { x, y, w, h } of extra!.items) expect([x + w < 1.01, y + h < 0.81]).toEqual([true, true]);
});

test('the chosen entry is marked when there is one', () => {
  const marks = (sol: Shape['sol']) =>
    colors(control('listbox', 1.6, 1.2, sol)).filter(color => color === '#d9e3f5').length;
  // The cast lets text through where the type wants a number; a selection of "2" must still mark
  // an entry.
  const typed = { selected: '2' as unknown as number };
  // Without a choice one entry is marked. The usual list has five entries, so 7 marks none.
  expect([marks({}), marks({ selected: 7 }), marks(typed)]).toEqual([1, 0, 1]);
});

test('controls look as their state says', () => {
  const box = (wfState?: string) => colors(control('checkbox', 1.4, 0.24, { wfState }));
  // An `undefined` is a visible path without a colour of its own. Only the checked box, which is
  // also the default, has this second path.
  expect([box(), box('unchecked'), box('disabled')]).toEqual([['#2f6fd6', undefined], ['#ffffff'], ['#ffffff']]);
  // The second path is the knob. In a switch 0.5 wide, a left edge beyond 0.2 means that it sits
  // on the right.
  const knob = (wfState: string) => pathBounds(control('switch', 0.5, 0.25, { wfState }).paths[1]!.segs)!.x > 0.2;
  expect([knob('checked'), knob('unchecked'), knob('disabled')]).toEqual([true, false, false]);
});

test('the stars of a rating stay within it, however high it is', () => {
  // At 0.9 high, two stars as wide as the control is high would already pass the width of 1.2, so
  // the width has to limit them too.
  for (const h of [0.22, 0.9]) {
    const { x, w } = pathBounds(control('rating', 1.2, h).paths.at(-1)!.segs)!;
    expect(x + w).toBeLessThanOrEqual(1.2);
  }
});

test('a longer lifeline keeps its head and the places of its messages', () => {
  for (const kind of ['object', 'actor', 'plain']) {
    const [usual, longer] = [4.5, 7].map(h => {
      const { paths, cxn, text } = draw('umlLifeline', 1.3, h, { kind });
      // Connection points are fractions of the height; multiplied by `h` they become inches, which
      // is what must not change between 4.5 and 7.
      return { head: pathBounds(paths[0]!.segs), text, places: cxn.map(({ y }) => y * h) };
    });
    expect(longer!.head).toEqual(usual!.head);
    expect(longer!.text).toEqual(usual!.text);
    // A longer line may only add points at its end, so the first ones are compared. Six decimals
    // absorb the rounding from dividing by `h` and multiplying again.
    const kept = longer!.places.slice(0, usual!.places.length);
    expect(kept.map(y => y.toFixed(6))).toEqual(usual!.places.map(y => y.toFixed(6)));
    expect(longer!.places.length).toBeGreaterThan(usual!.places.length);
  }
  const { cxn } = draw('umlLifeline', 1.3, 4.5, { kind: 'object' });
  // One point on top and 18 on the line. The first of these is at 0.3375 + 4.1625 / 19, about
  // 0.5566 inches, and 0.5566 / 4.5 is 0.1237. The last lies 18 such steps below 0.3375, at about
  // 4.281 inches or 0.9513.
  expect([cxn.length, cxn[1]!.y, cxn[18]!.y]).toEqual([19, expect.closeTo(0.1237, 4), expect.closeTo(0.9513, 4)]);
});

// The numbers are the width of the tab and the height of the divider. Without a `split` the
// divider is halfway down, at 1.2 of 2.4; with 0.25 it is at 0.6. A loop has no divider even when
// a `split` is given.
test.each([
  [{}, 'alt', 0.505, 1.2],
  [{ op: 'par', split: 0.25 }, 'par', 0.505, 0.6],
  [{ op: 'loop', split: 0.25 }, 'loop', 0.59, undefined],
  [{ op: 'sd' }, 'sd', 0.45, undefined],
])('a fragment %j shows its operator and its operands', (frag, label, tab, divider) => {
  const drawn = draw('umlFrag', 4, 2.4, {}, { sol: { frag } });
  expect([texts(drawn), pathBounds(drawn.paths[1]!.segs)!.w]).toEqual([[label], expect.closeTo(tab)]);
  // Without a third path the `&&` yields `undefined`, which is what the table expects for `loop`
  // and `sd`.
  expect(drawn.paths[2] && pathBounds(drawn.paths[2].segs)!.y).toBe(divider);
});

test('a state with more than its name has a line below that', () => {
  const paths = (text: string) => draw('umlState', 1.6, 0.9, {}, { text: textOf(text) }).paths.length;
  // The second path is the line below the name; it appears once the text has a second line.
  expect([paths('Idle'), paths('Idle\nentry / stop')]).toEqual([1, 2]);
});
