import { useEffect } from 'preact/hooks';
import { dragOn } from '../gesture/drag.ts';

const MODIFIERS = new Set(['Control', 'Shift', 'Alt', 'Meta']);

/** A modifier key that is pressed or let go during a drag counts at once, not only when the pointer moves again. */
export function useDragKeys(): void {
  useEffect(() => {
    const change = (event: KeyboardEvent) => {
      if (MODIFIERS.has(event.key) && !event.repeat) dragOn(event);
    };
    window.addEventListener('keydown', change);
    window.addEventListener('keyup', change);
    return () => {
      window.removeEventListener('keydown', change);
      window.removeEventListener('keyup', change);
    };
  }, []);
}
