import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isStateOf, keepMaster } from '../../core/model/keep-master.ts';
import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { counted } from '../../lib/counted.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { base, extOf, stemOf } from '../../lib/file-name.ts';
import { newId } from '../../lib/ids.ts';
import { openStencil } from '../../library/open-stencils.ts';
import { receiveStencil, userStencilsLoaded } from '../../library/user-stencils/my-shapes.ts';
import { idByPath, readStencil } from '../../library/user-stencils/stencil-file.ts';
import { type UserStencil, userStencil, userStencils } from '../../library/user-stencils/user-stencil.ts';
import { ask } from '../../ui/message.ts';
import { fileToRead } from '../file-to-read.ts';
import { UnknownFile } from '../readers.ts';
import { importVisio } from '../visio/import-visio.ts';
import { isVisio } from '../visio-reader.ts';

/** Extensions of files that join My Shapes and are never opened as a drawing. */
export const STENCIL_FILES: ReadonlySet<string> = new Set(['ovstencil', 'vssx', 'vss', 'vssm', 'vsx']);

/**
 * Puts a stencil file into My Shapes and opens it there. A stencil keeps its own id, so drawings find it on every computer;
 * a file without one takes the place of the user's stencil of its name. Gives false when the user wants to keep the old
 * shapes; throws when the file can't be read.
 */
export async function addStencilFile(bytes: Uint8Array, path: string): Promise<boolean> {
  const name = stemOf(base(path));
  if (extOf(path) === 'ovstencil') {
    const { id, masters, ...file } = ownStencil(decodeText(bytes), path);
    return id === idByPath(path) ? addStencil(name, masters) : addStencil(file.name, masters, id);
  }
  if (!isVisio(fileToRead(bytes, path))) throw new UnknownFile();
  return addStencil(name, importVisio(bytes, path).masters);
}

function ownStencil(text: string, path: string): UserStencil {
  try {
    return readStencil(text, path);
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
    const same = free.findIndex(({ id, name }) => id === master.id && name === master.name);
    const at = same < 0 ? free.findIndex(({ name }) => name === master.name) : same;
    const [known] = at < 0 ? [] : free.splice(at, 1);
    if (!known) return master;
    return lookOf(known) === lookOf(master) ? known : { ...master, id: known.id };
  });
}

/**
 * Masters keep the ids that drawings know them by, unless another stencil of the user's has these already. Those of the
 * program's own stencils mean the shapes that these have.
 */
function underFreeIds(masters: readonly Master[], stencil: string | undefined): Master[] {
  const others = userStencils().filter(({ id }) => id !== stencil);
  const taken = new Set(others.flatMap(other => other.masters.map(({ id }) => id)));
  return masters.map(master =>
    taken.has(master.id) || builtinMaster(master.id) ? { ...master, id: newId('um') } : master,
  );
}

/** The user's stencil that a file is another state of. */
function knownStencil(name: string, masters: readonly Master[], id: string | undefined): UserStencil | undefined {
  const ids = new Set(masters.map(master => master.id));
  const named = userStencils().filter(stencil => stencil.name === name);
  if (id === undefined) return named[0];
  // It may have come here before under an id of its own.
  return userStencil(id) ?? named.find(stencil => stencil.masters.some(master => ids.has(master.id)));
}

/** A name that no stencil of the user's has yet. */
function freeName(name: string): string {
  const taken = new Set(userStencils().map(stencil => stencil.name));
  let free = name;
  for (let number = 2; taken.has(free); number++) free = `${name} (${number})`;
  return free;
}

/** The same with masters that were read already; `id` is that of their stencil. */
export async function addStencil(title: string, masters: readonly Master[], id?: string): Promise<boolean> {
  await userStencilsLoaded();
  const known = knownStencil(title, masters, id);
  const name = known?.name ?? freeName(title);
  const next = underOldIds(id === undefined ? underFreeIds(masters, known?.id) : masters, known?.masters ?? []);
  if (known && masters.length === 0) throw new Error(`The file has no shapes. Your stencil "${name}" stays as it is.`);
  const isSame =
    known && next.length === known.masters.length && next.every((master, i) => master === known.masters[i]);
  if (known && !isSame && !(await mayReplace(known, next))) return false;
  const stencil = isSame
    ? known
    : await receiveStencil({ id: known?.id ?? id ?? `user:${newId('st')}`, name, masters: next });
  if (!stencil) return false;
  openStencil(stencil.id);
  store.backstage = null;
  const shapes = counted(masters.length, 'shape');
  const done = isSame
    ? `Your stencil "${name}" has these shapes already.`
    : known
      ? `Updated your stencil "${name}" (${shapes}).`
      : `Added the stencil "${name}" (${shapes}) to My Shapes.`;
  const older = madeEarlier(next);
  store.showToast(older > 0 ? `${done} ${staying(older)}` : done);
  return true;
}

const staying = (older: number): string =>
  `${counted(older, 'shape')} in this drawing ${older === 1 ? 'is' : 'are'} made from an earlier version and ` +
  `${older === 1 ? 'stays as it is' : 'stay as they are'}. Change Shape replaces them.`;

/** How many shapes of the open drawing were made from other versions of some masters. */
function madeEarlier(masters: readonly Master[]): number {
  const used = store.doc.pages.flatMap(({ shapes }) => Object.values(shapes).flatMap(({ master }) => master ?? []));
  return masters.reduce((all, master) => {
    const made = used.filter(id => isStateOf(id, master.id));
    if (made.length === 0) return all;
    let now: string | undefined;
    update(store.doc, doc => {
      now = keepMaster(doc, master);
    });
    return all + made.filter(id => id !== now).length;
  }, 0);
}

const named = (masters: readonly Master[]): string =>
  masters
    .slice(0, 5)
    .map(master => master.name)
    .join(', ') + (masters.length > 5 ? ', ...' : '');

/** Asks before shapes get lost that the user has made or changed. */
async function mayReplace({ name, masters: old, received }: UserStencil, next: readonly Master[]): Promise<boolean> {
  const byId = new Map(next.map(master => [master.id, master]));
  const lost = old.filter(({ id }) => !byId.has(id));
  const changed = received ? [] : old.filter(master => byId.has(master.id) && byId.get(master.id) !== master);
  if (lost.length === 0 && changed.length === 0) return true;
  const detail = [
    lost.length > 0 && `The file lacks ${lost.length} of the shapes that your stencil holds: ${named(lost)}.`,
    changed.length > 0 && `The file has other versions of shapes that were made or changed here: ${named(changed)}.`,
  ];
  const text = detail.filter(Boolean).join(' ');
  return (await ask(`Do you want to replace your stencil "${name}"?`, text, ['Replace', 'Cancel'])) === 0;
}
