import { builtinMaster } from '../../../core/catalogue/catalogue.ts';
import { multiplyMatrix, scaleMatrix } from '../../../core/geometry/matrix.ts';
import { flattenPath, transformSegs } from '../../../core/geometry/path.ts';
import { distanceToPolyline, smoothPolylineSegs } from '../../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds } from '../../../core/geometry/rect.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import { keepMaster } from '../../../core/model/keep-master.ts';
import { labelPoint } from '../../../core/model/label-point.ts';
import { pageScaleFactor } from '../../../core/model/page-scale.ts';
import { plainTextOf, replaceText } from '../../../core/model/rich-text.ts';
import { normalAngle } from '../../../core/pages/stance.ts';
import { effectiveStyle } from '../../../core/style/effective.ts';
import { shapeGeometry } from '../../../core/style/geometry.ts';
import { hidesText } from '../../../core/style/hides-text.ts';
import { textArea } from '../../../core/style/text-area.ts';
import { themeOf } from '../../../core/theme/resolve.ts';
import type {
  CharStyle,
  Conn,
  ConnPoint,
  Doc,
  Page,
  Point,
  Shape,
  TextBlock,
  TextRect,
} from '../../../core/types/index.ts';
import { planLabel } from '../../../render/plan/plan-label.ts';
import { uprightArea, uprightTurn } from '../../../render/text-turn.ts';
import { restoredBehavior } from '../group-cells.ts';
import { looksOf, type OwnShape, type ShownPart, sameTrace, traceOf } from '../private-rows.ts';
import type { VisioImportContext } from './import-context.ts';
import type { FormulaQueueEntry, PageImportState } from './page-state.ts';
import { cadSource, importAsset } from './read-picture.ts';
import { restoreStyle } from './restore-style.ts';
import { restoreText } from './restore-text.ts';

/**
 * Gives shapes back what the program wrote about them beside the cells. Whatever a cell says otherwise by now, because
 * another program changed it, stays as the cells have it.
 */
export function restoreRecords(context: VisioImportContext, state: PageImportState): void {
  const entries = new Map(state.fxq.map(entry => [entry.id, entry]));
  // Runs before the loop, which then finds no shape under the dropped IDs and passes over them.
  dropExtras(state, entries);
  for (const { id, own } of state.fxq) {
    const shape = state.page.shapes[id];
    if (shape && own) restoreShape(context, state, shape, own, entries);
  }
}

/** Takes away the shapes that only stand for what the one around them draws, which draws it again. */
function dropExtras({ page, fxq }: PageImportState, entries: ReadonlyMap<string, FormulaQueueEntry>): void {
  for (const { id, own } of fxq) {
    const shape = page.shapes[id];
    const parent = shape?.parent && page.shapes[shape.parent];
    // An extra goes only if its parent has a record too, since the parent must draw it again from
    // that.
    if (!own?.isExtra || !parent || !entries.get(parent.id)?.own) continue;
    removeMembers(page, shape);
    delete page.shapes[id];
    parent.children = parent.children!.filter(other => other !== id);
  }
}

const DIRECT = ['alt', 'quick', 'dg'] as const;

