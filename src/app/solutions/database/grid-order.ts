import { referencedFirst } from './referenced-first.ts';

/** With more tables than this the order is left as it is. */
const MOST_TABLES = 200;
const MOST_PASSES = 20;

/**
 * The order in which tables fill the rows of a grid: referenced tables first, and those that refer to each other near to
 * each other as far as that allows.
 */
export function gridOrder<T>(tables: readonly T[], referencesOf: (table: T) => readonly T[], columns: number): T[] {
  const ordered = referencedFirst(tables, referencesOf);
  if (ordered.length > MOST_TABLES) return ordered;
  const numbers = new Map(ordered.map((table, number) => [table, number]));
  const links = ordered.map((): number[] => []);
  // A reference back, which closes a ring, asks for no order.
  const before = ordered.map((): number[] => []);
  for (const [number, table] of ordered.entries()) {
    for (const other of referencesOf(table)) {
      const to = numbers.get(other)!;
      links[number]!.push(to);
      links[to]!.push(number);
      if (to < number) before[number]!.push(to);
    }
  }

  const place = ordered.map((_, number) => number);
  const at = [...place];
  const length = (number: number) => {
    const own = place[number]!;
    return links[number]!.reduce((sum, other) => {
      const across = (own % columns) - (place[other]! % columns);
      const down = Math.floor(own / columns) - Math.floor(place[other]! / columns);
      return sum + 3 * across ** 2 + down ** 2;
    }, 0);
  };
  const isInOrder = (number: number) => before[number]!.every(other => place[other]! < place[number]!);
  const swap = (a: number, b: number) => {
    [place[a], place[b]] = [place[b]!, place[a]!];
    at[place[a]!] = a;
    at[place[b]!] = b;
  };

  for (let pass = 0, isBetter = true; isBetter && pass < MOST_PASSES; pass++) {
    isBetter = false;
    for (let i = 0; i < at.length; i++) {
      for (let j = i + 1; j < at.length; j++) {
        const [a, b] = [at[i]!, at[j]!];
        const cost = length(a) + length(b);
        swap(a, b);
        const concerned = [a, b, ...links[a]!, ...links[b]!];
        if (length(a) + length(b) < cost && concerned.every(isInOrder)) isBetter = true;
        else swap(a, b);
      }
    }
  }
  return at.map(number => ordered[number]!);
}
