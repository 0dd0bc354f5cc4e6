/*
 * Reads and writes one geometry cell, given by its section number and the rest of its name.
 * Reading and writing branch alike on whether the shape has raw sections, so a written cell is
 * found again in the same place. Undefined means that there is no such cell or that it can't be
 * written. Changes are built from copies and returned; the shape itself isn't touched.
 */
import type { CellValue } from '../formula/types.ts';
import { boolValue, numValue } from '../formula/value.ts';
import { VGEOM_ROW_CELLS, VGEOM_ROW_TYPES, vgeomCellUnit } from '../model/vgeom-rows.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { PathSpec, Segment, Shape, VgeomSection } from '../types/index.ts';
import { canTakePaths, outlineTextBlock } from './outline-text.ts';
import { type Change, flag, flagOf, inches, numberOf, type ShapeSheet, truthOf } from './shape-cell.ts';
import { drawnPaths, vgeomToPaths } from './vgeom.ts';

/**
 * The Geometry sections of a shape: its raw sections when a file brought some, else its outline with one section for
 * each path and one row for each segment. Writing into an outline makes it the shape's own.
 */

const ROW_CELL = /^([XYABCD])(\d+)$/i;

export function geometryValue(sheet: ShapeSheet, n: number, rest: string): CellValue | undefined {
  return sheet.s.vgeom ? rawValue(sheet.s.vgeom, n, rest) : outlineValue(sheet, n, rest);
}

export function geometryChange(
  sheet: ShapeSheet,
  n: number,
  rest: string,
  value: CellValue,
): Change<Shape> | undefined {
  return sheet.s.vgeom ? rawChange(sheet.s, sheet.s.vgeom, n, rest, value) : outlineChange(sheet, n, rest, value);
}

/**
 * Matches without regard to case and gives the key as the section spells it; undefined means that
 * the name may be a row cell.
 */
const sectionFlag = (rest: string) =>
  (['noFill', 'noLine', 'noShow'] as const).find(key => key.toLowerCase() === rest.toLowerCase());

function rawValue(sections: readonly VgeomSection[], n: number, rest: string): CellValue | undefined {
  const section = sections.find(other => other.n === n);
  const key = sectionFlag(rest);
  if (!section) return undefined;
  if (key) return flag(section[key]);
  const [, letter, index] = ROW_CELL.exec(rest) ?? [];
  const column = letter?.toUpperCase();
  const row = column && section.rows.find(other => other.ix === Number(index));
  // A column that the row's type doesn't have is no cell at all, while one that it has but that
  // holds no value reads as 0 below.
  if (!row || !VGEOM_ROW_TYPES.has(row.t) || !VGEOM_ROW_CELLS[row.t]!.includes(column)) return undefined;
  return numValue(row.v[column] ?? 0, vgeomCellUnit(row.t, column));
}

function rawChange(
  s: Shape,
  sections: readonly VgeomSection[],
  n: number,
  rest: string,
  value: CellValue,
): Change<Shape> | undefined {
  // Reading first proves that the section and the flag or row cell exist, so the mapping below
  // can't add new columns to a row.
  if (!rawValue(sections, n, rest)) return undefined;
  const key = sectionFlag(rest);
  const [, letter = '', index] = ROW_CELL.exec(rest) ?? [];
  const vgeom = sections.map(section => {
    if (section.n !== n) return section;
    if (key) {
      const { [key]: _, ...others } = section;
      // A flag that is off is left out rather than stored as false.
      return flagOf(value) ? { ...others, [key]: true } : others;
    }
    const rows = section.rows.map(row =>
      row.ix === Number(index) ? { ...row, v: { ...row.v, [letter.toUpperCase()]: numberOf(value) } } : row,
    );
    return { ...section, rows };
  });
  // The drawn paths are derived from all the sections, so they are built anew with each write;
  // otherwise the shape would go on showing the old outline.
  return { vgeom, geom: { t: 'path', paths: vgeomToPaths(vgeom, s.w, s.h) } };
}

/** Where a segment keeps what a column shows; a move and a line have an end only. */
function partOf(seg: Segment, column: string): { at: number; vertical: boolean } | undefined {
  // Slot 0 of a segment is its kind, hence the `at + 1`. In a curve, A to D are the control points
  // and X and Y the end: X is at index 4, so in slot 5, and an odd index such as Y's 5 is
  // vertical.
  const columns = seg[0] === 2 ? 'ABCDXY' : 'XY';
  const at = columns.indexOf(column);
  return at < 0 ? undefined : { at: at + 1, vertical: at % 2 === 1 };
}

