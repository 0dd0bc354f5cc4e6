import { centerOf, unionRect } from '../geometry/rect.ts';
import { everyShape } from '../model/found-on-page.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { moveShapes } from '../pages/move.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { isNode } from './is-node.ts';
import { homeOf, laneOf } from './levels.ts';
import { lyingOn } from './lying-on.ts';

/** Network buses that share devices, and the devices that their taps lead to. The first bus stands for all. */
interface Segment {
  buses: readonly Shape[];
  devices: readonly Shape[];
}

/** Inches between a bus and the devices at it, at least: free taps have room there. */
const REACH = 0.6;
/** Inches from the end of a bus to its last tap. */
const END = 0.25;
/** Shapes that would move less stay. */
const TOLERANCE = 1e-6;

/** Higher floors own the marks of buses, so they are read by name. */
const markOf = ({ sol }: Shape, name: string) => Boolean((sol as Record<string, unknown> | undefined)?.[name]);

const tapped = ({ controls = [] }: Shape): string[] => controls.flatMap(({ glue }) => (glue ? [glue.shape] : []));

const known = new WeakMap<Page['shapes'], ReadonlyMap<string, Segment>>();

/** The segments of a plain page by their first buses. */
function segmentsOf(page: Page): ReadonlyMap<string, Segment> {
  let found = known.get(page.shapes);
  if (!found) {
    const buses = everyShape(page.shapes).filter(
      shape => (markOf(shape, 'netBus') || markOf(shape, 'netRing')) && !shape.parent && tapped(shape).length > 0,
    );
    found = buses.length > 0 ? joined(page, buses) : new Map();
    known.set(page.shapes, found);
  }
  return found;
}

function joined(page: Page, buses: readonly Shape[]): Map<string, Segment> {
  const segments: { buses: Shape[]; devices: Set<Shape> }[] = [];
  for (const bus of buses) {
    const isAtBus = (shape: Shape | undefined) =>
      shape &&
      isNode(shape) &&
      !shape.cont &&
      !buses.includes(shape) &&
      takesPart(page, shape) &&
      !isOnLockedLayer(page, shape) &&
      !(shape.prot?.x || shape.prot?.y) &&
      homeOf(page, shape) === homeOf(page, bus) &&
      !laneOf(page, shape);
    const devices = new Set(tapped(bus).flatMap(id => (isAtBus(page.shapes[id]) ? [page.shapes[id]!] : [])));
    // The devices of a ring stand all around it, those of a bus on two sides.
    const other = markOf(bus, 'netRing')
      ? undefined
      : segments.find(one => markOf(one.buses[0]!, 'netBus') && [...devices].some(device => one.devices.has(device)));
    for (const { devices: taken } of segments) {
      if (other?.devices !== taken) for (const device of taken) devices.delete(device);
    }
    if (other) {
      other.buses.push(bus);
      for (const device of devices) other.devices.add(device);
    } else if (devices.size > 0) segments.push({ buses: [bus], devices });
  }
  return new Map(segments.map(({ buses, devices }) => [buses[0]!.id, { buses, devices: [...devices] }]));
}

/** The devices and further buses that stand around a network bus wherever a layout puts it, with what lies on them. */
export function segmentAt(page: Page, { id }: Shape): string[] {
  const segment = segmentsOf(page).get(id);
  if (!segment) return [];
  return [...segment.buses.slice(1), ...segment.devices].flatMap(one => [one.id, ...lyingOn(page, one.id)]);
}

/** All that a device shows, its name and its data included. */
const boxOf = (doc: Doc, page: Page, shape: Shape): Rect =>
  unionRect(shapeBounds(page, shape), slots.besideBounds?.(doc, page, shape) ?? null);

/** The room of a segment's devices with their names and data; null for other shapes. */
export function segmentBounds(doc: Doc, page: Page, { id }: Shape): Rect | null {
  const { devices = [] } = segmentsOf(page).get(id) ?? {};
  return devices.reduce<Rect | null>((all, device) => unionRect(all, boxOf(doc, page, device)), null);
}

/**
 * Puts the devices of network buses among some shapes of a draft page around these, at both sides; says whether something
 * moved. `style` is a layout's: devices from which others go on stand on the side where these come.
 */
