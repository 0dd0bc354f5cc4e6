/*
 * Checks in a browser that a modal dialog keeps keys from the window's other listeners, and that
 * they are heard again once it closes.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { leaveKeysToHost } from './host-keys.ts';

test('the drawing behind a question hears no keys', async () => {
  leaveKeysToHost();
  const heard: string[] = [];
  addEventListener('keydown', ({ key }) => heard.push(key));
  document.body.innerHTML = '<dialog><button>Save</button></dialog>';
  const dialog = document.querySelector('dialog')!;
  dialog.showModal();
  // Now the focus is outside the dialog; Tab must still bring it back to Save.
  document.querySelector('button')!.blur();
  await userEvent.keyboard('{Delete}{Tab}');
  expect([heard, document.activeElement?.textContent]).toEqual([[], 'Save']);
  dialog.close();
  await userEvent.keyboard('{Delete}');
  expect(heard).toEqual(['Delete']);
});
