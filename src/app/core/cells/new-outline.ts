import { isEqual } from '../equal.ts';
import { cubicAt } from '../geometry/curves.ts';
import { apply } from '../geometry/matrix.ts';
import { flattenPath, pathBounds } from '../geometry/path.ts';
import { isCovered, projectOnSegment, segmentIntersection } from '../geometry/polyline.ts';
import { centerOf, lerpPoint, pointDistance, unionRect, unitVector } from '../geometry/rect.ts';
import { intoBox, localMatrix, shapeBounds, wayIntoBox, worldMatrix } from '../model/frame.ts';
import { hasText, textOf } from '../model/rich-text.ts';
import { pinRules } from '../registries/rules.ts';
import { effectiveStyle } from '../style/effective.ts';
import { connPoints, masterOf, shapeGeometry } from '../style/geometry.ts';
import { textArea } from '../style/text-area.ts';
import { themeOf } from '../theme/resolve.ts';
import type { ConnEnd, ConnPoint, Doc, Page, PathSpec, Point, Rect, Segment, Segments, Shape } from '../types/index.ts';
import { deepCopy, original, plain } from '../update.ts';
import { applyChange } from './cell.ts';
import { matchingPoints } from './matching-points.ts';
import { inParts, outlineTextBlock } from './outline-text.ts';
import { drawnPaths, mapSegment, replaceOutline } from './vgeom.ts';

/*
 * What belongs to a shape whose outline is replaced: its text stays where it stands, connectors stay at the points that
 * hold them, and those points stay on the outline. Every command that gives a shape another outline calls this, and
 * answers only for the outline.
 */

/** Gives a shape of a draft page paths of its own, in fractions of its box; `before` is the outline that they come from. */
export function replacePaths(
  doc: Doc,
  page: Page,
  shape: Shape,
  paths: PathSpec[],
  before: readonly PathSpec[] = drawnPaths(doc, shape),
): void {
  const old = plain(shape);
  const size = { x: old.w || 1, y: old.h || 1 };
  const block = old.textBlock ?? outlineTextBlock(doc, old);
  const ink = inkOf(doc, page, old);
  const { cxn } = shapeGeometry(doc, old);
  const [from, to] = [before, paths].map(outline => outline.map(({ segs }) => scaled(segs, size))) as [
    Segments[],
    Segments[],
  ];
  const follow = (p: Point, dir?: Point | null): Point => {
    const moved = followOutline({ x: p.x * size.x, y: p.y * size.y }, dir, from, to);
    return { x: moved.x / size.x, y: moved.y / size.y };
  };

  applyChange(shape, withoutWriting(doc, old));
  replaceOutline(shape, { t: 'path', paths });
  if (shape.adj) delete shape.adj;
  if (block && !old.textBlock) shape.textBlock = block;
  shape.conns = cxn.map((point): ConnPoint => ({ ...deepCopy(point), ...follow(point, point.dir) }));
  // Letters that stood beside the fill may count as on it now.
  if (ink !== inkOf(doc, page, shape)) shape.style = { ...shape.style, char: { ...shape.style?.char, color: ink } };
  moveGlue(page, old.id, follow);
}

const inkOf = (doc: Doc, page: Page, shape: Shape) => effectiveStyle(doc, plain(shape), themeOf(doc, page)).char.color;

declare module '../types/solution.ts' {
  interface SolutionData {
    /** What the shape's outline can't show now, such as the rows of a table; it is there again with one that can. */
    was?: Omit<SolutionData, 'was'>;
  }
}

/** The text and the data of its diagram type that a shape has without an outline that writes them itself. */
export function withoutWriting(doc: Doc, shape: Shape): Pick<Shape, 'text' | 'sol'> {
  const { text, sol } = shape;
  const items = shapeGeometry(doc, shape).extra?.items ?? [];
  if (items.length === 0) return { text, sol };
  const title = items.find(({ isTitle }) => isTitle)?.text;
  const written = masterOf(doc, shape)?.sol;
  const { was, ...own } = sol ?? {};
  const isAside = ([key]: [string, unknown]) => written === undefined || key in written;
  const aside = Object.fromEntries(Object.entries(own).filter(isAside));
  const left = Object.fromEntries(Object.entries(own).filter(entry => !isAside(entry)));
  const all = { ...was, ...aside };
  return {
    text: title && !hasText(shape) ? textOf(title) : text,
    sol: Object.keys(all).length > 0 ? { ...left, was: all } : sol,
  };
}

