/*
 * Gathers what a point can snap to and scores it: single points, endless lines and the nearest
 * place on an outline. A score is the distance less a bonus, so lower is better, and what lies as
 * far away as the reach or further is dropped. Of the points only the best is kept, while the
 * lines are all collected. Shapes, marks, faces and guides can be added in turn, but
 * `addIntersections` has to come after them, since it crosses the outline chords and guides found
 * so far.
 */
import { apply } from '../../core/geometry/matrix.ts';
import { projectOnSegment, segmentIntersection } from '../../core/geometry/polyline.ts';
import { centerOf, pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, geomOf } from '../../core/style/geometry.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { type Edge, edgeChords, edgeMiddle, shapeSegments } from './edges.ts';
import { guideLine, liveGuides } from './guides.ts';
import { distanceToLine, type EndlessLine, lineThrough, pointAlong } from './line.ts';
import type { Target } from './targets.ts';

/** What a point was snapped to, as the user reads it. */
export type SnapKind =
  | 'connection point'
  | 'guide point'
  | 'endpoint'
  | 'intersection'
  | 'handle'
  | 'midpoint'
  | 'center'
  | 'perpendicular'
  | 'guide'
  | 'alignment'
  | 'extension'
  | 'geometry'
  | 'grid'
  | 'ruler';

/** How much nearer than it is a candidate counts, as a fraction of the reach. */
const POINT_BONUS = {
  'connection point': 0.3,
  'guide point': 0.3,
  endpoint: 0.25,
  intersection: 0.2,
  handle: 0.15,
  midpoint: 0.1,
  center: 0.1,
  perpendicular: 0.1,
} as const;

/** The same for lines. */
const GUIDE = 0.05;
const CENTER_LINE = 0.02;
const ALONG_EDGE = 0.01;

export interface SnapPointCandidate {
  p: Point;
  kind: SnapKind;
  score: number;
}

export interface SnapLine extends EndlessLine {
  kind: 'guide' | 'alignment' | 'extension';
  score: number;
  /** The stretch that shows the user what the line belongs to. */
  stretch?: readonly [Point, Point];
}

/** Collects what lies within reach of a point. */
export class Candidates {
  /** The best point; of equals the first. */
  point?: SnapPointCandidate;
  readonly lines: SnapLine[] = [];
  /** The nearest point of an outline. */
  onEdge?: { p: Point; d: number };
  /**
   * Pieces of outlines within reach, kept by `addOutline` for `addIntersections`.
   */
  private readonly chords: (readonly [Point, Point])[] = [];
  private readonly snapTo = store.view.snapTo;
  private readonly ext = store.view.snapExt;

  /**
   * `t` is the point that distances are measured to. `from` is needed just for the feet of
   * perpendiculars, and without it none are offered.
   */
  constructor(
    private readonly page: Page,
    private readonly t: Point,
    private readonly reach: number,
    private readonly from?: Point,
  ) {}

  private addPoint(p: Point, kind: keyof typeof POINT_BONUS): void {
    const d = pointDistance(p, this.t);
    // The true distance decides here, before the bonus, so a bonus never widens the reach.
    if (d >= this.reach) return;
    // With a reach of 10, an endpoint 4 away scores 1.5 and a midpoint 2.8 away scores 1.8, so the
    // endpoint wins though it is further.
    const score = d - POINT_BONUS[kind] * this.reach;
    if (!this.point || score < this.point.score) this.point = { p, kind, score };
  }

  private addLine(line: EndlessLine, kind: SnapLine['kind'], bonus: number, stretch?: SnapLine['stretch']): void {
    const d = distanceToLine(line, this.t);
    if (d < this.reach) this.lines.push({ ...line, kind, score: d - bonus * this.reach, stretch });
  }

  /** The connection points and handles of a shape that is near. */
  addMarks(shape: Shape): void {
    const { page, snapTo } = this;
    if (snapTo.connPoints) for (const { p } of connPoints(store.doc, page, shape)) this.addPoint(p, 'connection point');
    if (snapTo.handles) for (const p of boxHandles(page, shape)) this.addPoint(p, 'handle');
  }

