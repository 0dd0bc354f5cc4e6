import type { PageEdit } from '../registries/hooks.ts';
import { mayEnd } from '../registries/rules.ts';

/** Whoever ended a line where it may not end means the shape: the line finds the place there that suits it. */
export function freeForbiddenEnds({ before, page, changed, base }: PageEdit): void {
  for (const id of changed) {
    const line = base.shapes[id];
    if (!line?.conn?.dynamic) continue;
    for (const side of ['begin', 'end'] as const) {
      const end = line.conn[side];
      const shape = end && base.shapes[end.shape];
      if (!shape || end.point === undefined || before?.shapes[id]?.conn?.[side] === end) continue;
      if (!mayEnd(base, line, shape, end.point)) page.shapes[id]!.conn![side] = { shape: shape.id };
    }
  }
}
