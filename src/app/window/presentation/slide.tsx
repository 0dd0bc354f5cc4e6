/*
 * Draws a page as one SVG whose viewBox is the page's size, so its contents scale with the
 * element. Background pages come first, since later SVG elements cover earlier ones. Each group
 * names its page in data-page, by which linkedShape finds a shape's page, and has a prefix of its
 * own: show0-, show1- and so on.
 */
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Page } from '../../core/types/index.ts';
import { backPages } from '../../render/back-pages.ts';
import { renderContext } from '../../render/context.ts';
import { renderShapes } from '../../render/render-shape.tsx';
import { shownPicture } from '../../render/shown-picture.ts';

/** A page as large as its parent allows, with the background pages behind it. */
export function Slide({ page }: { page: Page }) {
  const { doc } = store;
  const { w, h } = page;
  return (
    <svg class="slide" viewBox={`0 0 ${w} ${h}`}>
      <rect width={w} height={h} fill={resolveColor(page.fill || '#ffffff', themeOf(doc, page))} />
      {[...backPages(doc, page), page].map((part, i) => (
        <g key={part.id} data-page={part.id}>
          {renderShapes(
            renderContext(doc, part, { prefix: `show${i}-`, hitW: 0.05, pictureAddress: shownPicture }),
            part.root,
          )}
        </g>
      ))}
    </svg>
  );
}
