import { changedSince } from '../../../core/model/found-on-page.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import { settledHooks } from '../../../core/registries/hooks.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { arrangeGrownTeams } from '../arranging/grown-teams.ts';
import { keepInSight } from '../arranging/in-sight.ts';
import { layoutOrgPage } from '../arranging/layout.ts';
import { layoutTeamsAnew, setSubordinatesHidden } from '../arranging/subordinates.ts';
import { setPositionType } from '../position-type.ts';
import { directReports, headOf, isOrgShape, managerOf, orgPeople, POSITION_TYPES } from '../positions.ts';
import { connectReport, endReport } from '../reporting.ts';
import { type Moved, moveToManagers } from './between-pages.ts';
import { copiesOn, keyOf, pagesOfCharts, personOf } from './moving-people.ts';
import { joinManagers } from './same-managers.ts';
import { syncIdOf } from './sync-id.ts';

/** What an edit of a page says about people whom other pages may show, too. */
interface News {
  page: string;
  /** Who was deleted, by what keeps their copies the same. */
  gone: readonly string[];
  /** Who has another manager now, or has come to one. */
  moved: readonly { id: string; manager: string }[];
  /** Who reports to nobody any more, with the key of the old manager. */
  freed: readonly { id: string; manager: string }[];
  /** Copies that have another type now. */
  retyped: readonly string[];
}

/** Whether an edit may have changed who reports to whom: most don't, and the page needn't be searched. */
function concernsReports(was: Page, now: Page): boolean {
  if (was.shapes === now.shapes) return false;
  const changed = changedSince(was, now) ?? [...new Set([...Object.keys(was.shapes), ...Object.keys(now.shapes)])];
  return [...changed].some(id => {
    const [old, shape] = [was.shapes[id], now.shapes[id]];
    if ((old ?? shape)?.kind === 'line') return old?.conn !== shape?.conn;
    return isOrgShape(old ?? shape) && old?.sol?.org !== shape?.sol?.org;
  });
}

function newsOf(before: Doc, after: Doc, was: Page, now: Page): News {
  const isThere = (page: Page | undefined, syncId: string) =>
    page !== undefined && copiesOn(page).some(id => page.shapes[id]!.sol!.syncId === syncId);
  /** Who is taken to another page is still there. */
  const hasCome = (syncId: string) =>
    after.pages.some(
      page =>
        isThere(page, syncId) &&
        !isThere(
          before.pages.find(({ id }) => id === page.id),
          syncId,
        ),
    );
  const gone = copiesOn(was)
    .filter(id => !now.shapes[id])
    .map(id => was.shapes[id]!.sol!.syncId!)
    .filter(syncId => !isThere(now, syncId) && !hasCome(syncId));

  const moved: News['moved'][number][] = [];
  const freed: News['freed'][number][] = [];
  const people = new Set(orgPeople(now));
  for (const id of people) {
    const [old, manager] = [was.shapes[id] && managerOf(was, id), managerOf(now, id)];
    // Copies come with the managers whom they have.
    const isCopy = !was.shapes[id] && now.shapes[id]!.sol!.syncId !== undefined;
    if (old === manager || isCopy) continue;
    if (manager !== undefined) moved.push({ id, manager });
    else if (old !== undefined && people.has(old)) freed.push({ id, manager: keyOf(now.shapes[old]) });
  }
  const retyped = copiesOn(now).filter(id => was.shapes[id] && was.shapes[id].sol?.org !== now.shapes[id]!.sol!.org);
  return { page: now.id, gone, moved, freed, retyped };
}

/** Takes somebody from a draft page; the team reports to the next one above. */
function removePerson(doc: Doc, page: Page, id: string): void {
  const isHiding = Boolean(plain(page).shapes[id]!.sol!.collapsed);
  if (isHiding) setSubordinatesHidden(page, [id], true);
  const now = plain(page);
  const heir = managerOf(now, id);
  const team = directReports(now, id);
  deleteShapes(page, [id], { ofItself: true });
  for (const report of team) {
    if (heir === undefined) endReport(page, report);
    else connectReport(doc, page, heir, report);
  }
  if (isHiding) setSubordinatesHidden(page, team, false);
  layoutTeamsAnew(doc, page, { before: now });
  arrangeGrownTeams(doc, page, now);
}

