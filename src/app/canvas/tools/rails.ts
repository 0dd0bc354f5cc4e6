import { pointInRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { isJunction } from './onto-connector.ts';

/** Inches from the end of a rail to its name. */
const NAMED = 0.2;

/**
 * The rails of ladder diagrams: lines with free ends on which junctions sit. For each junction on one that runs across an
 * axis, all that goes where it goes: the line, its junctions and its name.
 */
export function railsAcross(doc: Doc, page: Page, at: 'x' | 'y'): ReadonlyMap<string, readonly string[]> {
  const rails = new Map<string, readonly string[]>();
  const shapes = page.root.map(id => page.shapes[id]!);
  const isFree = ({ kind, conn }: Shape) => kind === 'line' && !conn?.begin && !conn?.end;
  const lines = shapes.filter(isFree).map(line => ({ id: line.id, way: pageRoutePoints(page, line) }));
  const across = lines.filter(({ way }) => way.length > 1 && way.every(p => Math.abs(p[at] - way[0]![at]) < 1e-6));
  if (across.length === 0) return rails;
  const others = shapes.filter(({ kind }) => kind === 'shape');
  const junctions = others.filter(shape => isJunction(connPoints(doc, page, shape)));
  for (const { id, way } of across) {
    const along = at === 'x' ? 'y' : 'x';
    const [from, to] = [Math.min(...way.map(p => p[along])), Math.max(...way.map(p => p[along]))];
    const isOn = ({ id }: Shape) => {
      const box = shapeBounds(page, page.shapes[id]!);
      return pointInRect(box, {
        ...way[0]!,
        [along]: Math.min(to, Math.max(from, box[along] + box[along === 'x' ? 'w' : 'h'] / 2)),
      });
    };
    const held = junctions.filter(isOn);
    const names = others.filter(
      shape => hasText(shape) && way.some(end => pointInRect(shapeBounds(page, shape), end, NAMED)),
    );
    const parts = [id, ...[...held, ...names].map(({ id }) => id)];
    for (const junction of held) rails.set(junction.id, parts);
  }
  return rails;
}
