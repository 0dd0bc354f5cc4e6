import { isEqual } from '../../../core/equal.ts';
import { store } from '../../../core/store/store.ts';
import { connPoints } from '../../../core/style/geometry.ts';
import type { Master } from '../../../core/types/index.ts';

/** What somebody who changes one shape into another keeps: the fields of its data, and the pins at which its lines end. */
function traitsOf(master: Master): { data: string; pins: string } {
  const { id, w, h, data = [] } = master;
  const points = connPoints(store.doc, store.docPage, {
    id: '',
    kind: 'shape',
    name: '',
    x: 0,
    y: 0,
    w,
    h,
    master: id,
  });
  const ways = points.map(({ dir }) => (dir ? `${Math.round(dir.x)},${Math.round(dir.y)}` : ''));
  return { data: data.map(({ key }) => key).join(), pins: ways.sort().join(' ') };
}

/** The masters of a stencil, those first that are most like one of them; of these its neighbours. */
export function mostLike(master: Master, masters: readonly Master[]): Master[] {
  if (master.kind === 'line') return [...masters];
  const own = traitsOf(master);
  const at = masters.findIndex(({ id }) => id === master.id);
  const ranked = masters.map((other, i) => {
    const { data, pins } = traitsOf(other);
    const differs = [data !== own.data, pins !== own.pins, !isEqual(other.geom, master.geom)];
    return { other, apart: differs.filter(Boolean).length, far: at < 0 ? i : Math.abs(i - at) };
  });
  return ranked.sort((a, b) => a.apart - b.apart || a.far - b.far).map(({ other }) => other);
}
