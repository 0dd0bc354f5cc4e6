/*
 * Checks the canvas's right-click menus, its double-clicks and the following of hyperlinks.
 * Importing `index.ts` registers the handlers, and the tests call these straight from the
 * registries with a made-up hit, so no shape has to be drawn or found under a pointer. What comes
 * of it is read from the shared store: the menu, the selection, the edited text, the toast. A new
 * drawing is set before each test, but hooks and commands that a test adds stay for those after
 * it. The hyperlink tests also put in a bridge that writes down what it is asked to do.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { AppInfo } from '../../../../host/bridge.ts';
import { newLayer, newPage } from '../../core/model/create.ts';
import { doubleClicks, type Hit, rightClicks } from '../../core/registries/canvas.ts';
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Behavior, Hyperlink, MenuItem, Shape } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { def, runForDrawing } from '../../ui/commands.ts';
import { followHyperlink } from './follow-hyperlink.ts';
import './index.ts';

/**
 * Canvas pixels, while the event in `rightClick` has window pixels. At zoom 1 without scrolling,
 * 96 pixels are an inch, so this is the point (1, 2) of the page.
 */
const at = { x: 96, y: 192 };

/**
 * The event's button is 0, so it counts as a press of the mouse and not of a key. The menu is read
 * at once, which works only while the spelling part gives no promise.
 */
function rightClick(hit: Hit): MenuItem[] {
  const event = new MouseEvent('contextmenu', { clientX: 100, clientY: 200 });
  for (const hook of rightClicks) hook(event, hit, at);
  return store.menu!.items as MenuItem[];
}

/** A line for each entry: "-" a separator, "*" a view of its own. */
const lines = (items: MenuItem[]) =>
  items.map(({ sep, render, label, cmd }) => (sep ? '-' : render ? '*' : (label ?? cmd ?? '')));

/**
 * The first action asks for a separator that would then lead the menu, and "Sub" belongs under
 * "More" by its tag. "Open" has both marks that are taken out of a label: the leading "_" and the
 * "&" before a letter.
 */
const actions: Shape['actions'] = [
  { name: 'Open', action: '', menu: '_&Open door', sep: true },
  { name: 'More', action: '', menu: 'R&D' },
  { name: 'Sub', action: '', menu: 'Fly &out', flyout: true, tag: 'More', checked: true },
  { name: 'Off', action: '', menu: 'Off', disabled: true },
];

// Ids are short because the tests name them: `b` has a link, `m` is a member of the group `g`, `c`
// joins `a` and `b`, `p` is a picture and `r` has actions.
beforeEach(() => {
  store.setDoc(
    drawing({
      a: box(1, 1),
      b: box(3, 1, 1, 1, { links: [{ id: 'l', address: 'www.example.com' }] }),
      m: box(0.5, 0.5, 0.5, 0.5),
      g: group(5, 1, 1, 1, ['m']),
      c: line('a', 'b'),
      p: box(7, 1, 1, 1, { kind: 'image', image: { asset: 'svg' } }),
      r: box(9, 1, 1, 1, { actions }),
    }),
  );
  store.doc.assets.svg = { mime: 'image/svg+xml', data: 'DATA:IMAGE/SVG+XML,x', name: 'x' };
  store.setTool('pointer');
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  store.editPoints = false;
});

