/*
 * Plays clicks and drags on small drawings and checks what is selected afterwards: by click, by
 * modifier key, within groups, by rectangle and by lasso. `beforeEach` opens a fresh drawing for
 * each test; some tests open one of their own. Many also look at the undo labels, since selecting
 * must leave no step while moving must leave one.
 */
import { beforeEach, expect, test } from 'vitest';
import { newLayer } from '../../core/model/create.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import '../../library/stencils/index.ts';
import { shapeToWriteOn } from './press.ts';
import { CTRL, click, drag, NO_KEYS, open, SHIFT } from './testing/mouse.ts';

/**
 * A fixed id takes the place of the new layer's own, so that the shapes below can name it.
 */
const lock = { ...newLayer('Locked'), id: 'lock', lock: true };
const off = { ...newLayer('Off'), id: 'off', visible: false };

// The group's left top corner is at 0.5, 3.5, which puts `inner` at 1, 4 and `other` at 3, 4 on
// the page. The clicks on members aim there.
beforeEach(() =>
  open(
    drawing(
      {
        a: box(1, 1),
        b: box(3, 1),
        locked: box(5, 1, 1, 1, { layers: ['lock'] }),
        barred: box(7, 1, 1, 1, { prot: { select: true } }),
        inner: box(0.5, 0.5),
        other: box(2.5, 0.5),
        g: group(2, 4, 3, 1, ['inner', 'other']),
        l: line([5, 3], [7, 3]),
        unseen: box(1.9, 1, 0.2, 0.2, { layers: ['off'] }),
      },
      { layers: [lock, off] },
    ),
  ),
);

const select = (ids: string[]) => store.select(ids);

// Each row holds its name, the selection before, the place of the click, the keys and the
// selection after, in which the order counts.
test.each([
  ['a click selects a shape alone', ['b'], [1, 1], NO_KEYS, ['a']],
  ['a click on a selected shape makes it the first', ['b', 'a'], [1, 1], NO_KEYS, ['a', 'b']],
  ['a click beside everything selects nothing', ['a'], [9, 7], NO_KEYS, []],
  ['Shift adds', ['a'], [3, 1], SHIFT, ['a', 'b']],
  ['Shift takes away', ['a', 'b'], [3, 1], SHIFT, ['a']],
  ['Shift beside everything keeps the selection', ['a'], [9, 7], SHIFT, ['a']],
  ['Ctrl keeps what is selected', ['a', 'b'], [3, 1], CTRL, ['a', 'b']],
  ['a shape on a locked layer is not selected', ['a'], [5, 1], NO_KEYS, []],
  ['nor is a protected one', ['a'], [7, 1], NO_KEYS, []],
  ['a line is hit a little beside it', ['a'], [6, 3.05], NO_KEYS, ['l']],
  ['but not farther away', ['a'], [6, 3.07], NO_KEYS, []],
  ['a member of a group selects the group', [], [1, 4], NO_KEYS, ['g']],
  ['and once more the member', ['g'], [1, 4], NO_KEYS, ['inner']],
  ['within a group the next member is selected at once', ['inner'], [3, 4], NO_KEYS, ['other']],
] as const)('%s', (_, before, at, keys, after) => {
  select([...before]);
  click([...at], keys);
  expect(store.sel).toEqual(after);
  expect(store.undoLabels()).toEqual([]);
});

test('in place of a member that is protected from selection its group stays selected', () => {
  store.exec('Protection', (_, page) => Object.assign(page.shapes.inner!, { prot: { select: true } }));
  // Each click on a member would go one level deeper, so one click alone wouldn't show that the
  // group stays selected.
  for (let clicks = 0; clicks < 3; clicks++) {
    click([1, 4]);
    expect(store.sel).toEqual(['g']);
  }
});

test('the format painter keeps off protected shapes, and stays for the next', () => {
  store.exec('Protection', (_, page) => Object.assign(page.shapes.b!, { prot: { format: true } }));
  const before = store.doc;
  store.formatPainter = { style: { fill: { type: 'none' } } };
  for (const x of [3, 5, 7]) click([x, 1]);
  // The very same document object shows that no edit was made on the protected box, the locked
  // layer or the box barred from selection, and that the painter wasn't used up.
  expect([store.doc === before, store.formatPainter !== null]).toEqual([true, true]);
  click([1, 1]);
  expect([store.docPage.shapes.a!.style?.fill?.type, store.formatPainter]).toEqual(['none', null]);
});

