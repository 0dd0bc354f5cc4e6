import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { withoutBends } from '../../core/model/bends.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shift } from '../../core/model/line-points.ts';
import { startOf } from '../../core/pages/auto-size.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import { addToGroup } from '../../core/pages/group.ts';
import { isSheetBorder } from '../../core/pages/sheet.ts';
import { layBorder } from '../../core/pages/sheet-border.ts';
import { normalAngle } from '../../core/pages/stance.ts';
import { mayTurn } from '../../core/pages/turn.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, masterOf } from '../../core/style/geometry.ts';
import type { Conn, ConnEnd, Doc, Glue2D, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { rounded } from '../../lib/round.ts';
import { noteStep } from '../../ui/commands.ts';
import { offerRoom } from '../../ui/offer-room.ts';
import { clearHome } from './clear-step.ts';
import { dynamicConnector, followTemplate } from './connector-master.ts';
import { keepBranches } from './keep-branches.ts';
import { linesAlong } from './lines-along.ts';
import { makeRoom } from './make-room.ts';
import { mirrorForFlow } from './one-way.ts';
import { isJunction, legAt, ontoConnector } from './onto-connector.ts';
import { slideOnWire, type WireEnd, type WirePlace } from './slide-on-wire.ts';
import { followLetters } from './usual-letters.ts';
import { wiresMet } from './wires-met.ts';

/**
 * Places a master on the current page as if the user had dropped it, its pin at a page point. With the id of a connector
 * the new shape goes between the shapes that it joins; with `glue` it stays at the connection point that it met.
 */
export function dropMaster(master: Master, at: Point, connector?: string, glue?: Glue2D): void {
  store.asOneStep(() => drop(master, at, connector, glue));
}

function drop(master: Master, at: Point, connector?: string, glue?: Glue2D): void {
  const { docPage } = store;
  const isBorder = isSheetBorder(master.geom);
  const split = connector === undefined || isBorder ? undefined : docPage.shapes[connector];
  const { begin, end } = split?.conn ?? {};
  const place = split?.conn && wirePlace(docPage, split, split.conn, at);
  let fits = false;
  let id = '';
  const made: string[] = [];
  store.exec(`Drop ${master.name}`, (doc, page) => {
    const { x, y, ...size } = isBorder ? layBorder(doc, page, master, at) : at;
    const shape = placeMaster(doc, page, master, x, y, size);
    id = shape.id;
    followTemplate(doc, shape);
    followLetters(page, shape);
    if (glue && !isBorder) shape.glue2d = glue;
    if (split?.conn) made.push(splitConnector(doc, page, split, split.conn, shape));
    const points = connPoints(doc, page, shape);
    if (split && isJunction(points)) made.push(...joinOthers(doc, page, docPage, split, shape));
    else if (place) fits = slideOnWire(doc, page, id, place);
    if (split?.conn && !isJunction(points)) {
      // A valve or resistor is in the way of all by its own ends.
      const own = { end: page.shapes[split.id]!.conn!.end!, begin: page.shapes[made[0]!]!.conn!.begin! };
      for (const { id: other, end } of linesAlong(docPage, split, at))
        setEndGlue(page.shapes[other]!, end, { ...own[end] });
    }
    return [id];
  });
  // What is put into a line belongs to the line's group.
  const group = split?.parent;
  if (group) store.exec(`Drop ${master.name}`, (_, page) => void addToGroup(page, group, [id, ...made]));
  const isOnLine = (shape: Shape | undefined) => shape && isJunction(connPoints(store.doc, store.docPage, shape));
  if (place && !fits && begin && end && !isOnLine(store.docPage.shapes[id])) {
    const isFirst = place.ends[0] !== 'bend';
    // A page that grows to the left or upwards moves all that is on it.
    const [was, is] = [startOf(docPage), startOf(store.docPage)];
    const moved = shift(is.x - was.x, is.y - was.y);
    const leg = [moved(place.leg[0]), moved(place.leg[1])] as const;
    const between = { ...place, leg, before: begin.shape, after: end.shape, isFirst };
    store.exec(`Drop ${master.name}`, (doc, page) => makeRoom(doc, page, id, between), { arranges: true });
    store.exec(`Drop ${master.name}`, (doc, page) => clearHome(doc, page, docPage, id), { arranges: true });
  }
  const second = made[0];
  if (split && second)
    store.exec(`Drop ${master.name}`, (_, page) => keepBranches(page, docPage, split.id, at, [split.id, second]));
  const placed = store.docPage.shapes[id];
  if (!placed) return;
  if (isBorder && (store.docPage.w !== docPage.w || store.docPage.h !== docPage.h)) {
    fitPage();
    offerRoom(docPage).catch(console.error);
  }
  // A group that took the shape in is what a click on it would select.
  if (placed.parent) store.select([store.topOf(id)]);
  if (master.data?.some(field => field.ask)) store.openDialog('shapeData', { id });
  for (const hook of dropHooks) hook(id, master);
  noteStep('dropShape', { master: master.id, x: rounded(at.x, 4), y: rounded(at.y, 4) });
}

/** The straight piece of a connector at a place, and how it ends there. */
function wirePlace(page: Page, line: Shape, conn: Conn, at: Point): WirePlace {
  const leg = legAt(page, line, at);
  const route = pageRoutePoints(page, line);
  const endAt = (p: Point, tip: Point, glue: ConnEnd | undefined): WireEnd =>
    pointDistance(p, tip) > 1e-6 ? 'bend' : glue ? 'joined' : 'free';
  return {
    line: line.id,
    leg,
    ends: [endAt(leg[0], route[0]!, conn.begin), endAt(leg[1], route.at(-1)!, conn.end)],
  };
}

/** Joins a junction in a wire with the others that meet it there. Gives the ids of the new ones. */
function joinOthers(doc: Doc, page: Page, before: Page, split: Shape, junction: Shape): string[] {
  return wiresMet(before, junction).flatMap(({ line, end }) => {
    if (line.id === split.id || line.parent !== split.parent) return [];
    if (!end) return splitConnector(doc, page, line, line.conn!, junction);
    const tip = pageRoutePoints(before, line).at(end === 'begin' ? 0 : -1)!;
    Object.assign(junction, projectOnSegment(tip, ...legAt(before, split, tip)).p);
    setEndGlue(page.shapes[line.id]!, end, { shape: junction.id, point: 0 });
    return [];
  });
}

/**
 * Makes two connectors of one, with a new shape in between; a part with two ends of its own is joined there. Gives the id of
 * the second one.
 */
function splitConnector(doc: Doc, page: Page, old: Shape, conn: Conn, between: Shape): string {
  const { at, turn, ends } = ontoConnector(page, old, between, connPoints(doc, page, between), mayTurn(between));
  Object.assign(between, { x: at.x, y: at.y });
  if (turn) between.angle = normalAngle((between.angle ?? 0) + turn);
  const mirror = ends && mirrorForFlow(between.master, ends[0]);
  if (mirror) between[mirror] = !between[mirror];
  const points = mirror ? ends.toReversed() : (ends ?? [undefined, undefined]);
  const [into, outOf] = points.map(point => ({ shape: between.id, ...(point !== undefined && { point }) }));
  const kept = withoutBends(deepCopy(conn));
  const second = placeMaster(doc, page, masterOf(doc, old) ?? dynamicConnector(), 0, 0);
  // Both pieces lie where the line lay, and so jump over the same others.
  const place = page.root.indexOf(old.id);
  if (place >= 0) page.root.splice(place + 1, 0, ...page.root.splice(page.root.lastIndexOf(second.id), 1));
  second.conn = { ...kept, begin: outOf };
  // What the line says stays before the new shape: it may be the answer to a question.
  delete second.text;
  for (const look of ['style', 'quick', 'styleRefs', 'layers'] as const) {
    if (old[look]) Object.assign(second, { [look]: deepCopy(old[look]) });
    else if (second[look]) delete second[look];
  }
  if (old.end && !conn.end) second.end = { ...old.end };
  setEndGlue(page.shapes[old.id]!, 'end', into);
  return second.id;
}
