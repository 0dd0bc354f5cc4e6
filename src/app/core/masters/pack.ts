import { inheritedStyle } from '../style/effective.ts';
import { layered } from '../style/layered.ts';
import { masterOf } from '../style/master.ts';
import type { Asset, Doc, Master, Shape } from '../types/index.ts';

/** A master of a document with all that its shapes need in another one, or in a stencil. */
export function packMaster(doc: Doc, master: Master): Master {
  if (!master.shapes) return master;
  const masters: Record<string, Master> = { ...master.masters };
  const assets: Record<string, Asset> = { ...master.assets };
  const collect = (shapes: readonly Shape[]) => {
    for (const shape of shapes) {
      const picture = shape.image?.asset;
      if (picture !== undefined && Object.hasOwn(doc.assets, picture)) assets[picture] ??= doc.assets[picture]!;
      if (!shape.master || shape.master === master.id || masters[shape.master]) continue;
      const needed = masterOf(doc, shape);
      if (!needed) continue;
      masters[shape.master] = masterWithoutSheets(doc, needed);
      collect(needed.shapes ?? []);
    }
  };
  collect(master.shapes);
  return {
    ...masterWithoutSheets(doc, master),
    ...(Object.keys(masters).length > 0 && { masters }),
    ...(Object.keys(assets).length > 0 && { assets }),
  };
}

/** Style sheets belong to their drawing: a shape that leaves it gets what the sheets say as its own. */
export function withoutSheets(doc: Doc, shape: Shape): Shape {
  if (!shape.styleRefs) return shape;
  const { styleRefs: _, ...kept } = shape;
  return { ...kept, style: layered(inheritedStyle(doc, shape), shape.style)! };
}

function masterWithoutSheets(doc: Doc, master: Master): Master {
  if (!master.shapes?.some(shape => shape.styleRefs)) return master;
  return { ...master, shapes: master.shapes.map(shape => withoutSheets(doc, shape)) };
}
