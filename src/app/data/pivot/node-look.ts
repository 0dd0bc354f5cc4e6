import { layoutText } from '../../core/text/layout.ts';
import type { DataField, RichText, Style } from '../../core/types/index.ts';
import { longNumberText, momentText } from '../../lib/region.ts';
import { rounded } from '../../lib/round.ts';
import type { PivotTotal } from './pivot-data.ts';
import type { PivotNode } from './pivot-tree.ts';
import { totalLabel } from './totals.ts';

const WIDTH = 1.7;
const LABEL_SIZE = 10;
/** Points that a label may be wide. */
const ROOM = WIDTH * 72 - 8;

/** A node is as high as its totals ask, and higher when its label needs more than a line. */
export function nodeSize({ label, totals }: PivotNode, font: string): { w: number; h: number } {
  const h = 0.36 + 0.19 * Math.max(1, totals.length);
  // No letter is wider than its size.
  if (label.length * LABEL_SIZE < ROOM) return { w: WIDTH, h };
  const char = { font, size: LABEL_SIZE, bold: true };
  const { lines } = layoutText({ paras: [{ runs: [{ t: label }] }] }, char, {}, ROOM, 0, 'top');
  return { w: WIDTH, h: h + 0.17 * (lines.length - 1) };
}

const shownNumber = (value: number): string => longNumberText(value, 0, 2);

export function nodeText({ label, totals, column, isCollapsed }: PivotNode, shown: readonly PivotTotal[]): RichText {
  const lines = totals.map((value, i) => ({
    runs: [{ t: `${totalLabel(shown[i]!)}: ${shownNumber(value)}`, s: { size: 9 } }],
  }));
  const more = isCollapsed ? [{ runs: [{ t: `▸ ${column} (collapsed)`, s: { size: 8, italic: true } }] }] : [];
  return { paras: [{ runs: [{ t: label, s: { bold: true } }] }, ...lines, ...more] };
}

/** The look of a level; nodes of a shape that the user chose keep its fill, and the colour of letters that goes with it. */
export function levelStyle(depth: number, hasOwnShape: boolean): Style {
  const accent = `@accent${(depth % 6) + 1}` as const;
  return {
    ...(!hasOwnShape && { fill: { type: 'solid', color: `${accent}+${depth === 0 ? 30 : 60}` } }),
    line: { color: `${accent}-25`, weight: 1 },
    char: { size: LABEL_SIZE, ...(!hasOwnShape && { color: '@dk1' }) },
    block: { marginT: 3, marginB: 3 },
  };
}

const dataKey = (name: string): string => name.replace(/[^\p{L}\p{M}\p{N}_]+/gu, '_');

/** What the node stands for, as shape data: the values that lead to it and its totals. */
export function nodeData({ path, totals }: PivotNode, shown: readonly PivotTotal[]): DataField[] {
  const fields = new Map<string, DataField>();
  const add = (label: string, type: DataField['type'], value: string) => {
    const key = dataKey(label);
    fields.set(key, { key, label, type, value });
  };
  for (const [column, values] of path) add(column, 'string', values.join(', '));
  for (const [i, value] of totals.entries()) add(totalLabel(shown[i]!), 'number', String(rounded(value, 4)));
  return [...fields.values()];
}

export const BREAK_STYLE: Style = {
  fill: { type: 'solid', color: '@lt1' },
  line: { color: '@dk1+50', weight: 0.75, pattern: 2 },
  char: { color: '@dk1', size: 9, italic: true },
};

export const LINE_STYLE: Style = { line: { color: '@dk1+50', endArrow: 0 } };

export const LEGEND_STYLE: Style = {
  fill: { type: 'none' },
  line: { color: '@dk1+60', weight: 0.5, pattern: 1 },
  char: { color: '@dk1', size: 8 },
  para: { align: 'left' },
  block: { vAlign: 'top', marginL: 4, marginT: 3 },
};

/** What the legend says. */
export function legendText(name: string, refreshed: string, totals: readonly PivotTotal[]): RichText {
  const time = new Date(refreshed);
  const lines = [
    `Data source: ${name}`,
    `Totals: ${totals.map(totalLabel).join(', ') || 'none'}`,
    `Refreshed: ${Number.isNaN(time.getTime()) ? '—' : momentText(time)}`,
  ];
  return {
    paras: [{ runs: [{ t: 'Data Legend', s: { bold: true } }] }, ...lines.map(t => ({ runs: [{ t }] }))],
  };
}
