import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { routeConnector } from '../../core/connectors/route/route.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isOrgShape, orgEndPoints, reportOf } from './positions.ts';

export function addSolution(doc: Doc): void {
  if (!doc.solutions.includes('org')) doc.solutions.push('org');
}

/** Makes a line of a draft page the one from a manager to a position; it isn't routed yet. */
export function leadReport(page: Page, line: Shape, managerId: string, positionId: string): void {
  const [from, to] = orgEndPoints(page);
  line.conn = {
    route: 'rightAngle',
    dynamic: true,
    jumps: false,
    begin: { shape: managerId, point: from },
    end: { shape: positionId, point: to },
  };
  line.sol = { orgLine: true };
  line.style = { line: { endArrow: 0 } };
}

/** Puts a reporting line on a draft page, in front of everything and not routed yet. */
export function addReportLine(doc: Doc, page: Page, managerId: string, positionId: string): Shape {
  const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
  leadReport(page, line, managerId, positionId);
  return line;
}

/** Takes the lines to its manager from a position of a draft page, but for one that is to stay. */
export function endReport(page: Page, positionId: string, kept?: string): void {
  const now = plain(page);
  const old = Object.values(now.shapes).filter(
    line => line.id !== kept && (line.sol?.orgLine || reportOf(now, line)) && isTo(now, line, positionId),
  );
  deleteShapes(
    page,
    old.map(({ id }) => id),
    { ofItself: true },
  );
}

const isTo = (page: Page, { conn }: Shape, id: string): boolean =>
  conn?.end !== undefined && topAncestor(page, conn.end.shape) === id;

/** Puts lines of a draft page right behind the cards of its charts: what lies further back may hide them. */
export function putBehindCards(page: Page, lines: readonly string[]): void {
  const { root, shapes } = plain(page);
  const moved = new Set(lines);
  const others = root.filter(id => !moved.has(id));
  const lowest = others.findIndex(id => isOrgShape(shapes[id]));
  page.root = lowest < 0 ? [...lines, ...others] : others.toSpliced(lowest, 0, ...lines);
}

/** Makes a position of a draft page report to a manager, and to nobody else. */
export function connectReport(doc: Doc, page: Page, managerId: string, positionId: string): Shape {
  endReport(page, positionId);
  const line = addReportLine(doc, page, managerId, positionId);
  Object.assign(line, routeConnector(doc, page, line));
  putBehindCards(page, [line.id]);
  return line;
}
