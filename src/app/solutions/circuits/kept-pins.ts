import { namedAlike } from '../../core/cells/matching-points.ts';
import { isEqual } from '../../core/equal.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { pinRules } from '../../core/registries/rules.ts';
import { connPoints, shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnEnd, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { hasPins } from './symbols.ts';

const symbolsOn = idsOfKind(hasPins);

// Every pin means something else: a layout that took a wire to another one would draw another circuit.
pinRules.push(({ shapes }, { shape, point }) => {
  const symbol = shapes[shape];
  return point !== undefined && symbol !== undefined && hasPins(symbol);
});

const isWhole = (end: ConnEnd | undefined): end is ConnEnd =>
  end !== undefined && end.point === undefined && end.rel === undefined;

const wires = shapesOfKind(({ conn }) => isWhole(conn?.begin) || isWhole(conn?.end));

/** Inches from a pin at which a wire that makes room for another still ends there. */
const BESIDE = 0.11;

function isElsewhere(before: Page, base: Page, id: string): boolean {
  const [was, is] = [before.shapes[id], base.shapes[id]];
  return (
    was !== is && was !== undefined && is !== undefined && !isEqual(worldMatrix(before, was), worldMatrix(base, is))
  );
}

/**
 * A wire that was let go on a symbol stays at the pin that it came to, wherever the symbol is moved or turned, and at the
 * pin of that name when it becomes another symbol.
 */
recalcHooks.add(({ before, base, page, doc, changed }) => {
  if (!before || symbolsOn(base).length === 0) return;
  for (const line of wires(before, base, changed)) {
    const was = before.shapes[line.id]?.conn;
    const ends = [line.conn!.begin, line.conn!.end];
    const isChanged = (id: string) => base.shapes[id]?.master !== before.shapes[id]?.master;
    if (!was || !ends.some(end => end && (isChanged(end.shape) || isElsewhere(before, base, end.shape)))) continue;
    for (const side of ['begin', 'end'] as const) {
      const glue = line.conn![side];
      const symbol = before.shapes[glue?.shape ?? ''];
      const now = symbol && base.shapes[symbol.id];
      if (!isWhole(glue) || !now || !hasPins(symbol) || !isEqual(was[side], glue)) continue;
      const at = pageRoutePoints(before, before.shapes[line.id]!).at(side === 'begin' ? 0 : -1);
      const pins = connPoints(plain(doc), before, symbol);
      const [nearest] = pins
        .map(({ p, idx }) => ({ idx, way: at ? pointDistance(p, at) : Infinity }))
        .sort((a, b) => a.way - b.way);
      if (pins.length < 2 || !nearest || nearest.way > BESIDE) continue;
      const pinsOf = (shape: Shape) => shapeGeometry(plain(doc), shape).cxn;
      const point = isChanged(symbol.id) ? namedAlike(pinsOf(now), pinsOf(symbol)[nearest.idx]) : nearest.idx;
      if (point < 0) continue;
      page.shapes[line.id]!.conn![side] = { ...glue, point };
      changed.add(line.id);
    }
  }
});
