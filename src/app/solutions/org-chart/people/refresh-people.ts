import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import type { RefreshConflict } from '../../../core/store/state.ts';
import type { DataRow, Doc, Page, Recordset } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { showLinked } from '../../../data/graphics/default-graphic.ts';
import { linkRow } from '../../../data/recordsets/link-row.ts';
import { type Renewed, rowBefore } from '../../../data/recordsets/moved-rows.ts';
import { rowsById } from '../../../data/recordsets/recordset.ts';
import { refreshHooks } from '../../../data/recordsets/refresh.ts';
import { arrangeGrownTeams } from '../arranging/grown-teams.ts';
import { keepInSight } from '../arranging/in-sight.ts';
import { layoutTeamsAnew } from '../arranging/subordinates.ts';
import { cardText, fieldOf, fieldsText, shownFields, withValue } from '../fields.ts';
import { type Moved, moveToManagers } from '../pages/between-pages.ts';
import { keyOf, pagesOfCharts, personOf } from '../pages/moving-people.ts';
import { joinManagers } from '../pages/same-managers.ts';
import { arrangeTeamsAsBefore } from '../pages/taken-over-teams.ts';
import { setPositionType } from '../position-type.ts';
import { allReports, managerOf, masterOfType, orgPeople, POSITION_TYPES } from '../positions.ts';
import { connectReport, endReport } from '../reporting.ts';
import { sizeAlike } from '../sizes.ts';
import { namePagesAfterHeads } from './names-of-pages.ts';
import { tellsManager } from './naming.ts';
import { NOBODY, nextManager } from './next-manager.ts';
import { withOldColumns } from './people-columns.ts';
import { type PeopleTable, peopleTable } from './people-table.ts';
import { nameManagers } from './reports-to.ts';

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

/** What the pages of a drawing learn together from a table. */
interface Refresh {
  doc: Doc;
  renewed: Renewed;
  /** The table as it is in the drawing. */
  table: Recordset;
  homeOf: ReturnType<typeof homeIn>;
  /** The rows that any page shows. */
  everywhere: ReadonlySet<string>;
  /** How each page with people of the table knows it. */
  tables: ReadonlyMap<string, PeopleTable>;
  /** Rows that the user has just made cards: the table alone says where these people belong. */
  made: ReadonlySet<string>;
  /** People whose managers may be on other pages. */
  moved: Moved[];
  /** Where people had been until the table named managers who have no card here yet. */
  waiting: Map<RefreshConflict, string>;
}

/** Lets the charts of a draft page say what a table says now of the people who are linked to it. */
function refreshPage(refresh: Refresh, page: Page, before: Page): RefreshConflict[] {
  const { doc, renewed, everywhere, made, moved, waiting } = refresh;
  const table = refresh.tables.get(before.id);
  if (!table) return [];
  const { drawn, fresh, conflicts } = drawNewcomers(refresh, page, before, table);

  let isMoved = fresh.length > 0;
  const kept: string[] = [];
  const refusing: { id: string; manager: string; conflict: RefreshConflict | undefined }[] = [];
  for (const [row, id] of drawn) {
    const [was, is] = [rowBefore(renewed, row), rowsById(renewed.now).get(row)];
    if (!was || !is) continue;
    if (followFields(refresh, page, before, table, id, was, is)) isMoved = true;
    if (!table.managers) continue;
    const person = { id, row, isFresh: fresh.includes(id) || (made.has(row) && managerOf(before, id) === undefined) };
    const step = nextManager(renewed.now, before, table, drawn, everywhere, person);
    if (before.shapes[id]?.sol?.reportedTo !== undefined) delete page.shapes[id]!.sol!.reportedTo;
    conflicts.push(...[step.conflict, step.namesakes].filter(conflict => conflict !== undefined));
    if (step.conflict && step.waits !== undefined) waiting.set(step.conflict, step.waits);
    if (step.moved) moved.push(step.moved);
    if (step.refused !== undefined) refusing.push({ id, manager: step.refused, conflict: step.conflict });
    if (step.manager === undefined) {
      // The chart stays as it is, and so does what the data truly say of it.
      if (!person.isFresh) kept.push(id);
      continue;
    }
    report(doc, page, id, step.manager);
    isMoved = true;
  }
  // Who was moved by hand to somebody who comes to work for that one can't stay there.
  for (const { id, manager, conflict } of refusing) {
    if (!isInRing(plain(page), id)) continue;
    report(doc, page, id, manager);
    if (conflict) conflicts.splice(conflicts.indexOf(conflict), 1);
    isMoved = true;
  }

  for (const way of table.namings) {
    const truthful = kept.filter(id => tellsManager(before, way, id));
    nameManagers(doc, page, way, truthful, new Set());
  }
  if (isMoved) {
    arrangeTeamsAsBefore(page, before);
    layoutTeamsAnew(doc, page, { fresh });
    arrangeGrownTeams(doc, page, before);
  }
  return conflicts;
}

