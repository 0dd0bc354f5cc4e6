/** What may stand before a root element: the declaration, comments, the document type with its entities. */
const PROLOG = /^(?:\s+|<\?[^>]*>|<!--[\s\S]*?-->|<!DOCTYPE[^[>]*(?:\[[\s\S]*?\]\s*)?>)/i;
const ROOT = /^<(?:[\w.-]+:)?([\w.-]+)[\s/>]/;

/** The name of an XML text's root element, without its prefix; empty for other texts. The beginning is enough. */
export function xmlRootName(text: string): string {
  let rest = text.replace(/^\uFEFF/, '');
  for (let before = PROLOG.exec(rest); before; before = PROLOG.exec(rest)) rest = rest.slice(before[0].length);
  return ROOT.exec(rest)?.[1] ?? '';
}
