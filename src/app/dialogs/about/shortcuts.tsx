/*
 * Lists the keyboard shortcuts in a dialog with a search field. The rows come from two sources:
 * commandRows reads the command registry at each render, so a command defined with keys turns up
 * by itself, and a fixed list adds gestures and keys that no command holds. Both give pairs of
 * keys and description, which share one table. The search reaches the commands and not the fixed
 * list.
 */
import { useState } from 'preact/hooks';
import { C } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { shownKeys } from '../../ui/shown-keys.ts';
import './about.css';

/** What no command says: keys and gestures, and what they do. */
const FIXED_SHORTCUT_ROWS: readonly (readonly [keys: string, does: string])[] = [
  ['Alt+Q', 'Tell me what you want to do'],
  ['F6', 'Move between the parts of the window'],
  ['Shift+F3', 'Format Shape: Line'],
  ['Ctrl+Shift+G', 'Group'],
  ['Alt+F11', 'Macros'],
  ['Ctrl+F1', 'Collapse or expand the ribbon'],
  ['Ctrl+Shift+click', 'Zoom in'],
  ['Ctrl+Shift+right-click', 'Zoom out'],
  ['Ctrl+Shift+drag', 'Zoom to an area'],
  ['Ctrl+Shift+right-drag', 'Pan'],
  ['Alt+drag', 'Move without snapping'],
  ['Tab / Shift+Tab', 'Select the next or previous shape'],
  ['Shift+Enter', 'Keep the selected shapes while Tab selects another'],
  ['Alt+Up / Alt+Down', 'Move a shape in the Diagram Navigation pane'],
  ['Alt+Left / Alt+Right', 'Change the level of a topic in the Outline pane'],
  ['Esc', 'Cancel, or stop editing text'],
  ['Arrow keys', 'Nudge the selection'],
  ['Shift+Arrow keys', 'Nudge by one pixel'],
  ['Ctrl+Mouse wheel', 'Zoom'],
  ['Shift+Mouse wheel', 'Scroll left and right'],
  ['Ctrl+drag', 'Copy shapes'],
  ['Shift+drag', 'Move straight across or down'],
  ['Esc', 'Cancel, or clear the selection'],
  ['Tab', 'Select the next shape'],
  ['Alt', 'Show KeyTips'],
  ['Enter', 'Edit text of the selected shape'],
];

/** Label and keys of the commands that have keys, by label; the search looks at their ids too. */
export function commandRows(search: string): [keys: string, label: string][] {
  // Some people write "Ctrl + S".
  const wanted = search
    .trim()
    .toLowerCase()
    .replace(/\s*\+\s*/g, '+');
  // A command without keys gives an empty list and so drops out; one without a label goes by its
  // id. The search runs over one lower-case string of label, stored keys, displayed keys and id,
  // so ' Ctrl + 9', tidied to 'ctrl+9', finds a command with Ctrl+9. An empty search matches every
  // command that has keys, and the rows are then simply sorted by label.
  const rows = Object.entries(C).flatMap(([id, { label = id, keys }]): [string, string][] =>
    keys && `${label} ${keys} ${shownKeys(keys)} ${id}`.toLowerCase().includes(wanted) ? [[keys, label]] : [],
  );
  // Just these keys come before longer ones that begin so.
  const isOther = (keys: string) => Number(!keys.toLowerCase().split(/,\s*/).includes(wanted));
  // Two commands may do the same for who presses the keys.
  return rows
    .filter(([keys, label], i) => rows.findIndex(other => other[0] === keys && other[1] === label) === i)
    .sort(([keys, a], [others, b]) => isOther(keys) - isOther(others) || a.localeCompare(b));
}

function Shortcuts() {
  const [search, setSearch] = useState('');
  // The fixed rows follow the commands while the search is blank, spaces included, and vanish as
  // soon as something is typed. Esc and its like can stand there more than once with different
  // meanings, so the key of a table row is made of keys and description together.
  const rows = [...commandRows(search), ...(search.trim() ? [] : FIXED_SHORTCUT_ROWS)];
  return (
    <Dialog title="Keyboard Shortcuts" width={560} noOk cancelLabel="Close">
      <TextField value={search} onChange={setSearch} placeholder="Search" label="Search" width="100%" autofocus />
      <div class="shortcut-list" role="region" aria-label="Shortcuts" tabIndex={0}>
        <table>
          <tbody>
            {rows.map(([keys, does]) => (
              <tr key={`${keys} ${does}`}>
                <td>{does}</td>
                <td>
                  <kbd>{shownKeys(keys)}</kbd>
                </td>
              </tr>
            ))}
          </tbody>
        </table>
        {rows.length === 0 && <p class="muted">No shortcuts match "{search.trim()}".</p>}
      </div>
    </Dialog>
  );
}

registerDialog('shortcuts', Shortcuts, { keepsTyping: true });
