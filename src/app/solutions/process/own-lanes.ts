import { centerOf, pointInRect, rectsIntersect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameLanes, frameOf, isLane, isVertical } from '../lanes/chart.ts';
import { lineOf } from '../lanes/lane-data.ts';
import { layoutCffFrame } from '../lanes/layout.ts';
import { addCffFrame, dressLike, HEADING, TITLE_BAR } from '../lanes/new-chart.ts';
import { namesOver } from '../lanes/phase-names.ts';

/** Inches between the edges of a lane and what fills it, and between its ends and its steps. */
const AIR = 0.1;
const BESIDE = 0.4;
/** The least between a chart and the edges of its page. */
const MARGIN = 0.5;

/** The lanes of a chart that some steps lie in, with those between them. */
export interface Homes {
  frame: Shape;
  lanes: readonly Shape[];
  /** The lane of each step, by its id. */
  of: ReadonlyMap<string, Shape>;
}

/** The lanes that some shapes of a plain page lie in; nothing when they have none, are in several charts or hold lanes themselves. */
export function homesOf(page: Page, ids: readonly string[]): Homes | undefined {
  const steps = ids.filter(
    id => page.shapes[id]!.kind !== 'line' && isLane(page.shapes[page.shapes[id]!.memberOf ?? '']),
  );
  const frames = new Set(steps.map(id => frameOf(page, page.shapes[id])));
  const [frame] = frames;
  if (!frame || frames.size > 1 || ids.some(id => page.shapes[id]!.sol?.cff)) return undefined;
  const all = frameLanes(page, frame);
  const of = new Map(
    steps.flatMap(id => all.filter(lane => lane.id === page.shapes[id]!.memberOf).map(lane => [id, lane])),
  );
  const places = [...of.values()].map(lane => all.indexOf(lane));
  if (places.length === 0) return undefined;
  return { frame, lanes: all.slice(Math.min(...places), Math.max(...places) + 1), of };
}

/** Draws the lanes that steps had under them on the draft page to which they came. `now` is the page that they come from. */
export function bringLanes(doc: Doc, now: Page, page: Page, { frame, lanes, of }: Homes, title: string): void {
  const { along, length, across, breadth } = axesOf(frame);
  const here = plain(page);
  // A page that was added in the same edit isn't noted as it was.
  const tops = [...here.root];
  const [step] = of.keys();
  const moved = shapeBounds(here, here.shapes[step!]!)[across] - shapeBounds(now, now.shapes[step!]!)[across];
  const all = boundsOfIds(here, here.root)!;
  const start = all[along] - BESIDE - HEADING;
  const from = { ...all, [along]: start, [across]: shapeBounds(now, lanes[0]!)[across] + moved };
  const chart = addCffFrame(doc, page, {
    x: from.x,
    y: from.y - TITLE_BAR,
    w: all[along] + all[length] + BESIDE - start + (along === 'y' ? TITLE_BAR : 0),
    laneH: 1,
    lanes: lanes.map(lineOf),
    dir: isVertical(frame) ? 'v' : 'h',
    title,
  });
  const ids = new Map(lanes.map((lane, i) => [lane.id, chart.lanes[i]!.id]));
  for (const lane of lanes) {
    const id = ids.get(lane.id)!;
    dressLike(page.shapes[id]!, lane);
    const box = shapeBounds(now, lane);
    setBox(page, id, {
      ...shapeBounds(page, page.shapes[id]!),
      [across]: box[across] + moved,
      [breadth]: box[breadth],
    });
  }
  layoutCffFrame(page, chart.frame);
  const placed = plain(page);
  for (const id of tops) {
    const shape = placed.shapes[id]!;
    // What came with its container stays in that.
    if (shape.kind === 'line' || placed.shapes[shape.memberOf ?? '']) continue;
    const under = [...ids.values()].find(lane =>
      pointInRect(shapeBounds(placed, placed.shapes[lane]!), centerOf(shapeBounds(placed, shape))),
    );
    const home = ids.get(of.get(id)?.id ?? '') ?? under;
    if (home) setContainer(page, id, home);
  }
  const { x, y } = shapeBounds(placed, placed.shapes[chart.frame.id]!);
  moveShapes(page, placed.root, Math.max(0, MARGIN - x), Math.max(0, MARGIN - y), { withMembers: false });
}

/**
 * The step that stands for others on a draft page is as high as their lanes together; where something else is in the way, it
 * names them. `now` is the page with the others, which are `moved`.
 */
export function standInLanes(
  page: Page,
  now: Page,
  { frame, lanes, of }: Homes,
  id: string,
  moved: ReadonlySet<string>,
): void {
  const own = lanes.filter(lane => [...of.values()].includes(lane));
  if (own.length < 2) return;
  const { across, breadth } = axesOf(frame);
  const [first, last] = [lanes[0]!, lanes.at(-1)!];
  const from = shapeBounds(now, first)[across] + namesOver(now, frame, first) + AIR;
  const to = shapeBounds(now, last)[across] + shapeBounds(now, last)[breadth] - AIR;
  const box = { ...shapeBounds(page, page.shapes[id]!), [across]: from, [breadth]: to - from };
  const isInWay = now.root.some(other => {
    const shape = now.shapes[other]!;
    if (shape.kind === 'line' || shape.sol?.cff || moved.has(topAncestor(now, other))) return false;
    return rectsIntersect(shapeBounds(now, shape), box);
  });
  if (!isInWay) setBox(page, id, box);
  else page.shapes[id]!.text = textOf(`${plainTextOf(plain(page).shapes[id]!)}\n${own.map(lineOf).join(', ')}`);
}
