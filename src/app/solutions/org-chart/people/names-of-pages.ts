import { settledHooks } from '../../../core/registries/hooks.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { chartHeads } from '../arranging/sibling-order.ts';
import { linesOf, nameOf } from '../fields.ts';
import { directReports, positionsOn } from '../positions.ts';

/** Who is at the head of a page now: the old head, or the only one beside who leads the people whom that one led. */
function headNow(now: Page, old: string): string | undefined {
  const heads = chartHeads(now);
  const [next, second] = heads.filter(id => id !== old);
  const leads = (id: string) => directReports(now, id).length > 0;
  const isReplaced =
    next !== undefined && second === undefined && !(heads.includes(old) && (leads(old) || !leads(next)));
  return isReplaced ? next : heads.find(id => id === old);
}

/** What a page that is called after the head of its chart has to be called now. */
function nameNow(was: Page, now: Page): string | undefined {
  if (was.shapes === now.shapes || was.name !== now.name || positionsOn(was).length === 0) return undefined;
  const called = [nameOf, (shape: Page['shapes'][string]) => linesOf(shape)[0]!];
  for (const id of chartHeads(was)) {
    const way = called.find(read => read(was.shapes[id]!) === now.name.trim());
    const head = way && headNow(now, id);
    if (head !== undefined) return way!(now.shapes[head]!);
  }
  return undefined;
}

/** The new names of pages that are called after the head of their chart, by their ids; no two pages get the same. */
function namesAfterHeads(before: Doc, pages: readonly Page[]): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  for (const page of pages) {
    const was = before.pages.find(({ id }) => id === page.id);
    const name = was && nameNow(was, page);
    if (name && name !== page.name && ![...names.values()].includes(name)) names.set(page.id, name);
  }
  const isFree = (name: string) => !pages.some(other => !names.has(other.id) && other.name === name);
  return new Map([...names].filter(([, name]) => isFree(name)));
}

/** Lets pages of a draft that are called after the head of their chart go by the name of whoever that is now. */
export function namePagesAfterHeads(before: Doc, doc: Doc): void {
  const names = namesAfterHeads(
    before,
    doc.pages.map(page => plain(page)),
  );
  for (const page of doc.pages) if (names.has(page.id)) page.name = names.get(page.id)!;
}

settledHooks.add(
  (before, after) =>
    namesAfterHeads(before, after.pages).size > 0 ? update(after, doc => namePagesAfterHeads(before, doc)) : after,
  'last',
);
