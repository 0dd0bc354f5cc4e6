import { endPorts } from '../../core/connectors/route/port.ts';
import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { intoBox, worldMatrix } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { glueRules, heirRules, sidewaysRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isActivation, isLifeline } from './activation.ts';

const MESSAGES = new Set([
  'uml.message',
  'uml.reply',
  ...['sync', 'async', 'reply', 'create'].map(id => `uml.seq.${id}`),
]);
const messages = shapesOfKind(({ kind, master = '' }) => kind === 'line' && MESSAGES.has(master));

/** The connection points of two lifelines seldom lie on one level: a message that slants less is meant to be level. */
const NEAR = 0.3;

const SIDES = ['begin', 'end'] as const;

const lifelines = idsOfKind(isLifeline);

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-6;

type Glued = Shape & { conn: Required<Pick<NonNullable<Shape['conn']>, 'begin' | 'end'>> };

const isUpright = ({ angle, flipX, flipY, parent }: Shape) => !angle && !flipX && !flipY && parent === undefined;

/** Whether a line leads from one lifeline to another. */
function isBetweenLifelines({ shapes }: Page, line: Shape | undefined): line is Glued {
  const ends = [line?.conn?.begin, line?.conn?.end].map(glue => shapes[glue?.shape ?? '']);
  return (
    line?.parent === undefined &&
    ends.every(shape => shape && isUpright(shape) && (isLifeline(shape) || isActivation(shape)))
  );
}

/** The height at which an end is held; without a place of its own, where the line was let go. */
function heightOf(doc: Doc, page: Page, { conn, ...line }: Glued, end: 'begin' | 'end'): number {
  const { ports, fixed } = endPorts(doc, page, conn[end], line[end]!);
  return fixed ? ports[0]!.p.y : line[end]!.y;
}

/** The height at which a message ran before an edit that has left its ends where they are held; nothing if it slanted. */
function oldLevel(before: Page, { id, conn }: Glued): number | undefined {
  const was = before.shapes[id];
  const isHeld = SIDES.every(end => isEqual(was?.conn?.[end], conn[end]));
  return isHeld && was?.begin && was.end && isSame(was.begin.y, was.end.y) ? was.begin.y : undefined;
}

/** How far a message was dragged itself, while its ends are still held. */
function dragOf(before: Page, line: Glued): number {
  const level = oldLevel(before, line);
  return level !== undefined && isSame(line.begin!.y, level) ? line.y - before.shapes[line.id]!.y : 0;
}

/** The height at which a message should run; nothing when it slants on purpose. */
function levelOf(doc: Doc, before: Page, page: Page, line: Glued, slide: number): number | undefined {
  const [begin, end] = [heightOf(doc, page, line, 'begin'), heightOf(doc, page, line, 'end')];
  const was = before.shapes[line.id];
  const isHeld = SIDES.map(end => isEqual(was?.conn?.[end], line.conn[end]));
  if (!was?.begin || !was.end || !isHeld.every(Boolean)) {
    if (Math.abs(begin - end) > NEAR) return undefined;
    return isHeld[1] ? end : begin;
  }
  const level = oldLevel(before, line);
  if (level === undefined) return undefined;
  if (!isSame(dragOf(before, line), 0)) return level + slide;
  const isStretched = [line.conn.begin, line.conn.end].some(
    ({ shape }) => before.shapes[shape]?.h !== page.shapes[shape]!.h,
  );
  return isStretched ? level : isSame(begin, level) ? end : begin;
}

/** How far the head of a lifeline reaches down. */
const headOf = (doc: Doc, lifeline: Shape): number => shapeGeometry(doc, lifeline).text.b;

/** The lifeline that an end is held at, perhaps by an activation. */
function lifelineOf({ shapes }: Page, { shape }: ConnEnd): Shape {
  const held = shapes[shape]!;
  const home = shapes[held.memberOf ?? ''];
  return isActivation(held) && home && isLifeline(home) ? home : held;
}

