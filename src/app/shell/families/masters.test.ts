/*
 * Runs the commands for numbering shapes, changing them into others and editing masters, and looks
 * at what the store holds afterwards. The store is one object for all tests, so each test or its
 * `beforeEach` sets a drawing first. Edits of a master go from `editMaster` over changes on its
 * page to `closeMaster`, which carries them to the shapes made from it. The stencil tests put a
 * bridge with files in memory in place of the real one, and wait for the commands that write to
 * it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { masterFromShape } from '../../core/masters/from-shape.ts';
import { placeBasic, placeMaster } from '../../core/masters/place.ts';
import { rebuildGroupInstance } from '../../core/masters/rebuild.ts';
import { newLayer } from '../../core/model/create.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { descendants } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, shapeGeometry } from '../../core/style/geometry.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Master, Segments, Shape } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { loadUserStencils, replaceUserMaster } from '../../library/user-stencils/my-shapes.ts';
import { nameLackingStencils, stencilsAlong } from '../../library/user-stencils/stencils-along.ts';
import { userStencils } from '../../library/user-stencils/user-stencil.ts';
import { C, enabled, run } from '../../ui/commands.ts';
import '../edit/index.ts';
import './index.ts';
import '../../library/stencils/index.ts';

/**
 * Looks at the page that is open at the moment of the call, so after `editMaster` it finds the
 * shapes of the master's page. A shape kept in a variable from before a command shows the earlier
 * state.
 */
const shape = (id: string): Shape => store.docPage.shapes[id]!;

/**
 * `more` replaces whole properties and isn't merged into them. Several stencil tests search the
 * saved JSON for the height 0.5 and for the ids, so a change of these defaults would make their
 * replacements miss.
 */
const rectangle = (id: string, more: Partial<Master> = {}): Master => ({
  id,
  name: 'Machine',
  kind: 'shape',
  w: 1,
  h: 0.5,
  geom: { t: 'preset', p: 'rect' },
  ...more,
});

const part = (x: number) => ({ x, y: 0.5, w: 0.5, h: 1, geom: { t: 'preset', p: 'rect' } as const });

describe('numbers', () => {
  const texts = () => ['a', 'b', 'c'].map(id => plainTextOf(shape(id)));

  // The shapes are entered as b, a, c, which differs from their order on the page. b also stands
  // 0.1 higher than a, so a plain sort by height would put it first although both belong to one
  // row.
  beforeEach(() => {
    store.setDoc(
      drawing({ b: box(5, 2.2, 1, 1, 'Review'), a: box(2, 2.3, 1, 1, 'Start'), c: box(2, 6), l: line('a', 'b') }),
    );
  });

  // 'lr' goes along the row from a to b and then down to c. 'tb' goes down the column at x = 2, so
  // c is second and b third. 'z' follows the order in which the shapes were entered, which makes b
  // the first. The line between a and b takes no number in any of them.
  test.each([
    ['lr', 'before', ['1 Start', '2 Review', '3']],
    ['tb', 'after', ['Start 1', 'Review 3', '2']],
    ['z', 'replace', ['2', '1', '3']],
  ])('in order %s stand %s the text', (order, position, result) => {
    run('numberShapes', { order, position });
    expect(texts()).toEqual(result);
  });

  // The group b reaches from 0.5 to 1.5 in height and a from 1.1 to 2.1. They overlap, so they
  // form a row in which a, further left, comes first although it is lower. c begins only at 2.1
  // and is the next row.
  test('go along the rows of shapes that stand beside each other, and into the texts of groups', () => {
    store.setDoc(
      drawing({
        icon: box(0.5, 0.4, 0.6, 0.6),
        name: box(0.5, 0.9, 1, 0.2, 'Server'),
        b: group(4, 1, 1, 1, ['icon', 'name']),
        a: box(2, 1.6, 1, 1),
        c: box(2, 2.6, 1, 1),
      }),
    );
    run('numberShapes', { order: 'lr' });
    // The group is counted once, and its number is written into the member that has the text. The
    // group itself stays without one.
    expect(['a', 'b', 'name', 'c'].map(id => plainTextOf(shape(id)))).toEqual(['1', '', '2 Server', '3']);
    run('numberShapes', { order: 'lr', remove: true });
    expect(['b', 'name'].map(id => plainTextOf(shape(id)))).toEqual(['', 'Server']);
  });

  test('take the place of earlier ones and go again; the text keeps its format', () => {
    const bold = { bold: true };
    store.exec('Bold', (_, page) => {
      page.shapes.a!.text = { paras: [{ runs: [{ t: 'Start', s: bold }] }] };
    });
    // Each round has to find the number that the last one left, in front or behind. If it didn't,
    // the third would give something like "10 10 Start 10".
    for (const position of ['before', 'after', 'before'])
      run('numberShapes', { order: 'lr', position, start: 10, step: 10 });
    expect(texts()).toEqual(['10 Start', '20 Review', '30']);
    run('numberShapes', { remove: true });
    // The whole structure is compared, not just the words: no empty or unformatted run may be left
    // where the number was.
    expect(shape('a').text).toEqual({ paras: [{ runs: [{ t: 'Start', s: bold }] }] });
    expect(texts()).toEqual(['Start', 'Review', '']);
  });

  // b is the second step, so its text, the page with its details and the link to that page go from
  // 13 to 2 together. If the link kept the old name, it would point to a page that is no longer
  // called so. On that page "7 Ask" becomes "2.1 Ask", while "Note", which has no `numbered` mark,
  // is left alone.
  test('go on to the pages with the details of steps: their tabs, and the numbers there', () => {
    const at = (id: string) => store.doc.pages[1]!.shapes[id]!;
    const details = {
      inner: box(5, 2, 1, 1, { text: textOf('7 Ask'), sol: { numbered: '7' } }),
      free: box(2, 2, 1, 1, 'Note'),
    };
    store.execDoc('Details', doc => {
      doc.pages.push({ ...drawing(details).pages[0]!, id: 'details', name: '13 Review' });
      const links = [{ id: 'h', sub: '13 Review', isDefault: true }];
      Object.assign(doc.pages[0]!.shapes.b!, { text: textOf('13 Review'), sol: { numbered: '13' }, links });
    });
    run('numberShapes', { order: 'lr' });
    expect([store.doc.pages[1]!.name, shape('b').links![0]!.sub]).toEqual(['2 Review', '2 Review']);
    expect(['inner', 'free'].map(id => plainTextOf(at(id)))).toEqual(['2.1 Ask', 'Note']);
    // Removing reaches the other page too: its tab and the steps on it lose their numbers together
    // with the shapes here.
    run('numberShapes', { remove: true });
    expect([store.doc.pages[1]!.name, plainTextOf(at('inner'))]).toEqual(['Review', 'Ask']);
  });

  // The number is typed by hand here, with a dot. It must be replaced and not kept as text, which
  // would give "10 1. Start".
  test('written as "1." count as earlier ones', () => {
    run('numberShapes', { order: 'lr' });
    run('selectShapes', ['a']);
    run('setShapeText', '1. Start');
    run('numberShapes', { start: 10 });
    expect(plainTextOf(shape('a'))).toBe('10 Start');
  });
});