/** Who comes to lead the head of a page takes that one's place on others, too; gives who has. */
function replaceHeads(doc: Doc, from: Page, others: readonly Page[], moved: News['moved']): ReadonlySet<string> {
  const replacing = new Set<string>();
  for (const { id } of moved) {
    const head = headOf(from, id);
    for (const page of others) {
      const now = plain(page);
      const [copy, next] = [id, head].map(one => personOf(now, keyOf(from.shapes[one])));
      const above = copy && managerOf(now, copy);
      if (!above || !next || next === above || personOf(from, keyOf(now.shapes[above]))) continue;
      if (managerOf(now, next) !== above) connectReport(doc, page, above, next);
      replacing.add(head);
    }
  }
  return replacing;
}

/** Gives copies on other pages the look of the type that people have now. */
function retype(doc: Doc, from: Page, others: readonly Page[], retyped: readonly string[]): void {
  for (const id of retyped) {
    const type = POSITION_TYPES.find(one => one === from.shapes[id]!.sol!.org);
    for (const page of type ? others : []) {
      const copy = personOf(plain(page), keyOf(from.shapes[id]));
      if (copy === undefined) continue;
      setPositionType(doc, page, copy, type!);
      layoutOrgPage(doc, page);
    }
  }
}

/** Ends reports on other pages as they ended on one, where these show the same manager. */
function free(doc: Doc, from: Page, others: readonly Page[], freed: News['freed']): void {
  for (const { id, manager } of freed) {
    for (const page of others) {
      const now = plain(page);
      const copy = personOf(now, keyOf(from.shapes[id]));
      if (copy === undefined || keyOf(now.shapes[managerOf(now, copy) ?? '']) !== manager) continue;
      endReport(page, copy);
      layoutTeamsAnew(doc, page);
    }
  }
}

function tellOtherPages(before: Doc, doc: Doc, { page: pageId, gone, moved, freed, retyped }: News): void {
  const page = doc.pages.find(({ id }) => id === pageId)!;
  const was = before.pages.find(({ id }) => id === pageId)!;
  const chart = pagesOfCharts(before.pages).get(pageId)!;
  const others = doc.pages.filter(({ id }) => id !== pageId && chart.has(id));
  for (const syncId of gone) {
    for (const other of others) {
      const id = personOf(plain(other), syncId);
      if (id !== undefined) removePerson(doc, other, id);
    }
  }
  for (const { id, manager } of moved) for (const one of [id, manager]) syncIdOf(page, one);
  const now = plain(page);
  retype(doc, now, others, retyped);

  const wasHead = (id: string) => was.shapes[id] !== undefined && managerOf(was, id) === undefined;
  const replacing = replaceHeads(
    doc,
    now,
    others,
    moved.filter(({ id }) => wasHead(id)),
  );
  free(
    doc,
    now,
    others,
    freed.filter(({ id }) => !replacing.has(id)),
  );
  const everywhere = moved.flatMap(({ id, manager }): Moved[] => {
    const [key, boss] = [id, manager].map(one => keyOf(now.shapes[one])) as [string, string];
    const copies = others.flatMap(other => {
      const there = plain(other);
      const copy = personOf(there, key);
      if (copy === undefined) return [];
      // The head of a page stays there, and who has got somebody above whom only this page shows.
      const isHead = managerOf(there, copy) === undefined || wasHead(id);
      return isHead && !personOf(there, boss) ? [] : { page: other.id, shape: copy, manager: boss };
    });
    return [{ page: pageId, shape: id, manager: boss }, ...copies];
  });
  moveToManagers(before, doc, everywhere, { mayChangeHeads: false });
}

// Whoever is moved, added or deleted on a page is so on all that show copies of the same people.
settledHooks.add((before, after) => {
  if (after.pages.every(page => copiesOn(page).length === 0)) return after;
  const news = after.pages.flatMap(now => {
    const was = before.pages.find(({ id }) => id === now.id);
    if (!was || !concernsReports(was, now) || copiesOn(was).length === 0) return [];
    const found = newsOf(before, after, was, now);
    return [found.gone, found.moved, found.freed, found.retyped].some(({ length }) => length > 0) ? found : [];
  });
  const isPageGone = before.pages.some(
    page => copiesOn(page).length > 0 && !after.pages.some(({ id }) => id === page.id),
  );
  if (news.length === 0 && !isPageGone) return after;
  return update(after, doc => {
    for (const one of news) tellOtherPages(before, doc, one);
    joinManagers(before, doc);
    keepInSight(before, doc);
  });
});
