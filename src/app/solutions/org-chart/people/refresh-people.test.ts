/*
 * Runs charts against tables that change and checks who reports to whom, on which page, and what
 * the user is told. staffChart draws people from rows such as '2;Bob;1;', which give number, name,
 * the manager's number and the type; link then ties the cards to a table, refresh reads new rows
 * and gives back the conflicts, and callColumns changes the header for the refreshes that follow.
 * The order matters, since a refresh compares with the table as it was read last. All tests share
 * one store, and each begins by drawing a new chart there.
 */
import { beforeEach, expect, test } from 'vitest';
import { rectInside, rectsIntersect } from '../../../core/geometry/rect.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { store } from '../../../core/store/store.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import { faults } from '../../../core/testing/random.ts';
import type { Page, Recordset, Shape } from '../../../core/types/index.ts';
import '../../../library/stencils/index.ts';
import '../../../shell/edit/index.ts';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { importTable } from '../../../data/recordsets/import-table.ts';
import { openConflicts } from '../../../data/recordsets/open-conflicts.ts';
import { refreshData } from '../../../data/recordsets/refresh.ts';
import '../../../data/recordsets/commands.ts';
import '../../../data/recordsets/rows-to-shapes.ts';
import { setBridge } from '../../../lib/bridge.ts';
import { bytesOfText } from '../../../lib/zip.ts';
import { extrasBounds } from '../../../render/extras-bounds.ts';
import { run } from '../../../ui/commands.ts';
import '../index.ts';
import { fieldOf, nameOf, withValue } from '../fields.ts';
import { isOrgShape, managerOf, orgShapes } from '../positions.ts';
import { connectReport } from '../reporting.ts';
import { shrink } from '../sizes.ts';
import { boss, chart, names, overlaps, page, person, select, staffChart, toOwnPages } from '../testing/charts.ts';
import { compareOrg, orgRecords } from './compare.ts';
import { orgFromRows } from './from-rows.ts';
import { makeOrgChart } from './make-chart.ts';

// Vitest calls the function that a beforeEach hook returns once the test is over. So each test
// also ends with a check that the page it left open has no faults.
beforeEach(() => () => expect(faults(page())).toEqual([]));

test('who stands in a table twice, such as with two posts, leaves all others with their managers', async () => {
  const table = ['1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;1;', '6;Flo;5;', '3;Cid;5;'];
  const staff = staffChart(...table);
  // Who has no manager gives undefined as the id, which finds no shape; the empty object then
  // makes the name '' instead of an error.
  const managers = () => orgShapes(page()).map(id => nameOf(page().shapes[managerOf(page(), id)!] ?? ({} as Shape)));
  store.undo();
  // The chart is drawn again by orgFromRows, which is told the columns of names and managers but
  // not that of the numbers. It has to find that one itself, although 3 stands there twice.
  const rows = ['No;Employee;Boss;Type', ...table].map(row => row.split(';'));
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows, { name: 1, reportsTo: 2 }), { arranges: true });
  expect(managers()).toEqual(['', 'Ann', 'Bob', 'Bob', 'Ann', 'Eve', 'Eve']);
  await staff.link();
  // Only Dan's row changes, from 2 to 5, so only the fourth entry may go from Bob to Eve. Both
  // cards of Cid, third and seventh, have to keep their different managers.
  expect(await staff.refresh(...table.map(row => row.replace('4;Dan;2', '4;Dan;5')))).toEqual([]);
  expect(managers()).toEqual(['', 'Ann', 'Bob', 'Eve', 'Ann', 'Eve', 'Eve']);
});

test('a chart goes on following a table whose columns have other names now', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;');
  await staff.link();
  const shown = () =>
    orgShapes(page()).map(id => {
      const boss = page().shapes[managerOf(page(), id) ?? ''];
      return `${nameOf(page().shapes[id]!)}<${boss ? nameOf(boss) : ''}`;
    });
  staff.callColumns('Staff;Full name;Head;Type');
  expect(await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;4;', '4;Dan;1;')).toEqual([]);
  // Fields without a value are left out, such as the empty Type. The others carry the new headers
  // as labels, and Head already holds the 4 of this refresh.
  expect(person('Cid').data!.flatMap(({ label, value }) => (value ? `${label}: ${value}` : []))).toEqual([
    'Name: Cid',
    'Staff: 3',
    'Full name: Cid',
    'Head: 4',
  ]);
  expect(shown()).toEqual(['Ann<', 'Bob<Ann', 'Cid<Dan', 'Dan<Ann']);
  expect(await staff.refresh('1;Ann;;', '2;Rob;1;', '3;Cid;2;', '4;Dan;2;')).toEqual([]);
  expect(shown()).toEqual(['Ann<', 'Rob<Ann', 'Cid<Rob', 'Dan<Rob']);
  // Each round starts from the chart that the round before has left. The first four change the
  // headers and the way numbers are written at once, 1 to 01 or back. In the last one Room
  // replaces Head, so no column names managers, and 7 and 8 are nobody's number: all stay as the
  // fourth round put them.
  for (const [columns, rows, people] of [
    [
      'No;Employee;Boss;Type',
      ['01;Ann;;', '02;Rob;01;', '03;Cid;04;', '04;Dan;02;'],
      ['Ann<', 'Rob<Ann', 'Cid<Dan', 'Dan<Rob'],
    ],
    [
      'Staff;Full name;Head;Type',
      ['1;Ann;;', '2;Rob;1;', '3;Cid;2;', '4;Dan;2;'],
      ['Ann<', 'Rob<Ann', 'Cid<Rob', 'Dan<Rob'],
    ],
    [
      'Code;Who;Lead;Type',
      ['01;Ann;;', '02;Rob;01;', '03;Cid;02;', '04;Dan;01;'],
      ['Ann<', 'Rob<Ann', 'Cid<Rob', 'Dan<Ann'],
    ],
    [
      'Staff;Full name;Head;Type',
      ['1;Ann;;', '2;Rob;1;', '3;Cid;2;', '4;Dan;2;'],
      ['Ann<', 'Rob<Ann', 'Cid<Rob', 'Dan<Rob'],
    ],
    [
      'Staff;Full name;Room;Type',
      ['1;Ann;7;', '2;Rob;7;', '3;Cid;8;', '4;Dan;8;'],
      ['Ann<', 'Rob<Ann', 'Cid<Rob', 'Dan<Rob'],
    ],
  ] as const) {
    staff.callColumns(columns);
    await staff.refresh(...rows);
    expect(shown()).toEqual(people);
  }
});