/** Whether the place of a shape's text was chosen for it: not one in the middle, nor where its outline had it before it got paths. */
export function keepsTextPlace(doc: Doc, shape: Shape): boolean {
  const { geom, textBlock, ...bare } = shape;
  if (geom?.t !== 'path' || !textBlock) return true;
  const { x, y } = centerOf(textBlock);
  if (Math.max(Math.abs(x - 0.5), Math.abs(y - 0.5)) < IN_MIDDLE) return false;
  return !masterOf(doc, bare) || !isEqual(outlineTextBlock(doc, bare), textBlock, 1e-3);
}

/** Parts of a box by which a text's place may be off its middle. */
const IN_MIDDLE = 0.05;

/** Where a shape's text stands as it is now, in fractions of its box. */
export const drawnTextBlock = (doc: Doc, page: Page, shape: Shape): Rect =>
  inParts(textArea(doc, shape, effectiveStyle(doc, shape, themeOf(doc, page))), shape);

/** Changes where the ends stand that are glued to a place in a shape's box, in fractions of it. */
function moveGlue(page: Page, id: string, move: (p: Point) => Point): void {
  // Searched as it was before the edit: a page that has changed is copied first.
  for (const other of Object.values(original(page).shapes)) {
    for (const key of ['conn', 'oneD'] as const) {
      for (const side of ['begin', 'end'] as const) {
        if (other[key]?.[side]?.shape !== id || !other[key][side].rel) continue;
        const glue = page.shapes[other.id]?.[key]?.[side];
        if (glue?.shape !== id || !glue.rel) continue;
        const { x, y } = glue.rel;
        const rel = move({ x, y });
        if (rel.x !== x || rel.y !== y) glue.rel = rel;
      }
    }
  }
}

/** A place on an edge of a symbol from which no wire comes, so far along it. */
function besidePins(pins: readonly ConnPoint[], along: number): Point {
  const comesFrom = (x: number, y: number) => pins.some(({ dir }) => dir && dir.x === x && dir.y === y);
  if (!comesFrom(0, 1)) return { x: along, y: 1 };
  if (!comesFrom(0, -1)) return { x: along, y: 0 };
  return comesFrom(1, 0) && !comesFrom(-1, 0) ? { x: 0, y: along } : { x: 1, y: along };
}

/** The ends of a line that are glued to something. */
function* gluedEnds({ conn, oneD }: Shape): Iterable<{ key: 'conn' | 'oneD'; side: 'begin' | 'end'; glue: ConnEnd }> {
  for (const [key, ends] of [
    ['conn', conn],
    ['oneD', oneD],
  ] as const) {
    for (const side of ['begin', 'end'] as const) {
      const glue = ends?.[side];
      if (glue) yield { key, side, glue };
    }
  }
}

/** Every end of a plain page that is glued to a connection point of one of the shapes. */
export function* heldEnds(page: Page, ids: ReadonlySet<string>): Iterable<HeldEnd> {
  for (const shape of Object.values(page.shapes)) {
    const { id, glue2d } = shape;
    for (const { key, side, glue } of gluedEnds(shape)) {
      if (glue.point === undefined || !ids.has(glue.shape)) continue;
      yield { id, shape: glue.shape, point: glue.point, glueIn: page => page.shapes[id]![key]![side]! };
    }
    if (glue2d && ids.has(glue2d.shape)) yield { id, ...glue2d, glueIn: page => page.shapes[id]!.glue2d! };
  }
}

/** Connection points that the user has added to a shape are on its new outline too. */
export function keepAddedPoints(before: { doc: Doc; page: Page }, doc: Doc, page: Page, id: string): void {
  const { conns, ...old } = before.page.shapes[id]!;
  // With paths of its own all points are the shape's, and none is known to be added.
  if (!conns || old.geom?.t === 'path') return;
  const given = shapeGeometry(before.doc, old).cxn;
  const added = conns.filter(point => !given.some(other => pointDistance(point, other) < 1e-3));
  if (added.length === 0) return;
  const shape = page.shapes[id]!;
  const now = plain(shape);
  const [w, h] = [now.w || 1, now.h || 1];
  const outline = outlineOf(plain(doc), now);
  shape.conns = [
    ...deepCopy(shapeGeometry(plain(doc), now).cxn),
    ...added.map((point): ConnPoint => {
      const at = ontoOutline({ x: point.x * w, y: point.y * h }, point.dir, outline);
      return { ...deepCopy(point), x: at.x / w, y: at.y / h };
    }),
  ];
}

