import { notBuilt } from '../../lib/not-built.ts';

export interface ExportOptions {
  /** Only the selected shapes. */
  selection?: boolean;
  /** How the PDF is made; without it the user is asked. */
  pdf?: object;
}

/** Exports the drawing as a file of a type such as "pdf" or "png"; gives its path, or null when the user cancelled. */
export async function exportAs(_type: string, _options: ExportOptions = {}): Promise<string | null> {
  return notBuilt('exportAs');
}
