/*
 * Runs edits through the shared store and checks what follows from them: which container, group or
 * list a shape ends up in, what lies in front of what, and how far the page grows. Most tests load
 * a small drawing, execute an edit and read the page back, often once more after an undo. Sizes
 * and places are chosen so that a shape falls just inside or just outside a border.
 */
import { beforeEach, expect, test } from 'vitest';
import { placeBasic } from '../masters/place.ts';
import { setContainer } from '../pages/containers.ts';
import { copyShapes } from '../pages/copy.ts';
import { deleteShapes } from '../pages/delete.ts';
import { containerAt, listInsertBar } from '../pages/drop-target.ts';
import { groupShapes } from '../pages/group.ts';
import { moveShapes } from '../pages/move.ts';
import { addPage } from '../pages/page-list.ts';
import { resizeShape } from '../pages/size.ts';
import { setFillStyle } from '../pages/style.ts';
import { type ExecOptions, type Recipe, store } from '../store/store.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import type { Container, Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { fillContainers } from './placing.ts';

/**
 * What is passed in overrides the defaults, so a list is made by giving another kind.
 */
const container = (more: Partial<Container> = {}): Partial<Shape> => ({
  cont: { kind: 'container', members: [], ...more },
});
/**
 * Asks the store anew each time, so that a check after an edit or an undo does not read an earlier
 * page.
 */
const shapes = () => store.docPage.shapes;
const move = (id: string, dx: number, dy: number) => {
  store.exec('Move', (_doc, page) => moveShapes(page, [id], dx, dy));
};

beforeEach(() => {
  // The store is shared by all tests, and a page that grows to the left shifts the scroll, so a
  // test that reads it has to start from zero.
  store.scroll = { x: 0, y: 0 };
});

test('a shape belongs to the smallest container under its centre and comes to lie in front of it', () => {
  store.setDoc(
    drawing({
      a: box(1, 1),
      big: box(5, 5, 6, 6, container()),
      small: box(5, 5, 3, 3, container()),
      lock: box(5, 5, 1, 1, container({ locked: true })),
    }),
  );
  // This brings the centre to 5, 5, where all three containers lie; lock is the smallest but takes
  // nothing, so small is next.
  move('a', 4, 4);
  expect(shapes().a!.memberOf).toBe('small');
  expect(shapes().small!.cont!.members).toEqual(['a']);
  // The container moves back to just behind its member; the shape itself stays behind big and
  // lock.
  expect(store.docPage.root).toEqual(['small', 'a', 'big', 'lock']);
  // Joining a container is part of the same undo step as the move.
  expect(store.undoLabels()).toEqual(['Move']);
  move('a', -4, -4);
  expect(shapes().a!.memberOf).toBeUndefined();
  expect(shapes().small!.cont!.members).toEqual([]);
});

test('a container holds what it wholly covers once it is dropped or sized, and lies behind that', () => {
  const start = drawing({
    join: line([2, 2], [4, 2]),
    a: box(2, 2),
    b: box(4, 2),
    half: box(5.8, 2),
    outer: box(3.5, 2, 7, 6, container()),
    own: box(1, 4, 0.5, 0.5, container()),
  });
  start.pages[0]!.root = ['outer', 'join', 'a', 'b', 'half', 'own'];
  store.setDoc(start);
  store.exec('Drop', (_doc, page) => {
    // It covers x from 1.25 to 5.75, so the centre of half at 5.8 is already outside, while a and
    // b fit in whole.
    page.shapes.new = box(3.5, 2, 4.5, 2, container())('new', page);
    page.root.push('new');
  });
  expect(shapes().new!.cont!.members.toSorted()).toEqual(['a', 'b']);
  // Although outer reaches to x 7, it does not take half, since outer itself was neither dropped
  // nor sized in this edit.
  expect([shapes().new!.memberOf, shapes().half!.memberOf]).toEqual(['outer', undefined]);
  // It was pushed to the front, yet ends up behind its members and right after outer, which holds
  // it.
  expect(store.docPage.root).toEqual(['outer', 'new', 'join', 'a', 'b', 'half', 'own']);
  move('new', 1, 0);
  expect([shapes().a!.x, shapes().b!.x, shapes().half!.x]).toEqual([3, 5, 5.8]);
  store.undo(2);
  expect([shapes().a!.memberOf, store.docPage.root]).toEqual([undefined, start.pages[0]!.root]);
  // Sized to x from 0.5 to 5.5, it again covers a and b but not half, and has to leave its place
  // at the front to lie behind them.
  store.exec('Size', (_doc, page) => Object.assign(page.shapes.own!, { x: 3, y: 2.5, w: 5, h: 4 }));
  expect(shapes().own!.cont!.members.toSorted()).toEqual(['a', 'b']);
  expect(store.docPage.root.indexOf('own')).toBeLessThan(store.docPage.root.indexOf('a'));
});

