/*
 * Runs the edits of shapes on a page, and of the list of pages, on small drawings and checks what
 * they leave. A test builds a document of numbered boxes and connectors, applies an edit to a
 * draft through `update`, and compares the page after with the one before or with positions worked
 * out by hand. An edit that changes nothing has to give back the very same document, which `toBe`
 * checks. The registry of relation rules is shared: a rule that one test adds stays for those
 * after it.
 */
import { expect, test } from 'vitest';
import { placeBasic } from '../masters/place.ts';
import { newDoc, newLayer } from '../model/create.ts';
import { cornerPoints, shapeBounds } from '../model/frame.ts';
import { textOf } from '../model/rich-text.ts';
import { relationRules } from '../registries/rules.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { alignShapes, distributeShapes } from './align.ts';
import { copyShapes } from './copy.ts';
import { deleteShapes } from './delete.ts';
import { addToGroup, groupShapes, ungroupShapes } from './group.ts';
import { moveShapes } from './move.ts';
import { reorderShapes } from './order.ts';
import { addPage, removePage } from './page-list.ts';
import { setCharStyle, setFillStyle, setLineStyle } from './style.ts';
import { flipShapes, rotateShapes } from './turn.ts';

/** A page with boxes s1, s2 … of 1 by 1 whose centres are given, and dynamic connectors between numbered boxes. */
function drawing(centers: [number, number][], lines: [number, number][] = []): Doc {
  return update(newDoc(), doc => {
    const page = doc.pages[0]!;
    for (const [x, y] of centers) placeBasic(doc, page, 'rect', x, y, 1, 1);
    for (const [from, to] of lines) {
      // Connectors are numbered on from the boxes: with three boxes the first connector is s4, and
      // a group or copy made later carries on behind the last connector. The ids that the tests
      // expect rest on this order.
      const id = `s${doc.nextId++}`;
      // A connector leaves at the right edge of one box and arrives at the left edge of the other,
      // half a unit from their centres: from [1, 1] to [3, 1] it runs from x 1.5 to 2.5.
      const begin = { x: centers[from - 1]![0] + 0.5, y: centers[from - 1]![1] };
      const end = { x: centers[to - 1]![0] - 0.5, y: centers[to - 1]![1] };
      page.shapes[id] = {
        id,
        kind: 'line',
        name: id,
        x: begin.x,
        y: begin.y,
        w: end.x - begin.x,
        h: 0,
        begin,
        end,
        route: [begin, end],
        conn: { route: 'rightAngle', dynamic: true, begin: { shape: `s${from}` }, end: { shape: `s${to}` } },
      };
      page.root.push(id);
    }
  });
}

/** Runs an edit and gives the page after it. */
function edited(doc: Doc, edit: (page: Page, doc: Doc) => unknown): Page {
  // Gives the first page only; a test that needs another page or the whole document calls `update`
  // itself.
  return update(doc, draft => edit(draft.pages[0]!, draft)).pages[0]!;
}

/**
 * Six decimals hide the rounding errors of turning. Adding 0 makes 0 of -0, which `toEqual` would
 * tell apart: -1e-9 rounds to -0 first.
 */
const round = (n: number) => Math.round(n * 1e6) / 1e6 + 0;
/**
 * The corners as they lie on the page, whatever group the shape is in, so that a member can be
 * compared with a loose shape. Their order counts too, as lists are compared place by place.
 */
const look = (page: Page, id: string) =>
  cornerPoints(page, page.shapes[id]!).map(({ x, y }) => [round(x), round(y)].join());
/**
 * The stored position, which for a member of a group is in the group's own frame and not on the
 * page.
 */
const pin = ({ x, y }: Shape) => [round(x), round(y)];

