import type { MadeContent } from '../../../../host/bridge.ts';
import type { Asset, Doc } from '../../core/types/index.ts';
import { crc32 } from '../../lib/pictures/png.ts';
import { sourceOf } from '../../lib/pictures/source-files.ts';
import { turns } from '../../lib/pieces.ts';
import { storedEntries } from '../../lib/zip.ts';
import { addressContent } from './made-content.ts';
import { isStored, picturePath } from './native-package.ts';
import type { StoredFile } from './stored-files.ts';

/** Letters above which a picture isn't copied to be saved. */
const LARGE = 1 << 20;

/** Bytes that are looked at at a time. */
const PIECE = 3 << 16;

type Photo = Omit<StoredFile, 'path'>;

/** Files of which it is known that they have a photo: the drawing's own, and the copy of what is unsaved. */
const MOST_PLACES = 2;

/** Going through them takes long, and is done once. */
const known = new WeakMap<Asset, Promise<Photo | undefined>>();

/** A drawing was written to a file: its photos are there for the next time. */
export function notePhotos(path: string, { known: photos = [] }: MadeContent): void {
  for (const { at, places } of photos) {
    const others = places.filter(place => place.path !== path);
    places.splice(0, places.length, { path, at }, ...others.slice(0, MOST_PLACES - 1));
  }
}

/** The same for one that was read from a file, which holds these bytes. */
export function findPhotos(path: string, doc: Doc, bytes: Uint8Array): void {
  const stored = storedEntries(bytes);
  for (const [id, asset] of largePictures(doc)) {
    const entry = stored.get(picturePath(id, asset.mime));
    const content = addressContent(asset.data);
    if (entry && content?.length === entry.length)
      known.set(asset, Promise.resolve({ content, checksum: entry.checksum, places: [{ path, at: entry.at }] }));
  }
}

const largePictures = (doc: Doc) =>
  Object.entries(doc.assets).filter(([id, { data, mime }]) => data.length > LARGE && isStored(picturePath(id, mime)));

/** The large pictures of a drawing that its file holds as they are, by the ids of their assets. */
export async function photosOf(doc: Doc): Promise<Map<string, StoredFile>> {
  const found = new Map<string, StoredFile>();
  for (const [id, asset] of largePictures(doc)) {
    if (!known.has(asset)) known.set(asset, photo(asset));
    const content = await known.get(asset);
    if (content) found.set(id, { path: picturePath(id, asset.mime), ...content });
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
  // Reading it there again takes a tenth of the time that it takes to leave the window.
  const source = sourceOf(data);
  return { content, checksum, places: source ? [{ ...source, at: 0 }] : [] };
}
