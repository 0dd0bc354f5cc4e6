import { rectsIntersect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textBesideNumber } from '../../core/model/shape-number.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameSeparators, headingSize, isVertical, phaseSpan } from '../lanes/chart.ts';
import { lengthen } from '../lanes/lengthen.ts';
import { addPhase } from '../lanes/new-chart.ts';
import { others } from './insert-step.ts';

/** Between a step and the line of its phase, or its neighbour. */
const AIR = 0.3;
const A_LITTLE = 0.01;

/** What a lane, a phase or a step is called, in one line and without a number beside it. */
export const nameOf = (shape: Shape): string => textBesideNumber(shape).replace(/\s+/g, ' ').trim();

/** The phase of its chart that the middle of a shape is in. */
export function phaseAround(page: Page, frame: Shape, shape: Shape): Shape | undefined {
  const { along, length } = axesOf(frame);
  const box = shapeBounds(page, shape);
  const middle = box[along] + box[length] / 2;
  return frameSeparators(page, frame).find(phase => {
    const { [along]: start, [length]: size } = shapeBounds(page, phase);
    return start <= middle && middle < start + size;
  });
}

/** Makes room along a chart of a draft page: what begins at the line or behind it moves on. */
function makeRoom(page: Page, frameId: string, id: string, line: number, by: number): void {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const { along } = axesOf(frame);
  const later = others(now, id, frame).filter(({ box }) => box[along] >= line);
  const way = { x: 0, y: 0, [along]: by };
  moveShapes(
    page,
    later.map(other => other.id),
    way.x,
    way.y,
  );
  lengthen(page, frameId, line, by);
}

/** Draws a phase behind the last one that comes before it in `order`, as wide as a step needs; gives its id. */
function newPhase(
  doc: Doc,
  page: Page,
  frameId: string,
  id: string,
  name: string,
  order: readonly string[],
  room: number,
): string {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, frame);
  const phases = frameSeparators(now, frame);
  const [first] = phases;
  if (!first) {
    const span = phaseSpan(now, frame, box);
    const heading = frame.sol?.flow !== 'reverse' && !isVertical(frame) ? headingSize(now, frame) : 0;
    const place = { ...box, [along]: span.start + heading, [length]: span.length - heading };
    return addPhase(doc, page, frameId, name, place);
  }
  const earlier = order.slice(0, order.indexOf(name));
  const before = phases.findLast(phase => earlier.includes(nameOf(phase)));
  const was = before && shapeBounds(now, before);
  const line = was ? was[along] + was[length] : shapeBounds(now, first)[along];
  makeRoom(page, frameId, id, line - A_LITTLE, room);
  if (before)
    setBox(page, before.id, { ...shapeBounds(plain(page), before), [along]: was![along], [length]: was![length] });
  return addPhase(doc, page, frameId, name, { ...box, [along]: line, [length]: room });
}

/**
 * Puts a step of a draft page into the phase of its chart that its row names, which makes room where it has none. One
 * that isn't there yet is drawn, where `order` has it among the others.
 */
export function intoPhase(
  doc: Doc,
  page: Page,
  frameId: string,
  id: string,
  name: string,
  order: readonly string[],
): void {
  const was = plain(page);
  const home = phaseAround(was, was.shapes[frameId]!, was.shapes[id]!);
  if (!name || (home && nameOf(home) === name)) return;
  const { along, length } = axesOf(was.shapes[frameId]!);
  const size = shapeBounds(was, was.shapes[id]!)[length];
  const there = frameSeparators(was, was.shapes[frameId]!).find(phase => nameOf(phase) === name);
  const phaseId = there?.id ?? newPhase(doc, page, frameId, id, name, order, size + 2 * AIR);

  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const step = shapeBounds(now, now.shapes[id]!);
  const phase = shapeBounds(now, now.shapes[phaseId]!);
  const [start, end] = [phase[along], phase[along] + phase[length]];
  const boxes = others(now, id, frame).map(({ box }) => box);
  const isFree = (at: number) => {
    const place = { ...step, [along]: at - AIR + A_LITTLE, [length]: size + 2 * (AIR - A_LITTLE) };
    return at + size <= end - AIR + A_LITTLE && !boxes.some(box => rectsIntersect(box, place));
  };
  // One from an earlier phase comes first in its lane, one from a later phase last.
  const isFromBefore = step[along] < start;
  const lane = { ...step, [along]: start, [length]: end - start };
  const before = isFromBefore ? [] : boxes.filter(box => rectsIntersect(box, lane));
  let to = Math.max(start, ...before.map(box => box[along] + box[length])) + AIR;
  if (!isFree(to)) {
    // The phase before ends where this one begins, and stays as it is.
    const line = isFromBefore ? start + 3 * A_LITTLE : end - A_LITTLE;
    makeRoom(page, frameId, id, line, size + (isFromBefore ? AIR : 2 * AIR));
    to = line + AIR;
  }
  const way = { x: 0, y: 0, [along]: to - shapeBounds(plain(page), plain(page).shapes[id]!)[along] };
  moveShapes(page, [id], way.x, way.y);
}