test('a card that was typed is linked to the row that says the same of the person, among namesakes and vacancies', async () => {
  chart('Ann Lee', 'Ann Lee<Ann Lee', 'Open<Ann Lee', 'Bob', 'Cid', 'Dan', 'Eve');
  const [boss, nurse, open] = orgShapes(page()) as [string, string, string];
  const say = (id: string, title: string) => {
    store.exec('Type', (_, draft) => {
      draft.shapes[id]!.data = withValue(draft.shapes[id]!.data, 'Title', title);
    });
  };
  say(boss, 'Manager');
  say(nurse, 'Nurse');
  say(open, 'Nurse');
  // Names alone would fit two rows for Ann Lee and two for Open. The double space and the capitals
  // check that such differences in writing don't keep a card from its row.
  const rows = [
    'Person;Function',
    'Ann Lee;Manager',
    'Ann  Lee;Nurse',
    'Open;Cook',
    'OPEN;Nurse',
    'Bob;',
    'Cid;',
    'Dan;',
    'Eve;',
  ].map(row => row.split(';'));
  await importTable({ name: 'ward', rows }, { source: '', link: true });
  // Rows are counted from r1 without the header. The title decides: the nurse goes with r2, and
  // the open post with r4, because r3 has the same name but says Cook.
  expect([boss, nurse, open].map(id => page().shapes[id]!.dlink?.row)).toEqual(['r1', 'r2', 'r4']);
});

test('who comes from a row of the table has the name, type and size there, and so has who takes a card over', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;');
  await staff.link();
  run('orgOptions', { w: 1, h: 0.5 });
  await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;Vacancy', '5;Eve;2;');
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  run('rowsToShapes', { rs, rows: [rows[3]!.id], at: { x: 20, y: 20 } });
  // The width of 1 comes from orgOptions above, and the master from Vacancy in the Type column,
  // though the row has a person's name.
  expect([person('Dan').master, person('Dan').w, plainTextOf(person('Dan'))]).toEqual(['org.vacancy', 1, 'Dan']);
  const { id } = person('Cid');
  // Cid's card is given Eve's row: it keeps its id but has to show her name, both as a field and
  // as text. One undo takes back the link and the text together.
  run('linkRow', { rs, row: rows[4]!.id, shape: id });
  expect([nameOf(page().shapes[id]!), plainTextOf(page().shapes[id]!)]).toEqual(['Eve', 'Eve']);
  store.undo();
  expect(plainTextOf(page().shapes[id]!)).toBe('Cid');
  staff.callColumns('No;Name;Boss;Type');
  await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;Vacancy', '5;Eve;2;', '6;Flo;2;Manager');
  // The rows taken above are those of the earlier table and end with Eve. Flo's row exists only in
  // the table as it is now, so it is read from the store again.
  run('rowsToShapes', { rs, rows: [store.doc.recordsets[0]!.rows[5]!.id], at: { x: 20, y: 10 } });
  expect([person('Flo').master, person('Flo').w, plainTextOf(person('Flo'))]).toEqual(['org.manager', 1, 'Flo']);
});

test('people of the table who are dropped on free paper report to the managers whom it names, on every page', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;3;');
  await staff.link();
  const { pageId } = store;
  select('Bob');
  run('orgSyncCopy', { hide: true });
  const fresh = ['5;Eve;3;', '6;Flo;9;', '7;Gus;8;', '8;Hal;1;', '9;Ida;3;'];
  const conflicts = await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;3;', ...fresh);
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  // Takes the numbers of people, which begin at 1, while the array begins at 0.
  const drop = (...places: number[]) =>
    run('rowsToShapes', { rs, rows: places.map(at => rows[at - 1]!.id), at: { x: person('Bob').x, y: 6 } });
  // Eve's manager Cid is on this page. Flo names 9, who is Ida and has no card yet, so Flo goes to
  // Bob for now.
  drop(5, 6);
  // The head of the department leads who has no manager there.
  expect([boss('Eve'), boss('Flo'), overlaps()]).toEqual(['Cid', 'Bob', []]);
  const department = store.pageId;
  store.setPage(pageId);
  // Gus works for Hal, who comes in the same drop and stands after him in the table, so managers
  // have to be found among the newcomers as well. Ida goes to Cid, whose card is hidden here, and
  // so she isn't among the names.
  drop(7, 8, 9);
  expect([names(), boss('Gus'), boss('Hal'), overlaps()]).toEqual([['Ann', 'Bob', 'Gus', 'Hal'], 'Hal', 'Ann', []]);
  // The overview hides Ida's team.
  store.setPage(department);
  expect([boss('Ida'), overlaps()]).toEqual(['Cid', []]);
  // The refresh gave five conflicts, as many as there were new rows. With a card for each of them,
  // none is open any more.
  expect([conflicts.length, openConflicts(store.doc, conflicts)]).toEqual([5, []]);
});

test('who gets a new manager goes to that one as soon as the manager has a card', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;1;');
  await staff.link();
  const now = ['1;Ann;;', '2;Bob;6;', '3;Cid;6;', '4;Dan;2;', '5;Eve;1;', '6;Flo;1;'];
  const told = [
    { kind: 'manager', key: 'Bob' },
    { kind: 'manager', key: 'Cid' },
  ];
  // Bob and Cid now name 6, who has a row but no card. Each of them gives a conflict of the kind
  // 'manager' and goes on working for Ann.
  expect(await staff.refresh(...now)).toMatchObject([{ kind: 'new', key: 'Flo' }, ...told]);
  // The same rows once more: Flo's row is no longer new, but Bob and Cid still wait for a manager
  // without a card and are told again.
  expect(await staff.refresh(...now)).toMatchObject(told);
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  run('rowsToShapes', { rs, rows: [rows[5]!.id], master: 'org.position', at: { x: 20, y: 20 } });
  expect([boss('Flo'), boss('Bob'), boss('Cid')]).toEqual(['Ann', 'Flo', 'Flo']);
  // The manager comes first in connectReport, so this puts Cid under Eve by hand, against the
  // table, which still names Flo.
  store.exec('Move', (doc, page) => connectReport(doc, page, person('Eve').id, person('Cid').id));
  expect(await staff.refresh(...now)).toEqual([]);
  expect([boss('Bob'), boss('Cid'), boss('Dan')]).toEqual(['Flo', 'Eve', 'Bob']);
  // `$&` is the digit that was found, so '2;Bob;6;' becomes '002;Bob;006;'. The rows have to be
  // known as the same ones, or everybody would count as missing and new, and Cid's move by hand
  // would be lost.
  const zeros = now.map(row => row.replace(/\d/g, '00$&'));
  expect(await staff.refresh(...zeros)).toEqual([]);
  expect(boss('Cid')).toBe('Eve');
});

test('managers are found by numbers that have lost their zeros, and who comes back after columns were renamed is known', async () => {
  const staff = staffChart('01;Ann;;', '02;Bob;1;', '03;Cid;2;', '04;Dan;2;');
  expect(['Bob', 'Cid', 'Dan'].map(boss)).toEqual(['Ann', 'Bob', 'Bob']);
  await staff.link();
  // Cid's row goes away while the columns still have their first names. The card stays, and in
  // both rounds below it has to be reported as missing under its number as it was last written,
  // 03.
  await staff.refresh('01;Ann;;', '02;Bob;1;', '04;Dan;2;');
  for (const names of ['Staff;Full name;Head;Type', 'Code;Who;Lead;Type']) {
    staff.callColumns(names);
    const missing = (await staff.refresh('01;Ann;;', '02;Bob;1;', '04;Dan;2;')).filter(
      ({ kind }) => kind === 'missing',
    );
    expect(missing).toMatchObject([{ key: '03' }]);
  }
  // The header is still the one of the second round, so Cid's row comes back under names that the
  // table didn't have when it was lost. No conflict means that the row was matched with the
  // waiting card rather than taken for a new person.
  expect(await staff.refresh('01;Ann;;', '02;Bob;1;', '03;Cid;2;', '04;Dan;2;')).toEqual([]);
  expect(boss('Cid')).toBe('Bob');
});

