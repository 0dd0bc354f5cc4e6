import type { RefreshConflict } from '../../core/store/state.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rowsById } from '../../data/recordsets/recordset.ts';
import { changeHeads } from './heads-of-pages.ts';
import { layoutOrgPage } from './layout.ts';
import { bring, keyOf, type Moving, personOf, remove, teamOf } from './moving-people.ts';
import { allReports, directReports, managerOf, orgPeople } from './positions.ts';
import { connectReport, endReport } from './reporting.ts';
import { behind } from './sibling-order.ts';
import { hideTeamsAnew, setSubordinatesHidden } from './subordinates.ts';

/** Somebody on a page for whom a table names another manager now, and who may be on the wrong pages. */
export interface Moved {
  page: string;
  shape: string;
  /** The table, and the manager's row in it. */
  rs: string;
  manager: string;
  /** What the user is to be told if no page shows the manager. */
  conflict?: RefreshConflict;
}

/**
 * Whether somebody takes the place of who was at the head of a page: the same manager is theirs now, and that one left the
 * table, or the team.
 */
function succeeds(before: Doc, doc: Doc, now: Page, { page: pageId, shape, rs, manager }: Moved): boolean {
  const from = before.pages.find(({ id }) => id === pageId)!;
  const seen = new Set([shape]);
  let head = shape;
  for (let up = managerOf(from, head); up !== undefined && !seen.has(up); up = managerOf(from, up)) {
    seen.add(up);
    head = up;
  }
  const row = from.shapes[head]?.dlink?.row;
  if (head === shape || !row) return false;
  const hadManager = before.pages.some(page => {
    const above = page.shapes[managerOf(page, personOf(page, rs, row) ?? '') ?? ''];
    return above?.dlink?.row === manager;
  });
  if (!hadManager) return false;
  const isGone = !doc.recordsets.some(one => one.id === rs && rowsById(plain(one)).has(row));
  return isGone || allReports(now, shape).includes(head) || directReports(now, head).every(report => report === shape);
}

/** The managers that the table names now, by the rows of their reports. */
function managersNow({ doc, see }: Moving, moved: readonly Moved[]): ReadonlyMap<string, string> {
  const managers = new Map<string, string>();
  const pages = doc.pages.map(see);
  for (const { page, shape, rs, manager } of moved) {
    managers.set(keyOf(pages.find(({ id }) => id === page)!.shapes[shape]), `${rs} ${manager}`);
  }
  for (const page of pages) {
    for (const id of orgPeople(page)) {
      const [key, above] = [id, managerOf(page, id) ?? ''].map(one => keyOf(page.shapes[one]));
      if (key && above && !managers.has(key!)) managers.set(key, above);
    }
  }
  return managers;
}

/**
 * The pages of departments are copies of a part of the chart: who gets a manager of another department goes to that page,
 * with those who report to them, and leaves the one that doesn't show the manager. The head of a page stays. Gives the
 * conflicts that are settled so; where no page says what is right, the user has to.
 */
export function moveToManagers(before: Doc, doc: Doc, moved: readonly Moved[]): ReadonlySet<RefreshConflict> {
  const settled = new Set<RefreshConflict>();
  if (moved.length === 0) return settled;
  const seen = new Map<Page, Page>();
  const moving: Moving = {
    before,
    doc,
    see: page => seen.get(page) ?? seen.set(page, plain(page)).get(page)!,
    changes: page => seen.delete(page),
    waiting: new Set(moved.flatMap(({ shape, conflict }) => (conflict ? shape : []))),
    untidy: new Set(),
  };
  const managers = managersNow(moving, moved);
  const depth = ({ rs, manager }: Moved) => {
    const above = new Set<string>();
    for (let up: string | undefined = `${rs} ${manager}`; up && !above.has(up); up = managers.get(up)) above.add(up);
    return above.size;
  };
  const depths = new Map(moved.map(person => [person, depth(person)]));
  changeHeads(moving, managers);
  // Managers first: their people find them where they are then.
  for (const person of moved.toSorted((a, b) => depths.get(a)! - depths.get(b)!)) {
    const isSettled = moveToManager(moving, person);
    if (isSettled && person.conflict) settled.add(person.conflict);
  }
  for (const page of moving.untidy) {
    hideTeamsAnew(page);
    layoutOrgPage(doc, page);
  }
  return settled;
}

function moveToManager(moving: Moving, moved: Moved): boolean {
  const { before, doc, see, changes, waiting, untidy } = moving;
  const { page: pageId, shape, rs, manager, conflict } = moved;
  const from = doc.pages.find(({ id }) => id === pageId)!;
  const now = see(from);
  // The old head of the page has left it.
  if (!now.shapes[shape]) return true;
  const { dlink } = now.shapes[shape];
  const here = personOf(now, rs, manager);
  if (!dlink || !now.shapes[here ?? shape]!.sol?.syncId) return false;
  const pages = doc.pages.filter(page => personOf(see(page), rs, manager));
  const isShown = (page: Page) => personOf(see(page), rs, dlink.row) !== undefined;
  if (!pages.some(isShown)) return false;
  const pageBefore = (id: string) => before.pages.find(page => page.id === id)!;
  if (!here && managerOf(pageBefore(pageId), shape) === undefined) return true;
  if (conflict) waiting.delete(shape);
  if (!here && succeeds(before, doc, now, moved)) {
    changes(from);
    endReport(from, shape);
    hideTeamsAnew(from);
    layoutOrgPage(doc, from);
    return true;
  }
  if (here && conflict && managerOf(now, shape) !== here) {
    // The manager came to the page after the others.
    changes(from);
    connectReport(doc, from, here, shape);
    untidy.add(from);
  }

  const team = teamOf(moving, see(from), shape);
  // As it was before anybody moved: managers may change places, with all their people.
  const hasTeam = ({ id }: Page) => {
    const was = pageBefore(id);
    const boss = personOf(was, rs, manager);
    return boss === undefined || directReports(was, boss).length > 0;
  };
  const isTeamElsewhere = pages.some(page => isShown(page) && hasTeam(page));
  for (const page of pages.filter(page => !isShown(page))) {
    // A page that shows none of the manager's team ends there.
    if (isTeamElsewhere && !hasTeam(page)) continue;
    const boss = personOf(see(page), rs, manager)!;
    const { copies, fresh } = bring(moving, from, team, page, boss);
    const there = plain(page);
    connectReport(doc, page, boss, copies.get(shape)!);
    // An overview goes on being one, and who has an own page for the team doesn't bring it along.
    const isHidden = (of: Page) => (id: string) => Boolean(of.shapes[id]!.sol?.collapsed);
    const isOnOwnPage = doc.pages.some(other => {
      const shown = see(other);
      const reports = other === page ? [] : directReports(shown, personOf(shown, rs, dlink.row) ?? '');
      return reports.some(id => !shown.shapes[id]!.hidden);
    });
    if ((isHidden(now)(shape) && isOnOwnPage) || directReports(there, boss).some(isHidden(there))) {
      setSubordinatesHidden(page, [copies.get(shape)!], false);
    }
    hideTeamsAnew(page);
    layoutOrgPage(doc, page, { fresh, order: behind(there, boss, [copies.get(shape)!]) });
  }
  if (here) return true;
  remove(moving, from, team);
  hideTeamsAnew(from);
  layoutOrgPage(doc, from);
  return true;
}
