/*
 * Provides the pane that lists imported tables, one tab for each recordset, and links their rows
 * to shapes. Without a current recordset it offers the import commands instead. `Rows` holds the
 * selection, filter and sorting of the current table, derives from the document which rows have
 * shapes, and passes all this to `DataGrid`. Changes to the drawing go through `run` by the name
 * of a command, while the choice of a tab is written to the store.
 */
import { useMemo, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Doc, Page, Recordset } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { TaskPane } from '../../panes/docking/task-pane.tsx';
import { enabled, run } from '../../ui/commands.ts';
import { TextField } from '../../ui/fields.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { currentRecordset } from '../recordsets/commands.ts';
import { DataGrid, type ShapeOnPage } from './data-grid.tsx';
import './external-data.css';
import { sourceMenu } from './row-menu.ts';
import { type Sort, useShownRows } from './shown-rows.ts';

/** The shapes of a page that are linked to each row of a recordset. */
function linkedShapes(shapes: Page['shapes'], rs: string): Map<string, string[]> {
  // Rows without a shape get no entry, so the grid can tell by `has` alone whether to draw the
  // link mark.
  const linked = new Map<string, string[]>();
  for (const { id, dlink } of Object.values(shapes)) {
    // Passes over shapes without a link as well as those linked to another recordset.
    if (dlink?.rs !== rs) continue;
    const same = linked.get(dlink.row);
    if (same) same.push(id);
    else linked.set(dlink.row, [id]);
  }
  return linked;
}

function ExternalDataPane() {
  const recordsets = useStoreValue(({ doc }) => doc.recordsets);
  // Decides between the import buttons and the table, and which tab is pressed.
  const current = useStoreValue(currentRecordset);
  const mayRefresh = useStoreValue(() => enabled('refreshAll'));
  const showTabMenu = (event: MouseEvent, id: string) => {
    event.preventDefault();
    // Names the recordset of the tab that was clicked, which needn't be the current one.
    const columns = { label: 'Column Settings...', cmd: 'columnSettings', arg: id };
    openMenu([...sourceMenu(id, false), columns], { x: event.clientX, y: event.clientY });
  };
  return (
    <TaskPane
      id="externalData"
      title="External Data"
      wide
      tools={
        <>
          <IconButton icon="settings" tip="Column Settings" disabled={!current} onClick={() => run('columnSettings')} />
          <IconButton icon="refresh" tip="Refresh" disabled={!mayRefresh} onClick={() => run('refreshAll')} />
        </>
      }
    >
      {!current && (
        <>
          <p class="pane-hint">Import data to see it here.</p>
          <div class="pane-buttons">
            <button type="button" class="button" onClick={() => run('quickImport')}>
              Quick Import...
            </button>
            <button type="button" class="button" onClick={() => run('customImport')}>
              Custom Import...
            </button>
          </div>
        </>
      )}
      {current && (
        <div class="external-data">
          <div class="tab-strip">
            {recordsets.map(({ id, name }) => (
              <button
                type="button"
                key={id}
                aria-pressed={id === current.id}
                onClick={() => store.set('externalRs', id)}
                onContextMenu={event => showTabMenu(event, id)}
              >
                {name}
              </button>
            ))}
          </div>
          <Rows key={current.id} recordset={current} />
        </div>
      )}
    </TaskPane>
  );
}

/** Where people stand whom the page doesn't show: a chart goes on over pages, and each is in it once. */
function peopleElsewhere(pages: Doc['pages'], pageId: string, rs: string): Map<string, ShapeOnPage> {
  // Only cards of organization charts count; other linked shapes on other pages are left out.
  const cards = pages.flatMap(({ id: page, shapes }) =>
    page === pageId ? [] : Object.values(shapes).flatMap(shape => (shape.sol?.org ? { page, shape } : [])),
  );
  // Hidden cards go first because a later entry of a Map replaces an earlier one with the same
  // key. If a row has a hidden card on one page and a visible one on another, the visible one
  // wins, whatever the order of the pages. The sort works on the new array from flatMap, so the
  // document stays untouched.
  cards.sort((a, b) => Number(Boolean(b.shape.hidden)) - Number(Boolean(a.shape.hidden)));
  return new Map(
    cards.flatMap(({ page, shape: { id, dlink } }) => (dlink?.rs === rs ? [[dlink.row, { page, id }]] : [])),
  );
}

