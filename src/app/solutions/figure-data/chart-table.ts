import { stencilById } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import {
  type Chart,
  type ChartRecord,
  type ChartSeries,
  type ChartType,
  hasValue,
  isHorizontal,
} from '../../generators/business/chart/record.ts';
import { readNumber } from '../../lib/read-number.ts';
import { rounded } from '../../lib/round.ts';
import { withPoints } from '../../lib/typed-number.ts';
import type { PastedCells } from '../../ui/pasted-cells.ts';

/** A series while it is edited. */
export interface EditedSeries extends ChartSeries {
  /** By category what stands in a cell that isn't understood; its value is null. */
  unread?: readonly string[];
}

interface Table extends Pick<Chart, 'categories'> {
  series: EditedSeries[];
}

/** The numbers of a series, one for each category; null for a gap. */
const filled = (series: ChartSeries, count: number): (number | null)[] =>
  Array.from({ length: count }, (_, i) => (hasValue(series, i) ? series.values[i]! : null));

/** What is typed into a cell or copied from one; null where there is no number. */
export function cellValue(text: string, isPercent: boolean): number | null {
  const number = readNumber(withPoints(text));
  if (Number.isNaN(number)) return null;
  return isPercent && text.includes('%') ? rounded(number / 100, 12) : number;
}

/** What people write into a cell that has no value. */
const GAP = /^(?:[-–—−./…]*|n\/?a)$/i;

/** What a cell says that is no number. */
export const unreadText = (text: string, value: number | null): string =>
  value === null && !GAP.test(text.trim()) ? text.trim() : '';

/** A series with the cells that were entered; those that are undefined stay as they are. */
function withTexts(series: EditedSeries, texts: readonly (string | undefined)[], isPercent: boolean): EditedSeries {
  const { unread: before, ...own } = series;
  const values = texts.map((text, i) => (text === undefined ? (own.values[i] ?? null) : cellValue(text, isPercent)));
  const unread = texts.map((text, i) => (text === undefined ? (before?.[i] ?? '') : unreadText(text, values[i]!)));
  return { ...own, values, ...(unread.some(Boolean) && { unread }) };
}

/** A chart without the texts that were not understood. */
export const asRead = (chart: Chart): Chart => ({
  ...chart,
  series: chart.series.map(({ unread: _, ...series }: EditedSeries) => series),
});

/** A chart with something in every cell of its table. */
export const wholeTable = (chart: Chart): Chart => ({
  ...chart,
  series: chart.series.map(series => ({ ...series, values: filled(series, chart.categories.length) })),
});

export function addRow({ categories, series }: Table): Table {
  return {
    categories: [...categories, `Item ${categories.length + 1}`],
    series: series.map(each => ({ ...each, values: [...each.values, null] })),
  };
}

export function removeRow({ categories, series }: Table): Table {
  if (categories.length < 2) return { categories, series };
  return {
    categories: categories.slice(0, -1),
    series: series.map(each => ({ ...each, values: each.values.slice(0, -1) })),
  };
}

export const addSeries = ({ categories, series }: Table): Table => ({
  categories,
  series: [...series, { name: `Series ${series.length + 1}`, values: categories.map(() => null) }],
});

export const removeSeries = ({ categories, series }: Table): Table => ({
  categories,
  series: series.length < 2 ? series : series.slice(0, -1),
});

const samples = (): ChartRecord[] => stencilById('charts')?.masters.flatMap(({ sol }) => sol?.chart ?? []) ?? [];

/** The titles of a chart that are still those of its sample data, which other data make wrong; each to be taken away. */
export function sampleTitles(chart: Chart): Partial<Record<'title' | 'xTitle' | 'yTitle', undefined>> {
  const keys = (['title', 'xTitle', 'yTitle'] as const).filter(
    key => chart[key] && samples().some(sample => sample[key] === chart[key]),
  );
  return Object.fromEntries(keys.map(key => [key, undefined]));
}

const isNumber = (cell = ''): boolean => !Number.isNaN(readNumber(cell));

/** Whether the points of a scatter chart are called by words, and don't stand where its categories say. */
const namesPoints = (type: ChartType | undefined, categories: readonly string[]): Pick<Chart, 'named'> =>
  type === 'scatter' && categories.length > 0 && !categories.some(isNumber) ? { named: true } : { named: undefined };

/** A chart of another type; each title stays with the axis that it names where values and categories change places. */
export const asType = (chart: Chart, type: ChartType): Partial<Chart> => ({
  type,
  ...namesPoints(type, chart.categories),
  ...(isHorizontal(chart) !== isHorizontal({ type }) && { xTitle: chart.yTitle, yTitle: chart.xTitle }),
});

