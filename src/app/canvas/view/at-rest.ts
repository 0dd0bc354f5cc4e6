/** Milliseconds in which a second press makes a double-click. */
const DOUBLE_CLICK = 500;

/**
 * Watches the pointer; what it gives calls back as soon as nothing is pressed, no double-click can be under way any more, and
 * the pointer isn't on its way to what is pressed next.
 */
export function watchPresses(): (then: () => void) => void {
  let isDown = false;
  let last = -Infinity;
  const note = (event: PointerEvent) => {
    const moves = event.type === 'pointermove';
    // Browsers also send one when something moves below the pointer.
    if (moves && !event.movementX && !event.movementY) return;
    if (!moves) isDown = event.type === 'pointerdown';
    last = event.timeStamp;
  };
  const watched = ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const;
  for (const type of watched) addEventListener(type, note, true);
  return function atRest(then) {
    const left = isDown ? DOUBLE_CLICK : last + DOUBLE_CLICK - performance.now();
    if (left <= 0) then();
    else setTimeout(() => atRest(then), left);
  };
}
