/*
 * Edits the data and options of a chart in a dialog with two tabs. ChartDialog holds the whole
 * chart in one state value and passes it down; the tabs and the grid call `change` with just the
 * fields that differ, and withFields merges them into the newest state. The document stays as it
 * is until FigureDialog asks for the data on OK or Apply, which sends the edited chart through
 * asRead. Loading the module registers the dialog as 'chartData' and lets a double-click on a
 * chart open it.
 */
import { useState } from 'preact/hooks';
import { withFields } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { ColorRef, Shape } from '../../core/types/index.ts';
import { missingNumbers } from '../../generators/business/chart/index.ts';
import { chartNumberFormats } from '../../generators/business/chart/number-format.ts';
import {
  CHART_TYPES,
  type Chart,
  type ChartType,
  chartOf,
  isRound,
  seriesColor,
  sliceColor,
} from '../../generators/business/chart/record.ts';
import { counted } from '../../lib/counted.ts';
import { withDecimalSign } from '../../lib/region.ts';
import { clipboardTable } from '../../lib/tables/clipboard-table.ts';
import { pickDataFile } from '../../lib/tables/pick-data-file.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, Select, TabStrip } from '../../ui/form-controls.tsx';
import { orTell } from '../../ui/or-tell.ts';
import { pastedCells } from '../../ui/pasted-cells.ts';
import {
  addRow,
  addSeries,
  asRead,
  asType,
  cellValue,
  type EditedSeries,
  removeRow,
  removeSeries,
  sampleTitles,
  tableFromCells,
  unreadText,
  wholeTable,
  withPasted,
} from './chart-table.ts';
import { editedFigure, FigureDialog, registerFigure } from './figure.tsx';

/**
 * Object.entries types its keys as plain strings, so the cast gives the Select back its ChartType.
 */
const TYPES = Object.entries(CHART_TYPES) as [ChartType, string][];

/**
 * 'none' is a choice of the list only: the chart itself keeps a hidden legend as false, and
 * OptionsTab translates both ways.
 */
const LEGENDS: readonly Option<string>[] = [
  ['none', 'None'],
  ['right', 'Right'],
  ['top', 'Top'],
  ['bottom', 'Bottom'],
  ['left', 'Left'],
];

interface PartProps {
  chart: Chart;
  /**
   * Takes only the fields that differ. One given as undefined counts as well: that is how an
   * emptied title or number format is cleared.
   */
  change: (more: Partial<Chart>) => void;
}

interface ValueCellProps {
  /**
   * Both null and undefined show as an empty cell; undefined comes from a row for which the series
   * has no value.
   */
  value: number | null | undefined;
  /** What stands there that is no number. */
  unread: string | undefined;
  isPercent: boolean;
  /**
   * Both parts of an entry are reported together, so that the number and the unread text of a cell
   * cannot drift apart.
   */
  onChange: (value: number | null, unread: string) => void;
  label: string;
}

/** A number, or nothing where the chart has a gap. When it is left, it shows what was understood. */
function ValueCell({ value = null, unread = '', isPercent, onChange, label }: ValueCellProps) {
  // Holds the raw text while the user types and is undefined otherwise. Without it the field would
  // show the stored number after each key, and 1.0 would turn into 1 before another digit could
  // follow.
  const [typed, setTyped] = useState<string>();
  const enter = (text: string) => {
    const value = cellValue(text, isPercent);
    setTyped(text);
    onChange(value, unreadText(text, value));
  };
  // Typed text wins even when it is empty, hence `??`; an empty `unread` means that there is none,
  // hence `||`. A stored 0 shows as "0", and only a gap shows as nothing.
  const text = typed ?? (unread || withDecimalSign(String(value ?? '')));
  const problem = unread ? `"${unread}" is no number. An empty cell is a gap.` : undefined;
  return (
    <TextField
      value={text}
      onChange={enter}
      onLeave={() => setTyped(undefined)}
      width={90}
      label={label}
      problem={problem}
    />
  );
}

