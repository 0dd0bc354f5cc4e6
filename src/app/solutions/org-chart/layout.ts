import { pointDistance, rectsIntersect } from '../../core/geometry/rect.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { makeRoute } from '../../core/routing/route.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import {
  directReports,
  isOrgShape,
  managerOf,
  orgEndPoints,
  orgLayoutStyle,
  orgShapes,
  pageDirection,
  reportOf,
} from './positions.ts';
import { chartHeads, inLayoutOrder, standsAside } from './sibling-order.ts';

const GAP = 0.3;
const LEVEL_GAP = 0.5;
/** How far from the page's edges a new chart begins. */
const MARGIN = 0.5;
/** Inches at the edges of a sheet on which printers may not print. */
const UNPRINTED = 0.25;

/** Connection points at which the line to a report leaves the manager and arrives: 0 top, 1 right, 2 bottom, 3 left. */
type EndPoints = readonly [begin: number, end: number];

/** A position with all that is arranged below it. */
interface Team {
  id: string;
  w: number;
  h: number;
  /** The manager's left edge in the box; its top edge is the box's. */
  left: number;
  /** The middle of the manager in the box. */
  middle: number;
  reports: readonly { team: Team; x: number; y: number }[];
  /** The data that stand beside cards, and what these may not lie on; only where there are such data. */
  data?: readonly Rect[];
  cards?: readonly Rect[];
}

interface Spacing {
  gap: number;
  levelGap: number;
}

/** The way of a line that is given, not searched for. */
interface Trunk {
  /** How far left of the positions of a column it runs down, if not below the middle of the manager. */
  lead?: number;
  /** How far below the manager's top it turns to the side. */
  turn: number;
}

const shifted = (box: Rect, dx: number, dy: number): Rect => ({ ...box, x: box.x + dx, y: box.y + dy });

const EDGE = 1e-6;

/** How far the left edge of a team must be from that of the one at its left so that no data lie on cards or lines. */
function clearance(a: Team, b: Team, air: number): number {
  let least = 0;
  const keepApart = (left: readonly Rect[] = [], right: readonly Rect[] = []) => {
    for (const one of left) {
      for (const other of right) {
        if (one.y < other.y + other.h - EDGE && other.y < one.y + one.h - EDGE) {
          least = Math.max(least, one.x + one.w + air - other.x);
        }
      }
    }
  };
  keepApart(a.data, b.cards);
  keepApart(a.data, b.data);
  keepApart(a.cards, b.data);
  return least;
}

/** How far data reach beyond the right side of a team. */
const overhang = ({ data = [], w }: Team): number => data.reduce((most, box) => Math.max(most, box.x + box.w - w), 0);

type Placed = { team: Team; x: number; y: number; ends: EndPoints; trunk?: Trunk };

const TOP = 0;
const RIGHT = 1;
const DOWN: EndPoints = [2, TOP];
const TO_RIGHT_SIDE: EndPoints = [2, RIGHT];
const TO_LEFT_SIDE: EndPoints = [2, 3];

/** How far beside the middle of their manager the positions of a column begin, at least. */
const leastIndent = (managerWidth: number) => Math.min(0.2, managerWidth / 8);

/** Where a placed team begins: at the line that runs down to it, if that is beside it. */
const leftOf = ({ team, x, trunk }: Placed): number =>
  trunk?.lead === undefined ? x : Math.min(x, x + team.left - trunk.lead);

/** The ways to arrange a team among which the one is chosen that suits the room. */
const COMPACT = ['h', 'vr', 'side2', 'side3', 'side4'];

class Arrangement {
  /** The line that leads to each position. */
  readonly lines = new Map<string, Pick<Placed, 'ends' | 'trunk'>>();
  /** The ways that were chosen for managers. */
  readonly styles = new Map<string, string>();
  private readonly visited = new Set<string>();

  /** With `aspect`, teams below the heads are arranged to be so many times as wide as high, whatever their managers say. */
  constructor(
    private readonly page: Page,
    private readonly spacing: Spacing,
    /** What stands beside the cards of positions, as boxes about their corners. */
    private readonly beside: ReadonlyMap<string, Rect>,
    private readonly wanted?: TeamOrder,
    private readonly aspect?: number,
    private readonly before?: Page,
  ) {}

  /** Nothing when the position stands in another chart already. */
  head(id: string): Team | undefined {
    if (this.visited.has(id)) return undefined;
    this.visited.add(id);
    return this.team(id, true);
  }

