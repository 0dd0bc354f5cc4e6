import { hasFont } from '../text/installed.ts';
import type { Doc, ResolvedTheme } from '../types/index.ts';
import { effectiveStyle } from './effective.ts';

/** The fonts of a drawing's texts that the machine shows others for, in alphabetical order. */
export function replacedFonts(doc: Doc, theme: ResolvedTheme): string[] {
  const fonts = new Set<string | undefined>();
  for (const page of doc.pages) {
    for (const shape of Object.values(page.shapes)) {
      const runs = shape.text?.paras.flatMap(para => para.runs) ?? [];
      if (runs.some(({ s }) => !s?.font)) fonts.add(effectiveStyle(doc, shape, theme).char.font);
      for (const { s } of runs) fonts.add(s?.font);
    }
  }
  return [...fonts].filter(font => font !== undefined && !hasFont(font)).sort() as string[];
}
