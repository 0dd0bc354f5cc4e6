/*
 * Runs the edit commands by name against the one shared store and checks the page, the selection
 * and the undo labels that result. The imports without names load the modules that register
 * commands. Before each test a new drawing with three boxes and a connector is opened, and tests
 * that need other shapes open their own over it. Most commands act on the selection, so the order
 * of select and run matters, and a painter or delete hook lives outside the document, so opening a
 * drawing does not itself replace it.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import '../../canvas/points/index.ts';
import { newLayer } from '../../core/model/create.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { CharStyle, Container, Shape } from '../../core/types/index.ts';
import { C, deleteHooks, enabled, run } from '../../ui/commands.ts';
import { applyFormatPainter, hearPainter, painter } from '../../ui/format-painter.ts';
import './index.ts';
import { shownChar } from './targets.ts';
import { nudge } from './typing.ts';

/**
 * Looks the shape up anew at each call, so it shows the page after the latest command. For a
 * deleted shape it gives undefined in spite of its type, and several tests rely on that.
 */
const shape = (id: string): Shape => store.docPage.shapes[id]!;

/**
 * Tests that compare the whole list of undo labels count on it being empty after this.
 */
function open(...args: Parameters<typeof drawing>): void {
  store.setDoc(drawing(...args));
  store.setTool('pointer');
}

// The first two numbers of a box are its centre, the next two its width and height, and y grows
// downwards. So a covers 1.5 to 2.5 across and 1.625 to 2.375 down.
beforeEach(() => {
  store.toast = null;
  open({ a: box(2, 2, 1, 0.75, 'A'), b: box(5, 2, 1, 0.75, 'B'), c: box(8, 5), l: line('a', 'b') });
});

test('the background of pages is not selected with the shapes on it, and so not deleted with them', () => {
  open({ back: box(5, 4, 10, 8, { sol: { background: true } }), a: box(2, 2) });
  run('selectAll');
  expect(store.sel).toEqual(['a']);
});

