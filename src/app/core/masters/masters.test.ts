/*
 * Runs masters through their whole life: a shape becomes one with `masterFromShape`, `packMaster`
 * makes it fit to leave its drawing, `placeMaster` puts it into another, and
 * `rebuildGroupInstance` brings what was placed in line with a later state. The rebuild compares
 * three things, namely the shape as it stands, what the old master gave and what the new one
 * gives, so these tests hand it both masters and check which of them wins for which field. Where
 * the look or the id of a master matters, the new one is put into `doc.masters` before the
 * rebuild. Some tests change a plain document directly, others work on a draft inside `update` and
 * read the result that it returns.
 */
import { expect, test } from 'vitest';
import { recalcPageFormulas } from '../cells/recalc.ts';
import { newDoc } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import { topAncestor } from '../model/tree.ts';
import { resizeShape } from '../pages/size.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import type { ConnPoint, Doc, Geom, Master, Point, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { masterFromShape } from './from-shape.ts';
import { followInMasters } from './holders.ts';
import { merged } from './merged.ts';
import { packMaster } from './pack.ts';
import { placeMaster } from './place.ts';
import { rebuildGroupInstance } from './rebuild.ts';

/**
 * A run with a size of its own and an aligned paragraph are more than a plain string can hold, so
 * this text has to survive in the master's first shape and not just in its `text`.
 */
const text = { paras: [{ runs: [{ t: 'Big', s: { size: 30 } }, { t: ' one' }], p: { align: 'left' as const } }] };
/**
 * With a `reach` the block stays whole on the master's first shape; without that or an angle it
 * would be reduced to the four numbers of `textRect`.
 */
const textBlock = { x: 0.1, y: 0.1, w: 0.8, h: 0.8, reach: { l: 0.1, r: 0.1 } };
const picture = { mime: 'image/png', data: 'data:image/png;base64,AAAA' };

/** A drawing of shapes of every kind, each with what only that kind has; all but the last lie in a group. */
function everything(): Doc {
  // The shapes refer to each other in many ways: glue, list membership, a formula and a callout.
  // Copies need all of these turned to the new ids, and dropped where the other shape isn't
  // copied. `s8` stays outside the group although it points at two shapes inside, so it must not
  // come along with `s7`.
  const doc = drawing({
    s1: box(1, 1, 1, 1, { text, flipX: true, angle: 30, prot: { width: true }, alt: { title: 'A' } }),
    s2: box(4, 1, 1, 1, {
      kind: 'image',
      image: { asset: 'pic' },
      geom: undefined,
      links: [{ id: 'l', sub: 'Page-2' }],
    }),
    s3: box(2.5, 3, 4, 1, { textBlock, cont: { kind: 'list', members: ['s4'], heading: 'left', margin: 0.3 } }),
    s4: box(2.5, 3, 1, 0.4, { memberOf: 's3', master: 'own', geom: undefined, fx: { Height: 'Sheet.1!Width/2' } }),
    s5: line('s1', 's2'),
    s6: line([0, 2], [5, 2], {
      route: [
        { x: 0, y: 2 },
        { x: 1, y: 0 },
        { x: 5, y: 2 },
      ],
      style: { line: { weight: 3 } },
    }),
    s7: group(2.5, 2, 5, 4, ['s1', 's2', 's3', 's4', 's5', 's6'], {
      angle: 90,
      textBlock: { x: 0, y: 1, w: 1, h: 1, angle: 5 },
    }),
    s8: box(9, 1, 1, 1, { layers: ['x'], memberOf: 's3', callout: { target: 's1' } }),
  });
  // `s2` names this picture and `s4` this master, so both must travel with the packed group to be
  // there in another document.
  doc.assets.pic = picture;
  doc.masters.own = { id: 'own', name: 'Own', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'ellipse' } };
  return doc;
}

/** The record as it would be with other ids. */
function withoutIds(shapes: readonly Shape[]): unknown {
  // Each id becomes its place in the list, so two lists compare as equal only if their shapes come
  // in the same order and refer to each other in the same way.
  const names = new Map(shapes.map(({ id }, i) => [id, `#${i}`]));
  // The group around the shapes isn't in the list itself. Without an entry for it the `parent` of
  // its direct members would keep the real id and differ between original and copy.
  names.set(shapes[0]!.parent!, 'group');
  return JSON.parse(JSON.stringify(shapes), (key, value) => {
    // Parts can be random ids that `masterFromShape` gives, so no two runs agree on them.
    // Returning undefined here removes the field.
    if (key === 'part') return undefined;
    if (key === 'name') return '';
    // Ids are replaced where they are the whole string. In a formula they are only a piece of it:
    // `Sheet.1!Width/2` becomes `Sheet!Width/2`.
    return typeof value === 'string' ? (names.get(value) ?? value.replace(/Sheet\.\d+/, 'Sheet')) : value;
  });
}

/**
 * Takes members at any depth, not only direct children, and leaves out the group itself, whose
 * name, place and size differ in the copy.
 */