interface HeldEnd {
  /** The shape that holds on to the other one. */
  id: string;
  shape: string;
  point: number;
  /** The glue in another state of the page, such as its draft. */
  glueIn: (page: Page) => { shape: string; point?: number };
}

/**
 * What was held at a connection point of a shape goes on where its new outline has a point nearest to that, or to where the
 * outline is now on the way that the point looks. The lines of two points don't meet in one while another is free there.
 * The wires of a symbol go on at the pins of the same names and kinds. Where it has none for them any more, they end
 * beside the pins; gives how many do.
 */
export function keepEnds(before: { doc: Doc; page: Page }, doc: Doc, page: Page, ids: ReadonlySet<string>): number {
  const [newDoc, now] = [plain(doc), plain(page)];
  const held = [...heldEnds(before.page, ids)];
  let left = 0;
  for (const id of ids) {
    const [was, shape] = [before.page.shapes[id], now.shapes[id]];
    const ends = held.filter(end => end.shape === id);
    if (!was || !shape || ends.length === 0) continue;
    const old = shapeGeometry(before.doc, was).cxn;
    const { cxn } = shapeGeometry(newDoc, shape);
    const places = connPoints(before.doc, before.page, was).map(({ p, dir }) => {
      const at = intoBox(now, shape, p);
      return { at, onto: ontoOutline(at, dir && wayIntoBox(now, shape, dir), outlineOf(newDoc, shape)) };
    });
    const used = [...new Set(ends.map(({ point }) => point))].filter(point => places[point]);
    const isSymbol = used.some(point => pinRules.some(rule => rule(before.page, { shape: id, point })));
    const passes = masterOf(before.doc, was)?.passes === true;
    const points = matchingPoints(old, cxn, used, { isSymbol, passes }, (point, other) => {
      const [{ x, y }, { at, onto }] = [cxn[other]!, places[point]!];
      const to = { x: x * shape.w, y: y * shape.h };
      return Math.min(pointDistance(to, at), pointDistance(to, onto));
    });
    const lost = used.filter(point => !points.has(point));
    for (const { point, glueIn } of ends) {
      const glue = places[point] && glueIn(page);
      const to = points.get(point);
      if (!glue || to === point) continue;
      if (to !== undefined) glue.point = to;
      else if ('from' in glue) continue;
      else {
        delete glue.point;
        (glue as ConnEnd).rel = besidePins(cxn, (lost.indexOf(point) + 1) / (lost.length + 1));
        left++;
      }
    }
  }
  for (const id of ids) {
    const [old, shape] = [before.page.shapes[id], now.shapes[id]];
    if (!old || !shape || old.kind === 'line') continue;
    const [w, h] = [shape.w || 1, shape.h || 1];
    moveGlue(page, id, place => {
      // What ended inside or beside the outline is to be there.
      if (!isOn(outlineOf(before.doc, old), { x: place.x * old.w, y: place.y * old.h })) return place;
      const outwards = unitVector({ x: (place.x - 0.5) * w, y: (place.y - 0.5) * h });
      const at = ontoOutline({ x: place.x * w, y: place.y * h }, outwards, outlineOf(newDoc, shape));
      return { x: at.x / w, y: at.y / h };
    });
  }
  return left;
}

/**
 * What held on to shapes that others take the place of holds on to the nearest of these now, at its outline; comments on
 * them go along. `before` is the page on which the shapes still are.
 */
export function passOn(
  doc: Doc,
  page: Page,
  before: Page,
  gone: ReadonlySet<string>,
  heirs: readonly [string, ...string[]],
): void {
  const heirAt = (p: Point): string => {
    if (heirs.length === 1) return heirs[0];
    const distances = heirs.map(id => {
      const shape = plain(page.shapes[id]!);
      return nearestPlace(outlineOf(doc, shape), intoBox(page, shape, p))?.d ?? Infinity;
    });
    return heirs[distances.indexOf(Math.min(...distances))]!;
  };
  const middleOf = (id: string): Point => centerOf(shapeBounds(before, before.shapes[id]!));

  for (const shape of Object.values(before.shapes)) {
    const { id, glue2d, callout } = shape;
    if (gone.has(id)) continue;
    for (const { key, side, glue } of gluedEnds(shape)) {
      if (!gone.has(glue.shape)) continue;
      const place = glueAt(doc, before, glue);
      const heir = heirAt(place?.p ?? middleOf(glue.shape));
      page.shapes[id]![key]![side] = { shape: heir, ...(place && { point: holdAt(doc, page, heir, place) }) };
    }
    if (glue2d && gone.has(glue2d.shape)) {
      const place = glueAt(doc, before, glue2d);
      const heir = place && heirAt(place.p);
      if (heir) Object.assign(page.shapes[id]!.glue2d!, { shape: heir, point: holdAt(doc, page, heir, place) });
    }
    if (callout?.target && gone.has(callout.target))
      page.shapes[id]!.callout!.target = heirAt(middleOf(callout.target));
  }
  for (const [i, { shape }] of before.comments.entries()) {
    if (shape !== undefined && gone.has(shape)) page.comments[i]!.shape = heirAt(middleOf(shape));
  }
  const said = plain(page.comments);
  for (const id of heirs) {
    const count = said.filter(({ shape }) => shape === id).length;
    if (count > 0) page.shapes[id]!.comments = count;
  }
}

