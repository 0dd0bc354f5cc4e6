import type { Master } from '../../core/types/index.ts';

/** A stencil of the user's own, one of My Shapes. */
export interface UserStencil {
  /** "user:" and the id in its file. */
  id: string;
  name: string;
  path: string;
  masters: Master[];
}

let loaded: UserStencil[] = [];

/** The user's stencils as far as they are loaded. */
export const userStencils = (): UserStencil[] => loaded;

export function setUserStencils(stencils: UserStencil[]): void {
  loaded = stencils;
}
