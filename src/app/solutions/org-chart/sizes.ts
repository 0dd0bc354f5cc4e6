import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { dataScale } from '../../data/graphics/data-scale.ts';
import { isRound } from './position-commands.ts';
import { directReports, orgPeople, orgShapes } from './positions.ts';

const USUAL_FONT = 10;
const USUAL_MARGIN = 4;

/**
 * Makes the positions of a draft page smaller by a factor, with their letters and the air in and between them; gives the size of
 * the smallest letters.
 */
export function shrink(doc: Doc, page: Page, by: number): number {
  const now = plain(page);
  let least = Infinity;
  const smaller = (size: number) => {
    // What is rounded up would no longer fit into its position.
    const letters = Math.max(1, Math.floor(size * by * 2) / 2);
    least = Math.min(least, letters);
    return letters;
  };
  for (const id of orgPeople(now)) {
    const { w, h, style, text } = now.shapes[id]!;
    const usual = masterOf(doc, now.shapes[id]!)?.style?.char?.size ?? USUAL_FONT;
    const shape = page.shapes[id]!;
    Object.assign(shape, { w: w * by, h: h * by });
    const { marginL, marginR, marginT, marginB } = style?.block ?? {};
    const margin = (own = USUAL_MARGIN) => own * by;
    shape.style = {
      ...style,
      char: { ...style?.char, size: smaller(style?.char?.size ?? usual) },
      block: {
        ...style?.block,
        marginL: margin(marginL),
        marginR: margin(marginR),
        marginT: margin(marginT),
        marginB: margin(marginB),
      },
    };
    if (now.shapes[id]!.dg) shape.sol!.dataWidth = w / dataScale(now.shapes[id]!);
    for (const [p, { runs }] of (text?.paras ?? []).entries()) {
      for (const [r, { s }] of runs.entries()) if (s?.size) shape.text!.paras[p]!.runs[r]!.s!.size = smaller(s.size);
    }
  }
  page.layout.orgSpacing = (Number(now.layout.orgSpacing) || 1) * by;
  return least;
}

/** The size of the smallest letters of the positions that show on a page, in points. */
export function smallestLetters(doc: Doc, page: Page): number {
  const now = plain(page);
  const sizes = orgShapes(now).map(id => {
    const shape = now.shapes[id]!;
    return shape.style?.char?.size ?? masterOf(doc, shape)?.style?.char?.size ?? USUAL_FONT;
  });
  return Math.min(...sizes);
}

/** How much smaller a position has become with its chart. */
export function shrunkBy({ style }: Shape): number {
  const by = (style?.block?.marginL ?? USUAL_MARGIN) / USUAL_MARGIN;
  return style?.char?.size === undefined || by > 0.99 || by <= 0 ? 1 : by;
}

/** The size that the letters of a position had before it became smaller. */
export function ownSize(doc: Doc, shape: Shape): number {
  const usual = masterOf(doc, shape)?.style?.char?.size ?? USUAL_FONT;
  const size = shape.style?.char?.size ?? usual;
  const by = shrunkBy(shape) * (shape.sol!.lettersBy ?? 1);
  // Letters were rounded down when they became smaller.
  return Math.abs(size - usual * by) <= 0.5 ? usual : size / by;
}

/** Gives a draft position that became smaller larger letters again, with the air around them; `to` is 1 for the usual ones. */
function growLetters(doc: Doc, shape: Shape, to: number): void {
  const now = plain(shape);
  const from = shrunkBy(now);
  if (from === 1 || from >= to) return;
  const { char, block } = now.style!;
  const { lettersBy: _, ...sol } = now.sol!;
  const own = ownSize(doc, now);
  const size = Math.max(own * to, Math.min(own, char!.size!));
  const more = size / own / to;
  shape.sol = { ...sol, ...(more > 1.01 && { lettersBy: more }) };
  const { marginL, marginR, marginT, marginB } = block!;
  const margin = (own = USUAL_MARGIN) => (own / from) * to;
  shape.style = {
    ...now.style,
    char: { ...char, size: to === 1 ? Math.round(size) : Math.max(1, Math.floor(size * 2) / 2) },
    block: {
      ...block,
      marginL: margin(marginL),
      marginR: margin(marginR),
      marginT: margin(marginT),
      marginB: margin(marginB),
    },
  };
}

