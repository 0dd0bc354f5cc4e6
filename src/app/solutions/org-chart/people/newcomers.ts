/*
 * Places org cards that were just made from table rows under the managers whom the table names.
 * The hook at the end takes those of the new cards that have no manager yet and works in a fixed
 * order: settle brings people to pages and teams, a second command follows the table for their
 * rows and arranges teams, and joinDepartment takes care of who still stands alone. Each step
 * changes the store, so the next one reads it again, and people are passed on by key, since a card
 * may have left the page meanwhile.
 */
import { store } from '../../../core/store/store.ts';
import type { Doc, Page, Recordset } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { madeRowsHooks } from '../../../data/recordsets/row-homes.ts';
import { listed } from '../../../lib/listed.ts';
import { arrangeAsBeforeGrowth } from '../arranging/grown-teams.ts';
import { layoutTeamsAnew } from '../arranging/subordinates.ts';
import { nameOf } from '../fields.ts';
import { departmentHead } from '../pages/department-head.ts';
import { keyOf, keyOfRow, personOf } from '../pages/moving-people.ts';
import { bringToTeams, hideOwnTeams, settleNewcomers } from '../pages/newcomers.ts';
import { allReports, directReports, isOrgShape, managerOf } from '../positions.ts';
import { connectReport } from '../reporting.ts';
import { managersTold } from './managers-told.ts';
import { followTable } from './refresh-people.ts';

const LABEL = 'Add Report';

/** Brings those whom the table has work for somebody on another page to that one, and new managers to their teams. */
function settle(table: Recordset, rows: ReadonlySet<string>): void {
  const told = managersTold(table);
  const keyOfManager = (row: string) => {
    const manager = told.get(row)?.row;
    return manager === undefined ? '' : keyOfRow(table.id, manager);
  };
  const newcomers = [...rows].map(row => ({ key: keyOfRow(table.id, row), manager: keyOfManager(row) }));
  const managers = new Map([...told.keys()].map(row => [keyOfRow(table.id, row), keyOfManager(row)]));
  // A name counts as that of somebody who has left when it equals any trimmed cell of a row that
  // is gone, whatever the column.
  const left = new Set((table.gone ?? []).flatMap(({ cells }) => Object.values(cells).map(cell => cell.trim())));
  const { doc: before, pageId } = store;
  store.exec(
    LABEL,
    doc => {
      settleNewcomers(before, doc, pageId, newcomers);
      for (const { key } of newcomers) {
        const isLed = (person: string) => managers.get(person) === key;
        bringToTeams(before, doc, key, { isLed, hasLeft: name => left.has(name) });
      }
    },
    { arranges: true },
  );
}

/** Lets the teams that new managers lead on a draft page stand as those of all their colleagues do. */
function arrangeAlike(doc: Doc, page: Page, keys: readonly string[]): void {
  const now = plain(page);
  const layoutOf = (id: string) => now.shapes[id]!.sol!.orgLayout;
  const leading = keys
    .flatMap(key => personOf(now, key) ?? [])
    .filter(id => directReports(now, id).length > 1 && managerOf(now, id) !== undefined);
  for (const id of leading) {
    const colleagues = directReports(now, managerOf(now, id)!).filter(
      other => !leading.includes(other) && directReports(now, other).length > 1,
    );
    // Two of the distinct layouts are enough to tell whether the colleagues agree: 'vr' and 'vr'
    // leave one, which the team takes over, while 'vr' and 'h' fill `second` and the team keeps
    // its own.
    const [way, second] = [...new Set(colleagues.map(layoutOf))];
    if (way !== undefined && second === undefined) page.shapes[id]!.sol!.orgLayout = way;
    arrangeAsBeforeGrowth(page, managerOf(now, id)!);
  }
  if (leading.length > 0) layoutTeamsAnew(doc, page);
}

/** Who has no manager on the page of a department works for its head, until the one whom the table names has a card. */
function joinDepartment(table: Recordset, keys: readonly string[]): void {
  const { doc, docPage: now } = store;
  const head = departmentHead(doc, now);
  const people = keys.flatMap(key => personOf(now, key) ?? []);
  const alone = people.filter(id => id !== head && managerOf(now, id) === undefined);
  if (head === undefined || alone.length === 0) return;
  const told = managersTold(table);
  store.exec(
    LABEL,
    (draft, page) => {
      for (const id of alone) {
        // When the head already works somewhere below this person, a line from the head would
        // close a ring. The page is read again for each person, as the lines drawn for those
        // before count too.
        if (allReports(plain(page), id).includes(head)) continue;
        // With reportedTo equal to the manager shown, nextManager doesn't take the head for a
        // choice by hand, so the person can go on to the manager whom the table names once that
        // one has a card.
        if (told.get(now.shapes[id]!.dlink!.row)?.said) page.shapes[id]!.sol!.reportedTo = head;
        connectReport(draft, page, head, id);
      }
      layoutTeamsAnew(draft, page, { fresh: alone });
    },
    { arranges: true },
  );
}

// Who comes from the table reports to the manager whom it names, wherever that one is, and leads those who name the newcomer.
madeRowsHooks.push(ids => {
  const { doc, docPage: now } = store;
  const made = ids.flatMap(id => {
    const shape = now.shapes[id];
    return isOrgShape(shape) && shape.dlink && managerOf(now, id) === undefined ? [shape] : [];
  });
  // The first card's recordset speaks for all of them. With no card left, `rs` is undefined, no
  // table is found and the hook ends.
  const { rs } = made[0]?.dlink ?? {};
  const table = doc.recordsets.find(({ id }) => id === rs);
  if (!table) return;
  const rows = new Set(made.map(({ dlink }) => dlink!.row));
  settle(table, rows);
  const { doc: before } = store;
  const keys = made.map(keyOf);
  store.exec(
    LABEL,
    draft => {
      followTable(draft, before, { old: table, now: table }, rows);
      for (const page of draft.pages) arrangeAlike(draft, page, keys);
      hideOwnTeams(doc, draft, keys);
    },
    { arranges: true },
  );
  joinDepartment(table, keys);

  const gone = made.filter(shape => !personOf(store.docPage, keyOf(shape)));
  // Also true for a page without the card, as there is no `hidden` to read then; that is why
  // `homes` asks personOf first.
  const isSeen = (page: Page, key: string) => page.shapes[personOf(page, key) ?? '']?.hidden === undefined;
  const homes = store.doc.pages.filter(page =>
    gone.some(shape => personOf(page, keyOf(shape)) && isSeen(page, keyOf(shape))),
  );
  if (gone.length === 0) return;
  const [are, pages] = [gone.length > 1 ? 'are' : 'is', homes.length > 1 ? 'pages' : 'page'];
  const on = listed(homes.map(({ name }) => `"${name}"`));
  store.showToast(`${listed(gone.map(nameOf))} ${are} on the ${pages} ${on}, where the manager is.`);
});