// Cost has a value of the user's and keeps 7, while Speed comes from the new master. The name
// keeps its number 5 but takes the new word, and the alternative title, which was just the name of
// the old master, follows. Outline and adjustments belonged to the old figure. They must be gone
// from the shape, or they would hide those of the new master.
test('another shape keeps what the user put in and takes over what it lacks', () => {
  const data = (key: string, value: string) => ({ key, label: key, type: 'string' as const, value });
  const doc = drawing({
    a: box(2, 2, 1, 1, {
      name: 'Machine.5',
      master: 'm.old',
      data: [data('Cost', '7')],
      adj: { adj: 3 },
      alt: { title: 'Machine' },
    }),
  });
  doc.masters['m.old'] = rectangle('m.old');
  doc.masters['m.new'] = rectangle('m.new', {
    name: 'Robot',
    text: 'Bip',
    data: [data('Cost', ''), data('Speed', '1')],
  });
  store.setDoc(doc);
  store.select(['a']);
  run('changeShape', 'm.new');
  expect(shape('a')).toMatchObject({ master: 'm.new', name: 'Robot.5', data: [data('Cost', '7'), data('Speed', '1')] });
  expect(plainTextOf(shape('a'))).toBe('Bip');
  expect(shape('a').alt).toEqual({ title: 'Robot' });
  expect(shape('a')).not.toHaveProperty('geom');
  expect(shape('a')).not.toHaveProperty('adj');
});

// With the picture alone there is nothing to change, so the command is off. Beside another shape
// it runs, but passes over the picture.
test('a picture, which no outline would cut, keeps its own', () => {
  store.setDoc(drawing({ a: box(2, 2, 1, 1, { image: { asset: 'photo' } }), b: box(4, 2) }));
  store.select(['a']);
  expect(enabled('changeShape')).toBe(false);
  store.select(['a', 'b']);
  run('changeShape', 'basic.circle');
  expect(['a', 'b'].map(id => store.docPage.shapes[id]!.master)).toEqual([undefined, 'basic.circle']);
});

// A circle touches its box at the middle of each side, so the two ends can stay exactly where they
// were. Only the ends are compared, since the way between them may be found anew.
test('connectors that are held at a side of a shape stay at that side of another one', () => {
  const ends = { begin: { shape: 'a', point: 3 }, end: { shape: 'b', point: 2 } };
  store.setDoc(drawing({ a: box(2, 2), b: box(5, 2), l: line(ends.begin, ends.end) }));
  const before = shape('l').route;
  store.select(['a', 'b']);
  run('changeShape', 'basic.circle');
  expect(shape('l').route!.at(0)).toEqual(before!.at(0));
  expect(shape('l').route!.at(-1)).toEqual(before!.at(-1));
});

// One line is put on each of the points 0 to 3. Afterwards no two lines may share a port, which
// the size of the set shows, and each port must still face the way it did before. The indices
// themselves may change, so the new ones are read from the lines.
test.each([
  ['fluid.dcv43solenoidsolenoid', 'fluid.dcv42leverspring'],
  ['fluid.dcv42leverspring', 'fluid.dcv52solenoidspring'],
])('the lines of a valve %s keep ports of their own on another one: %s', (from, into) => {
  store.setDoc(drawing({}));
  let id = '';
  store.exec('Draw', (doc, page) => {
    id = placeMaster(doc, page, builtinMaster(from)!, 4, 4).id;
    for (const point of [0, 1, 2, 3]) {
      page.shapes[`l${point}`] = line({ shape: id, point }, [1, 1])(`l${point}`, page);
      page.root.push(`l${point}`);
    }
  });
  const ports = connPoints(store.doc, store.docPage, shape(id));
  store.select([id]);
  run('changeShape', into);
  const held = ports.map(({ idx }) => shape(`l${idx}`).conn!.begin!.point!);
  const now = connPoints(store.doc, store.docPage, shape(id));
  expect(new Set(held).size).toBe(ports.length);
  expect(held.map(point => now[point]!.dir)).toEqual(ports.map(({ dir }) => dir));
});

// A class is no relationship, so the first change does nothing to the line. The second gives it
// the new name with the old number 3, and the style of the new master. The ends, their roles and
// the connection stay.
test('a relationship becomes one of another kind, with its ends, roles and typed text', () => {
  const relation = {
    master: 'uml.association',
    name: 'Association.3',
    sol: { ends: { b: '1', e: '0..*', eRole: 'items' } },
  };
  store.setDoc(drawing({ a: box(2, 2), b: box(6, 2), l: line('a', 'b', relation) }));
  const { conn } = shape('l');
  store.select(['l']);
  expect(enabled('changeShape')).toBe(true);
  run('changeShape', 'uml.class');
  expect(shape('l').master).toBe('uml.association');
  run('changeShape', 'uml.composition');
  expect(shape('l')).toMatchObject({ master: 'uml.composition', name: 'Composition.3', conn, sol: relation.sol });
  const { style } = builtinMaster('uml.composition')!;
  expect(shape('l').style).toEqual(style);
  run('changeShape', 'uml.uc.include');
  // This text belongs to the master and wasn't typed. It therefore has to go again with the next
  // change, or an association would be labelled as an include.
  expect(plainTextOf(shape('l'))).toBe('«include»');
  run('changeShape', 'uml.association');
  expect(shape('l')).not.toHaveProperty('text');
});

