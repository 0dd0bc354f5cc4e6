import { topAncestor } from '../../../core/model/tree.ts';
import { recalcHooks, renderExtensions } from '../../../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { allReports, directReports, isOrgShape, managerOf } from '../positions.ts';
import { framesOn } from './frames.ts';
import { layoutOrgPage, type OrgLayoutOptions } from './layout.ts';

/** Shows what a manager's team was hidden with, on a draft page. */
function show(page: Page, now: Page, manager: string): void {
  for (const id in now.shapes) if (now.shapes[id]!.sol?.hiddenBy === manager) reappear(page.shapes[id]!);
  const { sol } = page.shapes[manager]!;
  if (sol?.collapsed !== undefined) delete sol.collapsed;
}

function reappear(shape: Shape): void {
  if (shape.hidden) delete shape.hidden;
  const { hiddenBy, ...kept } = shape.sol ?? {};
  if (Object.keys(kept).length > 0) shape.sol = kept;
  else if (shape.sol) delete shape.sol;
}

function hide(page: Page, now: Page, manager: string): void {
  const team = allReports(now, manager).filter(id => !now.shapes[id]!.hidden);
  if (team.length === 0) return;
  const isIn = new Set(team);
  for (const { id, people } of framesOn(now)) if ([...people].every(one => isIn.has(one))) isIn.add(id);
  for (const { id, kind, conn, hidden } of Object.values(now.shapes)) {
    const isGlued =
      kind === 'line' && !hidden && [conn?.begin, conn?.end].some(end => end && isIn.has(topAncestor(now, end.shape)));
    if (!isGlued && !isIn.has(id)) continue;
    const shape = page.shapes[id]!;
    shape.hidden = true;
    shape.sol = { ...shape.sol, hiddenBy: manager };
  }
  const shape = page.shapes[manager]!;
  shape.sol = { ...shape.sol, collapsed: team.length };
}

/** Shows or hides all below managers of a draft page; each the other way when `isShown` isn't given. */
export function setSubordinatesHidden(page: Page, managers: readonly string[], isShown?: boolean): void {
  for (const id of managers) {
    const now = plain(page);
    const manager = now.shapes[id];
    if (!isOrgShape(manager)) continue;
    if (isShown ?? Boolean(manager.sol.collapsed)) show(page, now, id);
    else hide(page, now, id);
  }
}

/**
 * Lets the managers of a draft page whose teams are hidden hide those that they have now. Who comes out of a hidden team
 * shows, but not the own team: a page that gives an overview goes on doing so.
 */
function hideTeamsAnew(page: Page): void {
  const now = plain(page);
  const managers = Object.keys(now.shapes).filter(id => isOrgShape(now.shapes[id]) && now.shapes[id].sol.collapsed);
  // Who is below another one hides the own team first.
  const size = new Map(managers.map(id => [id, allReports(now, id).length]));
  setSubordinatesHidden(page, managers, true);
  setSubordinatesHidden(
    page,
    managers.sort((a, b) => size.get(a)! - size.get(b)!),
    false,
  );
  const after = plain(page);
  const isOut = (id: string | undefined) =>
    id !== undefined && now.shapes[id]?.sol?.hiddenBy !== undefined && !after.shapes[id]!.hidden;
  // Who comes out to lead others that showed goes on showing them.
  const hides = (id: string) => isOut(id) && directReports(after, id).every(report => now.shapes[report]?.hidden);
  const out = Object.keys(now.shapes).filter(id => isOrgShape(after.shapes[id]) && hides(id));
  setSubordinatesHidden(
    page,
    out.filter(id => !hides(managerOf(after, id) ?? '') && !after.shapes[id]!.sol?.collapsed),
    false,
  );
}

/** Lays out the charts of a draft page on which people have other managers now. */
export function layoutTeamsAnew(doc: Doc, page: Page, options?: OrgLayoutOptions): void {
  hideTeamsAnew(page);
  layoutOrgPage(doc, page, options);
}

// The count of the hidden people stands under their manager.
renderExtensions.reach.push((_doc, _page, shape) =>
  shape.sol?.collapsed && isOrgShape(shape) ? { x: 0, y: shape.h, w: shape.w, h: 0.22 } : undefined,
);

/**
 * A hidden team whose manager is deleted shows again, without the teams below that other pages show; a copy that came
 * without its team counts nobody.
 */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  if (!before) return;
  const freed = new Set<string>();
  for (const id of changed) {
    const was = before.shapes[id]?.sol;
    if (was?.hiddenBy) {
      const shape = page.shapes[id];
      if (!shape?.hidden || shape.sol?.hiddenBy) continue;
      reappear(shape);
      if (isOrgShape(plain(shape))) freed.add(id);
    } else if (!before.shapes[id] && typeof base.shapes[id]?.sol?.collapsed === 'number') {
      dropCount(page, base, id);
    }
  }
  if (freed.size === 0) return;
  const now = plain(page);
  const isCopy = (id: string) => now.shapes[id]!.sol?.syncId !== undefined;
  const leading = [...freed].filter(id => !freed.has(managerOf(now, id) ?? '') && !now.shapes[id]!.sol?.collapsed);
  setSubordinatesHidden(
    page,
    leading.filter(id => allReports(now, id).every(isCopy)),
    false,
  );
  layoutOrgPage(doc, page);
  const after = plain(page);
  for (const id in after.shapes) if (after.shapes[id] !== now.shapes[id]) changed.add(id);
});

function dropCount(page: Page, { shapes }: Page, id: string): void {
  if (!isOrgShape(shapes[id])) return;
  for (const other in shapes) if (shapes[other]!.sol?.hiddenBy === id) return;
  delete page.shapes[id]!.sol!.collapsed;
}
