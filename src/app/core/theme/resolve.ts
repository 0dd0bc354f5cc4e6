import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page, ResolvedTheme, ThemeRef } from '../types/index.ts';

export function resolveTheme(_ref: ThemeRef): ResolvedTheme {
  return notBuilt('resolveTheme');
}

/** The theme reference in force on a page, else the document's. */
export function themeRefOf(doc: Doc, page?: Page): ThemeRef {
  return page?.theme ?? doc.theme;
}

/** The resolved theme in force on a page; one object for as long as the reference stays the same. */
export function themeOf(_doc: Doc, _page?: Page): ResolvedTheme {
  return notBuilt('themeOf');
}
