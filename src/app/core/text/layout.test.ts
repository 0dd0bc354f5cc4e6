/*
 * Lays out short texts and compares lines, positions and letter sizes with numbers that can be
 * worked out by hand. Most tests go through `layout`, which fills in a plain style and a box, and
 * then look at the lines through `texts` or at single runs. The tests that need a margin, fields
 * or a cut line call `layoutText` themselves. Fields, capitals and font names are also checked
 * directly, without a layout around them.
 */
import { describe, expect, test } from 'vitest';
import { emptyText, textOf } from '../model/rich-text.ts';
import type { CharStyle, FieldContext, ParaStyle, RichText, TextRun } from '../types/index.ts';
import { applyCaps } from './caps.ts';
import { fieldText } from './field.ts';
import { layoutText } from './layout.ts';
import type { LayoutLine } from './layout-line.ts';
import { cssFontFamily, fontSpec, textWidth } from './measure.ts';

// Without a surface to measure on, every character is half as wide as the font is high: 5 points here.
const CHAR: CharStyle = { font: 'Calibri', size: 10 };
/**
 * With 10 point letters a line is 12 points high, which the heights below build on.
 */
const LEFT: ParaStyle = { align: 'left', lineSpacing: 1.2 };

/**
 * Hands over no margin, so words that are too long get broken here and the letters keep their
 * size.
 */
const layout = (
  text: string | RichText,
  para: ParaStyle = {},
  w = 60,
  options: { wrap?: boolean; vAlign?: string } = {},
) =>
  layoutText(
    typeof text === 'string' ? textOf(text) : text,
    CHAR,
    { ...LEFT, ...para },
    w,
    100,
    options.vAlign ?? 'top',
    options.wrap === undefined ? {} : { wrap: options.wrap },
  );
/**
 * A "|" marks where one run ends and the next begins, so the expected texts show the formatting as
 * well as the line breaks.
 */
const texts = ({ lines }: { lines: LayoutLine[] }) => lines.map(line => line.runs.map(run => run.text).join('|'));
const runs = (...runs: TextRun[]): RichText => ({ paras: [{ runs }] });

describe('breaking lines', () => {
  // Twelve characters fill the 60 points. A word moves to the next line where the line would pass
  // 63, a twentieth more. One that is too wide for a line of its own is broken at 60: of eighteen
  // letters, twelve stay and six go on.
  test.each([
    ['words', 'aaaa bbbb cccc', ['aaaa bbbb', 'cccc']],
    ['signs that stand behind a blank', 'aaaaaa bbbb ? Cc « dddd » !', ['aaaaaa', 'bbbb ? Cc', '« dddd » !']],
    ['blanks that no line ends at', 'aaaaaa 10\u00a0kmh bb', ['aaaaaa', '10\u00a0kmh bb']],
    ['a word may stand over by a twentieth', 'aaaaaa bbbbb', ['aaaaaa bbbbb']],
    [
      'blanks: kept at the start of a paragraph, dropped at that of a line',
      '  aa bbbbbbbb  cc',
      ['  aa', 'bbbbbbbb  cc'],
    ],
    ['a word wider than the line', 'a bbbbbbbbbbbbbbbbbb c', ['a', 'bbbbbbbbbbbb', 'bbbbbb c']],
    ['characters outside the basic plane stay whole', '😀😀😀😀😀😀😀', ['😀😀😀😀😀😀', '😀']],
    ['letters keep their accents', `a${'e\u0301'.repeat(6)}`, [`a${'e\u0301'.repeat(5)}`, 'e\u0301']],
    ['Chinese fills its lines', '用 Orvandel 画图，然后保存', ['用 Orvandel 画', '图，然后保存']],
    ['Thai breaks between words', 'ยินดีต้อนรับสู่ประเทศไทย', ['ยินดีต้อนรับ', 'สู่ประเทศไทย']],
    ['no line begins with a comma', '这是一个很长的中文文本啊，用来', ['这是一个很长的中文文本', '啊，用来']],
    ['empty paragraphs', 'a\n\nb', ['a', '', 'b']],
  ])('%s', (_name, text, lines) => expect(texts(layout(text))).toEqual(lines));

  test.each([
    ['bold behind a bracket', ['Ask Anna (', 'finance', ') and wait'], 60, ['Ask Anna', '(|finance|)', 'and wait']],
    ['a raised figure', ['an area of 12 m', '2', ' here'], 72, ['an area of 12', 'm|2| here']],
    ['a word too long for its line', ['aaaaaaaa', 'bbbbbbbb'], 60, ['aaaaaaaa|bbbb', 'bbbb']],
    ['Chinese, which breaks within', ['用画图', '然后保存'], 25, ['用画图|然后', '保存']],
  ])('a word ends where the text has a place to break, not its format: %s', (_, texts_, w, lines) => {
    // Every second part is bold, so `(finance)` is one word in three runs. Its 45 points don't fit
    // behind the 45 of `Ask Anna `, and the bracket has to move down with the word instead of
    // staying behind with its own run.
    const text = runs(...texts_.map((t, i) => ({ t, s: { bold: i % 2 === 1 } })));
    expect(texts(layout(text, {}, w))).toEqual(lines);
  });

  test('without wrapping a long line stands over on both sides', () => {
    const { lines, w } = layout('aaaaaaaaaaaaaa bbbbb', { align: 'center' }, 60, { wrap: false });
    // Twenty characters take 100 points, 40 more than the box. Centred, half of that stands over
    // on the left: (60 - 100) / 2 = -20.
    expect(lines).toMatchObject([{ x: -20, w: 100 }]);
    expect(w).toBe(100);
  });

  test('a narrow box gives each character its line', () => {
    // A character wider than the line is still placed if the line is empty. Without that rule,
    // breaking the word would add empty lines and never get on.
    expect(texts(layout('abc', {}, 1))).toEqual(['a', 'b', 'c']);
  });
});

