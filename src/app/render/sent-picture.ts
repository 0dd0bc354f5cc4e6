import type { Asset } from '../core/types/index.ts';
import { dataWithoutTraces } from '../lib/pictures/without-traces.ts';

const sent = new WeakMap<Asset, string>();

/** The data address of a stored picture in a file that leaves the program: it doesn't tell where and by whom it was taken. */
export function sentPicture(asset: Asset): string {
  let address = sent.get(asset);
  if (address === undefined) {
    address = dataWithoutTraces(asset.data);
    sent.set(asset, address);
  }
  return address;
}
