import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { textOn } from './fields.ts';
import { directReports, isOrgShape, linesAmong, orgPeople } from './positions.ts';
import { endReport } from './reporting.ts';
import { sizeAlike } from './sizes.ts';
import { syncIdOf } from './sync-id.ts';

/** The people of a draft while they move between its pages. */
export interface Moving {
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
export function personOf(page: Page, rs: string, row: string): string | undefined {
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

/** Who goes along with somebody: the reports, but for those who get another manager themselves. */
export function teamOf({ waiting }: Moving, now: Page, shape: string): string[] {
  const team = new Set([shape]);
  for (const member of team) {
    for (const report of directReports(now, member)) if (!waiting.has(report)) team.add(report);
  }
  return [...team];
}

/** Copies people to another page, where they look like those beside somebody there; gives the copies by their originals. */
export function bring({ doc, see, changes }: Moving, from: Page, team: readonly string[], page: Page, model: string) {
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
    if (isOrgShape(made)) made.text = textOn(page, source, plain(made));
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
export function remove(moving: Moving, page: Page, team: readonly string[]): void {
  const now = moving.see(page);
  moving.changes(page);
  const waiting = team.flatMap(id => directReports(now, id).filter(report => !team.includes(report)));
  for (const report of waiting) endReport(page, report);
  deleteShapes(page, [...linesAmong(plain(page), team), ...team], { ofItself: true });
  moving.changes(page);
}

export const keyOf = (shape: Shape | undefined): string => (shape?.dlink ? `${shape.dlink.rs} ${shape.dlink.row}` : '');
