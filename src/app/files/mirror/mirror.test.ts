/*
 * Runs several editor windows in one process, each with its own modules, and joins them through
 * the host's real `sessions`. What a store changes goes out by `docSync`; the host names the
 * windows that are to get it, and copies wait in their inboxes until `deliver` runs them. While
 * `isHeld` is set nothing is delivered, so that windows can change the drawing without knowing of
 * each other. Time is faked and passes when a test advances it, mostly by `pause`. A test opens
 * the first window and its drawing, then has that window open the others.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Bridge, DocSyncMessage, MirrorInit } from '../../../../host/bridge.ts';
import { sessions } from '../../../../host/sessions.ts';
import type { ShellWindow } from '../../../../host/shell/window.ts';
import { placeBasic } from '../../core/masters/place.ts';
import { newPage } from '../../core/model/create.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { groupShapes, ungroupShapes } from '../../core/pages/group.ts';
import type { EditorStore } from '../../core/store/store.ts';
import { line } from '../../core/testing/drawing.ts';
import { faults, random } from '../../core/testing/random.ts';
import type { Page } from '../../core/types/index.ts';

// Loaded once before the first test, which would otherwise wait for it longer than a test may take.
import '../../core/testing/drawing.ts';
import './mirror.ts';

/**
 * One window as the tests see it. The modules are those loaded for this window, so their state is
 * not shared with the other windows.
 */
interface EditorWindow {
  store: EditorStore;
  mirror: typeof import('./mirror.ts');
  disk: typeof import('../disk-file.ts');
  pictures: typeof import('./lent-pictures.ts');
  /** What the host tells it, in this order. */
  inbox: (() => void)[];
  /**
   * The same object that the window's modules got by `setBridge`, so a test can replace a method
   * in it later.
   */
  bridge: Partial<Bridge>;
  /**
   * This and `peers` do nothing until the window's mirror registers its own functions through
   * `onDocSync` and `onPeers`.
   */
  listener(message: DocSyncMessage): void;
  peers(others: number): void;
  open(name: string): void;
  move(by: number): void;
  x(): number;
}

/**
 * In the order of opening. A window that the host was told is closed stays in the list, so the
 * places of the others don't shift.
 */
let windows: EditorWindow[];
/**
 * Every message handed to `docSync` above the host, in order of sending, whether or not the host
 * accepts it or it has been delivered.
 */
let messages: DocSyncMessage[];
let host: ReturnType<typeof sessions>;
/** What the host says stays on its way. */
let isHeld: boolean;
/** Runs before the host knows a window that is to be opened. */
let meanwhile: () => Promise<unknown>;
/** What the drawing's file holds, which is also the time of its last change. */
let content: number;

