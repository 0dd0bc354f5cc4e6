import type { FileFilter } from '../../../host/bridge.ts';
import { bridge } from '../lib/bridge.ts';
import { writeUserFile } from '../lib/user-files.ts';

/**
 * Asks where to save and writes the data there, text as UTF-8. Gives the path, or null when the user cancelled; rejects
 * when the file could not be written.
 */
export async function saveFile(name: string, data: string | Uint8Array, filter: FileFilter): Promise<string | null> {
  const path = await bridge?.saveDialog({ name, filters: [filter] });
  if (!bridge || !path) return null;
  await writeUserFile(path, data);
  return path;
}