const below = ({ shapes }: Doc['pages'][0], top: string) =>
  Object.values(shapes).filter(({ id }) => id !== top && topAncestor({ shapes } as Doc['pages'][0], id) === top);

/** As a stencil file keeps it. */
const saved = (doc: Doc, id: string): Master => {
  const page = doc.pages[0]!;
  const master = { id: `um-${id}`, name: 'Kept', ...masterFromShape(doc, page, page.shapes[id]!) };
  // The trip through JSON drops fields that are undefined and cuts references to objects of the
  // source document, so a later change to one can't show up in the other.
  return JSON.parse(JSON.stringify(packMaster(doc, master)));
};

test('a group comes back from a stencil with all that is in it', () => {
  const doc = everything();
  const page = doc.pages[0]!;
  const master = saved(doc, 's7');
  const other = newDoc();
  const target = other.pages[0]!;
  // The first copy takes the ids `s1` to `s7`, so the second one starts at `s8`, which its name
  // `Kept.8` shows. Placing twice also proves that picture and inner master are added once and
  // then found again.
  placeMaster(other, target, master, 1, 1);
  const copy = placeMaster(other, target, master, 5, 5);
  expect(copy).toMatchObject({ kind: 'group', name: 'Kept.8', angle: 90, textBlock: { angle: 5 }, w: 5, h: 4, x: 5 });
  expect(target.root).toEqual(['s1', 's8']);
  expect(withoutIds(below(target, copy.id))).toEqual(withoutIds(below(page, 's7')));
  expect(other.assets).toEqual({ pic: picture });
  expect(Object.keys(other.masters).sort()).toEqual(['own', 'um-s7']);
  // The pictures have moved to the document's own `assets`; the master that it keeps doesn't hold
  // them a second time.
  expect(other.masters['um-s7']).not.toHaveProperty('assets');

  // Half the width and height halve everything inside: `s1`, which is 1 wide with its middle at 1,
  // becomes 0.5 wide with its middle at 0.5.
  const half = placeMaster(other, target, master, 5, 5, { w: 2.5, h: 2 });
  const [first] = half.children!.map(id => target.shapes[id]!);
  expect(first).toMatchObject({ w: 0.5, x: 0.5 });
});

// The group is turned by 90 degrees, and a shape taken out of it alone has to look as it did
// there. So `s1` has 30 + 90 = 120. The list `s3` has no members, for `s4` isn't copied with it.
test.each([
  ['s1', { text, flipX: true, angle: 120, prot: { width: true } }],
  ['s2', { kind: 'image', image: { asset: 'pic' }, links: [{ sub: 'Page-2' }] }],
  ['s3', { textBlock, cont: { kind: 'list', members: [], heading: 'left', margin: 0.3 } }],
  ['s6', { begin: { x: 6, y: 7.5 }, route: [{}, { x: 4, y: 6.5 }, { x: 6, y: 2.5 }], conn: { dynamic: false } }],
  ['s5', { conn: { dynamic: true, route: 'rightAngle' } }],
])('so does %s alone, which looks as it did in its group', (id, fields) => {
  const doc = everything();
  const other = newDoc();
  const shape = placeMaster(other, other.pages[0]!, saved(doc, id), 5, 5);
  expect(shape).toMatchObject(fields);
  for (const key of ['memberOf', 'parent', 'layers']) expect(shape).not.toHaveProperty(key);
});

test('nothing unsound comes out of a master', () => {
  const bad = { id: 'bad', name: 'B', kind: 'shape', w: 1, h: 1, geom: { t: 'none' } } as Master;
  const at = { kind: 'group', name: '', x: 0, y: 0, w: 1, h: 1 } as const;
  // The two groups contain each other, `b` also itself, and `gone` doesn't exist. Each member is
  // placed once, where it is first reached: `a` keeps `b`, and `b` is left with no children
  // instead of leading into an endless loop.
  bad.shapes = [
    { id: 'a', ...at, children: ['b', 'gone'] },
    { id: 'b', ...at, children: ['a', 'b'] },
  ];
  // The data is a web address and not a data URL, so the picture doesn't get into the document.
  bad.assets = { x: { mime: 'image/png', data: 'https://example.com/x.png' } };
  const doc = newDoc();
  placeMaster(doc, doc.pages[0]!, bad, 1, 1);
  expect([doc.pages[0]!.shapes.s1!.children, doc.pages[0]!.shapes.s2!.children]).toEqual([['s2'], []]);
  expect(doc.assets).toEqual({});
});

test('shapes follow a changed master in what they have not changed themselves', () => {
  const doc = newDoc();
  const page = doc.pages[0]!;
  const old = saved(everything(), 's1');
  const shape = placeMaster(doc, page, old, 1, 1);
  // The master gave 120, because `s1` was turned with its group. 45 differs from that and so
  // counts as the shape's own; `flipX` is still what the master gave and follows it to false.
  shape.angle = 45;
  const first = { ...old.shapes![0]!, angle: 0, flipX: false, tip: 'New' };
  rebuildGroupInstance(doc, page, shape, { ...old, shapes: [first] }, old);
  expect(shape).toMatchObject({ angle: 45, flipX: false, tip: 'New', text });
});