// "Customer" differs from the "Class" of the old master, so it counts as typed and is kept. The
// attributes are the same as the master's, so they count as untouched and give way to those of the
// interface. On the way back the stereotype goes and the attributes of the class return.
test('a shape becomes what its new master is, with what the user typed', () => {
  const doc = drawing({
    a: box(2, 2, 1, 1, { master: 'm.class', sol: { uml: { name: 'Customer', attrs: ['id'], ops: [] } } }),
  });
  doc.masters['m.class'] = rectangle('m.class', { sol: { uml: { name: 'Class', attrs: ['id'], ops: [] } } });
  doc.masters['m.interface'] = rectangle('m.interface', {
    sol: { uml: { name: 'IService', stereo: 'interface', attrs: [], ops: ['run()'] } },
  });
  store.setDoc(doc);
  store.select(['a']);
  run('changeShape', 'm.interface');
  const changed = { name: 'Customer', stereo: 'interface', attrs: [], ops: ['run()'] };
  expect(shape('a').sol).toEqual({ uml: changed });
  run('changeShape', 'm.class');
  expect(shape('a').sol).toEqual({ uml: { name: 'Customer', attrs: ['id'], ops: [] } });
});

// A package has no place for attributes, so the name is all that it shows, as its text. The
// attributes must still be kept somewhere, since they are back when the shape is a class again.
// What was typed meanwhile becomes the name, and the text of its own goes, or the shape would hold
// the name twice.
test('what a class shows is there as long as a shape can show it, and again later', () => {
  const uml = { name: 'Customer', attrs: ['id', 'city'], ops: [] };
  store.setDoc(drawing({ a: box(2, 2, 1.5, 1, { master: 'uml.class', geom: undefined, sol: { uml } }) }));
  store.select(['a']);
  run('changeShape', 'uml.package');
  expect([plainTextOf(shape('a')), shape('a').sol?.uml]).toEqual(['Customer', undefined]);
  run('setShapeText', 'Client');
  run('changeShape', 'uml.class');
  expect([shape('a').text, shape('a').sol]).toEqual([undefined, { uml: { ...uml, name: 'Client' } }]);
});

test('a name that somebody typed stays when the master says something else, also when it was the word of the master', () => {
  const doc = drawing({ a: box(0.5, 0.5, 1, 1, 'Router'), g: group(1, 1, 1, 1, ['a']) });
  const part = { id: 'panel', name: 'Panel', ...masterFromShape(doc, doc.pages[0]!, doc.pages[0]!.shapes.g!) };
  store.setDoc(drawing({}));
  const ids: string[] = [];
  store.exec('Drop', (doc, page) => {
    // The same two masters are placed twice, in mirrored order, so that each kind has one shape
    // that gets typed text and one that doesn't. They stand at x = 1, 3, 5 and 7.
    for (const master of [rectangle('m', { text: 'Router' }), part, part, rectangle('m', { text: 'Router' })]) {
      const made = placeMaster(doc, page, master, ids.length * 2 + 1, 1);
      // For a group the member with the text is noted, for a simple shape the shape itself.
      ids.push(made.children?.[0] ?? made.id);
    }
  });
  const { length } = store.undoStack;
  // Typing the word that is already there changes nothing to be seen, so it may not add a step to
  // undo. It still has to mark the text as the user's, which the update below brings to light.
  store.select(ids.slice(0, 2));
  run('setShapeText', 'Router');
  expect(store.undoStack).toHaveLength(length);

  // Plays the part of a master whose word becomes "Switch", for the simple one as well as for the
  // member of the panel. The two shapes that were typed into keep "Router", the other two follow.
  store.exec('Update', (doc, page) => {
    for (const { id, master } of Object.values(page.shapes)) {
      const old = master && doc.masters[master];
      if (!old) continue;
      const members = old.shapes?.map(each => (each.text ? { ...each, text: textOf('Switch') } : each));
      const next = { ...old, ...(old.text && { text: 'Switch' }), ...(members && { shapes: members }) };
      rebuildGroupInstance(doc, page, page.shapes[id]!, next, old);
    }
  });
  expect(ids.map(id => plainTextOf(shape(id)))).toEqual(['Router', 'Router', 'Switch', 'Switch']);
});

// The added point lies on the right side, a quarter down: at (3, 1.5) on a box that reaches from 1
// to 3. The diamond has its edge at x = 2.5 at that height, so the point moves in by 0.5 and the
// line with it.
test('connection points that the user has added are on the new outline too', () => {
  const { cxn } = shapeGeometry(store.doc, { ...box(2, 2)('a', store.docPage), geom: { t: 'preset', p: 'rect' } });
  const conns = [...cxn, { x: 1, y: 0.25, dir: { x: 1, y: 0 } }];
  const link = line({ shape: 'a', point: conns.length - 1 }, 'b');
  store.setDoc(drawing({ a: box(2, 2, 2, 2, { conns }), b: box(6, 2), link }));
  store.select(['a']);
  run('changeShape', 'basic.diamond');
  expect(shape('link').begin).toEqual({ x: expect.closeTo(2.5), y: expect.closeTo(1.5) });
  const { doc } = store;
  // Changing a shape into what it already is must leave the very same document, and thus no step
  // to undo.
  run('changeShape', 'basic.diamond');
  expect(store.doc).toBe(doc);
});

// The line isn't connected; it merely ends at the corner (3, 3) of the box. The circle has the
// radius 1 around (4, 4), so on the diagonal its outline lies at 4 − 0.707, about 3.293. The end
// is moved there, while the free end at (1, 1) stays.
test('a box that was drawn elsewhere keeps its heading on top, and lines that only touch it', () => {
  const square = [[0, 0, 0], [1, 1, 0], [1, 1, 1], [1, 0, 1], [3]] satisfies Segments;
  const textBlock = { x: 0, y: 0, w: 1, h: 0.25 };
  const geom = { t: 'path' as const, paths: [{ segs: square, fill: true, stroke: true }] };
  store.setDoc(drawing({ a: box(4, 4, 2, 2, { geom, textBlock, text: textOf('Server') }), l: line([1, 1], [3, 3]) }));
  store.select(['a']);
  run('changeShape', 'basic.circle');
  expect(shape('a').textBlock).toEqual(textBlock);
  const onCircle = expect.closeTo(4 - Math.SQRT1_2);
  expect(shape('l').end).toEqual({ x: onCircle, y: onCircle });
  expect(shape('l').begin).toEqual({ x: 1, y: 1 });
});