/** Gives the spacing of a draft page back what it lost with its positions. */
function growSpacing(page: Page, by: number): void {
  if (by > 1) page.layout.orgSpacing = (Number(plain(page).layout.orgSpacing) || 1) * by;
}

/** Gives the positions of a draft page the size back that they had before their chart was made to fit another page. */
export function unshrink(doc: Doc, page: Page): void {
  const now = plain(page);
  let most = 1;
  for (const id of orgPeople(now)) {
    const { w, h } = now.shapes[id]!;
    const by = shrunkBy(now.shapes[id]!);
    if (by === 1) continue;
    most = Math.max(most, 1 / by);
    Object.assign(page.shapes[id]!, { w: w / by, h: h / by });
    growLetters(doc, page.shapes[id]!, 1);
  }
  growSpacing(page, most);
}

/** Lets the letters of positions on a draft page that were made larger again grow with them. */
export function growWithCards(doc: Doc, page: Page, ids: readonly string[]): void {
  const now = plain(page);
  let most = 1;
  for (const id of ids) {
    const { w, h } = now.shapes[id]!;
    const usual = masterOf(doc, now.shapes[id]!);
    if (!usual) continue;
    const to = Math.min(1, w / usual.w, h / usual.h);
    most = Math.max(most, to / shrunkBy(now.shapes[id]!));
    growLetters(doc, page.shapes[id]!, to);
  }
  growSpacing(page, most);
}

/** Makes the data of cards smaller that had become so before they showed data; false where there are none on a draft page. */
export function shrinkData(doc: Doc, page: Page): boolean {
  const { shapes } = plain(page);
  let isAny = false;
  for (const id in shapes) {
    const { sol, dg, w } = shapes[id]!;
    const usual = sol?.org && dg && sol.dataWidth === undefined ? masterOf(doc, shapes[id]!)?.w : undefined;
    if (usual === undefined || w > 0.99 * usual) continue;
    page.shapes[id]!.sol!.dataWidth = usual;
    isAny = true;
  }
  return isAny;
}

/** Gives a position of a draft page the cards' design that another one has. */
export function designAlike(shape: Shape, model: Shape | undefined): void {
  const design = model?.sol?.style;
  if (!model || plain(shape).sol?.style === design) return;
  const { style: _, ...sol } = plain(shape).sol!;
  shape.sol = { ...sol, ...(design !== undefined && { style: design }) };
  if (shape.image) shape.image.round = isRound(design);
}

/**
 * Makes positions that came to a chart on a draft page look like those beside which they will stand: as large, with letters
 * of their size and cards of their design.
 */
export function sizeAlike(doc: Doc, page: Page, now: Page, manager: string, ids: readonly string[]): void {
  const colleague = directReports(now, manager).findLast(id => !ids.includes(id) && !now.shapes[id]!.hidden);
  const model = now.shapes[colleague ?? manager]!;
  const usual = masterOf(doc, model);
  if (!usual) return;
  const [across, down] = [model.w / usual.w, model.h / usual.h];
  const { char, block } = model.style ?? {};
  for (const id of ids) {
    const shape = page.shapes[id]!;
    designAlike(shape, model);
    const { style, w, h } = plain(shape);
    const own = masterOf(doc, plain(shape)) ?? { w, h };
    if (Math.abs(own.w * across - w) > 1e-3) shape.w = own.w * across;
    if (Math.abs(own.h * down - h) > 1e-3) shape.h = own.h * down;
    const scale = dataScale(model);
    if (scale < 1) shape.sol!.dataWidth = shape.w / scale;
    else if (shape.sol!.dataWidth) delete shape.sol!.dataWidth;
    const { lettersBy } = model.sol!;
    if (lettersBy) shape.sol!.lettersBy = lettersBy;
    else if (shape.sol!.lettersBy) delete shape.sol!.lettersBy;
    if (char?.size === style?.char?.size) continue;
    const { size: _, ...letters } = style?.char ?? {};
    const { block: __, ...rest } = style ?? {};
    shape.style = {
      ...rest,
      char: { ...letters, ...(char?.size !== undefined && { size: char.size }) },
      ...(block && { block: { ...block } }),
    };
  }
}
