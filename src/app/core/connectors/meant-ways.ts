import { pointDistance } from '../geometry/rect.ts';
import type { Conn, Point } from '../types/index.ts';

/** How a link runs from its shape to another: level at each of its turns, and between them along the flow in a lane. */
export interface LinkWay {
  lanes: number[];
  turns: number[];
  /** It leaves its shape along the flow and reaches the other so, as others from there do. */
  hangs?: boolean;
}

/** How a link is meant to run on the page, where the flow of the diagram runs along an axis. */
export interface PageWay extends LinkWay {
  flow: 'x' | 'y';
}

/** The same for a connector, from the middle of the shape where it begins; `to` is that of the other. */
export interface MeantWay extends PageWay {
  to: Point;
}

export function movedWay({ flow, lanes, turns, hangs }: PageWay, by: Point): PageWay {
  const side = flow === 'x' ? 'y' : 'x';
  return {
    flow,
    lanes: lanes.map(at => at + by[side]),
    turns: turns.map(at => at + by[flow]),
    ...(hangs && { hangs }),
  };
}

export const wayFrom = (from: Point, to: Point, way: PageWay): MeantWay => ({
  ...movedWay(way, { x: -from.x, y: -from.y }),
  to: { x: to.x - from.x, y: to.y - from.y },
});

const ways = new WeakMap<Conn, MeantWay>();

/** Remembers how a connection is meant to run that a layout has just made. */
export const meanWay = (conn: Conn, way: MeantWay): void => void ways.set(conn, way);

/** How a connection is meant to run between the middles of its shapes; undefined when they stand otherwise than was meant. */
export function meantWay(conn: Conn, from: Point, to: Point): PageWay | undefined {
  const way = ways.get(conn);
  const isAsMeant = way && pointDistance({ x: from.x + way.to.x, y: from.y + way.to.y }, to) < 1e-6;
  return isAsMeant ? movedWay(way, from) : undefined;
}
