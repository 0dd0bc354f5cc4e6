import { store } from '../core/store/store.ts';
import { bridge } from '../lib/bridge.ts';
import { folderOf } from '../lib/file-name.ts';
import { fromDisk } from '../lib/user-files.ts';
import { isRelative, wholeAddress } from '../render/shape-link.ts';

/**
 * Where an address leads: one that says no place to begin at leads to a file beside the drawing, else below the drawing's
 * hyperlink base, else to a web site. It stays as it is where the drawing has neither.
 */
export async function linkPlace(address: string): Promise<string> {
  const whole = wholeAddress(address);
  if (!isRelative(address)) return whole;
  const beside = store.filePath && `${folderOf(store.filePath)}/${address}`;
  if (beside && bridge && (await fromDisk(beside, bridge.exists(beside)))) return beside;
  if (!isRelative(whole)) return whole;
  const start = wholeAddress(store.doc.props.hyperlinkBase ?? '');
  if (!isRelative(start)) return `${start.replace(/[\\/]$/, '')}/${address}`;
  return beside || whole;
}
