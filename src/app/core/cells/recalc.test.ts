/*
 * Checks how cell formulas are calculated again after an edit, and how they are written, shown and
 * evaluated. Most of the recalculation tests settle a drawing first, so that its stored values
 * agree with its formulas, then run an edit and look at which values and formulas are left. A
 * formula whose result no longer fits a value set by the edit is dropped in many of these cases,
 * while guards, groups and copies have rules of their own. Lengths are in inches; y runs down the
 * page, but `PinY` is measured up from its bottom edge.
 */
import { expect, test } from 'vitest';
import { valueToFormula } from '../formula/text.ts';
import { newDoc, newPage } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import type { CellTarget } from '../model/sheet.ts';
import { copyShapes } from '../pages/copy.ts';
import { ungroupShapes } from '../pages/group.ts';
import { resizeShape } from '../pages/size.ts';
import { box } from '../testing/drawing.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import {
  cellFormulaText,
  evalActionFormula,
  evalFormula,
  hasCellFormula,
  shownFormula,
  writeCellFormula,
} from './formula.ts';
import { pageHasFormulas, recalcPageFormulas } from './recalc.ts';

const firstPage = (doc: Doc): Page => doc.pages[0]!;

/**
 * Unless its fields say otherwise, each shape stands at x = 2, y = 2 and is 2 wide and 1 high; the
 * expected numbers below build on this and on the page of 11 by 8.5.
 */
const withShapes = (shapes: Record<string, Partial<Shape>>): Doc => {
  const doc = newDoc();
  const page = firstPage(doc);
  // New shapes get their ids from here, which is why a copy below can be named as Sheet.100.
  doc.nextId = 100;
  Object.assign(page, { w: 11, h: 8.5 });
  for (const [id, fields] of Object.entries(shapes)) page.shapes[id] = box(2, 2, 2, 1, fields)(id, page);
  return doc;
};

/** An edit and the recalculation after it; gives the new document and the shapes that the formulas changed. */
function edit(doc: Doc, recipe: (page: Page, doc: Doc) => unknown): { doc: Doc; page: Page; changed: string[] } {
  // `void` drops what the recipe returns, as many recipes end in an `Object.assign` or a push.
  const edited = update(doc, draft => void recipe(firstPage(draft), draft));
  const changed = new Set<string>();
  // The recalculation gets the page from before the edit as well as the edited one, and a set in
  // which it notes the shapes that formulas changed.
  const next = update(edited, draft =>
    recalcPageFormulas(draft, firstPage(doc), firstPage(draft), changed, firstPage(edited)),
  );
  return { doc: next, page: firstPage(next), changed: [...changed] };
}

const first = (page: Page): CellTarget => ({ t: 'shape', s: page.shapes.s1! });
/**
 * An edit that does nothing still recalculates, so the stored values are the results of the
 * formulas before the real edit starts.
 */
const settle = (shapes: Record<string, Partial<Shape>>): Doc => edit(withShapes(shapes), () => {}).doc;

test('a new width of a group stretches what it holds, written or by a formula', () => {
  const group: Partial<Shape> = { kind: 'group', children: ['in'], w: 2, h: 1 };
  const inside = { parent: 's1', x: 0.5, y: 0.5, w: 0.5, h: 0.5 };
  const doc = withShapes({ s1: group, in: inside });
  const written = update(doc, draft => {
    const page = firstPage(draft);
    writeCellFormula(draft, page, first(page), 'Width', '4 in');
  });
  // The group goes from 2 to 4 wide, so x and w of the member double from 0.5 to 1, while its
  // height stays.
  expect(firstPage(written).shapes.in).toMatchObject({ x: 1, w: 1, h: 0.5 });
  const ruled = settle({ s1: { ...group, fx: { Height: 'Width*2' } }, in: inside });
  // The formula makes the group 4 high instead of 1, so y and h of the member grow fourfold, from
  // 0.5 to 2, and its width stays.
  expect(firstPage(ruled).shapes).toMatchObject({ s1: { h: 4 }, in: { y: 2, h: 2, w: 0.5 } });
});

