import type { CharStyle, FieldContext, TextPara, TextRun } from '../types/index.ts';
import { applyCaps } from './caps.ts';
import { fieldText } from './field.ts';
import { DEFAULT_SIZE, measurer } from './measure.ts';

/** How a run looks. Its pieces share this one record, by which they are known to belong together. */
export interface RunLook {
  s: CharStyle;
  /** The font size in effect. */
  size: number;
  /** Baseline shift, positive downwards. */
  shift: number;
  field: boolean;
  measure: (text: string) => number;
}

export interface LookedRun {
  text: string;
  look: RunLook;
}

const ERROR_CODE = /^#(?:[A-Z/]+|DIV\/0)[!?]?$/;

/** What a run shows: the value of its field, or its text. */
export function shownText({ t = '', f }: TextRun, fields: FieldContext | undefined): string {
  if (!f || !fields) return t;
  const text = fieldText(f, fields);
  return f.type === 'formula' && t && ERROR_CODE.test(text) ? t : text;
}

/** Letters don't give way beyond this size. */
const SMALLEST = 6;

/** The size of letters that are to be a number of points smaller. */
export const smallerSize = (size: number, less: number): number => Math.max(size - less, Math.min(size, SMALLEST));

function smaller(s: CharStyle, less: number): CharStyle {
  return less > 0 ? { ...s, size: smallerSize(s.size ?? DEFAULT_SIZE, less) } : s;
}

function lookOf(s: CharStyle, field = false): RunLook {
  const full = s.size ?? DEFAULT_SIZE;
  const raised = s.pos === 'super' || s.pos === 'sub';
  const size = raised ? 0.66 * full : full;
  const shift = raised ? full * (s.pos === 'super' ? -0.35 : 0.15) : 0;
  return { s, size, shift, field, measure: measurer(s, size) };
}

/** What the runs of a paragraph show, in letters that are `less` points smaller; those that show nothing are left out. */
export function runsOf(para: TextPara, char: CharStyle, fields: FieldContext | undefined, less = 0): LookedRun[] {
  const runs: LookedRun[] = [];
  for (const run of para.runs) {
    const s = run.s ? { ...char, ...run.s } : char;
    const text = applyCaps(shownText(run, fields), s.caps);
    if (text) runs.push({ text, look: lookOf(smaller(s, less), !!run.f) });
  }
  return runs;
}

export const isBlank = (text: string): boolean => !/\S/.test(text);

export function startsBlank(text: string): boolean {
  const code = text.charCodeAt(0);
  return code < 128 ? code === 32 || (code > 8 && code < 14) : /^\s/.test(text);
}

/** Characters of scripts that are written without blanks. */
const DENSE = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}';
/** Signs that end no line, and signs that begin none. */
const OPENING = '（「『【《〈〔［｛〖“‘(\\[{';
const CLOSING =
  '，。、；：！？）」』】》〉〕］｝〗”’…—～・ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.!?:;%)\\]}';
const IS_DENSE = new RegExp(`[${DENSE}]`, 'u');
const DENSE_PIECE = new RegExp(`[${OPENING}]*(?:[${DENSE}]|[^${DENSE}${OPENING}${CLOSING}]+|.)[${CLOSING}]*`, 'gu');

/** Scripts whose words stand without blanks between them, and are known from dictionaries. */
const IS_JOINED = /[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/**
 * White space, or a word. French puts a blank before some signs and within its quotation marks: they stay with their word, as
 * what other blanks join that no line ends at.
 */
const PIECE =
  /\t|[^\S\t]+|(?:«[ \u00a0\u202f])?\S+(?:[\u00a0\u202f]\S+)*(?:[ \u00a0\u202f][?!:;»]+(?=[\s.,;:?!)]|$))*/g;

/**
 * A text cut into its tabs, its stretches of other white space and its words. In Chinese and Japanese a word is a
 * character with the signs that belong to it.
 */
function piecesOf(text: string): string[] {
  const pieces = text.match(PIECE) ?? [];
  if (IS_JOINED.test(text)) return pieces.flatMap(joinedWords);
  return IS_DENSE.test(text) ? pieces.flatMap(piece => piece.match(DENSE_PIECE) ?? piece) : pieces;
}

const endsBlank = (text: string): boolean => startsBlank(text.slice(-1));

/** Runs in groups that no word leaves: a word is one however its letters are formatted. */
export function wholeWords(runs: readonly LookedRun[]): LookedRun[][] {
  const groups: LookedRun[][] = [];
  let last: LookedRun | undefined;
  for (const run of runs) {
    if (last && !endsBlank(last.text) && !startsBlank(run.text)) groups.at(-1)!.push(run);
    else groups.push([run]);
    last = run;
  }
  return groups;
}

/** The pieces of a group's text, each in the parts that look alike. */
export function wordsOf(group: readonly LookedRun[]): LookedRun[][] {
  return cutAt(group, piecesOf);
}

const BEHIND_HYPHEN = /(?<=[\p{L}\d][-‐–—/])(?=\p{L})/u;

/** What is left of a word on each line when it ends these behind its hyphens and slashes. */
export const hyphenated = (word: readonly LookedRun[]): LookedRun[][] => cutAt(word, text => text.split(BEHIND_HYPHEN));

/** Runs in pieces of their joined text, each in the parts that look alike. */
function cutAt(group: readonly LookedRun[], cut: (text: string) => readonly string[]): LookedRun[][] {
  const [only] = group;
  if (only && group.length === 1) return cut(only.text).map(text => [{ text, look: only.look }]);
  let run = 0;
  let from = 0;
  return cut(group.map(({ text }) => text).join('')).map(piece => {
    const parts: LookedRun[] = [];
    for (let left = piece.length; left > 0; ) {
      const { text, look } = group[run]!;
      const part = text.slice(from, from + left);
      parts.push({ text: part, look });
      left -= part.length;
      from += part.length;
      if (from < text.length) continue;
      run++;
      from = 0;
    }
    return parts;
  });
}

/** The words of a piece without blanks, each with the signs behind it. */
function joinedWords(piece: string): string[] {
  words ??= new Intl.Segmenter('th', { granularity: 'word' });
  const found: string[] = [];
  for (const { segment, isWordLike } of words.segment(piece)) {
    if (isWordLike || found.length === 0) found.push(segment);
    else found[found.length - 1] += segment;
  }
  return found;
}

/** Made on first use: their tables take long to load. */
let segmenter: Intl.Segmenter | undefined;
let words: Intl.Segmenter | undefined;

/** What readers take for one character each, such as a letter with its accents. */
export function charactersOf(text: string): string[] {
  if (/^[ -~]*$/.test(text)) return text.split('');
  segmenter ??= new Intl.Segmenter();
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
