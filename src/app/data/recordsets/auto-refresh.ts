import { docLoadHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Recordset } from '../../core/types/index.ts';
import { forgetFiles, refreshData } from './refresh.ts';

/** Milliseconds between two looks at the clock, and from the opening of a drawing to its refresh. */
const REFRESH_POLL = 60_000;
const REFRESH_ON_OPEN_DELAY = 500;

/** When each recordset was last looked at: files that haven't changed leave no trace in the drawing. */
const lookedAt = new Map<string, number>();

/** Whether a recordset's time has come. */
export function isDue({ id, source, refresh, refreshed }: Recordset, now: number): boolean {
  if (!source || !refresh?.every) return false;
  const last = Math.max(lookedAt.get(id) ?? 0, Date.parse(refreshed) || 0);
  return now - last >= refresh.every * 60_000;
}

/** Milliseconds for which a refresh waits for somebody who undid something: what could be redone would be lost. */
const REDO_KEPT = 15 * 60_000;

/** The drawing at which something was undone, and when it was first seen so. */
let undone: { doc: WeakRef<Doc>; since: number } | undefined;

/** Whether something can be redone that was undone a short while ago. */
export function mayBeRedone(now: number): boolean {
  if (!store.canRedo) return false;
  if (undone?.doc.deref() !== store.doc) undone = { doc: new WeakRef(store.doc), since: now };
  return now - undone.since < REDO_KEPT;
}

function refreshDue(): void {
  const now = Date.now();
  if (mayBeRedone(now)) return;
  const due = store.doc.recordsets.filter(recordset => isDue(recordset, now)).map(({ id }) => id);
  if (due.length === 0) return;
  for (const id of due) lookedAt.set(id, now);
  refreshData(due, true);
}

/** Refreshes data by itself from now on, for as long as the window lives. */
export function startAutoRefresh(): void {
  setInterval(refreshDue, REFRESH_POLL);
  docLoadHooks.add(doc => {
    forgetFiles();
    const ids = doc.recordsets.filter(({ source, refresh }) => source && refresh?.onOpen).map(({ id }) => id);
    if (ids.length > 0) {
      const refresh = () => store.doc.id === doc.id && refreshData(ids, true);
      setTimeout(refresh, REFRESH_ON_OPEN_DELAY);
    }
    return undefined;
  });
}
