/*
 * Turns two pen strokes into rectangles, subtracts one from the other and deletes a corner of the
 * result, through the ribbon and the mouse. Each step builds on the shapes and the selection that
 * the one before it left, so their order matters.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test as base } from './fixture.ts';
import { handOn } from './hand.ts';

const test = base.extend({
  options: { settings: { app: { startScreen: false, showDeveloper: true } } },
});

/**
 * A number at the end is cut off: `Rectangle.12` counts as `Rectangle`.
 */
const names = (page: Page) =>
  page.evaluate(() => __qv.store.docPage.root.map(id => __qv.store.docPage.shapes[id]!.name.replace(/\.\d+$/, '')));

test('boxes drawn by hand become shapes, are cut from each other and lose a corner', async ({ editor }) => {
  const { page } = editor;
  const { drag } = await handOn(page);
  const open = (tab: string) => page.getByRole('tab', { name: tab, exact: true }).click();
  const choose = async (menu: string, entry: string) => {
    await page.getByRole('button', { name: menu }).click();
    await page.getByRole('menu').getByText(entry, { exact: true }).click();
  };

  await open('Draw');
  await page.getByRole('button', { name: 'Pen: Red, 1½ pt' }).click();
  // The boxes are 2 by 1.5 at (1, 1) and (2, 2), so they overlap at a corner and the cut leaves an
  // L with six corners.
  for (const at of [1, 2]) {
    await drag([at, at], [at + 2, at], [at + 2, at + 1.5], [at, at + 1.5], [at, at + 0.05]);
  }
  await expect.poll(() => names(page)).toEqual(['Ink', 'Ink']);
  await page.getByRole('button', { name: 'Ink to Shape' }).click();
  await expect.poll(() => names(page)).toEqual(['Rectangle', 'Rectangle']);

  await open('Developer');
  await choose('Operations', 'Subtract');
  await expect.poll(() => names(page)).toEqual(['Rectangle']);

  await open('Shape Format');
  await choose('Edit Shape', 'Edit Points');
  // Moving the corner to x 0.5 makes the box 2.5 wide; once it is deleted the others span 1 to 3.
  await drag([1, 1], [0.5, 1.5]);
  await page.keyboard.press('Delete');
  const steps = ['Delete Vertex', 'Move Vertex', 'Subtract', 'Ink to Shape', 'Ink', 'Ink'];
  expect(await page.evaluate(() => __qv.store.undoLabels())).toEqual(steps);
  // Of the six corners five are left, and the box is as wide as they are.
  expect(await page.evaluate(() => __qv.store.docPage.shapes[__qv.store.sel[0]!]!.w)).toBeCloseTo(2);
});
