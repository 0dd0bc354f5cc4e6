/*
 * Turns the name of a pressed key into the command id or `Special` it stands for. `buildShortcuts`
 * fills one map from the key lists of the commands and then from the fixed table, and `shortcut`
 * only reads that map, so every lookup gives undefined until the build has run. Lookups match the
 * exact text: a fixed key has to be written just as the keyboard handler names it, while the
 * commands' own texts go through `shortcutKey` first.
 */
import { C } from '../../ui/commands.ts';
import { shortcutKey } from './key-names.ts';

/** What is no command: a name that begins with "#". */
export type Special =
  '#new' | '#open' | '#save' | '#saveas' | '#print' | '#close' | '#dblUnderline' | '#lineFormat' | '#ribbon';

/** Keys that hold whatever the commands ask for. */
const FIXED: Readonly<Record<string, string>> = {
  'Ctrl+N': '#new',
  'Ctrl+O': '#open',
  'Ctrl+S': '#save',
  F12: '#saveas',
  'Ctrl+P': '#print',
  'Ctrl+W': '#close',
  'Ctrl+F4': '#close',
  'Ctrl+Shift+W': 'fitWindow',
  Delete: 'delete',
  Backspace: 'delete',
  'Ctrl+Insert': 'copy',
  'Shift+Insert': 'paste',
  'Shift+Delete': 'cut',
  F7: 'spelling',
  'Shift+F7': 'thesaurus',
  'Ctrl+F': 'find',
  F1: 'help',
  'Ctrl+Shift+I': 'italic',
  'Ctrl+Shift+D': '#dblUnderline',
  'Ctrl+Shift+Z': 'redo',
  'Ctrl+Alt+V': 'pasteSpecial',
  'Ctrl+K': 'hyperlink',
  F3: 'formatShape',
  F11: 'textDialog',
  F8: 'alignDialog',
  'Ctrl+Shift+P': 'formatPainter',
  'Ctrl+Alt+P': 'reorderPages',
  'Shift+F11': 'newPage',
  'Shift+F4': 'pageSetup',
  'Ctrl+Shift+4': 'tool.textBlock',
  'Ctrl+Shift+1': 'tool.connPoint',
  'Ctrl+Shift+2': 'tool.crop',
  'Ctrl+Shift+L': 'alignLeft',
  'Ctrl+Shift+C': 'alignCenter',
  'Ctrl+Shift+R': 'alignRight',
  'Ctrl+Shift+J': 'justify',
  'Ctrl+Shift+T': 'alignTop',
  'Ctrl+Shift+M': 'alignMiddle',
  'Ctrl+Shift+V': 'alignBottom',
  'Ctrl+Shift+A': 'allCaps',
  'Ctrl+Shift+K': 'smallCaps',
  'Ctrl+=': 'subscript',
  'Ctrl+Shift+=': 'superscript',
  'Shift+F3': '#lineFormat',
  'Ctrl+Shift+G': 'group',
  'Alt+F11': 'macrosDialog',
  'Ctrl+F1': '#ribbon',
  'Ctrl+Shift+F11': 'pageSetup',
  'Ctrl+Space': 'clearFormatting',
  'Ctrl+Shift+.': 'growFont',
  'Ctrl+Shift+,': 'shrinkFont',
  'Ctrl+Alt+Shift+F5': 'presentation',
};

/**
 * From key name to target. Several keys may share a target, as Delete and Backspace both give
 * 'delete', but a key has just one.
 */
const shortcuts = new Map<string, string>();

/** Reads the keys of all commands; the first command that asks for a key has it. */
export function buildShortcuts(): void {
  // Without this, keys of an earlier build would count as taken in the `has` check below.
  shortcuts.clear();
  for (const [id, { keys }] of Object.entries(C)) {
    for (const text of keys?.split(',') ?? []) {
      const key = shortcutKey(text);
      // A text that yields no key is skipped.
      if (key && !shortcuts.has(key)) shortcuts.set(key, id);
    }
  }
  // Runs last and overwrites without asking: had a command taken Ctrl+K above, the key would still
  // end up at 'hyperlink'.
  for (const [key, target] of Object.entries(FIXED)) shortcuts.set(key, target);
}

/** The command id or `Special` that a key stands for. */
export const shortcut = (key: string): string | undefined => shortcuts.get(key);
