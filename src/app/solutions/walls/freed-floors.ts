import clipping from 'polygon-clipping';
import { ringPoints, safePolygonOp, toRing } from '../../canvas/boolean/outline.ts';
import { distanceToPolyline, signedArea } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Point } from '../../core/types/index.ts';
import { coverFloor, type Floor, isSameOutline, outlineOf } from './floors.ts';
import { homeOf, showsWalls, spaceIds, spacesOn } from './walled-floors.ts';

type Outline = readonly Point[];

/** Inches on the page between the floors of two rooms at most whose wall is gone. */
const THICKEST = 0.5;
/** Inches by which sides may differ that are one. */
const SAME = 1e-3;

/** Whether a space lies against the walls of a floor with two sides at least, as one does that had a room of its own. */
function isFitted(outline: Outline, { pts }: Floor): boolean {
  const sides = outline.map((p, i) => lerpPoint(p, outline[(i + 1) % outline.length]!, 0.5));
  return sides.filter(p => distanceToPolyline(p, [...pts, pts[0]!]) < 2e-3).length >= 2;
}

/** The strips between sides of two outlines that run along each other, with what is as long as the longest of them. */
function between(one: Outline, other: Outline): { strips: Point[][]; length: number } {
  let longest = 0;
  const strips = one.flatMap((a, i) => {
    const b = one[(i + 1) % one.length]!;
    const length = pointDistance(a, b);
    if (length < SAME) return [];
    const u = { x: (b.x - a.x) / length, y: (b.y - a.y) / length };
    const seen = other.map(({ x, y }) => ({
      along: clamp((x - a.x) * u.x + (y - a.y) * u.y, 0, length),
      across: (y - a.y) * u.x - (x - a.x) * u.y,
    }));
    const onPage = (along: number, across: number): Point => ({
      x: a.x + along * u.x - across * u.y,
      y: a.y + along * u.y + across * u.x,
    });
    return seen.flatMap((from, j) => {
      const to = seen[(j + 1) % seen.length]!;
      const common = Math.abs(to.along - from.along);
      if (common < SAME || Math.abs(to.across - from.across) > SAME || Math.abs(from.across) > THICKEST) return [];
      longest = Math.max(longest, common);
      return [
        [onPage(from.along, 0), onPage(to.along, 0), onPage(to.along, to.across), onPage(from.along, from.across)],
      ];
    });
  });
  return { strips, length: longest };
}

const sizeOf = (outline: Outline): number => Math.abs(signedArea(outline));

/** What the floors of deleted names add to their neighbours' among those that are left, by these names. */
function shared(home: Floor, gone: readonly Outline[], left: ReadonlyMap<string, Outline>): Map<string, Outline> {
  const wider = new Map<string, Outline>();
  const covered = [...gone, ...left.values()].reduce((sum, outline) => sum + sizeOf(outline), 0);
  // Names that were put into parts of a room have their own reasons.
  if (covered < 0.85 * sizeOf(home.pts)) return wider;
  for (const free of gone) {
    const heirs = [...left.keys()].map(id => {
      const outline = wider.get(id) ?? left.get(id)!;
      return { id, outline, ...between(free, outline) };
    });
    const { id, outline, strips, length } = heirs.reduce((most, heir) => (heir.length > most.length ? heir : most));
    if (length === 0) continue;
    const rings = ringPoints(
      safePolygonOp(() => clipping.union([toRing(free)], [toRing(outline)], ...strips.map(strip => [toRing(strip)]))),
    );
    if (rings.length === 1) wider.set(id, rings[0]!);
  }
  return wider;
}

/** The floors of deleted names belong to those that are left in the room: all of it to the last one. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  const gone = before ? spaceIds(before).filter(id => !base.shapes[id]) : [];
  if (!before || gone.length === 0) return;
  const now = edit.now();
  if (!showsWalls(now)) return;
  const homes = new Map(gone.map(id => [id, homeOf(doc, before, now, before.shapes[id]!)]));
  for (const home of new Set(homes.values())) {
    const left = new Map(home && spacesOn(doc, now, home).map(space => [space.id, outlineOf(doc, now, space)]));
    if (!home || ![...left.values()].every(outline => isFitted(outline, home))) continue;
    const free = gone.filter(id => homes.get(id) === home).map(id => outlineOf(doc, before, before.shapes[id]!));
    const wider = left.size > 1 ? shared(home, free, left) : new Map([...left.keys()].map(id => [id, home.pts]));
    for (const [id, pts] of wider) {
      if (isSameOutline(left.get(id)!, pts)) continue;
      coverFloor(doc, page, now, id, { ...home, pts: [...pts] });
      changed.add(id);
    }
  }
});
