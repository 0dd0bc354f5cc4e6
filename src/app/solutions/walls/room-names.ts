import { centerOf, pointDistance, rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Shape, TextBlock } from '../../core/types/index.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isOpening } from './openings.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The text block that keeps the name of a room clear of furniture; another one is the user's. */
    nameAt?: TextBlock;
  }
}

const isRoom = (shape: Shape): boolean => Boolean(shape.sol?.space || (shape.kind !== 'line' && shape.sol?.wallRoom));

const named = shapesOfKind(shape => isRoom(shape) && !shape.angle && shape.parent === undefined && hasText(shape));

const isFurniture = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' &&
  !isRoom(shape) &&
  !isWall(shape) &&
  !isOpening(shape) &&
  !shape.cont &&
  takesPart(page, shape);

/** Inches around the letters, for an area that is written only on the page, and between places that are tried. */
const MARGIN = 0.06;
const AREA = 0.8;
const STEP = 0.25;

/** How much room the text of a shape takes, in inches. */
function textSize(doc: Doc, page: Page, room: Shape): { w: number; h: number } {
  const { char, para } = effectiveStyle(doc, room, themeOf(doc, page));
  const { lines, h } = layoutText(room.text!, char, para, room.w * 72, room.h * 72, 'top');
  const widest = Math.max(...lines.map(line => line.w)) / 72;
  const tellsArea = room.text!.paras.some(({ runs }) => runs.some(({ f }) => f?.type === 'area'));
  return { w: (tellsArea ? Math.max(AREA, widest) : widest) + 2 * MARGIN, h: h / 72 + 2 * MARGIN };
}

/** The places of a box in a room, those nearest to its middle first. */
function placesIn(room: Rect, { w, h }: { w: number; h: number }): Rect[] {
  const middle = centerOf(room);
  const inner = { x: room.x + 0.1, y: room.y + 0.1, w: room.w - 0.2, h: room.h - 0.2 };
  const centers: Point[] = [];
  for (let x = -Math.floor(room.w / 2 / STEP); x * STEP <= room.w / 2; x++) {
    for (let y = -Math.floor(room.h / 2 / STEP); y * STEP <= room.h / 2; y++) {
      centers.push({ x: middle.x + x * STEP, y: middle.y + y * STEP });
    }
  }
  return centers
    .sort((a, b) => pointDistance(a, middle) - pointDistance(b, middle))
    .map(({ x, y }) => ({ x: x - w / 2, y: y - h / 2, w, h }))
    .filter(box => rectInside(box, inner));
}

/** Where the name of a room can be read beside its furniture; nothing for the middle. */
function clearBlock(doc: Doc, page: Page, room: Shape, furniture: readonly Rect[]): TextBlock | undefined {
  const bounds = shapeBounds(page, room);
  const inside = furniture.filter(box => rectsIntersect(box, bounds));
  const found = placesIn(bounds, textSize(doc, page, room)).find(
    box => !inside.some(other => rectsIntersect(other, box)),
  );
  if (!found || pointDistance(centerOf(found), centerOf(bounds)) < 1e-6) return undefined;
  const [x, y] = [(found.x - bounds.x) / bounds.w, (found.y - bounds.y) / bounds.h];
  return { x, y, w: found.w / bounds.w, h: found.h / bounds.h };
}

/** The names and areas of rooms stand beside the furniture, as long as there is room and nobody has moved them. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  const rooms = named(before, base, changed);
  const isAbout = (id: string) => {
    const shape = base.shapes[id] ?? before.shapes[id];
    return shape !== undefined && (isRoom(shape) || isFurniture(base, shape));
  };
  if (rooms.length === 0 || ![...changed].some(isAbout)) return;
  const now = edit.now();
  const furniture = now.root.flatMap(id => {
    const shape = now.shapes[id];
    return shape && isFurniture(now, shape) ? shapeBounds(now, shape) : [];
  });
  for (const { id } of rooms) {
    const room = now.shapes[id]!;
    const { sol, textBlock } = room;
    if (textBlock && JSON.stringify(textBlock) !== JSON.stringify(sol!.nameAt)) continue;
    const block = clearBlock(doc, now, room, furniture);
    if (JSON.stringify(block) === JSON.stringify(textBlock)) continue;
    const target = page.shapes[id]!;
    if (block) {
      target.textBlock = block;
      target.sol!.nameAt = { ...block };
    } else {
      delete target.textBlock;
      delete target.sol!.nameAt;
    }
    changed.add(id);
  }
});
