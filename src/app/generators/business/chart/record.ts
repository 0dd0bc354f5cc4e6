import type { ColorRef } from '../../../core/types/index.ts';

/** The kinds of charts with their names, in the order in which they are offered. */
export const CHART_TYPES = {
  column: 'Clustered Column',
  stacked: 'Stacked Column',
  stacked100: '100% Stacked Column',
  bar: 'Clustered Bar',
  stackedBar: 'Stacked Bar',
  stackedBar100: '100% Stacked Bar',
  line: 'Line',
  area: 'Area',
  stackedArea: 'Stacked Area',
  pie: 'Pie',
  doughnut: 'Doughnut',
  scatter: 'Scatter (X Y)',
  radar: 'Radar',
  combo: 'Combo (columns and a line)',
};

export type ChartType = keyof typeof CHART_TYPES;

export interface ChartSeries {
  name: string;
  /** One for each category; what is missing leaves a gap. */
  values: (number | null)[];
  color?: ColorRef;
  /** Combo charts: drawn as a line. When absent, the last of several series is. */
  asLine?: boolean;
}

/** The data and the look of a chart shape. */
export interface ChartRecord {
  type?: ChartType;
  title?: string;
  categories?: string[];
  series?: ChartSeries[];
  /** Of the slices of a pie or doughnut, in place of those of the theme. */
  sliceColors?: (ColorRef | null)[];
  /** On the right when absent. */
  legend?: boolean | 'right' | 'left' | 'top' | 'bottom';
  xTitle?: string;
  yTitle?: string;
  /** False hides them. */
  gridlines?: boolean;
  /** Values written beside what they belong to; when absent only in pies and doughnuts. */
  labels?: boolean;
  /** One of `chartNumberFormats`. */
  numFmt?: string;
  /** Scatter charts: the categories name the points, and the first of several series says where these stand across. */
  named?: boolean;
}

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    chart?: ChartRecord;
  }
}

/** A chart whose data are all there. */
export type Chart = ChartRecord & Required<Pick<ChartRecord, 'categories' | 'series'>>;

const SAMPLE: Chart = {
  type: 'column',
  categories: ['A', 'B', 'C'],
  series: [{ name: 'Series 1', values: [3, 5, 2] }],
};

export const chartOf = (record?: ChartRecord): Chart =>
  record ? { ...record, categories: record.categories ?? [], series: record.series ?? [] } : SAMPLE;

const isOneOf =
  (...types: ChartType[]) =>
  ({ type = 'column' }: ChartRecord): boolean =>
    types.includes(type);

export const isHorizontal = isOneOf('bar', 'stackedBar', 'stackedBar100');
export const isStacked = isOneOf('stacked', 'stackedBar', 'stackedArea', 'stacked100', 'stackedBar100');
/** Every category fills the whole axis. */
export const isPercent = isOneOf('stacked100', 'stackedBar100');
/** Whether the first series says where the points of the others stand across. */
export const givesPlaces = ({ type, named, series }: Chart): boolean =>
  type === 'scatter' && named === true && series.length > 1;
export const isRound = isOneOf('pie', 'doughnut');

/** The colours of the theme, and then darker ones, so that all entries of a legend can be told apart. */
const SERIES_COLORS: readonly ColorRef[] = ['', '-25', '-50'].flatMap(shade =>
  [1, 2, 3, 4, 5, 6].map(n => `@accent${n}${shade}`),
);

const themeColor = (i: number): ColorRef => SERIES_COLORS[i % SERIES_COLORS.length]!;

export const sliceColor = ({ sliceColors }: Chart, i: number): ColorRef => sliceColors?.[i] ?? themeColor(i);

export const seriesColor = (chart: Chart, i: number): ColorRef => chart.series[i]?.color ?? themeColor(i);

/** Whether a series has a value for a category, and no gap there. */
export const hasValue = ({ values }: ChartSeries, i: number): boolean =>
  typeof values?.[i] === 'number' && !Number.isNaN(values[i]);

/** So that sums and differences stay numbers. */
const LARGEST = 1e300;

export function valueAt({ values }: ChartSeries, i: number): number {
  const value = Number(values?.[i]);
  return Number.isNaN(value) ? 0 : Math.min(LARGEST, Math.max(-LARGEST, value));
}
