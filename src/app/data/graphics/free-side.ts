import { runsThrough } from '../../core/geometry/polyline.ts';
import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { DataGraphicItem, DataGraphicPos, Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { DG_DEFAULT_POS } from './styles.ts';

const SIDES: readonly DataGraphicPos[] = [
  { h: 'farRight', v: 'top' },
  { h: 'center', v: 'below' },
  { h: 'farLeft', v: 'top' },
  { h: 'center', v: 'above' },
  // Past the corners no connector leaves a shape.
  { h: 'farRight', v: 'above' },
  { h: 'farRight', v: 'below' },
  { h: 'farLeft', v: 'above' },
  { h: 'farLeft', v: 'below' },
];
/** On the shapes themselves, where they may cover a text. */
const WITHIN: DataGraphicPos = { h: 'center', v: 'bottom' };

/** So many shapes tell where there is room. */
const ASKED = 60;
/** How bad it is when a connector runs over all items, while 1 is a single shape whose items are hidden. */
const STRUCK = 0.5;
const NAME = 'asked';

/**
 * Items on a side of their shapes where they neither hide a neighbour nor are hidden by one, and no connector runs over
 * them if that can be; as many of them, from the
 * first, as find room there. They have no place of their own as long as the usual one is free. `page` is a plain one that
 * has the shapes with their data.
 */
export function onFreeSide(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  items: readonly DataGraphicItem[],
): DataGraphicItem[] {
  for (let count = items.length; count > 1; count--) {
    const { items: placed, hidden } = onBestSide(doc, page, ids, items.slice(0, count));
    if (hidden === 0) return placed;
  }
  return onBestSide(doc, page, ids, items.slice(0, 1)).items;
}

function onBestSide(
  doc: Doc,
  page: Page,
  ids: readonly string[],
  items: DataGraphicItem[],
): { items: DataGraphicItem[]; hidden: number } {
  const [first] = items;
  const step = Math.ceil(ids.length / ASKED) || 1;
  const shapes = ids.flatMap((id, i) => (i % step === 0 && page.shapes[id]) || []);
  if (!first || shapes.length === 0) return { items, hidden: 0 };
  const others = neighbours(page);
  const legs = legsOn(page);
  const usual = DG_DEFAULT_POS[first.kind];
  let [best, least] = [usual as DataGraphicPos, Number.POSITIVE_INFINITY];
  for (const pos of [usual, ...SIDES.filter(({ h, v }) => h !== usual.h || v !== usual.v), WITHIN]) {
    // Without a place of its own an item may be elsewhere on some shapes, such as rooms.
    const there = pos === usual ? items : items.map(item => ({ ...item, pos }));
    const faults = pos === WITHIN ? shapes.length / 2 : faultsAt(doc, page, shapes, others, legs, there);
    if (faults < least) [best, least] = [pos, faults];
    if (least === 0) break;
  }
  const hidden = least > STRUCK ? least : 0;
  return { items: best === usual ? items : items.map(item => ({ ...item, pos: { ...best } })), hidden };
}

const neighbours = (page: Page): Rect[] =>
  page.root.flatMap(id => {
    const shape = page.shapes[id];
    const isThere = shape && shape.kind !== 'line' && takesPart(page, shape) && !isScenery(shape);
    return isThere ? shapeBounds(page, shape) : [];
  });

type Leg = readonly [Point, Point];

const legsOn = (page: Page): Leg[] =>
  page.root.flatMap(id => {
    const line = page.shapes[id];
    const points = line?.conn && takesPart(page, line) ? pageRoutePoints(page, line) : [];
    return points.slice(1).map((to, i): Leg => [points[i]!, to]);
  });

/** How many of the shapes show the items where something else is, and a little for those where a connector runs. */
function faultsAt(
  doc: Doc,
  page: Page,
  shapes: readonly Shape[],
  others: readonly Rect[],
  legs: readonly Leg[],
  items: DataGraphicItem[],
): number {
  const asked = { ...doc, dataGraphics: { [NAME]: { id: NAME, name: NAME, items } } };
  const shown = shapes.map(shape => {
    const own = shapeBounds(page, shape);
    return { own, box: extrasBounds(asked, page, { ...shape, dg: NAME, children: undefined }) };
  });
  const struck = shown.filter(({ box }) => box && legs.some(([from, to]) => runsThrough(from, to, box)));
  const hidden = shown.filter(({ own, box }) => {
    if (!box) return false;
    // What surrounds a shape is no neighbour of it, and what it is in is not either.
    const isHit = (other: Rect) =>
      rectsIntersect(box, other, -1e-3) && !rectInside(own, other) && !rectInside(other, own);
    return others.some(isHit) || shown.some(other => other.own !== own && other.box && isHit(other.box));
  });
  return hidden.length + (STRUCK * struck.length) / shapes.length;
}
