import { slots } from '../../core/slots.ts';
import type { CharStyle, RichText } from '../../core/types/index.ts';
import type { Originals } from './originals.ts';
import { readText } from './read-text.ts';

/** The text that is being edited in place. */
export interface Edit {
  /** The editable element: a block for each paragraph. */
  element: HTMLElement;
  shapeId: string;
  /** The shape's own character format, with its colour as "#rrggbb". */
  base: CharStyle;
  originals: Originals;
  /** Pixels per point in which the editor is laid out: those of the screen when it opened. */
  px: number;
  /** Something was typed or formatted since it opened. */
  isTyped?: boolean;
  /** An input method is composing a part of the text. */
  isComposing?: boolean;
  /** Brings the lines to their places after a change that the element tells nobody of. */
  settle?: () => void;
  /** What the element held when it opened, unless typing replaced it all. */
  opened?: RichText;
  /** The last selection within the element; a field of the window may have the focus since. */
  range?: Range;
}

let edit: Edit | null = null;

export const currentEdit = (): Edit | null => edit;

export function setEdit(next: Edit | null): void {
  edit = next;
}

/** The text as it stands in the editor. */
export const editedText = ({ element, base, px, originals }: Edit): RichText => readText(element, base, px, originals);

/** The editable element while a text is edited. */
export const getEditorElement = (): HTMLElement | null => edit?.element ?? null;

slots.textEditor = getEditorElement;
