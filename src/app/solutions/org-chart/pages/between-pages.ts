import type { RefreshConflict } from '../../../core/store/state.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { behind } from '../arranging/sibling-order.ts';
import { layoutTeamsAnew, setSubordinatesHidden } from '../arranging/subordinates.ts';
import { allReports, directReports, headOf, managerOf, orgPeople } from '../positions.ts';
import { connectReport, endReport } from '../reporting.ts';
import { changeHeads } from './heads-of-pages.ts';
import { bring, hasLeft, keyOf, type Moving, pagesOfCharts, personOf, remove, teamOf } from './moving-people.ts';

/** Somebody on a page who has another manager now, and who may be on the wrong pages. */
export interface Moved {
  page: string;
  shape: string;
  /** What names the manager on all pages. */
  manager: string;
  /** What the user is to be told if no page shows the manager. */
  conflict?: RefreshConflict;
}

const pageOf = ({ pages }: Doc, id: string): Page | undefined => pages.find(page => page.id === id);

/**
 * Whether somebody takes the place of who was at the head of a page: the same manager is theirs now, and that one left the
 * table, or the team.
 */
function succeeds(before: Doc, doc: Doc, now: Page, { page: pageId, shape, manager }: Moved): boolean {
  const from = pageOf(before, pageId)!;
  const head = headOf(from, shape);
  const key = keyOf(from.shapes[head]);
  if (head === shape || !key) return false;
  const hadManager = before.pages.some(
    page => keyOf(page.shapes[managerOf(page, personOf(page, key) ?? '') ?? '']) === manager,
  );
  if (!hadManager) return false;
  return (
    hasLeft(doc, from.shapes[head]) ||
    allReports(now, shape).includes(head) ||
    directReports(now, head).every(report => report === shape)
  );
}

/** The managers that people have now, by what names both. */
function managersNow({ doc, see }: Moving, moved: readonly Moved[]): ReadonlyMap<string, string> {
  const managers = new Map<string, string>();
  const pages = doc.pages.map(see);
  for (const { page, shape, manager } of moved) {
    managers.set(keyOf(pages.find(({ id }) => id === page)!.shapes[shape]), manager);
  }
  for (const page of pages) {
    for (const id of orgPeople(page)) {
      const [key, above] = [id, managerOf(page, id) ?? ''].map(one => keyOf(page.shapes[one]));
      if (key && above && !managers.has(key!)) managers.set(key, above);
    }
  }
  return managers;
}

/** The people of a draft, of whom some are about to move. */
export function movingIn(
  before: Doc,
  doc: Doc,
  mayChangeHeads: boolean,
  isWaiting: (see: Moving['see']) => ReadonlySet<string> = () => new Set(),
): Moving {
  const seen = new Map<Page, Page>();
  const see = (page: Page) => seen.get(page) ?? seen.set(page, plain(page)).get(page)!;
  return {
    before,
    doc,
    see,
    changes: page => seen.delete(page),
    waiting: new Set(isWaiting(see)),
    untidy: new Set(),
    charts: pagesOfCharts(doc.pages.map(see)),
    mayChangeHeads,
  };
}

/**
 * The pages of departments are copies of a part of the chart: who gets a manager of another department goes to that page,
 * with those who report to them, and leaves the one that doesn't show the manager. The head of a page stays, unless heads
 * may change.
 */
export function moveToManagers(
  before: Doc,
  doc: Doc,
  moved: readonly Moved[],
  { mayChangeHeads }: { mayChangeHeads: boolean },
): void {
  if (moved.length === 0) return;
  // Whose new manager has no card yet stays with the old one, wherever that one goes.
  const waitingAmong = (see: Moving['see']) => {
    const isWaiting = ({ page, shape, manager }: Moved) => {
      const now = see(pageOf(doc, page)!);
      const isElsewhere = keyOf(now.shapes[managerOf(now, shape) ?? '']) !== manager;
      return isElsewhere && doc.pages.some(one => personOf(see(one), manager) !== undefined);
    };
    return new Set(moved.filter(isWaiting).map(({ shape }) => shape));
  };
  const moving = movingIn(before, doc, mayChangeHeads, waitingAmong);
  const managers = managersNow(moving, moved);
  const depth = ({ manager }: Moved) => {
    const above = new Set<string>();
    for (let up: string | undefined = manager; up && !above.has(up); up = managers.get(up)) above.add(up);
    return above.size;
  };
  const depths = new Map(moved.map(person => [person, depth(person)]));
  if (mayChangeHeads) changeHeads(moving, managers);
  // Managers first: their people find them where they are then.
  for (const person of moved.toSorted((a, b) => depths.get(a)! - depths.get(b)!)) moveToManager(moving, person);
  for (const page of moving.untidy) {
    layoutTeamsAnew(doc, page);
  }
}