test('moving takes container members along once, and holds connector ends glued to shapes at rest', () => {
  const doc = update(
    drawing(
      [
        [1, 1],
        [3, 1],
        [5, 1],
      ],
      [
        [1, 2],
        [2, 3],
      ],
    ),
    ({ pages: [page] }) => {
      // s2 is left out of the ids moved below, so it can only come along as a member of s1.
      page!.shapes.s1!.cont = { kind: 'container', members: ['s2'] };
    },
  );
  const page = edited(doc, page => moveShapes(page, ['s1', 's4', 's5'], 1, 2));
  expect(['s1', 's2', 's3'].map(id => pin(page.shapes[id]!))).toEqual([
    [2, 3],
    [4, 3],
    [5, 1],
  ]);
  // Both boxes of s4 move, s2 through its container, so the whole line shifts by 1, 2, its route
  // included.
  expect(page.shapes.s4).toMatchObject({
    begin: { x: 2.5, y: 3 },
    end: { x: 3.5, y: 3 },
    route: [
      { x: 2.5, y: 3 },
      { x: 3.5, y: 3 },
    ],
  });
  // s3 rests, so only the begin of s5 follows s2, from 3.5, 1 to 4.5, 3. The route keeps its old
  // points, since it is only made anew when the line is routed again.
  expect(page.shapes.s5).toMatchObject({
    begin: { x: 4.5, y: 3 },
    end: { x: 4.5, y: 1 },
    route: [
      { x: 3.5, y: 1 },
      { x: 4.5, y: 1 },
    ],
  });
  expect(pin(edited(doc, page => moveShapes(page, ['s1'], 1, 2, { withMembers: false })).shapes.s2!)).toEqual([3, 1]);
});

test('a member of a turned and mirrored group moves, turns and flips as the page shows it', () => {
  const doc = update(
    drawing([
      [1, 1],
      [3, 1],
    ]),
    (doc: Doc) => {
      const page = doc.pages[0]!;
      page.shapes.s1!.w = 2;
      page.shapes.s1!.angle = 20;
      const id = groupShapes(doc, page, ['s1', 's2'])!;
      Object.assign(page.shapes[id]!, { angle: 30, flipX: true });
    },
  );
  // The same shapes without their group serve as the yardstick: an edit there needs no conversion
  // into a turned and mirrored frame.
  const free = edited(doc, page => void ungroupShapes(page, ['s3']));
  const edits: ((page: Page) => void)[] = [
    page => moveShapes(page, ['s1'], 1, 0.5),
    page => rotateShapes(page, ['s1'], 25),
    page => rotateShapes(page, ['s1', 's2'], 90, { x: 0, y: 0 }),
    page => flipShapes(page, ['s1'], true),
    page => flipShapes(page, ['s1', 's2'], false),
  ];
  for (const edit of edits) {
    // The edit runs once on the loose shapes and once on the members, and s1 must end up with the
    // same corners on the page.
    const outside = edited({ ...doc, pages: [free] }, edit);
    expect(look(edited(doc, edit), 's1')).toEqual(look(outside, 's1'));
  }
});

// The number is the angle that s1, at 350 within the group, has once it is loose. Turning adds:
// 350 + 30 gives 20. One mirroring reverses the angle first: 350 becomes 10, and 10 + 30 gives 40.
// Two mirrorings cancel out, which gives 20 again.
test.each([
  ['turned', { angle: 30 }, 20],
  ['turned and mirrored', { angle: 30, flipX: true }, 40],
  ['turned and mirrored twice', { angle: 30, flipX: true, flipY: true }, 20],
  ['only mirrored', { flipY: true }, 10],
])('leaving and joining a group that is %s changes nothing to see', (_, stance, angle) => {
  const doc = update(
    drawing(
      [
        [1, 1],
        [3, 2],
      ],
      [[1, 2]],
    ),
    (doc: Doc) => {
      const page = doc.pages[0]!;
      page.shapes.s1!.angle = 350;
      Object.assign(page.shapes[groupShapes(doc, page, ['s1', 's2', 's3'])!]!, stance);
    },
  );
  const before = doc.pages[0]!;
  const free = edited(doc, page => void ungroupShapes(page, ['s4']));
  expect(free.root).toEqual(['s1', 's2', 's3']);
  expect(free.shapes.s1!.angle).toBeCloseTo(angle);
  for (const id of free.root) expect(look(free, id)).toEqual(look(before, id));

  // The emptied group keeps its box and its stance, so the shapes join a frame that is already
  // turned or mirrored and have to be converted into it.
  const empty: Shape = { ...before.shapes.s4!, children: [] };
  const joined = edited(
    { ...doc, pages: [{ ...free, shapes: { ...free.shapes, s4: empty }, root: [...free.root, 's4'] }] },
    page => void addToGroup(page, 's4', ['s1', 's2', 's3']),
  );
  expect(joined.root).toEqual(['s4']);
  // Joining undoes what leaving did: for the group turned by 30, 20 - 30 is -10, which is stored
  // as 350.
  expect(joined.shapes.s1!.angle).toBeCloseTo(350);
  for (const id of free.root) expect(look(joined, id)).toEqual(look(before, id));
});

