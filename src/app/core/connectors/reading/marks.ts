import { pointAtFraction } from '../../geometry/polyline.ts';
import { inflateRect, lerpPoint, pointDistance, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { hasText } from '../../model/rich-text.ts';
import { effectiveStyle } from '../../style/effective.ts';
import { labelExtent } from '../../style/label-box.ts';
import { themeOf } from '../../theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { isTextFree } from '../labels/placed-texts.ts';
import { isAkin } from './akin.ts';
import { type Leg, legAt, ON_LINE, type Way } from './legs.ts';

/** Inches that an arrowhead takes up along its line, with a little air behind it, and to either side. */
const [HEAD, ASIDE] = [0.18, 0.04];
/** No text stands further from its line. */
export const MARK = 0.7;

/** An arrowhead or the text of a connector: no other line may run over it. */
export interface Mark {
  line: Shape;
  r: Rect;
  /** The shape that an arrowhead points at. */
  at?: string;
  /** Where its line turns towards that shape. */
  turn?: Point;
  /** The leg on which a text stands, if it does. */
  on?: Leg | undefined;
  /** The text can't make way along its line. */
  isPlaced?: boolean;
}

const rooms = new WeakMap<Shape, readonly [begin: number, end: number]>();

/** How long the first and the last leg of a connector are at least: its arrowheads, crow's feet and the like lie on them. */
export function roomForHeads(doc: Doc, page: Page, line: Shape): readonly [begin: number, end: number] {
  const known = rooms.get(line);
  if (known) return known;
  const { beginArrow, endArrow } = effectiveStyle(doc, line, themeOf(doc, page)).line;
  const room = [beginArrow ? HEAD : 0, endArrow ? HEAD : 0] as const;
  rooms.set(line, room);
  return room;
}

const known = new WeakMap<Way, { line: Shape; marks: readonly Mark[] }>();

/** The arrowheads and the text of a connector that runs along a way. */
export function marksOf(doc: Doc, page: Page, line: Shape, way: Way): readonly Mark[] {
  if (way.length < 2 || !line.conn) return [];
  const kept = known.get(way);
  if (kept?.line === line) return kept.marks;
  const style = effectiveStyle(doc, line, themeOf(doc, page));
  const head = (arrow: number | undefined, end: 'begin' | 'end', tip: Point, next: Point): Mark[] => {
    // What points at a line or into the air is met by that line.
    const at = line.conn![end]?.shape;
    if (!arrow || at === undefined) return [];
    const back = lerpPoint(tip, next, Math.min(1, HEAD / (pointDistance(tip, next) || 1)));
    return [{ line, at, turn: next, r: inflateRect(pointsBounds([tip, back]), ASIDE) }];
  };
  const { beginArrow, endArrow } = style.line;
  const extent = hasText(line) ? labelExtent(line, style) : undefined;
  const marks = [
    ...head(beginArrow, 'begin', way[0]!, way[1]!),
    ...head(endArrow, 'end', way.at(-1)!, way.at(-2)!),
    ...(extent ? [{ ...labelOn(line, way, extent), isPlaced: !isTextFree(doc, page, line) }] : []),
  ];
  known.set(way, { line, marks });
  return marks;
}

function labelOn(line: Shape, way: Way, extent: Rect): Mark {
  const { textPos = 0.5, textOffset = { x: 0, y: 0 } } = line.conn!;
  const { p } = pointAtFraction(way, textPos);
  const isOn = (_: Point, i: number) =>
    i < way.length - 1 && rectsIntersect({ ...p, w: 0, h: 0 }, pointsBounds([way[i]!, way[i + 1]!]), 1e-6);
  const leg = way.findIndex(isOn);
  return {
    line,
    r: { ...extent, x: extent.x + p.x + textOffset.x, y: extent.y + p.y + textOffset.y },
    on: leg < 0 ? undefined : legAt(line, way, leg),
  };
}

/** Lines that lead to one shape may share their arrowheads. */
export const mayShare = ({ conn }: Shape, { at }: Mark): boolean =>
  at !== undefined && (conn!.begin?.shape === at || conn!.end?.shape === at);

/**
 * Whether a leg of a line runs over a mark of another one. Those that share their way pass an arrowhead where its own line
 * turns, and may share a text; one that can move along its line does so.
 */
export function strikes(doc: Doc, line: Shape, leg: Leg, { r, on, turn, isPlaced, line: other }: Mark): boolean {
  const { isLevel, at, from, to } = leg;
  const isMet = isLevel
    ? at < r.y + r.h && r.y < at && from < r.x + r.w && r.x < to
    : at < r.x + r.w && r.x < at && from < r.y + r.h && r.y < to;
  if (!isMet) return false;
  if (turn) return Math.abs((isLevel ? turn.y : turn.x) - at) > 1e-6 || !isAkin(doc, line, other);
  if (!on) return true;
  if (on.isLevel === isLevel) return isPlaced || !(isAkin(doc, line, other) && Math.abs(on.at - at) < ON_LINE);
  return isPlaced || on.to - on.from < 2 * (on.isLevel ? r.w : r.h);
}
