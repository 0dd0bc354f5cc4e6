import type { Doc, Page, Point } from './types/index.ts';

/** Single functions that lower floors call and higher floors fill; the caller does without while a slot is empty. */
export interface Slots {
  /** What formulas call the drawing's file and the user. */
  names?: () => { file: string; user: string };
  /** The editable element while text is edited in place. */
  textEditor?: () => HTMLElement | null;
  /** Opens a file by its path in this window. */
  openPath?: (path: string) => Promise<boolean>;
  /** Puts an SVG text onto a draft page as shapes, centred on a page point; gives the new top-level ids. */
  placeSvg?: (doc: Doc, page: Page, svg: string, at: Point) => string[];
  /** Whether a word is misspelt. */
  misspelt?: (word: string, language?: string) => boolean;
  /** Corrections for a misspelt word, best first. */
  spellingSuggestions?: (word: string, language?: string) => string[];
}

export const slots: Slots = {};
