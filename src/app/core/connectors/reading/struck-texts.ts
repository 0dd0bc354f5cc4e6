import { inflateRect, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { endTextBox, endTexts } from '../../model/end-texts.ts';
import { DEFAULT_SIZE } from '../../text/measure.ts';
import type { Rect, Shape } from '../../types/index.ts';
import type { Way } from './legs.ts';

/** What lies near a line that is being routed. */
export interface Neighbours {
  /** The boxes of shapes. */
  shapes(area: Rect): readonly Rect[];
  lines(area: Rect): readonly { line: Shape; way: Way }[];
}

/** So far from a line the texts at its ends may reach, in inches. */
const REACH = 0.8;
/** Letters don't fill the boxes of their texts, which may overlap by this. */
const HAIR = 0.015;
/** A line so close beside the words of another would seem to underline them. */
const AIR = 0.03;
/** How bad it is to meet a further text of the same line, when it is 1 to meet any: half a word is better than three. */
const FURTHER = 0.1;

/**
 * How often a leg strikes out texts at the ends of other lines, such as multiplicities, or others those at its own end; or
 * these would be written over each other or over a shape.
 */
export function struckTexts(line: Shape, way: Way, i: number, near: Neighbours): number {
  if (i < 0 || i > way.length - 2) return 0;
  const [atBegin, atEnd] = textsOf(line, way);
  const own = [...(i === 0 ? atBegin : []), ...(i === way.length - 2 ? atEnd : [])];
  const leg = pointsBounds([way[i]!, way[i + 1]!]);
  let count = own.some(box => doMeet([box], near.shapes(box))) ? 1 : 0;
  // A line that turns close to its shape would run through its own texts.
  if (doMeet([...atBegin, ...atEnd], [leg])) count++;
  for (const other of near.lines(inflateRect(leg, REACH))) {
    const texts = textsOf(other.line, other.way).flat();
    const legs = own.length > 0 ? other.way.slice(1).map((p, k) => pointsBounds([other.way[k]!, p])) : [];
    const met = meetings(texts, own) + meetings(texts, [leg], AIR) + meetings(own, legs, AIR);
    if (met > 0) count += 1 + FURTHER * (met - 1);
  }
  return count;
}

/** How often boxes lie on others, or come as close to them as `near`. */
const meetings = (boxes: readonly Rect[], others: readonly Rect[], near = -HAIR): number =>
  boxes.reduce((sum, box) => sum + others.filter(other => rectsIntersect(box, other, near)).length, 0);

const doMeet = (boxes: readonly Rect[], others: readonly Rect[]): boolean => meetings(boxes, others) > 0;

/** The boxes of the texts at both ends of a line. */
function textsOf({ sol, style }: Shape, way: Way): [begin: Rect[], end: Rect[]] {
  if (!sol?.ends) return [[], []];
  const { b, bRole, e, eRole } = sol.ends;
  const size = style?.char?.size ?? DEFAULT_SIZE;
  return [endTexts(way, { b, bRole }, size).map(endTextBox), endTexts(way, { e, eRole }, size).map(endTextBox)];
}
