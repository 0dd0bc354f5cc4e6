import { intoBox } from '../../core/model/frame.ts';
import { frameStance, normalAngle, stanceOutOf } from '../../core/pages/stance.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Shape, TextBlock } from '../../core/types/index.ts';
import { fieldContext } from '../../render/field-context.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The text block that keeps the name of a room or a piece of furniture clear of others; another one is the user's. */
    nameAt?: TextBlock;
  }
}

/** Whether nobody has moved the name of a room. Some files keep fewer decimals of its place than of what was worked out. */
export function isNameUnmoved({ textBlock, sol }: Shape): boolean {
  if (!textBlock) return true;
  const { nameAt } = sol ?? {};
  const keys = ['x', 'y', 'w', 'h', 'angle'] as const;
  return nameAt !== undefined && keys.every(key => Math.abs((textBlock[key] ?? 0) - (nameAt[key] ?? 0)) < 1e-5);
}

interface Size {
  w: number;
  h: number;
}

/** Inches around the letters. */
const MARGIN = 0.06;

/** How much room the text of a shape takes in lines of a length, in inches. */
export function textSize(doc: Doc, page: Page, shape: Shape, length: number): Size {
  const { char, para } = effectiveStyle(doc, shape, themeOf(doc, page));
  const fields = fieldContext(doc, page, '')(shape);
  const { lines, h } = layoutText(shape.text!, char, para, length * 72, 0, 'top', { fields });
  const widest = Math.max(...lines.map(line => line.w)) / 72;
  return { w: widest + 2 * MARGIN, h: h / 72 + 2 * MARGIN };
}

/** By how many degrees the box of a shape is turned on the page. */
const turnOf = (page: Page, shape: Shape): number => stanceOutOf(frameStance(page, shape), shape).angle ?? 0;

/** The text block of a shape whose text is read at an angle about a point of the page. */
export function blockAt(page: Page, shape: Shape, at: Point, size: Size, angle = 0): TextBlock {
  const turn = normalAngle(angle - turnOf(page, shape));
  const { x, y } = intoBox(page, shape, at);
  const [w, h] = [size.w / shape.w, size.h / shape.h];
  return { x: x / shape.w - w / 2, y: y / shape.h - h / 2, w, h, ...(turn && { angle: turn }) };
}

/** Lets a draft shape have its name there, or at its usual place. */
export function putName(shape: Shape, block: TextBlock | undefined): void {
  if (block) {
    shape.textBlock = block;
    shape.sol = { ...shape.sol, nameAt: { ...block } };
  } else {
    delete shape.textBlock;
    delete shape.sol?.nameAt;
  }
}
