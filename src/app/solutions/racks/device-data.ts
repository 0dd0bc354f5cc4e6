import { inflateRect, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { changedSince, idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isInk } from '../../core/model/ink.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { settledHooks } from '../../core/registries/hooks.ts';
import type { DataGraphicPos, Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import '../../data/graphics/data-graphic.tsx';
import { gapBetween } from '../../data/graphics/free-side.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';

/** So much may what neighbours show overlap: their frames, and no letters. */
const FRAMES = 0.08;
/** What is no nearer than this to its own device than to another may be taken for that one's, in inches. */
const NEARER = 0.02;
/** What reaches so far over the edge of its device still stands on it. */
const EDGE = 0.03;
/** Inches from a rack within which something may be in the way of its data. */
const BESIDE = 3.5;

const ON_FRONT: DataGraphicPos = { h: 'right', v: 'middle' };

const tellingOn = idsOfKind(
  ({ sol, dg }) => sol?.rackU !== undefined && (dg !== undefined || sol.dataAt !== undefined),
);

/** Whether a reader can only take what devices show for their own, where their data graphics have it. */
function isClear(doc: Doc, page: Page, rack: Shape, devices: readonly Shape[]): boolean {
  const around = shapeBounds(page, rack);
  const others = page.root.flatMap(id => {
    const shape = page.shapes[id]!;
    const isThing = shape.kind !== 'line' && id !== rack.id && !isScenery(shape) && !isInk(shape);
    const box = isThing && takesPart(page, shape) ? shapeBounds(page, shape) : undefined;
    return box && !rectInside(around, box, 1e-6) ? { id, box, isMate: shape.glue2d?.shape === rack.id } : [];
  });
  const taken: Rect[] = [];
  return devices.every(device => {
    const box = extrasBounds(doc, page, { ...device, children: undefined, sol: { ...device.sol, dataAt: undefined } });
    const own = shapeBounds(page, device);
    if (!box || rectInside(box, inflateRect(own, EDGE))) return true;
    const isBeside = !rectsIntersect(box, around);
    const near = gapBetween(box, isBeside ? around : own) + NEARER;
    const isUnclear = others.some(other => {
      if (other.id === device.id || (isBeside && other.isMate)) return false;
      return gapBetween(box, other.box) < near;
    });
    if (isUnclear || taken.some(other => rectsIntersect(box, other, -FRAMES))) return false;
    taken.push(box);
    return true;
  });
}

/** The racks of a page near which something is different since an edit. */
function concerned(before: Page, page: Page, racks: readonly string[]): readonly string[] {
  const changed = [...(changedSince(before, page) ?? Object.keys(page.shapes))];
  const boxes = changed.flatMap(id => {
    const [was, is] = [before.shapes[id], page.shapes[id]];
    if (was === is || (was ?? is)!.kind === 'line') return [];
    return [was && shapeBounds(before, was), is && shapeBounds(page, is)].flatMap(box => box ?? []);
  });
  return racks.filter(id => {
    const near = inflateRect(shapeBounds(page, page.shapes[id]!), BESIDE);
    return boxes.some(box => rectsIntersect(box, near));
  });
}

/** The devices of a page that are to show their data elsewhere: on their front, or where their data graphics have them. */
function misplaced(doc: Doc, before: Page, page: Page, isRedefined: boolean): { id: string; isOnFront: boolean }[] {
  const devices = tellingOn(page).map(id => page.shapes[id]!);
  const rackOf = ({ dg, glue2d }: Shape) => (dg && page.shapes[glue2d?.shape ?? '']?.sol?.rack ? glue2d!.shape : '');
  const free = devices.filter(device => device.sol!.dataAt && rackOf(device) === '');
  const racks = [...new Set(devices.map(rackOf))].filter(Boolean);
  const todo = isRedefined ? racks : concerned(before, page, racks);
  return [
    ...free.map(({ id }) => ({ id, isOnFront: false })),
    ...todo.flatMap(rack => {
      const there = devices.filter(device => rackOf(device) === rack);
      const isOnFront = !isClear(doc, page, page.shapes[rack]!, there);
      return there.flatMap(({ id, sol }) => ((sol!.dataAt !== undefined) === isOnFront ? [] : { id, isOnFront }));
    }),
  ];
}

/** Devices show their data on their front where these would stand beside another one. */
settledHooks.add((before, after) => {
  const isRedefined = before.dataGraphics !== after.dataGraphics;
  const todo = after.pages.flatMap((page, at) => {
    const old = before.pages.find(({ id }) => id === page.id);
    if (!old || (old.shapes === page.shapes && !isRedefined) || tellingOn(page).length === 0) return [];
    const found = misplaced(after, old, page, isRedefined);
    return found.length > 0 ? { at, found } : [];
  });
  if (todo.length === 0) return after;
  return update(after, doc => {
    for (const { at, found } of todo) {
      for (const { id, isOnFront } of found) {
        const { sol } = doc.pages[at]!.shapes[id]!;
        if (isOnFront) sol!.dataAt = { ...ON_FRONT };
        else delete sol!.dataAt;
      }
    }
  });
});