beforeEach(() => {
  isHeld = false;
  // The number of other windows is told at once and doesn't pass through the inbox, so `isHeld`
  // doesn't delay it.
  host = sessions((window, others) => (window as unknown as EditorWindow).peers(others));
  meanwhile = async () => {};
  content = 0;
  vi.useFakeTimers();
  windows = [];
  messages = [];
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Lets everything through that was held, window by window, and ends the holding; a test that wants
 * to hold more has to set `isHeld` again. Each inbox is emptied before its entries run, so a call
 * that comes back here from one of them runs none twice.
 */
function deliver(): void {
  isHeld = false;
  for (const { inbox } of windows) for (const tell of inbox.splice(0)) tell();
}

/**
 * The host gets the test's own window object and hands the same one back from `accept` and to the
 * `peers` callback, which is why casting it back works there.
 */
const asShell = (window: EditorWindow) => window as unknown as ShellWindow;

/** An editor window with modules of its own, and a host that knows all of these windows. */
async function openWindow(init?: MirrorInit): Promise<EditorWindow> {
  // Without this the imports below would return the modules of the window before, and both would
  // share one store. Modules loaded together after it share their instances, so this mirror works
  // on this store.
  vi.resetModules();
  const [{ store }, mirror, disk, pictures, { setBridge }, { newDoc }, { box }] = await Promise.all([
    import('../../core/store/store.ts'),
    import('./mirror.ts'),
    import('../disk-file.ts'),
    import('./lent-pictures.ts'),
    import('../../lib/bridge.ts'),
    import('../../core/model/create.ts'),
    import('../../core/testing/drawing.ts'),
  ]);
  const window: EditorWindow = {
    store,
    mirror,
    disk,
    pictures,
    inbox: [],
    bridge: {},
    listener: () => {},
    peers: () => {},
    // Makes a new drawing with two boxes, `a` and `b`. Box `a` starts with an x of 1, from which
    // the tests count: after `move(1)` it is 2.
    open(name: string) {
      const doc = newDoc();
      const page = doc.pages[0]!;
      page.root.push('a', 'b');
      for (const id of page.root) page.shapes[id] = box(1, 1)(id, page);
      store.setDoc(doc, { path: `/${name}`, name });
    },
    move: (by: number) =>
      store.exec('Move', (_doc, page) => {
        page.shapes.a!.x += by;
      }),
    x: () => store.docPage.shapes.a!.x,
  };
  // Queues what the host answers to this window. Unless things are held, this also delivers what
  // `post` has put into other inboxes.
  const say = (tell: () => void) => {
    window.inbox.push(tell);
    if (!isHeld) deliver();
  };
  // The copy is made at the time of sending, so what the sender does to its objects while the
  // message waits can't change it. It delivers nothing by itself; the `say` that follows in
  // `docSync` does.
  const post = (one: EditorWindow, message: DocSyncMessage) => {
    const copy = structuredClone(message);
    one.inbox.push(() => one.listener(copy));
  };
  // `mirrorInit` takes this from the host, so it has to be there before `initMirror` is called.
  if (init) host.expect(asShell(window), init);
  window.bridge = {
    stat: async () => ({ size: 1, mtime: content }),
    // A file of a single byte. Its size stays 1, so a new `content` shows in the time and in the
    // byte, not in the size.
    readFile: async () => Uint8Array.of(content),
    mirrorInit: async () => structuredClone(host.take(asShell(window))),
    // What the new window starts with is copied before `meanwhile` runs, so changes made there are
    // missing from it and have to reach the window in another way.
    newWindow: async what => {
      const given = structuredClone((what as { mirror: MirrorInit }).mirror);
      await meanwhile();
      await openWindow(given);
      return true;
    },
    setSession: async session => {
      host.join(asShell(window), session);
      return true;
    },
    // The host takes the message at once, even while things are held, so its order is that of
    // sending. Just the delivery to the others and the answer wait. The answer is false when the
    // host returns null.
    docSync(message) {
      messages.push(message);
      const others = host.accept(asShell(window), structuredClone(message));
      for (const other of others ?? []) post(other as unknown as EditorWindow, message);
      return new Promise(done => say(() => done(others !== null)));
    },
    onLend: () => () => {},
    onPeers(listener) {
      window.peers = listener;
      return () => {};
    },
    onDocSync(listener) {
      window.listener = listener;
      return () => {};
    },
  } satisfies Partial<Bridge>;
  setBridge(window.bridge);
  // The window joins the list before its mirror starts, since `deliver` passes over windows that
  // aren't in it.
  windows.push(window);
  await mirror.initMirror();
  return window;
}

/**
 * The second window comes about through the first one's `newWindow`, so it is in `windows` when
 * `openMirrorWindow` has settled.
 */
async function twoWindows() {
  const first = await openWindow();
  first.open('plan.vsdx');
  first.store.fileFormat = 'vsdx';
  await first.mirror.openMirrorWindow();
  return [first, windows[1]!] as const;
}

/**
 * Long enough for gathered changes to go out. The asynchronous form also lets promises settle
 * between the timers.
 */
const pause = () => vi.advanceTimersByTimeAsync(200);

test('a second window shows the drawing, its place and its number', async () => {
  const [first, second] = await twoWindows();
  expect([first.mirror.mirrorWindowNo, second.mirror.mirrorWindowNo]).toEqual([1, 2]);
  expect(second.store).toMatchObject({ filePath: '/plan.vsdx', fileFormat: 'vsdx', dirty: false });
  expect(second.x()).toBe(1);
  // The new window has got the drawing with its start, so opening it must cause no message, not
  // even a late one.
  await pause();
  expect(messages).toEqual([]);
});

test('a burst of changes goes over in one message, which can be undone there', async () => {
  const [first, second] = await twoWindows();
  // Ten moves, 20 ms apart, take x from 1 to 11. They arrive as one step, so a single undo in the
  // second window leads back to 1 in both, by a second message.
  for (let i = 0; i < 10; i++) {
    first.move(1);
    await vi.advanceTimersByTimeAsync(20);
  }
  await pause();
  expect(messages).toHaveLength(1);
  expect([second.x(), second.store.dirty]).toEqual([11, true]);
  second.store.undo();
  await pause();
  expect([first.x(), second.x()]).toEqual([1, 1]);
  expect(messages).toHaveLength(2);
});

test('a drag goes over when it ends', async () => {
  const [first, second] = await twoWindows();
  // A preview shows in its own store but isn't sent, so x is still 1 in the other window until
  // `commitPreview` makes it a change.
  first.store.preview((_doc, page) => {
    page.shapes.a!.x = 5;
  });
  await pause();
  expect(second.x()).toBe(1);
  first.store.commitPreview('Move');
  await pause();
  expect(second.x()).toBe(5);
});

test('saving under a new name goes over without a step to undo', async () => {
  const [first, second] = await twoWindows();
  first.move(1);
  await pause();
  // Name, format and saved state must arrive without making the other window's undo stack longer,
  // or an undo there would seem to do nothing.
  const steps = second.store.undoStack.length;
  Object.assign(first.store, { filePath: '/new.orvandel', fileFormat: 'orvandel', dirty: false });
  first.store.emit();
  await pause();
  expect(second.store).toMatchObject({ filePath: '/new.orvandel', fileFormat: 'orvandel', dirty: false });
  expect(second.store.undoStack).toHaveLength(steps);
});

test('all windows run the drawing’s macros, or none', async () => {
  const [first, second] = await twoWindows();
  // The answer is given once in each window, first no and then yes, so it has to travel both ways
  // and the later one has to replace the earlier. The bar shows where macros aren't trusted.
  for (const [asked, told, isTrusted] of [
    [first, second, false],
    [second, first, true],
  ] as const) {
    asked.store.set('macrosTrusted', isTrusted);
    await pause();
    expect([told.store.macrosTrusted, told.store.macroBar]).toEqual([isTrusted, !isTrusted]);
  }
});

test('what another window on the drawing saved is nobody else’s change', async () => {
  const all = await twoWindows();
  // The question is put first and time advanced afterwards. Awaiting the answers right away could
  // wait forever for a faked timer.
  const asked = () => {
    const answers = Promise.all(all.map(({ disk }) => disk.isChangedElsewhere()));
    return pause()
      .then(pause)
      .then(() => answers);
  };
  // The windows take turns in writing the file: the second at odd numbers, the first at even ones.
  // Each has to learn of the other's writes, or it would take them for changes from elsewhere.
  for (content = 1; content <= 30; content++) {
    const { disk, store } = all[content % 2]!;
    const about = { size: 1, mtime: content };
    disk.wroteFile(disk.diskFile(store.filePath!, about, Uint8Array.of(content)));
    store.emit();
    await pause();
  }
  // The loop leaves `content` at 31. Back at 30 the file is what the first window wrote last; at
  // 31 it is something that neither has written, so both must report it.
  content--;
  expect(await asked()).toEqual([false, false]);
  content++;
  expect(await asked()).toEqual([true, true]);
});

test('a change made while the other window saves stays unsaved, and goes over', async () => {
  const [first, second] = await twoWindows();
  first.move(1);
  await pause();
  // The first window saves the drawing with x at 2.
  Object.assign(first.store, { savedDoc: first.store.doc, dirty: false });
  first.store.emit();
  await vi.advanceTimersByTimeAsync(50);
  // This falls into the time before the news of the save has been dealt with, so the second
  // window's x is 3 and must not be taken as saved.
  second.move(1);
  await vi.advanceTimersByTimeAsync(20);
  expect(second.store.dirty).toBe(true);
  await pause();
  expect([first.x(), second.x(), first.store.dirty, second.store.dirty]).toEqual([3, 3, true, true]);
  // One step back is x at 2, the very drawing that the first window saved, so nothing is unsaved
  // there any more.
  second.store.undo();
  expect([second.x(), second.store.dirty]).toEqual([2, false]);
});

test('of changes that cross none is lost, and all windows come to the same drawing', async () => {
  const [first, second] = await twoWindows();
  await first.mirror.openMirrorWindow();
  const third = windows[2]!;
  // From here each window changes something else without seeing the others: one moves `a`, one
  // moves `b`, one draws a shape.
  isHeld = true;
  first.move(1);
  second.store.exec('Move', (_doc, page) => {
    page.shapes.b!.x = 7;
  });
  third.store.exec('Draw', (doc, page) => {
    page.shapes.s9 = { ...page.shapes.a!, id: 's9', name: 'Mine' };
    page.root.push('s9');
    // The shape's id was written by hand, so the counter is moved past 9 to keep later ids from
    // meeting it.
    doc.nextId = 10;
  });
  await pause();
  // The first saves what it has, which the others have not seen.
  Object.assign(first.store, { savedDoc: first.store.doc, dirty: false, filePath: '/new.orvandel' });
  first.store.emit();
  deliver();
  await pause();
  await pause();
  const { doc } = first.store;
  expect(doc.pages[0]!.shapes).toMatchObject({ a: { x: 2 }, b: { x: 7 }, s9: { name: 'Mine' } });
  // The saved drawing lacks what the other two windows did, so all three count as unsaved, though
  // under the new path.
  for (const { store } of windows) {
    expect(store.doc).toEqual(doc);
    expect([store.dirty, store.filePath]).toEqual([true, '/new.orvandel']);
  }
  // A message has to carry what has changed, not the whole drawing.
  const sizes = messages.map(message => JSON.stringify(message.change).length);
  expect(Math.max(...sizes)).toBeLessThan(1000);
});

// The two sizes lie on either side of `LARGE`, which is 65,536. The smaller picture travels inside
// the message, the larger one over a channel of its own.
test.each([5000, 2_000_000])(
  'a picture of %i letters is sent once, whatever is undone or who comes later',
  async size => {
    const [first] = await twoWindows();
    const picture = { mime: 'image/png', data: `data:image/png;base64,${'A'.repeat(size)}`, name: 'Photo' };
    first.store.execDoc('Picture', doc => {
      doc.assets.img1 = picture;
    });
    await pause();
    const shown = () => windows.map(({ store }) => store.doc.assets.img1);
    // Faked timers don't drive a `BroadcastChannel`, so the windows are looked at again and again
    // until the picture is there.
    await expect.poll(shown).toEqual([picture, picture]);
    first.store.undo();
    await pause();
    // This window opens while the picture is undone. It must still have it after the redo, whose
    // message is too short to hold it.
    await first.mirror.openMirrorWindow();
    first.store.redo();
    await pause();
    expect(shown()).toEqual([picture, picture, picture]);
    // What is larger than a message may be goes beside it.
    expect(messages.map(message => JSON.stringify(message).length > 5000)).toEqual([size === 5000, false, false]);
  },
);

/**
 * With 100,000 letters each address is above `LARGE`, so it is lent instead of sent. The letter is
 * the shape's id, which tells the two pictures apart.
 */
const addressOf = (letter: string) => `data:image/png;base64,${letter.repeat(100_000)}`;
const addLarge = ({ store }: EditorWindow, shape: string) =>
  store.exec('Picture', (doc, page) => {
    doc.assets[shape] = { mime: 'image/png', data: addressOf(shape) };
    page.shapes[shape]!.image = { asset: shape };
  });

test('large pictures reach all windows, which wait for each other before they close', async () => {
  const [first, second] = await twoWindows();
  await first.mirror.openMirrorWindow();
  addLarge(first, 'a');
  addLarge(second, 'b');
  await pause();
  // Changes go on while pictures are still being fetched. This one takes x from 1 to 5 and must
  // not be lost or overtake them for good.
  second.move(4);
  const shown = () =>
    windows.map(one => [one.x(), ...['a', 'b'].map(id => one.store.doc.assets[id]?.data === addressOf(id))]);
  await expect.poll(() => pause().then(shown)).toEqual(windows.map(() => [5, true, true]));
  // No faked time passes here, so a loan that is still open can't end by running out of
  // `PATIENCE`; the borrowers must have said that they have everything.
  await Promise.all(windows.map(({ pictures }) => pictures.allLent()));
});

test('large pictures keep no window open that is alone, and reach one that was just being opened', async () => {
  const [first, second] = await twoWindows();
  // Now the first window is the only one that the host knows, although the closed one stays in
  // `windows` and the next is therefore `windows[2]`.
  host.closed(asShell(second));
  meanwhile = async () => {
    addLarge(first, 'a');
    await pause();
    // With no other window to wait for, this has to settle at once, or the new window would never
    // open. The loan itself must last, because that window asks for the picture later.
    await first.pictures.allLent();
  };
  await first.mirror.openMirrorWindow();
  await expect.poll(() => pause().then(() => windows[2]!.store.doc.assets.a?.data === addressOf('a'))).toBe(true);
});

test('a window that can’t tell the others what it changes is alone from then on, and says so', async () => {
  const [first, second] = await twoWindows();
  const told = vi.fn(async () => 0);
  const refuse = () => Promise.reject(new Error('Too long'));
  // The mirror keeps calling through this object, so from now on each of the first window's
  // messages is refused.
  first.bridge.docSync = vi.fn(refuse);
  first.bridge.message = told;
  first.move(1);
  // Several pauses give it time to try again, which it must not do: one refused call and one
  // notice are expected.
  for (let i = 0; i < 5; i++) await pause();
  expect([first.x(), second.x()]).toEqual([2, 1]);
  expect(first.bridge.docSync).toHaveBeenCalledOnce();
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ detail: expect.stringContaining('Too long') }),
  );
  expect([await first.mirror.mirrorPeerCount(), host.peers(asShell(second))]).toEqual([0, 0]);
  // By their ids the copies of unsaved drawings are kept apart.
  expect(first.store.doc.id).not.toBe(second.store.doc.id);
  // The undo leads back to the saved drawing, but must not bring back the id that it shared with
  // the second window.
  first.store.undo();
  expect([first.x(), first.store.dirty]).toEqual([1, false]);
  expect(first.store.doc.id).not.toBe(second.store.doc.id);
});

