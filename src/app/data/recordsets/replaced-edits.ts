import type { Doc, Shape } from '../../core/types/index.ts';
import { shownWords } from '../../render/shown-words.ts';
import { compared } from './auto-link.ts';
import { fieldPlaces } from './link-row.ts';
import { type Renewed, rowBefore } from './moved-rows.ts';
import { columnsOf } from './recordset.ts';

/** Whether a shape has lost a value by a refresh that the user had given it against its row. */
function hasLostEdit(pair: Renewed, was: Shape, is: Shape): boolean {
  const row = rowBefore(pair, was.dlink!.row);
  if (!row || was.data === is.data) return false;
  const columns = columnsOf(pair.old);
  return fieldPlaces(columns, was.data ?? []).some((at, i) => {
    const field = was.data?.[at];
    const now = field && is.data?.find(({ key }) => key === field.key);
    const isEdited = field && compared(field.value) !== compared(row.cells[columns[i]!.name]);
    return isEdited && now !== undefined && compared(now.value) !== compared(field.value);
  });
}

/** What shapes are called on which a refresh has replaced what the user had typed, each once, on whatever pages it stands. */
export function replacedOn(before: Doc, now: Doc, pairs: ReadonlyMap<string, Renewed>): string[] {
  const names = new Map<string, string>();
  for (const [at, page] of before.pages.entries()) {
    const on = now.pages[at]?.id === page.id ? now.pages[at] : undefined;
    for (const was of Object.values(page.shapes)) {
      const [pair, is] = [pairs.get(was.dlink?.rs ?? ''), on?.shapes[was.id]];
      // Another row says other things.
      if (!pair || !is || is === was || is.dlink?.row !== was.dlink!.row || !hasLostEdit(pair, was, is)) continue;
      const [first = ''] = shownWords(now, on!, is).trim().split('\n');
      names.set(is.sol?.syncId ?? `${page.id} ${is.id}`, first || is.name);
    }
  }
  return [...names.values()];
}
