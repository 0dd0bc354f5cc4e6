/*
 * Sorts the shapes of a page into the steps, flows, pools, lanes, notes and groups of a BPMN file,
 * and puts into words what the file will lack. writtenOf reads a page once and keeps the result;
 * pagesLeftOut and lossOf build on it. The reading goes in a fixed order: connectors are joined to
 * their ends first, the element of a step then depends on what leads to and from it, and the
 * element of a flow depends on the steps at its ends.
 */
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { isForeground } from '../../core/pages/page-list.ts';
import { edgeEvents, isActivity } from '../../core/process/edge-events.ts';
import { isSwimlane, lanesAround, poolsOf } from '../../core/process/pools.ts';
import { masterIdOf, processOf } from '../../core/process/steps.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import { counted, countKinds, type Kind } from './count-kinds.ts';
import { carriesData, elementOfStep, givesData, isData, takesData } from './elements.ts';
import { hasOtherParts } from './kept-parts.ts';

export type FlowElement =
  'sequenceFlow' | 'messageFlow' | 'association' | 'dataInputAssociation' | 'dataOutputAssociation';

/** A connector as a file says it. */
export interface Flow {
  line: Shape;
  from: Shape;
  to: Shape;
  element: FlowElement;
}

/** A step with the name of its element. */
export interface Step {
  shape: Shape;
  element: string;
  /** The activity on whose edge an event stands. */
  host?: Shape;
}

/** What of a plain page a BPMN file holds. */
export interface Written {
  steps: readonly Step[];
  /** In the order in which they were drawn. */
  flows: readonly Flow[];
  /** Pools and charts of lanes. */
  pools: readonly Shape[];
  lanes: readonly Shape[];
  notes: readonly Shape[];
  /** Frames around steps that belong together. */
  groups: readonly Shape[];
  /** The lane or pool next around a shape. */
  laneOf(shape: Shape): Shape | undefined;
  /** The pool that a shape is in, or that it is itself. */
  poolOf(shape: Shape): Shape | undefined;
}

const isOf = (master: RegExp) => (shape: Shape) => master.test(masterIdOf(shape));
const isNote = isOf(/annotation$/);
const isGroup = isOf(/^bpmn\.group$/);
const isAssociation = isOf(/^bpmn\.association$/);
const isMessageFlow = isOf(/^bpmn\.messageFlow$/);

/**
 * The key is the page object itself, so changes made within the same object after the first
 * reading aren't seen. The result holds the page's own shapes, which are compared by identity.
 */
const kept = new WeakMap<Page, Written>();

export function writtenOf(page: Page): Written {
  let written = kept.get(page);
  if (!written) {
    written = readPage(page);
    kept.set(page, written);
  }
  return written;
}

function readPage(page: Page): Written {
  const shapes = Object.values(page.shapes).filter(shape => takesPart(page, shape) && !isScenery(shape));
  const { steps: drawn, at } = processOf(page);
  // An envelope on its own is no activity.
  const shown = drawn.filter(step => masterIdOf(step) !== 'bpmn.message');
  const swimlanes = shapes.filter(isSwimlane);
  const notes = shapes.filter(isNote);

  // Only these can be ends of a flow. An envelope isn't among them, so a connector that ends at
  // one counts as not in the file.
  const ends = new Set([...shown, ...swimlanes, ...notes]);
  const endAt = (end: ConnEnd | undefined): Shape | undefined => {
    // The lookup of the process goes first; only where it gives nothing does the shape that the
    // end names itself count.
    const shape = at(end) ?? page.shapes[end?.shape ?? ''];
    return shape && ends.has(shape) ? shape : undefined;
  };
  const joined = shapes.flatMap(line => {
    const [from, to] = [endAt(line.conn?.begin), endAt(line.conn?.end)];
    // A connector with a loose end, or an end at some other shape, is dropped here and later
    // reported by lossOf.
    return line.kind === 'line' && from && to ? { line, from, to } : [];
  });
  const hosts = new Map(shown.filter(isActivity).flatMap(host => edgeEvents(page, host).map(event => [event, host])));
  // Associations and connectors to notes say nothing about the order of steps, so they don't count
  // as leading to or from one.
  const flowing = joined.filter(({ line, from, to }) => !isAssociation(line) && !isNote(from) && !isNote(to));
  const [sources, targets] = [new Set(flowing.map(({ from }) => from)), new Set(flowing.map(({ to }) => to))];
  const steps = shown.map((shape): Step => {
    // Nothing leads to an event on an edge.
    const host = targets.has(shape) ? undefined : hosts.get(shape);
    // An event on an edge that something leads to has lost its host above and is treated like any
    // other step.
    const element = host ? 'boundaryEvent' : elementOfStep(shape, targets.has(shape), sources.has(shape));
    return { shape, element, ...(host && { host }) };
  });

  const data = new Set(steps.flatMap(({ shape, element }) => (isData(element) ? shape : [])));
  const { pools, poolOf } = poolsOf(page);
  const elements = new Map(steps.map(({ shape, element }) => [shape, element]));
  const elementOf = ({ line, from, to }: (typeof joined)[number]): FlowElement => {
    // A data association needs data at exactly one end and a step at the other that can take or
    // give them. Whatever fails this falls through to association below, as does a connector
    // between two data shapes.
    if (carriesData(line) && data.has(from) !== data.has(to)) {
      if (data.has(from) && takesData(elements.get(to) ?? '')) return 'dataInputAssociation';
      if (data.has(to) && givesData(elements.get(from) ?? '')) return 'dataOutputAssociation';
    }
    if (isAssociation(line) || [from, to].some(end => isNote(end) || data.has(end))) return 'association';
    // The position decides, not the way the connector is drawn: between a step in a pool and one
    // in none it is a message flow, and within one pool a sequence flow, even if drawn as a
    // message flow.
    return isSwimlane(from) || isSwimlane(to) || poolOf(from) !== poolOf(to) ? 'messageFlow' : 'sequenceFlow';
  };
  return {
    steps,
    flows: joined.map(flow => ({ ...flow, element: elementOf(flow) })),
    pools,
    lanes: swimlanes.filter(shape => !pools.includes(shape)),
    notes,
    groups: shapes.filter(isGroup),
    laneOf: shape => lanesAround(page, shape)[0],
    poolOf,
  };
}