describe('a right click', () => {
  test('selects what it hits, a group first, and keeps a selection that it hits, with its groups whole', () => {
    rightClick({ sid: 'a' });
    expect(store.sel).toEqual(['a']);
    store.select(['b', 'a']);
    rightClick({ sid: 'a' });
    expect(store.sel).toEqual(['b', 'a']);
    // Neither `m` nor its group is selected here, so the selection is replaced, and by the group
    // instead of the member.
    rightClick({ sid: 'm' });
    expect(store.sel).toEqual(['g']);
    // `pick` climbs from `m` through its parents and stops at the first that is selected. So `g`
    // is found from its member, and a member selected by itself isn't traded for its group.
    for (const selection of [['g'], ['g', 'a'], ['m']]) {
      store.select(selection);
      rightClick({ sid: 'm' });
      expect(store.sel).toEqual(selection);
    }
  });

  test('by a key is for the selection, and opens there', () => {
    store.select(['b']);
    // Button -1 marks a menu asked for by key. The canvas starts at 500 - 400 = 100 and 300 - 200
    // = 100 in the window, and the middle of `b` is 3 and 1 inches into it, so the menu belongs at
    // 388, 196 and not at the pointer.
    for (const hook of rightClicks) {
      hook(new PointerEvent('contextmenu', { button: -1, clientX: 500, clientY: 300 }), {}, { x: 400, y: 200 });
    }
    expect(store.menu).toMatchObject({ x: 100 + 3 * 96, y: 100 + 96 });
    expect(lines(store.menu!.items as MenuItem[])).toContain('cut');
  });

  test('on the empty page offers to paste there', () => {
    store.select(['a']);
    // An empty hit means the page, even though `a` is still selected.
    const items = rightClick({});
    expect(items[0]).toMatchObject({ cmd: 'paste', arg: { at: { x: 1, y: 2 } } });
    expect(lines(items)).toContain('selectAll');
  });

  test('on a connection point or a corner is for that', () => {
    store.select(['a']);
    store.tool = 'connPoint';
    // What follows `cpt` in the handle is the id of the shape, here `a`; the index is that of its
    // connection point.
    expect(lines(rightClick({ handle: 'cpta', index: 2 }))).toEqual([
      '*',
      '-',
      'cpInward',
      'cpOutward',
      'cpInOut',
      '-',
      'cpDelete',
    ]);
    expect(store.cpSel).toEqual({ id: 'a', idx: 2 });
    store.setTool('pointer');
    store.editPoints = true;
    // The index holds two numbers in one: 20003 is path 2, segment 3.
    expect(lines(rightClick({ handle: 'vtx', index: 20003 }))).toContain('vertexDelete');
    expect(store.vertexSel).toEqual({ path: 2, seg: 3 });
  });

  test('on another handle is for the selection', () => {
    store.select(['b']);
    // The hit names no shape, so the menu can only be that of the selected `b`; its link in the
    // menu proves it.
    expect(lines(rightClick({ handle: 'rotate' }))).toContain('Open Hyperlink: www.example.com');
  });

  test('offers what the shape can do', () => {
    // Narrows the menu to the names that matter here, so that entries such as "cut" needn't be
    // listed. An entry without a label goes by its command, as `rerouteAll` does.
    const offered = (id: string) =>
      lines(rightClick({ sid: id })).filter(name => /Conn|Points|Pict|Open|Shape$|Convert|reroute/.test(name));
    expect(offered('a')).toEqual(['Change Shape', 'editPoints', 'Format Shape']);
    expect(offered('b')).toEqual(['Change Shape', 'editPoints', 'Open Hyperlink: www.example.com', 'Format Shape']);
    expect(offered('g')).toEqual(['Change Shape', 'Format Shape']);
    expect(offered('p')).toEqual(['Change Shape', 'Change Picture...', 'Convert to Shapes', 'Format Shape']);
    expect(offered('c')).toEqual([
      'Right-Angle Connector',
      'Straight Connector',
      'Curved Connector',
      'rerouteAll',
      'Change Shape',
      'Format Shape',
    ]);
  });

  test('is for the page where a left click would select nothing', () => {
    // Two ways to keep a shape from being selected: a locked layer for `a`, its own protection for
    // `b`.
    store.exec('Lock', (_, page) => {
      page.layers.push({ ...newLayer('Locked'), id: 'locked', lock: true });
      page.shapes.a!.layers = ['locked'];
      page.shapes.b!.prot = { select: true };
    });
    // A shape that was already selected would get its own menu without being asked whether it can
    // be selected.
    store.select([]);
    for (const sid of ['a', 'b']) {
      expect(lines(rightClick({ sid }))).toContain('Insert Page');
      for (const hook of doubleClicks) hook(new MouseEvent('dblclick'), { sid }, at);
      expect([store.sel, store.editing]).toEqual([[], null]);
    }
  });

  test("shows the shape's own actions, and what others add, with no two separators together", () => {
    // This hook fails on purpose: the menu must still open and show what the next hook adds.
    shapeMenuHooks.add(() => {
      throw new Error('broken');
    });
    shapeMenuHooks.add(({ id }) => [{ label: `Added to ${id}` }]);
    // The toolbar would stand on top of the menu and shift the entries that are counted from the
    // start below.
    store.settings = { ...store.settings, miniToolbar: false };
    const items = rightClick({ sid: 'r' });
    store.settings = { ...store.settings, miniToolbar: true };
    // "Fly &out" is missing from this level since it goes into the submenu of "R&D", which keeps
    // its "&" because only entries without a submenu lose it.
    expect(lines(items).slice(0, 5)).toEqual(['Open door', 'R&D', 'Off', '-', 'cut']);
    expect(items[0]).toMatchObject({ cmd: 'runShapeAction', arg: { shape: 'r', name: 'Open' } });
    expect(items[1]!.sub).toMatchObject([{ label: 'Fly &out', checked: true }]);
    expect(items[2]!.disabled).toBe(true);
    expect(lines(items)).toContain('Added to r');
  });
});