test('a bar for the value 0 is a hair on its base line, and grows again', () => {
  const data = (value: string) => [{ key: 'Level', label: 'Level', type: 'number' as const, value }];
  const fx = { Height: 'Prop.Level/100*2', PinY: '1 in + Height/2' };
  const doc = settle({ s1: { h: 1.5, data: data(''), fx } });
  const { h, y } = firstPage(doc).shapes.s1!;
  // An empty value counts as 0, so the height is about 0 and `PinY` is 1 in, which is y = 8.5 - 1
  // = 7.5.
  expect([h, y]).toEqual([expect.closeTo(0, 2), expect.closeTo(7.5, 2)]);
  const { page } = edit(doc, ({ shapes }) => Object.assign(shapes.s1!, { data: data('50') }));
  // 50 gives a height of 50/100*2 = 1 and a `PinY` of 1.5 in, so y is 7.
  expect(page.shapes.s1).toMatchObject({ h: 1, y: 7, fx });
  // What is less than nothing hangs below the base line, or isn't there where the base itself is the pin.
  const below = (fields: Partial<Shape>) =>
    edit(doc, ({ shapes }) => Object.assign(shapes.s1!, { data: data('-25') }, fields)).page.shapes.s1!;
  // -25 gives -0.5. The shape is stored 0.5 high, but `PinY` still reckons with the negative
  // height: 1 - 0.25 = 0.75, so y is 7.75.
  expect(below({})).toMatchObject({ h: 0.5, y: 7.75, fx });
  // Here the new `fx` has no `PinY` and the pin lies on the edge, so there is nothing to hang from
  // and the height shrinks to about 0.
  expect(below({ locY: 0, fx: { Height: fx.Height } }).h).toBeCloseTo(0, 2);
});

test('shapes that move together stay tied by their formulas', () => {
  const doc = settle({ s1: {}, s2: { fx: { PinX: 'Sheet.1!PinX + 3 in' } } });
  const { page } = edit(doc, ({ shapes }) => {
    for (const id of ['s1', 's2']) shapes[id]!.x += 1;
  });
  // The edit puts s1 at 3 and s2 at 6. The formula gives 3 + 3 = 6 as well, so it agrees with the
  // move and stays.
  expect(page.shapes.s2).toMatchObject({ x: 6, fx: { PinX: 'Sheet.1!PinX + 3 in' } });
});

test('in a chain that moves together only the formula of its head is overridden', () => {
  const doc = settle({ s1: { fx: { PinX: '2 in + 0 in' } }, s2: { fx: { PinX: 'Sheet.1!PinX + 3 in' } } });
  const { page } = edit(doc, ({ shapes }) => {
    for (const id of ['s1', 's2']) shapes[id]!.x += 1;
  });
  // The formula of s1 still gives 2 where the edit says 3, so it goes; that of s2 gives 3 + 3 = 6
  // and fits.
  expect(page.shapes).toMatchObject({ s1: { x: 3 }, s2: { x: 6, fx: { PinX: 'Sheet.1!PinX + 3 in' } } });
  // With its last formula gone the shape has no `fx` at all, not an empty record.
  expect(page.shapes.s1!.fx).toBeUndefined();
});

test('a copy stands beside its original, whatever formulas say where that is, and keeps all others', () => {
  const fx = { PinX: 'Sheet.1!PinX + 3 in', PinY: 'Sheet.1!PinY', Width: 'Sheet.1!Width/2' };
  const doc = settle({ s1: {}, s2: { fx } });
  const copied = (ids: string[]) => {
    const copies: string[] = [];
    const { page } = edit(doc, (page, draft) => copies.push(...copyShapes(draft, firstPage(doc), page, ids, 0.5, 0.5)));
    // The last id is that of the copy of s2 in both calls.
    return page.shapes[copies.at(-1)!];
  };
  // The place formulas would put the copy right on s2, at 5 and 2, so they give way to the offset
  // of 0.5. The width says nothing about the place and keeps its formula.
  expect(copied(['s2'])).toMatchObject({ x: 5.5, y: 2.5, w: 1, fx: { Width: fx.Width } });
  // With what it is tied to, it goes on following that.
  expect(copied(['s1', 's2'])).toMatchObject({ x: 5.5, y: 2.5, fx: { PinX: 'Sheet.100!PinX + 3 in' } });
});

