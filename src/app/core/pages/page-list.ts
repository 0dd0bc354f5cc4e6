import { newId } from '../../lib/ids.ts';
import { noteCopiedPage } from '../model/copied.ts';
import { newPage } from '../model/create.ts';
import { printSheetSize } from '../model/paper.ts';
import type { Doc, Page } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { redirectFormulas } from './copied-formulas.ts';
import { copyRecords } from './copy.ts';

/** Whether a page is one of the drawing's own: no background, and no master that is being edited. */
export const isForeground = (page: Page): boolean => !page.bg && !page.masterEdit;

const MASTER = 'Master: ';

/** The name of the page on which a master is edited, and the master's name from that of the page. */
export const masterPageName = (name: string): string => MASTER + name;
export const editedMasterName = ({ name }: Pick<Page, 'name'>): string =>
  (name.startsWith(MASTER) ? name.slice(MASTER.length) : name).trim();

/**
 * The page that a link inside the drawing names: by its name, which a shape's may follow behind "/", or by its id. A name
 * may hold "/" itself.
 */
export function linkedPage(pages: readonly Page[], link: string): Page | undefined {
  const named = (text: string) => {
    const wanted = text.trim();
    const name = wanted.toLowerCase();
    return pages.find(page => page.name.trim().toLowerCase() === name) ?? pages.find(page => page.id === wanted);
  };
  return named(link) ?? named(link.split('/')[0]!);
}

export interface AddPageOptions {
  name?: string;
  /** A background page. */
  bg?: boolean;
  /** The page whose contents the new one gets. */
  copyFrom?: Page;
  /** The page grows around its shapes, as for a chart of any size; without it one grows if the page before it does. */
  grows?: boolean;
}

/** Adds a page to a draft document behind the page of the given id, a background page behind all others. */
export function addPage(
  doc: Doc,
  after: string | null,
  { name, bg = false, copyFrom, grows }: AddPageOptions = {},
): Page {
  const like = copyFrom ?? doc.pages.find(({ id }) => id === after) ?? doc.pages[0];
  // A page that has grown around its shapes doesn't make the next one larger, and one that fits its drawing is no paper.
  const isFitted = !copyFrom && like?.fitted !== undefined;
  const size = (!copyFrom && !bg && like?.autoBase) || (isFitted && printSheetSize(like)) || like;
  const alike = doc.pages.filter(other => Boolean(other.bg) === bg).length;
  const page = newPage(doc, name ?? freePageName(doc, alike + 1, number => `${bg ? 'Background' : 'Page'}-${number}`), {
    bg,
    ...(like && {
      w: size!.w,
      h: size!.h,
      units: like.units,
      layout: deepCopy(like.layout ?? {}),
      ...(like.scale && { scale: deepCopy(like.scale) }),
      ...(like.print && { print: deepCopy(like.print) }),
      ...(like.theme && { theme: deepCopy(like.theme) }),
      ...(!bg && { autoSize: grows ?? (isFitted || like.autoSize), ...(like.backPage && { backPage: like.backPage }) }),
    }),
  });
  if (copyFrom) {
    page.layers = deepCopy(copyFrom.layers);
    page.guides = deepCopy(copyFrom.guides).map(guide => ({ ...guide, id: newId('gd') }));
    if (copyFrom.fill) page.fill = copyFrom.fill;
    for (const key of ['fx', 'user', 'cells', 'data'] as const) {
      if (copyFrom[key]) Object.assign(page, { [key]: deepCopy(copyFrom[key]) });
    }
    const newIds = new Map<string, string>();
    page.root.push(...copyRecords(doc, copyFrom, page, copyFrom.root, newIds));
    noteCopiedPage(page);
    redirectFormulas(page, copyFrom, newIds, () => false);
    const order = copyFrom.readingOrder?.flatMap(id => newIds.get(id) ?? []);
    if (order) page.readingOrder = order;
  }
  const isBefore = (other: Page) => (after === null ? !other.bg : other.id === after);
  const foreground = doc.pages.filter(other => !other.bg);
  const background = doc.pages.filter(other => other.bg);
  if (bg) background.push(page);
  else foreground.splice(foreground.findLastIndex(isBefore) + 1 || foreground.length, 0, page);
  doc.pages = [...foreground, ...background];
  return doc.pages.find(({ id }) => id === page.id)!;
}

/** The first name that no page has yet in any case of its letters, of those for the numbers from one on. */
export function freePageName(doc: Doc, first: number, nameOf: (number: number) => string): string {
  const taken = new Set(doc.pages.map(page => page.name.toLowerCase()));
  let number = first;
  while (taken.has(nameOf(number).toLowerCase())) number++;
  return nameOf(number);
}

/** Removes a page of a draft document; false, and nothing done, for the last foreground page. */
export function removePage(doc: Doc, id: string): boolean {
  const page = doc.pages.find(other => other.id === id);
  if (!page?.bg && doc.pages.filter(other => !other.bg).length < 2) return false;
  if (page) doc.pages.splice(doc.pages.indexOf(page), 1);
  for (const other of doc.pages) if (other.backPage === id) delete other.backPage;
  return true;
}

/** Why a page can't go by a typed name, if so. */
export function pageNameProblem({ pages }: Pick<Doc, 'pages'>, id: string, typed: string): string | undefined {
  const name = typed.trim();
  if (!name) return 'A page needs a name.';
  const isTaken = pages.some(page => page.id !== id && page.name.toLowerCase() === name.toLowerCase());
  return isTaken ? `There's already a page named "${name}".` : undefined;
}