test.each([
  ['a part of a number', ['גרסה ', '2', '.5 של Word'], 'Word| של |2|.5|גרסה '],
  ['words among others', ['שלום ', 'big', ' world ', 'טוב'], 'טוב| |big| world|שלום '],
  ['a Hebrew name in English', ['see ', 'תל ', 'אביב', ' 3 now'], 'see |3| |אביב|תל | now'],
])('what is read from the right is in the same order however it is formatted: %s', (_, texts, shown) => {
  const text = runs(...texts.map((t, i) => ({ t, s: { bold: i % 2 === 1 } })));
  const [line] = layout(text, {}, 600).lines;
  // Sorted by x, the runs are in the order in which they are seen; the line itself keeps them in
  // the order of the text, which the last check confirms.
  const parts = [...line!.runs].sort((a, b) => a.x - b.x);
  expect(parts.map(part => part.text).join('|')).toBe(shown);
  expect(line!.runs.map(part => part.text).join('')).toBe(texts.join(''));
});

describe('placing lines', () => {
  test('heights, spacing and vertical alignment', () => {
    const spacing = { spaceBefore: 5, spaceAfter: 3 };
    // Space before is left out at the first paragraph, while space after counts at the last one
    // too. The second line starts at 12 + 3 + 5 = 20, and its baseline lies 9 below that.
    expect(layout('a\nb', spacing)).toMatchObject({ h: 12 + 3 + 5 + 12 + 3, lines: [{ y: 9 }, { y: 29 }] });
    // The text is 12 high in a box of 100, so the baseline at 9 moves down by 88, or by half of
    // it, 44, in the middle.
    expect(layout('a', {}, 60, { vAlign: 'bottom' }).lines[0]!.y).toBe(97);
    expect(layout('a', {}, 60, { vAlign: 'middle' }).lines[0]!.y).toBe(53);
    expect(layoutText({ paras: [] }, CHAR, LEFT, 9, 9, 'top')).toEqual({ lines: [], w: 0, h: 0, empty: true });
    // An empty paragraph still makes a line, of 12 × 1.2 points, whereas a text without paragraphs
    // has no height at all.
    expect(layoutText(emptyText(), { ...CHAR, size: 12 }, LEFT, 9, 9, 'top')).toMatchObject({
      h: expect.closeTo(14.4, 9),
      empty: true,
    });
  });

  test('indents and alignment; the blank at a break takes no room', () => {
    const indents = { indentLeft: 10, indentFirst: 5, indentRight: 5 };
    const x = (align: ParaStyle['align']) => layout('aaaa bbbb', { ...indents, align }, 50).lines.map(line => line.x);
    // The first line starts at 10 + 5 and has 30 points, the second starts at 10 and has 35. Each
    // holds a word of 20, so centring adds 5 and 7.5. Were the blank at the break counted, the
    // first line would be 25 wide and stand further left.
    expect([x('left'), x('center'), x('right')]).toEqual([
      [15, 10],
      [20, 17.5],
      [25, 25],
    ]);
  });

  test('a justified paragraph fills all lines but the last', () => {
    const { lines } = layout('aa bb cc dd ee', { align: 'justify' }, 42);
    // `aa bb cc` takes 40 of the 42 points, and the 2 that are left are shared by its two blanks.
    // Each blank is then 6 wide, which gives the steps from 10 to 16 and from 26 to 32.
    expect(lines).toMatchObject([{ x: 0, w: 42, justify: 1 }, { w: 25 }]);
    expect(lines[0]!.runs.map(run => run.x)).toEqual([0, 10, 16, 26, 32]);
    expect(lines[1]!.justify).toBeUndefined();
  });

  test('raised text is smaller and higher; neighbours keep their baseline', () => {
    const line = layout(runs({ t: 'x' }, { t: '2', s: { size: 12, pos: 'super' } }, { t: 'y', s: { pos: 'sub' } }))
      .lines[0]!;
    // Size and shift follow the size of the run itself: 7.92 is 0.66 of 12 and 6.6 is 0.66 of 10,
    // while the shifts are 0.35 of 12 upwards and 0.15 of 10 downwards.
    expect(line.runs).toMatchObject([
      { size: 10, shift: 0 },
      { size: expect.closeTo(7.92, 9), shift: expect.closeTo(-4.2, 9) },
      { size: expect.closeTo(6.6, 9), shift: 1.5 },
    ]);
  });
});

