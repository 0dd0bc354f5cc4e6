/*
 * Checks how values from the data fields of shapes become texts, icons, bars, colours and legends
 * in a drawing. Most tests build a small document, put it into the shared store with setDoc, run a
 * command by name and then read the store again; others hand a document or plain values straight
 * to the functions. The store is one for the whole module, so a test that uses it first sets its
 * own document. Places are checked by numbers: boxes are given by their centre, width and height,
 * and y grows downwards. The imports without names are there for what they do when loaded, as the
 * commands are called by their names.
 */
import { expect, test } from 'vitest';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { newLayer } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { withoutLeftovers } from '../../core/model/without-leftovers.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { DataField, DataGraphicItem, DataGraphicRule, Shape } from '../../core/types/index.ts';
import { shadeColor } from '../../lib/color.ts';
import { extrasBounds, extrasBoxes } from '../../render/extras-bounds.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { run } from '../../ui/commands.ts';
import './color-by-value.ts';
import './commands.ts';
import { breaksWords, dgItemPos, saysItself } from './data-graphic.tsx';
import { onFreeSide } from './free-side.ts';
import { legendRows } from './legend.tsx';
import { squeezed } from './letters.ts';
import './new-values.ts';
import './unused-rules.ts';
import { iconIndex, ruleMatches, valueColor } from './rules.ts';
import { AMBER, GREEN, RED, VALUE_COLORS } from './styles.ts';

// Each row has the operator, its two operands, values that must match and values that must not.
// Bounds of between may come in either order, as 10 and 5 take in 7. A comma can be the decimal
// sign, and dates with slashes have the month first: 2/1/2027 is after 1/5/2027. Units are
// converted, so 9 lb, about 4.1 kg, is not above 5 kg. A day has to last 6 to 12 hours here, not
// 24, for 12 h to lie between one and two days. An unknown operator matches nothing.
test.each<[DataGraphicRule['op'], string, string, string[], string[]]>([
  ['=', '5', '', ['5', '5.0', '$5', ' 5 % '], ['6', 'five']],
  ['=', 'Open', '', ['open'], ['Opened', '']],
  ['!=', '5', '', ['6', 'n/a'], ['5,0']],
  ['>', '0', '', ['0,5'], ['n/a', '0', '']],
  ['<=', '-1', '', ['-1', '−2'], ['0']],
  ['between', '10', '5', ['7', '5', '10'], ['11', 'x']],
  ['between', '3', '', ['0', '2'], ['4']],
  ['>=', '1/5/2027', '', ['2027-01-05', '2/1/2027'], ['12/1/2026', 'soon', '7']],
  ['>', '5 kg', '', ['5.5 kg'], ['4 kg', '9 lb', 'heavy']],
  ['between', '1 day', '2 days', ['12 h'], ['3 h', '1 week']],
  ['contains', 'ea', '', ['Lead'], ['Led']],
  ['?', '1', '', [], ['1']],
])('the rule %s %s %s', (op, a, b, yes, no) => {
  // Comparing the list of wrong values with an empty list makes a failure name the values, which a
  // bare true or false would not.
  expect(yes.filter(value => !ruleMatches({ op, a, b }, value))).toEqual([]);
  expect(no.filter(value => ruleMatches({ op, a, b }, value))).toEqual([]);
});

test('icons go by rules, else by thirds', () => {
  const item: DataGraphicItem = { id: 'i', kind: 'icon', field: 'f' };
  // Without rules the number picks the icon, with the highest third first: 100 gives 0, 50 gives 1
  // and 10 gives 2. Text that is no number gives -1, which means no icon.
  expect(['100', '50', '10', 'abc', ''].map(value => iconIndex(item, value))).toEqual([0, 1, 2, -1, 2]);
  const rules = [{ op: '=', a: '1', icon: 4 }];
  // As soon as an item has rules the thirds no longer count: 2 fits no rule and gets -1, though it
  // is a number.
  expect(['1', '2'].map(value => iconIndex({ ...item, rules }, value))).toEqual([4, -1]);
});

/**
 * All values are typed as strings, so numbers, dates and units in these tests have to be
 * recognised from the text itself.
 */
const field = (value: string, key = 'Cost'): DataField => ({ key, label: '', type: 'string', value });
/**
 * The underscore is needed because with is a reserved word. Since more is spread last, a data
 * entry in it would replace the field made here.
 */
const with_ = (value: string, more: Partial<Shape> = {}) => ({ data: [field(value)], ...more });

test('data on a wall can be read, and behind the next shape they cannot', () => {
  // Chairs reach from y 1.85 to 2.15, desks from 1.2 to 1.8 and the wall from 2.3 to 2.4. Above a
  // chair there is just 0.05 before the desk, below it 0.15 before the wall, so a name has to run
  // over one of them, and the wall is the one that does no harm.
  const chairs = [1, 1.7, 2.4, 3.1].map(
    (x, i) => [`chair${i}`, box(x, 2, 0.3, 0.3, with_('Maximilian Hohenstein'))] as const,
  );
  const desks = [1, 1.7, 2.4, 3.1].map((x, i) => [`desk${i}`, box(x, 1.5, 0.68, 0.6)] as const);
  const wall = line([0, 2.35], [5, 2.35], { sol: { wall: { t: 0.1 } } });
  const doc = drawing({ ...Object.fromEntries([...desks, ...chairs]), wall });
  const ids = chairs.map(([id]) => id);
  const [item] = onFreeSide(doc, doc.pages[0]!, ids, [{ id: 'i', kind: 'text', field: 'Cost', label: true }]);
  expect(item!.pos?.v).toBe('below');
});

/**
 * Reads the store at each call, so the same id gives the new style after a command or an edit.
 */
const styleOf = (id: string) => effectiveStyle(store.doc, store.docPage.shapes[id]!, themeOf(store.doc, store.docPage));

