import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { type Axes, axesOf, frameLanes, frameSeparators } from '../lanes/chart.ts';
import { layoutCffFrame, setBox } from '../lanes/layout.ts';
import { roomFor } from './columns.ts';

/** What begins this far behind a step stands behind it. */
const A_LITTLE = 0.01;

/** The step that a new one follows, or else the one that it comes before. */
export type Neighbour = { after: string; label: string } | { before: string };

/** The shapes that a step may not hide: those in the lanes of its chart, else all that stand on the page. */
function others(page: Page, id: string, frame: Shape | undefined): { id: string; box: Rect }[] {
  const ids = frame ? frameLanes(page, frame).flatMap(lane => lane.cont?.members ?? []) : page.root;
  return ids.flatMap(other => {
    const shape = page.shapes[other];
    const isThere = shape && other !== id && shape.kind !== 'line' && shape.kind !== 'guide' && !shape.sol?.cff;
    return isThere ? { id: other, box: shapeBounds(page, shape) } : [];
  });
}

/**
 * Puts a new step of a draft page right behind its neighbour, or before it, on the way that the process runs. In a chart it
 * stays in its lane. Where there is no room for it, what stands behind moves on.
 */
export function standBeside(page: Page, id: string, neighbour: Neighbour, way: Axes, frame?: Shape): void {
  const now = plain(page);
  const { along, length, across, breadth } = way;
  const step = shapeBounds(now, now.shapes[id]!);
  const isAfter = 'after' in neighbour;
  const next = shapeBounds(now, now.shapes[isAfter ? neighbour.after : neighbour.before]!);
  const [room, behind] = [roomFor(isAfter ? neighbour.label : ''), roomFor('')];
  const place = { ...step, [along]: isAfter ? next[along] + next[length] + room : next[along] };
  if (!frame) place[across] = next[across] + (next[breadth] - step[breadth]) / 2;

  const there = others(now, id, frame);
  const air = { ...place, [along]: place[along] - behind / 2, [length]: place[length] + behind };
  const line = (isAfter ? next[along] + next[length] : next[along]) - A_LITTLE;
  // The phase of the neighbour holds the step, too.
  const isCut = (phase: Shape) => {
    const start = shapeBounds(now, phase)[along];
    return start > line && start < air[along] + air[length];
  };
  if (there.some(({ box }) => rectsIntersect(box, air)) || (frame && frameSeparators(now, frame).some(isCut))) {
    const by = { x: 0, y: 0, [along]: step[length] + room };
    const later = there.filter(({ box }) => box[along] >= line);
    moveShapes(
      page,
      later.map(other => other.id),
      by.x,
      by.y,
    );
    if (frame) lengthen(page, frame.id, line, by[along]);
  }
  const by = { x: place.x - step.x, y: place.y - step.y };
  moveShapes(page, [id], by.x, by.y);
}

/** Makes a chart longer at a place along its lanes, and the phase that is there. */
export function lengthen(page: Page, id: string, line: number, by: number): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, frame);
  setBox(page, id, { ...box, [length]: box[length] + by });
  for (const separator of frameSeparators(now, frame)) {
    const phase = shapeBounds(now, separator);
    if (phase[along] >= line) setBox(page, separator.id, { ...phase, [along]: phase[along] + by });
    else if (phase[along] + phase[length] >= line - A_LITTLE)
      setBox(page, separator.id, { ...phase, [length]: phase[length] + by });
  }
  layoutCffFrame(page, frame);
}
