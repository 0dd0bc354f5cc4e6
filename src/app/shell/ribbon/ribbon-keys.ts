import { CONTROLS, needsArrow, neighbourIn } from '../../ui/neighbour.ts';

/** The arrow keys lead from control to control, down into the current tab and up to its caption. */
export function ribbonKeys(event: KeyboardEvent): void {
  const { key } = event;
  if (!key.startsWith('Arrow') || event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
  const ribbon = event.currentTarget as HTMLElement;
  const from = event.target as HTMLElement;
  if (needsArrow(from, key)) return;
  const controls = from.closest('.rb-popup, .rb-body');
  let next = controls && neighbourIn(controls, from, key);
  if (!controls && key === 'ArrowDown') next = ribbon.querySelector<HTMLElement>(`.rb-body :is(${CONTROLS})`);
  if (!next && controls?.matches('.rb-body') && key === 'ArrowUp') next = ribbon.querySelector('.rb-tab.active');
  event.preventDefault();
  event.stopPropagation();
  next?.focus();
}