// The new symbol is 0.88 high instead of 0.48 at the same width. Its first two connection points
// must lie on the page where they were, also with the shape turned by 90 degrees, so that the pipe
// needs no other course.
test('a symbol has its own proportions, with its ends where those of the one before it were', () => {
  const valve = { master: 'pidv.gate', geom: undefined, angle: 90 };
  store.setDoc(drawing({ a: box(4, 4, 0.8, 0.48, valve), b: box(4, 8), pipe: line({ shape: 'a', point: 1 }, 'b') }));
  const ends = () => connPoints(store.doc, store.docPage, shape('a')).slice(0, 2);
  const before = ends().map(({ p }) => [expect.closeTo(p.x), expect.closeTo(p.y)]);
  store.select(['a']);
  run('changeShape', 'pidv.control');
  expect([shape('a').w, shape('a').h]).toEqual([expect.closeTo(0.8), expect.closeTo(0.88)]);
  expect(ends().map(({ p }) => [p.x, p.y])).toEqual(before);
  expect(shape('pipe').conn!.begin).toEqual({ shape: 'a', point: 1 });
});

// a reaches from 2 to 6 and so covers b, while c at 9 is outside. The membership is noted on both
// sides, in the list of the container and on the member, and the two must agree.
test('what becomes a container holds the shapes that lie on it', () => {
  store.setDoc(drawing({ a: box(4, 4, 4, 4), b: box(4, 4), c: box(9, 4) }));
  store.select(['a']);
  run('changeShape', 'cont.style2');
  expect([shape('a').cont?.members, shape('b').memberOf, shape('c').memberOf]).toEqual([['b'], 'a', undefined]);
});

