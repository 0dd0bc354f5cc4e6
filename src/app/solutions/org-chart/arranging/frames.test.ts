/*
 * Drives the store and the commands as a user would, to check that containers around org chart
 * teams keep the right members and enough room. A test builds a chart from a short notation in
 * which 'b<a' makes b report to a, puts frames around teams, and then edits the chart. The helpers
 * read the current page anew at every call, so results taken before and after an edit can be
 * compared. All tests work on the one shared store, and the page is checked for faults after each.
 */
import { beforeEach, expect, test } from 'vitest';
import { dropMaster } from '../../../canvas/tools/drop-master.ts';
import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { rectInside, rectsIntersect } from '../../../core/geometry/rect.ts';
import { boundsOfIds } from '../../../core/model/bounds.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { arrowHooks } from '../../../core/registries/canvas.ts';
import { store } from '../../../core/store/store.ts';
import { faults } from '../../../core/testing/random.ts';
import '../../../library/stencils/index.ts';
import '../../../shell/edit/index.ts';
import '../../../shell/families/insert-around.ts';
import { run } from '../../../ui/commands.ts';
import '../index.ts';
import { nameOf } from '../fields.ts';
import { chart, drag, overlaps, page, person, select } from '../testing/charts.ts';

// The inner function is what vitest runs once a test is over, so the faults are looked for in the
// page that the test leaves behind.
beforeEach(() => () => expect(faults(page())).toEqual([]));

/**
 * Selecting the team first matters, since the container goes around what is selected. Afterwards
 * the container itself is the selection, which is how its id is found.
 */
const frame = (name: string) => {
  select(name);
  run('orgSelectTeam');
  run('insertContainer');
  return store.sel[0]!;
};
/**
 * Only direct members are named, so a frame within a frame doesn't add its people here. Hidden
 * members count, too.
 */
const held = (id: string) =>
  page()
    .shapes[id]!.cont!.members.map(one => nameOf(page().shapes[one]!))
    .sort()
    .join(' ');
/** What lies in a frame, on its heading or across its edge and doesn't belong there, and lines that it hides. */
const untidy = () => {
  const { shapes } = page();
  const root = page().root.filter(id => !shapes[id]!.hidden);
  // Climbs from container to container, so that somebody in an inner frame counts as being in the
  // outer one as well.
  const isIn = (id: string, frame: string): boolean => {
    const home = shapes[id]!.memberOf;
    return home === frame || (home !== undefined && isIn(home, frame));
  };
  return root
    .filter(id => shapes[id]!.cont)
    .flatMap(id => {
      const box = shapeBounds(page(), shapes[id]!);
      const heading = { ...box, h: shapes[id]!.cont!.headingSize ?? 0.3 };
      return root.flatMap((one, at) => {
        const [shape, bounds] = [shapes[one]!, shapeBounds(page(), shapes[one]!)];
        // A frame isn't measured against one that surrounds it; the inner one is judged when the
        // turn of the outer one comes.
        if (one === id || isIn(id, one)) return [];
        // What comes earlier in the root list is drawn first, so a line before the frame lies
        // behind it.
        if (shape.kind === 'line') return at < root.indexOf(id) ? ['hidden line'] : [];
        // Members must lie wholly inside and clear of the heading; strangers may not even touch
        // the box.
        const isRight = isIn(one, id)
          ? rectInside(bounds, box) && !rectsIntersect(bounds, heading)
          : !rectsIntersect(bounds, box);
        return isRight ? [] : [nameOf(shape)];
      });
    });
};

