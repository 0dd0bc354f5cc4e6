const isSideways = (key: string) => key === 'ArrowLeft' || key === 'ArrowRight';

/** The stop that an arrow key leads to by what the eye sees, so that lists and grids need no rules of their own. */
export function neighbour(stops: readonly HTMLElement[], current: HTMLElement, key: string): HTMLElement | undefined {
  const from = current.getBoundingClientRect();
  const sideways = isSideways(key);
  const forwards = key === 'ArrowRight' || key === 'ArrowDown';
  let best: HTMLElement | undefined;
  let bestScore = Number.POSITIVE_INFINITY;
  for (const stop of stops) {
    if (stop === current) continue;
    const to = stop.getBoundingClientRect();
    // Up and down go by where things begin: those of one column may differ in width.
    const dx = sideways ? (to.left + to.right - from.left - from.right) / 2 : to.left - from.left;
    const dy = (to.top + to.bottom - from.top - from.bottom) / 2;
    const along = (sideways ? dx : dy) * (forwards ? 1 : -1);
    const shared = Math.min(from.bottom, to.bottom) - Math.max(from.top, to.top);
    if (along < 2 || (sideways && shared < 2)) continue;
    const score = along * 1000 + Math.abs(sideways ? dy : dx);
    if (score < bestScore) [best, bestScore] = [stop, score];
  }
  return best;
}

/** What can be pressed or typed in; the button of a box with a list does what the box does by itself. */
export const CONTROLS =
  'button:not(:disabled, .combo > button), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), a[href]';

/** These answer arrow keys themselves, the second ones only those that point sideways. */
const OWN_ARROWS = 'input[type="radio"], [role="spinbutton"], select, textarea';
const OWN_SIDEWAYS = 'input:not([type="checkbox"]), [role="tab"]';

/** Whether the caret of a line of text has nowhere to go: all is selected, as when a box was just reached. */
const isSelected = (control: Element) =>
  control.matches('input[type="text"]') &&
  (control as HTMLInputElement).selectionStart === 0 &&
  (control as HTMLInputElement).selectionEnd === (control as HTMLInputElement).value.length;

export function needsArrow(control: Element, key: string): boolean {
  if (control.matches(OWN_ARROWS)) return true;
  if (!isSideways(key)) return control.matches('[role="combobox"]');
  return control.matches(OWN_SIDEWAYS) && !isSelected(control);
}

/** The control of an area that an arrow key leads to: up and down to the next row, if it can be in the same column. */
export function neighbourIn(area: Element, from: HTMLElement, key: string): HTMLElement | undefined {
  const controls = [...area.querySelectorAll<HTMLElement>(CONTROLS)].filter(control => control.checkVisibility());
  if (isSideways(key)) return neighbour(controls, from, key);
  const { left, right, top, bottom } = from.getBoundingClientRect();
  const beyond = controls.filter(control => {
    const box = control.getBoundingClientRect();
    return key === 'ArrowDown' ? box.top >= bottom - 1 : box.bottom <= top + 1;
  });
  const inColumn = beyond.filter(control => {
    const box = control.getBoundingClientRect();
    return box.left < right && left < box.right;
  });
  return neighbour(inColumn, from, key) ?? neighbour(beyond, from, key);
}
