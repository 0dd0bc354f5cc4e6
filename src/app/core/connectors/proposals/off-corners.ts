import { inflateRect, pointsBounds } from '../../geometry/rect.ts';
import type { LineRouter } from '../line-router.ts';
import { isHeld, isLaid } from '../reading/akin.ts';
import { pricesOf } from '../reading/judge.ts';
import { axisAcross, placeOf, type Way } from '../reading/legs.ts';
import { areJoined, touches } from '../reading/seems-joined.ts';

/** Inches by which a leg is moved at a time, and at most. */
const [STEP, MOST] = [0.05, 0.3];
/** What it costs to touch another line: running close beside one can still be read. */
const TOUCHED = 10;
/** The same for turning so close before another line that one has to look twice. */
const [CLOSE, NEARLY] = [0.09, 0.2];
/** Several legs of a way may touch other lines. */
const TURNS = 3;
/** Inches that a line leads straight out of its pin at least. */
const LEAST_STUB = 0.04;

/** A way with one of its legs at another place; nothing when it would turn back right at a pin. */
export function withLegAt(way: Way, i: number, place: number): Way | undefined {
  const key = axisAcross(way, i);
  const moved = way.map((p, k) => (k === i || k === i + 1 ? { ...p, [key]: place } : p));
  const isKept = [i - 1, i + 1].every(k => {
    if (k !== 0 && k !== way.length - 2) return true;
    const [was, is] = [way[k + 1]![key] - way[k]![key], moved[k + 1]![key] - moved[k]![key]];
    return is * Math.sign(was) >= LEAST_STUB;
  });
  return isKept ? moved : undefined;
}

/**
 * Lines between pins stay clear of the corners and ends of others that they aren't joined to: one that turns there would
 * read as a branch.
 */
export function keepOffCorners(router: LineRouter, ids: readonly string[]): void {
  const { work, tracks } = router;
  for (const id of ids) {
    const line = work.get(id)!;
    if (!isLaid(line) || !isHeld(line) || work.staysPut(line)) continue;
    for (let turn = 0; turn < TURNS; turn++) {
      const way = tracks.wayOf(line);
      const others = tracks.othersIn(line, inflateRect(pointsBounds(way), MOST)).flatMap(other => {
        const theirs = tracks.wayOf(other);
        return areJoined(line, way, other, theirs) ? [] : [theirs];
      });
      const now = touches(way, others);
      if (now === 0) break;
      const priceOf = pricesOf(router, line);
      const priceAt = (moved: Way) =>
        priceOf(moved) + TOUCHED * touches(moved, others) + NEARLY * touches(moved, others, CLOSE);
      let best = { way, price: priceAt(way) };
      for (let i = 1; i < way.length - 2; i++) {
        for (let off = STEP; off < MOST + 1e-6; off += STEP) {
          for (const by of [-off, off]) {
            const moved = withLegAt(way, i, placeOf(way, i) + by);
            if (!moved || touches(moved, others) >= now || !tracks.keepsClear(line, moved)) continue;
            const price = priceAt(moved);
            if (price < best.price - 1e-6) best = { way: moved, price };
          }
        }
      }
      if (best.way === way) break;
      router.lay(line, best.way);
    }
  }
}
