/*
 * Registers the commands that set the width, type and curve of selected roads and that turn other
 * lines into roads. Each checks its argument first and leaves the drawing alone when that makes no
 * sense, then hands a filter and a change for one shape to `editSelected`. The data of a road is
 * in `sol.road`, which the filters look for before a change reads it. The predicates and
 * `shownRoad` are exported for the menus and the snapping of road ends.
 */
import { pointDistance } from '../../core/geometry/rect.ts';
import { routePoints } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { parseLen } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';
import { isRoad, ROAD_KINDS, ROAD_WIDTHS, type RoadKind, roadOf } from '../../render/plan/road.ts';
import { def } from '../../ui/commands.ts';
import { editSelected, someSelected } from '../edit-selected.ts';

/** Inches on the page. */
const WIDEST = 20;

export const isRoadLine = (shape: Shape): boolean => shape.kind === 'line' && isRoad(shape);
/**
 * Two marks count, as `bend` writes an `arc` on a line of two points and a curved route on one
 * with more.
 */
export const isCurvedRoad = (shape: Shape): boolean =>
  isRoadLine(shape) && Boolean(shape.arc || shape.conn?.route === 'curved');

/**
 * Takes a number as it is, then the code of a listed width, then a text as a length. What can't be
 * read becomes 0, which the command refuses.
 */
function widthOf(arg: unknown): number {
  if (typeof arg === 'number') return arg;
  const listed = ROAD_WIDTHS.find(([code]) => code === arg);
  return listed ? listed[2] : (parseLen(store.docPage, String(arg ?? '')) ?? 0);
}

def('roadWidth', {
  label: 'Road Width',
  icon: 'road',
  tip: 'Set how wide the selected roads are.',
  needs: 'choice',
  enabled: () => someSelected(isRoad),
  run: (arg?: unknown) => {
    const t = widthOf(arg);
    // Written as a negation so that NaN, which fails both comparisons, is refused too.
    if (!(t > 0 && t <= WIDEST)) return;
    editSelected('Road Width', isRoad, shape => {
      shape.sol!.road!.t = t;
    });
  },
});

const isKind = (value: unknown): value is RoadKind => ROAD_KINDS.some(([code]) => code === value);

def('roadType', {
  label: 'Road Type',
  icon: 'road',
  tip: 'Make the selected roads a road, street, highway, bridge, railway or river.',
  needs: 'choice',
  enabled: () => someSelected(isRoadLine),
  run: (kind?: unknown) => {
    if (!isKind(kind)) return;
    editSelected('Road Type', isRoadLine, shape => {
      shape.sol!.road!.kind = kind;
    });
  },
});

/**
 * With bends in its route a line is curved by the route, otherwise by its arc. A straight line of
 * 2 inches gets an arc of 0.2 * 2 = 0.4; one without length would get 0 and takes 0.1 instead.
 */
function bend(line: Shape, isCurved: boolean): void {
  const points = routePoints(line);
  if (points.length > 2) {
    line.conn = { dynamic: false, ...line.conn, route: isCurved ? 'curved' : 'straight' };
    if (line.arc !== undefined) delete line.arc;
  } else if (isCurved) line.arc = rounded(0.2 * pointDistance(points[0]!, points.at(-1)!), 4) || 0.1;
  else {
    if (line.arc !== undefined) delete line.arc;
    if (line.conn?.route === 'curved') line.conn.route = 'straight';
  }
}

def('roadCurve', {
  label: 'Curve Road',
  icon: 'arcTool',
  tip: 'Bend the selected roads into curves, or straighten curved ones.',
  enabled: () => someSelected(isRoadLine),
  run: (arg?: unknown) => {
    if (arg !== undefined && arg !== 'curve' && arg !== 'straight') return;
    // Without an argument one curved road in the selection is enough to straighten them all, so a
    // mixed selection ends up alike.
    const isCurved = arg === undefined ? !someSelected(isCurvedRoad) : arg === 'curve';
    editSelected(isCurved ? 'Curve Road' : 'Straighten Road', isRoadLine, line => bend(line, isCurved));
  },
});

/** Inches across, for the kinds that don't have the usual width. */
const WIDTHS: Partial<Record<RoadKind, number>> = { street: 0.18, highway: 0.45, rail: 0.16 };

const isOtherLine = (shape: Shape) => shape.kind === 'line' && !isRoad(shape);

/**
 * Wall and dimension data go, other solution data stay. Without `begin` and `end` the connector is
 * no longer tied to shapes, and a route that isn't curved becomes straight.
 */
function makeRoad(line: Shape, kind: RoadKind): void {
  const { wall: _wall, dim: _dim, ...others } = line.sol ?? {};
  line.sol = { ...others, road: { kind, t: WIDTHS[kind] ?? 0.3 } };
  if (line.conn) {
    const { begin: _begin, end: _end, ...conn } = line.conn;
    line.conn = { ...conn, dynamic: false, route: conn.route === 'curved' ? 'curved' : 'straight' };
  }
  const style = line.style?.line;
  for (const arrow of ['beginArrow', 'endArrow'] as const) if (style?.[arrow] !== undefined) delete style[arrow];
}

def('convertToRoads', {
  label: 'Convert to Roads',
  icon: 'road',
  tip: 'Turn the selected lines, arcs and polylines into roads.',
  enabled: () => someSelected(isOtherLine),
  run: (arg?: unknown) => {
    if (arg !== undefined && !isKind(arg)) return;
    // Counted before the edit: afterwards these lines are roads, and the filter would find none of
    // them.
    const count = store.selShapes.filter(isOtherLine).length;
    const isDone = editSelected('Convert to Roads', isOtherLine, line => makeRoad(line, arg ?? 'road'));
    if (isDone) store.showToast(`Made ${count} road${count === 1 ? '' : 's'}.`);
  },
});

/** Kind and width of a road, as the menu marks them. */
export const shownRoad = () => roadOf(store.selShapes.find(isRoad));
