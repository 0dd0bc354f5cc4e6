import { hasFont } from '../text/installed.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc } from '../types/index.ts';
import { effectiveStyle } from './effective.ts';

const sorted = (fonts: Set<string | undefined>) => [...fonts].filter(font => font !== undefined).sort() as string[];

/** The fonts that a drawing's shapes, bullets and numbers are written in, or would be, in alphabetical order. */
export function namedFonts(doc: Doc): string[] {
  const fonts = new Set<string | undefined>();
  for (const page of doc.pages) {
    const theme = themeOf(doc, page);
    fonts.add(theme.font);
    for (const shape of Object.values(page.shapes)) {
      const { char, para } = effectiveStyle(doc, shape, theme);
      fonts.add(char.font).add(para.bulletFont);
      for (const { runs, s } of shape.text?.paras ?? []) {
        fonts.add(s?.bulletFont);
        for (const run of runs) fonts.add(run.s?.font);
      }
    }
  }
  return sorted(fonts);
}

/** The fonts of a drawing's texts that the machine shows others for, in alphabetical order. */
export function replacedFonts(doc: Doc): string[] {
  const fonts = new Set<string | undefined>();
  for (const page of doc.pages) {
    const theme = themeOf(doc, page);
    for (const shape of Object.values(page.shapes)) {
      const runs = shape.text?.paras.flatMap(para => para.runs) ?? [];
      if (runs.some(({ s }) => !s?.font)) fonts.add(effectiveStyle(doc, shape, theme).char.font);
      for (const { s } of runs) fonts.add(s?.font);
    }
  }
  return sorted(fonts).filter(font => !hasFont(font));
}
