import type { Bridge } from '../../../../host/bridge.ts';
import { masterRecord } from '../../core/records/master.ts';
import type { Master } from '../../core/types/index.ts';
import { asFileName, base, stemOf } from '../../lib/file-name.ts';
import type { UserStencil } from './user-stencil.ts';

export const STENCIL_EXTENSION = '.ovstencil';

const isMaster = (value: unknown): value is Master => {
  const { id, name, w, h, geom } = (value ?? {}) as Partial<Master>;
  return (
    typeof id === 'string' &&
    typeof name === 'string' &&
    Number.isFinite(w) &&
    Number.isFinite(h) &&
    typeof geom?.t === 'string'
  );
};

/** The id of a stencil whose file gives it none of its own. */
export const idByPath = (path: string): string => `user:${path}`;

/** How files call a stencil: a path would tell whose computer it lies on. */
export const idInFiles = ({ id, path }: Pick<UserStencil, 'id' | 'path'>): string =>
  id === idByPath(path) ? `user:${base(path)}` : id;

/** The masters in the text of a stencil file; what is none is left out. Throws for a text that is no JSON. */
export function readStencil(text: string, path: string): UserStencil {
  const file = JSON.parse(text) as { id?: unknown; name?: unknown; masters?: unknown; received?: unknown } | null;
  const fileName = stemOf(base(path));
  const hasId = typeof file?.id === 'string' && file.id && file.id !== base(path);
  return {
    id: hasId ? `user:${file.id}` : idByPath(path),
    name: typeof file?.name === 'string' && file.name ? file.name : fileName,
    path,
    masters: Array.isArray(file?.masters)
      ? file.masters.filter(isMaster).flatMap(master => masterRecord(master, []) ?? [])
      : [],
    ...(file?.received === true && { received: true }),
  };
}

export function stencilText(stencil: UserStencil): string {
  const { name, masters, received } = stencil;
  return JSON.stringify({ id: idInFiles(stencil).slice('user:'.length), name, masters, received }, null, 1);
}

/** A path in My Shapes that no file has yet. */
export async function freeStencilPath(host: Bridge, name: string): Promise<string> {
  const { myShapes, platform } = await host.info();
  await host.mkdir(myShapes);
  const start = `${myShapes}${platform === 'win32' ? '\\' : '/'}${asFileName(name)}`;
  let path = start + STENCIL_EXTENSION;
  for (let number = 2; await host.exists(path); number++) path = `${start} (${number})${STENCIL_EXTENSION}`;
  return path;
}