test('who has left is named on the page that shows the card, and deleted there no longer counted on the overview', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;4;', '6;Flo;1;');
  await staff.link();
  const { pageId } = store;
  select('Bob');
  run('orgSyncCopy', { hide: true });
  const conflicts = await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '5;Eve;2;', '6;Flo;1;');
  // Dan has a card on both pages, but it is hidden on the overview. The conflict names the page of
  // the department, where the user can see the card.
  expect(conflicts).toMatchObject([{ kind: 'missing', key: '4', page: store.pageId }]);
  const hidden = () => {
    const { shapes } = store.doc.pages.find(({ id }) => id === pageId)!;
    // Reads the shapes themselves, as orgShapes leaves out hidden cards. The first value of the
    // result is the count that the card of the hidden team's manager bears.
    const team = Object.values(shapes).filter(shape => isOrgShape(shape) && shape.hidden);
    return [Object.values(shapes).find(({ sol }) => sol?.collapsed)?.sol?.collapsed, ...team.map(nameOf)];
  };
  select('Dan');
  run('delete');
  // Eve works for Bob since the refresh, so she isn't lost with Dan. The count on the overview
  // falls from 3 to 2, though the card was deleted on the other page, and the conflict is settled;
  // undo brings back both.
  expect([hidden(), openConflicts(store.doc, conflicts)]).toEqual([[2, 'Cid', 'Eve'], []]);
  store.undo();
  expect(openConflicts(store.doc, conflicts)).toEqual(conflicts);
  expect([hidden(), nameOf(person('Dan'))]).toEqual([[3, 'Cid', 'Dan', 'Eve'], 'Dan']);
});

test('a chart follows its table: other managers, filled vacancies, and names of who is new', async () => {
  const staff = staffChart(
    '1;Ann;;Manager',
    '2;Bob;1;Manager',
    '3;Cid;1;Position',
    '4;Open;2;Vacancy',
    '5;;2;Position',
  );
  await staff.link();
  expect(orgShapes(page()).every(id => page().shapes[id]!.dlink)).toBe(true);

  const conflicts = await staff.refresh(
    '1;Ann;;Manager',
    '2;Bob;1;Manager',
    '3;Cid;2;Position',
    '4;Dan;2;Vacancy',
    '5;Eve;3;Position',
    '6;Flo;1;',
  );
  const managers = () => orgShapes(page()).map(id => nameOf(page().shapes[managerOf(page(), id)!] ?? ({} as Shape)));
  expect([names(), managers()]).toEqual([
    ['Ann', 'Bob', 'Cid', 'Dan', 'Eve'],
    ['', 'Ann', 'Bob', 'Bob', 'Cid'],
  ]);
  // Dan's row still says Vacancy, but with a name in place of Open the card has to become a
  // position.
  expect([person('Dan').master, overlaps()]).toEqual(['org.position', []]);
  // Row 5 was there before without a name, so Eve gets her card from the refresh itself. Row 6 is
  // new to the table, so the user is only told of Flo.
  expect(conflicts).toMatchObject([{ kind: 'new', key: 'Flo' }]);
  store.undo();
  expect(names()).toEqual(['Ann', 'Bob', 'Cid', 'Open']);
});

test('teams that are hidden on one page and copied to another follow their table', async () => {
  const staff = staffChart(
    '1;Ann;;Manager',
    '2;Bob;1;Manager',
    '3;Cid;1;Manager',
    '4;Open;2;Vacancy',
    '5;Eve;2;',
    '6;Flo;3;',
  );
  toOwnPages('Bob', 'Cid');
  await staff.link();
  const conflicts = await staff.refresh(
    '1;Ann;;Manager',
    '2;Bob;1;Manager',
    '3;Cid;1;Manager',
    '4;Dan;2;Position',
    '5;Eve;3;',
    '6;Flo;3;',
    '7;Gus;2;',
  );
  // Bob's hidden team is now just Dan, who fills the open post. Cid's is Flo and Eve, who came
  // over from Bob. Gus has no card and doesn't count.
  expect([names(), person('Bob').sol!.collapsed, person('Cid').sol!.collapsed]).toEqual([['Ann', 'Bob', 'Cid'], 1, 2]);
  const isSeen = ({ kind, hidden }: Shape) => kind === 'line' && !hidden;
  // Just the lines from Ann to Bob and to Cid may be seen; those of the hidden teams have to stay
  // hidden after people changed between them.
  expect(Object.values(page().shapes).filter(isSeen)).toHaveLength(2);
  const bobs = store.doc.pages.find(({ name }) => name === 'Bob')!;
  expect(conflicts).toMatchObject([{ kind: 'new', key: 'Gus' }]);
  store.setPage(bobs.id);
  expect([names(), person('Dan').master]).toEqual([['Bob', 'Dan'], 'org.position']);
  // Who has another manager now is on that one's page.
  store.setPage(store.doc.pages.find(({ name }) => name === 'Cid')!.id);
  expect([names(), managerOf(page(), person('Eve').id), overlaps()]).toEqual([
    ['Cid', 'Flo', 'Eve'],
    person('Cid').id,
    [],
  ]);
  expect(person('Eve').sol!.syncId).toBeDefined();
});

test('the page of a department gets who comes from above, with the team, and loses who goes there', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;1;', '6;Flo;5;');
  toOwnPages('Bob');
  await staff.link();
  // The team of who comes shows on no other page.
  select('Eve');
  run('orgSubordinates');
  expect(await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;5;')).toEqual([]);
  // Cid was hidden in Bob's team and works for Ann now, so the card shows. Eve has gone the other
  // way and is hidden with Flo.
  expect(names()).toEqual(['Ann', 'Bob', 'Cid']);
  store.setPage(store.doc.pages.find(({ name }) => name === 'Bob')!.id);
  // Flo was hidden under Eve on the overview, and has to come along and be visible here.
  expect([names(), overlaps()]).toEqual([['Bob', 'Dan', 'Eve', 'Flo'], []]);
});

