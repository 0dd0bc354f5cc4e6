import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { takesPart } from '../../core/model/layers.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { ColorRef, Doc, Page, Shape } from '../../core/types/index.ts';
import { type LegendRow, legendScale } from '../../generators/business/legend.ts';
import { resizeDown } from '../resize-down.ts';

/** Masters that are no symbols: texts, frames, plans, title blocks and legends. */
const NO_SYMBOLS = /^(?:text|callout|cont|border|fp|dim|tb|legend)\.|^rcp\.grid$/;

/** Inches above and below the rows, and of a row. */
const FRAME = 0.38;
const ROW = 0.22;

export const isLegend = ({ sol }: Shape): boolean => sol?.symbolLegend === true;

const isSymbol = (page: Page, shape: Shape) =>
  shape.kind !== 'line' && !isLegend(shape) && shape.master && !NO_SYMBOLS.test(shape.master) && takesPart(page, shape);

const plainColor = (color: ColorRef | undefined) => (color?.startsWith('@') ? undefined : color);

function rowOf(id: string, label: string): LegendRow {
  const master = builtinMaster(id);
  if (!master || master.kind === 'line') return { kind: 'text', label };
  const { w, h, style, text = '' } = master;
  const line = plainColor(style?.line?.color);
  const fill = style?.fill?.type === 'solid' ? plainColor(style.fill.color) : undefined;
  return {
    kind: 'text',
    label,
    master: id,
    mw: w,
    mh: h,
    ...(line && { line }),
    ...(fill && { fill }),
    ...(text && text.length <= 4 && { text }),
  };
}

/** The symbols of a page with their counts, most first. */
export function legendRows(doc: Doc, page: Page): LegendRow[] {
  const symbols = new Map<string, { id: string; count: number }>();
  for (const id of page.root) {
    const shape = page.shapes[id]!;
    if (!isSymbol(page, shape)) continue;
    const name = masterOf(doc, shape)?.name ?? shape.master!;
    const known = symbols.get(name);
    if (known) known.count++;
    else symbols.set(name, { id: shape.master!, count: 1 });
  }
  return [...symbols]
    .sort(([a, { count: m }], [b, { count: n }]) => n - m || a.localeCompare(b, 'en'))
    .map(([name, { id, count }]) => rowOf(id, `${count} × ${name}`));
}

/** Brings the legends of a draft page up to date; `now` is the page as plain records. */
export function updateLegends(doc: Doc, page: Page, now: Page): void {
  const legends = now.root.filter(id => isLegend(now.shapes[id]!));
  if (legends.length === 0) return;
  const rows = legendRows(doc, now);
  for (const id of legends) {
    const legend = page.shapes[id]!;
    legend.sol!.rows = rows.map(row => ({ ...row }));
    resizeDown(legend, legendScale(now.shapes[id]!) * (FRAME + ROW * rows.length));
  }
}
