import { phasesUnder, type Span, stretchTo } from '../../core/layout/across-phases.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { axesOf, frameLanes, frameSeparators } from './chart.ts';

/** Where a part of a chart begins and ends along its lanes. */
export function spanIn(page: Page, frame: Shape, shape: Shape): Span {
  const { along, length } = axesOf(frame);
  const { [along]: start, [length]: size } = shapeBounds(page, shape);
  return { start, end: start + size };
}

/** What lies across several phases of a chart, such as a campaign of two quarters, by its id. */
export function acrossPhases(page: Page, frame: Shape): ReadonlyMap<string, Span> {
  const phases = frameSeparators(page, frame).map(phase => spanIn(page, frame, phase));
  const found = new Map<string, Span>();
  for (const id of phases.length > 1 ? frameLanes(page, frame).flatMap(({ cont }) => cont!.members) : []) {
    const shape = page.shapes[id];
    if (!shape || shape.conn?.begin || shape.conn?.end) continue;
    const span = spanIn(page, frame, shape);
    if (phasesUnder(shape, span, phases).length > 1) found.set(id, span);
  }
  return found;
}

/** Stretches what lies across the phases of a chart on a draft page along with these; `to` says where a place has gone. */
export function stretchAcross(
  page: Page,
  frame: Shape,
  across: ReadonlyMap<string, Span>,
  to: (at: number, isEnd?: boolean) => number,
  changed?: Set<string>,
): void {
  for (const [id, { start, end }] of across) {
    stretchTo(page, id, axesOf(frame).along, { start: to(start), end: to(end, true) });
    changed?.add(id);
  }
}