test('a turned container takes nothing that lies beside it', () => {
  store.setDoc(drawing({ a: box(9, 9), turned: box(5, 5, 4, 4, { ...container(), angle: 45 }) }));
  // Turned by 45 degrees, the square reaches 2.83 from its middle along each axis, so a point is
  // inside while its x and y distances add up to no more than that. Here they add up to 4.8 and 4,
  // though both points are within the upright bounds; the move to 4, 4 brings the sum down to 2.
  const homes = [2.6, 3].map(x => {
    store.exec('Move', (_doc, page) => Object.assign(page.shapes.a!, { x, y: x }));
    return shapes().a!.memberOf;
  });
  expect(homes).toEqual([undefined, undefined]);
  move('a', 1, 1);
  expect(shapes().a!.memberOf).toBe('turned');
});

test('a container goes behind its new member with all that holds it; a locked one keeps what it has', () => {
  store.setDoc(
    drawing({
      a: box(1, 1),
      big: box(5, 5, 6, 6, container({ members: ['small'] })),
      small: box(5, 5, 3, 3, { ...container(), memberOf: 'big' }),
    }),
  );
  move('a', 4, 4);
  // Moving only small behind the shape would leave big in front of small, so both go back, in
  // their order.
  expect(store.docPage.root).toEqual(['big', 'small', 'a']);
  store.exec('Lock', (_doc, page) => {
    page.shapes.small!.cont!.locked = true;
  });
  // The shape is still over small, which as a locked container takes nothing new; it must not pass
  // to big for that reason.
  move('a', 0.5, 0);
  expect(shapes().small!.cont!.members).toEqual(['a']);
});

test('a group that takes in what is dropped on it gets the shape', () => {
  const open = { beh: { acceptDrop: true } };
  store.setDoc(
    drawing({
      m: box(1, 1),
      n: box(3, 3),
      g: group(5, 5, 4, 4, ['m', 'n'], open),
      a: box(1, 1),
      h: group(9, 9, 1, 1, [], open),
    }),
  );
  move('a', 4, 4);
  move('h', -4, -4);
  expect(shapes().g!.children).toEqual(['m', 'n', 'a']);
  // Places inside a group count from its corner, here 3, 3, so the page point 5, 5 becomes 2, 2.
  expect(shapes().a).toMatchObject({ parent: 'g', x: 2, y: 2 });
  // The group h was dropped on the same spot but is not taken in.
  expect(shapes().h!.parent).toBeUndefined();
});