test('a group takes the place of its frontmost member and grows for what joins it', () => {
  const doc = drawing([
    [1, 1],
    [2, 2],
    [3, 3],
    [4, 4],
    [5, 5],
  ]);
  const page = edited(doc, (page, doc) => void groupShapes(doc, page, ['s4', 's2']));
  expect(page.root).toEqual(['s1', 's3', 's6', 's5']);
  // The children stand in stacking order, not in the order asked for. The boxes of s2 and s4 reach
  // from 1.5 to 4.5, which gives a size of 3 around the centre 3.
  expect(page.shapes.s6).toMatchObject({ name: 'Group.6', x: 3, y: 3, w: 3, h: 3, children: ['s2', 's4'] });
  // The group itself and an id that no shape has are passed over; only s5 joins.
  const grown = edited({ ...doc, pages: [page] }, page => void addToGroup(page, 's6', ['s5', 's6', 'none']));
  // Bounds start at the corner, unlike the pin above: s5 reaches to 5.5, so the box runs from 1.5
  // over a width of 4.
  expect(shapeBounds(grown, grown.shapes.s6!)).toEqual({ x: 1.5, y: 1.5, w: 4, h: 4 });
  // Growing changes the group's own frame, so the members' stored positions must be adjusted for
  // them to stay where they are on the page.
  for (const id of ['s2', 's4', 's5']) expect(look(grown, id)).toEqual(look(page, id));
  // A single shape makes no group.
  expect(update(doc, doc => void groupShapes(doc, doc.pages[0]!, ['s1']))).toBe(doc);
});

