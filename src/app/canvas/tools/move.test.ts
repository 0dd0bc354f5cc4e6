/*
 * Drives simulated mouse gestures through the canvas and compares the resulting page, selection,
 * undo labels and overlay hints with exact values. Each case opens a small drawing, then presses,
 * moves and releases in page coordinates, where a shape's x and y are its middle. While the button
 * is down the move is a preview, and the release turns it into at most one undo step. All cases
 * share the one global store, so its view and drawing are set anew before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { newPage } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Container, Shape } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { runHooks } from '../../ui/commands.ts';
import { cancelDrag, dragOn, isDragging } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';
import { ALT, box as boxOf, CTRL, click, drag, move, NO_KEYS, open, press, release, SHIFT } from './testing/mouse.ts';

/**
 * Reads the page afresh at each call, because a drag or an undo can put another document in the
 * store.
 */
const shapes = () => store.docPage.shapes;
/**
 * The view as it was at load, kept so that cases about alignment can turn snapping on again.
 */
const snap = store.view;

// Snapping is off by default, so that a shape lands exactly where the pointer takes it. A case
// that needs it restores the view and then opens its own drawing.
beforeEach(() => {
  store.set('view', { ...snap, snap: false });
  open(drawing({ a: box(1, 1), b: box(3, 1), l: line('a', 'b') }));
});

test('a shape is dragged with its connectors in one step', () => {
  drag([
    [1, 1],
    [1.5, 2],
    [2, 4],
  ]);
  expect(boxOf('a')).toEqual([2, 4, 1, 0.75]);
  // Only one end of the connector went down, from y 1 to 4, so a straight route of two points no
  // longer does.
  expect(shapes().l!.route!.length).toBeGreaterThan(2);
  expect([store.undoLabels(), store.sel]).toEqual([['Move'], ['a']]);
  store.undo();
  expect(boxOf('a')).toEqual([1, 1, 1, 0.75]);
});

test('less than three pixels are a click', () => {
  drag([
    [1, 1],
    [1.02, 1.02],
  ]);
  expect([store.undoLabels(), store.sel]).toEqual([[], ['a']]);
});

test('Escape puts everything back', () => {
  const before = store.doc;
  press([1, 1]);
  move([2, 2]);
  cancelDrag();
  release([2, 2]);
  // The document must be the very same object, not an equal one: a cancelled drag leaves no new
  // version behind. The release that follows the cancel must find no gesture to end.
  expect([store.doc === before, store.undoLabels(), isDragging(), Object.keys(overlay)]).toEqual([true, [], false, []]);
});

test('a drag ends without effect when its page is left', () => {
  // Adding the page is itself an undo step, which is why its label is the one expected below.
  store.execDoc('New Page', doc => void doc.pages.push({ ...newPage(doc, 'Other'), id: 'other' }));
  for (const tool of ['pointer', 'rect']) {
    store.setPage(store.doc.pages[0]!.id);
    store.setTool(tool);
    press([1, 1]);
    move([2, 2]);
    store.setPage('other');
    // The pointer tool gets one more move after the page has changed. With the other tool the
    // release is the first event to meet the new page.
    if (tool === 'pointer') move([3, 3]);
    release([3, 3]);
    expect([isDragging(), store.sel, store.docPage.root, store.undoLabels()]).toEqual([false, [], [], ['New Page']]);
  }
});

test('Shift keeps to one axis, on selected shapes too', () => {
  const way = [
    [1, 1],
    [2, 1.4],
  ] as const;
  // The pointer goes 1 across and 0.4 down. The larger part wins, so y is held and the shape ends
  // at 2, 1.
  drag(way, SHIFT);
  expect(boxOf('a').slice(0, 2)).toEqual([2, 1]);
  store.undo();
  store.select(['b', 'a']);
  drag(way, SHIFT);
  // Both go 1 to the right, and the selection keeps its order, b before a, because the drop hands
  // back the ids it was given.
  expect([boxOf('a')[0], boxOf('b')[0], store.sel]).toEqual([2, 4, ['b', 'a']]);
});