test('a list reaches beyond its end and shows where a shape would go', () => {
  // Without heading and margin the two members fill the list exactly, from y 1 to 3, so the bars
  // asked for below fall on whole numbers.
  const list = container({
    kind: 'list',
    listDir: 'v',
    members: ['a', 'b'],
    heading: 'none',
    margin: 0,
    listFill: false,
  });
  store.setDoc(
    drawing({
      list: box(2, 2, 2, 2, list),
      a: box(2, 1.5, 2, 1),
      b: box(2, 2.5, 2, 1),
      empty: box(6, 2, 2, 2, container({ kind: 'list', listDir: 'h' })),
      x: box(9, 9),
    }),
  );
  const page = store.docPage;
  // The list ends at y 3, and 0.5 beyond that still counts as in it, but 0.7 does not.
  expect(containerAt(page, { x: 2, y: 3.5 }, new Set(), shapes().x!)?.id).toBe('list');
  expect(containerAt(page, { x: 2, y: 3.7 }, new Set(), shapes().x!)).toBeNull();
  const level = (y: number, skip: string[] = []) => listInsertBar(page, 'list', { x: 2, y }, skip)?.a.y;
  // The middle of a member decides: 1.2 is before that of a at 1.5, and 1.8 is past it. A skipped
  // member counts as gone, so with b left out the last place is at 2.
  expect([level(1.2), level(1.8), level(2.8), level(2.8, ['b'])]).toEqual([1, 2, 3, 2]);
  expect(listInsertBar(page, 'empty', { x: 6, y: 2 }, [])).toEqual({ a: { x: 5.5, y: 1.08 }, b: { x: 5.5, y: 2.92 } });
});

test('a page grows by whole sheets and shrinks back, and the view stays where it was', () => {
  // The paper is given upright; landscape turns it to 11 by 8.5, the size of the page and the step
  // by which it grows.
  const print = { paper: 'Letter', w: 8.5, h: 11, landscape: true };
  const guides = [{ id: 'turned', vertical: false, pos: 4, angle: 30, pin: 5 }];
  store.setDoc(drawing({ a: box(5, 5, 1, 1), b: box(3, 3, 1, 1) }, { w: 11, h: 8.5, print, guides, autoSize: true }));
  // The right edge comes to 11.1, just over the page, which costs a whole second sheet.
  move('a', 5.6, 0);
  expect(store.docPage).toMatchObject({ w: 22, h: 8.5, autoBase: { x: 0, y: 0, w: 11, h: 8.5 } });
  move('a', -11, 0);
  // At -0.4 the shape needs a sheet on the left and none on the right, so the width stays 22 while
  // the first sheet now begins at 11.
  expect(store.docPage).toMatchObject({ w: 22, h: 8.5, autoBase: { x: 11, y: 0, w: 11, h: 8.5 } });
  // Nothing may lie at negative places, so all shapes shift by 11, and the scroll with them to
  // keep the view still.
  expect([shapes().a!.x, shapes().b!.x, store.scroll.x]).toEqual([expect.closeTo(10.6), 14, 11]);
  // The turned guide shifts along x only, which changes its pin from 5 to 16 and not its pos.
  expect(store.docPage.guides[0]).toMatchObject({ pos: 4, pin: 16 });
  store.undo();
  expect([shapes().b!.x, store.scroll.x]).toEqual([3, 0]);
  store.redo();
  expect([shapes().b!.x, store.scroll.x]).toEqual([14, 11]);
  // From 10.6 to 16.6 it is back on the first sheet, so the left one goes and all shifts back by
  // 11.
  move('a', 6, 0);
  expect(store.docPage).toMatchObject({ w: 11, h: 8.5 });
  expect(store.docPage.autoBase).toBeUndefined();
  expect([shapes().b!.x, store.scroll.x]).toEqual([3, 0]);
});

