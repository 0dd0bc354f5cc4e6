import type { CharStyle, FieldContext, ParaStyle, RichText, Shape, TextPara } from '../types/index.ts';
import { GAVE_WAY } from './giving-way.ts';
import type { LayoutLine } from './layout-line.ts';
import { cutLine, type Item, type LineSpace, placeLine, resolveTabs, tabAfter } from './line.ts';
import { DEFAULT_SIZE, textWidth } from './measure.ts';
import {
  charactersOf,
  hyphenated,
  isBlank,
  type LookedRun,
  type RunLook,
  runsOf,
  startsBlank,
  wholeWords,
  wordsOf,
} from './pieces.ts';
import { markLineEnds, paragraphReading } from './reading.ts';

export interface TextLayout {
  lines: LayoutLine[];
  w: number;
  h: number;
  /** Nothing to see. */
  empty: boolean;
  /** By how many points all letters are smaller than their size, for a long word to stay whole. */
  less?: number;
}

/** Whether lines are wrapped; "cut": only one line is shown, which ends with "…" where the rest has no room. */
export type Wrap = boolean | 'cut';

export const wrapOf = ({ beh }: Pick<Shape, 'beh'>): Wrap => (beh?.oneLine ? 'cut' : !beh?.textAutoWidth);

/** What all paragraphs of a text share. */
interface Frame {
  char: CharStyle;
  width: number;
  wrap: Wrap;
  /** The line that is shown is not the last one with text. */
  goesOn: boolean;
  /** Points on either side of the lines into which a word reaches before it is broken. */
  margin: number;
  /** By how many points the letters are smaller than their size. */
  less: number;
  /** Words were broken: how many points smaller the letters must be for all to be whole, Infinity where that is too much. */
  tooLarge?: number;
}

interface LayoutOptions {
  /** What fields show; else that is their stored text. */
  fields?: FieldContext | undefined;
  wrap?: Wrap;
  /**
   * Points beside the box: a word that is too long for it reaches into these, and the letters get a little smaller, before it
   * is broken.
   */
  margin?: number;
  /** By how many points the letters are smaller from the beginning. */
  less?: number | undefined;
}

/** Breaks a text into lines in a box of w by h points. */
export function layoutText(
  text: RichText,
  char: CharStyle,
  para: ParaStyle,
  w: number,
  h: number,
  vAlign: string | undefined,
  { fields, wrap = true, margin = 0, less = 0 }: LayoutOptions = {},
): TextLayout {
  const frame: Frame = { char, width: w, wrap, goesOn: false, margin, less };
  const layout = layoutIn(frame, text, para, h, vAlign, fields);
  if (less > 0) return { ...layout, less };
  const { tooLarge = Infinity } = frame;
  if (tooLarge === Infinity || margin <= 0) return layout;
  return { ...layoutIn({ ...frame, less: tooLarge }, text, para, h, vAlign, fields), less: tooLarge };
}

function layoutIn(
  frame: Frame,
  text: RichText,
  para: ParaStyle,
  h: number,
  vAlign: string | undefined,
  fields: FieldContext | undefined,
): TextLayout {
  const { char, wrap, less } = frame;
  const layout: TextLayout = { lines: [], w: 0, h: 0, empty: true };
  let bullets = 0;
  const shown = wrap === 'cut' ? firstWithText(text, char, fields) : undefined;
  text.paras.forEach((source, index) => {
    if (shown && index !== shown.index) return;
    if (shown) frame.goesOn = shown.goesOn;
    const style = source.s ? { ...para, ...source.s } : para;
    const runs = runsOf(source, char, fields, less);
    bullets = style.bullet ? bullets + 1 : 0;
    if (bullets || runs.some(run => !isBlank(run.text))) layout.empty = false;
    if (index && !shown) layout.h += style.spaceBefore ?? 0;
    const bullet = style.bullet === '#' ? `${bullets}.` : (style.bullet ?? '');
    layoutParagraph(layout, frame, source, index, style, runs, bullet);
    layout.h += style.spaceAfter ?? 0;
  });

  const offset = vAlign === 'top' ? 0 : (h - layout.h) / (vAlign === 'bottom' ? 1 : 2);
  if (offset) for (const line of layout.lines) line.y += offset;
  return layout;
}

/** The paragraph that stands for a text of which one line is shown, and whether others with text follow it. */
function firstWithText({ paras }: RichText, char: CharStyle, fields: FieldContext | undefined) {
  const hasText = (para: TextPara) => runsOf(para, char, fields).some(run => !isBlank(run.text));
  const index = Math.max(0, paras.findIndex(hasText));
  return { index, goesOn: paras.slice(index + 1).some(hasText) };
}

/**
 * How far the first line of a paragraph starts from the others, in points. A bullet that hangs out takes all lines with
 * it, so that they align with the text behind it.
 */
export const firstIndent = ({ bullet, indentFirst = 0 }: ParaStyle): number =>
  bullet ? Math.max(0, indentFirst) : indentFirst;

