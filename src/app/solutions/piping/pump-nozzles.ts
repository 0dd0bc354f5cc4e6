import { pointRules } from '../../core/registries/rules.ts';

/** Machines whose delivery nozzle stands out from their casing. */
const WITH_NOZZLE = /^pid\.(centPump|blower)$/;
/** The connection points where it begins, at the top, and where it ends. */
const NOZZLE = [0, 4];

/** What may come to a pump anywhere doesn't come to the nozzle where it delivers. */
pointRules.push(
  (_, { conn }, pump, point) =>
    !NOZZLE.includes(point) || !WITH_NOZZLE.test(pump.master ?? '') || conn?.begin?.shape === pump.id,
);