/** The names and values of a chart, one column for each series. */
function Grid({ chart, change }: PartProps) {
  const { categories, series, type, numFmt = '' } = chart;
  // Round charts have a color for each category, so the color buttons move from the column heads
  // to the rows.
  const hasSlices = isRound(chart);
  // Builds a list as long as the categories, with null where a slice has no color of its own.
  // Setting the second of three on a chart without slice colors gives [null, color, null].
  const setSlice = (at: number, color: ColorRef | null) =>
    change({ sliceColors: categories.map((_, i) => (i === at ? color : (chart.sliceColors?.[i] ?? null))) });
  const setSeries = (at: number, more: Partial<EditedSeries>) =>
    change({ series: series.map((each, i) => (i === at ? withFields(each, more) : each)) });
  // Values and unread texts are parallel lists, so both are rebuilt at the same length, with ''
  // where no unread text was kept. With values [1, 2, 3], a null and "x" for row 1 give [1, null,
  // 3] and ['', 'x', '']. The row must lie within `values`, as the map adds no places.
  const setValue = (at: number, row: number, value: number | null, unread: string) => {
    const { values, unread: before } = series[at] as EditedSeries;
    const inRow = <T,>(next: T, old: (i: number) => T) => values.map((_, i) => (i === row ? next : old(i)));
    setSeries(at, { values: inRow(value, i => values[i]!), unread: inRow(unread, i => before?.[i] ?? '') });
  };
  // Listens on the table, so a paste into a cell's field bubbles up to here. When pastedCells
  // returns nothing, the chart is left alone.
  const paste = (event: ClipboardEvent) => {
    const pasted = pastedCells(event);
    if (pasted) change(withPasted(chart, pasted));
  };
  // An explicit choice wins, even false. Otherwise the last of several series is the line: of
  // three unset ones only the third is checked, and a single series stays columns.
  const isLine = (i: number) => series[i]!.asLine ?? (series.length > 1 && i === series.length - 1);
  return (
    <div class="solution-table">
      <table onPaste={paste}>
        <thead>
          <tr>
            <td />
            {series.map(({ name }, i) => (
              <th key={i}>
                <TextField
                  value={name}
                  onChange={name => setSeries(i, { name })}
                  width={90}
                  label={`Series ${i + 1}`}
                />
                {!hasSlices && (
                  <ColorButton
                    value={seriesColor(chart, i)}
                    onPick={color => setSeries(i, { color: color ?? undefined })}
                    title={`Color of ${name}`}
                  />
                )}
                {type === 'combo' && (
                  <Checkbox label="Line" checked={isLine(i)} onChange={asLine => setSeries(i, { asLine })} />
                )}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {categories.map((category, row) => (
            <tr key={row}>
              <td>
                <TextField
                  value={category}
                  onChange={name => change({ categories: categories.map((old, i) => (i === row ? name : old)) })}
                  width={110}
                  label={`Category ${row + 1}`}
                  // Cells that were copied before can be pasted at once.
                  autofocus={row === 0}
                />
                {hasSlices && (
                  <ColorButton
                    value={sliceColor(chart, row)}
                    onPick={color => setSlice(row, color)}
                    title={`Color of ${category}`}
                  />
                )}
              </td>
              {series.map(({ name, values, unread }: EditedSeries, i) => (
                <td key={i}>
                  <ValueCell
                    value={values[row]}
                    unread={unread?.[row]}
                    isPercent={numFmt.endsWith('%')}
                    onChange={(value, unread) => setValue(i, row, value, unread)}
                    label={`${name}, ${category}`}
                  />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/** Says where the places of points come from. */
const acrossHint = ({ named, series }: Chart): string =>
  !named
    ? 'For a scatter chart, the first column holds the X values.'
    : series.length > 1
      ? 'For a scatter chart, the first column names the points, and the second holds the X values.'
      : 'For a scatter chart, the first column names the points.';

/**
 * Shown when the clipboard gives no sheet, or one that tableFromCells cannot turn into a table.
 */
const TOO_SMALL = 'Copy a range of cells first: series names across the top, categories down the left.';

function DataTab({ chart, change }: PartProps) {
  // The common end of pasting and importing. The chart changes only if a table could be made;
  // otherwise the user is told why, in the words of the caller.
  const take = (sheet: TableSheet | undefined, otherwise: string) => {
    const table = sheet && tableFromCells(sheet.rows, chart, sheet.formats);
    // The table is spread last, so its fields win over those of sampleTitles.
    if (table) change({ ...sampleTitles(chart), ...table });
    else store.showToast(otherwise);
  };
  const importFile = async () => {
    const file = await pickDataFile('Chart Data');
    // Without a file nothing happens and nothing is said. Of a file with several tables, only the
    // first is used.
    if (file) take(file.tables[0], 'The file holds no table with names and values.');
  };
  // The type keeps the button from submitting a form, and `void` drops the promise that some of
  // the handlers return.
  const button = (label: string, onClick: () => unknown) => (
    <button type="button" class="button" onClick={() => void onClick()}>
      {label}
    </button>
  );
  return (
    <>
      <FormRow label="Chart type">
        <Select
          value={chart.type ?? 'column'}
          options={TYPES}
          onChange={type => change(asType(chart, type))}
          testid="chart-type"
        />
      </FormRow>
      <Grid chart={chart} change={change} />
      {chart.type === 'scatter' && <p class="pane-hint">{acrossHint(chart)}</p>}
      <div class="solution-buttons">
        {button('Add Row', () => change(addRow(chart)))}
        {button('Remove Row', () => change(removeRow(chart)))}
        {button('Add Series', () => change(addSeries(chart)))}
        {button('Remove Series', () => change(removeSeries(chart)))}
        {button('Paste Cells', async () => take(await clipboardTable(), TOO_SMALL))}
        {button('Import from File...', () => orTell(importFile()))}
      </div>
    </>
  );
}

/**
 * Fields that are not set appear with their defaults: legend on the right, gridlines on, data
 * labels on for pie and doughnut only. Showing a default does not write it; a field enters the
 * chart when the user changes it.
 */
function OptionsTab({ chart, change }: PartProps) {
  const { legend, numFmt = '', gridlines, labels } = chart;
  // An emptied title is stored as undefined, not as an empty text.
  const text = (label: string, key: 'title' | 'xTitle' | 'yTitle') => (
    <FormRow label={label}>
      <TextField value={chart[key] ?? ''} onChange={text => change({ [key]: text || undefined })} width="100%" />
    </FormRow>
  );
  return (
    <>
      {text('Chart title', 'title')}
      {text('Horizontal axis title', 'xTitle')}
      {text('Vertical axis title', 'yTitle')}
      <FormRow label="Legend">
        <Select
          value={legend === false ? 'none' : typeof legend === 'string' ? legend : 'right'}
          options={LEGENDS}
          onChange={side => change({ legend: side === 'none' ? false : (side as Chart['legend']) })}
          testid="chart-legend"
        />
      </FormRow>
      <FormRow label="Number format">
        <Select
          value={numFmt}
          options={chartNumberFormats(numFmt)}
          onChange={format => change({ numFmt: format || undefined })}
          testid="chart-format"
        />
      </FormRow>
      <div class="solution-switches">
        <Checkbox label="Gridlines" checked={gridlines !== false} onChange={gridlines => change({ gridlines })} />
        <Checkbox
          label="Data labels"
          checked={labels ?? (chart.type === 'pie' || chart.type === 'doughnut')}
          onChange={labels => change({ labels })}
        />
      </div>
    </>
  );
}

const TABS = [
  ['data', 'Data'],
  ['options', 'Chart Options'],
] as const;

/** Says that numbers are left out which the user wants to see. */
function leftOut(shape: Shape): string | undefined {
  // Receives the figure after it was written, so the count belongs to the chart as it is now
  // drawn. The text goes to a toast.
  const missing = missingNumbers(shape);
  return missing > 0
    ? `The chart has no room for ${counted(missing, 'number')}. A larger chart or smaller letters show all.`
    : undefined;
}

function ChartDialog({ id, isNew }: { id?: string; isNew?: boolean }) {
  // Reads the figure once, when the dialog opens; later changes to the document do not reach this
  // state. With no chart selected, chartOf gets undefined and FigureDialog shows its `missing`
  // text in place of the tabs.
  const [chart, setChart] = useState(() => wholeTable(chartOf(editedFigure('chart', id)?.sol?.chart)));
  const [tab, setTab] = useState<'data' | 'options'>('data');
  // Both tabs take the same props, and the chart lives above them, so switching tabs loses no
  // edits.
  const Tab = tab === 'data' ? DataTab : OptionsTab;
  return (
    <FigureDialog
      figure="chart"
      title="Edit Chart Data"
      width={660}
      missing="Select a chart first."
      step="Chart Data"
      id={id}
      isNew={isNew}
      data={() => asRead(chart)}
      remark={leftOut}
    >
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      <Tab chart={chart} change={more => setChart(chart => withFields(chart, more))} />
    </FigureDialog>
  );
}

registerFigure('chart', 'chartData', ChartDialog);