/** The place of a row's segment in its path; closes are no rows. */
function segmentAt(segs: readonly Segment[], row: number): number {
  let count = 0;
  // Rows count from 1. In move, line, close, move, row 3 is at index 3, as the close isn't
  // counted; a row that doesn't exist gives -1.
  return segs.findIndex(seg => seg[0] !== 3 && ++count === row);
}

function outlineValue({ doc, s }: ShapeSheet, n: number, rest: string): CellValue | undefined {
  const path = shapeGeometry(doc, s).paths[n - 1];
  if (!path) return undefined;
  const key = sectionFlag(rest);
  // What isn't shown still says whether it would have a fill and a line.
  const own: PathSpec | undefined = s.geom?.t === 'path' ? s.geom.paths[n - 1] : undefined;
  const { isOff = false, fill = true, stroke = true }: PathSpec = own ?? path;
  if (key) return boolValue({ noFill: !fill, noLine: !stroke, noShow: isOff }[key]);

  const [, letter, index] = ROW_CELL.exec(rest) ?? [];
  const seg = letter && path.segs[segmentAt(path.segs, Number(index))];
  const part = seg && partOf(seg, letter.toUpperCase());
  if (!part) return undefined;
  const v = seg[part.at] as number;
  // Moves and lines show inches from the bottom, curves fractions of the box. With a height of 2,
  // a stored y of 0.5 reads as 1.5 on a line and as 0.75 on a curve.
  if (seg[0] !== 2) return inches(part.vertical ? s.h - v : v);
  return numValue(part.vertical ? 1 - v / (s.h || 1) : v / (s.w || 1));
}

function outlineChange({ doc, s }: ShapeSheet, n: number, rest: string, value: CellValue): Change<Shape> | undefined {
  const own = s.geom?.t === 'path' ? s.geom.paths : undefined;
  // These paths are in fractions of the box, unlike those in inches that `outlineValue` reads from
  // `shapeGeometry`.
  const paths = own ?? drawnPaths(doc, s);
  const path = paths[n - 1];
  if (!path || !(own || canTakePaths(doc, s))) return undefined;
  const changed = changedPath(path, rest, value, s.w || 1, s.h || 1);
  if (!changed) return undefined;
  const geom = { t: 'path' as const, paths: paths.map(other => (other === path ? changed : other)) };
  // A shape that already has its own paths needs no more than the new geometry. The first write
  // also has to store connection points and text place, as the old outline no longer supplies
  // them.
  if (own) return { geom };
  // Its text and connectors stay where the old outline had them.
  const textBlock = s.textBlock ?? outlineTextBlock(doc, s);
  return { geom, conns: shapeGeometry(doc, s).cxn, ...(textBlock && { textBlock }) };
}

/** A path in fractions of a box of w by h inches, with one cell written. */
function changedPath(path: PathSpec, rest: string, value: CellValue, w: number, h: number): PathSpec | undefined {
  const key = sectionFlag(rest);
  if (key === 'noFill') return { ...path, fill: !truthOf(value) };
  if (key === 'noLine') return { ...path, stroke: !truthOf(value) };
  if (key === 'noShow') {
    // `isOff` is removed when the path is shown, not set to false.
    const { isOff: _, ...shown } = path;
    return truthOf(value) ? { ...shown, isOff: true } : shown;
  }

  const [, letter, index] = ROW_CELL.exec(rest) ?? [];
  // An index of -1 finds no segment, so an unknown name or row ends in undefined below.
  const at = letter ? segmentAt(path.segs, Number(index)) : -1;
  const old = path.segs[at];
  const part = old && partOf(old, letter!.toUpperCase());
  if (!part) return undefined;
  const seg = [...old] as Segment;
  // Curve cells already hold fractions, so they are divided by 1. For a line in a box 4 high, a Y
  // of 1 becomes 0.25 and is stored from the top as 0.75.
  const size = seg[0] === 2 ? 1 : part.vertical ? h : w;
  const v = numberOf(value) / size;
  (seg as number[])[part.at] = part.vertical ? 1 - v : v;
  return { ...path, segs: path.segs.map((other, i) => (i === at ? seg : other)) };
}
