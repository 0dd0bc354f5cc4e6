import { pathBounds } from '../core/geometry/path.ts';
import { unionRect } from '../core/geometry/rect.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { takesPart } from '../core/model/layers.ts';
import { sheetBeside } from '../core/pages/free-sheet.ts';
import { slots } from '../core/slots.ts';
import { shapeGeometry, visualBounds } from '../core/style/geometry.ts';
import type { Doc, Page, Rect, Shape } from '../core/types/index.ts';
import { backPages } from './back-pages.ts';
import { besideBounds, textOnPage } from './outside-texts.ts';

/** What of a border is to be read or filled with colour: within its thin frame there is room for a drawing. */
function marksOfBorder(doc: Doc, back: Page, border: Shape): Rect[] {
  const M = worldMatrix(back, border);
  const bands = shapeGeometry(doc, border).paths.flatMap(({ fill, segs }) => (fill && pathBounds(segs, M)) || []);
  return [...bands, textOnPage(doc, back, border) ?? []].flat();
}

/**
 * What is to be seen at the edges of a page of the given size that lies on the pages behind it. A page behind that is full
 * of things, such as a map, is there to be drawn on.
 */
function marksBehind(doc: Doc, page: Page, { w, h }: { w: number; h: number }): Rect[] {
  const { autoBase: _, ...sheet } = { ...page, w, h };
  return backPages(doc, sheet).flatMap(back => {
    const shapes = back.root.flatMap(id =>
      back.shapes[id] && takesPart(back, back.shapes[id]) ? back.shapes[id] : [],
    );
    const borders = shapes.filter(({ sol }) => sol?.border).flatMap(shape => marksOfBorder(doc, back, shape));
    const others = shapes
      .filter(({ sol }) => !sol?.border && !sol?.background)
      .map(shape => unionRect(visualBounds(doc, back, shape), besideBounds(doc, back, shape)));
    const areAtEdges = others.every(mark => sheetBeside({ x: 0, y: 0, w, h }, mark));
    return areAtEdges ? [...borders, ...others] : borders;
  });
}

slots.marksBehind = marksBehind;
