import { rectsIntersect } from '../../../core/geometry/rect.ts';
import { layoutShapes } from '../../../core/layout/layout-shapes.ts';
import { lyingOn } from '../../../core/layout/lying-on.ts';
import { shapeBounds } from '../../../core/model/frame.ts';
import { isScenery } from '../../../core/model/scenery.ts';
import { moveShapes } from '../../../core/pages/move.ts';
import type { Doc, Page, Point, Rect } from '../../../core/types/index.ts';
import { original, plain } from '../../../core/update.ts';
import { directReports, isOrgShape, orgShapes, pageDirection } from '../positions.ts';
import { Arrangement, places, spacingOf } from './arrangement.ts';
import { besideCards } from './beside-cards.ts';
import { dottedLines, keepDottedApart } from './dotted-lines.ts';
import { fitFrames, framesOn, moveBetweenFrames } from './frames.ts';
import { countHidden } from './hidden-counts.ts';
import { glueLines } from './report-lines.ts';
import { chartHeads } from './sibling-order.ts';
import { inWantedOrder, outline, reportsInOrder, type TeamOrder } from './team-order.ts';

/** How far from the page's edges a new chart begins. */
const MARGIN = 0.5;
/** Inches at the edges of a sheet on which printers may not print. */
const UNPRINTED = 0.25;

/** The corner of what stood on the page before the edit that made some of the positions. */
function cornerOf(page: Page, positions: readonly string[], fresh: ReadonlySet<string>): Point {
  const old = positions.filter(id => !fresh.has(id)).map(id => shapeBounds(page, page.shapes[id]!));
  if (old.length === 0) return { x: MARGIN, y: MARGIN };
  return { x: Math.min(...old.map(({ x }) => x)), y: Math.min(...old.map(({ y }) => y)) };
}

/** The page without the sheets that it has grown by. */
const ownSheet = ({ autoBase, w, h }: Page): Rect => autoBase ?? { x: 0, y: 0, w, h };

/** What printers leave blank at the edges of a page's sheets. */
const marginOf = ({ print }: Page): number => print?.margins ?? UNPRINTED;

/** How near to an edge something begins that is to end before the margin at the other one: nearer than usual if that helps. */
const startOf = (usual: number, least: number, latest: number): number =>
  latest < usual && latest >= least - 1e-9 ? latest : usual;

/**
 * The corner of the page's charts, whose box would begin at their old one. They use the room that is free at their left and
 * above before they reach beyond the page at the right or below, and to begin where it is `wanted`. Left of `inset` they would
 * lie in the margin.
 */
function cornerInPage(page: Page, { x, y, w, h }: Rect, wanted: number, inset: number): Point {
  const sheet = ownSheet(page);
  const margin = marginOf(page);
  const [latestLeft, latestTop] = [sheet.x + sheet.w - margin - w, sheet.y + sheet.h - margin - h];
  const left = Math.min(x, Math.max(startOf(Math.max(MARGIN, inset), inset, latestLeft), Math.min(wanted, latestLeft)));
  const top = Math.min(y, Math.max(startOf(MARGIN, margin, latestTop), latestTop));
  const others = page.root.flatMap(id => {
    const shape = page.shapes[id]!;
    const isOther = shape.kind !== 'line' && shape.kind !== 'guide' && !shape.cont;
    return isOther && !isOrgShape(shape) && !isScenery(shape) ? [shapeBounds(page, shape)] : [];
  });
  const isFree = (room: Rect) => !others.some(other => rectsIntersect(other, room));
  const inPage = { x, y };
  if (left < x && isFree({ x: left, y, w: x - left, h })) inPage.x = left;
  if (top < y && isFree({ x: inPage.x, y: top, w, h: y - top })) inPage.y = top;
  return inPage;
}

export interface OrgLayoutOptions {
  /** Positions that the same edit made: they say nothing about where the chart was. */
  fresh?: readonly string[];
  order?: TeamOrder;
  /** The page before an edit that changed the layout or deleted positions: its charts tell the order, and the corner. */
  before?: Page;
  /** The page before people came to other managers, where the edit doesn't begin with it. */
  was?: Page;
  /** The way of the layout has changed: the chart's corner stays, and not its head. */
  keepsCorner?: boolean;
}

