import { expect } from 'vitest';
import { test } from './fixture.ts';

test('a new user starts from a template and sees its drawing', async ({ editor: { page } }) => {
  await page.getByText('Basic Flowchart').click();
  await page.getByRole('button', { name: 'Create' }).click();
  const step = page.locator('.canvas').getByText('Approved?');
  await step.waitFor();
  // What lies under the pointer there is the shape, not something over the page.
  const { x, y, width, height } = (await step.boundingBox())!;
  const found = await page.evaluate(
    ([x, y]) => document.elementFromPoint(x!, y!)?.closest('.shp')?.textContent,
    [x + width / 2, y + height / 2],
  );
  expect(found).toContain('Approved?');
  expect(await page.title()).toContain('Drawing2');
});
