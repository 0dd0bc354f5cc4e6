import { takesPart } from '../model/layers.ts';
import { allIdsInOrder, descendants } from '../model/tree.ts';
import type { ConnEnd, Page, Shape } from '../types/index.ts';

export const masterIdOf = ({ master }: Pick<Shape, 'master'>): string => master ?? '';

const FAMILIES = /^(?:flow|bpmn|dfd|audit)\./;
const NO_STEPS = /^bpmn\.(?:pool|group)$|annotation$/;

/** Whether a shape is a step of a process by its kind, wherever it is. */
export function isProcessStep(shape: Shape): boolean {
  const master = masterIdOf(shape);
  return shape.kind !== 'line' && !shape.sol?.cff && FAMILIES.test(master) && !NO_STEPS.test(master);
}

/** The steps of a page and how connectors join them. */
export interface Process {
  /** In the page's order, those in groups too. None lies in another. */
  steps: readonly Shape[];
  /** The connectors that begin at a step, by its id, in the order in which they were drawn. */
  outgoing: ReadonlyMap<string, readonly Shape[]>;
  /** Those that end there. */
  incoming: ReadonlyMap<string, readonly Shape[]>;
  /** The step that an end of a connector belongs to. */
  at(end: ConnEnd | undefined): Shape | undefined;
}

const kept = new WeakMap<Page, Process>();

/** The process on a plain page. Hidden shapes are no part of it. */
export function processOf(page: Page): Process {
  let process = kept.get(page);
  if (!process) {
    process = readProcess(page);
    kept.set(page, process);
  }
  return process;
}

function readProcess(page: Page): Process {
  const steps = new Map<string, Shape>();
  const parentOf = ({ parent }: Shape) => (parent === undefined ? undefined : page.shapes[parent]);
  const stepAround = (shape: Shape | undefined) => {
    for (let up = shape; up; up = parentOf(up)) if (steps.has(up.id)) return up;
    return undefined;
  };
  for (const id of allIdsInOrder(page)) {
    const shape = page.shapes[id]!;
    if (isProcessStep(shape) && !stepAround(parentOf(shape)) && takesPart(page, shape)) steps.set(id, shape);
  }

  const at = (end: ConnEnd | undefined) => {
    const shape = end && page.shapes[end.shape];
    const around = stepAround(shape);
    if (around || shape?.kind !== 'group') return around;
    // A step that was grouped with its icon or note is meant by connectors to the group.
    const within = descendants(page, shape.id).filter(id => steps.has(id));
    return within.length === 1 ? steps.get(within[0]!) : undefined;
  };
  return { steps: [...steps.values()], ...connectorMaps(page, at), at };
}

function connectorMaps(page: Page, at: Process['at']): Pick<Process, 'outgoing' | 'incoming'> {
  const outgoing = new Map<string, Shape[]>();
  const incoming = new Map<string, Shape[]>();
  const add = (to: Map<string, Shape[]>, end: ConnEnd | undefined, line: Shape) => {
    const step = at(end);
    if (!step) return;
    const lines = to.get(step.id);
    if (lines) lines.push(line);
    else to.set(step.id, [line]);
  };
  for (const line of Object.values(page.shapes)) {
    if (line.kind !== 'line' || !line.conn || !takesPart(page, line)) continue;
    add(outgoing, line.conn.begin, line);
    add(incoming, line.conn.end, line);
  }
  return { outgoing, incoming };
}

/** The containers and groups that a shape is in, from the inside out. */
export function* holdersOf(page: Page, shape: Shape): Generator<Shape> {
  const seen = new Set<Shape>([shape]);
  for (let at = holderOf(page, shape); at && !seen.has(at); at = holderOf(page, at)) {
    seen.add(at);
    yield at;
  }
}

const holderOf = ({ shapes }: Page, { memberOf, parent }: Shape): Shape | undefined => shapes[memberOf ?? parent ?? ''];

/** The swimlane that a shape is in, also when groups or other containers lie between them. */
export function laneAround(page: Page, shape: Shape): Shape | undefined {
  for (const holder of holdersOf(page, shape)) if (holder.cont?.kind === 'swimlane') return holder;
  return undefined;
}