interface Held {
  p: Point;
  dir: Point | null;
}

/** The page point at which something is glued; nothing when it is glued to the shape as a whole. */
function glueAt(doc: Doc, page: Page, { shape: id, point, rel }: ConnEnd): Held | undefined {
  const shape = page.shapes[id]!;
  if (point !== undefined) return connPoints(doc, page, shape)[point];
  return rel && { p: apply(worldMatrix(page, shape), { x: rel.x * shape.w, y: rel.y * shape.h }), dir: null };
}

/** The connection point of a shape of a draft page that holds what ended at a page point, a new one where there is none. */
function holdAt(doc: Doc, page: Page, id: string, { p, dir }: Held): number {
  const shape = page.shapes[id]!;
  const now = plain(shape);
  const way = dir && wayIntoBox(page, now, dir);
  const at = ontoOutline(intoBox(page, now, p), way, outlineOf(doc, now));
  const { cxn } = shapeGeometry(doc, now);
  const known = cxn.findIndex(({ x, y }) => pointDistance({ x: x * now.w, y: y * now.h }, at) < 5 * NEAR);
  if (known >= 0) return known;
  shape.conns = [...deepCopy(cxn), { x: at.x / (now.w || 1), y: at.y / (now.h || 1), dir: way }];
  return cxn.length;
}

const outlineOf = (doc: Doc, shape: Shape): Segments[] => shapeGeometry(doc, shape).paths.map(({ segs }) => segs);

const TOLERANCE = 1e-6;

/** What paths in fractions of a box cover; nothing when they just fill it, or cover nothing. */
export function strayBox(paths: readonly PathSpec[]): Rect | undefined {
  const box = paths.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);
  if (!box || (box.w < TOLERANCE && box.h < TOLERANCE)) return undefined;
  const isWhole = [box.x, box.y, box.w - 1, box.h - 1].every(off => Math.abs(off) < TOLERANCE);
  return isWhole ? undefined : box;
}

/** Makes the box of a shape with paths of its own as large as these; all stays where it is on the page. */
export function fitBoxToPaths(page: Page, shape: Shape): boolean {
  if (shape.kind === 'line' || shape.geom?.t !== 'path') return false;
  const { paths } = plain(shape.geom);
  const box = strayBox(paths);
  if (!box) return false;
  const now = plain(shape);
  const { w, h, locX = 0.5, locY = 0.5, textBlock, conns, controls, oneD } = now;
  const into = ({ x, y }: Point): Point => ({ x: (x - box.x) / (box.w || 1), y: (y - box.y) / (box.h || 1) });
  const moved = ({ x, y }: Point): Point => ({ x: x - box.x * w, y: y - box.y * h });

  Object.assign(shape, apply(localMatrix(now), { x: (box.x + locX * box.w) * w, y: (box.y + locY * box.h) * h }));
  shape.w = Math.max(0.001, box.w * w);
  shape.h = Math.max(0.001, box.h * h);
  shape.geom = { t: 'path', paths: paths.map(path => ({ ...path, segs: mapped(path.segs, into) })) };
  if (conns) shape.conns = conns.map(point => ({ ...point, ...into(point) }));
  if (textBlock) {
    const [bw, bh] = [box.w || 1, box.h || 1];
    const { reach } = textBlock;
    shape.textBlock = {
      ...textBlock,
      ...into(textBlock),
      w: textBlock.w / bw,
      h: textBlock.h / bh,
      ...(reach && { reach: { l: reach.l / bw, r: reach.r / bw } }),
    };
  }
  // They are counted from the lower edge.
  const up = (1 - box.y - box.h) * h;
  if (controls) shape.controls = controls.map(handle => ({ ...handle, x: handle.x - box.x * w, y: handle.y - up }));
  if (oneD) shape.oneD = { ...oneD, b: moved(oneD.b), e: moved(oneD.e) };
  moveGlue(page, now.id, into);
  return true;
}

