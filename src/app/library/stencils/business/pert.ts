/*
 * Returns the masters of a PERT chart: boxes for tasks, a legend, round and diamond events, and
 * two connectors. Boxes share one generated geometry that parameters vary, while events use preset
 * shapes. Each call builds new masters, with a new set of figures for each box that has them.
 */
import { genGeom, type MasterOptions, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { GenParams, Master } from '../../../core/types/index.ts';
import { flowLine, keywords } from '../master-parts.ts';

/**
 * The options come last, so the `kw` of the legend replaces the common search words instead of
 * adding to them.
 */
const node = (key: string, name: string, text: string, params: GenParams | undefined, options: MasterOptions): Master =>
  makeMaster(`pert.${key}`, name, genGeom('pertNode', params), 1.8, 0.9, {
    kw: keywords('pert chart critical path cpm network node', name),
    text,
    style: { char: { size: 9, bold: true } },
    ...options,
  });

/** The figures of a task of five days that nothing precedes. */
const figures = () => ({ pert: { es: '0', dur: '5', ef: '5', ls: '0', slack: '0', lf: '5' } });

/**
 * One size serves as width and height. The name is also the text unless the options give another,
 * as Milestone does with M.
 */
const event = (key: string, name: string, preset: string, size: number, options: MasterOptions): Master =>
  makeMaster(`pert.${key}`, name, presetGeom(preset), size, size, { text: name, quick: { c: 2, s: 3 }, ...options });

/**
 * The sample figures agree with each other: a start at 0 plus 5 days ends at 5, and a latest start
 * of 0 leaves a slack of 0. The legend passes no figures.
 */
export const pertShapes = (): Master[] => [
  node('node', 'PERT 1', 'Task', undefined, { quick: { c: 0, s: 1 }, sol: figures() }),
  node('node2', 'PERT 2', 'Task', undefined, { quick: { c: 1, s: 2 }, sol: figures() }),
  node('summary', 'Summary Structure', 'Summary', { summary: true }, { quick: { c: 0, s: 3 }, sol: figures() }),
  node(
    'legend',
    'Legend',
    'Task Name',
    { legend: true },
    {
      kw: 'pert legend key fields',
      quick: { c: 0, s: 0 },
    },
  ),
  event('start', 'Start', 'ellipse', 0.8, { kw: 'pert start node' }),
  event('finish', 'Finish', 'ellipse', 0.8, { kw: 'pert finish end node' }),
  event('milestone', 'Milestone', 'diamond', 0.7, { kw: 'pert milestone', text: 'M', quick: { c: 4, s: 3 } }),
  flowLine('pert.link', 'Dependency', 'pert dependency link arrow'),
  flowLine('pert.critical', 'Critical Path', 'pert critical path link', { color: '#d63b2f', weight: 2 }),
];
