/*
 * Returns the masters for Six Sigma work: a house of quality, a SIPOC table, the five DMAIC
 * phases, quality charts and single shapes such as bursts and callouts. Tables and charts use
 * generated geometry, the others presets. One base helper supplies id, search words and text, and
 * two narrower helpers build the phases and the charts on top of it.
 */
import { genGeom, type MasterOptions, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';
import { SAMPLE_HOUSE } from '../../../generators/business/quality-matrix.ts';
import { keywords } from '../master-parts.ts';

/**
 * Options replace the defaults property by property, so a `kw` given there drops the common words.
 */
const six = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`six.${key}`, name, geom, w, h, {
    kw: keywords('six sigma quality lean dmaic', name),
    text: name,
    quick: { c: 0, s: 1 },
    ...options,
  });

const THIN = { color: '@dk1+40', weight: 0.5 };

/**
 * Made to be passed to `map`, which supplies the index. Index 0 is falsy and gives the flat-backed
 * homePlate that opens the row; the others are chevrons. The index is also part of the id, so
 * Define is six.dmaic0, and reordering the phases would change their ids.
 */
const phase = (name: string, i: number): Master =>
  six(`dmaic${i}`, name, presetGeom(i ? 'chevron' : 'homePlate'), 1.4, 0.6, {
    kw: keywords('six sigma dmaic phase', name),
    adj: { adj: 30000 },
    quick: { c: i + 1, s: 3 },
  });

/**
 * The kind is both the id and the parameter that picks the drawing, so it must be one that the
 * qualityChart generator knows.
 */
const chart = (kind: string, name: string): Master =>
  six(kind, name, genGeom('qualityChart', { kind }), 1.8, 1.2, {
    style: { line: THIN, char: { size: 8 } },
    quick: { c: 1, s: 2 },
  });

/**
 * The Control phase has the id six.dmaic4, which leaves six.control free for the Control Chart.
 */
export const sixSigmaShapes = (): Master[] => [
  six('hoq', 'House of Quality', genGeom('hoq'), 4, 3.4, {
    kw: 'house of quality qfd quality function deployment matrix',
    sol: { hoq: SAMPLE_HOUSE },
    style: { line: THIN, char: { size: 9, bold: true } },
  }),
  six('sipoc', 'SIPOC', genGeom('sipoc'), 6, 2.5, {
    kw: 'sipoc suppliers inputs process outputs customers',
    text: '',
    sol: { sipoc: [] },
    style: { line: THIN, char: { size: 9 } },
  }),
  ...['Define', 'Measure', 'Analyze', 'Improve', 'Control'].map(phase),
  chart('pareto', 'Pareto Chart'),
  chart('histogram', 'Histogram'),
  chart('control', 'Control Chart'),
  chart('run', 'Run Chart'),
  chart('scatter', 'Scatter Diagram'),
  chart('boxplot', 'Box Plot'),
  chart('capability', 'Process Capability'),
  six('process', 'Process Step', presetGeom('rect'), 1.2, 0.6, { text: 'Process' }),
  six('ctq', 'CTQ Tree Node', presetGeom('roundRect'), 1.4, 0.55, {
    text: 'Critical to Quality',
    adj: { adj: 25000 },
  }),
  six('voc', 'Voice of the Customer', presetGeom('wedgeEllipseCallout'), 1.6, 0.9, {
    text: 'What the customer says',
    quick: { c: 4, s: 2 },
  }),
  six('defect', 'Defect', presetGeom('irregularSeal2'), 0.9, 0.8, {
    quick: { c: 2, s: 3 },
    style: { char: { size: 10 } },
  }),
  six('kaizen', 'Kaizen Burst', presetGeom('irregularSeal1'), 1, 0.85, {
    text: 'Kaizen',
    quick: { c: 2, s: 4 },
    style: { char: { size: 10 } },
  }),
  six('metric', 'Metric', presetGeom('flowChartPunchedCard'), 1.2, 0.6, { text: 'Sigma level' }),
];
