import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { uniqueShapeName } from '../../core/model/shape-name.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Master, Page, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { axesOf, frameLanes, isVertical, laneSpan, leadOf } from './chart.ts';
import { layoutCffFrame } from './layout.ts';

export const TITLE_BAR = 0.4;
export const LANE_BREADTH = 1.5;
/** Across the heading of a lane. */
export const HEADING = 0.4;

export interface CffSpec {
  /** The top-left corner. */
  x: number;
  y: number;
  /** Along the lanes. */
  w: number;
  /** Across one lane. */
  laneH: number;
  /** The names of the lanes. */
  lanes: readonly string[];
  dir?: 'h' | 'v';
  title?: string;
}

export const laneMaster = (isDown: boolean): Master => builtinMaster(isDown ? 'cff.swimlaneV' : 'cff.swimlane')!;
export const separatorMaster = (isDown: boolean): Master => builtinMaster(isDown ? 'cff.separatorV' : 'cff.separator')!;

/** A frame without lanes at a place of a draft page; not in the page's order yet. */
function newFrame(doc: Doc, page: Page, box: Rect, dir: 'h' | 'v', title = 'Title'): Shape {
  const id = nextShapeId(doc);
  const frame: Shape = {
    id,
    kind: 'shape',
    name: uniqueShapeName(page, 'CFF Container', id),
    x: box.x + box.w / 2,
    y: box.y + box.h / 2,
    w: box.w,
    h: box.h,
    geom: { t: 'gen', g: 'cffFrame' },
    sol: { cff: 'frame', dir, titleBar: TITLE_BAR },
    cont: { kind: 'cff', members: [], heading: 'top', headingSize: TITLE_BAR, margin: 0, autoResize: 'none' },
    text: textOf(title),
    quick: { c: 0, s: 3 },
    style: { char: { size: 14, bold: true }, para: { align: 'center' } },
    prot: { delete: false },
  };
  page.shapes[id] = frame;
  return page.shapes[id]!;
}

function addSolution(doc: Doc): void {
  if (!doc.solutions.includes('cff')) doc.solutions.push('cff');
}

/** Puts lanes into a frame, lowest of all on a draft page. */
function furnish(page: Page, frame: Shape, lanes: readonly Shape[]): void {
  const own = new Set([frame.id, ...lanes.map(({ id }) => id)]);
  page.root = [...own, ...page.root.filter(id => !own.has(id))];
  for (const { id } of lanes) setContainer(page, id, frame.id);
  layoutCffFrame(page, frame);
}

/** Adds a cross-functional flowchart to a draft page, behind all that is there. */
export function addCffFrame(doc: Doc, page: Page, spec: CffSpec): { frame: Shape; lanes: Shape[] } {
  const { x, y, w, laneH, lanes: names, dir = 'h', title } = spec;
  const isDown = dir === 'v';
  // What runs down the page has its title above the headings of the lanes.
  const lead = isDown ? 0 : TITLE_BAR;
  const breadth = lead + laneH * names.length;
  const frame = newFrame(doc, page, isDown ? { x, y, w: breadth, h: w } : { x, y, w, h: breadth }, dir, title);
  const lanes = names.map((text, i) => {
    const near = lead + laneH * i;
    const box = isDown
      ? { x: x + near, y: y + TITLE_BAR, w: laneH, h: w - TITLE_BAR }
      : { x, y: y + near, w, h: laneH };
    const at = { x: box.x + box.w / 2, y: box.y + box.h / 2 };
    return placeMaster(doc, page, laneMaster(isDown), at.x, at.y, { w: box.w, h: box.h, text });
  });
  furnish(page, frame, lanes);
  addSolution(doc);
  return { frame, lanes };
}

/** Adds a phase with a name to a chart of a draft page, right above its lanes; gives the id of its separator. */
export function addPhase(doc: Doc, page: Page, frameId: string, text: string, place: Rect): string {
  const now = plain(page);
  const frame = now.shapes[frameId]!;
  const separator = placeMaster(doc, page, separatorMaster(isVertical(frame)), 0, 0, { text });
  const { id } = separator;
  separator.sol = { ...separator.sol, frame: frameId };
  setBox(page, id, place);
  const below = Math.max(...[frame, ...frameLanes(now, frame)].map(each => now.root.indexOf(each.id)));
  page.root = page.root.filter(other => other !== id);
  page.root.splice(below + 1, 0, id);
  return id;
}

/** Makes a chart of its own for a lane of a draft page. */
export function frameAround(doc: Doc, page: Page, lane: Shape): Shape {
  const { x, y, w, h } = shapeBounds(plain(page), lane);
  const box = { x, y: y - TITLE_BAR, w, h: h + TITLE_BAR };
  const frame = newFrame(doc, page, box, isVertical(lane) ? 'v' : 'h');
  page.root.splice(Math.max(0, page.root.indexOf(lane.id)), 0, frame.id);
  setContainer(page, lane.id, frame.id);
  addSolution(doc);
  return frame;
}

/** Gives a new lane of a draft page the look of another one. */
export function dressLike(lane: Shape, like: Shape): void {
  const { quick, style, cont } = deepCopy(like);
  Object.assign(lane, quick && { quick }, style && { style });
  if (cont?.headingSize !== undefined) lane.cont!.headingSize = cont.headingSize;
}

/** Adds a lane behind the lane of an index, -1 for the first place; gives it. */
export function insertLane(doc: Doc, page: Page, { id }: Shape, afterIndex: number): Shape {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length, across, breadth } = axesOf(frame);
  const lanes = frameLanes(now, frame);
  const box = shapeBounds(now, frame);
  const like = lanes[Math.max(0, Math.min(afterIndex, lanes.length - 1))];
  const size = like ? shapeBounds(now, like)[breadth] : LANE_BREADTH;
  const before = lanes[afterIndex] && shapeBounds(now, lanes[afterIndex]);
  const near = before ? before[across] + before[breadth] : box[across] + leadOf(now, frame);

  const by = { x: 0, y: 0, [across]: size };
  const later = lanes.slice(Math.max(0, afterIndex + 1)).map(lane => lane.id);
  moveShapes(page, later, by.x, by.y);
  const span = laneSpan(frame, box);
  const place = { ...box, [along]: span.start, [length]: span.length, [across]: near, [breadth]: size };
  const lane = placeMaster(doc, page, laneMaster(isVertical(frame)), place.x, place.y, { text: 'Function' });
  if (like) dressLike(lane, like);
  setBox(page, lane.id, place);
  page.root = page.root.filter(other => other !== lane.id);
  page.root.splice(page.root.indexOf(id) + 1, 0, lane.id);
  setContainer(page, lane.id, id);
  layoutCffFrame(page, frame);
  return lane;
}
