import { shapeBounds } from '../../core/model/frame.ts';
import { shift } from '../../core/model/line-points.ts';
import { store } from '../../core/store/store.ts';
import type { Guide, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { EndlessLine } from './line.ts';
import { layerAllows, type Purpose } from './targets.ts';

/** The guides that take part in snapping or glue; hidden ones don't. */
export function liveGuides(page: Page, purpose: Purpose = 'snap'): Guide[] {
  if (!store.view.guides) return [];
  return page.guides.filter(
    guide =>
      layerAllows(page, guide, purpose) &&
      !page.layers.some(layer => !layer.visible && guide.layers?.includes(layer.id)),
  );
}

/** Null for a guide point. */
export function guideLine(page: Pick<Page, 'w' | 'h'>, guide: Guide): EndlessLine | null {
  const { vertical, pos, pin, point, angle = 0 } = guide;
  if (point) return null;
  const theta = (((vertical ? 90 : 0) + angle) * Math.PI) / 180;
  const a = vertical ? { x: pos, y: pin ?? page.h / 2 } : { x: pin ?? page.w / 2, y: pos };
  return { a, d: { x: Math.cos(theta), y: -Math.sin(theta) } };
}

/** Null for a guide line. */
export const guidePoint = ({ point, pos, py = 0 }: Guide): Point | null => (point ? { x: pos, y: py } : null);

/** Upright or level: the only lines that shapes are glued to. */
export const isStraight = ({ point, angle }: Guide): boolean => !point && !angle;

/** Moves shapes of a draft page by an offset. */
type Move = (ids: string[], dx: number, dy: number) => void;

/** Moves what is glued to guides onto them again, on a draft page whose guides have moved. */
export function followGuides(page: Page, move: Move): void {
  const { root, shapes, guides: all } = plain(page);
  const guides = new Map(all.map(guide => [guide.id, guide]));
  for (const id of root) {
    const glued = shapes[id]?.gg;
    if (!glued) continue;
    if (shapes[id]!.kind === 'line') {
      for (const end of ['begin', 'end'] as const) moveEnd(page, id, end, guides.get(glued[end] ?? ''));
      continue;
    }
    const bounds = shapeBounds(page, page.shapes[id]!);
    const x = guides.get(glued.x?.g ?? '');
    const y = guides.get(glued.y?.g ?? '');
    const dx = x && (x.point || x.vertical) ? x.pos - (bounds.x + glued.x!.at * bounds.w) : 0;
    const dy =
      y && (y.point || !y.vertical) ? (y.point ? (y.py ?? 0) : y.pos) - (bounds.y + glued.y!.at * bounds.h) : 0;
    if (Math.abs(dx) > 1e-9 || Math.abs(dy) > 1e-9) move([id], dx, dy);
  }
}

function moveEnd(page: Page, id: string, end: 'begin' | 'end', guide: Guide | undefined): void {
  const line = page.shapes[id]!;
  const point = line[end];
  if (!guide || !isStraight(guide) || !point) return;
  const by = guide.pos - (guide.vertical ? point.x : point.y);
  if (Math.abs(by) < 1e-9) return;
  const moved = shift(guide.vertical ? by : 0, guide.vertical ? 0 : by)(point);
  line[end] = moved;
  if (line.route) line.route[end === 'begin' ? 0 : line.route.length - 1] = { ...moved };
}