test('frames around teams have room of their own, and go on holding their teams and nobody else', () => {
  chart('a', 'b<a', 'c<a', 'd<a', 'e<b', 'f<b', 'g<c', 'h<c', 'i<d');
  const [left, right] = [frame('b'), frame('c')];
  const leave = (name: string) => {
    select(name);
    run('delete');
  };
  // Stops at the first hook that takes the arrow on; the new card is called 'Name'.
  const add = (manager: string) => arrowHooks.some(hook => hook(person(manager), 'down'));
  // The steps build on one another. Once e has moved from b's team to g's, for example, it stays
  // in the right frame through all later rows, even after c and g are deleted.
  const steps: [what: string, work: () => unknown, left: string, right: string][] = [
    ['framed', () => undefined, 'b e f', 'c g h'],
    ['moved in with a team', () => drag('d', 'c'), 'b e f', 'c d g h i'],
    ['moved from one to the other', () => drag('e', 'g'), 'b f', 'c d e g h i'],
    ['moved out', () => drag('h', 'a'), 'b f', 'c d e g i'],
    ['added', () => add('f'), 'Name b f', 'c d e g i'],
    ['without the manager', () => leave('c'), 'Name b f', 'd e g i'],
    ['without somebody in the middle', () => leave('g'), 'Name b f', 'd e i'],
    ['arranged otherwise', () => run('orgLayout', 'vr'), 'Name b f', 'd e i'],
    ['to the right', () => run('orgLayout', 'lr'), 'Name b f', 'd e i'],
    ['in one row', () => run('orgLayout', 'h'), 'Name b f', 'd e i'],
    ['with a frame of frames', () => frame('a'), 'Name b f', 'd e i'],
  ];
  for (const [what, work, inLeft, inRight] of steps) {
    work();
    expect([what, held(left), held(right), untidy(), overlaps()]).toEqual([what, inLeft, inRight, [], []]);
  }
  // A layout of a chart that is already in order must change nothing, down to the identity of the
  // document.
  const { doc } = store;
  run('orgRelayout');
  expect(store.doc).toBe(doc);
});

test('a framed chart fits its page with its frames', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<b', 'f<c', 'g<c', 'h<c');
  frame('b');
  const id = frame('c');
  // Gives the page a small fixed size of 8 by 5, without a base size that could stand in for it.
  store.exec('Page', (_, draft) => {
    Object.assign(draft, { w: 8, h: 5 });
    delete draft.autoBase;
  });
  run('orgBestFit');
  const all = boundsOfIds(page(), page().root)!;
  expect([held(id), untidy(), overlaps()]).toEqual(['c f g h', [], []]);
  // The four gaps are left, top, right and bottom, measured from the outermost shapes, frames
  // included.
  expect([all.x, all.y, page().w - all.x - all.w, page().h - all.y - all.h].every(gap => gap > 0.4)).toBe(true);
});

test('a frame is hidden with the team that it holds, and comes back with it', () => {
  chart('a', 'b<a', 'c<b', 'd<b', 'e<a');
  select('c', 'd');
  run('insertContainer');
  const id = store.sel[0]!;
  const isSeen = () => !page().shapes[id]!.hidden;
  select('b');
  run('orgSubordinates', 'hide');
  // Both c and d are hidden below b, hence the count of 2.
  expect([isSeen(), person('b').sol!.collapsed]).toEqual([false, 2]);
  run('orgSubordinates', 'show');
  expect([isSeen(), held(id), untidy(), overlaps()]).toEqual([true, 'c d', [], []]);
});

test('a Team Frame is put around the team on which it is dropped', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<b');
  const { x, y } = person('b');
  dropMaster(builtinMaster('org.teamFrame')!, { x, y });
  expect([held(store.sel[0]!), untidy(), overlaps()]).toEqual(['b d e', [], []]);
});

test('a frame keeps no room for people in it whose manager hides them, also when others move', () => {
  chart('a', 'b<a', 'c<a', 'd<b', 'e<c', 'f<c', 'g<e', 'h<e', 'i<e');
  frame('b');
  const id = frame('c');
  // Rounded to three decimals, so that tiny differences in arithmetic don't fail the comparison at
  // the end.
  const size = () => [page().shapes[id]!.w, page().shapes[id]!.h].map(side => side.toFixed(3));
  const whole = size();
  select('e');
  run('orgSubordinates', 'hide');
  const { w, h } = page().shapes[id]!;
  // With g, h and i hidden, the frame loses both the width of their row and its height.
  expect([w < Number(whole[0]), h < Number(whole[1]), untidy()]).toEqual([true, true, []]);
  drag('f', 'b');
  // With f gone as well, the frame must shrink again rather than return to room for the hidden
  // three.
  expect([page().shapes[id]!.w < w, untidy()]).toEqual([true, []]);
  drag('f', 'c');
  select('e');
  run('orgSubordinates', 'show');
  expect([size(), untidy(), overlaps()]).toEqual([whole, [], []]);
});
