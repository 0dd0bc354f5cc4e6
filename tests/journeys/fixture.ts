import { test as base } from 'vitest';
import { type Editor, type EditorOptions, startEditor } from './editor.ts';
import { removeFolder } from './remove-folder.ts';

/** A test that gets `editor`, freshly started with `options`; these can be set by `test.extend`. */
export const test = base.extend<{ options: EditorOptions; editor: Editor }>({
  options: {},
  editor: async ({ options }, use) => {
    const editor = await startEditor(options);
    await use(editor);
    await editor.stop();
    await removeFolder(editor.folder);
  },
});
