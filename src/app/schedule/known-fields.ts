/** For each field of a record, whether it can have a value. */
export type Checks<T> = { [K in keyof T]-?: (value: unknown) => boolean };

/** The known fields with sound values among those that a command was given; an empty text means no value. */
export function knownFields<T>(checks: Checks<T>, given: Record<string, unknown>): Partial<T> {
  const found: Record<string, unknown> = {};
  for (const key in checks) if (checks[key](given[key])) found[key] = given[key] === '' ? undefined : given[key];
  return found as Partial<T>;
}