describe('a double-click', () => {
  // Replaces the whole behaviour, so a call without one clears what an earlier call set; `more` is
  // laid over the shape and leaves its other fields alone.
  function doubleClick(id: string, beh: Behavior = {}, more: Partial<Shape> = {}): void {
    store.exec('Set', (_, page) => {
      Object.assign(page.shapes[id]!, { beh, ...more });
    });
    for (const hook of doubleClicks) hook(new MouseEvent('dblclick'), { sid: id }, at);
  }

  // The tests look at both fields, and `beforeEach` doesn't clear them by name.
  afterEach(() => {
    store.editing = null;
    store.toast = null;
  });

  // Each row ends with the id of the shape whose text is edited and the text of the toast. In the
  // second, `a` has no links, so there is nothing to follow and the double-click goes on to the
  // text.
  test.each<[string, Behavior, Partial<Shape>, unknown[]]>([
    ['edits the text', {}, {}, ['a', undefined]],
    ['edits the text where no link is to be followed', { dblClick: 'hyperlink' }, {}, ['a', undefined]],
    ['does nothing', { dblClick: 'none' }, {}, [undefined, undefined]],
    [
      'says that the text is protected',
      {},
      { prot: { text: true } },
      [undefined, 'This shape is protected from text editing.'],
    ],
  ])('%s', (_, beh, more, result) => {
    doubleClick('a', beh, more);
    expect([store.editing?.id, store.toast?.text]).toEqual(result);
  });

  test('on a member opens the group that says so, and in the open group edits its text', () => {
    // `opensGroup` selects the group before it runs this command, so the first of the selection is
    // the group to open.
    def('openGroup', {
      run: () => {
        store.openGroupId = store.sel[0]!;
      },
    });
    doubleClick('g', { dblClick: 'openGroup' });
    expect([store.openGroupId, store.editing]).toEqual(['g', null]);
    store.openGroupId = null;
    // `m` says nothing itself; the behaviour is found on its parent `g`, where the call above left
    // it. Once `g` is open, the next double-click passes on to the text.
    doubleClick('m');
    expect([store.openGroupId, store.editing]).toEqual(['g', null]);
    doubleClick('m');
    expect(store.editing).not.toBeNull();
    store.openGroupId = null;
  });

  test('goes to a page, and is asked of others before the text', () => {
    store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Two')));
    const [one, two] = store.doc.pages.map(({ id }) => id) as [string, string];
    doubleClick('a', { dblClick: 'page', dblClickPage: two });
    expect(store.pageId).toBe(two);
    store.setPage(one);
    // Stays registered after this test, but claims only shapes of that name.
    dblClickHooks.add(({ name }) => name === 'taken');
    doubleClick('a', {}, { name: 'taken' });
    expect(store.editing).toBeNull();
    // The link of `b` isn't followed, since its behaviour doesn't ask for that.
    doubleClick('b');
    expect(store.editing).toEqual({ id: 'b', select: 'all' });
  });
});

