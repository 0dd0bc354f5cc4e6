/** What a window holds for each copy that belongs to its drawing. The browser lets go when the window ends, however. */
const LOCK = 'copy of a drawing: ';

const locks = (): LockManager | undefined => globalThis.navigator?.locks;

const held = new Map<string, AbortController>();

/** Tells all windows that these copies belong to the drawing of this one, and no others. */
export function holdCopies(ids: readonly string[]): void {
  for (const [id, hold] of held) {
    if (ids.includes(id)) continue;
    hold.abort();
    held.delete(id);
  }
  for (const id of ids) {
    if (held.has(id)) continue;
    const hold = new AbortController();
    held.set(id, hold);
    const released = new Promise<void>(done => hold.signal.addEventListener('abort', () => done()));
    // Windows on one drawing share its copy.
    locks()
      ?.request(LOCK + id, { mode: 'shared' }, () => released)
      .catch(console.warn);
  }
}

/** The copies that belong to what any window shows. */
export async function copiesInUse(): Promise<string[]> {
  const { held: all = [] } = (await locks()?.query()) ?? {};
  return all.flatMap(({ name }) => (name?.startsWith(LOCK) ? name.slice(LOCK.length) : []));
}
