import { pageRoutePoints } from '../model/bounds.ts';
import { isConnector } from '../model/glued-lines.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { routeHitsObstacle } from './route/ortho.ts';
import { dataBeside } from './route/texts-in-way.ts';

/** Whether a connector finds its way round what is on the page. */
export const makesWay = ({ conn }: Shape): boolean =>
  conn?.dynamic === true && conn.route !== 'straight' && !conn.manual?.length;

/** The connectors that run over what their own shapes show since the data graphics have changed, and can leave elsewhere. */
export function linesOverData(before: Doc, after: Doc, page: Page): string[] {
  if (before.dataGraphics === after.dataGraphics) return [];
  return Object.values(page.shapes).flatMap(line => {
    if (!isConnector(line) || !makesWay(line)) return [];
    const data = [line.conn!.begin, line.conn!.end].flatMap(end => {
      const shape = page.shapes[end?.shape ?? ''];
      const isNew = shape?.dg !== undefined && before.dataGraphics[shape.dg] !== after.dataGraphics[shape.dg];
      return (isNew && dataBeside(after, page, shape)) || [];
    });
    return data.length > 0 && routeHitsObstacle(pageRoutePoints(page, line), data) ? line.id : [];
  });
}
