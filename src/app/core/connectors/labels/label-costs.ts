import { flattenPath, transformSegs } from '../../geometry/path.ts';
import { PlaceIndex } from '../../geometry/place-index.ts';
import { distanceToSegment, pointAtFraction, pointInPolygon, runsThrough } from '../../geometry/polyline.ts';
import { inflateRect, pointInRect, pointsBounds, rectInside, rectsIntersect } from '../../geometry/rect.ts';
import { idsOfKind } from '../../model/found-on-page.ts';
import { worldMatrix } from '../../model/frame.ts';
import { isConnector } from '../../model/glued-lines.ts';
import { labelWay } from '../../model/label-point.ts';
import { takesPart } from '../../model/layers.ts';
import { hasText } from '../../model/rich-text.ts';
import { topAncestor } from '../../model/tree.ts';
import type { WorkPage } from '../../model/work-page.ts';
import { sidewaysRules, writingRules } from '../../registries/rules.ts';
import { effectiveStyle } from '../../style/effective.ts';
import { shapeGeometry } from '../../style/geometry.ts';
import { labelExtent } from '../../style/label-box.ts';
import { themeOf } from '../../theme/resolve.ts';
import type { Page, Point, Rect, Shape } from '../../types/index.ts';
import { headingBox, obstaclesNear } from '../route/obstacles.ts';
import { dataBeside, nameBeside, REACH as TEXT_REACH } from '../route/texts-in-way.ts';
import { boxAt, END, HEAD, MIDDLE_HEAD, type Place, placeOf } from './label-places.ts';

/** What hinders a reader of a connector's text where it stands. */
export const HINDERS = {
  /** It covers a shape or another text. */
  covers: 3,
  /** A line runs under it, or it hides the end of its own. */
  crossed: 1,
  /** It stands where its line shares its way with another, and reads as the text of both. */
  shared: 1,
  /** The same for one beside its line, which can at least stand on the side to which its own line turns. */
  besideShared: 0.2,
  /** It lies in a corner of a shape's box. */
  corner: 0.6,
  /** It stands beside its line, not on it. */
  beside: 0.4,
  /** Shapes stand between it and its line. */
  away: 0.8,
  /** It hides a corner of its own line. */
  bend: 0.3,
  /** Another line, text or shape comes close to it. */
  close: 0.2,
};

/** Inches by which the chords of a curved outline may miss it. */
const OUTLINE = 0.02;
/** Texts reach no further than this from their lines, but for very long ones. */
export const REACH = 1;
/** Inches between a text and a lifeline that stands across its connector. */
const ASIDE = 0.04;
/** Inches of air between a text and shapes or other lines, whose jumps it would hide, and between it and texts above and below. */
const [AIR, APART] = [0.05, 0.03];
/** Inches to the next text on one line with it, or the two read as one. */
const WORDS_APART = 0.1;
/** Inches between a text and its line at most, as long as nothing is between them. */
const NEXT_TO = 0.1;
/** Inches between a text and the shapes that it leaves for being wider than the gap, and how far it goes for that. */
const [PAST, MAX_AWAY] = [0.04, 0.7];
/** Inches between two lines that lie on each other. */
const ON_LINE = 0.03;

/** The shapes with a line of their own that connectors cross: the participants of a sequence. */
const lifelines = idsOfKind(shape => sidewaysRules.some(rule => rule(shape)));

/** The containers with a heading; those of lanes are in the way of lines themselves. */
const headed = idsOfKind(
  ({ cont, sol, hidden, parent }) =>
    (cont?.kind === 'container' || cont?.kind === 'list') &&
    cont.heading !== 'none' &&
    !sol &&
    !hidden &&
    parent === undefined,
);

/** Tells how well the texts of a page's connectors can be read. */
export class LabelCosts {
  /** Texts that have yet to find their places, and are in nobody's way. */
  readonly waiting: Set<string>;
  private readonly moved: PlaceIndex<{ id: string; r: Rect }>;
  private readonly extents = new Map<string, Rect | undefined>();
  /** The names and data that shapes show beside them, along a line. */
  private readonly beside = new Map<string, readonly { id: string; r: Rect }[]>();
  /** What is written where the ends of a line stand, such as the title of their chart. */
  private readonly writing = new Map<string, readonly Rect[]>();
  private readonly page: Page;

  constructor(
    private readonly work: WorkPage,
    private readonly changed: ReadonlySet<string>,
    waiting: readonly string[],
  ) {
    this.page = work.page;
    this.waiting = new Set(waiting);
    const connectors = [...changed].flatMap(id => {
      const line = work.get(id);
      return line && isConnector(line) ? { id, r: work.bounds(line) } : [];
    });
    this.moved = new PlaceIndex(connectors);
  }

