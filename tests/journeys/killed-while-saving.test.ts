import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { loadOrvandel, saveOrvandel } from '../../src/app/files/package/native-package.ts';
import { startEditor } from './editor.ts';

const SHAPES = 2000;
const KILLS = 50;
/** So many programs run at a time, each with a drawing of its own. */
const TOGETHER = 5;

const plan = drawing(
  Object.fromEntries(Array.from({ length: SHAPES }, (_, i) => [`s${i + 1}`, box(i % 50, i / 50, 1, 1, `Shape ${i}`)])),
);

/** Changes the drawing, saves it and kills the program meanwhile; gives what is on the disk. */
async function saveAndKill(folder: string, path: string, round: number, delay: number) {
  const { page, host, context } = await startEditor({ folder, files: [path] });
  await page.waitForFunction(
    ([path, shapes]) => {
      const { store } = globalThis.__qv ?? {};
      return store?.filePath === path && store.docPage.root.length === shapes;
    },
    [path, SHAPES] as const,
  );
  const saving = page.evaluate(round => {
    __qv.store.exec('Rename', doc => {
      doc.props.title = `Round ${round}`;
    });
    return __qv.run('save');
  }, round);
  saving.catch(() => {});
  await pause(delay);
  const ended = new Promise(done => host.once('exit', done));
  host.kill('SIGKILL');
  await ended;
  await context.browser()?.close();
  const { doc } = loadOrvandel(readFileSync(path));
  expect(doc.pages[0]!.root).toHaveLength(SHAPES);
  expect(doc.pages[0]!.shapes).toEqual(plan.pages[0]!.shapes);
  return doc.props.title;
}

test.skipIf(process.platform !== 'linux')(
  'a drawing is whole on the disk, whenever the program is killed',
  async () => {
    let [old, fresh] = [0, 0];
    const chain = async () => {
      const first = await startEditor();
      onTestFinished(() => rmSync(first.folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 }));
      await first.stop();
      const path = join(first.folder, 'plan.orvandel');
      writeFileSync(path, saveOrvandel(plan));
      let title: string | undefined;
      // Milliseconds; kept near the moment at which the file is replaced, however fast this machine is.
      let moment = 400;
      for (let round = 1; round <= KILLS / TOGETHER; round++) {
        const found = await saveAndKill(first.folder, path, round, moment * (0.5 + Math.random()));
        expect([title, `Round ${round}`]).toContain(found);
        if (found === title) old++;
        else fresh++;
        moment *= found === title ? 1.3 : 0.8;
        title = found;
      }
    };
    await Promise.all(Array.from({ length: TOGETHER }, chain));
    console.log(`killed ${old + fresh} times: ${old} old drawings, ${fresh} new ones`);
    expect(old + fresh).toBe(KILLS);
  },
  300_000,
);
