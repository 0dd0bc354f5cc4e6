import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes, withContainerMembers } from '../../core/pages/move.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { acrossPhases, spanIn } from './across.ts';
import { axesOf, frameLanes, frameSeparators, headingSize, heldBetween, isVertical, phaseSpan } from './chart.ts';
import { LEAST_PART, lengthen } from './lengthen.ts';

/** The least room that a further phase gets without one giving up a part of its own. */
const LEAST_ROOM = 0.5;
/** The same where its steps leave no other place. */
const TIGHT_PART = 0.3;
/** How far beside a step a line stands, if there is room. */
const CLEARANCE = 0.15;
/** A new phase is as long as the one before it, but no longer than this. */
const MOST_ROOM = 2;
/** Phases of one length may differ by so much. */
const A_LITTLE = 0.01;

const isStep = ({ kind, hidden }: Shape): boolean => kind !== 'line' && !hidden;

const stepsOf = (page: Page, frame: Shape): Shape[] =>
  frameLanes(page, frame)
    .flatMap(({ cont }) => cont!.members.flatMap(id => page.shapes[id] ?? []))
    .filter(isStep);

/**
 * The place nearest to the wanted one, or to the middle, at which a line across the chart meets no step and leaves enough on
 * either side; nothing when the steps stand too close.
 */
export function lineBeside(
  page: Page,
  frame: Shape,
  from: number,
  to: number,
  wanted = (from + to) / 2,
): number | undefined {
  const { along, length } = axesOf(frame);
  const steps = stepsOf(page, frame)
    .map(step => shapeBounds(page, step))
    .sort((a, b) => a[along] - b[along]);
  for (const part of [LEAST_PART, TIGHT_PART]) {
    const least = Math.min(part, (to - from) / 2);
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
    if (Number.isFinite(best)) return best;
  }
  return undefined;
}

/** A further phase gets the part of another one from a line on. */
function divide(page: Page, now: Page, phase: Shape, frame: Shape, line: number, changed: Set<string>): Rect {
  const { along, length } = axesOf(frame);
  const whole = shapeBounds(now, phase);
  setBox(page, phase.id, { ...whole, [length]: line - whole[along] }, changed);
  return { ...shapeBounds(now, frame), [along]: line, [length]: whole[along] + whole[length] - line };
}

/**
 * A further phase takes what is free at the end of another one on a draft page, or room behind it, and is empty: all others keep
 * what they have. `now` is the plain page; the ids of what changes are added to `changed`.
 */
function behind(page: Page, now: Page, frame: Shape, phase: Shape, changed: Set<string>): Rect {
  const { along, length } = axesOf(frame);
  const { start, end } = spanIn(now, frame, phase);
  const across = acrossPhases(now, frame);
  const own = heldBetween(now, frame, start, end).filter(id => !across.has(id) && isStep(now.shapes[id]!));
  const last = Math.max(start, ...own.map(id => spanIn(now, frame, now.shapes[id]!).end));
  const line = Math.max((start + end) / 2, start + LEAST_PART, own.length > 0 ? last + CLEARANCE : 0);
  if (end - line >= LEAST_PART) return divide(page, now, phase, frame, line, changed);
  const by = Math.max(LEAST_PART, Math.min(end - start, MOST_ROOM));
  const isLater = (id: string) => !across.has(id) || across.get(id)!.start >= end;
  const later = heldBetween(now, frame, end, Infinity).filter(isLater);
  for (const id of withContainerMembers(now, later)) changed.add(id);
  moveShapes(page, later, along === 'x' ? by : 0, along === 'y' ? by : 0);
  lengthen(page, frame.id, end, by, { changed });
  setBox(page, phase.id, shapeBounds(now, phase), changed);
  return { ...shapeBounds(plain(page), plain(page).shapes[frame.id]!), [along]: end, [length]: by };
}

/** Where the phases of a chart may lie that names its lanes before them. */
function phaseRoom(page: Page, frame: Shape): { start: number; end: number } {
  const { start, length } = phaseSpan(page, frame, shapeBounds(page, frame));
  const hasHeadings = frame.sol?.flow !== 'reverse' && !isVertical(frame);
  return { start: start + (hasHeadings ? headingSize(page, frame) : 0), end: start + length };
}