  private team(id: string, isHead = false): Team {
    const { page, spacing } = this;
    const { w, h } = shapeBounds(page, page.shapes[id]!);
    const reports = directReports(page, id).filter(report => !this.visited.has(report) && !page.shapes[report]!.hidden);
    for (const report of reports) this.visited.add(report);
    const ordered = inWantedOrder(reportsInOrder(page, reports, id, this.before), id, this.wanted);
    const center = w / 2;
    const indent = Math.max(leastIndent(w), spacing.gap);
    let row = h + spacing.levelGap;
    const placed: Placed[] = [];

    const assistants = ordered.filter(report => standsAside(page, report));
    for (const assistant of assistants) {
      const team = this.team(assistant);
      placed.push({ team, x: center + indent, y: row, ends: TO_LEFT_SIDE });
      row += team.h + 0.7 * spacing.gap;
    }
    if (assistants.length > 0) row += 0.4 * spacing.levelGap;
    const teams = ordered.filter(report => !standsAside(page, report)).map(report => this.team(report));
    if (teams.length > 0) {
      const at = { w, center, indent, row };
      const { aspect } = this;
      const style = isHead || aspect === undefined ? orgLayoutStyle(page, id) : this.closest(aspect, teams, at);
      if (!isHead) this.styles.set(id, style);
      placed.push(...this.arrange(style, teams, at));
    }

    // Lines that look for their way by themselves turn higher in one team than in the next.
    const usual = { turn: row - spacing.levelGap / 2 };
    for (const { team, ends, trunk = usual } of placed) this.lines.set(team.id, { ends, trunk });
    const left = Math.min(0, ...placed.map(leftOf));
    const own = this.beside.get(id);
    const down = own ? Math.max(0, own.y + own.h + this.air - h - spacing.gap) : 0;
    return {
      ...(this.beside.size > 0 && this.marks(id, { w, h, left }, placed)),
      id,
      w: Math.max(w, ...placed.map(({ team, x }) => x + team.w)) - left,
      h: Math.max(h + down, ...placed.map(({ team, y }) => y + team.h)),
      left: -left,
      middle: center - left,
      reports: placed.map(({ team, x, y }) => ({ team, x: x - left, y })),
    };
  }

  /** The least distance between data and what is beside them. */
  private get air(): number {
    return this.spacing.gap / 4;
  }

  private marks(
    id: string,
    { w, h, left }: Pick<Team, 'w' | 'h' | 'left'>,
    placed: readonly Placed[],
  ): Pick<Team, 'data' | 'cards'> {
    const own = this.beside.get(id);
    // The lines that run down beside columns, by their places.
    const trunks = new Map<number, number>();
    for (const { team, x, y, ends, trunk } of placed) {
      if (ends[1] === TOP) continue;
      const at = trunk?.lead === undefined ? w / 2 : x + team.left - trunk.lead;
      trunks.set(at, Math.max(trunks.get(at) ?? h, y + h / 2));
    }
    const below = (of: (team: Team) => readonly Rect[] | undefined) =>
      placed.flatMap(({ team, x, y }) => (of(team) ?? []).map(box => shifted(box, x - left, y)));
    return {
      data: [...(own ? [shifted(own, -left, 0)] : []), ...below(team => team.data)],
      cards: [
        { x: -left, y: 0, w, h },
        ...[...trunks].map(([x, lowest]) => ({ x: x - left, y: h, w: 0, h: lowest - h })),
        ...below(team => team.cards),
      ],
    };
  }

  /** Where a team may begin whose neighbour begins at a place. */
  next(x: number, team: Team, next: Team | undefined, gap: number): number {
    return x + Math.max(team.w + gap, next ? clearance(team, next, this.air) : 0);
  }

  /** The way in which some teams come closest to a shape. */
  private closest(aspect: number, teams: Team[], at: Parameters<Arrangement['arrange']>[2]): string {
    const sizes = COMPACT.map(style => {
      const placed = this.arrange(style, teams, at);
      const right = Math.max(at.w, ...placed.map(({ team, x }) => x + team.w));
      const width = right - Math.min(0, ...placed.map(leftOf));
      return Math.max(width / aspect, ...placed.map(({ team, y }) => y + team.h));
    });
    return COMPACT[sizes.indexOf(Math.min(...sizes))]!;
  }