test('a line of another color has the dashes of its master, unless it has its own', () => {
  const box = (pattern: number): Master => ({
    id: 'm',
    name: 'M',
    kind: 'shape',
    w: 1,
    h: 1,
    geom: { t: 'none' },
    style: { line: { pattern } },
  });
  const doc = newDoc();
  const page = doc.pages[0]!;
  // Both shapes have a color and dashes of their own. Dashes of 2 are those of the old master, so
  // nobody is taken to have chosen them and the rebuild removes them; 3 is a choice and stays.
  const lines = [2, 3].map(pattern => {
    const shape = placeMaster(doc, page, box(2), 1, 1);
    shape.style = { line: { color: '#00aa00', pattern } };
    doc.masters.m = box(1);
    rebuildGroupInstance(doc, page, shape, box(1), box(2));
    // Puts the old master back for the next round. Otherwise `placeMaster` would find a different
    // master under the id `m` and store its own under another one.
    doc.masters.m = box(2);
    return shape.style;
  });
  expect(lines).toEqual([{ line: { color: '#00aa00' } }, { line: { color: '#00aa00', pattern: 3 } }]);
});

// `a` and `x` have the same label, so 'mine' moves to the new key. `b` and `y` share neither key
// nor label, but their place and the default '50', which is enough for '80' to move. `c` and `z`
// share only their place: `z` comes as a new field, and `c` stays with the '7' that was entered.
test('values that people entered stay in a field whose name the master changes', () => {
  const field = (key: string, label: string, value = '') => ({ key, label, type: 'string' as const, value });
  const was = [field('a', 'A'), field('b', 'B', '50'), field('c', 'C', '0')];
  const own = [field('a', 'A', 'mine'), field('b', 'B', '80'), field('c', 'C', '7')];
  const is = [field('x', 'A'), field('y', 'Y', '50'), field('z', 'Z', '1')];
  expect(merged(own, was, is)).toEqual([
    field('x', 'A', 'mine'),
    field('y', 'Y', '80'),
    field('z', 'Z', '1'),
    field('c', 'C', '7'),
  ]);
});

test.each([false, true])('formulas of other shapes follow a field that the master calls otherwise (%s)', isMember => {
  const tank = (key: string): Master => {
    const from = drawing({ a: box(1, 1, 1, 1), g: group(1, 1, 1, 1, ['a']) });
    const { shapes } = from.pages[0]!;
    shapes[isMember ? 'a' : 'g']!.data = [{ key, label: 'Level', type: 'number', value: '' }];
    // A fixed part lets the member of one `tank` be recognized in the other. Without it
    // `masterFromShape` would give each a new random part.
    shapes.a!.part = 'a';
    return { id: 'm', name: 'M', ...masterFromShape(from, from.pages[0]!, shapes.g!) };
  };
  const doc = drawing({ s1: box(4, 4, 1, 1) });
  const page = doc.pages[0]!;
  const { id, children } = placeMaster(doc, page, tank('Level'), 1, 1);
  const read = isMember ? children![0]! : id;
  // Formulas name a shape by the number in its id, so `s3` is read as `Sheet.3`.
  const reads = (key: string) => ({ Width: `Sheet.${read.slice(1)}!Prop.${key}/10` });
  page.shapes.s1!.fx = reads('Level');
  // The formula stands in `s1`, outside the shape that is rebuilt, so the rebuild has to reach
  // other shapes of the page as well.
  const next = update(doc, draft => {
    const [now] = draft.pages;
    rebuildGroupInstance(draft, now!, now!.shapes[id]!, tank('Fill'), tank('Level'));
  });
  expect(next.pages[0]!.shapes.s1!.fx).toEqual(reads('Fill'));
});

test('a caption that was moved or has grown stays below its shape when the master becomes larger', () => {
  const doc = drawing({ a: box(1, 1, 2, 2), c: box(1, 2.5, 2, 1), g: group(1, 1.5, 2, 3, ['a', 'c']) });
  const old: Master = { id: 'm', name: 'M', ...masterFromShape(doc, doc.pages[0]!, doc.pages[0]!.shapes.g!) };
  // The places of members count from the corner of their group, so they grow by the same factor as
  // the sizes. The first record is the group itself.
  const doubled = old.shapes!.map(each => ({ ...each, x: 2 * each.x, y: 2 * each.y, w: 2 * each.w, h: 2 * each.h }));
  const larger = { ...old, w: 4, h: 6, shapes: doubled };
  const target = newDoc();
  const page = target.pages[0]!;
  const shape = placeMaster(target, page, old, 4, 4);
  const [, caption] = shape.children!.map(id => page.shapes[id]!);
  // The caption goes from 2.5 to 3. The larger master has it at 5, and the move is added in inches
  // as it was made: 5 + 0.5 = 5.5. Were it scaled as well, 6 would come out.
  caption!.y += 0.5;
  rebuildGroupInstance(target, page, shape, larger, old);
  expect([shape, caption].map(each => [each!.y, each!.h])).toEqual([
    [4, 6],
    [5.5, 2],
  ]);
});

