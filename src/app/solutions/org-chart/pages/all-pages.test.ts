/*
 * Checks that changing who reports to whom on one page of an org chart reaches the other pages
 * that show the same people. The tests build a small chart in the shared store, mostly with a
 * second page for the team of b, edit whichever page is open, and compare a text picture of all
 * pages with the wanted one. People are looked up by name on the open page, so a test has to open
 * the right page before it selects, drags or drops.
 */
import { beforeEach, expect, test } from 'vitest';
import { store } from '../../../core/store/store.ts';
import { faults } from '../../../core/testing/random.ts';
import '../../../library/stencils/index.ts';
import '../../../shell/edit/index.ts';
import '../../../shell/families/pages.ts';
import '../index.ts';
import { dropMaster } from '../../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../../core/masters/place.ts';
import { deleteShapes } from '../../../core/pages/delete.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import { run } from '../../../ui/commands.ts';
import { fieldOf, nameOf } from '../fields.ts';
import { isOrgShape, managerOf, masterOfType } from '../positions.ts';
import { chart, names, overlaps, page, person, select, toOwnPages } from '../testing/charts.ts';
import { managerAnywhere } from './managers-elsewhere.ts';

// Vitest runs the function that a beforeEach callback returns after the test, so the pages are
// searched for faults once each test has done its edits.
beforeEach(() => () => expect(store.doc.pages.flatMap(one => faults(one))).toEqual([]));

/** What each page shows: names with their managers, and in brackets who is hidden. */
const shown = () =>
  Object.fromEntries(
    store.doc.pages.map(one => {
      const people = Object.values(one.shapes).filter(isOrgShape);
      const words = people.map(shape => {
        // Somebody without a manager gets the key '', which finds no shape, so only the bare name
        // is shown.
        const boss = one.shapes[managerOf(one, shape.id) ?? ''];
        const text = boss ? `${nameOf(shape)}<${nameOf(boss)}` : nameOf(shape);
        return shape.hidden ? `(${text})` : text;
      });
      // Sorting makes the text independent of the order in which shapes were added; an opening
      // bracket sorts before letters, so hidden people come first.
      return [one.name, words.sort().join(' ')];
    }),
  );

/** A company with the team of b on a page of its own, hidden in the overview or not; the overview is open. */
function company(hide: boolean): void {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<b', 'f<d', 'g<c');
  const { pageId } = store;
  select('b');
  run('orgSyncCopy', { hide });
  // The copy command leads away from the overview, so the page noted before it is opened again.
  store.setPage(pageId);
}

const open = (name: string) => store.setPage(store.doc.pages.find(one => one.name === name)!.id);
const drag = (name: string, onto: string) => {
  const [from, to] = [person(name), person(onto)];
  store.select([from.id]);
  store.asOneStep(() => {
    // The shift is the target's place minus the own one, plus 0.3 across: a card at x 2 dragged
    // onto one at x 5 moves by 3.3 and ends just beside the target's position, still on its card.
    store.preview((_, draft) => moveShapes(draft, [from.id], to.x + 0.3 - from.x, to.y - from.y));
    store.commitPreview('Move');
  });
};
const drop = (x: number, y: number, name: string) =>
  store.asOneStep(() => {
    dropMaster(builtinMaster('org.position')!, { x, y });
    // Dropping leaves the new card selected, which is how its id is found. Naming it within the
    // same step keeps drop and name a single undo.
    const [id] = store.sel;
    store.exec('Type', (_, draft) => {
      draft.shapes[id!]!.text = { paras: [{ runs: [{ t: name }] }] };
    });
  });

