import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';
import { topSel, twoD } from '../../ui/selection.ts';
import { placeConnector } from './connector-master.ts';

/** Puts a connector between each two selected shapes that follow each other; false when there are no two. */
export function joinSelected(connector: Master): boolean {
  const { shapes } = store.docPage;
  const ids = topSel().filter(id => twoD(shapes[id]));
  if (ids.length < 2) return false;
  store.exec('Connector', (doc, page) =>
    ids.slice(1).map((id, i) => {
      const ends = { begin: { shape: ids[i]! }, end: { shape: id }, dynamic: true };
      return placeConnector(doc, page, connector, ends).id;
    }),
  );
  return true;
}