describe('a master', () => {
  // The way through JSON drops properties that are undefined, here the `geom` of a. The shape is
  // then like one read from a file: it says nothing about its outline and takes it from the
  // master.
  beforeEach(() => {
    const doc = drawing({ a: box(2, 2, 1, 0.5, { master: 'm.x', geom: undefined }), b: box(5, 5) });
    doc.masters['m.x'] = rectangle('m.x', { style: { fill: { type: 'solid', color: '#ff0000' } } });
    store.setDoc(JSON.parse(JSON.stringify(doc)));
    store.select(['a']);
  });

  test('is edited on a page of its own', () => {
    const back = store.pageId;
    // A page has no place for the scale of a master. It is set here to show that closing takes it
    // over from the old master and doesn't lose it.
    store.execDoc('Scale', doc => Object.assign(doc.masters['m.x']!, { scale: 48 }));
    run('editMaster');
    expect(store.docPage).toMatchObject({ name: 'Master: Machine', w: 4, h: 3, masterEdit: 'm.x', masterBack: back });
    expect([enabled('editMaster'), enabled('closeMaster')]).toEqual([false, true]);
    const [id] = store.docPage.root;
    expect(shape(id!)).toMatchObject({ geom: { p: 'rect' }, style: { fill: { color: '#ff0000' } } });
    // The shape on the master's page has an outline and a style of its own, so both can be changed
    // directly. On closing, they are read back into the master.
    store.exec('Fill', (_, page) => {
      page.shapes[id!]!.w = 2;
      page.shapes[id!]!.style!.fill!.color = '#00ff00';
    });
    run('closeMaster');
    expect([store.pageId, store.doc.pages.length]).toEqual([back, 1]);
    expect(store.doc.masters['m.x']).toMatchObject({
      name: 'Machine',
      w: 2,
      scale: 48,
      style: { fill: { color: '#00ff00' } },
    });
  });

  // The prefix "Master: " belongs to the page and is cut off when the name goes to the master. The
  // theme is chosen for this page alone, so the document must still hold the same theme object.
  test('takes the name that its page is given, and the theme chosen there stays there', () => {
    const { theme } = store.doc;
    run('editMaster');
    run('renamePage', { name: 'Master: Robot' });
    run('applyTheme', 'linear');
    expect([store.docPage.name, store.doc.theme === theme, enabled('applyBackground')]).toEqual([
      'Master: Robot',
      true,
      false,
    ]);
    run('closeMaster');
    expect(store.doc.masters['m.x']!.name).toBe('Robot');
  });

  // The second call finds the page that is already open for this master. A third page would mean
  // two versions being edited at once.
  test('whose page was left is edited on as it was left', () => {
    const back = store.pageId;
    run('editMaster');
    const { id } = store.docPage;
    store.setPage(back);
    run('editMaster', 'm.x');
    expect([store.pageId, store.doc.pages.length]).toEqual([id, 2]);
  });

  // The first round throws the empty page away on purpose. The second closes it normally, where a
  // master without any shape would make everything that uses it vanish, so the old one is kept.
  test('stays as it was when the changes are discarded, or when nothing is drawn', () => {
    const { masters } = store.doc;
    for (const how of ['discard', undefined]) {
      run('editMaster', 'm.x');
      store.exec('Delete', (_, page) => {
        page.shapes = {};
        page.root = [];
      });
      run('closeMaster', how);
      expect(store.doc.masters).toEqual(masters);
    }
  });

  // The copy stands 1 to the right of the first, so the master becomes 2 wide, with its parts at
  // 0.5 and 1.5. The first entry in `shapes` is the group itself. A locked layer holds off the
  // user's changes to a shape, but not an update of its master.
  test('drawn as several shapes makes groups of all that were made from it, also on a locked layer', () => {
    store.exec('Lock', (_, page) => {
      page.layers.push({ ...newLayer('Done'), id: 'done', lock: true });
      page.shapes.a!.layers = ['done'];
    });
    run('editMaster', 'm.x');
    store.exec('Second half', (_, page) => {
      const first = page.shapes[page.root[0]!]!;
      page.shapes.s900 = { ...JSON.parse(JSON.stringify(first)), id: 's900', x: first.x + 1 };
      page.root.push('s900');
    });
    run('closeMaster');
    expect(store.doc.masters['m.x']).toMatchObject({ w: 2, h: 0.5, shapes: [{}, { x: 0.5, w: 1 }, { x: 1.5 }] });
    expect(shape('a')).toMatchObject({ kind: 'group', master: 'm.x' });
    expect(shape('a').children!.map(id => shape(id).x)).toEqual([0.5, 1.5]);
    // One undo leads back to the open page of the master, so closing it and updating the shapes
    // has to be a single step.
    store.undo();
    expect(store.docPage.masterEdit).toBe('m.x');
  });

  // At 0.3 the dot lies inside the box, so the rectangle itself becomes the group and the ellipse
  // is its only child. At 1.5 the whole would be 2.05 wide, more than twice the 1 of the
  // rectangle, so `isBeside` says no. A new group then holds both as parts.
  test.each([
    ['on', 0.3, ['ellipse']],
    ['beside', 1.5, ['rect', 'ellipse']],
  ])('to which a part was added %s its box leaves names, colors and data where they are shown', (_, x, parts) => {
    const fill = { type: 'solid', color: '#ffff00' } as const;
    const data = [{ key: 'IP', label: 'IP', type: 'string' as const, value: '10.0.0.1' }];
    store.exec('Enter', (doc, page) => {
      doc.masters['m.x']!.text = 'Server';
      Object.assign(page.shapes.a!, { text: textOf('web-1'), style: { fill }, data, angle: 90 });
    });
    run('editMaster');
    store.exec('Light', (doc, page) => void placeBasic(doc, page, 'ellipse', page.w / 2 + x, page.h / 2, 0.1, 0.1));
    run('closeMaster');
    const a = shape('a');
    expect(a).toMatchObject({ kind: 'group', data, text: textOf('web-1') });
    const members = a.children!.map(shape);
    expect(members.map(({ geom }) => geom?.t === 'preset' && geom.p)).toEqual(parts);
    expect(members.map(plainTextOf)).toEqual(parts.map(() => ''));
    // The fill must be on whatever draws the rectangle: the first part if there are two, else the
    // group itself. Turned by 90 degrees, the box of 1 by 0.5 around (2, 2) covers 0.5 by 1, from
    // (1.75, 1.5).
    const old = parts.length > 1 ? members[0]! : a;
    expect([old.style!.fill, shapeBounds(store.docPage, old)]).toEqual([
      fill,
      { x: expect.closeTo(1.75), y: expect.closeTo(1.5), w: expect.closeTo(0.5), h: expect.closeTo(1) },
    ]);
  });

  test('with a part keeps names and colors where they are shown when a larger part is drawn', () => {
    const draw = (x: number, w: number) => {
      run('editMaster', 'm.x');
      store.exec('Part', (doc, page) => void placeBasic(doc, page, 'ellipse', page.w / 2 + x, page.h / 2, w, 0.1));
      run('closeMaster');
    };
    // The small dot turns the shape into a group that still draws its own rectangle. Only then are
    // the text, the color and the line added.
    draw(0.3, 0.1);
    const fill = { type: 'solid', color: '#ffff00' } as const;
    store.exec('Enter', (_, page) => void Object.assign(page.shapes.a!, { text: textOf('web-1'), style: { fill } }));
    const [light] = shape('a').children!;
    store.exec('Line', (_, page) => {
      page.shapes.l = line('a', [6, 6])('l', page);
      page.root.push('l');
    });
    // The large ellipse reaches to 4 from the middle, so the whole is 4.5 wide and the rectangle
    // can't stay its frame. It becomes a part beside the dot and the ellipse, and takes its fill
    // and the connected line with it. The text goes to the whole, so no part may show it a second
    // time.
    draw(3, 2);
    expect(shape('l').conn!.begin!.shape).toBe(shape('a').children![0]);
    expect(shape('a')).toMatchObject({ kind: 'group', text: textOf('web-1') });
    const members = shape('a').children!.map(shape);
    expect(members.map(({ style, children }) => [style?.fill, children])).toEqual([
      [fill, undefined],
      [undefined, undefined],
      [undefined, undefined],
    ]);
    expect(members.map(({ id }) => id)).toContain(light);
    expect(members.map(plainTextOf)).toEqual(['', '', '']);
  });

  test('leaves its shapes when the one part goes that was added to it', () => {
    run('editMaster', 'm.x');
    store.exec('Light', (doc, page) => void placeBasic(doc, page, 'ellipse', page.w / 2 + 0.3, page.h / 2, 0.1, 0.1));
    run('closeMaster');
    // Whichever way the last part goes, the group isn't dissolved, since it still draws the
    // rectangle. The undo gives the part back for the next round.
    for (const command of ['delete', 'removeFromGroup']) {
      store.select(shape('a').children!);
      run(command);
      expect(shape('a')).toMatchObject({ kind: 'group', children: [] });
      store.undo();
    }
    // On the master's page the same loss has a further effect: a group with a figure but no parts
    // is turned back into a simple shape, and so is what was made from it.
    run('editMaster', 'm.x');
    store.select(shape(store.docPage.root[0]!).children!);
    run('delete');
    run('closeMaster');
    expect(store.doc.masters['m.x']!.shapes).toBeUndefined();
    expect(shape('a').kind).toBe('shape');
    expect(shape('a').children).toBeUndefined();
  });

  // The arm reaches from 0.5 to 1.5 beside the middle, so the group grows from 1 to 2 in width.
  // Centred in the new box, the text would stand 0.5 off the mast. The place is measured on the
  // page, through the matrix of the shape, because the placed one is turned by 90 degrees.
  test('keeps its text where it stood when a part is drawn beside it, also on the shapes made from it', () => {
    store.setDoc(drawing({ mast: box(0.5, 0.5, 0.4, 1), g: group(3, 3, 1, 1, ['mast']) }));
    store.exec('Write', (_, page) => Object.assign(page.shapes.g!, { text: textOf('No. 1') }));
    const master: Master = { id: 'mast', name: 'Mast', ...masterFromShape(store.doc, store.docPage, shape('g')) };
    store.exec('Place', (doc, page) => {
      const { id } = placeMaster(doc, page, master, 6, 3);
      Object.assign(page.shapes[id]!, { angle: 90, text: textOf('No. 2') });
      // The ids that a recipe returns become the selection, which is where the new shape is read
      // from below.
      return [id];
    });
    const { id } = store.selShapes[0]!;
    run('editMaster', 'mast');
    store.exec('Arm', (doc, page) => void placeBasic(doc, page, 'rect', page.w / 2 + 1, page.h / 2, 1, 0.2));
    run('closeMaster');
    const place = () => {
      const { l, t, r, b } = shapeGeometry(store.doc, shape(id)).text;
      return apply(worldMatrix(store.docPage, shape(id)), { x: (l + r) / 2, y: (t + b) / 2 });
    };
    const mast = shapeBounds(store.docPage, shape(shape(id).children![0]!));
    expect([shape(id).children!.length, place()]).toEqual([
      2,
      { x: expect.closeTo(mast.x + mast.w / 2), y: expect.closeTo(mast.y + mast.h / 2) },
    ]);
  });

  // What was entered on each of the two shapes, caption, address and the red icon of the second,
  // has to outlive the update. The green goes only to the icon that nobody had colored. The
  // ellipse adds 1 to the width, so both become 2 wide.
  test('that changes changes what comes from it, and nothing that was entered', () => {
    const data = (value: string) => [{ key: 'IP', label: 'IP', type: 'string' as const, value }];
    store.setDoc(
      drawing({
        top: box(0.5, 0.5, 1, 1),
        name: box(0.5, 1.1, 1, 0.2, 'Name'),
        g: group(3, 3, 1, 1.2, ['top', 'name']),
      }),
    );
    store.exec('Data', (_, page) => Object.assign(page.shapes.g!, { data: data('') }));
    const first = masterFromShape(store.doc, store.docPage, shape('g'));
    const master: Master = { id: 'server', name: 'Server', ...first };
    store.exec('Place', (doc, page) => {
      for (const i of [1, 2]) {
        const placed = placeMaster(doc, page, master, 3 * i, 6);
        const [icon, caption] = placed.children!.map(id => page.shapes[id]!);
        caption!.text = textOf(`srv-${i}`);
        placed.data![0]!.value = `10.0.0.${i}`;
        if (i === 2) icon!.style = { fill: { type: 'solid', color: '#ff0000' } };
      }
    });
    const placed = () => Object.values(store.docPage.shapes).filter(each => each.master === 'server');
    const [one, two] = placed();
    run('editMaster', 'server');
    store.exec('Grow', (doc, page) => {
      const [icon] = page.shapes[page.root[0]!]!.children!.map(id => page.shapes[id]!);
      icon!.style = { fill: { type: 'solid', color: '#00ff00' } };
      placeBasic(doc, page, 'ellipse', page.w / 2 + 1, page.h / 2, 1, 1.2);
    });
    run('closeMaster');
    const leaves = (id: string) =>
      descendants(store.docPage, id)
        .map(shape)
        .filter(({ kind }) => kind === 'shape');
    expect(placed().map(({ id, w, data: [field] = [] }) => [id, w, field?.value])).toEqual([
      [one!.id, 2, '10.0.0.1'],
      [two!.id, 2, '10.0.0.2'],
    ]);
    const looks = [one!, two!].map(({ id }) =>
      leaves(id).map(leaf => [plainTextOf(leaf), leaf.w, leaf.style?.fill?.color]),
    );
    expect(looks).toEqual([
      [
        ['', 1, '#00ff00'],
        ['srv-1', 1, undefined],
        ['', 1, undefined],
      ],
      [
        ['', 1, '#ff0000'],
        ['srv-2', 1, undefined],
        ['', 1, undefined],
      ],
    ]);
    // The parts keep their ids as well. With new ones, whatever refers to a part, such as a
    // connected line, would lose its hold.
    expect(leaves(one!.id).map(({ id }) => id)).toEqual(expect.arrayContaining(one!.children!));
  });

  // The second shape is placed with a text of its own and selected by the returned id. The first
  // has none, so it is the one that shows the new text.
  test('of a single shape gives its text, data and events to the shapes that have not changed theirs', () => {
    store.exec('Second', (doc, page) => [placeMaster(doc, page, doc.masters['m.x']!, 4, 4, { text: 'mine' }).id]);
    const [mine] = store.sel;
    run('editMaster', 'm.x');
    store.exec('Change', (_, page) => {
      const data = [{ key: 'Cost', label: 'Cost', type: 'number' as const, value: '' }];
      Object.assign(page.shapes[page.root[0]!]!, {
        text: textOf('Press'),
        data,
        events: { dblClick: 'OPENTEXTWIN()' },
      });
    });
    run('closeMaster');
    expect([plainTextOf(shape('a')), plainTextOf(shape(mine!))]).toEqual(['Press', 'mine']);
    expect(shape('a')).toMatchObject({ data: [{ key: 'Cost' }], events: { dblClick: 'OPENTEXTWIN()' } });
  });

  // A line can't become a group. Closing is therefore refused with a message and the page stays
  // open, so nothing drawn is lost; the user deletes the extra shape or discards all.
  test('of a line takes in no other shapes', () => {
    run('editMaster', 'conn.dynamic');
    store.exec('Light', (doc, page) => void placeBasic(doc, page, 'ellipse', 1, 1, 0.1, 0.1));
    run('closeMaster');
    expect([store.docPage.masterEdit, store.toast!.text]).toEqual([
      'conn.dynamic',
      expect.stringContaining('Leave only the line'),
    ]);
    run('closeMaster', 'discard');
    expect(store.docPage.masterEdit).toBeUndefined();
  });

  // A shape on a page holds a master, and so does another master that has a shape made from it.
  // Once no page uses "m.x", the pair still does, so the pair has to be deleted first.
  test('in use is not deleted', () => {
    run('deleteMaster', 'm.x');
    expect(store.doc.masters).toHaveProperty(['m.x']);
    store.exec('Delete', (_, page) => {
      delete page.shapes.a;
      page.root = ['b'];
    });
    const shapes = [{ ...store.docPage.shapes.b!, master: 'm.x' }];
    store.execDoc('New Master', doc => {
      doc.masters.pair = { id: 'pair', name: 'Pair', kind: 'shape', w: 2, h: 1, geom: { t: 'none' }, shapes };
    });
    run('deleteMaster', 'm.x');
    expect(store.doc.masters).toHaveProperty(['m.x']);
    run('deleteMaster', 'pair');
    run('deleteMaster', 'm.x');
    expect(store.doc.masters).toEqual({});
  });
});