test('Ctrl copies the dragged shape without those that were selected before, and a click adds it to them', () => {
  store.select(['b']);
  click([1, 1], CTRL);
  expect(store.sel).toEqual(['b', 'a']);
  // The click has extended the selection, so it is set back to b alone before the drag from a.
  store.select(['b']);
  drag(
    [
      [1, 1],
      [1, 3],
    ],
    CTRL,
  );
  expect([store.sel.map(boxOf), boxOf('a')[1], boxOf('b')[1]]).toEqual([[[1, 3, 1, 0.75]], 1, 1]);
});

test('with Ctrl a copy moves, and the release decides', () => {
  const steps: unknown[] = [];
  runHooks.push((id, arg) => steps.push([id, arg]));
  store.select(['a', 'b']);
  drag(
    [
      [3, 1],
      [3, 3],
      [3, 4],
    ],
    CTRL,
  );
  const copies = [...store.sel];
  expect(copies).toHaveLength(2);
  // The drag goes from y 1 to 4, so the originals stay at 1 and both copies stand at 4. The stop
  // at 3 leaves no copies of its own, as each preview makes them anew.
  expect([boxOf('a')[1], boxOf(copies[0]!)[1], boxOf(copies[1]!)[1]]).toEqual([1, 4, 4]);
  expect(store.undoLabels()).toEqual(['Duplicate']);
  press([1, 1], CTRL);
  move([1, 2], CTRL);
  // The pointer rests and only the key is gone. Whether it copies is decided again at each move,
  // so the last one turns the copy into a plain move.
  move([1, 2], NO_KEYS);
  release([1, 2]);
  expect(store.undoLabels()).toEqual(['Move', 'Duplicate']);
  // One step is noted for each drop, not for each preview. The field for copies is there only when
  // copies were made.
  expect(steps).toEqual([
    ['moveShapes', { dx: 0, dy: 3, copies: 1 }],
    ['moveShapes', { dx: 0, dy: 1 }],
  ]);
});

// An offset of zero while copying cancels the preview and selects the original again. Otherwise a
// copy would lie unseen on top of it.
test('a copy that is dragged back to its shape is none', () => {
  press([1, 1], CTRL);
  move([2, 2], CTRL);
  move([1, 1], CTRL);
  release([1, 1]);
  expect([store.docPage.root, store.undoLabels(), store.sel]).toEqual([['a', 'b', 'l'], [], ['a']]);
});

test('a key counts while the pointer rests', () => {
  press([1, 1]);
  dragOn(CTRL);
  // A key alone doesn't start a drag: the pointer has not left the place of the press.
  expect(store.previewing).toBe(false);
  move([2, 2]);
  dragOn(CTRL);
  release([2, 2]);
  expect(store.undoLabels()).toEqual(['Duplicate']);
});

test('a copy aligns with what it is a copy of, and Repeat makes the next one as far away', () => {
  store.set('view', snap);
  open(drawing({ a: box(1.03, 1.07) }));
  drag(
    [
      [1, 1],
      [3, 1.05],
    ],
    CTRL,
  );
  const copy = shapes()[store.sel[0]!]!;
  // The pointer would bring the copy to y 1.12. It goes back to 1.07 because a copy may align with
  // its original, while a shape that is moved leaves itself out.
  expect(copy.y).toBe(1.07);
  // Repeat gets the offset unrounded, so this compares exactly; only the step noted for macros is
  // rounded to four places.
  expect(store.lastCommand).toEqual({ id: 'moveShapes', arg: { dx: copy.x - 1.03, dy: 0, copies: 1 } });
});

test('a copied branch stands in the rows of its original, not where its middle is in line with one of the others', () => {
  store.set('view', snap);
  // The three selected boxes reach from y 0.625 to 2.625, so their common middle is 1.625, close
  // to the middle of the fourth at 1.75. With an offset of 0.09 that is just 0.035 away, nearer
  // than the original rows, yet the rows must win. For this the boxes are aligned one by one, too.
  const branch = { top: box(2, 1), left: box(1.4, 2.25), right: box(2.6, 2.25), aide: box(3.5, 1.75, 0.8, 0.5) };
  open(drawing(branch));
  store.select(['top', 'left', 'right']);
  for (const off of [0.03, 0.06, 0.09]) {
    drag(
      [
        [2, 1],
        [6, 1 + off],
      ],
      CTRL,
    );
    expect(store.sel.map(id => shapes()[id]!.y)).toEqual([1, 2.25, 2.25]);
    store.undo();
    store.select(['top', 'left', 'right']);
  }
});

