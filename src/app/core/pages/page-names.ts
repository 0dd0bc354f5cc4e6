import type { Doc, Hyperlink, Page } from '../types/index.ts';
import { update } from '../update.ts';
import { linkedPage } from './page-list.ts';

/** Makes links inside a drawing lead where they led before an edit gave pages other names. */
export function followPageNames(before: Doc, after: Doc): Doc {
  const names = renamed(before.pages, after.pages);
  if (names.size === 0) return after;
  return update(after, draft => {
    for (const [at, { shapes }] of after.pages.entries()) {
      for (const [id, { links = [] }] of Object.entries(shapes)) {
        for (const [i, link] of links.entries()) {
          const changes = renamedLink(before.pages, names, link);
          if (changes) Object.assign(draft.pages[at]!.shapes[id]!.links![i]!, changes);
        }
      }
    }
  });
}

/** New names by the ids of their pages. */
function renamed(before: readonly Page[], after: readonly Page[]): Map<string, string> {
  const names = new Map<string, string>();
  if (before === after) return names;
  const old = new Map(before.map(({ id, name }) => [id, name]));
  for (const { id, name } of after) if ((old.get(id) ?? name) !== name) names.set(id, name);
  return names;
}

function renamedLink(
  pages: readonly Page[],
  names: ReadonlyMap<string, string>,
  { address, sub, desc }: Hyperlink,
): Partial<Hyperlink> | undefined {
  // Behind the address of a file stands a page of that one.
  const page = sub && !address ? linkedPage(pages, sub) : undefined;
  const name = page && names.get(page.id);
  if (name === undefined || sub!.trim().startsWith(page!.id)) return undefined;
  const isWhole = sub!.trim().toLowerCase() === page!.name.trim().toLowerCase();
  return {
    sub: isWhole ? name : name + sub!.slice(sub!.indexOf('/')),
    ...(desc === page!.name && { desc: name }),
  };
}
