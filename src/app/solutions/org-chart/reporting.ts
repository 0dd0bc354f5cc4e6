import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { routeConnector } from '../../core/routing/route.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { orgEndPoints } from './positions.ts';

export function addSolution(doc: Doc): void {
  if (!doc.solutions.includes('org')) doc.solutions.push('org');
}

/** Puts a reporting line on a draft page, in front of everything and not routed yet. */
export function addReportLine(doc: Doc, page: Page, managerId: string, positionId: string): Shape {
  const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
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
  return line;
}

/** Takes the line to its manager from a position of a draft page. */
export function endReport(page: Page, positionId: string): void {
  const now = plain(page);
  const old = Object.values(now.shapes).filter(
    ({ sol, conn }) => sol?.orgLine && conn?.end && topAncestor(now, conn.end.shape) === positionId,
  );
  deleteShapes(
    page,
    old.map(({ id }) => id),
    { ofItself: true },
  );
}

/** Makes a position of a draft page report to a manager, and to nobody else. */
export function connectReport(doc: Doc, page: Page, managerId: string, positionId: string): Shape {
  endReport(page, positionId);
  const line = addReportLine(doc, page, managerId, positionId);
  Object.assign(line, routeConnector(doc, page, line));
  page.root = [line.id, ...page.root.filter(id => id !== line.id)];
  return line;
}
