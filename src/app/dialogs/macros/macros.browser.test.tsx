/*
 * Drives the macro dialogs through whole flows in a browser: recording and running, then editing,
 * replacing, creating and deleting. Each test starts with show, which puts up a drawing with
 * shapes a and b and selects a. The results are read from the shared store, and the imports
 * without names are there for what they register.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Macro } from '../../core/types/index.ts';
import '../../shell/edit/index.ts';
import '../../shell/families/index.ts';
import { recorder, stopRecording } from '../../shell/macros/recorder.ts';
import { run } from '../../ui/commands.ts';
import { button, dialog, open, press, showDrawing, type } from '../testing/dialogs.tsx';
import './index.ts';

const show = (macros?: Macro[]) =>
  showDrawing({ ...drawing({ a: box(2, 2), b: box(4, 2) }), ...(macros && { macros }) }, ['a']);
const names = () => store.doc.macros?.map(({ name }) => name);
const isBold = (id: string) => store.docPage.shapes[id]!.style?.char?.bold;

test('a recorded macro formats the shapes that are selected when it runs', async () => {
  show([
    { name: 'Macro1', steps: [] },
    { name: 'macro2', steps: [] },
  ]);
  await open('recordMacro');
  // The underscore is refused as a first character, and the dialog stays open for the next name.
  await type('Macro name', '_no');
  await press('OK');
  await expect.element(dialog().getByRole('alert')).toHaveTextContent(/^A macro name starts with a letter/);
  await type('Macro name', 'Macro3');
  await type('Description', 'Heavy');
  await press('OK');
  expect(recorder.on).toBe(true);
  run('bold');
  stopRecording();
  expect(store.doc.macros!.at(-1)).toEqual({ name: 'Macro3', desc: 'Heavy', steps: [{ cmd: 'bold' }] });
  // Recording ran bold on a, so b is selected now: its bold can come only from the macro.
  store.select(['b']);
  await open('macrosDialog');
  await userEvent.keyboard('{End}');
  await press('Run');
  await expect.poll(() => [isBold('b'), store.dialog]).toEqual([true, null]);
});

test('macros are written as text; one takes the place of its namesake when the user agrees', async () => {
  show([
    { name: 'One', steps: [{ cmd: 'bold' }] },
    { name: 'two', steps: [] },
  ]);
  await open('macrosDialog');
  await press('Edit');
  await type('Steps', 'bold{Enter}fly');
  await press('Save');
  await expect.element(dialog().getByRole('alert')).toHaveTextContent('Line 2: there is no command fly.');
  await type('Steps', 'italic');
  await type('Name', 'Two');
  // The first Save is turned down and the second agreed to. The editor stays open in between with
  // its text.
  const question = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true);
  await press('Save');
  await expect.poll(() => question.mock.calls.length).toBe(1);
  expect(names()).toEqual(['One', 'two']);
  await press('Save');
  await expect.element(dialog().getByRole('option')).toHaveTextContent('Two — 1 step');
  // One was renamed to Two, so both the edited macro and its namesake two give way to a single
  // entry.
  expect(store.doc.macros).toEqual([{ name: 'Two', steps: [{ cmd: 'italic' }] }]);
  await press('Create');
  await press('Save');
  expect(names()).toEqual(['Two', 'Macro1']);
  await press('Delete');
  await press('Delete');
  await expect.element(button('Run')).toBeDisabled();
  expect(store.doc).not.toHaveProperty('macros');
  // Two saves and two deletions; the save that was turned down leaves no undo step.
  expect(store.undoLabels()).toEqual(Array(4).fill('Macros'));
});