test('shapes are filled by their values, with a text that can be read', () => {
  // A text colour that the shape has of its own must win over the one chosen to suit the fill,
  // which is checked on b below.
  const own = { style: { char: { color: '#123456' } } };
  store.setDoc(
    drawing({
      a: box(1, 1, 1, 1, with_('amber')),
      b: box(1, 1, 1, 1, with_('blue', own)),
      c: box(1, 1, 1, 1, with_('')),
    }),
  );
  // With nothing selected, the command is for all shapes of the page.
  store.select([]);
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  const [graphic] = Object.values(store.doc.dataGraphics);
  expect(graphic!.items[0]!.rules!.map(({ a }) => a)).toEqual(['amber', 'blue']);
  store.execDoc('', doc => {
    Object.assign(doc.dataGraphics[graphic!.id]!.items[0]!.rules![0]!, { color: '#f2b632' });
  });
  expect(styleOf('a')).toMatchObject({ fill: { type: 'solid', color: '#f2b632' }, char: { color: '@dk1' } });
  expect(styleOf('b').char.color).toBe('#123456');
  expect(styleOf('c').fill).toEqual(styleOf('c').fill);
  expect(styleOf('c').fill).not.toMatchObject({ color: '#f2b632' });
  expect(valueColor('x')).toBe(valueColor('x'));
});

test('a field is scaled by the values of all shapes that share the data graphic', () => {
  // The values run from -20 to 170 in steps of 10. The line with 9999 has no dg and so must not
  // stretch the scale.
  const values = Array.from({ length: 20 }, (_, i) => [
    `s${i}`,
    box(1, 1, 1, 1, with_(String(i * 10 - 20), { dg: 'g' })),
  ]);
  const doc = drawing({ ...Object.fromEntries(values), l: line([0, 0], [1, 1], with_('9999')) });
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [] };
  store.setDoc(doc);
  // Just one shape is selected, yet the scale has to come from all twenty that share the data
  // graphic.
  store.select(['s3']);
  // The second run must change the bar that is there and not add another, so a single item is
  // expected.
  for (let i = 0; i < 2; i++) run('quickDataGraphic', { kind: 'bar', field: 'Cost' });
  expect(store.doc.dataGraphics.g!.items).toMatchObject([{ kind: 'bar', min: -20, max: 170 }]);
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  const rules = store.doc.dataGraphics.g!.items[1]!.rules!;
  expect(rules.map(({ op }) => op)).toEqual(['<', 'between', '>']);
  // The bands are thirds of the range: 190 / 3 is 63.3, so the limits are -20 + 63.3 = 43.3 and
  // 170 - 63.3 = 106.7.
  expect([rules[0]!.a, rules[2]!.a]).toEqual(['43.3', '106.7']);
});

test('without a selection every shape keeps its data graphic, and all of these show the field', () => {
  const doc = drawing({
    a: box(1, 1, 1, 1, with_('1', { dg: 'g' })),
    b: box(1, 1, 1, 1, with_('2', { dg: 'h' })),
    c: box(1, 1, 1, 1, with_('3')),
  });
  for (const id of ['g', 'h']) doc.dataGraphics[id] = { id, name: id, items: [] };
  store.setDoc(doc);
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  // The shape that had no data graphic joins g, and no third one is made. Those of a and b stay
  // apart, and each gets the new item.
  expect(['a', 'b', 'c'].map(id => store.docPage.shapes[id]!.dg)).toEqual(['g', 'h', 'g']);
  expect(Object.values(store.doc.dataGraphics).map(({ items }) => items.length)).toEqual([1, 1]);
  run('dgPosition', { h: 'left' });
  // The command was given the horizontal place alone; the vertical one is filled in as top.
  expect(store.doc.dataGraphics.g!.defaultPos).toEqual({ h: 'left', v: 'top' });
  store.select(['a']);
  run('applyDataGraphic', '');
  expect(store.docPage.shapes.a!.dg).toBeUndefined();
});

test('data that selected shapes show elsewhere stays where it is on the others', () => {
  const doc = drawing({ a: box(1, 1, 1, 1, with_('1', { dg: 'g' })), b: box(3, 1, 1, 1, with_('2', { dg: 'g' })) });
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [{ id: 'i', kind: 'text', field: 'Cost' }] };
  store.setDoc(doc);
  store.select(['a']);
  // The first run has to give a a data graphic of its own, because b still uses g. The second
  // finds that a no longer shares and changes the same copy, so two data graphics are left and not
  // three.
  for (const h of ['left', 'right']) run('dgPosition', { h });
  const { dataGraphics } = store.doc;
  const { a, b } = store.docPage.shapes;
  expect([b!.dg, dataGraphics.g!.defaultPos, dataGraphics[a!.dg!]!.defaultPos]).toEqual([
    'g',
    undefined,
    { h: 'right', v: 'top' },
  ]);
  expect(Object.keys(dataGraphics)).toHaveLength(2);
});

test('a legend lists all data graphics that are shown, but for those with a legend of their own', () => {
  const doc = drawing({
    a: box(1, 1, 1, 1, with_('1', { dg: 'g' })),
    b: box(3, 1, 1, 1, with_('2', { dg: 'h' })),
    c: box(5, 1, 1, 1, with_('3', { dg: 'g' })),
  });
  const color = (id: string, values: string[]): DataGraphicItem => ({
    id,
    kind: 'color',
    field: 'Cost',
    rules: values.map(a => ({ op: '=', a, color: '#ff0000' })),
  });
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [color('i', ['1', '3'])] };
  // Both data graphics have a rule for 1, but b, the one shape with h, has the value 2. The legend
  // for b alone therefore shows a single row.
  doc.dataGraphics.h = { id: 'h', name: 'H', items: [color('k', ['1', '2'])] };
  store.setDoc(doc);
  // Gives one list of labels for each legend on the page, in the order of the shapes.
  const rows = () =>
    Object.values(store.docPage.shapes).flatMap(({ sol }) =>
      sol?.legend ? [sol.rows!.map(({ label }) => label)] : [],
    );
  run('insertLegend');
  expect(rows()).toEqual([['Cost 1', 'Cost 3', 'Cost 2']]);
  store.select(['b']);
  run('insertLegend');
  // Once h has a legend of its own, its row leaves the first legend, which was not selected or
  // edited for this.
  expect(rows()).toEqual([['Cost 1', 'Cost 3'], ['Cost 2']]);
});

