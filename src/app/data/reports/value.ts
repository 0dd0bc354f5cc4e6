import { shownData } from '../../core/cells/stored.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { masterOf } from '../../core/style/geometry.ts';
import { shownText } from '../../core/text/pieces.ts';
import type { DataField, Doc, Page, ReportDef, Shape } from '../../core/types/index.ts';
import { toUnits, unitOf } from '../../core/view/units.ts';
import { withDecimalSign } from '../../lib/region.ts';
import { rounded } from '../../lib/round.ts';
import { fieldContext } from '../../render/field-context.ts';
import { dataNumber, findField, workbookNumber } from '../fields.ts';

/** A shape on its page. */
export interface Placed {
  doc: Doc;
  page: Page;
  shape: Shape;
}

export type Format = Pick<ReportDef, 'decimals' | 'showUnits'>;

export interface ReportValue {
  /** In its neutral form, which files keep. */
  text: string;
  /** As people read it, where that is something else. */
  shown?: string;
  /** The number behind the text, NaN when there is none; lengths are inches of the drawing, whatever the page's unit. */
  number: number;
  /** A length is shown in the unit of its page. */
  lengthOn?: Page;
  /** The field that says how its numbers read, when that is left to it. */
  field?: DataField;
}

const MOST_DECIMALS = 6;
export const decimalsOf = ({ decimals = 2 }: Format): number => clamp(Math.round(decimals), 0, MOST_DECIMALS);

/** Inches of the drawing in a page's unit. */
export function lengthText(page: Page, length: number, format: Format): string {
  const { perInch, abbr } = unitOf(page);
  return `${rounded(length * perInch, decimalsOf(format))}${format.showUnits ? ` ${abbr}` : ''}`;
}

/** Page inches as inches of the drawing. */
export const drawingInches = (page: Page, inches: number): number => toUnits(page, inches) / unitOf(page).perInch;

const textValue = (text: string): ReportValue => ({ text, number: dataNumber(text) });

function lengthValue(page: Page, inches: number, format: Format): ReportValue {
  const number = drawingInches(page, inches);
  const text = lengthText(page, number, format);
  return { text, shown: withDecimalSign(text), number, lengthOn: page };
}

/** The text of a shape as it reads on the page, such as the name of a space with its area. */
function displayedText(doc: Doc, page: Page, shape: Shape): string {
  const paras = shape.text?.paras ?? [];
  if (!paras.some(({ runs }) => runs.some(({ f }) => f))) return plainTextOf(shape);
  const fields = fieldContext(doc, page, '')(shape);
  return paras.map(({ runs }) => runs.map(run => shownText(run, fields) || run.t).join('')).join('\n');
}

/** What a field says of a shape. */
export function reportValue({ doc, page, shape }: Placed, field: string, format: Format = {}): ReportValue {
  switch (field) {
    case '#text':
      return textValue(
        displayedText(doc, page, shape)
          .replace(/\s*\n\s*/g, ' ')
          .trim(),
      );
    case '#name':
      return textValue(shape.name);
    case '#master':
      return textValue(masterOf(doc, shape)?.name ?? '');
    case '#masterId':
      return textValue(shape.master ?? '');
    case '#page':
      return textValue(page.name);
    case '#id':
      return textValue(shape.id);
    case '#layer':
      return textValue(page.layers.flatMap(({ id, name }) => (shape.layers?.includes(id) ? name : [])).join(';'));
    case '#w':
    case '#h':
      return lengthValue(page, field === '#w' ? shape.w : shape.h, format);
    case '#x': {
      const { x, w } = shapeBounds(page, shape);
      return lengthValue(page, x + w / 2, format);
    }
    case '#y': {
      const { y, h } = shapeBounds(page, shape);
      return lengthValue(page, page.h - y - h / 2, format);
    }
    case '#angle': {
      const number = rounded(shape.angle ?? 0, decimalsOf(format));
      const text = `${number}${format.showUnits ? ' deg.' : ''}`;
      return { text, shown: withDecimalSign(text), number };
    }
    default:
      return dataFieldValue(shape, field, format);
  }
}

function dataFieldValue({ data }: Shape, name: string, format: Format): ReportValue {
  const field = findField(data, name);
  const value = { ...textValue(String(field?.value ?? '')), ...(field && { shown: shownData(field) }) };
  const isNumber = field?.type === 'number' || field?.type === 'currency';
  if (!isNumber || !value.text.trim() || Number.isNaN(value.number)) return value;
  if (format.decimals === undefined)
    return { ...value, text: workbookNumber(value.text), ...(field.format && { field }) };
  const text = value.number.toFixed(decimalsOf(format));
  return { ...value, text, shown: withDecimalSign(text) };
}
