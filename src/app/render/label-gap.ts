import { apply } from '../core/geometry/matrix.ts';
import { flattenPath } from '../core/geometry/path.ts';
import { inflateRect, pointsBounds, rectsIntersect } from '../core/geometry/rect.ts';
import { parentMatrix } from '../core/model/frame.ts';
import { holdersOf } from '../core/process/steps.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { labelBox } from '../core/style/label-box.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Doc, FullStyle, Page, Point, Rect, ResolvedTheme, Segments, Shape } from '../core/types/index.ts';
import { luminance } from '../lib/color.ts';
import { darkBackground, isOnDark } from './dark-background.ts';

/** Inches between a text and the ends of the line that is cut for it. */
const AIR = 0.03;
/** Inches by which chords may miss a curve. */
const CHORD = 0.003;
/** Letters are lost on paper that is darker than this. */
const DARK = 0.4;

interface Context {
  doc: Doc;
  page: Page;
  theme: ResolvedTheme;
}

/**
 * The box that a line leaves free for its text. Nothing where the user has chosen a ground for the text, or where it needs
 * one of its own, since it stands on something dark.
 */
export function labelGap({ doc, page, theme }: Context, line: Shape, style: FullStyle): Rect | undefined {
  if (!line.text || !style.block.background || line.style?.block?.background !== undefined) return undefined;
  const isDark = (color: string) => luminance(color) < DARK;
  if (isDark(resolveColor(page.fill, theme, '#ffffff')) || darkBackground(doc, page, theme)) return undefined;
  const begin = page.shapes[line.conn?.begin?.shape ?? ''];
  for (const holder of [...holdersOf(page, line), ...(begin ? holdersOf(page, begin) : [])]) {
    const { fill } = effectiveStyle(doc, holder, theme);
    if (fill.type !== 'none' && isDark(resolveColor(fill.color, theme, '#ffffff'))) return undefined;
  }
  const box = labelBox(line, style);
  if (!box || isOnDark(doc, page, line, theme, pointsOf(page, line, box))) return undefined;
  return inflateRect(box, AIR);
}

/** The places on the page that tell what a text in the frame of its line stands on. */
function pointsOf(page: Page, line: Shape, { x, y, w, h }: Rect): Point[] {
  const M = parentMatrix(page, line);
  return [x, x + w / 2, x + w].map(at => apply(M, { x: at, y: y + h / 2 }));
}

/** A way without what lies in a box. */
export function cutFor(box: Rect | undefined, segs: Segments): Segments {
  if (!box) return segs;
  const lines = flattenPath(segs, CHORD).map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts));
  if (!lines.some(pts => rectsIntersect(pointsBounds(pts), box))) return segs;
  const cut: Segments = [];
  for (const pts of lines) {
    let isOpen = false;
    for (const [i, b] of pts.entries()) {
      const a = pts[i - 1];
      if (!a) continue;
      const [from, to] = spanIn(box, a, b);
      const at = (t: number): [number, number] => [a.x + t * (b.x - a.x), a.y + t * (b.y - a.y)];
      if (from >= to) {
        if (!isOpen) cut.push([0, a.x, a.y]);
        cut.push([1, b.x, b.y]);
        isOpen = true;
        continue;
      }
      if (from > 0) {
        if (!isOpen) cut.push([0, a.x, a.y]);
        cut.push([1, ...at(from)]);
      }
      isOpen = to < 1;
      if (isOpen) cut.push([0, ...at(to)], [1, b.x, b.y]);
    }
  }
  return cut;
}

/** The part of a straight way that lies in a box, as fractions; the first is no less than the second where none does. */
function spanIn({ x, y, w, h }: Rect, a: Point, b: Point): [from: number, to: number] {
  let [from, to] = [0, 1];
  for (const [start, way, least, most] of [
    [a.x, b.x - a.x, x, x + w],
    [a.y, b.y - a.y, y, y + h],
  ] as const) {
    if (Math.abs(way) < 1e-12) {
      if (start <= least || start >= most) return [1, 0];
      continue;
    }
    const [p, q] = [(least - start) / way, (most - start) / way];
    from = Math.max(from, Math.min(p, q));
    to = Math.min(to, Math.max(p, q));
  }
  return [from, to];
}
