/*
 * Runs the file commands against a host made of maps and checks what ends up on its disk, in its
 * kept copies and in the store. A test queues the user's answers in `answers`, calls a command and
 * then reads `files`, `copies`, `told` and `closed`. Dialogs and messages take from the same queue
 * in the order in which they come up, so that order is part of what is tested. `beforeEach` resets
 * these and the store; `meanwhile`, `whileRead` and `full` let a test interfere while the host is
 * at work. `edit` moves one shape by 1, so its x tells which state was written.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Bridge, MessageBoxOptions, SaveDialogOptions } from '../../../../host/bridge.ts';
import { selectionPayload } from '../../canvas/clipboard/payload.ts';
import { writeClipboard } from '../../canvas/clipboard/system-clipboard.ts';
import { slots } from '../../core/slots.ts';
import { DEFAULT_SETTINGS } from '../../core/store/settings.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { Doc } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { readZip, writeZip } from '../../lib/zip.ts';
import { isReadOnly, learnFiles } from '../disk-file.ts';
import { initMirror, openMirrorWindow } from '../mirror/mirror.ts';
import { loadOrvandel, saveOrvandel } from '../package/native-package.ts';
import { readers } from '../readers.ts';
import { copyUnsaved, keepUnsaved, startAutoRecover } from '../recovery/auto-recover.ts';
import { openRecovered, recoverList } from '../recovery/kept-copies.ts';
import { isOwnVisio } from '../visio/own-file.ts';
import './index.ts';
import { closeDocument, closeWindow, leaveWindow } from './close.ts';
import { newDrawing } from './new-drawing.ts';
import { openPath } from './open.ts';
import { save, saveAs, writeTo } from './save.ts';

/** What is on the disk, what the user answers, and what the user was told. */
let files: Map<string, Uint8Array>;
/**
 * Copies of unsaved work by the id of their drawing; a path to one is `/r/` and the id.
 */
let copies: Map<string, { name: string; bytes: Uint8Array }>;
/**
 * Indexes of pressed buttons and paths from the Save As dialog, mixed, in the order in which they
 * will be asked for.
 */
let answers: unknown[];
let told: string[];
let closed: boolean;
/** Runs while the host writes a file. */
let meanwhile: (() => void) | undefined;
/**
 * Makes writes of files and of copies fail.
 */
let full: boolean;
/** Time of the last change of every file. */
let mtime = 0;

const host: Partial<Bridge> = {
  readFile: async path => {
    // `slice(3)` takes `/r/` off, which leaves the id of a copy.
    const bytes = files.get(path) ?? copies.get(path.slice(3))?.bytes;
    if (!bytes) throw new Error('ENOENT');
    return bytes as Uint8Array<ArrayBuffer>;
  },
  writeFile: async (path, data) => {
    // Gives the caller a turn before anything is written, as a real disk would. `meanwhile` then
    // runs before the bytes are stored, so an edit in it comes after packing and before the end of
    // the write.
    await null;
    meanwhile?.();
    if (full) throw new Error('The disk is full');
    files.set(path, data as Uint8Array);
    return true;
  },
  copyFile: async (from, to) => {
    files.set(to, files.get(from)!);
    return true;
  },
  exists: async path => files.has(path),
  // One time serves all files: raising `mtime` makes every one of them look changed, and only
  // their contents can tell which really is.
  stat: async path => (files.has(path) ? { size: files.get(path)!.length, mtime } : null),
  message: async ({ message, detail }: MessageBoxOptions) => {
    told.push(`${message} ${detail}`);
    // With no answer left, the first button is pressed, which is Save in the question about
    // unsaved changes.
    return (answers.shift() as number) ?? 0;
  },
  closeMessage: async () => {},
  giveUpWrite: async () => {},
  saveDialog: async ({ name, dir }: SaveDialogOptions = {}) => {
    told.push(`Save As ${dir ? `${dir}/` : ''}${name}`);
    return answers.shift() as string | null;
  },
  addRecent: async ({ path, name }) => [{ path, name, time: 0 }],
  recoverSave: async (id, name, bytes) => {
    if (full) throw new Error('The disk is full');
    copies.set(id, { name, bytes: bytes as Uint8Array });
    return `/r/${id}`;
  },
  // Succeeds also when there was no such copy.
  recoverClear: async id => copies.delete(id) || true,
  // Copies of drawings that the caller names as open are not offered.
  recoverList: async open =>
    [...copies].filter(([id]) => !open.includes(id)).map(([id, { name }]) => ({ id, name, time: 0, path: `/r/${id}` })),
  closeConfirmed: async () => {
    closed = true;
  },
};

const plan = () => drawing({ a: box(1, 1) });

