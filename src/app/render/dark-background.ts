import { spanAt } from '../core/geometry/coverage.ts';
import { apply } from '../core/geometry/matrix.ts';
import { PlaceIndex } from '../core/geometry/place-index.ts';
import { pointInRect } from '../core/geometry/rect.ts';
import { intoBox, parentMatrix, routePoints, shapeBounds, worldMatrix } from '../core/model/frame.ts';
import { takesPart } from '../core/model/layers.ts';
import { hasText } from '../core/model/rich-text.ts';
import { allIdsInOrder } from '../core/model/tree.ts';
import { holdersOf } from '../core/process/steps.ts';
import { effectiveStyle } from '../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../core/style/geometry.ts';
import { lineInk, readableInk } from '../core/style/readable-ink.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef, Doc, Page, Point, Rect, ResolvedTheme, Shape } from '../core/types/index.ts';
import { mixColors } from '../lib/color.ts';
import { backPages } from './back-pages.ts';
import { PICTURE, seenAt } from './ground-at.ts';

const known = new WeakMap<Shape, { theme: ResolvedTheme; isDark: boolean }>();

/** Whether dark lines are lost on a part of a background. */
function hasDarkParts(doc: Doc, background: Shape, theme: ResolvedTheme): boolean {
  const last = known.get(background);
  if (last?.theme === theme) return last.isDark;
  const { paths } = shapeGeometry(doc, background);
  const isDark = paths.some(({ fill, color }) => fill && color && lineInk('@dk1', color, theme) !== '@dk1');
  known.set(background, { theme, isDark });
  return isDark;
}

/** The background that lies behind a page, where that is dark, with the page that it is on. */
export function darkBackground(doc: Doc, page: Page, theme: ResolvedTheme): { on: Page; shape: Shape } | undefined {
  for (const on of page.backPage ? [page, ...backPages(doc, page).toReversed()] : [page]) {
    // It is the hindmost shape of its page.
    const shape = on.shapes[on.root[0] ?? ''];
    if (shape?.sol?.background) return hasDarkParts(doc, shape, theme) ? { on, shape } : undefined;
  }
  return undefined;
}

/** The points of the page by which the ground of a shape's letters, or of a line, is told; the first counts most. */
function placesOf(doc: Doc, page: Page, shape: Shape): Point[] {
  if (shape.kind === 'line') {
    const points = routePoints(shape);
    const M = parentMatrix(page, shape);
    return [points[points.length >> 1]!, points[0]!, points.at(-1)!].map(p => apply(M, p));
  }
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const M = worldMatrix(page, shape);
  return [0.5, 0.25, 0.75].map((part, i) =>
    apply(M, i === 0 ? { x: (l + r) / 2, y: (t + b) / 2 } : { x: part * shape.w, y: part * shape.h }),
  );
}

interface Layers {
  /** The shapes that may lie behind others. */
  panels: PlaceIndex<{ shape: Shape; r: Rect; at: number }>;
  /** The places of all shapes, back to front. */
  order: ReadonlyMap<string, number>;
}

const kept = new WeakMap<Page, Layers>();

function layersOf(page: Page): Layers {
  let layers = kept.get(page);
  if (!layers) {
    const ids = allIdsInOrder(page);
    const panels = ids.flatMap((id, at) => {
      const shape = page.shapes[id]!;
      const isPanel = shape.kind !== 'line' && !shape.sol?.background && takesPart(page, shape);
      return isPanel ? { shape, r: shapeBounds(page, shape), at } : [];
    });
    layers = { panels: new PlaceIndex(panels), order: new Map(ids.map((id, at) => [id, at])) };
    kept.set(page, layers);
  }
  return layers;
}

/** What is seen of a ground behind a shape past the panels that it lies on; nothing where they are as light as paper. */
function pastPanels(page: Page, shape: Shape, places: Point[], ground: ColorRef, doc: Doc, theme: ResolvedTheme) {
  let seen: ColorRef | undefined = ground;
  const { panels, order } = layersOf(page);
  const isBehind = (at: number, r: Rect) => at < (order.get(shape.id) ?? 0) && places.every(p => pointInRect(r, p));
  const behind = panels.near({ ...places[0]!, w: 0, h: 0 }).filter(({ at, r }) => isBehind(at, r));
  for (const { shape: other } of behind.sort((a, b) => a.at - b.at)) {
    const panel = seenAt(doc, page, other, places[0]!);
    if (!panel) continue;
    const { color, clear } = panel;
    if (color === PICTURE) seen = undefined;
    else seen = clear && seen ? mixColors(color, resolveColor(seen, theme), clear) : color;
  }
  return seen === ground || (seen && isDark(seen, theme)) ? seen : undefined;
}

const isDark = (color: ColorRef, theme: ResolvedTheme) => readableInk('@dk1', [color], theme) !== '@dk1';

/** Whether the letters of a shape stand on whatever lies behind it: it has no fill, or is a line with a text. */
export const standsOnOthers = (doc: Doc, shape: Shape, theme: ResolvedTheme): boolean =>
  hasText(shape) && (shape.kind === 'line' || effectiveStyle(doc, shape, theme).fill.type === 'none');

/** Whether one of some points of the page lies on a dark part of a shape that is behind a line. */
export function isOnDark(doc: Doc, page: Page, line: Shape, theme: ResolvedTheme, points: readonly Point[]): boolean {
  const { panels, order } = layersOf(page);
  const top = order.get(line.id) ?? Infinity;
  return points.some(p => {
    const behind = panels.near({ ...p, w: 0, h: 0 }).filter(({ at, r }) => at < top && pointInRect(r, p));
    for (const { shape } of behind.sort((a, b) => b.at - a.at)) {
      const seen = seenAt(doc, page, shape, p);
      if (seen && !((seen.clear ?? 0) > 0.5)) return seen.color !== PICTURE && isDark(seen.color, theme);
    }
    return false;
  });
}

/** The colour of a dark background or of another dark shape behind a shape; nothing where that stands on something else. */
export function groundBehind(doc: Doc, page: Page, shape: Shape, theme: ResolvedTheme): ColorRef | undefined {
  if (shape.sol?.background) return undefined;
  const background = darkBackground(doc, page, theme);
  if (!background) {
    if (shape.kind === 'line' || !standsOnOthers(doc, shape, theme)) return undefined;
    const paper = resolveColor(page.fill, theme, '#ffffff');
    const seen = pastPanels(page, shape, placesOf(doc, page, shape), paper, doc, theme);
    return seen === paper ? undefined : seen;
  }
  for (const holder of holdersOf(page, shape)) {
    if (geomOf(doc, holder).t !== 'none' && effectiveStyle(doc, holder, theme).fill.type !== 'none') return undefined;
  }
  const places = placesOf(doc, page, shape);
  const { x, y } = intoBox(background.on, background.shape, places[0]!);
  const { paths } = shapeGeometry(doc, background.shape);
  const ground = paths.findLast(({ fill, segs }) => fill && spanAt([segs], x, y))?.color;
  return ground && pastPanels(page, shape, places, ground, doc, theme);
}