test('a legend names nothing that is put on a hidden layer, or on one that is hidden later', () => {
  const doc = drawing({ a: box(1, 1, 1, 1, with_('1', { dg: 'g' })), b: box(3, 1, 1, 1, with_('2', { dg: 'g' })) });
  const rules = ['1', '2'].map(a => ({ op: '=', a, color: '#ff0000' }) as const);
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [{ id: 'i', kind: 'color', field: 'Cost', rules }] };
  store.setDoc(doc);
  run('insertLegend');
  // Sets the layer and the membership of b in one edit and then reads the legend, which has to
  // follow without a command.
  const rowsWith = (visible: boolean, layers: string[]) => {
    store.exec('', (_, page) => {
      page.layers = [{ ...newLayer('L'), id: 'l', visible }];
      page.shapes.b!.layers = layers;
    });
    return Object.values(store.docPage.shapes).flatMap(({ sol }) => sol?.rows?.map(({ label }) => label) ?? []);
  };
  const both = ['Cost 1', 'Cost 2'];
  // The calls run in this order and each starts from the state before it. With b on the layer,
  // hiding this drops the row of b; taking b off the hidden layer brings it back, and putting it
  // there again drops it once more.
  expect([rowsWith(true, ['l']), rowsWith(false, ['l']), rowsWith(false, []), rowsWith(false, ['l'])]).toEqual([
    both,
    ['Cost 1'],
    both,
    ['Cost 1'],
  ]);
});

test('a legend shows colours that values have without rules, and numbers in their order', () => {
  const values = ['VLAN 20', 'VLAN 1', 'VLAN 10', ''];
  store.setDoc(
    drawing(Object.fromEntries(values.map((value, i) => [`s${i}`, box(1 + i, 1, 1, 1, with_(value, { dg: 'g' }))]))),
  );
  const show = (rules?: DataGraphicItem['rules']) =>
    store.execDoc('', doc => {
      // The rules key is left out when there are none, rather than set to undefined, so the item
      // is one that never had rules.
      const item = { id: 'i', kind: 'color', field: 'Cost', ...(rules && { rules }) } as const;
      doc.dataGraphics.g = { id: 'g', name: 'G', items: [item] };
    });
  // Asks for the rows directly, so no legend shape is needed on the page.
  const rows = () => legendRows(store.doc, store.docPage, store.doc.dataGraphics.g!);
  show();
  // The ids are in the order of the numbers, 1, 10, 20, while the shapes stand as 20, 1, 10. The
  // legend must have this order and the very colours that the shapes are filled with.
  const fills = ['s1', 's2', 's0'].map(id => styleOf(id).fill as { color: string });
  expect(rows().map(({ color }) => color)).toEqual(fills.map(({ color }) => color));
  // The rules are in the order of the shapes too, so the sorted labels below show that the order
  // of rules does not decide that of number rows.
  show(values.slice(0, 3).map(a => ({ op: '=', a, color: '#ff0000' })));
  expect(rows().map(({ label }) => label)).toEqual(['Cost VLAN 1', 'Cost VLAN 10', 'Cost VLAN 20']);
});

test('a selected group shows the data of what is in it', () => {
  const [a, b, d] = ['1', '2', '3'].map(value => box(1, 1, 1, 1, with_(value)));
  store.setDoc(drawing({ a: a!, b: b!, c: box(1, 1), g: group(1, 1, 2, 2, ['a', 'b', 'c']), d: d! }));
  store.select(['g']);
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const { shapes } = store.docPage;
  // The group itself gets no data graphic, nor does c, which is in it but has no data, nor d,
  // which has data but is not in it.
  expect(Object.keys(shapes).filter(id => shapes[id]!.dg)).toEqual(['a', 'b']);
});

test('a legend says what the data graphic is, also after that has changed', () => {
  const shown = (value: string) => box(1, 1, 1, 1, with_(value, { dg: 'g' }));
  const doc = drawing({ a: shown('1'), b: shown('7') }, { w: 11 });
  const rules = [
    { op: 'between', a: '1', b: '5', color: '#ff0000' },
    { op: '=', a: '7', color: '#00ff00' },
  ];
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [{ id: 'i', kind: 'color', field: 'Cost', rules }] };
  store.setDoc(doc);
  run('insertLegend');
  // The legend is found as the last shape at the root of the page, and anew at each call, so that
  // later checks see the changed shape.
  const legend = () => store.docPage.shapes[store.docPage.root.at(-1)!]!;
  expect(store.sel).toEqual([legend().id]);
  expect(legend().sol!.rows!.map(({ label, color }) => [label, color])).toEqual([
    ['Cost between 1 – 5', '#ff0000'],
    ['Cost 7', '#00ff00'],
  ]);
  // As y is the centre, the top edge has to be worked out. It is kept here to show that the legend
  // grows downwards.
  const top = legend().y - legend().h / 2;
  store.select(['a']);
  run('quickDataGraphic', { kind: 'icon', field: 'Cost' });
  expect(
    legend()
      .sol!.rows!.map(({ label }) => label)
      .slice(2),
  ).toEqual(['Cost: High', 'Cost: Medium', 'Cost: Low']);
  // Two rows for colours and three for icons make five: 0.35 + 0.22 * 5 = 1.45. With the top
  // fixed, the three new rows move the centre down by half of 0.66, which is 0.33.
  expect(legend().h).toBeCloseTo(0.35 + 0.22 * 5);
  expect(legend().y - legend().h / 2).toBeCloseTo(top);

  // Larger letters have room, and the legend keeps to its corner.
  const { x, w, h } = legend();
  const { id } = legend();
  store.exec('Font Size', (_, page) => {
    page.shapes[id]!.style!.char = { size: 16 };
  });
  expect([legend().w, legend().h]).toEqual([2 * w, 2 * h]);
  // At double size, half the width is the old w and half the height the old h. So x + w is the new
  // right edge and y - h the new top, and both must be where they were: it is the top right corner
  // that stays.
  expect([legend().x + w, legend().y - h]).toEqual([expect.closeTo(x + w / 2), expect.closeTo(top)]);
});

