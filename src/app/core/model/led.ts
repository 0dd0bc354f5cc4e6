import type { Page, Shape } from '../types/index.ts';

/** Whether a shape goes where another one goes. A container that held it by itself would be torn between the two. */
export function isLed(page: Page, { callout, glue2d }: Shape): boolean {
  const leader = callout?.target ?? glue2d?.shape;
  return leader !== undefined && page.shapes[leader] !== undefined;
}
