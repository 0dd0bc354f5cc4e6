/*
 * Builds small documents with one page, changes them through recipes, and checks what
 * recalculation makes of connectors, glue, callouts, lists, containers, formulas and hooks. A
 * scene goes through the same edit helper as later changes, so a test starts from a settled
 * document. That helper hands recalculation the documents before and after the recipe, since the
 * difference between them decides what has to follow. Where a test needs a state that
 * recalculation would alter, it writes it with a bare update and makes the next edit from there.
 * Lengths are compared after rounding, while untouched records are compared by identity.
 */
import { expect, test } from 'vitest';
import { apply } from '../geometry/matrix.ts';
import { placeBasic } from '../masters/place.ts';
import { newDoc } from '../model/create.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { textOf } from '../model/rich-text.ts';
import { copyShapes } from '../pages/copy.ts';
import { deleteShapes } from '../pages/delete.ts';
import { groupShapes } from '../pages/group.ts';
import { moveShapes } from '../pages/move.ts';
import { rotateShapes } from '../pages/turn.ts';
import { recalcHooks } from '../registries/hooks.ts';
import { effectiveStyle } from '../style/effective.ts';
import { textArea } from '../style/text-area.ts';
import { layoutText } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Conn, Container, Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { Edit } from './edit.ts';
import { recalcAfterEdit } from './recalc.ts';

/**
 * The first two numbers are the centre, so [1, 1] with the default size reaches from 0.5 to 1.5
 * both ways. Expected values from bounds start at the top left corner instead.
 */
type Box = [x: number, y: number, w?: number, h?: number];

/** Boxes s1, s2 … by centre and size, 1 by 1 when missing; then what is done to them before the test begins. */
function scene(boxes: Box[], prepare: (shapes: Record<string, Shape>, page: Page) => void = () => {}): Doc {
  // Going through edit means that the wiring done in prepare is settled too, and checked for a
  // second pass, before the test sees the document.
  return edit(newDoc(), (page, doc) => {
    // The tests count on ids being given in this order: the n-th box is s1, s2 and so on, so
    // putting a box in between renames those after it.
    for (const [x, y, w = 1, h = 1] of boxes) placeBasic(doc, page, 'rect', x, y, w, h);
    prepare(page.shapes, page);
  });
}

/** An edit as the store makes it. A second pass over the same change must find nothing left to do. */
function edit(doc: Doc, recipe: (page: Page, doc: Doc) => unknown): Doc {
  // Recipes get the first page before the whole draft, because most need just the page. The
  // document before the change stays as it was and serves as the base for both passes.
  const after = update(doc, draft => recipe(draft.pages[0]!, draft));
  const settled = recalcAfterEdit(doc, after);
  // Identity is asked for, not equality: a pass that writes the same values into a new record
  // fails here. Both passes compare with the original document, so the second sees the edit and
  // its consequences as one change.
  expect(recalcAfterEdit(doc, settled)).toBe(settled);
  return settled;
}

/**
 * Position and size are zero because recalculation gives the line its ends and route. What is
 * passed in conn is spread last, so an end given there replaces the whole end, and naming a point
 * means naming the shape again.
 */
function connector(page: Page, id: string, begin: string, end: string, conn: Partial<Conn> = {}): void {
  const ends = { begin: { shape: begin }, end: { shape: end } };
  page.shapes[id] = {
    id,
    kind: 'line',
    name: id,
    x: 0,
    y: 0,
    w: 0,
    h: 0,
    conn: { route: 'rightAngle', dynamic: true, ...ends, ...conn },
  };
  // The line comes after the boxes in page order. Tests that depend on which connector is handled
  // later do so through the order of these calls.
  page.root.push(id);
}

/** Makes a list of a shape. */
const list = (...members: string[]): Partial<Shape> => ({ cont: { kind: 'list', members, autoResize: 'expand' } });

/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart. Four decimals absorb the errors of
 * floating point sums.
 */
const round = (n: number) => Math.round(n * 1e4) / 1e4 + 0;
/**
 * These are the shape's own x and y, which count within its group if it has one, whereas bounds
 * gives the box on the page.
 */
const pins = (doc: Doc, ...ids: string[]) => ids.map(id => [round(shape(doc, id).x), round(shape(doc, id).y)]);
const shape = (doc: Doc, id: string): Shape => doc.pages[0]!.shapes[id]!;
const bounds = (doc: Doc, id: string) => {
  const { x, y, w, h } = shapeBounds(doc.pages[0]!, shape(doc, id));
  return [x, y, w, h].map(round);
};
/**
 * Only for lines that have been routed: both ends must exist, or reading x fails.
 */
const ends = (doc: Doc, id: string) => [shape(doc, id).begin, shape(doc, id).end].map(p => [round(p!.x), round(p!.y)]);

