import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { AppInfo, ClipContents, ClipFound } from '../../../../host/bridge.ts';
import { newLayer, newPage } from '../../core/model/create.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/master.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Master, Shape } from '../../core/types/index.ts';
import { setViewport } from '../../core/view/viewport.ts';
import { setBridge } from '../../lib/bridge.ts';
import { enabled, run } from '../../ui/commands.ts';
import './commands.ts';
import { cssColorToHex, cssFontPt } from '../text/css-values.ts';
import { htmlToRichText } from '../text/html-text.ts';
import { tableCells } from '../text/table-cells.ts';
import type { ClipboardPayload } from './payload.ts';
import { clipboardReady, payloadSvg } from './system-clipboard.ts';

/**
 * Spread under the contents of a test, so that a form the test does not name counts as absent.
 */
const NOTHING: ClipFound = { shapes: null, text: '', html: '', svg: '', image: null, formats: [] };
const SVG = '<svg xmlns="http://www.w3.org/2000/svg" width="960" height="96"><rect width="9" height="9"/></svg>';
const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/** The system's clipboard. */
let clip: ClipFound;
/**
 * Replaces the whole clipboard, as a system does: a form left out of `contents` is gone
 * afterwards, even if an earlier write had put it there. A later write with the picture must
 * therefore bring the shapes again.
 */
const clipWrite = vi.fn(async (contents: ClipContents) => {
  clip = { ...NOTHING, shapes: contents.shapes ?? null, text: contents.text ?? '', image: contents.image ?? null };
  return true;
});

/**
 * Needs a clipboard that holds shapes; with none there is no payload to look into.
 */
const copied = () => JSON.parse(clip.shapes!) as ClipboardPayload;
const selected = () => store.selShapes;
/**
 * Rounded to two decimals, so that sums of fractions can be compared exactly. A place is the
 * middle of a shape, not its corner.
 */
const places = () => selected().map(({ x, y }) => [x, y].map(value => Number(value.toFixed(2))));

beforeEach(() => {
  clip = { ...NOTHING };
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  // Forgets the recorded calls only; the implementation above stays in use.
  clipWrite.mockClear();
  // `clipRead` looks at the variable when it is called, so a test can reassign `clip` at any
  // moment and the next paste finds the new contents.
  setBridge({ clipWrite, clipRead: async () => clip });
  // At zoom 1 this view is 10 by 8 units of the page, which the expected places rely on: with the
  // scroll at 20, 20 its middle is at 25, 24.
  setViewport(960, 768);
  store.setDoc(
    drawing({
      a: box(2, 2, 1, 1, 'A'),
      b: box(4, 2, 1, 1, { layers: ['l1', 'l2'] }),
      m: box(0.5, 0.5, 0.5, 0.5, 'member'),
      g: group(6, 2, 1, 1, ['m']),
      c: line('a', 'b'),
    }),
  );
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
});

