/*
 * Changes options in two windows of one editor, then starts the editor twice more on the same
 * folder to see what was kept. The folder is all that the three runs share, so each must stop
 * before the next starts. The first run sets a user name and builds a ribbon tab, the second finds
 * both and resets the ribbon, and the third checks that the reset lasted.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { startEditor } from './editor.ts';
import { test } from './fixture.ts';

const ready = (page: Page) => page.waitForFunction(() => globalThis.__qv);

/** Opens a page of the options, and keeps what is done there. */
async function change(page: Page, tab: string, action: () => Promise<unknown>): Promise<void> {
  await ready(page);
  await page.evaluate(tab => {
    __qv.store.set('backstage', null);
    __qv.store.openDialog('options', { tab });
  }, tab);
  // The action only edits the open dialog; OK follows it, and waiting for the dialog to go lets
  // the caller carry on with the window.
  await action();
  await page.getByTestId('dlg-ok').click();
  await page.getByTestId('options').waitFor({ state: 'detached' });
}

test('options hold in every window and after a restart, and a ribbon that was reset stays reset', async ({
  editor,
}) => {
  const { page, folder } = editor;
  await ready(page);
  const second = await editor.opened(() => page.evaluate(() => __qv.run('newWindow')));
  await change(page, 'general', () => page.getByTestId('option-userName').fill('Ann'));
  // The name was set in the first window, so its arrival here shows that a window already open
  // takes over the change.
  await second.waitForFunction(() => globalThis.__qv?.store.settings.userName === 'Ann');
  await change(second, 'ribbon', async () => {
    await second.getByRole('checkbox', { name: 'Show Draw' }).uncheck();
    await second.getByRole('button', { name: 'New Tab' }).click();
    await second.getByRole('button', { name: 'Rename...' }).click();
    await second.getByTestId('ribbon-name').fill('Mine');
    await second.getByTestId('ribbon-name').press('Enter');
    await second.getByTestId('ribbon-filter').fill('save as');
    await second.getByRole('option', { name: 'Save As', exact: true }).dblclick();
  });
  await editor.stop();

  const next = await startEditor({ folder });
  try {
    await ready(next.page);
    await next.page.evaluate(() => __qv.store.set('backstage', null));
    await next.page.getByRole('tab', { name: 'Mine' }).click();
    await next.page.getByRole('tabpanel').getByRole('button', { name: 'Save As' }).waitFor();
    // count() does not wait, but the clicks on Mine above already prove that the ribbon is drawn,
    // so zero means that Draw is hidden.
    expect(await next.page.getByRole('tab', { name: 'Draw' }).count()).toBe(0);
    expect(await next.page.evaluate(() => __qv.store.settings.userName)).toBe('Ann');
    await change(next.page, 'ribbon', () => next.page.getByRole('button', { name: 'Reset' }).click());
  } finally {
    await next.stop();
  }
  const last = await startEditor({ folder });
  try {
    // Home has to be there first, or a ribbon not yet drawn would also count zero tabs named Mine.
    await last.page.getByRole('tab', { name: 'Home' }).waitFor();
    expect(await last.page.getByRole('tab', { name: 'Mine' }).count()).toBe(0);
  } finally {
    await last.stop();
  }
});