test('who edits what another window deletes at this moment is told', async () => {
  const [first, second] = await twoWindows();
  // Held, so that the second window moves `a` before it knows that `a` is gone. The deletion wins
  // in both windows, and the one whose change is lost gets a toast.
  isHeld = true;
  first.store.exec('Delete', (_doc, page) => {
    delete page.shapes.a;
    page.root.shift();
  });
  second.move(1);
  await pause();
  deliver();
  await pause();
  expect(windows.map(({ store }) => Object.keys(store.docPage.shapes))).toEqual([['b'], ['b']]);
  expect(second.store.toast?.text).toContain('Another window removed');
});

test('words typed in one window stay beside those that another one replaces at this moment', async () => {
  const [first, second] = await twoWindows();
  // Sets the whole text anew, so both windows send a full text for the same shape. The words can
  // come together only if the texts are merged, not if one replaces the other.
  const write = ({ store }: EditorWindow, words: string) =>
    store.exec('Edit Text', (_doc, page) => {
      page.shapes.a!.text = textOf(words);
    });
  write(first, 'Ask the old customer');
  await pause();
  isHeld = true;
  write(first, 'Ask the new customer');
  write(second, 'Ask the old customer today');
  await pause();
  deliver();
  await pause();
  const words = windows.map(({ store }) => plainTextOf(store.docPage.shapes.a));
  expect(words).toEqual(Array(2).fill('Ask the new customer today'));
});

