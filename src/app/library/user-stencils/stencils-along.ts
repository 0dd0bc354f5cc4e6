import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isStateOf } from '../../core/model/keep-master.ts';
import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { userStencilsLoaded } from './my-shapes.ts';
import { idInFiles } from './stencil-file.ts';
import { type UserStencil, userStencil, userStencils } from './user-stencil.ts';

/** The stencils that are open, which a saved drawing or template opens again, and what those of the user's own are called. */
export function stencilsAlong(): Pick<Doc, 'stencils' | 'stencilNames'> {
  const { stencils } = store;
  const own = new Map(stencils.flatMap(id => userStencil(id) ?? []).map(stencil => [stencil.id, stencil]));
  const saved = (id: string) => (own.has(id) ? idInFiles(own.get(id)!) : id);
  return {
    stencils: stencils.map(saved),
    ...(own.size > 0 && { stencilNames: Object.fromEntries([...own].map(([id, { name }]) => [saved(id), name])) }),
  };
}

/** Names that stencils get by themselves: two of them needn't be the same. */
const GIVEN_NAME = /^(Favorites|My Stencil|Stencil\d*)$/;

/**
 * Names the stencils of somebody's own that a drawing was saved with and that this computer lacks. One that has another id
 * here is known by its name, and where somebody hasn't chosen that, by the shapes that the drawing has from it.
 */
export async function nameLackingStencils({ stencilNames = {}, masters }: Doc): Promise<void> {
  if (Object.keys(stencilNames).length === 0) return;
  await userStencilsLoaded();
  const used = Object.keys(masters);
  const isUsed = (stencil: UserStencil) => stencil.masters.some(({ id }) => used.some(own => isStateOf(own, id)));
  const lacking = Object.keys(stencilNames).filter(id => {
    if (userStencil(id)) return false;
    const named = userStencils().filter(({ name }) => name === stencilNames[id]);
    const same =
      userStencils().find(stencil => idInFiles(stencil) === id) ??
      named.find(isUsed) ??
      named.find(({ name }) => !GIVEN_NAME.test(name));
    if (!same) return true;
    store.set('stencils', [...new Set(store.stencils.map(open => (open === id ? same.id : open)))]);
    if (store.activeStencil === id) store.set('activeStencil', same.id);
    return false;
  });
  if (lacking.length === 0) return;
  store.set(
    'stencils',
    store.stencils.filter(id => !lacking.includes(id)),
  );
  const names = lacking.map(id => `"${stencilNames[id]}"`).join(', ');
  const made = `This drawing was made with ${lacking.length === 1 ? 'a stencil' : 'stencils'} that this computer lacks: ${names}.`;
  const hasOwn = used.some(id => !builtinMaster(id));
  store.showToast(hasOwn ? `${made} The shapes that it uses are in the Document Stencil.` : made);
}
