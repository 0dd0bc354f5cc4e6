/** The rings among people of whom each has one manager or none, by their places; each begins with who comes first of all in it. */
export function ringsOf(managers: readonly (number | undefined)[]): number[][] {
  const rings: number[][] = [];
  const seen = new Set<number>();
  for (const first of managers.keys()) {
    const way: number[] = [];
    let at: number | undefined = first;
    for (; at !== undefined && !seen.has(at); at = managers[at]) {
      seen.add(at);
      way.push(at);
    }
    const begin = at === undefined ? -1 : way.indexOf(at);
    if (begin < 0) continue;
    const ring = way.slice(begin);
    const top = ring.indexOf(Math.min(...ring));
    rings.push([...ring.slice(top), ...ring.slice(0, top)]);
  }
  return rings;
}
