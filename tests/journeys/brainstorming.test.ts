/*
 * Builds a map of topics through the ribbon's keys and reads the result from the outline.
 */
import { expect } from 'vitest';
import { test as base } from './fixture.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

test('a map of twenty topics is made with the keyboard alone', async ({ editor }) => {
  const { page } = editor;
  const { keyboard } = page;
  await page.waitForFunction(() => '__qv' in globalThis);
  /** Opens the drawing that the template begins with. */
  await page.evaluate(() => __qv.store.setDoc(__qv.makeFromTemplate(__qv.templateById('brainstorm'), 'us', false)));
  // Alt, j and b lead to the commands, and the letter picks one.
  const ribbon = async (letter: string) => {
    for (const key of ['Alt', 'j', 'b', letter]) await keyboard.press(key);
  };
  const topics = () => page.locator('.outline li').allTextContents();

  await ribbon('o');
  await ribbon('m');
  await keyboard.type('Trip');
  for (let i = 1; i <= 4; i++) {
    // The typed name is entered when the next topic is asked for.
    await ribbon(i === 1 ? 's' : 'p');
    await keyboard.type(`Part ${i}`);
  }
  // This topic goes below Part 4, the one typed last, and the loop then adds its neighbours.
  await ribbon('s');
  await keyboard.type('One');
  for (let i = 0; i < 14; i++) {
    await ribbon('p');
    await keyboard.type(`Next ${i}`);
  }
  // No further topic follows to enter the last name, so Escape does it.
  await keyboard.press('Escape');
  // Trip, four parts, One and fourteen more make 20.
  await expect.poll(async () => (await topics()).length).toBe(20);
  expect((await topics()).slice(0, 7)).toEqual([
    '▾ Trip',
    '• Part 1',
    '• Part 2',
    '• Part 3',
    '▾ Part 4',
    '• One',
    '• Next 0',
  ]);
});
