import { isEqual } from '../../core/equal.ts';
import { svgMatrix } from '../../core/geometry/matrix.ts';
import { activeLayers } from '../../core/model/active-layers.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { type ExtraRenderer, recalcHooks, renderExtensions } from '../../core/registries/hooks.ts';
import type { DataGraphic, DataGraphicItem, Doc, Page } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { type LegendRow, legendScale, ROW_H, TITLE_H } from '../../generators/business/legend.ts';
import { round5 } from '../../render/round.ts';
import { mirrorAbout, writingMirror } from '../../render/text-turn.ts';
import { captionOf, findField } from '../fields.ts';
import { drawDgIcon } from './icon.tsx';
import { GRADED_SETS } from './styles.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The data graphic that a legend explains. */
    legend?: string;
  }
}

const WIDTH = 2.4;
const heightOf = (rows: readonly unknown[]) => 0.35 + ROW_H * rows.length;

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

function itemRows({ kind, rules = [], style = 'flags' }: DataGraphicItem, field: string): LegendRow[] {
  const icon = (label: string, i: number): LegendRow => ({
    kind,
    label: `${field}: ${label}`,
    icon: { set: style, i },
  });
  switch (kind) {
    case 'color':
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

/** What a legend says about a data graphic. */
export const legendRows = (doc: Doc, { items }: DataGraphic): LegendRow[] =>
  items.flatMap(item => itemRows(item, captionIn(doc, item.field)));

/** Puts a legend of a data graphic at the top right of a draft page; gives its id. */
export function addLegend(doc: Doc, page: Page, graphic: DataGraphic): string {
  const id = nextShapeId(doc);
  const rows = legendRows(original(doc), plain(graphic));
  const h = heightOf(rows);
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

/** Makes the legends of a drawing say what a data graphic is now; to be called where one was changed. */
export function renewLegends(doc: Doc, graphic: DataGraphic): void {
  const rows = legendRows(original(doc), plain(graphic));
  for (const [at, { shapes }] of original(doc).pages.entries()) {
    for (const shape of Object.values(shapes)) {
      const { id, sol, y, h, locY = 0.5, angle } = shape;
      if (sol?.legend !== graphic.id || isEqual(sol.rows, rows)) continue;
      const legend = doc.pages[at]!.shapes[id]!;
      legend.sol!.rows = rows;
      if (sol.rows?.length === rows.length) continue;
      legend.h = legendScale(shape) * heightOf(rows);
      // It grows downward.
      if (!angle) legend.y = y + (legend.h - h) * locY;
    }
  }
}

/** A legend with larger letters grows away from the edges of the page that are nearest to it. */
recalcHooks.add((_doc, before, page, changed, base) => {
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
  const k = legendScale(shape);
  return rows.map(({ icon }, at) => {
    if (!icon) return null;
    const size = k * (icon.set === 'stars' ? 0.05 : 0.16);
    const [x, y] = [k * (icon.set === 'stars' ? 0.07 : 0.1), k * (TITLE_H + ROW_H * (at + 0.5)) - size / 2];
    const back = mirror ? `${svgMatrix(mirrorAbout(mirror, x + size / 2, y + size / 2))} ` : '';
    return (
      <g key={at} pointer-events="none" transform={`${back}translate(${round5(x)} ${round5(y)})`}>
        {drawDgIcon(icon.set, icon.i, size)}
      </g>
    );
  });
};

renderExtensions.more.push(renderLegendIcons);
