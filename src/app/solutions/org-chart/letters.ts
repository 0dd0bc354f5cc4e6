import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { longestWord } from '../../core/style/text-area.ts';
import { layoutText } from '../../core/text/layout.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, RichText, Shape } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { orgPeople, orgShapes } from './positions.ts';
import { ownSize, shrunkBy } from './sizes.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** How much larger the letters of a position are than its card, which was made smaller, would have them. */
    lettersBy?: number;
  }
}

/** Steps between the sizes that are tried, as factors. */
const STEP = 1.05;
/** For so many of all texts larger letters mean no more lines. */
const MOST = 0.9;

const scaled = (text: RichText, by: number): RichText => ({
  paras: text.paras.map(para => ({
    ...para,
    runs: para.runs.map(run => (run.s?.size ? { ...run, s: { ...run.s, size: run.s.size * by } } : run)),
  })),
});

/** Up to which factor the letters of a card can be larger: for its text to fit, and for it to have no more lines. */
function roomOf(doc: Doc, page: Page, shape: Shape): { fits: number; sameLines: number } {
  const most = 1 / shrunkBy(shape) / (shape.sol!.lettersBy ?? 1);
  if (!shape.text) return { fits: most, sameLines: most };
  const style = effectiveStyle(doc, shape, themeOf(doc, page));
  const { size = 10 } = style.char;
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4 } = style.block;
  const [w, h] = [72 * (r - l) - marginL - marginR, 72 * (b - t) - marginT - marginB];
  const found = { fits: 1, sameLines: 1 };
  let lines = 0;
  for (let by = 1; by <= most * 1.001; by *= STEP) {
    const text = scaled(shape.text, by);
    const char = { ...style.char, size: size * by };
    const layout = layoutText(text, char, style.para, w, h, 'middle');
    lines ||= layout.lines.length;
    if (layout.lines.length > lines && found.sameLines === 1) found.sameLines = by / STEP;
    const word = 72 * longestWord({ ...shape, text }, { ...style, char }) - marginL - marginR;
    if (by > 1 && (layout.h > h || word > w)) break;
    found.fits = by;
  }
  if (found.sameLines === 1 && lines > 0) found.sameLines = found.fits;
  return found;
}

/** Lets the letters of positions on a draft page that became smaller be as large as their cards allow. */
export function enlargeLetters(doc: Doc, page: Page): void {
  const now = plain(page);
  const drawing = { ...original(doc), masters: plain(doc.masters) };
  const rooms = orgShapes(now).map(id => roomOf(drawing, now, now.shapes[id]!));
  const most = rooms.map(({ sameLines }) => sameLines).sort((a, b) => b - a)[Math.floor(MOST * (rooms.length - 1))];
  const by = Math.min(most ?? 1, ...rooms.map(({ fits }) => fits));
  if (by <= 1) return;
  const larger = (size: number) => Math.floor(size * by * 2) / 2;
  for (const id of orgPeople(now)) {
    const { style, text, sol } = now.shapes[id]!;
    const shape = page.shapes[id]!;
    const size = larger(style!.char!.size!);
    shape.style = { ...style, char: { ...style?.char, size } };
    shape.sol = { ...sol, lettersBy: size / ownSize(drawing, now.shapes[id]!) / shrunkBy(now.shapes[id]!) };
    for (const [p, { runs }] of (text?.paras ?? []).entries()) {
      for (const [r, { s }] of runs.entries()) if (s?.size) shape.text!.paras[p]!.runs[r]!.s!.size = larger(s.size);
    }
  }
}