/** Runs while a file of the kind "slow" is read. */
let whileRead: () => void;
readers.add(
  {
    takes: ({ ext }) => ext === 'slow',
    async read() {
      // Runs after the command has begun to read and before it has the new drawing, which is where
      // the old one may still change.
      whileRead();
      return { doc: plan(), format: 'orvandel', warnings: [], asCopy: false };
    },
  },
  'first',
);

readers.add(
  {
    takes: ({ ext }) => ext === 'foreign',
    // `asCopy` makes the window forget the path, so saving has to ask for a new one.
    read: () => ({ doc: plan(), format: 'orvandel', warnings: [], asCopy: true }),
  },
  'first',
);

readers.add(
  {
    takes: ({ ext }) => ext === 'vsdm',
    read: () => ({ doc: plan(), format: 'vsdx', warnings: [], asCopy: false, hasMacros: true }),
  },
  'first',
);

/**
 * The shape starts at x 1, so x is 2 after one edit and 3 after two.
 */
const edit = () =>
  store.exec('Move', (_doc, page) => {
    page.shapes.a!.x += 1;
  });
const xOf = (doc: Doc) => doc.pages[0]!.shapes.a!.x;
const written = (path: string) => loadOrvandel(files.get(path)!).doc;
/**
 * Waits for one turn of the timers, by which time promises that were ready have run. Under fake
 * timers it would wait for the clock to be moved.
 */
const settled = () => new Promise(done => setTimeout(done));

