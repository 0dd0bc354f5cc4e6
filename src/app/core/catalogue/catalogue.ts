import { stencilSource } from '../registries/stencils.ts';
import type { Master, Stencil } from '../types/index.ts';

/** The categories of stencils in the order in which they are shown. */
export const CATEGORIES = [
  'General',
  'Flowchart',
  'Business',
  'Schedule',
  'Network',
  'Software and Database',
  'Maps and Floor Plans',
  'Engineering',
  'Icons',
];

let stencils: readonly Stencil[] | undefined;

/** The built-in stencils in catalogue order. */
export const allStencils = (): readonly Stencil[] => {
  stencils ??= stencilSource.make();
  return stencils;
};

interface Index {
  masters: Map<string, Master>;
  /** Ids of stencils by master id. */
  stencilIds: Map<string, string>;
}

let index: Index | undefined;

/** Built on first use: it needs the masters of every stencil. */
function masterIndex(): Index {
  if (index) return index;
  index = { masters: new Map(), stencilIds: new Map() };
  for (const stencil of allStencils()) {
    for (const master of stencil.masters) {
      index.masters.set(master.id, master);
      // A stencil may also show masters of another one.
      index.stencilIds.set(master.id, master.stencil ?? stencil.id);
    }
  }
  return index;
}

/** The built-in masters by id. An id that two stencils hold gives the master of the later one. */
export const allMasters = (): ReadonlyMap<string, Master> => masterIndex().masters;

export const builtinMaster = (id: string): Master | undefined => masterIndex().masters.get(id);

export const stencilById = (id: string): Stencil | undefined => allStencils().find(stencil => stencil.id === id);

/** The id of the built-in stencil that holds a master. */
export const stencilOfMaster = (id: string): string | undefined => masterIndex().stencilIds.get(id);
