import type { Page } from '../../core/types/index.ts';

/** The keys of all shape data on a page, in the order first met. */
export const shapeFieldKeys = ({ shapes }: Page): string[] => [
  ...new Set(Object.values(shapes).flatMap(({ data }) => (data ?? []).map(({ key }) => key))),
];
