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
  const keys = ['x', 'y', 'w', 'h', 'angle'] as const;
  return nameAt !== undefined && keys.every(key => Math.abs((textBlock[key] ?? 0) - (nameAt[key] ?? 0)) < 1e-5);
}
