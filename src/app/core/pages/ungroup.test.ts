import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { ungroupShapes } from './group.ts';

test('what is written on a group stays where it is as a text box when the group is dissolved', () => {
  const doc = drawing({
    a: box(0.5, 0.5),
    b: box(2.5, 0.5),
    g: group(4, 4, 3, 1, ['a', 'b'], { angle: 30, text: textOf('Both'), textBlock: { x: 0, y: 1, w: 1, h: 0.3 } }),
    top: box(8, 4),
  });
  const page = edit(doc, (_, draft) => ungroupShapes(draft, ['g']));
  expect(page.root).toEqual(['a', 'b', 'g', 'top']);
  expect(page.shapes.g).toMatchObject({
    kind: 'shape',
    x: 4,
    angle: 30,
    beh: { isTextBox: true },
    text: textOf('Both'),
  });
  expect(page.shapes.g).not.toHaveProperty('children');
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
  expect(page.shapes.g).toMatchObject({ ...own, kind: 'shape', geom });
});
