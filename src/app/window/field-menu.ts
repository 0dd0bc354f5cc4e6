import { store } from '../core/store/store.ts';
import { openMenu } from '../ui/menu-state.ts';

const NO_TEXT = '[type="checkbox"], [type="radio"], [type="range"], [type="color"], [type="file"], [type="button"]';
const HOLDS_TEXT = `input:not(${NO_TEXT}), textarea, [contenteditable]:not([contenteditable="false"])`;

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLElement;

const maySet = (field: Field) => !('readOnly' in field && field.readOnly);

async function paste(field: Field): Promise<void> {
  try {
    const text = await navigator.clipboard.readText();
    field.focus({ preventScroll: true });
    // As typed, so that the field can take it back.
    if (text) document.execCommand('insertText', false, text);
  } catch (error) {
    store.showToast('The clipboard could not be read.', 'error');
    console.warn(error);
  }
}

/** Opens the menu of a field that holds text, where a right click asks for one; nothing else has one of this kind. */
export function openFieldMenu(event: MouseEvent): void {
  const field = (event.target as Element).closest?.<Field>(HOLDS_TEXT);
  if (!field || field.matches(':disabled')) return;
  field.focus({ preventScroll: true });
  const isChosen = getSelection()?.toString() !== '';
  const isSecret = field.matches('[type="password"]');
  const { x, y } = event;
  // The key for menus names no place of the pointer.
  const box = field.getBoundingClientRect();
  const place = x > 0 || y > 0 ? { x, y } : { x: box.left, y: box.bottom };
  openMenu(
    [
      {
        label: 'Cut',
        icon: 'cut',
        keys: 'Ctrl+X',
        disabled: !isChosen || isSecret || !maySet(field),
        action: () => document.execCommand('cut'),
      },
      {
        label: 'Copy',
        icon: 'copy',
        keys: 'Ctrl+C',
        disabled: !isChosen || isSecret,
        action: () => document.execCommand('copy'),
      },
      { label: 'Paste', icon: 'paste', keys: 'Ctrl+V', disabled: !maySet(field), action: () => paste(field) },
      { sep: true },
      { label: 'Select All', keys: 'Ctrl+A', action: () => document.execCommand('selectAll') },
    ],
    place,
  );
}
