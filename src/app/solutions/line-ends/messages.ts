import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { intoBox, worldMatrix } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { glueRules, heirRules, sidewaysRules } from '../../core/registries/rules.ts';
import { endPorts } from '../../core/routing/port.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Shape } from '../../core/types/index.ts';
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

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-6;

type Glued = Shape & { conn: Required<Pick<NonNullable<Shape['conn']>, 'begin' | 'end'>> };

/** Whether a line leads from one lifeline to another. */
function isBetweenLifelines({ shapes }: Page, line: Shape | undefined): line is Glued {
  const ends = [line?.conn?.begin, line?.conn?.end].map(glue => shapes[glue?.shape ?? '']);
  const isUpright = ({ angle, flipX, flipY, parent }: Shape) => !angle && !flipX && !flipY && parent === undefined;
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

/** The height at which a message should run; nothing when it slants on purpose. */
function levelOf(doc: Doc, before: Page, page: Page, line: Glued): number | undefined {
  const [begin, end] = [heightOf(doc, page, line, 'begin'), heightOf(doc, page, line, 'end')];
  const was = before.shapes[line.id];
  const isHeld = (['begin', 'end'] as const).map(end => isEqual(was?.conn?.[end], line.conn[end]));
  if (!was?.begin || !was.end || !isHeld.every(Boolean)) {
    if (Math.abs(begin - end) > NEAR) return undefined;
    return isHeld[1] ? end : begin;
  }
  const level = was.begin.y;
  if (!isSame(level, was.end.y)) return undefined;
  // It was dragged itself, and its ends are still held.
  if (!isSame(line.y, was.y) && isSame(line.begin!.y, level)) return level + line.y - was.y;
  const isStretched = [line.conn.begin, line.conn.end].some(
    ({ shape }) => before.shapes[shape]?.h !== page.shapes[shape]!.h,
  );
  return isStretched ? level : isSame(begin, level) ? end : begin;
}

/** Where a message ends at a height: at the side of an activation, else on the lifeline; nothing beyond it. */
function placeAt({ shapes }: Page, { shape }: ConnEnd, y: number, isToRight: boolean): ConnEnd | undefined {
  const held = shapes[shape]!;
  const home = shapes[held.memberOf ?? ''];
  const lifeline = isActivation(held) && home && isLifeline(home) ? home : held;
  const bars = (lifeline.cont?.members ?? []).flatMap(id => shapes[id] ?? []).filter(isActivation);
  // The upper one of two activations covers the other.
  const target =
    [held, ...bars.reverse()].find(one => isActivation(one) && Math.abs(one.y - y) <= one.h / 2) ?? lifeline;
  const rel = { x: isActivation(target) ? Number(isToRight) : 0.5, y: (y - target.y) / target.h + 0.5 };
  return rel.y >= 0 && rel.y <= 1 ? { shape: target.id, rel } : undefined;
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
  const head = isBar ? 0 : shapeGeometry(store.doc, shape).text.b;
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

const SIDES = ['begin', 'end'] as const;

const hasPlace = ({ point, rel }: ConnEnd) => point !== undefined || rel !== undefined;

/** Messages run level from lifeline to lifeline, slide along them when they are dragged, and end at activations. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = messages(before, base, changed);
  if (all.length === 0) return;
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
  for (const { id } of concerned) {
    const line = now.shapes[id];
    if (!isBetweenLifelines(now, line)) continue;
    const y = levelOf(doc, before, now, line);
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