/** Lays out every chart of a draft page. The first head stays where it is as long as there is room at its left. */
export function layoutOrgPage(
  doc: Doc,
  page: Page,
  { fresh = [], order, before, was = before ?? original(page), keepsCorner }: OrgLayoutOptions = {},
): void {
  moveBetweenFrames(page, was);
  const now = plain(page);
  countHidden(page, now);
  const positions = orgShapes(now);
  if (positions.length === 0) return;
  const spacing = spacingOf(now);
  const corner = before ? cornerOf(before, orgShapes(before), new Set()) : cornerOf(now, positions, new Set(fresh));
  const heads = inWantedOrder(reportsInOrder(now, chartHeads(now), undefined, before), undefined, order);
  const direction = pageDirection(now);
  if (direction) {
    layoutShapes(doc, page, `tree-${direction}`, {
      ids: positions,
      order: outline(now, heads, order, before),
      spacing: spacing.gap,
      rankGap: spacing.levelGap,
      connectors: 'rightAngle',
      origin: corner,
    });
    fitFrames(page, now, new Map());
    glueLines(page, now, new Map());
    keepDottedApart(page, dottedLines(now));
    return;
  }
  const beside = besideCards(doc, now);
  const arrangement = new Arrangement(now, spacing, beside, order, before);
  const charts = heads.flatMap(head => arrangement.head(head) ?? []);
  let x = 0;
  const placed = charts.flatMap((team, i) => {
    const start = x;
    x = arrangement.next(x, team, charts[i + 1], 2 * spacing.gap);
    return [...places(team, start, corner.y - team.top)];
  });
  // The corner is that of the positions; the lines and data beside them may reach further, but not to the edge of the page.
  const first = placed.reduce((least, place) => Math.min(least, place.x), Infinity);
  const furthest = placed.reduce((least, { id, x }) => Math.min(least, x + (beside.get(id)?.x ?? 0)), 0);
  const inset = first - furthest + UNPRINTED;
  if (corner.x >= UNPRINTED) corner.x = Math.max(corner.x, inset);

  const ends = placed.map(({ id, x, y }) => {
    const { w, h } = shapeBounds(now, now.shapes[id]!);
    const data = beside.get(id) ?? { x: 0, y: 0, w, h };
    return { right: x + Math.max(w, data.x + data.w), bottom: y + Math.max(h, data.y + data.h) };
  });

  // Frames reach beyond the cards that they hold.
  const above = Math.max(...charts.map(({ top }) => top));
  const isFramed = framesOn(now).length > 0;
  const below = isFramed ? Math.max(...charts.map(({ top, h }) => h - top)) : 0;
  const w = ends.reduce((most, { right }) => Math.max(most, right), isFramed ? x - 2 * spacing.gap : 0) - first;
  const h = ends.reduce((most, { bottom }) => Math.max(most, bottom - corner.y), below);
  const [head] = heads.filter(id => !fresh.includes(id));
  const drawn = placed.find(({ id }) => id === head);
  const wanted = !keepsCorner && drawn ? shapeBounds(now, now.shapes[drawn.id]!).x - (drawn.x - first) : corner.x;
  const box = { x: Math.max(corner.x, wanted), y: corner.y, w, h };
  const to = cornerInPage(now, box, wanted, inset);
  if (above > 0) to.y = Math.max(to.y, above + UNPRINTED);
  for (const place of placed) {
    const position = now.shapes[place.id]!;
    const [from, { prot }] = [shapeBounds(now, position), position];
    const dx = prot?.x ? 0 : place.x - first + to.x - from.x;
    const dy = prot?.y ? 0 : place.y - corner.y + to.y - from.y;
    if (Math.abs(dx) < 1e-9 && Math.abs(dy) < 1e-9) continue;
    movePosition(page, place.id, dx, dy);
    const marks = lyingOn(now, place.id).filter(id => !isOrgShape(now.shapes[id]!));
    if (marks.length > 0) moveShapes(page, marks, dx, dy);
  }
  fitFrames(page, now, beside);
  glueLines(page, now, arrangement.lines);
  keepDottedApart(page, dottedLines(now));
}

/** Leads the reporting lines of a draft page as the layout does, between cards that stay where they are. */
export function leadLines(doc: Doc, page: Page): void {
  const now = plain(page);
  if (pageDirection(now)) {
    glueLines(page, now, new Map());
    return;
  }
  const arrangement = new Arrangement(now, spacingOf(now), besideCards(doc, now));
  for (const head of chartHeads(now)) arrangement.head(head);
  const lines = new Map(arrangement.lines);
  for (const id of orgShapes(now)) {
    const reports = directReports(now, id).filter(report => lines.has(report) && !now.shapes[report]!.hidden);
    const manager = shapeBounds(now, now.shapes[id]!);
    const highest = Math.min(...reports.map(report => shapeBounds(now, now.shapes[report]!).y));
    // The cards may be nearer than the layout would put them.
    const most = (manager.h + highest - manager.y) / 2;
    for (const report of reports) {
      const { ends, trunk } = lines.get(report)!;
      if (trunk && most > manager.h) lines.set(report, { ends, trunk: { ...trunk, turn: Math.min(trunk.turn, most) } });
    }
  }
  glueLines(page, now, lines);
}

/** Most positions hold nothing, and thousands may move. */
function movePosition(page: Page, id: string, dx: number, dy: number): void {
  const shape = page.shapes[id]!;
  if (shape.cont) moveShapes(page, [id], dx, dy);
  else {
    shape.x += dx;
    shape.y += dy;
  }
}
