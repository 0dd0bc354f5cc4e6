import type { Bridge } from '../../../../host/bridge.ts';
import { isEqual } from '../../core/equal.ts';
import { packMaster } from '../../core/masters/pack.ts';
import { masterRecord } from '../../core/records/master.ts';
import type { UndoEntry } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { Master, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { bridge } from '../../lib/bridge.ts';
import { asFileName, base, stemOf } from '../../lib/file-name.ts';
import { newId } from '../../lib/ids.ts';
import { reasonOf } from '../../lib/reason.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { freeStencilPath, idByPath, readStencil, STENCIL_EXTENSION, stencilText } from './stencil-file.ts';
import { stencilMaster } from './stencil-master.ts';
import { setUserStencils, type UserStencil, userStencil, userStencils } from './user-stencil.ts';

export { type UserStencil, userStencils };

const FAVORITES = 'Favorites';

/** Tasks on stencil files run one after the other, so that none overwrites what another does. */
const inTurn = taskQueue();
let isLoaded = false;

/** Runs a task on the loaded stencils when all earlier ones are done; nothing without a host. */
const enqueue = <T>(task: (host: Bridge) => Promise<T>): Promise<T | undefined> =>
  inTurn(async () => {
    if (!bridge) return undefined;
    if (!isLoaded) await load(bridge);
    return task(bridge);
  });

async function load(host: Bridge): Promise<void> {
  const { myShapes } = await host.info();
  const paths = await host.list(myShapes, [STENCIL_EXTENSION]).catch(() => []);
  const stencils = await Promise.all(
    paths.map(async path => {
      try {
        return readStencil(await host.readText(path), path);
      } catch {
        return [];
      }
    }),
  );
  setUserStencils(withOwnIds(stencils.flat()));
  isLoaded = true;
  store.emit();
}

/**
 * A copied file has the id of the first one, which is still called as its stencil is: the copy is known by its path, and
 * gets that id when it is written.
 */
function withOwnIds(stencils: readonly UserStencil[]): UserStencil[] {
  const fileName = ({ path }: UserStencil) => stemOf(base(path));
  const originals = new Map<string, UserStencil>();
  for (const stencil of stencils) {
    if (!originals.has(stencil.id) || fileName(stencil) === asFileName(stencil.name))
      originals.set(stencil.id, stencil);
  }
  return stencils.map(stencil =>
    originals.get(stencil.id) === stencil
      ? stencil
      : { ...stencil, id: idByPath(stencil.path), name: fileName(stencil) },
  );
}

/** Reads the stencils in the user's folder; files that are none are passed over. */
export async function loadUserStencils(): Promise<void> {
  isLoaded = false;
  await enqueue(async () => {});
}

/** Reaches the other windows, once this one follows them. */
let windows: BroadcastChannel | undefined;

/** Shows from now on what other windows change in the user's stencils. */
export function followStencils(): void {
  windows = new BroadcastChannel('stencils');
  windows.onmessage = () => loadUserStencils().catch(console.error);
}

/** Waits until the user's stencils are loaded, as every function here does by itself. */
export async function userStencilsLoaded(): Promise<void> {
  await enqueue(async () => {});
}

/** The stencil as its file has it now: another window may have changed it. */
async function current(host: Bridge, stencil: UserStencil): Promise<UserStencil> {
  try {
    const file = readStencil(await host.readText(stencil.path), stencil.path);
    if (file.id === stencil.id) return file;
    if (stencil.id === idByPath(stencil.path)) return { ...file, id: stencil.id, name: stencil.name };
    return { ...stencil, path: await freeStencilPath(host, stencil.name) };
  } catch {
    return stencil;
  }
}

async function write(host: Bridge, stencil: UserStencil): Promise<UserStencil> {
  await host.writeFile(stencil.path, stencilText(stencil));
  windows?.postMessage(null);
  const others = userStencils();
  const isKnown = others.some(({ id }) => id === stencil.id);
  setUserStencils(isKnown ? others.map(old => (old.id === stencil.id ? stencil : old)) : [...others, stencil]);
  store.showToast(`Saved ${stencil.name}.`);
  return stencil;
}

type Change = (masters: readonly Master[]) => readonly Master[] | undefined;

/** Makes one change in a stencil and its file; a change that gives nothing writes nothing. */
async function change(host: Bridge, id: string, edit: Change): Promise<UserStencil | undefined> {
  const known = userStencils().find(stencil => stencil.id === id);
  if (!known) return undefined;
  const stencil = await current(host, known);
  const masters = edit(stencil.masters);
  return masters && write(host, { ...stencil, masters, received: stencil.received && masters === stencil.masters });
}

async function make(host: Bridge, name: string, masters: readonly Master[] = []): Promise<UserStencil> {
  return write(host, { id: `user:${newId('st')}`, name, path: await freeStencilPath(host, name), masters });
}

/** Makes an empty stencil in My Shapes and saves it; undefined without a host. */
export function newUserStencil(name: string): Promise<UserStencil | undefined> {
  return enqueue(host => make(host, name));
}

/** Writes the file of one of the user's stencils; rejects when that fails, as everything here that writes. */
export async function saveUserStencil(id: string): Promise<void> {
  await enqueue(host => change(host, id, masters => masters));
}

/** Takes in a stencil as it came from a file: in place of the one with its id, else beside all others. */
export function receiveStencil({ id, name, masters }: Omit<UserStencil, 'path'>): Promise<UserStencil | undefined> {
  const copies = deepCopy(masters);
  return enqueue(async host => {
    const known = userStencils().find(stencil => stencil.id === id);
    const place = known ? await current(host, known) : { id, name, path: await freeStencilPath(host, name) };
    return write(host, { ...place, masters: copies, received: true });
  });
}

/** Adds masters made from shapes of the current page to the user's stencil that is shown, else to "Favorites". */
export async function addToMyShapes(shapes: readonly Shape[]): Promise<void> {
  const page = store.docPage;
  const masters = shapes.map(shape => stencilMaster(page, shape));
  await enqueue(async host => {
    const known = userStencil(store.activeStencil) ?? userStencils().find(({ name }) => name === FAVORITES);
    const target = known
      ? await change(host, known.id, old => [...old, ...masters])
      : await make(host, FAVORITES, masters);
    if (!target) return;
    if (!store.stencils.includes(target.id)) store.set('stencils', [...store.stencils, target.id]);
    store.set('activeStencil', target.id);
  });
}

/** Adds a copy of a master to a stencil, "Favorites" when none is named; one that is missing is made. */
export async function addMasterToUserStencil(master: Master, id?: string): Promise<void> {
  const copy = { ...deepCopy(packMaster(store.doc, master)), id: newId('um') };
  await enqueue(async host => {
    const known = userStencils().find(stencil => (id === undefined ? stencil.name === FAVORITES : stencil.id === id));
    const target = known
      ? await change(host, known.id, masters => [...masters, copy])
      : await make(host, id === undefined ? FAVORITES : 'My Stencil', [copy]);
    store.showToast(`Added ${master.name} to ${target!.name}.`);
  });
}

async function changeAndShow(id: string, edit: Change): Promise<void> {
  await enqueue(async host => {
    if (await change(host, id, edit)) store.emit();
  });
}

/** Puts a master in the place of the one with its id, or back where it was; without one it is taken out. */
const put = (masters: readonly Master[], masterId: string, master: Master | undefined, at: number): Master[] => {
  const isThere = masters.some(({ id }) => id === masterId);
  if (isThere) return masters.flatMap(old => (old.id === masterId ? (master ?? []) : old));
  return master ? [...masters.slice(0, at), master, ...masters.slice(at)] : [...masters];
};

/** Whether a master of a stencil is as it was left; files say a little less. */
function isAsLeft(now: Master | undefined, left: Master | undefined): boolean {
  const [is, was] = [now, left].map(master => master && masterRecord(JSON.parse(JSON.stringify(master)), []));
  return isEqual(is, was);
}

/** Changes one master of a stencil, or removes it. Undo takes that back, with a step of the drawing if there is one. */
async function changeMaster(
  label: string,
  id: string,
  masterId: string,
  next: (old: Master) => Master | undefined,
  step?: UndoEntry,
): Promise<void> {
  let [old, master]: (Master | undefined)[] = [];
  let at = -1;
  await changeAndShow(id, masters => {
    at = masters.findIndex(each => each.id === masterId);
    old = masters[at];
    if (!old) return undefined;
    master = next(old);
    return put(masters, masterId, master, at);
  });
  if (!old) return;
  const outside = (again: boolean) => {
    changeAndShow(id, masters => {
      const now = masters.find(each => each.id === masterId);
      if (isAsLeft(now, again ? old : master)) return put(masters, masterId, again ? master : old, at);
      store.showToast(`"${(now ?? old)!.name}" was changed elsewhere since then, so it stays as it is in My Shapes.`);
      return undefined;
    }).catch(error => store.showToast(`Couldn't save the stencil: ${reasonOf(error)}`, 'error'));
  };
  store.noteOutside(label, outside, step);
}

export const removeUserMaster = (id: string, masterId: string): Promise<void> =>
  changeMaster('Delete Master', id, masterId, () => undefined);

export const renameUserMaster = (id: string, masterId: string, name: string): Promise<void> =>
  changeMaster('Rename Master', id, masterId, master => ({ ...master, name }));

/** What a master is called, says when it is pointed at, and is found by. */
export type MasterNames = Pick<Master, 'name' | 'prompt' | 'keywords'>;

export const describeUserMaster = (id: string, masterId: string, names: MasterNames): Promise<void> =>
  changeMaster('Master Properties', id, masterId, ({ prompt: _, keywords: __, ...master }) => ({
    ...master,
    ...names,
  }));

/** `step` is the one in which the drawing got the changed master. */
export function replaceUserMaster(id: string, master: Master, step?: UndoEntry): Promise<void> {
  const { stencil: _, ...copy } = deepCopy(packMaster(store.doc, master));
  const next = ({ stencil }: Master) => (stencil === undefined ? copy : { ...copy, stencil });
  return changeMaster('Update Master', id, master.id, next, step);
}
