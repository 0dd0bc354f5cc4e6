import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { RefreshConflict } from '../../core/store/state.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rowsById } from '../../data/recordsets/recordset.ts';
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

/**
 * The pages of departments are copies of a part of the chart: who gets a manager of another department goes to that page,
 * with those who report to them, and leaves the one that doesn't show the manager. The head of a page stays. Gives the
 * conflicts that are settled so; where no page says what is right, the user has to.
 */
export function moveToManagers(before: Doc, doc: Doc, moved: readonly Moved[]): ReadonlySet<RefreshConflict> {
  // To look at a whole draft takes its time.
  const seen = new Map<Page, Page>();
  const see = (page: Page) => seen.get(page) ?? seen.set(page, plain(page)).get(page)!;
  const settled = new Set<RefreshConflict>();
  for (const person of moved) {
    const isSettled = moveToManager(before, doc, person, see, page => seen.delete(page));
    if (isSettled && person.conflict) settled.add(person.conflict);
  }
  return settled;
}

function moveToManager(
  before: Doc,
  doc: Doc,
  moved: Moved,
  see: (page: Page) => Page,
  changes: (page: Page) => void,
): boolean {
  const { page: pageId, shape, rs, manager } = moved;
  const from = doc.pages.find(({ id }) => id === pageId)!;
  const now = see(from);
  const { dlink } = now.shapes[shape] ?? {};
  const here = personOf(now, rs, manager);
  if (!dlink || !now.shapes[here ?? shape]!.sol?.syncId) return false;
  const pages = doc.pages.filter(page => personOf(see(page), rs, manager));
  const isShown = (page: Page) => personOf(see(page), rs, dlink.row) !== undefined;
  if (!pages.some(isShown)) return false;
  if (!here && managerOf(now, shape) === undefined) return true;
  if (!here && succeeds(before, doc, now, moved)) {
    changes(from);
    endReport(from, shape);
    hideTeamsAnew(from);
    layoutOrgPage(doc, from);
    return true;
  }

  const team = [shape, ...allReports(now, shape)];
  // As it was before anybody moved: managers may change places, with all their people.
  const hasTeam = ({ id }: Page) => {
    const was = before.pages.find(page => page.id === id)!;
    return directReports(was, personOf(was, rs, manager) ?? '').length > 0;
  };
  const isTeamElsewhere = pages.some(page => isShown(page) && hasTeam(page));
  for (const page of pages.filter(page => !isShown(page))) {
    // A page that shows none of the manager's team ends there.
    if (isTeamElsewhere && !hasTeam(page)) continue;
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
    const boss = personOf(there, rs, manager)!;
    const fresh = coming.map(id => copies.get(id)!);
    sizeAlike(doc, page, there, boss, fresh);
    // Data show where the others' do.
    const { dg } = there.shapes[boss]!;
    for (const id of fresh) {
      if (dg) page.shapes[id]!.dg = dg;
      else if (page.shapes[id]!.dg) delete page.shapes[id]!.dg;
    }
    connectReport(doc, page, boss, copies.get(shape)!);
    // An overview goes on being one, and who has an own page for the team doesn't bring it along.
    const isHidden = (of: Page) => (id: string) => Boolean(of.shapes[id]!.sol?.collapsed);
    if (isHidden(now)(shape) || directReports(there, boss).some(isHidden(there))) {
      setSubordinatesHidden(page, [copies.get(shape)!], false);
    }
    hideTeamsAnew(page);
    layoutOrgPage(doc, page, { fresh, order: behind(there, boss, [copies.get(shape)!]) });
  }
  if (here) return true;
  changes(from);
  deleteShapes(from, [...linesAmong(plain(from), team), ...team], { ofItself: true });
  hideTeamsAnew(from);
  layoutOrgPage(doc, from);
  return true;
}
