const CONTROL = 'a, button, input, select, textarea';

/** What stands around a control, the innermost first, each with the number of its child that leads to the control. */
export type Way = readonly (readonly [around: Element, child: number])[];

export function wayTo(control: Element): Way {
  const way: [Element, number][] = [];
  for (let child = control; child.parentElement; child = child.parentElement) {
    way.push([child.parentElement, [...child.parentElement.children].indexOf(child)]);
  }
  return way;
}

/**
 * Gives the focus to the place of a control that was switched off, or to what has moved up to it when it is gone: Tab
 * goes on from there, and a further Enter does nothing. Gives false, and the focus to nothing, for who uses the mouse.
 */
export function stayAt(way: Way): boolean {
  const [around, child] = way.find(([element]) => element.isConnected)!;
  const there = around.children[child] ?? around.lastElementChild;
  const place = (there && !there.matches(CONTROL) ? there : around) as HTMLElement;
  if (!place.hasAttribute('tabindex')) {
    const ended = new AbortController();
    const { signal } = ended;
    const leave = () => {
      ended.abort();
      place.removeAttribute('tabindex');
    };
    place.tabIndex = -1;
    place.addEventListener('blur', leave, { signal });
    const rest = (event: KeyboardEvent) => event.key === 'Enter' && event.target === place && event.stopPropagation();
    place.addEventListener('keydown', rest, { signal });
  }
  place.focus({ preventScroll: true });
  const usesKeys = place.matches(':focus-visible');
  if (!usesKeys) place.blur();
  return usesKeys;
}

/** As `onFocusOut` of a pane or view it keeps there the keys that pressed a button for the last time. */
export function keepPlace({ target, currentTarget }: FocusEvent): void {
  const control = target as HTMLElement;
  const view = currentTarget as HTMLElement;
  const way = wayTo(control);
  setTimeout(() => {
    const isGone = !control.isConnected || control.matches(':disabled');
    if (document.activeElement === document.body && isGone && view.isConnected) stayAt(way);
  });
}