describe('text', () => {
  const char = (id = 'a') => shape(id).style?.char as CharStyle;

  // The step depends on the size: 96 grows by 12, 13 by 1. A size of 1 is the floor, and shrinking
  // leaves it there.
  test.each([
    [96, 'growFont', 108],
    [13, 'growFont', 14],
    [13, 'shrinkFont', 12],
    [6, 'shrinkFont', 5],
    [1, 'shrinkFont', 1],
  ])('%i points and %s give %i', (size, command, result) => {
    store.select(['a']);
    run('fontSize', size);
    run(command);
    expect(char().size).toBe(result);
  });

  test('larger letters keep the sizes of several texts and of single words apart', () => {
    store.select(['b']);
    run('fontSize', 24);
    store.exec('Word', (_, page) => {
      page.shapes.a!.text!.paras[0]!.runs[0]!.s = { size: 18 };
    });
    store.select(['a', 'b']);
    run('group');
    // The selection is now the group, so the command has to reach the texts inside it. Each size
    // takes its own step: the word goes from 18 to 20 and b from 24 to 28, instead of all taking
    // the size of the first.
    run('growFont');
    expect([char('a').size, shape('a').text?.paras[0]?.runs[0]?.s?.size, char('b').size]).toEqual([14, 20, 28]);
  });

  test('a format that a whole text has itself is shown, switched off and painted as that of its shape', () => {
    store.exec('Words', (_, page) => {
      // The only run covers the whole text, so its bold and size count as the format of the shape,
      // although they are not kept in the shape's style.
      page.shapes.a!.text = { paras: [{ runs: [{ t: 'A', s: { bold: true, size: 28 } }], s: { align: 'left' } }] };
    });
    store.select(['a']);
    expect([shownChar().size, C.bold!.checked!(), C.alignLeft!.checked!()]).toEqual([28, true, true]);
    run('formatPainter');
    applyFormatPainter('b');
    expect(shape('b').style).toMatchObject({ char: { bold: true, size: 28 }, para: { align: 'left' } });
    // Painting selected b, so a has to be selected again before its own format is switched.
    store.select(['a']);
    run('bold');
    expect(shownChar()).toMatchObject({ bold: false, size: 28 });
  });

  test('the format that a shape gives its text is painted too', () => {
    const format = { char: { bold: true, size: 14 }, para: { align: 'left' } } as const;
    store.exec('Format', (_, page) => {
      page.shapes.a!.style = format;
    });
    store.select(['a']);
    run('formatPainter');
    applyFormatPainter('b');
    expect(shape('b').style).toMatchObject(format);
  });

  test('a font size stays within its limits, and what is no size changes nothing', () => {
    store.select(['a']);
    run('fontSize', '5000');
    // The text is read as a number and cut down to the upper limit. The later inputs must leave
    // this 1638 alone, not reset it.
    expect(char().size).toBe(1638);
    run('fontSize', 'large');
    run('fontSize', '');
    expect(char().size).toBe(1638);
  });

  test('a format turns on for all when the first shape does not have it', () => {
    store.select(['b']);
    run('bold');
    store.select(['a', 'b']);
    // The first selected shape decides the direction. Here a is not bold, so both turn bold, and b
    // is not switched off. At the next press a is bold, so both turn off.
    run('bold');
    expect([char('a').bold, char('b').bold]).toEqual([true, true]);
    run('bold');
    expect([char('a').bold, char('b').bold]).toEqual([false, false]);
    expect(store.undoLabel).toBe('Bold');
  });

  test('bullets come with their indents and go with them', () => {
    store.select(['a']);
    run('bullets');
    expect(shape('a').style?.para).toMatchObject({ bullet: '•', indentLeft: 14, indentFirst: -10, align: 'left' });
    // The first press replaces the bullet with a number and the second takes the number away.
    // Indents and alignment then go back to 0 and center as well, which toEqual checks in full.
    run('numbering');
    run('numbering');
    expect(shape('a').style?.para).toEqual({ bullet: null, indentLeft: 0, indentFirst: 0, align: 'center' });
  });

  test('no bullets are asked for by an empty one, whatever the first shape has', () => {
    store.select(['b']);
    run('bullets', '#');
    store.select(['a', 'b']);
    run('bullets', '');
    expect([shape('a').style?.para?.bullet, shape('b').style?.para?.bullet]).toEqual([null, null]);
  });

  test('bullets that go again leave each shape its alignment', () => {
    store.select(['b']);
    run('alignLeft');
    store.select(['a', 'b']);
    run('bullets');
    run('bullets');
    // Bullets align both shapes left while they are on. Only b had chosen left before, so only b
    // stays left afterwards.
    expect([shape('a').style?.para?.align, shape('b').style?.para?.align]).toEqual(['center', 'left']);
  });

  test('four quarter turns bring the text block back', () => {
    store.select(['a', 'l']);
    run('rotateText');
    // The block is given in fractions of the shape, which is 1 wide and 0.75 high. Turned, the
    // text is as wide as the shape is high, 0.75 / 1, and as high as the shape is wide, 1 / 0.75 =
    // 4/3. Centring gives x = (1 - 0.75) / 2 = 0.125 and y = (1 - 4/3) / 2 = -1/6.
    expect(shape('a').textBlock).toEqual({
      x: 0.125,
      y: expect.closeTo(-1 / 6),
      w: 0.75,
      h: expect.closeTo(4 / 3),
      angle: 90,
    });
    // With the first turn these make four. The property must then be gone, not left behind with an
    // angle of 0 or 360.
    for (let i = 0; i < 3; i++) run('rotateText');
    expect(shape('a')).not.toHaveProperty('textBlock');
    expect(shape('l')).not.toHaveProperty('textBlock');
  });
});