test('connectors follow their shapes, make way for others, and everything else stays the same record', () => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
      [3, 5],
      [9, 9],
    ],
    (_, page) => {
      connector(page, 'glued', 's1', 's2');
      connector(page, 'far', 's3', 's4');
    },
  );
  expect(ends(doc, 'glued')).toEqual([
    [1.5, 1],
    [4.5, 1],
  ]);
  // The side of s2 that looks to s1 stays at x = 5 - 0.5 = 4.5, and its middle goes from y = 1 to
  // 2.
  const moved = edit(doc, page => moveShapes(page, ['s2'], 0, 1));
  expect(ends(moved, 'glued')[1]).toEqual([4.5, 2]);
  // The store and the views can tell what changed by identity only if untouched shapes, and
  // connectors between them, keep their records.
  for (const id of ['s1', 's3', 's4', 'far']) expect(shape(moved, id)).toBe(shape(doc, id));

  // This takes s3 from (3, 5) to (3, 1), right onto the straight line from 1.5 to 4.5, so the
  // route needs more than its two ends.
  const crossed = edit(doc, page => moveShapes(page, ['s3'], 0, -4));
  expect(shape(crossed, 'glued').route!.length).toBeGreaterThan(2);
  // Making way changes the route but not what is connected, so the connection keeps its very
  // record.
  expect(shape(crossed, 'glued').conn).toBe(shape(doc, 'glued').conn);
  const straight = shape(doc, 'glued').route;
  expect(
    shape(
      edit(crossed, page => moveShapes(page, ['s3'], 0, 4)),
      'glued',
    ).route,
  ).toEqual(straight);
  // Deleting the obstacle must have the same effect as moving it off, although no changed shape is
  // left on the page to point at.
  expect(
    shape(
      edit(crossed, page => deleteShapes(page, ['s3'])),
      'glued',
    ).route,
  ).toEqual(straight);
});

test('what named a deleted shape forgets it', () => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
      [9, 1],
      [9, 4],
    ],
    ({ s2, s3, s4 }, page) => {
      // A connector that isn't dynamic and runs straight must lose its glue as well, and stay on
      // the page with a loose begin.
      connector(page, 'still', 's1', 's2', { dynamic: false, route: 'straight' });
      s2!.callout = { target: 's1' };
      s2!.glue2d = { shape: 's1', point: 0, from: 0 };
      s3!.oneD = { b: { x: 0, y: 0 }, e: { x: 1, y: 0 }, begin: { shape: 's1' }, end: { shape: 's4' } };
      s4!.cont = { kind: 'container', members: ['s1', 's2'] };
      page.readingOrder = ['s3', 's1'];
    },
  );
  const after = edit(doc, page => deleteShapes(page, ['s1']));
  expect(after.pages[0]!.readingOrder).toEqual(['s3']);
  expect(shape(after, 'still').conn!.begin).toBeUndefined();
  expect(shape(after, 's2')).toMatchObject({ callout: {} });
  // The chain gives undefined only if the glue is gone too, so one check covers both fields.
  expect(shape(after, 's2').callout!.target ?? shape(after, 's2').glue2d).toBeUndefined();
  // Only the end that named s1 is cleared. The other end still holds on to s4.
  expect(shape(after, 's3').oneD).toMatchObject({ end: { shape: 's4' } });
  expect(shape(after, 's3').oneD!.begin).toBeUndefined();
  expect(shape(after, 's4').cont!.members).toEqual(['s2']);
});

test.each<[string, Partial<Shape>]>([
  ['container', { cont: { kind: 'container', members: ['s1'], autoResize: 'expand' } }],
  ['list', { cont: { kind: 'list', members: ['s1'] } }],
  ['callout', { callout: { target: 's1' } }],
  ['shape glued to another', { glue2d: { shape: 's1', point: 0, from: 0 } }],
])('a %s can be deleted alone', (_, fields) => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
    ],
    shapes => Object.assign(shapes.s2!, fields),
  );
  // References point from s2 to s1 here, so nothing may pull s1 along when s2 goes.
  const after = edit(doc, page => deleteShapes(page, ['s2']));
  expect(after.pages[0]!.root).toEqual(['s1']);
});

test('a callout moves with its target unless the edit moved it', () => {
  const doc = scene(
    [
      [1, 1],
      [4, 4],
    ],
    ({ s2 }) => Object.assign(s2!, { callout: { target: 's1' } }),
  );
  expect(
    pins(
      edit(doc, page => moveShapes(page, ['s1'], 1, 2)),
      's2',
    ),
  ).toEqual([[5, 6]]);
  // With both moved by 1, s2 goes from x = 4 to 5. Following its target on top of that would give
  // 6.
  expect(
    pins(
      edit(doc, page => moveShapes(page, ['s1', 's2'], 1, 0)),
      's2',
    ),
  ).toEqual([[5, 4]]);
});

