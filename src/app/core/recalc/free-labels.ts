import { isEqual } from '../equal.ts';
import { flattenPath, transformSegs } from '../geometry/path.ts';
import { PlaceIndex } from '../geometry/place-index.ts';
import { pointAtFraction, pointInPolygon, polylineLength, runsThrough } from '../geometry/polyline.ts';
import {
  clamp,
  inflateRect,
  pointDistance,
  pointInRect,
  pointsBounds,
  rectInside,
  rectsIntersect,
} from '../geometry/rect.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { labelWay } from '../model/label-point.ts';
import { takesPart } from '../model/layers.ts';
import { hasText } from '../model/rich-text.ts';
import { topAncestor } from '../model/tree.ts';
import { isOnLockedLayer } from '../pages/touch.ts';
import { sidewaysRules } from '../registries/rules.ts';
import { isConnector } from '../routing/glued-lines.ts';
import { obstaclesNear, routingBatch } from '../routing/obstacles.ts';
import { effectiveStyle } from '../style/effective.ts';
import { shapeGeometry } from '../style/geometry.ts';
import { labelExtent } from '../style/label-box.ts';
import { masterOf } from '../style/master.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { isOnlyRedrawn } from './redrawn.ts';
import type { WorkPage } from './work-page.ts';

/** Inches by which the chords of a curved outline may miss it. */
const OUTLINE = 0.02;
/** Inches between the places on a line that are tried, and how many there are at most. */
const STEP = 0.2;
const MAX_STEPS = 30;
/** With more texts in an edit than this only those of its own lines are looked at. */
const MAX_BESIDE = 60;
/** How much it counts that a text covers a shape or another text, that a line runs under it, and that it is in a corner. */
const [COVERS, CROSSED, CORNER] = [3, 1, 0.5];
/** Texts reach no further than this from their lines, but for very long ones. */
const REACH = 1;
/** Inches between a line and a text that stands beside it. */
const BESIDE = 0.06;
/** The sine of the angle from which on a line is slanted. */
const SLANTED = 0.05;
/** Inches that a text leaves free at the ends of its line, and on the line before the end, where the arrowhead is. */
const [END, HEAD] = [0.05, 0.1];

/** Inches between a text and a line that stands across its connector. */
const ASIDE = 0.04;

/** How far from its line the master of a connector puts the text, as messages have theirs above them. */
function usualOffset(doc: Doc, line: Shape): Point | undefined {
  const { textPos = 0.5, textOffset } = (line.conn!.textOffset && masterOf(doc, line)?.conn) || {};
  return textPos === 0.5 && isEqual(textOffset, line.conn!.textOffset) ? textOffset : undefined;
}

/** Whether the user has put a connector's text in its place. */
function isPlaced(doc: Doc, line: Shape): boolean {
  const { textPos = 0.5, textOffset, textFree } = line.conn!;
  return !textFree && (textPos !== 0.5 || (textOffset !== undefined && !usualOffset(doc, line)));
}

/** The shapes with a line of their own that connectors cross: the participants of a sequence. */
const lifelines = idsOfKind(shape => sidewaysRules.some(rule => rule(shape)));

/**
 * The texts of connectors that an edit changed, or that it got in the way of, move along their lines to a place where they
 * can be read, the nearest to the middle, and beside their lines where there is none on them. Those that the user placed
 * stay.
 */
