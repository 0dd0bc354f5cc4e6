import type { Doc, StyleRefs, StyleSheet } from '../types/index.ts';
import { original } from '../update.ts';

/** The style sheets without one of them; those based on it are then based on what it was based on. */
function withoutStyleSheet(sheets: readonly StyleSheet[], id: string): StyleSheet[] {
  const base = sheets.find(sheet => sheet.id === id)?.basedOn;
  return sheets.flatMap(sheet => {
    if (sheet.id === id) return [];
    if (sheet.basedOn !== id) return sheet;
    const { basedOn: _, ...rest } = sheet;
    return base === undefined || base === sheet.id ? rest : { ...rest, basedOn: base };
  });
}

/** Deletes a style sheet of a draft document, and every reference to it. */
export function removeStyleSheet(doc: Doc, id: string): void {
  const before = original(doc);
  if (!before.styles?.some(sheet => sheet.id === id)) return;
  doc.styles = withoutStyleSheet(before.styles, id);
  before.pages.forEach((page, at) => {
    for (const shape of Object.values(page.shapes)) {
      const refs = Object.entries(shape.styleRefs ?? {});
      const kept = refs.filter(([, sheet]) => sheet !== id);
      if (kept.length === refs.length) continue;
      const target = doc.pages[at]!.shapes[shape.id]!;
      if (kept.length) target.styleRefs = Object.fromEntries(kept) as StyleRefs;
      else delete target.styleRefs;
    }
  });
}