describe('copied shapes', () => {
  test('lie on the clipboard with all that they need, their text and a picture', async () => {
    store.select(['g', 'a']);
    await run('copy');
    // Shapes are placed by their middles: `a` spans 1.5 to 2.5 and `g` 5.5 to 6.5 across, which
    // makes a width of 5 from 1.5. The root keeps the order of the selection, and below, `m` comes
    // along as a member of `g` without being a root.
    expect(copied()).toMatchObject({ app: 'orvandel', v: 1, root: ['g', 'a'], bounds: { x: 1.5, y: 1.5, w: 5, h: 1 } });
    expect(Object.keys(copied().shapes)).toEqual(['g', 'm', 'a']);
    await clipboardReady();
    // The first 22 characters are just the prefix of the data URL, so the test does not depend on
    // how the picture is encoded.
    expect([clip.text, clip.image?.slice(0, 22)]).toEqual(['member\nA', 'data:image/png;base64,']);
    store.select(['b']);
    await run('copy');
    // `b` has no text, yet the clipboard gets a space and not an empty string.
    expect(clip.text).toBe(' ');
  });

  test('step down and to the right with each paste until the next copy', async () => {
    store.select(['a']);
    await run('copy');
    await run('paste');
    await run('paste');
    // Each paste adds 0.25 both ways: 2 becomes 2.25 and then 2.5. The second copy starts the
    // count again, hence 2.25 below.
    expect(places()).toEqual([[2.5, 2.5]]);
    store.select(['a']);
    await run('copy');
    await run('paste');
    expect(places()).toEqual([[2.25, 2.25]]);
    expect(store.undoLabels()).toEqual(['Paste', 'Paste', 'Paste']);
  });

  test('come at once while their picture is on its way, and each lies beside the one before, wherever that is', async () => {
    let finish = () => {};
    const slow = new Promise<void>(done => {
      finish = done;
    });
    // Holds every write back until `finish` is called. Until then `clip` is still empty, so the
    // pastes below can only succeed with shapes that the page itself remembers.
    setBridge({ clipWrite: contents => slow.then(() => clipWrite(contents)), clipRead: async () => clip });
    store.select(['a']);
    const writing = run('copy');
    // Both pastes start before either has ended, and must still take different steps.
    await Promise.all([run('paste'), run('paste')]);
    expect(places()).toEqual([[2.5, 2.5]]);
    store.scroll = { x: 20, y: 20 };
    await Promise.all([run('paste'), run('paste')]);
    finish();
    await writing;
    const pasted = Object.values(store.docPage.shapes).filter(shape => plainTextOf(shape) === 'A');
    // The original and four pastes, two of them after the view moved away: five different places
    // mean that no paste covers another.
    expect(new Set(pasted.map(({ x }) => x.toFixed(2))).size).toBe(5);
  });

  test('are selected as they were when copied: what a container holds goes along unselected', async () => {
    store.exec('Contain', (_, page) => {
      page.shapes.a!.cont = { kind: 'container', members: ['b'] };
      page.shapes.b!.memberOf = 'a';
    });
    for (const chosen of [['a'], ['a', 'b']]) {
      store.select(chosen);
      await run('copy');
      await run('paste');
      expect(selected()).toHaveLength(chosen.length);
      // With only `a` chosen, `b` goes along as its member but is not selected; with both chosen
      // it must not be taken twice. The pasted container has one member either way.
      expect(selected()[0]!.cont!.members).toHaveLength(1);
    }
  });

  test('stay glued to each other, and come where the pointer asks for them', async () => {
    store.select(['a', 'b', 'c']);
    await run('copy');
    await run('paste', { at: { x: 5, y: 5 } });
    const [a, b, c] = selected() as [Shape, Shape, Shape];
    // The middle of what was copied goes to the pointer: `a` and `b` span 1.5 to 4.5 across, with
    // the middle at 3, 2, so everything moves by 2 and 3.
    expect(places().slice(0, 2)).toEqual([
      [4, 5],
      [6, 5],
    ]);
    // The ends must name the pasted shapes; with the old ids the new connector would hang on the
    // originals.
    expect([c.conn?.begin?.shape, c.conn?.end?.shape]).toEqual([a.id, b.id]);
  });

  test('keep their place on another page when it is in sight, and the layers that the page has', async () => {
    store.exec('Layer', (_, page) => void page.layers.push({ ...newLayer('Desks'), id: 'l1' }));
    store.select(['b']);
    await run('copy');
    store.execDoc('Page', doc => {
      const page = newPage(doc, 'Other');
      page.layers = [
        { ...newLayer('Two'), id: 'l2' },
        { ...newLayer('Desks'), id: 'own' },
      ];
      doc.pages.push(page);
    });
    store.setPage(store.doc.pages[1]!.id);
    store.scroll = { x: 0, y: 0 };
    await run('paste');
    // Layer `l1` is not on this page, but one of the same name is, so the shape joins `own`; `l2`
    // is found by its id.
    expect([places(), selected()[0]!.layers]).toEqual([[[4, 2]], ['own', 'l2']]);
    store.scroll = { x: 20, y: 20 };
    await run('paste');
    // The old place is out of sight now, so the shape goes to the middle of the view. Pasting in
    // place, below, ignores the view.
    expect(places()).toEqual([[25, 24]]);
    await run('pasteSpecial', 'inPlace');
    expect(places()).toEqual([[4, 2]]);
  });

  test('leave out of sight what hidden layers hide, in the picture and on a page without these layers', async () => {
    store.exec('Hide', (_, page) => {
      page.layers.push({ ...newLayer('Notes'), id: 'off', visible: false }, { ...newLayer('Other'), id: 'l1' });
      page.shapes.m!.layers = ['off'];
    });
    store.select(['g']);
    await run('copy');
    expect(payloadSvg(copied(), 0, '').svg).not.toContain('member');
    store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Other')));
    store.setPage(store.doc.pages[1]!.id);
    for (let times = 0; times < 2; times++) await run('paste');
    const { shapes, layers } = store.docPage;
    const members = Object.values(shapes).filter(({ parent }) => parent);
    expect(members.map(({ layers }) => layers)).toEqual([['off'], ['off']]);
    // The hidden layer is brought along with the first paste and found again by the second, so
    // there is one of it and not two.
    expect(layers.filter(({ visible }) => !visible)).toMatchObject([{ id: 'off', name: 'Notes' }]);
  });

  test('have their real size on a plan with another scale, if they are real things', async () => {
    const chair: Master = { id: 'um1', name: 'Chair', kind: 'shape', w: 1, h: 1, geom: { t: 'none' }, scale: 48 };
    const at = (drawing: number) => ({ page: 1, drawing, unit: 'ft' });
    store.execDoc('Plans', doc => {
      doc.masters.um1 = chair;
      doc.pages[0]!.shapes.a!.master = 'um1';
      doc.pages[0]!.scale = at(4);
      for (const scale of [at(8), undefined]) doc.pages.push(newPage(doc, 'Other', scale && { scale }));
    });
    const size = async (id: string, page: number) => {
      store.setPage(store.doc.pages[0]!.id);
      store.select([id]);
      await run('copy');
      store.setPage(store.doc.pages[page]!.id);
      await run('paste');
      return selected()[0]!.w;
    };
    // Width 1 where 1 stands for 4 feet is a real 4 feet, which takes 0.5 where 1 stands for 8.
    // The page without a scale leaves the width as it is, and so does a shape without a master
    // that has a scale.
    expect([await size('a', 1), await size('a', 2), await size('b', 1)]).toEqual([0.5, 1, 1]);
  });

  test('look in another drawing as they did, whatever their masters are there', async () => {
    const master = (color: string): Master => ({
      ...{ id: 'um1', name: 'Badge', kind: 'shape', w: 1, h: 1, geom: { t: 'preset', p: 'rect' } },
      style: { fill: { type: 'solid', color } },
    });
    // The id of the drawing is its colour, so opening the same colour again counts as coming back
    // to the same drawing.
    const open = (color: string) => {
      store.setDoc({
        ...drawing({ s: box(2, 2, 1, 1, { master: 'um1' }) }),
        id: color,
        masters: { um1: master(color) },
      });
      store.select(['s']);
    };
    const colors = () =>
      Object.values(store.docPage.shapes).map(shape => masterOf(store.doc, shape)!.style!.fill!.color);
    open('#00ff00');
    await run('copy');
    open('#ff0000');
    await run('paste');
    await run('paste');
    // The foreign master has the same id but another look, so it is added under a new id. The
    // second paste uses that one again and adds no third.
    expect([colors(), Object.keys(store.doc.masters)]).toEqual([
      ['#ff0000', '#00ff00', '#00ff00'],
      ['um1', 'um1~2'],
    ]);
    // The drawing that they come from may have changed its master: they are of that one.
    open('#00ff00');
    store.execDoc('Master', doc => Object.assign(doc.masters.um1!, master('#0000ff')));
    await run('paste');
    expect(colors()).toEqual(['#0000ff', '#0000ff']);
  });

  test('that fill more than the view keep their place, too', async () => {
    store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Other')));
    store.exec('Far', (_, page) => void Object.assign(page.shapes.b!, { x: 4, y: 20 }));
    store.select(['a', 'b']);
    await run('copy');
    store.setPage(store.doc.pages[1]!.id);
    store.scroll = { x: 0, y: 0 };
    await run('paste');
    // Together they reach from 1.5 to 20.5 down, more than the 8 units in view. Being partly out
    // of sight is no reason to move them.
    expect(places()).toEqual([
      [2, 2],
      [4, 20],
    ]);
  });

  test('that are higher than the page begin at its edge, so that it only grows below them', async () => {
    store.exec('Size', (_, page) => Object.assign(page.shapes.b!, { x: 30, y: 30, w: 2, h: 9 }));
    store.select(['b']);
    await run('copy');
    store.setDoc(drawing({}));
    const { w, h } = store.docPage;
    store.zoom = 1;
    // Puts the middle of the page in the middle of the view, which is 10 by 8 units.
    store.scroll = { x: w / 2 - 5, y: h / 2 - 4 };
    await run('paste');
    // Centred in the view, a height of 9 would reach above the page; its top goes to 0 instead,
    // which puts the middle at 4.5.
    expect(places()).toEqual([[w / 2, 4.5]]);
  });

  test('and texts go into the selected cells of a chart, but no other shapes do', async () => {
    const beh = { oneLine: 'only' } as const;
    const cell = (y: number, text: string) => box(0.5, y, 1, 0.2, { beh, text: textOf(text) });
    store.setDoc(drawing({ d: cell(0.5, 'D'), e: cell(0.7, 'E'), chart: group(3, 3, 1, 1, ['d', 'e']), a: box(5, 5) }));
    const texts = () => ['d', 'e'].map(id => plainTextOf(store.docPage.shapes[id]));
    store.select(['d']);
    await run('copy');
    store.select(['e']);
    await run('paste');
    expect(texts()).toEqual(['D', 'D']);
    // The picture of the last copy is still to be written, and that write would replace the text
    // assigned next.
    await clipboardReady();
    clip = { ...NOTHING, text: 'one\r\ntwo\r\n' };
    await run('paste');
    // A single cell takes all lines, joined by spaces, and the line break at the end adds nothing.
    // With two cells selected, below, each takes one line, and the root stays at two shapes.
    expect(texts()).toEqual(['D', 'one two']);
    store.select(['d', 'e']);
    await run('paste');
    expect([texts(), store.docPage.root.length]).toEqual([['one', 'two'], 2]);
    store.select(['a']);
    await run('copy');
    store.select(['d']);
    await run('paste');
    expect([texts(), store.docPage.root.length]).toEqual([['one', 'two'], 3]);
    // Makes the members of the chart count as table cells: cutting one then empties its text and
    // leaves the shape. The list is shared by all tests here, so it is emptied at the end.
    tableCells.push(({ parent }) => parent === 'chart');
    store.select(['d']);
    await run('cut');
    expect([texts(), clip.text]).toEqual([['', 'two'], 'one']);
    tableCells.length = 0;
  });

  test('take the place of those that were copied before them, though these take longer', async () => {
    clipWrite.mockImplementationOnce(async ({ shapes = null }) => {
      await new Promise(done => setTimeout(done, 100));
      clip = { ...NOTHING, shapes };
      return true;
    });
    store.select(['a']);
    const first = run('copy');
    // The slow implementation serves one call only, so the first copy has to have reached it
    // before the second one starts.
    await vi.waitFor(() => expect(clipWrite).toHaveBeenCalled());
    store.select(['b']);
    await Promise.all([first, run('copy')]);
    // Were the writes not kept in order, the slow first one would end last and leave `a` on the
    // clipboard.
    expect(copied().root).toEqual(['b']);
  });

  test('are there before their picture, which stays away when the user has gone to another window', async () => {
    store.select(['a']);
    await run('copy');
    expect([copied().root, clip.image]).toEqual([['a'], null]);
    dispatchEvent(new Event('blur'));
    clip = { ...NOTHING, text: 'copied elsewhere' };
    await clipboardReady();
    await new Promise(done => setTimeout(done, 500));
    // One call means that the picture was never written: a second write would have wiped out what
    // the user copied in the other window.
    expect([clip.text, clipWrite.mock.calls.length]).toEqual(['copied elsewhere', 1]);
    await run('paste');
    expect(plainTextOf(selected()[0])).toBe('copied elsewhere');
  });

  test('are cut at once, whatever the user does before the clipboard has them', async () => {
    const isThere = () => ['a', 'b'].map(id => Object.hasOwn(store.docPage.shapes, id));
    store.select(['a']);
    const cut = run('cut');
    // Checked without awaiting the cut, so the shapes have to go in the same turn as the command.
    expect([isThere(), store.sel]).toEqual([[false, true], []]);
    store.select(['b']);
    store.undo();
    await cut;
    expect([isThere(), copied().root, store.redoLabel]).toEqual([[true, true], ['a'], 'Cut']);
  });

  test('take the connectors between them along when they are cut', async () => {
    store.select(['a', 'b']);
    await run('cut');
    // The connector was not selected, but with both its ends gone it goes too, and the paste
    // brings it back glued to the new shapes.
    expect(store.docPage.root).toEqual(['g']);
    await run('paste');
    const [a, b, line] = selected();
    expect([line!.conn!.begin!.shape, line!.conn!.end!.shape]).toEqual([a!.id, b!.id]);
  });

  test('keep what was said about them when they are cut, and once', async () => {
    const said = {
      id: 'said',
      shape: 'a',
      author: 'Ada',
      initials: 'A',
      date: '2026-05-04T10:00:00Z',
      text: '?',
      replies: [],
    };
    store.exec('New Comment', (_, page) => {
      page.comments.push(said);
      page.shapes.a!.comments = 1;
    });
    const comments = () => store.docPage.comments.map(({ text, shape }) => [text, shape]);
    store.select(['a']);
    await run('copy');
    await run('paste');
    // A copy leaves the comment with the original, and the pasted shape has none.
    expect([comments(), selected()[0]!.comments]).toEqual([[['?', 'a']], undefined]);
    store.select(['a']);
    await run('cut');
    expect(comments()).toEqual([]);
    await run('paste');
    const [moved] = selected();
    await run('paste');
    // After a cut the first paste takes the comment over under its new id; the second gets none,
    // or the remark would stand there twice.
    expect([comments(), moved!.comments, selected()[0]!.comments]).toEqual([[['?', moved!.id]], 1, undefined]);

    // Another drawing may have shapes of the same ids.
    const elsewhere = drawing({ a: box(1, 1) });
    store.setDoc(elsewhere);
    await run('paste');
    await run('paste');
    // The first root is the drawing's own `a`; the comment belongs to the first pasted shape after
    // it, in spite of the equal id.
    expect(comments()).toEqual([['?', store.docPage.root[1]]]);
  });

  test('are pasted when another window has just copied them, and still writes', async () => {
    store.select(['a']);
    await run('copy');
    await clipboardReady();
    const late = () => {
      clip = { ...NOTHING, text: 'Newer' };
    };
    const written = new Promise<void>(done => setTimeout(() => done(late()), 100));
    // Holds the lock, as another window would while writing, until the newer text is there. A
    // paste that did not wait for it would bring the old shape with the text A.
    void navigator.locks.request('orvandel-clipboard', { mode: 'shared' }, () => written);
    await run('paste');
    expect(plainTextOf(selected()[0])).toBe('Newer');
  });

  test('stay when the clipboard refuses them, and can be had back when the user has gone on', async () => {
    store.exec('Move', (_, page) => void page.shapes.b!.x++);
    store.undo();
    store.select(['a']);
    const { doc } = store;
    const refuse = () => clipWrite.mockImplementationOnce(async () => Promise.reject(new Error('no')));
    refuse();
    await run('cut');
    // The undone move is there to show that the failed cut leaves no trace: the document is the
    // same object, and even the redo list survives.
    expect([store.doc === doc, store.sel, store.canUndo, store.redoLabel]).toEqual([true, ['a'], false, 'Move']);
    expect(store.toast).toMatchObject({ kind: 'error', text: expect.stringMatching(/written\.$/) });

    refuse();
    const cut = run('cut');
    store.exec('Move', (_, page) => void page.shapes.b!.x++);
    await cut;
    // Here the user changed the drawing before the refusal came, so the cut cannot simply be taken
    // back without losing that change. It stays as an undo step, and the message points to it. The
    // newest label comes first.
    expect([store.undoLabels(), store.toast?.text]).toEqual([['Move', 'Cut'], expect.stringContaining('Undo')]);
  });

  test.each([
    ['broken', '{"app":"orvandel","shapes":{'],
    ['of another program', '{"app":"else","shapes":{"a":{}}}'],
    ['no shapes', '{"app":"orvandel","root":["a"],"shapes":{"a":{"id":"a"},"b":null}}'],
  ])('that are %s are none', async (_, shapes) => {
    // What cannot be read as shapes must not stop the paste: the text beside it is used instead.
    clip = { ...NOTHING, shapes, text: 'text' };
    await run('paste');
    expect(selected().map(shape => plainTextOf(shape))).toEqual(['text']);
  });
});

