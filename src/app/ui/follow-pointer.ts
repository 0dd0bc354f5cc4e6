export interface PointerFollower {
  move?: (event: PointerEvent) => void;
  end?: (event: PointerEvent) => void;
  /** The system took the pointer away, or the user pressed Escape. */
  cancel?: () => void;
}

/** Follows a pointer from a press to its release. What it passes meanwhile takes no notice of it. */
export function followPointer(
  { currentTarget, pointerId }: PointerEvent,
  { move, end, cancel }: PointerFollower,
): void {
  (currentTarget as Element).setPointerCapture(pointerId);
  const ended = new AbortController();
  const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: (event: PointerEvent) => void) =>
    addEventListener(type, event => event.pointerId === pointerId && act(event), { signal: ended.signal });
  on('pointermove', event => move?.(event));
  on('pointerup', event => {
    ended.abort();
    end?.(event);
  });
  const giveUp = () => {
    ended.abort();
    cancel?.();
  };
  on('pointercancel', giveUp);
  if (!cancel) return;
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    giveUp();
  };
  addEventListener('keydown', onKey, { capture: true, signal: ended.signal });
}
