/*
 * Turns what was read from a page into the text of BPMN elements. The constructor of ProcessWriter
 * sorts steps, flows and artifacts into contents, keyed by the id of the process, activity or
 * collaboration they will stand in; collaboration() and processes() then turn that map into text.
 * Having an entry in contents also decides whether a process is written and whether pools and call
 * activities refer to it, so the sorting has to be finished first.
 */
import { plainTextOf } from '../../core/model/rich-text.ts';
import { holdersOf } from '../../core/process/steps.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { dashedAttribute, directionOf, isData } from './elements.ts';
import { definitionOf } from './event-marks.ts';
import { type KeptParts, keptParts } from './kept-parts.ts';
import { tag } from './tag.ts';
import type { Flow, Step, Written } from './written.ts';

export const COLLABORATION = 'Collaboration_1';
/** The process of all that is in no pool. */
export const LOOSE = 'Process_1';

/**
 * One shape can need several ids, so each use has its own prefix: a pool with id 7 gives Element_7
 * for its participant and Process_7 for its process.
 */
export const nodeId = ({ id }: Shape): string => `Element_${id}`;
export const flowId = ({ id }: Shape): string => `Flow_${id}`;
const processId = ({ id }: Shape): string => `Process_${id}`;
const valueId = ({ id }: Shape): string => `Value_${id}`;

/** Where the steps in an activity stand. One that calls another process has them there. */
const insideId = ({ shape, element }: Step): string => (element === 'callActivity' ? processId : nodeId)(shape);

function flowElement({ line, from, to, element }: Flow): string {
  const { attributes, first, last } = keptParts(line, element);
  // Later keys win, so the ids made here replace whatever the kept attributes bring along. A
  // connector without text gets no name, as tag leaves out undefined.
  const said = {
    ...attributes,
    id: flowId(line),
    sourceRef: nodeId(from),
    targetRef: nodeId(to),
    // Associations have no names.
    ...(element === 'association' ? directionOf(line) : { name: plainTextOf(line) || undefined }),
  };
  return tag(`bpmn:${element}`, said, [...first, ...last]);
}

const isDataFlow = ({ element }: Flow): boolean => element.startsWith('data');

/** What goes into a step gets a place there. */
const inputId = ({ id }: Shape): string => `Input_${id}`;

/** What data go into a step and come out of it. */
function dataOf(shape: Shape, flows: readonly Flow[]): string[] {
  const inputs = flows.filter(({ element, to }) => element === 'dataInputAssociation' && to === shape);
  const outputs = flows.filter(({ element, from }) => element === 'dataOutputAssociation' && from === shape);
  // All inputs share one property as their target: two inputs give one property and two
  // associations that point to it.
  return [
    ...(inputs.length > 0 ? [tag('bpmn:property', { id: inputId(shape), name: 'Input' })] : []),
    ...inputs.map(({ line, from, element }) =>
      tag(`bpmn:${element}`, { id: flowId(line) }, [
        tag('bpmn:sourceRef', {}, nodeId(from)),
        tag('bpmn:targetRef', {}, inputId(shape)),
      ]),
    ),
    ...outputs.map(({ line, to, element }) =>
      tag(`bpmn:${element}`, { id: flowId(line) }, [tag('bpmn:targetRef', {}, nodeId(to))]),
    ),
  ];
}

/** What an event waits for or sends: as the file said it, if the drawing still shows that. */
function marksOf(shape: Shape, { marks, shownMark }: KeptParts): readonly string[] {
  // Kept marks hold only as long as the shape still shows the same definition. If that has
  // changed, a bare element for the new one replaces them.
  const definition = definitionOf(shape);
  if (marks.length > 0 && shownMark === definition) return marks;
  return definition ? [tag(`bpmn:${definition}`, {})] : [];
}

/** What steps and messages refer to that stands beside the processes. */
export function sharedParts({ steps, flows }: Written): string[] {
  const kept = [
    ...steps.map(({ shape, element }) => keptParts(shape, element)),
    ...flows.map(({ line, element }) => keptParts(line, element)),
  ];
  // The pairs in shared go through a Map, so a part that two events refer to is written once.
  return [...new Map(kept.flatMap(({ shared }) => [...shared])).values()];
}

