import type { Point } from '../types/index.ts';

const WAYS: Readonly<Record<string, Point>> = {
  tb: { x: 0, y: 1 },
  bt: { x: 0, y: -1 },
  lr: { x: 1, y: 0 },
  rl: { x: -1, y: 0 },
};

/** The direction in which a layout style leads from step to step; nothing for those that have none. */
export const flowOf = (style: string): Point | undefined =>
  /^(?:flow|tree)/.test(style) ? WAYS[style.split('-')[1] ?? 'tb'] : undefined;
