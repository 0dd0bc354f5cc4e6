import { masterIdOf } from '../../core/process/steps.ts';
import type { LineStyle, Shape } from '../../core/types/index.ts';

/** Units of a BPMN diagram in an inch. */
export const BPMN_PPI = 96;

/** Inches that the name of a pool usually has. */
export const USUAL_HEADING = 30 / BPMN_PPI;

/** Points of the letters that diagrams have room for. */
export const LETTERS = 9;

/** What the field "TaskType" says, by the element of the task. */
export const BPMN_TASK_TYPES: Readonly<Record<string, string>> = {
  userTask: 'User',
  manualTask: 'Manual',
  serviceTask: 'Service',
  scriptTask: 'Script',
  sendTask: 'Send',
  receiveTask: 'Receive',
  businessRuleTask: 'Business Rule',
};

const MASTERS: Readonly<Record<string, string>> = {
  participant: 'bpmn.pool',
  lane: 'bpmn.pool',
  startEvent: 'bpmn.start',
  endEvent: 'bpmn.end',
  intermediateCatchEvent: 'bpmn.intermediate',
  intermediateThrowEvent: 'bpmn.intermediate',
  boundaryEvent: 'bpmn.intermediate',
  task: 'bpmn.task',
  callActivity: 'bpmn.task',
  ...Object.fromEntries(Object.keys(BPMN_TASK_TYPES).map(name => [name, 'bpmn.task'])),
  subProcess: 'bpmn.collapsedSub',
  adHocSubProcess: 'bpmn.collapsedSub',
  transaction: 'bpmn.collapsedSub',
  exclusiveGateway: 'bpmn.exclusive',
  parallelGateway: 'bpmn.parallel',
  inclusiveGateway: 'bpmn.inclusive',
  eventBasedGateway: 'bpmn.gateway',
  complexGateway: 'bpmn.gateway',
  dataObjectReference: 'bpmn.dataObject',
  dataObject: 'bpmn.dataObject',
  dataInput: 'bpmn.dataObject',
  dataOutput: 'bpmn.dataObject',
  dataStoreReference: 'bpmn.dataStore',
  textAnnotation: 'bpmn.annotation',
  group: 'bpmn.group',
  message: 'bpmn.message',
};

/** The direct children of an element with a name, whatever their prefix. */
export const bpmnChildren = (element: Element, name: string): Element[] =>
  Array.from(element.children).filter(({ localName }) => localName === name);

/** All elements of a name below a node, in the order of the document. */
export const bpmnDescendants = (node: Document | Element, name: string): Element[] =>
  Array.from(node.getElementsByTagNameNS('*', name));

const ACTIVITIES_WITH_STEPS = /^(?:subProcess|adHocSubProcess|transaction|callActivity)$/;

/** Whether the steps of an activity are shown in it. */
export const isOpenActivity = ({ localName }: Element, shown: Element): boolean =>
  ACTIVITIES_WITH_STEPS.test(localName) && shown.getAttribute('isExpanded') === 'true';

/** The master for a flow element; `shown` is its shape in the diagram. Nothing for elements that none stands for. */
export function elementMaster(element: Element, shown: Element): string | undefined {
  const name = element.localName;
  const master = Object.hasOwn(MASTERS, name) ? MASTERS[name] : undefined;
  if (isOpenActivity(element, shown)) return 'bpmn.expandedSub';
  if (master !== 'bpmn.intermediate') return master;
  if (bpmnChildren(element, 'timerEventDefinition').length) return 'bpmn.timer';
  return bpmnChildren(element, 'messageEventDefinition').length ? 'bpmn.messageEvent' : master;
}

/** The master for an element that joins others. */
export function connectorMaster({ localName }: Element): string | undefined {
  if (localName === 'sequenceFlow') return 'bpmn.sequence';
  if (localName === 'messageFlow') return 'bpmn.messageFlow';
  return /association/i.test(localName) ? 'bpmn.association' : undefined;
}

/** Elements that look like others in a drawing, with the masters for them. Their shapes keep the name in `bpmnElement`. */
const HELD: Readonly<Record<string, RegExp>> = {
  callActivity: /^bpmn\.(?:task|expandedSub)$/,
  adHocSubProcess: /^bpmn\.(?:collapsed|expanded)Sub$/,
  transaction: /^bpmn\.(?:collapsed|expanded)Sub$/,
  intermediateThrowEvent: /^bpmn\.(?:intermediate|messageEvent)$/,
  eventBasedGateway: /^bpmn\.gateway$/,
  complexGateway: /^bpmn\.gateway$/,
  lane: /^bpmn\.pool$/,
  dataInputAssociation: /^bpmn\.association$/,
  dataOutputAssociation: /^bpmn\.association$/,
};

export const isDrawnAsOther = (name: string): boolean => Object.hasOwn(HELD, name);