/** Adds the lines of one paragraph below those that are there. */
function layoutParagraph(
  layout: TextLayout,
  frame: Frame,
  source: TextPara,
  index: number,
  style: ParaStyle,
  runs: readonly LookedRun[],
  bullet: string,
): void {
  const { char, width, wrap, goesOn } = frame;
  const { indentLeft = 0, indentRight = 0, indentFirst = 0 } = style;
  /** What is left of the margins can still be seen. */
  const beside = Math.max(0, frame.margin - 0.5) * ((style.align ?? 'center') === 'center' ? 2 : 1);
  const bulletWidth = bullet ? Math.max(textWidth(`${bullet} `, char), 1.1 * (char.size ?? DEFAULT_SIZE)) : 0;
  const reading = paragraphReading(runs.map(run => run.text));
  /** The items of a list begin where it is read from. */
  const isMirrored = bullet !== '' && reading === 'rtl';
  const look = isMirrored && style.align === 'left' ? ({ ...style, align: 'right' } as const) : style;
  const spaceOf = (first: boolean): LineSpace => {
    const inset = (first ? indentFirst : indentFirst - firstIndent(style)) + bulletWidth;
    return {
      start: isMirrored ? indentRight : indentLeft + inset,
      inset,
      width: width - indentLeft - indentRight - inset,
    };
  };
  const start = layout.lines.length;
  let first = true;
  let space = spaceOf(true);
  let [available, limit] = roomIn(space);
  let items: Item[] = [];
  let filled = 0;

  /** Text behind a tab that isn't aligned to the left runs back towards the text before it. */
  let runsBack = false;
  const settle = () => {
    if (runsBack) filled = resolveTabs(items, space.inset);
  };
  const add = (item: Item) => {
    items.push(item);
    filled += item.w;
    settle();
  };
  const widthWith = (more: readonly Item[], w: number) =>
    runsBack ? resolveTabs([...items, ...more], space.inset) : filled + w;
  const finish = (wrapped: boolean) => {
    const { line, height } = placeLine(items, space, layout.h, index, wrapped, char, look, reading);
    if (first && bullet) {
      const s = bulletStyle(char, source, style);
      const indent = indentLeft + indentFirst;
      line.bullet = { x: isMirrored ? width - indent - textWidth(bullet, s) : indent, text: bullet, s };
    }
    layout.lines.push(line);
    layout.w = Math.max(layout.w, space.start + line.w);
    layout.h += height;
    first = false;
    space = spaceOf(false);
    [available, limit] = roomIn(space);
    items = [];
    filled = 0;
    runsBack = false;
  };

  /** Adds text to the last item where it looks like that. */
  const append = (text: string, w: number, look: RunLook, blank: boolean) => {
    const last = items.at(-1);
    if (last && !last.tab && last.look === look && style.align !== 'justify') {
      last.text += text;
      last.w += w;
      last.blank &&= blank;
      filled += w;
      settle();
    } else add({ text, w, look, blank });
  };

  /** Breaks a word between characters, for which no line is wide enough. */
  const breakWord = (parts: readonly LookedRun[]) => {
    for (const { text, look } of parts) {
      let part = '';
      for (const character of charactersOf(text)) {
        if ((part || items.length > 0) && filled + look.measure(part + character) > available) {
          if (part) add({ text: part, w: 0, look, blank: false });
          finish(true);
          part = '';
        }
        part += character;
      }
      append(part, look.measure(part), look, false);
    }
  };

  /** Places a word or blank, in the parts that look alike. */
  const place = (parts: readonly LookedRun[], blank: boolean) => {
    const [{ text, look }] = parts as [LookedRun];
    if (text === '\t') {
      const at = space.inset + filled;
      const tab = tabAfter(at, style);
      runsBack ||= tab.align !== 'left';
      add({ text: '', w: Math.max(0, tab.stop - at), look, blank, tab });
      return;
    }
    if (blank && (text.includes('\n') || (!items.length && !first))) return;
    const word = parts.map(({ text, look }) => ({ text, w: look.measure(text), look, blank }));
    if (wrap === true && !blank) {
      const w = word.reduce((sum, part) => sum + part.w, 0);
      if (items.length && widthWith(word, w) > limit) finish(true);
      const most = Math.max(limit, available + beside);
      if (w > most) {
        const size = Math.max(...parts.map(({ look }) => look.size));
        const less = Math.ceil(size * (1 - most / w) - 1e-9);
        const isTooMuch =
          size - less < GAVE_WAY.smallest || less + frame.less > Math.max(1, (size + frame.less) * GAVE_WAY.toWord);
        const pieces = isTooMuch ? hyphenated(parts) : [];
        if (pieces.length > 1) {
          for (const piece of pieces) place(piece, false);
          return;
        }
        frame.tooLarge = Math.max(frame.tooLarge ?? 1, isTooMuch ? Infinity : less);
        breakWord(parts);
        return;
      }
    }
    for (const { text, w, look } of word) append(text, w, look, blank);
  };

  for (const group of wholeWords(runs)) {
    // Most texts fit as they are, and then need no cutting up.
    const fits =
      style.align !== 'justify' &&
      (first || items.length > 0 || !startsBlank(group[0]!.text)) &&
      group.every(({ text }) => !/[\t\n]/.test(text)) &&
      (wrap !== true || group.reduce((sum, { text, look }) => sum + look.measure(text), filled) <= limit);
    if (fits) for (const run of group) place([run], isBlank(run.text));
    else for (const word of wordsOf(group)) place(word, startsBlank(word[0]!.text));
  }
  if (wrap === 'cut') cutLine(items, available, goesOn, space.inset);
  finish(false);
  if (reading) markLineEnds(layout.lines.slice(start), reading);
}

/** The width that a line may fill, and what a word may stand over before it is taken to the next. */
function roomIn({ width }: LineSpace): [available: number, limit: number] {
  const available = Math.max(1, width);
  return [available, available + Math.min(6, 0.05 * available)];
}

function bulletStyle(char: CharStyle, { runs }: TextPara, { bulletSize = 0, bulletFont }: ParaStyle): CharStyle {
  const s = { ...char, ...runs[0]?.s };
  if (bulletSize > 0) s.size = (s.size ?? DEFAULT_SIZE) * bulletSize;
  if (bulletFont) s.font = bulletFont;
  return s;
}
