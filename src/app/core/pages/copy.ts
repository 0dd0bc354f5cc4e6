import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page } from '../types/index.ts';

/** Copies shapes onto a draft page; gives the ids of the new top-level copies. */
export function copyShapes(
  _doc: Doc,
  _source: Page,
  _target: Page,
  _ids: readonly string[],
  _dx = 0,
  _dy = 0,
): string[] {
  return notBuilt('copyShapes');
}
