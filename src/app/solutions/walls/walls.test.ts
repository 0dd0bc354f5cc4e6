/*
 * Puts walls, rooms, openings, spaces, dimensions and names on small drawings, changes them and
 * checks what follows along by itself. Many tests run a change through `edit`, which hands back
 * the changed page, so that several changes can start from one drawing. The others drive the
 * shared `store`: `setDoc` lays down a drawing, `exec`, `run` or `dropMaster` changes it, and the
 * result is read from `docPage`, the selection, the toast or the undo labels. Nearly all numbers
 * are page inches, with y growing downwards. The imports without names are there for their
 * effects, so they have to stay although nothing here mentions them.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { shownData } from '../../core/cells/stored.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { isSameRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes } from '../../core/pages/group.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { setCharStyle } from '../../core/pages/style.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { endSnapHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { replaceMatches } from '../../dialogs/find/replace.ts';
import { fieldMatches } from '../../dialogs/find/search.ts';
import { setRegion } from '../../lib/region.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { areaOf } from '../../render/field-context.ts';
import { textOnPage } from '../../render/outside-texts.ts';
import { run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import '../../shell/families/change-shape.ts';
import '../dimensions/index.ts';
import '../../data/graphics/data-graphic.tsx';
import './index.ts';

/**
 * The thickness `t` is in page inches and is split evenly about the line: a wall of 0.125 on x = 1
 * has its faces at 0.9375 and 1.0625. Many expected sizes below are therefore a length between
 * middle lines less 0.125.
 */
const wall = (t = 0.125): Partial<Shape> => ({ sol: { wall: { t } } });
const room = (t = 0.125): Partial<Shape> => ({ sol: { wallRoom: { t } } });
/**
 * `wallY` is the part of the opening's own height that lies on the middle line of the wall. With 1
 * a door has its lower edge there, so one of height 0.75 on a wall at y = 1 has its middle at 1 -
 * 0.375 = 0.625; with 0.5 a window is centred on the line. `more` is spread last and so wins over
 * these defaults.
 */
const door = (more: Partial<Shape> = {}): Partial<Shape> => ({ sol: { opening: 'door', wallY: 1 }, ...more });
const window = (more: Partial<Shape> = {}): Partial<Shape> => ({ sol: { opening: 'window', wallY: 0.5 }, ...more });

/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart. A missing value counts as
 * 0, which is why an opening that sits in no wall is listed with 0 as its distance.
 */
const r = (value = 0) => Math.round(value * 1000) / 1000 + 0;
/** Place, turn and height of an opening, and where it sits. */
const stand = ({ shapes }: Page, id: string) => {
  const { x, y, angle, sol } = shapes[id]!;
  // For an opening that is free the fourth entry is undefined and the fifth 0. The shape must have
  // a `sol`, or this throws.
  return [r(x), r(y), r(angle), sol!.inWall?.id, r(sol!.inWall?.at)];
};

describe('an opening that is put', () => {
  const doc = drawing({ thin: line([1, 1], [5, 1], wall(0.05)), thick: line([1, 5], [5, 5], wall(0.5)), o: box(3, 9) });
  const put = (shape: Partial<Shape>) =>
    edit(doc, (_, page) => {
      // The usual size comes first, so a row of the table may bring its own: the doors replace the
      // height of 0.1 by 0.75. The window keeps 0.1 unless a wall takes it.
      Object.assign(page.shapes.o!, { w: 0.75, h: 0.1 }, shape);
    });

  // The last entry is the distance from the beginning of the wall to the middle of the opening. In
  // the last row half the window, 0.375, and half the thickness of a wall that might join there,
  // 0.025, give the least distance of 0.4, so a window put at x = 1.1 slides to 1.4. The angle of
  // 170 becomes the nearer of the two directions of a level wall, written as -180.
  test.each([
    ['0.1 in from a thin wall sits in it', window({ x: 3, y: 1.1 }), [3, 1, 0, 'thin', 2]],
    ['0.2 in from it stays free', window({ x: 3, y: 1.2 }), [3, 1.2, 0, undefined, 0]],
    ['in a thick wall turns as it stood', window({ x: 2, y: 5.3, angle: 170 }), [2, 5, -180, 'thick', 1]],
    ['with its middle on a wall opens from it', door({ x: 3, y: 1, h: 0.75 }), [3, 0.625, 0, 'thin', 2]],
    ['with its edge on a wall, too', door({ x: 3, y: 1.375, h: 0.75 }), [3, 0.625, 0, 'thin', 2]],
    ['at the end of a wall leaves the corner whole', window({ x: 1.1, y: 1 }), [1.4, 1, 0, 'thin', 0.4]],
  ])('%s', (_, shape, expected) => {
    const page = put(shape);
    expect(stand(page, 'o')).toEqual(expected);
    // A window takes the thickness of its wall as its height, 0.5 or 0.05 here, and a free one
    // keeps the 0.1 it was given. A door keeps 0.75, since its height is the depth of its swing
    // and not that of the wall.
    expect(page.shapes.o!.h).toBe(
      expected[3] === 'thick' ? 0.5 : page.shapes.o!.sol!.opening === 'door' ? 0.75 : expected[3] ? 0.05 : 0.1,
    );
  });

  test('in a wall whose file gave no sound thickness has the usual one', () => {
    const page = edit(doc, (_, draft) => {
      // The cast lets a string stand where a number belongs, as a damaged file could have it. The
      // window then gets 0.125 as its height rather than something that isn't a number.
      draft.shapes.thin!.sol = { wall: { t: 'thin' as never } };
      Object.assign(draft.shapes.o!, window({ x: 3, y: 1 }));
    });
    expect(page.shapes.o!.h).toBe(0.125);
  });

  test('on a hidden wall stays free', () => {
    const hidden = edit(doc, (_, page) => {
      // The wall is hidden in the same edit that puts the window right on it, so being near enough
      // isn't sufficient: the wall must also be visible at the end of the change.
      page.shapes.thin!.hidden = true;
      Object.assign(page.shapes.o!, window({ x: 3, y: 1 }));
    });
    expect(hidden.shapes.o!.sol!.inWall).toBeUndefined();
  });
});

test('a door between two rooms opens into the first, whichever is nearer by rounding', () => {
  // The lower edge of room a and the upper edge of room b both lie at y = 4, apart from a
  // difference far below what can be seen. The door's lower edge is at 3.625 + 0.375 = 4 as well,
  // so comparing bare distances would let rounding choose the room. All three offsets must give
  // the same one.
  for (const off of [-1e-12, 0, 1e-12]) {
    const rooms = drawing({ a: box(3, 2.5, 4, 3, room()), b: box(3, 5.5 + off, 4, 3, room()) });
    const page = edit(rooms, (_, page) => {
      page.shapes.d = { id: 'd', kind: 'shape', name: 'Door', x: 3, y: 3.625 + off, w: 0.75, h: 0.75, ...door() };
      // A shape has to be listed in `root` as well as in `shapes` to stand on the page; `drawing`
      // does both for the shapes that it is given.
      page.root.push('d');
    });
    expect(stand(page, 'd')).toEqual([3, 3.625, 0, 'a', expect.any(Number)]);
  }
});