/** The line end of flows. */
const ARROW = 4;

/** What a dashed outline says of an element, as the value of an attribute. */
const DASHED: Readonly<Record<string, readonly [attribute: string, value: string]>> = {
  startEvent: ['isInterrupting', 'false'],
  boundaryEvent: ['cancelActivity', 'false'],
  subProcess: ['triggeredByEvent', 'true'],
};

export function isDashed(element: Element): boolean {
  const [attribute, value] = DASHED[element.localName] ?? [];
  return attribute !== undefined && element.getAttribute(attribute) === value;
}

/** What the outline of a step says of its element. */
export function dashedAttribute(name: string, { style }: Shape): Record<string, string> {
  const says = DASHED[name];
  return says && (style?.line?.pattern ?? 1) > 1 ? { [says[0]]: says[1] } : {};
}

/** The way that an association is drawn with arrows, which plain connectors always have. */
export function directionOf({ master, style }: Shape): Record<string, string> {
  const { beginArrow, endArrow } = style?.line ?? {};
  if (beginArrow && endArrow) return { associationDirection: 'Both' };
  return endArrow || master !== 'bpmn.association' ? { associationDirection: 'One' } : {};
}

/** The arrows of an association. */
export function arrowsOf(association: Element): LineStyle {
  const isOfData = /^data(?:In|Out)putAssociation$/.test(association.localName);
  const direction = association.getAttribute('associationDirection');
  return {
    ...(direction === 'Both' && { beginArrow: ARROW }),
    ...((isOfData || direction === 'Both' || direction === 'One') && { endArrow: ARROW }),
  };
}

const ELEMENTS: Readonly<Record<string, string>> = {
  'bpmn.start': 'startEvent',
  'bpmn.end': 'endEvent',
  'bpmn.intermediate': 'intermediateCatchEvent',
  'bpmn.timer': 'intermediateCatchEvent',
  'bpmn.messageEvent': 'intermediateCatchEvent',
  'bpmn.parallel': 'parallelGateway',
  'bpmn.inclusive': 'inclusiveGateway',
  'bpmn.gateway': 'exclusiveGateway',
  'bpmn.exclusive': 'exclusiveGateway',
  'flow.decision': 'exclusiveGateway',
  'audit.decision': 'exclusiveGateway',
  'bpmn.collapsedSub': 'subProcess',
  'bpmn.expandedSub': 'subProcess',
  'flow.subprocess': 'subProcess',
};

/** Data, as long as the flow doesn't lead through it. */
const DATA: Readonly<Record<string, string>> = {
  'bpmn.dataObject': 'dataObjectReference',
  'flow.document': 'dataObjectReference',
  'audit.document': 'dataObjectReference',
  'audit.multiDoc': 'dataObjectReference',
  'bpmn.dataStore': 'dataStoreReference',
  'flow.database': 'dataStoreReference',
  'audit.file': 'dataStoreReference',
};

/** The element that a step of a process is written as; `isTarget` and `isSource` say whether flows end and begin there. */
export function elementOfStep(step: Shape, isTarget: boolean, isSource: boolean): string {
  const master = masterIdOf(step);
  const held = step.user?.bpmnElement ?? '';
  if (Object.hasOwn(HELD, held) && HELD[held]!.test(master)) return held;
  if (master === 'flow.startEnd') return isTarget ? 'endEvent' : 'startEvent';
  if (master === 'flow.terminator') return isSource && !isTarget ? 'startEvent' : 'endEvent';
  if (Object.hasOwn(DATA, master)) return isTarget && isSource ? 'task' : DATA[master]!;
  if (Object.hasOwn(ELEMENTS, master)) return ELEMENTS[master]!;
  const type = step.data?.find(({ key }) => key === 'TaskType')?.value;
  return Object.keys(BPMN_TASK_TYPES).find(name => BPMN_TASK_TYPES[name] === type) ?? 'task';
}

/** Whether a file said of a line that data go into a step or come out of it; such a line has come in as an association. */
export const carriesData = (line: Shape): boolean => {
  const held = line.user?.bpmnElement ?? '';
  return held.startsWith('data') && Object.hasOwn(HELD, held) && HELD[held]!.test(masterIdOf(line));
};

/** Events that only give data, and those that only take some. */
const [GIVING, TAKING] = [/^(?:start|intermediateCatch|boundary)Event$/, /^(?:end|intermediateThrow)Event$/];
const ACTIVITY = /(?:[tT]ask|^callActivity|^subProcess|^adHocSubProcess|^transaction)$/;

/** Whether data can go into a step, or come out of it. */
export const takesData = (element: string): boolean => ACTIVITY.test(element) || TAKING.test(element);
export const givesData = (element: string): boolean => ACTIVITY.test(element) || GIVING.test(element);

/** Whether an element is no part of the flow. */
export const isData = (name: string): boolean => name.endsWith('Reference');
