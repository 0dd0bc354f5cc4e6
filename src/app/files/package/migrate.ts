import { docRecord } from '../../core/records/doc.ts';
import type { Doc, Page } from '../../core/types/index.ts';

/**
 * Gives a document of an earlier version, or one with parts missing or odd, what today's documents have. The places of
 * what had to be left out are added to `lost`.
 */
export function migrate(given: Doc, lost: string[] = []): Doc {
  const doc = docRecord(given, lost) ?? given;
  if (doc.pages.some(isTooDeep))
    throw new Error('This drawing has groups within groups, too many levels deep to be shown.');
  const nextId = Math.max(1, doc.nextId, ...doc.pages.map(page => highestNumber(page) + 1));
  return nextId === doc.nextId ? doc : { ...doc, nextId };
}

/** Levels of groups that a window can draw. People make a handful. */
const DEEPEST = 500;

function isTooDeep({ shapes, root }: Page): boolean {
  let level: readonly string[] = root;
  const seen = new Set<string>();
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > DEEPEST) return true;
    for (const id of level) seen.add(id);
    level = level.flatMap(id => shapes[id]?.children?.filter(child => !seen.has(child)) ?? []);
  }
  return false;
}

/** The highest number among the page's shape ids, which are "s" and a number. */
function highestNumber({ shapes }: Page): number {
  let highest = 0;
  for (const id of Object.keys(shapes)) {
    const number = Number(id.replace(/^s/, ''));
    if (Number.isSafeInteger(number) && number > highest) highest = number;
  }
  return highest;
}
