/*
 * Lets the user order the nodes of one pivot breakdown and hide some of them. The breakdown is
 * looked up from the selection once, when the dialog first renders, and its sort and hidden values
 * are copied into state of the dialog. Both tabs work on that state, so switching between them
 * loses nothing. The diagram changes on OK, when a single `pivotEdit` writes both settings back
 * under the key that was found at the start.
 */
import { useState } from 'preact/hooks';
import { atOnce } from '../../lib/pieces.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, GroupBox, RadioGroup, TabStrip } from '../../ui/form-controls.tsx';
import { orderOf } from '../value-order.ts';
import { brokenDown } from './commands.ts';
import { currentPivot, type Diagram, pivotEdit } from './diagram.ts';
import type { PivotBreak } from './pivot-data.ts';
import { pathOf } from './pivot-key.ts';
import { rowsByValue, rowsOf, valueLabel } from './pivot-tree.ts';
import { totalLabel } from './totals.ts';
import './pivot.css';

type Tab = 'sort' | 'filter';

interface Breakdown {
  diagram: Diagram;
  key: string;
  breakdown: PivotBreak;
  values: string[];
}

/** The breakdown that the selection means, with all its values in order. */
function selectedBreakdown(): Breakdown | undefined {
  const diagram = currentPivot();
  if (!diagram?.recordset) return undefined;
  const { data, recordset, keys } = diagram;
  // The selected nodes are tried in order, and the first that leads to an entry in `breaks` wins.
  const key = keys.map(each => brokenDown(data, each)).find(each => Object.hasOwn(data.breaks, each));
  if (key === undefined) return undefined;
  const breakdown = data.breaks[key]!;
  // Reads the rows beneath this node, so a value that occurs elsewhere in the recordset but not
  // here gets no checkbox.
  const found = [...rowsByValue(rowsOf(recordset, pathOf(key)), breakdown.col).keys()];
  // What is sorted are positions in `found`, not the texts. For ['West', 'East'] the positions [0,
  // 1] become [1, 0] when East goes first, and are then turned back into values.
  const values = [...found.keys()].sort(atOnce(orderOf(found))).map(at => found[at]!);
  return { diagram, key, breakdown, values };
}

/** Orders the nodes of a breakdown, and leaves some of them out. */
function SortAndFilter({ tab: first = 'sort' }: { tab?: Tab }) {
  const [found] = useState(selectedBreakdown);
  const [tab, setTab] = useState<Tab>(first);
  // A breakdown without a sort of its own shows as 'asc', and OK then writes that down.
  const [sort, setSort] = useState(found?.breakdown.sort ?? 'asc');
  const [hidden, setHidden] = useState<readonly string[]>(found?.breakdown.hide ?? []);
  if (!found) {
    return (
      <Dialog title="Sort and Filter" width={400} noOk cancelLabel="Close">
        <p>Select a node that is broken down by a category, or one of its children.</p>
      </Dialog>
    );
  }

  const { diagram, key, breakdown, values } = found;
  const [total] = diagram.data.totals;
  const caption = total ? totalLabel(total) : 'Total';
  const save = () =>
    pivotEdit('Sort and Filter', data => {
      // `hide` is taken out first, so that an empty list removes the old one instead of leaving it
      // in place. The rest, such as the column, is carried over.
      const { hide: _, ...rest } = data.breaks[key]!;
      data.breaks[key] = { ...rest, sort, ...(hidden.length > 0 && { hide: [...hidden] }) };
    });
  // The list holds what is left out, so ticking a box removes its value and unticking adds it.
  // Hidden values that the rows no longer have stay in the list until Show All empties it.
  const show = (value: string, isOn: boolean) =>
    setHidden(isOn ? hidden.filter(other => other !== value) : [...hidden, value]);
  return (
    <Dialog title={`Sort and Filter: ${breakdown.col}`} width={400} onOk={save}>
      <TabStrip
        tabs={[
          ['sort', 'Sort'],
          ['filter', 'Filter'],
        ]}
        value={tab}
        onChange={setTab}
      />
      {tab === 'sort' ? (
        <GroupBox title="Sort the nodes by">
          <RadioGroup
            value={sort}
            options={[
              ['asc', `${breakdown.col}, A to Z`],
              ['desc', `${breakdown.col}, Z to A`],
              ['totalDesc', `${caption}, largest first`],
              ['totalAsc', `${caption}, smallest first`],
            ]}
            onChange={setSort}
          />
        </GroupBox>
      ) : (
        <GroupBox title="Show the nodes for">
          <div class="pivot-values">
            {values.map(value => (
              <Checkbox
                key={value}
                label={valueLabel(value)}
                checked={!hidden.includes(value)}
                onChange={isOn => show(value, isOn)}
              />
            ))}
          </div>
          <button type="button" class="button" onClick={() => setHidden([])}>
            Show All
          </button>
        </GroupBox>
      )}
    </Dialog>
  );
}

registerDialog('pivotSortFilter', SortAndFilter);
