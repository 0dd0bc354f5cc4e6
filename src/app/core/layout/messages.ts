import { distanceToPolyline, nearestFraction, pointAtFraction } from '../geometry/polyline.ts';
import { centerOf, pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { moveShapes } from '../pages/move.ts';
import { rotateShapes } from '../pages/turn.ts';
import type { Page, Point } from '../types/index.ts';
import { plain } from '../update.ts';

/** What is sent along a line of a communication diagram: it stands beside that and points its way. */
const MESSAGE = 'uml.com.message';
/** Inches between a message and its line, at most. */
const FARTHEST = 0.5;
/** The same, at least. */
const GAP = 0.03;

const known = new WeakMap<Page['shapes'], ReadonlyMap<string, string>>();

/** The messages that stand beside connectors of a plain page, each with its connector. */
export function messagesOn(page: Page): ReadonlyMap<string, string> {
  const found = known.get(page.shapes) ?? findMessages(page);
  known.set(page.shapes, found);
  return found;
}

function findMessages(page: Page): Map<string, string> {
  const shapes = page.root.flatMap(id => page.shapes[id] ?? []);
  const messages = shapes.filter(({ master }) => master === MESSAGE);
  const lines = messages.length > 0 ? shapes.filter(({ conn }) => conn?.begin && conn.end) : [];
  return new Map(
    messages.flatMap(message => {
      const middle = centerOf(shapeBounds(page, message));
      const [nearest] = lines
        .filter(line => takesPart(page, line))
        .map(({ id }) => ({ id, far: distanceToPolyline(middle, pageRoutePoints(page, page.shapes[id]!)) }))
        .sort((a, b) => a.far - b.far);
      return nearest && nearest.far < FARTHEST ? [[message.id, nearest.id] as const] : [];
    }),
  );
}

/** The quarter turns that come nearest to a direction. */
const quartersOf = ({ x, y }: Point): number => Math.round((2 * Math.atan2(y, x)) / Math.PI);

/** Inches from a line within which a box ends whose middle lies in a direction from it. */
const depthOf = ({ w, h }: { w: number; h: number }, { x, y }: Point): number =>
  (Math.abs(y) * w + Math.abs(x) * h) / 2;

/** Takes messages to where their lines run now on a draft page that was laid out; `before` is the page as it was. */
export function moveMessages(page: Page, before: Page): void {
  const messages = messagesOn(before);
  if (messages.size === 0) return;
  const now = plain(page);
  for (const [id, line] of messages) {
    if (!now.shapes[id] || !now.shapes[line]) continue;
    const [was, is] = [before, now].map(state => pageRoutePoints(state, state.shapes[line]!));
    const old = shapeBounds(before, before.shapes[id]!);
    const middle = centerOf(old);
    const { p, dir } = pointAtFraction(was!, nearestFraction(was!, middle));
    const to = pointAtFraction(is!, 0.5);
    const turns = quartersOf(to.dir) - quartersOf(dir);
    const isLeft = dir.x * (middle.y - p.y) - dir.y * (middle.x - p.x) < 0;
    const size = turns % 2 === 0 ? old : { w: old.h, h: old.w };
    const far = depthOf(size, to.dir) + Math.max(GAP, pointDistance(middle, p) - depthOf(old, dir));
    const way = isLeft ? far : -far;
    const at = centerOf(shapeBounds(now, now.shapes[id]));
    moveShapes(page, [id], to.p.x + way * to.dir.y - at.x, to.p.y - way * to.dir.x - at.y);
    rotateShapes(page, [id], -90 * turns);
  }
}