test('when a master changes, values stay that were entered, also when they were its own, and so does a chosen size', () => {
  const site = (value: string, label = 'Site', w = 2): Master => ({
    ...{ id: 'm', name: 'M', kind: 'shape', w, h: 1, geom: { t: 'preset', p: 'rect' } },
    data: [{ key: 'Site', label, type: 'string', value }],
  });
  const doc = newDoc();
  const page = doc.pages[0]!;
  const shapes = [
    placeMaster(doc, page, site('Berlin'), 1, 1),
    placeMaster(doc, page, site('Berlin'), 1, 3, { w: 3.15 }),
  ];
  shapes[1]!.data![0]!.value = 'Paris';
  // The label follows in both. 'Berlin' stays although it is just what the old master gave: for a
  // shape that keeps its kind, `followMaster` takes the values from the shape.
  for (const shape of shapes) rebuildGroupInstance(doc, page, shape, site('Hamburg', 'Place', 4), site('Berlin'));
  expect(shapes.map(({ data, w }) => [data![0]!.label, data![0]!.value, w])).toEqual([
    ['Place', 'Berlin', 4],
    ['Place', 'Paris', 3.15],
  ]);
  // Another kind of shape has other values of its own.
  rebuildGroupInstance(doc, page, shapes[0]!, { ...site('Rome'), id: 'other' }, site('Berlin'));
  // With another master id that rule is off and the usual comparison decides: 'Berlin' is still
  // what the old master gave, so the new one replaces it.
  expect(shapes[0]!.data![0]!.value).toBe('Rome');
});

test('an outline that a formula hides follows the master as any other, and what was drawn on it stays', () => {
  const ghost = (p: string): Master => ({
    ...{ id: 'm', name: 'M', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p } },
    data: [{ key: 'Hidden', label: 'Hidden', type: 'bool', value: 'TRUE' }],
    fx: { 'Geometry1.NoShow': 'Prop.Hidden' },
  });
  const doc = newDoc();
  const page = doc.pages[0]!;
  const [shape, drawn] = [1, 3].map(x => placeMaster(doc, page, ghost('rect'), x, 1));
  // This has to come first: the formula hides the outline by writing it to each shape as a path of
  // its own, with `isOff`. The next lines change that path, and the rebuild has to see that the
  // other one is only the master's outline.
  recalcPageFormulas(doc, undefined, page, new Set());
  const own = drawn!.geom as Extract<Geom, { t: 'path' }>;
  own.paths[0]!.segs[1] = [1, 0.5, 0.5];
  doc.masters.m = ghost('ellipse');
  for (const each of [shape!, drawn!]) rebuildGroupInstance(doc, page, each, ghost('ellipse'), ghost('rect'));
  const outlines = [shape!, drawn!].map(({ geom }) => geom?.t === 'path' && geom.paths[0]);
  expect(outlines).toMatchObject([{ isOff: true }, { isOff: true }]);
  // The first number of the second segment tells the outlines apart: 2 comes from the new ellipse,
  // 1 is the segment drawn above. Both remain hidden, for outlines are compared by their segments
  // alone.
  expect(outlines.map(path => path && path.segs[1]![0])).toEqual([2, 1]);
});

test('a group in a group that somebody has sized stays so when the master changes, with all that fills it', () => {
  const kitchen = (w: number): Master => {
    const doc = drawing({
      frame: box(w / 2, 0.5, w, 1),
      cupboard: group(w / 2, 0.5, w, 1, ['frame']),
      caption: box(1, 1.5, 1, 0.5),
      g: group(2, 2, 4, 2, ['cupboard', 'caption']),
    });
    const { shapes } = doc.pages[0]!;
    // The same names in every kitchen, so that the rebuild finds cupboard and frame again also one
    // level further down.
    for (const part of ['frame', 'cupboard', 'caption']) shapes[part]!.part = part;
    return { id: 'm', name: 'M', ...masterFromShape(doc, doc.pages[0]!, shapes.g!) };
  };
  const doc = newDoc();
  const page = doc.pages[0]!;
  const [sized, usual] = [1, 5].map(y => placeMaster(doc, page, kitchen(2), 4, y));
  // Makes one cupboard 3 wide, and its frame with it. After the change the frame must still fill
  // that: 3 wide with its middle at 1.5. The untouched one follows to 2.5 and 1.25.
  resizeShape(page, page.shapes[sized!.children![0]!]!, 3, 1);
  const frames = () =>
    [sized!, usual!].map(({ children }) => {
      const cupboard = page.shapes[children![0]!]!;
      const { x, w } = page.shapes[cupboard.children![0]!]!;
      return [cupboard.w, x, w];
    });
  for (const shape of [sized!, usual!]) rebuildGroupInstance(doc, page, shape, kitchen(2.5), kitchen(2));
  expect(frames()).toEqual([
    [3, 1.5, 3],
    [2.5, 1.25, 2.5],
  ]);
});