describe('openings of a room', () => {
  /** A room from (1, 1) to (5, 4) with a door in its right wall, opening inwards, and a window in the lower one. */
  const flat = () => {
    const doc = drawing({ room: box(3, 2.5, 4, 3, room()), d: box(4.6, 2, 0.75, 0.75), w: box(2, 4, 1, 0.1) });
    store.setDoc(doc);
    // The openings are made in a second step because it is the follow-up of a change that seats
    // them. The boxes in the drawing are plain until then, and the door at x = 4.6 is drawn to
    // 4.625 by this step.
    store.exec('Put', (_, page) => {
      Object.assign(page.shapes.d!, door({ angle: 90 }));
      Object.assign(page.shapes.w!, window());
    });
    return store.doc;
  };
  // The middle of the opening is taken into the room's own frame, so the comparison with its width
  // and height holds for a room that is turned or mirrored as well.
  const isInside = (page: Page, id: string) => {
    const { x, y } = intoBox(page, page.shapes.room!, page.shapes[id]!);
    return x > 0 && x < page.shapes.room!.w && y > 0 && y < page.shapes.room!.h;
  };

  test('go with a room that is moved, turned and mirrored', () => {
    const doc = flat();
    const { shapes } = store.docPage;
    // In a room the distance runs clockwise along the outline from the upper left corner. The door
    // lies behind the upper wall of 4 and 1 down the right one, which makes 5; the window lies
    // behind 4 + 3 and another 3 back along the lower wall, which makes 10. The door's middle is
    // half its depth inside the wall: 5 - 0.375 = 4.625.
    expect([stand(store.docPage, 'd'), stand(store.docPage, 'w')]).toEqual([
      [4.625, 2, 90, 'room', 5],
      [2, 4, 0, 'room', 10],
    ]);
    const moved = edit(doc, (_, page) => moveShapes(page, ['room'], 1, 2));
    expect([stand(moved, 'd'), stand(moved, 'w')]).toEqual([
      [5.625, 4, 90, 'room', 5],
      [3, 6, 0, 'room', 10],
    ]);
    // Half a turn about the middle (3, 2.5) takes (4.625, 2) to (1.375, 3). The distance is still
    // 5 because it is counted in the room's own frame, which turned with it.
    const turned = edit(doc, (_, page) => rotateShapes(page, ['room'], 180));
    expect(stand(turned, 'd')).toEqual([1.375, 3, -90, 'room', 5]);
    const mirrored = edit(doc, (_, page) => flipShapes(page, ['room'], true));
    expect(stand(mirrored, 'd').slice(0, 2)).toEqual([1.375, 2]);
    for (const page of [moved, turned, mirrored]) expect(isInside(page, 'd')).toBe(true);
    expect(shapes.d).toBe(doc.pages[0]!.shapes.d);
  });

  test('stay where they are when it is widened, on the same side', () => {
    // The room now reaches from x = 1 to 7. The door stays on the right wall and moves to 7 -
    // 0.375 = 6.625, while the window keeps its place on the page. Both distances are counted
    // anew, since the outline before them grew: 6 + 1 = 7 for the door and 6 + 3 + 5 = 14 for the
    // window.
    const widened = edit(flat(), (_, page) => resizeShape(page, page.shapes.room!, 6, 3, { x: 4, y: 2.5 }));
    expect([stand(widened, 'd'), stand(widened, 'w')]).toEqual([
      [6.625, 2, 90, 'room', 7],
      [2, 4, 0, 'room', 14],
    ]);
    // The room now begins at x = 3, so the window at 2 no longer has a wall under it. It is pushed
    // to the nearest place that leaves the corner whole: 3 + 0.5 for half its width + 0.0625 for
    // half the wall = 3.5625, rounded to 3.563.
    const narrowed = edit(flat(), (_, page) => resizeShape(page, page.shapes.room!, 2, 3, { x: 4, y: 2.5 }));
    expect(stand(narrowed, 'w').slice(0, 2)).toEqual([3.563, 4]);
  });

  test('are turned round in their places', () => {
    flat();
    store.select(['d']);
    run('openingInOut');
    // Reversing in and out mirrors the door at the middle line x = 5, from 4.625 to 5.375, so it
    // now opens away from the room. The second run brings it back, and left to right changes
    // neither place nor angle.
    expect([stand(store.docPage, 'd').slice(0, 2), isInside(store.docPage, 'd')]).toEqual([[5.375, 2], false]);
    run('openingInOut');
    run('openingLeftRight');
    expect(stand(store.docPage, 'd')).toEqual([4.625, 2, 90, 'room', 5]);
    // The newest label comes first, so the order is the reverse of the commands above. The slice
    // leaves out the step with which the openings were put.
    expect(store.undoLabels().slice(0, 3)).toEqual(['Reverse Left/Right', 'Reverse In/Out', 'Reverse In/Out']);
  });

  test('swing as far as they are wide', () => {
    // A leaf is as long as the opening is wide, so widening to 1 also makes the swing 1 deep and
    // moves the middle to 5 - 0.5 = 4.5. The height that is passed is the old one here; where it
    // is changed on purpose, as with 0.5 below, it is kept.
    const wide = edit(flat(), (_, page) => resizeShape(page, page.shapes.d!, 1, 0.75));
    expect([wide.shapes.d!.h, stand(wide, 'd')]).toEqual([1, [4.5, 2, 90, 'room', 5]]);
    const ajar = edit(flat(), (_, page) => resizeShape(page, page.shapes.d!, 0.75, 0.5));
    expect(ajar.shapes.d!.h).toBe(0.5);
  });

  test('are made others in their places', () => {
    flat();
    store.select(['w']);
    // The command works on the selection, which stays with the same shape, so the second call
    // starts from what the first one made. Two leaves share the width of 1, hence a depth of 0.5
    // and a middle at 4 - 0.25 = 3.75. The plain opening goes back to the line of the wall and to
    // its thickness of 0.125.
    const made = (master: string) => {
      run('changeShape', master);
      const { h, sol } = store.docPage.shapes.w!;
      return [stand(store.docPage, 'w'), h, sol!.opening, sol!.wallY];
    };
    expect(made('fp.doubleDoor')).toEqual([[2, 3.75, 0, 'room', 10], 0.5, 'door', 1]);
    expect(made('fp.opening')).toEqual([[2, 4, 0, 'room', 10], 0.125, 'opening', 0.5]);
  });

  test('are grouped, stretched and copied with it', () => {
    const doc = flat();
    // `edit` hands back the page, so the ids of the copies have to be carried out of the callback
    // by a variable.
    let copies: string[] = [];
    const page = edit(doc, (draft, target) => {
      const group = groupShapes(draft, target, ['room', 'd', 'w'])!;
      copies = copyShapes(draft, target, target, [group], 0, 5);
    });
    const before = doc.pages[0]!.shapes;
    const sits = (id: string) => page.shapes[id]!.sol!.inWall;
    expect([sits('d'), sits('w')]).toEqual([before.d!.sol!.inWall, before.w!.sol!.inWall]);
    const [room, d] = page.shapes[copies[0]!]!.children!;
    // The copied door must refer to the copied room and not to the first one, or moving either
    // room would pull at the wrong door. The order of the children is that in which they were
    // grouped, so the first two are the room and the door.
    expect(sits(d!)).toEqual({ id: room, at: 5 });

    const group = page.root.find(id => page.shapes[id]!.children?.includes('room'))!;
    store.setDoc({ ...doc, pages: [page] });
    // The middle is moved by half the old width while the width doubles, so the left edge of the
    // group stays where it is. Afterwards the window still lies 1.5 below the middle of the room,
    // on its lower wall, and the difference of the two y values holds in whatever frame the group
    // keeps its children.
    const stretched = edit(store.doc, (_, target) => {
      const { x, y, w, h } = target.shapes[group]!;
      resizeShape(target, target.shapes[group]!, 2 * w, h, { x: x + w / 2, y });
    });
    const { room: now, w } = stretched.shapes;
    expect([w!.sol!.inWall!.id, r(w!.y - now!.y), w!.h]).toEqual(['room', 1.5, 0.125]);
  });

  test('stay in it while it is hidden', () => {
    const doc = flat();
    const hidden = edit(doc, (_, draft) => {
      draft.shapes.room!.hidden = true;
    });
    // `toBe` asks for the very same object: hiding the room must not even write to the door. A
    // wall that is hidden takes no new openings, as tested above, but it keeps those that it has.
    expect(hidden.shapes.d).toBe(doc.pages[0]!.shapes.d);
  });

  test('are free without it', () => {
    const page = edit(flat(), (_, draft) => {
      delete draft.shapes.room!.sol!.wallRoom;
    });
    // Without its wall the door loses the link to it, while the marks that make it a door are
    // left. It can be seated in another wall later.
    expect(page.shapes.d!.sol).toEqual({ opening: 'door', wallY: 1 });
  });
});

test('a wall that grows at its beginning shifts nothing', () => {
  const doc = drawing({ wall: line([2, 1], [6, 1], wall()), o: box(3, 1, 0.75, 0.1) });
  store.setDoc(doc);
  store.exec('Put', (_, page) => void Object.assign(page.shapes.o!, window()));
  const page = edit(store.doc, (_, draft) => {
    const begin = { x: 1, y: 1 };
    // A line tells its extent in `x`, `w`, `begin` and `route`, so a change by hand has to set
    // them all alike. The window was 1 from the old beginning at x = 2 and is 2 from the new one
    // at x = 1; its place on the page is what must not change.
    Object.assign(draft.shapes.wall!, { x: 1, w: 5, begin, route: [begin, { x: 6, y: 1 }] });
  });
  expect(stand(page, 'o')).toEqual([3, 1, 0, 'wall', 2]);
});

test('the end of a wall goes to a corner of another, else onto its line', () => {
  const doc = drawing({
    room: box(3, 3, 2, 2, room()),
    free: line([5, 1], [6, 2.5], wall()),
    low: line([5, 2.1], [6, 2.1], wall()),
  });
  const snapped = (x: number, y: number, id = 'free') => {
    // The hooks are asked in their order and the first one with an answer wins. No answer means
    // that the end stays where the pointer has it.
    for (const hook of endSnapHooks) {
      const p = hook(doc, doc.pages[0]!, doc.pages[0]!.shapes[id]!, 'begin', { x, y });
      if (p) return [r(p.x), r(p.y)];
    }
    return undefined;
  };
  // The room has a corner at (4, 2) and its right wall on x = 4. The first point is near the
  // corner, the second only near the line and keeps its y, and the third is a whole inch away and
  // gets nothing.
  expect([snapped(4.05, 2.05), snapped(4.05, 3), snapped(5, 3)]).toEqual([[4, 2], [4, 3], undefined]);
  // Its other end lies at (6, 2.5): a little more, and the wall is straight.
  expect(snapped(4.05, 2.55)).toEqual([4, 2.5]);
  // A level wall doesn't lean for a corner beside it, unless that is meant.
  expect([snapped(4.02, 2.1, 'low'), snapped(4.02, 2.01, 'low')]).toEqual([
    [4, 2.1],
    [4, 2],
  ]);
});

test('a wall that begins on another one does so on the grid, and is straight where it ends in the open', () => {
  const doc = drawing({
    upright: line([4, 1], [4, 6], wall()),
    new: line([5, 3.07], [7, 3.07], wall()),
    begun: line([4, 4.03], [7, 5], wall()),
  });
  const [page] = doc.pages as [Page];
  const snapped = (id: string, end: 'begin' | 'end', x: number, y: number) => {
    // All hooks are called here, and the first point that any of them gives counts, as in the loop
    // of the test above.
    const found = [...endSnapHooks].map(hook => hook(doc, page, page.shapes[id]!, end, { x, y })).find(Boolean);
    return found && [r(found.x), r(found.y)];
  };
  // The wall gives x = 4 and the grid y = 3. The end below is in the open instead: it takes its
  // level, 4.03, from where the wall begins, and 7.5 from the grid. At y = 4.9 the wall is meant
  // to slant, so nothing pulls at it.
  expect(snapped('new', 'begin', 4.03, 3.04)).toEqual([4, 3]);
  expect(snapped('begun', 'end', 7.52, 4.06)).toEqual([7.5, 4.03]);
  expect(snapped('begun', 'end', 7.52, 4.9)).toBeUndefined();
  // The beginning is led to (4, 3) while the end still lies at y = 3.07. The follow-up of the
  // change brings the end to 3 too, since such a small slant can't be meant.
  const led = edit(doc, (_, { shapes }) => {
    const begin = { x: 4, y: 3 };
    Object.assign(shapes.new!, { begin, route: [begin, { ...shapes.new!.end! }] });
  });
  expect(led.shapes.new!.end).toEqual({ x: 7, y: 3 });
});

test('a wall that is led to a corner a little beside its level stays level: its other end slides', () => {
  const doc = drawing({
    left: line([1, 1], [1, 5], wall()),
    beside: line([-1, 3], [1, 3], wall()),
    right: line([5, 1], [5, 5], wall()),
    new: line([2, 3.05], [5, 3.05], wall()),
    leaning: line([2, 4.5], [5, 4.5], wall()),
  });
  // The beginning is moved alone, and the level of the other end tells whether the wall was
  // straightened. From 3.05 the end slides along the right wall to 3; at 4.5 it is so far off that
  // the slant is taken as meant.
  const led = (id: string, y: number) => {
    const begin = { x: 1, y };
    const page = edit(doc, (_, { shapes }) => {
      const { end } = shapes[id]!;
      Object.assign(shapes[id]!, { begin, route: [begin, { ...end! }] });
    });
    return page.shapes[id]!.end!.y;
  };
  expect([led('new', 3), led('leaning', 3)]).toEqual([3, 4.5]);
});

