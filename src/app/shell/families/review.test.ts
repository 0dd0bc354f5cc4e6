/*
 * Runs the review commands and the accessibility check against small drawings put into the shared
 * store. Importing the index registers the commands that run() calls by id, and a mocked bridge
 * answers their message boxes. Most tests set a document, run a command and read the store or the
 * text of the box. The state of the store carries over between steps, so the order of calls within
 * a test matters.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { MessageBoxOptions } from '../../../../host/bridge.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import { THEMES } from '../../core/theme/themes.ts';
import type { Shape, Style } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { countCut, snippetArea } from '../../render/snippet-area.ts';
import { run } from '../../ui/commands.ts';
import { accessibilityIssues } from './accessibility.ts';
import './index.ts';

/**
 * The number it resolves to is the button pressed. 0 is the default and confirms; a test that
 * wants a refusal queues another number for one call.
 */
const message = vi.fn(async (_options: MessageBoxOptions) => 0);
let restore = () => {};

// Clearing the calls lets a test read mock.calls[0] as its own first message box.
beforeEach(() => {
  restore = setBridge({ message });
  message.mockClear();
});

afterEach(() => restore());

/**
 * Reduces each issue to its rule and shape id. Issues about a page or its order have no shape, so
 * undefined stands there.
 */
const issues = () => accessibilityIssues(store.doc).map(({ rule, shape }) => [rule, shape]);

describe('the accessibility check', () => {
  const text = (color: string, fill: string, size = 12): Partial<Shape> => ({
    text: textOf('Text'),
    style: { fill: { type: 'solid', color: fill }, char: { color, size } },
  });

  // Grey #777777 on white comes to about 4.48:1, which is shown as 4.5 but still falls short of
  // the limit, so the comparison must use the unrounded ratio. The last row repeats the colours of
  // the second: only its size of 18 points keeps it from being reported.
  test.each([
    ['#777777', '#ffffff', 12, '4.5'],
    ['#aaaaaa', '#ffffff', 12, '2.3'],
    ['#000000', '#808080', 11, undefined],
    ['#aaaaaa', '#ffffff', 18, undefined],
  ])('text in %s on %s with %i points', (color, fill, size, ratio) => {
    store.setDoc(drawing({ a: box(2, 2, 1, 1, text(color, fill, size)) }));
    const found = accessibilityIssues(store.doc).map(issue => issue.text);
    expect(found).toEqual(ratio ? [`Text contrast is low (${ratio}:1). Aim for at least 4.5:1.`] : []);
  });

  // White on the undiluted blue would reach about 8.7:1 and pass. It is reported only because the
  // half-transparent fill is mixed with the paler page behind it before the contrast is taken.
  test('sees what shines through a fill', () => {
    const fill = { type: 'solid', color: '#1f4e79', transparency: 0.5 } as const;
    const shown = (char?: Style['char']) => {
      store.setDoc(drawing({ a: box(2, 2, 1, 1, { text: textOf('Text'), style: { fill, ...(char && { char }) } }) }));
      return issues();
    };
    expect(shown()).toEqual([]);
    expect(shown({ color: '#ffffff' })).toEqual([['contrast', 'a']]);
  });

  // The shape called drawn has neither a master nor an image, so nothing is asked of it. A title
  // in alt is enough to satisfy the rule.
  test('asks for words where there are none, but not of scenery, containers and what is hidden', () => {
    const master = 'basic.rectangle';
    store.setDoc(
      drawing({
        silent: box(2, 2, 1, 1, { master }),
        told: box(4, 2, 1, 1, { master, alt: { title: 'A box' } }),
        drawn: box(6, 2),
        picture: box(8, 2, 1, 1, { image: { asset: 'img' } }),
        holder: box(2, 5, 1, 1, { master, cont: { kind: 'container', members: [] } }),
        back: box(4, 5, 1, 1, { master, sol: { background: 'flow' } }),
        hidden: box(6, 5, 1, 1, { master, hidden: true }),
      }),
    );
    expect(issues()).toEqual([
      ['altText', 'silent'],
      ['altText', 'picture'],
    ]);
    // An issue is ignored by its id, so the id has to come out the same when the check runs again
    // on the same drawing.
    const [first] = accessibilityIssues(store.doc);
    store.setDoc({ ...store.doc, validation: { ignored: [first!.id] } });
    expect(issues()).toEqual([['altText', 'picture']]);
  });

  // The group without alt text isn't reported itself, but its picture and its pale text are. The
  // title of the other group also answers for the logo inside it.
  test('looks into groups, but not for words of what a group or a master speaks for', () => {
    const picture = { image: { asset: 'img' } };
    const pale = box(1, 0.5, 1, 1, text('#aaaaaa', '#ffffff'));
    store.setDoc(
      drawing({
        photo: box(0.5, 0.5, 1, 1, picture),
        note: pale,
        silent: group(2, 2, 2, 1, ['photo', 'note']),
        logo: box(0.5, 0.5, 1, 1, picture),
        told: group(6, 2, 2, 1, ['logo'], { alt: { title: 'Two friends' } }),
      }),
    );
    expect(issues()).toEqual([
      ['altText', 'photo'],
      ['contrast', 'note'],
    ]);
  });

  test('finds nothing in what themes do by themselves', () => {
    const words = textOf('Text');
    // Seven colours times six styles give 42 quick looks, and one more box has none. All of them
    // are checked under each variant of each theme.
    const looks = [1, 2, 3, 4, 5, 6, 7].flatMap(c => [0, 1, 2, 3, 4, 5].map(s => ({ c, s })));
    const boxes = looks.map((quick, i) => [`q${i}`, box(1 + i, 1, 1, 1, { text: words, quick })] as const);
    const doc = drawing(Object.fromEntries([['plain', box(1, 4, 1, 1, { text: words })], ...boxes]));
    // Each finding becomes a line with theme, variant and quick look, so a failure names the
    // combination that caused it.
    const hard = THEMES.flatMap(({ id, variants }) =>
      variants.flatMap((_, variant) =>
        accessibilityIssues({ ...doc, theme: { ...doc.theme, id, variant } }).map(
          ({ shape, text }) => `${id} ${variant} ${JSON.stringify(doc.pages[0]!.shapes[shape!]?.quick)} ${text}`,
        ),
      ),
    );
    expect(hard).toEqual([]);
  });

  // A single page needs no name. With a second one both are reported, the first page included.
  test('asks for names of pages when there are several', () => {
    store.setDoc(drawing({}));
    expect(issues()).toEqual([]);
    run('newPage');
    expect(issues()).toEqual([
      ['pageName', undefined],
      ['pageName', undefined],
    ]);
  });

  test('tells when the page is read back and forth', () => {
    const at = (x: number, y: number) => box(x, y, 1, 0.5, text('#000000', '#ffffff'));
    // Turns "x,y" places into shapes s0, s1 and so on; their order in the string is the order in
    // which they are read.
    const order = (places: string) =>
      drawing(
        Object.fromEntries(
          places.split(' ').map((place, i) => {
            const [x, y] = place.split(',').map(Number);
            return [`s${i}`, at(x!, y!)];
          }),
        ),
      );
    // Read in this order, the eye goes back up the page twice: from 8,6 to 2,1 and from 2,6 to
    // 8,1. Going row by row, s1 s3 s2 s0, cures it. The three places further down go back up only
    // once, which is let pass.
    store.setDoc(order('8,6 2,1 2,6 8,1'));
    expect(issues()).toEqual([['readingOrder', undefined]]);
    run('setReadingOrder', ['s1', 's3', 's2', 's0']);
    expect(issues()).toEqual([]);
    store.setDoc(order('8,6 2,1 8,1'));
    expect(issues()).toEqual([]);
  });
});