/**
 * How far messages slide that were dragged: together, as far as the one that comes to the end of a lifeline first, or they
 * would change their order.
 */
function slidesOf(doc: Doc, before: Page, page: Page, lines: readonly Glued[]): (line: Glued) => number {
  const drags = lines.flatMap(line => {
    const by = dragOf(before, line);
    if (isSame(by, 0)) return [];
    const level = oldLevel(before, line)!;
    const rooms = SIDES.map(side => {
      const lifeline = lifelineOf(page, line.conn[side]);
      const top = lifeline.y - lifeline.h / 2;
      return by > 0 ? top + lifeline.h - level : level - top - headOf(doc, lifeline);
    });
    return { id: line.id, by, room: Math.max(0, Math.min(...rooms)) };
  });
  return ({ id }) => {
    const by = drags.find(drag => drag.id === id)?.by ?? 0;
    const together = drags.filter(drag => isSame(drag.by, by));
    return Math.sign(by) * Math.min(Math.abs(by), ...together.map(({ room }) => room));
  };
}

/** Where a message ends at a height: at the side of an activation, else on the lifeline; nothing beyond it. */
function placeAt(page: Page, glue: ConnEnd, y: number, isToRight: boolean): ConnEnd | undefined {
  const { shapes } = page;
  const held = shapes[glue.shape]!;
  const lifeline = lifelineOf(page, glue);
  const bars = (lifeline.cont?.members ?? []).flatMap(id => shapes[id] ?? []).filter(isActivation);
  // The upper one of two activations covers the other.
  const target =
    [held, ...bars.reverse()].find(one => isActivation(one) && Math.abs(one.y - y) <= one.h / 2) ?? lifeline;
  const rel = { x: isActivation(target) ? Number(isToRight) : 0.5, y: (y - target.y) / target.h + 0.5 };
  return rel.y >= -1e-6 && rel.y <= 1 + 1e-6 ? { shape: target.id, rel } : undefined;
}

/** Inches beside a lifeline at which it still takes a message whose two ends come to lie so, and a single end. */
const [BESIDE, TOUCHING] = [0.4, 0.1];

/** The lifeline next to a place below its head, if one is so near. */
const lifelineAt = (doc: Doc, page: Page, { x, y }: Point, reach: number): Shape | undefined =>
  lifelines(page)
    .map(id => page.shapes[id]!)
    .filter(lifeline => {
      const top = lifeline.y - lifeline.h / 2;
      const isUnder = y > top + headOf(doc, lifeline) && y <= top + lifeline.h;
      return isUpright(lifeline) && isUnder && Math.abs(lifeline.x - x) <= reach;
    })
    .sort((a, b) => Math.abs(a.x - x) - Math.abs(b.x - x))[0];

/** Where the free ends of a message are held that is new or was moved as it is, such as a copy; nothing if they hang free. */
function newHold(doc: Doc, before: Page, page: Page, { id, conn, begin, end }: Shape) {
  const was = before.shapes[id];
  if (!conn || !begin || !end || (conn.begin && conn.end)) return undefined;
  const [dx, dy] = was?.begin ? [begin.x - was.begin.x, begin.y - was.begin.y] : [1, 1];
  const isMoved = !isSame(dx, 0) || !isSame(dy, 0);
  const isAsBefore = !was?.end || (isSame(end.x - was.end.x, dx) && isSame(end.y - was.end.y, dy));
  if (!isMoved || !isAsBefore) return undefined;
  const reach = conn.begin || conn.end ? TOUCHING : BESIDE;
  const homes = [begin, end].map((at, i) => (conn[SIDES[i]!] ? undefined : lifelineAt(doc, page, at, reach)));
  if (!conn.begin && !conn.end && (!homes[0] || !homes[1] || homes[0] === homes[1])) return undefined;
  const isToRight = end.x > begin.x;
  const [from, to] = homes.map((home, i) => {
    const { y } = i === 0 ? begin : end;
    return home && placeAt(page, { shape: home.id }, y, (i === 0) === isToRight);
  });
  return from || to ? { ...(from && { begin: from }), ...(to && { end: to }) } : undefined;
}

