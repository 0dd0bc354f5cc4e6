/*
 * Moves the names of streets along their roads so that they keep clear of crossing roads and,
 * where possible, of each other. After an edit that touches a road, the hook gathers the geometry
 * of the roads that take part and goes through the named ones in turn. For each, `freePart`
 * measures the text, tries places from the middle outwards and returns the one to use. Names
 * placed earlier are obstacles for later ones, so the order of the roads matters. The result is
 * kept as `nameAt`, a fraction of the street's length that is missing for the middle.
 */
import { apply } from '../../core/geometry/matrix.ts';
import { distanceToSegment, polylineLength, segmentIntersection } from '../../core/geometry/polyline.ts';
import { inflateRect, pointsBounds, rectsIntersect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { planLabel } from '../../render/plan/plan-label.ts';
import { isRoad } from '../../render/plan/road.ts';
import { type RoadGeometry, roadGeometry } from '../../render/plan/road-marking.ts';
import { isRoadLine } from './commands.ts';

const roads = idsOfKind(isRoad);

/** Inches between the places along a street that are tried, and around a name. */
const STEP = 0.1;
const AIR = 0.04;

/** The line through the middle of a name on the page, half its height short of both ends, for a place along its street. */
function nameLine(page: Page, street: Shape, width: number, height: number, at: number): Line {
  // The place is tried on a copy, so `planLabel` gives position and angle without a change to the
  // street.
  const road = { ...street.sol!.road, nameAt: at };
  const { x, y, angle } = planLabel({ ...street, sol: { ...street.sol, road } })!;
  const turn = (angle * Math.PI) / 180;
  // Cut short by half the height at both ends, as the distance checks add that half again all
  // around. A name higher than it is wide shrinks to a point.
  const length = Math.max(width - height, 0);
  const [dx, dy] = [(Math.cos(turn) * length) / 2, (Math.sin(turn) * length) / 2];
  const M = parentMatrix(page, street);
  return [apply(M, { x: x - dx, y: y - dy }), apply(M, { x: x + dx, y: y + dy })];
}

type Line = readonly [Point, Point];

/**
 * Segments that cross have no distance; otherwise the shortest one starts at an end of one of
 * them, so four checks are enough.
 */
function distanceBetween([a, b]: Line, [p, q]: Line): number {
  if (segmentIntersection(a, b, p, q)) return 0;
  return Math.min(
    distanceToSegment(a, p, q),
    distanceToSegment(b, p, q),
    distanceToSegment(p, a, b),
    distanceToSegment(q, a, b),
  );
}

/** A name on the page. */
interface Name {
  line: Line;
  height: number;
}

/** Whether a street runs under a name. */
function isUnder({ pts, road, bounds }: RoadGeometry, { line, height }: Name): boolean {
  const beside = height / 2 + AIR;
  // A cheap test of the boxes first, which spares most distant roads the check of every segment.
  if (!rectsIntersect(inflateRect(pointsBounds([...line]), beside), bounds)) return false;
  return pts.slice(1).some((q, i) => distanceBetween(line, [pts[i]!, q]) < road.t / 2 + beside);
}

/**
 * Half of both heights plus a little air must fit between the middle lines.
 */
const isMixed = (one: Name, other: Name): boolean =>
  distanceBetween(one.line, other.line) < (one.height + other.height) / 2 + AIR;

/** The part of a street's length at which its name crosses no other street and no name, nearest to the middle, else that. */
function freePart(
  doc: Doc,
  page: Page,
  street: Shape,
  others: readonly RoadGeometry[],
  names: readonly Name[],
): Name & { at: number } {
  const { char, para } = effectiveStyle(doc, street, themeOf(doc, page));
  // Laid out 100 inches wide, in points, so that a name of usual length isn't broken by the width.
  // Dividing by 72 gives inches.
  const { lines, h } = layoutText(street.text!, char, para, 72 * 100, 0, 'top');
  const [width, height] = [Math.max(...lines.map(line => line.w)) / 72, h / 72];
  const length = polylineLength(roadGeometry(page, street)!.pts);
  const places = [0.5];
  // Places come in pairs, ever farther from the middle, so the first free one is also the nearest.
  // On a street of 6 inches a name of 0.92 may move up to 2.54 either way. A name longer than its
  // street has just the middle.
  for (let off = STEP; off <= (length - width) / 2; off += STEP) places.push(0.5 - off / length, 0.5 + off / length);
  const free = places
    .map(at => ({ at: rounded(at, 4), line: nameLine(page, street, width, height, at), height }))
    .filter(name => !others.some(other => isUnder(other, name)));
  // Crossing a road is worse than meeting a name: when no place avoids both, the first one clear
  // of roads is taken, and the middle if there is none.
  const found = free.find(name => !names.some(other => isMixed(name, other))) ?? free[0];
  return found ?? { at: 0.5, line: nameLine(page, street, width, height, 0.5), height };
}

/** The names of streets stand where no other street crosses. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  // Looks at the page before and after, so that a road that was deleted or turned into something
  // else also frees its place.
  if (![...changed].some(id => isRoad(before.shapes[id]) || isRoad(base.shapes[id]))) return;
  const now = edit.now();
  const all = roads(now).flatMap(id => {
    const road = now.shapes[id]!;
    // A road that is hidden or has no geometry drops out: it neither blocks names nor gets its own
    // placed.
    const geometry = takesPart(now, road) ? roadGeometry(now, road) : null;
    return geometry ?? [];
  });
  const names: Name[] = [];
  for (const { shape } of all) {
    if (!isRoadLine(shape) || !hasText(shape)) continue;
    const others = all.filter(other => other.shape !== shape);
    const name = freePart(doc, now, shape, others, names);
    names.push(name);
    // The middle is stored as no value, so a street whose name needn't move carries no extra data.
    const nameAt = name.at === 0.5 ? undefined : name.at;
    // An unchanged place is not written, which keeps the street out of the changed shapes.
    if (nameAt === shape.sol!.road!.nameAt) continue;
    const road = page.shapes[shape.id]!.sol!.road!;
    if (nameAt === undefined) delete road.nameAt;
    else road.nameAt = nameAt;
    changed.add(shape.id);
  }
}, 'last');
