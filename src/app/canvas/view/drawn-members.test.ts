/*
 * Checks that a page drawn twice by the same DrawnPage keeps the elements of those group members
 * that an edit doesn't touch. Elements are compared by identity, so an equal but newly made one
 * counts as drawn again. The last test does the same for a text that is opened for editing and
 * closed.
 */
import type { VNode } from 'preact';
import { expect, test } from 'vitest';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Doc } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { DrawnPage } from './drawn-page.tsx';

/**
 * The member b lies two groups deep, and field shows the page's name, so each edit below reaches a
 * different set of the outer group's three members.
 */
const base = drawing({
  a: box(0.5, 0.5, 1, 1, 'A'),
  b: box(1.5, 0.5, 1, 1, 'B'),
  inner: group(1, 0.5, 2, 1, ['b']),
  field: box(2.5, 0.5, 1, 1, { text: { paras: [{ runs: [{ t: '', f: { type: 'pageName' } }] }] } }),
  outer: group(4, 4, 3, 1, ['a', 'inner', 'field']),
});

/** What was drawn for each member of the outer group. */
function members(drawn: DrawnPage, doc: Doc, editing?: string): Map<unknown, unknown> {
  drawn.update({ doc, page: doc.pages[0]!, fileName: '', near: { x: 0, y: 0, w: 20, h: 20 }, editing });
  const found = new Map<unknown, unknown>();
  const walk = (part: unknown): void => {
    if (Array.isArray(part)) part.forEach(walk);
    if (!part || typeof part !== 'object' || !('props' in part)) return;
    const { key, props } = part as VNode<{ nodes?: unknown; children?: unknown }>;
    // The walk stops at these three, so a change to b shows up as a new element for inner.
    if (['a', 'inner', 'field'].includes(String(key))) found.set(key, part);
    else walk(props.nodes ?? props.children);
  };
  walk(drawn.still);
  return found;
}

const shapes = (doc: Doc) => doc.pages[0]!.shapes;

// A new size leaves the members alone, but a flip changes how the group stands, which is part of
// what is kept for each member.
test.each<[string, (doc: Doc) => unknown, string[]]>([
  ['a member', doc => Object.assign(shapes(doc).a!, { w: 2 }), ['a']],
  ['a member of an inner group', doc => Object.assign(shapes(doc).b!, { w: 2 }), ['inner']],
  ['the size of the group', doc => Object.assign(shapes(doc).outer!, { w: 5 }), []],
  ['the turn of the group', doc => Object.assign(shapes(doc).outer!, { flipX: true }), ['a', 'inner', 'field']],
  ['the name of the page', doc => Object.assign(doc.pages[0]!, { name: 'New' }), ['field']],
  ['the theme', doc => Object.assign(doc, { theme: { id: 'harbor', variant: 0 } }), ['a', 'inner', 'field']],
])('changing %s draws only those members of a group again that show it', (_, edit, expected) => {
  const drawn = new DrawnPage('c-');
  const before = members(drawn, base);
  const after = members(drawn, update(base, edit));
  expect([...after.keys()].filter(id => before.get(id) !== after.get(id))).toEqual(expected);
});

test('a member whose text is edited shows it again when that ends', () => {
  const drawn = new DrawnPage('c-');
  const before = members(drawn, base);
  // While b is edited, the groups around it are drawn without being kept, so what was kept before
  // stays and comes back afterwards.
  expect(members(drawn, base, 'b').get('inner')).not.toBe(before.get('inner'));
  expect(members(drawn, base)).toEqual(before);
});
