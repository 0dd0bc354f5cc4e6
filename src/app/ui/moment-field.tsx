import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { entryKeys } from './field-keys.ts';
import { useFieldName } from './field-name.ts';
import { keepsProblem, setProblem, unreadable } from './field-problem.ts';

export interface MomentFieldProps {
  /** In its neutral form, or empty. */
  value: string;
  /**
   * Gets the neutral form when the user has finished, by Enter or by going on to something else: on its way to 2028 a date
   * lies in 2020. OK asks for what can't be read.
   */
  onChange: (value: string) => void;
  testid?: string;
  label?: string;
  /** It may be left empty. */
  optional?: boolean;
}

interface Kind {
  kind: 'date' | 'time';
  /** The text for a value, as people here write it. */
  show: (value: string) => string;
  /** The value of a typed text; nothing when it can't be read. */
  read: (text: string) => string | undefined;
  /** The value so many steps of an arrow key later. */
  step: (value: string, steps: number) => string;
  /** Takes Alt with the arrow down. */
  onOpen?: () => void;
}

/** A date or a time as a text in the form of the region. */
export function MomentField(props: MomentFieldProps & Kind) {
  const { value, onChange, testid, label, optional, kind, show, read, step, onOpen } = props;
  const input = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState<string | null>(null);
  const shown = value && show(value);
  const text = typed ?? shown;

  /** What a text means, or why it means nothing. */
  const meant = (text: string): { value: string } | { problem: string } => {
    if (text === shown && (value || optional)) return { value };
    if (optional && !text.trim()) return { value: '' };
    const found = read(text);
    return found === undefined ? { problem: unreadable(text, kind) } : { value: found };
  };
  const now = meant(text);
  const problem = 'problem' in now ? now.problem : undefined;
  useLayoutEffect(() => setProblem(input.current!, problem), [problem]);

  const finish = () => {
    const field = input.current;
    if (!field) return;
    const found = meant(field.value);
    if ('problem' in found) {
      if (!keepsProblem(field, found.problem)) setTyped(null);
      return;
    }
    setTyped(null);
    if (found.value !== value) onChange(found.value);
  };
  return (
    <input
      ref={input}
      type="text"
      class="field moment-field"
      value={text}
      spellcheck={false}
      autocomplete="off"
      data-testid={testid}
      {...useFieldName(label)}
      onInput={event => setTyped(event.currentTarget.value)}
      onBlur={finish}
      onKeyDown={event => {
        const steps = { ArrowUp: 1, ArrowDown: -1 }[event.key];
        if (steps && event.altKey && onOpen) {
          event.preventDefault();
          event.stopPropagation();
          return onOpen();
        }
        if (steps && 'value' in now && now.value) {
          event.preventDefault();
          setTyped(show(step(now.value, steps)));
        }
        entryKeys(event, shown, finish);
      }}
    />
  );
}
