import { pointDistance } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import type { FeedbackLine } from '../gesture/feedback.ts';
import { Candidates, isWithin, type SnapKind, type SnapLine } from './candidates.ts';
import { gridSnap } from './grid.ts';
import { along, lineIntersection, pointAlong } from './line.ts';
import { type Measuring, measuredPoint } from './measured-point.ts';
import { onConnector } from './on-connector.ts';
import { snapTargets, type Target } from './targets.ts';
import { facesNear } from './wall-faces.ts';

export interface SnapOptions {
  /** False keeps off the grid. */
  grid?: boolean;
  exclude?: ReadonlySet<string>;
  /** Where the line that is being drawn begins. */
  from?: Point;
  /** A guide that is being moved. */
  skipGuide?: string;
  /** What is moved is a wall or sits in one: it goes to the middle lines of walls. All else ends at their faces. */
  isWallPart?: boolean;
  /** The point is an end of a connector, which neither the grid nor an alignment takes off another one that it is put on. */
  isEnd?: boolean;
  /** The point is measured from: it goes to what is there, whatever the user lets others snap to, and in line with nothing. */
  measures?: Measuring;
}

export interface Snapped {
  p: Point;
  /** Null when the point stays where it is. */
  kind: SnapKind | null;
  lines: FeedbackLine[];
}

const NONE: ReadonlySet<string> = new Set();
/** What an end that is put on a connector doesn't leave it for. */
const LOOSE_KINDS: ReadonlySet<SnapKind | null> = new Set([null, 'grid', 'ruler', 'alignment', 'extension']);

/** The reach of snapping in page inches: the same on the screen at every zoom. */
export const snapReach = (): number => (store.view.snapStrength || 10) / ppi();

/** Moves a page point onto what is near it. */
export function snapFull(page: Page, t: Point, options: SnapOptions = {}): Snapped {
  if (!store.view.snap) return { p: t, kind: null, lines: [] };
  const snapped = ontoNear(page, t, options);
  if (!options.isEnd || !LOOSE_KINDS.has(snapped.kind)) return snapped;
  const p = onConnector(page, t, snapped.p, snapReach() / 2, options.exclude ?? NONE);
  if (!p) return snapped;
  const isOn = ({ x1, y1, x2 }: FeedbackLine) => Math.abs(x1 === x2 ? p.x - x1 : p.y - y1) < 1e-6;
  return { ...snapped, p, lines: snapped.lines.filter(isOn) };
}

function ontoNear(page: Page, t: Point, options: SnapOptions): Snapped {
  const { grid = true, exclude = NONE, from, skipGuide, isWallPart, measures } = options;
  const reach = snapReach();
  if (measures) {
    const measured = measuredPoint(page, t, reach, exclude, measures);
    if (measured) return { ...measured, lines: [] };
  }
  const far = Math.max(40 * reach, 1.5);
  const found = measures ? [] : snapTargets(page, { x: t.x - far, y: t.y - far, w: 2 * far, h: 2 * far }, exclude);
  const walls = isWallPart ? [] : found.filter(({ shape }) => isWall(shape));
  const others = walls.length > 0 ? found.filter(({ shape }) => !isWall(shape) && !isSpace(shape)) : found;

  const snapTo = (targets: readonly Target[], addFurther: (candidates: Candidates) => void): Snapped | undefined => {
    const candidates = new Candidates(page, t, reach, from);
    for (const target of targets) if (isWithin(target, t, reach)) candidates.addMarks(target.shape);
    for (const target of targets) candidates.addShape(target, isWithin(target, t, reach));
    addFurther(candidates);
    candidates.addIntersections();
    const { point, lines, onEdge } = candidates;
    if (point) return { p: point.p, kind: point.kind, lines: [] };
    if (lines.length > 0) return ontoLines(page, t, lines, grid, reach);
    return onEdge && { p: onEdge.p, kind: 'geometry', lines: [] };
  };

  const snapped = snapTo(others, candidates => {
    const shapes = walls.map(({ shape }) => shape);
    for (const face of facesNear(store.doc, page, shapes, t, reach)) candidates.addFace(face);
    candidates.addGuides(skipGuide);
  });
  // The middle lines of walls, where nothing else is near.
  const inWall = snapped ?? (walls.length > 0 ? snapTo(walls, () => {}) : undefined);
  return inWall ?? { ...(grid ? gridSnap(page, t) : { p: t, kind: null }), lines: [] };
}

/** Where the best line crosses another near the point, else the nearest place on it. */
function ontoLines(page: Page, t: Point, lines: SnapLine[], grid: boolean, reach: number): Snapped {
  lines.sort((a, b) => a.score - b.score);
  const [best, ...others] = lines as [SnapLine, ...SnapLine[]];
  for (const other of others) {
    const p = lineIntersection(best, other);
    if (!p || pointDistance(p, t) > 1.5 * reach) continue;
    const kind = other.kind === 'guide' ? 'guide' : best.kind;
    return { p, kind, lines: [...feedback(best, p), ...feedback(other, p)] };
  }
  let p = pointAlong(best, along(best, t));
  const isUpright = Math.abs(best.d.x) < 1e-9;
  const isLevel = Math.abs(best.d.y) < 1e-9;
  if (grid && (isUpright || isLevel)) p = gridSnap(page, p, { x: isUpright, y: isLevel }).p;
  return { p, kind: best.kind, lines: feedback(best, p) };
}

/** Inches that a line is shown beyond what it joins, and to both sides where it joins nothing. */
const OVERSHOOT = 0.15;
const LOOSE = 2;

function feedback(line: SnapLine, p: Point): FeedbackLine[] {
  const at = along(line, p);
  let [from, to] = [at - LOOSE, at + LOOSE];
  if (line.stretch) {
    const places = [at, ...line.stretch.map(end => along(line, end))];
    from = Math.min(...places) - OVERSHOOT;
    to = Math.max(...places) + OVERSHOOT;
  } else if (line.kind === 'guide') return [];
  const [a, b] = [pointAlong(line, from), pointAlong(line, to)];
  return [{ x1: a.x, y1: a.y, x2: b.x, y2: b.y, kind: line.kind === 'guide' ? 'guide' : 'align' }];
}

export const snapPoint = (page: Page, p: Point, options?: SnapOptions): Point => snapFull(page, p, options).p;