test('what is resized, laid out or grouped stays in its container; what is drawn or put into another one joins that', () => {
  const doc = () =>
    drawing({
      home: box(3, 3, 4, 4, container({ members: ['a'] })),
      other: box(9, 3, 4, 4, container()),
      a: box(4, 3, 1, 1, { memberOf: 'home' }),
      b: box(6, 7),
      c: box(12, 7),
    });
  // Loads the drawing afresh for each case, so none builds on the one before.
  const after = (recipe: Recipe, options?: ExecOptions) => {
    store.setDoc(doc());
    store.exec('Edit', recipe, options);
    return Object.fromEntries(['home', 'other'].map(id => [id, shapes()[id]!.cont!.members]));
  };
  const stays = { home: ['a'], other: [] };
  const far = (_: Doc, page: Page) => moveShapes(page, ['a'], 5, 0);
  expect(after(far)).toEqual({ home: [], other: ['a'] });
  // The same move to the middle of other as above; only the option keeps the shape at home.
  expect(after(far, { arranges: true })).toEqual(stays);
  expect(after((_, page) => resizeShape(page, page.shapes.a!, 9, 1, { x: 8, y: 3 }))).toEqual(stays);
  expect(after((doc, page) => groupShapes(doc, page, ['b', 'c']))).toEqual(stays);
  expect(after((doc, page) => void placeBasic(doc, page, 'ellipse', 9, 3, 1, 1))).toEqual({
    ...stays,
    other: ['s1000'],
  });
  // Now home lies exactly on other and joins it, but keeps its own member.
  expect(after((_, page) => moveShapes(page, ['home'], 6, 0))).toEqual({ home: ['a'], other: ['home'] });
  // What an edit says about containers holds.
  expect(
    after((_, page) => {
      setContainer(page, 'a', undefined);
      moveShapes(page, ['a'], 5, 0);
    }),
  ).toEqual({ home: [], other: [] });
});

test('a copy of a container lies in what the original lies in, not in the original', () => {
  const inner: Partial<Container> = { members: ['a'], heading: 'none' };
  store.setDoc(
    drawing({
      outer: box(4, 4, 7, 7, container({ members: ['home'] })),
      home: box(3, 3, 2, 2, { ...container(inner), memberOf: 'outer' }),
      a: box(3, 3, 1, 1, { memberOf: 'home' }),
    }),
  );
  // The copy's centre at 3.25, 3.25 is over the original, the smallest container there, which must
  // still not take it.
  store.exec('Duplicate', (doc, page) => copyShapes(doc, store.docPage, page, ['home'], 0.25, 0.25));
  const [copy] = store.selShapes;
  expect([copy!.memberOf, shapes().home!.cont!.members, copy!.cont!.members.length]).toEqual(['outer', ['a'], 1]);
});

test('what was laid out all at once belongs to the containers that it lies in', () => {
  const doc = drawing({
    inner: box(3, 3, 2, 2, container({})),
    a: box(3, 3, 1, 1),
    outer: box(3, 3, 5, 5, container({})),
    far: box(9, 9),
  });
  const page = update(doc, ({ pages }) => fillContainers(pages[0]!)).pages[0]!;
  // As outer was listed after inner and a, it has to go behind both to hold them.
  expect(page.root).toEqual(['outer', 'inner', 'a', 'far']);
  expect(page.root.map(id => page.shapes[id]!.memberOf)).toEqual([undefined, 'outer', 'inner', undefined]);
});

test('a callout goes with its shape, not with the container that it lies on', () => {
  store.setDoc(
    drawing({
      home: box(3, 3, 4, 4, container({ members: ['a'], autoResize: 'fit', heading: 'none' })),
      a: box(3, 3, 1, 1, { memberOf: 'home' }),
    }),
  );
  store.exec('Callout', (doc, page) => {
    placeBasic(doc, page, 'rect', 3.5, 3, 0.5, 0.2).callout = { target: 'a' };
  });
  move('home', 1, 0);
  expect(shapes().s1000!.x).toBeCloseTo(4.5);
  // The callout follows to 9.5, and the empty list shows that it never became a member of home.
  move('a', 5, 0);
  expect([shapes().s1000!.x, shapes().home!.cont!.members]).toEqual([expect.closeTo(9.5), []]);
});

