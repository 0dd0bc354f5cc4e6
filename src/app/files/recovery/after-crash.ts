import type { RecoverEntry } from '../../../../host/bridge.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { dateText, timeText } from '../../lib/region.ts';
import { openRecovered } from './kept-copies.ts';

const ENDED = 'This window ended unexpectedly and was opened again.';
/** Of a drawing without unsaved changes there is no copy, either. */
const NO_COPY = 'There is no copy of unsaved changes: what was drawn just before may be missing.';

const BEFORE = 'Orvandel ended before everything was saved.';

/** Says which files were open when the program ended, where nothing else was kept of them. */
function tellOpen(files: readonly RecoverEntry[]): void {
  const names = files.map(({ name }) => name).join(', ');
  store.showToast(`Orvandel ended unexpectedly while ${names} ${files.length > 1 ? 'were' : 'was'} open. ${NO_COPY}`);
}

function timeOf({ time }: RecoverEntry): string {
  const at = new Date(time);
  const clock = timeText(at);
  return at.toDateString() === new Date().toDateString() ? `at ${clock}` : `on ${dateText(at)} at ${clock}`;
}

/** Says what becomes of the copies that aren't offered now. */
const othersNote = (count: number): string =>
  count === 0
    ? ''
    : ` ${count === 1 ? 'A copy of another drawing is' : `Copies of ${count} other drawings are`} in File > Open.`;

/**
 * When the window before this one ended unexpectedly, or the whole program the last time: tells the user, and offers what was kept of its unsaved drawing.
 * What the user doesn't want now stays among the drawings that can be recovered.
 */
export async function offerLost(): Promise<void> {
  const lost = await bridge?.recoverLost().catch(() => null);
  if (!bridge || !lost) return;
  const copies = lost.filter(({ isFile }) => !isFile);
  const last = copies.toSorted((a, b) => b.time - a.time)[0];
  if (!last && lost.length > 0) return tellOpen(lost);
  if (!last) return store.showToast(`${ENDED} ${NO_COPY}`);
  // The File view shows it.
  if (last.isEarlier && store.backstage) return;
  const answer = await bridge.message({
    type: 'warning',
    message: last.isEarlier ? BEFORE : ENDED,
    detail: `Your last changes to ${last.name} were not saved. A copy was kept ${timeOf(last)}. Do you want to open it?${othersNote(copies.length - 1)}`,
    buttons: ['Open the Copy', 'Not Now'],
    defaultId: 0,
    cancelId: 1,
  });
  if (answer === 0) await openRecovered(last);
  else store.showToast('The copy stays in File > Open.');
}