test('rooms stand wall to wall, though windows reach out of them', () => {
  store.set('view', snap);
  // Marks the window as standing in the room's wall, so it is left out of the box that is aligned.
  const inWall = { sol: { inWall: { id: 'room', at: 1 } } };
  const members = { room: box(1, 1.05, 2, 2), window: box(1, 0.05, 1, 0.1, inWall) };
  // The window reaches 0.05 above the room, which makes the group 2.05 high though the room is 2.
  open(drawing({ ...members, g: group(2.05, 2.025, 2, 2.05, ['room', 'window']) }));
  drag(
    [
      [2, 2],
      [4.01, 2.01],
    ],
    CTRL,
  );
  const copy = shapes()[store.sel[0]!]!;
  // The copy would be at 4.06, 2.035. It is brought to 2.05 + 2 = 4.05, one room's width on, and
  // level with the original. Rounding takes away floating-point remainders.
  expect([copy.x, copy.y].map(at => Number(at.toFixed(6)))).toEqual([4.05, 2.025]);
});

test('a shape keeps its middle on the grid when only that lies there', () => {
  store.set('view', snap);
  // With a size of 0.3 its edges lie at 0.85 and 1.15, so only the middle can be kept on the grid.
  open(drawing({ hole: box(1, 1, 0.3, 0.3) }));
  drag([
    [1, 1],
    [3.04, 2.03],
  ]);
  expect(boxOf('hole').slice(0, 2)).toEqual([3, 2]);
});

test('every shape moves only where it is free to', () => {
  open(
    drawing({
      free: box(1, 1),
      upright: box(3, 1, 1, 1, { prot: { x: true } }),
      level: box(5, 1, 1, 1, { prot: { y: true } }),
      stuck: box(7, 1, 1, 1, { prot: { x: true, y: true } }),
    }),
  );
  store.select(['free', 'upright', 'level', 'stuck']);
  drag([
    [1, 1],
    [2, 3],
  ]);
  // The drag is 1 across and 2 down. With several shapes, protection holds back each one by
  // itself, not the whole selection.
  expect(['free', 'upright', 'level', 'stuck'].map(id => boxOf(id).slice(0, 2))).toEqual([
    [2, 3],
    [3, 3],
    [6, 1],
    [7, 1],
  ]);
});

test("a shape that can't be moved stays out of what it lies on", () => {
  open(
    drawing({
      taker: box(3, 3, 4, 4, { cont: { kind: 'container', members: [] } }),
      stuck: box(3, 3, 1, 1, { prot: { x: true, y: true } }),
    }),
  );
  drag([
    [3, 3],
    [3.5, 3.5],
  ]);
  // Nothing is left to move, so the drag returns before it looks for a container, and the shape
  // doesn't become a member.
  expect([store.sel, store.undoLabels(), shapes().stuck!.memberOf]).toEqual([['stuck'], [], undefined]);
});

test('a shape plugs into another with a connection point that leads out of it', () => {
  open(
    drawing({
      socket: box(4, 4, 2, 1, { conns: [{ x: 0, y: 0.5 }] }),
      plug: box(1, 1, 1, 1, { conns: [{ x: 1, y: 0.5, kind: 'out' }] }),
    }),
  );
  drag([
    [1, 1],
    [2.45, 3.97],
  ]);
  // The plug's right point comes to 2.95, 3.97 and the socket's left point is at 3, 4. The gap of
  // 0.05 and 0.03 is added to the move.
  expect(boxOf('plug').slice(0, 2)).toEqual([2.5, 4]);
  expect(shapes().plug!.glue2d).toEqual({ shape: 'socket', point: 0, from: 0 });
  drag(
    [
      [2.5, 4],
      [2.48, 4.06],
    ],
    ALT,
  );
  // Alt turns off both snapping and gluing, and a preview without glue removes what the shape had
  // before.
  expect(shapes().plug!.glue2d).toBeUndefined();
});

