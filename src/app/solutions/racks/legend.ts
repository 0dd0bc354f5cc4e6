import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { isEqual } from '../../core/equal.ts';
import { takesPart } from '../../core/model/layers.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { ColorRef, Doc, Page, Shape } from '../../core/types/index.ts';
import { sizeForRows } from '../../data/graphics/legend-place.ts';
import type { LegendRow } from '../../generators/business/legend.ts';

/** Masters that are no symbols: plain figures such as a room, texts, frames, plans, title blocks and legends. */
const NO_SYMBOLS = /^(?:basic|text|callout|cont|border|fp|dim|tb|legend)\.|^rcp\.grid$/;

/** Inches above and below the rows. */
const FRAME = 0.38;

export const isLegend = ({ sol }: Shape): boolean => sol?.symbolLegend === true;

const isSymbol = (page: Page, shape: Shape) =>
  shape.kind !== 'line' && !isLegend(shape) && shape.master && !NO_SYMBOLS.test(shape.master) && takesPart(page, shape);

/** Whether a shape is on paper: it is on no layer, or on one that prints. */
const prints = ({ layers }: Page, shape: Shape): boolean =>
  !shape.layers?.length || shape.layers.some(id => layers.find(layer => layer.id === id)?.print !== false);

/** The symbols of a page, also those that were grouped. */
function symbolsAmong(page: Page, ids: readonly string[]): Shape[] {
  return ids.flatMap(id => {
    const shape = page.shapes[id];
    if (!shape || !prints(page, shape)) return [];
    return isSymbol(page, shape) ? shape : symbolsAmong(page, shape.children ?? []);
  });
}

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
  for (const shape of symbolsAmong(page, page.root)) {
    const name = masterOf(doc, shape)?.name ?? shape.master!;
    const known = symbols.get(name);
    if (known) known.count++;
    else symbols.set(name, { id: shape.master!, count: 1 });
  }
  return [...symbols]
    .sort(([a, { count: m }], [b, { count: n }]) => n - m || a.localeCompare(b, 'en'))
    .map(([name, { id, count }]) => rowOf(id, `${count} × ${name}`));
}

/** Brings the legends of a draft page up to date, and gives those that were not; `now` is the page as plain records. */
export function updateLegends(doc: Doc, page: Page, now: Page): string[] {
  const legends = now.root.filter(id => isLegend(now.shapes[id]!));
  if (legends.length === 0) return [];
  const rows = legendRows(doc, now);
  const old = legends.filter(id => !isEqual(now.shapes[id]!.sol!.rows, rows));
  for (const id of old) {
    const size = sizeForRows(now, id, rows.length, FRAME);
    page.shapes[id]!.sol!.rows = rows.map(row => ({ ...row }));
    Object.assign(page.shapes[id]!, size);
  }
  return old;
}
