/*
 * Kills the editor at a random moment while it writes drawings, then reads the files from the test
 * process and demands whole ones. One test calls the host's writeFile on five paths at once in
 * three editors, the other runs the save command on an open drawing. Both write variants of one
 * plan that differ only in the title, so the shapes prove a file complete and the title tells
 * which write it holds.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { loadOrvandel, saveOrvandel } from '../../src/app/files/package/native-package.ts';
import { type EditorOptions, startEditor } from './editor.ts';
import { killAll } from './processes.ts';
import { removeFolder } from './remove-folder.ts';

const SHAPES = 2000;

/**
 * No two boxes share a place or a text: i = 75 gives s76 at x 25, y 1.5.
 */
const plan = drawing(
  Object.fromEntries(Array.from({ length: SHAPES }, (_, i) => [`s${i + 1}`, box(i % 50, i / 50, 1, 1, `Shape ${i}`)])),
);
const version = (title: string) => saveOrvandel({ ...plan, props: { title } });

/** The title of a drawing on the disk, all of which must be there. */
function titleOf(path: string): string | undefined {
  const { doc } = loadOrvandel(readFileSync(path));
  expect(doc.pages[0]!.shapes).toEqual(plan.pages[0]!.shapes);
  return doc.props.title;
}

/** A program that is going to be killed. */
async function start(options?: EditorOptions) {
  const editor = await startEditor(options);
  onTestFinished(() => removeFolder(editor.folder));
  return editor;
}

test.skipIf(process.platform !== 'linux')('every file is whole on the disk when the program is killed', async () => {
  const killed = await Promise.all(
    [1, 2, 3].map(async () => {
      const editor = await start({ html: '<!doctype html><title>Page</title>' });
      const inFolder = (name: string) => join(editor.folder, name);
      for (const title of ['odd', 'even']) writeFileSync(inFolder(title), version(title));
      const files = Array.from({ length: 5 }, (_, i) => inFolder(`${i}.orvandel`));
      await editor.page.evaluate(
        async ([files, ...versions]) => {
          const host = globalThis.orvandel!;
          const drawings = await Promise.all(versions.map(path => host.readFile(path)));
          const write = async (path: string) => {
            for (let i = 0; ; i++) await host.writeFile(path, drawings[i % 2]!);
          };
          // Awaited, so that every path holds a first full write before evaluate returns and the
          // kill can come.
          await Promise.all(files.map(path => host.writeFile(path, drawings[0]!)));
          // Not awaited, because write never ends: the loops go on in the page after evaluate
          // returns, with odd at i = 0, even at i = 1 and so on.
          for (const path of files) write(path);
        },
        [files, inFolder('odd'), inFolder('even')] as const,
      );
      await pause(500 * Math.random());
      await killAll(editor);
      return files.map(titleOf);
    }),
  );
  for (const title of killed.flat()) expect(['odd', 'even']).toContain(title);
});

test.skipIf(process.platform !== 'linux')('a drawing is whole when the program is killed while it saves', async () => {
  const editor = await start();
  const path = join(editor.folder, 'plan.orvandel');
  writeFileSync(path, version('0'));
  const { page } = editor;
  await page.waitForFunction(() => globalThis.__qv);
  await page.evaluate(async path => {
    const { store, run, openPath } = __qv;
    const save = async (title: string) => {
      store.exec('Rename', doc => {
        doc.props.title = title;
      });
      await run('save');
    };
    await openPath(path);
    // Awaited, so a title above the starting '0' is saved before the kill. The last expectation
    // rests on this, and a missing title fails it too, as NaN.
    await save('1');
    (async () => {
      for (let i = 2; ; i++) await save(String(i));
    })();
  }, path);
  await pause(1000 * Math.random());
  await killAll(editor);
  expect(Number(titleOf(path))).toBeGreaterThan(0);
});