export function arrangeSegments(doc: Doc, page: Page, ids: readonly string[], style: string, spacing: number): boolean {
  const now = plain(page);
  let hasMoved = false;
  for (const [id, segment] of segmentsOf(now)) {
    if (!ids.includes(id)) continue;
    const places = markOf(segment.buses[0]!, 'netRing')
      ? aroundRing(doc, now, segment, spacing)
      : besideBuses(doc, now, segment, {
          onwards: onwards(now, segment, style),
          runsAcross: /-[lr]/.test(style),
          spacing,
        });
    for (const { shape, at, length } of places) {
      const from = centerOf(shapeBounds(now, shape));
      if (length !== undefined && length > shape.w + TOLERANCE && !shape.prot?.width) {
        page.shapes[shape.id]!.w = length;
        hasMoved = true;
      }
      if (Math.hypot(at.x - from.x, at.y - from.y) < TOLERANCE) continue;
      moveShapes(page, [shape.id, ...lyingOn(now, shape.id)], at.x - from.x, at.y - from.y);
      hasMoved = true;
    }
  }
  return hasMoved;
}

/** Where the middle of a shape goes, and how long a bus must be for its taps. */
interface Place {
  shape: Shape;
  at: Point;
  length?: number;
}

/** For devices with connectors to others: 1 where these come after them in the direction of the style, -1 where before. */
function onwards(page: Page, { devices }: Segment, style: string): ReadonlyMap<string, number> {
  const own = new Set(devices.map(({ id }) => id));
  const way = /-(bt|rl)$/.test(style) ? -1 : 1;
  const sides = new Map<string, number>();
  for (const { conn } of everyShape(page.shapes)) {
    const [begin, end] = [conn?.begin?.shape, conn?.end?.shape];
    if (!begin || !end || own.has(begin) === own.has(end)) continue;
    if (own.has(begin)) sides.set(begin, way);
    else if (!sides.has(end)) sides.set(end, -way);
  }
  return sides;
}

interface Beside {
  onwards: ReadonlyMap<string, number>;
  /** What comes after a shape stands beside it, not below. */
  runsAcross: boolean;
  spacing: number;
}

/** Devices in rows, and the buses between these. Buses that stand upright have columns beside them. */
function besideBuses(doc: Doc, page: Page, segment: Segment, { onwards, runsAcross, spacing }: Beside): Place[] {
  const first = shapeBounds(page, segment.buses[0]!);
  const isUpright = first.h > first.w;
  const [along, across, length, depth] = isUpright ? (['y', 'x', 'h', 'w'] as const) : (['x', 'y', 'w', 'h'] as const);
  const middle = (shape: Shape) => centerOf(shapeBounds(page, shape));
  const buses = segment.buses.toSorted((a, b) => middle(a)[across] - middle(b)[across]);
  const sideOf = ({ id }: Shape) => onwards.get(id) ?? 0;
  const isInRow = runsAcross !== isUpright;
  const rows = inRows(
    segment.devices.toSorted((a, b) => (isInRow ? sideOf(a) - sideOf(b) : 0) || middle(a)[along] - middle(b)[along]),
    buses,
    device => ({ side: isInRow ? 0 : sideOf(device), at: middle(device)[across] }),
  );

  const point = (a: number, b: number): Point => (isUpright ? { x: b, y: a } : { x: a, y: b });
  const axis = middle(segment.buses[0]!)[along];
  const places: Place[] = [];
  const needed: number[] = [];
  let at = 0;
  for (const [i, row] of rows.entries()) {
    const boxes = row.map(device => boxOf(doc, page, device));
    const breadth = Math.max(0, ...boxes.map(box => box[depth]));
    // Taps are straight where devices stand as far apart as their middles need.
    const total = boxes.reduce((sum, box) => sum + box[length], spacing * Math.max(0, row.length - 1));
    let start = axis - total / 2;
    for (const [k, device] of row.entries()) {
      const box = boxes[k]!;
      const own = middle(device);
      const isBefore = buses[i] && tapped(buses[i]!).includes(device.id);
      const isBehind = buses[i - 1] && tapped(buses[i - 1]!).includes(device.id);
      // Next to its bus, or in the middle between two.
      const slack = breadth - box[depth];
      const shift = isBefore === isBehind ? slack / 2 : isBefore ? slack : 0;
      const tap = start + own[along] - box[along];
      places.push({ shape: device, at: point(tap, at + shift + own[across] - box[across]) });
      for (const bus of [i - 1, i]) needed[bus] = Math.max(needed[bus] ?? 0, 2 * (Math.abs(tap - axis) + END));
      start += box[length] + spacing;
    }
    const bus = buses[i];
    if (!bus) break;
    const { [depth]: thickness } = shapeBounds(page, bus);
    const gap = Math.max(REACH, spacing);
    at += (row.length > 0 ? breadth + gap : 0) + thickness / 2;
    places.push({ shape: bus, at: point(axis, at) });
    at += thickness / 2 + gap;
  }
  for (const [i, bus] of buses.entries()) places.find(({ shape }) => shape === bus)!.length = needed[i]!;
  // The first bus stays where it is.
  const off = middle(segment.buses[0]!)[across] - places.find(({ shape }) => shape === segment.buses[0])!.at[across];
  for (const { at } of places) at[across] += off;
  return places;
}

