import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';

const MOST_NAMED = 3;

/** The files that drawings with macros were opened from, by the drawing's id, until the user knows that these are lost. */
const withMacros = new Map<string, string>();

/** Notes that the window's drawing had macros in the file that it comes from. */
export const noteMacros = (fileName: string): void => void withMacros.set(store.doc.id, fileName);

/**
 * Tells the user what a file has no room for; `names` are the shapes and pages that it belongs to. The first one that is
 * written of a drawing with macros lacks these.
 */
export function tellLeftOut(names: readonly string[] = [], { id }: Partial<Doc> = {}): void {
  const told: string[] = [];
  if (names.length) {
    const others = names.length - MOST_NAMED;
    const list = [...names.slice(0, MOST_NAMED), ...(others > 0 ? [`${others} more`] : [])].join(', ');
    told.push(
      `Visio files have no room for everything that belongs to ${list}. Save an Orvandel Drawing too, to keep it.`,
    );
  }
  const macros = withMacros.get(id ?? '');
  if (macros !== undefined) {
    told.push(`The macros of ${macros} are not in the new file. Keep ${macros}, if you need them.`);
    withMacros.delete(id!);
  }
  if (told.length) store.showToast(told.join(' '), 'error');
}
