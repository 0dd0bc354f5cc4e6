/*
 * Makes the shapes and lines of event-driven process chains. `epc` builds a labelled shape of the
 * usual size in a given color, and `gate` builds on it for the small round-trip of XOR, AND and
 * OR, whose symbol a generator draws. The two connectors come from `flowLine`.
 */
import { genGeom, type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { ColorRef, Geom, Master, Style } from '../../../core/types/index.ts';
import { flowLine, keywords, textBelow } from '../master-parts.ts';

const filled = (color: ColorRef): Style => ({
  fill: { type: 'solid', color },
  line: { color: '@dk1+30', weight: 0.75 },
  char: { size: 9, color: '#1f1f1f' },
});

/**
 * The size 1.4 by 0.7 is the usual one. Shapes of another size pass `w` or `h` in the options, as
 * Main Process does with a width of 1.6.
 */
const epc = (key: string, name: string, geom: Geom, color: string, options?: MasterOptions): Master =>
  makeMaster(`epc.${key}`, name, geom, 1.4, 0.7, {
    kw: keywords('epc event-driven process chain aris', name),
    text: name,
    style: filled(color),
    ...options,
  });

const gate = (name: string): Master => {
  // Serves both as the id and as the symbol for the generator: 'XOR' gives `epc.xor`.
  const sym = name.toLowerCase();
  return epc(sym, name, genGeom('epcGate', { sym }), '#ffffff', {
    w: 0.45,
    h: 0.45,
    text: '',
    ...textBelow(filled('#ffffff')),
  });
};

/**
 * Text areas keep clear of inner lines: the bar of Component is at x 4 of 28, so its text starts
 * at 0.143.
 */
export const epcShapes = (): Master[] => [
  epc('event', 'Event', pathGeom(28, 12, 'M4 0H24L28 6L24 12H4L0 6Z'), '#f4c7e4'),
  epc('function', 'Function', presetGeom('roundRect'), '#c6e7b8', { adj: { adj: 22000 } }),
  epc('orgUnit', 'Organizational Unit', pathGeom(28, 14, 'M14 0A14 7 0 1 1 13.99 0Z', 'M4 2V12'), '#fff2b3', {
    textRect: [0.15, 0, 0.98, 1],
  }),
  epc('info', 'Information/Material', presetGeom('rect'), '#d9e8f7'),
  epc('path', 'Process Path', pathGeom(28, 12, 'M0 0H24L28 6L24 12H0Z', 'M4 0L8 6L4 12'), '#ececec', {
    textRect: [0.28, 0, 0.94, 1],
  }),
  epc('component', 'Component', pathGeom(28, 12, 'M0 0H28V12H0Z', 'M4 0V12'), '#e2d5f0', {
    textRect: [0.143, 0, 1, 1],
  }),
  epc(
    'system',
    'Application System',
    pathGeom(28, 12, 'M0 0H28V12H0Z', { d: 'M2 2H26V10H2Z', fill: false }),
    '#ffe0c2',
  ),
  epc('goal', 'Goal', pathGeom(28, 14, 'M14 0L28 7L14 14L0 7Z'), '#fbd5d5'),
  epc('mainProcess', 'Main Process', presetGeom('homePlate'), '#c6e7b8', { w: 1.6 }),
  epc('processGroup', 'Process Group', pathGeom(28, 14, 'M0 0H28V14H0Z', 'M0 3H28'), '#ffffff', { w: 2, h: 1.2 }),
  gate('XOR'),
  gate('AND'),
  gate('OR'),
  flowLine('epc.flow', 'Control Flow', 'epc control flow connector'),
  flowLine('epc.assign', 'Assignment', 'epc assignment relation', { endArrow: 0, pattern: 2 }),
];