test('copies of shapes in rows keep their rows, also where only some are tied to both their neighbours and the page', () => {
  const PinY = 'ThePage!PageHeight - 2 in';
  const doc = settle({ s1: { fx: { PinY } }, s2: { fx: { PinX: 'Sheet.1!PinX + 3 in', PinY } } });
  // Both shapes are tied to the page by `PinY`, and s2 also to s1 by `PinX`. Keeping `PinY` would
  // pull the copies back up to y = 2.
  const { page } = edit(doc, (page, draft) => copyShapes(draft, firstPage(doc), page, ['s1', 's2'], 0.5, 0.5));
  // The copies come after s1 and s2 because an object lists such keys in the order in which they
  // were added.
  const [a, b, c, d] = Object.values(page.shapes);
  expect([c!.x - a!.x, d!.x - b!.x, c!.y - a!.y, d!.y - b!.y]).toEqual([0.5, 0.5, 0.5, 0.5]);
});

test('copies stay at the margin that one axis is tied to, and members of a copied group where their formulas say', () => {
  const places = { note: { PinX: '8 in' }, level: { PinX: '1 in', PinY: '0.5 in' } };
  const doc = settle({
    note: { fx: places.note },
    s1: { kind: 'group', children: ['level'] },
    level: { parent: 's1', fx: places.level },
  });
  const { note, s1, level } = firstPage(doc).shapes;
  const { page } = edit(doc, ({ shapes }) => {
    shapes.note2 = { ...note!, id: 'note2', x: 3, y: 5 };
    shapes.beside = { ...note!, id: 'beside', x: 3 };
    shapes.s3 = { ...s1!, id: 's3', x: 6, children: ['level2'] };
    shapes.level2 = { ...level!, id: 'level2', parent: 's3', x: 1.5, y: 0.2 };
  });
  // This copy differs from the note in y too, so going back to the margin at x = 8 doesn't cover
  // the note.
  expect(page.shapes.note2).toMatchObject({ x: 8, y: 5, fx: places.note });
  // This one has the same y as the note, so x = 8 would hide it behind the note; it stays at 3.
  expect(page.shapes.beside!.x).toBe(3);
  // The group was moved as a whole, so its member follows its own formula within the group, from
  // 1.5 back to 1.
  expect(page.shapes.level2).toMatchObject({ x: 1, fx: places.level });
});

test('shapes stay where an edit put them, also when some of their formulas fit by chance', () => {
  const fx = (id: number) => ({ PinX: `Sheet.${id}!PinX + 1 in`, PinY: `Sheet.${id}!PinY` });
  const ids = [1, 2, 3, 4, 5, 6, 7, 8, 9];
  // Each shape hangs on the one before it, so the chain settles in one row from x = 2 to x = 10.
  const doc = settle(Object.fromEntries(ids.map(id => [`s${id}`, id > 1 ? { fx: fx(id - 1) } : {}])));
  // Into three rows, the second of which goes back.
  const places = ids.map(id => ({
    x: [2.5, 3.5, 4.5, 4.2, 3, 2.2, 8.5, 9.5, 10.5][id - 1]!,
    y: 2 + Math.floor((id - 1) / 3),
  }));
  const { page } = edit(doc, ({ shapes }) => {
    for (const id of ids) Object.assign(shapes[`s${id}`]!, places[id - 1]);
  });
  // If a formula that no longer fits were kept, it would drag its shape, and those after it in the
  // chain, away from these places.
  expect(ids.map(id => page.shapes[`s${id}`])).toMatchObject(places);
  // s9 stands at 10.5, just 1 in beyond s8 at 9.5 and in the same row, so its formulas still hold
  // and are kept.
  expect(page.shapes.s9!.fx).toEqual(fx(8));
});

test('members keep their formulas when their group gets another size', () => {
  const fx = { Width: 'Sheet.1!Width - 1 in', PinX: 'Sheet.1!Width/2', PinY: 'Sheet.1!Height - 0.25 in' };
  const doc = settle({ s1: { kind: 'group', children: ['s2'], w: 4, h: 2 }, s2: { parent: 's1', fx } });
  const { page } = edit(doc, page => resizeShape(page, page.shapes.s1!, 6, 3));
  // Stretching alone would make the member 4.5 wide; its formula says 6 - 1 = 5 and wins. `PinY`
  // gives 2.75 from the bottom of a group 3 high, so y is 0.25. The height has no formula and
  // stretches from 1 to 1.5.
  expect(page.shapes.s2).toMatchObject({ x: 3, y: 0.25, w: 5, h: 1.5, fx });
  const moved = edit(doc, page => {
    resizeShape(page, page.shapes.s1!, 6, 3);
    page.shapes.s2!.x = 1;
  });
  // The hand-set x differs from the 3 that `PinX` gives, so that formula alone is dropped; the
  // others are only affected by the new size.
  expect(moved.page.shapes.s2).toMatchObject({ x: 1, fx: { Width: fx.Width, PinY: fx.PinY } });
  expect(moved.page.shapes.s2!.fx).not.toHaveProperty('PinX');
});

