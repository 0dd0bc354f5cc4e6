/*
 * Takes a process table from an Excel template to a diagram, then carries one change in each
 * direction. The workbook at one path is the meeting point: the editor writes it, the test edits
 * it as an outside program would, and the editor reads it again and writes it back. Each step
 * waits for a visible result or a message before the next touches the file.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { readXlsx } from '../../src/app/lib/tables/read-xlsx.ts';
import { writeXlsx } from '../../src/app/lib/tables/write-xlsx.ts';
import { test as base } from './fixture.ts';
import { listenTo } from './told.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

test('a process goes from a workbook to a diagram, and changes of both sides to the other', async ({ editor }) => {
  const { page, folder, answer } = editor;
  const told = await listenTo(page);
  const path = join(folder, 'Process Map.xlsx');
  const read = async () => (await readXlsx(readFileSync(path)))[0]!.rows;
  const steps = () => page.locator('[data-testid=canvas] .shp');
  const click = (name: string) => page.getByTestId(`rb-${name}`).click();

  await page.getByRole('tab', { name: 'Data', exact: true }).click();
  await click('createFromData');
  await answer(path);
  await page.getByText('Save the Excel template').click();
  await expect.poll(() => existsSync(path)).toBe(true);
  // The path is given a second time, now for choosing the workbook that the template was just
  // saved to.
  await answer(path);
  await page.getByTestId('dv-choose').click();
  await page.getByText('Process Map.xlsx').waitFor();
  await page.getByText('Cross-Functional Flowchart').click();
  await page.getByRole('button', { name: 'Create', exact: true }).last().click();
  await steps().filter({ hasText: 'Start' }).first().waitFor();

  const rows = await read();
  // Row 0 holds the headings, so the new column has a value only for the first step, and rows[4]
  // is the fourth step, with its text in column 1.
  rows[0]!.push('Cost');
  rows[1]!.push('7');
  rows[4]![1] = 'Send it';
  writeFileSync(path, await writeXlsx(rows, 'Process Map'));
  await page.getByRole('tab', { name: 'Data Tools', exact: true }).click();
  await click('dvRefresh');
  await steps().filter({ hasText: 'Send it' }).first().waitFor();

  // A text filter also matches an element that encloses the shape; the inner one comes later in
  // document order, hence last.
  await steps().filter({ hasText: 'Start' }).last().dblclick();
  await page.keyboard.type('Begin');
  await page.keyboard.press('Escape');
  await click('dvUpdateSource');
  await told('Wrote 6 steps to Process Map.xlsx.');
  const written = await read();
  // Begin came from the diagram, while Cost and 7 were added by hand and must outlive the write.
  expect([written[0]!.at(-1), written[1]!.at(-1), written[1]!.slice(0, 2)]).toEqual(['Cost', '7', ['P100', 'Begin']]);
  expect(existsSync(join(folder, 'Backup of Process Map.xlsx'))).toBe(true);
});
