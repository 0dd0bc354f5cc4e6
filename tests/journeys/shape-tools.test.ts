import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test as base } from './fixture.ts';

const test = base.extend({
  options: { settings: { app: { startScreen: false, showDeveloper: true } } },
});

type Place = readonly [x: number, y: number];

/** Draws along places in page inches with the current tool. */
async function draw(page: Page, way: readonly Place[]) {
  const places = await page.evaluate(way => {
    const { left, top } = document.querySelector('[data-testid=canvas]')!.getBoundingClientRect();
    return way.map(([x, y]) => __qv.view.toScreen({ x, y })).map(({ x, y }) => [left + x, top + y] as const);
  }, way);
  await page.mouse.move(...places[0]!);
  await page.mouse.down();
  for (const place of places.slice(1)) await page.mouse.move(...place, { steps: 6 });
  await page.mouse.up();
}

const names = (page: Page) =>
  page.evaluate(() => __qv.store.docPage.root.map(id => __qv.store.docPage.shapes[id]!.name.replace(/\.\d+$/, '')));

test('boxes drawn by hand become shapes, are cut from each other and lose a corner', async ({ editor }) => {
  const { page } = editor;
  await page.waitForFunction(() => '__qv' in globalThis);
  const open = (tab: string) => page.getByRole('tab', { name: tab, exact: true }).click();
  const choose = async (menu: string, entry: string) => {
    await page.getByRole('button', { name: menu }).click();
    await page.getByRole('menu').getByText(entry, { exact: true }).click();
  };

  await open('Draw');
  await page.getByRole('button', { name: 'Pen: Red, 1½ pt' }).click();
  for (const at of [1, 2]) {
    await draw(page, [[at, at], [at + 2, at], [at + 2, at + 1.5], [at, at + 1.5], [at, at + 0.05]]); // biome-ignore format: a round
  }
  await expect.poll(() => names(page)).toEqual(['Ink', 'Ink']);
  await page.getByRole('button', { name: 'Ink to Shape' }).click();
  await expect.poll(() => names(page)).toEqual(['Rectangle', 'Rectangle']);

  await open('Developer');
  await choose('Operations', 'Subtract');
  await expect.poll(() => names(page)).toEqual(['Sheet']);

  await open('Shape Format');
  await choose('Edit Shape', 'Edit Points');
  await draw(page, [[1, 1], [0.5, 1.5]]); // biome-ignore format: a corner
  await page.keyboard.press('Delete');
  const steps = ['Delete Vertex', 'Move Vertex', 'Subtract', 'Ink to Shape', 'Ink', 'Ink'];
  expect(await page.evaluate(() => __qv.store.undoLabels())).toEqual(steps);
  // Of the six corners five are left, and the box is as wide as they are.
  expect(await page.evaluate(() => __qv.store.docPage.shapes[__qv.store.sel[0]!]!.w)).toBeCloseTo(2);
});
