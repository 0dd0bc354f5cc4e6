import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import {
  ACROSS_PAGE,
  type Axes,
  DOWN_PAGE,
  frameLanes,
  frameSeparators,
  headingSize,
  isVertical,
  laneSpan,
  titleBarOf,
} from './chart.ts';
import { AIR } from './land.ts';
import { insideOf } from './layout.ts';
import { HEADING, laneMaster, separatorMaster } from './new-chart.ts';
import { PHASE_NAMES } from './phase-names.ts';
import { spreadSteps } from './spread-steps.ts';

/**
 * Makes the rows of a chart on a draft page columns, or its columns rows; `now` is the plain page. What lies in a lane
 * stays as far from its beginning and from its edge, but for steps that would lie on each other.
 */
export function turnChart(page: Page, now: Page, frame: Shape): void {
  const isDown = !isVertical(frame);
  const dir = isDown ? 'v' : 'h';
  const from = shapeBounds(now, frame);
  const bar = titleBarOf(frame);
  const phases = frameSeparators(now, frame);
  // Only beside phases do columns begin as far from the edge of their chart as rows do below its title.
  const aside = phases.length > 0 ? 0 : isDown ? -bar : bar;
  const box: Rect = isDown
    ? { x: from.x, y: from.y, w: from.h + aside, h: from.w }
    : { x: from.x, y: from.y, w: from.h, h: from.w + aside };
  page.shapes[frame.id]!.sol!.dir = dir;
  // Columns have less room behind their headings than rows: the title bar lies before these.
  const length = isDown ? from.w : from.h;
  const roomBehind = (heading: number, top: number): readonly [start: number, size: number] => {
    const start = top + (frame.sol?.flow === 'reverse' ? 0 : heading);
    return [start, Math.max(0.1, length - top - heading)];
  };
  const [was, wasLong] = roomBehind(headingSize(now, frame), isDown ? 0 : bar);
  const [is, isLong] = roomBehind(HEADING, isDown ? bar : 0);
  const scaled = (along: number) => is + ((along - was) * isLong) / wasLong;
  const steps = frameLanes(now, frame)
    .flatMap(({ cont }) => cont!.members.flatMap(id => now.shapes[id] ?? []))
    .filter(({ kind }) => kind !== 'line')
    .map(shape => shapeBounds(now, shape));
  const further = spreadSteps(
    steps.map(({ x, y, w, h }) => {
      const middle = { x: x + w / 2, y: y + h / 2 };
      const place = isDown
        ? { at: scaled(middle.x - from.x), across: middle.y, length: h, breadth: w }
        : { at: scaled(middle.y - from.y), across: middle.x, length: w, breadth: h };
      return { ...place, was: { middle, w, h } };
    }),
  );
  const run = (along: number) => scaled(along) + further(scaled(along));
  box[isDown ? 'h' : 'w'] += further(Infinity);
  setBox(page, frame.id, box);
  /** A place in the chart after it was turned. */
  const turned = ({ x, y }: Point): Point =>
    isDown
      ? { x: box.x + y - from.y + aside, y: box.y + run(x - from.x) }
      : { x: box.x + run(y - from.y), y: box.y + x - from.x + aside };

  const span = laneSpan({ ...frame, sol: { ...frame.sol, dir } }, box);
  // The names of phases take room from the first row, but from no column: steps keep to the middle of what is left.
  const names = phases.some(({ hidden }) => !hidden) ? PHASE_NAMES : 0;
  for (const [i, lane] of frameLanes(now, frame).entries()) {
    const moved = i === 0 ? names / (isDown ? -2 : 2) : 0;
    const { x, y, w, h } = shapeBounds(now, lane);
    const held = lane.cont!.members.flatMap(id => now.shapes[id] ?? []).filter(({ kind }) => kind !== 'line');
    for (const shape of held) {
      const { x, y, w, h } = shapeBounds(now, shape);
      const middle = { x: x + w / 2, y: y + h / 2 };
      const to = turned(middle);
      to[isDown ? 'x' : 'y'] += moved;
      moveShapes(page, [shape.id], to.x - middle.x, to.y - middle.y);
    }
    const place = isDown
      ? { x: box.x + y - from.y + aside, y: span.start, w: h, h: span.length }
      : { x: span.start, y: box.y + x - from.x + aside, w: span.length, h: w };
    setBox(page, lane.id, holding(place, insideOf(plain(page), lane), isDown ? DOWN_PAGE : ACROSS_PAGE));
    page.shapes[lane.id]!.cont!.headingSize = HEADING;
    become(page, lane, laneMaster(isDown).id, dir);
    const { style } = lane;
    const direction = isDown ? 'horizontal' : 'vertical';
    page.shapes[lane.id]!.style = { ...style, block: { ...style?.block, direction } };
  }
  for (const separator of phases) {
    const { x, y, w, h } = shapeBounds(now, separator);
    const [near, far] = [turned({ x, y }), turned({ x: x + w, y: y + h })];
    setBox(page, separator.id, { ...near, w: far.x - near.x, h: far.y - near.y });
    become(page, separator, separatorMaster(isDown).id, dir);
  }
}

/** The place of a lane, broader where what it holds would stand out of it; the lanes are stacked anew later. */
function holding(place: Rect, inside: Rect | null, { across, breadth }: Axes): Rect {
  const lack = (by: number) => (by > 1e-6 ? by + AIR : 0);
  const before = inside ? lack(place[across] - inside[across]) : 0;
  const behind = inside ? lack(inside[across] + inside[breadth] - place[across] - place[breadth]) : 0;
  return { ...place, [across]: place[across] - before, [breadth]: place[breadth] + before + behind };
}

/** Makes a lane or a phase of a draft page one that runs the other way. */
export function become(page: Page, { id, geom }: Shape, master: string, dir: 'h' | 'v'): void {
  const shape = page.shapes[id]!;
  shape.master = master;
  shape.sol!.dir = dir;
  if (geom) delete shape.geom;
}
