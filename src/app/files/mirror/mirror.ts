import type { Bridge, DocSyncMessage, SharedDrawing } from '../../../../host/bridge.ts';
import { docLoadHooks } from '../../core/registries/hooks.ts';
import type { FileFormat } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { loadFonts } from '../../core/text/fonts.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { type DiskFile, knownFiles, learnFiles, ownFile } from '../disk-file.ts';

/** Changes go out when nothing more has changed for this long, in milliseconds. */
const DOC_SYNC_DELAY = 60;

/** The windows that show this drawing together, or nothing when this one is alone. */
let session: string | null = null;

/** This window's number among them, shown in its title; 0 when it is alone. */
export let mirrorWindowNo = 0;

/** While a drawing from another window is taken over. */
let applying = false;

/** What the other windows know: the document, and where it is kept. */
let lastDoc: Doc | null = null;
let lastFile = '';

let timer: ReturnType<typeof setTimeout> | undefined;
/** What the running timer is going to send. */
let waiting: Doc | null = null;

/**
 * Which state of the drawing this window has: the whole part counts its changes, the fraction tells the windows apart. Of
 * two changes made at the same moment all windows keep the one with the higher number.
 */
let version = 0;

const fileState = () => JSON.stringify([store.filePath, store.fileName, store.fileFormat, store.dirty, ownFile()]);

/** What other windows get of the drawing, with this document. */
function shared(doc: Doc | null): SharedDrawing {
  const { filePath: path, fileName: name, fileFormat: format, dirty } = store;
  return { session: session!, doc, path, name, format, dirty, version, disk: knownFiles() };
}

function known(): void {
  lastDoc = store.committedDoc;
  lastFile = fileState();
}

function join(id: string | null, no: number): Promise<unknown> | undefined {
  session = id;
  mirrorWindowNo = no;
  clearTimeout(timer);
  waiting = null;
  return bridge?.setSession(id).catch(console.error);
}

// Another drawing in this window is no business of the others.
docLoadHooks.add(() => {
  if (session && !applying) join(null, 0);
  return undefined;
});

/** Opens another window on this drawing; from then on each shows the changes of the other. */
export async function openMirrorWindow(): Promise<void> {
  if (!bridge) return;
  if (!session) {
    const random = Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36));
    await join(`w${random.join('')}`, 1);
    known();
    store.emit();
  }
  const { pageId, zoom, scroll } = store;
  const given = shared(store.committedDoc);
  const file = fileState();
  await bridge.newWindow({ mirror: { ...given, pageId, zoom, scroll: { ...scroll }, no: mirrorWindowNo + 1 } });
  // What changed before the host knew the new window has not reached that one.
  if (given.doc === store.committedDoc && file === fileState()) return;
  lastDoc = null;
  sendChanges();
}

/**
 * Takes over the drawing that this window was opened to share, and keeps it in step from then on. Gives whether there
 * was one: such a window needs no blank drawing and no start page.
 */
export async function initMirror(): Promise<boolean> {
  if (!bridge) return false;
  const started = takeShared(bridge);
  // What changes while this window takes over the drawing is not missed.
  bridge.onDocSync(message => void started.then(() => receive(message)));
  store.subscribe(sendLater);
  return started;
}

async function takeShared(host: Bridge): Promise<boolean> {
  const init = await host.mirrorInit().catch(() => null);
  if (!init?.doc) return false;
  await loadFonts();
  const doc = init.doc as Doc;
  takeOver(() => {
    const { path, name, dirty } = init;
    store.setDoc(doc, { path, name, dirty, format: init.format as FileFormat });
    if (doc.pages.some(page => page.id === init.pageId)) store.pageId = init.pageId;
    if (init.zoom) store.zoom = init.zoom;
    if (init.scroll) store.scroll = init.scroll;
    if (init.zoom && init.scroll) store.viewOf = store.pageId;
    version = init.version;
    learnFiles(init.disk as DiskFile[]);
  });
  // Only now: the others would get what this window showed before.
  await join(init.session, init.no || 2);
  store.emit();
  return true;
}

/** How many other windows on this drawing are going to stay open. */
export async function mirrorPeerCount(): Promise<number> {
  return session && bridge ? bridge.sessionPeers().catch(() => 0) : 0;
}

function takeOver(change: () => void): void {
  applying = true;
  try {
    change();
    known();
  } finally {
    applying = false;
  }
}

function receive(message: DocSyncMessage): void {
  if (!session || message.session !== session) return;
  const { doc, label, dirty, path, name, format } = message;
  learnFiles(message.disk as DiskFile[]);
  if (doc && message.version <= version) return;
  const before = lastDoc;
  const unsent = !doc && store.committedDoc !== before;
  takeOver(() => {
    if (doc) store.applyRemote(doc as Doc, label, { dirty, path, name });
    else {
      // What was saved may be a state that this window has already left behind.
      const isSame = message.version === version;
      store.filePath = path;
      store.fileName = name;
      store.dirty = dirty || unsent || !isSame;
      if (!dirty && isSame) store.savedDoc = before;
    }
    store.fileFormat = format as FileFormat;
    version = Math.max(version, message.version);
  });
  // What the others saved doesn't hold what was just changed here, and they still have to get that.
  if (unsent) lastDoc = before;
  store.emit();
}

const changed = () => session && !applying && !store.previewing && (store.doc !== lastDoc || fileState() !== lastFile);

function sendLater(): void {
  if (!changed() || (timer && waiting === store.doc)) return;
  waiting = store.doc;
  clearTimeout(timer);
  timer = setTimeout(sendChanges, DOC_SYNC_DELAY);
}

/** Tells the other windows at once what has changed here and wasn't sent yet. */
export function sendChanges(): void {
  clearTimeout(timer);
  timer = undefined;
  waiting = null;
  if (!changed()) return;
  const isNew = store.doc !== lastDoc;
  if (isNew) version = Math.floor(version) + 1 + mirrorWindowNo / 1000;
  // Saving changes no document, but the other windows must know about it.
  bridge?.docSync({ ...shared(isNew ? store.doc : null), label: store.undoLabel || 'Edit' });
  known();
}