  /** How much hinders a reader of a text at a place of its line; only the shapes and lines that count, if not all do. */
  at(line: Shape, place: Place, counts?: (id: string) => boolean): number {
    const extent = this.extentOf(line);
    if (!extent) return 0;
    const way = labelWay(line);
    const box = boxAt(way, place, extent);
    // Above and below its letters a text has some air.
    const inner = { ...box, y: box.y + 0.02, h: box.h - 0.04 };
    let cost = this.shapesAt(line, way, inner, counts) + this.linesAt(line, way, place, { box, inner }, counts);
    if (!counts) cost += this.outOfPlace(line, way, place, box, inner);
    if (!counts && this.writingAt(line).some(r => rectsIntersect(r, inner))) cost += HINDERS.covers;
    for (const { id, r } of this.besideAt(line, way))
      if (counts?.(id) !== false && rectsIntersect(r, inner)) cost += HINDERS.covers;
    return cost;
  }

  private besideAt(line: Shape, way: readonly Point[]): readonly { id: string; r: Rect }[] {
    const known = this.beside.get(line.id);
    if (known) return known;
    const { doc } = this.work;
    const found = obstaclesNear(this.page, inflateRect(pointsBounds(way), REACH + TEXT_REACH)).flatMap(
      ({ id, isHeading }) => {
        const shape = isHeading ? undefined : this.work.get(id);
        const name = shape && nameBeside(doc, this.page, shape);
        const boxes = shape ? [...(name ? [name] : []), ...dataBeside(doc, this.page, shape)] : [];
        return boxes.map(r => ({ id, r }));
      },
    );
    this.beside.set(line.id, found);
    return found;
  }

  private shapesAt(line: Shape, way: readonly Point[], inner: Rect, counts?: (id: string) => boolean): number {
    const ends = [way[0]!, way.at(-1)!];
    let cost = 0;
    let covered = 0;
    for (const { id, r } of obstaclesNear(this.page, inflateRect(inner, AIR))) {
      if (counts?.(id) === false) continue;
      if (!rectsIntersect(r, inner)) cost += HINDERS.close;
      else if (this.work.get(id)?.sol?.frag) cost += this.meets(id, inner) ? HINDERS.crossed : 0;
      else if (this.isGround(line, id, r, ends)) cost += rectInside(inner, r) ? 0 : HINDERS.crossed;
      else if (this.meets(id, inner)) covered += partWithin(inner, r);
      else cost += HINDERS.corner;
    }
    // At the edges of two shapes a text hides less than on the text of one.
    if (covered > 0) cost += HINDERS.covers + covered;
    const wide = { ...inner, x: inner.x - ASIDE, w: inner.w + 2 * ASIDE };
    for (const { id } of this.lifelinesAt(wide)) {
      if (counts?.(id) !== false && this.meets(id, wide)) cost += HINDERS.crossed;
    }
    return cost;
  }

  private linesAt(
    line: Shape,
    way: readonly Point[],
    place: Place,
    { box, inner }: { box: Rect; inner: Rect },
    counts?: (id: string) => boolean,
  ): number {
    const on = pointAtFraction(way, place.at);
    const airy = inflateRect(box, AIR);
    const wide = { ...box, x: box.x - WORDS_APART, w: box.w + 2 * WORDS_APART };
    let cost = 0;
    for (const id of this.linesNear(box)) {
      const other = this.work.get(id);
      if (!other || id === line.id || counts?.(id) === false || !takesPart(this.page, other) || other.parent) continue;
      const theirs = labelWay(other);
      const runsUnder = (area: Rect) => theirs.some((p, i) => i > 0 && runsThrough(theirs[i - 1]!, p, area));
      if (isShared(on, theirs)) cost += place.offset ? HINDERS.besideShared : HINDERS.shared;
      else if (runsUnder(inner)) cost += HINDERS.crossed;
      else if (runsUnder(airy)) cost += HINDERS.close;
      const text = this.waiting.has(id) || !hasText(other) ? undefined : this.extentOf(other);
      if (!text) continue;
      const said = boxAt(theirs, placeOf(other), text);
      if (rectsIntersect(inner, said)) cost += HINDERS.covers;
      else if (rectsIntersect(wide, said) || rectsIntersect(box, said, APART)) cost += HINDERS.close;
    }
    return cost;
  }