describe('the format painter', () => {
  test('paints the look of a shape but leaves a line its ends and no fill', () => {
    store.select(['a']);
    run('fillColor', '#ff0000');
    run('lineColor', '#00ff00');
    run('formatPainter');
    applyFormatPainter('l');
    // The comparison is exact, so neither the red fill nor any setting for line ends may appear
    // here.
    expect(shape('l').style).toEqual({ line: { color: '#00ff00', pattern: 1 } });
    // A painter that is not sticky is used up by one shape, and the painted shape becomes the
    // selection.
    expect([painter(), store.sel]).toEqual([null, ['l']]);
  });

  test('knows looks that come from masters and quick styles, and paints what is in a group', () => {
    const yellow = { type: 'solid', color: '#ffff00' } as const;
    store.execDoc('Note', doc => {
      doc.masters.note = {
        id: 'note',
        name: 'Note',
        kind: 'shape',
        w: 1,
        h: 1,
        geom: { t: 'preset', p: 'rect' },
        style: { fill: yellow },
      };
      const shapes = doc.pages[0]!.shapes;
      shapes.a!.master = 'note';
      shapes.b!.quick = { c: 2, s: 0 };
    });
    const paint = (from: string, to: string) => {
      store.select([from]);
      run('formatPainter');
      applyFormatPainter(to);
    };
    // The fill is compared as it is finally shown, because a has no fill of its own here: its
    // yellow comes from the master alone.
    const fill = (id: string) => effectiveStyle(store.doc, shape(id), store.theme).fill;
    const plain = fill('c');
    paint('a', 'b');
    expect(fill('b')).toEqual(yellow);
    paint('c', 'b');
    paint('c', 'a');
    expect([fill('a'), fill('b')]).toEqual([plain, plain]);

    store.select(['a', 'b']);
    run('group');
    const group = store.sel[0]!;
    run('fillColor', '#ff0000');
    // Painting a group must reach its members, whose fills are what is checked next.
    paint('c', group);
    expect([fill('a'), fill('b')]).toEqual([plain, plain]);
    // The group is still selected, since painting selects its target, so red goes to the group
    // again before its look is picked up for c.
    run('fillColor', '#ff0000');
    paint(group, 'c');
    expect(fill('c')).toEqual({ type: 'solid', color: '#ff0000' });
  });

  test('turns off at the second press, but stays for one that asks for it to stay', () => {
    store.select(['a']);
    run('formatPainter');
    // The painter is already on but not sticky, so this press makes it sticky instead of ending
    // it. The same request to a sticky painter turns it off.
    run('formatPainter', 'sticky');
    expect(painter()?.sticky).toBe(true);
    applyFormatPainter('b');
    expect(painter()).not.toBeNull();
    run('formatPainter', 'sticky');
    expect(painter()).toBeNull();
  });

  test('is heard from other windows', () => {
    // These are the two fields of a browser storage event that the painter is given to read.
    const hear = (newValue: string) => hearPainter({ key: 'orvandel.formatPainter', newValue });
    hear(JSON.stringify({ fp: { char: { bold: true } }, at: 1, from: 'another' }));
    // Broken JSON must neither throw nor drop the format heard just before, which is still painted
    // below.
    hear('{');
    store.select(['b']);
    applyFormatPainter('a');
    expect(shape('a').style?.char).toEqual({ bold: true });
  });
});

test('Select All leaves out what is on a locked or hidden layer', () => {
  store.exec('Layers', (_, page) => {
    page.layers.push({ ...newLayer('Locked'), id: 'locked', lock: true });
    page.layers.push({ ...newLayer('Hidden'), id: 'hidden', visible: false });
    page.shapes.a!.layers = ['locked'];
    page.shapes.b!.layers = ['hidden'];
  });
  run('selectAll');
  // The connector ends at a hidden shape.
  expect(store.sel).toEqual(['c']);
});

describe('delete', () => {
  test('takes the selected guide only, and frees what holds on to it', () => {
    const guides = [
      { id: 'g1', vertical: true, pos: 2 },
      { id: 'g2', vertical: false, pos: 2 },
    ];
    // a holds on to both guides, so without g1 it keeps its y part. b holds on to g1 alone, so its
    // whole gg has to go, not stay as an empty object.
    const gg = { x: { g: 'g1', at: 0.5 }, y: { g: 'g2', at: 0.5 } };
    open({ a: box(2, 2, 1, 1, { gg }), b: box(2, 5, 1, 1, { gg: { x: { g: 'g1', at: 0 } } }) }, { guides });
    store.set('guideSel', 'g1');
    run('delete');
    expect(store.docPage.guides).toEqual([guides[1]]);
    expect(shape('a').gg).toEqual({ y: gg.y });
    expect(shape('b')).not.toHaveProperty('gg');
    expect(store.undoLabel).toBe('Delete Guide');
  });

  test('asks the hooks first', () => {
    const asked: string[][] = [];
    // push returns the new length, so the hook answers true at the first request, which stops the
    // deletion, and false from the second on. It stays registered after this test, and as its list
    // only grows, it lets later deletions pass.
    deleteHooks.push(ids => asked.push(ids) === 1);
    store.select(['a']);
    run('delete');
    expect(shape('a')).toBeDefined();
    run('delete');
    expect(shape('a')).toBeUndefined();
    expect([asked, store.sel]).toEqual([[['a'], ['a']], []]);
  });

  test('of the last connection point leaves none at all, and connectors hold on to the shape', () => {
    open({
      a: box(2, 2, 1, 1, {
        conns: [
          { x: 0, y: 0 },
          { x: 1, y: 0 },
        ],
      }),
      b: box(6, 2),
      l: line({ shape: 'a', point: 0 }, 'b'),
      m: line({ shape: 'a', point: 1 }, 'b'),
    });
    store.set('cpSel', { id: 'a', idx: 0 });
    run('cpDelete');
    // With point 0 gone, l keeps only its shape, while m moves from point 1 to 0 because the list
    // closed up. Without that shift m would name a point that no longer exists.
    expect([shape('l').conn?.begin, shape('m').conn?.begin]).toEqual([{ shape: 'a' }, { shape: 'a', point: 0 }]);
    // The command clears the selected point, so the one that is left must be selected anew.
    store.set('cpSel', { id: 'a', idx: 0 });
    run('cpDelete');
    expect(shape('a').conns).toEqual([]);
    expect(enabled('cpDelete')).toBe(false);
  });
});

