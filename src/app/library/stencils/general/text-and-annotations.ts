/*
 * Builds text boxes, headings, lists, notes and ruled annotations. Plain text masters sit on a
 * rectangle with the text-only style and are marked as text boxes; the others draw an outline,
 * bracket or line and keep their text in or beside it. Two helpers cover the headings and the
 * lists, where only wording, size and paragraph style vary. The bracket's connection point is
 * exported for reuse by other stencils.
 */
import {
  genGeom,
  makeDataField,
  makeMaster,
  pathGeom,
  presetGeom,
  TEXT_ONLY_STYLE,
} from '../../../core/catalogue/master.ts';
import type { CharStyle, ConnPoint, Master, ParaStyle } from '../../../core/types/index.ts';

/** Where an annotation's bracket is joined: the left middle. */
export const BRACKET_CONNECTION: ConnPoint[] = [{ x: 0, y: 0.5, dir: { x: -1, y: 0 } }];

/**
 * The name doubles as the sample text, so the Title master starts out reading "Title".
 */
const heading = (key: string, name: string, w: number, h: number, char: CharStyle, kw?: string): Master =>
  makeMaster(`text.${key}`, name, presetGeom('rect'), w, h, {
    kw,
    text: name,
    style: { ...TEXT_ONLY_STYLE, char },
    beh: { isTextBox: true },
  });

/**
 * The word "step" gives three paragraphs: First step, Second step, Third step. The caller's
 * paragraph style is spread after `align`, so it could override the left alignment. A negative
 * first indent makes a hanging one: with 14 and -10 the bullet stands at 4 and the text at 14.
 */
const list = (key: string, name: string, word: string, para: ParaStyle): Master =>
  makeMaster(`text.${key}`, name, presetGeom('rect'), 2.5, 1.2, {
    text: `First ${word}\nSecond ${word}\nThird ${word}`,
    style: { ...TEXT_ONLY_STYLE, para: { align: 'left', ...para }, block: { vAlign: 'top' } },
    beh: { isTextBox: true },
  });

/**
 * Text areas are fractions of the box and may leave it. The annotation starts its text at 0.12 ×
 * 1.4 = 0.168 to clear the bracket. The rule is just 0.05 high, so its area has to run from 1 to 7
 * to be 6 × 0.05 = 0.3 high.
 */
export const textAndAnnotations = (): Master[] => [
  makeMaster('text.box', 'Text', presetGeom('rect'), 1.5, 0.4, {
    kw: 'text box label',
    text: 'Text',
    style: TEXT_ONLY_STYLE,
    beh: { isTextBox: true },
    conns: 'sides',
  }),
  heading('title', 'Title', 4, 0.6, { size: 28, color: '@dk2' }, 'heading'),
  heading('subtitle', 'Subtitle', 3, 0.4, { size: 16, color: '@dk2+25' }),
  list('bullets', 'Bulleted List', 'item', { bullet: '•', indentLeft: 14, indentFirst: -10 }),
  list('numbered', 'Numbered List', 'step', { bullet: '#', indentLeft: 16, indentFirst: -12 }),
  makeMaster('text.annotation', 'Annotation', genGeom('annotation'), 1.4, 0.75, {
    kw: 'comment note bracket',
    style: { fill: { type: 'none' }, para: { align: 'left' } },
    textRect: [0.12, 0, 1, 1],
    conns: BRACKET_CONNECTION,
  }),
  makeMaster('text.note', 'Note', presetGeom('foldedCorner'), 1.5, 1.2, {
    kw: 'sticky',
    quick: { c: 4, s: 0 },
    style: { para: { align: 'left' }, block: { vAlign: 'top' } },
  }),
  makeMaster('text.legend', 'Legend', genGeom('legend'), 2, 1.4, {
    kw: 'key',
    text: 'Legend',
    quick: { c: 0, s: 1 },
    style: { para: { align: 'left' }, block: { vAlign: 'top' } },
  }),
  makeMaster('text.titleBlock', 'Title Block', genGeom('titleBlock'), 3.5, 1, {
    kw: 'title block drawing info',
    data: [
      makeDataField('Title', 'Title'),
      makeDataField('Author', 'Drawn by'),
      makeDataField('Date', 'Date', 'date'),
      makeDataField('Revision', 'Revision'),
      makeDataField('Sheet', 'Sheet'),
    ],
    style: {
      fill: { type: 'solid', color: '@lt1' },
      line: { color: '@dk1', weight: 1 },
      char: { size: 14, bold: true, color: '@dk1' },
      para: { align: 'left' },
    },
  }),
  makeMaster('text.horizontalLine', 'Horizontal Rule', pathGeom(10, 1, 'M0 0.5L10 0.5'), 3, 0.05, {
    kw: 'divider separator',
    style: { fill: { type: 'none' } },
    // A text stands below the line.
    textRect: [0, 1, 1, 7],
    conns: 'none',
  }),
];
