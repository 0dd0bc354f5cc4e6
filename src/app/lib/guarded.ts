/** Asks something that another part of the program has added. When that fails, the console is told and nothing else. */
export function guarded<T>(what: string, ask: () => T): T | undefined {
  try {
    return ask();
  } catch (error) {
    console.warn(`${what} failed`, error);
    return undefined;
  }
}
