/*
 * Drives the import of a workbook into shapes, then rewrites the same file on disk and refreshes
 * to see which callouts follow. The steps build on one another: each starts from the shapes and
 * values that the one before left, and Ann's shape comes first in the expected lists throughout.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { writeXlsx } from '../../src/app/lib/tables/write-xlsx.ts';
import { test as base } from './fixture.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

const HEADER = ['Name', 'Load'];

test('shapes show the rows of a workbook, also when these change, go and return', async ({ editor }) => {
  const { page, folder, answer } = editor;
  const path = join(folder, 'people.xlsx');
  const write = async (...rows: string[][]) => writeFileSync(path, await writeXlsx([HEADER, ...rows], 'People'));
  const callouts = () => page.locator('[data-testid=canvas] .dg text').allTextContents();
  const refresh = () => page.getByTestId('pane-externalData').getByLabel('Refresh').click();

  await write(['Ann', '1'], ['Bob', '2']);
  await page.getByRole('tab', { name: 'Data', exact: true }).click();
  await answer(path);
  await page.getByTestId('rb-quickImport').click();
  await page.getByRole('row', { name: 'Ann' }).click();
  await page.getByRole('row', { name: 'Bob' }).click({ modifiers: ['Control'] });
  await page.getByRole('button', { name: 'Create Shapes' }).click();
  await expect.poll(callouts).toEqual(['Load: 1', 'Load: 2']);

  // Bob's row is missing now, so his shape keeps its last load, 2, while Ann's goes from 1 to 5.
  await write(['Ann', '5']);
  await refresh();
  await page.getByText('is no longer in the data').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(callouts).toEqual(['Load: 5', 'Load: 2']);

  // The rows have traded places; matched by position, Ann's shape would get 7.
  await write(['Bob', '7'], ['Ann', '5']);
  await refresh();
  await expect.poll(callouts).toEqual(['Load: 5', 'Load: 7']);
  // One undo takes back the whole refresh.
  await page.keyboard.press('Control+z');
  await expect.poll(callouts).toEqual(['Load: 5', 'Load: 2']);
});
