/*
 * Makes the boxes, arrows, frame and note of IDEF0 diagrams. Boxes and frame are drawn by
 * generators, and the keys of their data fields, `NODE` and `SHEET`, come from the generator
 * module, so both sides use the same names. Arrows are flow lines that differ by label, pattern
 * and start arrow.
 */
import { genGeom, makeDataField, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { LineStyle, Master } from '../../../core/types/index.ts';
import { NODE, SHEET } from '../../../generators/business/idef0.ts';
import { flowLine } from '../master-parts.ts';

/**
 * One word gives both name and label: 'Input' makes "Input Arrow" with the text "Input".
 */
const arrow = (key: string, text: string, words: string, line?: LineStyle): Master =>
  flowLine(`idef0.${key}`, `${text} Arrow`, `idef0 icom arrow ${words}`, line, { text });

/**
 * The node number stands both in the data field and in `sol`, A1 for the activity and A0 for the
 * context box. Give both the same value when changing a default; the frame does likewise with its
 * number.
 */
export const idef0Shapes = (): Master[] => [
  makeMaster('idef0.box', 'Activity Box', genGeom('idef0Box'), 1.6, 1, {
    kw: 'idef0 activity function box process',
    text: 'Activity',
    quick: { c: 0, s: 1 },
    data: [makeDataField(NODE, 'Node', 'string', 'A1')],
    sol: { node: 'A1' },
  }),
  makeMaster('idef0.context', 'Context Box', genGeom('idef0Box'), 2, 1.2, {
    kw: 'idef0 context diagram a-0 top level',
    text: 'System',
    style: { line: { weight: 1.5 } },
    quick: { c: 0, s: 2 },
    data: [makeDataField(NODE, 'Node', 'string', 'A0')],
    sol: { node: 'A0' },
  }),
  arrow('input', 'Input', 'input'),
  arrow('control', 'Control', 'control constraint'),
  arrow('output', 'Output', 'output result'),
  arrow('mechanism', 'Mechanism', 'mechanism resource'),
  arrow('call', 'Call', 'call', { pattern: 2 }),
  arrow('tunnel', 'Tunneled', 'tunnel tunneled', { beginArrow: 26 }),
  makeMaster('idef0.frame', 'Diagram Frame', genGeom('idef0Frame'), 8, 5.5, {
    kw: 'idef0 frame border node title number',
    style: {
      fill: { type: 'none' },
      line: { color: '@dk1', weight: 1 },
      char: { size: 10, bold: true, color: '@dk1' },
    },
    data: [makeDataField(NODE, 'Node', 'string', 'A0'), makeDataField(SHEET, 'Number', 'string', '1')],
    sol: { frame: { node: 'A0', title: 'Title', number: '1' } },
  }),
  makeMaster('idef0.note', 'Note', presetGeom('foldedCorner'), 1.4, 0.6, {
    kw: 'idef0 note comment',
    text: 'Note',
    quick: { c: 4, s: 0 },
  }),
];
