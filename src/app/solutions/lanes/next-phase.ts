import { shapeBounds } from '../../core/model/frame.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { axesOf, frameLanes, frameSeparators, headingSize, isVertical, phaseSpan } from './chart.ts';
import { setBox } from './layout.ts';

/** The least room that a further phase gets without one giving up a part of its own. */
const LEAST_ROOM = 0.5;
/** The least that is left of a phase that is divided. */
const LEAST_PART = 0.3;
/** How far beside a step a line stands, if there is room. */
const CLEARANCE = 0.15;

/** The place nearest to the wanted one, or to the middle, at which a line across the chart meets no step. */
function lineBeside(page: Page, frame: Shape, from: number, to: number, wanted = (from + to) / 2): number {
  const { along, length } = axesOf(frame);
  const steps = frameLanes(page, frame)
    .flatMap(({ cont }) => cont!.members.flatMap(id => page.shapes[id] ?? []))
    .filter(({ kind, hidden }) => kind !== 'line' && !hidden)
    .map(step => shapeBounds(page, step))
    .sort((a, b) => a[along] - b[along]);
  const least = Math.min(LEAST_PART, (to - from) / 2);
  const middle = Math.max(from + least, Math.min(wanted, to - least));
  let best = Infinity;
  let start = from + least;
  const look = (end: number) => {
    if (end < start) return;
    const air = Math.min(CLEARANCE, (end - start) / 2);
    const at = Math.max(start + air, Math.min(middle, end - air));
    if (Math.abs(at - middle) < Math.abs(best - middle)) best = at;
  };
  for (const step of steps) {
    look(Math.min(step[along], to - least));
    start = Math.max(start, step[along] + step[length]);
  }
  look(to - least);
  return Number.isFinite(best) ? best : middle;
}

/** Takes the end of a phase of a draft page from it, and gives its place. `now` is the plain page. */
function divide(page: Page, now: Page, frame: Shape, phase: Shape, wanted?: number): Rect {
  const { along, length } = axesOf(frame);
  const whole = shapeBounds(now, phase);
  const [from, to] = [whole[along], whole[along] + whole[length]];
  const line = lineBeside(now, frame, from, to, wanted);
  setBox(page, phase.id, { ...whole, [length]: line - from });
  return { ...shapeBounds(now, frame), [along]: line, [length]: to - line };
}

/** A separator that was put onto another phase of its chart divides that one there. Gives the other's id. */
export function divideBelow(page: Page, now: Page, frame: Shape, id: string): string | undefined {
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, now.shapes[id]!);
  const middle = box[along] + box[length] / 2;
  const below = frameSeparators(now, frame).find(other => {
    const { [along]: start, [length]: size } = shapeBounds(now, other);
    return other.id !== id && start < middle && middle < start + size;
  });
  if (below) setBox(page, id, divide(page, now, frame, below, box[along]));
  return below?.id;
}

/**
 * Where a further phase of a chart on a draft page goes: behind the others, or into the selected phase, or the last one
 * when there is no room, which gives up a part of its own. `now` is the plain page.
 */
export function nextPhase(page: Page, now: Page, frame: Shape, selected?: string): Rect {
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, frame);
  const span = phaseSpan(now, frame, box);
  const end = span.start + span.length;
  const place = (from: number, to: number): Rect => ({ ...box, [along]: from, [length]: to - from });
  const phases = frameSeparators(now, frame);
  const last = phases.at(-1);
  if (!last) {
    const hasHeadings = frame.sol?.flow !== 'reverse' && !isVertical(frame);
    const start = span.start + (hasHeadings ? headingSize(now, frame) : 0);
    return place(start, lineBeside(now, frame, start, end));
  }
  const chosen = phases.find(({ id }) => id === selected);
  const before = shapeBounds(now, last);
  const free = before[along] + before[length];
  if (end - free >= LEAST_ROOM && (!chosen || chosen === last)) return place(free, end);
  return divide(page, now, frame, chosen ?? last);
}
