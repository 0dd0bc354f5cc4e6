import type { VNode } from 'preact';
import { svgMatrix } from '../core/geometry/matrix.ts';
import { inflateRect, rectsIntersect, unionRect } from '../core/geometry/rect.ts';
import { altTextOf } from '../core/model/alt-text.ts';
import { parentMatrix, shapeBounds } from '../core/model/frame.ts';
import { takesPart } from '../core/model/layers.ts';
import { allIdsInOrder } from '../core/model/tree.ts';
import { proofLanguage } from '../core/store/proof-language.ts';
import { visualBounds } from '../core/style/geometry.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Doc, Page, Rect, Shape } from '../core/types/index.ts';
import { backPages } from './back-pages.ts';
import { type ContextOptions, type RenderContext, renderContext } from './context.ts';
import { isDimension } from './dimension/dimension.ts';
import { effectBounds } from './effect-bounds.ts';
import { extrasBounds } from './extras-bounds.ts';
import { outsideTexts } from './outside-texts.ts';
import { roadBounds } from './plan/road-bounds.ts';
import { isWall } from './plan/walls.tsx';
import { portable } from './portable.ts';
import { renderShape, renderShapes } from './render-shape.tsx';
import { svgText } from './svg-text.ts';

const SVG_FILE: Record<string, string> = {
  version: '1.1',
  xmlns: 'http://www.w3.org/2000/svg',
  'xmlns:xlink': 'http://www.w3.org/1999/xlink',
};

/** What of a page is shown, and how. */
export interface ExportArea
  extends Pick<ContextOptions, 'prefix' | 'hitW' | 'printing' | 'links' | 'meta' | 'pageHref' | 'pictureAddress'> {
  /** Anything else is the whole page. */
  area?: 'view' | 'selection' | 'drawing' | (string & {});
  /** Page inches, for the area "view". */
  view?: Rect;
  /** For the area "selection". */
  ids?: readonly string[];
  /** Inches around the areas "selection" and "drawing", 0.1 when absent. */
  margin?: number;
  /** Absent for the page's own colour, null for none. */
  background?: string | null;
  noBackPages?: boolean;
  /** The title of a file that holds only this. */
  title?: string;
  /** For other programs, which may lack fonts and read only the first edition of SVG. */
  portable?: boolean;
}

/** The rectangle of the page that a shape covers with all that is drawn or written beside it. */
export const shownBounds = (doc: Doc, page: Page, shape: Shape): Rect =>
  [extrasBounds, outsideTexts, roadBounds].reduce(
    (all, boundsOf) => unionRect(all, boundsOf(doc, page, shape)),
    visualBounds(doc, page, shape),
  );

/** The rectangle of the page that an area covers. */
export function exportBounds(doc: Doc, page: Page, { area, view, ids, margin = 0.1 }: ExportArea): Rect {
  if (area === 'view' && view) return { ...view };
  const whole = { x: 0, y: 0, w: page.w, h: page.h };
  const shown = area === 'selection' ? ids : area === 'drawing' ? page.root : undefined;
  if (!shown) return whole;
  const shapes = shown
    .flatMap(id => page.shapes[id] ?? [])
    .filter(shape => area !== 'drawing' || (!shape.sol?.background && takesPart(page, shape)));
  const bounds = shapes.reduce<Rect | null>((all, shape) => unionRect(all, shownBounds(doc, page, shape)), null);
  const framed = inflateRect(bounds ?? whole, margin);
  // Wide lines, shadows and the like lie in the margin, which grows where they reach beyond it.
  return margin > 0 ? shapes.reduce((all, shape) => unionRect(all, effectBounds(doc, page, shape)), framed) : framed;
}

/** The top-level shapes of which something may show in a part of the page: what lies beside a page stays at home. */
function inSight(doc: Doc, page: Page, part: Rect): string[] {
  const isThere = (box: Rect) => rectsIntersect(box, part);
  return page.root.filter(id => {
    const shape = page.shapes[id];
    if (!shape || isDimension(shape) || isWall(shape) || isThere(shapeBounds(page, shape))) return true;
    return isThere(effectBounds(doc, page, shape)) || isThere(shownBounds(doc, page, shape));
  });
}

/** The given shapes that are members of groups, each where its group has it; a group among them shows its own. */
function renderMembers(ctx: RenderContext, ids: ReadonlySet<string>): VNode[] {
  const { page } = ctx;
  const isShown = ({ parent }: Shape): boolean =>
    parent !== undefined && (ids.has(parent) || isShown(page.shapes[parent]!));
  return allIdsInOrder(page).flatMap(id => {
    const shape = page.shapes[id]!;
    if (!ids.has(id) || shape.parent === undefined || isShown(shape)) return [];
    return (
      <g key={id} transform={svgMatrix(parentMatrix(page, shape))}>
        {renderShape(ctx, shape)}
      </g>
    );
  });
}

/** A page, or an area of it, as the text of an SVG file; the bounds are those shown, in page inches. */
export function pageSvg(doc: Doc, page: Page, area: ExportArea = {}): { svg: string; bounds: Rect } {
  const bounds = exportBounds(doc, page, area);
  const { x, y, w, h } = bounds;
  const { prefix = 'x-', hitW = 0, links, meta, pageHref, printing, pictureAddress } = area;
  const shared = { hitW, printing, links, pageHref, pictureAddress, keepWidths: area.portable, altText: true };
  const selected = area.area === 'selection' && area.ids ? new Set(area.ids) : undefined;
  const hasBackground = page.root.some(id => page.shapes[id]?.sol?.background && (selected?.has(id) ?? true));
  const onPaper = Boolean(selected || area.noBackPages) && !hasBackground;
  const ctx = renderContext(doc, page, { ...shared, prefix, meta, onPaper });
  // A chosen line may run on one that isn't shown.
  if (area.area === 'selection') ctx.trunks = undefined;
  const background = area.background === undefined ? page.fill || '#ffffff' : area.background;
  const behind = selected || area.noBackPages ? [] : backPages(doc, page);
  const said = selected ? '' : altTextOf(page);
  // In a PDF browsers tell only of what is painted; the paper stands for the whole page there.
  const described = said ? { role: 'img' as const, 'aria-label': said } : undefined;
  const tree = (
    <svg
      {...SVG_FILE}
      lang={area.portable ? proofLanguage() : undefined}
      aria-label={(!printing && said) || undefined}
      width={`${w}in`}
      height={`${h}in`}
      viewBox={`${x} ${y} ${w} ${h}`}
    >
      {area.title && <title>{area.title}</title>}
      {background && (
        <rect
          x={x}
          y={y}
          width={w}
          height={h}
          fill={resolveColor(background, ctx.theme)}
          {...(printing && described)}
        />
      )}
      {behind.map((back, n) => (
        <g key={back.id}>
          {renderShapes(renderContext(doc, back, { ...shared, prefix: `${prefix}b${n}-` }), inSight(doc, back, bounds))}
        </g>
      ))}
      {renderShapes(ctx, selected ? page.root.filter(id => selected.has(id)) : inSight(doc, page, bounds))}
      {selected && renderMembers(ctx, selected)}
    </svg>
  );
  const text = svgText(tree, area.portable ? portable : undefined);
  return { svg: `<?xml version="1.0" encoding="UTF-8"?>\n${text}`, bounds };
}
