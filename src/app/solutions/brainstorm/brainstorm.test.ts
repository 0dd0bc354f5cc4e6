/*
 * Tries mind maps by running the brainstorm commands on the store and reading the page back. Each
 * test begins with an empty drawing that gets one main topic, and ends with a check that the page
 * has no faults. The helpers find topics by their text, so the texts within a test must differ.
 * Many tests compare places before and after a step, since adding, moving or removing a topic lays
 * out the map again and may also enlarge the page.
 */
import { beforeEach, expect, test } from 'vitest';
import { autoConnect } from '../../canvas/tools/auto-connect.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { faults } from '../../core/testing/random.ts';
import type { Shape } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { rounded } from '../../lib/round.ts';
import { enabled, run } from '../../ui/commands.ts';
import './index.ts';
import { topicRows } from './exchange.ts';
import { parseOutline } from './outline-text.ts';
import { childTopics, LAYOUTS, outlineItems, topicText } from './topics.ts';

/**
 * Asked anew at each call, so the helpers see the page after the latest step, or the one that the
 * store has switched to.
 */
const page = () => store.docPage;
/**
 * Looks only at the shapes at the top level of the page and takes the first with this text.
 */
const topic = (text: string) =>
  page()
    .root.map(id => page().shapes[id]!)
    .find(shape => topicText(shape) === text)!;
const select = (...texts: string[]) => store.select(texts.map(text => topic(text).id));
/**
 * Writes the depth as dashes: a topic two levels below a main topic reads "--b1".
 */
const outline = () => slots.outlineItems!(page()).map(({ text, depth }) => `${'-'.repeat(depth)}${text}`);
const add = (parent: string, ...texts: string[]) => {
  select(parent);
  // Each line of the argument becomes one subtopic of the selected topic.
  run('bsMultipleSubtopics', texts.join('\n'));
};
const overlaps = () => {
  const boxes = outlineItems(page()).map(({ id }) => page().shapes[id]!);
  // `x` and `y` are centres, so two boxes meet when the centres are nearer than half of both sizes
  // together, on both axes. Boxes that just touch don't count: two of width 1 with centres 1 apart
  // give 1 < 1, which is false.
  const meet = (a: Shape, b: Shape) => Math.abs(a.x - b.x) < (a.w + b.w) / 2 && Math.abs(a.y - b.y) < (a.h + b.h) / 2;
  return boxes.flatMap((a, i) =>
    boxes.slice(i + 1).flatMap(b => (meet(a, b) ? `${topicText(a)}/${topicText(b)}` : [])),
  );
};

beforeEach(() => {
  store.setDoc(drawing({}));
  run('bsMainTopic');
  // Ends the typing that a new topic begins, so the tests start from a quiet state.
  store.set('editing', null);
  // The function given back runs after each test, so every one of them also checks the page it
  // leaves behind.
  return () => expect(faults(page())).toEqual([]);
});

test.each(LAYOUTS)('%s: the main topic stays, and topics keep their order, whatever is added', layout => {
  run('bsLayout', layout);
  const { x, y } = topic('Main Topic');
  // The page can grow on the side of its origin, which shifts all coordinates. `autoBase` shifts
  // with them, so the difference between the two stays the same when the topic hasn't really
  // moved.
  const before = page().autoBase ?? { x: 0, y: 0 };
  /** Where the main topic is on the page as it was before it grew. */
  const main = () => {
    const base = page().autoBase ?? { x: 0, y: 0 };
    const shape = topic('Main Topic');
    return [shape.x - base.x, shape.y - base.y];
  };
  add('Main Topic', 'a', 'b', 'c');
  add('b', 'b1', 'b2');
  add('Main Topic', 'd', 'e', 'f');
  add('b', 'b3');
  // Spreading the string gives nine topics, "1" to "9", enough to make one branch much larger than
  // the others.
  add('f', ...'123456789');
  expect(main()).toEqual([expect.closeTo(x - before.x), expect.closeTo(y - before.y)]);
  expect(outline().join(' ')).toBe('Main Topic -a -b --b1 --b2 --b3 -c -d -e -f --1 --2 --3 --4 --5 --6 --7 --8 --9');
  expect(overlaps()).toEqual([]);
  expect(page().layout.bs).toBe(layout);
});

test('a new topic is one step, which also shows the tab, and is ready to be named', () => {
  // The newest step comes first in this list. Adding the main topic made one step, though it also
  // entered the solution in the document.
  expect(store.undoLabels()).toEqual(['Main Topic']);
  expect(store.doc.solutions).toEqual(['brainstorm']);
  select('Main Topic');
  run('bsSubtopic');
  expect(store.undoLabels()).toEqual(['Add Topic', 'Main Topic']);
  expect(store.editing).toEqual({ id: topic('Topic').id, select: 'all' });
  store.set('editing', null);
  // The new topic is still selected, so its peer becomes the second child of the main topic.
  run('bsPeer');
  expect(childTopics(page(), topic('Main Topic').id)).toHaveLength(2);
});

