import { notBuilt } from '../../lib/not-built.ts';

export interface OpenOptions {
  /** Opens the file as a new drawing without a path. */
  asCopy?: boolean;
}

/**
 * Opens a file in this window, whatever kind it is; asks about unsaved changes and reports its own failures. Gives
 * whether the file became the window's drawing.
 */
export async function openPath(_path: string, _options: OpenOptions = {}): Promise<boolean> {
  return notBuilt('openPath');
}

/** Lets the user choose a file and opens it. */
export async function openDialog(): Promise<void> {
  return notBuilt('openDialog');
}
