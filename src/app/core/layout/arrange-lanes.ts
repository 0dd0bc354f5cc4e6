/*
 * Arranges steps in order along the lanes of a swimlane chart, then fits lanes, phases and chart
 * to the result. arrangeInLanes first takes loose texts out of the steps, then lays out a single
 * row, or hands over to arrangeInPhases when the chart has phases, which lays out a row for each.
 * Both get the new middles from rowOf and pass them to putShapes. This code measures on `now`, the
 * page as it was, and writes to `page`, so an earlier move doesn't shift a later measurement.
 */
import { centerOf, inflateRect, pointDistance, rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { moveShapes, withContainerMembers } from '../pages/move.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { alongWith, phasesUnder, stretchTo } from './across-phases.ts';
import { broadenLane } from './broaden-lane.ts';
import { type LayoutGraph, layoutGraph } from './graph.ts';
import { lanePlace } from './in-lanes.ts';
import type { Arranging } from './layout-options.ts';
import { lengthenLane } from './lengthen-lane.ts';
import { laneOf } from './levels.ts';
import { textsOf } from './line-texts.ts';
import { diagramOf } from './make-diagram.ts';
import { BESIDE_LINE, phasesOfChart, placePhases, type StepPlace } from './place-phases.ts';
import { heldOn, putShapes } from './put-shapes.ts';
import { setBox } from './set-box.ts';
import { boxesOf } from './shape-room.ts';

/** Those of some shapes that lie in lanes, by the chart that these belong to. */
export function stepsInLanes(page: Page, ids: readonly string[]): Map<string, string[]> {
  const charts = new Map<string, string[]>();
  for (const id of ids) {
    const lane = laneOf(page, page.shapes[id]!);
    if (!lane) continue;
    // A lane that belongs to no chart is a group of its own, under its own id.
    const chart = lane.memberOf ?? lane.id;
    const steps = charts.get(chart);
    if (steps) steps.push(id);
    else charts.set(chart, [id]);
  }
  return charts;
}

/**
 * The names of start and length along the lanes, then of start and breadth across them. Whatever
 * isn't marked 'v' counts as horizontal.
 */
const sidesOf = ({ sol }: Shape) =>
  sol?.dir === 'v' ? (['y', 'h', 'x', 'w'] as const) : (['x', 'w', 'y', 'h'] as const);

/** Inches from a step to a text that says something of it. */
const NOTE_GAP = 0.5;
/**
 * Stands in when only chosen shapes are arranged: texts among them are then steps like the others.
 */
const NO_NOTES: ReadonlyMap<string, string> = new Map();

/** The texts that stand beside a step in its lane, joined to nothing: they go where it goes. Gives the step of each. */
function notesBeside(page: Page, { nodeIds, edges, leadOut }: LayoutGraph): ReadonlyMap<string, string> {
  const joined = new Set([...leadOut, ...edges.flatMap(({ a, b }) => [a, b])]);
  const boxOf = (id: string) => shapeBounds(page, page.shapes[id]!);
  const isText = ({ beh, master = '' }: Shape) => beh?.isTextBox || master.startsWith('text.');
  const notes = nodeIds.filter(id => !joined.has(id) && isText(page.shapes[id]!));
  return new Map(
    notes.flatMap(id => {
      const at = centerOf(boxOf(id));
      // A text 0.4 inches from a step reaches it; at exactly 0.5 the two only touch, which doesn't
      // count.
      const near = inflateRect(boxOf(id), NOTE_GAP);
      const isBeside = (step: string) =>
        page.shapes[step]!.memberOf === page.shapes[id]!.memberOf && rectsIntersect(near, boxOf(step));
      const away = (step: string) => pointDistance(at, centerOf(boxOf(step)));
      // The step with the nearest middle wins. Candidates come from `joined` alone, so a note
      // can't hang on another note, and a text with no step beside it stays a step itself.
      const [step] = [...joined].filter(isBeside).sort((a, b) => away(a) - away(b));
      return step === undefined ? [] : [[id, step] as const];
    }),
  );
}

/** What joins some steps, with the notes that hang on them. */
function withNotes(page: Page, ids: string[], notes: ReadonlyMap<string, string>): LayoutGraph {
  const graph = layoutGraph(page, ids);
  const hanging = new Map(graph.hanging);
  // With phases, each row holds only some of the steps, so notes of steps in other rows are passed
  // over. The lists are built anew, which leaves those of the graph unchanged.
  for (const [note, step] of notes) if (ids.includes(step)) hanging.set(step, [...(hanging.get(step) ?? []), note]);
  return { ...graph, hanging };
}

/** Steps in their order along their lanes, with the middle of each on the page. */
interface Row {
  /**
   * The entries of `boxes` and `to` have the same order as the `nodeIds` of this graph.
   */
  graph: LayoutGraph;
  boxes: readonly Rect[];
  to: Point[];
}

/** Whether a step also stands over another lane than its own, such as one that several departments do together. */
function isOverLanes(page: Page, id: string, home: Shape): boolean {
  const [, , side, breadth] = sidesOf(home);
  const box = shapeBounds(page, page.shapes[id]!);
  return (page.shapes[home.memberOf ?? '']?.cont?.members ?? []).some(other => {
    const lane = page.shapes[other];
    if (!lane || lane === home || lane.sol?.cff !== 'lane') return false;
    const room = shapeBounds(page, lane);
    // Overlap across the lanes, negative when they are apart. In a lane 2 inches broad a step must
    // reach in by more than 1.
    const part = Math.min(box[side] + box[breadth], room[side] + room[breadth]) - Math.max(box[side], room[side]);
    return part > room[breadth] / 2;
  });
}

/** Puts steps in order along their lanes, from where the first of them stands or from a given place. */
function rowOf(doc: Doc, now: Page, graph: LayoutGraph, options: Arranging, from?: number): Row {
  const boxes = boxesOf(doc, now, graph, false);
  // Needs at least one step, and each must lie in a lane; the lane of the first gives the
  // direction for all.
  const homes = graph.nodeIds.map(id => laneOf(now, now.shapes[id]!)!);
  const [at, size, side, breadth] = sidesOf(homes[0]!);
  const isHorizontal = at === 'x';
  const bands = new Map(
    homes.map(home => {
      const box = shapeBounds(now, home);
      return [home, { middle: centerOf(box)[side], breadth: box[breadth] }];
    }),
  );
  const flow = { isHorizontal, isReversed: false };
  const diagram = diagramOf(boxes, graph, flow, options, textsOf(doc, now, graph));
  // In these places y runs along the lanes and x across them, whichever way the lanes lie; only
  // the returned points are turned to the page.
  const places = lanePlace(
    diagram,
    homes.map(home => bands.get(home)!),
  );
  const wide = graph.nodeIds.map((id, i) => isOverLanes(now, id, homes[i]!));
  for (const [i, isWide] of wide.entries()) {
    if (!isWide) continue;
    // What stands over several lanes has a row of its own.
    const from = places[i]!.y - 1e-6;
    // Steps level with the wide one or behind it make room. If it is at 3, is 1 long and the rank
    // gap is 0.5, another at 3 goes to 4.5 and one at 2 stays.
    for (const [j, place] of places.entries())
      if (j !== i && place.y > from) place.y += boxes[i]![size] + options.rankGap;
    // Across the lanes it keeps its present middle, as the middle of its own lane would pull it
    // off the others.
    places[i]!.x = centerOf(boxes[i]!)[side];
  }
  const held = heldOn(at, now, graph.nodeIds);
  // A held step comes before a given start: with its middle at 7 and its place at 2, the row
  // starts at 5, so that it lands on 7 again.
  const start =
    held < 0 ? (from ?? Math.min(...boxes.map(box => box[at]))) : centerOf(boxes[held]!)[at] - places[held]!.y;
  return { graph, boxes, to: places.map(({ x, y }) => (isHorizontal ? { x: start + y, y: x } : { x, y: start + y })) };
}

/** Puts steps in order along their lanes, which get longer where they have to; says whether one moved. */
export function arrangeInLanes(doc: Doc, page: Page, now: Page, all: LayoutGraph, options: Arranging): boolean {
  const notes = options.ids?.length ? NO_NOTES : notesBeside(now, all);
  const graph = withNotes(
    now,
    all.nodeIds.filter(id => !notes.has(id)),
    notes,
  );
  const homes = new Set(graph.nodeIds.map(id => laneOf(now, now.shapes[id]!)!));
  const [first] = homes;
  const chart = now.shapes[first!.memberOf ?? ''];
  const phases = chart ? phasesOfChart(now, chart) : [];
  let hasMoved = false;
  if (chart && phases.length > 0) hasMoved = arrangeInPhases(doc, page, now, graph, notes, options, chart, phases);
  else {
    const { boxes, to } = rowOf(doc, now, graph, options);
    hasMoved = putShapes(page, now, graph, boxes, to);
    const [at, size] = sidesOf(first!);
    const end = Math.max(...to.map((middle, i) => middle[at] + boxes[i]![size] / 2));
    for (const { id } of homes) lengthenLane(page, id, end);
  }
  // Found by where steps stood before the move. The index fits `nodeIds` because `map` keeps one
  // lane for each step, repeated ones too.
  const wide = new Set(
    graph.nodeIds
      .map(id => laneOf(now, now.shapes[id]!)!)
      .filter((home, i) => isOverLanes(now, graph.nodeIds[i]!, home)),
  );
  for (const home of homes) if (!wide.has(home)) broadenLane(page, home.id);
  return hasMoved;
}

/** The same phase after phase: each keeps its steps, and all that lies beside them moves on with it. */
function arrangeInPhases(
  doc: Doc,
  page: Page,
  now: Page,
  { nodeIds }: LayoutGraph,
  notes: ReadonlyMap<string, string>,
  options: Arranging,
  chart: Shape,
  phases: readonly Shape[],
): boolean {
  const [at, size] = sidesOf(chart);
  const spanOf = (id: string) => {
    const { [at]: start, [size]: length } = shapeBounds(now, now.shapes[id]!);
    return { start, end: start + length };
  };
  const lanes = (chart.cont?.members ?? []).filter(id => now.shapes[id]?.sol?.cff === 'lane');
  const whole = spanOf(chart.id);
  // In a reversed chart the heading takes up the far end, so it is left out of the parts here and
  // added again when the boxes are set.
  const heading = chart.sol?.flow === 'reverse' ? (now.shapes[lanes[0] ?? '']?.cont?.headingSize ?? 0) : 0;
  const parts = partsOf(
    phases.map(({ id }) => ({ id, ...spanOf(id) })),
    whole.end - heading,
  );
  // The last part that starts at or before the middle of a shape. With starts at 0, 4 and 10, a
  // middle at 4 gives part 1, and one before 0 still gives part 0.
  const partAt = (id: string) => {
    const { start, end } = spanOf(id);
    return Math.max(
      0,
      parts.findLastIndex(part => part.start <= (start + end) / 2),
    );
  };

  const spans = phases.map(({ id }) => spanOf(id));
  const isAcross = (id: string) => phasesUnder(now.shapes[id]!, spanOf(id), spans).length > 1;
  const isChosen = (options.ids?.length ?? 0) > 0;
  const air = isChosen ? BESIDE_LINE : Math.max(BESIDE_LINE, options.rankGap / 2);
  // One entry for each part, undefined where it has no steps, so that `rows`, `parts` and `placed`
  // share their indexes.
  const rows = parts.map(({ start }, i): Row | undefined => {
    const ids = nodeIds.filter(id => partAt(id) === i && !isAcross(id));
    if (ids.length === 0) return undefined;
    return rowOf(doc, now, withNotes(now, ids, notes), options, i > 0 && !isChosen ? start + air : undefined);
  });
  const arranged = withContainerMembers(
    now,
    nodeIds.filter(id => !isAcross(id)),
  );
  // Notes move with their steps, so they must not count among the things beside them and be moved
  // twice.
  for (const row of rows)
    for (const lines of row?.graph.hanging.values() ?? []) for (const id of lines) arranged.add(id);
  const others = lanes
    .flatMap(id => now.shapes[id]!.cont?.members ?? [])
    .filter(id => now.shapes[id] && !now.shapes[id].conn?.begin && !now.shapes[id].conn?.end && !arranged.has(id));
  // Shapes over several phases, steps included, get no place in a part; they are stretched at the
  // end.
  const across = others.filter(isAcross);
  const beside = others.filter(id => !isAcross(id));
  const placed = placePhases(
    parts.map(({ start, end }, i) => {
      const row = rows[i];
      const steps = (row?.to ?? []).map((middle, j): StepPlace => {
        const half = row!.boxes[j]![size] / 2;
        return { id: row!.graph.nodeIds[j]!, start: middle[at] - half, end: middle[at] + half, air };
      });
      const left = beside.filter(id => partAt(id) === i).map(id => ({ id, ...spanOf(id) }));
      return { start, end, steps: [...steps, ...left] };
    }),
  );

  let hasMoved = false;
  for (const [i, row] of rows.entries()) {
    const { steps } = placed[i]!;
    if (row) {
      const { graph, boxes, to } = row;
      // placePhases gives the start of each step, putShapes wants middles: a step 2 long that
      // starts at 5 has its middle at 6. The place across the lanes stays as rowOf gave it.
      const middles = to.map((middle, j) => ({
        ...middle,
        [at]: steps.get(graph.nodeIds[j]!)! + boxes[j]![size] / 2,
      }));
      if (putShapes(page, now, graph, boxes, middles)) hasMoved = true;
    }
    for (const id of beside) {
      // Only the part that holds the shape knows its id, so in the others it moves by 0.
      const by = steps.has(id) ? steps.get(id)! - spanOf(id).start : 0;
      moveShapes(page, [id], at === 'x' ? by : 0, at === 'y' ? by : 0);
    }
    const { id } = parts[i]!;
    const { start, end } = placed[i]!;
    if (id !== undefined) setBox(page, id, { ...shapeBounds(now, now.shapes[id]!), [at]: start, [size]: end - start });
  }
  // Start and end move with their own parts: when the second of the parts 0–4 and 4–10 moves to 6,
  // a shape from 2 to 7 then reaches from 2 to 9.
  const to = alongWith(parts, placed);
  for (const id of across) {
    const { start, end } = spanOf(id);
    stretchTo(page, id, at, { start: to(start), end: to(end, true) });
  }
  // Free room behind the last phase is there to be taken.
  const last = placed.at(-1)!;
  // With nothing in the last part, the old end at 15 stays if the phases now reach 12, but moves
  // to 17 if they reach that far.
  const end = last.steps.size > 0 ? last.end : Math.max(last.start, parts.at(-1)!.end);
  for (const id of [chart.id, ...lanes]) {
    const box = shapeBounds(now, now.shapes[id]!);
    setBox(page, id, { ...box, [size]: end + heading - box[at] });
  }
  return hasMoved;
}

/**
 * A stretch along the lanes, in the coordinates of the page.
 */
interface Part {
  /** The separator; nothing for what lies between two phases, or behind the last one. */
  id?: string;
  start: number;
  end: number;
}

/** The phases of a chart with what is between them and behind them up to its end. */
function partsOf(phases: readonly Required<Part>[], end: number): Part[] {
  // Phases must come in order, at least one of them, as each is compared only with the part before
  // it. Phases 0–4 and 5–9 in a chart up to 12 give 0–4, 4–5, 5–9 and 9–12.
  const parts: Part[] = [];
  for (const phase of phases) {
    const before = parts.at(-1);
    if (before && phase.start - before.end > 1e-6) parts.push({ start: before.end, end: phase.start });
    parts.push(phase);
  }
  const { end: last } = phases.at(-1)!;
  // The part behind the last phase is always there, with length 0 when that phase reaches the end
  // or beyond.
  return [...parts, { start: last, end: Math.max(last, end) }];
}
