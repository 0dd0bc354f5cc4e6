import { apply } from '../geometry/matrix.ts';
import { pageChanges } from '../model/changes.ts';
import { intoFrame, worldMatrix } from '../model/frame.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { hasText, plainTextOf } from '../model/rich-text.ts';
import { growToMembers } from '../pages/group.ts';
import { keepsProportions, maySize, resizeShape } from '../pages/size.ts';
import { settledHooks } from '../registries/hooks.ts';
import { slots } from '../slots.ts';
import { effectiveStyle } from '../style/effective.ts';
import { geomOf, masterOf } from '../style/geometry.ts';
import { textArea, textWithin } from '../style/text-area.ts';
import { GIVING_WAY, GIVING_WAY_IN_FIXED } from '../text/giving-way.ts';
import { DEFAULT_SIZE } from '../text/measure.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, FullStyle, Page, ResolvedTheme, Shape, TextRect } from '../types/index.ts';
import { update } from '../update.ts';

interface Size {
  w: number;
  h: number;
}

/** What an edit means for the text of a shape. */
interface Fitting {
  shape: Shape;
  /** The text keeps to its outline from now on. */
  keepsIn: boolean;
  /** The size that the text asks for. */
  size: Size;
  /** The letters got larger, not the text another. */
  isLarger: boolean;
}

/** No shape grows to more than so many times its size. */
const MOST = 32;
/** Sizes that differ by less, in inches, are the same. */
const SLIGHT = 0.005;

/** The size of the largest letters of a shape. */
function letterSize(doc: Doc, shape: Shape, theme: ResolvedTheme): number {
  const own = effectiveStyle(doc, shape, theme).char.size ?? DEFAULT_SIZE;
  return Math.max(...(shape.text?.paras ?? []).flatMap(({ runs }) => runs.map(({ s }) => s?.size ?? own)));
}

const isSameArea = (a: TextRect, b: TextRect): boolean =>
  (a.less ?? 0) === (b.less ?? 0) && (['l', 't', 'r', 'b'] as const).every(side => Math.abs(a[side] - b[side]) < 1e-6);

/** Whether a shape has an outline to be seen, and is no thing in a plan, whose name reaches beyond it. */
function hasOutline(doc: Doc, shape: Shape, { fill, line }: FullStyle): boolean {
  const isSeen = fill.type !== 'none' || line.pattern !== 0;
  return isSeen && !masterOf(doc, shape)?.scale;
}

/** What is known of a shape that has no part in how it is drawn, such as its number in a process. */
const SAY_NO_SIZE = new Set(['marks', 'numbered', 'noProof', 'dataWidth']);

/** Whether a shape says more by its size than that there is room for a text, or has another rule for it. */
function hasSizeOfItsOwn(doc: Doc, shape: Shape): boolean {
  const { cont, sol, oneD, part, image } = shape;
  if (cont || oneD || image || part !== undefined) return true;
  if (sol && Object.keys(sol).some(key => !key.startsWith('dv') && !SAY_NO_SIZE.has(key))) return true;
  return geomOf(doc, shape, masterOf(doc, shape)).t === 'icon';
}

/** Whether a shape may be wider or higher for its text: what a lock or any formula says of its size stays. */
const mayGrow = (shape: Shape, side: 'w' | 'h'): boolean =>
  maySize(shape, side) && shape.fx?.[side === 'w' ? 'Width' : 'Height'] === undefined;

/** The part of their size that letters give up at most while a text is typed: then a shape that may do so grows. */
export const giveWayIn = (doc: Doc, shape: Shape): number =>
  !hasSizeOfItsOwn(doc, shape) && (mayGrow(shape, 'w') || mayGrow(shape, 'h')) ? GIVING_WAY : GIVING_WAY_IN_FIXED;

/** The size about its middle in which a shape holds its text with letters that give way as usual. */
function sizeForText(doc: Doc, shape: Shape, theme: ResolvedTheme): Size {
  const { w, h } = shape;
  const own = { w, h };
  if (hasSizeOfItsOwn(doc, shape)) return own;
  const [isWide, isHigh] = [mayGrow(shape, 'w'), mayGrow(shape, 'h')];
  const style = effectiveStyle(doc, shape, theme);
  const hold = (size: Size) => textWithin(doc, { ...shape, ...size }, style, GIVING_WAY);
  const first = hold(own);
  if (!first || first.holds || !(isWide || isHigh)) return own;
  const isBox = first.isStraight && isHigh && !keepsProportions(shape);
  const sized = (factor: number): Size => ({ w: isWide && !isBox ? w * factor : w, h: isHigh ? h * factor : h });
  let [small, large] = [1, 1.25];
  while (large < MOST && !hold(sized(large))?.holds) [small, large] = [large, large * 1.25];
  if (large >= MOST) return own;
  while ((large - small) * Math.max(w, h) > SLIGHT) {
    const middle = (small + large) / 2;
    if (hold(sized(middle))?.holds) large = middle;
    else small = middle;
  }
  return sized(large);
}

