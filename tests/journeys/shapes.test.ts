/*
 * Follows one master shape from the search to the page and into a new stencil, changes it there
 * and places it again. Results are read from the page's store or its elements by polling, since
 * the interface may still be at work after an input has returned.
 */
import { expect } from 'vitest';
import { test as base } from './fixture.ts';
import { listenTo } from './told.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

/** The names of the shapes on the page. */
const SHAPES = 'Object.values(__qv.store.docPage.shapes).map(shape => shape.name)';

test('a shape is found, dragged onto the page and kept in an own stencil', async ({ editor: { page } }) => {
  const told = await listenTo(page);
  await page.getByTestId('shapes-search').click();
  await page.keyboard.type('star 5');
  const star = page.getByRole('option', { name: 'Star 5-Point' });
  await star.dragTo(page.getByTestId('canvas'));
  await expect.poll(() => page.evaluate(SHAPES)).toEqual(['Star 5-Point']);
  // The keys are for the new shape now.
  await page.keyboard.press('Delete');
  await expect.poll(() => page.evaluate(SHAPES)).toEqual([]);

  await star.click({ button: 'right' });
  await page.getByText('Add to My Shapes').click();
  await page.getByText('Add to New Stencil...').click();
  await page.getByTestId('prompt-input').fill('Stars');
  await page.keyboard.press('Enter');
  await page.getByTestId('shapes-stencils').click();
  await expect.poll(() => page.locator('.stencil-row').last().textContent()).toBe('Stars');
  await expect.poll(() => page.locator('.master').allTextContents()).toEqual(['Star 5-Point']);

  // There it can be changed.
  const own = page.getByRole('option', { name: 'Star 5-Point' });
  // Locators are looked up anew at each click, so `own` finds the entry even after the list is
  // drawn again.
  const choose = async (name: string) => {
    await own.click({ button: 'right' });
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Edit Stencil');
  await choose('Edit Master Shape');
  await page.getByTestId('canvas').click();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Mine');
  await page.getByRole('button', { name: 'Close and Update' }).click();
  // The shape that was dragged in has been deleted, so the drawing has none made from this master.
  await told('The master was updated. No shape in this drawing is made from it.');
  // Puts the master on the empty page, where its new text shows that the update was kept.
  await own.dblclick();
  await expect.poll(() => page.getByTestId('canvas').textContent()).toContain('Mine');
});
