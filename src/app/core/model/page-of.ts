import type { Doc, Page } from '../types/index.ts';

/** The page of an id, else the first one. */
export const pageOf = (doc: Doc, id: string): Page => doc.pages.find(page => page.id === id) ?? doc.pages[0]!;
