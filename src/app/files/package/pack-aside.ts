import { unusedParts } from '../../core/model/unused-parts.ts';
import type { Doc } from '../../core/types/index.ts';
import { questionsTo } from '../../lib/worker-questions.ts';
import { saveOrvandel } from './native-package.ts';

export interface ToPack {
  doc: Doc;
  thumbnail?: Uint8Array;
}

const pack = questionsTo<ToPack>(
  () => new Worker(new URL('./packing-worker.ts', import.meta.url), { type: 'module' }),
  'The drawing could not be packed.',
);

/** Pictures that nothing shows any more stay in memory, for Undo, and go into no file. */
function withoutDeleted(doc: Doc): Doc {
  const unused = new Set(unusedParts(doc, { keepsMasters: true }).assets);
  if (unused.size === 0) return doc;
  return { ...doc, assets: Object.fromEntries(Object.entries(doc.assets).filter(([id]) => !unused.has(id))) };
}

/** The drawing as a file, as `saveOrvandel` makes it, while the window goes on working. */
export async function packAside(given: Doc, thumbnail?: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  const doc = withoutDeleted(given);
  if (typeof Worker === 'undefined') return saveOrvandel(doc, thumbnail);
  try {
    return (await pack({ doc, thumbnail })) as Uint8Array<ArrayBuffer>;
  } catch (error) {
    console.warn('packing', error);
    return saveOrvandel(doc, thumbnail);
  }
}