// Without an alignment the text is centred, so a margin of 4 gives a long word 3.5 points on
// either side. `compensation` needs 60: a box of 56 offers 63, one of 50 offers 57 and takes
// letters of 9 points. At 40 it would need 3 points less, more than a quarter of 10, so the word
// is broken at full size.
test.each([
  ['margins give way', 'offer compensation', 56, 10, ['offer', 'compensation']],
  ['then the letters get smaller', 'offer compensation', 50, 9, ['offer', 'compensation']],
  ['what is longer is broken, in letters as they were', 'offer compensation', 40, 10, ['offer', 'compensa', 'tion']],
  ['but behind a hyphen, if it has one', 'Anna-Lena', 22, 10, ['Anna-', 'Lena']],
  ['or a slash, in letters for the longer part', 'buildings/industry', 36, 8, ['buildings/', 'industry']],
  ['a hyphen within a line that fits is none to break it', 'Anna-Lena', 41, 10, ['Anna-Lena']],
])('before a word is broken: %s', (_, text, w, size, expected) => {
  const found = layoutText(textOf(text), CHAR, {}, w, 100, 'top', { margin: 4 });
  expect([texts(found), found.lines[0]!.runs[0]!.size]).toEqual([expected, size]);
});

test('larger letters give way by more than a point', () => {
  const char = { ...CHAR, size: 18 };
  const sizes = [100, 88, 70].map(w => {
    const { lines } = layoutText(textOf('compensation'), char, {}, w, 100, 'top', { margin: 4 });
    // The word needs 108 points, and the boxes offer 107, 95 and 77. That asks for letters smaller
    // by 1, 3 and 6 points; 6 is over a quarter of 18, so the word is broken and this gives false.
    return lines.length === 1 && lines[0]!.runs[0]!.size;
  });
  expect(sizes).toEqual([17, 15, false]);
});

test('bullets count their neighbours and push every line', () => {
  const para = (bullet: string | null, t: string) => ({ runs: [{ t }], s: { bullet } });
  const text = { paras: [para('#', 'aaaa bbbb'), para('•', 'b'), para('#', 'c'), para(null, 'd'), para('#', '')] };
  const { lines, empty } = layout(text, { bulletSize: 2, bulletFont: 'Arial', indentLeft: 5 }, 50);
  // Any bullet counts, also one that shows no number, so the third item is "3."; a paragraph
  // without a bullet starts the count again. The undefined entry after "1." is the second line of
  // the first item.
  expect(lines.map(line => line.bullet?.text)).toEqual(['1.', undefined, '•', '3.', undefined, '1.']);
  expect(lines[0]!.bullet).toMatchObject({ x: 5, s: { size: 20, font: 'Arial' } });
  expect(lines.slice(0, 2).map(line => line.x)).toEqual([20, 20]);
  // The first line hangs out by 10, and the others follow it because there is a bullet: 14 - 10 +
  // 15 = 19 for all of them. The bullet stands at 4, its own 15 points before the text.
  const hanging = layout(text, { indentLeft: 14, indentFirst: -10 }, 50).lines;
  const { x, bullet } = hanging[0]!;
  expect(hanging.slice(0, 2).map(line => line.x)).toEqual([x, x]);
  expect(x - bullet!.x).toBe(15);
  expect(empty).toBe(false);
});