function restoreShape(
  context: VisioImportContext,
  state: PageImportState,
  shape: Shape,
  own: OwnShape,
  entries: ReadonlyMap<string, FormulaQueueEntry>,
): void {
  const { page, idMap, layerIds } = state;
  if (state.hidesShapes) {
    if (own.hidden) shape.hidden = true;
    // Recorded layers that have no counterpart here fall out. If none is left, the shape keeps the
    // layers it already has.
    const layers = own.layers?.flatMap(at => layerIds.get(Number(at)) ?? []);
    if (layers?.length) shape.layers = layers;
  }
  // Records say these only where the pin is not in the middle.
  if (Math.abs((shape.locX ?? 0.5) - 0.5) < 1e-8) delete shape.locX;
  if (Math.abs((shape.locY ?? 0.5) - 0.5) < 1e-8) delete shape.locY;
  for (const key of DIRECT) if (own[key] !== undefined) Object.assign(shape, { [key]: own[key] });
  if (own.smaller) restoreSizes(shape, own.smaller);
  restoreBehavior(context.doc, shape, own, entries.get(shape.id)!);
  turnText(page, shape, own);
  // The later spread wins, so the record only fills in what the cells left unsaid.
  if (own.callout && shape.callout) shape.callout = { ...own.callout, ...shape.callout };
  // Records name shapes by their IDs in the file, which `idMap` turns into the new ones. Glue to a
  // shape that is not on the page is dropped.
  const glued = own.glue2d && idMap.get(own.glue2d.shape);
  if (glued && page.shapes[glued]) shape.glue2d = { ...own.glue2d!, shape: glued };
  if (own.gg) restoreGuides(page, shape, own.gg);
  // The original keys come back here, before sayNewValues looks up old values by them.
  for (const field of shape.data ?? []) field.key = own.keys?.[field.key] ?? field.key;
  // With `vgeom` present the controls stay as they were read. A control whose glue target is gone
  // is kept without its glue.
  if (own.controls && !shape.vgeom) {
    shape.controls = own.controls.map(({ glue, ...control }) => {
      const target = glue && idMap.get(glue.shape);
      return target && page.shapes[target] ? { ...control, glue: { ...glue, shape: target } } : control;
    });
  }
  const ends = shape.conn ?? shape.oneD;
  for (const side of ['begin', 'end'] as const) {
    const rel = own.rel?.[side];
    // A relative position is put back only on an end that names no connection point.
    if (rel && ends?.[side] && ends[side].point === undefined) ends[side] = { ...ends[side], rel };
  }
  // Masters that came with the drawing go before built-in ones of the same ID.
  const master = own.master && (context.ownMasters.get(own.master) ?? builtinMaster(own.master));
  if (master) {
    shape.master = master.id;
    keepMaster(context.doc, master);
  }
  if (shape.kind === 'line') restoreLine(shape, own);
  else {
    // Collected before restoreOutline, which may take the members off the page. The list still
    // holds them, so the picture can be found afterwards.
    const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
    restoreOutline(state, shape, own, entries);
    // A picture was written as a member of the group in the shape's place.
    const picture = shape.kind === 'group' ? undefined : members.find(({ image }) => image)?.image;
    if (picture) shape.image = { ...picture };
  }
  if (shape.image && own.image) {
    // The asset stays the one from the file; only the other image settings come from the record.
    const { asset: _, ...look } = own.image;
    Object.assign(shape.image, look);
  }
  // The original replaces the picture that was shown, whose asset is noted as redrawn. If it can't
  // be imported, the shown picture stays.
  if (shape.image && own.original !== undefined) {
    const original = importAsset(context, state.rels, { rel: own.original, type: '', compression: '' });
    if (original) {
      context.redrawn.add(shape.image.asset);
      shape.image.asset = original;
    }
  }
  if (shape.image && own.source !== undefined) {
    // Read after the swap above, so the source is attached to the original where there is one.
    const asset = context.doc.assets[shape.image.asset];
    const source = cadSource(context, state.rels, own.source);
    if (asset && source) asset.source = source;
  }
  // Which colour a text has goes by the place where it stands.
  if (shape.kind !== 'line') dropDrawnBlock(context.doc, page, shape, own);
  restoreStyle(context.doc, page, shape, own);
  // Here the text in the file is not used at all: the record's text replaces it, and without one
  // the shape has none.
  if (own.drawsText) {
    if (own.text) shape.text = own.text;
    else delete shape.text;
  } else if (own.text) restoreText(context.doc, page, shape, own.text);
  if (own.says) sayNewValues(shape, own.says);
  // Some stand below the text.
  if (shape.kind !== 'line') dropDrawnPoints(context.doc, page, shape);
}

