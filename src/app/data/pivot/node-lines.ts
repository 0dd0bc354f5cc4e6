import { makeRoute } from '../../core/connectors/route/route.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnPoint, Doc, Master, Point, Rect, Shape } from '../../core/types/index.ts';
import type { PivotDirection } from './pivot-data.ts';

/** A shape that stands upright on the page, with its pin and size. */
export interface LineEnd {
  id: string;
  at: Rect;
  master: Master;
}

const FLOWS: Record<PivotDirection, Point> = {
  tb: { x: 0, y: 1 },
  bt: { x: 0, y: -1 },
  lr: { x: 1, y: 0 },
  rl: { x: -1, y: 0 },
};

const SAMPLE: Shape = { id: '', kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 1 };

/** Gives the function that leads a line from one shape of a diagram to the next, as fields of that line. */
export function nodeLines(doc: Doc, dir: PivotDirection): (from: LineEnd, to: LineEnd) => Partial<Shape> {
  const flow = FLOWS[dir];
  const points = new Map<string, readonly ConnPoint[]>();
  const pointsOf = ({ master, at: { w, h } }: LineEnd) => {
    const kind = `${master.id} ${w} ${h}`;
    let found = points.get(kind);
    if (!found) {
      found = shapeGeometry(doc, { ...SAMPLE, master: master.id, w, h }).cxn;
      points.set(kind, found);
    }
    return found;
  };

  /** The connection point that lies furthest along the flow, or against it. */
  const glueAt = (end: LineEnd, way: 1 | -1) => {
    const { id, at } = end;
    let best = { glue: { shape: id, point: 0 }, p: { x: at.x, y: at.y } };
    let bestScore = -Infinity;
    for (const [point, { x, y }] of pointsOf(end).entries()) {
      const [dx, dy] = [(x - 0.5) * at.w, (y - 0.5) * at.h];
      const score = way * (dx * flow.x + dy * flow.y) - Math.abs(flow.x ? dy : dx);
      if (score <= bestScore + 1e-9) continue;
      best = { glue: { shape: id, point }, p: { x: at.x + dx, y: at.y + dy } };
      bestScore = score;
    }
    return best;
  };

  return (from, to) => {
    const [begin, end] = [glueAt(from, 1), glueAt(to, -1)];
    const [a, b] = [begin.p, end.p];
    const middle = { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
    const isStraight = Math.abs(flow.x ? a.y - b.y : a.x - b.x) < 1e-6;
    const bends = [a, b].map(({ x, y }) => (flow.x ? { x: middle.x, y } : { x, y: middle.y }));
    return {
      ...makeRoute(isStraight ? [a, b] : [a, ...bends, b]),
      conn: {
        route: 'rightAngle',
        dynamic: true,
        jumps: false,
        begin: begin.glue,
        end: end.glue,
        ...(!isStraight && { manual: bends }),
      },
    };
  };
}
