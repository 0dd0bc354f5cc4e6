import type { WorkPage } from '../model/work-page.ts';
import { effectiveStyle } from '../style/effective.ts';
import { textArea } from '../style/text-area.ts';
import { layoutText, wrapOf } from '../text/layout.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, FullStyle, ResolvedTheme, Shape, TextRect } from '../types/index.ts';

const MIN_HEIGHT = 0.25;
/** Air below the text, in inches. */
const SLACK = 0.02;
const MAX_PASSES = 12;
/** Heights that differ by less are the same. */
const SLIGHT = 0.005;

/** Gives changed shapes that follow their text its height, or the one that the user chose where that is more. */
export function fitTextHeights(work: WorkPage): void {
  for (const id of work.changed) {
    noteChosenHeight(work, id);
    fitTextHeight(work, id);
  }
}

/** A height that an edit gave a shape is the least that it has from now on. */
function noteChosenHeight(work: WorkPage, id: string): void {
  const [was, shape] = [work.before?.shapes[id], work.get(id)];
  if (!was || !shape?.beh?.textAutoHeight || !shape.text || shape.kind === 'line') return;
  const { leastHeight, ...beh } = shape.beh;
  if (!was.beh?.textAutoHeight) {
    // Whoever wants a shape to fit its text wants no room below it.
    if (leastHeight !== undefined && leastHeight === was.beh?.leastHeight) work.put(id, { beh });
    return;
  }
  const { h } = shape;
  if (h === was.h) return;
  const isLower = leastHeight !== undefined && h < leastHeight;
  if (isLower || Math.abs(h - textHeight(work.doc, shape, themeOf(work.doc, work.page))) > SLIGHT)
    work.put(id, { beh: { ...beh, leastHeight: h } });
}

/** Gives a shape that follows its text its height. The top edge stays, in the shape's own frame. */
export function fitTextHeight(work: WorkPage, id: string): void {
  const shape = work.get(id);
  if (!shape?.beh?.textAutoHeight || !shape.text || shape.kind === 'line') return;
  const h = Math.max(shape.beh.leastHeight ?? 0, textHeight(work.doc, shape, themeOf(work.doc, work.page)));
  const growth = h - shape.h;
  if (Math.abs(growth) <= SLIGHT) return;
  const angle = ((shape.angle ?? 0) * Math.PI) / 180;
  const down = growth * (shape.locY ?? 0.5);
  work.put(id, { h, x: shape.x + Math.sin(angle) * down, y: shape.y + Math.cos(angle) * down });
}

/** The height at which a shape holds its text. */
export function textHeight(doc: Doc, shape: Shape, theme: ResolvedTheme): number {
  const style = effectiveStyle(doc, shape, theme);
  let h = shape.h;
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    // An outline may leave a part of the height to the text, and a larger one another part.
    const trial = h === shape.h ? shape : { ...shape, h };
    const area = textArea(doc, trial, style);
    const beside = h - (area.b - area.t);
    const next = Math.max(MIN_HEIGHT, neededHeight(shape, style, area) + SLACK + beside);
    const isSettled = Math.abs(next - h) <= 0.001 || Math.abs(beside) < 1e-6;
    h = next;
    if (isSettled) break;
  }
  return h;
}

/** The height that a text asks of its area, in inches. */
function neededHeight({ text, beh }: Shape, { char, para, block }: FullStyle, { l, r }: TextRect): number {
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, direction } = block;
  const wrap = wrapOf({ beh });
  const layout = (width: number, wraps = wrap) =>
    layoutText(text!, char, para, Math.max(1, width), 1000, 'top', { wrap: wraps, margin: Math.min(marginL, marginR) });
  if (direction !== 'vertical') {
    return (layout((r - l) * 72 - marginL - marginR).h + marginT + marginB) / 72;
  }
  // The lines run up the shape: it is as high as they must be long to fit side by side.
  const across = (r - l) * 72 - marginT - marginB;
  const whole = layout(1e5, false);
  let [short, long] = [0, whole.w];
  if (wrap !== true || whole.h > across) short = long;
  while (long - short > 0.5) {
    const middle = (short + long) / 2;
    if (layout(middle).h <= across + 0.01) long = middle;
    else short = middle;
  }
  return (long + marginL + marginR) / 72;
}