  private arrange(
    style: string,
    teams: Team[],
    at: { w: number; center: number; indent: number; row: number },
  ): Placed[] {
    if (style === 'vl' || style === 'vr' || style === 'vb') return this.inColumns(style, teams, at);
    return style.startsWith('side')
      ? this.sideBySide(Number(style.slice(4)) || 2, teams, at)
      : this.inRow(style, teams, at);
  }

  private inRow(style: string, teams: Team[], at: { w: number; center: number; row: number }): Placed[] {
    const { gap } = this.spacing;
    let x = 0;
    const lefts = teams.map((team, i) => {
      const left = x;
      x = this.next(x, team, teams[i + 1], gap);
      return left;
    });
    const total = x - gap;
    const middle = (i: number) => lefts[i]! + teams[i]!.middle;
    const last = teams.length - 1;
    const anchor = style === 'hl' ? middle(0) : style === 'hr' ? middle(last) : (middle(0) + middle(last)) / 2;
    const shift = at.center - (style === 'h' && total < at.w ? total / 2 : anchor);
    const highest = Math.max(...teams.map(({ id }) => shapeBounds(this.page, this.page.shapes[id]!).h));
    const lower = style === 'stagger' ? highest + 0.8 * gap : 0;
    return teams.map((team, i) => ({ team, x: lefts[i]! + shift, y: at.row + (i % 2) * lower, ends: DOWN }));
  }

  private inColumns(style: string, teams: Team[], at: { center: number; indent: number; row: number }): Placed[] {
    const { gap } = this.spacing;
    const placed: Placed[] = [];
    let y = at.row;
    let highest = 0;
    for (const [i, team] of teams.entries()) {
      const isLeft = style === 'vl' || (style === 'vb' && i % 2 === 0);
      const aside = at.indent + Math.max(0, overhang(team) + this.air - at.indent);
      const x = isLeft ? at.center - aside - team.w : at.center + at.indent;
      placed.push({ team, x, y, ends: isLeft ? TO_RIGHT_SIDE : TO_LEFT_SIDE });
      highest = Math.max(highest, team.h);
      if (style === 'vb' && isLeft) continue;
      y += highest + gap;
      highest = 0;
    }
    return placed;
  }

  private sideBySide(columns: number, teams: Team[], at: { center: number; indent: number; row: number }): Placed[] {
    const { gap } = this.spacing;
    const size = Math.ceil(teams.length / columns);
    const filled = Array.from({ length: Math.ceil(teams.length / size) }, (_, i) =>
      teams.slice(i * size, (i + 1) * size),
    );
    const between = 1.5 * gap;
    const room = between + at.indent / 2;
    const widths = filled.map(column => {
      const beyond = column.map(team => (overhang(team) > 0 ? Math.max(0, overhang(team) + this.air - room) : 0));
      return at.indent + Math.max(...column.map(({ w }, i) => w + beyond[i]!));
    });
    let x = at.center - (widths.reduce((sum, w) => sum + w, 0) + between * (filled.length - 1)) / 2;
    return filled.flatMap((column, i) => {
      let y = at.row;
      const placed = column.map(team => {
        const trunk = { lead: team.left + at.indent / 2, turn: at.row - this.spacing.levelGap / 2 };
        const place = { team, x: x + at.indent, y, ends: TO_LEFT_SIDE, trunk };
        y += team.h + gap;
        return place;
      });
      x += widths[i]! + between;
      return placed;
    });
  }
}

/** The corner of what stood on the page before the edit that made some of the positions. */
function cornerOf(page: Page, positions: readonly string[], fresh: ReadonlySet<string>): Point {
  const old = positions.filter(id => !fresh.has(id)).map(id => shapeBounds(page, page.shapes[id]!));
  if (old.length === 0) return { x: MARGIN, y: MARGIN };
  return { x: Math.min(...old.map(({ x }) => x)), y: Math.min(...old.map(({ y }) => y)) };
}

/**
 * The corner of the page's charts, whose box would begin at their old one. Before they reach beyond the page at the right
 * or below, they use the room that is free at their left and above.
 */
