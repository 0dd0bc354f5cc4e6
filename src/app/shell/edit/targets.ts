import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { lookWithText } from '../../core/style/text-style.ts';
import type { CharStyle, FullStyle, Page, ParaStyle } from '../../core/types/index.ts';
import { editing, util } from '../../ui/commands.ts';

/** The complete look of the primary shape and of its text as a whole; empty parts when nothing is selected. */
export function primaryLook(): Partial<FullStyle> {
  const shape = store.primary;
  return shape ? lookWithText(store.doc, shape, store.theme) : {};
}

/** The character format that the ribbon shows: at the caret while a text is edited, else of the primary shape. */
export const shownChar = (): CharStyle => ({ ...primaryLook().char, ...(editing() && slots.caretStyle?.()) });

/** The same for paragraphs. */
export const shownPara = (): ParaStyle => ({ ...primaryLook().para, ...(editing() && slots.caretPara?.()) });

/** One undoable step on the selected shapes and everything below them; nothing without a selection. */
export function editTargets(label: string, edit: (page: Page, ids: string[]) => void): void {
  if (!util.hasSel()) return;
  const ids = util.withKids(store.docPage);
  store.exec(label, (_, page) => edit(page, ids));
}
