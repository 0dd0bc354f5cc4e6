import { pointsBounds } from '../core/geometry/rect.ts';
import type { LineStyle, Segments, Shape } from '../core/types/index.ts';

/** A line for a path that is a single straight stroke; nothing for any other. */
export function straightLine(segs: Segments, line: LineStyle): Omit<Shape, 'id'> | undefined {
  const [from, to] = segs;
  if (segs.length !== 2 || from![0] !== 0 || to![0] !== 1) return undefined;
  const [begin, end] = [
    { x: from![1], y: from![2] },
    { x: to![1], y: to![2] },
  ];
  return {
    kind: 'line',
    name: 'Line',
    ...pointsBounds([begin, end]),
    begin,
    end,
    route: [begin, end],
    conn: { route: 'straight', dynamic: false, jumps: false, textPos: 0.5 },
    style: { line },
  };
}
