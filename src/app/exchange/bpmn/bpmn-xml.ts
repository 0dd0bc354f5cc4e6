import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { masterIdOf, processOf } from '../../core/process/steps.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { BPMN_DI_NS, BPMN_NS, DIAGRAM_DC_NS, DIAGRAM_DI_NS } from '../../lib/namespaces.ts';
import { xmlEscape } from '../../lib/xml.ts';
import { BPMN_PPI, elementOfStep } from './elements.ts';
import { type Flow, writtenOf } from './written.ts';

/** An element in one line. */
function tag(name: string, attributes: Readonly<Record<string, string | number>>, content?: string): string {
  const list = Object.entries(attributes).map(([key, value]) => ` ${key}="${xmlEscape(String(value))}"`);
  return `<${name}${list.join('')}${content === undefined ? '/>' : `>${content}</${name}>`}`;
}

/** Only the beginning of an element. */
const opening = (...element: Parameters<typeof tag>): string => tag(...element).replace(/\/>$/, '>');

const DEFINITIONS = {
  'xmlns:bpmn': BPMN_NS,
  'xmlns:bpmndi': BPMN_DI_NS,
  'xmlns:dc': DIAGRAM_DC_NS,
  'xmlns:di': DIAGRAM_DI_NS,
  id: 'Definitions_1',
  targetNamespace: 'https://orvandel.quendrix.com/bpmn',
  exporter: 'Orvandel',
  exporterVersion: '1.0',
};

/** What tells an event from others of its kind, by master. */
const EVENT_DEFINITIONS: Readonly<Record<string, string>> = {
  'bpmn.timer': tag('bpmn:timerEventDefinition', {}),
  'bpmn.messageEvent': tag('bpmn:messageEventDefinition', {}),
};

const stepId = ({ id }: Shape): string => `Element_${id}`;
const flowId = ({ id }: Shape): string => `Flow_${id}`;

/** Page inches in whole units of a diagram, halves away from zero. */
const units = (inches: number): number => Math.sign(inches) * Math.round(Math.abs(inches) * BPMN_PPI) + 0;

/** The process of a plain page as BPMN 2.0 XML with its layout; nothing when the page has no step. */
export function bpmnXml(page: Page): string | undefined {
  const { steps, flows } = writtenOf(page);
  if (steps.length === 0) return undefined;
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    opening('bpmn:definitions', DEFINITIONS),
    `  ${opening('bpmn:process', { id: 'Process_1', name: page.name, isExecutable: 'false' })}`,
    `    ${stepElements(page, steps, flows).join('\n    ')}`,
    `    ${flows.map(flowElement).join('\n    ')}`,
    '  </bpmn:process>',
    `  ${opening('bpmndi:BPMNDiagram', { id: 'BPMNDiagram_1' })}`,
    `    ${opening('bpmndi:BPMNPlane', { id: 'BPMNPlane_1', bpmnElement: 'Process_1' })}`,
    `      ${steps.map(step => shownStep(page, step)).join('\n      ')}`,
    `      ${flows.map(({ line }) => shownFlow(page, line)).join('\n      ')}`,
    '    </bpmndi:BPMNPlane>',
    '  </bpmndi:BPMNDiagram>',
    '</bpmn:definitions>',
    '',
  ].join('\n');
}

function stepElements(page: Page, steps: readonly Shape[], flows: readonly Flow[]): string[] {
  const references = new Map(steps.map(step => [step, { incoming: '', outgoing: '' }]));
  for (const { line, from, to } of flows) {
    references.get(from)!.outgoing += tag('bpmn:outgoing', {}, flowId(line));
    references.get(to)!.incoming += tag('bpmn:incoming', {}, flowId(line));
  }
  const { incoming } = processOf(page);
  return steps.map(step => {
    const name = elementOfStep(step, incoming.has(step.id));
    const { incoming: into, outgoing } = references.get(step)!;
    // Data is no node of the flow.
    const content = (name.endsWith('Reference') ? '' : into + outgoing) + (EVENT_DEFINITIONS[masterIdOf(step)] ?? '');
    return tag(`bpmn:${name}`, { id: stepId(step), name: plainTextOf(step) }, content);
  });
}

function flowElement({ line, from, to }: Flow): string {
  const name = plainTextOf(line);
  return tag('bpmn:sequenceFlow', {
    id: flowId(line),
    sourceRef: stepId(from),
    targetRef: stepId(to),
    ...(name && { name }),
  });
}

function shownStep(page: Page, step: Shape): string {
  const { x, y, w, h } = shapeBounds(page, step);
  const bounds = { x: units(x), y: units(y), width: units(w), height: units(h) };
  const id = stepId(step);
  const isOpen = masterIdOf(step) === 'bpmn.expandedSub';
  const about = { id: `${id}_di`, bpmnElement: id, ...(isOpen && { isExpanded: 'true' }) };
  return tag('bpmndi:BPMNShape', about, tag('dc:Bounds', bounds));
}

function shownFlow(page: Page, line: Shape): string {
  const points = pageRoutePoints(page, line).map(({ x, y }) => tag('di:waypoint', { x: units(x), y: units(y) }));
  return tag('bpmndi:BPMNEdge', { id: `${flowId(line)}_di`, bpmnElement: flowId(line) }, points.join(''));
}
