import { vgeomRowsToSegs } from '../../../core/cells/vgeom.ts';
import type { Point, Segments } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { type FormulaScale, formulaFactors, formulaNumbers, sampleNurbs } from './nurbs.ts';
import type { VisioRow } from './raw-shape.ts';

const numberIn = (row: VisioRow, name: string): number => {
  const value = Number(row.cells.get(name)?.v);
  return Number.isFinite(value) ? value : 0;
};

/** Cells that stretch with the shape when the whole row comes from its master. */
const STRETCHED_X = new Set(['X', 'A']);
const STRETCHED_Y = new Set(['Y', 'B']);
const ELLIPSE_X = new Set(['X', 'A', 'C']);
const ELLIPSE_Y = new Set(['Y', 'B', 'D']);

/** The outline of one section in the shape's own frame: inches from the left and bottom edge, y upwards. */
export function geometryRowsToSegs(
  context: VisioImportContext,
  rows: readonly VisioRow[],
  masterRows: ReadonlySet<VisioRow>,
  { width, height, masterX, masterY }: FormulaScale,
): Segments {
  const drawn: { t: string; ix: number; v: Record<string, number> }[] = [];
  let at: Point = { x: 0, y: 0 };
  const lineTo = ({ x, y }: Point) => drawn.push({ t: 'LineTo', ix: 0, v: { X: x, Y: y } });

  for (const row of rows) {
    if (!row.t) continue;
    const isMaster = masterRows.has(row);
    const [mx, my] = isMaster && !row.t.startsWith('Rel') ? [masterX, masterY] : [1, 1];
    const end: Point = { x: numberIn(row, 'X') * mx, y: numberIn(row, 'Y') * my };
    switch (row.t) {
      case 'PolylineTo': {
        const cell = row.cells.get('A');
        const [xType = 0, yType = 0, ...values] = formulaNumbers(cell?.f || cell?.v || '');
        const [fx, fy] = formulaFactors(xType, yType, { width, height, masterX: mx, masterY: my });
        for (let i = 0; i + 1 < values.length; i += 2) lineTo({ x: values[i]! * fx, y: values[i + 1]! * fy });
        lineTo(end);
        break;
      }
      case 'NURBSTo': {
        const cell = row.cells.get('E');
        const [a, b, c, d] = ['A', 'B', 'C', 'D'].map(name => numberIn(row, name)) as [number, number, number, number];
        const scale = { width, height, masterX: mx, masterY: my };
        for (const p of sampleNurbs(cell?.f || cell?.v || '', at, end, { a, b, c, d }, scale)) lineTo(p);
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
          v[name] = numberIn(row, name) * (across.has(name) ? mx : up.has(name) ? my : 1);
        }
        // A bow has no direction of its own.
        if (row.t === 'ArcTo') v.A = numberIn(row, 'A') * Math.min(Math.abs(mx), Math.abs(my));
        drawn.push({ t: row.t, ix: 0, v });
        break;
      }
      default:
        context.warnings.add(`Geometry row ${row.t} isn't supported yet`);
        continue;
    }
    at = row.t.startsWith('Rel') ? { x: end.x * width, y: end.y * height } : end;
  }
  return vgeomRowsToSegs(drawn, width, height);
}
