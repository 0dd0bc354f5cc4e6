import { rectsIntersect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { SAME_LENGTH } from '../../core/model/paper.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { longestWord, textArea } from '../../core/style/text-area.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { isLifeline } from '../line-ends/activation.ts';
import { waysAside } from '../uml-class/neighbours.ts';

/** Inches that a wider head keeps from the next shape to its left. */
const GAP = 0.2;

/** The width at which the head of a lifeline holds its name; the line below it says how high the head is. */
function neededWidth(doc: Doc, page: Page, shape: Shape): number {
  const style = effectiveStyle(doc, shape, themeOf(doc, page));
  const { char, para, block } = style;
  const { l, t, r, b } = textArea(doc, shape, style);
  const margins = (block.marginL ?? 4) + (block.marginR ?? 4);
  const layout = (width: number) => layoutText(shape.text!, char, para, width, 0, 'top');
  const isWhole = longestWord(shape, style) <= r - l;
  if (isWhole && layout(72 * (r - l) - margins).h <= 72 * (b - t)) return shape.w;
  // The name of an actor reaches beyond its figure.
  return Math.max(shape.w, ((layout(1e5).w + margins + 1) / 72) * (shape.w / (r - l)));
}

/** How far a lifeline has to go to the right, so that its wider head covers nothing to its left that it didn't cover. */
function wayRight(page: Page, { id, parent }: Shape, was: Rect, is: Rect): number {
  const isBeside = (box: Rect) => box.x + box.w <= was.x + GAP && box.y < is.y + is.h && is.y < box.y + box.h;
  const edges = page.root.flatMap(other => {
    const shape = page.shapes[other]!;
    const box = other === id || shape.kind === 'line' || shape.kind === 'guide' ? undefined : shapeBounds(page, shape);
    return box && isBeside(box) ? box.x + box.w + Math.min(GAP, was.x - box.x - box.w) : [];
  });
  return parent ? 0 : Math.max(0, ...edges, was.x < 0 ? is.x : 0) - is.x;
}

/** Fragments lie across the same lifelines as before: their sides go where the outermost of these have gone. */
function keepAcross({ before, page, now }: PageEdit & { before: Page }): void {
  const is = now();
  const middle = (of: Page, id: string) => {
    const { x, w } = shapeBounds(of, of.shapes[id]!);
    return x + w / 2;
  };
  const lifelines = Object.values(before.shapes).filter(shape => isLifeline(shape) && is.shapes[shape.id]);
  for (const fragment of Object.values(before.shapes)) {
    const { id, sol, angle, parent, locX = 0.5 } = fragment;
    if (!sol?.frag || angle || parent || !is.shapes[id]) continue;
    const was = shapeBounds(before, fragment);
    const [first, ...more] = lifelines
      .filter(line => rectsIntersect(shapeBounds(before, line), was))
      .map(line => ({ from: middle(before, line.id), to: middle(is, line.id) }))
      // Its sides may lie on lifelines.
      .filter(({ from }) => from > was.x - SAME_LENGTH && from < was.x + was.w + SAME_LENGTH)
      .sort((a, b) => a.from - b.from);
    if (!first) continue;
    const last = more.at(-1) ?? first;
    const left = was.x + first.to - first.from;
    const w = was.x + was.w + last.to - last.from - left;
    const box = shapeBounds(is, is.shapes[id]!);
    if (Math.abs(box.x - left) < 1e-6 && Math.abs(box.w - w) < 1e-6) continue;
    Object.assign(page.shapes[id]!, { x: left + locX * w, w });
  }
}

/** A lifeline gets as wide as its new name, on both sides of its line, and its neighbours move aside. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  let hasGrown = false;
  for (const id of [...changed]) {
    const [was, now] = [before.shapes[id], base.shapes[id]];
    if (!was || !now?.text || !isLifeline(now) || was.w !== now.w) continue;
    if (was.text === now.text && was.style === now.style) continue;
    const w = neededWidth(doc, base, now);
    if (w <= now.w) continue;
    page.shapes[id]!.w = w;
    const old = shapeBounds(before, was);
    const way = wayRight(base, now, old, shapeBounds(base, { ...now, w }));
    if (way > 0) edit.move([id], way, 0);
    for (const [other, { x, y }] of waysAside(edit.now(), id, old)) edit.move([other], x, y);
    hasGrown = true;
  }
  if (hasGrown) keepAcross({ ...edit, before });
});
