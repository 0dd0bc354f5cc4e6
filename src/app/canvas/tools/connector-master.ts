import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { containersUnder } from '../../core/pages/containers.ts';
import { relationBetween } from '../../core/process/beside-flow.ts';
import { isBetweenPools, MESSAGE_FLOW, SEQUENCE_FLOWS } from '../../core/process/pools.ts';
import { store } from '../../core/store/store.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { ConnEnd, Doc, Master, Page, RouteStyle, Shape, Style } from '../../core/types/index.ts';
import { deepCopy, original, plain } from '../../core/update.ts';
import { masterById } from '../../library/master-by-id.ts';
import { TEMPLATES, templateById } from '../../library/templates/catalogue.ts';
import { isWall } from '../../render/plan/walls.tsx';

const DYNAMIC = 'conn.dynamic';

/** The plain connector that the editor brings along. */
export function dynamicConnector(): Master {
  const master = builtinMaster(DYNAMIC);
  if (!master) throw new Error('the connector is missing');
  return master;
}

/** What shapes are joined with where the user picks none. */
export const currentConnectorMaster = (): Master =>
  masterById(store.doc, store.connectorMaster ?? '') ?? dynamicConnector();

/** What the Connector tool draws with: the connector that is selected in the Shapes window, if it is one. */
export function drawnConnectorMaster(): Master {
  const picked = masterById(store.doc, store.quickMaster ?? '');
  return picked?.kind === 'line' && picked.conn?.dynamic ? picked : currentConnectorMaster();
}

const wallsOf = idsOfKind(isWall);

/** In a plan a line with corners would read as a pipe or wire along the walls: a straight one points from thing to thing. */
function routeStyle(doc: Doc, page: Page, master: Master): RouteStyle {
  const own = master.id === DYNAMIC ? undefined : master.conn?.route;
  const inPlan = wallsOf(store.docPage).length > 0 ? 'straight' : undefined;
  return own ?? page.layout.routeStyle ?? inPlan ?? themeOf(doc, page).connector.route;
}

/** The look of shapes where a template has outlines only. */
export const OUTLINE: Style = { fill: { type: 'none' }, line: { color: '@dk1', weight: 1 }, char: { color: '@dk1' } };
/** Shapes of no trade, which stand for whatever is drawn. */
const FIGURE = /^(basic|dt)\./;

/** Whether a shape is of a trade that joins its shapes with arrows, whatever drawing it is in: steps are, devices aren't. */
function isJoinedByArrows(shape: Shape | undefined): boolean {
  const stencil = builtinMaster(shape?.master ?? '')?.stencil;
  const trades = TEMPLATES.filter(
    ({ category, stencils }) => stencil !== undefined && category !== 'General' && stencils.includes(stencil),
  );
  return trades.length > 0 && trades.every(({ plainLines }) => !plainLines);
}

/**
 * Gives a new connector or figure the look that its kind has in the drawing's template: wires have no arrows, parts no fill.
 * A connector that joins shapes of another trade looks as is usual there.
 */
export function followTemplate(
  { template = '' }: Doc,
  shape: Shape,
  joined: readonly (Shape | undefined)[] = [],
): void {
  const { plainLines, plainShapes } = templateById(template);
  const isOfOtherTrade = joined.length > 0 && joined.every(isJoinedByArrows);
  if (shape.master === DYNAMIC && plainLines && !isOfOtherTrade) {
    shape.style = { line: { ...(plainLines !== true && plainLines), endArrow: 0 } };
  }
  if (plainShapes && FIGURE.test(shape.master ?? '') && !shape.style) shape.style = deepCopy(OUTLINE);
}

const poolShapes = idsOfKind(({ master }) => master === 'bpmn.pool');

/** Between the pools of business processes a flow is a message, and to a note it is none. */
function flowMaster(page: Page, master: Master, ends: readonly (ConnEnd | undefined)[]): Master {
  const now = plain(page);
  const [first, last] = ends.map(end => now.shapes[end?.shape ?? '']);
  const relation = relationBetween(master.id, first, last);
  if (relation) return builtinMaster(relation)!;
  if (!SEQUENCE_FLOWS.has(master.id) || poolShapes(now).length === 0) return master;
  const [from, to] = ends.map(end => {
    const shape = now.shapes[end?.shape ?? ''];
    // What this edit has put on the page joins its pool only after it, unless it was given one.
    const isNew = shape && shape.memberOf === undefined && !original(page).shapes[shape.id];
    const memberOf = isNew ? containersUnder(now, [shape.id]).get(shape.id) : undefined;
    return shape && memberOf ? { ...shape, memberOf } : shape;
  });
  return from && to && isBetweenPools(now, from, to) ? builtinMaster(MESSAGE_FLOW)! : master;
}

/** Puts a connector on top of a draft page; it is routed when the edit is done. */
export function placeConnector(
  doc: Doc,
  page: Page,
  wanted: Master,
  { begin, end, dynamic }: { begin?: ConnEnd; end?: ConnEnd; dynamic: boolean },
): Shape {
  const master = flowMaster(page, wanted, [begin, end]);
  const line = placeMaster(doc, page, master, 0, 0);
  const joined = [begin, end].map(one => page.shapes[one?.shape ?? '']);
  followTemplate(doc, line, joined);
  line.conn = {
    ...line.conn!,
    route: routeStyle(doc, page, master),
    dynamic,
    ...(begin && { begin }),
    ...(end && { end }),
  };
  return line;
}
