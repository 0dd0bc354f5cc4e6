import type { Page } from '../../../core/types/index.ts';
import { directReports, managerOf, orgPeople } from '../positions.ts';
import { bring, hasLeft, keyOf, type Moving, personOf, remove, teamOf } from './moving-people.ts';
import { heirOf } from './taken-over-teams.ts';

/** Who leads the team now that a manager had on a page, by what names people. */
const successorOf = (page: Page, id: string, managers: ReadonlyMap<string, string>): string | undefined =>
  heirOf(
    directReports(page, id).map(report => keyOf(page.shapes[report])),
    report => managers.get(report),
  );

/**
 * The page of a department belongs to its people: whoever takes the post of their manager comes to them, from the overview
 * or another department, and the old head leaves. So heads may change places.
 */
export function changeHeads(moving: Moving, managers: ReadonlyMap<string, string>): void {
  const { before, doc, see, untidy } = moving;
  const heads = before.pages.flatMap(was =>
    orgPeople(was)
      .filter(id => managerOf(was, id) === undefined && directReports(was, id).length > 0)
      .map(id => ({ was, id, key: keyOf(was.shapes[id]), heir: successorOf(was, id, managers) ?? '' })),
  );
  const keepsTeam = (key: string) => heads.some(head => head.key === key && head.heir === key);
  // Who takes over several departments brings them together on one page: where that one was already, else the first.
  const ownPageOf = (heir: string) => {
    const taken = heads.filter(head => head.heir === heir);
    return (taken.find(({ was }) => personOf(was, heir)) ?? taken[0])?.was;
  };
  const above = (key: string) =>
    before.pages.map(was => keyOf(was.shapes[managerOf(was, personOf(was, key) ?? '') ?? ''])).find(Boolean);
  const comers = heads.flatMap(({ was, id, key, heir }) => {
    if (!key || !was.shapes[id]!.sol?.syncId) return [];
    const page = doc.pages.find(one => one.id === was.id)!;
    const now = see(page);
    const known = heir && personOf(now, heir);
    const post = above(key);
    // Who takes the place of the own manager leads more than the people of this page.
    const isHigher =
      post !== managers.get(key) &&
      before.pages.some(one => {
        const old = post && personOf(one, post);
        return old && successorOf(one, old, managers) === key;
      });
    if (isHigher && (known || !heir || heir === key)) {
      const reports = directReports(now, id);
      const leading = reports.filter(report => directReports(now, report).length > 0);
      const staying = leading.length > 0 ? leading : reports;
      remove(moving, page, [id, ...reports.filter(report => !staying.includes(report))]);
      untidy.add(page);
      return [];
    }
    const takesPost = post && (post === managers.get(heir) || (isHigher && managers.get(heir) === key));
    if (!heir || heir === key || known || !takesPost || keepsTeam(heir) || ownPageOf(heir) !== was) return [];
    const own = heads.find(head => head.key === heir)?.was.id;
    const from = doc.pages.find(one => (own ? one.id === own : personOf(see(one), heir)));
    return from ? [{ page, id, key, heir, from, comer: personOf(see(from), heir)! }] : [];
  });

  for (const { page, id, from, comer } of comers) {
    const old = see(page).shapes[id]!;
    const { copies } = bring(moving, from, teamOf(moving, see(from), comer), page, id);
    const head = page.shapes[copies.get(comer)!]!;
    const { orgLayout: _, ...sol } = head.sol!;
    const { orgLayout } = old.sol!;
    Object.assign(head, { x: old.x, y: old.y, sol: { ...sol, ...(orgLayout && { orgLayout }) } });
    untidy.add(page);
  }
  for (const { page, id, key } of comers) {
    const team = teamOf(moving, see(page), id);
    const leads = team.length > 1 && !comers.some(({ heir }) => heir === key);
    if (hasLeft(doc, see(page).shapes[id]) || leads || personOf(see(page), managers.get(key) ?? '')) continue;
    remove(moving, page, team);
  }
}