/** Lines that said what stood in the data of a card follow when another program has changed it there. */
function sayNewValues({ text, data = [] }: Shape, said: Readonly<Record<string, string>>): void {
  const lines = plainTextOf({ text }).split('\n');
  for (const { key, value } of data) {
    const was = said[key];
    // Only a line that consists of the whole old value is replaced. If the record said '10' and
    // the data now has '12', a line '10' becomes '12', while 'Cost 10' stays.
    const at = was && value && value !== was ? lines.indexOf(was) : -1;
    if (at >= 0) replaceText(text!, at, 0, was!.length, value);
  }
}

/** Gives letters the size that they have in the drawing, which makes them smaller itself. */
function restoreSizes(shape: Shape, sizes: NonNullable<OwnShape['smaller']>): void {
  const full = (char: CharStyle | undefined) => {
    // Pairs hold the written size and the full size. With the pair 7.5 and 10, letters read as
    // 7.502 get 10, because the difference is below 0.01.
    const size = sizes.find(([written]) => Math.abs(written - (char?.size ?? 0)) < 0.01)?.[1];
    if (size !== undefined) char!.size = size;
  };
  full(shape.style?.char);
  for (const { runs } of shape.text?.paras ?? []) for (const { s } of runs) full(s);
}

/** Groups have cells for some of it. */
function restoreBehavior(doc: Doc, shape: Shape, own: OwnShape, { cells }: FormulaQueueEntry): void {
  const isHidden = shape.beh?.hideText === true;
  const isGroup = shape.kind === 'group' && (own.kind ?? 'group') === 'group';
  // For anything but a group the record's behaviour is copied, so that changing `hideText` below
  // leaves the record as it is.
  const beh = isGroup
    ? restoredBehavior(own.beh ?? {}, shape.beh ?? {}, shape.geom?.t === 'path', name => cells.num(name))
    : { ...own.beh };
  // If the cells hide the text just when the record would, the record's setting stands, even if
  // that is undefined. If they disagree, the cells win.
  const hideText = isHidden === hidesText(doc, own) ? own.beh?.hideText : isHidden;
  if (hideText) beh.hideText = true;
  else delete beh.hideText;
  if (Object.keys(beh).length) shape.beh = beh;
  else delete shape.beh;
}

/** In the file an upright text is turned back in its box, unless somebody had turned it as its shape is. */
function turnText(page: Page, shape: Shape, own: OwnShape): void {
  const turn = uprightTurn(page, shape);
  // A block without an angle counts as angle 0 if the record had one, because the angle was then
  // lost or turned away in the file. If the record had none either, `angle` is undefined and
  // nothing is turned.
  const { angle = own.textBlock?.angle && 0, ...block } = shape.textBlock ?? {};
  if (!turn || angle === undefined) return;
  // With a turn of 90 and an angle of 120, 30 is left. A remainder next to 0 or 360 is no turn, so
  // no angle is stored.
  const left = normalAngle(angle - turn);
  shape.textBlock = { ...(block as TextBlock), ...(left > 1e-4 && left < 360 - 1e-4 && { angle: left }) };
}

function restoreGuides({ guides }: Page, shape: Shape, gg: NonNullable<Shape['gg']>): void {
  const isThere = (id: string | undefined) => guides.some(guide => guide.id === id);
  // Glue is either a guide's ID or an object with the ID in `g`. What refers to a guide that is
  // not on the page is left out.
  const kept = Object.entries(gg).filter(([, glue]) => isThere(typeof glue === 'string' ? glue : glue?.g));
  if (kept.length) shape.gg = Object.fromEntries(kept);
}

const isOn = (p: Point, route: readonly Point[]) => distanceToPolyline(p, route) < 0.01;