describe('a hyperlink', () => {
  const calls: unknown[][] = [];
  // Makes a bridge method that records its name with its argument, or with the message alone where
  // it is given a dialog, and resolves to `answer`.
  const note = (name: string, answer?: unknown) => async (value: unknown) => {
    calls.push([name, typeof value === 'object' ? (value as { message: string }).message : value]);
    return answer;
  };
  // Answers by the look of the path: "missing" isn't there, an ending "tool" is a program, "1.2" a
  // folder. Dialogs get 0, the first button, which is "Open" where there is a choice. Returns what
  // puts the former bridge back.
  const host = (platform: string) =>
    setBridge({
      info: async () => ({ platform }) as AppInfo,
      exists: async path => !path.includes('missing'),
      stat: async path => ({ program: path.endsWith('tool'), folder: path.endsWith('1.2') }) as never,
      message: note('ask', 0) as never,
      openExternal: note('browser') as never,
      openPath: note('open') as never,
      showItem: note('show') as never,
    });
  // The link under test comes second and is the default, so a result for "first" would show that
  // the default was passed over. The array returned is the shared one, which the next call
  // empties.
  const follow = async (link: Partial<Hyperlink>) => {
    calls.length = 0;
    await followHyperlink({
      links: [
        { id: '1', address: 'first' },
        { id: '2', isDefault: true, ...link },
      ],
    } as Shape);
    return calls;
  };
  const REFUSED = 'Orvandel opens only documents, pictures and web pages from drawings.';

  // Each row gives the platform, the address and the calls expected, in order. The extension
  // decides after the name is tidied: "setup.EXE. " loses its end and is an exe, and on Windows
  // "plan.exe::$DATA" is cut at the colon. "Plans 1.2" has the unknown extension "2", but is a
  // folder and so opens. A file on another computer is asked about before it is looked for, hence
  // the question about one that is missing.
  test.each<[string, string, unknown[][]]>([
    ['linux', 'WWW.example.com', [['browser', 'https://WWW.example.com']]],
    ['linux', ' mailto:a@example.com ', [['browser', 'mailto:a@example.com']]],
    [
      'win32',
      'C:\\My files\\plan.pdf',
      [
        ['ask', 'Open plan.pdf?'],
        ['open', 'C:\\My files\\plan.pdf'],
      ],
    ],
    [
      'win32',
      'file:///c:/My%20files/a.bat',
      [
        ['ask', REFUSED],
        ['show', 'c:/My files/a.bat'],
      ],
    ],
    [
      'win32',
      'file://server/share/plan.pdf',
      [
        ['ask', 'Open plan.pdf?'],
        ['open', '//server/share/plan.pdf'],
      ],
    ],
    [
      'win32',
      'C:\\setup.EXE. ',
      [
        ['ask', REFUSED],
        ['show', 'C:\\setup.EXE.'],
      ],
    ],
    [
      'win32',
      'C:\\plan.exe::$DATA',
      [
        ['ask', REFUSED],
        ['show', 'C:\\plan.exe::$DATA'],
      ],
    ],
    [
      'linux',
      '/home/me/plan.pdf',
      [
        ['ask', 'Open plan.pdf?'],
        ['open', '/home/me/plan.pdf'],
      ],
    ],
    [
      'linux',
      '/home/me/run.AppImage',
      [
        ['ask', REFUSED],
        ['show', '/home/me/run.AppImage'],
      ],
    ],
    [
      'linux',
      '/home/me/x.exe .',
      [
        ['ask', REFUSED],
        ['show', '/home/me/x.exe .'],
      ],
    ],
    [
      'linux',
      '/home/me/tool',
      [
        ['ask', REFUSED],
        ['show', '/home/me/tool'],
      ],
    ],
    [
      'linux',
      '/home/me/readme',
      [
        ['ask', 'Open readme?'],
        ['open', '/home/me/readme'],
      ],
    ],
    [
      'win32',
      'C:\\console.msc',
      [
        ['ask', REFUSED],
        ['show', 'C:\\console.msc'],
      ],
    ],
    [
      'win32',
      'C:\\Plans 1.2',
      [
        ['ask', 'Open Plans 1.2?'],
        ['open', 'C:\\Plans 1.2'],
      ],
    ],
    ['linux', '/home/me/missing.pdf', []],
    // Another computer is asked for the file only when the user agrees.
    ['win32', '\\\\server\\share\\missing.pdf', [['ask', 'Open missing.pdf?']]],
  ])('on %s to %s', async (platform, address, result) => {
    const restore = host(platform);
    expect(await follow({ address })).toEqual(result);
    restore();
  });

  // Each row gives the address, the drawing's base for links and the calls expected.
  test.each<[string, string, unknown[][]]>([
    [
      'plan.pdf',
      '',
      [
        ['ask', 'Open plan.pdf?'],
        ['open', '/home/me/plan.pdf'],
      ],
    ],
    ['missing.pdf', '/plans/', []],
    ['missing.pdf', 'example.com/docs', [['browser', 'https://example.com/docs/missing.pdf']]],
    ['example.com/missing', '/plans', [['browser', 'https://example.com/missing']]],
    ['gopher:hole', '', []],
  ])(
    'to "%s" with the base "%s" leads beside the drawing, below the base or to a web site',
    async (address, base, result) => {
      const restore = host('linux');
      // Without a base, "plan.pdf" is looked for beside this file, as /home/me/plan.pdf. The toast
      // is cleared so that the one checked below comes from this link.
      Object.assign(store, { filePath: '/home/me/Drawing.vsdx', toast: null });
      store.execDoc('Base', doc => {
        doc.props.hyperlinkBase = base;
      });
      expect(await follow({ address })).toEqual(result);
      // A link that leads nowhere must say so, and one that leads somewhere must not.
      expect(store.toast !== null).toBe(result.length === 0);
      store.filePath = null;
      restore();
    },
  );

  test('goes to a page by its name or id, else to its address', async () => {
    const restore = host('linux');
    store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Two')));
    const [one, two] = store.doc.pages.map(({ id }) => id) as [string, string];
    // A page is found by its name, with the part after the slash left out, or by its id. The
    // address is then not opened, so no calls are expected.
    for (const sub of ['Two/Shape.1', two]) {
      store.setPage(one);
      expect(await follow({ sub, address: 'www.example.com' })).toEqual([]);
      expect(store.pageId).toBe(two);
    }
    // No page is called "None", so the address is opened instead, which makes one call.
    expect(await follow({ sub: 'None', address: 'www.example.com' })).toHaveLength(1);
    restore();
  });

  test('that a formula put together is shown before it is opened', async () => {
    const restore = host('linux');
    const address = 'https://example.com/?me';
    calls.length = 0;
    // The cell in `fx` is enough to count the address as made by a formula. `follow` passes no
    // `fx`, so the function is called directly and the calls are emptied by hand.
    await followHyperlink({ fx: { 'Hyperlink.1.Address': '' }, links: [{ id: '1', address }] } as unknown as Shape);
    expect(calls).toEqual([
      ['ask', 'Open this address?'],
      ['browser', address],
    ]);
    restore();
  });

  test('to a file is not followed for a macro or an event of the drawing', async () => {
    const restore = host('linux');
    const shape = { links: [{ id: '1', address: 'file:///home/me/plan.pdf' }] } as Shape;
    // Only a command run through `runForDrawing` counts as asked for by the drawing, so the link
    // is followed from within one.
    def('test.follow', { label: 'Follow', run: () => followHyperlink(shape) });
    calls.length = 0;
    await runForDrawing('test.follow');
    // The refusal comes before the bridge is asked for anything, even whether the file exists, and
    // reaches the user as an error toast.
    expect([calls, store.toast?.kind]).toEqual([[], 'error']);
    restore();
  });
});
