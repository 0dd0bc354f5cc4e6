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

interface Catalogue {
  stencils: Stencil[];
  masters: Map<string, Master>;
  /** Ids of stencils by master id. */
  stencilIds: Map<string, string>;
}

let built: Catalogue | undefined;

/** Built on first use; masters with sample dates take the date of that moment. */
function catalogue(): Catalogue {
  if (built) return built;
  const stencils = stencilSource.make();
  const masters = new Map<string, Master>();
  const stencilIds = new Map<string, string>();
  for (const stencil of stencils) {
    for (const master of stencil.masters) {
      masters.set(master.id, master);
      stencilIds.set(master.id, stencil.id);
      master.stencil ||= stencil.id;
    }
  }
  built = { stencils, masters, stencilIds };
  return built;
}

/** The built-in stencils in catalogue order. */
export const allStencils = (): readonly Stencil[] => catalogue().stencils;

/** The built-in masters by id. An id that two stencils hold gives the master of the later one. */
export const allMasters = (): ReadonlyMap<string, Master> => catalogue().masters;

export const builtinMaster = (id: string): Master | undefined => catalogue().masters.get(id);

export const stencilById = (id: string): Stencil | undefined => catalogue().stencils.find(stencil => stencil.id === id);

/** The id of the built-in stencil that holds a master. */
export const stencilOfMaster = (id: string): string | undefined => catalogue().stencilIds.get(id);