test('the places of items about a shape', () => {
  // The shape is 2 by 1 and the item 0.5 by 0.2. The results are the item's left and top, measured
  // from the top left corner of the shape, and are rounded to two decimals against floating point
  // noise.
  const at = (h: never, v: never) =>
    Object.values(dgItemPos({ h, v }, 2, 1, 0.5, 0.2)).map(n => Math.round(n * 100) / 100);
  // Outside the shape a gap of 0.06 is kept: -(0.5 + 0.06) and -(0.2 + 0.06).
  expect(at('farLeft' as never, 'above' as never)).toEqual([-0.56, -0.26]);
  expect(at('left' as never, 'top' as never)).toEqual([0.03, 0.03]);
  expect(at('center' as never, 'middle' as never)).toEqual([0.75, 0.4]);
  // Inside, the distance to the edge is 0.03: 2 - 0.5 - 0.03 = 1.47 and 1 - 0.2 - 0.03 = 0.77.
  expect(at('right' as never, 'bottom' as never)).toEqual([1.47, 0.77]);
  expect(at('farRight' as never, 'below' as never)).toEqual([2.06, 1.06]);
});

test('icons in even steps use all of their set, and each word has an icon of its own', () => {
  const at = (style: string) =>
    ['100', '75', '50', '25', '0'].map(value => iconIndex({ id: 'i', kind: 'icon', field: 'f', style }, value));
  // The value 0 is at the bottom of this range. Its icon must still have bounds, where null would
  // mean that the shape shows nothing.
  const lowest = { kind: 'icon', id: 'i', field: 'Cost', min: 0, max: 100 } as const;
  for (const style of ['quarters', 'ratings']) {
    const doc = drawing({ a: box(1, 1, 1, 1, with_('0', { dg: 'g' })) });
    doc.dataGraphics.g = { id: 'g', name: 'G', items: [{ ...lowest, style }] };
    expect(extrasBounds(doc, doc.pages[0]!, doc.pages[0]!.shapes.a!)).not.toBeNull();
  }
  expect([at('quarters'), at('stars')]).toEqual([
    [0, 1, 2, 3, 4],
    [0, 1, 2, 3, 4],
  ]);
  store.setDoc(
    drawing({ a: box(1, 1, 1, 1, with_('Open')), b: box(1, 1, 1, 1, with_('Closed')), c: box(1, 1, 1, 1, with_('')) }),
  );
  run('quickDataGraphic', { kind: 'icon', field: 'Cost' });
  const [graphic] = Object.values(store.doc.dataGraphics);
  // Each word got a rule with an icon of its own. These ignore case, so closed finds the icon of
  // Closed, and x has none as long as no shape has this value.
  expect(['Open', 'closed', 'x'].map(value => iconIndex(graphic!.items[0]!, value))).toEqual([0, 1, -1]);
  store.exec('', (_, page) => {
    page.shapes.c!.data![0]!.value = 'x';
  });
  // The data graphic is looked up again by its id, because the object held in graphic is the one
  // from before the edit.
  expect(iconIndex(store.doc.dataGraphics[graphic!.id]!.items[0]!, 'x')).toBe(2);
});

test('values that appear later get the next colour, and their line in the legend', () => {
  store.setDoc(drawing({ a: box(1, 1, 1, 1, with_('Open')), b: box(3, 1, 1, 1, with_('Closed')) }, { w: 11 }));
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  run('insertLegend');
  const before = store.doc;
  // A plain edit of the data, with no command for data graphics: the new rule and the new row have
  // to come by themselves.
  const set = (id: string, value: string) =>
    store.exec('', (_, page) => {
      page.shapes[id]!.data![0]!.value = value;
    });
  set('a', 'Busy');
  const labels = () =>
    Object.values(store.docPage.shapes)
      .at(-1)!
      .sol!.rows!.map(({ label }) => label);
  expect(labels()).toEqual(['Cost Closed', 'Cost Busy']);
  // Open and Closed took the first two colours. Busy gets the third even though no shape is Open
  // any more, so a colour does not change its meaning.
  expect(styleOf('a').fill).toMatchObject({ color: VALUE_COLORS[2] });
  store.undo();
  // The identical object is expected, so a single undo takes back the value together with the rule
  // and the legend row that came with it.
  expect(store.doc).toBe(before);
  // Who took a colour away wants none for it.
  store.execDoc('', doc => void Object.values(doc.dataGraphics)[0]!.items[0]!.rules!.pop());
  // With the last rule gone just the one for Open is left, and after this edit no shape has that
  // value. Neither Gone nor Closed may get a rule, so the legend ends up without rows.
  set('a', 'Gone');
  expect(labels()).toEqual([]);
});

/**
 * Replaces the whole document by a row of shapes s0, s1 and so on, one for each value.
 */
const shelves = (...values: string[]) =>
  store.setDoc(drawing(Object.fromEntries(values.map((value, i) => [`s${i}`, box(1 + i, 1, 1, 1, with_(value))]))));