/** Whether the phases of a chart without steps, but for one that is added, are equally long: they stay so. */
export function areEven(page: Page, frame: Shape, added?: string): boolean {
  const { length } = axesOf(frame);
  const phases = frameSeparators(page, frame).filter(({ id }) => id !== added);
  const sizes = phases.map(phase => shapeBounds(page, phase)[length]);
  return stepsOf(page, frame).length === 0 && Math.max(...sizes) - Math.min(...sizes) < A_LITTLE;
}

/** Gives all phases of a chart on a draft page one length. */
export function spreadPhases(page: Page, { id: frameId }: Shape, changed?: Set<string>): void {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const { along, length } = axesOf(frame);
  const phases = frameSeparators(now, frame);
  const { start, end } = phaseRoom(now, frame);
  const size = (end - start) / phases.length;
  for (const [i, phase] of phases.entries()) {
    setBox(page, phase.id, { ...shapeBounds(now, phase), [along]: start + i * size, [length]: size }, changed);
  }
}

/**
 * A separator that was put onto a chart of a draft page divides the phase there. The ids of what changes are added to
 * `changed`.
 */
export function takeInPhase(page: Page, { id: frameId }: Shape, id: string, changed: Set<string>): void {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, now.shapes[id]!);
  const at = box[along] + box[length] / 2;
  const phases = frameSeparators(now, frame).filter(other => other.id !== id);
  const startOf = (phase: Shape) => shapeBounds(now, phase)[along];
  const endOf = (phase: Shape) => startOf(phase) + shapeBounds(now, phase)[length];
  const { start, end } = phaseRoom(now, frame);
  const [first, last] = [phases[0], phases.at(-1)];
  if (!first || !last) {
    const isEmpty = stepsOf(now, frame).length === 0;
    const isAtEnd = !isEmpty && at > end - LEAST_PART;
    const line = isAtEnd ? end : (lineBeside(now, frame, start, end, isEmpty ? undefined : at) ?? end);
    setBox(page, id, { ...box, [along]: start, [length]: line - start }, changed);
    return;
  }
  const free = endOf(last);
  if (at >= free && end - free >= LEAST_ROOM) {
    // Its line stands where it was put, as that of the first one; before the last steps it ends with the chart.
    const isBefore = stepsOf(now, frame).some(step => shapeBounds(now, step)[along] >= at);
    const to = (isBefore ? lineBeside(now, frame, free, end, at) : undefined) ?? end;
    setBox(page, id, { ...box, [along]: free, [length]: to - free }, changed);
  } else {
    const below = phases.findLast(phase => startOf(phase) <= at) ?? first;
    // Who lets it go between two steps wants it to part them.
    const { start, end } = spanIn(now, frame, below);
    const isAmong = [heldBetween(now, frame, start, at), heldBetween(now, frame, at, end)].every(ids =>
      ids.some(step => isStep(now.shapes[step]!)),
    );
    const line = isAmong ? lineBeside(now, frame, start, end, at) : undefined;
    const place =
      line === undefined ? behind(page, now, frame, below, changed) : divide(page, now, below, frame, line, changed);
    setBox(page, id, place, changed);
  }
  if (areEven(now, frame, id)) spreadPhases(page, frame, changed);
}

/** Whether the middle of a phase lies in another one of its chart. */
export function liesOnPhase(page: Page, frame: Shape, phase: Shape): boolean {
  const { along, length } = axesOf(frame);
  const box = shapeBounds(page, phase);
  const middle = box[along] + box[length] / 2;
  return frameSeparators(page, frame).some(other => {
    const { [along]: start, [length]: size } = shapeBounds(page, other);
    return other.id !== phase.id && start < middle && middle < start + size;
  });
}

/**
 * Where a further phase of a chart on a draft page goes: behind the selected phase, or else behind the others. `now` is the
 * plain page.
 */
export function nextPhase(page: Page, now: Page, frame: Shape, selected?: string): Rect {
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, frame);
  const { start, end } = phaseRoom(now, frame);
  const place = (from: number, to: number): Rect => ({ ...box, [along]: from, [length]: to - from });
  const phases = frameSeparators(now, frame);
  const last = phases.at(-1);
  if (!last) return place(start, lineBeside(now, frame, start, end) ?? end);
  const chosen = phases.find(({ id }) => id === selected);
  const before = shapeBounds(now, last);
  const free = before[along] + before[length];
  if (end - free >= LEAST_ROOM && (!chosen || chosen === last)) return place(free, end);
  return behind(page, now, frame, chosen ?? last, new Set());
}
