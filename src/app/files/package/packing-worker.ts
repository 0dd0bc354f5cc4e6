import { saveOrvandel } from './native-package.ts';
import type { Packed, ToPack } from './pack-aside.ts';

addEventListener('message', ({ data: { id, doc, thumbnail } }: MessageEvent<ToPack>) => {
  try {
    const bytes = saveOrvandel(doc, thumbnail);
    postMessage({ id, bytes } satisfies Packed, { transfer: [bytes.buffer] });
  } catch (error) {
    postMessage({ id, error } satisfies Packed);
  }
});