/**
 * Changes the values of the first shapes in one edit, hence one step for undo. Shapes past the end
 * of the list keep theirs.
 */
const refresh = (...values: string[]) =>
  store.exec('', (_, page) => {
    for (const [i, value] of values.entries()) page.shapes[`s${i}`]!.data![0]!.value = value;
  });
/**
 * Returns the array of the store and no copy, so that a test can tell with toBe whether the rules
 * were touched.
 */
const rules = () => Object.values(store.doc.dataGraphics)[0]!.items[0]!.rules!;

// The last column says whether bands are expected. Numbers that repeat, small counting numbers and
// numbers with a letter behind them are names. So are 1.1 and 1.10: they are equal as numbers, yet
// they are two rooms and need a colour each.
test.each([
  ['turnovers', ['1200', '3400', '560'], true],
  ['amounts with decimals', ['1.5', '2.5'], true],
  ['prices, as people write them', ['€ 3', '€ 5'], true],
  ['weights', ['1 kg', '2 kg', '12.5 kg'], true],
  ['times', ['2 days', '4 h', '1 week'], true],
  ['rooms with letters', ['1 A', '2 B'], false],
  ['tables', ['1', '2', '3', '5'], false],
  ['departments', ['100', '400', '100', '400', '100'], false],
  ['rooms', ['1.1', '1.10'], false],
])('amounts have bands of colours, and names that are numbers one each: %s', (_, values, areBands) => {
  shelves(...values);
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  expect(rules().some(({ op }) => op !== '=')).toBe(areBands);
  // Bands or not, no value may be left without a colour.
  for (const value of values) expect(rules().some(rule => ruleMatches(rule, value))).toBe(true);
  const before = rules();
  // Changes the first digit of each value, so 1200 becomes 7200. The bands are open at both ends
  // and still take in the new amounts, so the rules have to remain the same array.
  if (areBands) refresh(...values.map(value => value.replace(/\d/, '7')));
  if (areBands) expect(rules()).toBe(before);
});

test('amounts that each had a colour of their own get bands when there are too many of these', () => {
  // Twelve different amounts, from 100 to 507 in steps of 37.
  const amounts = Array.from({ length: 12 }, (_, i) => `${100 + 37 * i}`);
  shelves(...amounts);
  const item: DataGraphicItem = { id: 'i', kind: 'color', field: 'Cost' };
  const show = (own: DataGraphicRule[]) =>
    store.execDoc('', doc => {
      doc.dataGraphics.g = { id: 'g', name: 'G', items: [{ ...item, rules: own }] };
      for (const shape of Object.values(doc.pages[0]!.shapes)) shape.dg = 'g';
    });
  // Gives each amount the colour at its place in the list, just as if these had been handed out
  // automatically. Such rules may be replaced as a whole.
  const own: DataGraphicRule[] = amounts.map((a, i) => ({ op: '=', a, color: VALUE_COLORS[i]! }));
  show(own);
  // A thirteenth amount is the one too many, and the twelve rules become three bands.
  refresh('5000');
  expect(rules().map(({ op }) => op)).toEqual(['<', 'between', '>']);
  refresh(...amounts);
  // Makes a copy with another first colour and leaves own as it was. Bands would now lose a colour
  // that somebody chose, so the next new amount must add a rule instead: 12 + 1 = 13.
  show(own.with(0, { ...own[0]!, color: '#123456' }));
  refresh('5000');
  expect(rules()).toHaveLength(13);
});

test('files hold no colour for a value that is gone, unless the user gave it one', () => {
  shelves('Vault', 'Hall', 'Yard');
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  store.execDoc('', doc => {
    const { rules } = Object.values(doc.dataGraphics)[0]!.items[0]!;
    // A colour of the user's choice for Hall, a value that no shape has after the next edit.
    rules![1] = { op: '=', a: 'Hall', color: '#ff0000' };
  });
  refresh('Shop', 'Shop', 'yard');
  const saved = () => Object.values(withoutLeftovers(store.doc).dataGraphics)[0]!.items[0]!.rules!.map(({ a }) => a);
  // Vault is gone and had an automatic colour, so it is not saved. Hall stays for its chosen
  // colour, and Yard because yard counts as the same value.
  expect(saved()).toEqual(['Hall', 'Yard', 'Shop']);
  // The open document still has all four rules, Vault included. They are left out just of what is
  // saved.
  expect(rules()).toHaveLength(4);
  store.undo();
  // After undo Vault is in use again, and its rule is there to be saved.
  expect(saved()).toEqual(['Vault', 'Hall', 'Yard']);
  // No shape has the value Mill. The two calls differ in its colour alone: the second of the list
  // passes for automatic and is dropped, while red at this place counts as chosen and is kept.
  const madeBefore = (...colors: string[]) =>
    store.execDoc('', doc => {
      const rules = ['Vault', 'Mill'].map((a, i) => ({ op: '=', a, color: colors[i]! }));
      Object.values(doc.dataGraphics)[0]!.items[0]!.rules = rules;
    });
  madeBefore(VALUE_COLORS[0], VALUE_COLORS[1]);
  expect(saved()).toEqual(['Vault']);
  madeBefore(VALUE_COLORS[0], RED);
  expect(saved()).toEqual(['Vault', 'Mill']);
});

test('colours of states say how these are, also of those that appear later', () => {
  const states = ['Fault', 'Standby', 'OK', 'Unknown'];
  store.setDoc(drawing(Object.fromEntries(states.map((state, i) => [`s${i}`, box(1 + 2 * i, 1, 1, 1, with_(state))]))));
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  const colors = () => states.map((_, i) => (styleOf(`s${i}`).fill as { color: string }).color);
  // Words for states get the colours of good, middling and bad. Unknown is not one of these and
  // starts the ordinary list at its first colour, which the three states before it have not used
  // up.
  expect(colors()).toEqual([RED, AMBER, GREEN, VALUE_COLORS[0]]);
  store.exec('', (_, page) => {
    page.shapes.s3!.data![0]!.value = 'Offline';
  });
  // Offline is a bad state as well, but red already belongs to Fault. It gets a shade of red, so
  // that the two can still be told apart.
  expect(colors()[3]).toBe(shadeColor(RED, 35));
});

