import { rounded } from '../../lib/round.ts';

/** Turns points into CSS lengths where `px` pixels are a point. */
export const pixels = (px: number) => (points: number) => `${rounded(points * px, 3)}px`;
