import type { Bridge, DocSyncMessage, MirrorInit, SharedDrawing } from '../../../../host/bridge.ts';
import { pageOf } from '../../core/model/page-of.ts';
import { docLoadHooks } from '../../core/registries/hooks.ts';
import { slots } from '../../core/slots.ts';
import { distrust } from '../../core/store/macros.ts';
import type { FileFormat } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { namedFonts } from '../../core/style/replaced-fonts.ts';
import { loadFontsFor } from '../../core/text/fonts.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { newId } from '../../lib/ids.ts';
import { reasonOf } from '../../lib/reason.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { type DiskFile, knownFiles, learnFiles, ownFile } from '../disk-file.ts';
import { renameDrawing } from '../recovery/rename-drawing.ts';
import { type Change, changed, difference } from './change.ts';
import { allLent, borrow, borrowForChange, changeWithoutLarge, lend, withoutLarge } from './lent-pictures.ts';
import { remake } from './remake.ts';
import { beside, type Had, note, withKnown, withoutKnown } from './sent-once.ts';

/** Changes go out when nothing more has changed for this long, in milliseconds. */
const DOC_SYNC_DELAY = 60;

/** Milliseconds that the host may take for an answer before a window closes without it. */
const PATIENCE = 3000;

/** The windows that show this drawing together, or nothing when this one is alone. */
let session: string | null = null;

/** This window's number among them; 0 when it never had company. */
export let mirrorWindowNo = 0;

/** Whether other windows show this drawing, too. */
export let isMirrored = false;

/** How many there are. */
let others = 0;

/** While a drawing from another window is taken over. */
let applying = false;

/** What comes from other windows is taken over one after the other. */
const inTurn = taskQueue();

/** How much of it is still to be taken over; nothing is sent before. */
let arriving = 0;

/** A state of the drawing, which the host knows by name. */
interface State {
  name: string;
  doc: Doc;
  /** Where the drawing is kept, and whether it is saved. */
  file: string;
}

/**
 * The state that all windows have. The host lets each change follow the one before it: a window whose change comes too
 * late gets the other one first, and makes its own again on what came of that.
 */
let agreed: State | null = null;

/** What all windows have had in the states before, too. */
let had: Had = {};

/** What this window has made of it, while the host has not answered yet. */
let sent: (State & { answered: Promise<boolean> }) | null = null;

let timer: ReturnType<typeof setTimeout> | undefined;
/** What the running timer is going to send. */
let waiting: Doc | null = null;

const placeOfFile = () => JSON.stringify([store.filePath, store.fileName, store.fileFormat, ownFile()]);
const fileState = () => `${store.dirty}${store.macrosTrusted ? '' : '!'} ${placeOfFile()}`;
const isTrustedIn = (file: string) => !/^\w+!/.test(file);
const placeIn = (file: string) => file.slice(file.indexOf(' ') + 1);

const stateNow = (name: string): State => ({ name, doc: store.committedDoc, file: fileState() });

/** What other windows get of the drawing beside its content. */
function shared(state: string): SharedDrawing {
  const { filePath: path, fileName: name, fileFormat: format, dirty, macrosTrusted: trusted } = store;
  return { session: session!, state, path, name, format, dirty, trusted, disk: knownFiles() };
}

function agreeOn(state: State): void {
  agreed = state;
  note(had, state.doc);
}

function join(id: string | null, no: number): Promise<unknown> | undefined {
  session = id;
  mirrorWindowNo = no;
  if (!id) isMirrored = false;
  clearTimeout(timer);
  waiting = null;
  sent = null;
  return bridge?.setSession(id).catch(console.error);
}

// Another drawing in this window is no business of the others.
docLoadHooks.add(() => {
  if (session && !applying) join(null, 0);
  return undefined;
});

/** Opens another window on this drawing, on the current page or a named one; from then on each shows the changes of the other. */
export async function openMirrorWindow(pageId = store.pageId): Promise<void> {
  if (!bridge) return;
  if (!session) {
    const random = Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36));
    const joined = join(`w${random.join('')}`, 1);
    had = {};
    agreeOn(stateNow(newId('st')));
    await joined;
    store.emit();
  }
  const mirror = await forOthers();
  // Another page has a view of its own.
  await bridge.newWindow({ mirror: pageId === mirror.pageId ? mirror : { ...mirror, pageId, zoom: 0 } });
}

