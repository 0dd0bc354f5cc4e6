// Starts the built editor for benches and pictures, the way the journeys do.
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { ensureBrowser, ROOT } from './setup.mjs';

ensureBrowser();
const { module } = await runnerImport(join(ROOT, 'tests', 'journeys', 'editor.ts'), {
  configFile: false,
  logLevel: 'error',
});

/** @type {typeof import('../tests/journeys/editor.ts').startEditor} */
export const startEditor = module.startEditor;
