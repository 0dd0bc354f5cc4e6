import { centerOf } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { bentBetween } from '../routing/kept-bends.ts';
import type { Point, Shape } from '../types/index.ts';
import { faultsOf } from './faults.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** Lets those of some connectors keep their bends whose shapes moved a little, where they would cross more lines else. */
export function keepClear(router: LineRouter, ids: readonly string[]): void {
  const { work, tracks } = router;
  for (const id of ids) {
    const line = work.get(id)!;
    const now = tracks.wayOf(line);
    if (tracks.crossed(line, now) === 0) continue;
    const bent = bentAsBefore(router, line);
    const faults = faultsOf(router, line);
    if (bent && tracks.keepsClear(line, bent) && faults(bent) < faults(now)) router.lay(line, bent);
  }
}

/** The way that a connector had before an edit, between the places where its ends are now. */
function bentAsBefore({ work }: LineRouter, line: Shape): Way | null {
  const { before } = work;
  const old = before?.shapes[line.id];
  if (!old?.route || old.conn !== line.conn || line.conn!.route !== 'rightAngle') return null;
  const way = pageRoutePoints(before!, old);
  const moved = (place: Point, shape: string | undefined): Point => {
    const [was, now] = [before!.shapes[shape ?? ''], work.get(shape ?? '')];
    if (!was || !now) return place;
    const [from, to] = [centerOf(shapeBounds(before!, was)), centerOf(work.bounds(now))];
    return { x: place.x + to.x - from.x, y: place.y + to.y - from.y };
  };
  const { begin, end } = line.conn!;
  return bentBetween(way, moved(way[0]!, begin?.shape), moved(way.at(-1)!, end?.shape));
}
