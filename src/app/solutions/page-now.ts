import type { Page } from '../core/types/index.ts';
import { plain } from '../core/update.ts';

/**
 * A draft page as plain records while hooks run on it. `base` is the page as the edit left it; the shapes in `changed`
 * are read from the draft, since other hooks may have moved them.
 */
export function pageNow(base: Page, page: Page, changed: Iterable<string>): Page {
  const shapes = { ...base.shapes };
  for (const id of changed) if (shapes[id]) shapes[id] = plain(page.shapes[id]!);
  return { ...base, shapes };
}