test('heads of departments who change places in the table lead the people of the other one', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;3;', '7;Gus;6;');
  toOwnPages('Bob', 'Cid');
  await staff.link();
  const now = ['1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;3;', '5;Eve;3;', '6;Flo;2;', '7;Gus;6;'];
  expect(await staff.refresh(...now)).toEqual([]);
  const names = ({ id }: Page) => {
    store.setPage(id);
    return orgShapes(page()).map(one => nameOf(page().shapes[one]!));
  };
  // Bob and Cid have both kept a page of their own name, with the other's former people on it.
  // Names are sorted, as the order of the cards doesn't matter here, and toMatchObject lets the
  // overview pass unlisted.
  expect(Object.fromEntries(store.doc.pages.map(one => [one.name, names(one).sort().join(' ')]))).toMatchObject({
    Bob: 'Bob Flo Gus',
    Cid: 'Cid Dan Eve',
  });
});

test('the page of a department keeps its people when its managers change', async () => {
  const staff = staffChart(
    ...['1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;3;', '7;Gus;6;', '8;Hal;6;'],
    ...['9;Ida;4;', '10;Jon;4;', '11;Kim;5;', '12;Lea;3;', '13;Max;2;', '14;Nia;3;'],
  );
  const { pageId } = store;
  for (const [name, department] of [
    ['Bob', 'Sales'],
    ['Cid', 'Cid'],
  ]) {
    store.setPage(pageId);
    select(name!);
    run('orgSyncCopy', { hide: true });
    // Bob's page gets a name of its own, while the other one is called after its head, Cid. What
    // follows depends on this difference.
    store.exec('Rename Page', (_, draft) => {
      draft.name = department!;
    });
  }
  store.setPage(pageId);
  await staff.link();
  // Bob and Cid change places, and so do Dan and Flo, of other departments.
  const swapped = ['2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;3;', '6;Flo;3;', '7;Gus;4;', '8;Hal;4;'];
  const ends = ['9;Ida;6;', '10;Jon;6;', '11;Kim;5;', '12;Lea;2;', '13;Max;3;', '14;Nia;2;'];
  const shown = () =>
    Object.fromEntries(
      store.doc.pages.slice(1).map(({ id, name }) => {
        store.setPage(id);
        const reports = orgShapes(page()).map(one => {
          const boss = page().shapes[managerOf(page(), one)!];
          return `${nameOf(page().shapes[one]!)}<${boss ? nameOf(boss) : ''}`;
        });
        return [name, reports.sort().join(' ')];
      }),
    );
  const before = shown();
  expect(await staff.refresh('1;Ann;;', ...swapped, ...ends)).toEqual([]);
  // Each page goes with its people rather than its head. Of the six under Bob, Eve, Ida, Jon, Kim
  // and Max now work for Cid or below, so Cid comes to their page; only Dan leaves it, and Flo
  // joins. That page keeps its name Sales, but the other one, called Cid after its head, is now
  // called Bob.
  expect(shown()).toEqual({
    Sales: 'Cid< Eve<Cid Flo<Cid Ida<Flo Jon<Flo Kim<Eve Max<Cid',
    Bob: 'Bob< Dan<Bob Gus<Dan Hal<Dan Lea<Bob Nia<Bob',
  });
  store.undo();
  expect(shown()).toEqual(before);
});

test('a new head of a department comes to its page from wherever that one was', async () => {
  const people = ['1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;3;', '7;Gus;3;', '8;Hal;1;'];
  for (const [heir, ...now] of [
    // From another department, and from the overview; Bob goes to Cid.
    ['Gus', '2;Bob;3;', '3;Cid;1;', '4;Dan;7;', '5;Eve;7;', '6;Flo;3;', '7;Gus;1;', '8;Hal;1;'],
    ['Hal', '2;Bob;3;', '3;Cid;1;', '4;Dan;8;', '5;Eve;8;', '6;Flo;3;', '7;Gus;3;', '8;Hal;1;'],
  ]) {
    const staff = staffChart(...people);
    toOwnPages('Bob', 'Cid');
    await staff.link();
    expect(await staff.refresh('1;Ann;;', ...now)).toEqual([]);
    const names = (name: string) => {
      store.setPage(store.doc.pages.find(one => one.name === name)!.id);
      return orgShapes(page())
        .map(one => nameOf(page().shapes[one]!))
        .sort();
    };
    // Bob's old page is looked up by the name of the successor: it has to be called after the new
    // head, and Bob himself must be gone from it.
    expect(names(heir!)).toEqual(['Dan', 'Eve', heir].sort());
    // Gus stays in Cid's department only when Hal is the one who succeeds Bob. Bob has come to it
    // in both rounds.
    expect(names('Cid')).toEqual(['Bob', 'Cid', 'Flo', ...(heir === 'Hal' ? ['Gus'] : [])]);
  }
});

test('departments that come under one new head share one page, and the other one keeps its old head', async () => {
  const teams = ['4;Dan;2;', '5;Eve;2;', '6;Flo;2;', '7;Gus;3;', '8;Hal;3;', '9;Ida;3;'];
  // Puts another number in place of the manager's at the end of each row, such as '5;Eve;4;' for
  // '5;Eve;2;'. With '4' Dan's own row would name himself, so the first case leaves it out with
  // slice(1) and gives him his own row.
  const under = (head: string) => teams.map(row => row.replace(/\d;$/, `${head};`));
  for (const [now, ...pages] of [
    // Bob leaves and Dan succeeds, or Jon comes from elsewhere.
    [
      ['1;Ann;;', '3;Cid;1;', '4;Dan;1;', ...under('4').slice(1), '10;Jon;1;'],
      ['Dan', 'Bob Dan Eve Flo Gus Hal Ida'],
      ['Cid', 'Cid'],
    ],
    [
      ['1;Ann;;', '2;Bob;1;', '3;Cid;1;', ...under('10'), '10;Jon;1;'],
      ['Jon', 'Dan Eve Flo Gus Hal Ida Jon'],
      ['Cid', 'Cid'],
    ],
  ] as const) {
    const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', ...teams, '10;Jon;1;');
    toOwnPages('Bob', 'Cid');
    await staff.link();
    await staff.refresh(...now);
    const namesOn = (one: Page) => orgShapes(one).map(id => nameOf(one.shapes[id]!));
    // In the first case Bob's row is gone, but his card stays on the page that Dan leads now. In
    // the second Bob is still in the table under Ann, so he leaves the page to Jon. Cid keeps an
    // empty department both times.
    expect(store.doc.pages.slice(1).map(one => [one.name, namesOn(one).sort().join(' ')])).toEqual(pages);
  }
});

test('the head of a department who comes to lead all leaves its page to the successor, and the overview shows the others', async () => {
  const people = ['2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;4;', '6;Flo;2;', '7;Gus;3;', '8;Hal;3;', '9;Ida;1;'];
  const staff = staffChart('1;Ann;;', ...people);
  toOwnPages('Bob', 'Cid');
  await staff.link();
  // Ann leaves, Bob takes over, and Dan leads Bob's department.
  const now = ['2;Bob;;', '3;Cid;2;', '4;Dan;2;', '5;Eve;4;', '6;Flo;4;', '7;Gus;3;', '8;Hal;3;', '9;Ida;2;'];
  expect(await staff.refresh(...now)).toMatchObject([{ kind: 'missing' }]);
  const shown = store.doc.pages.map(({ id, name }) => {
    store.setPage(id);
    return [name, ...orgShapes(page()).map(one => nameOf(page().shapes[one]!))];
  });
  // Ann is missing from the table, but a refresh doesn't delete her card. Bob leads everybody now,
  // so he is only on the overview, where Dan is seen as head of a department. Eve and Flo stay
  // hidden there.
  expect(shown).toEqual([
    [store.doc.pages[0]!.name, 'Ann', 'Bob', 'Cid', 'Dan', 'Ida'],
    ['Dan', 'Dan', 'Eve', 'Flo'],
    ['Cid', 'Cid', 'Gus', 'Hal'],
  ]);
});

