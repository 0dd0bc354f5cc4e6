import type { Doc, Page, Shape } from '../types/index.ts';

/** A diagram type that puts its shapes in order itself. */
export interface OwnLayout {
  has(shape: Shape): boolean;
  /** Lays out all of its charts on a draft page. */
  arrange(doc: Doc, page: Page): void;
}

export const ownLayouts: OwnLayout[] = [];