  /** The face of a wall. */
  addFace(face: readonly [Point, Point]): void {
    this.addLine(lineThrough(...face), 'alignment', 0, face);
  }

  /** What the outline and the box of a shape offer. */
  addShape({ shape, bounds }: Target, isNear: boolean): void {
    const { snapTo, ext, page } = this;
    const extends_ = snapTo.extensions;
    // Extensions run on beyond the shape, so they need the edges even of one that isn't near;
    // otherwise the work of finding them is spared.
    const edges = isNear || extends_ ? shapeSegments(store.doc, page, shape) : [];
    if (isNear) {
      this.addOutline(edges);
      const geom = geomOf(store.doc, shape);
      const isRound = geom.t === 'preset' && (geom.p === 'ellipse' || geom.p === 'circle');
      // Comparing with false lets an option that isn't set count as on.
      if (extends_ && ext.ellipseCenter !== false && isRound) this.addPoint(centerOf(bounds), 'center');
    }
    if (snapTo.alignment || (extends_ && ext.boxExt !== false)) {
      const { x, y, w, h } = bounds;
      // 0 gives the left and top sides, 1 the right and bottom ones.
      for (const far of [0, 1]) {
        this.addUpright(x + far * w, bounds);
        this.addLevel(y + far * h, bounds);
      }
    }
    if (snapTo.alignment || (extends_ && ext.centerAxes !== false)) this.addAxes(shape, bounds);
    if (extends_) for (const edge of edges) this.addExtensions(edge);
  }

  /** The line through a box at `x`; most boxes of a large drawing lie elsewhere, and nothing is made for them. */
  private addUpright(x: number, { y, h }: Rect, bonus = 0): void {
    if (Math.abs(x - this.t.x) >= this.reach) return;
    const a = { x, y };
    this.addLine({ a, d: { x: 0, y: 1 } }, 'alignment', bonus, [a, { x, y: y + h }]);
  }

  private addLevel(y: number, { x, w }: Rect, bonus = 0): void {
    if (Math.abs(y - this.t.y) >= this.reach) return;
    const a = { x, y };
    this.addLine({ a, d: { x: 1, y: 0 } }, 'alignment', bonus, [a, { x: x + w, y }]);
  }

  private addOutline(edges: readonly Edge[]): void {
    const { snapTo, ext, t, reach } = this;
    const withEnds = snapTo.vertices || (snapTo.extensions && ext.segEnd !== false);
    for (const edge of edges) {
      if (withEnds) for (const p of [edge.a, edge.b]) this.addPoint(p, 'endpoint');
      if (snapTo.extensions && ext.segMid !== false) this.addPoint(edgeMiddle(edge), 'midpoint');
      if (!snapTo.geometry && !snapTo.intersections) continue;
      for (const chord of edgeChords(edge)) {
        const { p, d } = projectOnSegment(t, ...chord);
        // Dropping far chords loses no crossing: one within reach lies on both of its chords, so
        // both are within reach too.
        if (d >= reach) continue;
        this.chords.push(chord);
        if (snapTo.geometry && d < (this.onEdge?.d ?? Infinity)) this.onEdge = { p, d };
      }
    }
  }

  private addAxes(shape: Shape, bounds: Rect): void {
    const a = centerOf(bounds);
    if (shape.angle && shape.kind !== 'line') {
      // The first two entries of the matrix are the way the shape's own x axis points on the page.
      // The other axis is that direction turned by a quarter, as (1, 0) becomes (0, 1).
      const [mx, my] = worldMatrix(this.page, shape);
      const { d } = lineThrough({ x: 0, y: 0 }, { x: mx, y: my });
      this.addLine({ a, d }, 'extension', CENTER_LINE);
      this.addLine({ a, d: { x: -d.y, y: d.x } }, 'extension', CENTER_LINE);
      return;
    }
    this.addUpright(a.x, bounds, CENTER_LINE);
    this.addLevel(a.y, bounds, CENTER_LINE);
  }

