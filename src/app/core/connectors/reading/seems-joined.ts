import { distanceToPolyline } from '../../geometry/polyline.ts';
import type { ConnEnd, Shape } from '../../types/index.ts';
import { isHeld, isLaid } from './akin.ts';
import { ON_LINE, type Way } from './legs.ts';

const isOnePin = (a: ConnEnd | undefined, b: ConnEnd | undefined): boolean =>
  a !== undefined && a.shape === b?.shape && a.point === b.point;

/** Whether two lines are joined: at a pin or junction, or where one branches off the other. */
export function areJoined(a: Shape, way: Way, b: Shape, theirs: Way): boolean {
  const ends = ({ conn }: Shape) => [conn?.begin, conn?.end];
  const branchesOff = (line: Shape, own: Way, trunk: Way) =>
    ends(line).some((end, i) => !end && distanceToPolyline(own.at(-i)!, trunk) < ON_LINE);
  const isShared = ends(a).some(end => ends(b).some(other => isOnePin(end, other)));
  return isShared || branchesOff(a, way, theirs) || branchesOff(b, theirs, way);
}

/** How often a way turns or ends closer than `reach` to others, or they to it. */
export const touches = (way: Way, others: readonly Way[], reach = ON_LINE): number =>
  others.reduce((sum, other) => {
    const [own, theirs] = [way.slice(1, -1), other].map(
      (corners, i) => corners.filter(p => distanceToPolyline(p, i ? way : other) < reach).length,
    );
    return sum + own! + theirs!;
  }, 0);

/** Whether a line between pins seems to branch off another one that it isn't joined to, or that one off it. */
export const seemsJoined = (line: Shape, way: Way, other: Shape, theirs: Way): boolean =>
  isLaid(line) && isHeld(line) && touches(way, [theirs]) > 0 && !areJoined(line, way, other, theirs);