/** Goes on to both sides. */
const tile = (x: number, more: Partial<Shape> = {}) =>
  box(x, 4, 2, 1, {
    conns: [
      { x: 0, y: 0.5, kind: 'inout' },
      { x: 1, y: 0.5, kind: 'inout' },
    ],
    ...more,
  });

test('a tile with others in its wake plugs into what lies still, not into them', () => {
  const street = {
    b: tile(4, { glue2d: { shape: 'a', point: 1, from: 0 } }),
    c: tile(6, { glue2d: { shape: 'b', point: 1, from: 0 } }),
  };
  open(drawing({ a: tile(2), ...street }));
  drag([
    [2, 4],
    [2.05, 4.02],
  ]);
  // The right point of a is only 0.05 from where b was plugged in, but b follows a and so is no
  // target.
  expect(shapes().a!.glue2d).toBeUndefined();
  expect([boxOf('a')[0], boxOf('b')[0], boxOf('c')[0]]).toEqual([2.05, 4.05, 6.05]);
  open(drawing({ a: tile(2), ...street, still: tile(3, { y: 7 }) }));
  drag([
    [2, 4],
    [1.04, 7.03],
  ]);
  // The right point of a comes to 2.04, 7.03 and is drawn to the left point of the resting tile at
  // 2, 7. The correction carries on to the followers: c ends at 6 - 1 = 5.
  expect([shapes().a!.glue2d?.shape, boxOf('a')[0], boxOf('c')[0]]).toEqual(['still', 1, 5]);
});

test('a copy plugs into the tile that it was made of', () => {
  open(drawing({ a: tile(2) }));
  drag(
    [
      [2, 4],
      [4.04, 4.03],
    ],
    CTRL,
  );
  const [copy] = store.sel;
  // The copy's left point, number 0, meets the right point of the original, number 1, at x 3.
  expect([boxOf(copy!).slice(0, 2), shapes()[copy!]!.glue2d]).toEqual([[4, 4], { shape: 'a', point: 1, from: 0 }]);
});

test('a dropped shape joins the container under it', () => {
  open(
    drawing({
      frame: box(5, 4, 4, 3, { cont: { kind: 'container', members: [] } }),
      a: box(1, 1),
    }),
  );
  press([1, 1]);
  move([5, 4]);
  expect(overlay.container).toBe('frame');
  release([5, 4]);
  expect(shapes().frame!.cont!.members).toEqual(['a']);
  // Joining the container belongs to the move, so a single undo takes back both place and
  // membership.
  expect(store.undoLabels()).toEqual(['Move']);
  store.undo();
  expect(shapes().frame!.cont!.members).toEqual([]);
});

test.each<Partial<Container>>([
  { kind: 'container', autoResize: 'expand' },
  { kind: 'container', autoResize: 'fit' },
  { kind: 'list', listDir: 'v' },
])('a shape is pulled out of a container that follows its members: %o', cont => {
  open(
    drawing({
      frame: box(3, 3, 4, 4, { cont: { kind: 'container', members: ['a', 'b'], ...cont } }),
      a: box(3, 2, 1, 0.75, { memberOf: 'frame' }),
      b: box(3, 4, 1, 0.75, { memberOf: 'frame' }),
    }),
  );
  // The place is read after opening, so that the press hits the shape wherever its container has
  // it.
  const [x, y] = boxOf('a') as [number, number];
  drag([
    [x, y],
    [x + 0.5, y],
    [9, 7],
  ]);
  expect(boxOf('a').slice(0, 2)).toEqual([9, 7]);
  expect([shapes().a!.memberOf, shapes().frame!.cont!.members]).toEqual([undefined, ['b']]);
  // The frame must not have stretched after the shape: reaching it at x 9 would take far more than
  // its width of 4.
  expect(boxOf('frame')[2]).toBeLessThanOrEqual(4);
  expect(store.undoLabels()).toEqual(['Move']);
});