export function freeLabels(work: WorkPage): void {
  const { page, index, before } = work;
  if (index.of('labels').length === 0) return;
  const moved = new Set([...work.changed, ...work.replaced]);
  const isFree = (line: Shape | undefined): line is Shape =>
    line?.conn?.dynamic === true && hasText(line) && !line.parent && !isPlaced(work.doc, line) && takesPart(page, line);
  const own = [...moved].filter(id => !work.carried.has(id) && isFree(work.get(id)));
  const beside = new Set<string>();
  for (const id of moved) {
    const shape = work.get(id);
    if (!shape || beside.size > MAX_BESIDE || (shape.kind !== 'line' && isOnlyRedrawn(work, id))) continue;
    const old = before?.shapes[id];
    for (const place of [work.bounds(shape), ...(old ? [shapeBounds(before!, old)] : [])]) {
      for (const { id } of index.lines.near(inflateRect(place, REACH))) {
        if (!moved.has(id) && hasText(work.get(id)!)) beside.add(id);
      }
    }
  }
  const met = beside.size > MAX_BESIDE ? [] : [...beside].filter(id => isFree(work.get(id)));
  // What went along with its line stays there, unless something else has come under it.
  for (const id of work.carried.keys()) if (isFree(work.get(id))) met.push(id);
  if (own.length + met.length === 0) return;
  const edit = work.isSteady && before ? { page, before, changed: work.changed } : undefined;
  routingBatch(() => {
    const texts = new Texts(work, moved, own);
    const inOrder = (ids: string[]) => ids.sort((a, b) => index.order.get(a)! - index.order.get(b)!);
    for (const id of inOrder(own)) texts.free(work.get(id)!);
    for (const id of inOrder(met)) {
      const line = work.get(id)!;
      const mayReturn = line.conn!.textFree && !work.carried.has(id);
      if (!isOnLockedLayer(page, line) && (mayReturn || texts.isHidden(line))) texts.free(line);
    }
  }, edit);
}

/** The texts of a page's connectors and what lies in their way. */
class Texts {
  private readonly waiting: Set<string>;
  private readonly moved: PlaceIndex<{ id: string; r: Rect }>;
  private readonly extents = new Map<string, Rect | undefined>();
  private readonly page: Page;

  constructor(
    private readonly work: WorkPage,
    private readonly changed: ReadonlySet<string>,
    lines: readonly string[],
  ) {
    this.page = work.page;
    this.waiting = new Set(lines);
    const connectors = [...changed].flatMap(id => {
      const line = work.get(id);
      return line && isConnector(line) ? { id, r: work.bounds(line) } : [];
    });
    this.moved = new PlaceIndex(connectors);
  }

  /** Moves a line's text to where it is hidden least. */
  free(line: Shape): void {
    this.waiting.delete(line.id);
    const extent = this.extentOf(line);
    if (!extent) return;
    const way = labelWay(line);
    const usual = usualOffset(this.work.doc, line);
    const on = [...this.betweenLifelines(way), ...placesOn(way)];
    let best: Place = { at: 0.5, offset: usual };
    let least = Infinity;
    const choose = (places: readonly Place[]) => {
      for (const place of places) {
        if (least === 0) break;
        const cost = this.hidden(line, way, place, extent);
        if (cost < least - 1e-6) [best, least] = [place, cost];
      }
    };
    choose([best, ...on.map(at => ({ at, offset: usual }))]);
    if (!usual) choose(on.flatMap(at => besideLine(way, at, extent)));
    const { textPos = 0.5, textOffset, textFree, ...conn } = line.conn!;
    const { at, offset } = best;
    if (Math.abs(at - textPos) < 1e-6 && isEqual(offset, textOffset)) return;
    const isMoved = at !== 0.5 || offset !== usual;
    const place = { textPos: at, ...(offset && { textOffset: offset }), ...(isMoved && { textFree: true }) };
    this.work.put(line.id, { conn: { ...conn, ...place } });
  }

  /** Whether something gets in the way of a text that didn't go along with it. */
  isHidden(line: Shape): boolean {
    const extent = this.extentOf(line);
    const counts = this.work.carried.has(line.id) ? (id: string) => !this.work.wentAlong(line, id) : undefined;
    return extent !== undefined && this.hidden(line, labelWay(line), placeOf(line), extent, counts) > 0;
  }