const mapped = (segs: Segments, to: (p: Point) => Point): Segments =>
  segs.map(seg =>
    mapSegment(
      seg,
      x => to({ x, y: 0 }).x,
      y => to({ x: 0, y }).y,
    ),
  );

const scaled = (segs: Segments, by: Point): Segments => mapped(segs, ({ x, y }) => ({ x: x * by.x, y: y * by.y }));

/** Inches from an outline at which a point lies on it. */
const NEAR = 0.01;

/** A place on an outline: the parameter of a segment, and how far a point is from there. */
interface Place {
  path: number;
  seg: number;
  t: number;
  p: Point;
  d: number;
}

/**
 * Where a point goes with an outline, in inches: with its corner. On a side it stays as long as there is an outline, and a
 * point beside the outline always.
 */
function followOutline(
  p: Point,
  dir: Point | null | undefined,
  before: readonly Segments[],
  after: readonly Segments[],
): Point {
  const place = nearestPlace(before, p);
  if (!place || place.d > NEAR) return p;
  const isAlike = before.length === after.length && before.every((segs, i) => segs.length === after[i]!.length);
  if (isAlike) {
    const corner = [0, 1].find(t => pointDistance(p, placeAt(before, { ...place, t })) < NEAR);
    const old = placeAt(before, { ...place, t: corner ?? place.t });
    const now = placeAt(after, { ...place, t: corner ?? place.t });
    if (pointDistance(old, now) < TOLERANCE) return p;
    if (corner !== undefined) return now;
    return isOn(after, p) ? p : now;
  }
  return ontoOutline(p, dir, after);
}

const isOn = (outline: readonly Segments[], p: Point) => (nearestPlace(outline, p)?.d ?? 0) <= NEAR;

/** The place on an outline, in inches, for a point that may not be there: the nearest one on the way that it looks. */
export function ontoOutline(p: Point, dir: Point | null | undefined, outline: readonly Segments[]): Point {
  const nearest = nearestPlace(outline, p);
  if (!nearest || nearest.d <= NEAR) return p;
  if (!dir) return nearest.p;
  const lines = outline.flatMap(segs => flattenPath(segs)).map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts));
  const way = isCovered(lines, p) ? FARTHEST : -FARTHEST;
  const far = { x: p.x + dir.x * way, y: p.y + dir.y * way };
  const crossings = lines.flatMap(pts =>
    pts.slice(1).flatMap((b, i) => segmentIntersection(p, far, pts[i]!, b)?.p ?? []),
  );
  return crossings.sort((a, b) => pointDistance(a, p) - pointDistance(b, p))[0] ?? nearest.p;
}

/** Inches that no outline reaches. */
const FARTHEST = 1e4;

/** Chords by which a place on a curve is looked for. */
const CHORDS = 32;

function nearestPlace(outline: readonly Segments[], p: Point): Place | undefined {
  let best: Place | undefined;
  for (const [path, segs] of outline.entries()) {
    for (const [seg, { 0: kind }] of segs.entries()) {
      if (kind === 0) continue;
      const chords = kind === 2 ? CHORDS : 1;
      let a = placeAt(outline, { path, seg, t: 0 });
      for (let i = 1; i <= chords; i++) {
        const b = placeAt(outline, { path, seg, t: i / chords });
        const near = projectOnSegment(p, a, b);
        if (!best || near.d < best.d) best = { path, seg, t: (i - 1 + near.t) / chords, p: near.p, d: near.d };
        a = b;
      }
    }
  }
  return best;
}

function placeAt(outline: readonly Segments[], { path, seg, t }: Pick<Place, 'path' | 'seg' | 't'>): Point {
  const segs = outline[path]!;
  const to = segs[seg]!;
  const a = endAt(segs, seg - 1);
  if (to[0] !== 2) return lerpPoint(a, endAt(segs, seg), t);
  return { x: cubicAt(a.x, to[1], to[3], to[5], t), y: cubicAt(a.y, to[2], to[4], to[6], t) };
}

/** Where a segment ends; a close ends where its figure began. */
function endAt(segs: Segments, i: number): Point {
  let seg: Segment | undefined = segs[i];
  if (seg?.[0] === 3) seg = segs[segs.findLastIndex((other, at) => at < i && other[0] === 0)];
  if (!seg || seg[0] === 3) return { x: 0, y: 0 };
  return seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] };
}