test('a shape that follows its text grows downwards in its own frame', () => {
  const doc = scene(
    [
      [2, 2],
      [5, 2],
    ],
    shapes => {
      // The same text goes into an upright shape and one turned by 90 degrees, so that growth in
      // the shape's frame can be told from growth on the page.
      for (const [id, angle] of [
        ['s1', 0],
        ['s2', 90],
      ] as const)
        Object.assign(shapes[id]!, { angle, beh: { textAutoHeight: true } });
    },
  );
  const after = edit(doc, ({ shapes }) => {
    for (const id of ['s1', 's2']) shapes[id]!.text = textOf(Array(12).fill('word').join('\n'));
  });
  const { h } = shape(after, 's1');
  // Twelve lines of 14.4 and another 8 make 180.8, which divided by 72 is about 2.51, and 0.02 on
  // top gives about 2.53.
  expect(h).toBeCloseTo((12 * 14.4 + 8) / 72 + 0.02);
  const grown = h - shape(doc, 's1').h;
  const [x, y, w] = bounds(doc, 's1');
  expect(bounds(after, 's1')).toEqual([x, y, w, round(h)]);
  // Turned by a quarter, the top edge looks to the left.
  const [x2, y2, w2, h2] = bounds(doc, 's2');
  // The edge that stays is the left one on the page, so x and y remain, and what was gained in
  // height shows up as width.
  expect(bounds(after, 's2')).toEqual([x2, y2, round(w2! + grown), h2]);
});

test.each<[string, Partial<Shape>]>([
  ['an ellipse', { geom: { t: 'preset', p: 'ellipse' } }],
  ['a can', { geom: { t: 'preset', p: 'can' } }],
  ['vertical text', { style: { block: { direction: 'vertical' } } }],
])('%s is as high as its text needs in the room that it has', (_, fields) => {
  const doc = scene([[3, 3, 1.5, 1]], shapes => Object.assign(shapes.s1!, fields, { beh: { textAutoHeight: true } }));
  const after = edit(doc, ({ shapes }) => {
    shapes.s1!.text = textOf('one two three four five six seven eight nine ten '.repeat(3));
  });
  const s1 = shape(after, 's1');
  const style = effectiveStyle(after, s1, themeOf(after, after.pages[0]));
  const { l, t, r, b } = textArea(after, s1, style);
  // The text area is in the shape's units and the layout in points, hence the factor of 72. The 8
  // taken off each way is the same as in the height worked out in the test above.
  const [across, down] = [(r - l) * 72 - 8, (b - t) * 72 - 8];
  const isVertical = style.block.direction === 'vertical';
  // Lines of vertical text run down the shape, so its height limits their length and its width has
  // to hold them side by side.
  const [length, room] = isVertical ? [down, across] : [across, down];
  const { h } = layoutText(s1.text!, style.char, style.para, length, 0, 'top');
  // The first check says that the text fits, the second that less than 16 is left over. Without
  // the second, a shape that is far too large would pass.
  expect([h <= room + 0.1, h > room - 16]).toEqual([true, true]);
});

test('a list sorts and stacks its members, takes their length and lets turned ones be', () => {
  const doc = scene(
    [
      [2, 3, 2, 4],
      [2, 3],
      [2, 1.5],
      [2, 2, 0.5, 0.5],
      [8, 8],
    ],
    ({ s1, s5 }) => {
      s5!.angle = 45;
      // The members are named out of order on purpose: their places on the page, at y = 1.5, 2 and
      // 3, decide. The turned s5 is named first and must end up last.
      s1!.cont = { kind: 'list', members: ['s5', 's2', 's3', 's4'], margin: 0.1, headingSize: 0.3, listSpacing: 0.1 };
    },
  );
  expect(shape(doc, 's1').cont!.members).toEqual(['s3', 's4', 's2', 's5']);
  // The list begins at (1, 1). Heading 0.3 and margin 0.1 put the first item at y = 1.4, and the
  // width is 2 - 2 × 0.1 = 1.8. The next one begins at 1.4 + 1 + 0.1 = 2.5, the last at 2.5 + 0.5
  // + 0.1 = 3.1.
  expect(bounds(doc, 's3')).toEqual([1.1, 1.4, 1.8, 1]);
  expect(bounds(doc, 's4')).toEqual([1.1, 2.5, 1.8, 0.5]);
  expect(bounds(doc, 's2')).toEqual([1.1, 3.1, 1.8, 1]);
  // The last item ends at 4.1, and with the margin the list ends at 4.2. It therefore shrinks from
  // 4 to 3.2, and the turned member adds nothing.
  expect(bounds(doc, 's1')).toEqual([1, 1, 2, 3.2]);
  expect(pins(doc, 's5')).toEqual([[8, 8]]);
});

test('what a container holds within a group keeps its place there when a list takes the group', () => {
  const doc = scene(
    [
      [2, 3, 3, 4],
      [9, 3, 2, 2],
      [9, 3, 0.5, 0.5],
    ],
    ({ s1, s2 }, page) => {
      s1!.cont = { kind: 'list', members: ['group'], listFill: false };
      s2!.cont = { kind: 'container', members: ['s3'] };
      // Both become children of the group, in whose frame (1, 1) is the middle of its 2 by 2 box.
      for (const id of ['s2', 's3']) Object.assign(page.shapes[id]!, { parent: 'group', x: 1, y: 1 });
      const children = ['s2', 's3'];
      page.shapes.group = { id: 'group', kind: 'group', name: 'group', x: 9, y: 3, w: 2, h: 2, children };
      // Children of a group aren't listed in the root, so it is written anew without s2 and s3.
      page.root = ['s1', 'group'];
    },
  );
  expect(bounds(doc, 'group').slice(0, 2)).toEqual([0.6, 1.4]);
  // The group carries both along, so their own coordinates must not change. Shifting s3 again
  // because its container moved would take it off (1, 1).
  expect(pins(doc, 's2', 's3')).toEqual([
    [1, 1],
    [1, 1],
  ]);
});

