/*
 * Assembles the PivotDiagram tab and its menus. The category and total menus are built from column
 * names obtained through an optional slot, so they vary with the data, while the direction and
 * shape menus are fixed lists. Choosing an entry passes its value to the command named in the
 * menu.
 */
import { slots } from '../../../core/slots.ts';
import type { MenuItem } from '../../../core/types/index.ts';
import { checkBox, choices, largeButton, menuButton, sections, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * Gives an empty list when the slot is unfilled or returns null or undefined, so the menus can map
 * over the result without checking it.
 */
const columns = () => slots.pivotColumns?.() ?? [];

/**
 * The column name serves as both caption and value. With no columns the first section is empty,
 * but Remove Category is still offered.
 */
const categoryMenu = (): MenuItem[] =>
  sections(
    choices(
      'pivotAddCategory',
      columns().map(name => [name, name]),
    ),
    [{ label: 'Remove Category', cmd: 'pivotRemoveCategory' }],
  );

/**
 * Count comes first and does not depend on the column list, so it remains when there are no
 * columns. A column named Cost adds "Sum of Cost" with { col: 'Cost', fn: 'sum' }. More Totals
 * uses the same pivotAddTotal command without a value, so that command has to cope with both
 * calls.
 */
const totalMenu = (): MenuItem[] =>
  sections(
    choices('pivotAddTotal', [
      ['Count', { col: '', fn: 'count' }],
      ...columns().map((col): [string, object] => [`Sum of ${col}`, { col, fn: 'sum' }]),
    ]),
    [{ label: 'More Totals...', cmd: 'pivotAddTotal' }],
  );

const directionMenu = (): MenuItem[] =>
  choices('pivotDirection', [
    ['Top to Bottom', 'tb'],
    ['Bottom to Top', 'bt'],
    ['Left to Right', 'lr'],
    ['Right to Left', 'rl'],
  ]);

/**
 * The values are full ids with the 'basic.' prefix; the captions are only for display, so Rounded
 * Rectangle passes 'basic.roundRect'.
 */
const shapeMenu = (): MenuItem[] =>
  choices('pivotApplyShape', [
    ['Rectangle', 'basic.rectangle'],
    ['Rounded Rectangle', 'basic.roundRect'],
    ['Ellipse', 'basic.ellipse'],
    ['Hexagon', 'basic.hexagon'],
    ['Octagon', 'basic.octagon'],
    ['Cube', 'basic.cube'],
  ]);

/**
 * The two Breakdown menus carry their own tips, as a menu button here is given no command id from
 * which one could be taken.
 */
export const pivot: RibbonTab = {
  id: 'pivot',
  label: 'PivotDiagram',
  kt: 'JV',
  contextual: 'PivotDiagram',
  ctxColor: '#2f5597',
  // Rests on the page mark alone, unlike the tabs that also consult the document's template or
  // solutions.
  visible: () => pageHolds('pivot'),
  groups: [
    {
      id: 'breakdown',
      label: 'Breakdown',
      items: [
        menuButton('Add Category', 'pivot', categoryMenu, {
          size: 'large',
          tip: 'Break the selected node down by a column of the table.',
        }),
        menuButton('Add Total', 'sum', totalMenu, {
          size: 'large',
          tip: 'Show sums, averages and other figures in the nodes.',
        }),
      ],
    },
    {
      id: 'layout',
      label: 'Layout',
      items: [
        menuButton('Direction', 'layout', directionMenu, { size: 'large' }),
        largeButton('pivotRelayout', undefined, { label: 'Re-Layout', icon: 'relayout' }),
      ],
    },
    {
      id: 'data',
      label: 'Data',
      items: [
        stackColumn(
          smallButton('pivotCollapse', undefined, { label: 'Collapse', icon: 'collapse' }),
          smallButton('pivotExpandAll', undefined, { label: 'Expand All', icon: 'chevronDown' }),
          smallButton('pivotPromote', undefined, { label: 'Promote', icon: 'arrowUp' }),
        ),
        stackColumn(
          smallButton('pivotMerge', undefined, { label: 'Merge', icon: 'merge' }),
          smallButton('pivotUnmerge', undefined, { label: 'Unmerge', icon: 'split' }),
          smallButton('pivotSort', undefined, { label: 'Sort and Filter', icon: 'sort' }),
        ),
        largeButton('pivotRefresh', undefined, { label: 'Refresh', icon: 'refresh' }),
      ],
    },
    {
      id: 'shape',
      label: 'Shape',
      items: [menuButton('Apply Shape', 'changeShape', shapeMenu, { size: 'large' }), checkBox('pivotLegend')],
    },
  ],
};