/**
 * The parent gives this the recordset's id as its key, so switching tabs starts afresh, with no
 * selection, filter or sorting. Without that, ids chosen in one table would be sent along with the
 * `rs` of another.
 */
function Rows({ recordset }: { recordset: Recordset }) {
  // Changing the filter doesn't touch this set, so selected rows that drop out of sight remain
  // selected and the buttons still act on them.
  const [selected, setSelected] = useState<ReadonlySet<string>>(new Set());
  const [filter, setFilter] = useState('');
  const [sort, setSort] = useState<Sort>();
  const shapes = useStoreValue(store => store.committedPage.shapes);
  const hasSelection = useStoreValue(store => store.sel.length > 0);
  const hasLink = useStoreValue(store => store.selShapes.some(({ dlink }) => dlink));
  const { id: rs } = recordset;
  // Both maps go through all shapes they are given, so they are rebuilt only when their inputs
  // change, not on each key typed into the filter.
  const linked = useMemo(() => linkedShapes(shapes, rs), [shapes, rs]);
  const { pages } = useStoreValue(store => store.doc);
  const pageId = useStoreValue(store => store.pageId);
  const elsewhere = useMemo(() => peopleElsewhere(pages, pageId, rs), [pages, pageId, rs]);
  const rows = useShownRows(recordset, filter, sort);
  const total = recordset.rows.length;
  // A filter that hides rows shows both figures, such as 3 of 12; otherwise the total is enough.
  const count = rows.length === total ? counted(total, 'row') : `${rows.length} of ${counted(total, 'row')}`;
  // Clicks on one column go round in three steps: ascending, descending, then back to no sorting.
  // Another column starts with ascending.
  const sortBy = (column: string) =>
    setSort(sort?.column !== column ? { column, down: false } : sort.down ? undefined : { column, down: true });
  // In the order in which the ids entered the set, which after single additions needn't be the
  // order on screen.
  const chosen = [...selected];
  // The master is read from the store at the click, so the one chosen by then counts; null is
  // turned into undefined for the command.
  const create = () => run('rowsToShapes', { rs, rows: chosen, master: store.quickMaster ?? undefined });
  // Linking needs exactly one row, since the command takes a single `row` for the selected shapes,
  // whereas creating shapes works with any number from one up. Unlinking depends on the selected
  // shapes alone, not on the rows chosen here.
  return (
    <>
      <div class="data-filter">
        <TextField value={filter} onChange={setFilter} width={180} placeholder="Filter rows" label="Filter rows" />
        <span>{total > 0 ? `${count} · drag rows onto the page or a shape` : count}</span>
      </div>
      <DataGrid
        recordset={recordset}
        rows={rows}
        linked={linked}
        elsewhere={elsewhere}
        selected={selected}
        onSelect={ids => setSelected(new Set(ids))}
        sort={sort}
        onSort={sortBy}
      />
      <div class="pane-buttons">
        <button
          type="button"
          class="button"
          disabled={chosen.length !== 1 || !hasSelection}
          onClick={() => run('linkRowToSelection', { rs, row: chosen[0] })}
        >
          Link to Selected Shapes
        </button>
        <button type="button" class="button" disabled={chosen.length === 0} onClick={create}>
          Create Shapes
        </button>
        <button type="button" class="button" onClick={() => run('linkData')}>
          Automatically Link...
        </button>
        <button type="button" class="button" disabled={!hasLink} onClick={() => run('unlinkData')}>
          Unlink
        </button>
      </div>
    </>
  );
}

// Runs when the module is loaded, so it must be imported somewhere for the pane to be registered.
registerPane({ id: 'externalData', title: 'External Data', icon: 'database', view: ExternalDataPane });
