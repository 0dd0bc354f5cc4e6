/*
 * Draws the whole window frame once in a real browser and tests its parts through mouse, keyboard
 * and store: focus, status bar, page tabs, rulers, spoken texts, macro bar and presentation. The
 * tests share that one tree and the global store, and the reset before each covers the document,
 * the File view and local storage but not settings or panes. Tests that change other state
 * therefore put it back where later ones need it. Since changes are drawn later, most steps wait
 * for `drawn` or poll.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { store } from '../core/store/store.ts';
import { box, drawing, line } from '../core/testing/drawing.ts';
import type { Doc, Page } from '../core/types/index.ts';
import '../shell/edit/index.ts';
import { def } from '../ui/commands.ts';
import '../ui/theme.css';
import { drawn } from '../core/testing/drawn.ts';
import { registerPane } from '../ui/pane-registry.ts';
import { say } from '../ui/say.ts';
import { Frame } from './frame.tsx';
import { followFocus } from './keep-focus.ts';
import { selectionText } from './live-region.tsx';
import { pageText, sizeText, sliderToZoom, zoomToSlider } from './status-items.ts';

const ran = vi.fn();
// These replace the page commands by ones that only note their arguments. The tabs' requests can
// be checked exactly, and the pages keep their names and order during a test.
for (const id of ['renamePage', 'movePageTo', 'deletePage', 'newPage', 'closeMaster']) {
  def(id, { label: id, run: arg => ran(id, arg) });
}

/**
 * The `!` only quiets the type checker: for a missing element this returns null, which some tests
 * expect.
 */
