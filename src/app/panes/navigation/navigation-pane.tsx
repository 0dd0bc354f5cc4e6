/*
 * Shows the shapes of the page in reading order and lets the user change that order by dragging or
 * by key. The ids come from shapesInReadingOrder, and useRows turns them into elements, keeping
 * those of the last drawing where it can. Both ways of moving build a complete new list of ids and
 * hand it to the setReadingOrder command; an empty list resets the order. Events are handled once
 * on the list, which finds the shape through the data-shape of the row.
 */
import type { VNode } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { shapesInReadingOrder } from '../../core/pages/reading-order.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { spokenName } from '../../core/style/spoken-name.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { useMovedRow } from '../docking/moved-row.ts';
import { TaskPane } from '../docking/task-pane.tsx';

/** The list with one shape moved to just before another. */
const movedBefore = (ids: readonly string[], id: string, before: string): string[] =>
  ids.flatMap(other => (other === before ? [id, other] : other === id ? [] : other));

/**
 * What a row was drawn from, kept beside its element so that the next drawing can tell whether the
 * element still fits.
 */
interface Row {
  shape: Shape;
  name: string;
  selected: boolean;
  dragged: boolean;
  view: VNode;
}

/** So many rows are compared with the window when one of them changes, and no others. */
const BUNDLE = 100;

interface Bundle {
  rows: readonly Row[];
  element: VNode;
}

/** A component, since the view library passes over the same component as before. */
const Rows = ({ rows }: { rows: readonly Row[] }) => <>{rows.map(({ view }) => view)}</>;

/** Rows that are as before are not looked at again: a page may have thousands. */
function useRows(page: Page, ids: readonly string[], dragged: string | null): VNode[] {
  // A set, since each row asks whether it is selected, and searching the array for every row would
  // grow slow with a large selection.
  const selection = new Set(useStoreValue(store => store.sel));
  const kept = useRef<Bundle[]>([]);
  // The old row is the one at the same place in the list, not the one of the same shape. So the
  // row number needs no comparing, and a moved shape makes every row between its old and new place
  // be drawn anew.
  const rowAt = (i: number, old: Row | undefined): Row => {
    const shape = page.shapes[ids[i]!]!;
    const { id } = shape;
    // A shape with conn or children gets its name worked out each time, even when its own record
    // is unchanged. For others the same shape object means the old name can stay.
    const isNamedByItself = !shape.conn && !shape.children;
    const name = isNamedByItself && old?.shape === shape ? old.name : spokenName(store.committedDoc, page, shape);
    const looks = { name, selected: selection.has(id), dragged: id === dragged };
    const isAsBefore =
      old?.shape.id === id && old.name === name && old.selected === looks.selected && old.dragged === looks.dragged;
    if (isAsBefore && old.shape === shape) return old;
    // A shape can change without its row looking different, for instance when it is moved. The row
    // then takes the new shape for the next comparison but keeps the old element, so that its
    // bundle still counts as unchanged.
    return { shape, ...looks, view: isAsBefore ? old.view : rowView(id, i + 1, looks) };
  };
  const bundles: Bundle[] = [];
  // 250 ids give bundles that start at 0, 100 and 200, the last with 50 rows.
  for (let start = 0; start < ids.length; start += BUNDLE) {
    const old = kept.current[bundles.length];
    const rows = ids.slice(start, start + BUNDLE).map((_, i) => rowAt(start + i, old?.rows[i]));
    // The lengths must be compared too: if a bundle shrinks from 100 rows to 60, those 60 may all
    // be unchanged, yet the old element would still show the other 40.
    const isAsBefore = old?.rows.length === rows.length && rows.every(({ view }, i) => view === old.rows[i]!.view);
    bundles.push({ rows, element: isAsBefore ? old.element : <Rows key={start} rows={rows} /> });
  }
  kept.current = bundles;
  return bundles.map(({ element }) => element);
}

const rowView = (id: string, number: number, { name, selected, dragged }: Omit<Row, 'shape' | 'view'>): VNode => (
  <li key={id}>
    <button
      type="button"
      class={dragged ? 'pane-row dragged' : 'pane-row'}
      aria-pressed={selected}
      aria-keyshortcuts="Alt+ArrowUp Alt+ArrowDown"
      draggable
      data-shape={id}
    >
      <span class="row-number">{number}</span>
      <span class="row-text">{name}</span>
    </button>
  </li>
);

/** The shape whose row an event is on. */
const rowOf = (event: Event) => (event.target as Element).closest<HTMLElement>('[data-shape]')?.dataset.shape;

function NavigationPane() {
  const page = useStoreValue(store => store.committedPage);
  const [dragged, setDragged] = useState<string | null>(null);
  const ids = shapesInReadingOrder(page);
  const rows = useRows(page, ids, dragged);
  const list = useRef<HTMLOListElement>(null);
  const keepFocus = useMovedRow(list, page);

  const onClick = (event: MouseEvent) => {
    const id = rowOf(event);
    if (id) store.select([id]);
  };
  /** Alt with an arrow key moves the row that has the focus. */
  const onKeyDown = (event: KeyboardEvent) => {
    const id = rowOf(event);
    const { key, altKey, ctrlKey, shiftKey } = event;
    if (!id || !altKey || ctrlKey || shiftKey || (key !== 'ArrowUp' && key !== 'ArrowDown')) return;
    event.preventDefault();
    const at = ids.indexOf(id);
    // Both keys come down to putting one row before its neighbour. In a, b, c with the focus on b,
    // up puts b before a, giving b, a, c; down puts c before b, giving a, c, b. At either end the
    // neighbour is undefined and nothing happens.
    const [first, second] = key === 'ArrowUp' ? [id, ids[at - 1]] : [ids[at + 1], id];
    if (!first || !second) return;
    keepFocus(id);
    run('setReadingOrder', movedBefore(ids, first, second));
  };
  const onDragStart = (event: DragEvent) => {
    const id = rowOf(event);
    if (!id) return;
    event.dataTransfer?.setData('text/plain', id);
    setDragged(id);
  };
  const onDrop = (event: DragEvent) => {
    const target = rowOf(event);
    if (!target) return;
    event.preventDefault();
    event.stopPropagation();
    setDragged(null);
    // The constant still holds the value of this drawing, although the state has just been
    // cleared. The text of the drag serves when no drag was started in this list.
    const id = dragged ?? event.dataTransfer?.getData('text/plain');
    // That text can be anything, so it counts only if it is the id of a shape on this page.
    if (id && id !== target && Object.hasOwn(page.shapes, id)) run('setReadingOrder', movedBefore(ids, id, target));
  };
  return (
    <TaskPane id="navigation" title="Diagram Navigation">
      <p class="pane-hint">The order screen readers and the Tab key follow. Drag a shape to move it.</p>
      <ol
        ref={list}
        class="pane-list"
        onClick={onClick}
        onKeyDown={onKeyDown}
        onDragStart={onDragStart}
        onDragEnd={() => setDragged(null)}
        onDragOver={event => rowOf(event) && event.preventDefault()}
        onDrop={onDrop}
      >
        {rows}
      </ol>
      {Boolean(page.readingOrder?.length) && (
        <div class="pane-buttons">
          <button type="button" class="button" onClick={() => run('setReadingOrder', [])}>
            Reset to Drawing Order
          </button>
        </div>
      )}
    </TaskPane>
  );
}

registerPane({ id: 'navigation', title: 'Diagram Navigation', icon: 'route', view: NavigationPane });
