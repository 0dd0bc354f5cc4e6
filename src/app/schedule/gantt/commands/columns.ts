/*
 * Registers the commands that show and hide columns in a chart's table of tasks. Hiding only sets
 * a flag, so the column stays in `cols` with its title and width, and inserting the same key finds
 * it again there. Both commands change the chart inside `editGantt` and return false when there is
 * no column to work on.
 */
import { store } from '../../../core/store/store.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { builtInColumn, COLS, type GanttColumn, type GanttDef } from '../definition.ts';
import { headingKey } from '../parts.ts';
import { editGantt, hasChart, selectedColumn } from '../selected-chart.ts';

/** A column of the user's own that no task has a text in yet. */
function newUserColumn({ cols }: GanttDef, type: 'text' | 'num', title: string): GanttColumn {
  // Hidden columns count too, and gaps are not filled: after `u1` and `u3` comes `u4`. Any other
  // key counts as 0, so the first column of this kind gets `u1`.
  const numbers = cols.flatMap(({ key }) => Number(/^u(\d+)$/.exec(key)?.[1] ?? 0));
  const key = `u${Math.max(0, ...numbers) + 1}`;
  const name = title || (type === 'num' ? 'Number' : 'Text');
  return { key, title: name, w: 1, ...(type === 'num' && { type }) };
}

/** Shows a column, which may be one of the chart, one that every task has, or a new one. */
function insertColumn(chart: GanttDef, { key, title, after }: Record<string, unknown>): GanttColumn | undefined {
  const name = typeof title === 'string' ? title.trim() : '';
  let column = chart.cols.find(col => col.key === key);
  if (key === 'text' || key === 'num') column = newUserColumn(chart, key, name);
  else if (!column && COLS.some(col => col.key === key)) column = builtInColumn(key as string);
  if (!column) return undefined;
  // The column is taken out first, so inserting one that is already shown moves it and doesn't
  // double it.
  const others = chart.cols.filter(col => col !== column);
  delete column.hidden;
  // Without a visible column `after`, the new one goes behind the last visible one. If none is
  // visible, `end` is -1 and the column comes first.
  const place = others.findIndex(col => col.key === after && !col.hidden);
  const end = others.findLastIndex(col => !col.hidden);
  others.splice((place < 0 ? end : place) + 1, 0, column);
  chart.cols = others;
  return column;
}

def('ganttInsertColumn', {
  label: 'Insert',
  icon: 'insertColumn',
  tip: 'Add a column to the table of tasks.',
  enabled: hasChart,
  run: (arg?: unknown) => {
    if (!isRecord(arg)) {
      store.openDialog('ganttInsertColumn', { after: selectedColumn() });
      return;
    }
    editGantt('Insert Column', chart => {
      const column = insertColumn(chart, arg);
      return column ? [headingKey(column.key)] : false;
    });
  },
});

const hidable = () => {
  const column = selectedColumn();
  // The name column can't be hidden; for it the command is switched off, as it is without a
  // selected column.
  return column === 'name' ? undefined : column;
};

def('ganttHideColumn', {
  label: 'Hide',
  icon: 'eyeOff',
  tip: 'Hide the selected column. Insert shows it again.',
  enabled: () => hidable() !== undefined,
  run: () => {
    const key = hidable();
    editGantt('Hide Column', chart => {
      const column = chart.cols.find(col => col.key === key);
      if (!column) return false;
      column.hidden = true;
    });
  },
});
