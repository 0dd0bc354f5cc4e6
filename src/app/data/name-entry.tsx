import { useLayoutEffect, useRef } from 'preact/hooks';
import { EntryField } from '../ui/entry-field.tsx';

export interface NameEntryProps {
  name: string;
  /** Gets another name, never an empty one. */
  onEnter: (name: string) => void;
  /** The field is to go: by Enter, Escape, or because the user went on. */
  onDone: () => void;
}

/** A name in a list while it is being changed. */
export function NameEntry({ name, onEnter, onDone }: NameEntryProps) {
  const box = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => box.current!.querySelector('input')!.select(), []);
  return (
    <span
      ref={box}
      style={{ flex: 1 }}
      onFocusOut={onDone}
      onKeyDownCapture={event => {
        if (event.key !== 'Escape' || event.isComposing) return;
        event.stopPropagation();
        onDone();
      }}
    >
      <EntryField text={name} onEnter={typed => typed.trim() && onEnter(typed.trim())} width="100%" label="Name" />
    </span>
  );
}