test('lists within lists that hold on to their members settle in one edit', () => {
  const doc = scene(
    [
      [5, 5, 4, 4],
      [5, 4, 2, 2],
      [5, 4],
      [5, 8],
    ],
    ({ s1, s2 }) => {
      Object.assign(s1!, list('s2', 's4'));
      Object.assign(s2!, list('s3'));
    },
  );
  const taller = edit(doc, ({ shapes }) => Object.assign(shapes.s3!, { h: 2 }));
  // Differences by side: s3 grows by 1, so s2 does, and s1 after it. Only the height of the outer
  // list may change, and by 1 just once.
  const grown = bounds(taller, 's1').map((side, i) => round(side! - bounds(doc, 's1')[i]!));
  expect(grown).toEqual([0, 0, 0, 1]);
});

test('what hangs on an item of a list goes where the list puts the item', () => {
  const doc = scene(
    [
      [5, 5, 3, 3],
      [5, 4],
      [5, 6],
      [9, 6],
    ],
    ({ s1, s4 }) => {
      Object.assign(s1!, list('s2', 's3'));
      s4!.callout = { target: 's3', dx: 0, dy: 0 };
    },
  );
  const taller = edit(doc, ({ shapes }) => Object.assign(shapes.s2!, { h: 2 }));
  // The taller s2 pushes s3 down by 1, and the callout, which isn't in the list, must follow that
  // move, not just moves made by the edit itself.
  expect(pins(taller, 's3', 's4')).toEqual(pins(doc, 's3', 's4').map(([x, y]) => [x, y! + 1]));
});

test('a callout that lies in the same item of a list as its shape goes along once', () => {
  const doc = scene(
    [
      [5, 5, 3, 3],
      [5, 4],
      [5, 6, 2, 1],
      [4.5, 6, 0.4, 0.4],
      [5.5, 6, 0.4, 0.4],
    ],
    ({ s1, s3, s5 }) => {
      Object.assign(s1!, list('s2', 's3'));
      Object.assign(s3!, { cont: { kind: 'container', members: ['s4', 's5'] } });
      s5!.callout = { target: 's4', dx: 0, dy: 0 };
    },
  );
  const after = edit(doc, ({ shapes }) => {
    shapes.s2!.h = 2;
    shapes.s4!.x += 0.25;
  });
  // The 0.25 reaches s5 through its target, and the 1 through the list item that holds both. If it
  // also took the 1 from its target, it would end up 2 lower.
  expect(pins(after, 's4', 's5')).toEqual(pins(doc, 's4', 's5').map(([x, y]) => [x! + 0.25, y! + 1]));
});

test('items fill their list with all that they hold, and are as high as their text then needs', () => {
  const doc = scene(
    [
      [5, 5, 3, 3],
      [5, 4],
      [5, 6],
      [0.5, 0.5],
    ],
    (shapes, page) => {
      const { s1, s2, s3, s4 } = shapes;
      Object.assign(s1!, list('s2', 's3'));
      Object.assign(s2!, { text: textOf('some words that need more than a line'), beh: { textAutoHeight: true } });
      Object.assign(s3!, { kind: 'group', children: ['s4'] });
      s4!.parent = 's3';
      // The last entry is s4, which is now a child of the group s3 and may not stand in the root
      // as well.
      page.root.pop();
    },
  );
  const whole = edit(doc, ({ shapes }) => Object.assign(shapes.s1!, { w: 7 }));
  const narrow = edit(whole, ({ shapes }) => Object.assign(shapes.s1!, { w: 1.6 }));
  expect(shape(narrow, 's2').h).toBeGreaterThan(shape(whole, 's2').h + 0.15);
  // The child was as large as its group at the start, so equal boxes show that it was stretched
  // and squeezed along with it.
  for (const after of [whole, narrow]) expect(bounds(after, 's4')).toEqual(bounds(after, 's3'));
});

