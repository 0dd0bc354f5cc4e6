import { pointRules } from '../../core/registries/rules.ts';

/** Machines whose delivery nozzle stands out from their casing, as the connection point that follows on those of the sides. */
const WITH_NOZZLE = /^pid\.(centPump|blower)$/;
const DELIVERY = 4;

/** What may come to a pump anywhere doesn't come to the nozzle where it delivers. */
pointRules.push(
  (_, { conn }, pump, point) =>
    point !== DELIVERY || !WITH_NOZZLE.test(pump.master ?? '') || conn?.begin?.shape === pump.id,
);
