/*
 * Runs small edits on small drawings and compares what the recalculation makes of them. `edit`
 * applies a change to a document and gives the page that results, so calls that start from the
 * same document don't build on each other. The generators and `./index.ts` are imported for their
 * side effects: without the first, shapes with generated geometry have no cells, and without the
 * second the upkeep hooks aren't registered. Tests that need loading or the selected page go
 * through the store instead.
 */
import { expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { tipOf } from '../../core/pages/callout-tip.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { resizeShape } from '../../core/pages/size.ts';
import { frameStance, stanceOutOf } from '../../core/pages/stance.ts';
import { flipShapes, rotateShapes } from '../../core/pages/turn.ts';
import { recalcAfterEdit } from '../../core/recalc/recalc.ts';
import { cellTexts } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import '../../generators/index.ts';
import { busGluePoint, plainShapeAt } from './bus.ts';
import './index.ts';

/**
 * Four decimals are enough to hide the errors of floating point sums.
 */
const rounded = ({ x, y }: Point) => [x, y].map(value => Number(value.toFixed(4)));

test('the taps of a network bus follow their devices', () => {
  const controls = [
    { name: 'Row_1', x: 1, y: 1, glue: { shape: 'pc' } },
    { name: 'Row_2', x: 2, y: 1 },
  ];
  const doc = drawing({ pc: box(2, 1), bus: box(3, 3, 4, 0.2, { sol: { netBus: true }, controls }) });
  // Taps are kept in the bus's own measures, from its left end and up from its lower edge. The
  // device moves to x = 3, which is 2 from the left end, and 3.1 - 1.375 gives 1.725. `Row_2` is
  // glued to nothing and stays.
  const bus = edit(doc, (_, page) => moveShapes(page, ['pc'], 1, 0)).shapes.bus!;
  // The bus begins at 1 and its lower edge lies at 3.1; the device ends at 1.375.
  expect(bus.controls!.map(({ x, y }) => [x, Number(y.toFixed(3))])).toEqual([
    [2, 1.725],
    [2, 1],
  ]);
});

test('a tap of a network bus meets the near edge of a shape, that of a ring its near side', () => {
  const bus = box(5, 5, 6, 0.2, { sol: { netBus: true } });
  const doc = drawing({ above: box(4, 3), below: box(6, 8), bus, ring: box(10, 3, 1, 1, { sol: { netRing: true } }) });
  const page = doc.pages[0]!;
  const { above, below, ring, bus: placed } = page.shapes;
  // The bus begins at x = 2 and its lower edge lies at 5.1. The shape above ends at 3.375, so its
  // tap is 1.725 up; the one below begins at 7.625, so its tap is at -2.525.
  expect(rounded(busGluePoint(doc, page, placed!, above!))).toEqual([2, 1.725]);
  expect(rounded(busGluePoint(doc, page, placed!, below!))).toEqual([4, -2.525]);
  // The ring's left side is at 9.5 and its lower edge at 3.5, so the right side of the shape, at
  // (4.5, 3), becomes (-5, 0.5).
  expect(rounded(busGluePoint(doc, page, ring!, above!))).toEqual([-5, 0.5]);
  // At (5, 5) there is only the bus, which doesn't count as a plain shape to tap.
  expect(plainShapeAt(page, { x: 5, y: 5 }, ring!)).toBeUndefined();
  expect(plainShapeAt(page, { x: 4, y: 3 }, placed!)).toBe(above);
});

test('the tip of a callout stays where it was put when the callout moves, and goes along with what it points at', () => {
  const geom = { t: 'preset', p: 'wedgeRectCallout' } as const;
  const doc = drawing({
    photo: box(6, 6, 4, 4),
    other: box(1, 9),
    // Its tip is at (6, 6).
    note: box(2, 2, 1, 1, { geom, adj: { adj1: 400_000, adj2: 400_000 } }),
    plain: box(2, 4, 1, 1, { geom }),
  });
  // Turning and mirroring change the frame in which `adj` is written, so the same tip on the page
  // needs other values.
  const turned = edit(doc, (_, page) => {
    page.shapes.note!.angle = 30;
    page.shapes.note!.flipX = true;
  });
  const tipAfter = (ids: string[], dx: number, dy: number) => {
    const page = edit(doc, (_, page) => moveShapes(page, ids, dx, dy));
    const { x, y } = tipOf(doc, page, page.shapes.note!)!;
    return [Number(x.toFixed(3)), Number(y.toFixed(3))];
  };
  // The tip lies on `photo`. Moving the callout alone, or together with `other`, leaves it at (6,
  // 6); only when `photo` moves too are the old adjustments kept, which carries the tip along to
  // (7, 6).
  expect(tipAfter(['note'], -1, 1)).toEqual([6, 6]);
  expect(tipAfter(['note', 'other'], 1, 0)).toEqual([6, 6]);
  expect(tipAfter(['note', 'photo'], 1, 0)).toEqual([7, 6]);
  const { x, y } = tipOf(doc, turned, turned.shapes.note!)!;
  expect([x, y]).toEqual([expect.closeTo(6, 3), expect.closeTo(6, 3)]);
  // A callout whose tip nobody has placed has no `adj`, and moving it must not give it one.
  expect(edit(doc, (_, page) => moveShapes(page, ['plain'], 1, 0)).shapes.plain!.adj).toBeUndefined();
});

test('an outline read from a file is drawn anew in another size', () => {
  const corner = (t: string, ix: number, X: number, Y: number) => ({ t, ix, v: { X, Y } });
  const vgeom = [{ n: 1, rows: [corner('MoveTo', 1, 0, 0), corner('LineTo', 2, 0.5, 0.5)] }];
  const doc = drawing({ s: box(2, 2, 1, 1, { vgeom }) });
  const { geom } = edit(doc, (_, page) => resizeShape(page, page.shapes.s!, 2, 1)).shapes.s!;
  // The rows hold lengths, and the path holds fractions of the box with y running down. At a width
  // of 2 the corner at 0.5 comes to 0.25 across, and at a height of 1 to 0.5 down; the start at 0
  // lies at the bottom, which is 1.
  expect(geom).toMatchObject({
    t: 'path',
    paths: [
      {
        segs: [
          [0, 0, 1],
          [1, 0.25, 0.5],
        ],
      },
    ],
  });
});

test('what is typed on a class or a table becomes its name, unless it is blank', () => {
  // Two of the shapes share this object, so naming one of them must not rename the other.
  const uml = { name: 'Class', attrs: ['- id : int'], ops: [] };
  const doc = drawing({
    order: box(1, 1, 1, 1, { sol: { uml } }),
    table: box(3, 1, 1, 1, { sol: { table: { name: 'Table', cols: [] } } }),
    blank: box(5, 1, 1, 1, { sol: { uml }, text: textOf('Old') }),
  });
  const { order, table, blank } = edit(doc, (_, page) => {
    page.shapes.order!.text = textOf('Order');
    page.shapes.table!.text = textOf('Order\nlines');
    page.shapes.blank!.text = textOf(' ');
  }).shapes;
  expect([order!.sol!.uml, table!.sol!.table!.name, blank!.sol!.uml!.name]).toEqual([
    { ...uml, name: 'Order' },
    'Order lines',
    'Class',
  ]);
  // Looks for the key itself, as a `text` that is there but undefined would be a change left
  // behind.
  expect([order, table, blank].some(shape => 'text' in shape!)).toBe(false);
});

test('forms keep the order of their cells when they are mirrored, and balloons stand upright, also in a group', () => {
  const of = (g: string, parent?: string) => box(2, 2, 1, 1, { geom: { t: 'gen', g }, ...(parent && { parent }) });
  const doc = drawing({
    pert: of('pertNode'),
    balloon: of('isaBubble'),
    group: box(4, 4, 2, 2, { kind: 'group', children: ['frame', 'inner', 'plain'] }),
    frame: of('fcf', 'group'),
    inner: of('isaBubble', 'group'),
    plain: box(1, 1, 1, 1, { parent: 'group' }),
  });
  // The root names just the shapes at the top; the other three are reached through their group.
  doc.pages[0]!.root = ['pert', 'balloon', 'group'];
  const page = edit(doc, (_, page) => {
    flipShapes(page, ['pert', 'balloon', 'group'], true);
    rotateShapes(page, ['pert', 'balloon', 'group'], 90);
  });
  // Members of a group store their stance relative to it, so it is taken out of the group's frame
  // before comparing.
  const onPage = (id: string) => {
    const { angle, flipX, flipY } = stanceOutOf(frameStance(page, page.shapes[id]!), page.shapes[id]!);
    return [angle, Boolean(flipX), Boolean(flipY)];
  };
  // Forms lose the mirroring but keep the turn, and balloons lose both. The plain member stays
  // mirrored, which shows that the group itself was not put back.
  expect(['pert', 'balloon', 'frame', 'inner', 'plain'].map(onPage)).toEqual([
    [90, false, false],
    [0, false, false],
    [90, false, false],
    [0, false, false],
    [90, true, false],
  ]);
});

test('lines that are turned or mirrored with balloons and tables arrive at the side where they are then', () => {
  const of = (x: number, y: number, g: string) => box(x, y, 1, 1, { geom: { t: 'gen', g } });
  const doc = drawing({
    pump: box(1, 2),
    balloon: of(3, 3.5, 'isaBubble'),
    table: of(6, 4, 'dbTable'),
    signal: line({ shape: 'pump', rel: { x: 1, y: 0.5 } }, { shape: 'balloon', rel: { x: 0, y: 0.5 } }),
    row: line({ shape: 'balloon', rel: { x: 1, y: 0.5 } }, { shape: 'table', rel: { x: 0, y: 0.2 } }),
  });
  const ends = (change: (page: Page) => void) => {
    const { signal, row } = edit(doc, (_, page) => change(page)).shapes;
    return [signal!.conn!.end, row!.conn!.begin, row!.conn!.end].map(end => {
      const { x, y } = end!.rel!;
      // Adding 0 turns -0 into 0, which `toEqual` holds to be different.
      return [x, y].map(at => Number(at.toFixed(6)) + 0);
    });
  };
  const all = ['pump', 'balloon', 'table'];
  // Left and right change places, but the line to the table keeps its height of 0.2 and so its
  // row.
  expect(ends(page => flipShapes(page, all, true))).toEqual([
    [1, 0.5],
    [0, 0.5],
    [1, 0.2],
  ]);
  // Upside down, 0.2 would become 0.8 if the end simply followed the mirror. The rows keep their
  // order, so it stays.
  expect(ends(page => flipShapes(page, all, false))).toEqual([
    [0, 0.5],
    [1, 0.5],
    [0, 0.2],
  ]);
  // A quarter turn brings the left side of the balloon to the bottom and its right side to the
  // top. The table keeps its turn, so the end there isn't compared.
  expect(ends(page => rotateShapes(page, all, 90)).slice(0, 2)).toEqual([
    [0.5, 1],
    [0.5, 0],
  ]);
});

// A mirrored stance of 270 is half a turn away from the 90 before. `straighten` notices this and
// takes the old angle, as the form would otherwise be read from the left.
test.each([true, false])('a form that is read from the right stays so when it is mirrored', horizontal => {
  const doc = drawing({ frame: box(2, 2, 1, 1, { geom: { t: 'gen', g: 'fcf' }, angle: 90 }) });
  expect(edit(doc, (_, page) => flipShapes(page, ['frame'], horizontal)).shapes.frame!.angle).toBe(90);
});

test('what is typed in a tolerance frame changes its cell, or the whole frame when it says one', () => {
  const cells = '⌖|⌀0.1 Ⓜ|A|B|C';
  const data = [{ key: 'Cells', label: 'Frame', type: 'string' as const, value: cells }];
  const doc = drawing({ frame: box(2, 2, 2, 0.3, { sol: { fcf: cells }, data }) });
  const typed = (cell: number, text: string) => {
    // The writer comes from the rule that fits the shape and changes the draft, where it has to
    // keep the data field and `sol.fcf` the same.
    const { frame } = edit(doc, (_, { shapes }) => cellTexts(shapes.frame!)!.write(shapes.frame!, cell, text)).shapes;
    expect(frame!.data![0]!.value).toBe(frame!.sol!.fcf);
    return frame!.sol!.fcf;
  };
  // A space alone splits nothing unless the text begins with the symbol of a characteristic, so
  // this stays one cell.
  expect(typed(1, '0.2 Ⓛ')).toBe('⌖|0.2 Ⓛ|A|B|C');
  expect(typed(4, 'C|D')).toBe('⌖|⌀0.1 Ⓜ|A|B|C|D');
  // An empty datum is taken out, whereas an empty tolerance leaves the frame as it was.
  expect([typed(3, ''), typed(1, ' ')]).toEqual(['⌖|⌀0.1 Ⓜ|A|C', cells]);
  expect(typed(0, '⟂ | 0.1 | A')).toBe('⟂|0.1|A');

  // This text is set on the shape as a whole, so it is the hook that hands it to the tolerance
  // cell and then removes it.
  const as = (text: string) =>
    edit(doc, (_, page) => void Object.assign(page.shapes.frame!, { text: textOf(text) })).shapes.frame!;
  expect([as('0.2').sol!.fcf, as('0.2').text]).toEqual(['⌖|0.2|A|B|C', undefined]);
  // Without bars the text is split at spaces, but the circled letter stays with the 0.3 before it.
  expect(as('⌖ 0.3 Ⓜ B').sol!.fcf).toBe('⌖|0.3 Ⓜ|B');
});

test('what is typed in a field of a title block is its shape data', () => {
  const data = [{ key: 'DrawnBy', label: 'Drawn By', type: 'string' as const, value: '' }];
  const geom = { t: 'gen' as const, g: 'formGrid', p: { kind: 'title' } };
  const doc = drawing({ form: box(2, 2, 4, 1.6, { geom, data, text: textOf('Bracket') }) });
  const { form } = doc.pages[0]!.shapes;
  // The writer wants the place of the cell among the drawn items, not the key of the data.
  const cell = shapeGeometry(doc, form!).extra!.items.findLastIndex(({ field }) => field === 'DrawnBy');
  const typed = edit(doc, (_, { shapes }) => cellTexts(form!)!.write(shapes.form!, cell, 'Ann ')).shapes.form!;
  expect([typed.data![0]!.value, plainTextOf(typed)]).toEqual(['Ann', 'Bracket']);
});

test('a table has a row for each line that is typed, and the first part is item 1 wherever the list grows to', () => {
  const table = (g: string, h: number) => box(5, 5, 4, h, { geom: { t: 'gen', g } });
  const doc = drawing({ parts: table('partsList', 1.4), revisions: table('formGrid', 1.2) });
  const typed = (count: number) => {
    const text = textOf(Array.from({ length: count }, (_, i) => `${i}`).join('\n'));
    const page = edit(doc, (_, { shapes }) => {
      for (const id of ['parts', 'revisions']) Object.assign(shapes[id]!, { text });
    });
    const { parts, revisions } = page.shapes;
    const items = shapeGeometry(doc, parts!).extra!.items.filter(({ text }) => /\d/.test(text));
    // From the bottom of the list, which stays.
    const rows = items.map(({ text, y }) => [text, Math.round((parts!.h - y) / 0.2) - 1]);
    // The list grows up from its bottom at 5 + 0.7, and the grid down from its top at 5 - 0.6.
    // Both edges hold for any number of lines typed here.
    expect([parts!.y + parts!.h / 2, revisions!.y - revisions!.h / 2]).toEqual([5.7, 4.4].map(y => expect.closeTo(y)));
    return { rows, h: [parts!.h, revisions!.h].map(h => Number(h.toFixed(3))) };
  };
  // Three lines and the heads need 4 rows of 0.2, which is less than either table has, so the
  // heights stay.
  expect(typed(3)).toEqual({
    rows: [
      ['1', 3],
      ['2', 2],
      ['3', 1],
    ],
    h: [1.4, 1.2],
  });
  // Eight lines and the heads make 9 rows of 0.2.
  expect(typed(8).h).toEqual([1.8, 1.8]);
});

test('a text goes on saying what it said of a shape that is deleted, with a mark', () => {
  const text = { paras: [{ runs: [{ t: '1 in', f: { type: 'formula', arg: 'Sheet.1!Width' } }] }] };
  const doc = drawing({ s1: box(2, 2), s2: box(2, 4, 2, 1, { text }) });
  const wide = edit(doc, (_, page) => resizeShape(page, page.shapes.s1!, 3, 1));
  expect(plainTextOf(wide.shapes.s2)).toBe('3 in');
  // Starts from the widened page, so the text has to keep the 3 it said last and not the 1 it
  // began with.
  const alone = edit({ ...doc, pages: [wide] }, (_, page) => deleteShapes(page, ['s1']));
  expect(plainTextOf(alone.shapes.s2)).toBe('3 in (?)');
});

test('formulas go on calling a shape that gets another name', () => {
  const doc = drawing({
    s1: box(2, 2, 2, 1, { name: 'Case' }),
    s2: box(2, 4, 2, 1, { fx: { Width: 'Case!Width/2' } }),
  });
  const renamed = (name: string) =>
    edit(doc, (_, { shapes }) => {
      shapes.s1!.name = name;
    }).shapes.s2!.fx;
  const byNumber = { Width: 'Sheet.1!Width/2' };
  // A name that can stand in a formula is used as it is. One with a space, or `ThePage`, gives way
  // to the number of the shape.
  expect(['Box', 'Old case', 'ThePage'].map(renamed)).toEqual([{ Width: 'Box!Width/2' }, byNumber, byNumber]);
});

test('a field says on each shape what that has, also once its data is another', () => {
  const guest = (x: number, value: string) => {
    const data = [{ key: 'Guest', label: 'Guest', type: 'string' as const, value }];
    return box(x, 1, 1, 1, { data });
  };
  const field = () => ({ t: 'Ann', f: { type: 'prop' as const, arg: 'Guest' } });
  const words = ({ shapes }: Page) => Object.values(shapes).map(shape => plainTextOf(shape));
  const doc = drawing({ a: guest(1, 'Ann'), b: guest(3, 'Bob') });
  // `update` changes the document without recalculating, so both shapes say "Ann" here, though the
  // second one's data is "Bob".
  const inserted = update(doc, draft => {
    for (const shape of Object.values(draft.pages[0]!.shapes)) shape.text = { paras: [{ runs: [field()] }] };
  });
  const settled = recalcAfterEdit(doc, inserted);
  expect(words(settled.pages[0]!)).toEqual(['Ann', 'Bob']);
  const renamed = edit(settled, (_, page) => {
    page.shapes.b!.data![0]!.value = 'Cid';
  });
  expect(words(renamed)).toEqual(['Ann', 'Cid']);
  // Loading has to put this right as well, with no edit before it.
  store.setDoc(inserted);
  expect(words(store.docPage)).toEqual(['Ann', 'Bob']);
});

test('a shape whose text tells its width can be made narrower', () => {
  const text = { paras: [{ runs: [{ t: 'Width of this panel: ' }, { t: '2 in.', f: { type: 'width' as const } }] }] };
  const doc = drawing({ a: box(3, 3, 2, 0.5, { text }) });
  // Only the size changes, not the text or data, so the width field isn't noted anew and the edit
  // doesn't pass for typing.
  const page = edit(doc, (_, page) => resizeShape(page, page.shapes.a!, 0.4, 0.2));
  expect(page.shapes.a).toMatchObject({ w: 0.4, h: 0.2 });
});