// `mtime` is not reset, since only a change of it matters. The settings are copied, so a test can
// change them without touching the defaults, and `console.error` is silenced because `showFailure`
// writes there.
beforeEach(() => {
  files = new Map([
    ['/d/plan.orvandel', saveOrvandel(plan())],
    ['/d/plan.slow', Uint8Array.of(1)],
  ]);
  copies = new Map();
  answers = [];
  told = [];
  closed = false;
  meanwhile = undefined;
  full = false;
  setBridge(host);
  store.settings = { ...DEFAULT_SETTINGS, userName: 'Ann' };
  store.setDoc(plan());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

describe('saving', () => {
  test('writes the drawing with its author and leaves the open one as it is', async () => {
    store.settings.backupOnSave = true;
    await openPath('/d/plan.orvandel');
    edit();
    expect(await save()).toBe(true);
    expect(written('/d/plan.orvandel').props).toMatchObject({ author: 'Ann', modified: expect.any(String) });
    // The author goes into the file only. If it were put into the open drawing, saving would
    // itself be a change.
    expect([store.doc.props.author, store.dirty, store.status]).toEqual([undefined, false, '']);
    // The file has the edited x of 2, the backup the x of 1 that was there before.
    expect([xOf(written('/d/plan.orvandel')), xOf(written('/d/Backup of plan.orvandel'))]).toEqual([2, 1]);
    store.undo();
    // The file now holds the later state, so going back to the earlier one is an unsaved change.
    expect(store.dirty).toBe(true);
  });

  test('keeps a Visio file each time that another program has written it', async () => {
    const theirs = writeZip({ 'visio/document.xml': '<VisioDocument/>' });
    files.set('/d/plan.vsdx', theirs);
    expect(await writeTo('/d/plan.vsdx', 'vsdx')).toBe(true);
    expect(files.get('/d/Backup of plan.vsdx')).toBe(theirs);
    // Without this the next check could not tell an old backup from a new one.
    files.delete('/d/Backup of plan.vsdx');
    edit();
    expect(await save()).toBe(true);
    expect(files.has('/d/Backup of plan.vsdx')).toBe(false);
    const ours = files.get('/d/plan.vsdx')!;
    expect(isOwnVisio(ours)).toBe(true);
    // The same parts, packed again with the content types first, no longer count as the program's
    // own file.
    const { '[Content_Types].xml': types, ...parts } = readZip(ours);
    expect(isOwnVisio(writeZip({ '[Content_Types].xml': types!, ...parts }))).toBe(false);

    files.set('/d/plan.vsdx', theirs);
    mtime++;
    expect(await writeTo('/d/plan.vsdx', 'vsdx')).toBe(true);
    expect(files.get('/d/Backup of plan.vsdx')).toBe(theirs);
  });

  test('says once that the macros of a Visio file stay behind', async () => {
    files.set('/d/plan.vsdm', Uint8Array.of(1));
    await openPath('/d/plan.vsdm');
    // The macros can't be kept, so the drawing is not written over the file it came from; a new
    // path is asked for.
    answers = ['/d/plan.vsdx'];
    expect(await save()).toBe(true);
    expect(store.toast?.text).toMatch(/^The macros of plan\.vsdm are not in the new file/);
    store.toast = null;
    edit();
    expect(await save()).toBe(true);
    expect(store.toast).toBeNull();
  });

  // Only what is written loses the picture. The open drawing keeps it, which is why Undo followed
  // by another save puts it back into the file.
  test('leaves out pictures that nothing shows any more; Undo brings them back', async () => {
    const asset = { mime: 'image/png', data: 'data:image/png;base64,AA==' };
    const doc = drawing({ a: box(1, 1, 1, 1, { image: { asset: 'one' } }), b: box(3, 1) });
    files.set('/d/plan.orvandel', saveOrvandel({ ...doc, assets: { one: asset } }));
    await openPath('/d/plan.orvandel');
    store.exec('Delete', (_doc, page) => {
      delete page.shapes.a;
      page.root = ['b'];
    });
    await save();
    expect(written('/d/plan.orvandel').assets).toEqual({});
    store.undo();
    await save();
    expect(written('/d/plan.orvandel').assets).toMatchObject({ one: asset });
  });

  test('takes what was written for saved, and nothing that was drawn meanwhile', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    await keepUnsaved();
    // This edit comes while the host writes: the file gets x 2 while the drawing is already at 3.
    // The copy has to stay, as the last change is in no file yet.
    meanwhile = edit;
    expect(await save()).toBe(true);
    await settled();
    expect([xOf(written('/d/plan.orvandel')), xOf(store.doc), store.dirty, copies.size]).toEqual([2, 3, true, 1]);
    store.undo();
    // Undo leads back to the very state that was written, so nothing is unsaved.
    expect(store.dirty).toBe(false);
  });

  test('tells when the file was gone', async () => {
    await openPath('/d/plan.orvandel');
    files.delete('/d/plan.orvandel');
    edit();
    expect(await save()).toBe(true);
    expect(store.toast?.text).toBe('plan.orvandel was no longer in its folder. It is saved there again: /d');
  });

  // Both saves are asked for before the second edit. The first one ends with a single write done,
  // and the second writes x 3, the drawing as it is when its turn comes and not as it was when
  // asked for.
  test('happens once at a time, and the last save wins', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    let running = 0;
    meanwhile = () => {
      running++;
    };
    const first = save();
    const second = save();
    edit();
    await first;
    expect(running).toBe(1);
    await second;
    expect([xOf(written('/d/plan.orvandel')), store.dirty]).toEqual([3, false]);
  });

  test('that fails says why and changes nothing', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    await keepUnsaved();
    full = true;
    // The dialog is answered and the write fails after it. The window must keep its old path, its
    // unsaved state and its copy, as if nothing had been tried.
    answers = ['/d/other.orvandel'];
    expect(await saveAs()).toBe(false);
    expect(told).toEqual(['Save As /d/plan.orvandel', "Orvandel couldn't save other.orvandel. The disk is full"]);
    expect(store).toMatchObject({ filePath: '/d/plan.orvandel', dirty: true, status: '' });
    expect(copies.size).toBe(1);
  });

  test('never replaces unasked what somebody else wrote meanwhile', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    // A copy with one bit changed: the length is the same, so the size can't give it away.
    const theirs = files.get('/d/plan.orvandel')!.slice();
    theirs[20]! ^= 1;
    // Only the file's time is another.
    mtime++;
    expect(await save()).toBe(true);
    edit();
    files.set('/d/plan.orvandel', theirs);
    mtime++;
    // Answer 2 cancels. In the next round 0 leads to the Save As dialog, which takes the path
    // behind it.
    answers = [2];
    expect(await save()).toBe(false);
    answers = [0, '/d/mine.orvandel'];
    expect(await save()).toBe(true);
    expect(files.get('/d/plan.orvandel')).toBe(theirs);
    expect(told[0]).toContain('plan.orvandel was changed by another program or window since you opened it.');
    // Three entries: the question twice and the dialog once. The save with only another time on
    // the file added none, because the contents were the same.
    expect([told.length, xOf(written('/d/mine.orvandel')), store.dirty]).toEqual([3, 3, false]);
    files.delete('/d/mine.orvandel');
    edit();
    expect([await save(), xOf(written('/d/mine.orvandel'))]).toEqual([true, 4]);
  });

  test('asks also when somebody else saves while the drawing is being packed', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    const theirs = saveOrvandel(drawing({ b: box(1, 1) }));
    // Swaps the file as soon as the status says that saving has begun. The second condition makes
    // this happen once, as the store may report that status repeatedly.
    const stop = store.subscribe(() => {
      if (store.status !== 'Saving...' || files.get('/d/plan.orvandel') === theirs) return;
      files.set('/d/plan.orvandel', theirs);
      mtime++;
    });
    answers = [2];
    expect([await save(), files.get('/d/plan.orvandel') === theirs, store.dirty]).toEqual([false, true, true]);
    stop();
  });

  test('asks too when the file can’t be read to see what changed in it', async () => {
    await openPath('/d/plan.orvandel');
    mtime++;
    // The time differs and the contents can't be compared. Not knowing counts as changed, so the
    // user is asked.
    setBridge({ ...host, readFile: () => Promise.reject(new Error('EACCES')) });
    answers = [2];
    expect([await save(), told.length]).toEqual([false, 1]);
  });

  // The answers mean 2 cancel, 1 replace and 0 save elsewhere, the last followed by a path. The
  // names are the files that must be on the disk afterwards.
  test.each<[string, unknown[], string[]]>([
    ['cancels', [2], ['plan.vsdx']],
    ['replaces it anyway', [1], ['plan.vsdx']],
    ['saves elsewhere', [0, '/d/mine.vsdx'], ['plan.vsdx', 'mine.vsdx']],
  ])('replaces no file of another program without a backup unless the user does: %s', async (how, given, names) => {
    const theirs = writeZip({ 'visio/document.xml': '<VisioDocument/>' });
    files = new Map([['/d/plan.vsdx', theirs]]);
    mtime++;
    setBridge({ ...host, copyFile: () => Promise.reject(new Error('The file is read-only.')) });
    answers = given;
    expect(await writeTo('/d/plan.vsdx', 'vsdx')).toBe(how !== 'cancels');
    expect([...files.keys()]).toEqual(names.map(name => `/d/${name}`));
    expect(files.get('/d/plan.vsdx') === theirs).toBe(how !== 'replaces it anyway');
    expect([told[0], store.status]).toEqual([expect.stringContaining("can't keep a backup of plan.vsdx"), '']);
  });

  test('goes on elsewhere while a disk doesn’t answer, and takes its late answer for what it is', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    let thaw = () => {};
    const frozen = new Promise<void>(done => {
      thaw = done;
    });
    const writeFile: Bridge['writeFile'] = async (path, data) => {
      if (path.startsWith('/net/')) await frozen;
      return host.writeFile!(path, data);
    };
    setBridge({ ...host, writeFile });
    // Not awaited: this write hangs until `thaw`, and the rest of the test goes on beside it.
    const late = writeTo('/net/plan.orvandel', 'orvandel');
    await vi.advanceTimersByTimeAsync(3000);
    // Neither another save nor closing the window waits for it.
    edit();
    answers = ['/d/mine.orvandel'];
    expect([await saveAs(), store.filePath, store.dirty]).toEqual([true, '/d/mine.orvandel', false]);
    answers = [0, '/d/other.orvandel'];
    // Once the clock has moved on, the hanging write is reported. Answer 0 then saves to a third
    // place.
    await vi.advanceTimersByTimeAsync(10_000);
    expect([await late, told[1]]).toEqual([true, expect.stringMatching(/^The disk with plan.orvandel doesn't answer/)]);
    thaw();
    await vi.advanceTimersByTimeAsync(1);
    // The late write still lands, with the x of 1 from before the edit. It must neither change the
    // path of the window nor the saved state, which belong to the save that came after it.
    expect([xOf(written('/net/plan.orvandel')), store.filePath, store.dirty]).toEqual([1, '/d/other.orvandel', false]);
  });

  test('keeps its window open until a slow disk has it', async () => {
    let isWritten = () => {};
    let isTakenAway = () => {};
    // The message itself lets the write finish, and `closeMessage` is what ends the message. This
    // way the window can close only if the command takes the message away without the user.
    setBridge({
      ...host,
      writeFile: async () => {
        await new Promise<void>(done => {
          isWritten = done;
        });
        return true;
      },
      message: ({ message }) => {
        told.push(message);
        isWritten();
        return new Promise(done => {
          isTakenAway = () => done(0);
        });
      },
      closeMessage: async () => isTakenAway(),
    });
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    edit();
    const saving = writeTo('/usb/plan.orvandel', 'orvandel');
    await vi.advanceTimersByTimeAsync(3000);
    // The fake clock stands still here, so nothing in this wait may depend on a timer running out.
    await Promise.all([saving, closeWindow()]);
    expect([told, closed]).toEqual([['Drawing1 is still being saved.'], true]);
  });

  test('asks before it takes the file of another window', async () => {
    setBridge({ ...host, windowWith: async path => (path === '/d/plan.orvandel' ? 2 : null) });
    const theirs = files.get('/d/plan.orvandel');
    // First the path for the dialog, then 2, which cancels the question about the other window.
    answers = ['/d/plan.orvandel', 2];
    expect([await saveAs(), files.get('/d/plan.orvandel')]).toEqual([false, theirs]);
    expect(told[1]).toContain('plan.orvandel is open in another window.');
  });

  test('under any name makes a file that opens again', async () => {
    answers = ['/d/plan.txt'];
    expect(await save()).toBe(true);
    // Puts another drawing in the window, so that opening has to read the file again.
    store.setDoc(plan());
    expect(await openPath('/d/plan.txt')).toBe(true);
    expect(store).toMatchObject({ filePath: '/d/plan.txt', fileName: 'plan.txt', fileFormat: 'orvandel' });
  });
});