describe('from other programs', () => {
  test.each([
    ['a text', { text: 'Four score and seven years ago\tour fathers\tbrought forth' }],
    ['a drawing', { svg: SVG }],
  ])('%s lies on the page when the edge of that is in the middle of the view', async (_, found) => {
    const { w } = store.docPage;
    // The middle of the view is now 0.2 inside the right edge of the page, so anything wider than
    // 0.4 centred there would stick out and has to be moved in.
    store.scroll = { x: w - 5.2, y: 0 };
    clip = { ...NOTHING, ...found };
    await run('paste');
    const [box] = selected();
    expect(box!.x + box!.w / 2).toBeLessThanOrEqual(w);
    expect(store.docPage.w).toBe(w);
  });

  // The cases with several forms fix which one wins: a drawing before a picture, and cells before
  // the picture of them, but a picture before HTML that only holds an image. The drawing of 960 by
  // 96 keeps its ratio of 10 to 1 when it is brought down to 6 by 0.6.
  test.each<[string, Partial<ClipFound>, string, [number, number]]>([
    ['a drawing', { svg: SVG, image: PNG, text: 'x' }, 'image', [6, 0.6]],
    ['a drawing as text', { text: `<?xml version="1.0"?>\n${SVG}` }, 'image', [6, 0.6]],
    ['a picture', { image: PNG, html: '<img>', text: 'x' }, 'image', [0.1, 0.1]],
    ['cells', { image: PNG, html: '<table><tr><td>a</td><td>b</td></tr></table>', text: 'a\tb' }, 'shape', [1, 0.3]],
    ['formatted text', { html: '<b>Bold</b>', text: 'Bold' }, 'shape', [1, 0.3]],
    ['markup as text', { html: '<pre>&lt;a&gt;</pre>', text: '<a>' }, 'shape', [1, 0.3]],
    ['text', { text: 'twelve chars' }, 'shape', [1.02, 0.3]],
  ])('%s', async (_, found, kind, [w, h]) => {
    clip = { ...NOTHING, ...found };
    await run('paste');
    expect(selected()).toMatchObject([{ kind, w: expect.closeTo(w), h: expect.closeTo(h, 1) }]);
  });

  test('blank text is nothing', async () => {
    const { doc } = store;
    clip = { ...NOTHING, text: ' \n ' };
    await run('paste');
    // The very same object: nothing was changed, not even by an empty step.
    expect(store.doc).toBe(doc);
  });

  test('the forms that a content can be pasted in', async () => {
    const forms = async (found: Partial<ClipFound>) => {
      clip = { ...NOTHING, ...found };
      // The dialog is replaced, so that the forms on offer can be read from the call without
      // anything opening.
      const open = vi.spyOn(store, 'openDialog').mockImplementation(() => {});
      await run('pasteSpecial');
      const [, props] = open.mock.lastCall as [string, { opts: [string, string][] }];
      open.mockRestore();
      return props.opts.map(([id]) => id);
    };
    expect(await forms({})).toEqual([]);
    expect(await forms({ svg: SVG, html: 'x', text: 'x' })).toEqual(['svgShapes', 'svgPicture', 'html', 'text']);
    expect(await forms({ image: PNG, formats: ['image/x-EMF'] })).toEqual(['picture', 'metafile']);
    store.select(['a']);
    await run('copy');
    await clipboardReady();
    // Only the shapes are on the clipboard here, yet both kinds of picture are offered, since they
    // can be made from the shapes.
    expect(await forms({ shapes: clip.shapes })).toEqual(['shapes', 'inPlace', 'svgPicture', 'picture']);
  });

  test('copied shapes can be pasted as a picture of them', async () => {
    store.select(['a']);
    await run('copy');
    clip.image = null;
    for (const form of ['picture', 'svgPicture']) {
      await run('pasteSpecial', form);
      expect(selected()).toMatchObject([{ kind: 'image', w: expect.closeTo(1.04, 1) }]);
    }
  });
});

