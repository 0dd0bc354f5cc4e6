/*
 * Writes outlines as geometry sections of a sheet. Paths in fractions of a box become relative
 * rows, with y turned to run upwards, while a shape that keeps its raw sections gets those back
 * cell by cell with their formulas. Both ways share the same section flags.
 */
import { vgeomCellUnit } from '../../../core/model/vgeom-rows.ts';
import type { Segments, Shape } from '../../../core/types/index.ts';
import { numberText, type Row, type Section, type Sheet } from './sheet.ts';

/** A path in fractions of the shape's box, y downwards. */
export interface BoxPath {
  /**
   * Each segment starts with its type: 0 moves, 1 draws a line, 2 a cubic curve and 3 closes the
   * path. The coordinates follow.
   */
  segs: Segments;
  fill: boolean;
  stroke: boolean;
  /** It leaves its fill to another one that it lies in. */
  isWithin?: true;
}

/** A path in inches of a box as fractions of it. */
export const inFractions = (segs: Segments, w: number, h: number): Segments =>
  segs.map(seg => seg.map((value, i) => (i ? value / ((i % 2 ? w : h) || 1) : value)) as Segments[number]);

/**
 * The cells say what is absent, so every flag is turned round: a path with a fill gets NoFill
 * false.
 */
function geometrySection(sheet: Sheet, ix: number, fill: boolean, stroke: boolean, show = true): Section {
  const section = sheet.section('Geometry', ix);
  section.set('NoFill', !fill).set('NoLine', !stroke).set('NoShow', !show).set('NoSnap', 0).set('NoQuickDrag', 0);
  return section;
}

export function pathSections(sheet: Sheet, paths: readonly BoxPath[]): void {
  for (const [i, { segs, fill, stroke }] of paths.entries()) pathRows(geometrySection(sheet, i, fill, stroke), segs);
}

/**
 * Rows are numbered from 1 by the count so far, so they must be added in drawing order.
 */
function pathRows(section: Section, segs: Segments): void {
  const row = (t: string) => section.row({ t, ix: section.rows.length + 1 });
  // A point at 0.25 from the top is written as 0.75 from the bottom.
  const at = (cells: Row, x: number, y: number) => cells.set('X', x).set('Y', 1 - y);
  let start = [0, 0];
  let last = start;
  for (const seg of segs) {
    // Closing has no row type of its own here: a line back to the start is added, but only if the
    // path isn't there already, so that no line of zero length arises.
    if (seg[0] === 3) {
      if (Math.abs(last[0]! - start[0]!) > 1e-9 || Math.abs(last[1]! - start[1]!) > 1e-9) {
        at(row('RelLineTo'), start[0]!, start[1]!);
      }
      last = start;
      continue;
    }
    // The end point is the last pair of any segment, whether it has two coordinates or six.
    const end = seg.slice(-2);
    const cells = row(seg[0] === 0 ? 'RelMoveTo' : seg[0] === 1 ? 'RelLineTo' : 'RelCubBezTo');
    at(cells, end[0]!, end[1]!);
    if (seg[0] === 2) {
      cells
        .set('A', seg[1])
        .set('B', 1 - seg[2])
        .set('C', seg[3])
        .set('D', 1 - seg[4]);
    }
    // A later close returns to the latest move, so each subpath needs its own start.
    if (seg[0] === 0) start = end;
    last = end;
  }
}

/** Raw cells keep one decimal more: their formulas are compared with them. */
const raw = (value: number) => numberText(value, 10);

/** The sections and control handles of a shape that keeps them raw, with their formulas. */
export function rawSections(
  sheet: Sheet,
  { vgeom = [], controls = [], fx = {} }: Shape,
  renumbered: (formula: string) => string,
): void {
  const formula = (key: string) => (fx[key] === undefined ? undefined : renumbered(fx[key]));
  for (const { n, rows, noFill, noLine, noShow } of vgeom) {
    // Sections are numbered from 1 in names and from 0 in the file: the X of row 2 in the first
    // one has index 0 here and the key "Geometry1.X2" in `fx`.
    const section = geometrySection(sheet, n - 1, !noFill, !noLine, !noShow);
    for (const { t, ix, v } of rows) {
      const row = section.row({ t, ix });
      for (const [name, value] of Object.entries(v)) {
        const unit = vgeomCellUnit(t, name) === 'in' ? 'IN' : undefined;
        row.set(name, raw(value), unit, formula(`Geometry${n}.${name}${ix}`));
      }
    }
  }
  const section = sheet.section('Controls');
  for (const { name, x, y, xCon = 0, yCon = 0, prompt } of controls) {
    const row = section
      .row({ n: name })
      .set('X', raw(x), 'IN', formula(`Controls.${name}.X`))
      .set('Y', raw(y), 'IN', formula(`Controls.${name}.Y`))
      .set('XDyn', raw(x), 'IN')
      .set('YDyn', raw(y), 'IN')
      .set('XCon', xCon)
      .set('YCon', yCon)
      .set('CanGlue', 0);
    if (prompt) row.set('Prompt', prompt);
  }
}
