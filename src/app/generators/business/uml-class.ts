import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedGeom, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { enlarged } from '../magnified.ts';
import { inOneLine, measuredWidth, textWidth } from '../text-width.ts';
import { rowScale } from './row-scale.ts';

export interface UmlClass {
  name: string;
  /** Stands above the name between guillemets. */
  stereo?: string;
  /** One line of text each, as `ops`. */
  attrs: string[];
  ops: string[];
  /** The user has given the class its width: it doesn't get wider by itself. */
  isSized?: boolean;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    uml?: UmlClass;
  }
}

const { rect, line, P } = PATH_KIT;

export const UML_ROW_H = 0.17;

/** What the lines of a row keep from the sides of the class, together, and further lines more than the first. */
const MARGIN = 0.1;
const INDENT = 0.12;
/** A class gets no wider by itself for its attributes and operations: longer ones are broken. */
const WIDEST = 3;

export interface UmlRow {
  section: 'name' | 'attrs' | 'ops';
  index: number;
  y: number;
  h: number;
  /** The text as it stands there. */
  lines: readonly string[];
}

/** A row in as many lines as it needs, broken behind blanks, commas and opening brackets, or else anywhere. */
function inLines(text: string, width: number): string[] {
  const room = (lines: readonly string[]) => width - MARGIN - (lines.length > 0 ? INDENT : 0);
  const fits = (part: string, lines: readonly string[]) => measuredWidth(part.trimEnd(), 8) <= room(lines) + 1e-6;
  if (fits(text, [])) return [text];
  const lines: string[] = [];
  let line = '';
  for (const part of text.split(/(?<=[\s,(])/)) {
    if (line && !fits(line + part, lines)) {
      lines.push(line.trimEnd());
      line = '';
    }
    line += part;
    while (!fits(line, lines) && line.trimEnd().length > 1) {
      let end = line.length - 1;
      while (end > 1 && !fits(line.slice(0, end), lines)) end--;
      lines.push(line.slice(0, end));
      line = line.slice(end);
    }
  }
  return line.trim() ? [...lines, line.trimEnd()] : lines;
}

/**
 * Where everything in a class lies, in inches below its top edge; all of it `umlScale` times larger in the shape. Rows are
 * broken where a width is given.
 */
export function umlLayout({ name, stereo, attrs, ops }: UmlClass, width?: number) {
  const header = stereo ? 0.42 : 0.3;
  const stack = (section: 'attrs' | 'ops', texts: readonly string[], top: number) => {
    let y = top + 0.03;
    const rows = texts.map((text, index): UmlRow => {
      const lines = width === undefined ? [text] : inLines(text, width);
      const row = { section, index, y, h: lines.length * UML_ROW_H, lines };
      y += row.h;
      return row;
    });
    return { rows, end: y, bottom: Math.max(top + UML_ROW_H, y + 0.03) };
  };
  const inAttrs = stack('attrs', attrs, header);
  const opsTop = inAttrs.bottom;
  const inOps = stack('ops', ops, opsTop);
  const rowIn = (section: 'attrs' | 'ops', index: number): UmlRow => {
    const { rows, end } = section === 'attrs' ? inAttrs : inOps;
    return rows[index] ?? { section, index, y: end + (index - rows.length) * UML_ROW_H, h: UML_ROW_H, lines: [] };
  };
  const title: UmlRow = {
    section: 'name',
    index: 0,
    y: stereo ? 0.16 : 0,
    h: stereo ? 0.26 : header,
    lines: [name],
  };
  const height = inOps.bottom;
  return {
    header,
    opsTop,
    /** What the class needs to hold all its rows. */
    height,
    /** The same without the place for operations where there are none. */
    least: ops.length > 0 ? height : opsTop,
    /** The place of a row, also of one that isn't there yet. */
    rowIn,
    rows: [title, ...inAttrs.rows, ...inOps.rows],
  };
}

/** The layout in a box with letters of the usual size: rows that are too long are broken if there is room for that below. */
function layoutIn(uml: UmlClass, w: number, h: number) {
  const broken = umlLayout(uml, w);
  return broken.least <= h + 0.01 ? broken : umlLayout(uml);
}

/** The layout of a class as it is drawn. */
export function drawnLayout(shape: Pick<Shape, 'style' | 'sol' | 'w' | 'h'>) {
  const k = umlScale(shape);
  return layoutIn(shape.sol?.uml ?? SAMPLE, shape.w / k, shape.h / k);
}

/** How wide a class has to be to show its rows whole, with letters of the usual size; very long ones are broken. */
export const umlWidth = ({ name, attrs, ops }: UmlClass): number =>
  MARGIN +
  Math.max(
    textWidth(name, 9),
    Math.min(WIDEST - MARGIN, Math.max(0, ...[...attrs, ...ops].map(row => textWidth(row, 8)))),
  );

/** The size that a class of a size needs for its rows, all with letters of the usual size. It never gets smaller. */
export function umlSize(uml: UmlClass, { w, h }: { w: number; h: number }): { w: number; h: number } {
  const isBroken = umlLayout(uml, w).rows.some(({ lines }) => lines.length > 1);
  const width = isBroken && !uml.isSized ? Math.max(w, umlWidth(uml)) : w;
  return { w: width, h: Math.max(h, umlLayout(uml, width).least) };
}

const SAMPLE: UmlClass = { name: 'Class', attrs: ['- attribute : Type'], ops: ['+ operation() : void'] };

/** How much larger than usual the rows of a class are drawn. */
export function umlScale(shape: Pick<Shape, 'style' | 'sol' | 'h'>, h = shape.h): number {
  const uml = shape.sol?.uml ?? SAMPLE;
  return rowScale(shape, h, umlLayout(uml).least);
}

GENERATORS.umlClass = (shape, w, h) =>
  enlarged((w, h) => drawClass(shape.sol?.uml ?? SAMPLE, w, h), umlScale(shape, h), w, h);

function drawClass(uml: UmlClass, w: number, h: number): ResolvedGeom {
  const { header, opsTop, rows } = layoutIn(uml, w, h);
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
  const items = rows.flatMap(({ section, y, h, lines }): TextItem[] => {
    if (section === 'name')
      return [{ x: 0, y, w, h, text: uml.name, size: 9, bold: true, color: '@dk1', isTitle: true }];
    return lines.map((text, i) => {
      const indent = i > 0 ? INDENT : 0;
      const room = w - MARGIN - indent;
      return {
        x: 0.06 + indent,
        y: y + i * UML_ROW_H,
        w: room,
        h: UML_ROW_H,
        text: inOneLine(text, 8, room),
        size: 8,
        align: 'left',
        color: '@dk1',
        isOnFill: true,
        oneLine: true,
      };
    });
  });
  if (uml.stereo)
    items.unshift({ x: 0, y: 0.02, w, h: 0.16, text: `«${uml.stereo}»`, size: 7, italic: true, color: '@dk1' });
  const [name] = rows;
  return drawing(paths, textRect(0, name!.y, w, name!.y + name!.h), undefined, items);
}