/** A line keeps how it runs as long as it runs there. */
function restoreLine(shape: Shape, own: OwnShape): void {
  const { route = [], begin, end } = shape;
  // Its drawing turns the text.
  if (planLabel(shape)) delete shape.textBlock;
  // Taken before route and settings change, to compare with where the restored settings would put
  // the text.
  const labelPlace = labelPoint(shape);
  if (own.arc !== undefined && begin && end) {
    shape.arc = own.arc;
    // An arc needs only its two ends as route, and the box is worked out again from them.
    shape.route = [begin, end];
    Object.assign(shape, pointsBounds(shape.route));
  }
  if (!own.conn || !shape.conn) return;
  // The ends are set aside so that those read from the file stay. Manual points and text placement
  // are held back because each must pass a test below.
  const { begin: _begin, end: _end, manual, textPos, textFree, textOffset, ...settings } = own.conn;
  const conn: Conn = { ...shape.conn, ...settings };
  // A bow is read as a curve.
  if (own.arc === undefined && (shape.conn.route === 'curved') !== (settings.route === 'curved')) {
    conn.route = shape.conn.route;
  }
  if (own.route) {
    // The recorded route is smoothed and flattened to a polyline. It comes back only if each point
    // of the route in the file lies within 0.01 of that line.
    const [curve] = flattenPath(smoothPolylineSegs(own.route), 0.001);
    if (curve && route.every(p => isOn(p, curve.pts))) {
      shape.route = own.route;
      Object.assign(shape, pointsBounds(own.route));
    }
  }
  // Must follow the choice of route, since manual points count only if all of them lie on the
  // route now in use.
  if (!manual) delete conn.manual;
  else if (manual.every(p => isOn(p, shape.route!))) conn.manual = manual;
  // Where the text stands can be told in many ways.
  const text = { textPos, textFree, textOffset };
  const restored = labelPoint({ ...shape, conn: { ...conn, ...text } });
  // The recorded placement is taken if it puts the label within 0.02 of where the file has it, or
  // if there is no text or the line has a plan label.
  if (!shape.text || planLabel(shape) || pointDistance(restored, labelPlace) < 0.02) {
    Object.assign(conn, text);
  }
  // The assignment above may have left keys with the value undefined; they are removed here.
  for (const key of ['textPos', 'textFree', 'textOffset'] as const) if (conn[key] === undefined) delete conn[key];
  shape.conn = conn;
}

/** What the file shows of a shape, or of the members that were written in its place. */
function partsOf(
  page: Page,
  shape: Shape,
  own: OwnShape,
  entries: ReadonlyMap<string, FormulaQueueEntry>,
): ShownPart[] {
  if (shape.kind !== 'group' || own.kind === 'group')
    return [{ paths: shape.geom?.t === 'path' ? shape.geom.paths : [] }];
  return (shape.children ?? []).map(id => {
    const member = page.shapes[id]!;
    const { raw } = entries.get(id)!;
    // Leads from fractions of the member to fractions of the shape. For an unturned member 2 wide
    // with its left edge at 1, in a shape 4 wide, x 0.5 becomes 1, then 2, then 0.5.
    const M = multiplyMatrix(
      scaleMatrix(1 / shape.w, 1 / shape.h),
      multiplyMatrix(localMatrix(member), scaleMatrix(member.w, member.h)),
    );
    const paths = member.geom?.t === 'path' ? member.geom.paths : [];
    const value = (name: string) => raw.cells.get(name)?.v;
    return {
      paths: paths.map(({ segs }) => ({ segs: transformSegs(segs, M) })),
      looks: looksOf(raw.text?.textContent ?? '', { FillForegnd: value('FillForegnd'), LineColor: value('LineColor') }),
    };
  });
}

/** The shape draws itself again while the file still shows what it drew. */
function restoreOutline(
  { page }: PageImportState,
  shape: Shape,
  own: OwnShape,
  entries: ReadonlyMap<string, FormulaQueueEntry>,
): void {
  if (shape.kind === 'group' && own.kind === 'group' && !own.geom && shape.geom?.t === 'none') delete shape.geom;
  // A match alone is not enough: there must also be a recorded geometry or a master to draw from.
  // The master has to be set before this call.
  if (!own.shown || !(own.geom || shape.master) || !sameTrace(own.shown, traceOf(partsOf(page, shape, own, entries))))
    return;
  if (shape.kind === 'group' && own.kind && own.kind !== 'group') {
    // The members were only the written form of the drawing, so they go when the shape gets its
    // own kind back.
    removeMembers(page, shape);
    shape.kind = own.kind;
  }
  // Without a recorded geometry the one from the file goes as well, which leaves the drawing to
  // the master.
  delete shape.vgeom;
  if (own.geom) shape.geom = own.geom;
  else delete shape.geom;
  if (own.adj) shape.adj = own.adj;
}