describe('arranging', () => {
  test('spaces shapes in line by the page, and leaves those that are not', () => {
    open(
      {
        a: box(2, 2, 1, 1),
        b: box(2, 6, 1, 1),
        c: box(5, 9, 1, 1),
        unseen: box(2, 9, 1, 1, { hidden: true }),
        l: line('a', 'b'),
        m: line('b', 'c'),
        n: line('b', 'unseen'),
      },
      { layout: {} },
    );
    run('autoSpace');
    // The lower edge of a is at 2.5. A gap of 0.75 and half the height of b give 2.5 + 0.75 + 0.5
    // = 3.75. c is not in line with b and unseen is hidden, so both stay at 9.
    expect([shape('b').y, shape('c').y, shape('unseen').y]).toEqual([expect.closeTo(3.75), 9, 9]);
    run('autoAlignSpace');
    expect(shape('c')).toMatchObject({ x: 5, y: 9 });
  });

  test('keeps in line what stands beside shapes that it spaces, in whatever order they were connected', () => {
    const boxes = { a: box(2, 2, 1, 1), b: box(2, 6, 1, 1), c: box(2, 7, 1, 1), side: box(5, 6, 1, 1) };
    // The line from a comes last, so b is moved by a link that follows its own links to c and
    // side, and both must still come along.
    const lines = { m: line('b', 'c'), n: line('b', 'side'), l: line('a', 'b') };
    open({ ...boxes, ...lines }, { layout: { spacing: 0.5 } });
    run('autoAlignSpace');
    const places = ['b', 'c', 'side'].map(id => [shape(id).x, shape(id).y]);
    // With a gap of 0.5, b goes to 2.5 + 0.5 + 0.5 = 3.5 and c below it to 5. side keeps the row
    // of b and is spaced across instead, also to 3.5.
    expect(places).toEqual([
      [2, 3.5],
      [2, 5],
      [3.5, 3.5],
    ]);
  });

  test('a step that is spaced stays in its lane', () => {
    const lane = (step: string) => ({ cont: { kind: 'swimlane' as const, members: [step] } });
    const steps = { a: box(3, 2, 1, 1, { memberOf: 'upper' }), b: box(3, 4, 1, 1, { memberOf: 'lower' }) };
    const lanes = { upper: box(5, 2, 8, 2, lane('a')), lower: box(5, 4, 8, 2, lane('b')) };
    open({ ...lanes, ...steps, l: line('b', 'a') }, { layout: { spacing: 0.2 } });
    run('autoSpace');
    // A gap of 0.2 above b would put a at 4 - 0.5 - 0.2 - 0.5 = 2.8, reaching down to 3.3, but its
    // lane ends at 3. So it is not moved.
    expect(shape('a').y).toBe(2);
  });

  test('leaves shapes beside each other that one leads to, and moves the first of a loop onto none', () => {
    open({
      head: box(5, 1, 4, 1),
      left: box(3.8, 4, 1, 1),
      right: box(6.2, 4, 1, 1),
      last: box(6.2, 6, 1, 1),
      ...{ a: line('head', 'left'), b: line('head', 'right'), c: line('right', 'last'), d: line('last', 'head') },
    });
    run('autoAlignSpace');
    const places = ['head', 'left', 'right', 'last'].map(id =>
      [shape(id).x, shape(id).y].map(at => Number(at.toFixed(6))),
    );
    // head stays although last leads back to it. left and right keep their x, since centring both
    // under head would stack them at 5, and the gaps down the page become 0.5: 1.5 + 0.5 + 0.5 =
    // 2.5, then 3 + 0.5 + 0.5 = 4.
    expect(places).toEqual([
      [5, 1],
      [3.8, 2.5],
      [6.2, 2.5],
      [6.2, 4],
    ]);
  });

  test('the copies of all that was selected are selected', () => {
    open({
      home: box(4, 4, 4, 4, { cont: { kind: 'container', members: ['a'] } }),
      a: box(4, 4, 1, 1, { memberOf: 'home' }),
    });
    run('selectAll');
    run('duplicate');
    // This tells which shapes are selected: if it were still the originals, root would be left
    // with the copies.
    run('delete');
    expect(store.docPage.root).toEqual(['home', 'a']);
  });

  test('a member leaves its group and stays where it looked to be', () => {
    open({
      a: box(0.5, 0.5, 1, 0.5, { angle: 20 }),
      b: box(2, 1),
      g: group(4, 4, 3, 2, ['a', 'b'], { angle: 90, flipX: true }),
    });
    // The bounds are taken on the page, through the turn and flip of the group. The numbers stored
    // in the shape have to change on leaving for these to stay equal.
    const before = shapeBounds(store.docPage, shape('a'));
    store.select(['a']);
    run('removeFromGroup');
    const after = shapeBounds(store.docPage, shape('a'));
    for (const side of ['x', 'y', 'w', 'h'] as const) expect(after[side]).toBeCloseTo(before[side]);
    expect([shape('g').children, store.docPage.root, store.sel]).toEqual([['b'], ['g', 'a'], ['a']]);
    store.select(['b']);
    run('removeFromGroup');
    // The group outlives the loss of a with one child, but goes when its last one leaves.
    expect([shape('g'), store.docPage.root]).toEqual([undefined, ['a', 'b']]);
  });

  test('containers take along what they hold, which never goes behind them', () => {
    const cont = (...members: string[]): Container => ({ kind: 'container', members });
    open({
      outer: box(4, 4, 6, 4, { cont: cont('inner', 'c') }),
      inner: box(3, 4, 2, 2, { cont: cont('a', 'b'), memberOf: 'outer' }),
      a: box(2.5, 4, 0.5, 0.5, { memberOf: 'inner' }),
      b: box(3.5, 4, 0.5, 0.5, { memberOf: 'inner' }),
      c: box(6, 4, 1, 1, { memberOf: 'outer' }),
      d: box(9, 9),
    });
    const order = () => store.docPage.root.join(' ');
    store.select(['b', 'inner']);
    run('sendBack');
    // Nothing changes: inner may not pass behind outer, nor b behind inner, even though both were
    // sent back.
    expect(order()).toBe('outer inner a b c d');
    store.select(['outer']);
    run('bringFront');
    expect(order()).toBe('d outer inner a b c');
    run('rotateLeft');
    // The turn is about the centre of outer, (4, 4). a was 1.5 to the left of it and comes to lie
    // 1.5 below, at (4, 5.5), turned by 90 itself.
    expect([shape('a').x, shape('a').y, shape('a').angle]).toEqual([expect.closeTo(4), expect.closeTo(5.5), 90]);
    run('rotateRight');
    run('flipH');
    // The turn back restores the places, and the flip mirrors them about x = 4: 2.5 becomes 5.5
    // and 6 becomes 2.
    expect([shape('a').x, shape('c').x]).toEqual([expect.closeTo(5.5), expect.closeTo(2)]);
  });

  test('the page covers what is turned beyond its edge', () => {
    open({ long: box(5, 1, 9, 0.5) });
    const { h } = store.docPage;
    store.select(['long']);
    run('rotateRight');
    // Upright, the box reaches from 1 - 4.5 = -3.5 to 5.5, over the upper edge, so the page grows
    // by one more of its heights. That growth belongs to the step of the turn and adds no undo
    // label.
    expect([store.docPage.h, store.undoLabels()]).toEqual([2 * h, ['Rotate Right']]);
  });

  test('a container covers no connector of what it holds', () => {
    open({
      frame: box(4, 4, 6, 4, { cont: { kind: 'container', members: ['a', 'b'] } }),
      a: box(2.5, 4, 1, 1, { memberOf: 'frame' }),
      b: box(5.5, 4, 1, 1, { memberOf: 'frame' }),
      c: box(9, 4),
      within: line('a', 'b'),
      out: line('b', 'c'),
      d: box(9, 7),
    });
    // Each call starts from the order that the one before it left. Later in root means further to
    // the front.
    const order = (command: string) => {
      store.select(['frame']);
      run(command);
      return store.docPage.root.join(' ');
    };
    expect(order('bringForward')).toBe('c frame a b d within out');
    // within joins two members and follows directly after them, while out, which leads to c, stays
    // in front of c too.
    expect(order('sendBack')).toBe('frame a b within c d out');
    expect(order('bringFront')).toBe('c d frame a b within out');
  });

  test('a container goes into a group with what it holds, and keeps its size when that is turned', () => {
    open({
      box: box(4, 4, 4, 3, { cont: { kind: 'container', members: ['a'], autoResize: 'expand' } }),
      a: box(3, 4, 1, 1, { memberOf: 'box' }),
      b: box(8, 4, 1, 1),
    });
    store.select(['box', 'b']);
    run('group');
    // Only box and b were selected; a comes along as a member and keeps its place right after its
    // container.
    expect(store.primary!.children).toEqual(['box', 'a', 'b']);
    run('rotateLeft');
    nudge(1, 0);
    // The size is kept in the box's own directions, so it stays 4 by 3 although it covers 3 by 4
    // of the page when turned, and autoResize must not grow it to fit.
    expect(shape('box')).toMatchObject({ w: 4, h: 3 });
    run('ungroup');
    expect([shape('box').cont!.members, shape('a').memberOf]).toEqual([['a'], 'box']);
  });

  test('a group within a group comes apart in its place', () => {
    open({
      a: box(0.5, 0.5, 1, 0.5, { angle: 20 }),
      b: box(2, 1),
      inner: group(2, 2, 3, 2, ['a', 'b'], { angle: 90, flipX: true }),
      c: box(4, 3),
      g: group(4, 4, 5, 4, ['inner', 'c'], { angle: 30 }),
    });
    const before = shapeBounds(store.docPage, shape('a'));
    store.select(['inner']);
    run('ungroup');
    const after = shapeBounds(store.docPage, shape('a'));
    for (const side of ['x', 'y', 'w', 'h'] as const) expect(after[side]).toBeCloseTo(before[side]);
    // The freed shapes take the place of inner among the children of g, ahead of c, and g becomes
    // their parent, not the page.
    expect([shape('g').children, shape('a').parent, store.sel]).toEqual([['a', 'b', 'c'], 'g', ['a', 'b']]);
  });

  test.each([
    ['group', ['a'], false],
    ['group', ['a', 'b'], true],
    ['distH', ['a', 'b'], false],
    ['distH', ['a', 'b', 'c'], true],
    ['ungroup', ['a', 'b'], false],
    ['align.left', ['a'], false],
  ])('%s with %j can run: %s', (command, ids, can) => {
    store.select(ids);
    expect(enabled(command)).toBe(can);
  });
});

