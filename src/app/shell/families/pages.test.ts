/*
 * Runs the page commands by name against the shared store and checks what becomes of the document:
 * adding, copying, renaming, deleting and ordering pages, then paper sizes, orientation and
 * growth, then page breaks, backgrounds and borders. The bare import of ./index.ts is there for
 * its effect, which is to make the commands known to run. Before each test the store gets a fresh
 * drawing with a single page, so no test leans on another. Within a test the order of calls
 * matters, because a new page becomes the shown one, and commands such as deletePage take the
 * shown page when they get no id.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { textOf } from '../../core/model/rich-text.ts';
import { sheetName } from '../../core/model/sheet.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { addPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Page } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import './index.ts';

const names = () => store.doc.pages.map(page => page.name);
/**
 * Looks in the current document on each call, so the answer is right after a step or an undo. The
 * name has to exist, because callers read the result without a check.
 */
const named = (name: string): Page => store.doc.pages.find(page => page.name === name)!;
const toast = () => store.toast?.text;

beforeEach(() => {
  store.toast = null;
  // The sums in the tests rest on these defaults: the page is 11 by 8.5, and a box without a size
  // is 1 wide and 0.75 high around its centre. So a spans 1.5 to 2.5 across, and b 4.5 to 5.5.
  store.setDoc(drawing({ a: box(2, 2), b: box(5, 4) }, { name: 'Plan' }));
});