describe('converting', () => {
  // The store outlives a test, so each one gets a fresh drawing. That also starts the undo labels
  // anew, which the tests rely on when they expect a single label.
  beforeEach(() => {
    store.setDoc(
      drawing({
        rect: box(3, 3, 2, 1, 'Kitchen'),
        bent: line([5, 1], [6, 2], {
          route: [
            { x: 5, y: 1 },
            { x: 6, y: 1 },
            { x: 6, y: 2 },
          ],
        }),
        round: box(8, 3, 2, 2, { geom: { t: 'preset', p: 'ellipse' } }),
        note: box(1, 6, 1, 1, { geom: { t: 'none' }, text: textOf('Note') }),
      }),
    );
  });
  // The command leaves the new walls selected, and this reads them from there. It throws if
  // anything but a wall is among them, so it checks the kind as well.
  const walls = () => store.selShapes.map(({ sol }) => sol!.wall!.t);

  // One wall is made for each straight piece of the outline: four for the rectangle and two for
  // the bent line. A space needs a closed outline, so the open line goes away although "space" was
  // asked for, whereas "retain" leaves the rectangle as it was.
  test.each([
    ['rect', 'retain', 4, true],
    ['bent', 'space', 2, false],
    ['rect', 'delete', 4, false],
  ])('%s and "%s" gives walls along it', (id, orig, count, stays) => {
    store.select([id]);
    run('convertToWalls', { t: 0.2, orig });
    expect([walls(), Boolean(store.docPage.shapes[id])]).toEqual([Array(count).fill(0.2), stays]);
    expect(store.undoLabels()).toEqual(['Convert to Walls']);
  });

  test('a rectangle becomes a space that tells its area, below its walls', () => {
    store.select(['rect']);
    run('convertToWalls', { orig: 'space' });
    const { sol, text, w, h, data } = store.docPage.shapes.rect!;
    // A run with a field is told by the type of the field and any other by its text, so this reads
    // as the name followed by a measured area.
    expect([sol!.space, text!.paras.map(({ runs }) => runs[0]!.f?.type ?? runs[0]!.t)]).toEqual([
      true,
      ['Kitchen', 'area'],
    ]);
    // The walls stand on the old outline and take half their thickness from each side of the
    // floor: 2 - 0.125 = 1.875 and 1 - 0.125 = 0.875. Their product is about 1.64, shown as 1.6.
    expect([w, h, data!.map(field => [field.key, shownData(field)])]).toEqual([
      1.875,
      0.875,
      [
        ['Name', 'Kitchen'],
        ['Area', '1.6 sq. in.'],
        ['Department', ''],
      ],
    ]);
    // The space must be first in `root`, which puts it at the bottom, so that it doesn't cover the
    // walls. No thickness was passed, so the usual 0.125 is used.
    expect([store.docPage.root[0], walls()[0], store.toast?.text]).toEqual(['rect', 0.125, 'Made 4 walls.']);
  });

  test('rooms side by side share the wall between them, and a door opens into the room', () => {
    store.setDoc(drawing({ a: box(2, 2, 2, 2), b: box(4, 2.5, 2, 3) }));
    store.select(['a', 'b']);
    run('convertToWalls', { orig: 'delete' });
    // The rooms meet on x = 3, where one side runs from y = 1 to 3 and the other from 1 to 4. A
    // single wall of length 3 must be left there, not two on top of each other. The filter picks
    // the upright walls by their width, which is next to nothing.
    const upright = store.selShapes.filter(({ w }) => w < 0.01).map(({ x, y, h }) => [r(x), r(y), r(h)]);
    expect(upright.sort()).toEqual([
      [1, 1, 2],
      [3, 1, 3],
      [5, 1, 3],
    ]);
    // The door is dropped on the upper wall of the first room, where it could open either way. Its
    // bounds must begin at the wall and end above y = 3, so the swing lies inside.
    dropMaster(builtinMaster('fp.door')!, { x: 2, y: 1 });
    expect(store.primary!.sol!.inWall).toBeDefined();
    const { x, y, w, h } = shapeBounds(store.docPage, store.primary!);
    expect([y >= 0.99, y + h < 3, x > 1, x + w < 3]).toEqual([true, true, true, true]);
  });

  test('new walls meet thicker ones that are there at their middle lines, and stand nowhere twice', () => {
    // This hides the helper of the same name: it takes two points and a thickness of 0.3, so the
    // faces lie 0.15 beside the middle lines.
    const wall = (from: [number, number], to: [number, number]) => line(from, to, { sol: { wall: { t: 0.3 } } });
    store.setDoc(
      drawing({
        top: wall([1, 1], [9, 1]),
        left: wall([1, 1], [1, 5]),
        bottom: wall([1, 5], [9, 5]),
        // As the mouse draws them: from the outer face to the inner one, and leaning from a face.
        partition: line([5, 0.85], [5, 4.85]),
        leaning: line([6, 1.15], [7, 2.15]),
        box: box(2.325, 2.325, 2.35, 2.35, 'Store'),
      }),
    );
    store.select(['partition', 'leaning']);
    run('convertToWalls', { orig: 'delete' });
    // The partition went from face to face and now goes from y = 1 to 5, the middle lines. The
    // leaning wall is led back along its own direction: rising 0.15 from y = 1.15 to 1 takes it
    // 0.15 to the left, so it begins at 5.85 and keeps its slant.
    expect(store.selShapes.map(({ begin, end }) => [begin!, end!].flatMap(({ x, y }) => [r(x), r(y)]))).toEqual([
      [5, 1, 5, 5],
      [5.85, 1, 7, 2.15],
    ]);
    store.select(['box']);
    run('convertToWalls', { orig: 'space' });
    // The box reaches from 1.15 to 3.5, with its left and upper sides on the inner faces of walls
    // that are there. So just two walls are new, and each runs on to the middle line at 1: 3.5 - 1
    // = 2.5.
    expect(store.selShapes.map(({ w, h }) => [r(w), r(h)])).toEqual([
      [0, 2.5],
      [2.5, 0],
    ]);
    const { x, y, w, h } = shapeBounds(store.docPage, store.docPage.shapes.box!);
    // The space begins at the faces of the thick walls, 1.15, and ends at those of the new ones:
    // 3.5 - 0.0625 = 3.4375, rounded to 3.438. A single undo then has to take back the space too.
    expect([x, y, x + w, y + h].map(r)).toEqual([1.15, 1.15, 3.438, 3.438]);
    store.undo();
    expect(store.docPage.shapes.box!.sol?.space).toBeUndefined();
  });

  test('a circle is followed in short pieces, and what has no outline stays', () => {
    store.select(['round', 'note']);
    run('convertToWalls', { orig: 'delete' });
    // This is the distance of each wall's middle from the centre of the circle, whose radius is 1.
    // The middle of a chord over an angle a lies at cos(a / 2), so more than 0.95 means that no
    // piece spans more than about 36 degrees.
    const far = store.selShapes.map(({ begin, end }) =>
      Math.hypot((begin!.x + end!.x) / 2 - 8, (begin!.y + end!.y) / 2 - 3),
    );
    expect(Math.min(...far)).toBeGreaterThan(0.95);
    expect(store.docPage.shapes.note).toBeDefined();
  });
});

test('thicknesses are those of real walls only where there is a drawing scale', () => {
  const thickness = (page: Partial<Page>) => {
    store.setDoc(drawing({ a: line([1, 1], [3, 1]) }, page));
    store.select(['a']);
    run('convertToWalls', {});
    // The thickness on the page is turned into the units of the drawing. With a quarter inch to
    // the foot, 0.5 ft are 0.125 in on the page; with 1.27 m to the inch, 0.15 m are about 0.118
    // in. Without a scale the factor is 1.
    return r(store.primary!.sol!.wall!.t! * (page.scale ? page.scale.drawing / page.scale.page : 1));
  };
  expect(thickness({})).toBe(0.125);
  expect(thickness({ scale: { page: 0.25, drawing: 1, unit: 'ft' } })).toBe(0.5);
  expect(thickness({ scale: { page: 1, drawing: 1.27, unit: 'm' } })).toBe(0.15);
});

/** The place and size of what is clear in a room with walls of the usual thickness. */
const clear = (x: number, y: number, w: number, h: number) => [x, y, w - 0.125, h - 0.125];

test('a space dropped into a room fills it, names and measures it, and goes along', () => {
  // The name starts out on the room. After the drop the space must carry it and the room none, or
  // it would be shown twice.
  store.setDoc(drawing({ room: box(4, 4, 4, 3, { ...room(), text: textOf('Kitchen') }) }));
  dropMaster(builtinMaster('fp.space')!, { x: 3, y: 4.5 });
  const id = store.sel[0]!;
  const size = () => {
    const { x, y, w, h } = store.docPage.shapes[id]!;
    return [x, y, w, h];
  };
  const { text } = store.docPage.shapes[id]!;
  expect([text!.paras.map(({ runs }) => runs[0]!.f?.type ?? runs[0]!.t), size()]).toEqual([
    ['Kitchen', 'area'],
    clear(4, 4, 4, 3),
  ]);
  expect([store.docPage.shapes.room!.text, store.docPage.root[0]]).toEqual([undefined, id]);
  expect(store.undoLabels()).toEqual(['Drop Space']);
  // The space isn't resized here: it follows the room from 4 to 6 in width and keeps half a wall
  // clear on each side.
  store.exec('Widen', (_, page) => resizeShape(page, page.shapes.room!, 6, 3, { x: 5, y: 4 }));
  expect(size()).toEqual(clear(5, 4, 6, 3));
  // A space that is moved on its own no longer goes along. It is taken from x = 5 to 6, and when
  // the room goes down by 1 afterwards the space is still at y = 4.
  store.exec('Move', (_, page) => moveShapes(page, [id], 1, 0));
  store.exec('Move', (_, page) => moveShapes(page, ['room'], 0, 1));
  expect(size()).toEqual(clear(6, 4, 6, 3));
});

