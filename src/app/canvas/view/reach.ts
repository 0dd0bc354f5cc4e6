import { inflateRect, pointsBounds, unionRect } from '../../core/geometry/rect.ts';
import { parentMatrix, routePoints, shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { shapeGeometry, visualBounds } from '../../core/style/geometry.ts';
import { wrapOf } from '../../core/text/layout.ts';
import type { Doc, Matrix, Page, Rect, Shape } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { connectorLabelRect } from '../../render/label-frame.ts';

/** How far shadows, line ends, labels and marks may reach beyond a shape, in inches. */
const ADDITIONS = 0.75;

export const EVERYWHERE: Rect = { x: -1e6, y: -1e6, w: 2e6, h: 2e6 };

/** A rectangle of the page that holds everything that is drawn for a shape. */
export function reachOf(doc: Doc, page: Page, shape: Shape): Rect {
  if (isDimension(shape)) return EVERYWHERE;
  const { textOffset } = shape.conn ?? {};
  const label = textOffset ? Math.hypot(textOffset.x, textOffset.y) : 0;
  const named = Math.max(0, ...Object.values(shape.sol?.ends ?? {}).map(text => text.length * LETTER));
  const beyond = ADDITIONS + label + Math.max(named, textOverrun(doc, page, shape));
  return inflateRect(unionRect(boxOf(doc, page, shape), extrasBounds(doc, page, shape)), beyond);
}

/** The shape's own box with all that its outline covers; a group's box may be larger than its members. */
function boxOf(doc: Doc, page: Page, shape: Shape): Rect {
  if (shape.kind !== 'group') return shape.parent ? memberBox(doc, page, shape) : visualBounds(doc, page, shape);
  return (shape.children ?? []).reduce<Rect>(
    (all, id) => {
      const member = page.shapes[id];
      return member ? unionRect(all, memberBox(doc, page, member)) : all;
    },
    shapeBounds(page, shape),
  );
}

const kept = new WeakMap<Shape, { frame: Matrix; master: unknown; box: Rect }>();

/** The same for a member of a group, worked out anew only when it or the frame that it lies in has changed. */
function memberBox(doc: Doc, page: Page, member: Shape): Rect {
  if (member.kind === 'group') return boxOf(doc, page, member);
  const frame = parentMatrix(page, member);
  const master = member.master && doc.masters[member.master];
  const old = kept.get(member);
  if (old && old.master === master && old.frame.every((value, i) => value === frame[i])) return old.box;
  const box = visualBounds(doc, page, member);
  kept.set(member, { frame, master, box });
  return box;
}

/** Inches to a letter of 12 points, and to a line, on the safe side. */
const LETTER = 0.12;
const LINE = 0.22;

/** Of the members of groups, which are asked about again whenever one of them changes. */
const overruns = new WeakMap<Shape, number>();

/** How far the text of a shape or its members may run beyond it, in inches; most stay within. */
function textOverrun(doc: Doc, page: Page, shape: Shape): number {
  let beyond = shape.parent ? overruns.get(shape) : undefined;
  if (beyond === undefined) {
    beyond = shape.text ? ownOverrun(doc, shape) : 0;
    if (shape.parent) overruns.set(shape, beyond);
  }
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    if (member) beyond = Math.max(beyond, textOverrun(doc, page, member));
  }
  return beyond;
}

function ownOverrun(doc: Doc, shape: Shape): number {
  const master = shape.master ? doc.masters[shape.master] : undefined;
  let size = shape.style?.char?.size ?? master?.style?.char?.size ?? 12;
  const letters = shape.text!.paras.map(({ runs }) => {
    let count = 0;
    for (const { t, s } of runs) {
      count += t.length;
      if (s?.size && s.size > size) size = s.size;
    }
    return count;
  });
  const lengthOf = (count: number) => (count * LETTER * size) / 12;
  if (shape.kind === 'line') return lengthOf(Math.max(...letters)) / 2;
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const outside = Math.max(0, -l, -t, r - shape.w, b - shape.h);
  const wrap = wrapOf(shape);
  if (wrap === 'cut') return outside;
  if (!wrap) return outside + Math.max(0, lengthOf(Math.max(...letters)) - (r - l));
  const width = Math.max(0.2, r - l - 0.12);
  const lines = letters.reduce((lines, count) => lines + Math.max(1, Math.ceil(lengthOf(count) / width)), 0);
  return outside + Math.max(0, (lines * LINE * size) / 12 - (b - t));
}

/**
 * The rectangles that a top-level shape covers, leg by leg where it is a line: of two shapes whose rectangles don't meet
 * either may be drawn first.
 */
export function coverOf(doc: Doc, page: Page, shape: Shape): Rect[] {
  if (shape.kind !== 'line' || shape.arc || shape.conn?.route === 'curved' || isDimension(shape)) {
    return [boxOf(doc, page, shape)];
  }
  const points = routePoints(shape);
  const cover = points.slice(1).map((p, i) => pointsBounds([points[i]!, p]));
  if (shape.text) {
    const { x, y } = connectorLabelRect(shape).center;
    const half = (plainTextOf(shape).length * LETTER) / 2;
    cover.push({ x: x - half, y: y - 0.2, w: 2 * half, h: 0.4 });
  }
  return cover;
}
