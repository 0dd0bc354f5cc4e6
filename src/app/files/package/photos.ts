import type { Asset, Doc } from '../../core/types/index.ts';
import { crc32 } from '../../lib/pictures/png.ts';
import { turns } from '../../lib/pieces.ts';
import { addressContent } from './made-content.ts';
import { isStored, picturePath } from './native-package.ts';
import type { StoredFile } from './stored-files.ts';

/** Letters above which a picture isn't copied to be saved. */
const LARGE = 1 << 20;

/** Bytes that are looked at at a time. */
const PIECE = 3 << 16;

type Photo = Omit<StoredFile, 'path'>;

/** Going through them takes long, and is done once. */
const known = new WeakMap<Asset, Promise<Photo | undefined>>();

/** The large pictures of a drawing that its file holds as they are, by the ids of their assets. */
export async function photosOf(doc: Doc): Promise<Map<string, StoredFile>> {
  const found = new Map<string, StoredFile>();
  for (const [id, asset] of Object.entries(doc.assets)) {
    const path = picturePath(id, asset.mime);
    if (asset.data.length <= LARGE || !isStored(path)) continue;
    if (!known.has(asset)) known.set(asset, photo(asset));
    const content = await known.get(asset);
    if (content) found.set(id, { path, ...content });
  }
  return found;
}

async function photo({ data }: Asset): Promise<Photo | undefined> {
  const content = addressContent(data);
  if (!content) return undefined;
  const turn = turns();
  let checksum = 0;
  try {
    for (let at = 0; at < content.length; at += PIECE) {
      const end = Math.min(at + PIECE, content.length);
      const bytes = content.subarray(at, end);
      // Blanks among the letters say nothing, and everything behind them stands elsewhere.
      if (bytes.length !== end - at) return undefined;
      checksum = crc32([bytes], checksum);
      await turn();
    }
  } catch {
    return undefined;
  }
  return { content, checksum };
}
