import { bridge } from './bridge.ts';
import { base } from './file-name.ts';

/** Keeps a file that is about to be replaced, beside it; rejects when that can't be. */
export async function backUp(path: string): Promise<void> {
  if (!bridge || !(await bridge.exists(path))) return;
  const folder = path.slice(0, path.length - base(path).length);
  await bridge.writeFile(`${folder}Backup of ${base(path)}`, await bridge.readFile(path));
}