/** Makes somebody on a draft page report to a manager, or to nobody. */
function report(doc: Doc, page: Page, id: string, manager: string): void {
  if (manager === NOBODY) endReport(page, id);
  else connectReport(doc, page, manager, id);
}

/** Whether somebody is the own manager's manager, at whatever level. */
const isInRing = (page: Page, id: string): boolean => allReports(page, id).includes(managerOf(page, id) ?? '');

/** Draws those who have filled vacancies that nobody had drawn, and tells who is new; gives the cards of all by their rows. */
function drawNewcomers(
  { doc, renewed, table: recordset, homeOf }: Refresh,
  page: Page,
  before: Page,
  { rows, columns, managers }: PeopleTable,
) {
  const { old, now } = renewed;
  const drawn = new Map([...rows].map(([id, row]) => [row, id]));
  const fresh: string[] = [];
  const conflicts: RefreshConflict[] = [];
  for (const row of now.rows) {
    const was = rowsById(old).get(row.id);
    const who = row.cells[columns.name] ?? '';
    if (drawn.has(row.id) || !who || was?.cells[columns.name]) continue;
    const manager = managers?.is.get(row.id)?.row;
    if (homeOf(manager) !== page.id) continue;
    if (!was) {
      conflicts.push({ rs: now.id, source: now.name, kind: 'new', key: who, row: row.id });
      continue;
    }
    const card = placeMaster(doc, page, builtinMaster(masterOfType('Position'))!, 1, 1);
    linkRow(card, recordset, row.id);
    const model = [...rows].find(([, other]) => other === manager)?.[0];
    if (model) sizeAlike(doc, page, before, model, [card.id]);
    card.text = fieldsText(plain(card), shownFields(before)) ?? cardText([who]);
    drawn.set(row.id, card.id);
    fresh.push(card.id);
  }
  if (fresh.length > 0) showLinked(doc, page, recordset, fresh);
  return { drawn, fresh, conflicts };
}

/** Gives a card the name, title and type of its row, whatever the columns are called; tells whether it belongs elsewhere now. */
function followFields(
  { doc, renewed }: Refresh,
  page: Page,
  before: Page,
  { columns: { name, title, type } }: PeopleTable,
  id: string,
  was: DataRow,
  is: DataRow,
): boolean {
  for (const [field, column] of Object.entries({ Name: name, Title: title, Type: type })) {
    const shape = plain(page.shapes[id]!);
    const [said, says] = [was, is].map(({ cells }) => cells[column ?? ''] ?? '');
    if (said !== says && fieldOf(shape, field) === said) page.shapes[id]!.data = withValue(shape.data, field, says!);
  }
  if (renewed.old === renewed.now) return false;
  followType(doc, page, id, was.cells[name] !== is.cells[name]);
  // Assistants stand elsewhere than others.
  const isAssistant = ({ shapes }: Page) => shapes[id]?.sol?.org === 'Assistant';
  return before.shapes[id] !== undefined && isAssistant(page) !== isAssistant(before);
}

/** Gives a position the look of its type: the one that its data name now, and an ordinary one to who fills a vacancy. */
function followType(doc: Doc, page: Page, id: string, hasOtherName: boolean): void {
  const shape = plain(page.shapes[id]!);
  const is = shape.sol?.org;
  const said = POSITION_TYPES.find(type => type === fieldOf(shape, 'Type'));
  const type = is === 'Vacancy' && said === 'Vacancy' && hasOtherName ? 'Position' : said;
  if (type && type !== is) setPositionType(doc, page, id, type);
}