test('a room has its area between its walls as a number, in the unit of the page, until somebody types another one', () => {
  store.setDoc(drawing({}, { scale: { page: 1 / 2.54, drawing: 0.5, unit: 'm' } }));
  dropMaster(builtinMaster('fp.room')!, { x: 4, y: 4 });
  dropMaster(builtinMaster('fp.lRoom')!, { x: 4, y: 8 });
  const [room, bent] = Object.keys(store.docPage.shapes);
  const area = () => store.docPage.shapes[room!]!.data!.find(({ key }) => key === 'Area')!;
  // At this scale one inch on the page is 2.54 × 0.5 = 1.27 m, so sizes can be given in metres.
  const resize = (w: number, h: number) =>
    store.exec('Size', (_, page) => resizeShape(page, page.shapes[room!]!, w / 1.27, h / 1.27));
  resize(5, 4);
  // Walls of 0.15 m leave 4.85 × 3.85 = 18.6725 m², which is stored as 18.67. When the scale
  // doubles, the page stays as it is and the area becomes four times as large, 74.69.
  expect([area().value, shownData(area())]).toEqual(['18.67', '18.67 m²']);
  store.exec('Scale', (_, page) => {
    page.scale = { page: 1 / 2.54, drawing: 1, unit: 'm' };
  });
  expect(area().value).toBe('74.69');
  // The corner that it lacks counts neither.
  const { w, h } = store.docPage.shapes[bent!]!;
  expect(areaOf(store.doc, store.docPage.shapes[bent!]!)).toBeLessThan(0.8 * w * h);
  // A value that differs from the measured one counts as typed by somebody. The resize after it
  // would give another area, and 70 has to survive that.
  store.exec('Type', (_, page) => {
    page.shapes[room!]!.data!.find(({ key }) => key === 'Area')!.value = '70';
  });
  resize(6, 4);
  expect(area().value).toBe('70');
});

test('the areas of rooms add up: walls around several spaces have none of their own', () => {
  // The room is dropped around a wall that already divides it. It tells an area of its own until a
  // space measures one part of it; then the floor would be counted twice in a sum, so the field
  // moves from the walls to the space.
  store.setDoc(drawing({ middle: line([4, 1], [4, 9], wall()) }));
  dropMaster(builtinMaster('fp.room')!, { x: 4, y: 5 });
  const [around] = store.sel;
  const hasArea = (id: string) => store.docPage.shapes[id]!.data!.some(({ key }) => key === 'Area');
  expect(hasArea(around!)).toBe(true);
  dropMaster(builtinMaster('fp.space')!, { x: 3.5, y: 5 });
  expect([hasArea(around!), hasArea(store.sel[0]!)]).toEqual([false, true]);
});

test('a name typed over a space leaves its area', () => {
  const text = { paras: [...textOf('Space').paras, { runs: [{ t: '', f: { type: 'area' as const } }] }] };
  const doc = drawing({ a: box(2, 2, 1, 1, { text, sol: { space: true } }) });
  const typed = (name: string) =>
    edit(doc, (_, page) => {
      page.shapes.a!.text = textOf(name);
    }).shapes.a!.text!.paras.length;
  // Typing another name replaces all the text, and the paragraph with the area is put back, which
  // makes two. Where the name is the same as before and just the area is gone, somebody deleted
  // the area, so one paragraph is left.
  expect([typed('Kitchen'), typed('Space')]).toEqual([2, 1]);
});

test('a space takes the name of a room that stands across, too', () => {
  store.setDoc(drawing({ room: box(4, 4, 4, 3, { ...room(), angle: 90, text: textOf('Kitchen') }) }));
  dropMaster(builtinMaster('fp.space')!, { x: 4, y: 4.5 });
  // The line break at the end belongs to the second paragraph, which holds the area field and has
  // no plain text of its own.
  expect([store.primary!.angle, plainTextOf(store.primary)]).toEqual([90, 'Kitchen\n']);
});

test('a space dropped between walls fills what they divide off, and follows them', () => {
  // The flat reaches from (1, 1) to (9, 7). The stub ends in the open and divides nothing off, and
  // the three walls to the right of the flat leave gaps between them, so a space dropped there
  // finds no closed floor.
  store.setDoc(
    drawing({
      flat: box(5, 4, 8, 6, { ...room(), text: textOf('Flat 3') }),
      middle: line([4, 1], [4, 7], wall()),
      cross: line([4, 3], [9, 3], wall()),
      stub: line([6, 3], [6, 5], wall()),
      above: line([10, 1], [13, 1], wall()),
      beside: line([14, 0], [14, 9], wall()),
      below: line([10, 8], [13, 8], wall()),
    }),
  );
  const put = (x: number, y: number) => {
    dropMaster(builtinMaster('fp.space')!, { x, y });
    return store.sel[0]!;
  };
  const size = (id: string) => {
    const { x, y, w, h } = store.docPage.shapes[id]!;
    return [x, y, w, h];
  };
  // The order matters to the checks below, which name the spaces by these variables. The last one
  // has no room to fill and keeps the size of its master, 3 by 2.5, where it was dropped.
  const [left, small, open, outside] = [put(2, 5), put(8, 2), put(8, 6), put(11, 4)];
  expect([left, small, open, outside].map(size)).toEqual([
    clear(2.5, 4, 3, 6),
    clear(6.5, 2, 5, 2),
    clear(6.5, 5, 5, 4),
    [11, 4, 3, 2.5],
  ]);
  expect(plainTextOf(store.docPage.shapes.flat)).toBe('Flat 3');
  store.exec('Move', (_, page) => moveShapes(page, ['middle'], 1, 0));
  // The wall goes from x = 4 to 5, so the left space is 4 wide between middle lines and the small
  // one 9 - 5 = 4. Widening the flat to x = 10 then gives the small one its 5 back.
  expect([left, small].map(size)).toEqual([clear(3, 4, 4, 6), clear(7, 2, 4, 2)]);
  store.exec('Widen', (_, page) => resizeShape(page, page.shapes.flat!, 9, 6, { x: 5.5, y: 4 }));
  expect(size(small)).toEqual(clear(7.5, 2, 5, 2));
  // As with lengths that are typed: first one end, then the other.
  for (const end of ['begin', 'end'] as const) {
    // Between the two steps the wall leans, and the spaces have to come out of that as rectangles
    // again. At x = 4.5 they are 3.5 and 5.5 wide between middle lines. The route gets copies of
    // the points, so it doesn't share objects with the ends.
    store.exec('Move End', (_, page) => {
      const middle = page.shapes.middle!;
      middle[end] = { ...middle[end]!, x: 4.5 };
      middle.route = [middle.begin!, middle.end!].map(point => ({ ...point }));
    });
  }
  expect([left, small].map(size)).toEqual([clear(2.75, 4, 3.5, 6), clear(7.25, 2, 5.5, 2)]);
});

describe('rooms that become one', () => {
  /** A house from (1, 1) to (9, 5) with a wall at x = 4, and a name on both sides of it. */
  const open = (further: Parameters<typeof drawing>[0] = {}) => {
    store.setDoc(drawing({ house: box(5, 3, 8, 4, room()), middle: line([4, 1], [4, 5], wall()), ...further }));
    const [lab, other] = [2, 7].map(x => {
      dropMaster(builtinMaster('fp.space')!, { x, y: 3 });
      return store.sel[0]!;
    });
    return { lab: lab!, other: other! };
  };
  const remove = (...ids: string[]) => store.exec('Delete', (_, page) => deleteShapes(page, ids));
  const size = (id: string) => [r(store.docPage.shapes[id]!.w), r(store.docPage.shapes[id]!.h)];
  // The house is 8 by 4 and the wall stands 3 from its left side; each width and height loses
  // 0.125 to the walls around it.
  const [whole, left, right] = [
    [7.875, 3.875],
    [2.875, 3.875],
    [4.875, 3.875],
  ];

  test('belong to the name that is left, in whatever order the others are deleted', () => {
    // "other" stands for the space on the right, whose id is known only after the drop. The last
    // entry deletes both in one step, where the result must not depend on which of them is looked
    // at first.
    for (const steps of [[['middle'], ['other']], [['other'], ['middle']], [['middle', 'other']]]) {
      const { lab, other } = open();
      for (const ids of steps) remove(...ids.map(id => (id === 'other' ? other : id)));
      expect(size(lab), steps.join()).toEqual(whole);
    }
  });

  test('are shared by two names as before, and that is told', () => {
    for (const change of [
      () => remove('middle'),
      () => store.exec('Move', (_, page) => moveShapes(page, ['middle'], 8, 0)),
      () => store.exec('Move', (_, page) => moveShapes(page, ['middle'], 5, 0)),
      () => store.exec('Move', (_, page) => moveShapes(page, ['middle'], 0, 6)),
    ]) {
      const { lab, other } = open();
      // An earlier step may have left a toast, and the check must see the one that this change
      // gives.
      store.toast = null;
      change();
      // Taken to x = 12 or below the house, or laid on the right wall at x = 9, the wall divides
      // nothing any more, just as if it were deleted. Two names then claim one floor, and each
      // keeps what it had instead of one swallowing the other.
      expect([size(lab), size(other)]).toEqual([left, right]);
      expect(store.toast).toMatchObject({ text: expect.stringContaining('2 names are in one room') });
    }
  });

  test('leave the floor of a deleted name to its neighbour while several are left', () => {
    const { lab, other } = open({ second: line([6, 1], [6, 5], wall()) });
    dropMaster(builtinMaster('fp.space')!, { x: 5, y: 3 });
    const between = store.sel[0]!;
    remove('middle', 'second', between);
    // Three spaces become two: the floor between x = 4 and 6 goes to the left one, which is now 5
    // - 0.125 = 4.875 wide. When the second name goes as well, just one is left and it gets the
    // whole house.
    expect([size(lab), size(other)]).toEqual([
      [4.875, 3.875],
      [2.875, 3.875],
    ]);
    remove(other);
    expect(size(lab)).toEqual(whole);
  });

  test('stay two while the wall between them is hidden', () => {
    const { lab, other } = open();
    // A hidden wall still divides the floor, so deleting the other name gives the remaining one
    // nothing. Showing the wall again thus finds the spaces as they were.
    store.exec('Hide', (_, page) => void Object.assign(page.shapes.middle!, { hidden: true }));
    remove(other);
    expect(size(lab)).toEqual(left);
  });
});

