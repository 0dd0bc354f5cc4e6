import { system } from '../lib/system.ts';

const SIGNS: Readonly<Record<string, string>> = { Ctrl: '⌘', Alt: '⌥', Shift: '⇧' };

/** With the command key macOS keeps these to itself: they hide, minimise and end programs, and search. */
const TAKEN = /^Ctrl\+(?:H|M|Q|Space|Tab)$/;

/** A text with keys, such as "Undo (Ctrl+Z)", as the user's keyboard has them. */
export function shownKeys(text: string): string {
  if (!system.isMac) return text;
  return text.replace(/\b(?:(?:Ctrl|Alt|Shift)\+)+(?:\w+|[^\s\w])/g, keys => {
    const parts = keys.split(/\+(?=.)/);
    const key = parts.pop();
    return parts.map(part => (part === 'Ctrl' && TAKEN.test(keys) ? '⌃' : SIGNS[part])).join('') + key;
  });
}
