/*
 * Registers two generators in the shared BASE_GENERATORS table as soon as the module is loaded.
 * Each gets a shape with its width and height and returns a drawing of outline, rules and text
 * places; the title block also fills its cells from the shape's data fields.
 */
import { BASE_GENERATORS } from '../core/presets/generator.ts';
import { PATH_KIT } from '../core/presets/path-kit.ts';
import type { TextItem } from '../core/types/index.ts';
import { drawing, textRect } from './drawing.ts';
import { letterScale } from './letter-scale.ts';

const { rect, line, P } = PATH_KIT;

BASE_GENERATORS.legend = (_shape, w, h) => {
  const rule = P(line({ x: 0, y: 0.35 }, { x: w, y: 0.35 }), 'line', false);
  return drawing([P(rect(0, 0, w, h)), rule], textRect(0.05, 0, w, 0.35));
};

BASE_GENERATORS.titleBlock = (shape, w, h) => {
  const { data } = shape;
  const scale = letterScale(shape, 14);
  const m = h / 2;
  const value = (key: string) => data?.find(field => field.key === key)?.value || '';
  // Leaves 0.05 free on both sides of a column: with w = 4, the cell from 0.4 to 0.7 spans 1.65 to
  // 2.75, between rules at 1.6 and 2.8. The first cell starts at 0.06 instead, in line with the
  // title.
  const cell = (from: number, to: number, text: string): TextItem => ({
    x: from ? from * w + 0.05 : 0.06,
    y: m,
    w: (to - from) * w - 0.1,
    h: h - m,
    text,
    size: 8 * scale,
    align: 'left',
  });
  // These shares must equal the cell borders below, or texts cross the rules.
  const rules = [
    ...line({ x: 0, y: m }, { x: w, y: m }),
    ...[0.4, 0.7, 0.85].flatMap(part => line({ x: part * w, y: m }, { x: part * w, y: h })),
  ];
  const title: TextItem = {
    x: 0.06,
    y: 0.02,
    w: w - 0.12,
    h: m,
    text: value('Title') || 'Drawing title',
    size: 14 * scale,
    bold: true,
    align: 'left',
    isTitle: true,
  };
  const items = [
    title,
    cell(0, 0.4, `Drawn by: ${value('Author')}`),
    cell(0.4, 0.7, `Date: ${value('Date')}`),
    cell(0.7, 0.85, `Rev: ${value('Revision')}`),
    cell(0.85, 1, `Sheet: ${value('Sheet')}`),
  ];
  return drawing([P(rect(0, 0, w, h)), P(rules, 'line', false)], textRect(0, 0.02, w, 0.02 + m), undefined, items);
};
