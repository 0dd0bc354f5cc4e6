import { isEqual } from '../../core/equal.ts';
import { svgMatrix } from '../../core/geometry/matrix.ts';
import { activeLayers } from '../../core/model/active-layers.ts';
import { everyShape, foundOnPage, idsOfKind } from '../../core/model/found-on-page.ts';
import { isOnShownLayer } from '../../core/model/layers.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { type ExtraRenderer, recalcHooks, renderExtensions, settledHooks } from '../../core/registries/hooks.ts';
import type { DataGraphic, DataGraphicItem, DataGraphicRule, Doc, Page, Shape } from '../../core/types/index.ts';
import { original, plain, update } from '../../core/update.ts';
import { type LegendRow, legendPlaces, legendScale, ROW_H } from '../../generators/business/legend.ts';
import { atOnce } from '../../lib/pieces.ts';
import { round5 } from '../../render/round.ts';
import { mirrorAbout, writingMirror } from '../../render/text-turn.ts';
import { captionOf, dataValue, findField } from '../fields.ts';
import { orderOf } from '../value-order.ts';
import { drawDgIcon } from './icon.tsx';
import { heightOf, sizeForRows, WIDTH } from './legend-place.ts';
import { ruleMatches, valueColor } from './rules.ts';
import { GRADED_SETS, MOST_COLORS } from './styles.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The data graphic that a legend explains. */
    legend?: string;
  }
}

const legendsOn = idsOfKind(({ sol }) => Boolean(sol?.legend));

/** What people call a field: the caption that it has on shapes. */
function captionIn({ pages }: Doc, name: string): string {
  for (const { shapes } of pages) {
    for (const { data } of Object.values(shapes)) {
      const field = findField(data, name);
      if (field) return captionOf(field);
    }
  }
  return name;
}

const GRADES = ['Highest', 'High', 'Medium', 'Low', 'Lowest'];

/** The rules for single values in the order of these, if they are numbers or have some; words stay as they were put. */
function inOrder(rules: readonly DataGraphicRule[]): readonly DataGraphicRule[] {
  const values = rules.map(({ a = '' }) => a);
  if (rules.some(({ op }, i) => op !== '=' || !/\d/.test(values[i]!))) return rules;
  return [...rules.keys()].sort(atOnce(orderOf(values))).map(i => rules[i]!);
}

/** The rows of an item for shapes with some values. */
function itemRows(item: DataGraphicItem, field: string, values: ReadonlySet<string>): LegendRow[] {
  const { kind, style = 'flags' } = item;
  const rules = inOrder(item.rules ?? []);
  const icon = (label: string, i: number): LegendRow => ({
    kind,
    label: `${field}: ${label}`,
    icon: { set: style, i },
  });
  switch (kind) {
    case 'color':
      // Without rules each value has a colour of its own.
      if (!item.rules?.length) {
        const own = [...values].filter(Boolean).slice(0, MOST_COLORS);
        return inOrder(own.map(a => ({ op: '=', a }))).map(({ a = '' }) => ({
          kind,
          label: `${field} ${a}`,
          color: valueColor(a),
        }));
      }
      return rules.map(({ op, a = '', b, color }) => {
        const end = op === 'between' && b ? ` – ${b}` : '';
        return { kind, label: `${field} ${op === '=' ? '' : `${op} `}${a}${end}`, color };
      });
    case 'icon':
      if (rules.length === 0) return (GRADED_SETS.has(style) ? GRADES : ['High', 'Medium', 'Low']).map(icon);
      return rules.map(({ a = '', icon: i = 0 }) => icon(a, i));
    case 'bar':
      return [{ kind, label: `Data bar: ${field}` }];
    default:
      // A text says itself what it is.
      return [];
  }
}

/** The shapes of a page that show data graphics. */
const shownOn = foundOnPage<readonly Shape[]>(
  shapes => everyShape(shapes).filter(({ dg }) => dg !== undefined),
  (was, now) => was?.data === now?.data && was?.dg === now?.dg && was?.layers === now?.layers,
);

/** The items of a data graphic without the rules for single values that none of some shapes has. */
function itemsFor({ items }: DataGraphic, shapes: readonly Shape[]): DataGraphicItem[] {
  return items.map(item => {
    if (!item.rules?.some(({ op }) => op === '=') || shapes.length === 0) return item;
    const values = new Set(shapes.map(shape => dataValue(shape, item.field) ?? ''));
    const isThere = (rule: DataGraphicRule) => [...values].some(value => value && ruleMatches(rule, value));
    return { ...item, rules: item.rules.filter(rule => rule.op !== '=' || isThere(rule)) };
  });
}

function rowsOf(doc: Doc, graphic: DataGraphic, shapes: readonly Shape[]): LegendRow[] {
  return itemsFor(graphic, shapes).flatMap(item => {
    const values = new Set(shapes.map(shape => dataValue(shape, item.field) ?? ''));
    const rows = itemRows(item, captionIn(doc, item.field), values);
    // No rule is left of the item's own.
    return item.rules?.length === 0 && graphic.items.some(({ id, rules }) => id === item.id && rules?.length)
      ? []
      : rows;
  });
}

/**
 * What a legend on a plain page says that was made for a data graphic: all that shapes show there, but for what other legends
 * were made for; where they show nothing, all of the data graphic.
 */
