// Milliseconds until 5,000 labelled boxes and 2,500 connectors are seen, all of them in view: the first time, and the best
// of the rounds after it.
import { withLooks } from '../scripts/looks.mjs';

await withLooks(
  async open => {
    const page = await open('drawing-speed.html');
    const [first, ...later] = await page.evaluate(() => window.rounds);
    for (const part of Object.keys(first)) {
      const best = Math.min(...later.map(round => round[part]));
      console.log(`${part.padEnd(9)}${first[part].toFixed(0).padStart(6)}${best.toFixed(0).padStart(6)}`);
    }
  },
  { mode: 'production', viewport: { width: 1600, height: 900 } },
);