  /** How much gets in the way of a text at a place of its line; only the shapes and lines that count, if not all do. */
  private hidden(
    line: Shape,
    way: readonly Point[],
    place: Place,
    extent: Rect,
    counts?: (id: string) => boolean,
  ): number {
    const box = boxAt(way, place, extent);
    // Above and below its letters a text has some air.
    const inner = { ...box, y: box.y + 0.02, h: box.h - 0.04 };
    const [first, last] = [way[0]!, way.at(-1)!];
    let cost = 0;
    let covered = 0;
    for (const { id, r } of obstaclesNear(this.page, inner)) {
      if (counts?.(id) === false) continue;
      if (this.work.get(id)?.sol?.frag) cost += this.meets(id, inner) ? CROSSED : 0;
      else if (this.isGround(line, id, r, [first, last])) cost += rectInside(inner, r) ? 0 : CROSSED;
      else if (this.meets(id, inner)) covered += partWithin(inner, r);
      else cost += CORNER;
    }
    // At the edges of two shapes a text hides less than on the text of one.
    if (covered > 0) cost += COVERS + covered;
    const wide = { ...inner, x: inner.x - ASIDE, w: inner.w + 2 * ASIDE };
    for (const { id } of this.lifelinesAt(wide)) if (counts?.(id) !== false && this.meets(id, wide)) cost += CROSSED;
    if (!counts) cost += this.outOfPlace(way, place, box, inner);
    for (const id of this.linesNear(box)) {
      const other = this.work.get(id);
      if (!other || id === line.id || counts?.(id) === false || !takesPart(this.page, other) || other.parent) continue;
      const theirs = labelWay(other);
      if (theirs.some((p, i) => i > 0 && runsThrough(theirs[i - 1]!, p, inner))) cost += CROSSED;
      const text = this.waiting.has(id) || !hasText(other) ? undefined : this.extentOf(other);
      if (text && rectsIntersect(inner, boxAt(theirs, placeOf(other), text))) cost += COVERS;
    }
    return cost;
  }

  /** The same for the edge of the page, the ends of its line and, beside it, the line itself. */
  private outOfPlace(way: readonly Point[], place: Place, box: Rect, inner: Rect): number {
    const [first, last] = [way[0]!, way.at(-1)!];
    let cost = 0;
    // A page that is about to grow for its shapes does so for what is beside them too.
    const sheet = { x: 0, y: 0, w: this.page.w, h: this.page.h };
    if (!rectInside(box, sheet) && rectInside(pointsBounds(way), sheet)) cost += COVERS;
    const isClose = (end: Point, room: number) => rectsIntersect(box, pointsBounds([end]), room);
    if (isClose(first, END) || isClose(last, place.offset ? END : HEAD)) cost += CROSSED;
    if (place.offset && way.some((p, i) => i > 0 && runsThrough(way[i - 1]!, p, inner))) cost += CROSSED;
    return cost;
  }

  private lifelinesAt(area: Rect): { id: string; r: Rect }[] {
    return lifelines(this.page).flatMap(id => {
      const shape = this.work.get(id);
      const r = shape && takesPart(this.page, shape) ? this.work.bounds(shape) : undefined;
      return r && rectsIntersect(r, area) ? { id, r } : [];
    });
  }

  /** The middles between the lifelines that a level line crosses, the nearest to its own middle first. */
  private betweenLifelines(way: readonly Point[]): number[] {
    const [from, to] = [way[0]!, way.at(-1)!];
    if (way.length !== 2 || Math.abs(to.x - from.x) < Math.abs(to.y - from.y)) return [];
    const crossed = this.lifelinesAt(pointsBounds(way))
      .map(({ r }) => (r.x + r.w / 2 - from.x) / (to.x - from.x))
      .filter(at => at > 0.001 && at < 0.999);
    const stops = [0, ...crossed.sort((a, b) => a - b), 1];
    const middles = stops.slice(1).map((at, i) => (at + stops[i]!) / 2);
    return crossed.length > 0 ? middles.sort((a, b) => Math.abs(a - 0.5) - Math.abs(b - 0.5)) : [];
  }

  /**
   * Whether an area of a shape's box meets its outline: in the corners round a decision there is room, and in a fragment,
   * which is a frame round messages.
   */
  private meets(id: string, area: Rect): boolean {
    const shape = this.work.get(id)!;
    const { paths } = shapeGeometry(this.work.doc, shape);
    if (shape.kind !== 'shape' || paths.length === 0) return true;
    const M = worldMatrix(this.page, shape);
    return paths
      .flatMap(({ segs }) => flattenPath(transformSegs(segs, M), OUTLINE))
      .some(
        ({ pts }) =>
          (!shape.sol?.frag && pointInPolygon(pts, area)) || pts.some((p, i) => runsThrough(pts.at(i - 1)!, p, area)),
      );
  }