test('lanes of a list change places with what is in them, and what they hold stays put when the list widens', () => {
  const lane = (members: string[]): Partial<Shape> => ({
    cont: { kind: 'container', members, autoResize: 'expand', margin: 0.2 },
  });
  const doc = scene(
    [
      [4, 2, 6, 4],
      [4, 1, 6, 2],
      [4, 3, 6, 2],
      [3, 1, 1, 0.5],
      [3, 3, 1, 0.5],
    ],
    ({ s1, s2, s3, s4, s5 }) => {
      Object.assign(s1!, list('s2', 's3'));
      // Membership is written on both sides here, in the container's members and in the shape's
      // memberOf.
      Object.assign(s2!, lane(['s4']), { memberOf: 's1' });
      Object.assign(s3!, lane(['s5']), { memberOf: 's1' });
      Object.assign(s4!, { memberOf: 's2' });
      Object.assign(s5!, { memberOf: 's3' });
    },
  );
  const wide = edit(doc, page => moveShapes(page, ['s4'], 5, 0));
  // The right edge of s4 is now at 3 + 5 + 0.5 = 8.5, so its lane outgrows the old width of 6, and
  // the other lane must become just as wide.
  expect([bounds(wide, 's2')[2]! > 7, bounds(wide, 's3')[2]]).toEqual([true, bounds(wide, 's2')[2]]);
  expect(pins(wide, 's5')).toEqual(pins(doc, 's5'));
  // A move of 2.2 takes the centre of s2 from 1 to 3.2, just past that of s3 at 3, which is enough
  // to swap them. This calls Edit directly, so the check for a second pass in the helper doesn't
  // apply.
  const { doc: swapped } = new Edit(doc, ({ pages: [page] }) => moveShapes(page!, ['s2'], 0, 2.2)).followed();
  expect([shape(swapped, 's1').cont!.members, shape(swapped, 's2').memberOf]).toEqual([['s3', 's2'], 's1']);
  // The ids are listed in opposite order on the two sides: s5 must now be as high on the page as
  // s4 was, and the other way round.
  expect(pins(swapped, 's5', 's4').map(([, y]) => y)).toEqual(pins(doc, 's4', 's5').map(([, y]) => y));
});

test('a list in a group that is turned stays as it is within the group', () => {
  const doc = scene(
    [
      [5, 5, 3, 3],
      [5, 4],
      [5, 6],
    ],
    ({ s1 }) => Object.assign(s1!, list('s2', 's3')),
  );
  const grouped = edit(doc, (page, doc) => void groupShapes(doc, page, ['s1', 's2', 's3']));
  const turned = edit(grouped, page => rotateShapes(page, [page.shapes.s1!.parent!], 90));
  // The records hold places within the group, so a turn of the group must leave them equal to what
  // they were, though the list no longer stands upright on the page.
  for (const id of ['s1', 's2', 's3']) expect(shape(turned, id)).toEqual(shape(grouped, id));
});

test('a list that is flipped upside down keeps its size', () => {
  const doc = scene(
    [
      [5, 5, 3, 3],
      [5, 5],
    ],
    ({ s1 }) => {
      Object.assign(s1!, list('s2'), { flipY: true });
      Object.assign(s1!.cont!, { listDir: 'h', heading: 'top' });
    },
  );
  // A new name gives s2 a new record without moving anything, so any change in the list's box
  // would come from the recalculation alone.
  const again = edit(doc, ({ shapes }) => Object.assign(shapes.s2!, { name: 'Item' }));
  expect(bounds(again, 's1')).toEqual(bounds(doc, 's1'));
});

test('a glued shape that is turned in its place stays at its glue', () => {
  const doc = scene(
    [
      [3, 1.7],
      [1.5, 1.7, 2],
    ],
    ({ s2 }) => {
      s2!.glue2d = { shape: 's1', point: 1, from: 3 };
    },
  );
  const turned = edit(doc, page => rotateShapes(page, ['s2'], 90));
  // The glue is at (2.5, 1.7), the middle of the left side of s1. After the turn the glued point
  // of s2 is in the middle of its top, so the box runs from x = 2 to 3 and down from 1.7. Turning
  // about its centre alone would have given [1, 0.7, 1, 2].
  expect(bounds(turned, 's2')).toEqual([2, 1.7, 1, 2]);
});

test('a shape that is moved away from what it is glued to stays there', () => {
  const doc = scene(
    [
      [1, 1],
      [2, 1],
      [3, 1],
    ],
    ({ s2, s3 }) => {
      s2!.glue2d = { shape: 's1', point: 1, from: 3 };
      s3!.glue2d = { shape: 's2', point: 1, from: 3 };
    },
  );
  const apart = edit(doc, page => moveShapes(page, ['s2', 's3'], 0, 4));
  // The glue of s2 goes because s1 stayed behind, while s3 moved together with what it is glued to
  // and keeps its glue.
  expect([shape(apart, 's2').glue2d, shape(apart, 's3').glue2d?.shape]).toEqual([undefined, 's2']);
  expect(
    pins(
      edit(apart, page => moveShapes(page, ['s1'], 1, 0)),
      's2',
    ),
  ).toEqual([[2, 5]]);
});

test('a chain of any length follows its end', () => {
  const places = Array.from({ length: 9 }, (_, i): [number, number] => [i + 1, 1]);
  const doc = scene(places, shapes => {
    // Each shape is glued to the next one, and s9 is free. Moving s9 has to pass through eight
    // glues to reach s1, each time to a shape that comes earlier in the page order.
    for (let i = 1; i < 9; i++) shapes[`s${i}`]!.glue2d = { shape: `s${i + 1}`, point: 1, from: 3 };
  });
  expect(
    pins(
      edit(doc, page => moveShapes(page, ['s9'], 0, 1)),
      's1',
    ),
  ).toEqual([[1, 2]]);
});

