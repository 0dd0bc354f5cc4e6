import { useRef } from 'preact/hooks';
import { newId } from '../lib/ids.ts';

/**
 * For a field whose text is written into the drawing with every key: `merge` makes the steps one undo entry until `leave`
 * was called.
 */
export function useTyping(): { merge: string; leave: () => void } {
  const typing = useRef({
    merge: newId('typing'),
    leave() {
      this.merge = newId('typing');
    },
  });
  return typing.current;
}
