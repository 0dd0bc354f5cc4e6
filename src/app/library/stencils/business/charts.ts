/*
 * Makes the chart masters with sample data, so that a dropped chart shows something at once.
 * Nearly all share one generator, which gets the chart type and its record through `sol`. `sales`
 * supplies a common record and hands it to `chart`; Scatter Chart brings its own record, and the
 * KPI tile is a plain shape with text.
 */
import { genGeom, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import type { ChartRecord, ChartType } from '../../../generators/business/chart/record.ts';

const STYLE: Style = { line: { color: '@dk1+70', weight: 0.5 }, char: { size: 10, color: '@dk1' } };

/**
 * The type is also the end of the id, so this can make one master per type. Progress Bar is of
 * type 'bar' too and is therefore made directly, or it would take the id `chart.bar`.
 */
const chart = (type: ChartType, name: string, record: ChartRecord): Master =>
  makeMaster(`chart.${type}`, name, genGeom('chart'), 4, 3, {
    kw: 'chart graph data',
    style: STYLE,
    sol: { chart: { type, ...record } },
  });

/**
 * Pie and doughnut get a single series, whose values add up to 100 (35 + 25 + 22 + 18). The others
 * get two series, so that stacking and grouping can be seen. A series has one value for each of
 * the four categories.
 */
const sales = (type: ChartType, name: string): Master =>
  chart(type, name, {
    title: 'Sales by Quarter',
    categories: ['Q1', 'Q2', 'Q3', 'Q4'],
    series:
      type === 'pie' || type === 'doughnut'
        ? [{ name: 'Sales', values: [35, 25, 22, 18] }]
        : [
            { name: 'East', values: [20, 35, 30, 45] },
            { name: 'West', values: [30, 25, 40, 38] },
          ],
  });

export const charts = (): Master[] => [
  sales('column', 'Column Chart'),
  sales('bar', 'Bar Chart'),
  sales('stacked', 'Stacked Column Chart'),
  sales('stacked100', '100% Stacked Column Chart'),
  sales('stackedBar', 'Stacked Bar Chart'),
  sales('line', 'Line Chart'),
  sales('area', 'Area Chart'),
  sales('stackedArea', 'Stacked Area Chart'),
  sales('pie', 'Pie Chart'),
  sales('doughnut', 'Doughnut Chart'),
  sales('combo', 'Combo Chart'),
  sales('radar', 'Radar Chart'),
  chart('scatter', 'Scatter Chart', {
    title: 'Height and Weight',
    categories: ['1', '2', '3', '4', '5', '6'],
    series: [
      { name: 'Group A', values: [2.1, 3.9, 6.2, 7.8, 10.1, 12.2] },
      { name: 'Group B', values: [1.2, 2.5, 3.1, 4.9, 5.2, 6.8] },
    ],
    xTitle: 'Week',
    yTitle: 'Gain',
  }),
  makeMaster('chart.kpi', 'KPI Tile', presetGeom('roundRect'), 1.6, 1, {
    text: '42%\nGoal met',
    adj: { adj: 8000 },
    quick: { c: 1, s: 4 },
    style: { char: { size: 14 } },
    sol: { boldFirst: true },
  }),
  makeMaster('chart.progress', 'Progress Bar', genGeom('chart'), 3, 0.8, {
    kw: 'chart graph data',
    style: STYLE,
    sol: {
      chart: {
        type: 'bar',
        categories: ['Done'],
        series: [{ name: 'Progress', values: [70] }],
        legend: false,
        labels: true,
      },
    },
  }),
];
