/*
 * Builds the spelling part of the context menu and registers it in `menuParts` when the module
 * loads. The place clicked is first turned into a mark, in the edited text or on the canvas. The
 * mark's word then gives the items, and each correction goes back to where the mark was found:
 * through the selection in the editor, through `correctWords` on the canvas.
 */
import { menuParts } from '../canvas/menus/menu-parts.ts';
import { deleteSelected, typeText } from '../canvas/text/transfer.ts';
import { isWithinReach, whyNoTyping } from '../core/pages/touch.ts';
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
  // The text may have changed while the menu was open; then the range no longer holds the word,
  // and nothing is replaced.
  if (range.toString() !== word) return;
  const { startContainer, endContainer, endOffset } = range;
  const before = repeat && startContainer instanceof Text ? startContainer.data.slice(0, range.startOffset) : undefined;
  // In "the the" the second word starts at 4; "the " trimmed has length 3, so the selection runs
  // from 3 and takes the blank along. Blanks in an earlier text node stay.
  const start = before?.trimEnd().length ?? range.startOffset;
  slots.returnToEditor?.();
  getSelection()?.setBaseAndExtent(startContainer, start, endContainer, endOffset);
  if (repeat) deleteSelected();
  else typeText(correction);
}

type Correct = (correction: string) => void;

async function corrections({ word, repeat }: Hit, correct: Correct): Promise<MenuItem[]> {
  if (repeat) return [{ label: 'Delete Repeated Word', action: () => correct('') }, { sep: true }];
  const found = await speller.suggest(word, MOST_SUGGESTIONS);
  const items = found.map(label => ({ label, action: () => correct(label) }));
  return [...(items.length > 0 ? items : [{ label: 'No suggestions', disabled: true }]), { sep: true }];
}

/** Without `correct` the text must stay as it is. */
async function itemsFor(hit: Hit, correct: Correct | undefined): Promise<MenuItem[]> {
  const { word, repeat } = hit;
  const items = correct ? await corrections(hit, correct) : [];
  // Offered for locked text too, since it changes what counts as right and not the drawing.
  items.push({ label: 'Ignore All', action: () => speller.ignoreAll(word, repeat) });
  // A repeated word is marked for its place, not its spelling, so adding it to the dictionary
  // wouldn't help.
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
  if (!mark) return [];
  const { doc, docPage, pageId: page } = store;
  const shape = docPage.shapes[mark.shape]!;
  const mayCorrect = isWithinReach(docPage, shape) && !whyNoTyping(doc, docPage, shape);
  // The page is fixed when the menu is built, so a correction still goes there if another page is
  // shown by then.
  return itemsFor(mark, mayCorrect ? correction => correctWords([{ ...mark, page }], correction) : undefined);
};

menuParts.spelling = spellMenuItems;
