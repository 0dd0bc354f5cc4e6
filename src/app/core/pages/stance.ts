import type { Page, Shape } from '../types/index.ts';

/** How a shape stands in a frame: turned, and mirrored in its own box before that. */
export type Stance = Pick<Shape, 'angle' | 'flipX' | 'flipY'>;

/** Into 0 up to 360; what is hardly different from a full turn is none. */
export function normalAngle(degrees: number): number {
  const rest = degrees % 360;
  // A full turn more would cost digits.
  const angle = rest < 0 ? rest + 360 : rest;
  return angle < 1e-9 || angle > 360 - 1e-9 ? 0 : angle;
}

const isMirrored = ({ flipX, flipY }: Stance) => Boolean(flipX) !== Boolean(flipY);

const mirroredBy = (member: Stance, group: Stance) => ({
  flipX: Boolean(member.flipX) !== Boolean(group.flipX),
  flipY: Boolean(member.flipY) !== Boolean(group.flipY),
});

/** How a member of a group stands in the frame that the group stands in. */
export function stanceOutOf(group: Stance, member: Stance): Stance {
  const turn = group.angle ?? 0;
  const own = member.angle ?? 0;
  return { angle: normalAngle(isMirrored(group) ? turn - own : turn + own), ...mirroredBy(member, group) };
}

/** How a shape that stands beside a group stands within it, looking the same. */
export function stanceInto(group: Stance, shape: Stance): Stance {
  const turn = group.angle ?? 0;
  const own = shape.angle ?? 0;
  return { angle: normalAngle(isMirrored(group) ? turn - own : own - turn), ...mirroredBy(shape, group) };
}

/** Writes a stance; no turn and no mirroring are no fields, unless the shape has them. */
export function setStance(shape: Shape, { angle, flipX, flipY }: Stance): void {
  if (angle) shape.angle = angle;
  else if (shape.angle !== undefined) delete shape.angle;
  if (flipX || shape.flipX !== undefined) shape.flipX = Boolean(flipX);
  if (flipY || shape.flipY !== undefined) shape.flipY = Boolean(flipY);
}

/** How the frame that a shape lies in stands on the page. */
export function frameStance(page: Page, shape: Shape): Stance {
  let frame: Stance = {};
  for (let up = shape.parent && page.shapes[shape.parent]; up; up = up.parent && page.shapes[up.parent]) {
    frame = stanceOutOf(up, frame);
  }
  return frame;
}

/** Whether an odd number of mirrorings stands between the shape and the page. */
export const isFrameMirrored = (frame: Stance): boolean => isMirrored(frame);
