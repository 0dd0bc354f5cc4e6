import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import type { CharStyle, RichText } from '../../core/types/index.ts';
import type { ContentContext } from './content.ts';
import type { TextHistory } from './history.ts';
import { readText } from './read-text.ts';

/** The text that is being edited in place. */
export interface Edit {
  /** The editable element: a block for each paragraph. */
  element: HTMLElement;
  shapeId: string;
  /** Which of the shape's cells it is the text of. */
  cell?: number;
  /** How the element was filled; its `px` holds for as long as the editor is open, also when the view zooms. */
  context: ContentContext;
  history: TextHistory;
  /** Something was typed or formatted since it opened. */
  isTyped?: boolean;
  /** An input method is composing a part of the text. */
  isComposing?: boolean;
  /** Brings the lines to their places. */
  settle?: () => void;
  /** What the element held when it opened, unless typing replaced it all. */
  opened?: RichText;
  /** The font size that was chosen last, in points. */
  size?: number;
  /** What was chosen at a caret for the text that is typed there next, and the caret's place. */
  next?: { style: CharStyle; node: Node; offset: number };
  /** The last selection within the element; a field of the window may have the focus since. */
  range?: Range;
}

let edit: Edit | null = null;

export const currentEdit = (): Edit | null => edit;

export function setEdit(next: Edit | null): void {
  edit = next;
}

/** To be called after each change to the editor's content; `kind` as the web engine names it, if it does. */
export function textChanged(changed: Edit, kind?: string): void {
  changed.isTyped = true;
  changed.history.record(kind);
  changed.settle?.();
}

/** Whether the edited text is to have no second line. */
export const hasOneLine = (): boolean => store.docPage.shapes[edit?.shapeId ?? '']?.beh?.oneLine === 'only';

/** Undoes the last step of the edit, or does it again; false when no text is edited. */
export function stepInText(back: boolean): boolean {
  if (!edit) return false;
  if (edit.history.step(back)) edit.settle?.();
  else stepInDrawing(back);
  return true;
}

/** What was done to the drawing while the text was open, such as a fill for its shape, is taken back from within it. */
function stepInDrawing(back: boolean): void {
  const { editing, undoStack, redoStack } = store;
  const isOwn = editing?.since !== undefined && (back ? undoStack.length > editing.since : redoStack.length > 0);
  if (isOwn) slots.outsideTextEdit?.(() => (back ? store.undo() : store.redo()));
}

/** The text as it stands in the editor, or in a copy of its content. */
export const editedText = ({ element, context }: Edit, content = element): RichText =>
  readText(content, context.char, context.px, context.originals);

/** The editable element while a text is edited. */
const getEditorElement = (): HTMLElement | null => edit?.element ?? null;

slots.textEditor = getEditorElement;
slots.stepInText = stepInText;
