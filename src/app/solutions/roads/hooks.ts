/*
 * Snaps the dragged end of a road to other roads, and adds road entries to the shape menu. The
 * snap hook collects the nearest end and the nearest centre line among the roads that take part on
 * the page, and prefers the end. The menus run the commands by name and mark the current choice by
 * the first selected road.
 */
import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { boxFraction } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { endSnapHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import type { MenuItem, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { isRoad, ROAD_KINDS, ROAD_WIDTHS, roadCenterLines, roadOf } from '../../render/plan/road.ts';
import { nearestOnPolylines } from '../../render/plan/road-marking.ts';
import { choices } from '../../shell/ribbon/controls.ts';
import { straightOnto } from '../straight-onto.ts';
import { isCurvedRoad, isRoadLine, shownRoad } from './commands.ts';

/** Canvas pixels within which the end of a road finds another one. */
const REACH = 12;

/**
 * The end of a road goes to the end of another one, else onto its centre line, so that it is straight if it nearly is. A
 * roundabout takes it along.
 */
endSnapHooks.add((_doc, page, line, at, point) => {
  if (!isRoadLine(line)) return undefined;
  // Canvas pixels become inches here, so the reach on the page shrinks as one zooms in.
  const reach = REACH / ppi();
  const others = Object.values(page.shapes).filter(
    shape => isRoad(shape) && shape.id !== line.id && takesPart(page, shape),
  );
  let end: { p: Point; d: number } | undefined;
  let middle: { p: Point; d: number; road: Shape } | undefined;
  // The neighbour of the dragged end in the route: the second point for the beginning, the last
  // but one for the end. The segment between them is the one to be made straight.
  const next = pageRoutePoints(page, line).at(at === 'begin' ? 1 : -2)!;
  for (const road of others) {
    const ways = roadCenterLines(page, road);
    // A roundabout offers no ends, so it can only be met on its centre line.
    for (const p of road.kind === 'line' ? ways.flatMap(way => [way[0]!, way.at(-1)!]) : []) {
      const d = pointDistance(p, point);
      if (d <= reach && d < (end?.d ?? Infinity)) end = { p, d };
    }
    const found = nearestOnPolylines(ways, point);
    // On a wide road the reach grows to half its width, so a point anywhere on its surface finds
    // the centre line.
    if (found && found.d < Math.max(reach, roadOf(road)!.t / 2) && found.d < (middle?.d ?? Infinity)) {
      // A place that makes the last segment straight is preferred to the nearest one, as long as
      // it is within reach of the pointer.
      const straight = ways
        .flatMap(way => way.slice(1).flatMap((b, i) => straightOnto(way[i]!, b, next)))
        .find(p => pointDistance(p, point) <= reach);
      middle = { p: straight ?? found.pt, d: found.d, road };
    }
  }
  if (end || !middle) return end?.p;
  const { p, road } = middle;
  // A roundabout is glued to, at a fraction of its box; on other roads the end just gets the
  // point.
  return road.kind === 'line' ? p : { ...p, glue: { shape: road.id, rel: boxFraction(page, road, p) } };
});

const widthItems = () =>
  choices(
    'roadWidth',
    ROAD_WIDTHS.map(([, label, width]) => [label, width]),
    width => Math.abs((shownRoad()?.t ?? 0) - width) < 1e-6,
  );

const kindItems = () =>
  choices(
    'roadType',
    ROAD_KINDS.map(([kind, label]) => [label, kind]),
    kind => shownRoad()?.kind === kind,
  );

shapeMenuHooks.add(shape => {
  if (!isRoad(shape)) return undefined;
  const items: MenuItem[] = [{ label: 'Road Width', icon: 'road', sub: widthItems }];
  // A roundabout is a road but no line, so type and curve are not offered for it.
  if (!isRoadLine(shape)) return items;
  const isCurved = isCurvedRoad(shape);
  return [
    ...items,
    { label: 'Road Type', icon: 'road', sub: kindItems },
    {
      cmd: 'roadCurve',
      arg: isCurved ? 'straight' : 'curve',
      label: isCurved ? 'Straighten Road' : 'Curve Road',
    },
  ];
});
