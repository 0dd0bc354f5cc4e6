import type { MadeContent } from '../../../../host/bridge.ts';
import { withoutLeftovers } from '../../core/model/without-leftovers.ts';
import type { Asset, Doc } from '../../core/types/index.ts';
import { questionsTo } from '../../lib/worker-questions.ts';
import { saveOrvandel } from './native-package.ts';
import { photosOf } from './photos.ts';
import { withStoredFiles } from './stored-files.ts';

export interface ToPack {
  doc: Doc;
  thumbnail?: Uint8Array;
}

const pack = questionsTo<ToPack>(
  () => new Worker(new URL('./packing-worker.ts', import.meta.url), { type: 'module' }),
  'The drawing could not be packed.',
);

/** The document with some of its assets left out, or changed. */
function withAssets(doc: Doc, change: (id: string, asset: Asset) => Asset[]): Doc {
  const assets = Object.entries(doc.assets).flatMap(([id, asset]) => change(id, asset).map(one => [id, one]));
  return { ...doc, assets: Object.fromEntries(assets) };
}

/**
 * The drawing as a file, as `saveOrvandel` makes it, while the window goes on working. Large photos are read only while
 * the file is written: there may be more of them than fit into memory twice.
 */
export async function packAside(given: Doc, thumbnail?: Uint8Array): Promise<MadeContent> {
  const whole = withoutLeftovers(given);
  const photos = await photosOf(whole);
  const doc = withAssets(whole, (id, asset) => [photos.has(id) ? { ...asset, data: '' } : asset]);
  const packed = await packedAside({ doc, thumbnail });
  return photos.size > 0 ? withStoredFiles(packed, [...photos.values()]) : packed;
}

async function packedAside({ doc, thumbnail }: ToPack): Promise<Uint8Array> {
  if (typeof Worker === 'undefined') return saveOrvandel(doc, thumbnail);
  try {
    return (await pack({ doc, thumbnail })) as Uint8Array;
  } catch (error) {
    console.warn('packing', error);
    return saveOrvandel(doc, thumbnail);
  }
}
