import { applyChange } from '../../core/cells/cell.ts';
import { drawnTextBlock, fitBoxToPaths, passOn, replacePaths } from '../../core/cells/new-outline.ts';
import { mapSegment } from '../../core/cells/vgeom.ts';
import { spanAt } from '../../core/geometry/coverage.ts';
import { apply, invertMatrix, multiplyMatrix, scaleMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { boxFraction, worldMatrix } from '../../core/model/frame.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { descendants, withMembers } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { masterOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, PathSpec, Point, Rect, Segments, Shape, TextBlock } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { worldPaths } from './outline.ts';

/** Segments in page inches as fractions of a box; across a box without extent everything lies in the middle. */
export function inBounds(segs: Segments, { x, y, w, h }: Rect): Segments {
  return segs.map(seg =>
    mapSegment(
      seg,
      vx => (w ? (vx - x) / w : 0.5),
      vy => (h ? (vy - y) / h : 0.5),
    ),
  );
}

export const closedRings = (rings: readonly (readonly Point[])[]): Segments =>
  rings.flatMap(ring => polylineToSegs(ring, true));

const SMALLEST = 0.001;

/** The shape itself, or the first in a group that covers an area. */
function lookOf(doc: Doc, page: Page, shape: Shape): Shape {
  const covers = (one: Shape) => worldPaths(doc, page, { ...one, children: [] }).some(({ closed }) => closed);
  if (shape.kind !== 'group' || covers(shape)) return shape;
  return (
    descendants(page, shape.id)
      .flatMap(id => page.shapes[id] ?? [])
      .find(covers) ?? shape
  );
}

/**
 * Adds a shape with the outline, in fractions of the bounds, to a draft page but not yet to its order. It looks like the
 * source, or the first filled member of a group, has its text and lies on its layers.
 */
export function opResultShape(
  doc: Doc,
  page: Page,
  paths: PathSpec[],
  bounds: Rect,
  source: Shape,
  prefix: string,
): Shape {
  const id = nextShapeId(doc);
  const { x, y } = centerOf(bounds);
  const { text, layers } = plain(source);
  const model = lookOf(plain(doc), plain(page), plain(source));
  const { quick, style } = model;
  const master = quick ? undefined : masterOf(doc, model);
  const look = { quick: quick ?? master?.quick, style: style ?? master?.style, text, layers };
  const shape: Shape = {
    id,
    kind: 'shape',
    name: `${prefix}.${id.slice(1)}`,
    x,
    y,
    w: Math.max(SMALLEST, bounds.w),
    h: Math.max(SMALLEST, bounds.h),
    geom: { t: 'path', paths },
    ...deepCopy(look),
  };
  page.shapes[id] = shape;
  return shape;
}

/**
 * Makes one of some shapes of a draft page, with an outline in page inches. The first one remains, with all that belongs to
 * it; the others go, and what held on to them holds on to it. Gives its id.
 */
export function becomeOne(doc: Doc, page: Page, sources: readonly Shape[], outline: PathSpec[]): string {
  const before = plain(page);
  const [first, ...others] = sources as [Shape, ...Shape[]];
  const shape = page.shapes[first.id]!;
  const toBox = multiplyMatrix(
    scaleMatrix(1 / (first.w || 1), 1 / (first.h || 1)),
    invertMatrix(worldMatrix(before, first)),
  );
  const paths = outline.map(path => ({ ...path, segs: transformSegs(path.segs, toBox) }));
  const writer = sources.find(hasText);
  const block = writer && textBlockIn(doc, before, writer, first);
  if (first.kind === 'group') becomeShape(doc, before, shape);
  if (writer && writer !== first) shape.text = deepCopy(writer.text!);
  if (block) shape.textBlock = block;
  replacePaths(doc, page, shape, paths);
  fitBoxToPaths(page, shape);
  if (block && !block.angle) keepTextInside(doc, shape);

  const gone = withMembers(
    before,
    others.map(({ id }) => id),
  );
  for (const id of descendants(before, first.id)) gone.add(id);
  passOn(doc, page, before, gone, [first.id]);
  for (const id of descendants(before, first.id)) delete page.shapes[id];
  const ids = sources.map(({ id }) => id);
  const lowest = before.root.findIndex(id => ids.includes(id));
  page.root.splice(before.root.indexOf(first.id), 1);
  page.root.splice(lowest, 0, first.id);
  deleteShapes(
    page,
    others.map(({ id }) => id),
    { connectors: false },
  );
  return first.id;
}

/** Makes a group of a draft page one shape that looks like what is in it. */
function becomeShape(doc: Doc, before: Page, group: Shape): void {
  const model = lookOf(plain(doc), before, before.shapes[group.id]!);
  const master = model.quick ? undefined : masterOf(doc, model);
  const look = { quick: model.quick ?? master?.quick, style: model.style ?? master?.style };
  applyChange(group, { kind: 'shape', children: undefined, master: undefined, ...look });
}

/** Where the text of a shape stands, in fractions of the box of another one. */
function textBlockIn(doc: Doc, page: Page, writer: Shape, shape: Shape): TextBlock {
  const { x, y, w, h } = drawnTextBlock(doc, page, writer);
  const middle = apply(worldMatrix(page, writer), { x: (x + w / 2) * writer.w, y: (y + h / 2) * writer.h });
  const at = boxFraction(page, shape, middle);
  const size = { w: (w * writer.w) / (shape.w || 1), h: (h * writer.h) / (shape.h || 1) };
  const angle = (writer.textBlock?.angle ?? 0) + (writer.angle ?? 0) - (shape.angle ?? 0);
  return { x: at.x - size.w / 2, y: at.y - size.h / 2, ...size, ...(angle && { angle }) };
}

/** Makes the text block of a shape of a draft page as narrow as the outline is there; without an outline it has the whole box. */
function keepTextInside(doc: Doc, shape: Shape): void {
  const { w, textBlock: block } = plain(shape);
  const { text, paths } = shapeGeometry(doc, shape);
  const outlines = paths.map(({ segs }) => segs);
  const span = spanAt(outlines, (text.l + text.r) / 2, (text.t + text.b) / 2);
  if (!span) {
    delete shape.textBlock;
    return;
  }
  const [l, r] = [Math.max(text.l, span[0]), Math.min(text.r, span[1])];
  if (l > text.l || r < text.r) shape.textBlock = { ...block!, x: l / w, w: (r - l) / w };
}

/** Deletes the old shapes of a draft page and puts new ones where the lowest of them lay. */
export function replaceInRoot(
  doc: Doc,
  page: Page,
  oldIds: readonly string[],
  newIds: readonly [string, ...string[]],
): void {
  const before = plain(page);
  const at = before.root.findIndex(id => oldIds.includes(id));
  passOn(doc, page, before, withMembers(before, oldIds), newIds);
  deleteShapes(page, oldIds, { connectors: false });
  page.root.splice(at, 0, ...newIds);
}
