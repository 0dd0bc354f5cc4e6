import { effectiveStyle } from '../style/effective.ts';
import { textArea } from '../style/text-area.ts';
import { layoutText, wrapOf } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, ResolvedTheme, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

const MIN_HEIGHT = 0.25;
/** Air below the text, in inches. */
const SLACK = 0.02;

/** Gives changed shapes that follow their text its height. The top edge stays, in the shape's own frame. */
export function fitTextHeights(work: WorkPage): void {
  const theme = themeOf(work.doc, work.page);
  for (const id of work.changed) {
    const shape = work.get(id);
    if (!shape?.beh?.textAutoHeight || !shape.text || shape.kind === 'line') continue;
    const h = textHeight(work.doc, shape, theme);
    const growth = h - shape.h;
    if (Math.abs(growth) <= 0.005) continue;
    const angle = ((shape.angle ?? 0) * Math.PI) / 180;
    const down = growth * (shape.locY ?? 0.5);
    work.put(id, { h, x: shape.x + Math.sin(angle) * down, y: shape.y + Math.cos(angle) * down });
  }
}

function textHeight(doc: Doc, shape: Shape, theme: ResolvedTheme): number {
  const { char, para, block } = effectiveStyle(doc, shape, theme);
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4 } = block;
  const { l, r } = textArea(doc, shape, { char, block });
  const width = (r - l) * 72 - marginL - marginR;
  const { h } = layoutText(shape.text!, char, para, Math.max(1, width), 1000, 'top', undefined, wrapOf(shape));
  return Math.max(MIN_HEIGHT, (h + marginT + marginB) / 72 + SLACK);
}
