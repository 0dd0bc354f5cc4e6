/*
 * Gives one of three lifelines a long name and checks the new widths and places of everything
 * around it.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { edit } from '../../core/testing/edit.ts';
import '../../library/stencils/index.ts';
import './lifeline-names.ts';

test('a lifeline gets as wide as its name, and the others keep beside it', () => {
  const doc = drawing({});
  const [page] = doc.pages;
  // The heads are 1.3 wide with 0.3 between them, too little for the long name.
  const lifelines = [2, 3.6, 5.2].map(x => placeMaster(doc, page!, builtinMaster('uml.seq.lifeline')!, x, 3.5).id);
  // Reaches from 3.2 to 5.6, so 0.4 beyond the second and third lifelines; these distances must
  // last when the lines move.
  const fragment = placeMaster(doc, page!, builtinMaster('uml.seq.opt')!, 4.4, 3.5, { w: 2.4 }).id;
  // Its sides, at 2 and 5.2, lie exactly on the first and third lifelines, which must count as
  // crossed too.
  const from1To3 = placeMaster(doc, page!, builtinMaster('uml.seq.opt')!, 3.6, 3.5, { w: 3.2 }).id;
  const after = edit(doc, (_, { shapes }) => {
    shapes[lifelines[1]!]!.text = textOf('PaymentServiceGateway');
  });
  const [first, named, last] = lifelines.map(id => shapeBounds(after, after.shapes[id]!));
  // The first lifeline stays, so the named one has to go right to make room for its wider head.
  expect(first).toEqual(shapeBounds(page!, page!.shapes[lifelines[0]!]!));
  expect(named!.w).toBeGreaterThan(1.8);
  expect(named!.x).toBeGreaterThan(first!.x + first!.w + 0.1);
  expect(last!.x).toBeGreaterThan(named!.x + named!.w + 0.1);
  expect(last!.w).toBe(1.3);
  const across = shapeBounds(after, after.shapes[fragment]!);
  expect(across.x + across.w).toBeCloseTo(last!.x + last!.w / 2 + 0.4);
  expect(across.x).toBeCloseTo(named!.x + named!.w / 2 - 0.4);
  const whole = shapeBounds(after, after.shapes[from1To3]!);
  expect([whole.x, whole.x + whole.w]).toEqual([expect.closeTo(2), expect.closeTo(last!.x + last!.w / 2)]);
});
