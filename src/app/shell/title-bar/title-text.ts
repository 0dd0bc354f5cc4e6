import { store } from '../../core/store/store.ts';
import { isMirrored, mirrorWindowNo } from '../../files/mirror/mirror.ts';

/** What a window is called: its drawing, and its number when there are others on the same one. */
export function titleText(): string {
  const number = isMirrored ? `:${mirrorWindowNo}` : '';
  return `${store.fileName}${number}${store.dirty ? '*' : ''} - Orvandel`;
}
