/*
 * Checks the handle places that `boxPlaces` computes against real masters, once for handles of the
 * same shape and once for neighbours in a stack. Each test builds a document, opens it so that the
 * store holds it, and collects the names of what collides. Comparing that list with an empty one
 * makes a failure say which cases broke.
 */
import { expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc } from '../../core/model/create.ts';
import { stencilSource } from '../../core/registries/stencils.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { RACK_UNIT } from '../../generators/network/rack.ts';
import '../../library/stencils/index.ts';
import '../../render/outside-texts.ts';
import { open } from '../tools/testing/mouse.ts';
import { boxPlaces } from './box-places.ts';

const around = ({ x, y }: Point, half: number) => ({ x: x - half, y: y - half, w: 2 * half, h: 2 * half });

test('each handle that sizes a shape can be taken beside those which adjust its outline', () => {
  const covered = stencilSource
    .make()
    .flatMap(({ masters = [] }) => masters)
    .flatMap(master => {
      // Without controls or a preset outline, `boxPlaces` returns no control handles, so there is
      // nothing to collide with.
      if (master.kind === 'line' || (!master.controls && master.geom?.t !== 'preset')) return [];
      let id = '';
      const doc = update(newDoc(), draft => {
        id = placeMaster(draft, draft.pages[0]!, master, 4, 4).id;
      });
      // `boxPlaces` reads the document from the store as well as from its arguments, so opening
      // has to come first.
      open(doc);
      const { sizes, controls } = boxPlaces(store.docPage, [store.docPage.shapes[id]!]);
      // Half sizes of 1 and 5 pixels count as a collision when the two middles lie within about 6
      // pixels on both axes.
      return sizes.flatMap(([name, at]) =>
        controls.some(control => rectsIntersect(around(at, 1), around(control.at, 5))) ? `${master.id} ${name}` : [],
      );
    });
  expect(covered).toEqual([]);
});

test('the handles of a flat device leave the middles of others free, whatever the zoom', () => {
  const ids: string[] = [];
  const doc = update(newDoc(), draft => {
    const place = (id: string, y: number) => placeMaster(draft, draft.pages[0]!, builtinMaster(id)!, 4, y).id;
    place('rack.rack24', 4);
    // Units 2 and 3, like 7 and 8, are one `RACK_UNIT` apart and the rest two, so both close and
    // looser neighbours are tried.
    for (const unit of [0, 2, 3, 5, 7, 8]) ids.push(place('rack.server1', 3 + unit * RACK_UNIT));
  });
  open(doc);
  const covered = [0.3, 0.36, 0.4, 0.44, 0.5, 0.6].flatMap(zoom => {
    // The places are in pixels, so the zoom must be set before they are computed.
    store.set('zoom', zoom);
    const { shapes } = store.docPage;
    return ids.flatMap(id => {
      const { sizes, turn } = boxPlaces(store.docPage, [shapes[id]!]);
      const handles = [...sizes.map(([, at]) => at), ...(turn ? [turn[1]] : [])];
      const others = ids.filter(other => other !== id).map(other => toScreen(shapes[other]!));
      // The tiny second square stands for a middle: a handle hits it within 4.1 pixels on both
      // axes.
      const isHit = (at: Point) => others.some(other => rectsIntersect(around(at, 4), around(other, 0.1)));
      return handles.some(isHit) ? `${zoom} ${id}` : [];
    });
  });
  expect(covered).toEqual([]);
});
