/*
 * Creates a drawing from a template on the start screen and checks that one of its steps is really
 * visible, not merely present in the document.
 */
import { expect } from 'vitest';
import { test } from './fixture.ts';

test('a new user starts from a template and sees its drawing', async ({ editor: { page } }) => {
  await page.getByText('Basic Flowchart').click();
  await page.getByRole('button', { name: 'Create' }).click();
  const step = page.locator('.canvas').getByText('Approved?');
  await step.waitFor();
  // What lies under the pointer there is the shape, not something over the page.
  const found = () =>
    step.evaluate(element => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return document.elementFromPoint(x + width / 2, y + height / 2)?.closest('.shp')?.textContent;
    });
  // Polled, since the result is undefined while something outside any shape covers the step's
  // centre.
  await expect.poll(found).toContain('Approved?');
  await expect.poll(() => page.title()).toContain('Drawing2');
});