test('what shapes show goes to a side where nothing is', () => {
  const rows = Object.fromEntries(
    [0, 1, 2, 3].map(i => [`s${i}`, box(1 + i * 1.3, 1 + (i % 2) * 2, 1, 1, with_('0.13'))]),
  );
  // The two boxes without data stand in the gap between s0 and s2 and on top of s3, which leaves
  // less room beside the shapes than below them.
  store.setDoc(drawing({ ...rows, right: box(2, 1), right2: box(5, 3) }));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  expect(Object.values(store.doc.dataGraphics)[0]!.items[0]!.pos).toEqual({ h: 'center', v: 'below' });
});

test('what shapes show goes where no connector runs over it, with what they showed there before', () => {
  const data = [field('7'), field('Ann', 'Owner')];
  const row = Object.fromEntries([0, 1, 2].map(i => [`s${i}`, box(2 + i * 3, 3, 1, 0.6, { data })]));
  store.setDoc(drawing({ ...row, l: line('s0', 's1'), m: line('s1', 's2') }));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  // An undefined position means that the item stays at the default place.
  expect(Object.values(store.doc.dataGraphics)[0]!.items[0]!.pos).toBeUndefined();
  run('quickDataGraphic', { kind: 'text', field: 'Owner' });
  const { doc, docPage } = store;
  const shown = ['s0', 's1', 's2'].map(id => extrasBounds(doc, docPage, docPage.shapes[id]!)!);
  // The connectors run at y = 3, through the middles of the shapes. What a shape shows, both items
  // together, must not begin above this height and end below it. This also holds for the first
  // item, which may have to move when the second one comes.
  expect(shown.filter(({ y, h }) => y < 3 && y + h > 3)).toEqual([]);
});

test('data that are short of room have letters of one size in more lines, and hidden shapes have no say', () => {
  const sizes = ['Sales', 'Marketing', 'Operations'].map(
    dept => squeezed(`Department: ${dept}`, 0.86, 0.11, false, true).size,
  );
  expect(Math.min(...sizes)).toBeGreaterThan(0.1);
  const row = [0, 1, 2].map(i => [`s${i}`, box(2 + i * 3, 3, 1, 1, with_('7'))]);
  // The hidden shapes lie almost on top of each other, 0.1 apart. If they counted, no side would
  // be free, and the item would get another place or less room than the visible row needs.
  const away = [0, 1, 2, 3].map(i => [`h${i}`, box(5, 5 + i * 0.1, 1, 1, with_('7', { hidden: true }))]);
  store.setDoc(drawing(Object.fromEntries([...row, ...away]), { w: 12 }));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const [item] = Object.values(store.doc.dataGraphics)[0]!.items;
  expect([item!.pos, item!.room]).toEqual([undefined, undefined]);
});

test('a long value beside a device keeps to its line, and off the next rack', () => {
  // The racks are 2.36 wide: the first reaches from 0.82 to 3.18 and the next begins at 4.36.
  const rack = (x: number) => box(x, 3, 2.36, 3, { sol: { rack: { units: 16 } } });
  const values = ['Switch', 'Industrial switch', 'Server'];
  const devices = values.map((value, i) => {
    const mounted = with_(value, { sol: { rackU: 1 }, glue2d: { shape: 'a', point: i, from: 0 } });
    return [`d${i}`, box(2, 2 + 0.175 * i, 1.9, 0.175, mounted)];
  });
  store.setDoc(drawing({ a: rack(2), b: rack(5.54), ...Object.fromEntries(devices) }));
  store.select(devices.map(([id]) => id as string));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const { doc, docPage } = store;
  const shown = devices.map(([id]) => extrasBounds(doc, docPage, docPage.shapes[id as string]!)!);
  // Each text must start right of the first rack's left edge and end about where the next rack
  // begins. A height below 0.26 leaves room for one line, as the devices are just 0.175 apart.
  expect(shown.map(({ x, w, h }) => x > 0.82 && x + w < 4.38 && h < 0.26)).toEqual([true, true, true]);
});

test('rooms show within what is known of them', () => {
  const sol = { space: true };
  store.setDoc(drawing({ a: box(2, 2, 2, 2, with_('Ann', { sol })), b: box(4, 2, 2, 2, with_('Bob', { sol })) }));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const { doc, docPage } = store;
  const shown = extrasBounds(doc, docPage, docPage.shapes.a!)!;
  // The room reaches from 1 to 3 both ways, with 0.1 of slack. Its neighbour begins at 3, so text
  // past that edge would seem to belong to the other room.
  expect([shown.x > 0.9, shown.x + shown.w < 3.1, shown.y > 0.9, shown.y + shown.h < 3.1]).toEqual(Array(4).fill(true));
});

test('what rooms show stays level and in its corner when their building is turned', () => {
  const sol = { space: true };
  const at = (w: number, h: number, angle: number) => {
    store.setDoc(drawing({ a: box(3, 3, w, h, with_('Ann', { sol, ...(angle && { angle }) })) }));
    run('quickDataGraphic', { kind: 'text', field: 'Cost' });
    const { doc, docPage } = store;
    const { x, y, w: width, h: height } = extrasBounds(doc, docPage, docPage.shapes.a!)!;
    return [x, y, width, height].map(value => Math.round(value * 1000) / 1000);
  };
  const level = at(2, 3, 0);
  // A room of 3 by 2 that is turned by 90 or 270 degrees covers the same area as one of 2 by 3, so
  // the text must be at the same place and with the same width and height, not turned along.
  expect([at(3, 2, 90), at(3, 2, 270), at(2, 3, 180)]).toEqual([level, level, level]);
});