test('lines with another colour or weight keep their own dashes, and show', () => {
  const patterns = () => ['a', 'b', 'c'].map(id => shape(id).style?.line?.pattern);
  store.select(['b']);
  run('linePattern', 3);
  store.select(['c']);
  run('lineColor', '');
  store.select(['a', 'b', 'c']);
  run('lineColor', '#ff0000');
  // a had no pattern of its own and gets 1 together with the colour, so that the line shows. The 3
  // of b is not overwritten.
  expect(patterns()).toEqual([1, 3, 1]);
  run('lineWeight', 2);
  expect(patterns()).toEqual([1, 3, 1]);
});

test('a quick style replaces what the shape said itself, except where it is protected', () => {
  store.select(['a', 'b']);
  run('fillColor', '#ff0000');
  run('linePattern', 3);
  // The protection comes after the red fill, so b has something of its own to keep.
  store.exec('Protect', (_, page) => {
    page.shapes.b!.prot = { format: true };
  });
  run('quickStyle', { c: 2, s: 1 });
  // Only the colour gives way to the quick style; the dashes set by hand stay beside it.
  expect(shape('a')).toMatchObject({ quick: { c: 2, s: 1 }, style: { line: { pattern: 3 } } });
  expect(shape('a').style).not.toHaveProperty('fill');
  expect(shape('b').style?.fill).toEqual({ type: 'solid', color: '#ff0000' });
});