const isNear = (a: number, b: number) => Math.abs(a - b) < 1e-5;

/** The shape as its outline is asked for: drawing procedures want to know how large it is on paper. */
function onPaper(page: Page, { textBlock: _, conns: __, ...others }: Shape): Shape {
  // Only width and height are scaled. Fractions within the shape stay valid, so the results can be
  // compared after multiplying by these sizes.
  const scale = pageScaleFactor(page);
  return { ...others, w: others.w * scale, h: others.h * scale };
}

/** Takes away a text rectangle that the outline brings along, which may go by the size of the shape's own letters. */
function dropDrawnBlock(doc: Doc, page: Page, shape: Shape, own: OwnShape): void {
  const bare = onPaper(page, shape);
  const { x, y, w, h, angle } = shape.textBlock ?? { x: 0, y: 0, w: 1, h: 1 };
  const isHere = ({ l, t, r, b }: TextRect) =>
    isNear(x * bare.w, l) && isNear(y * bare.h, t) && isNear((x + w) * bare.w, r) && isNear((y + h) * bare.h, b);
  const style = effectiveStyle(doc, { ...shape }, themeOf(doc, page));
  // The outline is asked for with the style as read and with the recorded one, because
  // restoreStyle has not run yet and the rectangle may depend on letter size.
  const drawn = [bare, { ...bare, style: own.style }].map(one => shapeGeometry(doc, one).text);
  const placed = (rects: readonly TextRect[]) => rects.flatMap(rect => [rect, uprightArea(page, bare, rect)]);
  const block = own.textBlock;
  const isTurnedSo = isNear(angle ?? 0, block?.angle ?? 0);
  // An unturned block in a place that the outline or text area gives by itself is dropped.
  // Otherwise the recorded block returns if it has the same angle and place. Failing both, the
  // block from the file stays, or the full box where it has none.
  if (!angle && placed([...drawn, textArea(doc, bare, style)]).some(isHere)) delete shape.textBlock;
  else if (block && isTurnedSo && placed([textArea(doc, { ...bare, textBlock: block }, style)]).some(isHere))
    shape.textBlock = block;
  else shape.textBlock ??= { x, y, w, h };
}

/** The same for connection points. */
function dropDrawnPoints(doc: Doc, page: Page, shape: Shape): void {
  const { conns = [] } = shape;
  const { cxn } = shapeGeometry(doc, onPaper(page, shape));
  // The kind 'in' counts the same as no kind.
  const kindOf = ({ kind }: ConnPoint) => (kind === 'in' ? undefined : kind);
  const isSame = (point: ConnPoint, other: ConnPoint | undefined) =>
    other !== undefined &&
    isNear(point.x, other.x) &&
    isNear(point.y, other.y) &&
    isNear(point.dir?.x ?? 0, other.dir?.x ?? 0) &&
    isNear(point.dir?.y ?? 0, other.dir?.y ?? 0) &&
    kindOf(point) === kindOf(other);
  // Number and order must both agree. Otherwise the list is stored even when empty, so a shape
  // without points doesn't get those of its outline.
  if (conns.length === cxn.length && conns.every((point, i) => isSame(point, cxn[i]))) delete shape.conns;
  else shape.conns = conns;
}

function removeMembers(page: Page, shape: Shape): void {
  // Goes down through nested groups and deletes the descendants from the page. The shape itself
  // stays, and the caller decides about it.
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    if (!member) continue;
    removeMembers(page, member);
    delete page.shapes[id];
  }
  delete shape.children;
}
