/*
 * Shows the rows of a recordset in a scrolling grid, in which they can be selected, dragged out
 * and given a menu. Scrolling and resizing update `view`, from which the slice of rows to draw is
 * worked out; two empty blocks stand in for the rest, so that the scroll bar keeps its
 * proportions. The selection and the sorting belong to the parent: handlers only report what they
 * should become, and the new state comes back through the props.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { shownData } from '../../core/cells/stored.ts';
import { clamp } from '../../core/geometry/rect.ts';
import type { DataRow, Recordset } from '../../core/types/index.ts';
import { ROWS, setDraggedRows } from '../../ui/dragged-rows.ts';
import { showShapes } from '../../ui/go-to.ts';
import { Icon } from '../../ui/icon.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { cellField, columnsOf } from '../recordsets/recordset.ts';
import { rowMenu } from './row-menu.ts';
import type { Sort } from './shown-rows.ts';

/** Pixels, as in the style sheet; rows drawn above and below those in sight. */
const ROW = 24;
/**
 * Height of the head, which counts when a row is scrolled into sight.
 */
const HEAD = 28;
const SPARE = 6;

/** A shape by its page and id. */
export interface ShapeOnPage {
  page: string;
  id: string;
}

export interface DataGridProps {
  recordset: Recordset;
  /**
   * Already filtered and sorted; ranges, arrow keys and the drawn slice go by this order.
   */
  rows: readonly DataRow[];
  /** The shapes of the page that are linked to each row. */
  linked: ReadonlyMap<string, readonly string[]>;
  /** A shape on another page for rows that have none on this one, where that counts. */
  elsewhere: ReadonlyMap<string, ShapeOnPage>;
  /**
   * Ids of rows. Some may be absent from `rows` while a filter is on.
   */
  selected: ReadonlySet<string>;
  onSelect: (rows: readonly string[]) => void;
  sort: Sort | undefined;
  onSort: (column: string) => void;
}

/** Widths by the longest of the first rows. */
function columnWidths(names: readonly string[], labels: readonly string[], rows: readonly DataRow[]): string {
  const widths = names.map((name, i) => {
    // Measured in characters, and only over 50 rows, to keep this cheap for long tables.
    const longest = rows.slice(0, 50).reduce((most, { cells }) => Math.max(most, cells[name]?.length ?? 0), 0);
    // The 3 extra characters leave room for the marks beside a label. A longest cell of 20
    // characters under a label of 5 gives max(130, 56) + 18 = 148px.
    return `${clamp(Math.max(longest * 6.5, (labels[i]!.length + 3) * 7) + 18, 70, 240)}px`;
  });
  // The first column holds the link mark, and the last takes up the space left over.
  return `26px ${widths.join(' ')} 1fr`;
}