test('a topic is as high as a long text asks, and has its height again with a short one', () => {
  const long = 'An idea that takes more than a few words, so many that they fill five lines or six';
  add('Main Topic', long, 'a');
  const { id, h } = topic(long);
  expect([h > 2 * topic('a').h, overlaps()]).toEqual([true, []]);
  // Changes the text by an ordinary step and not by a brainstorm command; the height has to follow
  // all the same.
  const type = (t: string) =>
    store.exec('Type', (_, page) => {
      page.shapes[id]!.text = { paras: [{ runs: [{ t }] }] };
    });
  type('short');
  expect(topic('short').h).toBe(topic('a').h);
  type(long);
  // The height comes back exactly, so it depends on the text and not on the heights before.
  expect(topic(long).h).toBe(h);
});

test('topics hang where they are dragged, but never below themselves', () => {
  add('Main Topic', 'a', 'b');
  add('a', 'a1');
  // A null parent is passed on as it is and asks for a main topic.
  const move = (text: string, to: string | null) =>
    run('bsMoveTopic', { id: topic(text).id, parent: to && topic(to).id });
  // The next four moves must be refused: below its own subtopic, below itself, to the parent it
  // has already, and to a parent that doesn't exist. Comparing the document by identity shows that
  // not even an equal copy was made.
  const before = store.doc;
  move('a', 'a1');
  move('a', 'a');
  move('a1', 'a');
  run('bsMoveTopic', { id: topic('Main Topic').id, parent: 'nothing' });
  expect(store.doc).toBe(before);
  move('a', 'b');
  expect(outline()).toEqual(['Main Topic', '-b', '--a', '---a1']);
  move('a', null);
  // The subtopic goes along with its parent when that becomes a main topic.
  expect(outline()).toEqual(['Main Topic', '-b', 'a', '-a1']);
  expect(topic('a').sol!.bs).toBe('main');
  expect(overlaps()).toEqual([]);
});

test.each(LAYOUTS)('%s: topics stay where the user put them, in every branch, until all are arranged', layout => {
  run('bsLayout', layout);
  add('Main Topic', 'a', 'b', 'c', 'd');
  add('a', 'a1', 'a2');
  add('c', 'c1');
  const fromMain = () => {
    const main = topic('Main Topic');
    // Places are taken relative to the main topic, so a shift of the whole map doesn't count, and
    // rounding removes the noise of the arithmetic.
    return ['a1', 'c', 'c1'].map(text => [topic(text).x - main.x, topic(text).y - main.y].map(v => rounded(v, 3)));
  };
  const ids = ['a1', 'c', 'c1'].map(text => topic(text).id);
  // Moves a subtopic, a whole branch's head and its subtopic, so that moved topics lie on two
  // levels.
  store.exec('Move', (_, draft) => moveShapes(draft, ids, 2.3, 3.1));
  const placed = fromMain();
  add('a', 'a3');
  add('Main Topic', 'e');
  add('c', 'c2', 'c3', 'c4', 'c5');
  expect(fromMain()).toEqual(placed);
  expect(overlaps()).toEqual([]);
  // Moving a topic to a new page switches to that page, so the old one is noted to come back to.
  const { pageId } = store;
  store.select([topic('b').id]);
  run('bsMoveToNewPage');
  store.setPage(pageId);
  expect(fromMain()).toEqual(placed);
  store.select([]);
  // Choosing the layout again, even the same one, arranges all topics and gives up the places set
  // by hand.
  run('bsLayout', layout);
  expect(fromMain()).not.toEqual(placed);
});

test.each(LAYOUTS)('%s: topics that nobody moved stay on their side of those that were', layout => {
  run('bsLayout', layout);
  add('Main Topic', 'a', 'b', 'c', 'd', 'e', 'f');
  const sides = () => {
    const main = topic('Main Topic');
    // 'c' and 'f' are missing here because they are the ones moved below.
    return ['a', 'b', 'd', 'e'].map(text => {
      const { x, y } = topic(text);
      // Only the side counts: -1, 0 or 1 on each axis. Rounding to one digit first makes an offset
      // such as 0.04 count as level.
      return [x - main.x, y - main.y].map(v => Math.sign(rounded(v, 1)));
    });
  };
  const before = sides();
  const { x, y } = topic('Main Topic');
  store.exec('Move', (_, draft) => {
    Object.assign(draft.shapes[topic('c').id]!, { x: x - 6, y: y + 5 });
    Object.assign(draft.shapes[topic('f').id]!, { x: x + 6, y: y - 5 });
  });
  // The move alone isn't the point; adding a topic makes the map lay itself out around the moved
  // ones.
  add('a', 'a1');
  expect(sides()).toEqual(before);
});