  /** The same for the edge of the page and the line itself: its ends, its corners and, beside it, all of it. */
  private outOfPlace(line: Shape, way: readonly Point[], place: Place, box: Rect, inner: Rect): number {
    const [first, last] = [way[0]!, way.at(-1)!];
    let cost = 0;
    // A page that is about to grow for its shapes does so for what is beside them too.
    const sheet = { x: 0, y: 0, w: this.page.w, h: this.page.h };
    if (!rectInside(box, sheet) && rectInside(pointsBounds(way), sheet)) cost += HINDERS.covers;
    const isClose = (end: Point, room: number) => rectsIntersect(box, pointsBounds([end]), room);
    const head = place.at === 0.5 ? MIDDLE_HEAD : HEAD;
    if (isClose(first, END) || isClose(last, place.offset ? END : head)) cost += HINDERS.crossed;
    const comesTo = (area: Rect) => way.some((p, i) => i > 0 && runsThrough(way[i - 1]!, p, area));
    if (place.offset) {
      if (comesTo(inner)) cost += HINDERS.crossed;
      else if (!comesTo(inflateRect(box, NEXT_TO))) cost += HINDERS.away;
    } else if (line.conn!.route !== 'curved' && !line.arc && way.slice(1, -1).some(p => pointInRect(inner, p))) {
      cost += HINDERS.bend;
    }
    return cost;
  }

  private writingAt(line: Shape): readonly Rect[] {
    const writing = this.writing.get(line.id) ?? [
      ...writingRules.flatMap(rule => rule(this.page, line)),
      ...headed(this.page).map(id => headingBox(this.page, this.page.shapes[id]!)),
    ];
    this.writing.set(line.id, writing);
    return writing;
  }

  private lifelinesAt(area: Rect): { id: string; r: Rect }[] {
    return lifelines(this.page).flatMap(id => {
      const shape = this.work.get(id);
      const r = shape && takesPart(this.page, shape) ? this.work.bounds(shape) : undefined;
      return r && rectsIntersect(r, area) ? { id, r } : [];
    });
  }

  /** The middles between the lifelines that a level line crosses, the nearest to its own middle first. */
  betweenLifelines(way: readonly Point[]): number[] {
    const [from, to] = [way[0]!, way.at(-1)!];
    if (way.length !== 2 || Math.abs(to.x - from.x) < Math.abs(to.y - from.y)) return [];
    const crossed = this.lifelinesAt(pointsBounds(way))
      .map(({ r }) => (r.x + r.w / 2 - from.x) / (to.x - from.x))
      .filter(at => at > 0.001 && at < 0.999);
    const stops = [0, ...crossed.sort((a, b) => a - b), 1];
    const middles = stops.slice(1).map((at, i) => (at + stops[i]!) / 2);
    return crossed.length > 0 ? middles.sort((a, b) => Math.abs(a - 0.5) - Math.abs(b - 0.5)) : [];
  }

  /** A place beside a line moved on past the shapes that the text would cover there; undefined where that is too far. */
  past(line: Shape, { at, offset }: Place): Place | undefined {
    const extent = this.extentOf(line);
    if (!extent || !offset) return undefined;
    const way = labelWay(line);
    const key = Math.abs(offset.y) > Math.abs(offset.x) ? 'y' : 'x';
    const size = key === 'y' ? 'h' : 'w';
    const moved = { ...offset };
    const most = Math.abs(offset[key]) + MAX_AWAY;
    while (Math.abs(moved[key]) < most) {
      const box = boxAt(way, { at, offset: moved }, extent);
      const met = obstaclesNear(this.page, box).map(({ r }) => r);
      if (met.length === 0) return { at, offset: moved };
      const isBack = moved[key] < 0;
      const edges = met.map(r => (isBack ? r[key] - PAST - box[size] : r[key] + r[size] + PAST) - box[key]);
      moved[key] += isBack ? Math.min(...edges) : Math.max(...edges);
    }
    return undefined;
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
  linesNear(box: Rect): string[] {
    const area = inflateRect(box, REACH);
    const still = this.work.index.lines.near(area).filter(({ id }) => !this.changed.has(id));
    return [...still, ...this.moved.near(area)].map(({ id }) => id);
  }

  extentOf(line: Shape): Rect | undefined {
    const key = `${line.id} ${line.conn?.textWidth ?? ''}`;
    if (!this.extents.has(key)) {
      const { doc } = this.work;
      this.extents.set(key, labelExtent(line, effectiveStyle(doc, line, themeOf(doc, this.page))));
    }
    return this.extents.get(key);
  }
}

/** Whether another way runs along a line at a point of it. */
function isShared({ p, dir }: { p: Point; dir: Point }, way: readonly Point[]): boolean {
  return way.some((to, i) => {
    const from = way[i - 1];
    if (!from) return false;
    const across = (to.x - from.x) * dir.y - (to.y - from.y) * dir.x;
    const isAlong = Math.abs(across) < 0.05 * Math.hypot(to.x - from.x, to.y - from.y) * Math.hypot(dir.x, dir.y);
    return isAlong && distanceToSegment(p, from, to) < ON_LINE;
  });
}

/** The part of a text's box that lies within a shape's. */
function partWithin(box: Rect, { x, y, w, h }: Rect): number {
  const width = Math.min(box.x + box.w, x + w) - Math.max(box.x, x);
  const height = Math.min(box.y + box.h, y + h) - Math.max(box.y, y);
  return (Math.max(0, width) * Math.max(0, height)) / (box.w * box.h);
}