/** What another window needs to show this drawing, too. */
async function forOthers(): Promise<MirrorInit> {
  await sendChanges();
  const { pageId, zoom, scroll } = store;
  const { name, doc } = agreed!;
  const pictures: unknown[] = [];
  const light = { ...doc, assets: withoutLarge(doc.assets, pictures) };
  return {
    ...shared(name),
    doc: light,
    had: withoutLarge(beside(had, doc), pictures),
    ...(pictures.length > 0 && { pictures: lend(pictures).name }),
    ...{ pageId, zoom, scroll: { ...scroll }, no: mirrorWindowNo + 1 },
  };
}

/**
 * Takes over the drawing that this window was opened to share, and keeps it in step from then on. Gives whether there
 * was one: such a window needs no blank drawing and no start page.
 */
export async function initMirror(): Promise<boolean> {
  if (!bridge) return false;
  const host = bridge;
  const started = arrive(() => takeShared(host));
  // What changes while this window takes over the drawing is not missed.
  bridge.onDocSync(message => void arrive(() => receive(message)));
  bridge.onPeers(count => {
    others = count;
    isMirrored = others > 0;
    store.emit();
  });
  bridge.onLend(async window => bridge?.lend(window, await forOthers()).catch(console.error));
  store.subscribe(sendLater);
  // Whoever turns to another window on the drawing finds there what was typed in this one.
  globalThis.addEventListener?.('blur', () => isMirrored && slots.outsideTextEdit?.(() => {}));
  return started;
}

/** Does what takes something over from other windows, when all before it has been. */
function arrive<T>(task: () => Promise<T>): Promise<T> {
  arriving++;
  return inTurn(async () => {
    try {
      return await task();
    } finally {
      arriving--;
      sendLater();
    }
  });
}

async function takeShared(host: Bridge): Promise<boolean> {
  const init = await host.mirrorInit().catch(() => null);
  if (!init?.doc) return false;
  const doc = init.doc as Doc;
  await loadFontsFor(() => namedFonts(doc));
  if (init.pictures) await borrow(init.pictures, doc.assets, init.had as Had).catch(error => giveUp(host, error));
  takeOver(() => {
    const { path, name, dirty } = init;
    store.setDoc(doc, { path, name, dirty, format: init.format as FileFormat });
    if (doc.pages.some(page => page.id === init.pageId)) store.pageId = init.pageId;
    if (init.zoom) store.zoom = init.zoom;
    if (init.scroll) store.scroll = init.scroll;
    if (init.zoom && init.scroll) store.viewOf = store.pageId;
    learnFiles(init.disk as DiskFile[]);
    trust(init.trusted);
  });
  had = { ...(init.had as Had) };
  agreeOn(stateNow(init.state));
  // Only now: the others would get what this window showed before.
  await join(init.session, init.no || 2);
  for (const message of init.missed ?? []) await receive(message);
  store.emit();
  return true;
}

/** Closes this window, which can't show the drawing. */
async function giveUp(host: Bridge, error: unknown): Promise<void> {
  await host.message({
    type: 'error',
    message: "The drawing can't be shown in a new window.",
    detail: reasonOf(error),
  });
  await host.closeConfirmed();
  return new Promise(() => {});
}

/** How many other windows on this drawing are going to stay open. */
export async function mirrorPeerCount(): Promise<number> {
  return session && bridge ? bridge.sessionPeers().catch(() => 0) : 0;
}

/** Whether other windows stay open that have all of this drawing, so that nothing is lost when this one drops it. */
export async function isLeftToOthers(): Promise<boolean> {
  // Of windows that close at once, the one that is asked as the last must have these changes by then.
  await sendChanges();
  if ((await mirrorPeerCount()) === 0) return false;
  // What was drawn while the host was asked.
  await sendChanges();
  await allLent();
  return session !== null && agreed?.doc === store.committedDoc;
}

function takeOver(change: () => void): void {
  applying = true;
  try {
    change();
  } finally {
    applying = false;
  }
}

/** Runs the drawing's macros, or not, as the other windows do. */
function trust(isTrusted = false): void {
  if (isTrusted === store.macrosTrusted) return;
  if (isTrusted) Object.assign(store, { macrosTrusted: true, macroBar: false });
  else distrust(store);
}

/** The windows can't keep in step: this one shows the drawing by itself from now on. */
function partWays(error: unknown): void {
  console.error(error);
  join(null, 0);
  renameDrawing();
  bridge
    ?.message({
      type: 'warning',
      message: `This window and the others on ${store.fileName} no longer show each other's changes.`,
      detail: `${reasonOf(error)}\n\nNothing is lost: each window keeps its own changes, and asks before it closes.`,
    })
    .catch(console.error);
}

