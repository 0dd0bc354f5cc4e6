import { takesPart } from '../model/layers.ts';
import { isScenery } from '../model/scenery.ts';
import type { Page, Shape } from '../types/index.ts';
import { holdersOf, masterIdOf, processOf } from './steps.ts';

/** Whether a shape is a pool, a lane or a chart of lanes. */
export const isSwimlane = ({ cont }: Shape): boolean => cont?.kind === 'swimlane' || cont?.kind === 'cff';

/** The lanes and pools that a shape is in, from the inside out. */
export const lanesAround = (page: Page, shape: Shape): Shape[] => [...holdersOf(page, shape)].filter(isSwimlane);

export interface Pools {
  /** The outermost ones. Lanes of files may have no pool around them. */
  pools: readonly Shape[];
  /** The pool that a shape is in, or that it is itself. */
  poolOf(shape: Shape): Shape | undefined;
}

const kept = new WeakMap<Page, Pools>();

/** The pools of a plain page. */
export function poolsOf(page: Page): Pools {
  let found = kept.get(page);
  if (!found) {
    found = readPools(page);
    kept.set(page, found);
  }
  return found;
}

function readPools(page: Page): Pools {
  const outermost = (shape: Shape) => lanesAround(page, shape).at(-1);
  const pools = Object.values(page.shapes).filter(
    shape =>
      isSwimlane(shape) &&
      takesPart(page, shape) &&
      !isScenery(shape) &&
      !outermost(shape) &&
      shape.user?.bpmnElement !== 'lane',
  );
  const [only] = pools.length === 1 ? pools : [];
  // What lies beside the only pool with steps is meant to be in it.
  const home = only && processOf(page).steps.some(step => outermost(step) === only) ? only : undefined;
  const poolOf = (shape: Shape) => {
    const around = outermost(shape) ?? (isSwimlane(shape) ? shape : undefined);
    if (around) return pools.includes(around) ? around : undefined;
    return home;
  };
  return { pools, poolOf };
}

/** The masters that flows are drawn with, within a pool. */
export const SEQUENCE_FLOWS: ReadonlySet<string> = new Set(['conn.dynamic', 'bpmn.sequence']);
export const MESSAGE_FLOW = 'bpmn.messageFlow';

/** Data and notes are no part of the flow. */
const BESIDE_FLOW = /^bpmn\.(?:dataObject|dataStore|message|group)$|annotation$/;

/** Whether what leads from one shape to another is a message: nothing else goes between the pools of business processes. */
export function isBetweenPools(page: Page, from: Shape, to: Shape): boolean {
  const { poolOf } = poolsOf(page);
  const pools = [from, to].map(poolOf);
  return (
    pools[0] !== pools[1] &&
    pools.some(pool => pool && masterIdOf(pool) === 'bpmn.pool') &&
    ![from, to].some(end => BESIDE_FLOW.test(masterIdOf(end)))
  );
}
