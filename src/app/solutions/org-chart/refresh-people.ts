import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import type { RefreshConflict } from '../../core/store/state.ts';
import type { DataRow, Doc, Page, Recordset, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { showLinked } from '../../data/graphics/default-graphic.ts';
import { inShort } from '../../data/recordsets/auto-link.ts';
import { linkRow } from '../../data/recordsets/link-row.ts';
import { type Renewed, rowBefore } from '../../data/recordsets/moved-rows.ts';
import { rowsById } from '../../data/recordsets/recordset.ts';
import { refreshHooks } from '../../data/recordsets/refresh.ts';
import { type Moved, moveToManagers } from './between-pages.ts';
import { cardText, fieldOf, fieldsText, shownFields, withValue } from './fields.ts';
import { layoutOrgPage } from './layout.ts';
import { keyOfRow } from './moving-people.ts';
import { namingsOf, tellsManager } from './naming.ts';
import { filledFields, peopleColumns, withOldColumns } from './people-columns.ts';
import { setPositionType } from './position-type.ts';
import { managerOf, masterOfType, orgPeople, POSITION_TYPES } from './positions.ts';
import { connectReport, endReport } from './reporting.ts';
import { nameManagers } from './reports-to.ts';
import { sizeAlike } from './sizes.ts';
import { hideTeamsAnew } from './subordinates.ts';
import { arrangeTeamsAsBefore } from './taken-over-teams.ts';

const linkedPeople = (page: Page, rs: string): string[] =>
  orgPeople(page).filter(id => page.shapes[id]!.dlink?.rs === rs);

/** The page to which somebody new comes: the first one that shows the row of the manager, else the first one with a chart. */
function homeIn({ pages }: Doc, rs: string): (manager: string | undefined) => string | undefined {
  const charts = pages.flatMap(page => {
    const rows = new Set(linkedPeople(page, rs).map(id => page.shapes[id]!.dlink!.row));
    return rows.size > 0 ? { id: page.id, rows } : [];
  });
  return manager => (charts.find(({ rows }) => rows.has(manager ?? '')) ?? charts[0])?.id;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Whom the table of a position named before it named a manager who isn't on the page; empty for nobody. */
    reportedTo?: string;
  }
}

/** The rows of a table by what a column says, which names each; of two that say the same the first. */
function rowsNamed({ rows }: Recordset, column: string): ReadonlyMap<string, DataRow> {
  const found = new Map<string, DataRow>();
  for (const row of rows) {
    const key = inShort(row.cells[column]);
    if (!found.has(key)) found.set(key, row);
  }
  return found;
}

