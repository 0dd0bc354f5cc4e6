/*
 * Builds sheet borders, title and revision blocks, a parts list and a tolerance note. Most of them
 * name a generated geometry with its parameters, and the matching text style is worked out from
 * the same width and row height, so that letters and ruled lines agree. Sizes are in inches: the
 * A4 border is 11.69 by 8.27.
 */
import { genGeom, makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { PARTS_COLUMNS } from '../../../generators/engineering/parts-list.ts';
import { TYPED_ROW } from '../../../generators/typed-rows.ts';
import { formFields, titleBlockFields } from '../form-fields.ts';
import { revisionText, tableText } from '../table-text.ts';
import { OUTLINE_STYLE, rectD, WHITE_STYLE, withLetters } from './kit.ts';

const TITLE = { size: 12, bold: true };

/**
 * The size goes to the generator as a parameter, while w and h set the box, so both have to name
 * the same sheet.
 */
const border = (key: string, name: string, size: string, w: number, h: number, words: string): Master =>
  makeMaster(`tb.${key}`, name, genGeom('titleBlockSheet', { size }), w, h, {
    kw: `title block border sheet drawing frame ${words}`,
    text: 'Drawing Title',
    data: formFields('Drawn By', 'Drawing No.', 'Scale', 'Sheet'),
    style: withLetters(OUTLINE_STYLE, TITLE),
  });

/** With room for heads and five rows. */
const revision = (key: string, name: string, w: number, h: number, kw: string): Master =>
  makeMaster(`tb.${key}`, name, genGeom('formGrid', { kind: 'revision', row: h / 6 }), w, h, {
    kw,
    style: { ...withLetters(WHITE_STYLE, { size: 7 }), ...revisionText(w, h / 6) },
  });

/** The text of a parts list: it stands on the heads and grows upwards, as the item numbers do. */
function partsText(w: number): Style {
  // The first column is skipped and the second becomes the origin from which the later columns are
  // measured. The assertion below can't meet a missing value: with fewer than two columns, others
  // is empty and its callback doesn't run.
  const [, quantity, ...others] = PARTS_COLUMNS.map(({ from }) => from * w);
  const { para, block } = tableText(
    7,
    TYPED_ROW,
    others.map(x => x - quantity!),
  );
  // vAlign comes after the spread so that it wins over one from tableText.
  return { para, block: { ...block, vAlign: 'bottom' } };
}

/**
 * The revision block is 1.2 high, so its rows are 1.2 / 6 = 0.2 each. For the parts list, the
 * width 4 is given twice, to the master and to partsText, and the two have to stay equal or the
 * text leaves its columns.
 */
export const titleBlocks = (): Master[] => [
  border('a', 'A-Size Border', 'A', 11, 8.5, 'a size'),
  border('b', 'B-Size Border', 'B', 17, 11, 'b size'),
  border('a4', 'A4 Border', 'A4', 11.69, 8.27, 'a4 metric'),
  makeMaster('tb.block', 'Title Block', genGeom('formGrid', { kind: 'title' }), 4, 1.6, {
    kw: 'title block drawing information',
    text: 'Drawing Title',
    data: titleBlockFields(),
    style: withLetters(WHITE_STYLE, TITLE),
  }),
  revision('revision', 'Revision Block', 3.5, 1.2, 'revision block history table'),
  makeMaster('tb.parts', 'Parts List', genGeom('partsList'), 4, 1.4, {
    kw: 'parts list bill of materials bom table',
    style: { ...withLetters(WHITE_STYLE, { size: 7 }), ...partsText(4) },
  }),
  makeMaster('tb.tolerance', 'General Tolerances', pathGeom(40, 20, rectD(0, 0, 40, 20)), 2.2, 1, {
    kw: 'tolerance block general notes',
    text: [
      'UNLESS OTHERWISE SPECIFIED',
      'DIMENSIONS ARE IN INCHES',
      'TOLERANCES:',
      '.X ±.1   .XX ±.01   .XXX ±.005',
    ].join('\n'),
    style: { ...withLetters(WHITE_STYLE, { size: 6 }), para: { align: 'left' }, block: { marginL: 6 } },
  }),
  revision('approval', 'Approval Block', 3, 1, 'approval signature block checked approved'),
];
