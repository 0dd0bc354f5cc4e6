import type { Master } from '../types/index.ts';
import { allStencils } from './catalogue.ts';

export interface SearchOptions {
  /** One matching word is enough. */
  any?: boolean;
  /** "alpha" sorts by name, anything else by how well the masters match. */
  sort?: string;
  /** Stencils that are searched, too. */
  more?: readonly { name: string; masters: readonly Master[] }[];
}

/** Masters that match the words of a query, best first: built-in ones, and those of further stencils. */
export function searchMasters(
  query: string,
  limit = 120,
  { any = false, sort, more = [] }: SearchOptions = {},
): Master[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (!words.length) return [];

  const found: { master: Master; score: number; key: string }[] = [];
  for (const stencil of [...more, ...allStencils()]) {
    const stencilName = stencil.name;
    // What somebody wrote about a master of their own says what it is for.
    const isOwn = more.includes(stencil);
    for (const master of stencil.masters) {
      const name = master.name.toLowerCase();
      const given = [name, master.keywords, isOwn && master.prompt, stencilName]
        .filter(Boolean)
        .join(' ')
        .toLowerCase();
      const score = scoreOf(words, name, given, any);
      // Those that somebody has made may have the same name.
      const key = isOwn ? master.id : `${master.name}\n${master.stencil}`;
      if (score > 0) found.push({ master, score, key });
    }
  }
  found.sort(sort === 'alpha' ? (a, b) => a.master.name.localeCompare(b.master.name) : (a, b) => b.score - a.score);

  const seen = new Set<string>();
  const distinct = found.filter(({ key }) => !seen.has(key) && seen.add(key));
  return distinct.slice(0, limit).map(({ master }) => master);
}

function scoreOf(words: string[], name: string, everything: string, any: boolean): number {
  // A coffee table is a table, a table saw is none; what follows a comma or stands in brackets only tells more of it.
  const parts = name
    .split(/[,(]/)[0]!
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);
  let score = 0;
  for (const word of words) {
    if (word === name) score += 11;
    else if (name.includes(word)) {
      score += word === parts.at(-1) ? 9 : parts.includes(word) ? 7 : name.startsWith(word) ? 6 : 4;
      if (name.startsWith(word)) score++;
    } else if (everything.includes(word)) score += 2;
    else if (!any) return 0;
  }
  return score;
}