test('groups that stand across stretch what they hold along their own sides', () => {
  const outer: Partial<Shape> = { kind: 'group', children: ['s2'], w: 2, h: 2 };
  const across: Partial<Shape> = { kind: 'group', children: ['s3'], parent: 's1', w: 2, h: 1, angle: 90 };
  const inside = { parent: 's2', x: 1, y: 0.5, w: 2, h: 1 };
  const doc = withShapes({ s1: outer, s2: across, s3: inside });
  // The inner group is turned by 90 degrees, so its height lies along the width of the outer one.
  // Doubling that width takes the inner height from 1 to 2 and leaves its width at 2.
  const wide = edit(doc, page => resizeShape(page, page.shapes.s1!, 4, 2)).page.shapes;
  expect([wide.s2, wide.s3]).toMatchObject([
    { w: 2, h: 2 },
    { x: 1, y: 1, w: 2, h: 2 },
  ]);
  const ruled = firstPage(settle({ s1: { ...outer, fx: { Width: '3 in + 1 in' } }, s2: across, s3: inside })).shapes;
  // A width that comes from a formula has to reach the innermost shape in the same way as a resize
  // by hand.
  expect(ruled.s3).toEqual(wide.s3);
});

test('a cell follows what its formula names, whatever the order of the shapes', () => {
  const doc = settle({
    s1: { fx: { Width: 'Sheet.2!Width + 1 in', Height: 'Width*2' } },
    s2: { fx: { Width: 'Sheet.3!Height' } },
    s3: {},
    s4: {},
  });
  const { page, changed } = edit(doc, page => {
    page.shapes.s3!.h = 2;
  });
  // s3 is now 2 high, so s2 becomes 2 wide, s1 2 + 1 = 3 wide and then 3 * 2 = 6 high.
  expect([page.shapes.s1, page.shapes.s2]).toMatchObject([{ w: 3, h: 6 }, { w: 2 }]);
  // s2 is noted before s1, which reads it, although s1 comes first on the page. s3 isn't noted, as
  // the edit and not a formula changed it.
  expect(changed).toEqual(['s2', 's1']);
  // A shape that nothing touched stays the very same object.
  expect(page.shapes.s4).toBe(firstPage(doc).shapes.s4);
});

test('an edit that moves no formula leaves the drawing as it is', () => {
  const fx = {
    Width: 'Height*3/7',
    Angle: '1/3',
    'User.Third': '1/3 in',
    'Prop.Date': 'DATE(2026,1,2)',
    LineWeight: '1/7',
  };
  const doc = settle({ s1: { fx, data: [{ key: 'Date', label: '', type: 'date', value: '' }] } });
  // Thirds and sevenths have no exact decimals, so a stored value can differ a little from a fresh
  // result. Such a difference must not count as a change, hence the check for the same object and
  // not just an equal one.
  expect(edit(doc, () => {}).doc).toBe(doc);
});

test('a value written by hand replaces the formula, unless that is guarded', () => {
  const doc = settle({
    s1: { fx: { Height: 'Width*2', PinX: 'Width' } },
    s2: { fx: { Height: 'GUARD(Width*2)' } },
  });
  const { page } = edit(doc, page => {
    page.shapes.s1!.h = 5;
    page.shapes.s2!.h = 5;
  });
  // The `Height` formula would give 4, so the 5 written by hand ends it, while `PinX` goes on.
  expect(page.shapes.s1).toMatchObject({ h: 5, fx: { PinX: 'Width' } });
  expect(page.shapes.s1!.fx).not.toHaveProperty('Height');
  // The guard holds against the edit: the height returns to 2 * 2 = 4 and the formula stays.
  expect(page.shapes.s2).toMatchObject({ h: 4, fx: { Height: 'GUARD(Width*2)' } });
});