  private addExtensions({ a, b, c1, c2 }: Edge): void {
    const { ext, from } = this;
    if (!c1 || !c2) {
      // Ends that coincide give no direction for a line. This return also skips the isometric
      // lines below.
      if (pointDistance(a, b) <= 1e-6) return;
      const line = lineThrough(a, b);
      if (ext.linear !== false) this.addLine(line, 'extension', ALONG_EDGE, [a, b]);
      if (ext.perp !== false && from) {
        // How far along the edge's line the foot of the perpendicular from `from` lies, counted
        // from `a`. With `a` at (0, 0), direction (1, 0) and `from` at (3, 4) it is 3, so the foot
        // is (3, 0). It may lie outside the edge itself.
        const foot = (from.x - a.x) * line.d.x + (from.y - a.y) * line.d.y;
        this.addPoint(pointAlong(line, foot), 'perpendicular');
      }
    } else if (ext.curve !== false) {
      // A curve goes on along its tangents, which run through each end and its control point. A
      // control point that lies on its end gives no tangent.
      if (pointDistance(a, c1) > 1e-6) this.addLine(lineThrough(a, c1), 'extension', ALONG_EDGE, [c1, a]);
      if (pointDistance(b, c2) > 1e-6) this.addLine(lineThrough(b, c2), 'extension', ALONG_EDGE, [c2, b]);
    }
    // Unlike the other options this one has to be turned on; not set means off.
    if (ext.isometric !== true) return;
    const phi = (ext.isoAngle * Math.PI) / 180;
    for (const end of [a, b]) {
      // The two signs of the cosine give two directions that mirror each other, so each end gets a
      // pair of lines.
      for (const x of [Math.cos(phi), -Math.cos(phi)]) {
        this.addLine({ a: end, d: { x, y: -Math.sin(phi) } }, 'extension', 0);
      }
    }
  }

  addGuides(skip?: string): void {
    if (!this.snapTo.guides) return;
    for (const guide of liveGuides(this.page)) {
      if (guide.id === skip) continue;
      const line = guideLine(this.page, guide);
      // A guide without a line is a single point, at height 0 if it has none of its own.
      if (!line) this.addPoint({ x: guide.pos, y: guide.py ?? 0 }, 'guide point');
      else this.addLine(line, 'guide', GUIDE);
    }
  }

  /** Where the outlines and guides within reach cross each other. */
  addIntersections(): void {
    if (!this.snapTo.intersections) return;
    const guides = this.lines.filter(({ kind }) => kind === 'guide');
    // Guides are endless, but the crossing is looked for between segments, so each is cut to a
    // long piece that reaches 1e4 both ways.
    const pieces = [...this.chords, ...guides.map(line => [pointAlong(line, -1e4), pointAlong(line, 1e4)] as const)];
    pieces.forEach((one, i) => {
      // Starting after `i` tries each pair once and no piece with itself.
      for (const other of pieces.slice(i + 1)) {
        const crossing = segmentIntersection(...one, ...other);
        if (crossing) this.addPoint(crossing.p, 'intersection');
      }
    });
  }
}

/** The corners and the middles of the sides from the top left corner clockwise; the ends of a line. */
export function boxHandles(page: Page, shape: Shape): Point[] {
  if (shape.kind === 'line') {
    const points = pageRoutePoints(page, shape);
    return [points[0]!, points.at(-1)!];
  }
  const M = worldMatrix(page, shape);
  const places = [
    [0, 0],
    [0.5, 0],
    [1, 0],
    [1, 0.5],
    [1, 1],
    [0.5, 1],
    [0, 1],
    [0, 0.5],
  ] as const;
  // The places are fractions of the box, scaled to its size before the matrix takes them to the
  // page: in a box of 4 by 2, [1, 0.5] becomes (4, 1).
  return places.map(([x, y]) => apply(M, { x: x * shape.w, y: y * shape.h }));
}

export const isWithin = ({ bounds }: Target, p: Point, reach: number): boolean => pointInRect(bounds, p, reach);
