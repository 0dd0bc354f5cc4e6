import { clamp } from '../../core/geometry/rect.ts';
import { alongWith } from '../../core/layout/across-phases.ts';
import { BESIDE_LINE } from '../../core/layout/place-phases.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import type { PageEdit } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { acrossPhases, spanIn, stretchAcross } from './across.ts';
import { axesOf, frameSeparators, heldBetween, laneSpan, phaseSpan } from './chart.ts';
import { isSame, orderOf, partsOf } from './dragged.ts';
import { isLaidOut } from './layout.ts';
import { lineBeside } from './next-phase.ts';

/** The least that a phase gets when its neighbours are pulled over it. */
const LEAST = 0.3;

/** Behind the last phase there may be the headings of the lanes, at most as wide as this. */
const HEADINGS = 1;

/** Where a separator begins and ends, from the beginning of its chart's lanes. */
interface Phase {
  id: string;
  start: number;
  end: number;
}

function phasesOf(page: Page, frame: Shape): { phases: Phase[]; length: number } {
  const { along, length: size } = axesOf(frame);
  const { start, length } = phaseSpan(page, frame, shapeBounds(page, frame));
  const phases = frameSeparators(page, frame).map(({ id }) => {
    const box = shapeBounds(page, page.shapes[id]!);
    return { id, start: box[along] - start, end: box[along] + box[size] - start };
  });
  return { phases, length };
}

/** The phase before a deleted one takes its room, or the next one when it was the first; behind the last one stays free. */
function closeGaps(
  now: Page,
  page: Page,
  frame: Shape,
  left: readonly Phase[],
  first: number,
  changed: Set<string>,
): void {
  const { along, length } = axesOf(frame);
  const from = laneSpan(frame, shapeBounds(now, frame)).start;
  for (const [i, phase] of left.entries()) {
    const start = i === 0 ? first : phase.start;
    const end = left[i + 1]?.start ?? phase.end;
    const box = shapeBounds(now, now.shapes[phase.id]!);
    setBox(page, phase.id, { ...box, [along]: from + start, [length]: end - start }, changed);
  }
}

/** Whether phases stand edge to edge. */
const areTogether = (phases: readonly Phase[]): boolean =>
  phases.every(({ start }, i) => i === 0 || isSame(start, phases[i - 1]!.end));

/**
 * Phases of a chart that were dragged take their steps along, in every lane, and change places with those that they pass.
 * Says whether there were any.
 */
export function carryPhases(edit: PageEdit & { before: Page }, id: string): boolean {
  const { before, base, page, changed, isGoingOn, move } = edit;
  const frame = base.shapes[id]!;
  if (before.shapes[id] !== frame || !isLaidOut(base, frame)) return false;
  const { along, length: size } = axesOf(frame);
  const separators = frameSeparators(base, frame);
  const parts = partsOf(before, base, separators, [along, size]);
  const { phases: old, length } = phasesOf(before, frame);
  if (old.length !== parts.length || parts.every(({ by }) => by === 0)) return false;

  const from = phaseSpan(before, frame, shapeBounds(before, frame)).start;
  const isWhole = areTogether(old);
  // Who drags phases leaves a gap, or covers others: these have got their places with their steps.
  const { phases: is } = phasesOf(base, frame);
  const isPlaced = isSame(is[0]!.start, old[0]!.start) && is.every(({ id }, i) => id === old[i]!.id);
  if (isWhole && is.length > 1 && isPlaced && areTogether(is)) return false;
  const [least, most] = isWhole ? [old[0]!.start, old.at(-1)!.end] : [0, length];
  const places = new Map<string, number>();
  let next = least;
  for (const phase of orderOf(parts, [along, size])) {
    const { box, by } = parts.find(part => part.id === phase)!;
    const isHeld = by !== 0 && (isGoingOn || !isWhole);
    const at = box[along] - from;
    places.set(phase, isHeld ? clamp(at, least, most - box[size]) : isWhole ? next : at);
    next += box[size];
  }
  for (const { id: phase, start, end } of old) {
    const by = places.get(phase)! - start;
    setBox(page, phase, { ...shapeBounds(before, before.shapes[phase]!), [along]: from + start + by }, changed);
    if (isSame(by, 0)) continue;
    const held = heldBetween(before, frame, from + start, from + end);
    const left = held.filter(step => base.shapes[step] === before.shapes[step]);
    move(left, along === 'x' ? by : 0, along === 'y' ? by : 0);
  }
  return true;
}

/** Whether a line across a chart would run through a step that lies in one phase. */
function cutsStep(page: Page, frame: Shape, line: number): boolean {
  const across = acrossPhases(page, frame);
  return heldBetween(page, frame, -Infinity, Infinity).some(id => {
    const { start, end } = spanIn(page, frame, page.shapes[id]!);
    return page.shapes[id]!.kind !== 'line' && !across.has(id) && start < line - 1e-6 && line + 1e-6 < end;
  });
}

