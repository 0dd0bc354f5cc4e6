/** Milliseconds in which a second press makes a double-click. */
const DOUBLE_CLICK = 500;

const isOnCanvas = ({ target }: Event): boolean => target instanceof Element && target.closest('.canvas') !== null;

/**
 * Watches the pointer; what it gives calls back as soon as nothing is pressed on the canvas, no double-click can be under way
 * any more, and the pointer isn't on its way to what is pressed next. That may be beside the canvas: then it calls back at
 * once, since what is dragged from there wants to see where it goes.
 */
export function watchPresses(): (then: () => void) => void {
  let pressed: 'canvas' | 'elsewhere' | undefined;
  let last = -Infinity;
  const waiting = new Set<() => void>();
  const left = () => {
    if (pressed) return pressed === 'canvas' ? DOUBLE_CLICK : 0;
    return last + DOUBLE_CLICK - performance.now();
  };
  const look = () => {
    const rest = left();
    if (rest > 0) {
      if (waiting.size > 0) setTimeout(look, rest);
      return;
    }
    const calls = [...waiting];
    waiting.clear();
    for (const then of calls) then();
  };
  const note = (event: PointerEvent) => {
    const moves = event.type === 'pointermove';
    // Browsers also send one when something moves below the pointer.
    if (moves && !event.movementX && !event.movementY) return;
    if (event.type === 'pointerdown') pressed = isOnCanvas(event) ? 'canvas' : 'elsewhere';
    else if (!moves) pressed = undefined;
    last = event.timeStamp;
    if (pressed === 'elsewhere') look();
  };
  const watched = ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const;
  for (const type of watched) addEventListener(type, note, true);
  return then => {
    waiting.add(then);
    look();
  };
}