test('a room shows nothing in a corner that it lacks', () => {
  // The outline, in fractions of the width and height, is an L without its top left quarter.
  const segs = polylineToSegs(
    [
      [0.5, 0],
      [1, 0],
      [1, 1],
      [0, 1],
      [0, 0.5],
      [0.5, 0.5],
    ].map(([x, y]) => ({ x: x!, y: y! })),
    true,
  );
  const bent: Partial<Shape> = {
    sol: { space: true },
    geom: { t: 'path', paths: [{ segs, fill: true, stroke: true }] },
  };
  const corner = (more: Partial<Shape>) => {
    store.setDoc(drawing({ a: box(3, 3, 4, 4, with_('Ann', { ...bent, ...more })) }));
    run('quickDataGraphic', { kind: 'text', field: 'Cost' });
    const { doc, docPage } = store;
    const { x, y, w, h } = extrasBounds(doc, docPage, docPage.shapes.a!)!;
    // The room is centred on 3, 3, so the middle of what is shown tells the corner.
    return [x + w / 2 < 3 ? 'left' : 'right', y + h / 2 < 3 ? 'top' : 'bottom'];
  };
  // Top left is taken wherever the room has it. Here it is missing, so the text goes to the right.
  // Flipping moves the gap to the top right, and the left is free. Turned by 90 the gap is back at
  // the top left, and by 270 it is at the bottom right.
  expect(corner({})).toEqual(['right', 'top']);
  expect(corner({ flipX: true })).toEqual(['left', 'top']);
  expect(corner({ flipX: true, angle: 90 })).toEqual(['right', 'top']);
  expect(corner({ flipX: true, angle: 270 })).toEqual(['left', 'top']);
});

// The desks are 1.25 by 0.625 and touch each other, so there is no free space around them. The
// name has to fit on the desk next to the number that is its text, also on the row that is turned
// by 180 degrees.
test('who sits at desks that stand close is told on these, upright and beside their numbers', () => {
  const small = { style: { char: { size: 9 } }, beh: { upright: true } };
  const names = ['Friederike Sommer', 'Wolfgang Meier', 'Ann Li', 'Bo Ek'];
  const shapes = [0, 1].flatMap(row =>
    [0, 1].map(i => {
      const turned = row === 0 && { angle: 180 };
      const more = { ...with_(names[2 * row + i]!), text: textOf(`4.${row}${i}`), ...small, ...turned };
      return [`d${row}${i}`, box(2 + 1.25 * i, 2 + 0.625 * row, 1.25, 0.625, more)];
    }),
  );
  // Chairs before them reach a little under both rows.
  const chairs = [0, 1].flatMap(i => [1.4, 3.225].map(y => [`c${i}${y}`, box(2 + 1.25 * i, y, 0.5, 0.65)]));
  store.setDoc(drawing(Object.fromEntries([...shapes, ...chairs])));
  store.select(shapes.map(([id]) => id as string));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const { doc, docPage } = store;
  for (const [id] of shapes) {
    const desk = docPage.shapes[id as string]!;
    const shown = extrasBounds(doc, docPage, desk)!;
    expect(rectInside(shown, shapeBounds(docPage, desk), 1e-3), `${id} on its desk`).toBe(true);
    expect(rectsIntersect(shown, textOnPage(doc, docPage, desk)!), `${id} beside its number`).toBe(false);
  }
});

test('two values of flat shelves stand side by side in a narrow aisle, not on each other', () => {
  const data = [
    { ...field('Screws', 'Article'), label: 'Article' },
    { ...field('12500', 'Turnover'), label: 'Turnover' },
  ];
  // The shelves are 0.2 deep and 0.6 apart from centre to centre, which leaves aisles of 0.4 for
  // two labelled values. The two columns are just 0.1 apart, so there is no room at the sides.
  const shelves = [0, 1, 2, 3, 4, 5].map(
    i => [`s${i}`, box(2 + 1.7 * (i % 2), 1.5 + 0.6 * Math.floor(i / 2), 1.6, 0.2, { data })] as const,
  );
  store.setDoc(drawing(Object.fromEntries(shelves)));
  store.select(shelves.map(([id]) => id));
  // One run for each field; the second must add its item next to the first and find a place for
  // both.
  for (const { key } of data) run('quickDataGraphic', { kind: 'text', field: key });
  const { doc, docPage } = store;
  for (const [id] of shelves) {
    const [one, other] = extrasBoxes(doc, docPage, docPage.shapes[id]!);
    expect(rectsIntersect(one!, other!, -0.08), `${id} says both`).toBe(false);
    // The shelf itself is among those checked, so a value may cover neither its neighbours nor the
    // shelf that it belongs to.
    const hidden = shelves.filter(([shelf]) =>
      [one!, other!].some(value => rectsIntersect(value, shapeBounds(docPage, docPage.shapes[shelf]!))),
    );
    expect(hidden, `${id} hides no shelf`).toEqual([]);
  }
});

test('a room tells its department also where both have one name', () => {
  // Hides the helper of the same name within this test, and takes the key before the value, the
  // other way round.
  const field = (key: string, value: string) => ({ key, label: key, type: 'string' as const, value });
  const room = { text: textOf('Reception'), data: [field('Name', 'Reception'), field('Team', 'Reception')] };
  const doc = drawing({ a: box(2, 2, 3, 2, { ...room, sol: { space: true } }) });
  const shape = doc.pages[0]!.shapes.a!;
  // The text of the room already says its name, so that field need not be shown again. The team
  // has the same value but is another fact, and has to be shown.
  expect(shape.data!.map(data => saysItself(shape, data))).toEqual([true, false]);
});