/** The names of groups, which stand by themselves. */
export const categories = ({ groups }: Written): string[] =>
  groups.map(group =>
    tag('bpmn:category', { id: `Category_${group.id}` }, [
      tag('bpmn:categoryValue', { id: valueId(group), value: plainTextOf(group) }),
    ]),
  );

/** What stands in a process or in an activity with steps. */
interface Content {
  steps: Step[];
  flows: Flow[];
  /** Notes, groups and associations. */
  artifacts: string[];
}

/** Writes the processes of a page, each step in the activity that holds it. */
export class ProcessWriter {
  private readonly byShape: ReadonlyMap<Shape, Step>;
  private readonly contents = new Map<string, Content>();
  private readonly hasLoose: boolean;

  constructor(
    private readonly page: Page,
    private readonly written: Written,
  ) {
    const { steps, flows, notes, groups, lanes, poolOf } = written;
    this.byShape = new Map(steps.map(step => [step.shape, step]));
    // Has to be set, like byShape, before the first call of placesOf, which reads both. Notes and
    // groups don't count: outside all pools they then go to the collaboration.
    this.hasLoose = [...lanes, ...steps.map(({ shape }) => shape)].some(shape => !poolOf(shape));
    // Only makes the entry, so that a pool whose lanes are empty still gets a process to carry
    // them.
    for (const lane of lanes) this.contentOf(this.placesOf(lane).at(-1)!);
    for (const step of steps) this.contentOf(this.placesOf(step.shape)[0]!).steps.push(step);
    for (const flow of flows) {
      // collaboration() writes message flows, and dataOf writes data associations inside their
      // step.
      if (flow.element === 'messageFlow' || isDataFlow(flow)) continue;
      const others = this.placesOf(flow.to);
      // The innermost place that both ends share: Element_5 if both stand in activity 5 of pool 2,
      // Process_2 if only one does. An association between two pools shares none and goes to the
      // collaboration.
      const place = this.contentOf(this.placesOf(flow.from).find(id => others.includes(id)) ?? COLLABORATION);
      if (flow.element === 'association') place.artifacts.push(flowElement(flow));
      else place.flows.push(flow);
    }
    for (const note of notes) {
      const text = tag('bpmn:text', {}, plainTextOf(note));
      this.contentOf(this.placesOf(note)[0]!).artifacts.push(tag('bpmn:textAnnotation', { id: nodeId(note) }, [text]));
    }
    for (const group of groups) {
      const about = { id: nodeId(group), categoryValueRef: valueId(group) };
      this.contentOf(this.placesOf(group)[0]!).artifacts.push(tag('bpmn:group', about));
    }
  }

  private contentOf(place: string): Content {
    let content = this.contents.get(place);
    if (!content) {
      content = { steps: [], flows: [], artifacts: [] };
      this.contents.set(place, content);
    }
    return content;
  }

  /** The ids of the activities and the process that a shape stands in, from the inside out. */
  private placesOf(shape: Shape): string[] {
    const { pools, poolOf } = this.written;
    // An event on an edge belongs where its host does, so the holders are looked up for the host.
    const around = [...holdersOf(this.page, this.byShape.get(shape)?.host ?? shape)];
    const pool = poolOf(shape);
    const outermost = pool ? processId(pool) : pools.length > 0 && !this.hasLoose ? COLLABORATION : LOOSE;
    // Holders that are no steps drop out here. The outermost place is always added, so the list is
    // never empty and callers can take its first or last entry.
    return [...around.flatMap(holder => this.byShape.get(holder) ?? []).map(insideId), outermost];
  }

  /** Pools with what goes on between them. */
  collaboration(): string {
    const { pools, flows } = this.written;
    return tag('bpmn:collaboration', { id: COLLABORATION }, [
      ...pools.map(pool => {
        const process = processId(pool);
        const processRef = this.contents.has(process) && process;
        return tag('bpmn:participant', { id: nodeId(pool), name: plainTextOf(pool), processRef });
      }),
      ...(this.hasLoose ? [tag('bpmn:participant', { id: 'Participant_1', processRef: LOOSE })] : []),
      ...flows.filter(({ element }) => element === 'messageFlow').map(flowElement),
      ...this.contentOf(COLLABORATION).artifacts,
    ]);
  }