test('spaces between leaning walls and in bent rooms have the outline of the floor, and follow it', () => {
  const ends: [number, number][] = [
    [11, 1],
    [15, 1],
    [15, 3],
    [13, 3],
    [13, 5],
    [11, 5],
  ];
  // Each wall leads from one corner to the next, and the remainder leads the sixth back to the
  // first. The names a to f are used further down, where b, c and d are moved.
  const bent = ends.map((end, i) => ['abcdef'[i]!, line(end, ends[(i + 1) % 6]!, wall())] as const);
  store.setDoc(
    drawing({ house: box(5, 4, 8, 6, room()), leaning: line([4, 1], [6, 7], wall()), ...Object.fromEntries(bent) }),
  );
  const put = (x: number, y: number) => {
    dropMaster(builtinMaster('fp.space')!, { x, y });
    return store.sel[0]!;
  };
  const ids = [put(2, 4), put(8, 4), put(14, 2)];
  // A name that was beside the floor that is left goes onto it.
  store.exec('Name', (_, page) => {
    page.shapes[ids[1]!]!.textBlock = { x: 0, y: 0, w: 0.02, h: 0.1 };
  });
  const areas = () => ids.map(id => Number(areaOf(store.doc, store.docPage.shapes[id]!).toFixed(2)));
  // A level cut through the leaning wall is longer than its thickness: the wall goes 2 across in 6
  // down, a third, which gives 0.125 × √(1 + 1/9). Its middle passes through that of the house, so
  // both floors have the same area.
  const band = 0.125 * Math.hypot(1, 1 / 3);
  const half = (5.875 * (7.875 - band)) / 2;
  // The bent floor is taken as two rectangles: the upper one is 3.875 by 1.875, and the part below
  // it is 1.875 wide and 2 high.
  const areaOfBent = 3.875 * 1.875 + 1.875 * 2;
  expect(areas()).toEqual([half, half, areaOfBent].map(area => Number(area.toFixed(2))));
  const move = (dx: number, dy: number) => store.exec('Move', (_, page) => moveShapes(page, ['leaning'], dx, dy));
  // Moving the wall 1 to the right adds a strip 1 wide and 5.875 high to the left floor. The
  // narrow text block that was set on the other space must be replaced by this step too.
  move(1, 0);
  expect(areas()[0]).toBeCloseTo(half + 5.875, 1);
  expect(store.docPage.shapes[ids[1]!]!.textBlock?.w).not.toBe(0.02);
  // A dimension along a face of the wall goes with it.
  const corners = () => vertexPolylines(store.doc, store.docPage, store.docPage.shapes[ids[0]!]!)[0]!.pts;
  // The left corners of this floor lie at x = 1.0625, so those beyond 2 are the two ends of the
  // leaning face. The dimension is drawn between them and has to lie on them again after the wall
  // has moved.
  const face = () => corners().filter(({ x }) => x > 2);
  store.exec('Measure', (_, page) => {
    const [a, b] = face() as [Point, Point];
    page.shapes.dim = line([a.x, a.y], [b.x, b.y], { sol: { dim: { kind: 'aligned' } } })('dim', page);
    page.root.push('dim');
  });
  move(0.5, 0);
  const { begin, end } = store.docPage.shapes.dim!;
  expect([begin, end]).toEqual(face().map(({ x, y }) => ({ x: expect.closeTo(x, 6), y: expect.closeTo(y, 6) })));
  move(-0.5, 0);
  const moved = areas();
  // Where there is a gap, neither takes the whole house; they are as they should be when it is closed.
  move(0, 1);
  expect(areas()).toEqual(moved);
  move(-1, -1);
  expect(areas()[0]).toBeCloseTo(half, 1);
  dropMaster(builtinMaster('fp.door')!, { x: 12, y: 3.05 });
  // The walls b, c and d go 1 to the right, so the bent floor gets 1 wider along its whole inner
  // height of 3.875. The door, dropped on the floor to the left of wall c, must not spoil the
  // outline.
  store.exec('Widen', (_, page) => moveShapes(page, ['b', 'c', 'd'], 1, 0));
  expect(areas()[2]).toBeCloseTo(areaOfBent + 3.875, 1);
});

test('a space goes into the niche beside a thicker wall', () => {
  store.setDoc(
    drawing({
      top: line([1, 1], [5, 1], wall(0.1)),
      left: line([1, 1], [1, 5], wall(0.1)),
      bottom: line([1, 5], [5, 5], wall(0.1)),
      thin: line([5, 1], [5, 3], wall(0.1)),
      thick: line([5, 3], [5, 5], wall(0.3)),
    }),
  );
  dropMaster(builtinMaster('fp.space')!, { x: 3, y: 3 });
  // The thick wall reaches above its end by half its thickness at most.
  const area = areaOf(store.doc, store.primary!);
  // The thin walls alone would leave 3.9 by 3.9. The face of the thick one stands 0.1 further in,
  // from y = 3, or up to 0.15 above it, down to 4.95, so it takes a strip between 1.95 and 2.1
  // long. A plain rectangle would miss the niche and lose more.
  expect(area).toBeGreaterThan(3.9 * 3.9 - 0.1 * 2.11);
  expect(area).toBeLessThan(3.9 * 3.9 - 0.1 * 1.94);
});

test('a room that a wall has divided leaves its other half to a new space', () => {
  store.setDoc(drawing({ hall: box(5, 4, 8, 6, room()) }));
  const put = (x: number) => {
    dropMaster(builtinMaster('fp.space')!, { x, y: 4 });
    return store.sel[0]!;
  };
  const size = (id: string) => [store.docPage.shapes[id]!.x, store.docPage.shapes[id]!.w];
  const hall = put(3);
  store.exec('Wall', (_, page) => {
    page.shapes.middle = line([4, 1], [4, 7], wall())('middle', page);
    page.root.push('middle');
  });
  // By now the first space has withdrawn to the larger half, from x = 4 to 9, although it was
  // dropped at x = 3. That leaves the part from 1 to 4 free for this one.
  const small = put(2);
  expect([hall, small].map(size)).toEqual([
    [6.5, 4.875],
    [2.5, 2.875],
  ]);
});

describe('a named room that a new wall divides', () => {
  const areaAfter = (...steps: ((page: Page) => void)[]) => {
    store.setDoc(drawing({ hall: box(5, 4, 8, 6, room()) }));
    dropMaster(builtinMaster('fp.space')!, { x: 5, y: 4 });
    const [id] = store.sel;
    // Each step is a change of its own, so the follow-up runs after each and sees the states in
    // between, like a wall with one end in the open.
    for (const step of steps) store.exec('Wall', (_, page) => step(page));
    return r(areaOf(store.doc, store.docPage.shapes[id!]!));
  };
  const put = (from: [number, number], to: [number, number]) => (page: Page) => {
    page.shapes.new = line(from, to, wall())('new', page);
    // The same id is used again, so a later call replaces the wall instead of adding one. It may
    // be listed in `root` just once.
    if (!page.root.includes('new')) page.root.push('new');
  };
  const widen = (page: Page) => resizeShape(page, page.shapes.hall!, 9, 6, { x: 5.5, y: 4 });
  // The hall is 6 high between middle lines, so each part is 5.875 high. In the first case the
  // wall at x = 4 leaves parts 3 and 5 wide, and the larger counts: (5 - 0.125) × 5.875.
  const part = (width: number) => r((width - 0.125) * 5.875);

  test.each([
    ['at once', [put([4, 1], [4, 7])], part(5)],
    ['by one end after the other', [put([4, 3], [4, 5]), put([4, 1], [4, 5]), put([4, 1], [4, 7])], part(5)],
    ['by a wall that stood free', [put([3, 4], [5, 4]), widen, put([4, 1], [4, 7]), widen], part(6)],
    ['not, and is widened', [put([5, 3], [5, 5]), widen], part(9)],
    [
      'not, as an older drawing has it',
      [
        put([4, 1], [4, 4]),
        ({ shapes }) => {
          const space = Object.values(shapes).find(({ sol }) => sol?.space)!;
          // The outline is put back to a plain rectangle, although a wall reaches into the floor.
          // The next change has to cut the wall out: it runs from the inner face at 1.0625 to half
          // a thickness past its end, 4.0625, and so takes 0.125 × 3.
          space.geom = { t: 'preset', p: 'rect' };
        },
        widen,
      ],
      r(8.875 * 5.875 - 0.125 * 3),
    ],
    ['and becomes one again', [put([4, 1], [4, 7]), page => deleteShapes(page, ['new'])], part(8)],
  ])('keeps the larger part: %s', (_, steps, area) => {
    expect(areaAfter(...steps)).toBe(area);
  });
});

test('a dimension from corner to corner measures on when the room is widened', () => {
  const dim = { sol: { dim: { kind: 'aligned' as const } } };
  const doc = drawing({
    room: box(3, 2.5, 4, 3, room()),
    d: line([1, 4], [5, 4], dim),
    free: line([1, 5], [5, 5], dim),
    desk: box(9, 2, 2, 1),
    deep: line([8, 1.5], [8, 2.5], dim),
  });
  const taller = edit(doc, (_, draft) => resizeShape(draft, draft.shapes.desk!, 2, 3));
  // The dimension lay along the left side of the desk from corner to corner, so it becomes 3 long
  // with it. The one called `free` has its ends 1 below the room's corners and must remain the
  // very same object.
  expect(taller.shapes.deep!.h).toBe(3);
  const page = edit(doc, (_, draft) => resizeShape(draft, draft.shapes.room!, 6, 3, { x: 4, y: 2.5 }));
  expect([page.shapes.d!.begin, page.shapes.d!.end, page.shapes.d!.w]).toEqual([{ x: 1, y: 4 }, { x: 7, y: 4 }, 6]);
  expect(page.shapes.free).toBe(doc.pages[0]!.shapes.free);
});

test('a dimension between the faces of walls measures there when they are moved or made thicker', () => {
  const dim = { sol: { dim: { kind: 'aligned' as const } } };
  const doc = drawing({
    room: box(3, 2.5, 4, 3, room()),
    inside: line([1.0625, 1.0625], [4.9375, 1.0625], dim),
    outside: line([0.9375, 4.0625], [5.0625, 4.0625], dim),
  });
  // The inner one is shorter than the room by one thickness and the outer one longer by one. At a
  // width of 6 that is 5.875 and 6.125; at a width of 4 with walls of 0.25 it is 3.75 and 4.25.
  const lengths = ({ shapes }: Page) => [r(shapes.inside!.w), r(shapes.outside!.w)];
  const wide = edit(doc, (_, draft) => resizeShape(draft, draft.shapes.room!, 6, 3, { x: 4, y: 2.5 }));
  expect(lengths(wide)).toEqual([5.875, 6.125]);
  const thick = edit(doc, (_, draft) => {
    draft.shapes.room!.sol = { wallRoom: { t: 0.25 } };
  });
  expect(lengths(thick)).toEqual([3.75, 4.25]);
});

