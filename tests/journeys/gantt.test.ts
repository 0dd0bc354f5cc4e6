/*
 * Plays a user who builds a plan in a chart with mouse and keyboard, from typing the names to an
 * XML file and back. `at` finds a cell or a bar in page inches, where `hand` clicks or drags it,
 * and `dates` sums up the tasks for comparison. The days follow from the start, Monday 4 January
 * 2027, as weekends don't count as work.
 */
import { expect } from 'vitest';
import { test as base } from './fixture.ts';
import { handOn } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

test('a plan is typed, linked, dragged and handed on', async ({ editor: { page, answer, folder } }) => {
  const hand = await handOn(page);
  await page.evaluate(() => {
    const { run, view, store } = __qv;
    run('insertGantt', { tasks: 1, start: '2027-01-04', at: { x: 0, y: 0 } });
    view.zoomTo(1);
    store.set('scroll', { x: 0, y: 0 });
  });
  /** The middle of a part of the chart. */
  const at = (key: string) =>
    page.evaluate(key => {
      const { store, geo } = __qv;
      const { shapes } = store.docPage;
      const part = Object.values(shapes).find(({ sol }) => sol?.gk === key)!;
      const { x, y } = geo.apply(geo.worldMatrix(store.docPage, part), { x: part.w / 2, y: part.h / 2 });
      return [x, y] as const;
    }, key);
  const dates = () =>
    page.evaluate(() =>
      __qv.gantt
        .ganttDef(__qv.gantt.selectedChart())!
        .tasks.map(({ name, start, finish }) => `${name} ${+start.slice(8)}-${+finish.slice(8)}`)
        .join(', '),
    );

  await hand.click(await at('c:1:name'));
  for (const name of ['Plan', 'Build', 'Test']) {
    await page.keyboard.type(name);
    await page.keyboard.press('Enter');
  }
  // Enter has begun a fourth task.
  await page.keyboard.press('Delete');
  await hand.click(await at('c:1:dur'));
  for (const duration of ['2', '1w', '0']) {
    await page.keyboard.type(duration);
    await page.keyboard.press('Enter');
  }
  // Two days are the 4th and 5th, a week is five working days up to Friday the 8th, and 0 days end
  // where they start.
  expect(await dates()).toBe('Plan 4-5, Build 4-8, Test 4-4');

  await hand.drag(await at('c:1:name'), await at('c:3:name'));
  await page.getByRole('tab', { name: 'Gantt Chart' }).click();
  await page.getByRole('button', { name: 'Link', exact: true }).click();
  // Build now starts after Plan, on the 6th, and its five days skip the 9th and 10th; Test, with
  // no length, falls on Build's end.
  expect(await dates()).toBe('Plan 4-5, Build 6-12, Test 12-12');

  const [x, y] = await at('b:2');
  // 0.27 inches to the right come to one day.
  await hand.drag([x, y], [x + 0.27, y + 0.1]);
  expect(await dates()).toBe('Plan 4-5, Build 7-13, Test 13-13');
  // 0.23 inches from the middle is the bar's right end: pulling there makes Plan longer, and
  // Build, already on the 7th, stays.
  const [left, top] = await at('b:1');
  await hand.drag([left + 0.23, top], [left + 0.5, top]);
  expect(await dates()).toBe('Plan 4-6, Build 7-13, Test 13-13');

  // Cut takes the name alone.
  await hand.click(await at('c:3:name'));
  await page.keyboard.press('Control+x');
  await expect.poll(dates).toBe('Plan 4-6, Build 7-13,  13-13');
  await page.keyboard.press('Control+v');
  await expect.poll(dates).toBe('Plan 4-6, Build 7-13, Test 13-13');

  // One answer is for the export, the other for the import.
  await answer(`${folder}/plan.xml`, `${folder}/plan.xml`);
  await page.evaluate(() => __qv.run('ganttExport', 'xml'));
  const before = await dates();
  await page.evaluate(() => __qv.run('ganttImport'));
  expect(await page.evaluate(() => __qv.store.page.name)).toBe('plan');
  expect(await dates()).toBe(before);
});
