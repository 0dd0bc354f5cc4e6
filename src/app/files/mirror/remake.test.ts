/*
 * Checks that an edit made again on another window's document keeps the words typed in both, and
 * that a recalculation hook then carries the merged words into the shape's name.
 */
import { expect, test } from 'vitest';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { update } from '../../core/update.ts';
import { remake } from './remake.ts';

test('a chart knows what two windows have typed on one of its shapes', () => {
  // As charts do: the shape shows a name, and what is typed on it is the new one.
  recalcHooks.add(({ before, base, page, changed }) => {
    const [old, now] = [before?.shapes.a, base.shapes.a!];
    // A name that differs from the one before wins over the text; when the name is unchanged, the
    // text becomes the name. The merged text reaches the name in the second recalculation, where
    // both documents are called "Task today".
    const name = old?.name === now.name ? plainTextOf(now) : now.name;
    Object.assign(page.shapes.a!, { text: textOf(name), name });
    changed.add('a');
  });
  const before = drawing({ a: box(1, 1, 1, 1, { text: textOf('Task'), name: 'Task' }) });
  const typed = (name: string) =>
    update(before, ({ pages }) => {
      Object.assign(pages[0]!.shapes.a!, { text: textOf(name), name });
    });
  const { a } = remake(before, typed('Task today'), typed('New Task')).doc.pages[0]!.shapes;
  expect([plainTextOf(a), a!.name]).toEqual(['New Task today', 'New Task today']);
});