test('rooms of a floor that stands askew follow their walls', () => {
  const walls = Object.entries({ l: [1, 1, 1, 4], r: [7, 1, 7, 4], t: [1, 1, 7, 1], b: [1, 4, 7, 4], m: [4, 1, 4, 4] });
  const lines = walls.map(([id, [x, y, x2, y2]]) => [id, line([x!, y!], [x2!, y2!], wall(0.1))]);
  store.setDoc(drawing(Object.fromEntries(lines)));
  dropMaster(builtinMaster('fp.space')!, { x: 2, y: 2 });
  const { id } = store.primary!;
  store.exec('Turn', (_, page) => rotateShapes(page, [...page.root], -30));
  // The move is 1 along the floor's own x direction after the turn. So the space grows from 2.9 to
  // 3.9 in its own width while its height stays, and its angle of -30 is kept as 330.
  store.exec('Move', (_, page) => moveShapes(page, ['m'], Math.cos(Math.PI / 6), Math.sin(Math.PI / 6)));
  const { w, h, angle } = store.docPage.shapes[id]!;
  expect([r(w), r(h), angle]).toEqual([3.9, 2.9, 330]);
});

test('the points of a baseline dimension stay at their walls', () => {
  const dim = { kind: 'baseline', axis: 'x', style: 'arch', marks: [0.4875, 0.75, 0.8] } as const;
  const doc = drawing({
    room: box(5, 3, 8, 4, room()),
    middle: line([5, 1], [5, 5], wall(0.2)),
    slanted: line([7, 1], [7.4, 5], wall(0.2)),
    over: line([1, 5], [9, 5], { sol: { dim: { ...dim, marks: [...dim.marks] } } }),
  });
  // The marks are fractions of the dimension's length, which is 8 from x = 1. The first lies at 1
  // + 0.4875 × 8 = 4.9, the left face of the middle wall; moved by 1 it is 4.9 / 8 = 0.6125. In
  // the room widened to 10 the same point is 3.9 / 10 = 0.39, so the fractions change to keep the
  // points where they are.
  const marks = (change: (page: Page) => void) => edit(doc, (_, page) => change(page)).shapes.over!.sol!.dim!.marks;
  expect(marks(page => moveShapes(page, ['middle'], 1, 0))).toEqual([0.6125, 0.75, 0.8]);
  expect(marks(page => resizeShape(page, page.shapes.room!, 10, 4, { x: 6, y: 3 }))).toEqual([0.39, 0.6, 0.64]);
  expect(marks(page => moveShapes(page, ['room', 'middle'], 1, 0))).toEqual([0.4875, 0.75, 0.8]);
  // The slanted wall meets the dimension's line at x = 7.4, the mark at 0.8, which goes to 6.4 and
  // so to 0.675. The mark at 0.75 is level with its far end, away from that line, and stays.
  expect(marks(page => moveShapes(page, ['slanted'], -1, 0))).toEqual([0.4875, 0.75, 0.675]);
});

test('in a full room its name stands close to the furniture rather than under it', () => {
  const doc = drawing({
    room: box(4, 3, 6, 4, { ...room(), text: textOf('1.20') }),
    upper: box(4, 2.4375, 5.9, 2.875),
    lower: box(9, 9, 5.9, 0.75),
  });
  // A gap of 0.25 in.
  const page = edit(doc, (_, { shapes }) => void Object.assign(shapes.lower!, { x: 4, y: 4.5 }));
  const { y, h } = page.shapes.room!.textBlock!;
  // The block is given in fractions of the room, which begins at y = 1 and is 4 high. The
  // furniture leaves the gap from 3.875 to 4.125, so the middle of the name must be near 4.
  expect(Math.abs(1 + 4 * (y + h / 2) - 4)).toBeLessThan(0.05);
});

test('the name of a room stands on what is free of it, beside the arms of a desk, or where least is covered', () => {
  const scale = { page: 1 / 2.54, drawing: 1, unit: 'm' } as const;
  const placed = (more: Parameters<typeof drawing>[0]) => {
    const all = { room: box(2, 2, 2, 2, { ...room(0.05), text: textOf('1.01') }), ...more };
    const doc = drawing(all, { w: 11, h: 8, scale });
    // The last piece starts outside the room and is moved in here, because a name is placed in the
    // follow-up of a change and not when the drawing is made.
    const page = edit(doc, (_, { shapes }) => void Object.assign(shapes.last!, { x: 2 }));
    return textOnPage(doc, page, page.shapes.room!)!;
  };
  const corner: Shape['geom'] = {
    t: 'path',
    paths: [
      {
        segs: polylineToSegs(
          [
            [0, 0],
            [1, 0],
            [1, 0.2],
            [0.2, 0.2],
            [0.2, 1],
            [0, 1],
          ].map(([x, y]) => ({ x: x!, y: y! })),
          true,
        ),
        fill: true,
        stroke: true,
      },
    ],
  };
  const beside = placed({ last: box(9, 2, 1.9, 1.9, { geom: corner }) });
  // The arms of the desk are a fifth of 1.9 wide and begin at 1.05, so they end at 1.43. The name
  // fits in the angle between them, which a test against the desk's whole box would call covered.
  expect([beside.x > 1.43, beside.y > 1.43]).toEqual([true, true]);
  // Between two cupboards is a gap of a quarter of an inch, off the middle.
  const between = placed({ upper: box(2, 1.42, 1.9, 0.74), last: box(9, 2.51, 1.9, 0.94) });
  expect([between.y >= 1.79, between.y + between.h <= 2.04]).toEqual([true, true]);
  const full = placed({ upper: box(2, 1.45, 1.9, 0.85), last: box(9, 2.5, 1.9, 1) });
  // Here the gap runs from 1.875 to 2 and is too low for the name. It goes across the gap's
  // middle, about 1.94, where the least of it lies on the furniture.
  expect(Math.abs(full.y + full.h / 2 - 1.94)).toBeLessThan(0.06);
});

test('the name of a room stands beside the furniture, unless somebody moved it', () => {
  const doc = drawing({ room: box(4, 3, 6, 4, { ...room(), text: textOf('Office') }), desk: box(10, 10, 2, 1) });
  // This hands back a whole document, so steps can be chained: what one change did to the name is
  // there when the next begins.
  const put = (from: Doc, x: number, y: number): Doc => ({
    ...from,
    pages: [edit(from, (_, draft) => void Object.assign(draft.shapes.desk!, { x, y }))],
  });
  const block = ({ pages: [page] }: Doc) => page!.shapes.room!.textBlock;
  const inTheWay = put(doc, 4, 3);
  const [top, bottom] = [block(inTheWay)!.y, block(inTheWay)!.y + block(inTheWay)!.h].map(part => 1 + 4 * part);
  expect(bottom! <= 2.5 || top! >= 3.5).toBe(true);
  // With the desk out of the way the block is removed again, so the name returns to its usual
  // place. A block set by hand is left alone, as the next lines check.
  expect(block(put(inTheWay, 10, 10))).toBeUndefined();
  const moved = { x: 0, y: 0, w: 0.5, h: 0.2 };
  const own = edit(doc, (_, draft) => void Object.assign(draft.shapes.room!, { textBlock: moved }));
  expect(block(put({ ...doc, pages: [own] }, 4, 3))).toEqual(moved);
  const tipped = edit({ ...doc, pages: [own] }, (_, page) => rotateShapes(page, ['room'], 90));
  expect(tipped.shapes.room!.textBlock!.angle).toBe(270);
  // Below the desk lies the left of a room that was turned; its name stays level.
  const turned = { ...doc, pages: [edit(doc, (_, page) => rotateShapes(page, ['room'], 90))] };
  const { x, w, angle } = block(put(turned, 4, 2.5))!;
  expect([x + w / 2 < 0.5, angle]).toEqual([true, 270]);
  // The desk is made as high as the room and put left of its middle, which leaves 1.5 on its left
  // and 2.5 on its right. The name goes to the right; in the mirrored room the same place is in
  // the left half of the room's own frame.
  const besideDesk = (from: Doc) =>
    block(put({ ...from, pages: [edit(from, (_, { shapes }) => void Object.assign(shapes.desk!, { h: 4 }))] }, 3.5, 3))!
      .x;
  const measured = edit(doc, (_, page) => {
    page.shapes.dim = line([1, 3], [7, 3], { sol: { dim: { kind: 'horizontal', offset: 0 } } })('dim', page);
    page.root.push('dim');
  });
  expect(Math.abs(measured.shapes.room!.textBlock!.y + measured.shapes.room!.textBlock!.h / 2 - 0.5)).toBeGreaterThan(
    0.05,
  );
  // Neither does it lie under what a chair shows of who sits there.
  const items = [{ id: 'i', kind: 'text' as const, field: 'Name', pos: { h: 'center' as const, v: 'below' as const } }];
  const shown = { ...doc, dataGraphics: { g: { id: 'g', name: 'g', items } } };
  const data = [{ key: 'Name', label: 'Name', type: 'string' as const, value: 'Ann' }];
  // The desk ends at y = 2.7, above the middle of the room, but the value that its data graphic
  // shows below it reaches on from there. That text has to count as covered floor too.
  const seated = edit(shown, (_, { shapes }) => void Object.assign(shapes.desk!, { x: 4, y: 2.2, dg: 'g', data }));
  expect(seated.shapes.room!.textBlock).toBeDefined();
  const mirrored = { ...doc, pages: [edit(doc, (_, page) => flipShapes(page, ['room'], true))] };
  expect([besideDesk(doc) > 0.5, besideDesk(mirrored) < 0.5]).toEqual([true, true]);
});

