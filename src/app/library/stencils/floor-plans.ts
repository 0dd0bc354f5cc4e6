/*
 * Gathers the plan stencils under their ids and prepares the masters of those that show real
 * things. Each entry stays a function, so its masters are built when it is called; they then pass
 * through atScale and standingAlone in this order. Electrical, plumbing and security plans have no
 * entry in SCALES, so atScale hands their masters on as they are. Landmarks and transit maps take
 * neither step.
 */
import type { Master } from '../../core/types/index.ts';
import type { StencilMasters } from './order.ts';
import { appliances } from './plans/appliances.ts';
import { bathAndKitchen } from './plans/bath-and-kitchen.ts';
import { buildingCore } from './plans/building-core.ts';
import { cabinets } from './plans/cabinets.ts';
import { cubicles } from './plans/cubicles.ts';
import { electricalAndTelecom } from './plans/electrical.ts';
import { furniture } from './plans/furniture.ts';
import { gardenAccessories } from './plans/garden.ts';
import { hvacEquipment } from './plans/hvac.ts';
import { landmarks } from './plans/landmarks.ts';
import { officeFurniture } from './plans/office.ts';
import { officeEquipment } from './plans/office-equipment.ts';
import { parkingAndRoads } from './plans/parking-and-roads.ts';
import { planting } from './plans/planting.ts';
import { plumbingAndPiping } from './plans/plumbing.ts';
import { reflectedCeiling } from './plans/reflected-ceiling.ts';
import { securityAndAccess } from './plans/security.ts';
import { shopFloor } from './plans/shop-floor.ts';
import { sitePlanAndMaps } from './plans/site.ts';
import { siteAccessories } from './plans/site-accessories.ts';
import { sportFields } from './plans/sport-fields.ts';
import { metroAndTransportation } from './plans/transit.ts';
import { vehicles } from './plans/vehicles.ts';
import { wallsDoorsAndWindows } from './plans/walls.ts';
import { standingAlone } from './standing-alone.ts';

/** Walls, office furniture, site plans and all other plans of floors, sites and sport fields. */
const plans: StencilMasters = {
  walls: wallsDoorsAndWindows,
  office: officeFurniture,
  site: sitePlanAndMaps,
  appliances,
  bathKitchen: bathAndKitchen,
  cabinets,
  homeFurniture: furniture,
  garden: gardenAccessories,
  planting,
  buildingCore,
  electricalPlan: electricalAndTelecom,
  plumbing: plumbingAndPiping,
  hvac: hvacEquipment,
  reflectedCeiling,
  securityAccess: securityAndAccess,
  cubicles,
  officeEquipment,
  shopFloor,
  vehicles,
  parkingRoads: parkingAndRoads,
  siteAccessories,
  sportFields,
};

/** What the stencils of real things are drawn for: rooms at 1:48, sites at 1:120. The others hold symbols. */
const SCALES: Partial<Record<keyof typeof plans, number>> = {
  walls: 48,
  office: 48,
  appliances: 48,
  bathKitchen: 48,
  cabinets: 48,
  homeFurniture: 48,
  buildingCore: 48,
  reflectedCeiling: 48,
  cubicles: 48,
  officeEquipment: 48,
  shopFloor: 48,
  hvac: 48,
  site: 120,
  garden: 120,
  planting: 120,
  vehicles: 120,
  parkingRoads: 120,
  siteAccessories: 120,
  sportFields: 120,
};

/** Symbols among the real things. */
const ON_PAPER =
  /^(?:site\.(?:north|pin|compass)|hvac\.(?:damper|fireDamper|thermostat|humidistat|sensor)|rcp\.(?:sprinkler|smoke|speaker|exitSign))$/;

/** Things that are turned as they stand in a room go on being read; rooms, doors and lines have rules of their own. */
const readable = ({ kind, sol, cont, beh }: Master): Pick<Master, 'beh'> =>
  kind === 'shape' && !(sol?.wallRoom || sol?.space || sol?.opening || cont) ? { beh: { ...beh, upright: true } } : {};

/**
 * A master is changed only if its stencil has a scale and its id isn't in ON_PAPER; otherwise the
 * same object is returned. So hvac.damper stays without a scale of its own from here, while other
 * masters of that stencil get 48. Changed masters are copies, and readable comes last so that its
 * beh, which keeps the earlier settings and adds upright, replaces the one from the spread. A new
 * symbol in a scaled stencil has to be added to ON_PAPER, or it will be scaled like furniture.
 */
const atScale = (masters: readonly Master[], scale: number | undefined): Master[] =>
  masters.map(master => (scale && !ON_PAPER.test(master.id) ? { ...master, scale, ...readable(master) } : master));

/** All plans; landmarks and transit maps. */
export const floorPlanStencils: StencilMasters = {
  ...Object.fromEntries(
    Object.entries(plans).map(([id, masters]) => [
      id,
      () => standingAlone(atScale(masters!(), SCALES[id as keyof typeof plans])),
    ]),
  ),
  landmarks,
  transportation: metroAndTransportation,
};