test('shapes glued point to point follow in a chain, against the page order too', () => {
  const doc = scene(
    [
      [1, 1],
      [2, 1],
      [3, 1],
    ],
    ({ s1, s2 }) => {
      s1!.glue2d = { shape: 's2', point: 1, from: 3 };
      s2!.glue2d = { shape: 's3', point: 1, from: 3 };
    },
  );
  expect(
    pins(
      edit(doc, page => moveShapes(page, ['s3'], 1, 1)),
      's1',
      's2',
    ),
  ).toEqual([
    [2, 2],
    [3, 2],
  ]);
  // Here the middle of the chain was moved along with its end. It must not be shifted a second
  // time, and s1, which the edit left alone, still has to follow.
  const torn = edit(doc, page => moveShapes(page, ['s2', 's3'], 0, 1));
  expect(pins(torn, 's1', 's2', 's3')).toEqual([
    [1, 2],
    [2, 2],
    [3, 2],
  ]);
});

test('a shape with two ends spans its glue, and lets go when it is moved itself', () => {
  const oneD = {
    b: { x: 0, y: 0.5 },
    e: { x: 2, y: 0.5 },
    begin: { shape: 's1', point: 3 },
    end: { shape: 's2', point: 1 },
  };
  const doc = scene(
    [
      [1, 1],
      [4, 1],
      [2.5, 1, 2, 1],
    ],
    ({ s3 }) => Object.assign(s3!, { oneD }),
  );
  const spanned = (after: Doc) => {
    const { oneD } = shape(after, 's3');
    // The ends are stored in the shape's own frame, so they have to go through its matrix to be
    // compared with places on the page once it is turned.
    const M = worldMatrix(after.pages[0]!, shape(after, 's3'));
    return [oneD!.b, oneD!.e].map(p => apply(M, p)).map(({ x, y }) => [round(x), round(y)]);
  };
  expect(spanned(doc)).toEqual([
    [1.5, 1],
    [3.5, 1],
  ]);
  const after = edit(doc, page => moveShapes(page, ['s2'], 1, 4));
  expect(spanned(after)).toEqual([
    [1.5, 1],
    [4.5, 5],
  ]);
  // From (1.5, 1) to (4.5, 5) it is 3 across and 4 down, so the length is 5. The thickness stays.
  expect(shape(after, 's3')).toMatchObject({ w: 5, h: 1 });
  expect(
    shape(
      edit(after, page => moveShapes(page, ['s3'], 1, 0)),
      's3',
    ).oneD!.begin,
  ).toBeUndefined();
});

test('a shape between whole shapes stays as it was when all move, or are copied, and is fitted when one does', () => {
  const oneD = { b: { x: 0, y: 0.5 }, e: { x: 1, y: 0.5 }, begin: { shape: 's1' }, end: { shape: 's2' } };
  const places: Box[] = [
    [1, 1],
    [4, 1.5, 3, 3],
    [2, 1.2],
  ];
  const doc = scene(places, ({ s3 }) => Object.assign(s3!, { oneD }));
  const pinOf = (after: Doc, id = 's3') => [pins(after, id)[0], shape(after, id).w];
  expect(pinOf(doc)).toEqual([[2, 1.2], 1]);
  // The shape lies at y = 1.2, off the centres of both neighbours. Fitting it anew could lose that
  // place, so a move common to all three has to be a plain shift.
  const moved = edit(doc, page => moveShapes(page, ['s1', 's2', 's3'], 0.5, 1));
  expect(pinOf(moved)).toEqual([[2.5, 2.2], 1]);
  // This time s3 isn't moved by the edit, but both of its neighbours move alike, which must take
  // it along unchanged.
  expect(pinOf(edit(moved, page => moveShapes(page, ['s1', 's2'], -0.5, -1)))).toEqual([[2, 1.2], 1]);
  const copied = edit(doc, (page, draft) => copyShapes(draft, page, page, ['s1', 's2', 's3'], 1, 4));
  // The copies are added at the end of the root in the order given, so the last one is the copy of
  // s3.
  expect(pinOf(copied, copied.pages[0]!.root.at(-1))).toEqual([[3, 5.2], 1]);
  expect(
    shape(
      edit(doc, page => moveShapes(page, ['s2'], 0, 2)),
      's3',
    ).angle,
  ).toBeGreaterThan(10);
});

test.each([
  ['fit', 0, [0.25, -0.05, 3.5, 1.8]],
  ['expand', 0, [0, -0.05, 8, 8.05]],
  ['none', 0, [0, 0, 8, 8]],
  ['fit', 30, undefined],
] as const)('a container that resizes to "%s", turned by %s, has the right box', (autoResize, angle, expected) => {
  const doc = scene(
    [
      [4, 4, 8, 8],
      [1, 1],
      [3, 1],
    ],
    ({ s1 }) => {
      s1!.angle = angle;
      s1!.cont = { kind: 'container', members: ['s2', 's3'], autoResize };
    },
  );
  // The members cover x from 0.5 to 3.5 and y from 0.5 to 1.5. A fitted box adds 0.25 on each side
  // and another 0.3 on top, which gives y = -0.05 and a height of 1.8. An expanding one only moves
  // its top edge, from 0 to -0.05. The turned container keeps its size.
  if (expected) expect(bounds(doc, 's1')).toEqual(expected);
  else expect(shape(doc, 's1')).toMatchObject({ w: 8, h: 8 });
});