describe('walls that end at another one', () => {
  const doc = drawing({
    top: line([1, 1], [7, 1], wall()),
    right: line([7, 1], [7, 5], wall()),
    bottom: line([7, 5], [1, 5], wall()),
    middle: line([4, 1], [4, 5], wall()),
    cross: line([4, 3], [7, 3], wall()),
    room: box(10, 3, 4, 4, room()),
    inRoom: line([9, 1], [9, 5], wall()),
    besides: line([9, 2], [12, 2], wall()),
  });
  // A route is written as one string of its coordinates, so a failing check shows the whole wall
  // at a glance.
  const ends = ({ shapes }: Page, ...ids: string[]) =>
    ids.map(id => shapes[id]!.route!.flatMap(({ x, y }) => [r(x), r(y)]).join(' '));

  test('are stretched when it is moved, in the direction that they have', () => {
    const page = edit(doc, (_, draft) => moveShapes(draft, ['right'], 1, 0));
    // The upper wall is led on to x = 8 at its end and the lower one at its beginning, since it
    // was drawn from right to left. The middle wall doesn't touch the one that moved and must stay
    // the same object.
    expect(ends(page, 'top', 'bottom', 'cross', 'middle')).toEqual(['1 1 8 1', '8 5 1 5', '4 3 8 3', '4 1 4 5']);
    expect(page.shapes.middle).toBe(doc.pages[0]!.shapes.middle);
    // Snapping may bring it a hair beside its corner.
    const lifted = edit(doc, (_, draft) => moveShapes(draft, ['top'], 5e-5, -0.5));
    expect(ends(lifted, 'right', 'middle')).toEqual(['7 0.5 7 5', '4 0.5 4 5']);
    expect([
      page.shapes.top!.w,
      ...ends(
        edit(doc, (_, d) => moveShapes(d, ['middle'], 1, 0)),
        'cross',
        'top',
      ),
    ]).toEqual([7, '5 3 7 3', '1 1 7 1']);
  });

  test('keep to their line when they are moved across with an unsteady hand', () => {
    // A small part of the move along the wall itself is dropped, so the ends stay on the walls
    // that they meet: 0.15 beside 0.1, and 0.5 beside 1. A shift of 2 along the wall beside 1
    // across is taken as meant and kept.
    const moved = (id: string, dx: number, dy: number) =>
      ends(
        edit(doc, (_, draft) => moveShapes(draft, [id], dx, dy)),
        id,
      );
    expect(
      [moved('middle', 0.1, 0.15), moved('right', 1, -0.5), moved('middle', 1, 2), moved('cross', 0, 0.5)].flat(),
    ).toEqual(['4.1 1 4.1 5', '8 1 8 5', '5 3 5 7', '4 3.5 7 3.5']);
  });

  test('hold at slanting corners', () => {
    const gable = drawing({
      base: line([1, 5], [9, 5], wall()),
      left: line([1, 5], [3, 1], wall()),
      right: line([7, 1], [9, 5], wall()),
    });
    const page = edit(gable, (_, draft) => moveShapes(draft, ['base'], 0, 1));
    expect(ends(page, 'left', 'right')).toEqual(['1 6 3 1', '7 1 9 6']);
    // A wall that stands straight stays so.
    const pushed = edit(gable, (_, draft) => moveShapes(draft, ['left'], -1, 0.5));
    expect(ends(pushed, 'base')).toEqual(['0.25 5 9 5']);
  });

  test('stay when it goes past their other end, or they are out of reach', () => {
    // Moved to x = 8, the middle wall is past the end of the crossing one at 7. Following would
    // turn that wall round, so it is left as it is; so is one that is protected from being
    // selected.
    expect(
      ends(
        edit(doc, (_, draft) => moveShapes(draft, ['middle'], 4, 0)),
        'cross',
      ),
    ).toEqual(['4 3 7 3']);
    const locked = edit(doc, (_, draft) => {
      draft.shapes.cross!.prot = { select: true };
    });
    const page = edit({ ...doc, pages: [locked] }, (_, draft) => moveShapes(draft, ['right'], 1, 0));
    expect(ends(page, 'cross')).toEqual(['4 3 7 3']);
  });

  test('stay where another flat was put against them, and is taken away again', () => {
    const copied = edit(doc, (draft, page) => {
      copyShapes(draft, page, page, ['top', 'right', 'bottom', 'middle', 'cross'], 3, 0);
    });
    // The copies lie across the originals, with the copied middle wall right on the right wall at
    // x = 7. When they are taken away, the originals must be the same objects as before, not drawn
    // along as if they had been joined.
    const copies = Object.keys(copied.shapes).filter(id => !doc.pages[0]!.shapes[id]);
    const apart = edit({ ...doc, pages: [copied] }, (_, draft) => moveShapes(draft, copies, 2, 0));
    for (const id of Object.keys(doc.pages[0]!.shapes)) expect(apart.shapes[id], id).toBe(copied.shapes[id]);
  });

  test('go along with the room that they stand in, and reach on when it is widened', () => {
    const moved = edit(doc, (_, draft) => moveShapes(draft, ['room'], 1, 2));
    // Moving the room carries the walls inside as wholes, by 1 and 2. Widening it keeps them in
    // place and draws on just the end that meets its right side, from x = 12 to 13.
    expect(ends(moved, 'inRoom', 'besides')).toEqual(['10 3 10 7', '10 4 13 4']);
    const wide = edit(doc, (_, draft) => resizeShape(draft, draft.shapes.room!, 5, 4, { x: 10.5, y: 3 }));
    expect(ends(wide, 'inRoom', 'besides')).toEqual(['9 1 9 5', '9 2 13 2']);
  });
});

test('names that are too long for their chairs stand beside them, clear of walls and other chairs', () => {
  store.setDoc(drawing({ room: box(4, 3, 4, 3, room()) }));
  const ids = [1.9, 2.9].map(y => {
    dropMaster(builtinMaster('fp.chair')!, { x: 5.7, y });
    return store.primary!.id;
  });
  const write = (id: string, name: string) =>
    store.exec('Type', (_, page) => void Object.assign(page.shapes[id]!, { text: textOf(name) }));
  const nameOf = (id: string) => textOnPage(store.doc, store.docPage, store.docPage.shapes[id]!)!;
  for (const id of ids) write(id, 'Maximilian Hohenstein');
  const chairs = ids.map(id => shapeBounds(store.docPage, store.docPage.shapes[id]!));
  for (const name of ids.map(nameOf)) {
    expect(rectInside(name, { x: 2, y: 1.5, w: 4, h: 3 }, -0.05)).toBe(true);
    expect(chairs.some(chair => rectsIntersect(chair, name))).toBe(false);
  }
  expect(rectsIntersect(nameOf(ids[0]!), nameOf(ids[1]!))).toBe(false);
  // A short name fits on the chair, so the block that put the long one beside it is removed. A
  // block that somebody set, as for the other chair below, outlasts a new name.
  write(ids[0]!, 'A');
  expect(store.docPage.shapes[ids[0]!]!.textBlock).toBeUndefined();
  store.exec('Hide Text', (doc, page) => {
    doc.dataGraphics.g = { id: 'g', name: 'g', hideText: true, items: [] };
    page.shapes[ids[0]!]!.dg = 'g';
  });
  const textBlock = { x: 2, y: 0, w: 4, h: 1 };
  store.exec('Move Text', (_, page) => void Object.assign(page.shapes[ids[1]!]!, { textBlock }));
  write(ids[1]!, 'Katharina Oberländer');
  expect(store.docPage.shapes[ids[1]!]!.textBlock).toEqual(textBlock);
});

test('names of chairs that stand close together can all be read', () => {
  store.setDoc(drawing({}, { w: 10, h: 6, scale: { page: 1 / 2.54, drawing: 1, unit: 'm' } }));
  const people = ['Dr. Johannes Müller-Lüdenscheidt', 'Christoph Wallenstein', 'Katharina Schwarzenegger', 'Li Wu'];
  const ids = people.map((_, i) => {
    dropMaster(builtinMaster('fp.desk')!, { x: 3 + 0.63 * i, y: 2 });
    dropMaster(builtinMaster('fp.chair')!, { x: 3 + 0.63 * i, y: 2.26 });
    return store.primary!.id;
  });
  for (const [i, name] of people.entries())
    store.exec('Type', (_, page) => void Object.assign(page.shapes[ids[i]!]!, { text: textOf(name) }));
  const names = ids.map(id => textOnPage(store.doc, store.docPage, store.docPage.shapes[id]!)!);
  // Each pair is looked at once, with j above i. Whatever is left in the list is a name that
  // another one runs into, and a failing check shows which.
  const mixed = names.filter((name, i) => names.some((other, j) => j > i && rectsIntersect(name, other, -0.06)));
  expect(mixed).toEqual([]);
});

test('names around a round table can all be read, with its number, also when they are grouped with it', () => {
  store.setDoc(drawing({}, { w: 10, h: 6, scale: { page: 1 / 2.54, drawing: 1, unit: 'm' } }));
  const put = (master: string, x: number, y: number, size: number) => {
    dropMaster(builtinMaster(master)!, { x, y });
    const { id } = store.primary!;
    store.exec('Size', (_, page) => resizeShape(page, page.shapes[id]!, size, size));
    return id;
  };
  const around = [0, 1, 2, 3, 4, 5, 6, 7].map(k => (k * Math.PI) / 4);
  const hall = [3, 5].map(x => {
    const table = put('fp.roundTable', x, 3, 0.63);
    // The chairs stand on a circle of 0.42 about the table, beginning at the top and going on
    // clockwise. The first one needs no turn, so the loop below skips it.
    const chairs = around.map(a => put('fp.chair', x + 0.42 * Math.sin(a), 3 - 0.42 * Math.cos(a), 0.2));
    store.exec('Group', (doc, page) => {
      for (const [k, id] of chairs.entries()) if (k) page.shapes[id]!.angle = 45 * k;
      groupShapes(doc, page, [table, ...chairs]);
    });
    return [table, ...chairs];
  });
  const guests = ['7', 'Ida Koch', 'Li Wu', 'Katharina Schröder', 'Noah Zimmermann', 'Rosa Wolf', 'Jonas Hoffmann'];
  store.exec('Type', (_, page) => {
    // There are nine shapes at each table and seven texts, so they start over: the table gets the
    // first, and the chairs with index 7 and 8 get the first and second again.
    for (const ids of hall)
      for (const [i, id] of ids.entries()) page.shapes[id]!.text = textOf(guests[i % guests.length]!);
  });
  const names = hall.flat().map(id => textOnPage(store.doc, store.docPage, store.docPage.shapes[id]!)!);
  expect(names.filter((name, i) => names.some((other, j) => j > i && rectsIntersect(name, other, -0.01)))).toEqual([]);
});