/** The devices before the first bus, between one and the next, and behind the last. */
function inRows(
  devices: readonly Shape[],
  buses: readonly Shape[],
  standing: (device: Shape) => { side: number; at: number },
): Shape[][] {
  const rows: Shape[][] = [...buses, undefined].map(() => []);
  const taps = buses.map(tapped);
  const free = buses.map((): Shape[] => []);
  for (const device of devices) {
    const own = [...buses.keys()].filter(i => taps[i]!.includes(device.id));
    if (own.length > 1) rows[own[0]! + 1]!.push(device);
    else free[own[0]!]!.push(device);
  }
  for (const [i, own] of free.entries()) {
    const order = own.map(device => ({ device, ...standing(device) })).sort((a, b) => a.side - b.side || a.at - b.at);
    const [before, behind] = [rows[i]!.length, rows[i + 1]!.length];
    const all = before + own.length + behind;
    const bus = standing(buses[i]!).at;
    const now = before + order.filter(({ at }) => at < bus).length;
    const balanced = Math.min(Math.max(now, Math.floor(all / 2)), Math.ceil(all / 2)) - before;
    const least = order.filter(({ side }) => side < 0).length;
    const most = order.filter(({ side }) => side <= 0).length;
    const count = Math.min(Math.max(balanced, least), most);
    for (const [k, { device }] of order.entries()) rows[k < count ? i : i + 1]!.push(device);
  }
  return rows.map(row => devices.filter(device => row.includes(device)));
}

/** Devices as far from each other on a circle around their ring. */
function aroundRing(doc: Doc, page: Page, { buses: [ring], devices }: Segment, spacing: number): Place[] {
  const box = shapeBounds(page, ring!);
  const middle = centerOf(box);
  const step = (2 * Math.PI) / devices.length;
  const turned = (device: Shape) => {
    const { x, y } = centerOf(shapeBounds(page, device));
    // From the top on clockwise, half a step early: who stands at the top is the first.
    const angle = Math.atan2(x - middle.x, middle.y - y) + step / 2;
    return (angle + 2 * Math.PI) % (2 * Math.PI);
  };
  const order = devices.toSorted((a, b) => turned(a) - turned(b));
  const boxes = order.map(device => boxOf(doc, page, device));
  const largest = Math.max(...boxes.map(({ w, h }) => Math.hypot(w, h)));
  const beside = Math.max(box.w, box.h) / 2 + Math.max(REACH, spacing) + largest / 2;
  const radius = devices.length > 1 ? Math.max(beside, (largest + spacing / 2) / (2 * Math.sin(step / 2))) : beside;
  return order.map((shape, i) => {
    const own = centerOf(shapeBounds(page, shape));
    const all = centerOf(boxes[i]!);
    const at = { x: middle.x + radius * Math.sin(i * step), y: middle.y - radius * Math.cos(i * step) };
    return { shape, at: { x: at.x + own.x - all.x, y: at.y + own.y - all.y } };
  });
}
