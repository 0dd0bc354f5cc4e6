/*
 * Makes a parts list or a revision grid taller when its text has more lines than it has rows. The
 * hook takes the changed shapes, `growthOf` picks those that grow and their direction, and
 * `neededHeight` lays out the text to count its lines. Measures are read from `base` and the
 * result is written to the draft `page`.
 */
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';

/** Which way a table grows in whose rows the user types: away from its heads. */
function growthOf(doc: Doc, shape: Shape): 'up' | 'down' | undefined {
  const geom = shape.text && shape.kind !== 'line' ? geomOf(doc, shape) : undefined;
  if (geom?.t !== 'gen') return undefined;
  if (geom.g === 'partsList') return 'up';
  // A grid that names no kind counts as one of revisions.
  return geom.g === 'formGrid' && (geom.p?.kind ?? 'revision') === 'revision' ? 'down' : undefined;
}

/** The height at which a table has a row for each line of its text. */
function neededHeight(doc: Doc, page: Page, shape: Shape): number {
  const { char, para, block } = effectiveStyle(doc, shape, themeOf(doc, page));
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const { marginL = 4, marginR = 4 } = block;
  const { lines } = layoutText(shape.text!, char, para, Math.max(1, 72 * (r - l) - marginL - marginR), 0, 'top');
  // One row holds the heads.
  return (lines.length + 1) * (shape.h - (b - t));
}

const FIELDS = ['text', 'w', 'h', 'style'] as const;

recalcHooks.add(({ doc, before, base, page, changed }) => {
  for (const id of changed) {
    const [was, shape] = [before?.shapes[id], base.shapes[id]];
    // Fields are compared by identity, so a table that was only moved isn't laid out again, while
    // a new one is measured.
    if (!shape?.text || (was && FIELDS.every(field => was[field] === shape[field]))) continue;
    const way = growthOf(doc, shape);
    if (!way) continue;
    const growth = neededHeight(doc, base, shape) - shape.h;
    // Tables never shrink here: taking lines away gives a negative growth, which ends here as
    // well.
    if (growth < 0.01) continue;
    const { locY = 0.5, angle = 0 } = shape;
    // The edge opposite to the growth has to stay, so the pin moves by its share. With `locY` 0.5,
    // growing 0.6 down moves it by 0.3, and growing 0.4 up by -0.2.
    const down = growth * (way === 'down' ? locY : locY - 1);
    const turn = (angle * Math.PI) / 180;
    const table = page.shapes[id]!;
    table.h = shape.h + growth;
    table.x += Math.sin(turn) * down;
    table.y += Math.cos(turn) * down;
  }
});
