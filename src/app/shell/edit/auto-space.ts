import { centerOf, rectInside } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

const SPACING = 0.75;

/** Centres that differ by less are in line. */
const IN_LINE = 0.01;

type Pair = [from: string, to: string];

/** What may be moved: no lines, containers, backgrounds or parts of a cross-functional flowchart. */
const isFree = (shape: Shape | undefined): shape is Shape =>
  shape !== undefined &&
  shape.kind !== 'line' &&
  !shape.cont &&
  !hasSolution(shape, 'cff') &&
  !hasSolution(shape, 'background');

const hasSolution = ({ sol }: Shape, name: string) => Boolean((sol as Record<string, unknown> | undefined)?.[name]);

/** Pairs of shapes that a line joins, in the order of the page's shapes. */
function joinedPairs(page: Page, ids: ReadonlySet<string>): Pair[] {
  return Object.values(page.shapes).flatMap(({ kind, conn }): Pair[] => {
    const from = conn?.begin?.shape;
    const to = conn?.end?.shape;
    return kind === 'line' && from && to && from !== to && ids.has(from) && ids.has(to) ? [[from, to]] : [];
  });
}

const boxesOf = (page: Page, [from, to]: Pair) => {
  const a = shapeBounds(page, page.shapes[from]!);
  const b = shapeBounds(page, page.shapes[to]!);
  return { a, b, dx: centerOf(b).x - centerOf(a).x, dy: centerOf(b).y - centerOf(a).y };
};

/** Brings the second shape into line with the first on the axis on which it is nearly so. */
function alignPair(page: Page, pair: Pair): void {
  const { a, b, dx, dy } = boxesOf(page, pair);
  if (Math.abs(dx) < Math.abs(dy)) {
    if (Math.abs(dx) < Math.max(a.w, b.w)) move(page, pair[1], -dx, 0);
  } else if (Math.abs(dy) < Math.max(a.h, b.h)) move(page, pair[1], 0, -dy);
}

/** Moves the second of two shapes in line to the given distance from the first. */
function spacePair(page: Page, pair: Pair, spacing: number): void {
  const { a, b, dx, dy } = boxesOf(page, pair);
  if (Math.abs(dx) < IN_LINE) {
    const gap = dy >= 0 ? b.y - a.y - a.h : a.y - b.y - b.h;
    move(page, pair[1], 0, (spacing - gap) * (dy >= 0 ? 1 : -1));
  } else if (Math.abs(dy) < IN_LINE) {
    const gap = dx >= 0 ? b.x - a.x - a.w : a.x - b.x - b.w;
    move(page, pair[1], (spacing - gap) * (dx >= 0 ? 1 : -1), 0);
  }
}

/** A shape that is spaced may be the first of pairs that were looked at before. */
const MAX_PASSES = 4;

/** Spaces all pairs that are in line; those beside them stay in line with them. */
function spacePairs(page: Page, pairs: readonly Pair[], spacing: number): void {
  const lines = pairs.map(pair => {
    const { dx, dy } = boxesOf(page, pair);
    return Math.abs(dx) < IN_LINE ? 'column' : Math.abs(dy) < IN_LINE ? 'row' : undefined;
  });
  for (let pass = 0, isMoved = true; isMoved && pass < MAX_PASSES; pass++) {
    isMoved = false;
    const placed = new Set<string>();
    for (const [i, pair] of pairs.entries()) {
      const [, to] = pair;
      const { x, y } = page.shapes[to]!;
      if (lines[i] && !placed.has(to)) {
        const { dx, dy } = boxesOf(page, pair);
        move(page, to, lines[i] === 'column' ? -dx : 0, lines[i] === 'row' ? -dy : 0);
        placed.add(to);
      }
      spacePair(page, pair, spacing);
      isMoved ||= Math.hypot(page.shapes[to]!.x - x, page.shapes[to]!.y - y) > IN_LINE;
    }
  }
}

/** Whether a step would get out of its lane, or of a container that doesn't grow. */
function leavesHome(page: Page, id: string, dx: number, dy: number): boolean {
  const shape = page.shapes[id]!;
  const home = page.shapes[shape.memberOf ?? ''];
  if (!home || home.cont?.autoResize === 'expand' || home.cont?.autoResize === 'fit') return false;
  const [box, room] = [shapeBounds(page, shape), shapeBounds(page, home)];
  return rectInside(box, room) && !rectInside({ ...box, x: box.x + dx, y: box.y + dy }, room);
}

/** Rounding alone moves nothing. */
function move(page: Page, id: string, dx: number, dy: number): void {
  if (Math.abs(dx) <= 1e-9 && Math.abs(dy) <= 1e-9) return;
  if (!leavesHome(page, id, dx, dy)) moveFreely(page, [id], dx, dy);
}

for (const [id, label, icon, align, space] of [
  ['autoAlign', 'Auto Align', 'objCenter', true, false],
  ['autoSpace', 'Auto Space', 'distV', false, true],
  ['autoAlignSpace', 'Auto Align & Space', 'layoutFlow', true, true],
] as const) {
  def(id, {
    label,
    icon,
    run: () => {
      const now = store.docPage;
      const shown = () => now.root.filter(shape => takesPart(now, now.shapes[shape]!));
      const ids = (util.hasSel() ? store.sel : shown()).filter(shape => isFree(now.shapes[shape]));
      if (ids.length < 2) return;
      const pairs = joinedPairs(now, new Set(ids));
      const arrange = (page: Page) => {
        const spacing = now.layout.spacing ?? SPACING;
        if (align) for (const pair of pairs) alignPair(page, pair);
        if (space) spacePairs(page, pairs, spacing);
      };
      store.exec(label, (_, page) => arrange(page), { arranges: true });
    },
  });
}
