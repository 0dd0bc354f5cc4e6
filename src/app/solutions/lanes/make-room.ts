import { alongWith } from '../../core/layout/across-phases.ts';
import { BESIDE_LINE, placePhases, type StepPlace } from '../../core/layout/place-phases.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { slots } from '../../core/slots.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { acrossPhases, stretchAcross } from './across.ts';
import { axesOf, frameOf, frameSeparators, isFrame, isLane } from './chart.ts';
import { isSame } from './dragged.ts';
import { AIR } from './land.ts';
import { layoutCffFrame } from './layout.ts';
import { namesOver } from './phase-names.ts';

/**
 * A step between two others that stand in a column, in one lane or in several, keeps clear of both within its own lane. What
 * stands lower there moves on with the row of the next one, and the lane gets broader when it must.
 */
slots.roomAcrossLanes = (page, step, before, after, gaps) => {
  const now = plain(page);
  const lane = now.shapes[now.shapes[step]!.memberOf ?? ''];
  if (!isLane(lane) || lane.angle) return;
  const { across, breadth } = axesOf(lane);
  const boxOf = (id: string) => shapeBounds(now, now.shapes[id]!);
  const endOf = (box: Rect) => box[across] + box[breadth];
  const isForth = boxOf(before)[across] <= boxOf(after)[across];
  const [upper, lower] = isForth ? [before, after] : [after, before];
  const [above, below] = isForth ? gaps : [gaps[1], gaps[0]];
  if (endOf(boxOf(upper)) > boxOf(lower)[across]) return;
  const isHere = (id: string) => now.shapes[id]!.memberOf === lane.id;
  const [own, room, next] = [boxOf(step), shapeBounds(now, lane), boxOf(lower)];
  const frame = frameOf(now, lane);
  const names = isFrame(frame) ? namesOver(now, frame, lane) : 0;
  const start = isHere(upper) ? endOf(boxOf(upper)) + above : room[across] + names + AIR;
  const end = isHere(lower) ? next[across] - below : endOf(room) - AIR;
  const missing = Math.max(0, own[breadth] - (end - start));
  const to = Math.max(start, Math.min(own[across], end + missing - own[breadth]));
  const move = (ids: string[], by: number) => moveShapes(page, ids, across === 'x' ? by : 0, across === 'y' ? by : 0);
  move([step], to - own[across]);
  if (isSame(missing, 0)) return;
  let growth = missing;
  if (isHere(lower)) {
    const others = lane.cont.members.filter(id => now.shapes[id] && id !== step && id !== upper);
    const further = others.filter(id => endOf(boxOf(id)) > next[across] + AIR);
    move(further, missing);
    growth = Math.max(...further.map(id => endOf(boxOf(id)))) + missing + AIR - endOf(room);
  }
  if (growth <= 0) return;
  setBox(page, lane.id, { ...room, [breadth]: room[breadth] + growth });
  // What stands in the next lanes is out of the way before anybody looks what the step covers.
  if (isFrame(frame)) layoutCffFrame(page, frame);
};

/**
 * Steps that moved on along the lanes of a chart stay in their phases, which get longer. `before` is the plain page with the
 * new step where it was let go, and all others where they were.
 */
slots.roomInPhases = (page, before, step) => {
  const frame = frameOf(before, before.shapes[step]);
  const phases = frame ? frameSeparators(before, frame) : [];
  if (!frame || phases.length === 0) return;
  const { along, length } = axesOf(frame);
  const now = plain(page);
  const spanOf = (page: Page, id: string) => {
    const { [along]: start, [length]: size } = shapeBounds(page, page.shapes[id]!);
    return { start, end: start + size, middle: start + size / 2 };
  };
  const across = new Map([...acrossPhases(before, frame)].filter(([id]) => id !== step));
  const held = before.root.filter(id => {
    const shape = before.shapes[id]!;
    return shape.kind !== 'line' && !across.has(id) && !shape.sol?.cff && frameOf(before, shape) === frame;
  });
  const isIn = (id: string, phase: { start: number; end: number }) => {
    const { middle } = spanOf(before, id);
    return phase.start <= middle && middle < phase.end;
  };
  const parts = phases.map(phase => spanOf(before, phase.id));
  const home = parts.find(phase => isIn(step, phase));
  /** How far the new step still goes, to stand behind the line of its phase, and what moved on with it. */
  const further = home ? Math.max(0, home.start + BESIDE_LINE - spanOf(now, step).start) : 0;
  const placed = placePhases(
    parts.map(phase => ({
      ...phase,
      steps: held
        .filter(id => isIn(id, phase))
        .map((id): StepPlace => {
          const [was, is] = [spanOf(before, id), spanOf(now, id)];
          const hasMoved = id === step || !isSame(was.start, is.start);
          const first = id === step ? is.start + further : was.start;
          const place = { id, start: first, end: first + is.end - is.start, least: is.start };
          return hasMoved ? { ...place, least: is.start + further, air: BESIDE_LINE } : place;
        }),
    })),
  );
  for (const [i, { start, end, steps }] of placed.entries()) {
    for (const [id, at] of steps) {
      const by = at - spanOf(now, id).start;
      if (!isSame(by, 0)) moveShapes(page, [id], along === 'x' ? by : 0, along === 'y' ? by : 0);
    }
    const { id } = phases[i]!;
    setBox(page, id, { ...shapeBounds(before, before.shapes[id]!), [along]: start, [length]: end - start });
  }
  stretchAcross(page, frame, across, alongWith(parts, placed));
  const box = shapeBounds(before, frame);
  setBox(page, frame.id, { ...box, [length]: box[length] + placed.at(-1)!.end - parts.at(-1)!.end });
  layoutCffFrame(page, frame);
};
