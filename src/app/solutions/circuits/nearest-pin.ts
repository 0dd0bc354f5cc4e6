import { apply } from '../../core/geometry/matrix.ts';
import { inflateRect, pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { parentMatrix, shapeBounds } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { suits } from '../../core/registries/rules.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { hasPins } from './symbols.ts';

/** So far beside a symbol, in inches, a line is still let go at it. */
const BESIDE = 0.25;
/** A pin is meant when it is so much nearer than the next one, in inches. */
const NEARER = 0.04;

/** The pin of a symbol that an end means which was let go at a point of the page; nothing in the middle between two. */
function meantPin(pins: readonly { idx: number; p: Point }[], at: Point): number | undefined {
  const [first, second] = pins.map(({ idx, p }) => ({ idx, way: pointDistance(p, at) })).sort((a, b) => a.way - b.way);
  // An end that is at a pin already was led there: it may go to another one.
  if (!first || first.way < 1e-3) return undefined;
  return !second || second.way - first.way > NEARER ? first.idx : undefined;
}

const tipOf = (page: Page, line: Shape, side: 'begin' | 'end'): Point | undefined =>
  line[side] && apply(parentMatrix(page, line), line[side]);

/** A pipe that is let go at one end of a valve doesn't end at the other one, however much shorter that way would be. */
recalcHooks.add(({ before, base, page, doc, changed }) => {
  if (!before) return;
  for (const id of changed) {
    const line = base.shapes[id];
    if (!line?.conn?.dynamic) continue;
    for (const side of ['begin', 'end'] as const) {
      // Another rule may have freed it from its pin.
      const end = line.conn[side]?.shape;
      const symbol = end === undefined ? undefined : base.shapes[end];
      if (!symbol || before.shapes[id]?.conn?.[side]?.shape === symbol.id || !hasPins(symbol)) continue;
      // A place where it may not end was taken from it just now.
      const glue = page.shapes[id]?.conn?.[side];
      if (glue?.shape !== symbol.id || glue.point !== undefined || glue.rel) continue;
      const tip = tipOf(base, line, side);
      if (!tip || !pointInRect(inflateRect(shapeBounds(base, symbol), BESIDE), tip)) continue;
      const pins = connPoints(plain(doc), base, symbol).filter(({ idx }) => suits(base, line, symbol, idx));
      const point = meantPin(pins, tip);
      if (point !== undefined) page.shapes[id]!.conn![side] = { shape: symbol.id, point };
    }
  }
}, 'last');