/**
 * Lifelines take messages at any height below their heads, activations on the side that looks to the other end; level with
 * that where it is nearly so.
 */
glueRules.push((page, shape, point, radius, from) => {
  const isBar = isActivation(shape);
  if (!isBar && !isLifeline(shape)) return undefined;
  const isLevel = from && Math.abs(from.y - point.y) < radius;
  const { x, y } = intoBox(page, shape, isLevel ? { x: point.x, y: from.y } : point);
  const { w, h } = shape;
  const head = isBar ? 0 : headOf(store.doc, shape);
  if (Math.abs(x - w / 2) >= radius + (isBar ? w / 2 : 0) || y <= head || y > h) return undefined;
  const side = from && intoBox(page, shape, from).x > w / 2 ? 1 : 0;
  const rel = { x: isBar ? side : 0.5, y: y / h };
  return { glue: { shape: shape.id, rel }, at: apply(worldMatrix(page, shape), { x: rel.x * w, y }) };
});

sidewaysRules.push(isLifeline);

/** The messages of a deleted activation stay at its lifeline. */
heirRules.push(({ shapes }, { master, memberOf }, { y }) => {
  const lifeline = shapes[memberOf ?? ''];
  if (!lifeline || !isActivation({ master }) || !isLifeline(lifeline)) return undefined;
  return { shape: lifeline.id, rel: { x: 0.5, y: (y - lifeline.y) / lifeline.h + 0.5 } };
});

const hasPlace = ({ point, rel }: ConnEnd) => point !== undefined || rel !== undefined;

/** Messages run level from lifeline to lifeline, slide along them when they are dragged, and end at activations. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = messages(before, base, changed);
  if (all.length === 0) return;
  for (const { id, parent } of edit.isGoingOn ? [] : all) {
    if (!changed.has(id) || parent !== undefined) continue;
    const hold = newHold(doc, before, base, base.shapes[id]!);
    if (hold) Object.assign(page.shapes[id]!.conn!, hold);
  }
  const now = edit.now();
  // An activation that comes or grows may cover what leads to its lifeline.
  const homes = [...changed].flatMap(id => {
    const shape = now.shapes[id];
    return shape && isActivation(shape) ? (shape.memberOf ?? []) : [];
  });
  const touched = new Set([...changed, ...homes]);
  const concerned = all.filter(
    ({ id, conn }) => conn?.begin && conn.end && [id, conn.begin.shape, conn.end.shape].some(one => touched.has(one)),
  );
  const lines = concerned.flatMap(({ id }) => {
    const line = now.shapes[id];
    return isBetweenLifelines(now, line) ? line : [];
  });
  const slideOf = slidesOf(doc, before, now, lines);
  for (const line of lines) {
    const { id } = line;
    const y = levelOf(doc, before, now, line, slideOf(line));
    const { begin, end } = line.conn;
    if (y === undefined && !(hasPlace(begin) && hasPlace(end))) continue;
    const isToRight = now.shapes[end.shape]!.x > now.shapes[begin.shape]!.x;
    const heights = SIDES.map(side => heightOf(doc, now, line, side));
    const places = [
      placeAt(now, begin, y ?? heights[0]!, isToRight),
      placeAt(now, end, y ?? heights[1]!, !isToRight),
    ] as const;
    if (!places[0] || !places[1]) continue;
    const stays = SIDES.every((side, i) => {
      const glue = line.conn[side];
      const isCovered = places[i]!.shape !== glue.shape && isLifeline(now.shapes[glue.shape]!);
      return hasPlace(glue) && isSame(heights[i]!, y ?? heights[i]!) && !isCovered;
    });
    if (stays) continue;
    Object.assign(page.shapes[id]!.conn!, { begin: places[0], end: places[1] });
    changed.add(id);
  }
});
