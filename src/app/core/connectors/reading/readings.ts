import {
  inflateRect,
  lerpPoint,
  pointDistance,
  pointInRect,
  pointsBounds,
  rectsIntersect,
} from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { hasText } from '../../model/rich-text.ts';
import type { Rect, Shape } from '../../types/index.ts';
import { CLOSE } from '../route/grid.ts';
import { connectorObstacles, gluedShapes, obstaclesNear } from '../route/obstacles.ts';
import { comesBack, EDGE, routeHitsObstacle } from '../route/ortho.ts';
import { dataBeside, leavesThroughName, strikesOwnName } from '../route/texts-in-way.ts';
import { areOfOneKind, goesOnAs, isAkin, isHeld, isLaid, isOneEnd } from './akin.ts';
import { type FalseJoin, falseJoins } from './false-joins.ts';
import {
  areCrossing,
  boxOf,
  branchesFrom,
  type Leg,
  legAt,
  legsOf,
  ON_LINE,
  sharedBy,
  sharedFromBegin,
  type Way,
  wayLength,
} from './legs.ts';
import { BESIDE, CLEARANCE, LEAST_TRACK, LinesAround, TOUCH } from './lines-around.ts';
import { type Mark, marksOf, mayShare, roomForHeads, strikes } from './marks.ts';
import { seemsJoined } from './seems-joined.ts';
import { type Neighbours, struckTexts } from './struck-texts.ts';

/** Lines closer than this run on each other where there is no more room. */
const LEAST_BESIDE = LEAST_TRACK * CLOSE;

/** Inches between two lines that a reader tells apart at a glance. */
const NEAR = 0.2;

/** A line that turns so close before a shape seems to end there. */
const AHEAD = 0.2;

/** How bad it is to strike out an arrowhead or a text, when it is 1 to lie on another line. */
const STRUCK = 1;

/** Whether a free end of a line lies on another one, which then has to stay there. */
function branchesOff({ conn }: Shape, way: Way, trunk: Shape, theirs: Way): boolean {
  const free = [...(conn!.begin ? [] : way.slice(0, 1)), ...(conn!.end ? [] : way.slice(-1))];
  return free.some(p => branchesFrom(trunk, theirs, p).length > 0);
}

/** Tells how a way would be read: as another line, on one, through a shape or over a text. */
export class Readings extends LinesAround {
  /** The pairs of shapes that a way seems to join with lines that may share their ways with it, though nobody did. */
  falseJoins(line: Shape, way: Way): FalseJoin[] {
    if (!isLaid(line)) return [];
    const isPlain = roomForHeads(this.work.doc, this.page, line).every(room => room === 0);
    const joins = falseJoins({ line, way, isPlain }, shape => {
      const lines = this.work.index.glued.get(shape) ?? [];
      return lines.flatMap(id => {
        if (id === line.id) return { line, way, isPlain };
        const other = this.work.get(id)!;
        return this.waiting.has(id) || !areOfOneKind(other, line)
          ? []
          : { line: other, way: this.wayOf(other), isPlain };
      });
    });
    const from = line.conn!.begin?.shape ?? '';
    return [...joins, ...this.aimedAt(line, way).map(to => ({ from, to, lines: [{ line, way }], isVague: true }))];
  }

  /** The shapes right before which a way turns, though it doesn't lead there: it seems to end at them. */
  private aimedAt(line: Shape, way: Way): string[] {
    if (isHeld(line)) return [];
    let own: ReadonlySet<string> | undefined;
    const isOwn = (id: string) => {
      own ??= gluedShapes(this.page, line);
      return own.has(id);
    };
    return way.slice(1, -1).flatMap((corner, i) =>
      [way[i]!, way[i + 2]!].flatMap(from => {
        const length = pointDistance(from, corner);
        if (length < AHEAD) return [];
        const ahead = pointsBounds([corner, lerpPoint(from, corner, 1 + AHEAD / length)]);
        const met = obstaclesNear(this.page, ahead).find(
          ({ id, r, isHeading }) =>
            !isHeading && rectsIntersect(ahead, r, -ON_LINE) && !pointInRect(r, corner) && !isOwn(id),
        );
        return met ? met.id : [];
      }),
    );
  }