const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid="${id}"]`)!;
const middle = (element: Element) => {
  const box = element.getBoundingClientRect();
  return { clientX: box.x + box.width / 2, clientY: box.y + box.height / 2 };
};

/**
 * Makes a first page with two boxes and a line, then one empty page for each argument. `pages({
 * name: 'Two' }, { name: 'Back', bg: true })` gives the added pages the ids `p2` and `p3`; the
 * given fields come last and so can replace any of these.
 */
function pages(...more: Partial<Page>[]): Doc {
  const doc = drawing({ a: box(2, 2, 1, 0.75, 'Start'), b: box(5, 2), l: line([1, 1], [1, 3]) });
  const first = doc.pages[0]!;
  return {
    ...doc,
    pages: [first, ...more.map((page, i) => ({ ...first, id: `p${i + 2}`, shapes: {}, root: [], ...page }))],
  };
}

// Drawn once for the whole run, so what a test leaves open or changed is still there for the next.
beforeAll(() => {
  document.body.innerHTML = '<div id="root"></div>';
  render(<Frame />, document.getElementById('root')!);
});

beforeEach(async () => {
  localStorage.clear();
  store.setDoc(pages({ name: 'Two' }, { name: 'Back', bg: true }));
  store.set('backstage', null);
  await drawn();
  // Last, so that calls made while the window is reset don't count in the test.
  ran.mockClear();
});

test('the File view has the keyboard while it covers the rest, and gives it back', async () => {
  const canvas = document.querySelector<HTMLElement>('.canvas')!;
  // The canvas needs the focus before the File view opens, as this is the element that must get it
  // back.
  canvas.focus();
  store.set('backstage', 'home');
  await drawn();
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(document.querySelector('.back-button'));
  // Going backwards from the first button must reach the title bar, which stays usable, and skip
  // the covered parts between.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement!.closest('.title-bar')).not.toBeNull();
  store.set('backstage', null);
  await drawn();
  expect(document.activeElement).toBe(canvas);
});

test('the drawing has the focus when a control that had it is gone', async () => {
  followFocus();
  const control = document.createElement('button');
  document.body.append(control);
  control.focus();
  // A browser gives the focus to no other control when the focused element is removed, so keys
  // would miss the drawing.
  control.remove();
  await expect.poll(() => document.activeElement).toBe(document.querySelector('.canvas'));
});

test('buttons and check boxes around the page leave the keys to the drawing, also when a field had them', async () => {
  const canvas = document.querySelector<HTMLElement>('.canvas')!;
  await userEvent.click(find('tab-view'));
  canvas.focus();
  // The caption first and the box itself next, as a click on either could take the focus. The grid
  // goes off and on again, so the view ends as it began.
  await userEvent.click(find('chk-view.grid').nextElementSibling!);
  expect([store.view.grid, document.activeElement]).toEqual([false, canvas]);
  await userEvent.click(find('chk-view.grid'));
  expect([store.view.grid, document.activeElement]).toEqual([true, canvas]);
  // Here a text field really has the focus, so the click on the tab must hand it to the canvas and
  // not just leave it alone.
  find('tellme').focus();
  await userEvent.click(find('tab-home'));
  expect(document.activeElement).toBe(canvas);
});

describe('the status bar', () => {
  // The scale is logarithmic: halfway lies the square root of 0.1 × 36, about 1.897, and not the
  // mean of 18.05. Equal ways on the slider thus multiply the zoom by equal factors.
  test.each([
    [0, 0.1],
    [50, 1.897],
    [100, 36],
  ])('at %i the slider zooms to %s', (place, zoom) => {
    expect(sliderToZoom(place)).toBeCloseTo(zoom, 3);
    expect(zoomToSlider(zoom)).toBeCloseTo(place, 2);
  });

  test('an arrow key on the slider zooms by a step that shows', async () => {
    store.zoom = 1;
    find('zoom-slider').focus();
    // Two steps up and one down leave one step, from 1 to 1.1. One hundredth of the slider would
    // give only about 1.06.
    await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}');
    expect(store.zoom).toBeCloseTo(1.1);
  });

  // The line runs from (1, 1) to (1, 3), so it is 2 inches long; y grows downwards, which makes
  // its angle -90°.
  test.each([
    [[], ''],
    [['a'], 'Width: 1 in.   Height: 0.75 in.   Angle: 0°'],
    [['l'], 'Length: 2 in.   Angle: -90°'],
    [['a', 'b'], '2 shapes selected'],
  ])('of %o it says "%s"', (ids, text) => {
    store.select(ids);
    expect(sizeText(store)).toBe(text);
  });

  test('names the layers that new shapes join', async () => {
    const layer = { visible: true, print: false, lock: false, snap: true, glue: true, color: null };
    const active = (...names: string[]) =>
      store.exec('Layers', (_, page) => {
        // Replaces the layers as a whole, so a call without names leaves both there but neither
        // active.
        page.layers = ['Elektro', 'Wasser'].map(name => ({ ...layer, id: name, name, active: names.includes(name) }));
      });
    active('Elektro');
    await expect.poll(() => find('status-layer').textContent).toBe('Layer: Elektro');
    active();
    await expect.poll(() => find('status-layer').textContent).toBe('');
  });

  test('counts foreground pages', () => {
    const text = (id: string) => {
      store.setPage(id);
      return pageText(store);
    };
    store.setDoc(pages({ name: 'Two' }, { name: 'Back', bg: true }, { name: 'Master: Box', masterEdit: 'm' }));
    // Of the four pages only the first and `Two` count. A background page and one for editing a
    // master show just their names.
    expect(['p2', 'p3', 'p4'].map(text)).toEqual(['Page 2 of 2', 'Back', 'Master: Box']);
  });

  test('hides what the user does not want to see, or all', async () => {
    find('status-language').dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, clientX: 200, clientY: 700 }));
    await drawn();
    const entry = [...document.querySelectorAll('.menu-item')].find(item => item.textContent === 'Language')!;
    await userEvent.click(entry);
    await drawn();
    // The hidden items are what is stored, so local storage names the language and not the items
    // still shown.
    expect([find('status-language'), localStorage.getItem('orvandel.statusbar')]).toEqual([null, '["language"]']);
    store.set('settings', { ...store.settings, showStatusBar: false });
    await drawn();
    expect(document.querySelector('.statusbar')).toBeNull();
    // The reset before each test leaves settings alone, so the bar has to be brought back here.
    store.set('settings', { ...store.settings, showStatusBar: true });
    await drawn();
  });
});

describe('the page tabs', () => {
  test('show pages and rename them in place', async () => {
    await userEvent.click(find('page-tab-Two'));
    expect(store.pageId).toBe('p2');
    await userEvent.dblClick(find('page-tab-Two'));
    // Typed without clearing the field: the old name must be selected, or the result would be
    // `TwoSecond`.
    await userEvent.keyboard('Second{Enter}');
    expect(ran.mock.calls).toEqual([['renamePage', { id: 'p2', name: 'Second' }]]);
    // The tab is still called `Two`, as the replaced command renames nothing.
    await userEvent.dblClick(find('page-tab-Two'));
    await userEvent.keyboard('x{Escape}');
    // Still the one call from before: Escape drops what was typed.
    expect(ran).toHaveBeenCalledTimes(1);
  });

  test('are gone through and renamed with the keyboard', async () => {
    find('page-tab-Two').focus();
    await userEvent.keyboard('{ArrowLeft}');
    expect(store.pageId).toBe(store.doc.pages[0]!.id);
    // The arrow goes back to `Two` and takes the focus along, so F2 renames that page and not the
    // first.
    await userEvent.keyboard('{ArrowRight}{F2}Second{Enter}');
    expect(ran.mock.calls).toEqual([['renamePage', { id: 'p2', name: 'Second' }]]);
  });

  test('leave room for a name where there are many', async () => {
    // With the first page that makes 41 tabs, far more than fit, and the last one is the hardest
    // to show.
    store.setDoc(pages(...Array.from({ length: 40 }, (_, i) => ({ name: `Number ${i}` }))));
    store.setPage(store.doc.pages.at(-1)!.id);
    await drawn();
    await userEvent.dblClick(find('page-tab-Number 39'));
    const field = document.querySelector('.page-tab-name')!.getBoundingClientRect();
    const strip = document.querySelector('.page-tab-strip')!.getBoundingClientRect();
    expect(field.width).toBeGreaterThan(50);
    // One pixel is allowed for rounding.
    expect(field.right).toBeLessThan(strip.right + 1);
    await userEvent.keyboard('{Escape}');
  });

  test('are dragged onto each other', async () => {
    const first = store.doc.pages[0]!.id;
    const [from, to] = [find('page-tab-Two'), document.querySelector(`[data-page="${first}"]`)!];
    await userEvent.dragAndDrop(from, to);
    await userEvent.dragAndDrop(to, from);
    // The command takes the page to stand before. Dragged back onto the first, `p2` goes before
    // it; dragged forward onto `p2`, the first page goes behind it, which means before `p3`.
    expect(ran.mock.calls).toEqual([
      ['movePageTo', { id: 'p2', before: first }],
      ['movePageTo', { id: first, before: 'p3' }],
    ]);
  });

  test('the only foreground page can not be deleted', async () => {
    const entry = async () => {
      find(`page-tab-${store.doc.pages[0]!.name}`).dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
      await drawn();
      return [...document.querySelectorAll('.menu-item')].find(item => item.textContent === 'Delete')!;
    };
    expect((await entry()).ariaDisabled).toBeNull();
    // The second page is now a background, which leaves one foreground page.
    store.setDoc(pages({ bg: true }));
    await drawn();
    expect((await entry()).ariaDisabled).toBe('true');
    await userEvent.keyboard('{Escape}');
  });
});

describe('the rulers', () => {
  /** Presses on an element and lets go over another, or at a place of the window. */
  async function drag(from: Element, to: { clientX: number; clientY: number }, keys: PointerEventInit = {}) {
    // Events go to the pressed element even when the pointer is elsewhere, as they would once it
    // has captured the pointer.
    const fire = (type: string, at: object) =>
      from.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, button: 0, ...keys, ...at }));
    // The browser throws for a pointer id that no real pointer has, so the capture is replaced.
    vi.spyOn(from, 'setPointerCapture').mockReturnValue();
    fire('pointerdown', middle(from));
    fire('pointermove', to);
    fire('pointerup', to);
    await drawn();
  }
  const guides = () => store.docPage.guides;

  test('give guides, unless these are dropped outside the page', async () => {
    await drag(find('ruler-vertical'), middle(find('canvas')));
    expect(guides()).toMatchObject([{ vertical: true }]);
    expect([store.undoLabels(), store.guideSel]).toEqual([['Add Guide'], guides()[0]!.id]);
    await drag(find('ruler-horizontal'), { clientX: 300, clientY: 2 });
    // A guide dropped outside must leave no trace: no step to undo, and none to redo, as there
    // would be if it were added and taken back.
    expect([guides().length, store.undoLabels().length, store.canRedo]).toEqual([1, 1, false]);
  });

  test('are drawn anew when the window comes to a screen of another density', async () => {
    // Stands in for the media query that reports a change of density, so the test can fire that
    // change itself.
    const screen = new EventTarget();
    const media = vi.spyOn(window, 'matchMedia').mockReturnValue(screen as MediaQueryList);
    for (const shown of [false, true]) {
      store.setView('rulers', shown);
      await drawn();
    }
    // Runs even if a check below fails, so later tests don't get the false density or screen.
    onTestFinished(() => {
      vi.unstubAllGlobals();
      media.mockRestore();
    });
    const ruler = find('ruler-horizontal') as HTMLCanvasElement;
    await expect.poll(() => ruler.width).toBeGreaterThan(0);
    const { width } = ruler;
    vi.stubGlobal('devicePixelRatio', 2 * devicePixelRatio);
    screen.dispatchEvent(new Event('change'));
    // Twice the density needs twice the pixels for the same size on the screen, or the ruler would
    // be blurred.
    await expect.poll(() => ruler.width).toBe(2 * width);
  });

  test('their corner gives guide points and moves the zero point', async () => {
    store.select(['a']);
    await drag(find('ruler-corner'), middle(find('canvas')));
    // The new guide point is selected in place of the shape, so `sel` is empty.
    expect([store.undoLabel, store.sel, store.guideSel]).toEqual(['Add Guide Point', [], guides()[0]!.id]);
    expect(guides()).toMatchObject([{ point: true, vertical: true, py: expect.any(Number) }]);
    // With Ctrl the same drag sets where the rulers count from and adds no guide.
    await drag(find('ruler-corner'), middle(find('canvas')), { ctrlKey: true });
    expect([store.undoLabel, store.docPage.rg?.zeroX]).toEqual(['Ruler Zero', expect.any(Number)]);
  });
});

test('the selection is read aloud', () => {
  store.setDoc(drawing({ a: box(1, 1, 1, 1, 'Go'), 'Box.7': box(3, 1, 1, 1, { alt: { desc: 'A gate' } }) }));
  const spoken = (ids: string[]) => {
    store.select(ids);
    return selectionText(store);
  };
  // A shape is called by its text, or else its description, and then its name without the number:
  // `Box.7` is read as `Box`.
  expect([[], ['a'], ['Box.7'], ['a', 'Box.7']].map(spoken)).toEqual([
    '',
    'Go, a, selected',
    'A gate, Box, selected',
    '2 shapes selected',
  ]);
  // The last call above left both shapes selected. With the second argument the text also names
  // the one added last, before the count.
  expect(selectionText(store, true)).toBe('A gate, Box, 2 shapes selected');
  const said = { author: 'Ada', date: '2026-05-04T10:00:00Z' };
  const comment = {
    ...said,
    id: 'c',
    shape: 'a',
    initials: 'A',
    text: 'Who\npays?',
    replies: [{ ...said, text: 'We' }],
  };
  store.exec('Comment', (_, page) => {
    page.comments.push(comment);
    page.shapes.a!.comments = 1;
  });
  // The line break in the comment is read as a space, and a reply follows like a comment of its
  // own.
  expect(spoken(['a'])).toBe('Go, a, selected, Comment by Ada: Who pays?, Comment by Ada: We');
});

test('the next shape is read aloud also when it is called as the last one', async () => {
  store.setDoc(drawing({ 'Box.1': box(1, 1), 'Box.2': box(3, 1) }));
  const heard = [];
  for (const id of ['Box.1', 'Box.2']) {
    store.select([id]);
    await drawn();
    // Keeps the element and not its text, since both texts are the same. A screen reader may stay
    // silent unless something in the region is replaced.
    heard.push(find('live-region').firstElementChild);
  }
  expect(heard.map(element => element!.textContent)).toEqual(['Box, selected', 'Box, selected']);
  expect(heard[0]).not.toBe(heard[1]);
});

test('what is done to the drawing is read aloud, also when it is done again', async () => {
  const spoken = find('spoken-steps');
  store.setDoc(drawing({ a: box(1, 1) }));
  await drawn();
  const change = (label: string, merge?: string) => () => {
    const right: Parameters<typeof store.exec>[1] = (_, page) => {
      page.shapes.a!.x += 0.1;
    };
    // Changes with the same merge key join the step before, as letters typed into one field do.
    store.exec(label, right, merge ? { merge } : {});
  };
  const nudge = change('Nudge');
  const letter = change('Edit Comment', 'field');
  const heard: (string | null)[] = [];
  const last = () => spoken.firstElementChild;
  const save = () => store.set('savedDoc', store.doc);
  const steps = [nudge, nudge, () => store.undo(), () => store.redo(), save, letter, letter];
  for (const step of steps) {
    const before = last();
    step();
    await drawn();
    // A new element means something was announced, even with the same words; null means that the
    // region was left alone.
    heard.push(last() === before ? null : spoken.textContent);
  }
  // The second `Nudge` is a step of its own and is said again. The second letter merges into the
  // first and stays silent.
  expect(heard).toEqual(['Nudge', 'Nudge', 'Undone: Nudge', 'Redone: Nudge', 'Saved', 'Edit Comment', null]);
});

test('what comes beside the focus is read aloud', async () => {
  registerPane({ id: 'help', title: 'Help', view: () => null });
  store.setDoc(pages({ name: 'Two' }));
  await drawn();
  const [one, two] = store.doc.pages;
  const heard: (string | null)[] = [];
  // Each step changes one thing away from the focus, and its text must replace the one before.
  // Their order matters: the pane must be open to be closed, and the page is left before it is
  // returned to.
  const steps = [
    () => store.set('pageId', two!.id),
    () => store.setPane('help', 'keys'),
    () => store.setPane('help', false),
    () => store.set('pageId', one!.id),
    () => store.set('stencils', [...store.stencils, 'flowchart']),
    () => store.set('keyTips', 'tabs'),
    () => store.set('keyTips', 'insert'),
    () => say('1 shape kept'),
  ];
  for (const step of steps) {
    step();
    await drawn();
    heard.push(find('spoken-places').textContent);
  }
  // Key tips are not part of the reset before each test.
  store.set('keyTips', null);
  const beside = ['Two', 'Help opened', 'Help closed', 'Page-1', 'flowchart opened'];
  expect(heard).toEqual([...beside, 'Ribbon, Home tab', 'Insert tab', '1 shape kept']);
});

test('macros stay off until the user allows them', async () => {
  store.macrosTrusted = false;
  store.set('macroBar', true);
  await drawn();
  await userEvent.click(find('macro-bar').querySelector('.button')!);
  await drawn();
  // Allowing macros also takes the bar away, which is why nothing is found.
  expect([store.macrosTrusted, find('macro-bar')]).toEqual([true, null]);
});

describe('a presentation', () => {
  const start = async () => {
    store.set('presentation', true);
    await drawn();
  };
  // Screen readers say it at each step.
  const shown = () => find('presentation').querySelector('.presentation-bar [aria-live]')!.textContent;

  test('goes through the foreground pages and ends on the one shown', async () => {
    await start();
    // The drawing has three pages, but the background page doesn't count.
    expect(shown()).toContain('(1 of 2)');
    // An arrow, a letter and a space each ask for the next page. The first gets to page 2, and the
    // others must stay there, not end the show or start again.
    await userEvent.keyboard('{ArrowRight}n ');
    expect(shown()).toBe('Two (2 of 2)');
    await userEvent.keyboard('p');
    await userEvent.click(find('presentation'));
    await userEvent.keyboard('{Escape}');
    await drawn();
    // Back by `p` and on by a click, so it ends on `p2`, and the window keeps that page.
    expect([store.presentation, store.pageId, find('presentation')]).toEqual([false, 'p2', null]);
  });

  test('a click on a shape goes where its link leads, and so do Tab and Enter', async () => {
    store.exec('Link', (_, page) => {
      // One link names a page and a shape on it, divided by a slash; the other gives a page by its
      // id.
      page.shapes.a!.links = [{ id: 'h', sub: 'Two/Box' }];
      page.shapes.b!.links = [{ id: 'h', sub: store.pageId }];
    });
    await start();
    find('presentation')
      .querySelector('[data-sid=a] path')!
      .dispatchEvent(new MouseEvent('click', { bubbles: true }));
    await drawn();
    expect(shown()).toBe('Two (2 of 2)');
    // Back on the first page, Tab must reach the linked shape `a` first, so that Enter can follow
    // its link without a mouse.
    await userEvent.keyboard('p{Tab}');
    expect(document.activeElement?.getAttribute('data-sid')).toBe('a');
    await userEvent.keyboard('{Enter}');
    expect(shown()).toBe('Two (2 of 2)');
    await userEvent.keyboard('{F5}');
    await drawn();
  });
});
