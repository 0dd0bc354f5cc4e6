import type { Asset } from '../core/types/index.ts';
import { dataUrlToBytes } from '../lib/data-url.ts';

/** Letters up to which a picture stands in the page as it is. */
const SMALL = 1 << 16;

const addresses = new WeakMap<Asset, string>();
const unused = new FinalizationRegistry<string>(address => URL.revokeObjectURL(address));

/**
 * The address at which this window shows a stored picture, good for nothing outside it. Browsers take a hundred times as
 * long to show large pictures whose data stands in the page itself.
 */
export function shownPicture(asset: Asset): string {
  if (asset.data.length <= SMALL) return asset.data;
  let address = addresses.get(asset);
  if (address === undefined) {
    const content = dataUrlToBytes(asset.data);
    if (!content) return asset.data;
    address = URL.createObjectURL(new Blob([content.bytes], { type: content.mime }));
    addresses.set(asset, address);
    unused.register(asset, address);
  }
  return address;
}
