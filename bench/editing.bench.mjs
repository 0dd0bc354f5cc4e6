// Bundles the sources that edit a drawing and lets them run in Node.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'vite';

const folder = mkdtempSync(join(tmpdir(), 'orvandel-bench-'));
try {
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, 'editing.ts'),
      outDir: folder,
      rolldownOptions: { output: { entryFileNames: 'editing.mjs' } },
    },
  });
  await import(pathToFileURL(join(folder, 'editing.mjs')));
} finally {
  rmSync(folder, { recursive: true, force: true });
}
// Diagram types look at their data every minute.
process.exit();
