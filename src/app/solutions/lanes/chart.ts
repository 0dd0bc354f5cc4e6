import { pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { phasesOfChart } from '../../core/layout/place-phases.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { addReference } from '../../core/registries/references.ts';
import { companionRules, dropRules, uprightRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Inches that a chart keeps between the edges of its lanes and their shapes. */
    margin?: number;
  }
}

addReference({ at: 'sol.frame' });

type Holder = Shape & Required<Pick<Shape, 'cont' | 'sol'>>;

export const isFrame = (shape: Shape | undefined): shape is Holder =>
  shape?.sol?.cff === 'frame' && shape.cont !== undefined;
export const isLane = (shape: Shape | undefined): shape is Holder =>
  shape?.sol?.cff === 'lane' && shape.cont !== undefined;
export const isSeparator = (shape: Shape | undefined): boolean => shape?.sol?.cff === 'phase';

/** The id of the chart that a separator belongs to. */
const chartNamedBy = ({ sol }: Shape): string | undefined => (typeof sol?.frame === 'string' ? sol.frame : undefined);

/** Pools of business processes look like lanes, and stand well by themselves. */
export const standsAlone = ({ master }: Shape): boolean => master === 'bpmn.pool';

/** Lanes belong to frames only, separators to no container, and frames hold nothing but lanes and lie in none. */
dropRules.push((_, container, shape) => {
  if (isSeparator(shape)) return false;
  if (isLane(shape)) {
    if (isFrame(container)) return true;
    return standsAlone(shape) && !container.memberOf ? undefined : false;
  }
  return isFrame(container) || (isFrame(shape) && isLane(container)) ? false : undefined;
});

/** The separators go where their chart goes. */
companionRules.push((page, shape) => (isFrame(shape) ? frameSeparators(plain(page), shape).map(({ id }) => id) : []));

// "Orientation" makes columns of rows, in place of a turn. What another program has turned can be put upright.
uprightRules.push(({ sol, angle }) => sol?.cff !== undefined && !angle);

/** The sides of a chart: "along" is the way that its lanes run, "across" the way that they are stacked. */
export interface Axes {
  along: 'x' | 'y';
  length: 'w' | 'h';
  across: 'x' | 'y';
  breadth: 'w' | 'h';
}

export const ACROSS_PAGE: Axes = { along: 'x', length: 'w', across: 'y', breadth: 'h' };
export const DOWN_PAGE: Axes = { along: 'y', length: 'h', across: 'x', breadth: 'w' };

export const isVertical = ({ sol }: Shape): boolean => sol?.dir === 'v';
export const axesOf = (shape: Shape): Axes => (isVertical(shape) ? DOWN_PAGE : ACROSS_PAGE);

/** Height of the title bar of a chart. */
export const titleBarOf = ({ sol }: Shape): number => sol?.titleBar ?? 0.4;

/**
 * What lies beside the lanes of a chart, before the first one: its title, or the names of the phases beside lanes that run
 * down the page.
 */
export const leadOf = (page: Page, frame: Shape): number =>
  isVertical(frame) && frameSeparators(page, frame).length === 0 ? 0 : titleBarOf(frame);

/** Where the lanes of a chart begin along their way, and how long they are. */
export function laneSpan(frame: Shape, box: Rect): { start: number; length: number } {
  const { along, length } = axesOf(frame);
  // The title bar always runs across the page.
  const bar = isVertical(frame) ? titleBarOf(frame) : 0;
  return { start: box[along] + bar, length: Math.max(0.1, box[length] - bar) };
}

/** Across the headings of a chart's lanes. */
export const headingSize = (page: Page, frame: Shape): number => frameLanes(page, frame)[0]?.cont?.headingSize ?? 0.4;

/** Where the phases of a chart may lie along its lanes: not on the headings, if these come last. */
export function phaseSpan(page: Page, frame: Shape, box: Rect): { start: number; length: number } {
  const { start, length } = laneSpan(frame, box);
  const heading = frame.sol?.flow === 'reverse' ? headingSize(page, frame) : 0;
  return { start, length: Math.max(0.1, length - heading) };
}

const byMiddle = (page: Page, axis: 'x' | 'y', size: 'w' | 'h') => {
  const middle = (shape: Shape) => {
    const box = shapeBounds(page, shape);
    return box[axis] + box[size] / 2;
  };
  return (a: Shape, b: Shape) => middle(a) - middle(b);
};

/** The lanes of a chart in their order. */
export function frameLanes(page: Page, frame: Shape): Shape[] {
  const { across, breadth } = axesOf(frame);
  const members = frame.cont?.members ?? [];
  return members
    .flatMap(id => page.shapes[id] ?? [])
    .filter(isLane)
    .sort(byMiddle(page, across, breadth));
}

/** The separators of a chart in their order. */
export const frameSeparators = (page: Page, frame: Shape): Shape[] => phasesOfChart(page, frame);

/** What the lanes of a chart hold between two places along them, by its middle. */
export function heldBetween(page: Page, frame: Shape, from: number, to: number): string[] {
  const { along, length } = axesOf(frame);
  return frameLanes(page, frame).flatMap(({ cont }) =>
    cont!.members.filter(id => {
      const box = page.shapes[id] && shapeBounds(page, page.shapes[id]);
      const middle = box ? box[along] + box[length] / 2 : Infinity;
      return from <= middle && middle < to;
    }),
  );
}

/** The chart that a shape is, is a part of or lies in. */
export function frameOf(page: Page, shape: Shape | undefined): Shape | undefined {
  if (!shape || isFrame(shape)) return shape;
  const home = page.shapes[(isSeparator(shape) ? chartNamedBy(shape) : shape.memberOf) ?? ''];
  if (isFrame(home)) return home;
  const outer = isLane(home) ? page.shapes[home.memberOf ?? ''] : undefined;
  return isFrame(outer) ? outer : undefined;
}

/** The chart that commands work on: the one of the selection, else the first of the page. */
export function targetFrame(page: Page): Shape | undefined {
  const selected = store.primary && frameOf(page, page.shapes[store.primary.id]);
  if (selected) return selected;
  const first = page.root.find(id => isFrame(page.shapes[id]) && takesPart(page, page.shapes[id]));
  return first === undefined ? undefined : page.shapes[first];
}

/** How far beside a chart something may be dropped to join it. */
const REACH = 0.3;
/** A chart of its own would need this room beside another one, for its title bar. */
const OWN_ROOM = 0.4;

const frontmost = (page: Page, isMeant: (frame: Shape) => boolean): Shape | undefined =>
  page.shapes[page.root.findLast(id => isFrame(page.shapes[id]) && isMeant(page.shapes[id])) ?? ''];

/** The frontmost chart at a page point. */
export const frameAt = (page: Page, point: Point): Shape | undefined =>
  frontmost(page, frame => pointInRect(shapeBounds(page, frame), point, REACH));

/** The frontmost chart that leaves a lane no room for a chart of its own, if its lanes run the same way. */
export const frameTouched = (page: Page, lane: Shape): Shape | undefined =>
  frontmost(
    page,
    frame =>
      isVertical(frame) === isVertical(lane) &&
      rectsIntersect(shapeBounds(page, frame), shapeBounds(page, lane), OWN_ROOM),
  );