test.each([
  [
    'dragged on the page of a department',
    () => {
      open('b');
      drag('f', 'e');
    },
    { 'Page-1': 'a b<a c<a d<b e<b f<e g<c', b: 'b d<b e<b f<e' },
  ],
  [
    'dragged out of the department in the overview',
    () => drag('d', 'c'),
    { 'Page-1': 'a b<a c<a d<c e<b f<d g<c', b: 'b e<b' },
  ],
  [
    'dragged into the department in the overview',
    () => drag('c', 'e'),
    { 'Page-1': 'a b<a c<e d<b e<b f<d g<c', b: 'b c<e d<b e<b f<d g<c' },
  ],
  [
    'dropped on a card',
    () => {
      open('b');
      drop(person('f').x, person('f').y, 'x');
    },
    { 'Page-1': 'a b<a c<a d<b e<b f<d g<c x<f', b: 'b d<b e<b f<d x<f' },
  ],
  [
    'dropped on free paper of the page of a department',
    () => {
      open('b');
      drop(20, 20, 'x');
    },
    { 'Page-1': 'a b<a c<a d<b e<b f<d g<c x<b', b: 'b d<b e<b f<d x<b' },
  ],
  [
    'made the head of a department on its page',
    () => {
      open('b');
      store.exec('Connector', (doc, draft) => {
        const line = placeMaster(doc, draft, builtinMaster('conn.dynamic')!, 0, 0);
        // A line begins at the manager and ends at the report, so this puts e above b. In the
        // overview e must then take b's old place under a, giving e<a and b<e, and the page takes
        // the name of its new head.
        const [begin, end] = ['e', 'b'].map(name => ({ shape: person(name).id })) as [
          { shape: string },
          { shape: string },
        ];
        line.conn = { ...line.conn!, dynamic: true, begin, end };
      });
    },
    { 'Page-1': 'a b<e c<a d<b e<a f<d g<c', e: 'b<e d<b e f<d' },
  ],
  [
    'made an assistant',
    () => {
      select('e');
      run('orgSetType', 'Assistant');
    },
    { 'Page-1': 'a b<a c<a d<b e<b f<d g<c', b: 'b d<b e<b f<d' },
  ],
  [
    'parted from the manager',
    () => {
      open('b');
      // The line that ends at d is the one to its manager. Without it d stands alone on both
      // pages, while f stays below d.
      const lineTo = Object.values(page().shapes).find(({ conn }) => conn?.end?.shape === person('d').id)!;
      store.exec('Delete', (_, draft) => deleteShapes(draft, [lineTo.id]));
    },
    { 'Page-1': 'a b<a c<a d e<b f<d g<c', b: 'b d e<b f<d' },
  ],
  [
    'deleted on the page of a department',
    () => {
      open('b');
      select('d');
      run('delete');
    },
    { 'Page-1': 'a b<a c<a e<b f<b g<c', b: 'b e<b f<b' },
  ],
  [
    'deleted in the overview, as the head of a department',
    () => {
      // In the overview d and e move up to a. Their own page shows nobody above b, so both become
      // heads there, and with two heads the page keeps its name.
      select('b');
      run('delete');
    },
    { 'Page-1': 'a c<a d<a e<a f<d g<c', b: 'd e f<d' },
  ],
])('who is %s is so on every page, in one step', (_, work, wanted) => {
  company(false);
  const before = shown();
  const steps = store.undoStack.length;
  work();
  expect(shown()).toEqual(wanted);
  expect(store.undoStack.length).toBe(steps + 1);
  for (const { id } of store.doc.pages) {
    store.setPage(id);
    expect(overlaps()).toEqual([]);
    for (const shape of Object.values(page().shapes).filter(isOrgShape)) {
      expect([shape.sol.org, shape.master]).toEqual([fieldOf(shape, 'Type'), masterOfType(shape.sol.org!)]);
      // The manager may be on another page: on its own page b has no line above it, yet its field
      // must still name a.
      const boss = managerAnywhere(store.doc, page(), shape.id);
      expect(fieldOf(shape, 'Reports To')).toBe(boss ? nameOf(boss) : '');
    }
  }
  // One undo has to bring back all pages, since the changes elsewhere belong to the same step as
  // the edit.
  store.undo();
  expect(shown()).toEqual(before);
});