  processes(): string[] {
    const { pools, steps } = this.written;
    const called = steps.filter(({ element }) => element === 'callActivity').map(({ shape }) => shape);
    const process = (id: string, name: string, of: Pick<Shape, 'user'>, laneSet: readonly string[] = []) => {
      // The empty array vanishes in flat(2) below, which reaches one level deeper for pools and
      // called activities.
      if (!this.contents.has(id)) return [];
      const { attributes, first } = keptParts(of, 'process');
      // The text 'false' is needed, since tag leaves out the boolean. A kept value replaces it,
      // but never the id or the name.
      const said = { isExecutable: 'false', ...attributes, id, name };
      return tag('bpmn:process', said, [...first, ...laneSet, ...this.inside(id)]);
    };
    return [
      process(LOOSE, this.page.name, this.page, this.lanesIn(undefined, LOOSE)),
      pools.map(pool => process(processId(pool), plainTextOf(pool), pool, this.lanesIn(pool, processId(pool)))),
      called.map(activity => process(processId(activity), plainTextOf(activity), {})),
    ].flat(2);
  }

  /** The lanes of a process in a pool or beside all of them, or in a lane that is divided itself. */
  private lanesIn(home: Shape | undefined, process: string, element = 'laneSet'): string[] {
    const { lanes, laneOf } = this.written;
    // Without a home these are the lanes that nothing surrounds. Each lane then asks for the lanes
    // in it, until none is found and the empty result ends the recursion.
    const inside = lanes.filter(lane => laneOf(lane) === home);
    const steps = this.contents.get(process)?.steps ?? [];
    const list = inside.map(lane => {
      // A step is listed only in the lane next around it, not again in outer ones. Data are no
      // flow nodes in BPMN, so they get no reference.
      const nodes = steps.filter(({ shape, element }) => laneOf(shape) === lane && !isData(element));
      const references = nodes.map(({ shape }) => tag('bpmn:flowNodeRef', {}, nodeId(shape)));
      const name = plainTextOf(lane);
      return tag('bpmn:lane', { id: nodeId(lane), name }, [
        ...references,
        ...this.lanesIn(lane, process, 'childLaneSet'),
      ]);
    });
    return list.length > 0 ? [tag(`bpmn:${element}`, { id: `LaneSet_${home?.id ?? 1}` }, list)] : [];
  }

  private inside(place: string): string[] {
    const content = this.contents.get(place);
    if (!content) return [];
    return [...content.steps.map(step => this.step(step)), ...content.flows.map(flowElement), ...content.artifacts];
  }

  private step(step: Step): string {
    const { shape, element, host } = step;
    const { flows } = this.written;
    const ends = (name: 'incoming' | 'outgoing', end: 'from' | 'to') =>
      flows
        .filter(flow => flow.element === 'sequenceFlow' && flow[end] === shape)
        .map(({ line }) => tag(`bpmn:${name}`, {}, flowId(line)));
    const kept = keptParts(shape, element);
    // The kept default is an id from the opened file, while flows are written with new ids. So the
    // flow is found by its old id, and is the default only if it still leaves this shape as a
    // sequence flow.
    const taken = kept.defaultFlow
      ? flows.find(({ line, from }) => from === shape && line.user?.bpmnId === kept.defaultFlow)
      : undefined;
    // A kept calledElement is replaced only when something stands inside the call activity on this
    // page; otherwise spreading false adds nothing.
    const attributes = {
      ...kept.attributes,
      id: nodeId(shape),
      name: plainTextOf(shape),
      attachedToRef: host && nodeId(host),
      default: taken?.element === 'sequenceFlow' && flowId(taken.line),
      ...(element === 'callActivity' && this.contents.has(processId(shape)) && { calledElement: processId(shape) }),
      ...dashedAttribute(element, shape),
    };
    // The BPMN schema fixes the sequence of these parts, so they can't be reordered freely. What a
    // call activity holds isn't nested here, because processes() writes it as a process of its
    // own.
    return tag(`bpmn:${element}`, attributes, [
      ...kept.first,
      ...ends('incoming', 'to'),
      ...ends('outgoing', 'from'),
      ...dataOf(shape, flows),
      ...kept.last,
      ...(element.endsWith('Event') ? marksOf(shape, kept) : []),
      ...(element === 'callActivity' ? [] : this.inside(nodeId(shape))),
    ]);
  }
}
