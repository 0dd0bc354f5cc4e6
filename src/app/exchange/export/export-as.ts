import { store } from '../../core/store/store.ts';
import { saveAs } from '../../files/commands/save.ts';
import { notBuilt } from '../../lib/not-built.ts';

export interface ExportOptions {
  /** Only the selected shapes. */
  selection?: boolean;
  /** How the PDF is made; without it the user is asked. */
  pdf?: object;
}

/** Exports the drawing as a file of a type such as "pdf" or "png"; gives its path, or null when the user cancelled. */
export async function exportAs(type: string, _options: ExportOptions = {}): Promise<string | null> {
  if (type === 'orvandel' || type === 'vsdx') return (await saveAs(type)) ? store.filePath : null;
  return notBuilt(`export ${type.toUpperCase()} files`);
}
