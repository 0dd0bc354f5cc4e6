/*
 * Shows the topics of the page as an indented list in which they can be selected, edited and
 * moved. The list is flat: each item has a depth, and parents are found from the order and the
 * depths. Keys and drags both end in the bsMoveTopic command with the new parent, where null
 * stands for the top level. The state holds only the drag in progress, namely the dragged topic
 * and the one it is over, and endDrag clears both.
 */
import { useRef, useState } from 'preact/hooks';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { enabled, run } from '../../ui/commands.ts';
import { goToShape } from '../../ui/go-to.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { px } from '../../ui/px.ts';
import { useMovedRow } from '../docking/moved-row.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import './outline-pane.css';

/**
 * A row at depth 2 begins 8 + 16 * 2 = 40 pixels in.
 */
const INDENT = 16;

/** What adds topics, and whether it needs a selected one. */
const TOPICS = [
  ['bsMainTopic', 'Main Topic', false],
  ['bsSubtopic', 'Subtopic', true],
  ['bsPeer', 'Peer', true],
] as const;

function OutlinePane() {
  const page = useStoreValue(store => store.committedPage);
  const selection = useStoreValue(store => store.sel);
  const [dragged, setDragged] = useState<string | null>(null);
  const [target, setTarget] = useState<string | null>(null);
  // While nothing fills the slot the list is empty, and the pane shows its hint.
  const items = slots.outlineItems?.(page) ?? [];

  const list = useRef<HTMLUListElement>(null);
  const keepFocus = useMovedRow(list, page);

  /** Alt+Right makes a topic a subtopic of the one above it, Alt+Left takes it a level up. */
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, altKey, ctrlKey, shiftKey } = event;
    if (!altKey || ctrlKey || shiftKey || (key !== 'ArrowRight' && key !== 'ArrowLeft')) return;
    event.preventDefault();
    const id = (event.target as HTMLElement).dataset.shape;
    const at = items.findIndex(item => item.id === id);
    const { depth } = items[at]!;
    // The nearest earlier item that lies at least so many levels higher; with 0 it may be at the
    // same level.
    const above = (levels: number) => items.slice(0, at).findLast(item => item.depth <= depth - levels);
    // Take A at depth 0 with B and C at depth 1 below it. Right on C finds B, which becomes its
    // parent. Left on C looks for depth -1 or less, finds none and so makes C a main topic. From
    // depth 2, left finds the item at depth 0.
    const parent = key === 'ArrowRight' ? above(0) : above(2);
    // Right needs an earlier topic at the same level under the same parent. For B above the search
    // ends at A, whose depth differs, so B stays. Left has nowhere to go from depth 0.
    if (key === 'ArrowRight' ? parent?.depth !== depth : depth === 0) return;
    keepFocus(id!);
    run('bsMoveTopic', { id, parent: parent?.id ?? null });
  };

  // Runs after a drop and also at the end of a drag that was dropped nowhere, so that no row stays
  // marked.
  const endDrag = () => {
    setDragged(null);
    setTarget(null);
  };
  const drop = (event: DragEvent, parent: string | null) => {
    if (dragged === null) return;
    event.preventDefault();
    // Rows lie inside the list, which takes drops too. If the event went on, the list would handle
    // it with null as parent and ask for the topic to become a main topic.
    event.stopPropagation();
    // A topic dropped on itself is not moved, but the drag still ends.
    if (dragged !== parent) run('bsMoveTopic', { id: dragged, parent });
    endDrag();
  };
  /** A drag from elsewhere is not accepted. */
  const over = (event: DragEvent, id: string | null) => {
    if (dragged === null) return;
    event.preventDefault();
    // Otherwise the handler of the list would run next and clear the target just set by the row.
    event.stopPropagation();
    setTarget(id === dragged ? null : id);
  };
  return (
    <TaskPane id="outline" title="Outline">
      {items.length === 0 && <p class="pane-hint">Add brainstorming topics to see them here.</p>}
      <ul
        ref={list}
        class="pane-list outline"
        onKeyDown={onKeyDown}
        onDragOver={event => over(event, null)}
        onDrop={event => drop(event, null)}
      >
        {items.map(({ id, text, depth }, i) => {
          // Topics follow their parent directly, so a deeper next item means there are some. After
          // the last item the depth counts as 0, which is never deeper.
          const hasTopics = (items[i + 1]?.depth ?? 0) > depth;
          const marks = `${id === dragged ? ' dragged' : ''}${id === target ? ' target' : ''}`;
          return (
            <li key={id}>
              <button
                type="button"
                class={`pane-row${marks}`}
                style={{ paddingLeft: px(8 + INDENT * depth) }}
                aria-pressed={selection.includes(id)}
                aria-keyshortcuts="Alt+ArrowRight Alt+ArrowLeft"
                data-shape={id}
                draggable
                onClick={() => goToShape(page.id, id)}
                onDblClick={() => {
                  // The editText command is given no id, so the topic is selected first.
                  store.select([id]);
                  run('editText');
                }}
                onDragStart={event => {
                  event.dataTransfer?.setData('text/plain', id);
                  setDragged(id);
                }}
                onDragEnd={endDrag}
                onDragOver={event => over(event, id)}
                onDrop={event => drop(event, id)}
              >
                <span class="row-text">
                  {hasTopics ? '▾ ' : '• '}
                  {text}
                </span>
              </button>
            </li>
          );
        })}
      </ul>
      {items.length > 1 && (
        <p class="pane-hint">
          Drag a topic onto another to make it a subtopic, or to the space below the list to make it a main topic.
        </p>
      )}
      <div class="pane-buttons">
        {TOPICS.map(([command, label, needsSelection]) => (
          <button
            type="button"
            key={command}
            class="button"
            disabled={!enabled(command) || (needsSelection && selection.length === 0)}
            onClick={() => run(command)}
          >
            {label}
          </button>
        ))}
      </div>
    </TaskPane>
  );
}

registerPane({ id: 'outline', title: 'Outline', icon: 'listChecks', view: OutlinePane });