test('shapes stay where they are seen when they come into a group or out of one, also with guarded places', () => {
  const fx = { Width: 'GUARD(Height*2)', PinX: 'GUARD(Width*0.5)' };
  const doc = settle({ s1: { kind: 'group', children: ['s2'], x: 5, w: 4 }, s2: { parent: 's1', fx } });
  const { page } = edit(doc, page => ungroupShapes(page, ['s1']));
  // The group's left edge is at 5 - 4/2 = 3 and the member stands 1 in from it, so on the page it
  // is at 4. Its `PinX` would still give 1, so that formula has to go even though it is guarded.
  expect(page.shapes.s2).toMatchObject({ x: 4, fx: { Width: fx.Width } });
  expect(page.shapes.s2!.fx).not.toHaveProperty('PinX');
});

test('formulas of cells that only followed the size stay', () => {
  const fx = { TxtWidth: 'Width - 0.5 in', LocPinX: 'Width*0.25', 'Connections.X1': 'Width/4' };
  const conns = [{ x: 0.5, y: 0, dir: null }];
  const { page } = edit(settle({ s1: { fx, conns } }), page => {
    page.shapes.s1!.w = 4;
  });
  // These cells are stored as fractions of the size, so the new width alone shifts their values.
  // That isn't an edit by hand and must not end their formulas.
  expect(page.shapes.s1!.fx).toEqual(fx);
  // At 4 wide the text gets 3.5, the pin lies 1 in from the left, a fraction of 0.25, and the
  // connection point lies at 1 in as well.
  expect(page.shapes.s1).toMatchObject({ textBlock: { w: 3.5 / 4 }, locX: 0.25, conns: [{ x: 0.25 }] });
});

test('formulas in a circle and formulas that fail write nothing', () => {
  const doc = withShapes({
    s1: { fx: { Width: 'Height + 1', Height: 'Width + 1', PinX: 'Sheet.9!PinX', PinY: '1/0' } },
  });
  // A circle, a missing shape and a division by zero leave the stored values alone, so the
  // document remains the same object.
  expect(edit(doc, () => {}).doc).toBe(doc);
  const value = (text: string) => valueToFormula(evalFormula(doc, firstPage(doc), first(firstPage(doc)), text));
  expect(['Width', 'PinX', 'Nothing', 'Width +'].map(value)).toEqual(['#CIRC!', '#REF!', '#REF!', '#NAME?']);
});

test('a formula reads the text of another shape; cells that double a text come to an end', () => {
  const doubled = Object.fromEntries(Array.from({ length: 40 }, (_, i) => [`User.T${i + 1}`, `User.T${i}&User.T${i}`]));
  const doc = withShapes({ s1: { user: { T0: 'ab' }, fx: doubled }, s2: { text: textOf('there') } });
  const value = (text: string) => evalFormula(doc, firstPage(doc), first(firstPage(doc)), text);
  expect(value('SHAPETEXT(Sheet.2!TheText)')).toEqual({ k: 's', v: 'there' });
  // The text starts with 2 characters and doubles with each step, so T3 has 2 * 2 * 2 * 2 = 16.
  expect(value('LEN(User.T3)')).toMatchObject({ v: 16 });
  // T40 would need 2^41 characters, so the evaluation has to stop with an error before it builds
  // such a text.
  expect(value('User.T40')).toEqual({ k: 'e', v: '#VALUE!' });
});

test('pages and the document have formulas, too', () => {
  const start = withShapes({ s1: { fx: { Width: 'ThePage!PageWidth/2', Height: 'TheDoc!User.H' } } });
  const { doc, page } = edit(start, (page, doc) => {
    page.fx = { PageWidth: 'Sheet.1!PinX*4' };
    doc.fx = { 'User.H': 'ThePage!PageHeight/2' };
  });
  // The formulas cross from shape to page and back: `PinX` of 2 makes the page 8 wide and that
  // makes s1 4 wide. The document takes half of the page height, 4.25, which s1 reads as its
  // height.
  expect([page.w, page.shapes.s1!.w, page.shapes.s1!.h, doc.user]).toEqual([8, 4, 4.25, { H: '4.25 in' }]);
});

