/*
 * Makes new style sheets, either empty or filled from the effective look of a shape. Both kinds
 * start from emptySheet, which supplies the id.
 */
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import type { Shape, StyleSheet } from '../../core/types/index.ts';

const newStyleId = (): string => {
  // Below 36 to the power of 6, so at most six base-36 digits; shorter ones are padded, and 35
  // gives "st00000z".
  const random = Math.floor(Math.random() * 36 ** 6);
  return `st${random.toString(36).padStart(6, '0')}`;
};

export const emptySheet = (name: string): StyleSheet => ({
  id: newStyleId(),
  name,
  includes: { text: true, line: true, fill: true },
  style: {},
});

/** A style that makes other shapes look like this one. */
export function sheetFromShape(shape: Shape): StyleSheet {
  const isLine = shape.kind === 'line';
  // Effective values are read, so what the shape inherits is written into the sheet too. Bold and
  // italic are left out when off, and a line gets no fill.
  const { char, para, line, fill } = effectiveStyle(store.doc, shape, store.theme);
  const { font, size, color, bold, italic } = char;
  return {
    ...emptySheet(`${shape.name || 'Shape'} Style`),
    includes: { text: true, line: true, fill: !isLine },
    style: {
      char: { font, size, color, ...(bold && { bold }), ...(italic && { italic }) },
      para: { align: para.align },
      line: { color: line.color, weight: line.weight, pattern: line.pattern },
      ...(!isLine && { fill }),
    },
  };
}
