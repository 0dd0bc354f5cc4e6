import type { Shape, TextBlock } from '../../core/types/index.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The text block that keeps the name of a room clear of furniture; another one is the user's. */
    nameAt?: TextBlock;
  }
}

/** Whether nobody has moved the name of a room. Some files keep fewer decimals of its place than of what was worked out. */
export function isNameUnmoved({ textBlock, sol }: Shape): boolean {
  if (!textBlock) return true;
  const { nameAt } = sol ?? {};
  const isNear = (key: 'x' | 'y' | 'w' | 'h') => Math.abs(textBlock[key] - nameAt![key]) < 1e-5;
  return nameAt !== undefined && !textBlock.angle && isNear('x') && isNear('y') && isNear('w') && isNear('h');
}