/** The format of amounts that all have a currency, as they were written or as their workbook shows them. */
function moneyFormat(cells: readonly string[], formats: readonly (string | undefined)[]): string | undefined {
  const money = formats.find(format => /\p{Sc}/u.test(format ?? ''));
  if (money) return money.replaceAll('"', '');
  const [, before = '', digits = '', after = ''] =
    /^(\p{Sc}?\s*)[-−\d.,'’\s]*?([.,]\d\d?)?(\s*\p{Sc}?)$/u.exec(cells[0] ?? '') ?? [];
  const sign = (before + after).trim();
  if (!sign || !cells.every(cell => cell.includes(sign))) return undefined;
  return `${before}${digits ? '#,##0.00' : '#,##0'}${after}`;
}

const isYear = (cell: string): boolean => /^(?:19|20)\d\d$/.test(cell.trim());

/** Whether cells hold a table of their own, with names on its upper and left sides, and not only some of a chart's values. */
export function hasNames([header = [], ...body]: readonly (readonly string[])[]): boolean {
  if (body.length === 0 || header.length < 2) return false;
  if (!header[0]?.trim()) return true;
  // Years above values are names, too.
  const named = header.slice(1).filter(cell => cell.trim());
  const areNames = named.every(isYear) && !isNumber(header[0]) && new Set(named).size === named.length;
  const values = body.flatMap(([, ...values]) => values).filter(isNumber);
  return values.length > 0 && (!header.some(isNumber) || (areNames && !values.every(isYear)));
}

/** Whether the first of some rows has a name and its values already. */
const beginsWithValues = ([first = []]: readonly (readonly string[])[]): boolean =>
  Boolean(first[0]?.trim()) && !isNumber(first[0]) && first.slice(1).some(isNumber);

/** Whether a chart still shows the data of a sample, which nobody means to keep beside others. */
export const isSample = ({ categories, series }: Chart): boolean =>
  samples().some(
    sample =>
      isEqual(sample.categories, categories) &&
      isEqual(
        sample.series?.map(({ name, values }) => [name, values]),
        series.map(({ name, values }) => [name, values]),
      ),
  );

/** What cells make of a chart that they are pasted into, in a place of its table: other data, or other values in some cells. */
export function withPasted(chart: Chart, { cells, row, column }: PastedCells): Partial<Chart> {
  const isWhole = hasNames(cells) || (row === 1 && column === 0 && beginsWithValues(cells) && isSample(chart));
  const table = isWhole ? tableFromCells(cells, chart) : undefined;
  return table ? { ...sampleTitles(chart), ...table } : withCells(chart, cells, row, column);
}

/**
 * A chart with cells put into its table from one place on; row 0 holds the names of the series, column 0 those of the
 * categories. The table grows with them.
 */
export function withCells<T extends Chart>(
  chart: T,
  cells: readonly (readonly string[])[],
  row: number,
  column: number,
): T {
  const width = column + Math.max(0, ...cells.map(line => line.length)) - 1;
  let table: Table = chart;
  while (table.categories.length < row + cells.length - 1) table = addRow(table);
  while (table.series.length < width) table = addSeries(table);
  const cellAt = (i: number, k: number) => cells[i - row]?.[k - column];
  const isPercent = chart.numFmt?.endsWith('%') ?? false;
  return {
    ...chart,
    categories: table.categories.map((name, i) => cellAt(i + 1, 0)?.trim() ?? name),
    series: table.series.map((series, k) => {
      const texts = series.values.map((_, i) => cellAt(i + 1, k + 1));
      return { ...withTexts(series, texts, isPercent), name: cellAt(0, k + 1)?.trim() || series.name };
    }),
  };
}

/**
 * What a table of cells says: names of series across the top, if it has any, categories down the left. Colours and lines stay with the
 * place of their series. Nothing for a table that is too small.
 */
export function tableFromCells(
  rows: readonly (readonly string[])[],
  before: Pick<Chart, 'series' | 'numFmt' | 'type'>,
  formats: readonly (string | undefined)[] = [],
): (Table & Pick<Chart, 'numFmt' | 'named'>) | undefined {
  const filled = rows.filter(row => row.some(cell => cell.trim() !== ''));
  const [header = [], ...body] = beginsWithValues(filled) && !hasNames(filled) ? [[], ...filled] : filled;
  const width = Math.max(header.length, ...body.map(row => row.length));
  if (body.length === 0 || width < 2) return undefined;
  const numbers = body.flatMap(row => row.slice(1)).filter(cell => !Number.isNaN(readNumber(cell)));
  const isPercent = numbers.length > 0 && numbers.every(cell => cell.includes('%'));
  const isAmount = numbers.some(cell => Math.abs(readNumber(cell)) > 1);
  const categories = body.map(([name = '']) => name.trim());
  const money = moneyFormat(numbers, formats.slice(1));
  return {
    categories,
    ...(before.type === 'scatter' && namesPoints(before.type, categories)),
    series: Array.from({ length: width - 1 }, (_, i) => {
      const { color, asLine } = before.series[i] ?? {};
      const series = {
        name: header[i + 1]?.trim() || `Series ${i + 1}`,
        values: [],
        ...(color && { color }),
        ...(asLine !== undefined && { asLine }),
      };
      const texts = body.map(row => row[i + 1] ?? '');
      return withTexts(series, texts, isPercent);
    }),
    // Amounts that replace percentages are none.
    ...(isAmount && before.numFmt?.endsWith('%') && { numFmt: undefined }),
    ...(money && { numFmt: money }),
    ...(isPercent && { numFmt: numbers.some(cell => /[.,]\d/.test(cell)) ? '0.0%' : '0%' }),
  };
}
