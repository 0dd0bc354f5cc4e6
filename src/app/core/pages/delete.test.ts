/*
 * Checks that deleting nested containers hands their members to the nearest one left, both in its
 * member list and in each `memberOf`.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { deleteShapes } from './delete.ts';

test('what was in a deleted container belongs to the next one outwards, in its place', () => {
  const holds = (members: string[], memberOf?: string) => ({ cont: { kind: 'container' as const, members }, memberOf });
  const doc = drawing({
    region: box(4, 3, 7, 5, holds(['first', 'network', 'last'])),
    network: box(4, 3, 5, 4, holds(['subnet'], 'region')),
    subnet: box(4, 3, 4, 3, holds(['a', 'b'], 'network')),
    a: box(3, 3, 0.5, 0.5, { memberOf: 'subnet' }),
    b: box(5, 3, 0.5, 0.5, { memberOf: 'subnet' }),
    first: box(1, 3, 0.5, 0.5, { memberOf: 'region' }),
    last: box(7, 3, 0.5, 0.5, { memberOf: 'region' }),
  });
  // Network gives way to what it held, and subnet within it likewise, so a and b land between
  // first and last.
  const both = edit(doc, (_, page) => deleteShapes(page, ['network', 'subnet'])).shapes;
  expect(both.region!.cont!.members).toEqual(['first', 'a', 'b', 'last']);
  expect([both.a!.memberOf, both.b!.memberOf]).toEqual(['region', 'region']);
  // No container is left further out, so `memberOf` is removed instead of naming a deleted shape.
  const all = edit(doc, (_, page) => deleteShapes(page, ['region', 'network', 'subnet'])).shapes;
  expect(all.a!.memberOf).toBeUndefined();
});