function cornerInPage(page: Page, { x, y, w, h }: Rect): Point {
  const left = Math.min(x, Math.max(MARGIN, page.w - UNPRINTED - w));
  const top = Math.min(y, Math.max(MARGIN, page.h - UNPRINTED - h));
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

/** Where the positions of a chart go, by their top-left corners. */
function* places(team: Team, x: number, y: number): Iterable<{ id: string; x: number; y: number }> {
  const waiting = [{ team, x, y }];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { team, x, y } = next;
    yield { id: team.id, x: x + team.left, y };
    for (const report of team.reports) waiting.push({ team: report.team, x: x + report.x, y: y + report.y });
  }
}

/** The reports of a manager, or the heads of charts, in the order in which they are to stand. */
export interface TeamOrder {
  manager?: string;
  ids: readonly string[];
}

function inWantedOrder(ids: readonly string[], manager: string | undefined, wanted?: TeamOrder): string[] {
  if (!wanted || wanted.manager !== manager) return [...ids];
  return [...wanted.ids.filter(id => ids.includes(id)), ...ids.filter(id => !wanted.ids.includes(id))];
}

interface OrgLayoutOptions {
  /** Positions that the same edit made: the chart's corner stays where it was without them. */
  fresh?: readonly string[];
  order?: TeamOrder;
  /** The page before an edit that changed the layout or deleted positions: its charts tell the corner and the order. */
  before?: Page;
}

/** The reports of a manager, or the heads of charts, in the order of the page before the edit if they all stood there. */
function reportsInOrder(page: Page, ids: readonly string[], manager?: string, before = page): string[] {
  return inLayoutOrder(ids.every(id => before.shapes[id]) ? before : page, ids, manager);
}

/** All positions, each followed by its reports. */
function outline(page: Page, heads: readonly string[], order?: TeamOrder, before?: Page): string[] {
  const all = new Set<string>();
  const waiting = heads.toReversed();
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    if (all.has(id) || page.shapes[id]!.hidden) continue;
    all.add(id);
    const reports = reportsInOrder(page, directReports(page, id), id, before);
    waiting.push(...inWantedOrder(reports, id, order).reverse());
  }
  return [...all];
}

function spacingOf({ layout }: Page): Spacing {
  const factor = Number(layout.orgSpacing) || 1;
  return { gap: GAP * factor, levelGap: LEVEL_GAP * factor };
}

const NOTHING: ReadonlyMap<string, Rect> = new Map();

/** What the cards of a plain page show beside them, as boxes about their corners. */
function besideCards(doc: Doc, page: Page): ReadonlyMap<string, Rect> {
  const ids = orgShapes(page).filter(id => page.shapes[id]!.dg);
  if (ids.length === 0) return NOTHING;
  const now = { ...original(doc), dataGraphics: plain(doc.dataGraphics) };
  return new Map(
    ids.flatMap(id => {
      const shape = page.shapes[id]!;
      const box = extrasBounds(now, page, shape);
      const { x, y } = shapeBounds(page, shape);
      return box ? [[id, shifted(box, -x, -y)] as const] : [];
    }),
  );
}

/** Teams of so many shapes are tried, in parts of the room's own. */
const ASPECTS = [1 / 24, 1 / 16, 1 / 12, 1 / 8, 1 / 6, 1 / 4, 1 / 3, 1 / 2, 1, 2];

/** How the teams below the heads of a plain page's charts are arranged best to be read in a room, by their managers. */
export function roomiestStyles(doc: Doc, page: Page, room: Pick<Rect, 'w' | 'h'>): ReadonlyMap<string, string> {
  const beside = besideCards(doc, page);
  const spacing = spacingOf(page);
  const heads = chartHeads(page);
  let styles: ReadonlyMap<string, string> = new Map();
  let largest = 0;
  for (const part of ASPECTS) {
    const arrangement = new Arrangement(page, spacing, beside, undefined, (part * room.w) / room.h);
    const teams = heads.flatMap(head => arrangement.head(head) ?? []);
    const width = teams.reduce((sum, { w }) => sum + w + 2 * spacing.gap, -2 * spacing.gap);
    const scale = Math.min(room.w / width, room.h / Math.max(...teams.map(({ h }) => h)));
    if (scale > largest) [styles, largest] = [arrangement.styles, scale];
  }
  return styles;
}

