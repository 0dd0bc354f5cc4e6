import { newId } from '../../lib/ids.ts';
import { drawnPaths } from '../cells/vgeom.ts';
import { isEqual } from '../equal.ts';
import { emptyPage } from '../model/empty-page.ts';
import { isOnShownLayer } from '../model/layers.ts';
import { pageScaleFactor } from '../model/page-scale.ts';
import { plainTextOf, textOf } from '../model/rich-text.ts';
import { copyRecords } from '../pages/copy.ts';
import { layered } from '../style/layered.ts';
import { masterOf, styleAtWidth } from '../style/master.ts';
import type { ConnPoint, Doc, Master, Page, Point, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { partOf } from './parts.ts';
import { GIVEN } from './place-shapes.ts';

/** What a shape says about a master; what the master is called and where it is found is the caller's. */
export type ShapeMaster = Omit<Master, 'id' | 'name' | 'keywords' | 'prompt' | 'stencil' | 'sub'>;

/** The fields of a shape's record that say nothing about what it is like. */
const PLACED = new Set(['id', 'kind', 'name', 'x', 'y', 'w', 'h']);

/**
 * The master that places a shape of a plain page as it is, with everything in it. What can follow the master later
 * stands in its own fields, all else in `shapes`. See `packMaster` for one that leaves the document.
 */
export function masterFromShape(doc: Doc, page: Page, shape: Shape): ShapeMaster {
  const old = masterOf(doc, shape);
  // A copy on a page of its own names nothing outside itself.
  const own = emptyPage();
  copyRecords({ ...doc, nextId: 1, masters: { ...doc.masters } }, page, own, [shape.id]);
  const shapes = Object.values(own.shapes);
  const parts = new Set<string>();
  for (const each of shapes) {
    // Two copies of one group hold the same parts.
    const part = () => partOf(own, shapes[0]!.id, each.id);
    if (each === shapes[0]) delete each.part;
    else if (!each.part || parts.has(part())) each.part = newId('part');
    parts.add(part());
    // A master has no layers that could hide a part of it.
    if (each !== shapes[0] && !isOnShownLayer(page, each)) each.hidden = true;
    delete each.layers;
    delete each.dlink;
    delete each.ownText;
    if (each.conns) each.conns = named(each.conns);
  }
  const [copy, ...members] = shapes as [Shape, ...Shape[]];
  const { master: _, geom, adj, quick, conns, style, cont, textBlock: block, ...rest } = copy;
  const first: Shape = rest;
  const given: Partial<Shape> = {};
  for (const key of GIVEN) {
    if (first[key] !== undefined) Object.assign(given, { [key]: first[key] });
    delete first[key];
  }
  const text = plainTextOf(copy) || (copy.text ? '' : old?.text);
  if (first.text && isEqual(first.text, textOf(text))) delete first.text;
  if (block?.angle || block?.reach) first.textBlock = block;
  // Style sheets stand between a master's style and the shape's own.
  if (first.styleRefs && style) first.style = style;

  const isLine = copy.kind === 'line';
  const isMore = members.length > 0 || Object.keys(first).some(key => !PLACED.has(key));
  const inherited = old && styleAtWidth(old, copy.w);
  const drawn = isLine || copy.kind === 'group' ? undefined : drawnPaths(doc, shape);
  return deepCopy({
    data: old?.data,
    beh: old?.beh,
    ...given,
    kind: isLine ? 'line' : copy.image || copy.kind === 'image' ? 'image' : 'shape',
    w: copy.w || 1,
    h: copy.h || 1,
    scale: realScale(doc, page, shapes),
    geom: geom ?? old?.geom ?? (drawn ? { t: 'path', paths: drawn } : { t: 'none' }),
    adj: adj ?? old?.adj,
    quick: quick ?? old?.quick,
    conns: conns ?? (Array.isArray(old?.conns) ? named(old.conns) : old?.conns),
    style: first.styleRefs ? inherited : layered(inherited, style),
    text: text || undefined,
    textRect: block && !first.textBlock ? [block.x, block.y, block.x + block.w, block.y + block.h] : old?.textRect,
    cont: cont && { ...cont, members: undefined },
    ...(isLine && lineFields(copy)),
    ...(isMore && { shapes: [first, ...members] }),
  } satisfies { [K in keyof ShapeMaster]: ShapeMaster[K] | undefined } as ShapeMaster);
}

/** Connection points with names, by which lines stay at them when they are moved and others come and go. */
const named = (points: readonly ConnPoint[]): ConnPoint[] =>
  points.map(point => (point.name === undefined ? { ...point, name: newId('pin') } : point));

/** How many times larger the real thing is that shapes show; nothing for symbols. What is drawn with it has its scale. */
function realScale(doc: Doc, page: Page, shapes: readonly Shape[]): number | undefined {
  const [scale] = shapes.flatMap(shape => masterOf(doc, shape)?.scale ?? []);
  return scale && page.scale ? 1 / pageScaleFactor(page) : scale;
}

/** What others ask a line's master for: its ends in fractions of its box, and how it is routed. */
function lineFields({ x, y, w, h, begin, end, conn, arc }: Shape): Partial<Master> {
  const inBox = (p: Point | undefined, other: Point): Point =>
    p ? { x: (p.x - x) / (w || 1), y: (p.y - y) / (h || 1) } : other;
  const { route, dynamic = false, textPos, textOffset, poly } = conn ?? {};
  return {
    begin: inBox(begin, { x: 0, y: 0 }),
    end: inBox(end, { x: 1, y: 0 }),
    conn: { route, dynamic, textPos, textOffset, poly },
    arc,
  };
}
