import { centerOf, pointDistance, unitVector } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { flipShapes, mayTurn, rotateShapes } from '../pages/turn.ts';
import { pinRules } from '../registries/rules.ts';
import { connPoints, type PagePoint } from '../style/geometry.ts';
import type { ConnEnd, Doc, Page, Point } from '../types/index.ts';
import { plain } from '../update.ts';
import { flowOf } from './flow.ts';

/** What lies in a line with two pins that look away from each other, such as a valve. */
interface PartInLine {
  id: string;
  /** One pin, and the way from the other one to it, along an axis of the page. */
  at: Point;
  way: Point;
  /** The shapes that the lines at these pins lead to. */
  from: string;
  to: string;
}

/** What has more pins, such as a chip, stays upright. */
const MOST_PINS = 4;

/** Inches from a pin at which a line ends there that doesn't name it. */
const AT_PIN = 0.1;

const isPin = (page: Page, end: ConnEnd): boolean => pinRules.some(rule => rule(page, end));

/** Has lines that end at pins of some shapes of a draft page stay there, however these are moved and turned. */
export function holdAtPins(doc: Doc, page: Page, ids: readonly string[]): void {
  const now = plain(page);
  const wanted = new Set(ids);
  for (const line of Object.values(now.shapes)) {
    for (const side of ['begin', 'end'] as const) {
      const end = line.conn?.[side];
      if (!end || end.point !== undefined || end.rel || !wanted.has(end.shape)) continue;
      if (!isPin(now, { ...end, point: 0 })) continue;
      const tip = pageRoutePoints(now, line).at(side === 'begin' ? 0 : -1)!;
      const pin = connPoints(doc, now, now.shapes[end.shape]!).find(({ p }) => pointDistance(p, tip) < AT_PIN);
      if (pin) page.shapes[line.id]!.conn![side] = { ...end, point: pin.idx };
    }
  }
}

/** The parts among some shapes of a plain page; what flows through one goes its way, as far as its lines tell. */
function partsInLines(doc: Doc, page: Page, ids: readonly string[]): PartInLine[] {
  const wanted = new Set(ids);
  const held = new Map<string, { pin: PagePoint; other: string; isOut: boolean }[]>();
  for (const { conn } of Object.values(page.shapes)) {
    const { begin, end } = conn ?? {};
    if (!begin || !end || !page.shapes[begin.shape] || !page.shapes[end.shape]) continue;
    for (const [own, other] of [[begin, end] as const, [end, begin] as const]) {
      if (!wanted.has(own.shape) || !isPin(page, own)) continue;
      const points = connPoints(doc, page, page.shapes[own.shape]!);
      const pin = points.find(({ idx }) => idx === own.point);
      if (!pin?.dir || points.length > MOST_PINS) continue;
      const pins = held.get(own.shape) ?? [];
      pins.push({ pin, other: other.shape, isOut: own === begin });
      held.set(own.shape, pins);
    }
  }
  return [...held].flatMap(([id, pins]): PartInLine | never[] => {
    const [last, ...others] = pins.sort((a, b) => Number(b.isOut) - Number(a.isOut));
    for (const first of others) {
      const way = unitVector({ x: last!.pin.p.x - first.pin.p.x, y: last!.pin.p.y - first.pin.p.y });
      const looks = ({ pin }: typeof first, x: number, y: number) => pointDistance(pin.dir!, { x, y }) < 1e-6;
      const isAlongAxis = Math.min(Math.abs(way.x), Math.abs(way.y)) < 1e-6;
      if (!isAlongAxis || !looks(last!, way.x, way.y) || !looks(first, -way.x, -way.y)) continue;
      return { id, at: last!.pin.p, way, from: first.other, to: last!.other };
    }
    return [];
  });
}

/** Turns the parts in lines among some shapes of a draft page so that they lie along the flow of a layout; says whether one did. */
export function turnParts(doc: Doc, page: Page, ids: readonly string[], style: string): boolean {
  const flow = flowOf(style);
  if (!flow) return false;
  const now = plain(page);
  const across = partsInLines(doc, now, ids).filter(
    ({ id, way }) => Math.abs(way.x * flow.y - way.y * flow.x) > 0.5 && mayTurn(now.shapes[id]!),
  );
  for (const { id, way } of across) rotateShapes(page, [id], way.x * flow.y - way.y * flow.x > 0 ? -90 : 90);
  return across.length > 0;
}

/**
 * Mirrors the parts in lines among some shapes of a draft page that look away from the nearer one of the two that their lines
 * lead to, now that all stand in their places; says whether one did.
 */
export function mirrorParts(doc: Doc, page: Page, ids: readonly string[]): boolean {
  const now = plain(page);
  const middle = (id: string) => centerOf(shapeBounds(now, now.shapes[id]!));
  const turned = partsInLines(doc, now, ids).filter(({ id, way, from, to }) => {
    const own = middle(id);
    const [behind, ahead] = [from, to].map(other => {
      const { x, y } = middle(other);
      return (x - own.x) * way.x + (y - own.y) * way.y;
    }) as [number, number];
    return (Math.abs(ahead) < Math.abs(behind) ? ahead : -behind) < -1e-6 && mayTurn(now.shapes[id]!);
  });
  for (const { id, way } of turned) flipShapes(page, [id], way.x !== 0);
  return turned.length > 0;
}

/** Where lines run level or upright through parts among some shapes of a plain page, by the ids of these. */
export const linesThrough = (doc: Doc, page: Page, ids: readonly string[]): ReadonlyMap<string, Partial<Point>> =>
  new Map(partsInLines(doc, page, ids).map(({ id, at, way }) => [id, way.x === 0 ? { x: at.x } : { y: at.y }]));
