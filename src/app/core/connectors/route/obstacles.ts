import { PlaceIndex } from '../../geometry/place-index.ts';
import { centerOf, pointInRect, rectInside, rectsIntersect } from '../../geometry/rect.ts';
import { changedSince, everyShape, foundOnPage, idsOfKind, shapesBefore } from '../../model/found-on-page.ts';
import { shapeBounds } from '../../model/frame.ts';
import { isInk } from '../../model/ink.ts';
import { placesOnPage } from '../../model/places.ts';
import { plainTextOf } from '../../model/rich-text.ts';
import { headingInsets, topAncestor } from '../../model/tree.ts';
import { openHost } from '../../process/edge-events.ts';
import { sidewaysRules } from '../../registries/rules.ts';
import type { ConnEnd, Page, Rect, Shape } from '../../types/index.ts';

export interface Obstacle {
  id: string;
  r: Rect;
  /** The heading of a lane or a phase, in the way of connectors between steps in lanes: others may come in through it. */
  isHeading?: boolean;
}

type Near = (r: Rect) => Obstacle[];

/** The obstacles of the pages met in the running batch, by their shapes. */
let batch: Map<Page['shapes'], Near> | null = null;
/** The members of the groups met in the running batch, by the page. */
let groups = new WeakMap<Page, Map<string, PlaceIndex<Obstacle>>>();
/** What was found in the running batch. */
let found = new Map<string, unknown>();

/** A page, the settled page that it was made from, and the ids of all shapes in which the two differ. */
export interface LinesEdit {
  page: Page;
  before: Page;
  changed: ReadonlySet<string>;
}

/**
 * Routes many connectors of one page with shared obstacles: nothing but lines may move while it works. With an edit,
 * only the obstacles that it changed are looked for.
 */
export function routingBatch<T>(work: () => T, edit?: LinesEdit): T {
  const outer = batch;
  if (!outer) {
    groups = new WeakMap();
    found = new Map();
  }
  batch ??= new Map();
  if (edit) batch.set(edit.page.shapes, editedObstacles(edit));
  try {
    return work();
  } finally {
    batch = outer;
  }
}

/** So much that was found is kept: what is asked again. */
const MOST_KEPT = 1000;

/** What `find` gives for a key, in the running batch perhaps once only. */
export function keptInBatch<T>(key: string, find: () => T): T {
  if (!batch) return find();
  if (found.size > MOST_KEPT) found.clear();
  const known = found.get(key) ?? find();
  found.set(key, known);
  return known as T;
}

/** The obstacles of a page that an edit can start from: one that nobody changes in place. */
export const settledObstacles = placesOnPage(obstaclesAmong);

function editedObstacles({ page, before, changed }: LinesEdit): Near {
  let moved: PlaceIndex<Obstacle> | undefined;
  return r => {
    moved ??= new PlaceIndex(obstaclesAmong(page, changed));
    const still = settledObstacles(before).near(r);
    return [...still.filter(({ id }) => !changed.has(id)), ...moved.near(r)];
  };
}

/** The top-level shapes that connectors go round. */
export const routeObstacles = (page: Page): Obstacle[] => obstaclesAmong(page, page.root);

/** What connectors go round of one top-level shape. */
export const obstacleOf = (page: Page, id: string): Rect[] => obstaclesAmong(page, [id]).map(({ r }) => r);

function obstaclesAmong(page: Page, ids: Iterable<string>): Obstacle[] {
  const obstacles: Obstacle[] = [];
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape || shape.parent) continue;
    if (isObstacle(shape)) for (const r of partsInWay(page, shape)) obstacles.push({ id, r });
    else if (isSeenLane(shape)) obstacles.push({ id, r: headingBox(page, shape), isHeading: true });
    else if (isSeenPhase(shape)) obstacles.push({ id, r: phaseName(page, shape), isHeading: true });
  }
  return obstacles;
}

/** A group whose members cover less of its box than this has room between them, if it draws nothing itself. */
const SPARSE = 0.5;
/** With more members a group is a figure. */
const MOST_MEMBERS = 12;

/** The boxes of a shape that connectors go round: that of a figure, or those of shapes that only belong together. */
export function partsInWay(page: Page, shape: Shape): Rect[] {
  const box = shapeBounds(page, shape);
  const { kind, children = [], master, geom, text, image } = shape;
  if (kind !== 'group' || master || geom || text || image || children.length > MOST_MEMBERS) return [box];
  const members = children.flatMap(id => {
    const member = page.shapes[id];
    return member && isObstacle(member) ? shapeBounds(page, member) : [];
  });
  const covered = members.reduce((sum, { w, h }) => sum + w * h, 0);
  return members.length > 1 && covered < SPARSE * box.w * box.h ? members : [box];
}

