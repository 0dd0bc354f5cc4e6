import { centerOf, clamp } from '../../core/geometry/rect.ts';
import { boxFraction, shapeBounds } from '../../core/model/frame.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { readNumber } from '../../lib/read-number.ts';

export const isBlock = ({ sol }: Shape): boolean => sol?.bp === true;
export const isVanishingPoint = ({ sol }: Shape): boolean => sol?.bpVanish === true;

const DEEPEST = 95;
const USUAL_DEPTH = 0.2;

const depthField = ({ data }: Shape) => data?.find(({ key }) => key === 'Depth');

/** How far a block reaches towards the vanishing point, as its data say; 0 to 0.95. */
export function depthOf(block: Shape): number {
  const percent = readNumber(depthField(block)?.value ?? '');
  return Number.isFinite(percent) ? clamp(percent, 0, DEEPEST) / 100 : (block.sol?.depth ?? USUAL_DEPTH);
}

export function setDepth(block: Shape, percent: number): void {
  const value = String(percent);
  const field = depthField(block);
  if (field) field.value = value;
  else block.data = [...(block.data ?? []), { key: 'Depth', label: 'Depth (%)', type: 'number', value }];
}

/** Where the edges of the blocks on a page lead; above its middle when it shows no such point. */
function vanishingPoint(page: Page): Point {
  const id = page.root.find(id => page.shapes[id] && isVanishingPoint(page.shapes[id]));
  return id === undefined ? { x: page.w / 2, y: -0.25 * page.h } : centerOf(shapeBounds(page, page.shapes[id]!));
}

/** Turns blocks of a draft page to its vanishing point; `now` is the page as plain records. Gives those that changed. */
export function faceVanishingPoint(page: Page, now: Page, blocks: readonly Shape[]): string[] {
  const point = vanishingPoint(now);
  return blocks.flatMap(({ id }) => {
    const block = now.shapes[id]!;
    const vp = boxFraction(now, block, point);
    const depth = depthOf(block);
    const { vp: old, depth: oldDepth } = block.sol!;
    const isSame = (a: number, b: number | undefined) => b !== undefined && Math.abs(a - b) < 1e-9;
    if (isSame(vp.x, old?.x) && isSame(vp.y, old?.y) && isSame(depth, oldDepth)) return [];
    Object.assign(page.shapes[id]!.sol!, { vp, depth });
    return id;
  });
}