test('what cards show beside them lies on nobody, also where teams are hidden, and becomes smaller with the chart', async () => {
  // Person 0 to Person 3 work for Ann, number 1. The others are shared out among those four by the
  // remainder of i by 4: Person 4 names 2, who is Person 0, and Person 5 names 3. That makes six
  // reports for each of them and 29 cards in all.
  const people = Array.from({ length: 28 }, (_, i) => `${i + 2};Person ${i};${i < 4 ? 1 : 2 + (i % 4)};Position`);
  const staff = staffChart('1;Ann;;Manager', ...people);
  store.exec('Page', (_, draft) => Object.assign(draft, { w: 11, h: 8.5 }));
  await staff.link();
  const shown = () => orgShapes(page()).map(id => page().shapes[id]!);
  for (const shape of shown()) expect(shape.dg).toBeDefined();
  const dataOf = (shape: Shape) => extrasBounds(store.doc, page(), shape)!;
  // Holds what one card shows, with its data, against the bare cards of the others. Two cards
  // whose data meet each other but no card don't count here.
  const covered = () =>
    shown()
      .filter(one =>
        shown().some(other => other !== one && rectsIntersect(dataOf(one), shapeBounds(page(), other), -1e-6)),
      )
      .map(nameOf);
  const hits = () => {
    const sheet = { x: 0, y: 0, w: 11, h: 8.5 };
    const outside = shown().filter(shape => !rectInside(dataOf(shape), sheet));
    return [...covered(), ...outside.map(nameOf)];
  };
  run('orgBestFit');
  expect(hits()).toEqual([]);
  store.undo();
  // At the left edge of the page it has room, too.
  store.exec('Left', ({ dataGraphics }) => {
    for (const { items } of Object.values(dataGraphics))
      for (const item of items) item.pos = { h: 'farLeft', v: 'top' };
  });
  for (const layout of ['vr', 'side2', 'side3', 'h']) {
    run('orgLayout', layout);
    expect(Math.min(...shown().map(shape => dataOf(shape).x))).toBeGreaterThanOrEqual(0);
    // Checks overlaps only and not the edges of the sheet, since these layouts aren't fitted to
    // it; hits is for after orgBestFit.
    expect([layout, covered()]).toEqual([layout, []]);
  }
  // Takes back the four layouts and the command that moved the data to the left, which makes five.
  store.undo(5);
  select('Person 0', 'Person 1', 'Person 2', 'Person 3');
  run('orgSubordinates');
  run('orgBestFit');
  // Ann and her four reports remain. The data of the hidden cards must not lie on them or push the
  // chart off the sheet either.
  expect([shown().length, hits()]).toEqual([5, []]);
});

test('who succeeds the head of a department leads its page, and the overview goes on hiding the team', async () => {
  const people = ['1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;2;', '6;Flo;1;', '7;Gus;6;', '8;Hal;6;'];
  const staff = staffChart(...people);
  const { pageId } = store;
  toOwnPages('Bob', 'Flo');
  store.setPage(store.doc.pages.find(({ name }) => name === 'Flo')!.id);
  store.exec('Smaller', (doc, draft) => shrink(doc, draft, 0.5));
  const { w } = person('Gus');
  store.setPage(pageId);
  await staff.link();
  // Bob leaves, Cid takes over; Eve goes to Flo and becomes a manager.
  const now = ['1;Ann;;', '3;Cid;1;', '4;Dan;3;', '5;Eve;6;Manager', '6;Flo;1;', '7;Gus;6;', '8;Hal;6;'];
  const conflicts = await staff.refresh(...now);
  // The set leaves open whether Bob is reported once or for several pages; it only matters that
  // nobody else is.
  expect(new Set(conflicts.map(({ kind, key }) => `${kind} ${key}`))).toEqual(new Set(['missing 2']));
  const open = (name: string) => store.setPage(store.doc.pages.find(one => one.name === name)!.id);
  // Bob's card stays on the overview although he has left. The 1 on Cid is Dan: Eve went to Flo,
  // so she no longer counts in this department.
  expect([names(), person('Cid').sol!.collapsed]).toEqual([['Ann', 'Bob', 'Cid', 'Flo'], 1]);
  open('Cid');
  expect([names(), managerOf(page(), person('Cid').id)]).toEqual([['Bob', 'Cid', 'Dan'], undefined]);
  open('Flo');
  const eve = person('Eve');
  expect([names(), eve.sol!.org]).toEqual([['Flo', 'Gus', 'Hal', 'Eve'], 'Manager']);
  // As large as the colleagues there, whatever the size on the page before.
  expect([eve.w / builtinMaster('org.manager')!.w, w / builtinMaster('org.position')!.w]).toEqual([0.5, 0.5]);
});

test('a refresh leaves people with the managers to whom the user has moved them', async () => {
  const table = (...rows: string[]) => ['No;Employee;Boss;Room', ...rows].join('\n');
  let text = table('1;Ann;;1', '2;Bob;1;2', '3;Cid;1;3', '4;Dan;1;4');
  const rows = () => text.split('\n').map(row => row.split(';'));
  const restore = setBridge({
    // Size and time of the file both come from the length of the text. The later table is one
    // character longer, as Bob's room is 22 instead of 2, so the file is seen to have changed.
    stat: async () => ({ size: text.length, mtime: text.length }),
    readFile: async () => bytesOfText(text) as never,
    message: async () => 0,
  });
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  const columns = { name: 1, reportsTo: 2, id: 0 };
  store.exec('Import', (doc, page) => orgFromRows(doc, page, rows(), columns), { arranges: true });
  await importTable({ name: 'staff', rows: rows() }, { source: '/staff.csv', link: true });
  store.exec('Move', (doc, page) => connectReport(doc, page, person('Bob').id, person('Cid').id));
  const bosses = () =>
    ['Bob', 'Cid', 'Dan'].map(name => [
      nameOf(page().shapes[managerOf(page(), person(name).id)!]!),
      fieldOf(person(name), 'Boss'),
    ]);
  // Each entry gives the manager on the chart and the number in the Boss field. The move by hand
  // has written Bob's number 2 into Cid's field, while the table says 1.
  const moved = [
    ['Ann', '1'],
    ['Bob', '2'],
    ['Ann', '1'],
  ];
  expect(bosses()).toEqual(moved);
  const { doc } = store;
  // The table hasn't changed, so the document has to be the very same object afterwards: the
  // refresh may not even make an edit without effect.
  expect([(await refreshData()).conflicts, bosses(), store.doc === doc]).toEqual([[], moved, true]);
  text = table('1;Ann;;1', '2;Bob;1;22', '3;Cid;4;3', '4;Dan;2;4');
  const { conflicts } = await refreshData();
  // The table takes Cid from 1 to 4, but his card is under Bob and not under Ann, whom it named
  // before. So nextManager sees a move by hand and gives a conflict instead of a new manager. Dan
  // was still where the table had him and follows it to Bob.
  expect([conflicts, bosses()]).toMatchObject([[{ kind: 'moved', key: 'Cid' }], [...moved.slice(0, 2), ['Bob', '2']]]);
  restore();
  store.closeDialog();
});