test('while a shape is dragged out of its container, that one lets go of it; it joins another when it is dropped', () => {
  const fit = container({ members: ['a', 'b'], autoResize: 'fit' });
  store.setDoc(
    drawing({
      home: box(2, 2, 3, 3, fit),
      other: box(8, 2, 3, 3, container()),
      a: box(2, 2, 1, 1, { memberOf: 'home' }),
      b: box(1.5, 2, 1, 1, { memberOf: 'home' }),
    }),
  );
  const { doc } = store;
  const width = () => shapes().home!.w;
  const before = width();
  const drag = (dx: number) => store.preview((_, page) => moveShapes(page, ['a'], dx, 0));
  drag(0.5);
  expect(width()).toBeCloseTo(before + 0.5);
  drag(6);
  // Only b, 1 wide, is left to fit, which with the margins makes 1.5.
  expect([width(), shapes().a!.memberOf]).toEqual([expect.closeTo(1.5), undefined]);
  // The shape is over other by now, but a preview lets it join nothing; that waits for the commit.
  expect(shapes().other!.cont!.members).toEqual([]);
  store.commitPreview('Move');
  expect([shapes().a!.memberOf, shapes().other!.cont!.members, store.undoLabels()]).toEqual(['other', ['a'], ['Move']]);
  store.undo();
  // The undo gives back the very same document object, not just an equal one.
  expect(store.doc).toBe(doc);
});

test('pages grow for whatever comes to lie beyond them, and only for that', () => {
  store.setDoc(drawing({ a: box(5, 5, 1, 1), out: box(12, 3) }, { w: 11, h: 8.5, autoSize: true }));
  const width = (recipe: Recipe) => {
    store.exec('Edit', recipe);
    return store.docPage.w;
  };
  // The shape out lies beyond the page from the start, so an edit that does not touch it must not
  // make the page grow.
  expect(width((_, page) => setFillStyle(page, ['a'], { type: 'none' }))).toBe(11);
  expect(width((_, page) => deleteShapes(page, ['out']))).toBe(11);
  // Around x 5 a width of 14 reaches from -2 to 12, over both edges, so a sheet is added on either
  // side: 3 * 11.
  expect(width((_, page) => resizeShape(page, page.shapes.a!, 14, 1))).toBe(33);
  expect(store.undoLabels()).toEqual(['Edit', 'Edit', 'Edit']);
  // Hidden shapes need no room, so the page shrinks until the shape is shown again.
  expect(width((_, { shapes }) => Object.assign(shapes.a!, { hidden: true }))).toBe(11);
  expect(width((_, { shapes }) => Object.assign(shapes.a!, { hidden: false }))).toBe(33);
  expect(width((_, page) => deleteShapes(page, ['a']))).toBe(11);
  // The drawing of a new page may be larger than the page.
  store.execDoc('New', doc => {
    const page = Object.assign(addPage(doc, null, { name: 'New' }), { autoSize: true });
    // Centred on the right edge, half of the shape lies beyond it.
    placeBasic(doc, page, 'rect', page.w, 2, 1, 1);
  });
  expect(store.doc.pages.at(-1)!.w).toBe(22);
});

test('a page grows for no shape whose formula counts from the edge that would go away', () => {
  // The formula sets the centre 0.4 from the edge at the page's full height, so that a higher page
  // would carry the shape along and it would stick out again.
  const low = box(3, 8, 2, 2, { fx: { PinY: 'Height*0.2' } });
  store.setDoc(drawing({ a: box(5, 5, 1, 1), low }, { w: 11, h: 8.5, autoSize: true }));
  move('low', 0.5, 0);
  move('low', 0.5, 0);
  // Its place is 8.5 - 0.4; it reaches to 9.1, and the page stays as it is even after a second
  // move.
  expect([store.docPage.h, shapes().low!.y]).toEqual([8.5, expect.closeTo(8.1)]);
  move('a', 0, 5);
  move('low', 0.5, 0);
  // Growing for another shape is fine, and low follows the edge to 17 - 0.4.
  expect([store.docPage.h, shapes().low!.y]).toEqual([17, expect.closeTo(16.6)]);
});