/** What files don't hold, by the first kind that fits. */
const KINDS: readonly Kind<Shape>[] = [
  [({ sol }) => sol?.cff === 'phase', 'separator', 'separators'],
  [isOf(/^bpmn\.message$/), 'message', 'messages'],
  [({ kind }) => kind === 'line', 'other connector or line', 'other connectors and lines'],
  [() => true, 'other shape', 'other shapes'],
];

/** Says which other pages have a process of their own, that isn't in the file of one; empty when there is none. */
export function pagesLeftOut(pages: readonly Page[], written: Page): string {
  const names = pages
    .filter(page => page !== written && isForeground(page) && writtenOf(page).steps.length > 0)
    .map(({ name }) => `"${name}"`);
  const [last] = names.slice(-1);
  if (last === undefined) return '';
  if (names.length === 1) return `The page ${last} is not in the file: each page has a file of its own.`;
  // With the names A, B and C this holds A and B, separated by a comma, and the sentence adds C
  // after "and".
  const most = names.slice(0, -1).join(', ');
  return `The pages ${most} and ${last} are not in the file: each page has a file of its own.`;
}

/** What a plain page shows and its BPMN file doesn't hold, or says otherwise; empty when that is nothing. */
export function lossOf(page: Page): string {
  const { steps, flows, pools, lanes, notes, groups } = writtenOf(page);
  const inFile = new Set([
    ...steps.map(({ shape }) => shape),
    ...flows.map(({ line }) => line),
    ...[pools, lanes, notes, groups].flat(),
  ]);
  const lost: Shape[] = [];
  const visit = (ids: readonly string[]) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (!shape || inFile.has(shape) || isScenery(shape) || !takesPart(page, shape)) continue;
      // A plain group is opened and only its contents are judged. A group with a master counts as
      // one lost shape, and what is inside a shape that is in the file isn't visited at all.
      if (shape.kind === 'group' && !shape.master) visit(shape.children ?? []);
      else lost.push(shape);
    }
  };
  visit(page.root);
  const list = countKinds(lost, KINDS);
  const drawnAsMessage = flows.filter(({ line }) => isMessageFlow(line));
  // Message flows that became associations are in neither of these two counts.
  const asSequence = drawnAsMessage.filter(({ element }) => element === 'sequenceFlow').length;
  const asMessage = flows.filter(({ line, element }) => element === 'messageFlow' && !isMessageFlow(line)).length;
  // Each step or flow counts once, however many settings it has lost.
  const others =
    steps.filter(({ shape, element }) => hasOtherParts(shape, element)).length +
    flows.filter(({ line, element }) => hasOtherParts(line, element)).length;
  // Parts that don't apply are false, empty or undefined and are filtered out, so a page that
  // loses nothing gives an empty text.
  return [
    list && `Not in the file: ${list}.`,
    asSequence > 0 &&
      `${counted(asSequence, 'message flow became a sequence flow', 'message flows became sequence flows')}.`,
    others > 0 &&
      `${counted(others, 'step or flow has lost settings', 'steps or flows have lost settings')} of another program, which belong to another kind.`,
    page.user?.bpmnLost && `The file that was opened also had ${page.user.bpmnLost}.`,
    asMessage > 0 &&
      `${counted(asMessage, 'connector between pools became a message flow', 'connectors between pools became message flows')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}
