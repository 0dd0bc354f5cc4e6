import type { RecoverEntry } from '../../../../host/bridge.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { openRecovered } from './kept-copies.ts';

const ENDED = 'This window ended unexpectedly and was opened again.';

const timeOf = ({ time }: RecoverEntry) =>
  new Date(time).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });

/**
 * When the window before this one ended unexpectedly: tells the user, and offers what was kept of its unsaved drawing.
 * What the user doesn't want now stays among the drawings that can be recovered.
 */
export async function offerLost(): Promise<void> {
  const lost = await bridge?.recoverLost().catch(() => null);
  if (!bridge || !lost) return;
  const last = lost.toSorted((a, b) => b.time - a.time)[0];
  if (!last) return store.showToast(ENDED);
  const answer = await bridge.message({
    type: 'warning',
    message: ENDED,
    detail: `Your last changes to ${last.name} were not saved. A copy was kept at ${timeOf(last)}. Do you want to open it?`,
    buttons: ['Open the Copy', 'Not Now'],
    defaultId: 0,
    cancelId: 1,
  });
  if (answer === 0) await openRecovered(last);
  else store.showToast('The copy stays in File > Open.');
}