test('a master that is in another one twice changes there, too, and the parts of both stay when that one changes', () => {
  const made = (id: string, from: Doc): Master => ({
    ...{ id, name: id },
    ...masterFromShape(from, from.pages[0]!, from.pages[0]!.shapes.g!),
  });
  const device = (...lamps: string[]) => {
    // Both devices in the panel hold a lamp with the part `red`, so a part alone doesn't say which
    // lamp is meant; the groups around it have to be taken into account.
    const parts = Object.fromEntries(lamps.map((lamp, i) => [lamp, box(i, 0, 0.2, 0.2, { part: lamp, name: lamp })]));
    return made('device', drawing({ ...parts, g: group(1, 1, 1, 1, lamps) }));
  };
  const [old, more] = [device('red'), device('red', 'green')];
  const source = newDoc();
  const [from] = source.pages;
  const devices = [1, 2].map(y => placeMaster(source, from!, old, 1, y).id);
  // `group` gives a function that `drawing` would call with id and page. Here the devices come
  // from `placeMaster`, so the group is made by hand, and `root` and the `parent` of each device
  // must be set to match.
  from!.shapes.g = { ...group(1, 1.5, 1, 2, devices)('g', from!), id: 'g' };
  from!.root = ['g'];
  for (const id of devices) from!.shapes[id]!.parent = 'g';
  const panel = packMaster(source, made('panel', source));

  const doc = newDoc();
  const page = doc.pages[0]!;
  const shape = placeMaster(doc, page, panel, 3, 3);
  const inside = () => shape.children!.map(id => page.shapes[id]!.children!.map(lamp => page.shapes[lamp]!.name));
  doc.masters.device = more;
  // Changes the devices inside the stored panel; those on the page are rebuilt separately below.
  // Both are needed, for the last rebuild takes the panel's record as what its members were given.
  followInMasters(doc, more, old);
  for (const id of shape.children!) rebuildGroupInstance(doc, page, page.shapes[id]!, more, old);
  const both = [
    ['red', 'green'],
    ['red', 'green'],
  ];
  expect(inside()).toEqual(both);
  const before = doc.masters.panel!;
  // Moves only the devices, so the panel itself has changed and is rebuilt. The green lamps would
  // be lost here if the stored panel still had devices with one lamp.
  const shapes = before.shapes!.map(each => (each.master === 'device' ? { ...each, y: each.y + 0.1 } : each));
  rebuildGroupInstance(doc, page, shape, { ...before, shapes }, before);
  expect(inside()).toEqual(both);
});

test('members keep their ids when the master changes; a diagram that was changed keeps its own', () => {
  const sol = { ganttDef: { tasks: [1] } } as unknown as Shape['sol'];
  const at = { kind: 'group', name: '', x: 0, y: 0, w: 1, h: 1 } as const;
  const old: Master = { id: 'm', name: 'M', kind: 'shape', w: 1, h: 1, geom: { t: 'none' }, sol };
  old.shapes = [
    { id: 'a', ...at, children: ['b'] },
    { id: 'b', ...at, parent: 'a', sol: { gk: 'cell' } as Shape['sol'] },
  ];
  const more = { ganttDef: { tasks: [1, 2] } } as unknown as Shape['sol'];
  const master: Master = {
    ...old,
    sol: more,
    shapes: [{ ...old.shapes[0]!, children: ['b', 'c'] }, old.shapes[1]!, { ...old.shapes[1]!, id: 'c' }],
  };
  const doc = newDoc();
  const page = doc.pages[0]!;
  const [follows, own] = [placeMaster(doc, page, old, 1, 1), placeMaster(doc, page, old, 3, 1)];
  // The diagram now differs from the one that the master gave. Its cells belong to it, so this
  // shape takes neither the new definition nor the new member.
  own.sol = { ganttDef: { tasks: [] } } as unknown as Shape['sol'];
  // Copies of both lists, since the rebuild works on these same shapes.
  const [[first], kept] = [[...follows.children!], [...own.children!]];
  for (const shape of [follows, own]) rebuildGroupInstance(doc, page, shape, master, old);
  expect(follows).toMatchObject({ sol: more, children: [first, expect.any(String)] });
  expect([own.sol, own.children]).toEqual([{ ganttDef: { tasks: [] } }, kept]);
});

