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

/** The masters of the stencils that were searched so far. */
const masters = new Map<string, Master>();
let unsearched: readonly Stencil[] | undefined;

/**
 * The built-in master with an id; of an id that two stencils hold, that of the later one. To make all masters takes
 * longer than to open a window, so only stencils are searched whose masters' ids begin like this one.
 */
export function builtinMaster(id: string): Master | undefined {
  const known = masters.get(id);
  if (known) return known;
  unsearched ??= allStencils();
  const alike = unsearched.filter(({ prefix = '' }) => id.startsWith(prefix));
  if (!alike.length) return undefined;
  unsearched = unsearched.filter(stencil => !alike.includes(stencil));
  for (const stencil of alike) for (const master of stencil.masters) masters.set(master.id, master);
  return masters.get(id);
}

export const stencilById = (id: string): Stencil | undefined => allStencils().find(stencil => stencil.id === id);