/** The rows of a table, of which only those in sight are drawn. */
export function DataGrid(props: DataGridProps) {
  const { recordset, rows, linked, elsewhere, selected, onSelect, sort, onSort } = props;
  const box = useRef<HTMLDivElement>(null);
  const [view, setView] = useState({ top: 0, height: 400 });
  // Keeps the old object when nothing changed, so that no needless drawing follows.
  const look = () => {
    const { scrollTop, clientHeight } = box.current!;
    setView(old =>
      old.top === scrollTop && old.height === clientHeight ? old : { top: scrollTop, height: clientHeight },
    );
  };
  // The observer also reports once when it starts, which replaces the assumed height of 400 by the
  // real one.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(look);
    observer.observe(box.current!);
    return () => observer.disconnect();
  }, []);

  const columns = columnsOf(recordset).filter(({ hidden }) => !hidden);
  const grid = {
    'grid-template-columns': columnWidths(
      columns.map(({ name }) => name),
      columns.map(({ label }) => label),
      recordset.rows,
    ),
  };
  // At top 480 and height 400 this gives rows 14 up to, but not including, 43. The head isn't
  // subtracted, as SPARE covers that small shift. The upper limit matters when a filter shortens
  // the list while it is scrolled far down.
  const first = clamp(Math.floor(view.top / ROW) - SPARE, 0, Math.max(0, rows.length - 1));
  const last = Math.min(rows.length, Math.ceil((view.top + view.height) / ROW) + SPARE);

  const click = (event: MouseEvent, id: string) => {
    if (event.ctrlKey || event.metaKey) {
      const next = new Set(selected);
      if (!next.delete(id)) next.add(id);
      onSelect([...next]);
      return;
    }
    // A range starts at the first selected row in shown order, not at the one clicked last: with
    // rows 2 and 5 selected, Shift and a click on 8 give 2 to 8. If no shown row is selected, it
    // counts as a plain click.
    const from = event.shiftKey ? rows.findIndex(row => selected.has(row.id)) : -1;
    const to = rows.findIndex(row => row.id === id);
    if (from >= 0) onSelect(rows.slice(Math.min(from, to), Math.max(from, to) + 1).map(row => row.id));
    else choose(id);
  };
  const choose = (id: string) => {
    onSelect([id]);
    const shapes = linked.get(id);
    if (shapes) showShapes(shapes);
  };
  // A row within the selection stands for all of it, any other just for itself.
  const actedOn = (id: string) => (selected.has(id) ? [...selected] : [id]);
  const showMenu = (event: MouseEvent, id: string) => {
    event.preventDefault();
    const ids = actedOn(id);
    // Makes the selection match what the menu will act on.
    if (!selected.has(id)) onSelect(ids);
    const shapes = ids.flatMap(row => linked.get(row) ?? []);
    const other = ids.map(row => elsewhere.get(row)).find(Boolean);
    openMenu(rowMenu(recordset, ids, shapes, other), { x: event.clientX, y: event.clientY });
  };
  const startDrag = (event: DragEvent, id: string) => {
    const dragged = { rs: recordset.id, rows: actedOn(id) };
    // Kept here as well because browsers let the data of a drag be read only on the drop, not
    // while it hovers over a target.
    setDraggedRows(dragged);
    event.dataTransfer!.setData(ROWS, JSON.stringify(dragged));
    event.dataTransfer!.effectAllowed = 'copyLink';
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const isAll = (event.ctrlKey || event.metaKey) && !event.shiftKey && event.key.toLowerCase() === 'a';
    const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!by && !isAll) return;
    event.preventDefault();
    event.stopPropagation();
    if (!by) return onSelect(rows.map(({ id }) => id));
    // Moves from the first selected row. With none selected findIndex gives -1, so either arrow
    // ends at row 0.
    const at = clamp(rows.findIndex(({ id }) => selected.has(id)) + by, 0, rows.length - 1);
    if (!rows[at]) return;
    choose(rows[at].id);
    const { scrollTop, clientHeight } = box.current!;
    // Scrolls no further than needed: for row 20 in a box 400 high, scrollTop must lie between 21
    // * 24 + 28 - 400 = 132 and 480. The upper bound leaves the head's height free above the row.
    box.current!.scrollTop = clamp(scrollTop, (at + 1) * ROW + HEAD - clientHeight, at * ROW);
  };

  return (
    <div
      ref={box}
      class="data-grid"
      role="grid"
      aria-label={recordset.name}
      aria-rowcount={rows.length}
      aria-multiselectable
      tabIndex={0}
      onScroll={look}
      onKeyDown={onKeyDown}
    >
      <div role="rowgroup">
        <div role="row" class="data-head" style={grid}>
          <span class="data-mark" title="Linked to a shape">
            <Icon name="link2" size={14} />
          </span>
          {columns.map(({ name, label }) => (
            <div key={name} role="columnheader">
              <button type="button" title={label} onClick={() => onSort(name)}>
                {label}
                {name === recordset.key && <Icon name="key" size={11} />}
                {sort?.column === name && (sort.down ? ' ▼' : ' ▲')}
              </button>
            </div>
          ))}
        </div>
        <div style={{ height: `${first * ROW}px` }} />
        {rows.slice(first, last).map(row => (
          <div
            key={row.id}
            role="row"
            aria-selected={selected.has(row.id)}
            draggable
            style={grid}
            onClick={event => click(event, row.id)}
            onContextMenu={event => showMenu(event, row.id)}
            onDragStart={event => startDrag(event, row.id)}
            onDragEnd={() => setDraggedRows(undefined)}
          >
            <span role="gridcell" class="data-mark">
              {(linked.has(row.id) || elsewhere.has(row.id)) && <Icon name="link2" size={14} />}
            </span>
            {columns.map(column => (
              <span role="gridcell" key={column.name}>
                {shownData(cellField(recordset, column, row))}
              </span>
            ))}
          </div>
        ))}
        <div style={{ height: `${(rows.length - last) * ROW}px` }} />
      </div>
    </div>
  );
}
