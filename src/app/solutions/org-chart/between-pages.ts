import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { RefreshConflict } from '../../core/store/state.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rowsById } from '../../data/recordsets/recordset.ts';
import { linesOf } from './fields.ts';
import { layoutOrgPage } from './layout.ts';
import { allReports, directReports, linesAmong, managerOf, orgPeople } from './positions.ts';
import { connectReport, endReport } from './reporting.ts';
import { behind } from './sibling-order.ts';
import { sizeAlike } from './sizes.ts';
import { hideTeamsAnew, setSubordinatesHidden } from './subordinates.ts';
import { syncIdOf } from './sync-id.ts';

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

/** The people of a draft while they move between its pages. */
interface Moving {
  before: Doc;
  doc: Doc;
  /** A page as it is now: to look at a whole draft takes its time. */
  see(page: Page): Page;
  /** Says that a page is about to change. */
  changes(page: Page): void;
  /** Those who are still to get another manager than the one whom their page shows. */
  waiting: Set<string>;
  /** Pages that are to be laid out in the end. */
  untidy: Set<Page>;
}

const linked = new WeakMap<Page, ReadonlyMap<string, string>>();

/** Who shows the row of a table on a plain page. */
function personOf(page: Page, rs: string, row: string): string | undefined {
  const known =
    linked.get(page) ??
    new Map(
      orgPeople(page)
        .toReversed()
        .flatMap(id => {
          const { dlink } = page.shapes[id]!;
          return dlink ? [[`${dlink.rs} ${dlink.row}`, id] as const] : [];
        }),
    );
  linked.set(page, known);
  return known.get(`${rs} ${row}`);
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

/** Who goes along with somebody: the reports, but for those who get another manager themselves. */
function teamOf({ waiting }: Moving, now: Page, shape: string): string[] {
  const team = new Set([shape]);
  for (const member of team) {
    for (const report of directReports(now, member)) if (!waiting.has(report)) team.add(report);
  }
  return [...team];
}

/** Copies people to another page, where they look like those beside somebody there; gives the copies by their originals. */
function bring({ doc, see, changes }: Moving, from: Page, team: readonly string[], page: Page, model: string) {
  for (const member of team) syncIdOf(from, member);
  changes(from);
  const source = see(from);
  const known = new Set(Object.values(see(page).shapes).flatMap(({ sol }) => sol?.syncId ?? []));
  const coming = team.filter(id => !known.has(source.shapes[id]!.sol!.syncId!));
  const copies = new Map<string, string>();
  changes(page);
  for (const copy of copyShapes(doc, source, page, [...linesAmong(source, coming), ...coming], 0, 0, copies)) {
    const made = page.shapes[copy]!;
    if (made.hidden) delete made.hidden;
    const { hiddenBy: _, collapsed: __, ...sol } = made.sol ?? {};
    made.sol = sol.syncId ? { ...sol, syncKeep: true } : sol;
  }
  const there = plain(page);
  const fresh = coming.map(id => copies.get(id)!);
  sizeAlike(doc, page, there, model, fresh);
  // Data show where the others' do.
  const { dg } = there.shapes[model]!;
  for (const id of fresh) {
    if (dg) page.shapes[id]!.dg = dg;
    else if (page.shapes[id]!.dg) delete page.shapes[id]!.dg;
  }
  return { copies, fresh };
}

/** Takes people from a page; those of them who wait for another manager stay. */
function remove(moving: Moving, page: Page, team: readonly string[]): void {
  const now = moving.see(page);
  moving.changes(page);
  const waiting = team.flatMap(id => directReports(now, id).filter(report => !team.includes(report)));
  for (const report of waiting) endReport(page, report);
  deleteShapes(page, [...linesAmong(plain(page), team), ...team], { ofItself: true });
  moving.changes(page);
}

const keyOf = (shape: Shape | undefined): string => (shape?.dlink ? `${shape.dlink.rs} ${shape.dlink.row}` : '');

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

/** Who leads more than half of a manager's former team now, the successor not counted. */
function heirOf(page: Page, id: string, managers: ReadonlyMap<string, string>): string | undefined {
  const team = directReports(page, id).map(report => keyOf(page.shapes[report]));
  return team
    .map(report => managers.get(report))
    .find(heir => {
      const others = team.filter(report => report !== heir);
      return heir !== undefined && others.filter(report => managers.get(report) === heir).length * 2 > others.length;
    });
}

/**
 * The page of a department belongs to its people: whoever takes the post of their manager comes to them, from the overview
 * or another department, and the old head leaves. So heads may change places.
 */
function changeHeads(moving: Moving, managers: ReadonlyMap<string, string>): void {
  const { before, doc, see, untidy } = moving;
  const heads = before.pages.flatMap(was =>
    orgPeople(was)
      .filter(id => managerOf(was, id) === undefined && directReports(was, id).length > 0)
      .map(id => ({ was, id, key: keyOf(was.shapes[id]), heir: heirOf(was, id, managers) ?? '' })),
  );
  const keepsTeam = (key: string) => heads.some(head => head.key === key && head.heir === key);
  const above = (key: string) => {
    const [rs, row] = key.split(' ') as [string, string];
    return before.pages.map(was => keyOf(was.shapes[managerOf(was, personOf(was, rs, row) ?? '') ?? ''])).find(Boolean);
  };
  const untitled = new Map<Page, string>();
  /** A page that is called after its head goes by the next one's name. */
  const follow = (page: Page, old: Shape, next: Shape) => {
    const [name, now] = [old, next].map(shape => linesOf(shape)[0]);
    if (now && page.name === name) untitled.set(page, now);
  };
  const comers = heads.flatMap(({ was, id, key, heir }) => {
    if (!key || !was.shapes[id]!.sol?.syncId) return [];
    const [rs, row] = heir.split(' ') as [string, string];
    const page = doc.pages.find(one => one.id === was.id)!;
    const now = see(page);
    const known = heir && personOf(now, rs, row);
    const post = above(key);
    const [postRs, postRow] = (post ?? '').split(' ') as [string, string];
    // Who takes the place of the own manager leads more than the people of this page.
    const isHigher =
      post !== managers.get(key) &&
      before.pages.some(one => {
        const old = post && personOf(one, postRs, postRow);
        return old && heirOf(one, old, managers) === key;
      });
    if (isHigher && (known || !heir || heir === key)) {
      const reports = directReports(now, id);
      const leading = reports.filter(report => directReports(now, report).length > 0);
      const staying = leading.length > 0 ? leading : reports;
      if (staying.length > 0) follow(page, now.shapes[id]!, now.shapes[staying[0]!]!);
      remove(moving, page, [id, ...reports.filter(report => !staying.includes(report))]);
      untidy.add(page);
      return [];
    }
    const takesPost = post && (post === managers.get(heir) || (isHigher && managers.get(heir) === key));
    if (!heir || heir === key || known || !takesPost || keepsTeam(heir)) return [];
    const own = heads.find(head => head.key === heir)?.was.id;
    const from = doc.pages.find(one => (own ? one.id === own : personOf(see(one), rs, row)));
    return from ? [{ page, id, key, heir, from, comer: personOf(see(from), rs, row)! }] : [];
  });

  for (const { page, id, from, comer } of comers) {
    const old = see(page).shapes[id]!;
    follow(page, old, see(from).shapes[comer]!);
    const { copies } = bring(moving, from, teamOf(moving, see(from), comer), page, id);
    const head = page.shapes[copies.get(comer)!]!;
    const { orgLayout: _, ...sol } = head.sol!;
    const { orgLayout } = old.sol!;
    Object.assign(head, { x: old.x, y: old.y, sol: { ...sol, ...(orgLayout && { orgLayout }) } });
    untidy.add(page);
  }
  for (const [page, name] of untitled) {
    if (!doc.pages.some(other => !untitled.has(other) && other.name === name)) page.name = name;
  }
  for (const { page, id, key } of comers) {
    const [rs, row] = key.split(' ') as [string, string];
    const [, manager = ''] = managers.get(key)?.split(' ') ?? [];
    const team = teamOf(moving, see(page), id);
    const isGone = !doc.recordsets.some(one => one.id === rs && rowsById(plain(one)).has(row));
    const leads = team.length > 1 && !comers.some(({ heir }) => heir === key);
    if (isGone || leads || personOf(see(page), rs, manager)) continue;
    remove(moving, page, team);
  }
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
