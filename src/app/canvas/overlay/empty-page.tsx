import { resolveColor } from '../../core/theme/color.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { lastViewport, ppi, toScreen } from '../../core/view/viewport.ts';
import { luminance } from '../../lib/color.ts';
import { px } from '../../ui/px.ts';
import { shownKeys } from '../../ui/shown-keys.ts';
import './empty-page.css';

/** Pixels that the line needs at least. */
const NARROW = 220;

/** A quiet line in the middle of what is seen of a page without shapes, which says how to begin. */
export function EmptyPage({ doc, page }: { doc: Doc; page: Page }) {
  const { x, y } = toScreen({ x: 0, y: 0 });
  const [left, top] = [Math.max(0, x), Math.max(0, y)];
  const width = Math.min(lastViewport.w, x + page.w * ppi()) - left;
  const height = Math.min(lastViewport.h, y + page.h * ppi()) - top;
  if (width < NARROW || height < 60) return null;
  const isDark = luminance(resolveColor(page.fill || '#ffffff', themeOf(doc, page))) < 0.4;
  return (
    <p
      class="empty-page"
      style={{
        width: px(width),
        transform: `translate(${left}px, ${top + height / 2 - 10}px)`,
        color: isDark ? '#ffffff' : '#3a4250',
      }}
    >
      {shownKeys('Drag a shape here from the Shapes window. To write, choose Text (Ctrl+2) and click.')}
    </p>
  );
}