test('the bullets of a list that is read from the right stand there', () => {
  const item = { runs: [{ t: 'אחת' }], s: { bullet: '•', indentLeft: 14, indentFirst: -10 } };
  const [line] = layout({ paras: [item] }, {}, 100).lines;
  const { x, w, bullet } = line!;
  // Everything is measured from the right edge at 100. The bullet is 5 wide and ends at 100 - 14 +
  // 10 = 96; the text ends at 85, as the bullet takes 11 points, 1.1 times the letter size.
  expect([x + w, bullet?.x]).toEqual([85, 91]);
});

describe('tabs', () => {
  const stops = (...tabs: [number, 'left' | 'center' | 'right' | 'decimal'][]): ParaStyle => ({
    tabs: tabs.map(([pos, align]) => ({ pos, align })),
  });
  test.each([
    ['default stops lie every 36 points', 'a\tb', {}, 36],
    ['one that the text has reached is passed over', 'aaaaaa\tb', { defaultTab: 30 }, 60],
    ['the nearest own stop', 'a\tb', stops([50, 'left'], [20, 'left'], [5.4, 'left']), 20],
    ['right', 'a\tbb', stops([50, 'right']), 40],
    ['center', 'a\tbb', stops([50, 'center']), 45],
    ['decimal', 'a\t12.5', stops([50, 'decimal']), 40],
    ['decimal without a point', 'a\t125', stops([50, 'decimal']), 35],
    ['decimal with a comma', 'a\t12,5', stops([50, 'decimal']), 40],
    ['decimal with thousands', 'a\t1,000.5', stops([50, 'decimal']), 25],
    ['a first line that hangs out', 'a\tb', { indentLeft: 30, indentFirst: -30, ...stops([50, 'left']) }, 30],
  ])('%s', (_name, text, para, x) => {
    const line = layout(text, para, 200).lines[0]!;
    // The runs are the text before the tab, the tab itself and the text behind it. For a decimal
    // stop at 50, the part before the point ends there: `12` starts at 40 and `1,000` at 25.
    const last = line.runs[2]!;
    expect(last.x).toBe(x);
    expect(line.w).toBe(x + last.w);
  });

  test('text that runs back from a stop at the end of the line stays on it', () => {
    const tabs = stops([30, 'right'], [40, 'left'], [60, 'right']);
    const { lines } = layout('a\tbbb\tc\td eee', tabs);
    // `c` ends at 45, so 15 points are left before the right stop at 60. `d` fits and starts at
    // 55, but `d eee` needs 25, and `eee` goes to the next line.
    expect(lines.map(line => line.runs.map(run => run.x))).toEqual([[0, 5, 15, 30, 40, 45, 55], [0]]);
  });
});

describe('fields', () => {
  // Months count from 0, so 10 is November. The cast allows a context with only some of its
  // values; `area` is missing on purpose, to be shown as an empty text.
  const context = {
    now: new Date(2026, 10, 8, 14, 5),
    pageNumber: 3,
    prop: (key: string) => `<${key}>`,
    formula: (text: string) => text,
  } as FieldContext;

  test.each([
    [{ type: 'date' }, context.now.toLocaleDateString()],
    [{ type: 'date', fmt: 'iso' }, '2026-11-08'],
    [{ type: 'datetime', fmt: 'long' }, `${context.now.toLocaleDateString()} ${fieldText({ type: 'time' }, context)}`],
    [{ type: 'pageNumber' }, '3'],
    [{ type: 'prop', arg: 'Cost' }, '<Cost>'],
    [{ type: 'prop' }, ''],
    [{ type: 'area' }, ''],
    [{ type: 'else', arg: 'kept' }, 'kept'],
  ])('%j', (field, text) => expect(fieldText(field, context)).toBe(text));

  test('dates read as the format says', () => {
    const date = (fmt: string) => fieldText({ type: 'date', fmt }, context);
    expect(date('medium')).toContain('2026');
    expect(new Set(['short', 'medium', 'long', 'iso'].map(date)).size).toBe(4);
  });

  test('a formula that fails shows what it showed last', () => {
    const shown = (arg: string, t: string) =>
      layoutText(runs({ t, f: { type: 'formula', arg } }), CHAR, LEFT, 99, 9, 'top', { fields: context }).lines[0]!
        .runs[0]!.text;
    // The context returns the formula's own text as its result. An error gives way to the stored
    // text if there is one; `#1` starts like an error but is an ordinary result and is shown.
    expect([shown('#DIV/0!', 'old'), shown('#REF!', ''), shown('#1', 'old')]).toEqual(['old', '#REF!', '#1']);
  });
});

