import { store } from '../../core/store/store.ts';

const isBusy = () =>
  store.previewing || store.editing !== null || store.dialog !== null || store.menu !== null || store.liveDoc !== null;

/** Waits until the user drags nothing, types in no shape and answers no dialog: an edit would take that away. */
export function whenIdle(): Promise<void> {
  if (!isBusy()) return Promise.resolve();
  return new Promise(done => {
    const stop = store.subscribe(() => {
      if (isBusy()) return;
      stop();
      done();
    });
  });
}
