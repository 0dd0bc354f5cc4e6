/*
 * Pins down what becomes of a group's text, data, comments and own drawing once it is dissolved,
 * and of its members' containers. Each test builds a small document, runs the change through
 * `edit` and looks at the page that comes back. Where something of the group remains, it lives on
 * under the group's id, so the tests look up `g` again.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { dataOnlyOnGroup, groupShapes, ungroupShapes } from './group.ts';

test('what is written on a group stays where it is as a text box when the group is dissolved', () => {
  const doc = drawing({
    a: box(0.5, 0.5),
    b: box(2.5, 0.5),
    g: group(4, 4, 3, 1, ['a', 'b'], { angle: 30, text: textOf('Both'), textBlock: { x: 0, y: 1, w: 1, h: 0.3 } }),
    top: box(8, 4),
  });
  const page = edit(doc, (_, draft) => ungroupShapes(draft, ['g']));
  // The text box takes the group's place in the stack: above the former members, still below
  // `top`.
  expect(page.root).toEqual(['a', 'b', 'g', 'top']);
  expect(page.shapes.g).toMatchObject({
    kind: 'shape',
    x: 4,
    angle: 30,
    beh: { isTextBox: true },
    text: textOf('Both'),
  });
  // toMatchObject lets extra properties pass, so a leftover member list has to be ruled out
  // separately.
  expect(page.shapes.g).not.toHaveProperty('children');
});

test('the text that is left of a copy of a master has its look and the data of the group, but is none', () => {
  const data = [{ key: 'Owner', label: 'Owner', type: 'string' as const, value: 'Ann' }];
  const members = ['a', 'b'];
  const doc = drawing({
    a: box(0.5, 0.5),
    b: box(2.5, 0.5),
    g: group(4, 4, 3, 1, members, { master: 'm', data, text: textOf('Both'), style: { char: { bold: true } } }),
    c: box(0.5, 0.5),
    bare: group(4, 8, 3, 1, ['c'], { master: 'm', data }),
  });
  // A geometry of `none` draws nothing, so `g` leaves mere text behind and no drawn shape.
  doc.masters.m = {
    id: 'm',
    name: 'Pair',
    kind: 'shape',
    w: 3,
    h: 1,
    geom: { t: 'none' },
    style: { char: { size: 20 } },
  };
  // The text of `g` can carry the data on, while `bare` leaves nothing that could hold it.
  expect(['g', 'bare'].map(id => dataOnlyOnGroup(doc, doc.pages[0]!.shapes[id]!))).toEqual([[], data]);
  const page = edit(doc, (draft, now) => ungroupShapes(now, ['g'], draft));
  // Size 20 comes from the master and bold from the group; both must be written into the shape,
  // which no longer refers to the master.
  expect(page.shapes.g).toMatchObject({ data, style: { char: { size: 20, bold: true } } });
  expect(page.shapes.g!.master).toBeUndefined();
});

test('what was said about a group that leaves nothing behind is said about a member', () => {
  const doc = drawing({ a: box(0.5, 0.5), g: group(4, 4, 3, 1, ['a'], { comments: 1 }) });
  const said = {
    id: 'c',
    shape: 'g',
    author: 'Ada',
    initials: 'A',
    date: '2026-05-04T10:00:00Z',
    text: '?',
    replies: [],
  };
  doc.pages[0]!.comments.push(said);
  const page = edit(doc, (draft, now) => ungroupShapes(now, ['g'], draft));
  // The target of the comment and the count on the member have to change together.
  expect([page.comments[0]!.shape, page.shapes.a!.comments]).toEqual(['a', 1]);
});

test('what a group draws itself is a shape behind its former members then, with its text and data', () => {
  const geom = { t: 'preset', p: 'rect' } as const;
  const data = [{ key: 'IP', label: 'IP', type: 'string' as const, value: '10.0.0.1' }];
  const own = {
    master: 'm',
    text: textOf('web-1'),
    data,
    style: { fill: { type: 'solid', color: '#ffff00' } },
  } as const;
  const doc = drawing({ light: box(0.5, 0.5), g: group(4, 4, 3, 1, ['light'], own) });
  doc.masters.m = { id: 'm', name: 'Box', kind: 'shape', w: 3, h: 1, geom };
  const page = edit(doc, (draft, now) => ungroupShapes(now, ['g'], draft));
  expect(page.root).toEqual(['g', 'light']);
  // Unlike the text box, this shape keeps its reference to the master, which `own` includes.
  expect(page.shapes.g).toMatchObject({ ...own, kind: 'shape', geom });
});

test('shapes that were grouped out of several containers belong to these again afterwards', () => {
  const cont = (member: string) => ({ cont: { kind: 'container' as const, members: [member] } });
  const doc = drawing({
    upper: box(4, 2, 6, 2, cont('a')),
    lower: box(4, 4, 6, 2, cont('b')),
    a: box(3, 2, 1, 1, { memberOf: 'upper' }),
    b: box(5, 4, 1, 1, { memberOf: 'lower' }),
  });
  const grouped = edit(doc, (draft, now) => void groupShapes(draft, now, ['a', 'b']));
  const group = grouped.shapes.a!.parent!;
  // `edit` returns the page alone, so a document is put together around it for the second change.
  const page = edit({ ...doc, nextId: 100, pages: [grouped] }, (draft, now) => void ungroupShapes(now, [group], draft));
  expect(['a', 'b'].map(id => page.shapes[id]!.memberOf)).toEqual(['upper', 'lower']);
  // Membership is held on both sides, so the container's list must agree with `memberOf`, without
  // a double entry.
  expect(page.shapes.lower!.cont!.members).toEqual(['b']);
});
