/*
 * Checks in the assembled catalogue which masters may be joined by automatic connectors.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import './index.ts';

test('a chair that is put to a desk is joined to it by no connector; pages of a site and stations may be', () => {
  const ids = ['home.desk', 'fp.desk', 'map3d.house', 'rack.server2', 'wf.navbar', 'wf.phone', 'transit.station'];
  // A master without `beh` counts as offering arrows; an unknown id throws.
  const offersArrows = (id: string) => !builtinMaster(id)!.beh?.noAutoConnect;
  expect(ids.filter(offersArrows)).toEqual(['wf.phone', 'transit.station']);
});
