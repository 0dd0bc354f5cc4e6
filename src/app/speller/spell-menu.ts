import { menuParts } from '../canvas/menus/menu-parts.ts';
import { deleteSelected, typeText } from '../canvas/text/transfer.ts';
import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import type { MenuItem } from '../core/types/index.ts';
import { canvasMarkAt } from './canvas-marks.ts';
import { checking } from './checked-texts.ts';
import { correctWords } from './corrections.ts';
import { type EditorMark, editorMarkAt } from './editor-marks.ts';
import type { Hit } from './engine/scan-words.ts';
import { spellingOn } from './spell-options.ts';
import { speller } from './speller.ts';

const MOST_SUGGESTIONS = 6;

/** Types over a marked word of the edited text; deletes a repeated one with the blanks before it. */
function correctInEditor({ range, word, repeat }: EditorMark, correction: string): void {
  if (range.toString() !== word) return;
  const { startContainer, endContainer, endOffset } = range;
  const before = repeat && startContainer instanceof Text ? startContainer.data.slice(0, range.startOffset) : undefined;
  const start = before?.trimEnd().length ?? range.startOffset;
  slots.returnToEditor?.();
  getSelection()?.setBaseAndExtent(startContainer, start, endContainer, endOffset);
  if (repeat) deleteSelected();
  else typeText(correction);
}

async function itemsFor({ word, repeat }: Hit, correct: (correction: string) => void): Promise<MenuItem[]> {
  const items: MenuItem[] = [];
  if (repeat) items.push({ label: 'Delete Repeated Word', action: () => correct('') });
  else {
    const corrections = await speller.suggest(word, MOST_SUGGESTIONS);
    items.push(...corrections.map(label => ({ label, action: () => correct(label) })));
    if (corrections.length === 0) items.push({ label: 'No suggestions', disabled: true });
  }
  items.push({ sep: true }, { label: 'Ignore All', action: () => speller.ignoreAll(word) });
  if (!repeat) items.push({ label: 'Add to Dictionary', action: () => speller.addWord(word) });
  return [...items, { sep: true }];
}

/** What the context menu at a place in the window offers for the word there. */
export const spellMenuItems: NonNullable<typeof menuParts.spelling> = (x, y, kind) => {
  if (!spellingOn() || !checking()) return [];
  if (kind === 'text') {
    const mark = editorMarkAt({ x, y });
    return mark ? itemsFor(mark, correction => correctInEditor(mark, correction)) : [];
  }
  const mark = canvasMarkAt({ x, y });
  const page = store.pageId;
  return mark ? itemsFor(mark, correction => correctWords([{ ...mark, page }], correction)) : [];
};

menuParts.spelling = spellMenuItems;