  /** How much of each leg of a way would be taken for another line. */
  misread(line: Shape, way: Way): number[] {
    if (!isLaid(line)) return [];
    const legs = way.slice(1).map((_, i) => this.confusion(line, way, i));
    if (this.hidesLabel(line, way)) legs[0]!++;
    return legs;
  }

  /** How much of a way would be taken for other lines. */
  faults(line: Shape, way: Way): number {
    return this.misread(line, way).reduce((sum, leg) => sum + leg, 0);
  }

  /** The other connectors that a line would be taken for. */
  mistakenFor(line: Shape): string[] {
    const way = this.wayOf(line);
    const legs = way.slice(1).flatMap((_, i) => this.sharing(line, way, i));
    return legs.flatMap(({ line: other }) =>
      other.conn && !isAkin(this.work.doc, line, other) && !branchesOff(line, way, other, this.wayOf(other))
        ? other.id
        : [],
    );
  }

  /** The texts of other lines through which a way runs. A straight one leaves a text on a line beside it to that. */
  textsCrossed(line: Shape, way: Way): Rect[] {
    const { marks } = this.around(line);
    const legs = legsOf(line, way);
    const isCrossed = (text: Mark) =>
      legs.some(leg => (way.length > 2 || text.on?.isLevel !== leg.isLevel) && strikes(this.work.doc, line, leg, text));
    return marks.near(pointsBounds(way)).flatMap(mark => (mark.at === undefined && isCrossed(mark) ? mark.r : []));
  }

  /** The other connectors that run over the arrowheads, crow's feet and the like of a line. */
  runningOver(line: Shape): string[] {
    const { legs } = this.around(line);
    const heads = marksOf(this.work.doc, this.page, line, this.wayOf(line)).filter(({ at }) => at !== undefined);
    return heads.flatMap(head =>
      legs.near(head.r).flatMap(leg => {
        const { conn, id } = leg.line;
        return conn && !mayShare(leg.line, head) && strikes(this.work.doc, leg.line, leg, head) ? id : [];
      }),
    );
  }

  /** The connectors over whose arrowheads and texts a line runs. */
  strikingAt(line: Shape): string[] {
    const { marks } = this.around(line);
    const legs = legsOf(line, this.wayOf(line));
    return legs.flatMap(leg =>
      marks.near(boxOf(leg)).flatMap(mark => (strikes(this.work.doc, line, leg, mark) ? mark.line.id : [])),
    );
  }

  /** How much of a way lies on unrelated lines, however close it may run beside them. */
  shared(line: Shape, way: Way): number {
    return way.slice(1).reduce((sum, _, i) => sum + this.lying(line, way, i, { closest: LEAST_BESIDE }), 0);
  }

  /** Whether a way runs on an unrelated line, or so close beside it that the two are one to the eye. */
  liesOnOthers(line: Shape, way: Way): boolean {
    // Where one only begins behind the end of another less is shared.
    return this.shared(line, way) >= 1;
  }

  /** Whether a way leads round all shapes, and never back through its own. */
  keepsClear(line: Shape, way: Way): boolean {
    return !routeHitsObstacle(way, this.around(line).shapes.near(pointsBounds(way))) && !comesBack(way, this.own(line));
  }

  /** Whether a way that doesn't keep clear runs through a shape, and not through texts alone. */
  meetsShape(line: Shape, way: Way): boolean {
    const solid = connectorObstacles(this.page, line, inflateRect(pointsBounds(way), CLEARANCE));
    return routeHitsObstacle(way, solid, CLEARANCE) || comesBack(way, this.own(line));
  }

