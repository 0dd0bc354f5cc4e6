import { applyChange } from '../../core/cells/cell.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import { masterFromShape } from '../../core/masters/from-shape.ts';
import { cornerPoints, intoBox, worldMatrix } from '../../core/model/frame.ts';
import { addToGroup, figureOnly, groupShapes, ungroupShapes } from '../../core/pages/group.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { geomOf, shapeGeometry } from '../../core/style/geometry.ts';
import { layered } from '../../core/style/layered.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { ColorRef, Doc, Master, Page, Point, Shape, TextRect } from '../../core/types/index.ts';
import { deepCopy, plain, update } from '../../core/update.ts';

/** The master that is drawn on a page for editing it, several shapes as a group. An empty page leaves it as it was. */
export function masterFromPage(doc: Doc, page: Page, old: Master): Master {
  if (drawnOn(page).length === 0) return deepCopy(old);
  let id = '';
  const grouped = update(doc, draft => {
    const target = draft.pages[doc.pages.indexOf(page)]!;
    // A master can't hold shapes made from itself.
    for (const shape of Object.values(page.shapes))
      if (shape.master === old.id) standAlone(target.shapes[shape.id]!, old);
    id = asOneShape(draft, target, old.id);
  });
  const now = grouped.pages[doc.pages.indexOf(page)]!;
  // What a shape on a page doesn't say stays as it was.
  const { name, keywords, prompt, stencil, scale, textRect, conns } = old;
  return deepCopy({
    id: old.id,
    name,
    keywords,
    prompt,
    stencil,
    textRect,
    conns,
    ...masterFromShape(grouped, now, now.shapes[id]!),
    ...(scale && { scale }),
  });
}

/** Makes a shape that came from a master one that can be changed like any other. */
export function standAlone(shape: Shape, { geom, style, quick, conns, adj }: Master): void {
  const { master: _, ...own } = plain(shape);
  // The lines of an icon grow with it as long as the shape itself says nothing else.
  const given = geom.t === 'icon' && style?.line ? { ...style, line: { ...style.line, weight: undefined } } : style;
  applyChange(shape, {
    master: undefined,
    ...(shape.kind !== 'group' || geom.t !== 'none' ? { geom: own.geom ?? geom } : {}),
    style: layered(given, own.style),
    quick: own.quick ?? quick,
    ...(Array.isArray(conns) && { conns: own.conns ?? conns }),
    ...(adj && { adj: { ...adj, ...own.adj } }),
  } satisfies Partial<Shape>);
}

/** Inches by which boxes may differ that are the same. */
const SAME = 1e-6;

const drawnOn = (page: Page): string[] => page.root.filter(id => page.shapes[id] && page.shapes[id].kind !== 'guide');

/** What a group has that was only made to hold shapes together. */
const BARE: ReadonlySet<string> = new Set(['id', 'kind', 'name', 'x', 'y', 'w', 'h', 'children', 'layers']);

/**
 * Makes one shape of all that is drawn on a draft page, and gives its id. What was added to the shape that the master
 * made becomes part of that one: so the names, colors and data of the shapes on other pages stay where they are shown.
 */
function asOneShape(doc: Doc, page: Page, master: string): string {
  const isFirst = (id: string) => page.shapes[id]?.part === master;
  const [top] = drawnOn(page).map(id => plain(page.shapes[id]!));
  const isWrapped = drawnOn(page).length === 1 && top!.kind === 'group' && !isFirst(top!.id);
  if (isWrapped && top!.children?.some(isFirst) && Object.keys(top!).every(key => BARE.has(key)))
    ungroupShapes(page, [top!.id]);

  const drawn = drawnOn(page);
  const [only] = drawn;
  if (drawn.length === 1 && only) {
    // A group that has lost all its parts is a simple shape again.
    const group = plain(page.shapes[only]!);
    const figure = group.kind === 'group' && !group.children?.length && figureOnly(doc, group);
    if (figure) page.shapes[only] = figure;
    return only;
  }
  const first = drawn.find(isFirst);
  if (first !== undefined && takeIn(doc, page, page.shapes[first]!, drawn)) return first;
  // One with parts that draws itself becomes a part beside the others.
  if (first !== undefined && page.shapes[first]!.kind === 'group' && drawsItself(doc, plain(page.shapes[first]!)))
    ungroupShapes(page, [first], doc);
  const old = first && plain(page.shapes[first]!);
  const id = groupShapes(doc, page, drawnOn(page))!;
  if (old) {
    const { char } = effectiveStyle(doc, old, themeOf(doc, page));
    handOn(page.shapes[old.id]!, page.shapes[id]!, shapeGeometry(doc, old).text, char.color);
  }
  return id;
}