describe('formatted text', () => {
  test.each([
    ['of a page', '<ul><li>one<ol><li><p>two</p></li></ol></li></ul>'],
    [
      'of a word processor',
      `<p style="mso-list:l0 level1 lfo1"><span style="mso-list:Ignore">·<span>&nbsp; </span></span>one</p>
        <p style="mso-list:l0 level2 lfo1"><span style="mso-list:Ignore">a.</span>two</p>`,
    ],
  ])('lists %s are lists', (_, html) => {
    // The marker that the word processor writes as text is dropped and only tells the kind of
    // list. Each level adds 18 to the indent: 14, then 32.
    expect(htmlToRichText(html).paras).toMatchObject([
      { runs: [{ t: 'one' }], s: { bullet: '•', indentLeft: 14 } },
      { runs: [{ t: 'two' }], s: { bullet: '#', indentLeft: 32 } },
    ]);
  });

  // Shortens each run to its text, or to text and style if it has one, which keeps the table below
  // readable.
  const short = (html: string) =>
    htmlToRichText(html).paras.map(({ runs }) => runs.map(({ t, s }) => (s ? [t, s] : t)));

  // A list that starts at 9 has its numbers written into the text. Cells are joined by tabs and
  // rows become paragraphs, so breaks inside a cell turn into spaces. The font size 9 counts as 7,
  // the largest in HTML, which is 48 pixels or 36 points.
  test.each<[string, unknown]>([
    ['<p>a</p><p><br></p><p>b</p>', [['a'], [], ['b']]],
    ['<ol start="9"><li><p>one</p></li><li>two</li></ol>', [['9. one'], ['10. two']]],
    ['<table><tr><td>a</td><td>b</td></tr><tr><td>c</td></tr></table>', [['a\tb'], ['c']]],
    [
      '<table>\n<tr>\n<td></td>\n<td><p>a</p>\n<p>b</p></td></tr>\n<tr><th>c<br>d</th> <td>e</td></tr></table>',
      [['\ta b'], ['c d\te']],
    ],
    ['<ul><li>\n<p>one</p><p>two</p></li><li></li><li><p>three</p></li></ul>', [['one'], ['two'], ['three']]],
    ['<div style="white-space: pre"><div>if</div><div>  x\ty</div></div>', [['if'], ['  x\ty']]],
    ['a <b> b</b>', [['a ', ['b', { bold: true }]]]],
    ['<h2>Head</h2>  text\n  on', [[['Head', { size: 18, bold: true }]], ['text on']]],
    [
      'a<style>b</style><script>c</script> <b>d <i>e</i></b>',
      [['a ', ['d ', { bold: true }], ['e', { bold: true, italic: true }]]],
    ],
    [
      '<span style="font: bold 16px Arial, serif; color: rgb(1 2 3); background: white">x</span>',
      [[['x', { bold: true, color: '#010203', size: 12, font: 'Arial' }]]],
    ],
    ['<b>a<span style="font-weight: 400">b</span></b>', [[['a', { bold: true }], 'b']]],
    [
      '<font color="red" face="Courier, x" size="9">x</font>',
      [[['x', { color: '#ff0000', font: 'Courier', size: 36 }]]],
    ],
    ['<pre>a  b\n c</pre>', [['a  b'], [' c']]],
    ['', [['']]],
  ])('%s', (html, text) => expect(short(html)).toEqual(text));

  // Channels are held to 255, so 300 gives ff, and the opacity is dropped. The last case makes
  // sure that a name inherited by every object is not taken for a colour.
  test.each([
    ['#ABC', '#aabbcc'],
    ['rgba(300, 0, 16, .5)', '#ff0010'],
    ['Navy', '#000080'],
    ['transparent', undefined],
    ['#12345', undefined],
    ['constructor', undefined],
  ])('the colour %s is %s', (color, hex) => expect(cssColorToHex(color)).toBe(hex));

  // A bare number is in points and pixels count three quarters: 16 make 12. Relative sizes refer
  // to 11 points, so 2em and 200% are both 22.
  test.each([
    ['10', 10],
    ['12PT', 12],
    ['16px', 12],
    ['2em', 22],
    ['200%', 22],
    ['large', undefined],
  ])('the size %s is %s points', (size, points) => expect(cssFontPt(size)).toBe(points));
});

test('the selection, else the page, is copied as a metafile where the system takes them', async () => {
  const clipWriteEmf = vi.fn(async () => true);
  const info = async () => ({ platform: 'win32' }) as AppInfo;
  setBridge({ clipWriteEmf, info });
  const pageEmf = vi.fn(async () => new Uint8Array([1]));
  slots.pageEmf = pageEmf;
  // The platform is only known once `info` has answered, so the command is off at first and the
  // next line asks until it is on.
  expect(enabled('copyEmf')).toBe(false);
  await expect.poll(() => enabled('copyEmf')).toBe(true);
  store.select(['a']);
  await run('copyEmf');
  expect(store.toast).toMatchObject({ text: 'Copied as a picture (EMF).', kind: 'info' });
  store.select([]);
  clipWriteEmf.mockResolvedValueOnce(false);
  await run('copyEmf');
  expect(store.toast?.kind).toBe('error');
  // The third argument is the area to draw: the selected ids, or the whole page when nothing is
  // selected, even though the second write was refused.
  expect((pageEmf.mock.calls as unknown[][]).map(([, , area]) => area)).toEqual([
    { area: 'selection', ids: ['a'] },
    { area: 'page' },
  ]);
  slots.pageEmf = undefined;
});