test('a member of a group in a group stays selected under further clicks, and its neighbour is one click away', () => {
  open(
    drawing({
      a: box(0.5, 0.5),
      b: box(2.5, 0.5),
      pair: group(1.5, 0.5, 3, 1, ['a', 'b']),
      c: box(4.5, 0.5),
      all: group(3, 3, 5, 1, ['pair', 'c']),
    }),
  );
  // On the page `a` is at x 1, `b` at 3 and `c` at 5. The last click gives `pair` and not `a`:
  // with `c` selected only the outer group is open, so its direct member is the nearest.
  const clicked = ([1, 1, 1, 1, 3, 5, 1] as const).map(x => {
    click([x, 3]);
    return store.sel[0];
  });
  expect(clicked).toEqual(['all', 'pair', 'a', 'a', 'b', 'c', 'pair']);
});

test('a line in a group is hit a little beside it, whatever snaps to it', () => {
  const shapes = { l: line([0, 0.5], [2, 0.5]), b: box(1.9, 1.9, 0.2, 0.2) };
  open(drawing({ ...shapes, g: group(2, 2, 2, 2, ['l', 'b'], { beh: { snapMembers: false } }) }));
  // The line lies at y 1.5 on the page, so this is 0.05 beside it.
  click([2, 1.55]);
  expect(store.sel).toEqual(['g']);
});

test('an arc is hit a little beside its bow, and not between its ends, in a group too', () => {
  const arc = line([0, 0.5], [2, 0.5], { arc: 0.4 });
  open(drawing({ arc, member: arc, corner: box(1.9, 1.9, 0.2, 0.2), g: group(4, 1, 2, 2, ['member', 'corner']) }));
  // The ends lie at y 0.5 and the bow reaches to about 0.9 in the middle, at x 1 and, in the
  // group, x 4. So 0.5 is between the ends, and 0.85 and 0.95 are on either side of the bow. In
  // the group, the first hit takes the group and the second its member.
  const hit = [1, 4].map(x =>
    [0.5, 0.85, 0.95].map(y => {
      click([x, y]);
      return store.sel[0];
    }),
  );
  expect(hit).toEqual([
    [undefined, 'arc', 'arc'],
    [undefined, 'g', 'member'],
  ]);
});

// The first group is selected already and still doesn't let the click through; in the second the
// member is taken with nothing selected before.
test.each([
  [{ groupOnly: true }, ['g'], 'g'],
  [{ selectGroupFirst: false }, [], 'inner'],
])('a group with %o decides what a click on a member selects', (beh, before, after) => {
  store.exec('Behavior', (_, page) => {
    page.shapes.g!.beh = beh;
  });
  select(before);
  click([1, 4]);
  expect(store.sel).toEqual([after]);
});

test('a rectangle drawn from empty paper selects what can be seen in it, or also what it touches', () => {
  drag([
    [0.2, 0.2],
    [3.1, 2],
  ]);
  // The rectangle ends at x 3.1 and cuts `b`. The small box at 1.9, 1 is wholly inside, but its
  // layer is off.
  expect(store.sel).toEqual(['a']);
  store.settings.selectPartial = true;
  drag([
    [0.2, 0.2],
    [8, 2],
  ]);
  // Set back before the check, so that a failure there doesn't carry the setting into later tests.
  store.settings.selectPartial = false;
  expect(store.sel).toEqual(['a', 'b']);
  drag(
    [
      [4.5, 2.5],
      [7.5, 3.5],
    ],
    SHIFT,
  );
  expect(store.sel).toEqual(['a', 'b', 'l']);
});

test('a rectangle can be drawn from a shape that is out of reach', () => {
  drag([
    [5.4, 1.4],
    [2.4, 0.2],
  ]);
  // The press at 5.4, 1.4 lands on the box of the locked layer and draws a rectangle instead of
  // moving it.
  expect(store.sel).toEqual(['b']);
});

