import { plainTextOf } from '../../../core/model/rich-text.ts';
import { store } from '../../../core/store/store.ts';
import { masterOf } from '../../../core/style/geometry.ts';
import type { Page, Shape } from '../../../core/types/index.ts';
import { compared } from '../../../data/recordsets/auto-link.ts';
import { rowsById } from '../../../data/recordsets/recordset.ts';
import { droppedRowHooks, linkedRowHooks, standingRows } from '../../../data/recordsets/row-homes.ts';
import { listed } from '../../../lib/listed.ts';
import { run } from '../../../ui/commands.ts';
import { goToShape } from '../../../ui/go-to.ts';
import { linesOf, nameOf } from '../fields.ts';
import { pagesOfCharts } from '../pages/moving-people.ts';
import { isOrgShape, masterOfType, orgPeople } from '../positions.ts';
import { managersTold } from './managers-told.ts';
import { followTable } from './refresh-people.ts';

/** The cards of a table's rows on all pages of the open page's chart; those that show come first. */
function cardsOf(rs: string): ReadonlyMap<string, { page: Page; id: string }> {
  const { doc, docPage } = store;
  const chart = pagesOfCharts(doc.pages).get(docPage.id)!;
  const cards = doc.pages
    .filter(({ id }) => chart.has(id))
    .flatMap(page => orgPeople(page).map(id => ({ page, id, shape: page.shapes[id]! })))
    .filter(({ shape }) => shape.dlink?.rs === rs);
  const isHere = ({ page }: { page: Page }) => Number(page === docPage);
  const isSeen = ({ shape }: { shape: Shape }) => Number(!shape.hidden);
  cards.sort((a, b) => isSeen(a) - isSeen(b) || isHere(a) - isHere(b));
  return new Map(cards.map(card => [card.shape.dlink!.row, card]));
}

// One person stands in a chart once, on whatever page: another card would be somebody else with the same name.
standingRows.push(({ id: rs }, rows, master) => {
  const cards = master.sol?.org ? cardsOf(rs) : new Map<string, never>();
  const known = rows.flatMap(({ id }) => cards.get(id) ?? []);
  const [first] = known;
  if (first) {
    const names = listed(known.map(({ page, id }) => nameOf(page.shapes[id]!)));
    if (known.length === rows.length) goToShape(first.page.id, first.id);
    queueMicrotask(() => store.showToast(`${names} ${known.length > 1 ? 'are' : 'is'} in the chart already.`));
  }
  return new Set(rows.flatMap(({ id }) => (cards.has(id) ? id : [])));
});

// A row on the card of the manager whom it names is one more report, as a position that is dropped there.
droppedRowHooks.push((table, row, card) => {
  const cells = rowsById(table).get(row)?.cells;
  const manager = isOrgShape(card) && cells ? managersTold(table).get(row)?.row : undefined;
  if (manager === undefined || card.dlink?.row === row) return false;
  const names = Object.values(rowsById(table).get(manager)!.cells).map(compared);
  const isManager = card.dlink?.rs === table.id ? card.dlink.row === manager : names.includes(compared(nameOf(card)));
  if (!isManager) return false;
  const master = card.dlink ? undefined : masterOfType('Position');
  run('rowsToShapes', { rs: table.id, rows: [row], master, at: { x: card.x, y: card.y + 2 * card.h } });
  return true;
});

/** Whether somebody stood on a card: not a vacancy, nor the words with which it came. */
function hadName(card: Shape): boolean {
  const first = masterOf(store.doc, card)?.text?.split('\n')[0];
  return (
    card.sol?.org !== 'Vacancy' && Boolean(linesOf(card)[0]) && nameOf(card) !== first && plainTextOf(card) !== first
  );
}

// Who takes over a card is told, and those who wait for this manager come.
linkedRowHooks.push((ids, before) => {
  const { docPage } = store;
  const cards = ids.filter(id => isOrgShape(before.shapes[id]) && docPage.shapes[id]?.dlink);
  const { rs } = docPage.shapes[cards[0] ?? '']?.dlink ?? {};
  const table = store.doc.recordsets.find(({ id }) => id === rs);
  if (!table) return;
  const { doc } = store;
  store.exec('Link to Row', draft => void followTable(draft, doc, { old: table, now: table }), { arranges: true });
  const replaced = cards.filter(id => {
    const [was, is] = [before.shapes[id]!, store.docPage.shapes[id]];
    return is && hadName(was) && compared(nameOf(was)) !== compared(nameOf(is));
  });
  if (replaced.length === 0) return;
  const told = replaced.map(
    id => `${nameOf(store.docPage.shapes[id]!)} took the place of ${nameOf(before.shapes[id]!)}`,
  );
  store.showToast(`${listed(told)}.`);
});
