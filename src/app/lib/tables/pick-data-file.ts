import type { FileFilter } from '../../../../host/bridge.ts';
import { bridge } from '../bridge.ts';
import { base } from '../file-name.ts';
import { readUserFile } from '../user-files.ts';
import { readTableFile } from './read-table-file.ts';
import type { TableSheet } from './table-sheet.ts';

/** The files that tables are read from, for every dialog that asks for one. */
export const DATA_FILES: FileFilter[] = [
  { name: 'Data Files', extensions: ['xlsx', 'xlsm', 'xls', 'ods', 'csv', 'tsv', 'txt', 'json', 'xml'] },
  { name: 'All Files', extensions: ['*'] },
];

export interface DataFile {
  path: string;
  /** Without its folder. */
  name: string;
  tables: TableSheet[];
}

/** Asks for a data file and reads it; nothing when the user cancelled. Rejects with a message for the user. */
export async function pickDataFile(title = 'Import Data'): Promise<DataFile | undefined> {
  const path = await bridge?.openDialog({ title, filters: DATA_FILES });
  if (!bridge || !path) return undefined;
  return { path, name: base(path), tables: await readTableFile(path, await readUserFile(path)) };
}