test('the lasso takes what it encloses whole', () => {
  store.setTool('lasso');
  const triangle = [
    [0.1, 0.1],
    [6, 0.1],
    [0.1, 3],
  ] as const;
  // The slanted side passes x 3 at about y 1.57, so the middle of `b` is inside, yet it isn't
  // taken as it isn't enclosed whole.
  drag(triangle);
  expect(store.sel).toEqual(['a']);
});

test('an area is selected over a phase, which moves by its heading', () => {
  const phase = { geom: { t: 'gen', g: 'separator' }, sol: { cff: 'phase', dir: 'h' } } as const;
  open(drawing({ a: box(4, 4), phase: box(5, 4, 8, 3, phase) }));
  drag([
    [2, 3],
    [3, 4],
    [5, 5],
  ]);
  expect([store.sel, store.undoLabels()]).toEqual([['a'], []]);
  // The phase reaches from y 2.5 to 5.5, so y 2.6 is on its heading. The drag before began further
  // in, at y 3.
  drag([
    [3, 2.6],
    [4, 2.6],
    [5, 2.6],
  ]);
  expect([store.sel, store.undoLabels()]).toEqual([['phase'], ['Move']]);
});

test('an area is selected within a lane, which moves by its heading', () => {
  const lane = { geom: { t: 'gen', g: 'swimlane' }, cont: { kind: 'swimlane', members: [] } } as const;
  open(
    drawing({ lane: box(5, 4, 8, 3, { ...lane, cont: { ...lane.cont, members: [] } }), a: box(4, 4), b: box(8, 4) }),
  );
  const selected = [2, 6].map(x => {
    drag([
      [x, 3],
      [x + 1, 4],
      [x + 3, 5],
    ]);
    return store.sel;
  });
  expect([selected, store.undoLabels()]).toEqual([[['a'], ['b']], []]);
  // A click inside still takes the lane; only a drag from there selects an area.
  click([6, 4]);
  expect(store.sel).toEqual(['lane']);
  drag([
    [1.1, 4],
    [2, 4],
    [3.1, 4],
  ]);
  // The lane's left side is at x 1, so the press at 1.1 is on its heading, and the way of 2 takes
  // it from 5 to 7.
  expect([store.docPage.shapes.lane!.x, store.undoLabels()]).toEqual([7, ['Move']]);
  // Selected together with the boxes, the lane also moves by a drag that begins inside it, here by
  // 1 each way.
  select(['lane', 'a', 'b']);
  drag([
    [8, 3],
    [9, 3],
    [9, 4],
  ]);
  expect(store.docPage.shapes.lane).toMatchObject({ x: 8, y: 5 });
});

test('in a room furniture is selected by dragging across the floor; the room moves by its name and its edge', () => {
  const room = { sol: { space: true }, text: textOf('Kitchen') };
  const from = (...way: (readonly [number, number])[]) => {
    // The tool is kept over the opening of the new drawing, so the lasso set further down is still
    // in use for the drag.
    const { tool } = store;
    open(drawing({ room: box(5, 4, 6, 4, room), desk: box(2.5, 4), chair: box(6.5, 5) }));
    store.setTool(tool);
    drag(way);
    return [store.sel, store.docPage.shapes.room!.x];
  };
  // A desk at the wall is taken, though nobody can begin behind it.
  expect(from([2.1, 3.2], [4, 5], [7.5, 5.8])).toEqual([['desk', 'chair'], 5]);
  expect(from([5, 4], [5.5, 4], [6, 4])).toEqual([['room'], 6]);
  // The room reaches from x 2 to 8, so this press is 0.01 inside its right edge. The one before
  // was in the middle, on the name.
  expect(from([7.99, 3], [8.4, 3], [8.99, 3])).toEqual([['room'], 6]);
  store.setTool('lasso');
  // With the lasso, even a press on the name draws a way around the chair and leaves the room in
  // its place.
  expect(from([5, 4], [8, 4], [8, 6], [5, 6])).toEqual([['chair'], 5]);
});

test('what is typed after a click on one of several selected shapes goes to that one', () => {
  select(['a', 'b']);
  expect(shapeToWriteOn()).toBeUndefined();
  click([3, 1]);
  expect(shapeToWriteOn()?.id).toBe('b');
  // `b` comes first here too, but no click has singled it out, so there is again no shape to write
  // on.
  select(['b', 'a', 'l']);
  expect(shapeToWriteOn()).toBeUndefined();
});
