/*
 * Builds the audit flowchart shapes, mostly from preset geometries, with sizes and text areas set
 * for each.
 */
import { genGeom, type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';
import { textBelow } from '../master-parts.ts';

/**
 * Options are spread last, so a kw given there replaces 'audit' instead of adding to it; that is
 * why the file and the tickmark repeat the word.
 */
const audit = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`audit.${key}`, name, geom, w, h, { kw: 'audit', ...options });

/**
 * The document's text area ends at 0.8 to stay clear of the wavy lower edge. The tickmark is an
 * open path without fill and only 0.4 wide, so its text goes below it.
 */
export const auditShapes = (): Master[] => [
  audit('process', 'Process', presetGeom('flowChartProcess'), 1, 0.75),
  audit('decision', 'Decision', presetGeom('flowChartDecision'), 1, 0.75),
  audit('document', 'Document', presetGeom('flowChartDocument'), 1, 0.75, { textRect: [0, 0, 1, 0.8] }),
  audit('multiDoc', 'Multiple documents', presetGeom('flowChartMultidocument'), 1, 0.8),
  audit('manualOp', 'Manual operation', presetGeom('flowChartManualOperation'), 1, 0.75),
  audit('offPage', 'Off-page reference', presetGeom('flowChartOffpageConnector'), 0.6, 0.6),
  audit('onPage', 'On-page reference', presetGeom('flowChartConnector'), 0.5, 0.5),
  audit('file', 'Off-line storage', presetGeom('flowChartOfflineStorage'), 0.8, 0.7, { kw: 'audit file' }),
  audit('annotation', 'Annotation', genGeom('annotation'), 1.4, 0.6, {
    style: { fill: { type: 'none' }, para: { align: 'left' } },
    textRect: [0.12, 0, 1, 1],
  }),
  audit('tickmark', 'Tickmark', pathGeom(10, 10, 'M1 5 L4 8 L9 1'), 0.4, 0.4, {
    kw: 'audit check',
    ...textBelow({ fill: { type: 'none' }, line: { weight: 2 } }),
  }),
];
