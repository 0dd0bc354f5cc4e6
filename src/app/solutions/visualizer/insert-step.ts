import { centerOf, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { type Axes, frameLanes, frameSeparators } from '../lanes/chart.ts';
import { lengthen } from '../lanes/lengthen.ts';
import { roomFor } from './columns.ts';

/** What begins this far behind a step stands behind it. */
const A_LITTLE = 0.01;

/** The step that a new one follows, with the one that it leads to if there is one; or else the one that it comes before. */
export type Neighbour = { after: string; label: string; leadsTo?: string } | { before: string };

/**
 * The shapes that a step may not hide: those in the lanes of its chart, and those over which a lane has just come; else all
 * that stand on the page.
 */
export function others(page: Page, id: string, chart: Shape | undefined): { id: string; box: Rect }[] {
  // It may have other lanes by now.
  const frame = chart && page.shapes[chart.id];
  const room = frame && shapeBounds(page, frame);
  const isUnder = (other: string) => {
    const shape = page.shapes[other];
    return shape && room && shape.memberOf === undefined && pointInRect(room, centerOf(shapeBounds(page, shape)));
  };
  const held = frame ? frameLanes(page, frame).flatMap(lane => lane.cont?.members ?? []) : [];
  const ids = frame ? [...held, ...page.root.filter(isUnder)] : page.root;
  return ids.flatMap(other => {
    const shape = page.shapes[other];
    const isThere = shape && other !== id && shape.kind !== 'line' && shape.kind !== 'guide' && !shape.sol?.cff;
    return isThere && !isScenery(shape) ? { id: other, box: shapeBounds(page, shape) } : [];
  });
}

/**
 * Puts a new step of a draft page right behind its neighbour, or before it, on the way that the process runs. In a chart it
 * stays in its lane. Where there is no room for it, what stands behind moves on.
 */
export function standBeside(page: Page, id: string, neighbour: Neighbour, way: Axes, frame?: Shape): void {
  const now = plain(page);
  const { along, length, across, breadth } = way;
  const boxOf = (other: string) => shapeBounds(now, now.shapes[other]!);
  const endOf = (box: Rect) => box[along] + box[length];
  const step = boxOf(id);
  const from = 'after' in neighbour ? boxOf(neighbour.after) : undefined;
  // The next step may stand right above or below the one before: then it makes room.
  const target = 'after' in neighbour ? neighbour.leadsTo && boxOf(neighbour.leadsTo) : boxOf(neighbour.before);
  const isBefore = target && (!from || (target[along] < endOf(from) && from[along] < endOf(target)));
  const next = isBefore || !from ? (target as Rect) : from;
  const room = roomFor('after' in neighbour ? neighbour.label : '');
  const gap = roomFor('');
  const place = { ...step, [along]: isBefore ? next[along] : endOf(next) + room };
  if (!frame) place[across] = next[across] + (next[breadth] - step[breadth]) / 2;

  const there = others(now, id, frame);
  const withAir = () => ({ ...place, [along]: place[along] - gap / 2, [length]: place[length] + gap });
  const line = (isBefore ? next[along] : endOf(next)) - A_LITTLE;
  const stays = 'after' in neighbour ? neighbour.after : undefined;
  const isLater = (other: { id: string; box: Rect }) => other.box[along] >= line && other.id !== stays;
  const later = there.filter(isLater);
  // What holds others isn't hidden by them, and what stays where it is has the step behind it.
  const staying = there.filter(other => !isLater(other) && !now.shapes[other.id]!.cont);
  const wanted = place[along];
  for (let met = staying; met.length > 0; ) {
    met = staying.filter(({ box }) => rectsIntersect(box, withAir()));
    for (const { box } of met) place[along] = Math.max(place[along], endOf(box) + room);
  }
  const taken = withAir();
  // The phase of the neighbour holds the step, too.
  const isCut = (phase: Shape) => {
    const start = shapeBounds(now, phase)[along];
    return start > line && start < endOf(taken);
  };
  const isInWay = place[along] > wanted || later.some(({ box }) => rectsIntersect(box, taken));
  if (isInWay || (frame && frameSeparators(now, frame).some(isCut))) {
    const row = later.filter(({ box }) => rectsIntersect({ ...box, [along]: place[along] }, place));
    const first = Math.min(...row.map(({ box }) => box[along]));
    const shift = Math.max(step[length] + room, endOf(place) + gap - first);
    const by = { x: 0, y: 0, [along]: shift };
    moveShapes(
      page,
      later.map(other => other.id),
      by.x,
      by.y,
    );
    if (frame) {
      const end = Math.max(...later.map(({ box }) => endOf(box) + shift), endOf(place)) + gap;
      const growth = Math.max(0, end - endOf(boxOf(frame.id)));
      lengthen(page, frame.id, line, shift, { growth });
    }
  }
  const by = { x: place.x - step.x, y: place.y - step.y };
  moveShapes(page, [id], by.x, by.y);
}