test('who fills a vacancy that nobody had drawn stands on every page that shows the manager', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;;2;');
  toOwnPages('Bob');
  await staff.link();
  expect(await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;')).toEqual([]);
  // The 2 counts Cid and Dan. Row 4 had no name and no card before, so Dan's card had to be made
  // on both pages, hidden here and visible on Bob's.
  expect([names(), person('Bob').sol!.collapsed]).toEqual([['Ann', 'Bob'], 2]);
  store.setPage(store.doc.pages[1]!.id);
  expect([names(), overlaps()]).toEqual([['Bob', 'Cid', 'Dan'], []]);
});

test('whose new manager has no card yet goes along with the old one', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;3;', '5;Eve;2;', '6;Flo;1;');
  toOwnPages('Bob');
  await staff.link();
  const now = ['1;Ann;;', '2;Bob;1;', '3;Cid;6;', '4;Dan;7;', '5;Eve;2;', '6;Flo;1;', '7;Gus;1;'];
  // Cid can go to Flo at once. Dan's new manager Gus has only a row, so nextManager lets him wait
  // with Cid, and he has to leave Bob's page together with Cid instead of staying there without a
  // manager.
  expect((await staff.refresh(...now)).map(({ kind, key }) => `${kind} ${key}`)).toEqual(['new Gus', 'manager Dan']);
  expect([names(), managerOf(page(), person('Dan').id)]).toEqual([
    ['Ann', 'Bob', 'Cid', 'Dan', 'Flo'],
    person('Cid').id,
  ]);
  store.setPage(store.doc.pages[1]!.id);
  expect(names()).toEqual(['Bob', 'Eve']);
});

test('a team that leaves the page of its department can be seen where it comes to', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;3;', '5;Eve;2;', '6;Flo;1;', '7;Gus;6;');
  toOwnPages('Bob');
  await staff.link();
  await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;6;', '4;Dan;3;', '5;Eve;2;', '6;Flo;1;', '7;Gus;6;');
  // Cid and Dan were hidden here as part of Bob's team. Flo's team is open, so both have to appear
  // under it, and Bob's count falls to Eve alone.
  expect([names(), person('Bob').sol!.collapsed]).toEqual([['Ann', 'Bob', 'Cid', 'Dan', 'Flo', 'Gus'], 1]);
});

test('managers who share a name are told apart by the department, and people are named who may be with the wrong one', async () => {
  const table = [
    'Name;Title;Department;Reports To',
    'Zoe Head;Chief;Board;',
    'Anna Meyer;Operator;Works;Bob Ray',
    'Bob Ray;Head of Works;Works;Zoe Head',
    'Anna Meyer;Team Lead;Marketing;Zoe Head',
    'Cid Fox;Clerk;Marketing;Anna Meyer',
    'Dan Orr;Clerk;Marketing;Anna Meyer',
    'Eve Kay;Operator;Works;Bob Ray',
  ].map(row => row.split(';'));
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  makeOrgChart('Import', table, { name: 0, title: 1, reportsTo: 3 });
  // Looks at the manager's title, as two managers have the same name and a name would not show
  // which one was taken.
  const boss = (name: string) => fieldOf(page().shapes[managerOf(page(), person(name).id)!]!, 'Title');
  expect(['Cid Fox', 'Dan Orr', 'Eve Kay'].map(boss)).toEqual(['Team Lead', 'Team Lead', 'Head of Works']);
  // The choice by department is likely but not sure, so the two are to be checked. Eve isn't
  // named: there is only one Bob Ray.
  expect(store.toast?.text).toBe(
    'Several people are called Anna Meyer: check the manager of Cid Fox and Dan Orr, who are selected now.',
  );
  expect(store.selShapes.map(nameOf)).toEqual(['Cid Fox', 'Dan Orr']);
});

test('who has the name of the manager works for that one, where others stand without', () => {
  chart('Ann', 'Bob<Ann', 'Bob<Bob', 'Cid<Bob');
  const [first, second] = orgShapes(page()).filter(id => nameOf(page().shapes[id]!) === 'Bob');
  expect(managerOf(page(), second!)).toBe(first);
});

test('of people who are named as managers of each other, one stands without, and the user hears of it', async () => {
  const table = ['Name;Reports To', 'Ann;Bob', 'Bob;Cid', 'Cid;Bob', 'Dan;Eve', 'Eve;'].map(row => row.split(';'));
  store.setDoc(drawing({}, { w: 40, h: 40 }));
  makeOrgChart('Import', table, { name: 0, reportsTo: 1 });
  // Bob names Cid and Cid names Bob, so one of the two has to do without: Bob comes to the top,
  // Cid stays below him. Ann works for Bob but isn't part of the ring, and Dan and Eve aren't
  // touched by it.
  expect(['Ann', 'Bob', 'Cid', 'Dan', 'Eve'].map(boss)).toEqual(['Bob', '', 'Bob', 'Eve', '']);
  expect(store.toast?.text).toBe('Bob and Cid report to each other: Bob stands without a manager.');

  // In a chart that follows its table all stay where they are.
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;');
  await staff.link();
  // Now Bob is to work for Cid, who works for him. For such a ring managersIn keeps what the cell
  // says but gives no row to the one it leaves without a manager, so there is no card to go to and
  // Bob stays with Ann.
  await staff.refresh('1;Ann;;', '2;Bob;3;', '3;Cid;2;');
  expect(['Ann', 'Bob', 'Cid'].map(boss)).toEqual(['', 'Ann', 'Bob']);
});

test('who takes over a team while the own one is hidden counts both', async () => {
  const staff = staffChart(
    '1;Ann;;',
    '2;Bob;1;',
    '3;Cid;2;',
    '4;Dan;3;',
    '5;Eve;4;',
    '6;Flo;4;',
    '7;Gus;3;',
    '8;Hal;1;',
  );
  await staff.link();
  toOwnPages('Bob');
  // Bob leads all, Dan leaves, and Cid takes over.
  await staff.refresh('1;Ann;2;', '2;Bob;;', '3;Cid;2;', '5;Eve;3;', '6;Flo;3;', '7;Gus;3;', '8;Hal;2;');
  store.setPage(store.doc.pages[0]!.id);
  const hidden = Object.values(page().shapes).filter(shape => isOrgShape(shape) && shape.hidden);
  // Cid had Dan and Gus, and takes over Eve and Flo from Dan. Dan's card is still there although
  // his row is gone, which makes four, and the count on Cid has to agree with the cards that are
  // really hidden.
  expect([hidden.length, person('Cid').sol!.collapsed]).toEqual([4, 4]);
});