describe('pages', () => {
  test('are added behind the current one, background pages behind all others', () => {
    const plan = store.pageId;
    run('newPage');
    run('newBackground');
    // Back on Plan, the next page goes straight behind it, and so Page-3 stands before the older
    // Page-2.
    store.setPage(plan);
    run('newPage');
    expect(names()).toEqual(['Plan', 'Page-3', 'Page-2', 'Background-1']);
    expect(store.docPage.name).toBe('Page-3');
    // With a background page shown there is no foreground page to follow, so the new page goes
    // behind the last foreground one, which is Page-2.
    store.setPage(named('Background-1').id);
    run('newPage');
    expect(names()).toEqual(['Plan', 'Page-3', 'Page-2', 'Page-4', 'Background-1']);
  });

  test('begin in the size that the current one had before it grew', () => {
    store.exec('Grow', (_, page) => {
      // The page is now two sheets wide, and autoBase remembers the single sheet it grew from. A
      // new page takes the 11 from there, not the 22, and has no autoBase of its own as it has not
      // grown.
      Object.assign(page, { w: 22, autoBase: { x: 0, y: 0, w: 11, h: page.h } });
    });
    run('newPage');
    expect([store.docPage.w, store.docPage.autoBase]).toEqual([11, undefined]);
  });

  test('begin in the theme of the current one, and so does the page behind it', () => {
    run('newPage');
    // Only the shown page, Page-2, gets the theme. The next page and the background page made for
    // it take it over, while Plan stays without one.
    run('applyThemeCurrentPage', 'wisp');
    const { theme } = store.docPage;
    run('newPage');
    run('applyBackground');
    expect([theme, store.docPage.theme, named('VBackground-1').theme]).toEqual([theme, theme, theme]);
    expect(named('Plan').theme).toBeUndefined();
  });

  test('are copied with all that shows, under the first free name', () => {
    run('applyThemeCurrentPage', 'wisp');
    run('duplicatePage');
    // Going back to Plan makes both copies come from the same page. The second finds "Plan (2)"
    // taken and becomes "Plan (3)", but stands first because a copy is put directly behind its
    // source.
    store.setPage(named('Plan').id);
    run('duplicatePage');
    expect(names()).toEqual(['Plan', 'Plan (3)', 'Plan (2)']);
    expect(Object.values(store.docPage.shapes).map(shape => shape.name)).toEqual(['a', 'b']);
    expect(store.docPage.theme).toEqual(named('Plan').theme);
  });

  test('take their own cells along when they are copied', () => {
    store.execDoc('Cells', doc => {
      // The formula names shape a of this page. In the copy it has to name the copied shape
      // instead, or the cell would go on following the width of a shape on another page.
      Object.assign(doc.pages[0]!, { user: { Scale: '2' }, fx: { 'User.Scale': 'a!Width*2' } });
    });
    run('duplicatePage');
    const { user, fx, root } = store.docPage;
    expect([user?.Scale, fx]).toEqual(['2', { 'User.Scale': `${sheetName({ id: root[0]! })}!Width*2` }]);
  });

  test('get no name that another one has in small letters', () => {
    // A new page would be called Page-2 here. Since names are compared without regard to case,
    // page-2 blocks it and the count goes on to 3.
    run('renamePage', { name: 'page-2' });
    run('newPage');
    expect(names()).toEqual(['page-2', 'Page-3']);
  });

  test('are renamed, but never to the name of another', () => {
    run('newPage');
    // The name is trimmed before it is compared, so the message quotes "plan" without its spaces.
    run('renamePage', { id: store.pageId, name: ' plan ' });
    expect([names(), toast()]).toEqual([['Plan', 'Page-2'], `There's already a page named "plan".`]);
    // A page does not clash with itself, so changing only the case of its own name is allowed. The
    // blank name after it changes nothing.
    run('renamePage', { id: named('Plan').id, name: 'PLAN' });
    run('renamePage', { name: '  ' });
    expect(names()).toEqual(['PLAN', 'Page-2']);
  });

  test('are deleted down to the last one that is no background', () => {
    run('newPage');
    run('newBackground');
    // The shown page is Background-1, so deleting another page by id must not turn away from it.
    run('deletePage', named('Page-2').id);
    expect([names(), store.docPage.name]).toEqual([['Plan', 'Background-1'], 'Background-1']);
    run('deletePage', named('Plan').id);
    expect([names().length, toast()]).toEqual([2, 'A drawing needs at least one foreground page.']);
    // Without an id the shown background page goes. No other background is left to turn to, so
    // Plan is shown.
    run('deletePage');
    expect([names(), store.docPage.name]).toEqual([['Plan'], 'Plan']);
  });

  test('are never followed by a master that is being edited', () => {
    run('newPage');
    store.execDoc('Edit', doc => {
      // The master page is a copy of Plan and so has its name too. It stands right before Page-2,
      // where it would be the next page to show if it were not passed over, and only masterEdit
      // tells the two apart.
      doc.pages.splice(1, 0, { ...doc.pages[0]!, id: 'master', masterEdit: 'm' });
    });
    run('deletePage');
    expect(store.docPage.name).toBe('Plan');
    expect(store.docPage.masterEdit).toBeUndefined();
  });

  test.each([
    ['Page-3', 'Plan', ['Page-3', 'Plan', 'Page-2', 'Background-1']],
    ['Plan', undefined, ['Page-2', 'Page-3', 'Plan', 'Background-1']],
    ['Background-1', 'Plan', ['Plan', 'Page-2', 'Page-3', 'Background-1']],
  ])('%s moves before %s', (page, before, order) => {
    // Each new page follows the one before it, so the rows start from Plan, Page-2, Page-3,
    // Background-1. A row without a page to stand before means the end, yet backgrounds stay last;
    // that is why the third row changes nothing.
    for (const command of ['newPage', 'newPage', 'newBackground']) run(command);
    run('movePageTo', { id: named(page).id, before: before && named(before).id });
    expect(names()).toEqual(order);
  });

  test('are leafed through in a circle', () => {
    run('newBackground');
    // The shown page is the last of two, so a step forward comes round to the first, and a step
    // back from there to the last.
    run('nextPage');
    expect(store.docPage.name).toBe('Plan');
    run('prevPage');
    expect(store.docPage.name).toBe('Background-1');
  });
});