  /** Whether a way runs along the edge of one of its own shapes. */
  hugsOwn(line: Shape, way: Way): boolean {
    return comesBack(way, this.own(line), EDGE);
  }

  /** Whether a way runs through what the shapes at its ends show: their names and data. */
  strikesOwn(line: Shape, way: Way): boolean {
    const { doc } = this.work;
    if (strikesOwnName(doc, this.page, line, way) || leavesThroughName(doc, this.page, line, way)) return true;
    return routeHitsObstacle(way, this.ownData(line));
  }

  /**
   * Whether a way lies on unrelated lines or turns on one, or lies on a shape or a text, what its own shapes show included, or
   * runs along the edge of one of these.
   */
  isSpoilt(line: Shape, way: Way): boolean {
    if (!isLaid(line)) return false;
    if (this.shared(line, way) > 0 || !this.keepsClear(line, way) || this.hugsOwn(line, way)) return true;
    return routeHitsObstacle(way, this.ownData(line)) || this.seemsJoined(line, way);
  }

  private seemsJoined(line: Shape, way: Way): boolean {
    const others = this.othersIn(line, pointsBounds(way));
    return others.some(other => seemsJoined(line, way, other, this.wayOf(other)));
  }

  /** How many legs of other lines run close beside a way. */
  besides(line: Shape, way: Way): number {
    let count = 0;
    for (const [i, end] of way.slice(1).entries()) {
      const leg = legAt(line, way, i);
      if (!leg) continue;
      for (const other of this.around(line).legs.near(inflateRect(pointsBounds([way[i]!, end]), NEAR))) {
        const off = Math.abs(other.at - leg.at);
        if (other.isLevel === leg.isLevel && off > ON_LINE && off < NEAR && sharedBy(leg, other) > NEAR) count++;
      }
    }
    return count;
  }

  /** How often a way crosses the lines that run already. */
  crossed(line: Shape, way: Way): number {
    let count = 0;
    for (const [i, end] of way.slice(1).entries()) {
      const leg = legAt(line, way, i);
      if (!leg) continue;
      for (const other of this.around(line).legs.near(pointsBounds([way[i]!, end]))) {
        if (areCrossing(leg, other)) count++;
      }
    }
    return count;
  }

  /** The connectors that a line crosses. */
  crossedLines(line: Shape): Set<string> {
    const { legs } = this.around(line);
    const own = legsOf(line, this.wayOf(line));
    return new Set(
      own.flatMap(leg =>
        legs.near(boxOf(leg)).flatMap(other => (other.line.conn && areCrossing(leg, other) ? other.line.id : [])),
      ),
    );
  }

  /** Whether a leg and those beside it run clear of all shapes. */
  protected isClear(line: Shape, way: Way, i: number): boolean {
    const { page } = this;
    const legs = way.slice(Math.max(0, i - 1), i + 3);
    if (routeHitsObstacle(legs, this.around(line).shapes.near(pointsBounds(legs)))) return false;
    if (routeHitsObstacle(legs, this.ownData(line)) || strikesOwnName(this.work.doc, page, line, way)) return false;
    const own = this.own(line);
    if (comesBack(way, own)) return false;
    if (i === 0 || i === way.length - 2) return true;
    const around = own.flatMap(r => (r ? inflateRect(r, CLEARANCE) : []));
    return !routeHitsObstacle(way.slice(i, i + 2), around);
  }

  /** The shapes at the begin and the end of a line. */
  private own({ conn }: Shape): (Rect | undefined)[] {
    return [conn!.begin, conn!.end].map(end => {
      const shape = end && this.page.shapes[end.shape];
      return shape && shapeBounds(this.page, shape);
    });
  }

  /** What the shapes at the ends of a line show beside themselves. */
  private ownData(line: Shape): Rect[] {
    return [line.conn!.begin, line.conn!.end].flatMap(end => {
      const shape = end && this.page.shapes[end.shape];
      return (shape && dataBeside(this.work.doc, this.page, shape)) ?? [];
    });
  }

