import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { layoutTeamsAnew, setSubordinatesHidden } from '../arranging/subordinates.ts';
import { nameOf } from '../fields.ts';
import { directReports, managerOf, orgPeople } from '../positions.ts';
import { bringToManager, movingIn } from './between-pages.ts';
import { bring, copiesOn, keyOf, type Moving, personOf, remove } from './moving-people.ts';

/** Somebody who has just got a card, by what names people on all pages, with the manager whom the table names. */
export interface Newcomer {
  key: string;
  manager: string;
}

/** Those above somebody who are new as well, and at last the first who isn't. */
function wayUp({ key, manager }: Newcomer, managers: ReadonlyMap<string, string>): readonly string[] {
  const way = new Set([key]);
  for (let above: string | undefined = manager; above && !way.has(above); above = managers.get(above)) way.add(above);
  return [...way].slice(1);
}

/** The pages on which somebody leads a team; where nobody does so, all that show the manager. */
function homesOf({ doc, see }: Moving, manager: string): Page[] {
  const pages = doc.pages.filter(page => personOf(see(page), manager));
  const leading = pages.filter(page => directReports(see(page), personOf(see(page), manager)!).length > 0);
  return leading.length > 0 ? leading : pages;
}

/**
 * The page on which somebody new was drawn says only where the user looked: who has the manager on others goes there, in a
 * draft.
 */
export function settleNewcomers(before: Doc, doc: Doc, pageId: string, newcomers: readonly Newcomer[]): void {
  const moving = movingIn(before, doc, false);
  const { see } = moving;
  const from = doc.pages.find(({ id }) => id === pageId)!;
  const managers = new Map(newcomers.map(({ key, manager }) => [key, manager]));
  const now = see(from);
  const isAlone = orgPeople(now).every(id => managers.has(keyOf(now.shapes[id])));
  const leaving = newcomers
    .map(one => ({ ...one, above: wayUp(one, managers) }))
    .filter(({ above }) => {
      const known = above.at(-1) ?? '';
      return !isAlone && !personOf(now, known) && doc.pages.some(page => personOf(see(page), known));
    })
    // Managers who are new themselves go first.
    .sort((a, b) => a.above.length - b.above.length);
  for (const { key, manager } of leaving) {
    const shape = personOf(now, key)!;
    const homes = homesOf(moving, manager).filter(page => page !== from);
    for (const page of homes) bringToManager(moving, { page: pageId, shape, manager }, [shape], page, now);
  }
  if (leaving.length > 0) {
    remove(
      moving,
      from,
      leaving.map(({ key }) => personOf(now, key)!),
    );
    layoutTeamsAnew(doc, from);
  }
}

/**
 * Brings somebody new to the pages of a draft where people wait for this manager who have none there. A page that is called
 * after somebody who has left gets the new name.
 */
export function bringToTeams(
  before: Doc,
  doc: Doc,
  key: string,
  { isLed, hasLeft }: { isLed: (person: string) => boolean; hasLeft: (name: string) => boolean },
): void {
  const moving = movingIn(before, doc, false);
  const from = doc.pages.find(page => personOf(moving.see(page), key));
  if (!from) return;
  for (const page of doc.pages) {
    const now = moving.see(page);
    const team = copiesOn(now).filter(id => managerOf(now, id) === undefined && isLed(keyOf(now.shapes[id])));
    const [first] = team;
    if (!first || personOf(now, key)) continue;
    const shape = personOf(moving.see(from), key)!;
    const { copies } = bring(moving, from, [shape], page, first);
    const { x, y } = now.shapes[first]!;
    Object.assign(page.shapes[copies.get(shape)!]!, { x, y });
    const name = nameOf(moving.see(from).shapes[shape]!);
    if (hasLeft(now.name.trim()) && !doc.pages.some(other => other.name === name)) page.name = name;
  }
}

/** Whether a colleague hid the team that somebody leads now; nothing when no colleague led it. */
function wasTeamHidden(before: Page, now: Page, id: string): boolean | undefined {
  const led = directReports(now, id).filter(report => {
    const old = before.shapes[report] && managerOf(before, report);
    return old !== undefined && old !== id && old !== managerOf(now, id);
  });
  return led.length > 0 ? led.every(report => before.shapes[report]!.hidden) : undefined;
}

/**
 * Lets an overview in a draft go on being one: a team that has a page of its own is hidden on it, as others are. Who takes
 * over the team of a colleague shows or hides it as that one did `before`.
 */
export function hideOwnTeams(before: Doc, doc: Doc, keys: readonly string[]): void {
  const pages = doc.pages.map(page => plain(page));
  const leads = (page: Page, id: string) => directReports(page, id).some(report => !page.shapes[report]!.hidden);
  const hasOwnPage = (key: string, on: Page) =>
    pages.some(page => {
      const head = page === on ? undefined : personOf(page, key);
      return head !== undefined && managerOf(page, head) === undefined && leads(page, head);
    });
  for (const [at, page] of pages.entries()) {
    const isPart = (id: string) => managerOf(page, id) !== undefined && hasOwnPage(keyOf(page.shapes[id]), page);
    const own = keys.flatMap(key => personOf(page, key) ?? []).filter(id => leads(page, id) && isPart(id));
    const isOverview = !orgPeople(page).some(id => !own.includes(id) && leads(page, id) && isPart(id));
    const was = before.pages.find(({ id }) => id === page.id);
    const hiding = own.filter(id => (was && wasTeamHidden(was, page, id)) ?? isOverview);
    if (hiding.length === 0) continue;
    setSubordinatesHidden(doc.pages[at]!, hiding, false);
    layoutTeamsAnew(doc, doc.pages[at]!);
  }
}
