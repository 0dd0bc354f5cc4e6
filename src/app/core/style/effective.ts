import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, FullStyle, ResolvedTheme, Shape, Style } from '../types/index.ts';

/** The complete style of a shape; kept by record, so never change it. */
export function effectiveStyle(_doc: Doc, _shape: Shape, _theme: ResolvedTheme): FullStyle {
  return notBuilt('effectiveStyle');
}

/** What a style sheet gives, with what it is based on. */
export function styleSheetStyle(_doc: Doc, _id: string | undefined, _visited: Set<string> = new Set()): Style {
  return notBuilt('styleSheetStyle');
}
