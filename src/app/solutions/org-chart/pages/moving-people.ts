import { idsOfKind } from '../../../core/model/found-on-page.ts';
import { copyShapes } from '../../../core/pages/copy.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { rowsById } from '../../../data/recordsets/recordset.ts';
import { textOn } from '../fields.ts';
import { directReports, isOrgShape, linesAmong, orgPeople } from '../positions.ts';
import { endReport } from '../reporting.ts';
import { sizeAlike } from '../sizes.ts';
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
  /** The pages that belong together, by each of them. */
  charts: ReadonlyMap<string, ReadonlySet<string>>;
  /** Whether the pages of departments may get other heads. */
  mayChangeHeads: boolean;
}

/** The pages of a drawing that show copies of each other's people, as one chart; each page belongs to one. */
export function pagesOfCharts(pages: readonly Page[]): ReadonlyMap<string, ReadonlySet<string>> {
  const charts = new Map<string, Set<string>>();
  const first = new Map<string, string>();
  for (const page of pages) {
    charts.set(page.id, new Set([page.id]));
    for (const id of copiesOn(page)) {
      const { syncId } = page.shapes[id]!.sol!;
      const other = first.get(syncId!);
      if (other === undefined) first.set(syncId!, page.id);
      const [one, two] = [charts.get(other ?? page.id)!, charts.get(page.id)!];
      if (one === two) continue;
      for (const member of two) charts.set(member, one.add(member));
    }
  }
  return charts;
}

/** The positions of a plain page that are kept the same as those on other pages. */
export const copiesOn = idsOfKind(shape => isOrgShape(shape) && shape.sol.syncId !== undefined);

export const keyOfRow = (rs: string, row: string): string => `${rs} ${row}`;

/** What names somebody on all pages: the row of a table, else what keeps the copies of a card in step. */
export const keyOf = (shape: Shape | undefined): string =>
  shape?.dlink ? keyOfRow(shape.dlink.rs, shape.dlink.row) : (shape?.sol?.syncId ?? '');

const known = new WeakMap<Page, ReadonlyMap<string, string>>();

/** The card of somebody on a plain page. */
export function personOf(page: Page, key: string): string | undefined {
  const people =
    known.get(page) ??
    new Map(
      orgPeople(page)
        .toReversed()
        .flatMap(id => {
          const { [id]: shape } = page.shapes;
          return [keyOf(shape), shape!.sol!.syncId ?? ''].filter(Boolean).map(one => [one, id] as const);
        }),
    );
  known.set(page, people);
  return people.get(key);
}

/** Whether somebody was linked to a table that doesn't have the person any more. */
export function hasLeft(doc: Doc, shape: Shape | undefined): boolean {
  const recordset = shape?.dlink && doc.recordsets.find(({ id }) => id === shape.dlink!.rs);
  return recordset !== undefined && !rowsById(plain(recordset)).has(shape!.dlink!.row);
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
    // As a line of its own it finds its way here: the original may not have followed its people yet.
    if (made.conn) page.shapes[copy] = { ...made, conn: { ...made.conn } };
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
