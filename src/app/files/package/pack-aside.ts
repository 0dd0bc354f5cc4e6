import type { Doc } from '../../core/types/index.ts';
import { saveOrvandel } from './native-package.ts';

export interface ToPack {
  id: number;
  doc: Doc;
  thumbnail?: Uint8Array;
}

export type Packed = { id: number; bytes: Uint8Array<ArrayBuffer> } | { id: number; error: unknown };

interface Waiting {
  done(bytes: Uint8Array<ArrayBuffer>): void;
  fail(error: unknown): void;
}

let worker: Worker | undefined;
let lastId = 0;
const waiting = new Map<number, Waiting>();

function startWorker(): Worker {
  const started = new Worker(new URL('./packing-worker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<Packed>) => {
    const { done, fail } = waiting.get(data.id)!;
    waiting.delete(data.id);
    if ('bytes' in data) done(data.bytes);
    else fail(data.error);
  };
  // It could not be started, or ran out of memory.
  started.onerror = event => {
    worker = undefined;
    const all = [...waiting.values()];
    waiting.clear();
    for (const { fail } of all) fail(new Error(event.message || 'The drawing could not be packed.'));
  };
  return started;
}

/** The drawing as a file, as `saveOrvandel` makes it, while the window goes on working. */
export async function packAside(doc: Doc, thumbnail?: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  if (typeof Worker === 'undefined') return saveOrvandel(doc, thumbnail);
  try {
    return await new Promise((done, fail) => {
      worker ??= startWorker();
      const id = ++lastId;
      waiting.set(id, { done, fail });
      worker.postMessage({ id, doc, thumbnail } satisfies ToPack);
    });
  } catch (error) {
    console.warn('packing', error);
    return saveOrvandel(doc, thumbnail);
  }
}
