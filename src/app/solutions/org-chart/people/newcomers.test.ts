/*
 * Tests what happens when a table linked to an org chart gets new people and their rows are made
 * into cards, or dropped on cards that are there. Each test draws a chart from rows, mostly splits
 * it into pages by department, links it and refreshes the table with other rows. The new cards are
 * then made by the commands rowsToShapes and linkRow. Results are mostly compared through seen,
 * which writes every page as a sorted list of "person<manager".
 */
import { beforeEach, expect, test } from 'vitest';
import { boundsOfIds } from '../../../core/model/bounds.ts';
import type { RefreshConflict } from '../../../core/store/state.ts';
import { store } from '../../../core/store/store.ts';
import { faults } from '../../../core/testing/random.ts';
import type { Page, Recordset } from '../../../core/types/index.ts';
import '../../../data/recordsets/commands.ts';
import { openConflicts } from '../../../data/recordsets/open-conflicts.ts';
import '../../../data/recordsets/rows-to-shapes.ts';
import '../../../library/stencils/index.ts';
import '../../../shell/edit/index.ts';
import { run } from '../../../ui/commands.ts';
import '../index.ts';
import { fieldOf, nameOf } from '../fields.ts';
import { managerOf, orgShapes } from '../positions.ts';
import { boss, page, person, select, staffChart, toOwnPages } from '../testing/charts.ts';

// Vitest runs a function returned from beforeEach after the test, so each test ends with a check
// of the page that is open by then.
beforeEach(() => () => expect(faults(page())).toEqual([]));

/** Who is seen on each page, with the manager. */
const seen = () =>
  Object.fromEntries(
    store.doc.pages.map(on => {
      // Somebody without a manager on the page gets an empty name, so the head of a chart reads
      // "Ann<".
      const nameAt = (id: string | undefined) => (id ? nameOf(on.shapes[id]!) : '');
      return [
        on.name,
        orgShapes(on)
          .map(id => `${nameAt(id)}<${nameAt(managerOf(on, id))}`)
          .sort()
          .join(' '),
      ];
    }),
  );
const turnTo = (name: string) => store.setPage(store.doc.pages.find((one: Page) => one.name === name)!.id);
/**
 * The rows go to the command in the order of the table, whatever the order of the numbers given
 * here.
 */
const create = (...numbers: string[]) => {
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  run('rowsToShapes', { rs, rows: rows.filter(({ cells }) => numbers.includes(cells.No!)).map(({ id }) => id) });
};

/**
 * Each row holds a number, a name and the manager's number: Ann leads Bob and Cid, Bob leads Dan
 * and Eve, Cid leads Flo and Gus.
 */
const company = ['1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;3;', '7;Gus;3;'];

/** The company with pages for the departments of Bob and Cid, once its table says something else. */
const refreshed = async (...now: string[]) => {
  const staff = staffChart(...company);
  toOwnPages('Bob', 'Cid');
  await staff.link();
  return { staff, conflicts: await staff.refresh(...now) };
};
const open = (conflicts: readonly RefreshConflict[]) =>
  openConflicts(store.doc, conflicts).map(({ kind, key }) => `${kind} ${key}`);

test('who is new comes to the manager whom the table names, on whatever page the row was made a card', async () => {
  await refreshed(...company, '8;Hal;9;', '9;Ida;4;', '10;Jon;11;');
  turnTo('Cid');
  const before = store.doc;
  // Hal names 9, who is Ida and gets her card in the same run; Ida names 4, who is Dan on the page
  // Bob. So both land there although the page Cid is open. Jon names 11, for whom there is no row,
  // and stays on the open page.
  create('8', '9', '10');
  // Whose manager isn't known works for the head of the page meanwhile, and says who it is all the same.
  expect(seen()).toEqual({
    'Page-1': 'Ann< Bob<Ann Cid<Ann',
    Bob: 'Bob< Dan<Bob Eve<Bob Hal<Ida Ida<Dan',
    Cid: 'Cid< Flo<Cid Gus<Cid Jon<Cid',
  });
  expect(fieldOf(person('Jon'), 'Boss')).toBe('11');
  expect(store.toast?.text).toBe('Hal and Ida are on the page "Bob", where the manager is.');
  const made = store.doc;
  // Dan has a card already. The document must remain the very same object, and only the page turns
  // to where he is. As that adds no step, the single undo below takes back all three new cards.
  create('4');
  expect([store.doc === made, page().name]).toEqual([true, 'Bob']);
  store.undo();
  expect(store.doc).toEqual(before);
});

/**
 * Bob's row 2 is gone, Hal has come as number 8 under Ann, and Dan and Eve name 8 instead of 2.
 */
const replaced = ['1;Ann;;', '8;Hal;1;', '3;Cid;1;', '4;Dan;8;', '5;Eve;8;', '6;Flo;3;', '7;Gus;3;'];
/**
 * The page that was called Bob goes by the name of its new head, Hal.
 */
