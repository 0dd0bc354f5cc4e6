import { pageScaleFactor } from '../core/model/page-scale.ts';
import { plainTextOf } from '../core/model/rich-text.ts';
import type { Page, Shape, TextItem } from '../core/types/index.ts';
import { unitOf } from '../core/view/units.ts';

import { inchesIn } from '../lib/length-units.ts';
import { withDecimalSign } from '../lib/region.ts';

const UNITS: readonly (readonly [RegExp, string])[] = [
  [/^(?:feet|foot|ft\.?)$/i, 'ft'],
  [/^(?:inches|inch|in\.?)$/i, 'in'],
  [/^yards?$/i, 'yd'],
  [/^miles?$/i, 'mi'],
  [/^(?:millimet(?:er|re)s?|mm)$/i, 'mm'],
  [/^(?:centimet(?:er|re)s?|cm)$/i, 'cm'],
  [/^(?:met(?:er|re)s?|m)$/i, 'm'],
  [/^(?:kilomet(?:er|re)s?|km)$/i, 'km'],
];

/**
 * What a text says that a shape's geometry places. One that tells a length tells what it stands for on a page with a
 * drawing scale, in the unit that the shape's own text names.
 */
export function itemText(page: Page, shape: Shape, { text, length }: TextItem): string {
  if (length === undefined || !page.scale) return text;
  const named = plainTextOf(shape).trim();
  const unit = UNITS.find(([words]) => words.test(named))?.[1] ?? unitOf(page).id;
  const number = length / pageScaleFactor(page) / inchesIn(unit);
  return withDecimalSign(String(Number(number.toPrecision(3))));
}
