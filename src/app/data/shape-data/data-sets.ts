import { isEqual } from '../../core/equal.ts';
import { store } from '../../core/store/store.ts';
import type { DataField } from '../../core/types/index.ts';

/** Fields with those of a set: of fields with the same key the set's definition counts, and the value that was there. */
function withSet(own: readonly DataField[] = [], set: readonly DataField[]): DataField[] {
  const next = [...own];
  for (const field of set) {
    const at = next.findIndex(({ key }) => key === field.key);
    if (at < 0) next.push({ ...field });
    else next[at] = { ...field, value: next[at]!.value };
  }
  return next;
}

/** Gives shapes of the current page the fields of data sets. */
export function applyDataSets(ids: readonly string[], setIds: readonly string[]): void {
  const sets = (store.doc.dataSets ?? []).filter(({ id }) => setIds.includes(id));
  const { shapes } = store.docPage;
  if (sets.length === 0 || ids.length === 0) return;
  store.exec('Apply Shape Data Set', (_, page) => {
    for (const id of ids) {
      const own = shapes[id]?.data;
      const next = sets.reduce<readonly DataField[]>((fields, set) => withSet(fields, set.fields), own ?? []);
      if (shapes[id] && !isEqual(own ?? [], next)) page.shapes[id]!.data = next as DataField[];
    }
    return [...ids];
  });
}
