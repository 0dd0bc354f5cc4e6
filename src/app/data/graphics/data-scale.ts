import type { Shape } from '../../core/types/index.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** How large a shape shows its data, in parts of the usual size: smaller ones where it was made smaller with its chart. */
    dataScale?: number;
  }
}

const SMALLEST = 0.01;

export function dataScale({ sol }: Shape): number {
  const scale = Number(sol?.dataScale ?? 1);
  return scale >= SMALLEST && scale < 1 ? scale : 1;
}