  /** Whether a line begins or ends on a shape that it isn't glued to: a frame round its steps, or a zone behind them. */
  private isGround({ conn }: Shape, id: string, r: Rect, ends: readonly Point[]): boolean {
    if (!ends.some(end => pointInRect(r, end, -0.01))) return false;
    return [conn?.begin, conn?.end].every(glue => !glue || topAncestor(this.page, glue.shape) !== id);
  }

  /** The connectors whose line or text may lie in an area. */
  private linesNear(box: Rect): string[] {
    const area = inflateRect(box, REACH);
    const still = this.work.index.lines.near(area).filter(({ id }) => !this.changed.has(id));
    return [...still, ...this.moved.near(area)].map(({ id }) => id);
  }

  private extentOf(line: Shape): Rect | undefined {
    if (!this.extents.has(line.id)) {
      const { doc } = this.work;
      this.extents.set(line.id, labelExtent(line, effectiveStyle(doc, line, themeOf(doc, this.page))));
    }
    return this.extents.get(line.id);
  }
}

/** Where a text stands: its middle lies on a fraction of its line, or beside it. */
interface Place {
  at: number;
  offset?: Point | undefined;
}

const placeOf = ({ conn }: Shape): Place => ({ at: conn!.textPos ?? 0.5, offset: conn!.textOffset });

/** The part of a text's box that lies within a shape's. */
function partWithin(box: Rect, { x, y, w, h }: Rect): number {
  const width = Math.min(box.x + box.w, x + w) - Math.max(box.x, x);
  const height = Math.min(box.y + box.h, y + h) - Math.max(box.y, y);
  return (Math.max(0, width) * Math.max(0, height)) / (box.w * box.h);
}

function boxAt(way: readonly Point[], { at, offset = { x: 0, y: 0 } }: Place, extent: Rect): Rect {
  const { p } = pointAtFraction(way, at);
  return { ...extent, x: extent.x + p.x + offset.x, y: extent.y + p.y + offset.y };
}

/** The places to the right and left of a line that runs down there, or above and below it. */
function besideLine(way: readonly Point[], at: number, { x, y, w, h }: Rect): Place[] {
  const { dir } = pointAtFraction(way, at);
  const isLevel = Math.abs(dir.x) > Math.abs(dir.y);
  if (Math.min(Math.abs(dir.x), Math.abs(dir.y)) > SLANTED * Math.hypot(dir.x, dir.y)) {
    // A corner of the text is next to a slanted line.
    const length = Math.hypot(dir.x, dir.y);
    const up = { x: dir.y / length, y: -dir.x / length };
    const way = BESIDE + (Math.abs(up.x) * w + Math.abs(up.y) * h) / 2;
    const sides = up.y < 0 ? [way, -way] : [-way, way];
    return sides.map(by => ({ at, offset: { x: by * up.x - x - w / 2, y: by * up.y - y - h / 2 } }));
  }
  const offsets = isLevel
    ? [
        { x: 0, y: -BESIDE - y - h },
        { x: 0, y: BESIDE - y },
      ]
    : [
        { x: BESIDE - x, y: 0 },
        { x: -BESIDE - x - w, y: 0 },
      ];
  return offsets.map(offset => ({ at, offset }));
}

/** Fractions of a line: its middle, then those of its legs and places between, the nearest to the middle first. */
function placesOn(way: readonly Point[]): number[] {
  const length = polylineLength(way);
  if (!(length > 0)) return [0.5];
  const fromMiddle = (a: number, b: number) => Math.abs(a - 0.5) - Math.abs(b - 0.5);
  let passed = 0;
  const legs = way.slice(1).map((p, i) => {
    const leg = pointDistance(way[i]!, p);
    passed += leg;
    return (passed - leg / 2) / length;
  });
  const steps = clamp(Math.round(length / STEP), 4, MAX_STEPS);
  const between = Array.from({ length: steps - 1 }, (_, i) => (i + 1) / steps);
  return [0.5, ...(way.length > 2 && way.length < 8 ? legs.sort(fromMiddle) : []), ...between.sort(fromMiddle)];
}
