import type { Page } from '../core/types/index.ts';

/** Whether an edit may have deleted something; most don't, and then nothing is searched. */
const mayLackShapes = (before: Page, base: Page, changed: ReadonlySet<string>): boolean =>
  before.root !== base.root || [...changed].some(id => before.shapes[id]?.children !== base.shapes[id]?.children);

/** Those of the shapes of a kind that an edit has deleted. */
export const goneAmong = (
  partsOf: (page: Page) => readonly string[],
  before: Page,
  base: Page,
  changed: ReadonlySet<string>,
): string[] => (mayLackShapes(before, base, changed) ? partsOf(before).filter(id => !base.shapes[id]) : []);