test('who leads all and is named as the own manager can be replaced, and stay as an adviser', async () => {
  const staff = staffChart('1;Ann;1;', '2;Bob;1;', '3;Cid;1;');
  await staff.link();
  const managers = () =>
    ['Ann', 'Bob', 'Cid'].map(name => nameOf(page().shapes[managerOf(page(), person(name).id) ?? ''] ?? ({} as Shape)));
  expect(managers()).toEqual(['', 'Ann', 'Ann']);
  // Bob names himself now and so has no manager, as Ann before. The second round reads the same
  // rows and may neither change anything nor give a conflict.
  for (const _ of [1, 2]) expect(await staff.refresh('1;Ann;2;', '2;Bob;2;', '3;Cid;2;')).toEqual([]);
  expect(managers()).toEqual(['Bob', '', 'Bob']);
});

test('who was moved by hand into a department stays on its page when the table names yet another manager', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;', '5;Eve;4;', '6;Flo;1;');
  const { pageId } = store;
  select('Bob');
  // With `hide: false` Bob's team stays visible on the first page, so after the move Eve can be
  // seen on both.
  run('orgSyncCopy', { hide: false });
  store.setPage(pageId);
  await staff.link();
  store.exec('Move', (doc, draft) => connectReport(doc, draft, person('Bob').id, person('Eve').id));
  const now = ['1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;', '5;Eve;6;', '6;Flo;1;'];
  // The table names Flo instead of Dan, but Eve is with Bob by hand. She must not leave Bob's page
  // either, which the loop below checks page by page.
  expect(await staff.refresh(...now)).toMatchObject([{ kind: 'moved', key: 'Eve' }]);
  for (const { id } of store.doc.pages) {
    store.setPage(id);
    expect(managerOf(page(), person('Eve').id)).toBe(person('Bob').id);
  }
});

test('who comes to lead all leaves the manager to whom the user has moved that one', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;3;');
  await staff.link();
  store.exec('Move', (doc, draft) => connectReport(doc, draft, person('Cid').id, person('Bob').id));
  // The table comes round to what was done by hand: Cid is to go from Ann to Bob, where he is
  // already. Since nextManager looks for that before it thinks of a conflict, there is none.
  expect(await staff.refresh('1;Ann;2;', '2;Bob;;', '3;Cid;2;', '4;Dan;3;')).toEqual([]);
  const boss = (name: string) => page().shapes[managerOf(page(), person(name).id) ?? ''];
  expect([boss('Bob'), nameOf(boss('Cid')!), nameOf(boss('Ann')!)]).toEqual([undefined, 'Bob', 'Bob']);
});

test('who was moved by hand goes back where the table lets the new manager work for that one, on every page', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;');
  await staff.link();
  // Puts Bob under Dan by hand, with Cid below Bob. When the table then sends Dan to Cid,
  // following it would make a ring of Dan, Cid and Bob, so Bob's move has to give way, and he
  // works for Ann again as the table says.
  store.exec('Move', (doc, draft) => connectReport(doc, draft, person('Dan').id, person('Bob').id));
  toOwnPages('Dan');
  expect(await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;3;')).toEqual([]);
  const managers = store.doc.pages.map(one =>
    orgShapes(one)
      .map(id => `${nameOf(one.shapes[id]!)}<${nameOf(one.shapes[managerOf(one, id) ?? ''] ?? ({} as Shape))}`)
      .sort()
      .join(' '),
  );
  // The overview hides the department.
  expect(managers).toEqual(['Ann< Bob<Ann', 'Bob< Cid<Bob Dan<Cid']);
  // The move had also changed the Boss field, so that one has to go back to Ann's number too.
  expect(fieldOf(person('Bob'), 'Boss')).toBe('1');
});

test('all pages agree on the managers after a new head leads all, whoever leaves or was deleted', async () => {
  const people = ['1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;1;', '6;Flo;5;'];
  const refreshed = async (edit: () => void, ...now: string[]) => {
    const staff = staffChart(...people);
    await staff.link();
    toOwnPages('Bob');
    edit();
    const conflicts = await staff.refresh(...now);
    const pages = store.doc.pages.map(one =>
      orgShapes(one)
        .map(id => `${nameOf(one.shapes[id]!)}<${nameOf(one.shapes[managerOf(one, id) ?? ''] ?? ({} as Shape))}`)
        .sort()
        .join(' '),
    );
    // One line of text for each page, then the kinds of the conflicts, so that a conflict nobody
    // expected makes the comparison fail as well.
    return [...pages, ...conflicts.map(({ kind }) => kind)];
  };
  // Bob, who has left, stays under the old manager, and the overview shows more than the new head.
  expect(await refreshed(() => {}, '1;Ann;3;', '3;Cid;;', '4;Dan;3;', '5;Eve;3;', '6;Flo;5;')).toEqual([
    'Ann<Cid Bob<Ann Cid< Dan<Cid Eve<Cid Flo<Eve',
    'Ann<Cid Bob<Ann Cid< Dan<Cid Eve<Cid Flo<Eve',
    'missing',
  ]);
  const remove = () => {
    select('Bob');
    run('delete');
  };
  // Bob's row is still in the table and even names a new manager, but his card was deleted. The
  // refresh neither draws it again nor tells of it, so only the two pages are left in the result.
  expect(await refreshed(remove, '1;Ann;3;', '2;Bob;3;', '3;Cid;;', '4;Dan;3;', '5;Eve;3;', '6;Flo;5;')).toEqual([
    'Ann<Cid Cid< Dan<Cid Eve<Cid Flo<Eve',
    'Ann<Cid Cid< Dan<Cid Eve<Cid Flo<Eve',
  ]);
});

test('a new head leads all also when the column of the managers gets another name at once', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;1;', '5;Eve;2;');
  await staff.link();
  staff.callColumns('No;Employee;Manager;Type');
  // Of the five cells in the managers' column only Eve's is the same as before, so the renamed
  // column can hardly be known by comparing its values with the old ones.
  expect(await staff.refresh('1;Ann;2;', '2;Bob;;', '3;Cid;2;', '4;Dan;2;', '5;Eve;2;')).toEqual([]);
  expect(['Ann', 'Cid', 'Dan', 'Eve'].map(name => managerOf(page(), person(name).id))).toEqual(
    Array.from({ length: 4 }, () => person('Bob').id),
  );
});

