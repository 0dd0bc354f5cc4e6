import { bridge } from './bridge.ts';
import { base, extOf } from './file-name.ts';

/** Bytes of the longest file name that common systems take. */
const LONGEST = 255;

/** What a file is called that keeps what another one held. */
export function backupName(name: string): string {
  const end = extOf(name) && name.slice(name.lastIndexOf('.'));
  const stem = [...`Backup of ${end ? name.slice(0, -end.length) : name}`];
  const size = () => new TextEncoder().encode(stem.join('') + end).length;
  while (size() > LONGEST) stem.pop();
  return stem.join('') + end;
}

/** Keeps a file that is about to be replaced, beside it; rejects when that can't be. */
export async function backUp(path: string): Promise<void> {
  if (!bridge || !(await bridge.exists(path))) return;
  const folder = path.slice(0, path.length - base(path).length);
  await bridge.copyFile(path, folder + backupName(base(path)));
}
