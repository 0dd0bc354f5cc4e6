import { everyShape, foundOnPage } from '../../core/model/found-on-page.ts';
import { isOnShownLayer } from '../../core/model/layers.ts';
import { renderExtensions } from '../../core/registries/hooks.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { todayIso } from '../../lib/days.ts';
import { frontPage } from '../../render/back-pages.ts';
import { darkBackground } from '../../render/dark-background.ts';
import { isRoad } from '../../render/plan/road.ts';
import { isWall } from '../../render/plan/walls.tsx';

/** Whether a shape has the same say in which connectors show. */
const isLayeredAlike = (was: Shape | undefined, now: Shape | undefined): boolean =>
  was?.layers === now?.layers &&
  was?.parent === now?.parent &&
  !was?.conn === !now?.conn &&
  was?.conn?.begin?.shape === now?.conn?.begin?.shape &&
  was?.conn?.end?.shape === now?.conn?.end?.shape;

const searches = new WeakMap<Page['layers'], (page: Pick<Page, 'shapes'>) => string>();

/** The connectors that don't show, since a layer is hidden: a shape at their ends may have come to it. */
function hiddenLines(page: Page): string {
  const { layers } = page;
  if (layers.every(({ visible }) => visible)) return '';
  let search = searches.get(layers);
  if (!search) {
    search = foundOnPage(
      shapes =>
        everyShape(shapes)
          .filter(shape => shape.conn && !isOnShownLayer({ layers, shapes }, shape))
          .map(({ id }) => id)
          .join(),
      isLayeredAlike,
    );
    searches.set(layers, search);
  }
  return search(page);
}

/** What the drawing of every shape reads beside the shape itself; compared by identity. */
export function pageReads(doc: Doc, page: Page): unknown[] {
  const { render, more } = renderExtensions;
  return [
    page.theme ?? doc.theme,
    page.layers,
    hiddenLines(page),
    page.layout,
    page.scale,
    page.units,
    page.fill,
    doc.styles,
    darkBackground(doc, page, themeOf(doc, page))?.shape,
    render,
    more.length,
    // Calendars, timelines and dates in texts show it.
    todayIso(),
  ];
}

/** What fields in texts read beside their shape: names and numbers of pages, properties and the file's name. */
export function fieldReads(doc: Doc, page: Page, fileName: string): string {
  const front = frontPage(doc, page);
  const pages = doc.pages.map(({ id, bg }) => (bg ? '' : id));
  return JSON.stringify([fileName, front.id, front.name, pages, doc.props]);
}

/** Whether a shape's drawing reads more than its record, its master and what all shapes read. */
export const readsMore = ({ children, image, text, sol, dg }: Shape): boolean =>
  Boolean(children || image || dg || sol?.inWall || text?.paras.some(({ runs }) => runs.some(run => run.f)));

/** Everything that the drawing of a shape and its members reads, beside what all shapes read. */
export function shapeReads(doc: Doc, page: Page, shape: Shape, fields: () => string, into: unknown[] = []): unknown[] {
  into.push(shape, shape.master && doc.masters[shape.master]);
  const { image, text, sol, children, dg } = shape;
  if (image) into.push(doc.assets[image.asset]);
  if (dg) into.push(doc.dataGraphics[dg]);
  if (sol?.inWall) into.push(page.shapes[sol.inWall.id]);
  for (const { runs } of text?.paras ?? []) {
    for (const { f } of runs) {
      if (!f) continue;
      into.push(fields());
      // A formula may read any cell of any shape.
      if (f.type === 'formula' && f.arg?.includes('!')) into.push(doc.pages);
    }
  }
  for (const id of children ?? []) {
    const member = page.shapes[id];
    if (member) shapeReads(doc, page, member, fields, into);
  }
  return into;
}

export const isSame = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((value, i) => value === b[i]);

/** Roads and walls are drawn merged with all others of their kind. */
export const planKind = (shape: Shape): 'roads' | 'walls' | undefined =>
  isRoad(shape) ? 'roads' : isWall(shape) ? 'walls' : undefined;