test.each<[Container['autoResize'], boolean]>([
  ['expand', true],
  ['fit', false],
])('a container (%s) whose members came with less air stays as large until one moves in it', (autoResize, grows) => {
  const doc = scene(
    [
      [4, 4, 4, 2],
      [4, 3.6],
      [8, 8],
    ],
    ({ s1, s2 }) => {
      s1!.cont = { kind: 'container', members: ['s2'], autoResize, margin: 0.2 };
      s2!.memberOf = 's1';
    },
  );
  // As an import leaves it.
  const tight = update(doc, ({ pages: [page] }) => Object.assign(page!.shapes.s1!, { y: 4, h: 2 }));
  const [x, y, w, h] = bounds(tight, 's1') as [number, number, number, number];
  const moved = (id: string, dx: number, dy: number) => edit(tight, page => moveShapes(page, [id], dx, dy));
  // Moving the container itself is no reason to make up for the missing air.
  expect(bounds(moved('s1', 1, 1), 's1')).toEqual([x + 1, y + 1, w, h]);
  const around = bounds(moved('s2', 1.5, 0), 's1');
  // The right edge of s2 reaches 6, so the margin of 0.2 asks for 6.2 where the container ended at
  // 6. The top, where air is still missing, stays. A fitted box shrinks to 1 + 2 × 0.2 = 1.4.
  if (grows) expect(around).toEqual([x, y, w + 0.2, h]);
  else expect(around[2]).toBeLessThan(2);
});

test('a connector stays where it runs when only texts and looks change', () => {
  const doc = scene(
    [
      [2, 2],
      [6, 4],
    ],
    ({ s1 }, page) => {
      s1!.geom = { t: 'preset', p: 'ellipse' };
      connector(page, 'line', 's1', 's2');
    },
  );
  // It begins on the outline, which lies within the shape's box there.
  const [begin, corner, end] = [
    { x: 2.4, y: 2.3 },
    { x: 6, y: 2.3 },
    { x: 6, y: 3.5 },
  ];
  // With a radius of 0.5, the begin is on the outline since 0.4² + 0.3² = 0.25, although the box
  // reaches to x = 2.5.
  const way = { begin, end, route: [begin, corner, end] };
  // A bare update leaves this way as drawn, where an edit might have routed the line again.
  const drawn = update(doc, ({ pages }) => Object.assign(pages[0]!.shapes.line!, way));
  const typed = edit(drawn, ({ shapes }) => {
    for (const id of ['line', 's1'])
      Object.assign(shapes[id]!, { text: textOf('Yes'), style: { line: { weight: 2 } } });
  });
  expect(shape(typed, 'line')).toMatchObject(way);
});

test('formulas have the values of the page as it has settled', () => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
      [9, 9],
      [9, 5],
      [3, 6],
    ],
    (shapes, page) => {
      // The id has to match the formulas below, where Sheet.20 reads s20. The line comes last on
      // the page, after the shapes whose formulas depend on it.
      connector(page, 's20', 's1', 's2');
      Object.assign(shapes.s2!, { text: textOf('one'), beh: { textAutoHeight: true } });
      shapes.s3!.fx = { PinX: 'Sheet.20!EndX', PinY: 'Sheet.20!EndY+2' };
      shapes.s4!.fx = { Height: 'Sheet.2!Height' };
      shapes.s5!.fx = { Width: 'Sheet.4!Height+1' };
    },
  );
  const moved = edit(doc, ({ shapes }) => {
    shapes.s2!.x = 7;
  });
  // The end of the connector is at the left side of s2, 7 - 0.5, so the formula must be worked out
  // after the line has followed.
  expect(shape(moved, 's3').x).toBe(6.5);
  const text = textOf(Array(30).fill('line').join('\n'));
  const grown = edit(moved, ({ shapes }) => {
    shapes.s2!.text = text;
  });
  const { h } = shape(grown, 's2');
  // Three steps depend on each other: the text sets the height of s2, s4 copies it, and s5 adds 1
  // to what s4 has got.
  expect([h > 3, shape(grown, 's4').h, shape(grown, 's5').w]).toEqual([true, h, h + 1]);
});

test('hooks run once for a page that an edit concerns, on drafts, and what they move is followed', () => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
      [9, 9],
    ],
    (_, page) => connector(page, 'line', 's2', 's3'),
  );
  const seen: string[][] = [];
  recalcHooks.add(({ before, page, changed, base }) => {
    if (!before || !changed.has('s1')) return;
    // A copy is kept, because the hook itself adds to the set further down.
    seen.push([...changed]);
    expect(base.shapes.s1).not.toBe(before.shapes.s1);
    page.shapes.s2!.y = page.shapes.s1!.y;
    // A hook reports what it moved by adding the id here, and the connector that begins at s2 has
    // to follow.
    changed.add('s2');
  });
  const after = edit(doc, page => moveShapes(page, ['s1'], 0, 2));
  expect(seen[0]).toEqual(['s1']);
  expect(pins(after, 's2')).toEqual([[5, 3]]);
  expect(ends(after, 'line')[0]).not.toEqual(ends(doc, 'line')[0]);
  const runs = seen.length;
  // The helper recalculates twice, so only the count before and after is compared. Renaming the
  // page changes no shape, and the hook must not run for it.
  edit(doc, page => Object.assign(page, { name: 'Other' }));
  expect(seen).toHaveLength(runs);
});

