import { otherPagesHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { plain, update } from '../../core/update.ts';
import { linesOf, nameOf } from './fields.ts';
import { directReports } from './positions.ts';
import { chartHeads } from './sibling-order.ts';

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
  if (was.shapes === now.shapes || was.name !== now.name) return undefined;
  const called = [nameOf, (shape: Page['shapes'][string]) => linesOf(shape)[0]!];
  for (const id of chartHeads(was)) {
    const way = called.find(read => read(was.shapes[id]!) === now.name.trim());
    const head = way && headNow(now, id);
    if (head !== undefined) return way!(now.shapes[head]!);
  }
  return undefined;
}

/** Gives pages of a draft that are called after the head of their chart that one's new name, or the next head's. */
export function namePagesAfterHeads(before: Doc, doc: Doc): void {
  const names = new Map<string, string>();
  for (const page of doc.pages) {
    const was = before.pages.find(({ id }) => id === page.id);
    const name = was && nameNow(was, plain(page));
    if (name && name !== page.name) names.set(page.id, name);
  }
  for (const page of doc.pages) {
    const name = names.get(page.id);
    if (name && !doc.pages.some(other => !names.has(other.id) && other.name === name)) page.name = name;
  }
}

otherPagesHooks.add((before, after) => update(after, doc => namePagesAfterHeads(before, doc)), 'last');
