// The drawing procedures that masters name.
import '../../generators/index.ts';
import { stencilSource } from '../../core/registries/stencils.ts';
import type { Master, Stencil } from '../../core/types/index.ts';
import { businessStencils } from './business.ts';
import { causeAndEffectStencils } from './cause-and-effect.ts';
import { databaseStencils } from './database.ts';
import { dimensioningStencils } from './dimensioning.ts';
import { engineeringStencils } from './engineering.ts';
import { floorPlanStencils } from './floor-plans.ts';
import { flowchartStencils } from './flowchart.ts';
import { generalStencils } from './general.ts';
import { iconStencils } from './icons.ts';
import { mapStencils } from './maps.ts';
import { networkStencils } from './network.ts';
import { STENCIL_ORDER, type StencilId, type StencilMasters } from './order.ts';
import { PREFIXES } from './prefixes.ts';
import { processMethodStencils } from './process-methods.ts';
import { rackStencils } from './rack.ts';
import { scheduleStencils } from './schedule.ts';
import { softwareStencils } from './software.ts';
import { umlStencils } from './uml.ts';
import { wireframeStencils } from './wireframe.ts';

/**
 * Stencil ids mapped to the functions that make their masters. If two records held the same id,
 * the later spread would win without an error. The order here has no effect on the order of the
 * stencils, which follows the rows below.
 */
const MASTERS: StencilMasters = {
  ...businessStencils,
  ...causeAndEffectStencils,
  ...databaseStencils,
  ...dimensioningStencils,
  ...engineeringStencils,
  ...floorPlanStencils,
  ...flowchartStencils,
  ...generalStencils,
  ...iconStencils,
  ...mapStencils,
  ...networkStencils,
  ...processMethodStencils,
  ...rackStencils,
  ...scheduleStencils,
  ...softwareStencils,
  ...umlStencils,
  ...wireframeStencils,
};

/**
 * Gives the rows one tuple type with an optional fourth entry, so the description can be
 * destructured from rows that have none.
 */
const ROWS: readonly (readonly [id: StencilId, name: string, category: string, desc?: string])[] = STENCIL_ORDER;

/** Its masters are made when somebody first asks for them; those with sample dates take the date of that moment. */
function stencil(about: Omit<Stencil, 'masters'>, make: () => Master[]): Stencil {
  // Cache of this one stencil, empty until the first read.
  let masters: Master[] | undefined;
  return {
    ...about,
    // Later reads return the same array. Object.assign writes into the made masters themselves, so
    // `make` should hand over objects that no other stencil holds. A master that already names a
    // stencil keeps it; an empty name is replaced. Spreading the stencil object reads this getter
    // and so builds the masters at once.
    get masters() {
      masters ??= make().map(master => Object.assign(master, { stencil: master.stencil || about.id }));
      return masters;
    },
  };
}

// Importing this module installs the source. Each call gives new stencil objects with empty
// caches, without making any masters yet.
stencilSource.make = () =>
  ROWS.flatMap(([id, name, category, desc]) => {
    // A row whose id has no maker yields an empty list, which flatMap drops. Without an entry in
    // PREFIXES the id itself serves: `roads` would give "roads.".
    const make = MASTERS[id];
    const prefix = `${PREFIXES[id] ?? id}.`;
    return make ? [stencil({ id, name, category, prefix, ...(desc && { desc }) }, make)] : [];
  });