test('a connector keeps its way when all round it moves alike, and finds another when that leads it to other shapes', () => {
  const doc = scene(
    [
      [2, 2],
      [6, 2],
      [4, 20],
    ],
    (_, page) => connector(page, 'line', 's1', 's2'),
  );
  const way = [
    [2.5, 2],
    [4, 2],
    [4, 2.5],
    [5, 2.5],
    [5, 2],
    [5.5, 2],
  ].map(([x, y]) => ({ x: x!, y: y! }));
  // The detour at y = 2.5 isn't needed, so a new search would hardly give it back. That it
  // survives the moves below shows that the way was shifted, not found again.
  const drawn = update(doc, ({ pages }) => Object.assign(pages[0]!.shapes.line!, { route: way, h: 0.5 }));
  for (const ids of [
    ['s1', 's2'],
    ['s1', 's2', 's3'],
  ]) {
    const moved = edit(drawn, page => moveShapes(page, ids, 1, 3));
    expect(shape(moved, 'line').route).toEqual(way.map(({ x, y }) => ({ x: x + 1, y: y + 3 })));
  }
  // At y = 20 the old way would run through s3, which lies at x = 4 between the two shapes, so
  // keeping it is no longer right.
  const met = edit(drawn, page => moveShapes(page, ['s1', 's2'], 0, 18));
  // No point of the route may lie within the box of s3, which is half a unit to each side of (4,
  // 20).
  expect(shape(met, 'line').route!.every(({ x, y }) => Math.abs(x - 4) > 0.5 || Math.abs(y - 20) > 0.5)).toBe(true);
  expect(shape(met, 'line').route).not.toHaveLength(way.length);
});

test('a connector that leaves a shape takes another side than those that arrive there, also after them', () => {
  const doc = scene(
    [
      [2, 2],
      [2, 4],
      [2, 6],
      [5, 7],
    ],
    (_, page) => {
      connector(page, 'next', 's2', 's3');
      connector(page, 'branch', 's2', 's4');
      // The arriving line is added last, so the sides of the two that leave have to be chosen with
      // regard to a line that comes after them.
      connector(page, 'first', 's1', 's2');
    },
  );
  const sideOf = (moved: Doc, line: string, end: 0 | 1) =>
    [ends(moved, line)[end]![0]! - shape(moved, 's2').x, ends(moved, line)[end]![1]! - shape(moved, 's2').y].map(round);
  const aside = edit(doc, page => moveShapes(page, ['s2'], 3, 0));
  expect(sideOf(aside, 'first', 1)).toEqual([-0.5, 0]);
  // Offsets count from the centre of s2, so [0, 0.5] is the bottom and [-0.5, 0] the left side.
  // Two lines that both leave may share a side.
  expect(sideOf(aside, 'next', 0)).toEqual([0, 0.5]);
  expect(sideOf(aside, 'branch', 0)).toEqual([0, 0.5]);
  // Only the shape before it moves, so that its connector arrives where the other leaves.
  const below = edit(doc, page => moveShapes(page, ['s1'], 0, 7));
  expect(sideOf(below, 'first', 1)).not.toEqual(sideOf(below, 'next', 0));
});

test('a way shaped by hand is forgotten when an end moves on its own, and goes along with both', () => {
  const doc = scene(
    [
      [1, 1],
      [5, 1],
      [3, 9],
    ],
    (_, page) =>
      connector(page, 'line', 's1', 's2', { begin: { shape: 's1', point: 3 }, end: { shape: 's2', point: 1 } }),
  );
  const way = [
    [1.5, 1],
    [3, 1],
    [3, 3],
    [4, 3],
    [4, 1],
    [4.5, 1],
  ].map(([x, y]) => ({ x: x!, y: y! }));
  const shaped = edit(doc, page => {
    Object.assign(page.shapes.line!, { route: way });
    // The way is set both as the route and as the one shaped by hand, so that recalculation finds
    // the two in agreement.
    page.shapes.line!.conn!.manual = way;
  });
  expect(shape(shaped, 'line').route).toEqual(way);
  const both = edit(shaped, page => moveShapes(page, ['s1', 's2'], 0, 4));
  const moved = way.map(({ x, y }) => ({ x, y: y + 4 }));
  // The stored way has to shift along with the route. If it stayed behind, it would no longer meet
  // the shapes.
  expect([shape(both, 'line').route, shape(both, 'line').conn!.manual]).toEqual([moved, moved]);
  const one = edit(shaped, page => moveShapes(page, ['s2'], 0, 1));
  expect(shape(one, 'line').conn).not.toHaveProperty('manual');
  const blocked = edit(one, page => moveShapes(page, ['s3'], 0, -8));
  // With the manual way gone, the line makes room again when s3 comes to (3, 1), between its two
  // ends.
  expect(shape(blocked, 'line').route).not.toEqual(shape(one, 'line').route);
});
