import { Hooks } from '../core/registries/hooks.ts';
import type { FileFormat } from '../core/store/state.ts';
import type { Doc } from '../core/types/index.ts';
import { base, extOf } from '../lib/file-name.ts';

export interface FileToRead {
  bytes: Uint8Array;
  /** The file's name without folders. */
  name: string;
  /** In lower case, without the dot. */
  ext: string;
}

/** What a reader makes of a file. */
export interface OpenResult {
  doc: Doc;
  /** The format that Save writes. */
  format: FileFormat;
  /** What was lost or changed; the user sees the first. */
  warnings: string[];
  /** The file opens as a new drawing, which has no path yet: it can't be saved as what it was. */
  asCopy: boolean;
}

/** Makes drawings from one kind of file. */
export interface Reader {
  /** Whether this is its kind; asked of every file that no reader before it took. */
  takes(file: FileToRead): boolean;
  /** Throws with a message for the user. */
  read(file: FileToRead): OpenResult | Promise<OpenResult>;
}

/** Readers of drawings; the first that takes a file reads it. */
export const readers = new Hooks<Reader>();

/** Makes a drawing of a file of any kind; rejects with a message for the user. */
export async function readByExtension(bytes: Uint8Array, path: string): Promise<OpenResult> {
  const file: FileToRead = { bytes, name: base(path), ext: extOf(path) };
  for (const reader of readers) if (reader.takes(file)) return reader.read(file);
  throw new Error("Orvandel can't read this kind of file.");
}
