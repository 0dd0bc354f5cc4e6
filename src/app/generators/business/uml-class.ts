import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedGeom, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { enlarged } from '../magnified.ts';
import { inOneLine, textWidth } from '../text-width.ts';
import { rowScale } from './row-scale.ts';

export interface UmlClass {
  name: string;
  /** Stands above the name between guillemets. */
  stereo?: string;
  /** One line of text each, as `ops`. */
  attrs: string[];
  ops: string[];
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    uml?: UmlClass;
  }
}

const { rect, line, P } = PATH_KIT;

export const UML_ROW_H = 0.17;

const compartment = (rows: number) => Math.max(UML_ROW_H, rows * UML_ROW_H + 0.06);

export interface UmlRow {
  section: 'name' | 'attrs' | 'ops';
  index: number;
  y: number;
  h: number;
}

/** Where everything in a class lies, in inches below its top edge; all of it `umlScale` times larger in the shape. */
export function umlLayout({ stereo, attrs, ops }: UmlClass) {
  const header = stereo ? 0.42 : 0.3;
  const opsTop = header + compartment(attrs.length);
  const rowIn = (section: 'attrs' | 'ops', index: number): UmlRow => {
    const top = section === 'attrs' ? header : opsTop;
    return { section, index, y: top + 0.03 + index * UML_ROW_H, h: UML_ROW_H };
  };
  const name: UmlRow = { section: 'name', index: 0, y: stereo ? 0.16 : 0, h: stereo ? 0.26 : header };
  return {
    header,
    opsTop,
    /** What the class needs to hold all its rows. */
    height: opsTop + compartment(ops.length),
    /** The place of a row, also of one that isn't there yet. */
    rowIn,
    rows: [name, ...attrs.map((_, i) => rowIn('attrs', i)), ...ops.map((_, i) => rowIn('ops', i))],
  };
}

/** How wide a class has to be to show its rows whole, with letters of the usual size. */
export const umlWidth = ({ name, attrs, ops }: UmlClass): number =>
  0.1 + Math.max(textWidth(name, 9), ...[...attrs, ...ops].map(row => textWidth(row, 8)));

const SAMPLE: UmlClass = { name: 'Class', attrs: ['- attribute : Type'], ops: ['+ operation() : void'] };

/** How much larger than usual the rows of a class are drawn. */
export function umlScale(shape: Pick<Shape, 'style' | 'sol' | 'h'>, h = shape.h): number {
  const uml = shape.sol?.uml ?? SAMPLE;
  const { opsTop, height } = umlLayout(uml);
  return rowScale(shape, h, uml.ops.length > 0 ? height : opsTop);
}

GENERATORS.umlClass = (shape, w, h) =>
  enlarged((w, h) => drawClass(shape.sol?.uml ?? SAMPLE, w, h), umlScale(shape, h), w, h);

function drawClass(uml: UmlClass, w: number, h: number): ResolvedGeom {
  const { header, opsTop, rows } = umlLayout(uml);
  const across = (y: number): Segments => line({ x: 0, y }, { x: w, y });
  // An enumeration has no operations, and no room for them.
  const hasOps = uml.ops.length > 0 || opsTop < h - 0.05;
  const paths = [
    P(rect(0, 0, w, h)),
    P(rect(0, 0, w, header), 'light', true, false),
    // Over the header, which covers a half of the outline.
    P(rect(0, 0, w, h), 'none', false),
    P([...across(header), ...(hasOps ? across(opsTop) : [])], 'line', false),
  ];
  const items = rows.map(({ section, index, y, h }): TextItem => {
    if (section === 'name') return { x: 0, y, w, h, text: uml.name, size: 9, bold: true, color: '@dk1', isTitle: true };
    return {
      x: 0.06,
      y,
      w: w - 0.1,
      h,
      text: inOneLine(uml[section][index]!, 8, w - 0.1),
      size: 8,
      align: 'left',
      color: '@dk1',
      isOnFill: true,
      oneLine: true,
    };
  });
  if (uml.stereo)
    items.unshift({ x: 0, y: 0.02, w, h: 0.16, text: `«${uml.stereo}»`, size: 7, italic: true, color: '@dk1' });
  const [name] = rows;
  return drawing(paths, textRect(0, name!.y, w, name!.y + name!.h), undefined, items);
}
