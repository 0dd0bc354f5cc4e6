import { computers, freeStandingRackEquipment as freeRack, networkDevices, servers } from './network/equipment.ts';
import { networkAndPeripherals } from './network/peripherals.ts';
import { directoryObjects, networkLocations } from './network/places.ts';
import { networkSymbols } from './network/symbols.ts';
import type { StencilMasters } from './order.ts';

/** Network and Peripherals, Servers, devices, computers, locations, symbols, free-standing racks and directory objects. */
export const networkStencils: StencilMasters = {
  network: networkAndPeripherals,
  servers,
  networkDevices,
  computers,
  networkLocations,
  networkSymbols,
  freeRack,
  directory: directoryObjects,
};
