import { dropRedundantPoints } from '../../geometry/polyline.ts';
import { centerOf } from '../../geometry/rect.ts';
import type { WorkPage } from '../../model/work-page.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { meantWay, type PageWay } from '../meant-ways.ts';
import type { Way } from '../reading/legs.ts';
import { routeHitsObstacle } from '../route/ortho.ts';
import { axisDir, endPorts } from '../route/port.ts';
import { dataBeside } from '../route/texts-in-way.ts';

/** How a connector is meant to run by the layout that has just placed its shapes. */
export function newlyMeant(work: WorkPage, line: Shape): PageWay | undefined {
  const { begin, end, route } = line.conn!;
  const [from, to] = [begin, end].map(glue => glue && work.get(glue.shape));
  const isNew = line.conn !== work.before?.shapes[line.id]?.conn && route === 'rightAngle' && !line.parent;
  return isNew && from && to ? meantWay(line.conn!, centerOf(work.bounds(from)), centerOf(work.bounds(to))) : undefined;
}

/**
 * The way of a connector in a hierarchy that was just arranged: out of the shape above, level with those to its other shapes,
 * and into the one below. Undefined where there is none, or something stands in it.
 */
export function hangingWay({ work, tracks }: LineRouter, line: Shape): Way | undefined {
  const meant = newlyMeant(work, line);
  if (!meant?.hangs) return undefined;
  const { flow, turns } = meant;
  const side = flow === 'x' ? 'y' : 'x';
  const turn = turns[0]!;
  const ends = [line.conn!.begin!, line.conn!.end!];
  const [from, to] = ends.map(glue => {
    const middle = centerOf(work.bounds(work.get(glue.shape)!));
    const ports = endPorts(work.doc, work.page, glue, middle, line).ports.filter(
      ({ p, dir }) => dir && axisDir(dir)[flow] * (turn - p[flow]) > 0,
    );
    const off = (p: Point) => Math.abs(p[side] - middle[side]);
    return ports.sort((a, b) => off(a.p) - off(b.p))[0]?.p;
  });
  if (!from || !to) return undefined;
  const way = dropRedundantPoints([from, { ...from, [flow]: turn }, { ...to, [flow]: turn }, to], 1e-6);
  const data = ends.flatMap(glue => dataBeside(work.doc, work.page, work.get(glue.shape)!) ?? []);
  return tracks.keepsClear(line, way) && !routeHitsObstacle(way, data) ? way : undefined;
}
