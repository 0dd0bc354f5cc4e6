/*
 * Turns the rows of one geometry section into a path. Polylines, NURBS and splines are first
 * broken into straight pieces, while the other supported rows keep their type and are left to
 * vgeomRowsToSegs. Lengths that come from a master are multiplied by masterX or masterY on the
 * way. The end of one row is carried into the next, so the rows must come in drawing order.
 */
import { vgeomRowsToSegs } from '../../../core/cells/vgeom.ts';
import type { Point, Segments } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { type FormulaScale, formulaFactors, formulaNumbers, sampleNurbs } from './nurbs.ts';
import type { VisioCell, VisioRow } from './raw-shape.ts';

/**
 * A missing cell, or text that is no number, counts as 0, so that one bad cell can't put NaN into
 * the path.
 */
const numberIn = (row: VisioRow, name: string): number => {
  const value = Number(row.cells.get(name)?.v);
  return Number.isFinite(value) ? value : 0;
};

/** Cells that stretch with the shape when the whole row comes from its master. */
const STRETCHED_X = new Set(['X', 'A']);
const STRETCHED_Y = new Set(['Y', 'B']);
/**
 * In an ellipse C and D are the x and y of a point. In an elliptical arc they are an angle and a
 * ratio, which must not stretch.
 */
const ELLIPSE_X = new Set(['X', 'A', 'C']);
const ELLIPSE_Y = new Set(['Y', 'B', 'D']);

/** The outline of one section in the shape's own frame: inches from the left and bottom edge, y upwards. */
export function geometryRowsToSegs(
  context: VisioImportContext,
  rows: readonly VisioRow[],
  fromMaster: ReadonlySet<VisioRow | VisioCell>,
  { width, height, masterX, masterY }: FormulaScale,
): Segments {
  const drawn: { t: string; ix: number; v: Record<string, number> }[] = [];
  let at: Point = { x: 0, y: 0 };
  const lineTo = ({ x, y }: Point) => drawn.push({ t: 'LineTo', ix: 0, v: { X: x, Y: y } });

  for (const row of rows) {
    if (!row.t) continue;
    const isRelative = row.t.startsWith('Rel');
    /** Whether a cell says how the master is, which may be of another size. A row may have some cells from there. */
    const isMasters = (cell: VisioCell | undefined) =>
      fromMaster.has(row) || (cell !== undefined && fromMaster.has(cell));
    // An X of 2 from the master becomes 3 when masterX is 1.5. Relative rows hold parts of the
    // width and height, so they fit a shape of another size without a factor.
    const stretched = (name: string, factor: number) =>
      numberIn(row, name) * (!isRelative && isMasters(row.cells.get(name)) ? factor : 1);
    const scaleOf = (points: VisioCell | undefined): FormulaScale =>
      isMasters(points) ? { width, height, masterX, masterY } : { width, height, masterX: 1, masterY: 1 };
    const end: Point = { x: stretched('X', masterX), y: stretched('Y', masterY) };
    switch (row.t) {
      case 'PolylineTo': {
        const cell = row.cells.get('A');
        // The first two numbers tell how x and y are given, the rest are pairs of x and y. A
        // number left over without a partner is ignored.
        const [xType = 0, yType = 0, ...values] = formulaNumbers(cell?.f || cell?.v || '');
        const [fx, fy] = formulaFactors(xType, yType, scaleOf(cell));
        for (let i = 0; i + 1 < values.length; i += 2) lineTo({ x: values[i]! * fx, y: values[i + 1]! * fy });
        lineTo(end);
        break;
      }
      case 'NURBSTo': {
        const cell = row.cells.get('E');
        const [a, b, c, d] = ['A', 'B', 'C', 'D'].map(name => numberIn(row, name)) as [number, number, number, number];
        for (const p of sampleNurbs(cell?.f || cell?.v || '', at, end, { a, b, c, d }, scaleOf(cell))) lineTo(p);
        break;
      }
      case 'SplineStart':
      case 'SplineKnot':
        lineTo(end);
        break;
      case 'InfiniteLine':
        continue;
      case 'MoveTo':
      case 'LineTo':
      case 'RelMoveTo':
      case 'RelLineTo':
      case 'ArcTo':
      case 'EllipticalArcTo':
      case 'RelEllipticalArcTo':
      case 'RelCubBezTo':
      case 'RelQuadBezTo':
      case 'Ellipse': {
        const v: Record<string, number> = {};
        const [across, up] = row.t === 'Ellipse' ? [ELLIPSE_X, ELLIPSE_Y] : [STRETCHED_X, STRETCHED_Y];
        for (const name of row.cells.keys()) {
          v[name] = stretched(name, across.has(name) ? masterX : up.has(name) ? masterY : 1);
        }
        // A bow has no direction of its own.
        if (row.t === 'ArcTo') v.A = stretched('A', Math.min(Math.abs(masterX), Math.abs(masterY)));
        drawn.push({ t: row.t, ix: 0, v });
        break;
      }
      default:
        // The row is left out as a whole, and `at` stays where the last known row ended.
        context.warnings.add(`Geometry row ${row.t} isn't supported yet`);
        continue;
    }
    // NURBS rows start from this point and need it in inches: a relative X of 0.5 in a shape 4
    // wide gives 2.
    at = isRelative ? { x: end.x * width, y: end.y * height } : end;
  }
  return vgeomRowsToSegs(drawn, width, height);
}
