import { store } from '../../core/store/store.ts';
import { isReadOnly } from '../../files/disk-file.ts';
import { isMirrored, mirrorWindowNo } from '../../files/mirror/mirror.ts';

/** What a window is called: its drawing, and its number when there are others on the same one. */
export function titleText(): string {
  const number = isMirrored ? `:${mirrorWindowNo}` : '';
  const note = isReadOnly() ? ' (Read-Only)' : '';
  return `${store.fileName}${note}${number}${store.dirty ? '*' : ''} - Orvandel`;
}