describe('the size of a page', () => {
  test('keeps its orientation with another paper', () => {
    run('pageSize', 'A3');
    run('pageSize', 'Letter');
    expect(store.docPage).toMatchObject({ w: 11, h: 8.5, autoSize: true });
    // The print settings hold the paper upright, 8.5 by 11, and a flag says that it is turned. The
    // page itself has the turned measures, 11 by 8.5.
    expect(store.docPage.print).toMatchObject({ paper: 'Letter', w: 8.5, h: 11, landscape: true });
    run('orientation', 'portrait');
    expect(store.docPage).toMatchObject({ w: 8.5, h: 11, print: { w: 8.5, h: 11, landscape: false } });
  });

  test('keeps the orientation of its sheets after it has grown', () => {
    store.exec('Grow', (_, page) => {
      // Two landscape sheets on top of each other make a page of 11 by 17 that looks upright as a
      // whole. The orientation has to be read from autoBase, or Ledger would come out as 11 by 17.
      Object.assign(page, { w: 11, h: 17, autoBase: { x: 0, y: 0, w: 11, h: 8.5 } });
    });
    run('pageSize', 'Ledger');
    expect(store.docPage).toMatchObject({ w: 17, h: 11, print: { landscape: true } });
  });

  test('holds the whole drawing after its sheets were turned or changed, on one if it can', () => {
    const print = { paper: 'Letter', w: 8.5, h: 11, landscape: false };
    // Shape b reaches up to 20.375, which decides how many sheets are needed: three of 8.5 make
    // 25.5, two of 11 make 22, and two of 17 make 34. The shapes themselves stay where they are.
    const chart = { a: box(4, 1), b: box(4, 20) };
    store.setDoc(drawing(chart, { w: 8.5, h: 22, autoBase: { x: 0, y: 0, w: 8.5, h: 11 }, print, autoSize: true }));
    run('orientation', 'landscape');
    expect(store.docPage).toMatchObject({ w: 11, h: 25.5, autoBase: { w: 11, h: 8.5 }, shapes: { b: { y: 20 } } });
    run('pageSize', 'Tabloid');
    expect(store.docPage).toMatchObject({ w: 17, h: 22, autoBase: { w: 17, h: 11 } });
    run('orientation', 'portrait');
    expect(store.docPage).toMatchObject({ w: 11, h: 34 });

    // These two span 7.625 to 10.375, so they stick out of a landscape sheet but are low enough to
    // fit on it. They are moved instead of adding a sheet, until the edge of b is 0.25 from the
    // edge of the page.
    store.setDoc(drawing({ a: box(4, 8), b: box(4, 10) }, { w: 8.5, h: 11, print, autoSize: true }));
    run('orientation', 'landscape');
    expect(store.docPage).toMatchObject({ w: 11, h: 8.5 });
    expect(store.docPage.shapes.b!.y).toBeCloseTo(8.5 - 0.25 - 0.375);
  });

  test('takes the border of its sheet along', () => {
    const print = { paper: 'A4', w: 8.268, h: 11.693, landscape: true };
    const geom = { t: 'gen', g: 'titleBlockSheet', p: { size: 'A4' } } as const;
    // The frame differs from the page by a few thousandths and still counts as its border. After
    // the turn it has the exact size of the page, and with ANSI C its own size setting becomes C
    // as well.
    store.setDoc(
      drawing({ frame: box(5.8465, 4.134, 11.69, 8.27, { geom }) }, { w: 11.693, h: 8.268, print, autoSize: true }),
    );
    run('orientation', 'portrait');
    expect(store.docPage).toMatchObject({ w: 8.268, h: 11.693, shapes: { frame: { w: 8.268, h: 11.693, geom } } });
    run('pageSize', 'ANSI C');
    expect(store.docPage).toMatchObject({
      w: 17,
      h: 22,
      shapes: { frame: { x: 8.5, y: 11, geom: { p: { size: 'C' } } } },
    });
  });

  test('keeps the parts list at the corner of its border', () => {
    const print = { paper: 'Letter', w: 8.5, h: 11, landscape: true };
    const frame = box(5.5, 4.25, 11, 8.5, { master: 'tb.a', geom: { t: 'gen', g: 'titleBlockSheet' } });
    const [parts, revisions] = [
      box(8.7, 6, 4, 1.4, { master: 'tb.parts' }),
      box(8.95, 0.9, 3.5, 1.2, { master: 'tb.revision' }),
    ];
    store.setDoc(drawing({ frame, parts, revisions, part: box(3, 3) }, { w: 11, h: 8.5, print, autoSize: true }));
    // The sheet gets 6 wider and 2.5 higher. The parts list moves by both, from 8.7, 6 to 14.7,
    // 8.5, and so keeps its distance from the far corner. The revisions stand at the edge where y
    // is 0 and move only sideways; an ordinary part stays.
    run('pageSize', 'Ledger');
    const { shapes } = store.docPage;
    expect(shapes).toMatchObject({ parts: { x: 14.7, y: 8.5 }, revisions: { x: 14.95, y: 0.9 }, part: { x: 3, y: 3 } });
    run('orientation', 'portrait');
    expect(store.docPage).toMatchObject({ w: 11, h: 17 });
    expect(store.docPage.shapes.parts!.y).toBeCloseTo(14.5);
  });

  test('fits the drawing, and again changes nothing', () => {
    run('applyBackground');
    run('fitToDrawing');
    const { shapes, w, h } = store.docPage;
    // From the outer edges of a and b the drawing is 4 by 2.75, and a margin of 0.25 on each side
    // gives 4.5 by 3.25. Shape a then has its centre at 0.5 + 0.25 across and 0.375 + 0.25 up.
    expect({ w, h }).toEqual({ w: expect.closeTo(4.5), h: expect.closeTo(3.25) });
    expect(shapes.a).toMatchObject({ x: expect.closeTo(0.75), y: expect.closeTo(0.625) });
    const before = store.doc;
    run('fitToDrawing');
    // Being the very same object means that no step was made, so there is nothing new to undo.
    expect(store.doc).toBe(before);
  });

  test('grows for what is seen, and goes back with it', () => {
    const style = { fill: { type: 'none' as const }, line: { pattern: 0 } };
    // The box reaches from -0.5 to 1.5 in height, past the edge of the page, but without fill and
    // line only its text is seen. The height therefore stays 8.5.
    const title = box(4, 0.5, 4, 2, { style, text: textOf('Title') });
    // A little over the edge from the beginning.
    store.setDoc(drawing({ title, a: box(10.56, 4) }, { w: 11, h: 8.5, autoSize: true }));
    const moved = (dx: number) => {
      store.exec('Move', (_, page) => moveShapes(page, ['title', 'a'], dx, 0));
      return [store.docPage.w, store.docPage.h];
    };
    // The calls run in this order. First the edge of a goes from 11.06 to 11.31 and a second sheet
    // is added; the move back takes it away, although a still sticks out by 0.06 as it did at the
    // start.
    expect([moved(0.25), moved(-0.25)]).toEqual([
      [22, 8.5],
      [11, 8.5],
    ]);
  });

  test('goes on fitting the drawing, and going back with it, until it gets a size', () => {
    run('fitToDrawing');
    const { w, h } = store.docPage;
    const moved = (dx: number) => store.exec('Move', (_, page) => moveShapes(page, ['a'], dx, 0));
    const { x } = store.docPage.shapes.a!;
    // Shape a moves 2 to the left, so the page gets 2 wider and everything is shifted to keep the
    // margin. That is why a has the same x as before.
    moved(-2);
    expect(store.docPage).toMatchObject({ w: expect.closeTo(w + 2), h: expect.closeTo(h) });
    expect(store.docPage.shapes.a!.x).toBeCloseTo(x);
    moved(2);
    expect(store.docPage).toMatchObject({ w: expect.closeTo(w), h: expect.closeTo(h) });
    // A new page does not take the fitted size but the one from before the fit. Working on a clone
    // keeps the extra page out of the store.
    expect(addPage(structuredClone(store.doc), store.pageId)).toMatchObject({ w: 11, h: 8.5, autoSize: true });
    // Choosing a paper size ends the fitting, so the move after it no longer changes the page.
    run('pageSize', 'Letter');
    moved(-5);
    expect(store.docPage).toMatchObject({ w: 11, h: 8.5 });
  });

  test('has room for names that stand below their shapes, and none for what is hidden', () => {
    const textBlock = { x: 0, y: 1, w: 1, h: 1 };
    store.setDoc(
      drawing({ a: box(2, 2, 3, 1, { text: textOf('Name'), textBlock }), b: box(9, 9, 1, 1, { hidden: true }) }),
    );
    run('fitToDrawing');
    // The width is 3 plus two margins of 0.25; the hidden b adds nothing. Without the name the
    // height would be 1.5, and with its whole text block 2.5, so a value between 1.65 and 2 shows
    // that just the text itself was measured.
    expect(store.docPage.w).toBeCloseTo(3.5);
    expect(store.docPage.h).toBeGreaterThan(1.65);
    expect(store.docPage.h).toBeLessThan(2);
  });

  test('grows at once when it follows the drawing, as one step', () => {
    // This first call turns the following off, so that b can pass the edge without the page
    // growing. The second turns it on and grows the page in the same step, which a single undo
    // takes back.
    run('autoSize');
    store.exec('Move', (_, page) => {
      page.shapes.b!.x = 12;
    });
    run('autoSize');
    expect(store.docPage).toMatchObject({ autoSize: true, w: 22, h: 8.5 });
    store.undo();
    expect(store.docPage).toMatchObject({ autoSize: false, w: 11 });
  });
});

