/*
 * Makes the events and logic gates of a fault tree. `event` and `gate` differ in what they fix:
 * events choose their own geometry and size, while gates are paths on one common grid with extra
 * inputs below. In both, the options come last and can replace the connection points.
 */
import { type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';
import { point } from '../master-parts.ts';

const TOP_AND_BOTTOM = [point(0.5, 0, 'up'), point(0.5, 1, 'down')];

/** Two inputs below beside the middle one. */
const GATE_POINTS = [...TOP_AND_BOTTOM, point(0.25, 1, 'down'), point(0.75, 1, 'down')];

const event = (
  key: string,
  name: string,
  geom: Geom,
  w: number,
  h: number,
  kw: string,
  options?: MasterOptions,
): Master => makeMaster(`fta.${key}`, name, geom, w, h, { kw: `fault tree ${kw}`, conns: TOP_AND_BOTTOM, ...options });

/**
 * Paths are drawn on a grid of 40 by 44, and 0.6 by 0.66 has the same proportions (0.015 for each
 * unit), so arcs stay round.
 */
const gate = (key: string, name: string, kw: string, paths: string[], options?: MasterOptions): Master =>
  makeMaster(`fta.${key}`, name, pathGeom(40, 44, ...paths), 0.6, 0.66, {
    kw: `fault tree ${kw}`,
    conns: GATE_POINTS,
    ...options,
  });

/**
 * Straight sides at x 2 and 38 carry a half circle of radius 18 around y 20, so the top is at y 2.
 * The AND gate adds a short stem from there to the connection point at y 0.
 */
const AND = 'M2 44V20A18 18 0 0 1 38 20V44Z';
/**
 * The base bulges upward: with its control point at y 34 the curve reaches y 39 in the middle.
 */
const OR = 'M2 44Q20 34 38 44Q38 14 20 2Q2 14 2 44Z';

/**
 * Transfer Out has its own points because its triangle ends at y 34 of 40, so the bottom one is at
 * 0.85 and not at 1.
 */
export const faultTreeShapes = (): Master[] => [
  event('event', 'Event', presetGeom('rect'), 1.4, 0.6, 'top intermediate event', { text: 'Event' }),
  gate('and', 'AND Gate', 'and gate logic', [AND, 'M20 2V0']),
  gate('or', 'OR Gate', 'or gate logic', [OR]),
  gate('xor', 'Exclusive OR Gate', 'exclusive or xor gate', [
    'M2 40Q20 30 38 40Q38 12 20 2Q2 12 2 40Z',
    'M2 44Q20 34 38 44',
  ]),
  gate('priorityAnd', 'Priority AND Gate', 'priority and gate sequence', [AND, 'M2 36H38']),
  gate('inhibit', 'Inhibit Gate', 'inhibit gate hexagon condition', ['M20 0L38 11V33L20 44L2 33V11Z']),
  gate('voting', 'Voting Gate', 'voting k out of n gate', [OR], { text: 'k/n' }),
  event('basic', 'Basic Event', presetGeom('ellipse'), 0.6, 0.6, 'basic event failure circle'),
  event('undeveloped', 'Undeveloped Event', presetGeom('diamond'), 0.7, 0.55, 'undeveloped event diamond'),
  event('house', 'House Event', pathGeom(40, 40, 'M20 0L40 14V40H0V14Z'), 0.6, 0.6, 'house external event'),
  event('conditioning', 'Conditioning Event', presetGeom('ellipse'), 0.9, 0.5, 'conditioning event oval'),
  event('transferIn', 'Transfer In', presetGeom('triangle'), 0.55, 0.5, 'transfer in triangle', {
    textRect: [0, 0.45, 1, 1],
  }),
  event(
    'transferOut',
    'Transfer Out',
    pathGeom(40, 40, 'M20 0L40 34H0Z', 'M40 34H52'),
    0.6,
    0.5,
    'transfer out triangle',
    { textRect: [0, 0.4, 1, 0.85], conns: [point(0.5, 0, 'up'), point(0.5, 0.85, 'down')] },
  ),
];
