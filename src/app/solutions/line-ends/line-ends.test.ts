/*
 * Tests the command for end texts, the snapping and dragging of activations, and how lines find
 * and cross lifelines. The tests share one store, whose document is set anew before each of them;
 * importing the stencils and the index registers the masters, commands and hooks that they rely
 * on.
 */
import { beforeEach, expect, test } from 'vitest';
import { findGlueTarget } from '../../canvas/snap/glue-target.ts';
import { dropMaster } from '../../canvas/tools/drop-master.ts';
import { MoveDrag } from '../../canvas/tools/move.ts';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { enabled, run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './index.ts';

beforeEach(() => {
  store.setDoc(drawing({ plain: line([1, 1], [3, 1]), uml: line([1, 2], [3, 2], { master: 'uml.association' }) }));
});

test('ends are kept without what is empty, and not too long', () => {
  store.select(['uml']);
  // One value for each rule: spaces to trim, 70 characters to cut to 60, a blank text and a number
  // to leave out.
  run('lineEnds', { b: ' 1..* ', bRole: 'x'.repeat(70), e: '  ', eRole: 3 });
  expect(store.docPage.shapes.uml!.sol).toEqual({ ends: { b: '1..*', bRole: 'x'.repeat(60) } });
  run('lineEnds', {});
  // Empty ends remove the entry but leave the sol object behind.
  expect(store.docPage.shapes.uml!.sol).toEqual({});
  store.select(['plain']);
  expect(enabled('lineEnds')).toBe(false);
});

// The third column is the expected place, where undefined means that x stays as dropped. The limit
// beside a lifeline is 0.3, so 0.2 snaps and 0.4 doesn't.
test.each([
  ['beside the lifeline', 0.2, 3, [4, 3]],
  ['too far from it', 0.4, 3, [undefined, 3]],
  ['above its head', 0, 1.1, [4, 1.9]],
])('an activation dropped %s', (_, beside, y, [x, top]) => {
  store.exec('Lifeline', (_, page) => {
    page.shapes.life = { ...box(4, 3, 1, 4)('life', page), master: 'uml.lifeline' };
    page.root.push('life');
  });
  // The lifeline is 1 wide around x = 4, so its right edge is at 4.5, from which the distance
  // counts.
  const at = 4.5 + beside;
  const master = builtinMaster('uml.activation') ?? builtinMaster('uml.seq.activation')!;
  dropMaster(master, { x: at, y });
  const bar = store.primary!;
  // 1.9 only marks the row whose height depends on the bar: the lifeline starts at 1, its head
  // takes 0.1 * 4 = 0.4, and the bar's centre lies half its height below that.
  expect([bar.x, bar.y]).toEqual([x ?? at, top === 1.9 ? expect.closeTo(1 + 0.4 + bar.h / 2) : top]);
  // Snapping is an edit with a label of its own, yet the drop must remain the first step to undo.
  expect(store.undoLabels()[0]).toMatch(/^Drop/);
});

test('an activation of an actor lies below its name', () => {
  dropMaster(builtinMaster('uml.seq.actor')!, { x: 4, y: 3 });
  dropMaster(builtinMaster('uml.seq.activation')!, { x: 4, y: 1 });
  const { y, h } = store.primary!;
  // The actor's top is at 3 - 4.5 / 2 = 0.75. A tenth of its height would give a head of just
  // 0.45; the name below the figure pushes the bar down to 1.0575.
  expect(y - h / 2 - (3 - 4.5 / 2)).toBeCloseTo(1.0575);
});

test('an activation that is dragged down stays on its line, beside what it could snap to as well', () => {
  dropMaster(builtinMaster('uml.seq.lifeline')!, { x: 4, y: 3 });
  const { x } = store.primary!;
  dropMaster(builtinMaster('uml.seq.activation')!, { x, y: 2.5 });
  const bar = store.primary!;
  store.exec('Note', (_, page) => {
    // The note's centre is 0.04 beside the line, close to where the first drag leads.
    page.shapes.note = box(x + 0.04, 7, 1, 1)('note', page);
    page.root.push('note');
  });
  const keys = { shiftKey: false, ctrlKey: false, metaKey: false, altKey: false };
  const drag = new MoveDrag({ x, y: 2.5 }, [bar.id]);
  const dragged = (dx: number) => {
    drag.move({ x: x + dx, y: 3 }, keys);
    return store.docPage.shapes[bar.id]!.x;
  };
  // A pull of 0.05 is below the 0.3 that the slide rule asks for, so x is kept; a pull of 1 takes
  // the bar off its line.
  expect([dragged(0.05), dragged(1) > x + 0.5]).toEqual([x, true]);
  store.cancelPreview();
});

test('a message finds the lifeline under a fragment also a little beside its line', () => {
  dropMaster(builtinMaster('uml.seq.lifeline')!, { x: 4, y: 3 });
  // Read before the next drop, which selects the fragment instead.
  const [lifeline] = store.sel;
  dropMaster(builtinMaster('uml.seq.alt')!, { x: 5, y: 3.2 });
  const search = { points: true, shapes: true };
  // The point is 0.08 beside the line, within the search radius of 0.1.
  expect(findGlueTarget(store.doc, store.docPage, { x: 4.08, y: 3.5 }, 0.1, new Set(), search)?.shape.id).toBe(
    lifeline,
  );
});

test('a bent message near the end of its lifelines runs level across', () => {
  const lifeline = { master: 'uml.seq.lifeline' };
  // Both ends are at 0.75 + 0.97 * 4.5 = 5.115, shortly above the lifelines' end at 5.25.
  const rel = { x: 0.5, y: 0.97 };
  const doc = drawing({
    a: box(2, 3, 1.3, 4.5, lifeline),
    b: box(6, 3, 1.3, 4.5, lifeline),
    l: line({ shape: 'a', rel }, { shape: 'b', rel }),
  });
  // Two points make a straight route without a bend.
  expect(doc.pages[0]!.shapes.l!.route).toHaveLength(2);
});