test('two windows change different tasks of one chart, or fields of one shape, at this moment', async () => {
  const [first, second] = await twoWindows();
  const field = (key: string) => ({ key, label: key, type: 'string' as const, value: '' });
  const fill = ({ store }: EditorWindow, at: number, value: string) =>
    store.exec('Fill', (_doc, page) => {
      page.shapes.a!.data![at]!.value = value;
      tasksOf(page)[at]!.name = value;
    });
  const tasksOf = (page: Page) => (page.shapes.b!.sol as { tasks: { id: number; name: string }[] }).tasks;
  first.store.exec('Data', (_doc, page) => {
    page.shapes.a!.data = [field('Company'), field('Project')];
    Object.assign(page.shapes.b!, { sol: { tasks: [1, 2].map(id => ({ id, name: '' })) } });
  });
  await pause();
  isHeld = true;
  // Both windows write into the same two lists, each at another place. If a list were taken over
  // as a whole, one of the values would be empty again.
  fill(first, 0, 'ACME');
  fill(second, 1, 'Bridge');
  await pause();
  deliver();
  await pause();
  for (const { docPage } of windows.map(({ store }) => store)) {
    expect(docPage.shapes.a!.data!.map(({ value }) => value)).toEqual(['ACME', 'Bridge']);
    expect(tasksOf(docPage).map(({ name }) => name)).toEqual(['ACME', 'Bridge']);
  }
});

