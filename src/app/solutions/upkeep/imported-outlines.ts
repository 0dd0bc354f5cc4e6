import { vgeomToPaths } from '../../core/cells/vgeom.ts';
import { isEqual } from '../../core/equal.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Geom } from '../../core/types/index.ts';

/** Shapes that keep their outline as it was read from a Visio file are drawn from it again when their size changes. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    if (!base.shapes[id]?.vgeom) continue;
    const shape = page.shapes[id]!;
    const old = before?.shapes[id];
    if (old && old.w === shape.w && old.h === shape.h) continue;
    const geom: Geom = { t: 'path', paths: vgeomToPaths(shape.vgeom!, shape.w, shape.h) };
    if (!isEqual(base.shapes[id].geom, geom)) shape.geom = geom;
  }
});
