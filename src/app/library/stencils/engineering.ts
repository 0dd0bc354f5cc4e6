/*
 * Gathers the engineering stencils into one table of functions that make their masters, and
 * registers at load which of their connectors count as pipes or as relations. The table calls none
 * of its functions, so a stencil in it is built when some user of the table asks for it. The
 * registrations go by master id, so an id renamed in a stencil's own module has to be renamed here
 * too where it is spelled out.
 */
import { pipes } from '../../core/registries/pair-lines.ts';
import { relationRules } from '../../core/registries/rules.ts';
import { basicElectrical } from './engineering/basic-electrical.ts';
import { fluidPower } from './engineering/fluid-power.ts';
import { geometricTolerances } from './engineering/gdt.ts';
import { integratedCircuits } from './engineering/integrated-circuits.ts';
import { analogAndDigitalLogic } from './engineering/logic.ts';
import { fasteners, springsAndBearings } from './engineering/mechanics.ts';
import { processEquipment } from './engineering/process-equipment.ts';
import { instruments, pipelines } from './engineering/process-lines.ts';
import { valvesAndFittings } from './engineering/process-valves.ts';
import { rotatingEquipment } from './engineering/rotating.ts';
import { semiconductorsAndTubes } from './engineering/semiconductors.ts';
import { switchesAndRelays } from './engineering/switches.ts';
import { terminalsAndConnectors } from './engineering/terminals.ts';
import { titleBlocks } from './engineering/title-blocks.ts';
import { transmissionPaths } from './engineering/transmission-paths.ts';
import { weldingSymbols } from './engineering/welding.ts';
import { transformersAndWindings } from './engineering/windings.ts';
import type { StencilMasters } from './order.ts';

// Both lists are built once here for their ids alone. Filtering by kind keeps valves, pumps and
// instruments out, and a line added to either stencil later is registered without a change here.
for (const { id, kind } of [...pipelines(), ...fluidPower()]) if (kind === 'line') pipes.add(id);
// These three are named one by one, giving ids such as path.fiber; other transmission paths are
// not added here.
for (const cable of ['shielded', 'fiber', 'coaxLine']) pipes.add(`path.${cable}`);

// A signal is for one receiver, such as the drive of a valve.
relationRules.push(master => /^pidl\.(?:electric|pneumatic|hydraulic|capillary|software|mechanical)$/.test(master));

/** Basic Electrical and all Engineering stencils from Analog and Digital Logic to Pipelines. */
export const engineeringStencils: StencilMasters = {
  electrical: basicElectrical,
  logic: analogAndDigitalLogic,
  icComponents: integratedCircuits,
  terminals: terminalsAndConnectors,
  transmissionPaths,
  switchesRelays: switchesAndRelays,
  transformers: transformersAndWindings,
  rotating: rotatingEquipment,
  semiconductors: semiconductorsAndTubes,
  fluidPower,
  fasteners,
  springsBearings: springsAndBearings,
  welding: weldingSymbols,
  gdt: geometricTolerances,
  titleBlocks,
  processEquipment,
  processValves: valvesAndFittings,
  processInstruments: instruments,
  processPipelines: pipelines,
};
