/*
 * Shows options as rows and reports the user's choice, but keeps no choice itself: the caller has
 * to pass the new value back before another row is marked. The index of that value steers the
 * marked row, the scrolling and the start of key steps. Only the letters typed so far are kept
 * between renders, in a ref, since they change nothing that is drawn.
 */
import type { ComponentChildren } from 'preact';
import { useId, useLayoutEffect, useRef } from 'preact/hooks';
import { useFieldName } from './field-name.ts';
import './fields.css';
import { px } from './px.ts';

export interface ListBoxProps<T extends string | number> {
  /** Pairs of value and caption. */
  options: readonly (readonly [value: T, caption: string, view?: ComponentChildren])[];
  value: T | null | undefined;
  onChange: (value: T) => void;
  /** A double click, or Enter. */
  onPick?: (value: T) => void;
  /** The space bar, for rows that can be checked. */
  onCheck?: (value: T) => void;
  height?: number;
  testid?: string;
  label?: string;
  autofocus?: boolean;
}

/**
 * Milliseconds after which a letter begins a new search instead of adding to the last one.
 */
export const TYPING_PAUSE = 800;
const MARGIN = 4;

/** A list in which one row is chosen, with the mouse, the arrow keys or the first letters. */
export function ListBox<T extends string | number>(props: ListBoxProps<T>) {
  const { options, value, onChange, onPick, onCheck, height, testid, label, autofocus } = props;
  const id = useId();
  const root = useRef<HTMLDivElement>(null);
  const typed = useRef({ text: '', time: 0 });
  // It is -1 when the value is null or not among the options. Then no row is marked, and the first
  // arrow down gives -1 + 1 = 0.
  const at = options.findIndex(([option]) => option === value);

  // The list alone scrolls to the chosen row, not the dialog around it.
  useLayoutEffect(() => {
    // With no chosen row nothing scrolls. A row 10 pixels above the box moves the list by 10 + 4.
    const list = root.current!;
    const row = list.children[at]?.getBoundingClientRect();
    const box = list.getBoundingClientRect();
    if (row && row.top < box.top) list.scrollTop -= box.top - row.top + MARGIN;
    else if (row && row.bottom > box.bottom) list.scrollTop += row.bottom - box.bottom + MARGIN;
  }, [at]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.altKey || event.metaKey || !options.length) return;
    const last = options.length - 1;
    const steps: Record<string, number | undefined> = {
      ArrowDown: Math.min(at + 1, last),
      ArrowUp: Math.max(at - 1, 0),
      PageDown: Math.min(at + 8, last),
      PageUp: Math.max(at - 8, 0),
      Home: 0,
      End: last,
    };
    let to: number | undefined = steps[event.key];
    // Named keys such as the arrows break off the word being typed.
    if (event.key.length > 1) typed.current.text = '';
    if (event.key === 'Enter' && onPick && at >= 0) onPick(options[at]![0]);
    else if (event.key === ' ' && onCheck && at >= 0) onCheck(options[at]![0]);
    else if (to === undefined && event.key.length === 1) {
      const { text, time } = typed.current;
      const query = (event.timeStamp - time < TYPING_PAUSE ? text : '') + event.key.toLowerCase();
      typed.current = { text: query, time: event.timeStamp };
      // The same letter again goes on to the next row that begins with it.
      const letter = [...query].every(char => char === query[0]) ? query[0]! : query;
      // A single letter starts after the chosen row, which comes last in the round. A longer query
      // starts at the chosen row, so "st" stays on a row that "s" has just found if it still fits.
      const from = letter.length === 1 ? at + 1 : Math.max(at, 0);
      const order = options.map((_, index) => (from + index) % options.length);
      to = order.find(index => options[index]![1].toLowerCase().startsWith(letter));
    } else if (to === undefined) return;
    // Keys that are used go no further, even at the end of the list where the row stays the same.
    // Enter without onPick has already returned and reaches the surroundings.
    event.preventDefault();
    event.stopPropagation();
    if (to !== undefined && to !== at) onChange(options[to]![0]);
  };

  // The focus stays on the list itself; aria-activedescendant names the chosen row by the id built
  // from its index.
  return (
    <div
      ref={root}
      class="list-box"
      role="listbox"
      tabIndex={0}
      autofocus={autofocus}
      aria-activedescendant={at < 0 ? undefined : `${id}-${at}`}
      data-testid={testid}
      style={{ height: px(height) }}
      onKeyDown={onKeyDown}
      {...useFieldName(label)}
    >
      {options.map(([option, caption, view], index) => (
        <div
          key={option}
          id={`${id}-${index}`}
          role="option"
          aria-selected={index === at}
          title={caption}
          onClick={() => onChange(option)}
          onDblClick={() => onPick?.(option)}
        >
          {view ?? caption}
        </div>
      ))}
    </div>
  );
}
