const KEY = 'orvandel.tellMeRecent';

/** Ids of the commands last chosen in the search, newest first. */
export function recentTellMe(): string[] {
  try {
    const ids: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(ids) ? ids.filter(id => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

export function noteTellMe(id: string): void {
  const ids = [id, ...recentTellMe().filter(other => other !== id)].slice(0, 8);
  try {
    localStorage.setItem(KEY, JSON.stringify(ids));
  } catch {
    // Without storage there is no history.
  }
}
