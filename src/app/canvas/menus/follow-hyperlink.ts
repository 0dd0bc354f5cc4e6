import { linkedPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { folderOf } from '../../lib/file-name.ts';
import { defaultLink, isFileAddress, isRelative, wholeAddress } from '../../render/shape-link.ts';
import { run, runsForDrawing } from '../../ui/commands.ts';
import { openLinkedFile } from './linked-file.ts';
import { openAddress } from './open-address.ts';

/** Whether formulas put the addresses of the shape's links together. */
const makesAddresses = ({ fx = {} }: Shape) => Object.keys(fx).some(cell => /^hyperlink\..*address$/i.test(cell));

/**
 * Where an address leads: one that says no place to begin at leads to a file beside the drawing, else below the drawing's
 * hyperlink base, else to a web site.
 */
async function placeOf(address: string): Promise<string> {
  const whole = wholeAddress(address);
  if (!isRelative(address)) return whole;
  const beside = store.filePath && `${folderOf(store.filePath)}/${address}`;
  if (beside && (await bridge?.exists(beside))) return beside;
  if (!isRelative(whole)) return whole;
  const start = wholeAddress(store.doc.props.hyperlinkBase ?? '');
  if (!isRelative(start)) return `${start.replace(/[\\/]$/, '')}/${address}`;
  return beside || whole;
}

/**
 * Goes where the shape's default hyperlink leads, else its first. Refuses a link out of the drawing while a macro or an event of
 * the drawing asks for it: see `runsForDrawing`.
 */
export async function followHyperlink(shape: Shape): Promise<void> {
  const { sub, address = '', newWindow } = defaultLink(shape) ?? {};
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
  const place = await placeOf(target);
  if (isFileAddress(place)) await openLinkedFile(place);
  else await openAddress(place, { isMade: makesAddresses(shape) });
}