test('a topic that becomes a main topic finds a place beside the map, which stays', () => {
  add('Main Topic', 'a', 'b', 'c', 'd', 'e', 'f');
  add('c', 'c1', 'c2');
  // Measured against `autoBase`, because room for the new main topic may enlarge the page.
  const place = () => {
    const { x, y } = page().autoBase ?? { x: 0, y: 0 };
    const main = topic('Main Topic');
    return [main.x - x, main.y - y];
  };
  const before = place();
  run('bsMoveTopic', { id: topic('c').id, parent: null });
  expect(place()).toEqual(before.map(value => expect.closeTo(value)));
  expect(overlaps()).toEqual([]);
});

test('the lines of a radial map fan out; that to a topic which is dragged elsewhere finds its own way', () => {
  add('Main Topic', ...'abcdefghijklmnopqrst');
  // Finds the line by the shape that its end is attached to.
  const lineTo = (text: string) =>
    Object.values(page().shapes).find(({ conn }) => conn?.end?.shape === topic(text).id)!;
  const main = topic('Main Topic');
  // `main.x + main.w / 2` is the right edge, so these eight lines must all leave from that side.
  for (const text of 'bcdefghi') expect([text, lineTo(text).route![0]!.x]).toEqual([text, main.x + main.w / 2]);
  const { id, x } = topic('e');
  store.exec('Move', (_, draft) => {
    // Mirrors the topic across the main one: with the main topic at 5 and this one at 8 it lands
    // at 2.
    draft.shapes[id]!.x = 2 * main.x - x;
  });
  // The end at 'e' has lost its fixed point and holds only the shape, while 'f', which wasn't
  // moved, keeps the middle of its left side.
  expect([lineTo('e').conn!.end, lineTo('f').conn!.end!.rel]).toEqual([{ shape: id }, { x: 0, y: 0.5 }]);
  expect(lineTo('e').route![0]!.x).toBeLessThanOrEqual(topic('Main Topic').x);
});

test('a topic moves to a new page with all below it', () => {
  add('Main Topic', 'a', 'b');
  add('a', 'a1', 'a2');
  select('Main Topic');
  // The only main topic has no map to leave, so the command is off for it.
  expect(enabled('bsMoveToNewPage')).toBe(false);
  select('a');
  const old = store.pageId;
  run('bsMoveToNewPage');
  expect(store.doc.pages.map(({ id, name }) => [id === old, name])).toEqual([
    [true, 'Page-1'],
    [false, 'a'],
  ]);
  // The store now shows the new page, where 'a' has become the main topic.
  expect(outline()).toEqual(['a', '-a1', '-a2']);
  store.undo();
  // One undo takes back the new page and returns the whole branch to its old place.
  expect(outline()).toEqual(['Main Topic', '-a', '--a1', '--a2', '-b']);
});

test('topics that lead to each other in a ring are listed and laid out once', () => {
  const bs = { sol: { bs: 'topic' } };
  // Each topic is below the other, so no root stands out and a walk without a memory of visited
  // topics would never end.
  store.setDoc(drawing({ a: box(2, 2, 1, 1, bs), b: box(4, 2, 1, 1, bs), ab: line('a', 'b'), ba: line('b', 'a') }));
  run('bsLayout', 'tree-lr');
  expect(outlineItems(page()).map(({ id, depth }) => id + depth)).toEqual(['a0', 'b1']);
});

test('symbols go on and off together, and the legend follows', () => {
  add('Main Topic', 'a', 'b');
  run('bsLegend');
  const legend = () => Object.values(page().shapes).find(({ sol }) => sol?.bsLegend)!;
  // `y` is the centre, so this edge must stay put while the height changes.
  const top = legend().y - legend().h / 2;
  select('a');
  run('bsSymbol', 'star');
  select('a', 'b');
  run('bsSymbol', 'idea');
  // Only 'a' has the star, so it is added to 'b' and stays on 'a'. That is why the two lists
  // differ in order.
  run('bsSymbol', 'star');
  expect([topic('a').sol!.marks, topic('b').sol!.marks]).toEqual([
    ['star', 'idea'],
    ['idea', 'star'],
  ]);
  expect([legend().h, legend().y - legend().h / 2, legend().sol!.marks]).toEqual([
    expect.closeTo(1.02),
    expect.closeTo(top),
    ['idea', 'star'],
  ]);
  // Now both have the star, so the same command takes it off both; 'clear' then removes what is
  // left.
  run('bsSymbol', 'star');
  run('bsSymbol', 'clear');
  expect([topic('a').sol, legend().h]).toEqual([{ bs: 'topic' }, expect.closeTo(0.76)]);
});

