/** The flags that are set; nothing when none is. */
export function flagsSet<T extends Record<string, boolean | undefined>>(flags: T): T | undefined {
  const set = Object.entries(flags).filter(([, on]) => on);
  return set.length ? (Object.fromEntries(set) as T) : undefined;
}