// The background page counts as a page. The text has 14 characters with its line break, which
// isn't counted, so 13 remain; the break still parts two words.
test('words and characters are counted on all pages', async () => {
  store.setDoc(drawing({ a: box(2, 2, 1, 1, 'Two words\nmore'), b: box(4, 2) }));
  run('newBackground');
  await run('wordCount');
  expect(message.mock.calls[0]![0].detail).toBe(
    'Pages: 2\nShapes: 2\nShapes with text: 1\nWords: 3\nCharacters (with spaces): 13',
  );
});

test('what no shape uses is removed after a question, in one step', async () => {
  // The asset called source is used only through the cad data of the shape, not as its image. It
  // must count as used all the same, which leaves old and older as the two unused pictures.
  const doc = drawing({ a: box(2, 2, 1, 1, { image: { asset: 'used' }, sol: { cad: { from: 'source' } } as object }) });
  const asset = { mime: 'image/png', data: 'data:image/png,' };
  doc.assets = { used: asset, source: asset, old: asset, older: asset };
  doc.masters.m = { id: 'm', name: 'M', kind: 'shape', w: 1, h: 1, geom: { t: 'none' } };
  store.setDoc(doc);
  message.mockResolvedValueOnce(1);
  await run('reduceFileSize');
  expect(message.mock.calls[0]![0].detail).toBe(
    'Remove 1 unused master shape, 2 unused pictures and 0 unused data graphics?',
  );
  // The queued answer 1 refused the first run, so no step was recorded. The second run gets the
  // default 0 and goes ahead.
  expect(store.canUndo).toBe(false);
  await run('reduceFileSize');
  expect([Object.keys(store.doc.assets), store.doc.masters]).toEqual([['used', 'source'], {}]);
  // A single undo has to bring back all four assets, which shows that the removal was one step.
  store.undo();
  expect(Object.keys(store.doc.assets)).toHaveLength(4);
});