test('deleting a step of a flow joins its two connectors; otherwise the connectors go too', () => {
  const doc = drawing(
    [
      [1, 1],
      [3, 1],
      [5, 1],
    ],
    [
      [1, 2],
      [2, 3],
    ],
  );
  const healed = edited(doc, page => deleteShapes(page, ['s2']));
  // s4 survives and takes over the far end of s5, so that one connector leads from s1 to s3.
  expect(healed.root).toEqual(['s1', 's3', 's4']);
  expect(healed.shapes.s4!.conn).toMatchObject({ begin: { shape: 's1' }, end: { shape: 's3' } });
  expect(edited(doc, page => deleteShapes(page, ['s2'], { heal: false })).root).toEqual(['s1', 's3']);
  // A step that was gone to and come back from leaves no loop behind.
  const thereAndBack = drawing(
    [
      [1, 1],
      [3, 1],
    ],
    [
      [1, 2],
      [2, 1],
    ],
  );
  // Joining s3 and s4 here would give a connector from s1 to s1, so both go.
  expect(edited(thereAndBack, page => deleteShapes(page, ['s2'])).root).toEqual(['s1']);
  // Where the two are connected already, a second connector would say nothing.
  const rootWithBoth = (...[own, others]: (string | undefined)[]) =>
    edited(doc, page => {
      const { conn, ...line } = doc.pages[0]!.shapes.s4!;
      // s6 leads straight from s1 to s3, as s4 would after the joining, so the labels decide
      // whether s4 is still worth keeping.
      page.shapes.s6 = { ...line, id: 's6', text: textOf(others), conn: { ...conn!, end: { shape: 's3' } } };
      page.shapes.s4!.text = textOf(own);
      page.root.push('s6');
      deleteShapes(page, ['s2']);
    }).root;
  expect(rootWithBoth()).toEqual(['s1', 's3', 's6']);
  expect(rootWithBoth('hunts', 'hunts')).toEqual(['s1', 's3', 's6']);
  // With different labels the two connectors say different things, so both stay.
  expect(rootWithBoth('hunts', 'eats')).toEqual(['s1', 's3', 's4', 's6']);
  // What is gone leaves no relation between those that it stood between.
  relationRules.push(master => master === 'related');
  const related = update(doc, draft => void Object.assign(draft.pages[0]!.shapes.s4!, { master: 'related' }));
  // s4 is a relation now, so it isn't joined with s5 and both go with s2.
  expect(edited(related, page => deleteShapes(page, ['s2'])).root).toEqual(['s1', 's3']);
  const message = update(doc, ({ pages: [page] }) => {
    // A relation beside s5, from s2 to s3 as well. It goes with s2, but doesn't keep s4 and s5
    // from being joined.
    page!.shapes.s6 = { ...page!.shapes.s5!, id: 's6', master: 'related' };
    page!.root.push('s6');
  });
  expect(edited(message, page => deleteShapes(page, ['s2'])).root).toEqual(['s1', 's3', 's4']);
  expect(edited(doc, page => deleteShapes(page, ['s2'], { connectors: false })).root).toEqual(['s1', 's3', 's4', 's5']);
  // With s1 gone too, nothing is left for s5 to be joined to.
  expect(edited(doc, page => deleteShapes(page, ['s1', 's2'])).root).toEqual(['s3']);
  // A shape protected from deletion stays, and so do its connectors.
  const kept = update(doc, ({ pages: [page] }) => Object.assign(page!.shapes.s2!, { prot: { delete: true } }));
  expect(update(kept, ({ pages: [page] }) => deleteShapes(page!, ['s2']))).toBe(kept);
});

test('nothing is left of a group whose members were deleted, nor of what named them', () => {
  const doc = update(
    drawing([
      [1, 1],
      [3, 1],
      [5, 1],
    ]),
    (doc: Doc) => {
      const page = doc.pages[0]!;
      const inner = groupShapes(doc, page, ['s1', 's2'])!;
      // The container holds the group, not the boxes, so its list is only emptied if the group
      // that the deletion leaves without children is taken out of it as well.
      page.shapes.s3!.cont = { kind: 'container', members: [inner] };
      page.comments = [{ id: 'c1', shape: 's1', author: '', initials: '', date: '', text: '', replies: [] }];
    },
  );
  const page = edited(doc, page => deleteShapes(page, ['s1', 's2']));
  expect(Object.keys(page.shapes)).toEqual(['s3']);
  expect(page.root).toEqual(['s3']);
  expect(page.shapes.s3!.cont!.members).toEqual([]);
  expect(page.comments).toEqual([]);
});

test('copies refer to copies, and to nothing that was not copied', () => {
  const doc = update(
    drawing(
      [
        [1, 1],
        [3, 1],
        [5, 1],
      ],
      [
        [1, 2],
        [2, 3],
      ],
    ),
    ({ pages: [page] }) => {
      const { s1, s2, s3 } = page!.shapes;
      s1!.glue2d = { shape: 's2', point: 0, from: 0 };
      s2!.glue2d = { shape: 's3', point: 0, from: 0 };
      s1!.callout = { target: 's2' };
      s2!.callout = { target: 's3' };
      s3!.gg = { x: { g: 'g1', at: 0 } };
      s1!.comments = 2;
    },
  );
  let ids: string[] = [];
  const page = edited(doc, (page, doc) => {
    // The new ids come out through a variable, as `edited` hands back the page and not the result
    // of the edit.
    ids = copyShapes(doc, page, page, ['s1', 's2', 's4', 's5'], 1, 1);
  });
  expect(ids).toEqual(['s6', 's7', 's8', 's9']);
  const [a, b, line, loose] = ids.map(id => page.shapes[id]!);
  expect(pin(a!)).toEqual([2, 2]);
  expect(a).toMatchObject({ glue2d: { shape: 's7' }, callout: { target: 's7' } });
  // The count of comments isn't copied, and glue to s3, which has no copy, is dropped.
  expect([a!.comments, b!.glue2d]).toEqual([undefined, undefined]);
  // Unlike glue, a callout keeps pointing at the original when its target wasn't copied.
  expect(b!.callout!.target).toBe('s3');
  expect(line!.conn).toMatchObject({ begin: { shape: 's6' }, end: { shape: 's7' } });
  expect(line!.route![0]).toEqual({ x: 2.5, y: 2 });
  // The end was glued to s3, so the copy of s5 is glued at its begin only.
  expect(loose!.conn).toEqual({ route: 'rightAngle', dynamic: true, begin: { shape: 's7' } });
});

