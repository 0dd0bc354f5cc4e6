import { linkedPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { defaultLink, isFileAddress, wholeAddress } from '../../render/shape-link.ts';
import { runsForDrawing } from '../../ui/commands.ts';
import { openLinkedFile } from './linked-file.ts';
import { openAddress } from './open-address.ts';

/** Whether formulas put the addresses of the shape's links together. */
const makesAddresses = ({ fx = {} }: Shape) => Object.keys(fx).some(cell => /^hyperlink\..*address$/i.test(cell));

/**
 * Goes where the shape's default hyperlink leads, else its first. Refuses a link out of the drawing while a macro or an event of
 * the drawing asks for it: see `runsForDrawing`.
 */
export async function followHyperlink(shape: Shape): Promise<void> {
  const { sub, address = '' } = defaultLink(shape) ?? {};
  if (sub) {
    const page = linkedPage(store.doc.pages, sub);
    if (page) return store.setPage(page.id);
  }
  const target = address.trim();
  if (!target) {
    if (sub) store.showToast(`The page "${sub}" that this link leads to isn't there any more.`, 'error');
    return;
  }
  if (runsForDrawing()) throw new Error('a macro may not open files or addresses.');
  if (isFileAddress(target)) await openLinkedFile(target);
  else await openAddress(wholeAddress(target), { isMade: makesAddresses(shape) });
}
