import { useLayoutEffect, useRef } from 'preact/hooks';
import { entryKeys } from './field-keys.ts';
import { useFieldName } from './field-name.ts';
import { keepsProblem, setProblem } from './field-problem.ts';
import { px } from './px.ts';

export interface EntryFieldProps {
  /** What the field shows while nobody types in it. */
  text: string;
  /** Gets what was typed when the user has finished, by Enter or by going on to something else. */
  onEnter: (typed: string) => void;
  /** Why a typed text can't be taken: `onEnter` doesn't get it then. */
  problemOf?: (typed: string) => string | undefined;
  width?: number | string;
  disabled?: boolean;
  testid?: string;
  label?: string;
  /** Id of a `datalist` whose entries are offered. */
  list?: string;
}

/** A field for values that mean something only when they are complete, such as "2 ft 3 in". */
export function EntryField(props: EntryFieldProps) {
  const { text, onEnter, problemOf, width, disabled, testid, label, list } = props;
  const box = useRef<HTMLInputElement>(null);

  const shown = useRef(text);
  // What is being typed stays until the user has finished.
  useLayoutEffect(() => {
    const field = box.current!;
    if (document.activeElement !== field || field.value === shown.current) {
      field.value = text;
      setProblem(field);
    }
    shown.current = text;
  }, [text]);

  const commit = () => {
    // Taken away while it had the focus: what it was for may be gone too.
    const field = box.current;
    if (!field) return;
    const typed = field.value;
    const problem = typed === text ? undefined : problemOf?.(typed);
    if (problem && keepsProblem(field, problem)) return;
    field.value = text;
    setProblem(field);
    if (typed !== text && !problem) onEnter(typed);
  };
  return (
    <input
      ref={box}
      type="text"
      class="field"
      disabled={disabled}
      list={list}
      spellcheck={false}
      data-testid={testid}
      style={{ width: px(width) }}
      onInput={event => setProblem(event.currentTarget)}
      onBlur={commit}
      onKeyDown={event => entryKeys(event, text, commit)}
      {...useFieldName(label)}
    />
  );
}
