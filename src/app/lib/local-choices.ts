/**
 * Small choices that all windows of a user share, kept by the browser. Where it keeps nothing, a choice lasts as long as
 * its window.
 */

/** What was kept under a key; null when there is nothing that can be read. */
export function readChoice(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

export function keepChoice(key: string, value: unknown): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {
    // Full or switched off.
  }
}
