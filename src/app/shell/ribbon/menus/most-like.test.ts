/*
 * Ranks the masters of a stencil against one of them and checks that a close relative comes near
 * the front.
 */
import { expect, test } from 'vitest';
import { builtinMaster, stencilById } from '../../../core/catalogue/catalogue.ts';
import { store } from '../../../core/store/store.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import '../../../library/stencils/index.ts';
import { mostLike } from './most-like.ts';

test.each([
  ['semi.npn', 'PNP Transistor', 6],
  ['ndev.switch', 'Core Switch', 4],
  ['sw.no', 'Contact, NC', 4],
])('a shape made from %s is offered a %s among the first', (id, name, first) => {
  // Pins are worked out on the document and page of the store.
  store.setDoc(drawing({}));
  const master = builtinMaster(id)!;
  const offered = mostLike(master, stencilById(master.stencil!)!.masters!);
  // The master itself is not left out of the ranking, so it can take one of these places.
  expect(offered.slice(0, first).map(other => other.name)).toContain(name);
});
