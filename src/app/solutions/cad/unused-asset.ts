import type { Doc } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/** Removes a picture from a draft document when no shape of a page or master shows it any more. */
export function dropUnusedAsset(doc: Doc, id: string): void {
  const { pages, masters } = plain(doc);
  const lists = [
    ...pages.map(({ shapes }) => Object.values(shapes)),
    ...Object.values(masters).map(({ shapes = [] }) => shapes),
  ];
  if (!lists.some(shapes => shapes.some(({ image }) => image?.asset === id))) delete doc.assets[id];
}
