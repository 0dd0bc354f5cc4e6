import { plainTextOf } from '../../core/model/rich-text.ts';
import { slots } from '../../core/slots.ts';
import { proofLanguage } from '../../core/store/proof-language.ts';
import type { Settings } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { AUTOCORRECT_LIST, type Replacement, replacementsIn } from './auto-correct-list.ts';
import { currentEdit } from './editor-state.ts';
import { isAbbreviation, isMeantWithTwoCapitals, isOrdinal, quotesIn } from './writing-rules.ts';

/** The user's choices; what is missing is on, and without a list the built-in one holds. */
export interface AutoCorrectSettings {
  replace: boolean;
  quotes: boolean;
  sentences: boolean;
  twoCaps: boolean;
  list: readonly Replacement[];
}

export function autoCorrectOptions({ autoCorrect }: Settings = store.settings): AutoCorrectSettings {
  const { replace, quotes, sentences, twoCaps, list } = autoCorrect ?? {};
  return {
    replace: replace !== false,
    quotes: quotes !== false,
    sentences: sentences !== false,
    twoCaps: twoCaps !== false,
    list: Array.isArray(list) ? list.filter(isReplacement) : AUTOCORRECT_LIST,
  };
}

const isReplacement = (entry: unknown): entry is Replacement =>
  Array.isArray(entry) && typeof entry[0] === 'string' && entry[0] !== '' && typeof entry[1] === 'string';

/** A change to the text before the caret. */
export interface Correction {
  /** How many characters end before the caret, and how many of them are replaced. */
  from: number;
  length: number;
  text: string;
}