// Names are planted in properties, comments, initials, replies and file paths. The title says
// nothing about a person and has to stay.
test('personal information is removed everywhere', async () => {
  const doc = drawing({});
  doc.props = { author: 'Ada', company: 'Engines', title: 'Plan' };
  doc.pages[0]!.comments = [
    { id: 'c', author: 'Ada', initials: 'AL', date: '', text: 'Hi', replies: [{ author: 'Bo', date: '', text: '' }] },
  ];
  const table = { id: 'r', name: 'Desks', columns: [], key: '', refreshed: '', rows: [] };
  doc.recordsets = [{ ...table, source: '/home/ada/desks.xlsx' }];
  doc.pages[0]!.dv = { path: '/home/ada/steps.xlsx' };
  store.setDoc(doc);
  await run('removePersonalInfo');
  expect(store.doc.props).toEqual({ title: 'Plan', noPersonal: true });
  // Searching the whole serialized document also finds a name left in a place that the test
  // doesn't list. The initials are matched with their quotes, so that the same letters within a
  // word don't count.
  expect(JSON.stringify(store.doc)).not.toMatch(/Ada|"AL"|Bo\b|ada/);
});

describe('slide snippets', () => {
  const titles = () => store.doc.snippets?.map(snippet => snippet.title);

  // The box spans 3 to 5 across and 3.5 to 4.5 down; room of 0.25 on each side gives the first
  // rectangle. With nothing selected the scroll position decides: a view that begins left of the
  // page at -3 is held to x 0.
  test('are the selection with room around it, or what is in sight of the page', () => {
    store.setDoc(drawing({ a: box(4, 4, 2, 1) }, { name: 'Plan' }));
    store.select(['a']);
    run('snippetAdd');
    store.select([]);
    store.scroll = { x: -3, y: 5 };
    run('snippetAdd');
    store.scroll = { x: -1, y: 0.5 };
    run('snippetAdd');
    const { w, h } = store.docPage;
    expect(store.doc.snippets).toMatchObject([
      { title: 'Plan', rect: { x: 2.75, y: 3.25, w: 2.5, h: 1.5 } },
      { title: 'Plan 2', rect: { x: 0, y: 5 } },
      { title: 'Plan 3', rect: { x: 0, y: 0, w, h } },
    ]);
    run('snippetRemove', store.doc.snippets![2]!.id);
    const [one, two] = store.doc.snippets!.map(({ id }) => id);
    // Moving the first snippet up or the last one down changes nothing and must not leave an empty
    // step to undo.
    const { length } = store.undoStack;
    run('snippetMove', { id: one, dir: -1 });
    run('snippetMove', { id: two, dir: 1 });
    expect(store.undoStack).toHaveLength(length);
    run('snippetMove', { id: two, dir: -1 });
    run('snippetRename', { id: one, title: 'x'.repeat(200) });
    expect(titles()).toEqual(['Plan 2', 'x'.repeat(120)]);
    run('snippetRemove', two);
    expect(titles()).toHaveLength(1);
  });

  // Both snippets start 1.5 high. When b moves to y 5, the shapes reach from 1.5 to 5.5, so the
  // snippet of the whole drawing grows to 4.5 with its room, while that of a alone stays.
  test('grow with a drawing that they show as a whole, and are cut at the edge of a part', () => {
    store.setDoc(drawing({ a: box(2, 2, 2, 1), b: box(6, 2, 2, 1) }));
    const [all, part] = [['a', 'b'], ['a']].map(ids => {
      store.select(ids);
      run('snippetAdd');
      return store.doc.snippets!.at(-1)!;
    });
    store.exec('Move', (_, page) => {
      page.shapes.b!.x = 3.5;
      page.shapes.b!.y = 5;
    });
    const { doc, docPage: page } = store;
    expect([all, part].map(snippet => snippetArea(doc, page, snippet!).h)).toEqual([4.5, 1.5]);
    // The right edge at 3 touches the side of a, which doesn't count as cut, and runs through b,
    // which now spans 2.5 to 4.5.
    expect(countCut(doc, page, { x: 0, y: 0, w: 3, h: 9 })).toBe(1);
  });
});
