import { apply, multiplyMatrix } from '../core/geometry/matrix.ts';
import { pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { hasText } from '../core/model/rich-text.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import { layoutText, wrapOf } from '../core/text/layout.ts';
import { themeOf } from '../core/theme/resolve.ts';
import type { Doc, Page, Rect, Shape, TextRect } from '../core/types/index.ts';
import { textTurn } from './text-turn.ts';

/**
 * The rectangle of the page that is covered by texts which stand beside their shape, such as the names of icons, with
 * those of the shape's members; null when there are none.
 */
export function outsideTexts(doc: Doc, page: Page, shape: Shape): Rect | null {
  let all = ownText(doc, page, shape);
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    const texts = member && !member.hidden ? outsideTexts(doc, page, member) : null;
    if (texts) all = unionRect(all, texts);
  }
  return all;
}

const isOutside = ({ l, t, r, b }: TextRect, { w, h }: Shape) => l < 0 || t < 0 || r > w || b > h;

function ownText(doc: Doc, page: Page, shape: Shape): Rect | null {
  if (shape.kind === 'line' || !shape.text || !hasText(shape) || shape.beh?.hideText) return null;
  const { text: rect } = shapeGeometry(doc, shape);
  if (!isOutside(rect, shape)) return null;
  const { char, para, block } = effectiveStyle(doc, shape, themeOf(doc, page));
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle' } = block;
  const [w, h] = [(rect.r - rect.l) * 72 - marginL - marginR, (rect.b - rect.t) * 72 - marginT - marginB];
  const { lines } = layoutText(
    shape.text,
    char,
    para,
    Math.max(1, w),
    Math.max(1, h),
    vAlign,
    undefined,
    wrapOf(shape),
  );
  const turn = textTurn(page, shape, rect);
  const M = turn ? multiplyMatrix(worldMatrix(page, shape), turn) : worldMatrix(page, shape);
  const corners = lines.flatMap(({ x, y, w, ascent, descent }) =>
    [x, x + w].flatMap(across =>
      [y - ascent, y + descent].map(down =>
        apply(M, { x: rect.l + (marginL + across) / 72, y: rect.t + (marginT + down) / 72 }),
      ),
    ),
  );
  return corners.length > 0 ? pointsBounds(corners) : null;
}
