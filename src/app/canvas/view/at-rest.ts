/** Milliseconds in which a second press makes a double-click. */
const DOUBLE_CLICK = 500;

/**
 * Watches the pointer; what it gives calls back as soon as nothing is pressed and no double-click can be under way any more.
 */
export function watchPresses(): (then: () => void) => void {
  let isDown = false;
  let last = -Infinity;
  const note = (event: PointerEvent) => {
    isDown = event.type === 'pointerdown';
    last = event.timeStamp;
  };
  for (const type of ['pointerdown', 'pointerup', 'pointercancel'] as const) addEventListener(type, note, true);
  return function atRest(then) {
    const left = isDown ? DOUBLE_CLICK : last + DOUBLE_CLICK - performance.now();
    if (left <= 0) then();
    else setTimeout(() => atRest(then), left);
  };
}