/** Lays out every chart of a draft page; its top-left corner stays. */
export function layoutOrgPage(doc: Doc, page: Page, { fresh = [], order, before }: OrgLayoutOptions = {}): void {
  const now = plain(page);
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
    glueLines(page, now, new Map());
    return;
  }
  const arrangement = new Arrangement(now, spacing, besideCards(doc, now), order, undefined, before);
  const charts = heads.flatMap(head => arrangement.head(head) ?? []);
  let x = 0;
  const placed = charts.flatMap((team, i) => {
    const start = x;
    x = arrangement.next(x, team, charts[i + 1], 2 * spacing.gap);
    return [...places(team, start, corner.y)];
  });
  // The corner is that of the positions; the lines beside them may reach further, but not to the edge of the page.
  const first = placed.reduce((least, place) => Math.min(least, place.x), Infinity);
  if (corner.x >= UNPRINTED) corner.x = Math.max(corner.x, first + UNPRINTED);
  const ends = placed.map(({ id, x, y }) => {
    const { w, h } = shapeBounds(now, now.shapes[id]!);
    return { right: x + w, bottom: y + h };
  });
  const w = ends.reduce((most, { right }) => Math.max(most, right), 0) - first;
  const h = ends.reduce((most, { bottom }) => Math.max(most, bottom), 0) - corner.y;
  const to = cornerInPage(now, { ...corner, w, h });
  for (const place of placed) {
    const position = now.shapes[place.id]!;
    const [from, { prot }] = [shapeBounds(now, position), position];
    const dx = prot?.x ? 0 : place.x - first + to.x - from.x;
    const dy = prot?.y ? 0 : place.y - corner.y + to.y - from.y;
    if (Math.abs(dx) > 1e-9 || Math.abs(dy) > 1e-9) movePosition(page, place.id, dx, dy);
  }
  glueLines(page, now, arrangement.lines);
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

/**
 * Glues the reporting lines to the sides at which they belong and frees them from bends made by hand. Those of a column
 * share its trunk.
 */
function glueLines(page: Page, before: Page, lines: ReadonlyMap<string, Pick<Placed, 'ends' | 'trunk'>>): void {
  const usual = orgEndPoints(before);
  const now = plain(page);
  for (const id in now.shapes) {
    const line = now.shapes[id]!;
    const { sol, conn } = line;
    if (!conn?.begin || !conn.end || !(sol?.orgLine || leadsToReport(now, line))) continue;
    const report = topAncestor(now, conn.end.shape);
    const { ends, trunk } = lines.get(report) ?? { ends: usual };
    const points = trunk && trunkRoute(now, topAncestor(now, conn.begin.shape), report, ends[1], trunk);
    const { manual, ...kept } = conn;
    const isGlued = conn.begin.point === ends[0] && conn.end.point === ends[1];
    if (isGlued && (points ? isSameRoute(points, line.route) && manual : !manual)) continue;
    page.shapes[id]!.conn = {
      ...kept,
      ...(points && { manual: points.slice(1, -1) }),
      begin: { shape: conn.begin.shape, point: ends[0] },
      end: { shape: conn.end.shape, point: ends[1] },
    };
    if (points) Object.assign(page.shapes[id]!, makeRoute(points));
  }
}

/** Whether a connector is the one by which a position reports, though no command made it. */
function leadsToReport(page: Page, line: Shape): boolean {
  const joined = line.conn?.dynamic && line.parent === undefined ? reportOf(page, line) : undefined;
  return joined !== undefined && managerOf(page, joined.report) === joined.manager;
}

/** Out of the manager, over to where the line runs down, and into the position at one of its sides. */
function trunkRoute(page: Page, managerId: string, reportId: string, side: number, { lead, turn }: Trunk): Point[] {
  const manager = shapeBounds(page, page.shapes[managerId]!);
  const { x, y, w, h } = shapeBounds(page, page.shapes[reportId]!);
  const from = { x: manager.x + manager.w / 2, y: manager.y + manager.h };
  const to = side === TOP ? { x: x + w / 2, y } : { x: side === RIGHT ? x + w : x, y: y + h / 2 };
  const down = side === TOP ? to.x : lead === undefined ? from.x : x - lead;
  const level = manager.y + turn;
  const isBelow = Math.abs(from.x - down) < 1e-6;
  return [
    from,
    ...(isBelow
      ? []
      : [
          { x: from.x, y: level },
          { x: down, y: level },
        ]),
    ...(side === TOP ? [] : [{ x: down, y: to.y }]),
    to,
  ];
}

const isSameRoute = (a: readonly Point[], b: readonly Point[] | undefined): boolean =>
  a.length === b?.length && a.every((p, i) => pointDistance(p, b[i]!) < 1e-6);