/** Gives a phase of a chart another end: the next one begins there, and all that is met moves on, to the end of the chart. */
function widen(
  { before, page, changed, move }: PageEdit & { before: Page },
  frame: Shape,
  { phases, length }: { phases: readonly Phase[]; length: number },
  id: string,
  end: number,
): void {
  const axes = axesOf(frame);
  const { start: from } = phaseSpan(before, frame, shapeBounds(before, frame));
  const at = phases.findIndex(phase => phase.id === id);
  const last = phases.at(-1)!;
  const parts = [...phases, { id: '', start: last.end, end: Math.max(last.end, length) }];
  const next = parts[at + 1]!;
  const across = acrossPhases(before, frame);
  const held = heldBetween(before, frame, from + next.start, Infinity).filter(id => !across.has(id));
  const spanOf = (id: string) => spanIn(before, frame, before.shapes[id]!);
  const first = Math.min(...held.map(id => spanOf(id).start)) - from;
  const least = next === parts.at(-1) ? 0 : LEAST;
  const by = Math.max(0, end + BESIDE_LINE - first, end + least - next.end);
  const placed = parts.map((part, i) => {
    if (i <= at) return i === at ? { ...part, end } : part;
    return { ...part, start: i === at + 1 ? end : part.start + by, end: part.end + by };
  });
  const { along, length: size } = axes;
  move(held, along === 'x' ? by : 0, along === 'y' ? by : 0);
  const absolute = (spans: readonly Phase[]) =>
    spans.map(({ start, end }) => ({ start: from + start, end: from + end }));
  stretchAcross(page, frame, across, alongWith(absolute(parts), absolute(placed)), changed);
  for (const phase of placed.slice(0, -1)) {
    const box = shapeBounds(before, before.shapes[phase.id]!);
    setBox(page, phase.id, { ...box, [along]: from + phase.start, [size]: phase.end - phase.start }, changed);
  }
  const box = shapeBounds(before, frame);
  setBox(page, frame.id, { ...box, [size]: box[size] + by }, changed);
}

/**
 * Phases that stood edge to edge go on doing so on a draft page: the phase behind one that was pulled longer or shorter
 * begins where that one ends, and moves on with its steps where these are in the way. The last one goes on reaching the end of
 * a chart that got longer or shorter.
 */
export function keepPhasesTogether(edit: PageEdit & { before: Page }, id: string): void {
  const { before, page, changed, isGoingOn } = edit;
  const now = plain(page);
  const [was, frame] = [before.shapes[id], now.shapes[id]!];
  if (!was || was.sol?.dir !== frame.sol?.dir || !isLaidOut(now, frame)) return;
  const [old, is] = [phasesOf(before, was), phasesOf(now, frame)];
  const [first, last] = [old.phases[0], old.phases.at(-1)];
  if (!first || !last || !areTogether(old.phases)) return;
  const found = new Map(is.phases.map(phase => [phase.id, phase]));
  const left = old.phases.filter(phase => found.has(phase.id));
  if (left.length < old.phases.length && left.length === found.size && was === frame) {
    closeGaps(now, page, frame, left, first.start, changed);
    return;
  }
  if (found.size !== old.phases.length || !old.phases.every(phase => found.has(phase.id))) return;

  const moved = old.phases.filter(phase => now.shapes[phase.id] !== before.shapes[phase.id]);
  const isLonger = !isSame(old.length, is.length);
  // What was done to the whole chart was done to all of its phases.
  if (isLonger ? moved.length > 0 : moved.length !== 1 || was !== frame) return;
  const longer = moved.find(({ id, start, end }) => {
    const phase = found.get(id)!;
    return isSame(phase.start, start) && phase.end > end + 1e-6;
  });
  if (longer && !isLonger) {
    widen(edit, frame, old, longer.id, found.get(longer.id)!.end);
    return;
  }
  const lines = old.phases.map(phase => ({ id: phase.id, end: found.get(phase.id)!.end }));
  let { start } = first;
  const behind = old.length - last.end;
  if (isLonger && behind < HEADINGS) lines.at(-1)!.end = is.length - behind;
  const [pulled] = moved;
  const { start: to, end } = found.get(pulled?.id ?? '') ?? { start, end: 0 };
  if (pulled && isSame(pulled.end, end)) {
    // Its beginning was pulled: that is the line of the phase before.
    const at = old.phases.indexOf(pulled);
    if (at > 0) lines[at - 1]!.end = to;
    else start = to;
  }

  // Phases keep their order in a chart that has become too short for them.
  if (!isLonger) lines.sort((a, b) => a.end - b.end);
  const { along, length: size } = axesOf(frame);
  const from = laneSpan(frame, shapeBounds(now, frame)).start;
  if (pulled && !isGoingOn) {
    // A line that is let go on a step comes to stand beside it.
    for (const [i, line] of lines.slice(0, -1).entries()) {
      const wanted = from + line.end;
      const isOld = old.phases.some(({ end }) => isSame(end, line.end));
      if (isOld || !cutsStep(now, frame, wanted)) continue;
      const [least, most] = [lines[i - 1]?.end ?? start, lines[i + 1]!.end];
      line.end = (lineBeside(now, frame, from + least, from + most, wanted) ?? wanted) - from;
    }
  }
  for (const [i, line] of lines.entries()) {
    const room = is.length - LEAST * (lines.length - 1 - i);
    const end = Math.max(start + LEAST, Math.min(line.end, room));
    const box = shapeBounds(now, now.shapes[line.id]!);
    setBox(page, line.id, { ...box, [along]: from + start, [size]: end - start }, changed);
    start = end;
  }
}