/** What is written and filled in stays on the whole, where the shape shows it. */
function handOn(shape: Shape, group: Shape, area: TextRect, color: ColorRef | undefined): void {
  if (shape.kind === 'line' || shape.kind === 'group') return;
  const { data, text, quick, style: { char, para, block } = {}, x, y, w, h } = deepCopy(plain(shape));
  Object.assign(group, {
    ...(data && { data }),
    ...(text && { text }),
    ...(quick && { quick }),
    style: { char: { ...char, color }, ...(para && { para }), ...(block && { block }) },
    textBlock: {
      x: (x - w / 2 + area.l) / group.w,
      y: (y - h / 2 + area.t) / group.h,
      w: (area.r - area.l) / group.w,
      h: (area.b - area.t) / group.h,
    },
  });
  delete shape.data;
  delete shape.text;
}

const drawsItself = (doc: Doc, shape: Shape): boolean => geomOf(doc, shape).t !== 'none' || shape.image !== undefined;

/** Whether what was added lies on a shape or close to it, as a light or a caption does, and is smaller. */
function isBeside(page: Page, shape: Shape, added: readonly string[]): boolean {
  const boxOf = (ids: readonly string[]) => pointsBounds(ids.flatMap(id => cornerPoints(page, page.shapes[id]!)));
  const area = ({ w, h }: { w: number; h: number }) => w * h;
  const all = boxOf([shape.id, ...added]);
  if (2 * area(shape) >= 1.001 * area(all)) return true;
  const more = added.reduce((sum, id) => sum + area(boxOf([id])), 0);
  return all.w <= 2 * shape.w && all.h <= 2 * shape.h && more < 0.999 * area(shape);
}

/** The text of a group whose box has grown stays where it stood, and not in the middle of all. */
function keepTextPlace(doc: Doc, page: Page, old: Shape, group: Shape): void {
  const now = plain(group);
  const { w, h } = now;
  if (Math.abs(w - old.w) < SAME && Math.abs(h - old.h) < SAME) return;
  const { l, t, r, b } = shapeGeometry(doc, old).text;
  const frame = worldMatrix(page, old);
  const [from, to] = [
    { x: l, y: t },
    { x: r, y: b },
  ].map(corner => intoBox(page, now, apply(frame, corner))) as [Point, Point];
  group.textBlock = { ...old.textBlock, x: from.x / w, y: from.y / h, w: (to.x - from.x) / w, h: (to.y - from.y) / h };
}

/** Makes a shape the group of all that is drawn; false when that would hide something, or most would lie beside its box. */
function takeIn(doc: Doc, page: Page, shape: Shape, drawn: readonly string[]): boolean {
  if (shape.kind === 'line') return false;
  const at = drawn.indexOf(shape.id);
  const [behind, before] = [drawn.slice(0, at), drawn.slice(at + 1)];
  const geom = geomOf(doc, plain(shape));
  const own = shape.children ?? [];
  const draws = drawsItself(doc, plain(shape));
  if (draws && !isBeside(page, shape, [...behind, ...before])) return false;
  if (draws && behind.length > 0) {
    if (before.length > 0 || own.length > 0) return false;
    shape.beh = { ...shape.beh, groupData: 'front' };
  }
  Object.assign(shape, { kind: 'group', geom: deepCopy(plain(geom)) });
  const old = plain(shape);
  addToGroup(page, shape.id, [...behind, ...before]);
  keepTextPlace(doc, page, old, shape);
  shape.children = [...behind, ...own, ...before];
  return true;
}
