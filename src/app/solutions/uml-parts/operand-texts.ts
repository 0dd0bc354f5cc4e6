import { hasText } from '../../core/model/rich-text.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, ResolvedTheme, Shape } from '../../core/types/index.ts';
import { fragmentSplit } from '../../generators/software/uml.ts';

/** Points between the line that divides a fragment and the text below it. */
const BELOW = 2;

/** The points above the second line of a fragment's text with which it begins in the second operand. */
function spaceToSecond(doc: Doc, shape: Shape, theme: ResolvedTheme): number | undefined {
  const split = shape.sol?.frag && fragmentSplit(shape);
  const [first, second] = shape.text?.paras ?? [];
  if (split === undefined || !first || !second || !hasText(shape)) return undefined;
  const { char, para, block } = effectiveStyle(doc, shape, theme);
  const { l, t, r } = shapeGeometry(doc, shape).text;
  const { marginL = 4, marginR = 4, marginT = 4 } = block;
  const { h } = layoutText({ paras: [first] }, char, para, 72 * (r - l) - marginL - marginR, 0, 'top');
  return Math.max(0, Math.round(72 * (split * shape.h - t) - marginT - h + BELOW));
}

/** What is written on the second line of a combined fragment belongs to its second operand, and stands there. */
recalcHooks.add(({ doc, before, page, base, changed }) => {
  for (const id of changed) {
    const [was, now] = [before?.shapes[id], base.shapes[id]];
    // Other hooks may have added shapes since.
    if (!now?.sol?.frag || was === now) continue;
    const theme = themeOf(doc, page);
    const space = spaceToSecond(doc, now, theme);
    if (space === undefined) continue;
    const old = was?.text?.paras[1]?.s?.spaceBefore;
    // One that was written above the line before there was this rule stays there until it is edited.
    const isOwn = was?.text !== now.text || (old !== undefined && old === spaceToSecond(doc, was!, theme));
    if (!isOwn || now.text!.paras[1]!.s?.spaceBefore === space) continue;
    page.shapes[id]!.text = {
      ...now.text!,
      paras: now.text!.paras.map((para, i) => {
        if (i === 1) return { ...para, s: { ...para.s, spaceBefore: space } };
        // Enter gives a new line the format of the one before.
        const { spaceBefore, ...s } = para.s ?? {};
        return i > 1 && spaceBefore ? { ...para, s } : para;
      }),
    };
  }
});
