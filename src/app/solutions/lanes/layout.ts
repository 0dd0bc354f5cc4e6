import { unionRect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes, withContainerMembers } from '../../core/pages/move.ts';
import type { Container, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameLanes, frameSeparators, isVertical, laneSpan, leadOf, titleBarOf } from './chart.ts';
import { TOLERANCE } from './dragged.ts';
import { namesOver } from './phase-names.ts';

/** The least that a lane is across. */
export const LEAST_BREADTH = 0.3;
/** What is left of one without steps when others need its room. */
export const LEAST_EMPTY = 0.5;

/** Whether a chart stands as it was made: as a part of a group, or turned, it is left alone. */
export const isLaidOut = (page: Page, frame: Shape): boolean =>
  [frame, ...frameLanes(page, frame)].every(({ parent, angle }) => parent === undefined && !angle);

const HEADINGS = { h: ['left', 'right'], v: ['top', 'bottom'] } as const;

function headingOf(frame: Shape): Container['heading'] {
  return HEADINGS[isVertical(frame) ? 'v' : 'h'][frame.sol?.flow === 'reverse' ? 1 : 0];
}

/** The box around what stands in a lane. */
export function insideOf(page: Page, lane: Shape): Rect | null {
  const held = lane.cont!.members.flatMap(id => page.shapes[id] ?? []).filter(({ kind }) => kind !== 'line');
  return held.reduce<Rect | null>((all, shape) => unionRect(all, shapeBounds(page, shape)), null);
}

/** What a lane lacks before and behind its shapes to keep the margin that the user chose. */
function lacking(page: Page, frame: Shape, lane: Shape, box: Rect): { before: number; behind: number } {
  const margin = frame.sol?.margin;
  const { across, breadth } = axesOf(frame);
  const inside = insideOf(page, lane);
  if (margin === undefined || !inside) return { before: 0, behind: 0 };
  const before = box[across] + margin - inside[across];
  const behind = inside[across] + inside[breadth] + margin - box[across] - box[breadth];
  return { before: Math.max(0, before), behind: Math.max(0, behind) };
}

/** What a lane that has become the first one lacks between the names of the phases and its shapes. */
function lackingNames(page: Page, frame: Shape, lane: Shape, box: Rect): number {
  const inside = insideOf(page, lane);
  const names = namesOver(page, frame);
  return inside && names > 0 ? Math.max(0, box.y + names - inside.y) : 0;
}

export interface Dragged {
  /** The ids of the lanes in their new order. */
  order?: readonly string[] | undefined;
  /** These lanes stay at the pointer that drags them while the others make room. */
  held?: ReadonlySet<string> | undefined;
}

/**
 * Stacks the lanes of a chart on a draft page edge to edge and fits its separators. The ids of what changes are added to
 * `changed`.
 */
export function layoutCffFrame(
  page: Page,
  { id }: Pick<Shape, 'id'>,
  changed?: Set<string>,
  { order, held }: Dragged = {},
): void {
  const now = plain(page);
  const frame = now.shapes[id];
  if (!frame || !isLaidOut(now, frame)) return;
  const { along, length, across, breadth } = axesOf(frame);
  const box = shapeBounds(now, frame);
  const bar = titleBarOf(frame);
  const span = laneSpan(frame, box);
  const heading = headingOf(frame);
  const lanes = frameLanes(now, frame);
  if (order) lanes.sort((a, b) => order.indexOf(a.id) - order.indexOf(b.id));
  const lead = leadOf(now, frame);
  // Beside lanes that run down the page, older drawings keep room for phases that they don't have.
  const room = lanes[0] ? shapeBounds(now, lanes[0])[across] - box[across] : 0;
  if (lead < bar && !order && Math.abs(room - bar) < TOLERANCE) box[across] += bar;
  let offset = lead;
  for (const lane of lanes) {
    const { margin } = frame.sol!;
    if (lane.cont!.heading !== heading || (margin !== undefined && lane.cont!.margin !== margin)) {
      Object.assign(page.shapes[lane.id]!.cont!, { heading, ...(margin !== undefined && { margin }) });
      changed?.add(lane.id);
    }
    const from = shapeBounds(now, lane);
    const lacks = lacking(now, frame, lane, from);
    const { behind } = lacks;
    const isNewFirst = lane === lanes[0] && Math.abs(from[across] - box[across] - lead) > TOLERANCE;
    const before = Math.max(lacks.before, isNewFirst ? lackingNames(now, frame, lane, from) : 0);
    const place = { ...from, [along]: span.start, [length]: span.length, [across]: box[across] + offset };
    place[breadth] = Math.max(LEAST_BREADTH, from[breadth] + before + behind);
    offset += place[breadth];
    if (held?.has(lane.id)) continue;
    const by = { x: place.x - from.x, y: place.y - from.y };
    by[across] += before;
    if (Math.abs(by.x) >= TOLERANCE || Math.abs(by.y) >= TOLERANCE) {
      moveShapes(page, [lane.id], by.x, by.y);
      for (const moved of withContainerMembers(now, [lane.id])) changed?.add(moved);
    }
    setBox(page, lane.id, place, changed);
  }
  if (lanes.length > 0) box[breadth] = Math.max(offset, lead + 0.5);
  setBox(page, id, box, changed);

  const top = isVertical(frame) ? 0 : bar;
  for (const separator of frameSeparators(now, frame)) {
    const place = shapeBounds(now, separator);
    place[length] = Math.min(place[length], span.length);
    const last = box[along] + box[length] - place[length];
    place[along] = Math.max(isVertical(frame) ? span.start : box[along], Math.min(place[along], last));
    place[across] = box[across] + top;
    place[breadth] = box[breadth] - top;
    setBox(page, separator.id, place, changed);
  }
}
