/*
 * Checks who still has a photo after people marry, leave a post, get another name or share one. A
 * test draws a small chart, places pictures by file name through the `orgPicturesFromFiles`
 * command, then refreshes, links or types, and reads the outcome from the document with
 * `withPhoto`. All of them work on the one shared store, so the chart has to be drawn before
 * pictures are placed.
 */
import { beforeEach, expect, test } from 'vitest';
import { store } from '../../../core/store/store.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import { faults } from '../../../core/testing/random.ts';
import '../../../data/recordsets/commands.ts';
import { run } from '../../../ui/commands.ts';
import '../index.ts';
import { nameOf } from '../fields.ts';
import { compareOrg, orgRecords } from '../people/compare.ts';
import { orgFromRows } from '../people/from-rows.ts';
import { isOrgShape } from '../positions.ts';
import { chart, page, person, select, staffChart } from '../testing/charts.ts';

// Vitest runs the returned function after the test, so each one also ends with a look for faults
// on its page.
beforeEach(() => () => expect(faults(page())).toEqual([]));

const DOT = 'data:image/png;base64,iVBORw0KGgo=';
/**
 * The number at the end keeps the data of the pictures apart: one asset on the cards of several
 * people counts as a sign and would stay with a successor.
 */
const photos = (...names: string[]) =>
  run(
    'orgPicturesFromFiles',
    names.map((name, at) => ({ name: `${name}.png`, data: `${DOT}${at}` })),
  );
const withPhoto = () =>
  store.doc.pages.map(({ shapes }) =>
    Object.values(shapes).flatMap(shape => (isOrgShape(shape) && shape.image ? nameOf(shape) : [])),
  );

test('a photo stays after a marriage and goes when somebody else takes the post, on every page', async () => {
  const staff = staffChart('1;Ann Lee;;', '2;Bob Ray;1;', '3;Cid Fox;2;', '4;Dan Orr;2;');
  await staff.link();
  await photos('Bob Ray', 'Cid Fox', 'Dan Orr');
  select('Bob Ray');
  run('orgSyncCopy', {});
  // The numbers are those of posts: Cid marries, and Eve follows Dan.
  await staff.refresh('1;Ann Lee;;', '2;Bob Ray;1;', '3;Cid Moss;2;', '4;Eve Kay;2;', '5;Flo May;1;');
  // Cid Fox and Cid Moss share the word "cid" and pass for one person. Dan Orr and Eve Kay share
  // none, so that photo goes.
  expect(withPhoto()).toEqual([
    ['Bob Ray', 'Cid Moss'],
    ['Bob Ray', 'Cid Moss'],
  ]);
  const [{ id: rs, rows }] = store.doc.recordsets as [(typeof store.doc.recordsets)[0]];
  // Row 4, counted from 0, is Flo May. Only the card on this page is linked anew, yet its synced
  // copy must lose the photo too.
  run('linkRow', { rs, row: rows[4]!.id, shape: person('Bob Ray').id });
  expect(withPhoto()).toEqual([['Cid Moss'], ['Cid Moss']]);
  store.undo();
  expect(withPhoto()[0]).toEqual(['Bob Ray', 'Cid Moss']);
});

test('a post that becomes vacant has no photo, though it keeps the number after which that is called', async () => {
  const staff = staffChart('H1;Ann Lee;;Manager', 'H2;Bob Ray;H1;Manager', 'H3;Cid Fox;H2;Position');
  staff.callColumns('Staff ID;Employee;Boss;Type');
  await staff.refresh('H1;Ann Lee;;Manager', 'H2;Bob Ray;H1;Manager', 'H3;Cid Fox;H2;Position');
  await staff.link();
  await photos('H2', 'H3');
  expect(withPhoto()).toEqual([['Bob Ray', 'Cid Fox']]);
  await staff.refresh('H1;Ann Lee;;Manager', 'H2;Vacant;H1;Vacancy', 'H3;Cid Moss;H2;Position');
  // The picture H2 still matches the number on the card, but a card that turns into a vacancy
  // isn't spared for that. H3 is no vacancy and keeps its picture.
  expect(withPhoto()).toEqual([['Cid Moss']]);
});

test('a name that is typed takes the photo away only if that is called after somebody else', async () => {
  chart('Ann Lee', 'Bob Ray<Ann Lee', 'Cid Fox<Ann Lee');
  await photos('Bob Ray', 'Cid Fox');
  const type = (name: string, now: string) => {
    const { id } = person(name);
    store.exec('Type', (_, draft) => {
      draft.shapes[id]!.text = { paras: [{ runs: [{ t: now }] }] };
    });
  };
  type('Bob Ray', 'Bob Ray-Orr');
  type('Cid Fox', 'Dan Kay');
  // "Bob Ray-Orr" is read as "bob ray orr" and shares two words with the old name. "Dan Kay"
  // shares none with "Cid Fox", after whom the file was called.
  expect(withPhoto()).toEqual([['Bob Ray-Orr']]);
});

test('namesakes get no picture that may be of the other, and names are the same however they are written', async () => {
  chart('Ann Lee', 'Bob Ray<Ann Lee', 'Bob Ray<Ann Lee', 'Zoé Orr<Ann Lee');
  // The file has an "e" with a separate accent, the card a single character; NFC makes them equal.
  await photos('Bob Ray', 'Zoe\u0301 Orr');
  expect(withPhoto()).toEqual([['Zoé Orr']]);
  expect(store.toast?.text).toBe(
    '1 picture placed. Several people may be meant by Bob Ray.png: they are selected now.',
  );
  expect(store.selShapes.map(nameOf)).toEqual(['Bob Ray', 'Bob Ray']);
});

test.each([
  ['Employee ID', 'Manager ID'],
  ['Personnel No.', 'Supervisor No.'],
  ['Emp Code', 'Boss Employee ID'],
])('people are known by their own number, not by that of the manager: %s', async (own, manager) => {
  const records = (...people: string[]) => {
    const rows = [`${manager};Full name;${own};Phone No`, ...people].map(row => row.split(';'));
    store.setDoc(drawing({}, { w: 40, h: 40 }));
    store.exec('Import', (doc, on) => void orgFromRows(doc, on, rows, { name: 1, reportsTo: 0 }), { arranges: true });
    return orgRecords(page());
  };
  const older = records(';Ann Lee;71;1', '71;Bob Ray;72;2', '71;Cid Fox;73;3', '72;Dan Orr;74;4');
  const newer = records(';Ann Lee;71;1', '71;Bob Ray;72;2', '71;Cid Fox;73;3', '73;Dan Orr;74;4');
  // In the manager's column 71 stands beside both Bob and Cid, so this picture reaches Ann alone
  // only by people's own numbers. 2 is just a phone number and finds nobody.
  await photos('71', '73', '2');
  expect(withPhoto()).toEqual([['Ann Lee', 'Cid Fox']]);
  const { added, removed, moved } = compareOrg(older, newer);
  expect([added, removed, moved.map(({ name }) => name)]).toEqual([[], [], ['Dan Orr']]);
});