test('a page that is built in place is calculated in place', () => {
  const doc = withShapes({ s1: { fx: { Width: 'Sheet.2!Width*2' } }, s2: {} });
  const page = firstPage(doc);
  const s1 = page.shapes.s1!;
  const changed = new Set<string>();
  // There is no earlier page to compare with and no draft, so the values are written straight into
  // the given page and s1 remains the same object.
  recalcPageFormulas(doc, undefined, page, changed);
  expect([s1.w, page.shapes.s1 === s1, ...changed]).toEqual([4, true, 's1']);
});

// Each row holds a cell, the text given to it, the expected message, or null where it is accepted,
// and the fields that the shape must then have. Constants are stored as plain values without a
// formula: 3 ft 6 1/2 in is 36 + 6.5 = 42.5. A formula that can be parsed but fails, such as 1/0,
// is kept while the old value stays. 1e999 is beyond the largest number and is refused.
test.each([
  ['Width', '=3 in', null, { w: 3 }],
  ['Height', '-3 mm', "Height can't be -3 mm.", {}],
  ['Width', '0', "Width can't be 0.", {}],
  ['Width', '"x"', 'Width takes a number, not "x".', {}],
  ['Width', '3 ft 6 1/2 in', null, { w: 42.5 }],
  ['Width', '2\' 3"', null, { w: 27 }],
  ['Height', '1 1/2 in', null, { h: 1.5 }],
  ['Height', '=1,5 in', null, { h: 1.5 }],
  ['FillForegnd', '#00FF00', null, { style: { fill: { color: '#00ff00' } } }],
  ['width', 'Height*3', null, { w: 3, fx: { Width: 'Height*3' } }],
  ['PinX', '=1/0', null, { x: 2, fx: { PinX: '1/0' } }],
  ['User.New', '5', null, { user: { New: '5' } }],
  ['PinY', '= ', null, { y: 2 }],
  ['Foo', '5', 'This sheet has no cell named Foo.', {}],
  ['objtype', '2', "ObjType can't be changed.", {}],
  ['Prop.Missing', '5', "Prop.Missing can't be changed.", {}],
  ['PinX', '1 +', 'The formula ends too soon.', {}],
  ['PinX', '1e999', 'The value is not valid (#VALUE!).', {}],
])('%s is given %s', (name, text, message, fields) => {
  const doc = withShapes({ s1: {} });
  // The empty text is neither null nor one of the messages, so the test fails if the write doesn't
  // run.
  let answer: string | null = '';
  const next = update(doc, draft => {
    answer = writeCellFormula(draft, firstPage(draft), first(firstPage(draft)), name, text);
  });
  expect(answer).toBe(message);
  expect(firstPage(next).shapes.s1).toMatchObject(fields);
  // A refused text must leave no trace, so the document has to be the same object.
  if (message) expect(next).toBe(doc);
});

test('a constant ends the formula of its cell, a refused one does not', () => {
  const doc = withShapes({ s1: { fx: { Width: 'Height*3', ObjType: '2+1' } } });
  const next = update(doc, draft => {
    for (const name of ['width', 'ObjType']) {
      writeCellFormula(draft, firstPage(draft), first(firstPage(draft)), name, '3');
    }
  });
  // `Width` can be written, so the constant replaces its formula. `ObjType` can't, so it keeps its
  // own, although that gives 3 too.
  expect(firstPage(next).shapes.s1!.fx).toEqual({ ObjType: '2+1' });
});

test('the formula bar shows formulas, and values as formulas', () => {
  const doc = withShapes({ s1: { x: 2.5, fx: { Width: 'Height*2' }, tip: 'say "so"' } });
  const page = firstPage(doc);
  const texts = ['PinX', 'WIDTH', 'Comment', 'None'].map(name => cellFormulaText(doc, page, first(page), name));
  // A cell without a formula shows its value in the form of one, with quotes in a text doubled; a
  // name that isn't a cell shows nothing.
  expect(texts).toEqual(['=2.5 in', '=Height*2', '="say ""so"""', '']);
  expect([hasCellFormula(doc, page, first(page), 'width'), hasCellFormula(doc, page, first(page), 'PinX')]).toEqual([
    true,
    false,
  ]);
});

