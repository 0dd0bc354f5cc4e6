import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { base, extOf, stemOf } from '../../lib/file-name.ts';
import { openStencil } from '../../library/open-stencils.ts';
import { newUserStencil, setUserMasters, userStencilsLoaded } from '../../library/user-stencils/my-shapes.ts';
import { readStencil } from '../../library/user-stencils/stencil-file.ts';
import { type UserStencil, userStencils } from '../../library/user-stencils/user-stencil.ts';
import { ask } from '../../ui/message.ts';
import { fileToRead } from '../file-to-read.ts';
import { UnknownFile } from '../readers.ts';
import { importVisio } from '../visio/import-visio.ts';
import { isVisio } from '../visio-reader.ts';

/** Extensions of files that join My Shapes and are never opened as a drawing. */
export const STENCIL_FILES: ReadonlySet<string> = new Set(['ovstencil', 'vssx', 'vss', 'vssm', 'vsx']);

/**
 * Puts the masters of a stencil file into the user's stencil of the same name, in place of those there, and opens it.
 * Gives false when the user wants to keep the old ones; throws when the file can't be read.
 */
export async function addStencilFile(bytes: Uint8Array, path: string): Promise<boolean> {
  if (extOf(path) === 'ovstencil') return addStencil(stemOf(base(path)), ownMasters(decodeText(bytes), path));
  if (!isVisio(fileToRead(bytes, path))) throw new UnknownFile();
  return addStencil(stemOf(base(path)), importVisio(bytes, path).masters);
}

function ownMasters(text: string, path: string): readonly Master[] {
  try {
    return readStencil(text, path).masters;
  } catch {
    throw new Error(`${base(path)} can't be read as a stencil.`);
  }
}

/** What a master is, but for the ids that reading a file gives anew each time. */
const lookOf = (master: Master) =>
  JSON.stringify(master, (key, value) => (key === 'id' || key === 'part' || key === 'master' ? undefined : value));

/** The masters under the ids that those of the same name had, so that drawings and favorites go on knowing them. */
function underOldIds(masters: readonly Master[], old: readonly Master[]): Master[] {
  const free = [...old];
  return masters.map(master => {
    const at = free.findIndex(({ name }) => name === master.name);
    const [known] = at < 0 ? [] : free.splice(at, 1);
    if (!known) return master;
    return lookOf(known) === lookOf(master) ? known : { ...master, id: known.id };
  });
}

/** The same with masters that were read already. */
export async function addStencil(name: string, masters: readonly Master[]): Promise<boolean> {
  await userStencilsLoaded();
  const known = userStencils().find(stencil => stencil.name === name);
  if (known && !(await mayReplace(known, masters))) return false;
  const stencil = known ?? (await newUserStencil(name));
  if (!stencil) return false;
  const next = underOldIds(masters, stencil.masters);
  if (known && next.length === known.masters.length && next.every((master, i) => master === known.masters[i])) {
    openStencil(stencil.id);
    store.backstage = null;
    store.showToast(`Your stencil "${name}" has these shapes already.`);
    return true;
  }
  await setUserMasters(stencil.id, next);
  openStencil(stencil.id);
  store.backstage = null;
  store.showToast(`Added the stencil "${name}" (${counted(masters.length, 'shape')}) to My Shapes.`);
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
