import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { withoutBends } from '../../core/model/bends.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { shift } from '../../core/model/line-points.ts';
import { startOf } from '../../core/pages/auto-size.ts';
import { setEndGlue } from '../../core/pages/glue.ts';
import { addToGroup } from '../../core/pages/group.ts';
import { normalAngle } from '../../core/pages/stance.ts';
import { mayTurn } from '../../core/pages/turn.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, masterOf } from '../../core/style/geometry.ts';
import type { Conn, ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { clearHome } from './clear-step.ts';
import { dynamicConnector } from './connector-master.ts';
import { keepBranches } from './keep-branches.ts';
import { linesAlong } from './lines-along.ts';
import { makeRoom } from './make-room.ts';
import { mirrorForFlow } from './one-way.ts';
import { isJunction, legAt, ontoConnector } from './onto-connector.ts';
import { slideOnWire, type WireEnd, type WirePlace } from './slide-on-wire.ts';
import { wiresMet } from './wires-met.ts';

/**
 * Puts a shape into a connector of the current page, so that this leads to it and another one on from it; others make room.
 * `put` places it on a draft page, where `at` says. Gives its id.
 */
export function putIntoLine(label: string, split: Shape, at: Point, put: (doc: Doc, page: Page) => Shape): string {
  const { docPage } = store;
  const conn = split.conn!;
  const { begin, end } = conn;
  const place = wirePlace(docPage, split, conn, at);
  let fits = false;
  let id = '';
  const made: string[] = [];
  store.exec(label, (doc, page) => {
    const shape = put(doc, page);
    id = shape.id;
    made.push(splitConnector(doc, page, split, conn, shape));
    const points = connPoints(doc, page, shape);
    if (isJunction(points)) {
      made.push(...joinOthers(doc, page, docPage, split, shape));
      return [id];
    }
    fits = slideOnWire(doc, page, id, place);
    // A valve or resistor is in the way of all by its own ends.
    const own = { end: page.shapes[split.id]!.conn!.end!, begin: page.shapes[made[0]!]!.conn!.begin! };
    for (const { id: other, end } of linesAlong(docPage, split, at))
      setEndGlue(page.shapes[other]!, end, { ...own[end] });
    return [id];
  });
  // What is put into a line belongs to the line's group.
  const group = split.parent;
  if (group) store.exec(label, (_, page) => void addToGroup(page, group, [id, ...made]));
  const isOnLine = (shape: Shape | undefined) => shape && isJunction(connPoints(store.doc, store.docPage, shape));
  if (!fits && begin && end && !isOnLine(store.docPage.shapes[id])) {
    const isFirst = place.ends[0] !== 'bend';
    // A page that grows to the left or upwards moves all that is on it.
    const [was, is] = [startOf(docPage), startOf(store.docPage)];
    const moved = shift(is.x - was.x, is.y - was.y);
    const leg = [moved(place.leg[0]), moved(place.leg[1])] as const;
    const between = { ...place, leg, before: begin.shape, after: end.shape, isFirst };
    store.exec(label, (doc, page) => makeRoom(doc, page, id, between), { arranges: true });
    store.exec(label, (doc, page) => clearHome(doc, page, docPage, id), { arranges: true });
  }
  store.exec(label, (_, page) => keepBranches(page, docPage, split.id, at, [split.id, made[0]!]));
  return id;
}

/** Opens a connector for a shape that is dragged over it on a draft page, as far as it takes to show what letting go does. */
export function openLine(doc: Doc, page: Page, split: Shape, at: Point, shape: Shape): void {
  const { begin, end } = split.conn!;
  const place = wirePlace(plain(page), split, split.conn!, at);
  splitConnector(doc, page, split, split.conn!, shape);
  if (!begin || !end || isJunction(connPoints(doc, page, shape)) || slideOnWire(doc, page, shape.id, place)) return;
  makeRoom(doc, page, shape.id, { ...place, before: begin.shape, after: end.shape, isFirst: place.ends[0] !== 'bend' });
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
