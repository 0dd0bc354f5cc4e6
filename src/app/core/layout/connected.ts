import type { Page } from '../types/index.ts';

/** The shapes at the ends of connectors. */
export const connectedOn = (page: Page): ReadonlySet<string | undefined> =>
  new Set(Object.values(page.shapes).flatMap(({ conn }) => [conn?.begin?.shape, conn?.end?.shape]));
