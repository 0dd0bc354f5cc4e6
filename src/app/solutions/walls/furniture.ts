import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { isOpening } from './openings.ts';

/** Things that stand on a plan in their real size. */
export const isFurniture = (doc: Doc, shape: Shape): boolean =>
  shape.kind !== 'line' &&
  !isWall(shape) &&
  !isOpening(shape) &&
  !shape.sol?.space &&
  masterOf(doc, shape)?.scale !== undefined;
