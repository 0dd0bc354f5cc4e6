import { store } from '../../core/store/store.ts';
import type { Doc, Hyperlink, Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { folderOf } from '../../lib/file-name.ts';
import { defaultLink, isRelative } from '../../render/shape-link.ts';
import { linkPlace } from '../../ui/link-place.ts';

/** The links of a page that say no place to begin at, as "plan.pdf". */
const relativeLinks = ({ shapes }: Page): { id: string; link: Hyperlink; address: string }[] =>
  Object.values(shapes).flatMap(shape => {
    const link = defaultLink(shape);
    const address = link?.address?.trim();
    return link && address && isRelative(address) ? [{ id: shape.id, link, address }] : [];
  });

/**
 * The drawing with links that lead from anywhere to where they lead from the drawing, and the number of those on the given
 * pages for which there is no such place. Folders often bear their user's name: a drawing without personal information
 * doesn't tell where it lies.
 */
export async function withWholeLinks(doc: Doc, pages: readonly Page[]): Promise<{ doc: Doc; lost: number }> {
  const places = new Map<string, string>();
  const found = doc.pages.map(relativeLinks);
  const secret = doc.props.noPersonal && store.filePath && `${folderOf(store.filePath)}/`;
  for (const { address } of found.flat()) {
    if (places.has(address)) continue;
    const place = await linkPlace(address);
    places.set(address, secret && place.startsWith(secret) ? address : place);
  }
  const shown = new Set(pages.map(({ id }) => id));
  const isLost = ({ address }: { address: string }) => isRelative(places.get(address)!);
  return {
    doc: update(doc, draft => {
      for (const [at, links] of found.entries()) {
        for (const { id, link, address } of links) {
          const own = draft.pages[at]!.shapes[id]!.links!.find(other => other.id === link.id);
          if (own) own.address = places.get(address)!;
        }
      }
    }),
    lost: doc.pages.reduce((sum, { id }, at) => sum + (shown.has(id) ? found[at]!.filter(isLost).length : 0), 0),
  };
}