test('a renamed column of managers is known by the people whom it names, though few of them led anybody before', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', '4;Dan;2;', '5;Eve;2;', '6;Flo;2;');
  await staff.link();
  staff.callColumns('No;Employee;Manager;Type');
  // Before, 1 and 2 were the managers; now the column names 3, 1 and 4, of whom only Ann led
  // anybody. What makes it the column of managers is that its values are numbers of people in the
  // table.
  expect(await staff.refresh('1;Ann;;', '2;Bob;3;', '3;Cid;1;', '4;Dan;3;', '5;Eve;4;', '6;Flo;4;')).toEqual([]);
  expect(['Bob', 'Cid', 'Dan', 'Eve', 'Flo'].map(boss)).toEqual(['Cid', 'Ann', 'Cid', 'Dan', 'Dan']);
  staff.callColumns('No;Employee;Head;Type');
  const conflicts = await staff.refresh('1;Ann;;', '3;Cid;7;', '4;Dan;7;', '5;Eve;7;', '6;Flo;7;', '7;Gus;1;');
  // This time nearly all name 7, who is Gus and comes with this very refresh. The kind 'column'
  // must not occur, so Head has to be taken for the renamed column; other conflicts are left open.
  expect(conflicts.filter(({ kind }) => kind === 'column')).toEqual([]);
});

test('who leads a column and takes over a few others has no row wider than the sheet', async () => {
  const team = Array.from({ length: 12 }, (_, i) => `${i + 5};P${i};3;`);
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', ...team);
  store.exec('Page', (_, draft) => Object.assign(draft, { w: 11, h: 17 }));
  select('Cid');
  run('orgLayout', 'vr');
  await staff.link();
  await staff.refresh('1;Ann;;', '3;Cid;1;', '4;Dan;3;', ...team);
  expect(boss('Dan')).toBe('Cid');
  const bounds = orgShapes(page()).map(id => shapeBounds(page(), page().shapes[id]!));
  // From the left edge of the first card to the right edge of the last, the chart has to be
  // narrower than the sheet of 11. Thirteen people side by side under Cid would be a long row, so
  // his column has to stay one when Dan joins.
  expect(Math.max(...bounds.map(({ x, w }) => x + w)) - Math.min(...bounds.map(({ x }) => x))).toBeLessThan(11);
});

test('who was moved by hand after a successor took over the card of the manager stays there', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;2;', '5;Eve;1;');
  await staff.link();
  const now = ['1;Ann;;', '3;Cid;6;', '4;Dan;6;', '5;Eve;1;', '6;Flo;1;'];
  await staff.refresh(...now);
  const [{ id: rs, rows }] = store.doc.recordsets as [Recordset];
  // Flo takes over the card of Bob, who has left. The card keeps its id and its lines, so Cid and
  // Dan, who waited there, now work for the one whom the table names.
  run('linkRow', { rs, row: rows.find(({ cells }) => cells.No === '6')!.id, shape: person('Bob').id });
  store.exec('Move', (doc, draft) => connectReport(doc, draft, person('Eve').id, person('Cid').id));
  expect(await staff.refresh(...now)).toEqual([]);
  // Dan is with Flo by the card that she took over. Cid's row names her too, but he was moved to
  // Eve afterwards, and the same rows read again must not fetch him back.
  expect([boss('Cid'), boss('Dan')]).toEqual(['Eve', 'Flo']);
});

test('two versions are compared by the numbers of people, whatever columns are called now and whoever has married', async () => {
  const staff = staffChart(
    '1;Ann Lee;;Staff',
    '2;Bob Ray;1;Staff',
    '3;Cid Fox;2;Staff',
    '4;Dan Orr;2;Staff',
    '5;Eve Kay;1;Staff',
  );
  const older = orgRecords(page());
  staff.callColumns('Staff No;Full name;Head;Type');
  await staff.link();
  await staff.refresh(
    '1;Ann Lee;;Staff',
    '2;Bob Moss;1;Staff',
    '3;Cid Fox;2;Staff',
    '4;Dan Orr;5;Staff',
    '5;Eve Kay;1;Staff',
  );
  // Bob counts as one person with a new name, not as one who was removed and another who was
  // added, because his number 2 is the same. What Dan's field was before is told under today's
  // label, Head, though it was called otherwise in the older version. Cid still works for Bob and
  // isn't mentioned.
  expect(compareOrg(older, orgRecords(page()))).toEqual({
    added: [],
    removed: [],
    moved: [{ name: 'Dan Orr', before: 'reported to Bob Ray', after: 'reports to Eve Kay' }],
    changed: [
      { name: 'Bob Moss', before: 'Name: Bob Ray', after: 'Name: Bob Moss' },
      { name: 'Dan Orr', before: 'Head: 2', after: 'Head: 5' },
    ],
  });
});

test('lines of people who come to another page lead from card to card there, also in a chart from left to right', async () => {
  const team = ['4;Dan;2;', '5;Eve;2;', '6;Flo;2;'];
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;1;', ...team);
  await staff.link();
  run('orgLayout', 'lr');
  toOwnPages('Bob');
  await staff.refresh('1;Ann;2;', '2;Bob;;', ...team);
  const loose = store.doc.pages.flatMap(one =>
    Object.values(one.shapes).flatMap(({ conn, route }) => {
      if (!conn) return [];
      // Takes the first or last point of the route as a rectangle without a size and asks whether
      // it meets the card at that end, with 0.01 to spare. A line that kept its route from the
      // other page would fail.
      const isAt = (end: 'begin' | 'end', i: number) =>
        rectsIntersect({ ...route!.at(i)!, w: 0, h: 0 }, shapeBounds(one, one.shapes[conn[end]!.shape]!), 0.01);
      return isAt('begin', 0) && isAt('end', -1) ? [] : `${one.name}: ${nameOf(one.shapes[conn.end!.shape]!)}`;
    }),
  );
  // Both pages hold all six, Cid included, whose row is gone but whose card remains. Hidden cards
  // count here, as isOrgShape is asked of every shape.
  expect([store.doc.pages.map(one => Object.values(one.shapes).filter(isOrgShape).length), loose]).toEqual([
    [6, 6],
    [],
  ]);
});

test('a refresh says whose name or title it has taken back, each once, and nothing of managers set by hand', async () => {
  const staff = staffChart('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;');
  staff.callColumns('No;Name;Boss;Type');
  await staff.link();
  toOwnPages('Bob');
  await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;');
  expect(store.toast?.text).toBe('Refreshed 1 data source.');
  store.exec('Type', (_, draft) => {
    draft.shapes[person('Bob').id]!.text = { paras: [{ runs: [{ t: 'Bobby' }] }] };
  });
  // The card goes by its typed name until the next refresh, so it has to be looked up as Bobby
  // here.
  store.exec('Move', (doc, draft) => connectReport(doc, draft, person('Bobby').id, person('Dan').id));
  await staff.refresh('1;Ann;;', '2;Bob;1;', '3;Cid;2;', '4;Dan;1;');
  // Bob has a card on two pages but is counted as one shape and named once, by the name that the
  // table gave back. Dan's move to Bob isn't mentioned, and it stays.
  expect(store.toast?.text).toBe('Refreshed 1 data source. The data took the place of what was typed on 1 shape: Bob.');
  expect(boss('Dan')).toBe('Bob');
});
