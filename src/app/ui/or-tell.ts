import { store } from '../core/store/store.ts';
import { reasonOf } from '../lib/reason.ts';

/** What a button of a dialog starts: when it fails, the user is told why. Commands and OK buttons do so by themselves. */
export const orTell = (work: Promise<unknown>): void =>
  void work.catch(error => store.showToast(reasonOf(error), 'error'));
