import { genGeom, makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { GenParams, Master } from '../../../core/types/index.ts';
import { formFields, titleBlockFields } from '../form-fields.ts';
import { OUTLINE_STYLE, rectD, WHITE_STYLE, withLetters } from './kit.ts';

const TITLE = { size: 12, bold: true };

const border = (key: string, name: string, size: string, w: number, h: number, words: string): Master =>
  makeMaster(`tb.${key}`, name, genGeom('titleBlockSheet', { size }), w, h, {
    kw: `title block border sheet drawing frame ${words}`,
    text: 'Drawing Title',
    data: formFields('Drawn By', 'Drawing No.', 'Scale', 'Sheet'),
    style: withLetters(OUTLINE_STYLE, TITLE),
  });

const form = (key: string, name: string, w: number, h: number, kw: string, geom: string, params?: GenParams): Master =>
  makeMaster(`tb.${key}`, name, genGeom(geom, params), w, h, { kw, style: withLetters(WHITE_STYLE, { size: 7 }) });

export const titleBlocks = (): Master[] => [
  border('a', 'A-Size Border', 'A', 11, 8.5, 'a size'),
  border('b', 'B-Size Border', 'B', 17, 11, 'b size'),
  border('a4', 'A4 Border', 'A4', 11.69, 8.27, 'a4 metric'),
  {
    ...form('block', 'Title Block', 4, 1.6, 'title block drawing information', 'formGrid', { kind: 'title' }),
    text: 'Drawing Title',
    data: titleBlockFields(),
    style: withLetters(WHITE_STYLE, TITLE),
  },
  form('revision', 'Revision Block', 3.5, 1.2, 'revision block history table', 'formGrid', { kind: 'revision' }),
  form('parts', 'Parts List', 4, 1.4, 'parts list bill of materials bom table', 'partsList'),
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
  form('approval', 'Approval Block', 3, 1, 'approval signature block checked approved', 'formGrid', {
    kind: 'revision',
  }),
];