test('a quick style also shows on a shape whose master has colours of its own', () => {
  const fill = { type: 'solid' as const, color: '#d5d9df' };
  const style = { fill, line: { color: '#333333', pattern: 2 }, char: { color: '#333333', size: 9 } };
  const master = {
    id: 'm',
    name: 'M',
    kind: 'shape' as const,
    w: 1,
    h: 1,
    geom: { t: 'preset' as const, p: 'rect' },
    style,
  };
  store.exec('Use masters', (doc, page) => {
    doc.masters.m = master;
    doc.masters.open = { ...master, id: 'open', style: { fill: { type: 'none' } } };
    page.shapes.a!.master = 'm';
    page.shapes.b!.master = 'open';
    // Without their own geometry the shapes are drawn from their masters.
    for (const id of ['a', 'b']) delete page.shapes[id]!.geom;
  });
  store.select(['a', 'b']);
  run('quickStyle', { c: 2, s: 3 });
  // The colours of the quick style win over those of the master, while pattern 2 and size 9 still
  // come from the master.
  expect(effectiveStyle(store.doc, shape('a'), store.theme)).toMatchObject({
    fill: { color: '@accent2' },
    line: { color: '@accent2-25', pattern: 2 },
    char: { color: '@lt1', size: 9 },
  });
  // A master without a fill stays open: the quick style does not fill it.
  expect(effectiveStyle(store.doc, shape('b'), store.theme).fill.type).toBe('none');
});

