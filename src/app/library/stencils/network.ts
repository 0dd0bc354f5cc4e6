import type { Master } from '../../core/types/index.ts';
import { computers, freeStandingRackEquipment as freeRack, networkDevices, servers } from './network/equipment.ts';
import { networkAndPeripherals } from './network/peripherals.ts';
import { directoryObjects, networkLocations } from './network/places.ts';
import { networkSymbols } from './network/symbols.ts';
import type { StencilMasters } from './order.ts';

/** A cable ends at its devices: without one, those at the far ends of its cables have none. */
const devices = (masters: () => Master[]) => () =>
  masters().map(master => (master.kind === 'line' ? master : { ...master, passes: false }));

/** Network and Peripherals, Servers, devices, computers, locations, symbols, free-standing racks and directory objects. */
export const networkStencils: StencilMasters = {
  network: devices(networkAndPeripherals),
  servers: devices(servers),
  networkDevices: devices(networkDevices),
  computers: devices(computers),
  networkLocations: devices(networkLocations),
  networkSymbols: devices(networkSymbols),
  freeRack: devices(freeRack),
  directory: directoryObjects,
};
