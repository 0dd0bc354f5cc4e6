import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { topSel, twoD } from '../../ui/selection.ts';
import { drawnConnectorMaster, placeConnector } from './connector-master.ts';

const selected = (): string[] => topSel().filter(id => twoD(store.docPage.shapes[id]));

export const canJoin = (): boolean => selected().length > 1;

/** Puts a connector between each two selected shapes that follow each other; false when there are no two. */
export function joinSelected(connector: Master = drawnConnectorMaster()): boolean {
  const ids = selected();
  if (ids.length < 2) return false;
  store.exec('Connector', (doc, page) =>
    ids.slice(1).map((id, i) => {
      const ends = { begin: { shape: ids[i]! }, end: { shape: id }, dynamic: true };
      return placeConnector(doc, page, connector, ends).id;
    }),
  );
  return true;
}