test('a container moves off a page break with its members where they are', () => {
  const inner = box(10.9, 4);
  const holder = box(11, 4, 4, 3, { cont: { kind: 'container', members: ['inner'] } });
  store.setDoc(drawing({ holder, inner }, { w: 22, h: 8.5, autoSize: false }));
  run('moveOffPageBreaks');
  const { holder: moved, inner: carried } = store.docPage.shapes;
  // Each sheet shows 10.5 inches between its margins.
  expect(moved!.x).toBeCloseTo(12.55);
  // The inner box lies across the same break. If it were moved once more by itself, it would lose
  // its place 0.1 to the left of the holder's centre.
  expect(carried!.x - moved!.x).toBeCloseTo(-0.1);
});

describe('backgrounds and borders', () => {
  // Both helpers go through the current document on each call, so they can be used again after
  // every step. They fail while Plan has no page behind it.
  const behind = () => store.doc.pages.find(page => page.id === named('Plan').backPage)!;
  const shapes = () => behind().root.map(id => behind().shapes[id]!);

  test('stand on a page behind all others that have none, the background at the back', () => {
    run('newPage');
    run('applyBorder', 'banner');
    run('applyBackground', 'world');
    expect(behind()).toMatchObject({ name: 'VBackground-1', bg: true, w: 11 });
    expect(named('Page-2').backPage).toBe(behind().id);
    // The border was applied first, yet the background comes before it in root, because what
    // stands earlier there is drawn further back.
    expect(shapes().map(shape => shape.name)).toEqual(['Background', 'Border']);
  });

  test('keep the colour and the title when another style is chosen', () => {
    run('applyBackground', 'world');
    run('backgroundColor', '#ffeecc');
    run('applyBackground', 'flow');
    expect(shapes()).toMatchObject([{ sol: { background: 'flow' }, style: { fill: { color: '#ffeecc' } } }]);
    run('applyBorder');
    store.exec('Title', doc => {
      const page = doc.pages.find(page => page.id === behind().id)!;
      // The background is at 0 and the border at 1. The title is written straight into the
      // border's shape to see whether it outlives the change to another style.
      page.shapes[page.root[1]!]!.text = { paras: [{ runs: [{ t: 'Our plan' }] }] };
    });
    run('applyBorder', 'header');
    expect(shapes()[1]).toMatchObject({
      text: { paras: [{ runs: [{ t: 'Our plan' }] }] },
      style: { char: { color: '#ffffff' } },
    });
  });

  test('cover their page whatever its size becomes', () => {
    run('applyBorder');
    run('applyBackground', 'world');
    const before = behind();
    run('orientation', 'portrait');
    const { w, h } = named('Plan');
    expect(w).toBeLessThan(h);
    expect(behind()).toMatchObject({ w, h });
    expect(shapes()).toMatchObject(Array(2).fill({ x: w / 2, y: h / 2, w, h }));
    // One undo brings back the background page too, so it was resized in the same step as the page
    // in front of it.
    store.undo();
    expect(behind()).toEqual(before);
  });

  test('go with their page, but not with one that the user made or drew on', () => {
    run('applyBackground');
    // The background page was made by the command and holds nothing else, so it goes as well, and
    // Plan loses the key backPage instead of keeping it as undefined.
    run('removeBackground');
    expect(names()).toEqual(['Plan']);
    expect(named('Plan')).not.toHaveProperty('backPage');

    run('newBackground');
    const own = store.pageId;
    // Here the page behind Plan was made with newBackground, so taking the background away must
    // leave both that page and the link to it.
    store.exec('Background Page', doc => {
      doc.pages[0]!.backPage = own;
    });
    run('applyBackground');
    run('removeBackground');
    expect(named('Plan').backPage).toBe(own);
  });
});
