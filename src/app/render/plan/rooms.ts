import type { Shape } from '../../core/types/index.ts';
import { isWall } from './walls.tsx';

/** A closed shape whose outline is walls. */
export const isRoomOfWalls = (shape: Shape | undefined): shape is Shape => isWall(shape) && shape.kind !== 'line';

/** A shape that says how large a room is, or a part of one. It ends at the walls around it. */
export const isSpace = ({ kind, sol }: Shape): boolean => kind !== 'line' && sol?.space === true;

/** Whether a shape is a room on a plan, with walls of its own or without. */
export const isRoom = (shape: Shape): boolean =>
  isSpace(shape) || (shape.kind !== 'line' && shape.sol?.wallRoom !== undefined);