/** Lets the charts of a draft page say what a table says now of the people who are linked to it. */
function refreshPeople(
  doc: Doc,
  page: Page,
  before: Page,
  renewed: Renewed,
  homeOf: ReturnType<typeof homeIn>,
  movedPeople: Moved[],
  waiting: Map<RefreshConflict, string>,
  table: Recordset,
): RefreshConflict[] {
  const { old, now } = renewed;
  const rowOf = (id: string) => before.shapes[id]?.dlink?.row ?? '';
  const linked = linkedPeople(before, now.id);
  if (linked.length === 0) return [];
  const people = new Map(linked.flatMap(id => [[id, rowBefore(renewed, rowOf(id))] as const]).filter(hasRow));
  const namings = namingsOf(before, linked);
  let columns = peopleColumns(before, people, old, namings);
  if (!columns.reportsTo && namings.length > 0) {
    // The field is left of a column that had another name.
    namings.push(...namingsOf(before, linked, filledFields(before, people.keys(), old)));
    columns = peopleColumns(before, people, old, namings);
  }
  const { name = old.key, title, type, reportsTo, id: idColumn = name } = columns;
  const [oldRows, nowRows] = [rowsNamed(old, idColumn), rowsNamed(now, idColumn)];
  const conflicts: RefreshConflict[] = [];
  const drawn = new Map(linked.map(id => [rowOf(id), id]));
  const fresh: string[] = [];
  const kept: string[] = [];

  for (const row of now.rows) {
    const was = rowsById(old).get(row.id);
    const who = row.cells[name] ?? '';
    if (drawn.has(row.id) || !who || was?.cells[name]) continue;
    const boss = inShort(row.cells[reportsTo ?? '']);
    const manager = boss ? nowRows.get(boss) : undefined;
    if (homeOf(manager?.id) !== page.id) continue;
    if (!was) {
      conflicts.push({ rs: now.id, source: now.name, kind: 'new', key: who });
      continue;
    }
    // The row was there without a name: a vacancy that nobody had drawn.
    const card = placeMaster(doc, page, builtinMaster(masterOfType('Position'))!, 1, 1);
    linkRow(card, table, row.id);
    const [model] = manager ? linked.filter(id => rowOf(id) === manager.id) : [];
    if (model) sizeAlike(doc, page, before, model, [card.id]);
    card.text = fieldsText(plain(card), shownFields(before)) ?? cardText([who]);
    drawn.set(row.id, card.id);
    fresh.push(card.id);
  }
  if (fresh.length > 0) showLinked(doc, page, table, fresh);

  let isMoved = fresh.length > 0;
  for (const [row, id] of drawn) {
    const is = rowsById(now).get(row);
    const was = rowBefore(renewed, row);
    if (!is || !was) continue;
    for (const [field, column] of Object.entries({ Name: name, Title: title, Type: type })) {
      const shape = plain(page.shapes[id]!);
      const [said, says] = [was, is].map(({ cells }) => cells[column ?? ''] ?? '');
      // The table may call it otherwise.
      if (said !== says && fieldOf(shape, field) === said) page.shapes[id]!.data = withValue(shape.data, field, says!);
    }
    if (old !== now) {
      followType(doc, page, id, was.cells[name] !== is.cells[name]);
      // Assistants stand elsewhere than others.
      const isAssistant = ({ shapes }: Page) => shapes[id]?.sol?.org === 'Assistant';
      if (before.shapes[id] && isAssistant(page) !== isAssistant(before)) isMoved = true;
    }
    if (!reportsTo) continue;
    const isFresh = fresh.includes(id);
    const wanted = inShort(is.cells[reportsTo]);
    // A manager who wasn't on the page, or not even in the table, may have come since.
    const isComing = nowRows.has(wanted) && !oldRows.has(wanted);
    const { reportedTo } = before.shapes[id]?.sol ?? {};
    if (reportedTo !== undefined) delete page.shapes[id]!.sol!.reportedTo;
    const last = inShort(was.cells[reportsTo]);
    const told = reportedTo ?? (isComing && last === wanted ? '' : last);
    if (isFresh || wanted !== told) {
      const named = (who: string, rows: typeof nowRows) => (who ? drawn.get(rows.get(who)?.id ?? '') : undefined);
      const [had, manager] = [named(told, oldRows), named(wanted, nowRows)];
      const shown = isFresh ? undefined : managerOf(before, id);
      const isMovedHere = !isFresh && shown !== had && (had !== undefined || !told);
      const about = { rs: now.id, source: now.name, key: is.cells[name] ?? '', shape: id, page: page.id };
      const boss = nowRows.get(wanted)?.id ?? '';
      const moved = { page: page.id, shape: id, manager: keyOfRow(now.id, boss) };
      if (wanted && (!manager || manager === id)) {
        const conflict: RefreshConflict = { ...about, kind: 'manager' };
        conflicts.push(conflict);
        if (boss) waiting.set(conflict, told);
        if (boss && boss !== row && shown === had) movedPeople.push({ ...moved, conflict });
      } else if (manager !== shown && isMovedHere) conflicts.push({ ...about, kind: 'moved' });
      else if (manager !== shown) {
        if (manager) connectReport(doc, page, manager, id);
        else endReport(page, id);
        if (manager && !isFresh) movedPeople.push(moved);
        isMoved = true;
        continue;
      }
    }
    // The chart stays as it is, and so does what the data truly say of it.
    if (!isFresh) kept.push(id);
  }
  for (const way of namings) {
    const truthful = kept.filter(id => tellsManager(before, way, id));
    nameManagers(doc, page, way, truthful, new Set());
  }
  if (isMoved) {
    arrangeTeamsAsBefore(page, before);
    hideTeamsAnew(page);
    layoutOrgPage(doc, page, { fresh });
  }
  return conflicts;
}

const hasRow = (entry: readonly [string, DataRow | undefined]): entry is [string, DataRow] => entry[1] !== undefined;

/** Gives a position the look of its type: the one that its data name now, and an ordinary one to who fills a vacancy. */
function followType(doc: Doc, page: Page, id: string, hasOtherName: boolean): void {
  const shape = plain(page.shapes[id]!);
  const is = shape.sol?.org;
  const said = POSITION_TYPES.find(type => type === fieldOf(shape, 'Type'));
  const type = is === 'Vacancy' && said === 'Vacancy' && hasOtherName ? 'Position' : said;
  if (type && type !== is) setPositionType(doc, page, id, type);
}

/** Whether somebody who has another manager is hidden on a page, and shows on another one. */
function showsElsewhere({ pages }: Doc, { kind, page, shape }: RefreshConflict): boolean {
  const { hidden, dlink } = pages.find(({ id }) => id === page)?.shapes[shape ?? ''] ?? {};
  if (kind !== 'manager' || !hidden || !dlink) return false;
  const isSame = (other: Shape) => !other.hidden && other.dlink?.rs === dlink.rs && other.dlink.row === dlink.row;
  return pages.some(({ shapes }) => Object.values(shapes).some(isSame));
}

refreshHooks.add((draft, doc, renewed) => {
  const homeOf = homeIn(doc, renewed.now.id);
  const moved: Moved[] = [];
  const waiting = new Map<RefreshConflict, string>();
  const known = { ...renewed, now: withOldColumns(renewed) };
  const conflicts = doc.pages.flatMap((page, at) =>
    refreshPeople(draft, draft.pages[at]!, page, known, homeOf, moved, waiting, renewed.now),
  );
  // Who leaves a page takes along how the cards look there.
  const [leaving, others] = [moved.filter(({ conflict }) => conflict), moved.filter(({ conflict }) => !conflict)];
  const settled = moveToManagers(doc, draft, [...leaving, ...others], { mayChangeHeads: true });
  for (const [conflict, told] of waiting) {
    const shape = draft.pages.find(({ id }) => id === conflict.page)?.shapes[conflict.shape!];
    if (shape && !settled.has(conflict)) shape.sol!.reportedTo = told;
  }
  return conflicts.filter(conflict => !settled.has(conflict) && !showsElsewhere(doc, conflict));
});