test.each([
  ['', (points: ConnPoint[]) => points],
  [', which loses a point, too', ([, ...others]: ConnPoint[]) => others],
])('lines and comments at a part that the master loses stay at the shape%s', (_, change) => {
  const doc = drawing({
    frame: box(1, 1, 2, 2),
    lamp: box(0.5, 0.5, 0.4, 0.4),
    g: group(3, 3, 2, 2, ['frame', 'lamp']),
  });
  const page = doc.pages[0]!;
  const conns = [0, 0.5, 1].map(y => ({ x: 0, y }));
  const old: Master = { id: 'um1', name: 'M', ...masterFromShape(doc, page, page.shapes.g!), conns };
  const master = { ...old, shapes: old.shapes!.slice(0, 2), conns: change(conns) };
  // `slice` has made a new array, so the old master keeps its group record with both children. The
  // new one must not name the lamp any more.
  master.shapes[0] = { ...master.shapes[0]!, children: [master.shapes[1]!.id] };
  const after = update(drawing({ far: box(9, 9) }), draft => {
    const [target] = draft.pages as [Doc['pages'][0]];
    const panel = placeMaster(draft, target, old, 3, 3);
    const lamp = panel.children![1]!;
    // Glued to the third point of the panel itself, by number. In the second case the master loses
    // its first point, so the same place then has another number.
    const own = { shape: panel.id, point: 2 };
    for (const [id, glue] of Object.entries({ whole: { shape: lamp }, point: { shape: lamp, point: 0 }, own }))
      target.shapes[id] = { ...line(glue, 'far')(id, target), id };
    target.comments.push({ id: 'c', shape: lamp, author: '', initials: '', date: '', text: 'Why?', replies: [] });
    draft.masters.um1 = master;
    rebuildGroupInstance(draft, target, panel, master, old);
  });
  const { shapes, comments } = after.pages[0]!;
  const panel = Object.values(shapes).find(({ kind }) => kind === 'group')!;
  expect([shapes.whole, shapes.point].map(shape => shape!.conn!.begin!.shape)).toEqual([panel.id, panel.id]);
  // The lamp's point 0 becomes a point of the panel at the same spot: the lamp is 0.4 high with
  // its middle at (0.5, 0.5), so its top is at 0.3, and in a panel of 2 by 2 that is (0.25, 0.15).
  // Looking points up by the stored number checks number and list together.
  const places = [shapes.point, shapes.own].map(shape => panel.conns![shape!.conn!.begin!.point!]);
  expect(places).toMatchObject([{ x: 0.25, y: expect.closeTo(0.15) }, conns[2]!]);
  expect([comments[0]!.shape, panel.comments, panel.children]).toEqual([panel.id, 1, [expect.any(String)]]);
});