/** Gives a function that tells which conflicts are none any more: some page shows those people under their managers. */
function followers(draft: Doc, moved: readonly Moved[]): (now: Doc) => ReadonlySet<RefreshConflict | undefined> {
  const pageOf = (id: string) => plain(draft.pages.find(page => page.id === id)!);
  const people = moved.map(one => ({ ...one, person: keyOf(pageOf(one.page).shapes[one.shape]) }));
  return now => {
    const pages = now.pages.map(page => plain(page));
    const charts = pagesOfCharts(pages);
    const isUnder = (page: Page, person: string, manager: string) =>
      keyOf(page.shapes[managerOf(page, personOf(page, person) ?? '') ?? '']) === manager;
    const done = people.filter(({ page, person, manager }) =>
      pages.some(one => charts.get(page)!.has(one.id) && isUnder(one, person, manager)),
    );
    return new Set(done.map(({ conflict }) => conflict));
  };
}

/** Somebody who has just come to other pages, with a team, waits there too for the manager whom the table names. */
function waitOnOtherPages(doc: Doc, draft: Doc, person: string): void {
  if (!person) return;
  for (const page of draft.pages) {
    const now = plain(page);
    const id = personOf(now, person);
    const isNew = id !== undefined && !doc.pages.some(before => before.id === page.id && before.shapes[id]);
    if (isNew) page.shapes[id]!.sol!.reportedTo = managerOf(now, id) ?? NOBODY;
  }
}

/**
 * How each page with people of a table knows it. The page of a department may have nobody left who tells which column names the
 * managers: it is read as on the other pages of the chart.
 */
export function tablesOf(doc: Doc, renewed: Renewed): ReadonlyMap<string, PeopleTable> {
  const tables = new Map(
    doc.pages.flatMap(page => {
      const linked = linkedPeople(page, renewed.now.id);
      return linked.length > 0 ? [[page.id, peopleTable(page, linked, renewed)] as const] : [];
    }),
  );
  const charts = pagesOfCharts(doc.pages);
  return new Map(
    [...tables].map(([id, table]) => {
      if (table.managers) return [id, table];
      const other = [...tables].find(([other, { managers }]) => managers && charts.get(id)!.has(other))?.[1];
      return [id, other ? { ...other, rows: table.rows } : table];
    }),
  );
}

/**
 * Lets the charts of a draft say what a table says now of the people who are linked to it; `made` names rows that have just
 * become cards.
 */
export function followTable(
  draft: Doc,
  doc: Doc,
  given: Renewed,
  made: ReadonlySet<string> = new Set(),
): RefreshConflict[] {
  const renewed = { ...given, now: withOldColumns(given) };
  const refresh: Refresh = {
    doc: draft,
    renewed,
    table: given.now,
    homeOf: homeIn(doc, given.now.id),
    everywhere: new Set(
      doc.pages.flatMap(page => linkedPeople(page, given.now.id).map(id => page.shapes[id]!.dlink!.row)),
    ),
    tables: tablesOf(doc, renewed),
    made,
    moved: [],
    waiting: new Map(),
  };
  const conflicts = doc.pages.flatMap((page, at) => refreshPage(refresh, draft.pages[at]!, page));
  // Who leaves a page takes along how the cards look there.
  const { moved, waiting } = refresh;
  const [leaving, others] = [moved.filter(({ conflict }) => conflict), moved.filter(({ conflict }) => !conflict)];
  const follows = followers(draft, leaving);
  moveToManagers(doc, draft, [...leaving, ...others], { mayChangeHeads: true });
  joinManagers(doc, draft);
  const settled = follows(draft);
  for (const [conflict, manager] of waiting) {
    const page = draft.pages.find(({ id }) => id === conflict.page);
    const shape = page?.shapes[conflict.shape!];
    if (!shape || settled.has(conflict)) continue;
    shape.sol!.reportedTo = manager;
    waitOnOtherPages(doc, draft, keyOf(plain(page!).shapes[shape.id]));
  }
  keepInSight(doc, draft);
  namePagesAfterHeads(doc, draft);
  return conflicts.filter(conflict => !settled.has(conflict));
}

refreshHooks.add((draft, doc, renewed) => followTable(draft, doc, renewed));
