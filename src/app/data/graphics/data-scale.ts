import type { Shape } from '../../core/types/index.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The width at which a shape shows its data in their usual size, where both were made smaller. */
    dataWidth?: number;
  }
}

const SMALLEST = 0.01;

/** How large a shape shows its data, in parts of the usual size. */
export function dataScale({ sol, w }: Pick<Shape, 'sol' | 'w'>): number {
  const scale = w / Number(sol?.dataWidth);
  return scale >= SMALLEST && scale < 1 ? scale : 1;
}