test('formulas know the shape, the page and the document', () => {
  const doc = withShapes({ s1: { name: 'Box' } });
  doc.props.author = 'Ann';
  doc.pages.push(newPage(doc, 'Second'), newPage(doc, 'Back', { bg: true }));
  const fact = (text: string, page = firstPage(doc)) => evalFormula(doc, page, first(firstPage(doc)), text);
  // The parts are Box, 1, Ann, 2 and 3: the background page isn't counted, so three pages give a
  // count of 2.
  expect(fact('NAME() & ID() & CREATOR() & PAGECOUNT() & TYPE()')).toMatchObject({ v: 'Box1Ann23' });
  expect(fact('PAGENUMBER()', doc.pages[1])).toMatchObject({ v: 2 });
  // The background page is the third in the list but is numbered 1, apart from the pages in the
  // foreground.
  expect(fact('PAGENUMBER()', doc.pages[2])).toMatchObject({ v: 1 });
});

test('the size of a text is known with its margins, wrapped or not', () => {
  const doc = withShapes({ s1: { text: textOf('some words to wrap') }, s2: {} });
  const size = (id: string, text: string) => {
    const value = evalFormula(doc, firstPage(doc), { t: 'shape', s: firstPage(doc).shapes[id]! }, text);
    // NaN makes the comparisons below fail, so an error value can't pass as a size.
    return value.k === 'n' ? value.v : Number.NaN;
  };
  // An empty text still has its margins, 8 points in total at 72 points to the inch.
  expect(size('s2', 'TEXTHEIGHT(TheText)')).toBeCloseTo(8 / 72);
  // One line adds 14.4 points to the margins.
  expect(size('s1', 'TEXTHEIGHT(TheText)')).toBeCloseTo((14.4 + 8) / 72);
  // At 0.8 in the words have to wrap, and two lines of 14.4 points make 28.8, just over the 28
  // asked for.
  expect(size('s1', 'TEXTHEIGHT(TheText, 0.8 in)')).toBeGreaterThan((28 + 8) / 72);
  expect(size('s1', 'TEXTWIDTH(TheText)')).toBeGreaterThan(1);
});

test('a text shows the value that a cell still has where its own formula finds nothing, as on a page without a number', () => {
  const data = [{ key: 'Cost', label: 'Cost', type: 'number' as const, value: '60' }];
  const doc = withShapes({ s1: { data, fx: { 'Prop.Cost': '3*ThePage!User.Price' } } });
  const page = firstPage(doc);
  const shown = (text: string) => valueToFormula(shownFormula(doc, page, first(page), text));
  // The page has no `User.Price` yet, so the formula fails and the stored 60 is used, also within
  // a larger formula: 60/2 = 30. A cell that has no value at all still gives an error.
  expect(['Prop.Cost', 'Prop.Cost/2', 'Prop.Nothing'].map(shown)).toEqual(['60', '30', '#REF!']);
  page.user = { Price: '15' };
  // As soon as the price is there, the formula counts again, 3 * 15 = 45, without any
  // recalculation in between.
  expect(shown('Prop.Cost')).toBe('45');
});

test('actions are told which sheet asks and what it gives', () => {
  const doc = withShapes({ s1: {} });
  const calls: unknown[] = [];
  const page = firstPage(doc);
  const target = first(page);
  evalActionFormula(doc, page, target, 'SETF(GETREF(User.A), Width)+GOTOPAGE("2")', (...call) => {
    calls.push(call);
    return undefined;
  });
  // `GETREF` hands over the cell itself and not its value, so that `SETF` knows where to write,
  // while `Width` arrives as its value of 2 in. The calls come from left to right.
  expect(calls).toEqual([
    [
      target,
      'SETF',
      [
        { k: 'r', cell: 'User.A' },
        { k: 'n', v: 2, u: 'in' },
      ],
    ],
    [target, 'GOTOPAGE', [{ k: 's', v: '2' }]],
  ]);
});

test('only formulas make a page worth calculating', () => {
  const doc = withShapes({ s1: {}, s2: { fx: {} } });
  // An empty `fx` record doesn't count as having formulas.
  expect(pageHasFormulas(doc, firstPage(doc))).toBe(false);
  // A single formula of the document is enough, even when neither the page nor its shapes have
  // one.
  expect(pageHasFormulas({ ...doc, fx: { 'User.A': '1' } }, firstPage(doc))).toBe(true);
});
