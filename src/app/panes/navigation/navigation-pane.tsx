import { useState } from 'preact/hooks';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { shapesInReadingOrder } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Shape } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { committedPage } from '../committed.ts';
import { TaskPane } from '../docking/task-pane.tsx';

/** What a screen reader may call the shape. */
const spokenName = (shape: Shape): string =>
  plainTextOf(shape).replace(/\s+/g, ' ').trim() ||
  shape.alt?.title ||
  shape.name ||
  (shape.kind === 'line' ? 'Connector' : 'Shape');

/** The list with one shape moved to just before another. */
const movedBefore = (ids: readonly string[], id: string, before: string): string[] =>
  ids.flatMap(other => (other === before ? [id, other] : other === id ? [] : other));

function NavigationPane() {
  const page = useStoreValue(committedPage);
  const selection = useStoreValue(store => store.sel);
  const [dragged, setDragged] = useState<string | null>(null);
  const ids = shapesInReadingOrder(page);

  const drop = (event: DragEvent, target: string) => {
    event.preventDefault();
    event.stopPropagation();
    setDragged(null);
    const id = dragged ?? event.dataTransfer?.getData('text/plain');
    if (id && id !== target && Object.hasOwn(page.shapes, id)) run('setReadingOrder', movedBefore(ids, id, target));
  };
  return (
    <TaskPane id="navigation" title="Diagram Navigation">
      <p class="pane-hint">The order screen readers and the Tab key follow. Drag a shape to move it.</p>
      <ol class="pane-list">
        {ids.map((id, i) => (
          <li key={id}>
            <button
              type="button"
              class={id === dragged ? 'pane-row dragged' : 'pane-row'}
              aria-pressed={selection.includes(id)}
              draggable
              onClick={() => store.select([id])}
              onDragStart={event => {
                event.dataTransfer?.setData('text/plain', id);
                setDragged(id);
              }}
              onDragEnd={() => setDragged(null)}
              onDragOver={event => event.preventDefault()}
              onDrop={event => drop(event, id)}
            >
              <span class="row-number">{i + 1}</span>
              <span class="row-text">{spokenName(page.shapes[id]!)}</span>
            </button>
          </li>
        ))}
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
