import { store } from '../../core/store/store.ts';

const MOST_NAMED = 3;

/** Tells the user what a Visio file has no room for; `names` are the shapes and pages that it belongs to. */
export function tellLeftOut(names: readonly string[] = []): void {
  if (!names.length) return;
  const others = names.length - MOST_NAMED;
  const list = [...names.slice(0, MOST_NAMED), ...(others > 0 ? [`${others} more`] : [])].join(', ');
  store.showToast(
    `Visio files have no room for everything that belongs to ${list}. Save an Orvandel Drawing too, to keep it.`,
    'error',
  );
}