const OPENS_QUOTE = /[\s([{<—–-]$/;
const ENDS_WORD = /[\s.,;:!?)\]]/;
/** The word before a point, with what stands behind that. */
const POINT = /([\p{L}\p{N}]*)\.\s+$/u;
/** Names of functions may begin a formula, and so may the letters that are words, too: only a word behind them tells. */
const MAY_BE_FORMULA = /^(?:\p{Ll}|sin|cos|tan|cot|sec|log|ln|exp|lim|min|max|mod|det|sqrt|abs)$/u;
const ONE_LETTER_WORD = /^[aàeoy]$/;
/** What goes on in front of an entry is no entry: a word, or an arrow such as "-->". */
const GOES_ON = [
  [/^\w/, /[\p{L}\p{M}\p{N}_]$/u],
  [/^[-+.<=>]/, /[-+.<=>]$/],
] as const;

interface Writing {
  language?: string;
  /** The word before the last one was typed just now, too. */
  mayHold?: boolean;
  /** Whether the user has written a word in this form elsewhere. */
  isWritten?: (word: string) => boolean;
}

/**
 * What to correct after a character was typed; `before` is the text up to and with it. `startsParagraph` tells whether
 * an index of that text is the first in its paragraph.
 */
export function correction(
  before: string,
  startsParagraph: (index: number) => boolean,
  { language = 'en', mayHold = true, ...options }: AutoCorrectSettings & Writing,
): Correction | undefined {
  const typed = before.at(-1) ?? '';
  const text = before.slice(0, -1);
  const at = (index: number, length: number, replacement: string): Correction => ({
    from: before.length - index,
    length,
    text: replacement,
  });
  const startsSentence = (index: number) => {
    const ahead = text.slice(0, index);
    const short = POINT.exec(ahead)?.[1];
    if (short === undefined) return /[!?]\s+$/.test(ahead) || (!ahead.trim() && startsParagraph(index));
    return !isAbbreviation(short, language) && !isOrdinal(short, language);
  };

  if (options.quotes && (typed === '"' || typed === "'")) {
    const opens = text === '' || OPENS_QUOTE.test(text);
    const [open, close, openSingle, closeSingle] = quotesIn(language);
    if (typed === '"') return at(text.length, 1, opens ? open : close);
    // Elsewhere it is an apostrophe.
    const closes = text.lastIndexOf(openSingle) > text.lastIndexOf(closeSingle);
    return at(text.length, 1, opens ? openSingle : closes ? closeSingle : '’');
  }
  if (!ENDS_WORD.test(typed)) return undefined;

  if (options.replace) {
    const entries = [...options.list].sort(([a], [b]) => b.length - a.length);
    for (const [entry, replacement] of entries) {
      const start = text.length - entry.length;
      if (!text.endsWith(entry)) continue;
      const ahead = text.slice(0, start);
      if (GOES_ON.some(([begin, end]) => begin.test(entry) && end.test(ahead))) continue;
      if (entry === 'i' && typed !== ' ') continue;
      const capital = options.sentences && /^[a-z]/.test(replacement) && startsSentence(start);
      return at(start, entry.length, capital ? replacement[0]!.toUpperCase() + replacement.slice(1) : replacement);
    }
  }
  if (options.twoCaps) {
    // Several PCs are no slip of the hand.
    const word = /(?<![A-Za-z])[A-Z]{2}(?!s$)[a-z]+$/.exec(text);
    if (word && !isMeantWithTwoCapitals(word[0]) && !options.isWritten?.(word[0]))
      return at(word.index + 1, 1, text[word.index + 1]!.toLowerCase());
  }
  if (options.sentences && /\s/.test(typed)) {
    // Georgian has capitals, but begins no sentence with them.
    const ended = text.replace(/[.,;:!?]$/, '');
    const word = /(?:(?!\p{Script=Georgian})\p{Ll}|['’])+$/u.exec(ended);
    if (!word || word[0] === 'etc' || !/^\p{Ll}/u.test(word[0]) || MAY_BE_FORMULA.test(word[0])) return undefined;
    if (text.endsWith('.') && isAbbreviation(word[0], language)) return undefined;
    const before = /(?<!\S)(\p{Ll}+) $/u.exec(text.slice(0, word.index));
    const held =
      mayHold &&
      before &&
      MAY_BE_FORMULA.test(before[1]!) &&
      (before[1]!.length > 1 || ONE_LETTER_WORD.test(before[1]!));
    for (const { index, 0: first } of held ? [before, word] : [word]) {
      if (startsSentence(index)) return at(index, 1, first[0]!.toUpperCase());
    }
  }
  return undefined;
}

/** What a text begins with that is typed before there is an editor for it: also its first quotation mark is one of a pair. */
export function firstTyped(text: string): string {
  const found =
    text.length === 1 && correction(text, () => true, { ...autoCorrectOptions(), language: proofLanguage() });
  return found ? found.text : text;
}

/** So many characters before the caret count. */
const WINDOW = 60;

/** Whether only blanks stand before a place in its paragraph. */
function atParagraphStart(editor: Element, text: Text, offset: number): boolean {
  if (text.data.slice(0, offset).trim()) return false;
  for (let node: Node = text; node !== editor; node = node.parentNode!) {
    for (let other = node.previousSibling; other; other = other.previousSibling) {
      if (other.nodeName === 'BR') return true;
      if (other.textContent?.trim()) return false;
    }
    const { parentNode } = node;
    if (!parentNode || (parentNode !== editor && /^(DIV|P)$/.test(parentNode.nodeName))) return true;
  }
  return true;
}

/**
 * Tell the shapes whose text is a name that keeps its case, as in a program. What stands on a connector is a word or a
 * name, too, and seldom a sentence.
 */
export const namedShapes: ((shape: Shape) => boolean)[] = [({ kind }) => kind === 'line'];

/** Whether a text of the drawing has a word in this form, or the user's dictionary. */
function isInDrawing(word: string): boolean {
  if (slots.customWords?.().includes(word)) return true;
  const whole = new RegExp(`(?<!\\p{L})${word}(?!\\p{L})`, 'u');
  return store.doc.pages.some(page => Object.values(page.shapes).some(shape => whole.test(plainTextOf(shape))));
}

/** The correction itself is typed too. */
let isCorrecting = false;

/** Where a word was typed of which only the next one tells whether it begins a sentence or a formula. */
let heldIn: Element | undefined;

/**
 * Corrects the text before the caret after a character was typed, as a step that the editor can undo; `next` is a
 * character that is yet to come there.
 */
export function autoCorrectTyped(editor: Element, next = ''): void {
  const selection = getSelection();
  const node = selection?.anchorNode;
  if (isCorrecting || !selection?.isCollapsed || !(node instanceof Text) || !editor.contains(node)) return;
  const caret = selection.anchorOffset;
  const start = Math.max(0, caret - WINDOW);
  const before = node.data.slice(start, caret).replaceAll('\u00a0', ' ') + next;
  const options = autoCorrectOptions();
  const language = proofLanguage();
  const shape = store.docPage.shapes[currentEdit()?.shapeId ?? ''];
  const keepsCase = shape !== undefined && namedShapes.some(isNamed => isNamed(shape));
  const list = replacementsIn(language, options.list);
  const found = correction(before, index => atParagraphStart(editor, node, start + index), {
    ...options,
    // A line of one word may be a name, as in a list of columns.
    sentences: options.sentences && !keepsCase && next !== '\n',
    twoCaps: options.twoCaps && !keepsCase,
    language,
    list: keepsCase ? list.filter(([entry, text]) => entry.toLowerCase() !== text.toLowerCase()) : list,
    mayHold: heldIn === editor,
    isWritten: isInDrawing,
  });
  const [, ended] = /(?<!\S)(\p{Ll}+)\s$/u.exec(before) ?? [];
  if (/\s$/.test(before)) heldIn = ended && MAY_BE_FORMULA.test(ended) ? editor : undefined;
  if (!found) return;
  isCorrecting = true;
  const history = currentEdit()?.history;
  history?.endStep();
  try {
    replaceBeforeCaret(selection, node, caret, { ...found, from: found.from - next.length });
  } finally {
    isCorrecting = false;
    history?.endStep();
  }
}

function replaceBeforeCaret(selection: Selection, node: Text, caret: number, { from, length, text }: Correction): void {
  const start = caret - from;
  if (node.data.slice(start, start + length) === text) return;
  selection.setBaseAndExtent(node, start, node, start + length);
  document.execCommand('insertText', false, text);
  for (let left = from - length; left > 0; left--) selection.modify('move', 'forward', 'character');
}