/** Whether a shape is a lane of a process, on whose edges and name no connector may run. */
export const isSeenLane = ({ sol, cont, parent, hidden, angle }: Shape): boolean =>
  sol?.cff === 'lane' && cont !== undefined && !parent && !hidden && !angle;

/** Whether a shape is a phase of a process: the same holds for its line and its name. */
export const isSeenPhase = ({ sol, parent, hidden, angle }: Shape): boolean =>
  sol?.cff === 'phase' && !parent && !hidden && !angle;

/** Inches that the name of a phase takes of its beginning. */
const PHASE_NAME = 0.3;

/** Where the name of a phase stands. */
export function phaseName(page: Page, phase: Shape): Rect {
  const box = shapeBounds(page, phase);
  return phase.sol?.dir === 'v' ? { ...box, w: PHASE_NAME } : { ...box, h: PHASE_NAME };
}

/** Where the heading of a lane or another container stands on its page. */
export function headingBox(page: Page, lane: Shape): Rect {
  const { x, y, w, h } = shapeBounds(page, lane);
  const { l, t, r, b } = headingInsets(lane.cont);
  const isLevel = l + r > 0;
  return {
    x: r > 0 ? x + w - r : x,
    y: b > 0 ? y + h - b : y,
    w: isLevel ? l + r : w,
    h: isLevel ? h : t + b,
  };
}

const lanesOf = idsOfKind(isSeenLane);

/** While a shape is dragged it belongs to no lane: then the one counts that it is over. */
function isInLane(page: Page, end: ConnEnd | undefined): boolean {
  const shape = end && page.shapes[topAncestor(page, end.shape)];
  if (!shape) return false;
  const home = page.shapes[shape.memberOf ?? ''];
  if (home) return isSeenLane(home);
  const lanes = lanesOf(page);
  if (lanes.length === 0) return false;
  const middle = centerOf(shapeBounds(page, shape));
  return lanes.some(id => pointInRect(shapeBounds(page, page.shapes[id]!), middle));
}

/** Marks of what others stand on, or go through: lanes, backgrounds, and the rooms and doors of a plan. Higher floors own them. */
const GROUND = ['cff', 'background', 'space', 'wallRoom', 'opening'];

const LINE_END = /!\s*(?:Begin|End)[XY]\b/i;

/** Whether formulas keep a shape at the end of a line. */
const isAtLineEnd = ({ fx }: Shape): boolean =>
  fx !== undefined && [fx.PinX, fx.PinY].some(formula => formula !== undefined && LINE_END.test(formula));

const isObstacle = (shape: Shape): boolean => !shape.cont && isSolid(shape);

function isSolid(shape: Shape): boolean {
  const { kind, hidden, beh, sol } = shape;
  if (isAtLineEnd(shape) || isInk(shape)) return false;
  if (kind === 'line' || kind === 'guide' || hidden) return false;
  if (beh && (beh.placeStyle === 'noRoute' || (beh.isTextBox && !plainTextOf(shape)))) return false;
  return !sol || !GROUND.some(name => name in sol);
}

const isHolder = (shape: Shape | undefined): boolean =>
  shape?.cont !== undefined && !shape.parent && isSolid(shape) && !sidewaysRules.some(rule => rule(shape));

const endsOf = (line: Shape | undefined): (string | undefined)[] => [line?.conn?.begin?.shape, line?.conn?.end?.shape];

/** The containers that connectors lead to, such as the nodes of a deployment: others go round them as round any shape. */
export const joinedHolders = foundOnPage<readonly string[]>(
  shapes => {
    const all = everyShape(shapes);
    const holders = new Set(all.flatMap(shape => (isHolder(shape) ? shape.id : [])));
    return holders.size > 0 ? [...new Set(all.flatMap(endsOf))].filter(id => id && holders.has(id)).map(String) : [];
  },
  (was, now) =>
    was === now || (isHolder(was) === isHolder(now) && endsOf(was).every((end, i) => end === endsOf(now)[i])),
);

