/*
 * Returns the masters of quality management charts: process symbols, common flowchart shapes, two
 * icons for the parties involved, page references and a flow connector. Shapes come from presets
 * where one fits and from small path drawings otherwise. A base helper adds the shared id prefix
 * and search words, and the small symbols place their text below through `textBelow`.
 */
import { iconGeometry } from '../../../core/catalogue/icon.ts';
import { type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';
import { flowLine, keywords, sidePoints, textBelow } from '../master-parts.ts';

/**
 * No text is set by default, so a shape that should show its name has to pass it. Operation brings
 * its own `kw`, which replaces the shared words.
 */
const tqm = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`tqm.${key}`, name, geom, w, h, {
    kw: keywords('tqm total quality management process chart asme', name),
    quick: { c: 0, s: 1 },
    ...options,
  });

/**
 * The icon is drawn in outline only. Its text box runs from -0.5 to 1.5, twice the icon's width of
 * 0.6, and begins at the lower edge, so the name can be wider than the picture.
 */
const person = (key: string, name: string, icon: string): Master =>
  tqm(key, name, iconGeometry(icon), 0.6, 0.6, {
    text: name,
    style: { fill: { type: 'none' }, line: { color: '@var', weight: 1.25 } },
    textRect: [-0.5, 1, 1.5, 1.4],
  });

/**
 * Storage is a triangle pointing down. Halfway up, its sides lie at a quarter and three quarters
 * of the width, which is where its side points are put; points at 0 and 1 would float beside it.
 * The circle of Combined Operation has a radius of 3.5 around the centre of a square of 10,
 * leaving a rim of 1.5. It takes two half arcs, because a single arc that ends where it starts
 * draws nothing.
 */
export const tqmShapes = (): Master[] => [
  tqm('operation', 'Operation', presetGeom('ellipse'), 0.5, 0.5, { kw: 'tqm operation process asme circle' }),
  tqm('transport', 'Transportation', presetGeom('rightArrow'), 0.7, 0.45),
  tqm('inspection', 'Inspection', presetGeom('rect'), 0.5, 0.5),
  tqm('delay', 'Delay', presetGeom('flowChartDelay'), 0.55, 0.5),
  tqm('storage', 'Storage', pathGeom(10, 9, 'M0 0H10L5 9Z'), 0.55, 0.5, {
    ...textBelow(),
    conns: sidePoints(0.25, 0.75),
  }),
  tqm(
    'combined',
    'Combined Operation',
    pathGeom(10, 10, 'M0 0H10V10H0Z', 'M1.5 5A3.5 3.5 0 1 1 8.5 5A3.5 3.5 0 1 1 1.5 5Z'),
    0.5,
    0.5,
    textBelow(),
  ),
  tqm('process', 'Process', presetGeom('rect'), 1.2, 0.6, { text: 'Process' }),
  tqm('decision', 'Decision', presetGeom('diamond'), 0.9, 0.7, { text: 'Decision' }),
  tqm('startEnd', 'Start/End', presetGeom('flowChartTerminator'), 1.2, 0.5, { text: 'Start' }),
  tqm('data', 'Data', presetGeom('parallelogram'), 1.2, 0.6, { text: 'Data' }),
  tqm('document', 'Document', presetGeom('flowChartDocument'), 1.1, 0.7, { text: 'Document' }),
  tqm('manual', 'Manual Operation', presetGeom('flowChartManualOperation'), 1.2, 0.6, { text: 'Manual' }),
  tqm(
    'checkpoint',
    'Checkpoint',
    pathGeom(10, 10, 'M5 0L10 5L5 10L0 5Z', 'M3 5L4.5 6.5L7.5 3.5'),
    0.5,
    0.5,
    textBelow(),
  ),
  tqm('measure', 'Measurement', pathGeom(10, 10, 'M0 0H10V10H0Z', 'M1 8L3 5L5 6L7 3L9 2'), 0.5, 0.5, textBelow()),
  person('customer', 'Customer', 'UserRound'),
  person('supplier', 'Supplier', 'Truck'),
  tqm('requirement', 'Requirement', presetGeom('flowChartPunchedCard'), 1.1, 0.6, { text: 'Requirement' }),
  tqm('offPage', 'Off-Page Reference', presetGeom('flowChartOffpageConnector'), 0.5, 0.55, { text: 'A' }),
  tqm('onPage', 'On-Page Reference', presetGeom('ellipse'), 0.4, 0.4, { text: '1' }),
  tqm('improve', 'Improvement', presetGeom('upArrow'), 0.5, 0.8, textBelow()),
  tqm('problem', 'Problem', presetGeom('irregularSeal1'), 1, 0.8, {
    text: 'Problem',
    quick: { c: 2, s: 3 },
    style: { char: { size: 10 } },
  }),
  flowLine('tqm.flow', 'Flow', 'tqm flow connector arrow'),
];
