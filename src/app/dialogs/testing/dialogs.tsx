import { render } from 'preact';
import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';

/** Shows a drawing with some shapes selected, and the place where dialogs appear. */
export function showDrawing(doc: Doc, selected: readonly string[] = []): void {
  render(null, document.body);
  store.closeDialog();
  store.setDoc(doc);
  store.select([...selected]);
  store.toast = null;
  render(<DialogHost />, document.body);
}

/** Opens a dialog the way users do, by its command. */
export async function open(command: string): Promise<void> {
  run(command);
  await expect.element(dialog()).toBeVisible();
}

export const dialog = () => page.getByRole('dialog');
export const button = (name: string | RegExp) => dialog().getByRole('button', { name, exact: true });
export const press = (name: string | RegExp) => button(name).click();
export const choose = (name: string) => dialog().getByRole('radio', { name, exact: true }).click();
export const check = (name: string) => dialog().getByRole('checkbox', { name, exact: true }).click();
export const field = (name: string) => dialog().getByLabelText(name, { exact: true });

/** Types into a field in place of what it holds, and leaves it. */
export async function type(name: string, text: string): Promise<void> {
  await field(name).click();
  await userEvent.keyboard(`{Control>}a{/Control}${text}{Tab}`);
}

/** Chooses an entry of a drop-down by its caption. */
export const select = (name: string, entry: string) => list(name).selectOptions(entry);
export const list = (name: string) => dialog().getByRole('combobox', { name, exact: true });