test('a member of a turned group follows the pointer', () => {
  open(drawing({ a: box(1, 1), b: box(2, 1), g: group(4, 4, 3, 2, ['a', 'b'], { angle: 90 }) }));
  store.select(['a']);
  const before = boxOf('a');
  press([4, 4.5], NO_KEYS, { sid: 'a' });
  move([5, 4.5]);
  release([5, 4.5]);
  const after = boxOf('a');
  // Members have coordinates inside their group. With a quarter turn, 1 to the right on the page
  // is 1 along the group's own y.
  expect([after[0]! - before[0]!, after[1]! - before[1]!].map(Math.round)).toEqual([0, 1]);
});

test('a selected group is dragged as a whole, and a click goes into it', () => {
  open(drawing({ a: box(0.5, 0.5), b: box(2.5, 0.5), g: group(3, 3, 3, 1, ['a', 'b']) }));
  click([2, 3]);
  drag([
    [2, 3],
    [2, 5],
  ]);
  // The group moves by 2 and its member's coordinates stay, since they count from the group. After
  // the next click the member is what moves, and the group stays.
  expect([store.sel, boxOf('g').slice(0, 2), boxOf('a').slice(0, 2)]).toEqual([['g'], [3, 5], [0.5, 0.5]]);
  click([2, 5]);
  drag([
    [2, 5],
    [2, 6],
  ]);
  expect([store.sel, boxOf('g').slice(0, 2), boxOf('a').slice(0, 2)]).toEqual([['a'], [3, 5], [0.5, 1.5]]);
});

test('an edit in the middle of a drag is not lost, and the drag goes on from it', () => {
  press([1, 1]);
  move([2, 2]);
  store.exec('Elsewhere', (_, page) => {
    page.shapes.b!.name = 'Renamed';
  });
  move([1, 4]);
  release([1, 4]);
  // The offset counts from the press, not from the last preview: 1 + 3 = 4 down and nothing
  // across. Had the edit taken in the preview at 2, 2, the shape would end elsewhere.
  expect([boxOf('a').slice(0, 2), shapes().b!.name]).toEqual([[1, 4], 'Renamed']);
  expect(store.undoLabels()).toEqual(['Move', 'Elsewhere']);
});

test('a click after a drag selects as ever', () => {
  drag([
    [1, 1],
    [1, 2],
  ]);
  click([3, 1]);
  expect(store.sel).toEqual(['b']);
});

test('a step without lines of its own is put into the line onto which it is dragged, and others make room', () => {
  const step = { master: 'basic.rectangle' };
  open(
    drawing({
      a: box(1, 1),
      b: box(3, 1),
      l: line('a', 'b'),
      c: box(2, 4, 1, 0.75, step),
      d: box(6, 4, 1, 0.75, step),
    }),
  );
  drag([
    [2, 4],
    [2, 2],
    [2, 1.05],
  ]);
  // Lists the connectors as pairs of ids, sorted so that the order in which shapes are stored
  // doesn't matter.
  const joined = () =>
    Object.values(store.docPage.shapes)
      .flatMap(({ conn }) => (conn ? `${conn.begin?.shape}>${conn.end?.shape}` : []))
      .sort();
  expect(joined()).toEqual(['a>c', 'c>b']);
  const { b, c } = store.docPage.shapes;
  // The step is set onto the line at y 1, not left at 1.05, and b moves on, as a gap of 1 can't
  // hold a step 1 wide. All of it is one undo step.
  expect([c!.y, b!.x - c!.x > 1.2, store.undoLabels(), store.sel]).toEqual([1, true, ['Move'], ['c']]);

  // One that has lines keeps them and only covers others.
  drag([
    [c!.x, 1],
    [c!.x, 3],
  ]);
  expect(joined()).toEqual(['a>c', 'c>b']);
  store.undo();
  store.undo();
  expect(joined()).toEqual(['a>b']);
  drag([
    [2, 4],
    [2, 1],
    [2, 2.5],
  ]);
  // The line opened while the step was over it and must close when the step has passed: same ends,
  // and a straight route of two points again.
  expect([joined(), store.docPage.shapes.l!.route!.length]).toEqual([['a>b'], 2]);
});