test('capitals', () => {
  expect(applyCaps("don't stop the école", 'initial')).toBe("Don't Stop The École");
  expect([applyCaps('Ab', 'all'), applyCaps('Ab', 'lower'), applyCaps('Ab', 'small')]).toEqual(['AB', 'ab', 'Ab']);
  expect(texts(layout(runs({ t: 'ab', s: { caps: 'all' } })))).toEqual(['AB']);
});

test('fonts are named for CSS', () => {
  expect(cssFontFamily()).toBe('"Calibri", "Carlito", sans-serif');
  expect(cssFontFamily('Courier New')).toBe('"Courier New", "Cousine", monospace');
  expect(cssFontFamily('Geo"rgia\\')).toBe('"Georgia", serif');
  expect(fontSpec({ font: 'Arial', bold: true, italic: true, caps: 'small' }, 9)).toBe(
    'italic bold small-caps 9px "Arial", "Arimo", sans-serif',
  );
  expect(textWidth('abcd', { size: 10 })).toBe(20);
});

// Twelve letters fit.
test.each<[string, string, Partial<CharStyle>?]>([
  ['twelve chars', 'twelve chars'],
  ['thirteen chars', 'thirteen ch…'],
  ['first\nsecond', 'first…'],
  ['\nfirst\n', 'first'],
  ['a\tb and much more', 'a b a…'],
  ['one and two words', 'one and two…'],
  ['\u{1f600}'.repeat(9), `${'\u{1f600}'.repeat(5)}…`],
])('one line of %j is shown as %j', (text, shown) => {
  // The "…" needs room for itself among the twelve characters, and it also appears where only a
  // later paragraph has text. A face counts as two characters, so five of them and the sign take
  // 55 points, and a sixth would pass 60.
  const { lines, h } = layoutText(textOf(text), { size: 10 }, { align: 'left', lineSpacing: 1 }, 60, 0, 'top', {
    wrap: 'cut',
  });
  const [{ runs, w }] = lines as [LayoutLine];
  expect([lines.length, h, w <= 60, runs.map(run => (run.tab ? ' ' : run.text)).join('')]).toEqual([
    1,
    10,
    true,
    shown,
  ]);
});

test('a paragraph that is read from the right keeps its order from line to line and from run to run', () => {
  const [A, B, C] = ['\u05d0\u05d0\u05d0\u05d0,', '\u05d1\u05d1\u05d1\u05d1,', '\u05d2\u05d2.'];
  const [first, second, third] = layout(`${A} ${B} x ${C}`, {}, 30).lines as [LayoutLine, LayoutLine, LayoutLine];
  // Each mark takes its direction from the text across the break: the first line is followed by
  // Hebrew, the second by `x`, which is read from the left. The start of the paragraph has no
  // mark.
  expect([first.reading, first.marks, second.marks]).toEqual(['rtl', ['', '\u200f'], ['\u200f', '\u200e']]);
  expect(third.marks).toEqual(['\u200f', '']);
  const { lines } = layout(
    runs({ t: A }, { t: 'one ', s: { bold: true } }, { t: 'two' }, { t: C, s: { bold: true } }),
    {},
    200,
  );
  // Read from the right, the first run ends at 75, the full width. The two English runs keep their
  // own order between the Hebrew ones, `one ` at 15 and `two` at 35.
  expect(lines[0]!.runs.map(({ x }) => x)).toEqual([50, 15, 35, 0]);
  expect(layout('abc, def', {}, 30).lines[0]).not.toHaveProperty('marks');
  // Among Arabic letters, a sign behind a number isn't a part of it.
  const arabic = '\u0627\u0644\u0633\u0639\u0631';
  expect(layout(`${arabic} 1200$`, {}, 30).lines[1]!.marks).toEqual(['\u061c', '']);
  const price = layout(runs({ t: `${arabic} ` }, { t: '12$', s: { bold: true } }), {}, 200).lines[0]!;
  // In the Unicode bidirectional algorithm digits behind Arabic letters become Arabic numbers,
  // which a currency sign doesn't join. The bold run therefore splits into two, though both halves
  // look the same.
  expect(price.runs.map(({ text }) => text)).toEqual([`${arabic} `, '12', '$']);
});