describe('a drawing with unsaved changes', () => {
  // Ways to give up the drawing. Each has to go through the same question, so the tests below run
  // for all of them.
  const leaving: [string, () => Promise<unknown>][] = [
    ['opening a file', () => openPath('/d/plan.orvandel')],
    ['a new drawing', () => newDrawing()],
    ['Close', closeDocument],
    ['closing the window', closeWindow],
    ['opening a recovered drawing', () => openRecovered({ id: 'x', name: 'x', path: '/d/plan.orvandel' })],
  ];

  test.each(leaving)('stays when the user cancels %s', async (_name, leave) => {
    edit();
    const { doc } = store;
    // The loop assigns to the shared `answers`: first Cancel at the question, then Save followed
    // by a cancelled dialog. Neither may lose the drawing.
    for (answers of [[2], [0, null]]) await leave();
    expect([store.doc === doc, store.dirty, closed]).toEqual([true, true, false]);
    expect(told[0]).toContain('Do you want to save the changes you made to Drawing1?');
  });

  test.each(leaving)('is saved first when the user wants so before %s', async (_name, leave) => {
    edit();
    answers = [0, '/d/mine.orvandel'];
    await leave();
    expect(xOf(written('/d/mine.orvandel'))).toBe(2);
    // One question and one dialog; after the save nothing is left to ask about.
    expect(told).toHaveLength(2);
  });

  test('is shown as it was just saved when its own file is opened again', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    expect(await openPath('/d/plan.orvandel')).toBe(true);
    // Nothing is queued, so the question gets 0 and saves to the known path. The drawing shown is
    // the one just written, with x 2.
    expect([told.length, xOf(store.doc)]).toEqual([1, 2]);
    mtime++;
    edit();
    // Only the time of the file changed, and its contents are still known from the save, so no
    // question comes.
    expect([await save(), told.length]).toEqual([true, 1]);
  });

  test.each([
    ['its window closes', closeWindow, []],
    ['the program ends', leaveWindow, ['recoverSave']],
  ])('goes to its other windows first when %s', async (_name, leave, after) => {
    const calls: string[] = [];
    setBridge({
      ...host,
      setSession: async () => true,
      newWindow: async () => true,
      // `push` returns the new length, so this gives true, and `sessionPeers` below reports a
      // number above zero: other windows are there.
      docSync: async () => calls.push('docSync') > 0,
      sessionPeers: async () => calls.push('sessionPeers'),
      recoverSave: async () => {
        calls.push('recoverSave');
        return '';
      },
    });
    await openMirrorWindow();
    edit();
    await leave();
    // The last change has to be sent before the others are counted on. When the whole program
    // ends, those windows go too, so a copy is written as well.
    expect([calls, told, closed]).toEqual([['docSync', 'sessionPeers', ...after], [], true]);
    store.setDoc(plan());
  });

  describe('that another window shows', () => {
    /** What the host says of the other windows. */
    let tellPeers: (others: number) => void;
    let docSync: () => Promise<boolean>;

    beforeEach(async () => {
      docSync = async () => true;
      let peers = 0;
      setBridge({
        ...host,
        setSession: async () => true,
        newWindow: async () => true,
        // Looks `docSync` up at each call, so a test can replace it after the bridge is set.
        docSync: () => docSync(),
        sessionPeers: async () => peers,
        mirrorInit: async () => null,
        onDocSync: () => () => {},
        onLend: () => () => {},
        onPeers(listener) {
          // Changes both the count that is asked for and the one that is announced, so the two
          // can't disagree.
          tellPeers = others => {
            peers = others;
            listener(others);
          };
          return () => {};
        },
      });
      // This registers the listener that `tellPeers` needs, so it has to come before the call
      // below.
      await initMirror();
      await openMirrorWindow();
      tellPeers(1);
      edit();
    });

    afterEach(() => store.setDoc(plan()));

    test('gives way to a new one unasked', async () => {
      await newDrawing();
      expect([told, store.dirty]).toEqual([[], false]);
    });

    test('is asked for when its last change does not get there', async () => {
      // A change that was not delivered is only in this window, so the others can't be relied on.
      // x is still 2 at the end: the drawing stayed.
      docSync = () => Promise.reject(new Error('Too large'));
      answers = [0, 2];
      await newDrawing();
      expect([told.length, xOf(store.doc)]).toEqual([2, 2]);
    });

    test('is asked for when that closes while another file is read', async () => {
      // The drawing is granted away while another window shows it, and that window closes before
      // the file is read. `confirmAgain` sees that `isMirrored` is another and asks after all.
      whileRead = () => tellPeers(0);
      answers = [2];
      expect(await openPath('/d/plan.slow')).toBe(false);
      expect([told.length, xOf(store.doc)]).toEqual([1, 2]);
    });
  });

  test('keeps its window open until the clipboard has what was cut', async () => {
    let take = (_isTaken: boolean) => {};
    const clipWrite = () =>
      new Promise<boolean>(done => {
        take = done;
      });
    setBridge({ ...host, clipWrite });
    store.select(['a']);
    writeClipboard(selectionPayload()!);
    const closing = closeWindow();
    // The drawing has no changes, so only the clipboard can hold the window open at this point.
    await settled();
    expect(closed).toBe(false);
    take(true);
    await closing;
    expect(closed).toBe(true);
  });

  test('is asked for again when it changed while it was saved', async () => {
    edit();
    meanwhile = () => {
      // Taken away before the edit, so that only the first save is disturbed.
      meanwhile = undefined;
      edit();
    };
    // Save, its path, then Cancel. The edit made during the write leaves the drawing unsaved
    // again, so `decide` goes round once more and asks a second time.
    answers = [0, '/d/mine.orvandel', 2];
    await closeWindow();
    expect([told.length, closed, store.dirty]).toEqual([3, false, true]);
  });

  test('is asked for when it changes while another file is read', async () => {
    whileRead = edit;
    // One answer for each of the two attempts. At the start nothing is unsaved, so each question
    // comes from the edit made during reading: 2 keeps the drawing, 1 lets it go.
    answers = [2, 1];
    expect(await openPath('/d/plan.slow')).toBe(false);
    expect([told.length, xOf(store.doc)]).toEqual([1, 2]);
    store.undo();
    expect(await openPath('/d/plan.slow')).toBe(true);
  });
});

