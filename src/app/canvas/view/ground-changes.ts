import { rectsIntersect } from '../../core/geometry/rect.ts';
import { changedBetween } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { darkBackground } from '../../render/dark-background.ts';

interface View {
  doc: Doc;
  page: Page;
}

/** With more changed shapes than this it takes as long to look for them as to look behind all shapes. */
const FEW = 50;

/** What tells how the shapes of a page look from behind, beside their records. */
function looksOf({ doc, page }: View): unknown[] {
  const theme = themeOf(doc, page);
  const { masters, styles, dataGraphics } = doc;
  return [
    page.id,
    page.root,
    page.layers,
    masters,
    styles,
    dataGraphics,
    theme,
    darkBackground(doc, page, theme)?.shape,
  ];
}

/** Tells of shapes that are the same in two views whether something else may be seen behind them now. */
export function groundChanges(last: View | undefined, now: View): (shape: Shape) => boolean {
  const looks = last && looksOf(last);
  const changed = looks && looksOf(now).every((look, i) => look === looks[i]) && changedBetween(last.page, now.page);
  if (!changed) return () => true;
  const ids = [...changed];
  if (ids.length > FEW) return () => true;
  const places = [last.page, now.page].flatMap(page =>
    ids.flatMap(id => {
      const shape = page.shapes[id];
      return shape && shape.kind !== 'line' ? shapeBounds(page, shape) : [];
    }),
  );
  return shape => {
    const own = shapeBounds(now.page, shape);
    return places.some(place => rectsIntersect(place, own, 1e-6));
  };
}