test('formulas of copies name the copies', () => {
  const doc = update(
    drawing([
      [1, 1],
      [3, 1],
      [5, 1],
    ]),
    ({ pages: [page] }) => {
      const { s1, s2 } = page!.shapes;
      s1!.name = 'My box';
      // Sheets are named by number in any case of letters, by a quoted name, inside a string that
      // must stay as it is, and, in PinY, by the name of a box that isn't copied.
      s2!.fx = {
        Width: 'Sheet.1!Width * IF("Sheet.1!" = "", Height, sheet.2!Height)',
        Height: "'My box'!Height + ThePage!PageWidth",
        PinY: 'Rectangle.3!PinY',
      };
    },
  );
  const own = {
    Width: 'Sheet.4!Width * IF("Sheet.1!" = "", Height, Sheet.5!Height)',
    Height: 'Sheet.4!Height + ThePage!PageWidth',
  };
  const page = edited(doc, (page, doc) => copyShapes(doc, page, page, ['s1', 's2']));
  // On the same page the box that PinY names is still there, so that formula stays.
  expect(page.shapes.s5!.fx).toEqual({ ...own, PinY: 'Rectangle.3!PinY' });
  const [, other] = update(doc, doc => {
    const page = addPage(doc, null);
    copyShapes(doc, doc.pages[0]!, page, ['s1', 's2']);
  }).pages;
  // On another page that box can't be reached, so the copy has no PinY formula. The ids are the
  // same as before because both copies start from the same document.
  expect(other!.shapes.s5!.fx).toEqual(own);
});

test('a member copied without its group looks as it did within it', () => {
  const doc = update(
    drawing(
      [
        [1, 1],
        [3, 2],
      ],
      [[1, 2]],
    ),
    (doc: Doc) => {
      const page = doc.pages[0]!;
      page.shapes.s1!.w = 2;
      page.shapes.s1!.angle = 15;
      const id = groupShapes(doc, page, ['s1', 's2', 's3'])!;
      Object.assign(page.shapes[id]!, { angle: 40, flipY: true });
    },
  );
  const page = edited(doc, (page, doc) => void copyShapes(doc, page, page, ['s1', 's3']));
  // The copies land in the root behind the group s4, so the group's turn and mirroring must go
  // into their own angle and flip.
  expect(page.root).toEqual(['s4', 's5', 's6']);
  expect(look(page, 's5')).toEqual(look(page, 's1'));
  expect(look(page, 's6')).toEqual(look(page, 's3'));
});

test('rotating and flipping a single shape keeps its pin', () => {
  const doc = update(drawing([[1, 1]]), ({ pages: [page] }) => Object.assign(page!.shapes.s1!, { angle: 30 }));
  // Angles wrap into a full turn: 30 - 120 is -90, stored as 270, and 30 + 330 gives 0 below.
  // Flipping reverses 30 to 330.
  expect(edited(doc, page => rotateShapes(page, ['s1'], -120)).shapes.s1).toMatchObject({ x: 1, y: 1, angle: 270 });
  expect(edited(doc, page => rotateShapes(page, ['s1'], 330)).shapes.s1!.angle).toBe(0);
  expect(edited(doc, page => flipShapes(page, ['s1'], true)).shapes.s1).toMatchObject({
    x: 1,
    y: 1,
    angle: 330,
    flipX: true,
  });
});