test('what lies on a topic stays on it when the map is laid out', () => {
  const main = page().root[0]!;
  add(topicText(page().shapes[main]!), 'One', 'Two', 'Three');
  const places = () => ['star', topic('Two').id].map(id => page().shapes[id]!);
  const { x, y } = topic('Two');
  store.exec('Mark', (_, draft) => {
    // The star is tied to the topic by nothing but its position, 0.2 to the right of the centre.
    draft.shapes.star = box(x + 0.2, y, 0.1, 0.1)('star', draft);
    draft.root.push('star');
  });
  add('Two', 'Four', 'Five');
  const [star, two] = places();
  // Rounding a tiny negative number gives -0, which `toEqual` tells apart from 0; adding 0 turns
  // it into 0.
  expect([star!.x - two!.x, star!.y - two!.y].map(way => Math.round(way * 100) / 100 + 0)).toEqual([0.2, 0]);
});

test('a diagram style dresses every topic, and those that follow', () => {
  add('Main Topic', 'a', 'b');
  run('bsDiagramStyle', 1);
  add('b', 'b1');
  // 'b1' was added after the style was chosen and is dressed too: it has the `c` of its parent
  // 'b', while `s` goes from 4 over 2 to 1 down the levels.
  expect(['Main Topic', 'a', 'b', 'b1'].map(text => [topic(text).geom, topic(text).quick])).toEqual([
    [
      { t: 'preset', p: 'ellipse' },
      { c: 0, s: 4 },
    ],
    [
      { t: 'preset', p: 'ellipse' },
      { c: 1, s: 2 },
    ],
    [
      { t: 'preset', p: 'ellipse' },
      { c: 2, s: 2 },
    ],
    [
      { t: 'preset', p: 'ellipse' },
      { c: 2, s: 1 },
    ],
  ]);
});

test.each([
  ['Markdown', '\uFEFF# a\n\n## b\n- c\n  * d\n# e', 'a0 b1 c2 d3 e0'],
  ['indented text', 'a\n  b\n    c\r\n  d\n\te', 'a0 b1 c2 d1 e2'],
  ['marks', '- [x] **a** & [b](https://c.d)\n- *e* `f` 2*3*4 g_h_i', 'a & b0 e f 2*3*4 g_h_i0'],
  ['numbers and nothing', '1. a\n2) b\n1.5 c\n-\n- -3', 'a0 b0 1.5 c0 -30'],
])('an outline is read: %s', (_, source, expected) => {
  // Text and depth are written together, so "-30" is the topic "-3" at depth 0. In that source
  // "1." and "2)" are list marks but "1.5" is text, and a lone dash makes no topic. In the
  // indented one the tab counts as deeper than two spaces, which puts "e" below "d".
  expect(
    parseOutline(source)
      .map(({ text, depth }) => text + depth)
      .join(' '),
  ).toBe(expected);
});

test('an imported outline has main topics at its lowest level, and no gaps', async () => {
  store.setDoc(drawing({}));
  await run('bsImportOutline', '    a\n            b\n    c');
  // The smallest indent, four spaces, becomes depth 0, and the jump from 4 to 12 spaces counts as
  // one level.
  expect(outline()).toEqual(['a', '-b', 'c']);
  expect(store.toast?.text).toBe('Imported 3 topics.');
  // One row per topic, with its text in the column of its depth and the other columns empty.
  expect(topicRows(outlineItems(page()))).toEqual([
    ['Main topic', 'Level 2'],
    ['a', ''],
    ['', 'b'],
    ['c', ''],
  ]);
});

test('topics of an imported outline that skip the same level are siblings', async () => {
  store.setDoc(drawing({}));
  await run('bsImportOutline', '- a\n  - b\n- c\n    1. d\n    2. e\n# f\n### g\n### h');
  // 'd' and 'e' are indented further than 'b', and 'g' and 'h' skip a heading level. Both pairs
  // still end one level below their parent, side by side.
  expect(outline()).toEqual(['a', '-b', 'c', '-d', '-e', 'f', '-g', '-h']);
});

test('the arrows of a topic add topics below it', () => {
  autoConnect(topic('Main Topic').id, 'right');
  // The added topic is left selected, which is how the test gets hold of it.
  const [added] = store.selShapes;
  expect(childTopics(page(), topic('Main Topic').id)).toContain(added!.id);
  // The same step name as for the command, and the new topic is open for typing here too.
  expect([store.undoLabels()[0], store.editing?.id]).toEqual(['Add Topic', added!.id]);
});
