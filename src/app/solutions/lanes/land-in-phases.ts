/*
 * Settles steps along the phases of a chart: it sorts them to phases by their middles, decides for
 * each phase whether its newly put steps can shift as a group, and hands the wished places to
 * placePhases. The answer is written back as moves of steps and new boxes of separators. Where the
 * last phase then ends elsewhere, what lies across phases and the chart itself change length too,
 * and the chart is laid out again. The hook calls this between landSteps, which works across the
 * lanes, and landAtEnds, which sees to the outer ends of the chart.
 */
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { alongWith } from '../../core/layout/across-phases.ts';
import { BESIDE_LINE, placePhases, type StepPlace } from '../../core/layout/place-phases.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import type { PageEdit } from '../../core/registries/hooks.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { acrossPhases, stretchAcross } from './across.ts';
import { axesOf, frameLanes, frameSeparators } from './chart.ts';
import { isSame } from './dragged.ts';
import { isPut, PUT_RIGHT } from './land.ts';
import { layoutCffFrame } from './layout.ts';

/**
 * Steps that an edit has put into a chart don't stand on the line between two phases: they move into the one in which their
 * middle lies, or that gets longer where others are in the way.
 */
export function landInPhases({ before, base, page, changed, move }: PageEdit & { before: Page }, frame: Shape): void {
  // They may have moved into their lanes already.
  const now = plain(page);
  const phases = frameSeparators(base, frame).filter(({ hidden }) => !hidden);
  const { along, length } = axesOf(frame);
  const endOf = (box: Rect) => box[along] + box[length];
  const middleOf = (box: Rect) => box[along] + box[length] / 2;
  // What lies across phases does so on purpose.
  const across = acrossPhases(now, now.shapes[frame.id]!);
  const steps = frameLanes(base, frame).flatMap(({ cont }) =>
    cont!.members.flatMap(id => {
      const step = base.shapes[id];
      return step && step.kind !== 'line' && !across.has(id) ? { step, box: shapeBounds(now, now.shapes[id]!) } : [];
    }),
  );
  const places = phases.map(phase => shapeBounds(base, phase));
  const isNew = ({ step, box }: (typeof steps)[number]): boolean => {
    const was = before.shapes[step.id];
    if (!changed.has(step.id) || !isPut(base, step)) return false;
    // Only the way along the phases counts: a step that went from 4 to 4.2 isn't put anew, one
    // that went from 4 to 4.5 is.
    return !was || Math.abs(shapeBounds(before, was)[along] - box[along]) > PUT_RIGHT;
  };
  const put = new Set(steps.filter(isNew));
  // Compared by identity, so an edit that changed a phase itself ends this here.
  if (put.size === 0 || phases.length === 0 || phases.some(phase => before.shapes[phase.id] !== phase)) return;

  const placed = placePhases(
    phases.map((_, i) => {
      const [start, end] = [places[i]![along], endOf(places[i]!)];
      // The end is left out, so a middle right on a line belongs to the later phase alone.
      const held = steps.filter(({ box }) => start <= middleOf(box) && middleOf(box) < end);
      const own = held.filter(step => put.has(step));
      const first = Math.min(...own.map(({ box }) => box[along]));
      const last = Math.max(...own.map(({ box }) => endOf(box)));
      // The outer ends of the first and last phase don't count. With a start of 2 and a step from
      // 1.8 to 2.6, this is 0.2 plus BESIDE_LINE. Without own steps, `first` is Infinity and
      // nothing moves.
      const ahead = i > 0 && first < start - 1e-6 ? start + BESIDE_LINE - first : 0;
      const behind = i < phases.length - 1 && last > end + 1e-6 ? last + BESIDE_LINE - end : 0;
      const by = ahead - behind;
      const isFree = own.every(({ step, box }) => {
        const there = { ...box, [along]: box[along] + by };
        const beside = held.filter(other => !put.has(other) && other.step.memberOf === step.memberOf);
        return !beside.some(other => rectsIntersect(there, other.box, -1e-6));
      });
      // A group that sticks out at both ends always fails here, as `behind` is then more than
      // BESIDE_LINE; its phase has to make room instead.
      const isMoved = isFree && first + by >= start && last + by <= end;
      const placeOf = (step: (typeof steps)[number]): StepPlace => {
        const { box } = step;
        const way = isMoved && put.has(step) ? by : 0;
        const isOver = !isMoved && put.has(step) && (box[along] < start ? ahead > 0 : endOf(box) > end && behind > 0);
        const air = isOver ? BESIDE_LINE : undefined;
        return { id: step.step.id, start: box[along] + way, end: endOf(box) + way, air };
      };
      return { start, end, steps: held.map(placeOf) };
    }),
  );
  const longer = placed.at(-1)!.end - endOf(places.at(-1)!);
  for (const [i, { start, end, steps: held }] of placed.entries()) {
    for (const [id, at] of held) {
      const by = at - shapeBounds(now, now.shapes[id]!)[along];
      if (!isSame(by, 0)) move([id], along === 'x' ? by : 0, along === 'y' ? by : 0);
    }
    setBox(page, phases[i]!.id, { ...places[i]!, [along]: start, [length]: end - start }, changed);
  }
  if (isSame(longer, 0)) return;
  const spans = places.map(place => ({ start: place[along], end: endOf(place) }));
  stretchAcross(page, frame, across, alongWith(spans, placed), changed);
  // `now` still has the old length, so the growth is added just once.
  const box = shapeBounds(now, now.shapes[frame.id]!);
  setBox(page, frame.id, { ...box, [length]: box[length] + longer }, changed);
  layoutCffFrame(page, frame, changed);
}