test('an arrow key moves by the grid, with Shift by a pixel of the screen', () => {
  store.zoom = 1;
  store.select(['a', 'b']);
  nudge(1, 0);
  nudge(0, -1, true);
  // One grid step is 0.25, and at zoom 1 a pixel of the screen is 1/96.
  expect([shape('a').x, shape('a').y, shape('b').x]).toEqual([2.25, expect.closeTo(2 - 1 / 96), 5.25]);
  expect(store.undoLabels()).toEqual(['Nudge', 'Nudge']);
  // With the last argument set, these join the Nudge step before them. One undo therefore takes
  // back all three and the pixel upwards as well, which is why y is 2 again.
  for (let times = 0; times < 3; times++) nudge(1, 0, false, true);
  store.undo();
  expect([shape('a').x, shape('a').y]).toEqual([2.25, 2]);
});

test('a protected place stays where it is, whatever moves the selection', () => {
  open({ a: box(2, 2), x: box(5, 3, 1, 0.75, { prot: { x: true } }) });
  store.select(['a', 'x']);
  run('align.left');
  // a is already leftmost and x may not move across, so nothing changes and no undo step is left
  // behind.
  expect([shape('x').x, store.undoLabels()]).toEqual([5, []]);
  nudge(1, 1);
  run('align.top');
  // Only the x of the second box is protected: it still follows the nudge down and the alignment
  // to the top of a.
  expect([shape('a'), shape('x')]).toMatchObject([
    { x: 2.25, y: 2.25 },
    { x: 5, y: 2.25 },
  ]);
});

test('Delete removes points of an outline, and without a chosen one ends their editing', () => {
  store.select(['a']);
  run('editPoints');
  store.set('vertexSel', { path: 0, seg: 1 });
  run('delete');
  // The first deletion turned the preset outline into a path. This geometry is kept to show that
  // the second one only ends the editing and takes no further point.
  const { geom } = shape('a');
  run('delete');
  expect([geom?.t, store.editPoints, shape('a').geom]).toEqual(['path', false, geom]);
  run('delete');
  expect(store.docPage.shapes.a).toBeUndefined();
  // The next shape has no points of which one was meant.
  run('editPoints');
  store.select(['x']);
  run('delete');
  expect(store.docPage.shapes.x).toBeUndefined();
  store.set('editPoints', false);
});