test('names are whole in all rooms though one is full of furniture', () => {
  const rooms = [0, 1, 2, 3].map(i => [
    `r${i}`,
    box(2 + 1.5 * i, 2, 1.4, 2, with_('Hannah', { sol: { space: true } })),
  ]);
  // The desk and the bin take up most of r0, while the other rooms are empty. All share one data
  // graphic, so the little room in r0 could otherwise split the name in r1 too.
  store.setDoc(drawing({ ...Object.fromEntries(rooms), desk: box(1.75, 2, 0.8, 1.9), bin: box(2.4, 2.4, 0.4, 1) }));
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const { doc, docPage } = store;
  const [graphic] = Object.values(doc.dataGraphics);
  expect(breaksWords(doc, docPage, docPage.shapes.r1!, graphic!)).toBe(false);
});

test('addresses beside shapes that stand close are whole, and no nearer to another shape', () => {
  // Pairs of the size of the shapes and the gap between them, each laid out as two rows of six.
  for (const [w, gap] of [
    [1, 0.5],
    [0.5, 0.5],
    [0.75, 0.2],
  ] as const) {
    const boxes = Array.from({ length: 12 }, (_, i) => [
      `s${i}`,
      box(1 + (i % 6) * (w + gap), 1 + Math.floor(i / 6) * (w + gap), w, w, with_(`192.168.10.${111 + i}`)),
    ]);
    store.setDoc(drawing(Object.fromEntries(boxes), { w: 11 }));
    run('quickDataGraphic', { kind: 'text', field: 'Cost' });
    const { doc, docPage } = store;
    const shapes = Object.values(docPage.shapes);
    const tags = shapes.map(shape => extrasBounds(doc, docPage, shape)!);
    // Collects each text that runs over the text of another shape or over another shape. Its own
    // shape is left out, as the text may well touch that.
    const hits = tags.flatMap((tag, i) => [
      ...tags.filter((other, j) => j !== i && rectsIntersect(tag, other)),
      ...shapes.filter((other, j) => j !== i && rectsIntersect(tag, shapeBounds(docPage, other))),
    ]);
    expect(hits).toEqual([]);
  }
  expect(squeezed('Person: Eva Neumann', 0.41, 0.11).lines.at(-1)).toBe('Neumann');
  const address = squeezed('IP: 192.168.10.111', 0.4, 0.11);
  // An address too long for its line may be split anywhere, so the lines are joined without spaces
  // to show that no character was lost.
  expect(address.lines.join('').replaceAll(' ', '')).toBe('IP:192.168.10.111');
  // A line for the address alone, rather than tiny letters beside those of the other items.
  expect(squeezed('IPv4: 172.16.12.10', 0.61, 0.11, false, true).lines).toEqual(['IPv4:', '172.16.12.10']);
});

test('what is shown on selected shapes is not shown on those of another kind', () => {
  // The master is what makes shapes of one kind: a and b have the same, the room has another.
  const desk = (dg: string) => with_('Ann', { dg, master: 'fp.desk' });
  const doc = drawing({
    a: box(1, 1, 1, 1, desk('g')),
    b: box(3, 1, 1, 1, desk('g')),
    room: box(3, 4, 3, 3, with_('0.1', { dg: 'g', master: 'fp.room', sol: { space: true } })),
  });
  doc.dataGraphics.g = { id: 'g', name: 'G', items: [] };
  store.setDoc(doc);
  store.select(['a']);
  run('quickDataGraphic', { kind: 'text', field: 'Cost' });
  const shown = (id: string) => store.doc.dataGraphics[store.docPage.shapes[id]!.dg!]!.items.length;
  // The item also reaches b, which was not selected but is a desk like a. The room used the same
  // data graphic and must end up with one that has no items.
  expect(['a', 'b', 'room'].map(shown)).toEqual([1, 1, 0]);
});

test('a legend that needs more rows stays on the page and clear of shapes, and loses what is gone', () => {
  // Ten columns and four rows that all have the value A, so the legend starts with a single row.
  // The shapes take up the page down to about y = 2.95.
  const boxes = Array.from({ length: 40 }, (_, i) => [
    `s${i}`,
    box(0.6 + (i % 10) * 0.9, 0.6 + Math.floor(i / 10) * 0.7, 0.6, 0.5, with_('A')),
  ]);
  store.setDoc(drawing(Object.fromEntries(boxes), { w: 11, h: 8.5 }));
  run('quickDataGraphic', { kind: 'color', field: 'Cost' });
  run('insertLegend');
  // A new legend is selected, which is how its id is found. The id is kept because the shape
  // object is another one after the edit.
  const { id } = store.docPage.shapes[store.sel[0]!]!;
  store.exec('', (_, page) => {
    for (let i = 0; i < 40; i++) page.shapes[`s${i}`]!.data![0]!.value = `B${i}`;
  });
  const legend = store.docPage.shapes[id]!;
  const bounds = shapeBounds(store.docPage, legend);
  const others = Object.values(store.docPage.shapes).filter(shape => shape !== legend);
  // The row for A is gone, and the rest is in the order of the numbers: B2 comes before B10, which
  // sorting as plain text would turn round.
  expect(legend.sol!.rows!.map(({ label }) => label)).toEqual(others.map((_, i) => `Cost B${i}`));
  expect(new Set(legend.sol!.rows!.map(({ color }) => color)).size).toBe(40);
  // In one column, 40 rows at the 0.22 seen above would need 0.35 + 8.8 = 9.15, more than the page
  // height of 8.5. So the legend cannot just grow downwards, and has to find another shape and
  // place.
  expect(rectInside(bounds, { x: 0, y: 0, w: 11, h: 8.5 })).toBe(true);
  expect(others.filter(shape => rectsIntersect(bounds, shapeBounds(store.docPage, shape)))).toEqual([]);
});