/** What follows for a shape from what an edit did to it; nothing where its text has no part in that. */
function fittingOf(doc: Doc, was: Shape, shape: Shape, theme: ResolvedTheme): Fitting | undefined {
  if (shape.kind === 'line' || !hasText(shape) || shape.beh?.textAutoHeight) return undefined;
  const isOther = was.text !== shape.text;
  const isLarger =
    (isOther || was.style !== shape.style) &&
    plainTextOf(was) === plainTextOf(shape) &&
    letterSize(doc, shape, theme) > letterSize(doc, was, theme);
  const isSized = was.w !== shape.w || was.h !== shape.h || was.geom !== shape.geom || was.adj !== shape.adj;
  if (!isOther && !isLarger && !isSized) return undefined;
  const { w, h, beh } = shape;
  const style = effectiveStyle(doc, shape, theme);
  const held = hasOutline(doc, shape, style) && textWithin(doc, shape, style, GIVING_WAY);
  if (!held) return undefined;
  const stood = textWithin(doc, was, effectiveStyle(doc, was, theme), GIVING_WAY);
  const found = { shape, keepsIn: false, size: { w, h }, isLarger };
  if (!isOther && !isLarger) {
    // Who makes a shape too small for an old text sees it give way; one that burst out of it before stays as it was.
    const keepsIn = !beh?.keepsTextIn && stood?.holds === true && !isSameArea(held.rect, textArea(doc, shape, style));
    return keepsIn ? { ...found, keepsIn } : undefined;
  }
  const keepsIn = !beh?.keepsTextIn && !isSameArea(held.rect, textArea(doc, shape, style));
  // A size that was too small for the text before is meant.
  const isMeant = was.beh?.keepsTextIn && stood && !stood.holds;
  return {
    ...found,
    keepsIn: keepsIn || !held.holds,
    size: held.holds || isMeant ? { w, h } : sizeForText(doc, shape, theme),
  };
}

/** Shapes of one size whose letters get larger together stay of one size. */
function growAlike(doc: Doc, fittings: readonly Fitting[]): void {
  const sizes = new Map<string, Size>();
  const keyOf = ({ shape: { w, h } }: Fitting) => `${Math.round(w / SLIGHT)} ${Math.round(h / SLIGHT)}`;
  const together = fittings.filter(({ isLarger }) => isLarger);
  for (const fitting of together) {
    const { w, h } = sizes.get(keyOf(fitting)) ?? fitting.size;
    sizes.set(keyOf(fitting), { w: Math.max(w, fitting.size.w), h: Math.max(h, fitting.size.h) });
  }
  for (const fitting of together) {
    const { shape } = fitting;
    if (hasSizeOfItsOwn(doc, shape)) continue;
    const { w, h } = sizes.get(keyOf(fitting))!;
    fitting.size = { w: mayGrow(shape, 'w') ? w : shape.w, h: mayGrow(shape, 'h') ? h : shape.h };
  }
}

/** Gives a shape of a draft page another size about its middle. */
function sizeAboutMiddle(page: Page, now: Page, shape: Shape, { w, h }: Size): void {
  const { locX = 0.5, locY = 0.5 } = shape;
  const pin = { x: (shape.w - w) / 2 + locX * w, y: (shape.h - h) / 2 + locY * h };
  resizeShape(page, page.shapes[shape.id]!, w, h, intoFrame(now, shape, apply(worldMatrix(now, shape), pin)));
  for (let up = page.shapes[shape.parent ?? '']; up; up = page.shapes[up.parent ?? '']) growToMembers(page, up);
}

/** Shapes grow with a text that was typed or made larger, and what they would touch makes room. */
function growToTexts(before: Doc, after: Doc): Doc {
  const todo = after.pages.flatMap((page, at) => {
    const old = before.pages.find(({ id }) => id === page.id);
    if (!old || old.shapes === page.shapes) return [];
    const theme = themeOf(after, page);
    const fittings = [...pageChanges(old, page).changed].flatMap(id => {
      const [was, now] = [old.shapes[id], page.shapes[id]!];
      return (was && !isOnLockedLayer(page, now) && fittingOf(after, was, now, theme)) || [];
    });
    growAlike(after, fittings);
    return fittings.length > 0 ? { at, page, fittings } : [];
  });
  if (todo.length === 0) return after;
  return update(after, draft => {
    for (const { at, page, fittings } of todo) {
      const target = draft.pages[at]!;
      const grown = fittings.filter(
        ({ shape, size }) => Math.max(Math.abs(size.w - shape.w), Math.abs(size.h - shape.h)) > SLIGHT,
      );
      for (const { shape, keepsIn } of fittings) {
        if (keepsIn && !shape.beh?.keepsTextIn) target.shapes[shape.id]!.beh = { ...shape.beh, keepsTextIn: true };
      }
      for (const { shape, size } of grown) sizeAboutMiddle(target, page, shape, size);
      slots.roomForGrown?.(
        draft,
        target,
        page,
        grown.map(({ shape }) => shape.id),
      );
    }
  });
}

settledHooks.add(growToTexts, 'first');
