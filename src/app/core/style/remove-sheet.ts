import type { Doc, StyleRefs, StyleSheet } from '../types/index.ts';
import { original } from '../update.ts';

/** The style sheets without one of them; those based on it are then based on what it was based on. */
export function withoutStyleSheet(sheets: StyleSheet[], id: string): StyleSheet[] {
  const base = sheets.find(sheet => sheet.id === id)?.basedOn;
  return sheets.flatMap(sheet => {
    if (sheet.id === id) return [];
    if (sheet.basedOn !== id) return sheet;
    const { basedOn: _, ...rest } = sheet;
    return base === undefined || base === sheet.id ? rest : { ...rest, basedOn: base };
  });
}

/** Deletes style sheets of a draft document, and every reference to them. */
export function removeStyleSheets(doc: Doc, ids: readonly string[]): void {
  const before = original(doc);
  if (!before.styles?.some(sheet => ids.includes(sheet.id))) return;
  const left = ids.reduce(withoutStyleSheet, before.styles);
  if (left.length > 0) doc.styles = left;
  else delete doc.styles;
  before.pages.forEach((page, at) => {
    for (const shape of Object.values(page.shapes)) {
      const refs = Object.entries(shape.styleRefs ?? {});
      const kept = refs.filter(([, sheet]) => !ids.includes(sheet));
      if (kept.length === refs.length) continue;
      const target = doc.pages[at]!.shapes[shape.id]!;
      if (kept.length) target.styleRefs = Object.fromEntries(kept) as StyleRefs;
      else delete target.styleRefs;
    }
  });
}
