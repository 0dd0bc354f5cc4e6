// node scripts/screenshot.mjs: takes the README's picture of the editor with a swimlane chart, docs/window.png.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBuild } from './build.mjs';
import { startEditor } from './editor.mjs';
import { ROOT } from './setup.mjs';

ensureBuild();
const { page, folder, stop } = await startEditor();
try {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByText('Cross-Functional Flowchart').first().click();
  await page.getByRole('radio', { name: 'Hiring process' }).click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  const shapes = page.locator('[data-testid=canvas] .shp');
  const tips = shapes.filter({ hasText: 'Tip:' });
  // `count()` answers at once, without waiting for anything to appear, so the loop below would end
  // before its first round if the chart weren't drawn yet. The locator is looked up anew each
  // time, so every deletion lowers the count until it is zero.
  await tips.first().waitFor();
  while (await tips.count()) {
    await tips.first().click();
    await page.keyboard.press('Delete');
  }
  await page.getByText('Basic Flowchart Shapes').first().click();
  await shapes.filter({ hasText: 'Good' }).first().click();
  await page.keyboard.press('F3');
  await page.keyboard.press('Control+Shift+W');
  await page.waitForTimeout(1000);
  await page.screenshot({ path: join(ROOT, 'docs', 'window.png') });
} finally {
  // The editor is stopped before its folder goes, and both happen also when a step above has
  // failed.
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