export function legendRows(
  doc: Doc,
  page: Page,
  graphic: DataGraphic,
  graphics: Doc['dataGraphics'] = doc.dataGraphics,
): LegendRow[] {
  const legends = new Set(legendsOn(page).map(id => page.shapes[id]!.sol!.legend));
  const shown = new Map<string, Shape[]>();
  for (const shape of shownOn(page)) {
    // What a hidden layer holds isn't explained: everybody reads the legend.
    if (!isOnShownLayer(page, shape)) continue;
    const dg = shape.dg!;
    if (dg !== graphic.id && (legends.has(dg) || !Object.hasOwn(graphics, dg))) continue;
    shown.set(dg, [...(shown.get(dg) ?? []), shape]);
  }
  if (shown.size === 0) return rowsOf(doc, graphic, []);
  const first = shown.has(graphic.id) ? [graphic.id] : [];
  const rows = [...new Set([...first, ...shown.keys()])].flatMap(id =>
    rowsOf(doc, id === graphic.id ? graphic : graphics[id]!, shown.get(id)!),
  );
  return rows.filter((row, i) => rows.findIndex(other => isEqual(other, row)) === i);
}

/** Puts a legend of a data graphic at the top right of a draft page, or where it hides nothing; gives its id. */
export function addLegend(doc: Doc, page: Page, graphic: DataGraphic): string {
  const id = nextShapeId(doc);
  const rows = legendRows(original(doc), plain(page), plain(graphic), plain(doc.dataGraphics));
  const h = heightOf(rows.length);
  const layers = activeLayers(page);
  page.shapes[id] = {
    id,
    kind: 'shape',
    name: 'Legend',
    x: page.w - 1.4,
    y: 0.4 + h / 2,
    w: WIDTH,
    h,
    geom: { t: 'gen', g: 'dgLegend', p: { dg: graphic.id } },
    sol: { legend: graphic.id, rows },
    style: {
      fill: { type: 'solid', color: '#ffffff' },
      line: { color: '@dk1+50', weight: 0.5 },
      char: { size: 8 },
    },
    ...(layers.length > 0 && { layers }),
  };
  page.root.push(id);
  return id;
}

/** Gives a legend of a draft page its rows, and room for them; says whether anything changed. */
function renewLegend(page: Page, id: string, rows: LegendRow[]): boolean {
  if (isEqual(plain(page).shapes[id]!.sol?.rows, rows)) return false;
  const size = sizeForRows(plain(page), id, rows.length);
  page.shapes[id]!.sol!.rows = rows;
  Object.assign(page.shapes[id]!, size);
  return true;
}

/** Makes the legends of a drawing say what its data graphics are now; to be called where one was changed. */
export function renewLegends(doc: Doc): void {
  const graphics = plain(doc.dataGraphics);
  for (const [at, page] of original(doc).pages.entries()) {
    for (const id of legendsOn(page)) {
      const draft = doc.pages[at]!;
      const graphic = graphics[page.shapes[id]!.sol!.legend!];
      if (graphic && draft.shapes[id])
        renewLegend(draft, id, legendRows(original(doc), plain(draft), graphic, graphics));
    }
  }
}

/** Legends lose what no shape of their page shows any more and what another legend explains, and tell what is new there. */
recalcHooks.add(({ doc, before, page, changed, base }) => {
  if (!before || legendsOn(base).length === 0) return;
  if (shownOn(base) === shownOn(before) && legendsOn(base) === legendsOn(before)) return;
  const graphics = plain(doc.dataGraphics);
  for (const id of legendsOn(base)) {
    const graphic = graphics[base.shapes[id]!.sol!.legend!];
    if (graphic && renewLegend(page, id, legendRows(original(doc), base, graphic, graphics))) changed.add(id);
  }
}, 'last');

/** Legends follow layers that are hidden or shown. */
settledHooks.add((before, after) => {
  const old = new Map(before.pages.map(page => [page.id, page]));
  const isOther = after.pages.some(page => {
    const was = old.get(page.id);
    return was && was.layers !== page.layers && legendsOn(page).length > 0;
  });
  return isOther ? update(after, renewLegends) : after;
});

/** A legend with larger letters grows away from the edges of the page that are nearest to it. */
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], base.shapes[id]];
    if (!was || !(now?.sol?.legend || now?.sol?.symbolLegend)) continue;
    const k = legendScale(now) / legendScale(was);
    if (k === 1 || was.w !== now.w || was.h !== now.h) continue;
    const { x, y, w, h, parent, angle } = now;
    Object.assign(page.shapes[id]!, { w: k * w, h: k * h });
    if (parent || angle) continue;
    const inward = (at: number, whole: number) => (at > whole / 2 ? -0.5 : 0.5) * (k - 1);
    Object.assign(page.shapes[id]!, { x: x + inward(x, base.w) * w, y: y + inward(y, base.h) * h });
  }
});

/** The icons that the rows of a legend explain. */
const renderLegendIcons: ExtraRenderer = (_, page, shape) => {
  const rows = shape.sol?.legend ? shape.sol.rows : undefined;
  if (!rows?.some(row => row.icon)) return null;
  const mirror = writingMirror(page, shape);
  const { scale: k, at: placeOf } = legendPlaces(shape, rows, shape.w, shape.h);
  return rows.map(({ icon }, at) => {
    if (!icon) return null;
    const size = k * (icon.set === 'stars' ? 0.05 : 0.16);
    const row = placeOf(at);
    const [x, y] = [k * (row.x + (icon.set === 'stars' ? 0.07 : 0.1)), k * (row.y + ROW_H / 2) - size / 2];
    const back = mirror ? `${svgMatrix(mirrorAbout(mirror, x + size / 2, y + size / 2))} ` : '';
    return (
      <g key={at} pointer-events="none" transform={`${back}translate(${round5(x)} ${round5(y)})`}>
        {drawDgIcon(icon.set, icon.i, size)}
      </g>
    );
  });
};

renderExtensions.more.push(renderLegendIcons);
