import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { dataScale } from '../../data/graphics/data-scale.ts';
import { isRound } from './position-commands.ts';
import { directReports, orgPeople } from './positions.ts';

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

/** Gives the positions of a draft page the size back that they had before their chart was made to fit another page. */
export function unshrink(doc: Doc, page: Page): void {
  const now = plain(page);
  let least = 1;
  for (const id of orgPeople(now)) {
    const { w, h, style } = now.shapes[id]!;
    const by = (style?.block?.marginL ?? USUAL_MARGIN) / USUAL_MARGIN;
    const size = style?.char?.size;
    if (by > 0.99 || by <= 0 || size === undefined) continue;
    least = Math.min(least, by);
    const usual = masterOf(doc, now.shapes[id]!)?.style?.char?.size ?? USUAL_FONT;
    // Letters were rounded down when they became smaller.
    const isUsual = Math.abs(size - usual * by) <= 0.5;
    const { marginL, marginR, marginT, marginB } = style!.block!;
    const margin = (own = USUAL_MARGIN) => own / by;
    Object.assign(page.shapes[id]!, {
      w: w / by,
      h: h / by,
      style: {
        ...style,
        char: { ...style!.char, size: isUsual ? usual : Math.round(size / by) },
        block: {
          ...style!.block,
          marginL: margin(marginL),
          marginR: margin(marginR),
          marginT: margin(marginT),
          marginB: margin(marginB),
        },
      },
    });
  }
  if (least < 1) page.layout.orgSpacing = (Number(now.layout.orgSpacing) || 1) / least;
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