test('shapes turn about their own middle, whatever stays upright beside them', () => {
  const centers: [number, number][] = [
    [1, 1],
    [3, 1],
    [2, 7],
  ];
  const doc = drawing(centers, [[1, 3]]);
  const fixed = update(doc, ({ pages: [page] }) => Object.assign(page!.shapes.s3!, { prot: { rotate: true } }));
  const turned = edited(fixed, page => rotateShapes(page, [...page.root], 90));
  // The centre is 2, 1, the middle of s1 and s2 alone. Had the protected s3 counted, it would be
  // 2, 4. The connector to s3 doesn't shift it either.
  expect(['s1', 's2', 's3'].map(id => pin(turned.shapes[id]!).join())).toEqual(['2,2', '2,0', '2,7']);
});

test('aligning follows the first shape; distributing keeps the outermost two', () => {
  const doc = drawing([
    [1, 1],
    [2.2, 3],
    [4, 2],
    [7, 5],
  ]);
  const left = edited(doc, page => alignShapes(page, ['s2', 's1', 's3'], 'left'));
  // The first id given is s2, so its left edge counts; the boxes are equally wide, so their pins
  // agree too.
  expect(['s1', 's2', 's3'].map(id => round(left.shapes[id]!.x))).toEqual([2.2, 2.2, 2.2]);
  const spread = edited(doc, page => distributeShapes(page, ['s4', 's2', 's1', 's3'], true));
  // s1 and s4 stay as the outermost by position, whatever the order of the ids, and the others are
  // spread between 1 and 7 in steps of 2.
  expect(['s1', 's2', 's3', 's4'].map(id => round(spread.shapes[id]!.x))).toEqual([1, 3, 5, 7]);
  expect(update(doc, ({ pages: [page] }) => distributeShapes(page!, ['s1', 's2'], true))).toBe(doc);
});

test('what lies in a container goes along with it when both are distributed, and lines up after it', () => {
  const boxes = drawing([
    [1, 1],
    [3, 3],
    [9, 2],
    [2.8, 3.2],
  ]);
  const doc = update(boxes, ({ pages: [page] }) => {
    page!.shapes.s2!.cont = { kind: 'container', members: ['s4'] };
  });
  const lefts = (page: Page) => ['s1', 's2', 's3', 's4'].map(id => round(page.shapes[id]!.x));
  // s4 isn't spaced as a box of its own: s2 goes from 3 to 5, halfway between 1 and 9, and takes
  // s4 along by 2, from 2.8 to 4.8.
  expect(lefts(edited(doc, page => distributeShapes(page, ['s4', 's1', 's2', 's3'], true)))).toEqual([1, 5, 9, 4.8]);
  // s4 is named before its container, yet must be lined up after it: s2 takes it from 2.8 to 0.8,
  // and then it goes to 1 itself. The other way round it would be carried off again.
  expect(lefts(edited(doc, page => alignShapes(page, ['s1', 's4', 's2'], 'left')))).toEqual([1, 1, 9, 1]);
});

// Chosen shapes keep their order among themselves, however the ids are listed. In the last case s5
// is in front already and stays, while s1 steps over s2.
test.each([
  ['front', ['s2', 's3'], 's1 s4 s5 s2 s3'],
  ['back', ['s4', 's2'], 's2 s4 s1 s3 s5'],
  ['forward', ['s2', 's3'], 's1 s4 s2 s3 s5'],
  ['backward', ['s2', 's3'], 's2 s3 s1 s4 s5'],
  ['forward', ['s5', 's1'], 's2 s1 s3 s4 s5'],
] as const)('%s moves neighbours as a block', (mode, ids, expected) => {
  const doc = drawing([
    [1, 1],
    [2, 1],
    [3, 1],
    [4, 1],
    [5, 1],
  ]);
  expect(edited(doc, page => reorderShapes(page, ids, mode)).root.join(' ')).toBe(expected);
  // The frontmost shape can't go further, so the list isn't written at all.
  expect(update(doc, ({ pages: [page] }) => reorderShapes(page!, ['s5'], 'forward'))).toBe(doc);
});

