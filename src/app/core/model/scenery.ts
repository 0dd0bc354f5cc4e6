import type { Shape } from '../types/index.ts';

/** Whether a shape is the background or the border of its page, which lie behind a drawing and aren't part of it. */
export const isScenery = ({ sol }: Shape): boolean => sol !== undefined && ('background' in sol || 'border' in sol);