describe('opening', () => {
  test('a drawing makes it the window’s, a copy gets a name of its own', async () => {
    store.backstage = 'open';
    await openPath('/d/plan.orvandel');
    expect(store).toMatchObject({ fileName: 'plan.orvandel', filePath: '/d/plan.orvandel', backstage: null });
    // The list of recent files is filled after `openPath` has returned.
    await settled();
    expect(store.recent).toMatchObject([{ path: '/d/plan.orvandel' }]);
    store.recent = [];
    await openPath('/d/plan.orvandel', { asCopy: true });
    await settled();
    // The number is left open because it counts on through all tests. A copy has no path and
    // leaves the recent files alone.
    expect(store).toMatchObject({ filePath: null, fileName: expect.stringMatching(/^Drawing\d+$/), recent: [] });
  });

  test('what is made from a template begins now, and by its user', async () => {
    const props = { created: '2020-01-01T00:00:00Z', author: 'Paul', company: 'Tools & Co' };
    const geom = { t: 'gen', g: 'pageBorder', p: { style: 'drawing', by: 'Paul' } } as const;
    store.setDoc({ ...drawing({ border: box(2, 2, 1, 1, { geom }) }), props });
    await writeTo('/d/template.orvandel', 'orvandel');
    store.settings = { ...store.settings, userName: 'Anna' };
    await openPath('/d/template.orvandel', { asCopy: true });
    await settled();
    expect(store.doc.props).toMatchObject({ author: 'Anna', company: 'Tools & Co' });
    // The border names the author in its own geometry, so that has to follow the new user too. The
    // company stays, as it belongs to the template.
    expect(store.docPage.shapes.border!.geom).toMatchObject({ p: { by: 'Anna' } });
    expect(Date.now() - Date.parse(store.doc.props.created!)).toBeLessThan(60_000);
  });

  test('a drawing of another program keeps its name, and is saved beside it', async () => {
    files.set('/d/Plan 1.2.foreign', Uint8Array.of(1));
    await openPath('/d/Plan 1.2.foreign');
    expect(store).toMatchObject({ filePath: null, fileName: 'Plan 1.2.foreign' });
    answers = [null];
    // Only the last ending is exchanged; `.2` belongs to the name. The folder is remembered
    // although the window has no path.
    expect([await save(), told]).toEqual([false, ['Save As /d/Plan 1.2.orvandel']]);
  });

  test('a file that another window shows leads there', async () => {
    const focusWindow = vi.fn(async () => {});
    setBridge({ ...host, windowWith: async () => 7, focusWindow });
    const { doc } = store;
    edit();
    // The unsaved change raises no question, since this window keeps its drawing and the other one
    // is brought to the front.
    expect([await openPath('/d/plan.orvandel'), focusWindow.mock.calls, told]).toEqual([false, [[7]], []]);
    expect(store.undoStack.at(-1)?.doc).toBe(doc);
    // A copy doesn't compete for the file, so it opens here; 1 gives up the edit made above.
    answers = [1];
    expect(await openPath('/d/plan.orvandel', { asCopy: true })).toBe(true);
  });

  test('a file that can’t be replaced says so in the title', async () => {
    setBridge({ ...host, stat: async () => ({ size: 1, mtime, readOnly: true }) });
    await openPath('/d/plan.orvandel');
    expect(isReadOnly()).toBe(true);
    setBridge(host);
    // Saving elsewhere makes another file the window's, and what was known of the first no longer
    // holds.
    await writeTo('/d/mine.orvandel', 'orvandel');
    expect(isReadOnly()).toBe(false);
  });

  test('a recent file that is gone can be taken off the list', async () => {
    const recent = [{ path: '/d/old.orvandel', name: 'old.orvandel', time: 0 }];
    store.recent = recent;
    setBridge({ ...host, setRecent: async () => true });
    // For the missing file 1 leaves the list alone and 0 takes the entry off.
    answers = [1, 0];
    await openPath('/d/old.orvandel');
    expect(store.recent).toEqual(recent);
    await openPath('/d/old.orvandel');
    expect(store.recent).toEqual([]);
    expect(told).toEqual(Array(2).fill(expect.stringMatching(/^old.orvandel isn't there any more.*\/d$/)));
  });

  test('tells why a file can’t be opened and keeps the drawing', async () => {
    const { doc } = store;
    files.set('/d/notes.txt', new TextEncoder().encode('Nothing drawn'));
    files.set('/d/new.orvandel', saveOrvandel({ ...plan(), format: 9 } as Doc));
    for (const name of ['gone.orvandel', 'notes.txt']) expect(await openPath(`/d/${name}`)).toBe(false);
    expect(told).toEqual([
      "Orvandel couldn't open gone.orvandel. ENOENT",
      "Orvandel couldn't open notes.txt. The file is damaged, or of a kind that Orvandel can't read.",
    ]);
    // The very same object: a failed attempt must not replace the drawing, even by an equal one.
    expect(store.doc).toBe(doc);
  });
});

describe('copies of unsaved work', () => {
  test('are kept for changes only, and again after a failure', async () => {
    await keepUnsaved();
    expect(copies.size).toBe(0);
    edit();
    full = true;
    // The failed attempt must not be remembered as a kept copy, or the next call would write
    // nothing.
    await expect(keepUnsaved()).rejects.toThrow('full');
    full = false;
    await keepUnsaved();
    const [kept] = copies.values();
    await keepUnsaved();
    expect([...copies.values()]).toEqual([kept]);
    // The identical entry shows that the second call did not write again what was kept already.
    expect(copies.get(store.doc.id)).toBe(kept);
    // Another window cleared it.
    copies.clear();
    await keepUnsaved();
    expect(copies.size).toBe(1);
  });

  test('hold the text that is still being typed', async () => {
    onTestFinished(() => {
      delete slots.withEditedText;
    });
    slots.withEditedText = doc => ({ ...doc, props: { title: 'Typed' } });
    await keepUnsaved();
    expect(loadOrvandel(copies.get(store.doc.id)!.bytes).doc.props.title).toBe('Typed');
    // The typed text is not in the drawing yet, so `dirty` can't tell of it, and still there is
    // something to keep.
    expect(store.dirty).toBe(false);
    // Another window on the drawing saves it, which removes the copy.
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    startAutoRecover();
    copies.clear();
    learnFiles([{ path: '/d/plan.orvandel', size: 1, mtime: 1, checksum: 1 }]);
    store.emit();
    await vi.advanceTimersByTimeAsync(2000);
    expect(copies.size).toBe(1);
  });

  test.each([
    [0.5, 1],
    [0, 5],
    [12, 12],
  ])('that could not be kept are tried again every so many minutes: %d means %d', async (setting, minutes) => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    startAutoRecover();
    startAutoRecover();
    // Set after the start, so the wait has to follow the setting as it is now. The disk is full at
    // first, which leaves the copy to the repeated attempt; it comes on the minute and not a
    // millisecond before.
    store.settings.autoRecoverMins = setting;
    full = true;
    edit();
    await vi.advanceTimersByTimeAsync(minutes * 60_000 - 1);
    expect(copies.size).toBe(0);
    full = false;
    await vi.advanceTimersByTimeAsync(1);
    expect(copies.size).toBe(1);
    vi.clearAllTimers();
    vi.useRealTimers();
  });

  test('are kept a moment after a change, and while one change follows the other', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    startAutoRecover();
    edit();
    await vi.advanceTimersByTimeAsync(500);
    expect(copies.size).toBe(0);
    await vi.advanceTimersByTimeAsync(1500);
    expect(copies.size).toBe(1);
    copies.clear();
    // The changes come a second apart for ten seconds. A copy must be made in between, not only
    // once the drawing has been left alone.
    for (let second = 0; second < 10; second++) {
      edit();
      await vi.advanceTimersByTimeAsync(1000);
    }
    expect(copies.size).toBe(1);
    vi.clearAllTimers();
  });

  test('are kept when the user leaves the window, but not of what was given up as it closes', async () => {
    startAutoRecover();
    edit();
    copyUnsaved();
    // The clock is real here, and the copy is written in the background, so the test polls for it.
    await expect.poll(() => copies.size).toBe(1);
    answers = [1];
    await closeWindow();
    // `close` has cleared the copy and ended the keeping of copies before the window went, so this
    // late call may write nothing.
    copyUnsaved();
    await settled();
    expect([closed, copies.size]).toEqual([true, 0]);
  });

  test('don’t stay when the program ends while the drawing is being saved', async () => {
    await openPath('/d/plan.orvandel');
    edit();
    // Not awaited on purpose: `leaveWindow` meets a save under way. It may keep a copy first, but
    // waits for the save and clears the copy when nothing is unsaved any more.
    save();
    await leaveWindow();
    expect([closed, xOf(written('/d/plan.orvandel')), copies.size]).toEqual([true, 2, 0]);
  });

  test('that can’t be kept are told of as long as that lasts', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    startAutoRecover();
    full = true;
    // Hides the shared `told` and collects the state after each try. The fault stays through
    // repeated failures, goes with a success and returns with the next failure.
    const told = [];
    for (const isFull of [true, true, false, true]) {
      full = isFull;
      edit();
      await vi.advanceTimersByTimeAsync(2000);
      told.push(store.copyFault?.reason);
    }
    vi.clearAllTimers();
    const why = 'The disk is full';
    expect(told).toEqual([why, why, undefined, why]);
  });

  test('of two drawings from one file are two; whoever gives up the first has no copy of it', async () => {
    const ids = new Set<string>();
    for (const _ of [1, 2]) {
      await openPath('/d/plan.orvandel', { asCopy: true });
      await settled();
      edit();
      await keepUnsaved();
      expect([...copies.keys()]).toEqual([store.doc.id]);
      ids.add(store.doc.id);
      // Answers the question of the next round, or of `newDrawing` after the loop: the changes are
      // given up, and their copy goes with them.
      answers = [1];
    }
    expect(ids.size).toBe(2);
    await newDrawing();
    await settled();
    expect(copies.size).toBe(0);
  });

  test('stay when the drawing that was to come could not be read', async () => {
    edit();
    await keepUnsaved();
    // The user agrees to give up the changes, but the file turns out unreadable. The drawing is
    // still in the window, so its copy must still be there.
    answers = [1];
    files.set('/d/bad.orvandel', Uint8Array.of(1));
    expect(await openPath('/d/bad.orvandel')).toBe(false);
    await settled();
    expect(copies.size).toBe(1);
  });

  test.each([
    ['saved', '/d/mine.orvandel', save],
    ['closed', 1, closeWindow],
  ])('stay until the recovered drawing is %s', async (_name, answer, end) => {
    edit();
    await keepUnsaved();
    store.setDoc(plan());
    const [entry] = await recoverList();
    expect(await openRecovered(entry!)).toBe(true);
    expect(store).toMatchObject({ fileName: 'Drawing1 (Recovered)', filePath: null, dirty: true });
    expect(xOf(store.doc)).toBe(2);
    // The copy stays on the disk while its drawing is open, but is not offered a second time.
    expect([copies.size, (await recoverList()).length]).toEqual([1, 0]);
    edit();
    await keepUnsaved();
    // The recovered drawing gets a copy of its own beside the one it came from. Both go only when
    // its work is saved or given up.
    expect(copies.size).toBe(2);
    answers = [answer];
    await end();
    await settled();
    expect(copies.size).toBe(0);
  });

  test('that can’t be read are told of and kept', async () => {
    copies.set('x', { name: 'Plan', bytes: Uint8Array.of(1) });
    const [entry] = await recoverList();
    expect(await openRecovered(entry!)).toBe(false);
    expect(told).toEqual([expect.stringContaining("Orvandel couldn't open Plan.")]);
    // A copy that can't be read now is still the only trace of that work, so it is not removed.
    expect(copies.size).toBe(1);
  });
});
