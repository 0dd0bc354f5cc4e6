import { Hooks } from '../core/registries/hooks.ts';
import type { FileFormat } from '../core/store/state.ts';
import type { Doc } from '../core/types/index.ts';
import { type FileToRead, fileToRead } from './file-to-read.ts';

export type { FileToRead };

/** What a reader makes of a file. */
export interface OpenResult {
  doc: Doc;
  /** The format that Save writes. */
  format: FileFormat;
  /** What was lost or changed; the user sees the first. */
  warnings: string[];
  /** Parts are missing that a save over the file would destroy: Save asks for a name. */
  incomplete?: boolean;
  /** The file opens as a new drawing, which has no path yet: it can't be saved as what it was. */
  asCopy: boolean;
  /** It has macros of another program, which no file takes that is written of the drawing. */
  hasMacros?: boolean;
}

/** Makes drawings from one kind of file. */
export interface Reader {
  /**
   * Whether the file is of its kind, by what it holds (`start`, `root`, `parts`) and not by its name: a damaged file then
   * belongs to nobody, and the user gets one plain sentence in place of a reader's complaint.
   */
  takes(file: FileToRead): boolean;
  /** Throws with a message for the user. */
  read(file: FileToRead): OpenResult | Promise<OpenResult>;
}

/**
 * Readers of drawings; the first that takes a file reads it. One joins from a module of its own, which registers when it
 * loads: `readers.add({ takes: ({ root }) => root === 'definitions', read })`. Below files/ the module is imported by
 * `commands/index.ts`, higher up by the `index.ts` of its folder. The open dialog and the
 * command line know the extensions in `host/dialogs.ts` and `host/main.ts`.
 */
export const readers = new Hooks<Reader>();

/** The file is damaged, or of a kind that no reader knows. */
export class UnknownFile extends Error {
  constructor() {
    super("The file is damaged, or of a kind that Orvandel can't read.");
  }
}

/** Makes a drawing of a file of any kind; rejects with a message for the user. */
export async function readDrawing(bytes: Uint8Array, path: string): Promise<OpenResult> {
  const file = fileToRead(bytes, path);
  for (const reader of readers) if (reader.takes(file)) return reader.read(file);
  throw new UnknownFile();
}