test('the name on a desk stands beside its drawers, or hides their lines', () => {
  store.setDoc(drawing({}));
  dropMaster(builtinMaster('fp.desk')!, { x: 3, y: 3 });
  const { id } = store.primary!;
  const write = (name: string) =>
    store.exec('Type', (_, page) => void Object.assign(page.shapes[id]!, { text: textOf(name) }));
  const desk = () => store.docPage.shapes[id]!;
  write('Anna Katharina Li');
  const { x, w } = textOnPage(store.doc, store.docPage, desk())!;
  // The drawers reach to a quarter of it from both sides.
  expect([x > 2.68, x + w < 3.32, desk().style?.block?.background]).toEqual([true, true, undefined]);
  // This is one long word that can't be broken into lines between the drawers, so it gets a white
  // ground that hides their lines. A short name afterwards needs none, and both the ground and the
  // note of it must go.
  write('Oberlandesgericht');
  expect(desk().style!.block!.background).toBe('#ffffff');
  write('Li');
  expect([desk().style!.block!.background, desk().sol?.nameGround]).toEqual([undefined, undefined]);
});

test('no page becomes larger for the name of a chair', () => {
  // The chair is shut in above, below and to the right, and to its left the page ends after a
  // little way. The name may not go past that edge, and the chair itself may not be pushed aside
  // for it.
  store.setDoc(drawing({ over: box(1, 1, 2, 1.5), under: box(1, 3, 2, 1.5), beside: box(1.6, 2, 2, 0.5) }));
  dropMaster(builtinMaster('fp.chair')!, { x: 0.4, y: 2 });
  store.exec(
    'Type',
    (_, page) => void Object.assign(page.shapes[store.primary!.id]!, { text: textOf('Maximilian Hohenstein') }),
  );
  expect(textOnPage(store.doc, store.docPage, store.primary!)!.x).toBeGreaterThanOrEqual(0);
  expect(store.primary!.x).toBeCloseTo(0.4);
});

test('what a room shows of its data keeps clear of what stands there', () => {
  const data = [{ key: 'Use', label: 'Use', type: 'string' as const, value: 'Library' }];
  const drawn = drawing({ room: box(4, 3, 4, 3, { ...room(), dg: 'g', data }), desk: box(9, 9, 1, 1) });
  const doc = {
    ...drawn,
    dataGraphics: { g: { id: 'g', name: 'g', items: [{ id: 'i', kind: 'text', field: 'Use' }] } },
  };
  const shown = (x: number, y: number) => {
    const page = edit(doc as Doc, (_, { shapes }) => void Object.assign(shapes.desk!, { x, y }));
    const [way, words] = [shapeBounds(page, page.shapes.desk!), extrasBounds(doc as Doc, page, page.shapes.room!)!];
    return [rectsIntersect(way, words), page.shapes.room!.sol!.dataAt !== undefined];
  };
  // The desk is tried in four places, and just one of them is in the way of the text's usual spot.
  // There the text must have moved and no longer touch the desk; in the other three `dataAt` is
  // left unset.
  expect([shown(5.3, 2), shown(5.3, 4), shown(2.7, 2), shown(2.7, 4)].filter(([, isMoved]) => isMoved)).toEqual([
    [false, true],
  ]);
});

test('the letters of furniture are as large as those chosen for the piece before', () => {
  store.setDoc(drawing({}));
  dropMaster(builtinMaster('fp.desk')!, { x: 2, y: 2 });
  expect(store.primary!.style?.char?.size).toBeUndefined();
  // The size is chosen on the desk, and the next piece of furniture takes it over. The rectangle
  // is no furniture, so it starts without a size again.
  store.exec('Font Size', (_, page) => setCharStyle(page, store.sel, { size: 11 }));
  dropMaster(builtinMaster('home.sofa')!, { x: 5, y: 2 });
  expect(store.primary!.style!.char!.size).toBe(11);
  dropMaster(builtinMaster('basic.rectangle')!, { x: 8, y: 2 });
  expect(store.primary!.style?.char?.size).toBeUndefined();
});

test('new walls are as thick as real ones at every scale', () => {
  const thickness = (meters: number) => {
    store.setDoc(drawing({}, { scale: { page: 1 / 2.54, drawing: meters, unit: 'm' } }));
    return ['fp.wall', 'fp.room'].map(id => {
      dropMaster(builtinMaster(id)!, { x: 3, y: 3 });
      const { wall, wallRoom } = store.primary!.sol!;
      // The factor turns page inches into metres: 2.54 cm to the inch, times the metres that a
      // centimetre stands for. A wall keeps its thickness in `wall` and a room in `wallRoom`, so
      // whichever is there is read.
      return r(2.54 * meters * (wall ?? wallRoom)!.t!);
    });
  };
  expect([thickness(0.5), thickness(1)]).toEqual([
    [0.15, 0.15],
    [0.15, 0.15],
  ]);
});

test('Replace All leaves the measured area, and reads the others as they are written here', () => {
  setRegion('de-DE');
  store.setDoc(drawing({}, { scale: { page: 1 / 2.54, drawing: 1, unit: 'm' } }));
  dropMaster(builtinMaster('fp.room')!, { x: 4, y: 4 });
  const [id] = Object.keys(store.docPage.shapes);
  store.exec('Rent', (_, page) => {
    page.shapes[id!]!.data!.push({ key: 'Rent', label: '', type: 'number', value: '9.5' });
  });
  const values = () => store.docPage.shapes[id!]!.data!.map(({ value }) => value);
  const matches = (text: string) => fieldMatches(store.doc, store.docPage.id, text, { inData: true });
  expect(values()).toEqual(['Room', '9.83', '', '9.5']);
  // Values are stored with a point but searched as they are shown, so in this region 9.5 reads
  // "9,5" and a search for "9." finds nothing. The replacement gives "1.011,5", which is read back
  // as 1011.5. The area also has a 9 before its comma, yet the count is 1, because a measured
  // value isn't replaced.
  expect(matches('9.')).toEqual([]);
  expect(replaceMatches(matches('9,'), /9,/g, '1.011,').count).toBe(1);
  expect(values()).toEqual(['Room', '9.83', '', '1011.5']);
  // The region outlasts the test, so it is set back for whatever runs after it.
  setRegion('en-US');
});

// Each row names the change, the wall that is moved afterwards and the way it goes. After a
// quarter turn the middle wall lies level, so it is moved down instead of to the right, and the
// space must grow in height.
test.each([
  ['turned by a quarter', 'middle', (_: Doc, page: Page) => rotateShapes(page, [...page.root], -90), 0, 1],
  ['grouped', 'middle', (doc: Doc, page: Page) => void groupShapes(doc, page, [...page.root]), 1, 0],
  ['grouped, at its edge', 'bottom', (doc: Doc, page: Page) => void groupShapes(doc, page, [...page.root]), 0, 1],
  [
    'grouped and turned',
    'middle',
    (doc: Doc, page: Page) => rotateShapes(page, [groupShapes(doc, page, [...page.root])!], -90),
    0,
    1,
  ],
])('rooms of a floor that was %s go on following their walls', (_name, moves, change, dx, dy) => {
  const walls = {
    top: line([1, 1], [7, 1], wall(0.1)),
    bottom: line([1, 4], [7, 4], wall(0.1)),
    left: line([1, 1], [1, 4], wall(0.1)),
    right: line([7, 1], [7, 4], wall(0.1)),
    middle: line([4, 1], [4, 4], wall(0.1)),
  };
  store.setDoc(drawing(walls));
  dropMaster(builtinMaster('fp.space')!, { x: 2, y: 2 });
  const { id } = store.primary!;
  store.exec('Change', change);
  const { x, y, w, h } = shapeBounds(store.docPage, store.docPage.shapes[id]!);
  store.exec('Move', (_, page) => moveShapes(page, [moves], dx, dy));
  const moved = shapeBounds(store.docPage, store.docPage.shapes[id]!);
  // The upper left corner of the space has to stay, and its size may change by just the distance
  // that the wall went. The tolerance takes up the rounding of turning and grouping.
  expect(isSameRect(moved, { x, y, w: w + dx, h: h + dy }, 1e-6)).toBe(true);
});

test('what a room holds goes with it, and is copied with it', () => {
  const doc = drawing({
    room: box(4, 4, 4, 3, room()),
    floor: box(4, 4, 3.875, 2.875, { sol: { space: true } }),
    desk: box(3, 3.5, 1, 0.5),
    beside: box(7, 4, 1, 0.5),
    door: box(4, 2.5, 0.75, 0.75, door()),
  });
  // This small shift makes the follow-up seat the door in the upper wall, so the tests below start
  // from a door that belongs to the room.
  const made = edit(doc, (_, page) => void Object.assign(page.shapes.door!, { y: 2.2 }));
  expect(made.shapes.door!.sol!.inWall?.id).toBe('room');
  // The distance is taken off from all but the shape outside the room. Equal lists therefore mean
  // that the room, floor, desk and door went along by 0.5 while the shape beside it stood still.
  const pins = ({ shapes }: Page, by = 0) =>
    ['room', 'floor', 'desk', 'door', 'beside'].map(id => r(shapes[id]!.x - (id === 'beside' ? 0 : by)));
  const moved = edit({ ...doc, pages: [made] }, (_, page) => moveShapes(page, ['room'], 0.5, 0));
  expect(pins(moved, 0.5)).toEqual(pins(made));
  const copied = edit({ ...doc, nextId: 20, pages: [made] }, (draft, page) => {
    copyShapes(draft, draft.pages[0]!, page, ['room'], 0, 6);
  });
  const copies = Object.values(copied.shapes).filter(({ id }) => !made.shapes[id]);
  // Only the room was named for copying, yet four copies are expected, each 6 lower than its
  // original. `sort` compares numbers as text, which does no harm here as both lists are sorted
  // alike.
  expect(copies.map(({ y }) => r(y - 6)).sort()).toEqual(
    ['room', 'floor', 'desk', 'door'].map(id => r(made.shapes[id]!.y)).sort(),
  );
  expect(copies.find(({ sol }) => sol?.opening)!.sol!.inWall!.id).toBe(copies[0]!.id);
});
