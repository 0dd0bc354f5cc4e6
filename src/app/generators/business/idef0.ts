/*
 * Draws the two shapes of an IDEF0 diagram: the box of an activity and the frame around a sheet.
 * Both generators pass a drawing function to `enlarged` with a scale from the shape's letters. For
 * the numbers, a value entered in the shape data comes before the one in the solution data, and a
 * fixed default comes last.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ConnPoint, ResolvedGeom, Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { entered } from '../entered.ts';
import { letterScale } from '../letter-scale.ts';
import { enlarged } from '../magnified.ts';
import { themeText } from './themed-text.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The node number of an activity. */
    node?: string;
    /**
     * What the frame of an IDEF0 diagram says at its foot; for the separator of a cross-functional flowchart the frame
     * that it belongs to.
     */
    frame?: string | { node?: string; title?: string; number?: string };
  }
}

const { rect, line, P } = PATH_KIT;

/** The shape data with the number of an activity or a diagram, and with that of a sheet. */
export const NODE = 'Node';
export const SHEET = 'Number';

/** Two arrows meet every side of an activity. */
const POINTS: ConnPoint[] = [
  { x: 0, y: 0.35, dir: { x: -1, y: 0 } },
  { x: 0, y: 0.65, dir: { x: -1, y: 0 } },
  { x: 0.35, y: 0, dir: { x: 0, y: -1 } },
  { x: 0.65, y: 0, dir: { x: 0, y: -1 } },
  { x: 1, y: 0.35, dir: { x: 1, y: 0 } },
  { x: 1, y: 0.65, dir: { x: 1, y: 0 } },
  { x: 0.35, y: 1, dir: { x: 0, y: 1 } },
  { x: 0.65, y: 1, dir: { x: 0, y: 1 } },
];

GENERATORS.idef0Box = (shape, w, h) => enlarged((w, h) => drawBox(shape, w, h), letterScale(shape, 12), w, h);

function drawBox(shape: Shape, w: number, h: number): ResolvedGeom {
  // The number stands in the lower right corner, and the box's own text ends at 0.8 of the height
  // to leave room for it. An empty entry falls back to the solution data, but an empty `node`
  // there stays empty.
  const node = themeText(w - 0.55, h - 0.22, 0.5, 0.2, entered(shape, NODE) || (shape.sol?.node ?? 'A1'), 7, {
    align: 'right',
    bold: true,
    isOnFill: true,
  });
  return drawing([P(rect(0, 0, w, h))], textRect(0, 0, w, 0.8 * h), POINTS, [node]);
}

GENERATORS.idef0Frame = (shape, w, h) => enlarged((w, h) => drawFrame(shape, w, h), letterScale(shape, 10), w, h);

function drawFrame(shape: Shape, w: number, h: number): ResolvedGeom {
  const { sol } = shape;
  // A frame given as a string only names the frame a separator belongs to, so it counts here as no
  // data. Defaults apply to each absent field separately.
  const { node = 'A0', title = 'Title', number = '1' } = typeof sol?.frame === 'object' ? sol.frame : {};
  // The footer takes 0.36 of a height of 3 and stops growing at 0.45, from a height of 3.75 on.
  const footer = Math.min(0.45, 0.12 * h);
  const y = h - footer;
  const [left, right] = [0.18 * w, 0.82 * w];
  const rules = [
    ...line({ x: 0, y }, { x: w, y }),
    ...line({ x: left, y }, { x: left, y: h }),
    ...line({ x: right, y }, { x: right, y: h }),
  ];
  const caption = (x: number, text: string): TextItem =>
    themeText(x + 0.05, y + 0.02, 0.6, 0.12, text, 5, { align: 'left', color: 'dim' });
  const items = [
    caption(0, 'NODE:'),
    caption(left, 'TITLE:'),
    caption(right, 'NUMBER:'),
    themeText(0, y + 0.1, left, footer - 0.1, entered(shape, NODE) || node, 9, { bold: true }),
    themeText(left, y + 0.1, right - left, footer - 0.1, title, 10, { bold: true, isTitle: true }),
    themeText(right, y + 0.1, w - right, footer - 0.1, entered(shape, SHEET) || number, 9),
  ];
  // The rules are a path of their own without a fill. The shape's own text goes into the title
  // cell, between the two upright rules.
  return drawing([P(rect(0, 0, w, h), 'none'), P(rules, 'line', false)], textRect(left, y + 0.1, right, h), [], items);
}
