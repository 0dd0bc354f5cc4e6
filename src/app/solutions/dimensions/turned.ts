import { applyToVector } from '../../core/geometry/matrix.ts';
import { unitVector } from '../../core/geometry/rect.ts';
import { routePoints } from '../../core/model/frame.ts';
import { lineTurnRules } from '../../core/registries/rules.ts';
import type { Matrix, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { DIM_OFFSET, isDimension } from '../../render/dimension/dimension.ts';

const isNone = (length: number) => Math.abs(length) < 1e-6;

/** A dimension that measures along an axis, after a turn; `v` leads from its begin to its end before that. */
function turnedAxis(dim: DimensionData, v: Point, M: Matrix): DimensionData {
  const { kind, axis, offset = DIM_OFFSET } = dim;
  const wasAcross = kind === 'horizontal' || (kind !== 'vertical' && axis !== 'y');
  // From what is measured to the dimension line.
  const side = applyToVector(M, wasAcross ? { x: 0, y: -1 } : { x: 1, y: 0 });
  const isAcross = isNone(side.x);
  if (isAcross || isNone(side.y)) {
    const turned = Math.round(isAcross ? -side.y : side.x) * offset;
    if (kind === 'ordinate') return { ...dim, axis: isAcross ? 'x' : 'y' };
    if (kind === 'baseline') return { ...dim, axis: isAcross ? 'x' : 'y', offset: turned };
    return { ...dim, kind: isAcross ? 'horizontal' : 'vertical', offset: turned };
  }
  const isLevel = isNone(wasAcross ? v.y : v.x);
  if (!isLevel || kind === 'baseline' || kind === 'ordinate') return dim;
  const along = unitVector(applyToVector(M, v));
  return { ...dim, kind: 'aligned', offset: Math.round(side.x * along.y - side.y * along.x) * offset };
}

/** What a dimension is after its line was turned or mirrored: it measures the same, on the same side. */
export function turnedDimension(dim: DimensionData, v: Point, M: Matrix): DimensionData {
  const isMirrored = M[0] * M[3] < M[1] * M[2];
  switch (dim.kind) {
    case 'aligned':
      return isMirrored ? { ...dim, offset: -(dim.offset ?? DIM_OFFSET) } : dim;
    case 'angle':
    case 'arc':
      return isMirrored ? { ...dim, sweep: -(dim.sweep ?? 45) } : dim;
    case 'radius':
    case 'diameter':
      return dim;
    default:
      return turnedAxis(dim, v, M);
  }
}

lineTurnRules.push((line, M) => {
  const was = plain(line);
  if (!isDimension(was)) return;
  const [begin, end] = [routePoints(was)[0]!, routePoints(was).at(-1)!];
  const dim = turnedDimension(was.sol.dim, { x: end.x - begin.x, y: end.y - begin.y }, M);
  if (dim !== was.sol.dim) line.sol!.dim = dim;
});
