import type { FileStat, MadeContent } from '../../../host/bridge.ts';
import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { crc32 } from '../lib/pictures/png.ts';

/** What a file was like when it was read or written. */
export interface DiskFile {
  path: string;
  size: number;
  mtime: number;
  /** Of its end. */
  checksum: number;
  readOnly?: true;
}

/** Drawings end with a list of the checksums of all that they hold, which is no longer than these bytes. */
const END = 1 << 20;

const checksumOf = (content: MadeContent): number =>
  crc32([content.subarray(Math.max(0, content.length - END), content.length)]);

/** States of the drawing's file that this window, or another one on the drawing, has read or written. */
let known: readonly DiskFile[] = [];
/** The last of them that this window saw itself. */
let own: DiskFile | null = null;

/** Enough for what windows save while their messages cross. */
const MOST_KNOWN = 20;

export const knownFiles = (): readonly DiskFile[] => known;
export const ownFile = (): DiskFile | null => own;

/** Another window knows these states. */
export function learnFiles(files: readonly DiskFile[]): void {
  const isNew = ({ path, mtime, checksum }: DiskFile) =>
    !known.some(file => file.path === path && file.mtime === mtime && file.checksum === checksum);
  known = [...known, ...files.filter(isNew)].slice(-MOST_KNOWN);
}

/** The drawing was written to this file. */
export function wroteFile(file: DiskFile | null): void {
  own = file;
  if (file) learnFiles([file]);
}

/** Another drawing was read from this file. */
export function readFile(file: DiskFile | null): void {
  known = [];
  wroteFile(file);
}

/** A file with its content. Look at it before reading, so that what is written in between counts as a change. */
export const diskFile = (path: string, about: FileStat | null, content: MadeContent): DiskFile | null =>
  about && {
    path,
    size: about.size,
    mtime: about.mtime,
    checksum: checksumOf(content),
    ...(about.readOnly && { readOnly: true }),
  };

/** Whether the drawing can't be saved where it came from. */
export const isReadOnly = (): boolean => known.findLast(({ path }) => path === store.filePath)?.readOnly === true;

/** Size and time of a file; null when it is gone or can't be looked at. */
export async function lookAt(path: string): Promise<FileStat | null> {
  try {
    return (await bridge?.stat(path)) ?? null;
  } catch {
    return null;
  }
}

/** Milliseconds in which another window on the same drawing tells that it saved it. */
const NEWS_DELAY = 250;

/** Whether somebody else has written the drawing's file since; one that is gone holds nothing to lose. */
export async function isChangedElsewhere(): Promise<boolean> {
  let last = '';
  for (;;) {
    const state = await unknownState();
    if (!state || state === last) return state !== '';
    last = state;
    await new Promise(done => setTimeout(done, NEWS_DELAY));
  }
}

/** Whether the drawing's file isn't where it was: it was moved or deleted, or its disk was taken out. */
export async function isGone(): Promise<boolean> {
  const path = store.filePath;
  return path !== null && known.some(file => file.path === path) && (await lookAt(path)) === null;
}

/** The state of the drawing's file, when no window on the drawing knows it. */
async function unknownState(): Promise<string> {
  const path = store.filePath;
  const states = known.filter(file => file.path === path);
  if (!bridge || path === null || states.length === 0) return '';
  const now = await lookAt(path);
  if (!now || states.some(({ size, mtime }) => now.size === size && now.mtime === mtime)) return '';
  // Some disks set the time of a file a little later.
  const alike = states.filter(({ size }) => size === now.size);
  const bytes = alike.length > 0 && (await bridge.readFile(path).catch(() => null));
  const isKnown = bytes && alike.some(({ checksum }) => checksum === checksumOf(bytes));
  return isKnown ? '' : `${now.size} ${now.mtime}`;
}