test.each<[string, (points: ConnPoint[]) => ConnPoint[], (number | Point)[], names?: true]>([
  ['one is deleted', ([, ...others]) => others, [{ x: 0, y: 0 }, 0, 1]],
  ['one is moved', ([first, ...others]) => [{ ...first!, x: 0.2 }, ...others], [0, 1, 2]],
  ['one is deleted and one moved', ([, second, third]) => [second!, { ...third!, x: 0.5 }], [{ x: 0, y: 0 }, 0, 1]],
  ['one is deleted and another added', ([, ...others]) => [...others, { x: 0.2, y: 0 }], [{ x: 0, y: 0 }, 0, 1]],
  ['one comes before them', points => [{ x: 0.7, y: 0 }, ...points], [1, 2, 3]],
  [
    'the last is deleted and another added near it',
    ([a, b]) => [a!, b!, { x: 0, y: 0.9 }],
    [0, 1, { x: 0, y: 1 }],
    true,
  ],
  ['one is moved past the others', ([a, b, c]) => [{ ...a!, x: 1, y: 0.8 }, b!, c!], [0, 1, 2], true],
])('lines stay at the connection points that they had when of those of the master %s', (_, change, expected, names) => {
  const conns = [0, 0.5, 1].map(y => ({ x: 0, y, ...(names && { name: `pin${y}` }) }));
  const old: Master = { id: 'um1', name: 'M', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' }, conns };
  const master = { ...old, conns: change(conns) };
  const doc = update(drawing({ far: box(9, 9) }), draft => {
    const [page] = draft.pages as [Doc['pages'][0]];
    const { id } = placeMaster(draft, page, old, 3, 3);
    for (const point of conns.keys()) {
      page.shapes[`l${point}`] = { ...line({ shape: id, point }, 'far')(`l${point}`, page), id: `l${point}` };
    }
  });
  const after = update(doc, draft => {
    const [page] = draft.pages as [Doc['pages'][0]];
    draft.masters.um1 = master;
    const [shape] = Object.values(page.shapes).filter(each => each.master === 'um1');
    rebuildGroupInstance(draft, page, shape!, master, old);
  });
  const { shapes } = after.pages[0]!;
  const ends = [...conns.keys()].map(point => shapes[`l${point}`]!.conn!.begin!);
  // A line at a connection point has its number, any other has `rel`, in fractions of the box.
  // `??` is needed because 0 is a valid number.
  expect(ends.map(({ point, rel }) => point ?? rel)).toEqual(expected);
});

test('a master that a file was read anew for is the same one, and members keep their texts when that changes', () => {
  const doc = drawing({ a: box(1, 1, 2, 2), c: box(1, 2.5, 2, 1, 'Name'), g: group(1, 1.5, 2, 3, ['a', 'c']) });
  const master: Master = { id: 'um1', name: 'M', ...masterFromShape(doc, doc.pages[0]!, doc.pages[0]!.shapes.g!) };
  const [first, ...members] = master.shapes!;
  // Other parts and a width that differs by a rounding error are what a second reading may give.
  // That must count as the same master: both shapes get `um1` and no second one is stored.
  const again = members.map(member => ({ ...member, part: `${member.part}-again`, w: member.w + 1e-9 }));
  const read: Master = { ...master, shapes: [{ ...first!, x: 7 }, ...again] };
  const target = newDoc();
  const page = target.pages[0]!;
  const shapes = [master, read].map(each => placeMaster(target, page, each, 4, 4));
  expect(shapes.map(shape => shape.master)).toEqual(['um1', 'um1']);
  // The members also come in reverse order, so their place in the list can't be what identifies
  // them. The caption has to keep both its id and its text.
  const newer: Master = { ...read, shapes: [read.shapes![0]!, ...again.toReversed()] };
  for (const shape of shapes) {
    const caption = page.shapes[shape.children![1]!]!;
    caption.text = textOf('mine');
    rebuildGroupInstance(target, page, shape, newer, target.masters.um1);
    expect(page.shapes[caption.id]?.text).toEqual(textOf('mine'));
  }

  // Nor do members of other files say what part they are: they learn it with the first change.
  const [own] = shapes;
  // Without parts the first rebuild must find the members by other means and give them theirs. The
  // second one, which moves everything by 1, shows that it did: members that weren't recognized
  // would be gone, and `y` undefined.
  for (const id of own!.children!) delete page.shapes[id]!.part;
  const ids = [...own!.children!];
  const [top, ...rest] = newer.shapes!;
  const more = { ...newer, shapes: [top!, ...rest, { ...rest[0]!, id: 'more', part: 'more' }] };
  more.shapes[0] = { ...top!, children: [...top!.children!, 'more'] };
  const moved = { ...more, shapes: more.shapes.map(each => ({ ...each, y: each.y + 1 })) };
  rebuildGroupInstance(target, page, own!, more, newer);
  // Read between the two rebuilds, so that only the second move is measured.
  const before = ids.map(id => page.shapes[id]!.y);
  rebuildGroupInstance(target, page, own!, moved, more);
  expect(ids.map(id => page.shapes[id]?.y)).toEqual(before.map(y => expect.closeTo(y + 1)));
});

test('parts that stand and say what a formula gives go on doing so when the master changes', () => {
  const level = (value: string) => [{ key: 'Level', label: 'Level', type: 'number' as const, value }];
  // At 50 the bar fills half the tank, as the master has it. With 80 in a tank 2 high it is 1.6
  // high; `PinY` counts from the bottom, so its middle at 0.8 there is 2 - 0.8 = 1.2 from the top.
  const fx = { Height: 'Sheet.1!Height*Sheet.1!Prop.Level/100', PinY: 'Height/2' };
  const frame = { id: 's1', kind: 'group', name: 'Tank', x: 1, y: 2, w: 2, children: ['s2'] } as const;
  const bar = { id: 's2', kind: 'shape', name: 'Bar', parent: 's1', x: 1, w: 2, fx } as const;
  const says = (t: string, unit = '') => ({
    paras: [{ runs: [{ t, f: { type: 'formula', arg: 'Sheet.1!Prop.Level' } }, { t: unit }] }],
  });
  const tank = (h: number, unit?: string): Master => ({
    id: 'tank',
    name: 'Tank',
    kind: 'shape',
    w: 2,
    h,
    geom: { t: 'none' },
    data: level('50'),
    shapes: [
      { ...frame, h, children: ['s2'] },
      { ...bar, h: h / 2, y: h * 0.75, text: says('50', unit) },
    ],
  });
  const doc = newDoc();
  const page = doc.pages[0]!;
  const shape = placeMaster(doc, page, tank(2), 4, 4);
  shape.data = level('80');
  recalcPageFormulas(doc, undefined, page, new Set());
  const [id] = shape.children!;
  expect(page.shapes[id!]).toMatchObject({ h: 1.6, y: 1.2 });
  // The text now differs from the master's '50', but only in what a formula gives. It must not
  // count as typed, or the unit of the new master would never arrive.
  page.shapes[id!]!.text!.paras[0]!.runs[0]!.t = '80';
  const next = update(doc, draft => {
    const [now] = draft.pages;
    rebuildGroupInstance(draft, now!, now!.shapes[shape.id]!, tank(3, ' %'), tank(2));
    recalcPageFormulas(draft, page, now!, new Set());
  });
  const { fx: kept, h, y, text } = next.pages[0]!.shapes[id!]!;
  expect(text!.paras[0]!.runs[1]?.t).toBe(' %');
  // In the tank 3 high the bar is 3 * 0.8 = 2.4 high and its middle at 3 - 1.2 = 1.8. Had the
  // rebuild taken 1.6 and 1.2 for the user's own choice and dropped the formulas, these would have
  // stayed.
  expect([Object.keys(kept!), h, y]).toEqual([Object.keys(fx), expect.closeTo(2.4), expect.closeTo(1.8)]);
});

test('real things have their real size on a page with a drawing scale, symbols that of the paper', () => {
  const car: Master = { id: 'car', name: 'Car', kind: 'shape', w: 0.6, h: 1.5, scale: 120, geom: { t: 'none' } };
  const { scale: _, ...symbol } = { ...car, id: 'tag' };
  const doc = newDoc();
  const page = doc.pages[0]!;
  const sizes = () => [car, symbol].map(master => placeMaster(doc, page, master, 1, 1).w);
  expect(sizes()).toEqual([0.6, 0.6]);
  page.scale = { page: 0.25, drawing: 1, unit: 'ft' };
  // 0.6 inches at a scale of 120 are 72 real inches. A quarter inch for a foot is 1 to 48, so the
  // car is 72 / 48 = 1.5 wide.
  expect(sizes()).toEqual([1.5, 0.6]);

  // Where people build in metres a foot is 30 cm and a stall 2.50 m wide.
  page.scale = { page: 1 / 2.54, drawing: 0.5, unit: 'm' };
  // Turns paper inches into real metres: 2.54 cm to the inch, and half a metre for each
  // centimetre.
  const metres = (more: Partial<Master>) => 0.5 * 2.54 * placeMaster(doc, page, { ...car, ...more }, 1, 1).w;
  // 0.3 * 120 = 36 inches are 3 feet, which count as 0.9 m for walls and not as 0.9144. The last
  // of these three has no such stencil and is converted exactly: 10 feet are 3.048 m.
  expect(metres({ w: 0.3, stencil: 'walls' })).toBeCloseTo(0.9);
  expect(metres({ w: 0.9, stencil: 'parkingRoads', sol: { stall: 0.9 } as never })).toBeCloseTo(2.5);
  expect(metres({ w: 1 })).toBeCloseTo(3.048);
  page.scale = { page: 0.25, drawing: 1, unit: 'ft' };

  // So have masters that are made from them on another plan.
  const own = masterFromShape(doc, page, placeMaster(doc, page, car, 1, 1));
  page.scale = { page: 0.125, drawing: 1, unit: 'ft' };
  // The car was 1.5 wide at 1 to 48, so the master made from it has a scale of 48. At 1 to 96 that
  // gives 1.5 * 48 / 96 = 0.75.
  expect(placeMaster(doc, page, { ...own, id: 'own', name: 'Own' }, 1, 1).w).toBeCloseTo(0.75);
});

test('a part looks as its master did in the stencil, whatever the drawing knows under its name', () => {
  const badge = (color: string): Master => ({
    ...{ id: 'badge', name: 'Badge', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' } },
    style: { fill: { type: 'solid', color } },
  });
  const from = drawing({ a: box(1, 1, 1, 1, { master: 'badge' }), g: group(1, 1, 1, 1, ['a']) });
  from.masters.badge = badge('#ff0000');
  const [page] = from.pages;
  const panel = packMaster(from, { id: 'panel', name: 'Panel', ...masterFromShape(from, page!, page!.shapes.g!) });

  const doc = newDoc();
  doc.masters.badge = badge('#00ff00');
  // The first round stores the red badge as `badge~2`, since `badge` is taken by a green one. The
  // second must find it there again and not add a third.
  for (let times = 0; times < 2; times++) {
    const { children } = placeMaster(doc, doc.pages[0]!, panel, 1, 1);
    const { master } = doc.pages[0]!.shapes[children![0]!]!;
    expect(doc.masters[master!]!.style!.fill!.color).toBe('#ff0000');
  }
  expect(Object.keys(doc.masters)).toEqual(['badge', 'badge~2', 'panel']);
});

test('a master with a picture is known again when a file gave that another id, and the drawing holds the picture once', () => {
  const logo = (asset: string): Master => {
    const picture = { data: 'data:image/png;base64,AAAA', mime: 'image/png' };
    const member = box(0.5, 0.5, 1, 1, { kind: 'image', image: { asset } });
    const doc = { ...drawing({ member, g: group(1, 1, 2, 2, ['member']) }), assets: { [asset]: picture } };
    const [page] = doc.pages;
    return packMaster(doc, { id: 'um1', name: 'Logo', ...masterFromShape(doc, page!, page!.shapes.g!) });
  };
  const doc = update(drawing({}), draft => {
    // The two masters differ only in the id of the same picture. The second is recognized as the
    // first, and its shape has to show `img1`, because `img2` isn't added to the drawing.
    for (const asset of ['img1', 'img2']) placeMaster(draft, draft.pages[0]!, logo(asset), 3, 3);
  });
  expect([Object.keys(doc.masters), Object.keys(doc.assets)]).toEqual([['um1'], ['img1']]);
  const shown = Object.values(doc.pages[0]!.shapes).flatMap(({ image }) => image?.asset ?? []);
  expect(shown).toEqual(['img1', 'img1']);
});
