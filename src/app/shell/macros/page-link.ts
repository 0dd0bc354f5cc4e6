import type { Doc, Page } from '../../core/types/index.ts';

/** The page that a link inside the drawing names: by its name, which a shape's may follow behind "/", or by its id. */
export function linkedPage(doc: Doc, link: string): Page | undefined {
  const wanted = link.split('/')[0]!.trim();
  const name = wanted.toLowerCase();
  return doc.pages.find(page => page.name.toLowerCase() === name) ?? doc.pages.find(page => page.id === wanted);
}
