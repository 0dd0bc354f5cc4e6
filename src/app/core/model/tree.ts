import { notBuilt } from '../../lib/not-built.ts';
import type { Container, Page } from '../types/index.ts';

/** Ids of all shapes below a shape, depth first, appended to `into`. */
export function descendants(_page: Page, _id: string, _into: string[] = []): string[] {
  return notBuilt('descendants');
}

/** The top-level shape that contains the shape. */
export function topAncestor(_page: Page, _id: string): string {
  return notBuilt('topAncestor');
}

/** Ids of all shapes of the page's tree, in tree order. */
export function allIdsInOrder(_page: Page): string[] {
  return notBuilt('allIdsInOrder');
}

/** Ids of the visible top-level shapes as a person reads them. */
export function shapesInReadingOrder(_page: Page): string[] {
  return notBuilt('shapesInReadingOrder');
}

/** Space that a container's heading takes on each side. */
export function headingInsets(_cont: Container | undefined): { l: number; t: number; r: number; b: number } {
  return notBuilt('headingInsets');
}
