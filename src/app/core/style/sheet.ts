/*
 * Resolves a style sheet by laying its own parts over those of its base, limited to the groups it
 * includes.
 */
import type { Doc, Style } from '../types/index.ts';

/** What a style sheet gives, with what it is based on. */
export function styleSheetStyle(doc: Doc, id: string | undefined, visited: Set<string> = new Set()): Style {
  const sheet = id && !visited.has(id) ? doc.styles?.find(sheet => sheet.id === id) : undefined;
  if (!sheet) return {};
  // Noted before the recursion, so sheets based on each other end with an empty style when the
  // first comes round again.
  visited.add(sheet.id);
  const style = { ...styleSheetStyle(doc, sheet.basedOn, visited) };
  const own = sheet.style;
  const add = <K extends 'line' | 'char' | 'para' | 'block' | 'effects'>(...parts: K[]) => {
    for (const part of parts) if (own[part]) style[part] = { ...style[part], ...own[part] };
  };
  if (sheet.includes.fill) {
    if (own.fill) style.fill = own.fill;
    add('effects');
  }
  if (sheet.includes.line) add('line');
  if (sheet.includes.text) add('char', 'para', 'block');
  return style;
}
