// Milliseconds that one change costs around the page, canvas apart, with a drawing of 5,000 shapes.
import { withLooks } from '../scripts/looks.mjs';

await withLooks(
  async open => {
    const page = await open('frame-speed.html');
    for (const [change, time] of Object.entries(await page.evaluate(() => window.results)))
      console.log(`${change.padEnd(20)}${time.toFixed(1).padStart(6)}`);
  },
  { mode: 'production', viewport: { width: 1600, height: 900 } },
);
