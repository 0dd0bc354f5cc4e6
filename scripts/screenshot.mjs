// node scripts/screenshot.mjs: takes the README's picture of the editor with a flowchart, docs/window.png.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { ensureBuild } from './build.mjs';
import { startEditor } from './editor.mjs';
import { ROOT } from './setup.mjs';

ensureBuild();
const { page, folder, stop } = await startEditor();
try {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByText('Basic Flowchart').first().click();
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.locator('[data-testid=canvas] .shp').filter({ hasText: 'Approved?' }).first().click();
  await page.waitForTimeout(1000);
  await page.screenshot({ path: join(ROOT, 'docs', 'window.png') });
} finally {
  await stop();
  rmSync(folder, { recursive: true, force: true });
}
