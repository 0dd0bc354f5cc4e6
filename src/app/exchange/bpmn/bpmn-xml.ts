/*
 * Writes a page as one BPMN document. The page is first sorted into what can be written, and that
 * result feeds the shared parts, the processes and the layout alike, so they describe the same
 * elements.
 */
import type { Page } from '../../core/types/index.ts';
import { BPMN_DI_NS, BPMN_NS, DIAGRAM_DC_NS, DIAGRAM_DI_NS } from '../../lib/namespaces.ts';
import { diagramOf } from './diagram-xml.ts';
import { COLLABORATION, categories, LOOSE, ProcessWriter, sharedParts } from './process-writer.ts';
import { tag } from './tag.ts';
import { writtenOf } from './written.ts';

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

/** The process of a plain page as BPMN 2.0 XML with its layout; nothing when the page has no step. */
export function bpmnXml(page: Page): string | undefined {
  const written = writtenOf(page);
  if (written.steps.length === 0) return undefined;
  const writer = new ProcessWriter(page, written);
  // One flag decides both whether a collaboration is written and which constant the layout gets,
  // so the two agree.
  const hasPools = written.pools.length > 0;
  // The BPMN schema wants the diagram after the root elements.
  const definitions = tag('bpmn:definitions', DEFINITIONS, [
    ...sharedParts(written),
    ...categories(written),
    ...(hasPools ? [writer.collaboration()] : []),
    ...writer.processes(),
    diagramOf(page, written, hasPools ? COLLABORATION : LOOSE),
  ]);
  return `<?xml version="1.0" encoding="UTF-8"?>\n${definitions}\n`;
}