test('whatever three windows do at once, they come to one sound drawing', async () => {
  const [first] = await twoWindows();
  await first.mirror.openMirrorWindow();
  // Every choice below draws from this one sequence, so adding an act or another draw changes
  // everything that comes after it.
  const next = random(5);
  const pick = <T>(list: readonly T[]) => list[Math.floor(next() * list.length)]!;
  const acts: ((one: EditorWindow) => void)[] = [
    one => one.store.undo(),
    one => one.store.redo(),
    ({ store }) =>
      store.exec('Move', (_doc, page) => {
        const shape = page.shapes[pick(page.root)];
        // On an empty page `pick` finds no id, and there is nothing to move.
        if (shape) shape.x = next() * 9;
      }),
    ({ store }) =>
      store.exec('Draw', (doc, page) => {
        const shape = placeBasic(doc, page, 'rect', next() * 9, next() * 9, 1, 1);
        shape.text = textOf(`${next()}`);
      }),
    ({ store }) => store.exec('Delete', (_doc, page) => deleteShapes(page, page.root.slice(0, 1))),
    ({ store }) =>
      store.exec('Group', (doc, page) => {
        groupShapes(doc, page, page.root.slice(0, 2));
      }),
    ({ store }) => store.exec('Ungroup', (_doc, page) => ungroupShapes(page, page.root.slice(0, 2))),
    ({ store }) =>
      store.exec('Connect', (doc, page) => {
        const [begin, end] = page.root;
        const id = nextShapeId(doc);
        // A line needs two shapes to join; with fewer on the page no shape is added.
        if (end) page.shapes[id] = line(begin!, end)(id, page);
        if (end) page.root.push(id);
      }),
    ({ store }) =>
      store.exec('Order', (_doc, page) => {
        page.root.push(...page.root.splice(0, 1));
      }),
    ({ store }) => store.execDoc('Page', doc => void doc.pages.push({ ...newPage(doc, `${next()}`) })),
  ];
  for (let round = 0; round < 60; round++) {
    // In about seven of ten rounds messages are held. The four acts of a round take less than 160
    // ms together, so some are gathered into one message and others cross.
    isHeld = next() < 0.7;
    for (let i = 0; i < 4; i++) {
      pick(acts)(pick(windows));
      await vi.advanceTimersByTimeAsync(40 * next());
    }
    if (next() < 0.5) deliver();
  }
  deliver();
  // What is delivered can make a window send again, so it takes a few rounds until nothing is
  // under way.
  for (let i = 0; i < 5; i++) await pause();
  const { doc } = first.store;
  expect(doc.pages.flatMap(faults)).toEqual([]);
  // Equal drawings would prove little if everything had been deleted.
  expect(doc.pages[0]!.root.length).toBeGreaterThan(3);
  for (const { store } of windows) expect(store.doc).toEqual(doc);
});