describe("the user's stencils", () => {
  // Stands for the disk: paths and their contents. What the commands write lands here, so tests
  // can read it back or change a file behind their back.
  let files: Record<string, string> = {};
  let restore = () => {};
  // The index of the button that is pressed in a question. In these tests 0 agrees to replace a
  // stencil and 1 keeps it.
  let answer = 0;
  let chosen = '';
  const asked: string[] = [];
  const own = () => userStencils()[0]!;

  beforeEach(async () => {
    store.toast = null;
    asked.length = 0;
    answer = 0;
    files = {
      '/my/Parts.ovstencil': JSON.stringify({
        id: 'parts',
        masters: [rectangle('um1'), rectangle('um2', { name: 'Robot', sub: [part(0.25), part(0.75)] })],
      }),
    };
    restore = setBridge({
      info: async () => ({ myShapes: '/my', platform: 'linux' }) as never,
      // Only the folder of the user's stencils is listed. A file elsewhere is reached just by way
      // of `openDialog`, which gives the path in `chosen`.
      list: async () => Object.keys(files).filter(path => path.startsWith('/my/')),
      mkdir: async () => true,
      exists: async path => path in files,
      readText: async path => files[path]!,
      readFile: async path => new TextEncoder().encode(files[path]),
      writeFile: async (path, text) => {
        files[path] = String(text);
        return true;
      },
      openDialog: (async () => chosen) as never,
      message: async ({ message }) => {
        asked.push(message);
        return answer;
      },
    });
    store.setDoc(drawing({}));
    await loadUserStencils();
    store.set('activeStencil', 'user:parts');
    store.set('editStencils', []);
  });

  // Puts the earlier bridge back, so that tests after these don't work on the files in memory.
  afterEach(() => restore());

  // The protection belongs to the drawing, not to the stencil. Discarding leaves the width at 1,
  // closing normally makes it 3, and either way the page of the master is gone.
  test('are edited in a protected drawing too, which has no shapes from them', async () => {
    store.set('editStencils', ['user:parts']);
    store.execDoc('Protect', doc => Object.assign(doc, { protect: { masters: true, shapes: true } }));
    for (const how of ['discard', undefined]) {
      run('editMaster', { stencil: 'user:parts', id: 'um1' });
      store.exec('Size', (_, page) => {
        page.shapes[page.root[0]!]!.w = 3;
      });
      await run('closeMaster', how);
      expect([store.docPage.masterEdit, userStencils()[0]!.masters[0]!.w]).toEqual([undefined, how ? 1 : 3]);
    }
  });

  // Without Edit Stencil no page is opened and a message says why. With it, the change has to be
  // both in memory and in the file. The drawing has no shape from this master, so none is added to
  // its list.
  test('are changed only while they are open for editing', async () => {
    const ref = { stencil: 'user:parts', id: 'um1' };
    run('editMaster', ref);
    expect([store.doc.pages.length, store.toast?.text]).toEqual([
      1,
      "Turn on Edit Stencil to change this stencil's masters.",
    ]);
    run('editStencil');
    expect(C.editStencil!.checked!()).toBe(true);
    run('editMaster', ref);
    store.exec('Size', (_, page) => {
      page.shapes[page.root[0]!]!.w = 3;
    });
    await run('closeMaster');
    expect([own().masters[0]!.w, JSON.parse(files['/my/Parts.ovstencil']!).masters[0].w]).toEqual([3, 3]);
    expect(store.doc.masters).toEqual({});
  });

  // The first shape is made while the master is 1 wide, the second after it has become 2 wide.
  // Both versions have the id um1 in the stencil, so the drawing keeps the later one as "um1~2".
  // Coloring the master reaches only the shape made from the present version.
  test('change what was made from a master as it is, and not what was made before an earlier change', async () => {
    const ref = { stencil: 'user:parts', id: 'um1' };
    const place = () => store.exec('Place', (doc, page) => [placeMaster(doc, page, own().masters[0]!, 2, 2).id]);
    place();
    await replaceUserMaster('user:parts', { ...own().masters[0]!, w: 2 });
    place();
    const [before, after] = store.docPage.root;
    run('editStencil');
    run('editMaster', ref);
    store.exec('Fill', (_, page) => {
      page.shapes[page.root[0]!]!.style = { fill: { type: 'solid', color: '#ff0000' } };
    });
    await run('closeMaster');
    const colors = () =>
      [before!, after!, store.sel[0]!].map(id => store.doc.masters[shape(id).master!]!.style?.fill?.color);
    place();
    expect(colors()).toEqual([undefined, '#ff0000', '#ff0000']);
    // The third shape finds a master in the drawing that is the same as the stencil's, so it uses
    // that one and no "um1~3" appears.
    expect(Object.keys(store.doc.masters)).toEqual(['um1', 'um1~2']);
    expect(store.toast!.text).toContain('1 shape made from it were updated. 1 shape made from an earlier version');

    // Older ones follow when they are changed into what the stencil has now, and keep what they were given.
    store.select([before!]);
    store.exec('Text', (_, page) => void Object.assign(page.shapes[before!]!, { text: textOf('mine') }));
    store.set('stencils', ['user:parts']);
    run('changeShape', 'um1');
    expect(shape(before!)).toMatchObject({ master: 'um1~2', text: textOf('mine'), w: 2 });

    // What is closed as it was opened changes nothing.
    run('editMaster', ref);
    const { masters } = store.doc;
    await run('closeMaster');
    expect(store.doc.masters).toBe(masters);
  });

  // The columns are the content of the file, the button pressed, the names left and the number of
  // questions. A file that can't be used is turned down without asking. One that would remove
  // masters is taken only if the user agrees.
  test.each([
    ['is no JSON', '{', 0, ['Machine', 'Robot'], 0],
    ['holds no masters', '{"masters":[]}', 0, ['Machine', 'Robot'], 0],
    ['lacks some, and the user keeps them', JSON.stringify({ masters: [rectangle('x')] }), 1, ['Machine', 'Robot'], 1],
    ['lacks some, and the user agrees', JSON.stringify({ masters: [rectangle('x')] }), 0, ['Machine'], 1],
  ])('are not lost to a file of the same name that %s', async (_, text, reply, names, questions) => {
    answer = reply;
    chosen = '/elsewhere/Parts.ovstencil';
    files[chosen] = text;
    await run('openStencilFile');
    // Reads the files once more, so that the names are those that were really saved and not only
    // what was in memory.
    await loadUserStencils();
    expect(own().masters.map(master => master.name)).toEqual(names);
    expect(asked).toHaveLength(questions);
  });

  // `stencilsAlong` adds to the drawing which stencils are open, and `nameLackingStencils`
  // compares that with what is installed. Nothing is missing at first, so the list stays and no
  // message appears.
  test('are opened again with the drawing that they were open with, or named where they are missing', async () => {
    store.stencils = ['basic', 'user:parts'];
    const doc = { ...store.doc, ...stencilsAlong() };
    store.setDoc(doc);
    await nameLackingStencils(doc);
    expect([store.stencils, store.toast]).toEqual([['basic', 'user:parts'], null]);

    // It came here under an id of its own.
    files['/my/Parts.ovstencil'] = files['/my/Parts.ovstencil']!.replace('"parts"', '"here"');
    await loadUserStencils();
    await nameLackingStencils({ ...doc, masters: { um1: rectangle('um1') } });
    expect([store.stencils, store.toast]).toEqual([['basic', 'user:here'], null]);
    store.stencils = ['basic', 'user:parts'];
    store.set('toast', null);
    await nameLackingStencils(doc);
    expect([store.stencils, store.toast]).toEqual([['basic', 'user:here'], null]);
    store.stencils = ['basic', 'user:parts'];
    // With no file left, nothing can stand in. The entry leaves the list, and the message gives
    // the name of the stencil, which has to come from the drawing itself.
    files = {};
    await loadUserStencils();
    await nameLackingStencils(doc);
    expect([store.stencils, store.toast?.text]).toEqual([['basic'], expect.stringContaining('"Parts"')]);
  });

  // A file without an id is known by its path. That path may hold the name of a user's folder, so
  // the drawing must describe the stencil in another way and still lead back to it.
  test('that are known by their file are opened again too, and drawings don’t tell where it lies', async () => {
    files['/my/Tools.ovstencil'] = JSON.stringify({ masters: [rectangle('um5')] });
    await loadUserStencils();
    store.stencils = ['basic', 'user:/my/Tools.ovstencil'];
    const doc = { ...store.doc, ...stencilsAlong() };
    expect(JSON.stringify(doc)).not.toContain('/my/');
    store.setDoc(doc);
    await nameLackingStencils(doc);
    expect([store.stencils, store.toast]).toEqual([['basic', 'user:/my/Tools.ovstencil'], null]);
  });

  test('keep their id on every computer, and a second file updates them, after a question when they were changed', async () => {
    chosen = '/mail/Parts.ovstencil';
    const file = files['/my/Parts.ovstencil']!;
    const other = JSON.stringify({ id: 'other', masters: [rectangle('um7')] });
    // The file name is already used by another stencil with its own id. The added one keeps the id
    // "user:parts", which ties it to drawings, and only its name gets the "(2)".
    files = { '/my/Parts.ovstencil': other, [chosen]: file };
    await loadUserStencils();
    answer = 0;
    await run('openStencilFile');
    // `replace` changes just the first match, so um1 becomes 2 high and um2 stays at 0.5. The
    // stencil is as it was added, so the newer file is taken without a question.
    files[chosen] = file.replace('"h":0.5', '"h":2');
    await run('openStencilFile');
    await loadUserStencils();
    const now = () => userStencils().map(({ id, name, masters }) => [id, name, masters.map(({ h }) => h)]);
    const parts = ['user:parts', 'Parts (2)', [2, 0.5]];
    expect([now(), asked]).toEqual([[['user:other', 'Parts', [0.5]], parts], []]);

    // Now the user has changed the stencil. Opening the file would undo that, so a question comes
    // first, and the answer 1 keeps the height 3.
    await replaceUserMaster('user:parts', rectangle('um1', { h: 3 }));
    answer = 1;
    await run('openStencilFile');
    expect([now()[1]![2], asked]).toEqual([[3, 0.5], [expect.stringContaining('replace your stencil "Parts (2)"')]]);
  });

  test('stay as they are when a file is added again in which nothing is new', async () => {
    chosen = '/elsewhere/Parts.ovstencil';
    // Only the id of a master differs in this file, not what it draws. Taking it over would cut
    // the tie to shapes made from um1, so neither the list nor the saved file may change.
    files[chosen] = files['/my/Parts.ovstencil']!.replaceAll('"um1"', '"other"');
    await run('openStencilFile');
    expect([own().masters.map(({ id }) => id), files['/my/Parts.ovstencil']!.includes('other')]).toEqual([
      ['um1', 'um2'],
      false,
    ]);
    // The `&& undefined` keeps the placed shape from being what the recipe returns, which
    // elsewhere here is a list of ids to select.
    store.exec('Place', (doc, page) => placeMaster(doc, page, rectangle('um1'), 1, 1) && undefined);
    files[chosen] = files[chosen]!.replace('"h":0.5', '"h":2');
    await run('openStencilFile');
    // The file calls this master "other" but it is matched with um1 and takes only the new height,
    // under the old id. The shape already placed stays 0.5 high, and the next one comes from a
    // second version beside it.
    expect(own().masters[0]).toMatchObject({ id: 'um1', h: 2 });
    expect(store.toast!.text).toContain('1 shape in this drawing is made from an earlier version');
    store.exec('Place', (doc, page) => placeMaster(doc, page, own().masters[0]!, 3, 1) && undefined);
    expect(Object.values(store.docPage.shapes).map(({ master, h }) => [master, h])).toEqual([
      ['um1', 0.5],
      ['um1~2', 2],
    ]);
  });
});
