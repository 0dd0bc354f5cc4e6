import type { Master } from '../../core/types/index.ts';

/** A stencil of the user's own, one of My Shapes. Every change of it makes a new record. */
export interface UserStencil {
  /** "user:" and the id in its file. */
  readonly id: string;
  readonly name: string;
  readonly path: string;
  readonly masters: readonly Master[];
  /** Whether it is as it came from a file of somebody else's; what is changed here ends that. */
  readonly received?: boolean;
}

let loaded: readonly UserStencil[] = [];

/** The user's stencils as far as they are loaded. */
export const userStencils = (): readonly UserStencil[] => loaded;

export const userStencil = (id: string): UserStencil | undefined => loaded.find(stencil => stencil.id === id);

export function setUserStencils(stencils: readonly UserStencil[]): void {
  loaded = stencils;
}
