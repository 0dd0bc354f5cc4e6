import { takesPart } from '../../core/model/layers.ts';
import { masterIdOf, processOf } from '../../core/process/steps.ts';
import { isScenery } from '../../core/recalc/placing.ts';
import type { Page, Shape } from '../../core/types/index.ts';

export interface Flow {
  line: Shape;
  from: Shape;
  to: Shape;
}

/** What of a plain page a BPMN file holds. */
export interface Written {
  steps: readonly Shape[];
  /** In the order in which they were drawn. */
  flows: readonly Flow[];
}

export function writtenOf(page: Page): Written {
  const { steps, at } = processOf(page);
  // An envelope on its own is no activity.
  const written = steps.filter(step => masterIdOf(step) !== 'bpmn.message');
  const isWritten = new Set(written);
  const flows = Object.values(page.shapes).flatMap(line => {
    const [from, to] = [at(line.conn?.begin), at(line.conn?.end)];
    if (line.kind !== 'line' || !from || !to || masterIdOf(line) === 'bpmn.association') return [];
    return isWritten.has(from) && isWritten.has(to) && takesPart(page, line) ? { line, from, to } : [];
  });
  return { steps: written, flows };
}

const isLane = ({ sol, cont }: Shape) => sol?.cff !== undefined || cont?.kind === 'swimlane';
const isOf = (master: RegExp) => (shape: Shape) => master.test(masterIdOf(shape));

/** What files don't hold, by the first kind that fits. */
const KINDS: readonly (readonly [is: (shape: Shape) => boolean, one: string, many: string])[] = [
  [isLane, 'pool or lane', 'pools and lanes'],
  [isOf(/^bpmn\.group$/), 'group', 'groups'],
  [isOf(/annotation$/), 'note', 'notes'],
  [isOf(/^bpmn\.message$/), 'message', 'messages'],
  [isOf(/^bpmn\.messageFlow$/), 'message flow', 'message flows'],
  [isOf(/^bpmn\.association$/), 'association', 'associations'],
  [({ kind }) => kind === 'line', 'other connector or line', 'other connectors and lines'],
  [() => true, 'other shape', 'other shapes'],
];

const counted = (count: number, one: string, many: string): string => `${count} ${count === 1 ? one : many}`;

/** What a plain page shows and its BPMN file doesn't hold, or says otherwise; empty when that is nothing. */
export function lossOf(page: Page): string {
  const { steps, flows } = writtenOf(page);
  const inFile = new Set([...steps, ...flows.map(({ line }) => line)]);
  const lost: Shape[] = [];
  const visit = (ids: readonly string[]) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape || inFile.has(shape) || isScenery(shape) || !takesPart(page, shape)) continue;
      if (shape.kind === 'group' && !shape.master) visit(shape.children ?? []);
      // The frame around lanes says nothing that they don't.
      else if (shape.sol?.cff !== 'frame') lost.push(shape);
    }
  };
  visit(page.root);
  const kinds = lost.map(shape => KINDS.findIndex(([is]) => is(shape)));
  const list = KINDS.flatMap(([, one, many], at) => {
    const count = kinds.filter(kind => kind === at).length;
    return count ? counted(count, one, many) : [];
  });
  const messages = flows.filter(({ line }) => masterIdOf(line) === 'bpmn.messageFlow').length;
  return [
    list.length > 0 && `Not in the file: ${list.join(', ')}.`,
    messages > 0 &&
      `${counted(messages, 'message flow became a sequence flow', 'message flows became sequence flows')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}
