import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { routeConnector } from '../../core/connectors/route/route.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { dressTopics } from './diagram-styles.ts';
import { growTopic } from './grow-topics.ts';
import { asLaidOut } from './placed-topics.ts';
import { childTopics, isRing, isTopic, parentTopic, ringOf, rootTopics, subtree } from './topics.ts';

export function addSolution(doc: Doc): void {
  if (!doc.solutions.includes('brainstorm')) doc.solutions.push('brainstorm');
}

/** Joins a topic of a draft page to the one above it. */
export function connectTopics(doc: Doc, page: Page, parentId: string, childId: string): Shape {
  const master = (builtinMaster('conn.curved') ?? builtinMaster('conn.dynamic'))!;
  const line = placeMaster(doc, page, master, 0, 0);
  line.conn = {
    route: 'curved',
    dynamic: true,
    jumps: false,
    begin: { shape: parentId },
    end: { shape: childId },
  };
  line.style = { line: { endArrow: 0, weight: 1.5, color: '@var' } };
  Object.assign(line, routeConnector(doc, page, line));
  page.root = [line.id, ...page.root.filter(id => id !== line.id)];
  return line;
}

/** Small enough to leave the places as they are, large enough to put a topic behind another one. */
const NUDGE = 1e-3;

/** The place of the next subtopic, which the layout takes to be the last one. */
function nextPlace(now: Page, parentId: string): Point {
  const root = rootTopics(now).find(id => subtree(now, id).includes(parentId)) ?? parentId;
  const page = asLaidOut(now, subtree(now, root));
  const [parent, shown] = [page.shapes[parentId]!, now.shapes[parentId]!];
  const last = page.shapes[childTopics(page, parentId).at(-1) ?? ''];
  if (!last) return { x: shown.x + shown.w + 1.2, y: shown.y };
  const at = { x: last.x + shown.x - parent.x, y: last.y + shown.y - parent.y };
  if (!isRing(page)) return { x: at.x + NUDGE, y: at.y + NUDGE };
  const { center } = ringOf(page, root, subtree(page, root));
  // A little further clockwise.
  return { x: at.x - (last.y - center.y) * NUDGE, y: at.y + (last.x - center.x) * NUDGE };
}

/** Adds subtopics to a topic of a draft page; the layout is left to the caller. */
export function addSubtopics(
  doc: Doc,
  page: Page,
  parentId: string,
  texts: readonly string[],
  master = builtinMaster('bs.topic')!,
): string[] {
  addSolution(doc);
  const ids: string[] = [];
  for (const text of texts) {
    const { x, y } = nextPlace(plain(page), parentId);
    const { id } = placeMaster(doc, page, master, x, y, { text });
    connectTopics(doc, page, parentId, id);
    ids.push(id);
  }
  dressTopics(page, new Set(ids));
  for (const id of ids) growTopic(doc, page, id);
  return ids;
}

/** How many steps up a topic may lie below another one. */
const MOST_STEPS = 500;

/** Whether a topic may come to hang below another one, or by itself. */
export function canMove(page: Page, id: string, parent: string | undefined): boolean {
  const isThere = (topic: string) => isTopic(page.shapes[topic]) && page.shapes[topic]!.parent === undefined;
  if (!isThere(id) || (parent !== undefined && !isThere(parent)) || parentTopic(page, id) === parent) return false;
  let up = parent;
  for (let step = 0; up !== undefined && step < MOST_STEPS; step++) {
    if (up === id) return false;
    up = parentTopic(page, up);
  }
  return true;
}

/** Hangs a topic of a draft page below another one, or makes it a main topic. */
export function moveTopic(doc: Doc, page: Page, id: string, parent: string | undefined): void {
  const now = plain(page);
  const lines = Object.values(now.shapes).filter(
    ({ kind, conn }) =>
      kind === 'line' &&
      conn?.begin &&
      conn.end &&
      topAncestor(now, conn.end.shape) === id &&
      isTopic(now.shapes[topAncestor(now, conn.begin.shape)]),
  );
  deleteShapes(
    page,
    lines.map(line => line.id),
  );
  const shape = page.shapes[id]!;
  if (parent !== undefined) {
    Object.assign(shape, nextPlace(plain(page), parent));
    connectTopics(doc, page, parent, id);
  }
  shape.sol = { ...shape.sol, bs: parent === undefined ? 'main' : 'topic' };
}
