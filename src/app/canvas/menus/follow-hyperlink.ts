import { isLinkAddress } from '../../core/cells/section-cells.ts';
import { linkedPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Hyperlink, Shape } from '../../core/types/index.ts';
import { defaultLink, isFileAddress, ownPlace } from '../../render/shape-link.ts';
import { run, runsForDrawing } from '../../ui/commands.ts';
import { linkPlace } from '../../ui/link-place.ts';
import { openLinkedFile } from './linked-file.ts';
import { openAddress } from './open-address.ts';

/** Whether a formula or an event wrote the link's address, or formulas put together those of the shape. */
const isMadeLink = ({ fx = {} }: Shape, link: Hyperlink) => link.isMade || Object.keys(fx).some(isLinkAddress);

/**
 * Goes where the shape's default hyperlink leads, else its first. Refuses a link out of the drawing while a macro or an event of
 * the drawing asks for it: see `runsForDrawing`.
 */
export async function followHyperlink(shape: Shape): Promise<void> {
  const link = defaultLink(shape);
  if (!link) return;
  const { address = '', newWindow } = link;
  const sub = ownPlace(link);
  if (sub) {
    const page = linkedPage(store.doc.pages, sub);
    if (page && newWindow && !runsForDrawing()) run('newWindow', page.id);
    else if (page) store.setPage(page.id);
    if (page) return;
  }
  const target = address.trim();
  if (!target) {
    if (sub) store.showToast(`The page "${sub}" that this link leads to isn't there any more.`, 'error');
    return;
  }
  if (runsForDrawing()) throw new Error('a macro may not open files or addresses.');
  const place = await linkPlace(target);
  if (isFileAddress(place)) await openLinkedFile(place);
  else await openAddress(place, { isMade: isMadeLink(shape, link) });
}
