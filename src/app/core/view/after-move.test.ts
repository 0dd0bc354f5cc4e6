/*
 * Exercises the steps that follow a move: taking shapes into containers and groups, and fitting a
 * page that sizes itself. Each test loads its own drawing into the one shared store, and edits run
 * through store.exec, so that undo labels and scroll position can be checked along with the
 * shapes. The tests call updateMembership or autoSizePage themselves after a move, whereas
 * execFitted does the sizing inside the edit's own step.
 */
import { beforeEach, expect, test } from 'vitest';
import { containerAt, listInsertBar } from '../pages/drop-target.ts';
import { moveShapes } from '../pages/move.ts';
import { store } from '../store/store.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import type { Container, Shape } from '../types/index.ts';
import { autoSizePage, execFitted, updateMembership } from './after-move.ts';

const container = (more: Partial<Container> = {}): Partial<Shape> => ({
  cont: { kind: 'container', members: [], ...more },
});
/**
 * Looks the shapes up at each call, so that an expectation sees them as they are after the latest
 * step.
 */
const shapes = () => store.docPage.shapes;
const move = (id: string, dx: number, dy: number) => {
  store.exec('Move', (_doc, page) => moveShapes(page, [id], dx, dy));
};

beforeEach(() => {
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
  // This puts the centre of a at 5, 5, over all three containers. The smallest, lock, takes
  // nothing new because it is locked, so the 3 by 3 one wins over the 6 by 6 one.
  move('a', 4, 4);
  updateMembership(['a']);
  expect(shapes().a!.memberOf).toBe('small');
  expect(shapes().small!.cont!.members).toEqual(['a']);
  // The container is moved to just behind a; a itself is not raised above big and lock.
  expect(store.docPage.root).toEqual(['small', 'a', 'big', 'lock']);
  expect(store.undoLabels()).toEqual(['Container Membership', 'Move']);
  move('a', -4, -4);
  updateMembership(['a']);
  expect(shapes().a!.memberOf).toBeUndefined();
  expect(shapes().small!.cont!.members).toEqual([]);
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
  updateMembership(['a']);
  expect(store.docPage.root).toEqual(['big', 'small', 'a']);
  store.exec('Lock', (_doc, page) => {
    page.shapes.small!.cont!.locked = true;
  });
  // At 5.5, 5 the shape is still over small, which spans 3.5 to 6.5. The lock does not push it out
  // into big, which lies there too.
  move('a', 0.5, 0);
  updateMembership(['a']);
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
  // Now g, a and h all have their centre at 5, 5. Although h accepts drops as well, it neither
  // takes a nor goes into g.
  move('h', -4, -4);
  updateMembership(['a', 'h']);
  expect(shapes().g!.children).toEqual(['m', 'n', 'a']);
  // Positions in a group count from its corner: g spans 3 to 7, so page point 5, 5 becomes 2, 2.
  expect(shapes().a).toMatchObject({ parent: 'g', x: 2, y: 2 });
  expect(shapes().h!.parent).toBeUndefined();
});

test('a list reaches beyond its end and shows where a shape would go', () => {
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
  // The list ends at y = 3. A point half an inch below still counts as in it, one 0.7 below does
  // not.
  expect(containerAt(page, { x: 2, y: 3.5 }, new Set(), shapes().x!)?.id).toBe('list');
  expect(containerAt(page, { x: 2, y: 3.7 }, new Set(), shapes().x!)).toBeNull();
  const level = (y: number, skip: string[] = []) => listInsertBar(page, 'list', { x: 2, y }, skip)?.a.y;
  // The members meet at y = 2, with their middles at 1.5 and 2.5. So 1.2 gives the top of a, 1.8
  // the border between both and 2.8 the end of b; with b skipped, the end of a is the last place.
  expect([level(1.2), level(1.8), level(2.8), level(2.8, ['b'])]).toEqual([1, 2, 3, 2]);
  expect(listInsertBar(page, 'empty', { x: 6, y: 2 }, [])).toEqual({ a: { x: 5.5, y: 1.08 }, b: { x: 5.5, y: 2.92 } });
});

test('a page grows by whole sheets and shrinks back, and the view stays where it was', () => {
  const print = { paper: 'Letter', w: 8.5, h: 11, landscape: true };
  store.setDoc(drawing({ a: box(5, 5, 1, 1), b: box(3, 3, 1, 1) }, { w: 11, h: 8.5, print, autoSize: true }));
  // The right edge of a comes to 11.1, just past the sheet, and that costs a whole second sheet.
  move('a', 5.6, 0);
  autoSizePage();
  expect(store.docPage).toMatchObject({ w: 22, h: 8.5, autoBase: { x: 0, y: 0, w: 11, h: 8.5 } });
  // Now a is centred at -0.4, so a sheet is needed on the left and the right one is not. Page
  // points cannot start below 0, so everything shifts by 11: a to 10.6, b from 3 to 14, and the
  // scroll position with them.
  move('a', -11, 0);
  autoSizePage();
  expect(store.docPage).toMatchObject({ w: 22, h: 8.5, autoBase: { x: 11, y: 0, w: 11, h: 8.5 } });
  expect([shapes().a!.x, shapes().b!.x, store.scroll.x]).toEqual([expect.closeTo(10.6), 14, 11]);
  store.undo();
  expect([shapes().b!.x, store.scroll.x]).toEqual([3, 0]);
  store.redo();
  expect([shapes().b!.x, store.scroll.x]).toEqual([14, 11]);
  // At 16.6 the shape is back within the first sheet, which spans 11 to 22, so the shift is taken
  // back too.
  move('a', 6, 0);
  autoSizePage();
  expect(store.docPage).toMatchObject({ w: 11, h: 8.5 });
  expect(store.docPage.autoBase).toBeUndefined();
  expect([shapes().b!.x, store.scroll.x]).toEqual([3, 0]);
  // When the size is already right, the document must stay the same object, without an empty step.
  const { doc } = store;
  autoSizePage();
  expect(store.doc).toBe(doc);
});

test('an edit and the size that the page needs for it are one step', () => {
  store.setDoc(drawing({ a: box(5, 5, 1, 1) }, { w: 11, h: 8.5, autoSize: true }));
  execFitted('Nudge', (_doc, page) => {
    page.shapes.a!.x = 12;
  });
  expect([store.docPage.w, store.undoLabels()]).toEqual([22, ['Nudge']]);
});
