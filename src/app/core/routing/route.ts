import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';

/** Assigned whole onto the connector. */
export interface RouteResult {
  begin: Point;
  end: Point;
  route: Point[];
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The path of a connector between its ends; null leaves it as it is. */
export function routeConnector(_doc: Doc, _page: Page, _line: Shape): RouteResult | null {
  return notBuilt('routeConnector');
}

/** Routes many connectors of one page with shared obstacles. */
export function routingBatch<T>(work: () => T): T {
  return work();
}
