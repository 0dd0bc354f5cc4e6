import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { base, stemOf } from '../../lib/file-name.ts';
import { openStencil } from '../../library/open-stencils.ts';
import { newUserStencil, setUserMasters, userStencilsLoaded } from '../../library/user-stencils/my-shapes.ts';
import { type UserStencil, userStencils } from '../../library/user-stencils/user-stencil.ts';
import { ask } from '../../ui/message.ts';
import { fileToRead } from '../file-to-read.ts';
import { UnknownFile } from '../readers.ts';
import { importVisio } from '../visio/import-visio.ts';
import { isVisio } from '../visio-reader.ts';

/** Extensions of files that join My Shapes and are never opened as a drawing. */
export const STENCIL_FILES: ReadonlySet<string> = new Set(['vssx', 'vss', 'vssm', 'vsx']);

/**
 * Puts the masters of a stencil file into the user's stencil of the same name, in place of those there, and opens it.
 * Gives false when the user wants to keep the old ones; throws when the file can't be read.
 */
export async function addStencilFile(bytes: Uint8Array, path: string): Promise<boolean> {
  if (!isVisio(fileToRead(bytes, path))) throw new UnknownFile();
  return addStencil(stemOf(base(path)), importVisio(bytes, path).masters);
}

/** The same with masters that were read already. */
export async function addStencil(name: string, masters: readonly Master[]): Promise<boolean> {
  await userStencilsLoaded();
  const known = userStencils().find(stencil => stencil.name === name);
  if (known && !(await mayReplace(known, masters))) return false;
  const stencil = known ?? (await newUserStencil(name));
  if (!stencil) return false;
  await setUserMasters(stencil.id, masters);
  openStencil(stencil.id);
  store.backstage = null;
  store.showToast(`Added the stencil "${name}" (${masters.length} shapes) to My Shapes.`);
  return true;
}

async function mayReplace({ name, masters: old }: UserStencil, masters: readonly Master[]): Promise<boolean> {
  if (masters.length === 0) throw new Error(`The file has no shapes. Your stencil "${name}" stays as it is.`);
  const names = new Set(masters.map(master => master.name));
  const lost = old.filter(master => !names.has(master.name));
  if (lost.length === 0) return true;
  const detail = `The file lacks ${lost.length} of the shapes that your stencil holds: ${lost
    .slice(0, 5)
    .map(master => master.name)
    .join(', ')}${lost.length > 5 ? ', ...' : ''}`;
  return (await ask(`Do you want to replace your stencil "${name}"?`, `${detail}.`, ['Replace', 'Cancel'])) === 0;
}