const after = { 'Page-1': 'Ann< Cid<Ann Hal<Ann', Hal: 'Dan<Hal Eve<Hal Hal<', Cid: 'Cid< Flo<Cid Gus<Cid' };

// Each case gives the page on which Bob is deleted, the page on which Hal's card is made, and
// whether the card is made before Bob is deleted.
test.each([
  ['on the overview', 'Page-1', 'Page-1', false],
  ['on the page of the department', 'Bob', 'Bob', false],
  ['on the page of another department', 'Page-1', 'Cid', false],
  ['before the old one is deleted', 'Bob', 'Bob', true],
])('a new manager leads the team as soon as the card is there, made %s', async (_, deletedOn, madeOn, isFirst) => {
  const { staff, conflicts } = await refreshed(...replaced);
  expect(open(conflicts)).toEqual(['missing 2', 'new Hal', 'manager Dan', 'manager Eve']);
  // The ids are noted first because the page Bob changes its name on the way and could then no
  // longer be found by it.
  const ids = Object.fromEntries(store.doc.pages.map(({ name, id }) => [name, id]));
  const leave = () => {
    store.setPage(ids[deletedOn]!);
    select('Bob');
    run('delete');
  };
  if (!isFirst) leave();
  store.setPage(ids[madeOn]!);
  create('8');
  if (isFirst) leave();
  expect([seen(), open(conflicts)]).toEqual([after, []]);
  // A second refresh with the same rows must find no conflict and leave the chart as it is.
  expect([await staff.refresh(...replaced), seen()]).toEqual([[], after]);
});

test('a row on a card takes the place of who stood there, but of its own manager it is one more report', async () => {
  const { conflicts } = await refreshed(...replaced, '9;Ida;3;');
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  const drop = (number: string, on: string) =>
    run('linkRow', { rs, row: rows.find(({ cells }) => cells.No === number)!.id, shape: person(on).id });
  // Ida's row names 3, who is Cid, so dropping it on him adds a report and he keeps his place.
  // Hal's row names Ann and not Bob, so on Bob's card it replaces him.
  drop('9', 'Cid');
  drop('8', 'Bob');
  expect(store.toast?.text).toBe('Hal took the place of Bob.');
  expect([seen(), open(conflicts)]).toEqual([{ ...after, Cid: 'Cid< Flo<Cid Gus<Cid Ida<Cid' }, []]);
});

test('a team that gets a new manager stands as those of the colleagues do, and pages follow the order of departments', async () => {
  // For manager 2 this gives eleven rows, from "210;P20;2;" to "220;P210;2;".
  const team = (boss: number) => Array.from({ length: 11 }, (_, i) => `${boss}${i + 10};P${boss}${i};${boss};`);
  const rows = ['1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;1;', ...[2, 3, 4].flatMap(team)];
  const staff = staffChart(...rows);
  store.exec('Page', (_, draft) => Object.assign(draft, { w: 11, h: 17 }));
  for (const name of ['Bob', 'Cid', 'Dan']) {
    select(name);
    run('orgLayout', 'vr');
  }
  await staff.link();
  const width = () => boundsOfIds(page(), orgShapes(page()))!.w;
  const before = width();
  // Cid's row becomes "5;Hal;1;", and the rows that end in ";3;" now end in ";5;", so the whole
  // team passes from Cid to Hal.
  await staff.refresh(...rows.map(row => row.replace('3;Cid;1', '5;Hal;1').replace(/;3;$/, ';5;')));
  select('Cid');
  run('delete');
  create('5');
  // Only if Hal's eleven people hang in a column like those of Bob and Dan does the chart keep its
  // width.
  expect([boss('P30'), width()]).toEqual(['Hal', before]);
  toOwnPages('Bob', 'Hal', 'Dan');
  expect(store.doc.pages.map(({ name }) => name)).toEqual(['Page-1', 'Bob', 'Hal', 'Dan']);
});

test('who takes over a team that a page hides or shows does so, too', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Flo;2;', '4;Hal;3;', '5;Ida;3;');
  const first = page().id;
  select('Bob');
  // This gives Bob's team a page of its own but leaves it visible on the first page. Splitting off
  // Flo afterwards does hide her reports there, so the test covers both kinds of page.
  run('orgSyncCopy', { hide: false });
  store.setPage(first);
  toOwnPages('Flo');
  await staff.link();
  await staff.refresh('1;Ann;;', '2;Bob;1;', '6;Jon;2;', '4;Hal;6;', '5;Ida;6;');
  turnTo('Flo');
  create('6');
  // Flo isn't deleted, so she stays beside Jon on all three pages, while Hal and Ida move to him
  // wherever they are shown. Her former page is now called Jon.
  expect(seen()).toEqual({
    'Page-1': 'Ann< Bob<Ann Flo<Bob Jon<Bob',
    Bob: 'Bob< Flo<Bob Hal<Jon Ida<Jon Jon<Bob',
    Jon: 'Flo< Hal<Jon Ida<Jon Jon<',
  });
});