test('who comes to a department or leaves it is counted where its team is hidden', () => {
  company(true);
  // Counting opens the overview and leaves it open, which is why page b is opened again before
  // each edit there, and why the later drag of g happens in the overview.
  const count = () => {
    open('Page-1');
    return person('b').sol!.collapsed;
  };
  // The folded card of b counts everybody below it, not just direct reports: d, e and f make 3,
  // and x under f makes 4.
  expect([shown()['Page-1'], count()]).toEqual(['(d<b) (e<b) (f<d) a b<a c<a g<c', 3]);
  open('b');
  drop(person('f').x, person('f').y, 'x');
  expect([shown()['Page-1'], count()]).toEqual(['(d<b) (e<b) (f<d) (x<f) a b<a c<a g<c', 4]);
  open('b');
  select('e');
  run('delete');
  expect([shown()['Page-1'], count()]).toEqual(['(d<b) (f<d) (x<f) a b<a c<a g<c', 3]);
  drag('g', 'b');
  expect(shown().b).toBe('b d<b f<d g<b x<f');
  expect(fieldOf(person('g'), 'Reports To')).toBe('b');
});

test.each(['Page-1', 'b'])('an overview stays one when the head of a department is deleted on %s', name => {
  company(true);
  open(name);
  select('b');
  run('delete');
  // The reports of b come into sight under a, but what is below them stays folded, so f remains
  // hidden under d.
  expect(shown()['Page-1']).toBe('(f<d) a c<a d<a e<a g<c');
});

test('charts of the same people that are no copies of each other go their own ways', () => {
  company(false);
  store.execDoc('Copy', doc => {
    const copy = structuredClone(store.docPage);
    // The syncId is what ties copies together; with it removed, the cloned page has the same names
    // but no link to the others.
    for (const shape of Object.values(copy.shapes)) if (shape.sol?.syncId) delete shape.sol.syncId;
    doc.pages.push({ ...copy, id: 'plan', name: 'Plan' });
  });
  const { Plan } = shown();
  drag('d', 'c');
  expect(shown().Plan).toBe(Plan);
  expect(page().name).toBe('Page-1');
});

test('a page that is called after the head of a department goes by the new name, or by that of the next head, and so do links', () => {
  company(false);
  const link = () => page().shapes[person('a').id]!.links![0]!.sub;
  store.exec('Link', (_, draft) => {
    draft.shapes[person('a').id]!.links = [{ id: 'l', address: '', sub: 'b', desc: '' }];
  });
  const type = (name: string, now: string) => {
    const { id } = person(name);
    store.exec('Type', (_, draft) => {
      draft.shapes[id]!.text = { paras: [{ runs: [{ t: now }] }] };
    });
  };
  type('b', 'Bea');
  expect([store.doc.pages[1]!.name, link()]).toEqual(['Bea', 'Bea']);
  // With e gone, d is the only direct report left, so deleting Bea leaves a single head to name
  // the page after.
  select('e');
  run('delete');
  select('Bea');
  run('delete');
  expect([store.doc.pages[1]!.name, link()]).toEqual(['d', 'd']);
});

test('a team that is copied to a page on which some of it are stands there once', () => {
  company(false);
  select('a');
  // Page b already shows b, d, e and f, so only a, c and g may be added.
  run('orgSyncCopy', { page: store.doc.pages[1]!.id, hide: false });
  expect(shown()).toEqual({ 'Page-1': 'a b<a c<a d<b e<b f<d g<c', a: 'a b<a c<a d<b e<b f<d g<c' });
  expect(overlaps()).toEqual([]);
});

test('a team that only a deleted page showed comes back into sight', () => {
  chart('a', 'b<a', 'c<b', 'd<b', 'e<a');
  toOwnPages('b');
  expect(names()).toEqual(['a', 'b', 'e']);
  run('deletePage', store.doc.pages[1]!.id);
  expect(names().sort()).toEqual(['a', 'b', 'c', 'd', 'e']);
});
