import { masterIdOf } from '../../core/process/steps.ts';
import type { Shape } from '../../core/types/index.ts';

/** Units of a BPMN diagram in an inch. */
export const BPMN_PPI = 96;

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

export const isExpanded = (shown: Element): boolean => shown.getAttribute('isExpanded') === 'true';

/** The master for a flow element; `shown` is its shape in the diagram. Nothing for elements that none stands for. */
export function elementMaster(element: Element, shown: Element): string | undefined {
  const name = element.localName;
  const master = Object.hasOwn(MASTERS, name) ? MASTERS[name] : undefined;
  if (master === 'bpmn.collapsedSub' && isExpanded(shown)) return 'bpmn.expandedSub';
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

const ELEMENTS: Readonly<Record<string, string>> = {
  'bpmn.start': 'startEvent',
  'bpmn.end': 'endEvent',
  'flow.terminator': 'endEvent',
  'bpmn.intermediate': 'intermediateCatchEvent',
  'bpmn.timer': 'intermediateCatchEvent',
  'bpmn.messageEvent': 'intermediateCatchEvent',
  'bpmn.parallel': 'parallelGateway',
  'bpmn.inclusive': 'inclusiveGateway',
  'bpmn.gateway': 'exclusiveGateway',
  'bpmn.exclusive': 'exclusiveGateway',
  'flow.decision': 'exclusiveGateway',
  'bpmn.collapsedSub': 'subProcess',
  'bpmn.expandedSub': 'subProcess',
  'flow.subprocess': 'subProcess',
  'bpmn.dataObject': 'dataObjectReference',
  'flow.document': 'dataObjectReference',
  'bpmn.dataStore': 'dataStoreReference',
  'flow.database': 'dataStoreReference',
};

/** The element that a step of a process is written as. */
export function elementOfStep(step: Shape, hasIncoming: boolean): string {
  const master = masterIdOf(step);
  if (master === 'flow.startEnd') return hasIncoming ? 'endEvent' : 'startEvent';
  if (Object.hasOwn(ELEMENTS, master)) return ELEMENTS[master]!;
  const type = step.data?.find(({ key }) => key === 'TaskType')?.value;
  return Object.keys(BPMN_TASK_TYPES).find(name => BPMN_TASK_TYPES[name] === type) ?? 'task';
}
