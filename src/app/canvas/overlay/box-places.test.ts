import { expect, test } from 'vitest';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { newDoc } from '../../core/model/create.ts';
import { stencilSource } from '../../core/registries/stencils.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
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
      if (master.kind === 'line' || (!master.controls && master.geom?.t !== 'preset')) return [];
      let id = '';
      const doc = update(newDoc(), draft => {
        id = placeMaster(draft, draft.pages[0]!, master, 4, 4).id;
      });
      open(doc);
      const { sizes, controls } = boxPlaces(store.docPage, [store.docPage.shapes[id]!]);
      return sizes.flatMap(([name, at]) =>
        controls.some(control => rectsIntersect(around(at, 1), around(control.at, 5))) ? `${master.id} ${name}` : [],
      );
    });
  expect(covered).toEqual([]);
});
