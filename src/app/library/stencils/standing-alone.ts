import type { Master } from '../../core/types/index.ts';

/** Masters whose shapes stand beside others and are joined to none: a chair that is put to a table gets no connector. */
export const standingAlone = (masters: readonly Master[]): Master[] =>
  masters.map(master => (master.kind === 'line' ? master : { ...master, beh: { noAutoConnect: true, ...master.beh } }));