test('what changes before the host knows a new window reaches it', async () => {
  const first = await openWindow();
  first.open('plan.orvandel');
  // The new window's start is already copied with x at 1, and the pause lets the move go out
  // before the host knows that window. It still has to arrive at 2.
  meanwhile = () => {
    first.move(1);
    return pause();
  };
  await first.mirror.openMirrorWindow();
  await pause();
  expect(windows.map(one => one.x())).toEqual([2, 2]);
});

test('what changes while a window takes over the drawing reaches it', async () => {
  const [first] = await twoWindows();
  const opened = first.mirror.openMirrorWindow();
  // Lets the opening get under way, so that the move falls into the middle of it. The call is
  // awaited further down, while the host's messages are still held, so opening must not depend on
  // them.
  await null;
  isHeld = true;
  first.move(1);
  await opened;
  await pause();
  deliver();
  await pause();
  expect(windows.map(one => one.x())).toEqual([2, 2, 2]);
});

test('another drawing in one window leaves the other windows alone', async () => {
  const [first, second] = await twoWindows();
  // With another drawing the first window leaves the session: its number becomes 0, the second
  // window has no peers left, and the move is sent to nobody.
  first.open('other.orvandel');
  first.move(3);
  await pause();
  expect([first.mirror.mirrorWindowNo, host.peers(asShell(second))]).toEqual([0, 0]);
  expect([second.store.filePath, second.x()]).toEqual(['/plan.vsdx', 1]);
  expect(messages).toEqual([]);
});
