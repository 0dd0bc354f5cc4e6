import { copyChosen } from '../../core/pages/copy.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { copyStep } from '../../core/view/units.ts';
import { addAsParts } from './copied-parts.ts';
import { selectionPayload } from './payload.ts';

/**
 * Copies the selected shapes on their page, once for each way from them, or a step beside them. Selects the last copy, or the
 * originals with `all` copies.
 */
export function copySelection(label: string, by?: readonly Point[], { all = false } = {}): void {
  const { sel, docPage: now } = store;
  const copied = selectionPayload();
  if (!copied || by?.length === 0) return;
  const [first, ...others] = by ?? [];
  let isDone = false;
  store.asOneStep(() => {
    isDone = addAsParts(copied, first);
    if (isDone) for (const way of others) addAsParts(copied, way);
  });
  if (isDone) return;
  const step = copyStep(now);
  const ways = by ?? [{ x: step, y: step }];
  store.exec(label, (doc, page) => {
    const copies = ways.map(({ x, y }) => copyChosen(doc, now, page, sel, x, y));
    return all ? [...sel, ...copies.flat()] : copies.at(-1);
  });
}