  /** The same of a leg and those beside it. */
  protected confusionAround(line: Shape, way: Way, i: number): number {
    // Between pins a line runs on the next one until its other legs have moved too, however much of them that is.
    const perInch = isHeld(line) ? 0 : 1;
    return [i - 1, i + 1].reduce((sum, k) => sum + this.confusion(line, way, k, perInch), this.confusion(line, way, i));
  }

  /** How much of a leg lies on unrelated lines, or seems to go on as one of them. */
  protected confusion(line: Shape, way: Way, i: number, perInch = 1): number {
    const struck = this.work.index.of('namedEnds').length > 0 ? struckTexts(line, way, i, this.neighbours(line)) : 0;
    return struck + this.struckMarks(line, way, i) + this.lying(line, way, i, { perInch });
  }

  /** How many arrowheads and texts of other lines a leg runs over. */
  private struckMarks(line: Shape, way: Way, i: number): number {
    const leg = legAt(line, way, i);
    if (!leg) return 0;
    let count = 0;
    for (const mark of this.around(line).marks.near(pointsBounds(way)))
      if (strikes(this.work.doc, line, leg, mark)) count++;
    return STRUCK * count;
  }

  /** The same but for texts, of the legs that are closer than `closest`. */
  private lying(line: Shape, way: Way, i: number, { perInch = 1, closest = BESIDE }): number {
    const leg = legAt(line, way, i);
    return this.legsAt(line, way, i).reduce((sum, other) => {
      const shared = sharedBy(leg!, other);
      if (Math.abs(other.at - leg!.at) > closest || this.isBranch(line, way, i, other.line, shared)) return sum;
      if (shared > TOUCH) return sum + 1 + perInch * shared;
      const isOne = goesOnAs(line, other.line) || goesOnAs(other.line, line) || this.areJoined(line, way, other.line);
      return isOne ? sum : sum + 0.5;
    }, 0);
  }

  /** Whether a leg may lie on another line, as two branches share their way up to where they part. */
  private isBranch(line: Shape, way: Way, i: number, other: Shape, shared: number): boolean {
    if (!isAkin(this.work.doc, line, other)) return false;
    if (shared <= TOUCH || isHeld(line) || isHeld(other)) return true;
    const isFromBegin = isOneEnd(line, other, 'begin');
    const [own, theirs] = [way, this.wayOf(other)].map(way => (isFromBegin ? way : way.toReversed())) as [Way, Way];
    const legs = own.slice(0, isFromBegin ? i + 1 : way.length - 1 - i);
    return wayLength(legs) < sharedFromBegin(own, theirs) + ON_LINE;
  }

  /** Whether a line with a way branches off another one, or that one off it. */
  private areJoined(line: Shape, way: Way, other: Shape): boolean {
    if (!other.conn) return false;
    const theirs = this.wayOf(other);
    return branchesOff(line, way, other, theirs) || branchesOff(other, theirs, line, way);
  }

  private neighbours(line: Shape): Neighbours {
    const { legs, shapes } = this.around(line);
    return {
      shapes: area => shapes.near(area),
      lines: area => {
        const others = new Set(legs.near(area).flatMap(leg => (leg.line.conn ? leg.line : [])));
        return [...others].map(other => ({ line: other, way: this.wayOf(other) }));
      },
    };
  }

  /** Whether a labelled line sets out on another one with a label, which would stand one over the other. */
  private hidesLabel(line: Shape, way: Way): boolean {
    return hasText(line) && this.sharing(line, way, 0).some(({ line: other }) => hasText(other));
  }

  /** How often a way crosses the lines of some legs. */
  protected crossings(line: Shape, way: Way, met: readonly Leg[]): number {
    const others = new Set(met.map(leg => leg.line));
    const legs = [...others].flatMap(other => legsOf(other, this.wayOf(other)));
    return legsOf(line, way).reduce((sum, leg) => sum + legs.filter(other => areCrossing(leg, other)).length, 0);
  }
}