function moveToManager(moving: Moving, moved: Moved): void {
  const { before, doc, see, changes, charts, waiting, untidy, mayChangeHeads } = moving;
  const { page: pageId, shape, manager } = moved;
  const from = pageOf(doc, pageId)!;
  const now = see(from);
  // The old head of the page has left it.
  if (!now.shapes[shape]) return;
  const key = keyOf(now.shapes[shape]);
  const here = personOf(now, manager);
  if (!now.shapes[here ?? shape]!.sol?.syncId) return;
  const chart = charts.get(pageId)!;
  const pages = doc.pages.filter(page => chart.has(page.id) && personOf(see(page), manager));
  const isShown = (page: Page) => page === from || personOf(see(page), key) !== undefined;
  if (!pages.some(isShown)) return;
  const pageBefore = (id: string) => pageOf(before, id) ?? now;
  if (!here && managerOf(pageBefore(pageId), shape) === undefined) return;
  waiting.delete(shape);
  if (!here && mayChangeHeads && succeeds(before, doc, now, moved)) {
    changes(from);
    endReport(from, shape);
    layoutTeamsAnew(doc, from);
    return;
  }
  if (here && managerOf(now, shape) !== here) {
    // The manager came to the page after the others, or another page says so.
    changes(from);
    connectReport(doc, from, here, shape);
    untidy.add(from);
  }

  const team = teamOf(moving, see(from), shape);
  // As it was before anybody moved: managers may change places, with all their people.
  const hasTeam = ({ id }: Page) => {
    const was = pageBefore(id);
    const boss = personOf(was, manager);
    return boss === undefined || directReports(was, boss).length > 0;
  };
  const isTeamElsewhere = pages.some(page => isShown(page) && hasTeam(page));
  for (const page of pages.filter(page => !isShown(page))) {
    // A page that shows none of the manager's team ends there.
    if (!isTeamElsewhere || hasTeam(page)) bringToManager(moving, moved, team, page, now);
  }
  if (here) return;
  remove(moving, from, team);
  layoutTeamsAnew(doc, from);
}

/** Brings somebody and the team to a page that shows the manager. `now` is the page where they are, as it was. */
export function bringToManager(
  moving: Moving,
  { page: pageId, shape, manager }: Moved,
  team: readonly string[],
  page: Page,
  now: Page,
): void {
  const { doc, see } = moving;
  const boss = personOf(see(page), manager)!;
  const { copies, fresh } = bring(moving, pageOf(doc, pageId)!, team, page, boss);
  const there = plain(page);
  const copy = copies.get(shape)!;
  connectReport(doc, page, boss, copy);
  // Who only waits with the manager does so on this page, too.
  const { reportedTo } = now.shapes[shape]!.sol!;
  if (reportedTo !== undefined && reportedTo === managerOf(now, shape)) page.shapes[copy]!.sol!.reportedTo = boss;
  // An overview goes on being one, and who has an own page for the team doesn't bring it along.
  const isHidden = (of: Page) => (id: string) => Boolean(of.shapes[id]!.sol?.collapsed);
  const isOnOwnPage = doc.pages.some(other => {
    const shown = see(other);
    const card = other === page ? undefined : personOf(shown, keyOf(now.shapes[shape]));
    const hasTeam = card !== undefined && directReports(shown, card).some(id => !shown.shapes[id]!.hidden);
    return hasTeam && (isHidden(now)(shape) || managerOf(shown, card) === undefined);
  });
  if (isOnOwnPage || directReports(there, boss).some(isHidden(there))) setSubordinatesHidden(page, [copy], false);
  layoutTeamsAnew(doc, page, { fresh, order: behind(there, boss, [copy]) });
}