test('formatting replaces fills, adds to lines and rules over the text', () => {
  const doc = update(
    drawing([
      [1, 1],
      [2, 2],
    ]),
    ({ pages: [page] }) => {
      const { s1 } = page!.shapes;
      s1!.style = { fill: { type: 'gradient', gradient: { kind: 'linear', stops: [] } }, line: { weight: 3 } };
      s1!.text = {
        paras: [
          {
            runs: [
              { t: 'a', s: { size: 20 } },
              { t: 'b', s: { size: 8, bold: true } },
            ],
          },
        ],
      };
      page!.shapes.s2!.prot = { format: true };
    },
  );
  const page = edited(doc, page => {
    setFillStyle(page, ['s1', 's2'], { type: 'solid', color: '#ff0000' });
    setLineStyle(page, ['s1'], { color: '#00ff00' });
    setCharStyle(page, ['s1'], { size: 12 });
  });
  expect(page.shapes.s1!.style).toEqual({
    fill: { type: 'solid', color: '#ff0000' },
    line: { weight: 3, color: '#00ff00' },
    char: { size: 12 },
  });
  // The new size holds for the whole shape, so the runs lose their own; bold stays, as it wasn't
  // set.
  expect(page.shapes.s1!.text!.paras[0]!.runs).toEqual([{ t: 'a' }, { t: 'b', s: { bold: true } }]);
  expect(page.shapes.s2).toBe(doc.pages[0]!.shapes.s2);
});

test('a new page grows if the one before it does, or when a chart of any size goes on it', () => {
  const doc = newDoc();
  doc.pages[0]!.autoSize = false;
  const first = doc.pages[0]!.id;
  // The first call takes over `autoSize` from the page before; in the second, `grows` overrules
  // it.
  expect([addPage(doc, first).autoSize, addPage(doc, first, { grows: true }).autoSize]).toEqual([false, true]);
});

test('pages are named, placed and removed', () => {
  let doc = update(
    drawing(
      [
        [1, 1],
        [3, 1],
      ],
      [[1, 2]],
    ),
    doc => {
      doc.pages[0]!.layers.push(newLayer('Notes'));
      const back = addPage(doc, null, { bg: true });
      // Set before the next page is added, which takes the background over from this one.
      doc.pages[0]!.backPage = back.id;
      addPage(doc, doc.pages[0]!.id, { name: 'Page-3' });
    },
  );
  const names = () => doc.pages.map(page => page.name);
  expect(names()).toEqual(['Page-1', 'Page-3', 'Background-1']);
  doc = update(doc, doc => void addPage(doc, doc.pages[0]!.id));
  // Two foreground pages make 3 the first number tried; Page-3 is taken, so it becomes Page-4. The
  // page goes right behind the one named, and the background stays last.
  expect(names()).toEqual(['Page-1', 'Page-4', 'Page-3', 'Background-1']);
  expect(doc.pages[1]!.backPage).toBe(doc.pages[3]!.id);

  doc = update(doc, doc => void addPage(doc, doc.pages[0]!.id, { name: 'Copy', copyFrom: doc.pages[0]! }));
  expect(doc.pages[1]!.layers).toEqual(doc.pages[0]!.layers);
  expect(doc.pages[1]!.root).toHaveLength(3);
  // Shape ids are unique across the document, so no id of the copy may occur on its source page.
  expect(Object.keys(doc.pages[1]!.shapes).some(id => doc.pages[0]!.shapes[id])).toBe(false);

  // The fifth page is the background; removing it must also clear `backPage` on the pages that
  // used it.
  doc = update(doc, doc => void removePage(doc, doc.pages[4]!.id));
  expect(doc.pages.some(page => page.backPage)).toBe(false);
  const single = drawing([]);
  // The last foreground page can't be removed.
  expect(update(single, doc => expect(removePage(doc, doc.pages[0]!.id)).toBe(false))).toBe(single);
});