/** The shapes of a page that a connector is glued to, and the groups round them. */
export function gluedShapes(page: Page, { conn }: Shape): Set<string> {
  const own = new Set<string>();
  for (const glue of [conn?.begin, conn?.end]) {
    for (let id = glue?.shape; id && page.shapes[id]; id = page.shapes[id]!.parent) own.add(id);
  }
  return own;
}

/**
 * What stands in the way of a connector: not the shapes that it is glued to, nor the groups round them, but what else is
 * in these groups.
 */
export function connectorObstacles(page: Page, line: Shape, near: Rect): Rect[] {
  const joined = gluedShapes(page, line);
  const own = new Set([...joined, line.id]);
  const isAmongLanes = isInLane(page, line.conn?.begin) && isInLane(page, line.conn?.end);
  // A step may stand on the name of a phase.
  const isCovered = (r: Rect) => [...joined].some(id => rectsIntersect(shapeBounds(page, page.shapes[id]!), r));
  // What a shape is mounted in, such as a rack, its lines run over.
  const mounts = new Set([...joined].map(id => page.shapes[id]!.glue2d?.shape));
  const isMount = (id: string, r: Rect) =>
    mounts.has(id) &&
    [...joined].some(member => id !== member && rectInside(shapeBounds(page, page.shapes[member]!), r, 0.01));
  const around: Rect[] = [];
  for (const { id, r, isHeading } of obstaclesNear(page, near)) {
    if (!own.has(id) && !isMount(id, r) && !(isHeading && (!isAmongLanes || isCovered(r)))) around.push(r);
  }
  // One that an end lies in, or on its edge, is left or entered.
  const holders = joinedHolders(page).flatMap(id => {
    const r = shapeBounds(page, page.shapes[id]!);
    return rectsIntersect(r, near) && !isCovered(r) ? r : [];
  });
  return [
    ...around,
    ...holders,
    ...hostsLeft(page, line),
    ...[...own].flatMap(id => besideMember(page, id, own, near)),
  ];
}

/** The activities from whose edge a connector leads outwards: it begins or ends at an event there, and else outside. */
function hostsLeft(page: Page, { conn }: Shape): Rect[] {
  const ends = [conn?.begin, conn?.end].map(end => end && page.shapes[end.shape]);
  return ends.flatMap((event, i) => {
    const host = openHost(page, event);
    const r = host && shapeBounds(page, host);
    const other = ends[1 - i];
    return r && !(other && pointInRect(r, centerOf(shapeBounds(page, other)))) ? r : [];
  });
}

/** The other members of a shape's group, but for what lies on the shape or behind it. */
function besideMember(page: Page, id: string, own: ReadonlySet<string>, near: Rect): Rect[] {
  const shape = page.shapes[id];
  const group = page.shapes[shape?.parent ?? ''];
  if (!shape || shape.kind === 'line' || !group) return [];
  const known = groups.get(page) ?? new Map<string, PlaceIndex<Obstacle>>();
  let members = known.get(group.id);
  if (!members || !batch) {
    members = new PlaceIndex(
      (group.children ?? []).flatMap(member => {
        const other = page.shapes[member];
        return other && isObstacle(other) ? { id: member, r: shapeBounds(page, other) } : [];
      }),
    );
    if (batch) groups.set(page, known.set(group.id, members));
  }
  const box = shapeBounds(page, shape);
  return members.near(near).flatMap(({ id, r }) => (own.has(id) || rectsIntersect(r, box, -1e-6) ? [] : r));
}

/** What connectors go round in an area. */
export function obstaclesNear(page: Page, near: Rect): Obstacle[] {
  if (!batch) return routeObstacles(page).filter(({ r }) => rectsIntersect(r, near, 1e-9));
  let find = knownObstacles(page.shapes, batch);
  if (!find) {
    const index = new PlaceIndex(routeObstacles(page));
    find = r => index.near(r);
  }
  batch.set(page.shapes, find);
  return find(near);
}

/** What was found on a page, or on the one that it was made from when nothing but lines has changed since. */
function knownObstacles(shapes: Page['shapes'], all: ReadonlyMap<Page['shapes'], Near>): Near | undefined {
  const known = all.get(shapes);
  const before = known ? undefined : shapesBefore({ shapes });
  if (!before) return known;
  const isLine = (id: string) => [before[id], shapes[id]].every(shape => !shape || shape.kind === 'line');
  return [...changedSince({ shapes: before }, { shapes })!].every(isLine) ? knownObstacles(before, all) : undefined;
}