async function receive(message: DocSyncMessage): Promise<void> {
  const { pictures } = message;
  if (message.session !== session) return;
  try {
    const change = message.change as Change | null;
    follow(message, change && pictures ? await borrowForChange(pictures, change) : change);
  } catch (error) {
    if (session === message.session) partWays(error);
  }
}

function follow(message: DocSyncMessage, given: Change | null): void {
  // Another drawing may have taken the place of this one.
  if (!agreed || message.session !== session) return;
  // The host took what was sent last; its answer is still on the way.
  if (sent?.name === message.after) agreeOn(sent);
  sent = null;
  learnFiles(message.disk as DiskFile[]);
  const change = given && withKnown(had, given);
  const theirs = change ? changed(agreed.doc, change) : agreed.doc;
  const take = () => takeIn(message, agreed!, theirs);
  // What is being typed goes on in the text that somebody else has changed.
  if (isTypedIn(agreed.doc, theirs) && slots.outsideTextEdit) slots.outsideTextEdit(take);
  else take();
}

/** Whether somebody else has changed the text that is being edited. */
function isTypedIn(before: Doc, now: Doc): boolean {
  const { editing, pageId } = store;
  if (!editing || editing.cell !== undefined || !slots.textEditor?.()) return false;
  const [old, shape] = [before, now].map(doc => pageOf(doc, pageId).shapes[editing.id]);
  return shape !== undefined && shape.text !== old?.text;
}

/** Goes on from the state that all had `before` with what another window has made of it, and what was made of it here. */
function takeIn(message: DocSyncMessage, { doc: before, file }: State, theirs: Doc): void {
  const mine = store.committedDoc;
  const isEdited = mine !== before;
  /** The drawing was saved here, which the others don't know yet. */
  const isSaved = placeOfFile() !== placeIn(file);
  const isOther = theirs !== before;
  takeOver(() => {
    const { path, name, format } = isSaved
      ? { path: store.filePath, name: store.fileName, format: store.fileFormat }
      : { ...message, format: message.format as FileFormat };
    const dirty = isEdited || message.dirty || (isSaved && isOther);
    if (isOther) {
      const { doc, isPartial } = isEdited ? remake(before, mine, theirs) : { doc: theirs, isPartial: false };
      store.applyRemote(doc, message.label, { dirty, path, name });
      if (isPartial) store.showToast('Another window removed what you were changing.', 'error');
    } else {
      store.filePath = path;
      store.fileName = name;
      store.dirty = isSaved ? store.dirty : dirty;
      if (!message.dirty && !isSaved) store.savedDoc = before;
    }
    store.fileFormat = format;
    // What was decided here is still to be told.
    if (store.macrosTrusted === isTrustedIn(file)) trust(message.trusted);
  });
  agreeOn({
    name: message.state,
    doc: isEdited ? theirs : store.committedDoc,
    // What was saved here is still to be told.
    file: isSaved ? file : fileState(),
  });
  store.emit();
}

const isChanged = () =>
  session &&
  agreed &&
  !applying &&
  arriving === 0 &&
  !store.previewing &&
  (store.doc !== agreed.doc || fileState() !== agreed.file);

function sendLater(): void {
  if (sent || !isChanged() || (timer && waiting === store.doc)) return;
  waiting = store.doc;
  clearTimeout(timer);
  timer = setTimeout(send, DOC_SYNC_DELAY);
}

/** Sends what has changed here since all windows agreed, if it isn't being sent already. */
function send(): void {
  clearTimeout(timer);
  timer = undefined;
  waiting = null;
  if (sent || !bridge || !isChanged()) return;
  const { name: after, doc: before } = agreed!;
  const next = stateNow(newId('st'));
  const found = difference(before, next.doc);
  const pictures: unknown[] = [];
  const change = found ? changeWithoutLarge(withoutKnown(had, found), pictures) : null;
  const loan = pictures.length > 0 ? lend(pictures, others) : undefined;
  const message = { ...shared(next.name), after, change, label: store.undoLabel || 'Edit', pictures: loan?.name };
  const answered = bridge.docSync(message).then(
    isTaken => {
      if (!isTaken) loan?.end();
      if (sent?.name === next.name) {
        sent = null;
        if (isTaken) agreeOn(next);
        sendLater();
      }
      return true;
    },
    error => {
      loan?.end();
      if (sent?.name === next.name) partWays(error);
      return false;
    },
  );
  sent = { ...next, answered };
}

/** Tells the other windows at once what has changed here; settles when they have it. */
export async function sendChanges(): Promise<void> {
  const late = new Promise<false>(done => setTimeout(done, PATIENCE, false));
  do {
    if (arriving > 0) await inTurn(async () => {});
    send();
  } while (sent && (await Promise.race([sent.answered, late])));
}
