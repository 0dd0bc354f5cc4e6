import { shapeBounds } from '../../../core/model/frame.ts';
import type { Page, Rect } from '../../../core/types/index.ts';
import { directReports, orgLayoutStyle } from '../positions.ts';
import { type Frame, framesOn, type Pad, padOf } from './frames.ts';
import { standsAside } from './sibling-order.ts';
import { inWantedOrder, reportsInOrder, type TeamOrder } from './team-order.ts';

const GAP = 0.3;
const LEVEL_GAP = 0.5;

/** Connection points at which the line to a report leaves the manager and arrives: 0 top, 1 right, 2 bottom, 3 left. */
export type EndPoints = readonly [begin: number, end: number];

/** A position with all that is arranged below it. */
export interface Team {
  id: string;
  w: number;
  h: number;
  /** The manager's left and top edges in the box. */
  left: number;
  top: number;
  /** The middle of the manager in the box. */
  middle: number;
  reports: readonly { team: Team; x: number; y: number }[];
  /** The data that stand beside cards, and what these may not lie on; only where there are such data. */
  data?: readonly Rect[];
  cards?: readonly Rect[];
}

export interface Spacing {
  gap: number;
  levelGap: number;
}

/** The way of a line that is given, not searched for. */
export interface Trunk {
  /** How far left of the positions of a column it runs down, if not below the middle of the manager. */
  lead?: number;
  /** How far below the manager's top it turns to the side. */
  turn: number;
}

export const shifted = (box: Rect, dx: number, dy: number): Rect => ({ ...box, x: box.x + dx, y: box.y + dy });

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

/** How far data reach beyond the left side of a team. */
const leftOverhang = ({ data = [] }: Team): number => data.reduce((most, box) => Math.max(most, -box.x), 0);

/** How far data reach beyond the right side of a team. */
const overhang = ({ data = [], w }: Team): number => data.reduce((most, box) => Math.max(most, box.x + box.w - w), 0);

export type Placed = { team: Team; x: number; y: number; ends: EndPoints; trunk?: Trunk };

/** A team with air around it. */
function padded(team: Team, { l, t, r, b }: Pad): Team {
  const inside = (boxes: readonly Rect[] | undefined) => boxes?.map(box => shifted(box, l, t));
  return {
    ...team,
    w: team.w + l + r,
    h: team.h + t + b,
    left: team.left + l,
    top: team.top + t,
    middle: team.middle + l,
    reports: team.reports.map(({ team, x, y }) => ({ team, x: x + l, y: y + t })),
    ...(team.data && { data: inside(team.data)! }),
    ...(team.cards && { cards: inside(team.cards)! }),
  };
}

export const TOP = 0;
export const RIGHT = 1;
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

/** Lets the teams of some managers be arranged to be about so many times as wide as high, whatever these say. */
export interface Choice {
  aspect: number;
  mayChange: (manager: string) => boolean;
}

export class Arrangement {
  /** The line that leads to each position. */
  readonly lines = new Map<string, Pick<Placed, 'ends' | 'trunk'>>();
  /** The ways that were chosen for managers. */
  readonly styles = new Map<string, string>();
  private readonly visited = new Set<string>();
  /** The frames that get room of their own, those within others first. */
  private readonly frames: readonly Frame[];

  constructor(
    private readonly page: Page,
    private readonly spacing: Spacing,
    /** What stands beside the cards of positions, as boxes about their corners. */
    private readonly beside: ReadonlyMap<string, Rect>,
    private readonly wanted?: TeamOrder,
    private readonly before?: Page,
    private readonly choice?: Choice,
  ) {
    this.frames = framesOn(page).filter(({ isWhole }) => isWhole);
  }

  /** Nothing when the position stands in another chart already. */
  head(id: string): Team | undefined {
    if (this.visited.has(id)) return undefined;
    this.visited.add(id);
    return this.team(id);
  }

  private team(id: string): Team {
    const { page, spacing } = this;
    const { w, h } = shapeBounds(page, page.shapes[id]!);
    const reports = directReports(page, id).filter(report => !this.visited.has(report) && !page.shapes[report]!.hidden);
    for (const report of reports) this.visited.add(report);
    const ordered = this.framedTogether(inWantedOrder(reportsInOrder(page, reports, id, this.before), id, this.wanted));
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
      const chosen = this.choice?.mayChange(id) ? this.closest(this.choice.aspect, teams, at) : undefined;
      if (chosen !== undefined) this.styles.set(id, chosen);
      const style = chosen ?? orgLayoutStyle(page, id);
      placed.push(...this.arrange(style, teams, at));
    }

    // Lines that look for their way by themselves turn higher in one team than in the next.
    const usual = { turn: row - spacing.levelGap / 2 };
    for (const { team, ends, trunk = usual } of placed) this.lines.set(team.id, { ends, trunk });
    const left = Math.min(0, ...placed.map(leftOf));
    const own = this.beside.get(id);
    const down = own ? Math.max(0, own.y + own.h + this.air - h - spacing.gap) : 0;
    const team: Team = {
      ...(this.beside.size > 0 && this.marks(id, { w, h, left }, placed)),
      id,
      top: 0,
      w: Math.max(w, ...placed.map(({ team, x }) => x + team.w)) - left,
      h: Math.max(h + down, ...placed.map(({ team, y }) => y + team.h)),
      left: -left,
      middle: center - left,
      reports: placed.map(({ team, x, y }) => ({ team, x: x - left, y })),
    };
    const frames = this.frames.filter(({ tops }) => tops.length === 1 && tops[0] === id);
    return frames.reduce((inner, frame) => padded(inner, padOf(page.shapes[frame.id]!)), team);
  }

  /** Those who share a frame stand beside each other. */
  private framedTogether(ids: string[]): string[] {
    const shared = this.frames.filter(({ tops }) => tops.length > 1 && tops.some(top => ids.includes(top)));
    return shared.reduce((order, { tops }) => {
      const first = order.findIndex(id => tops.includes(id));
      const others = order.filter(id => !tops.includes(id));
      return [...others.slice(0, first), ...order.filter(id => tops.includes(id)), ...others.slice(first)];
    }, ids);
  }

  /** Colleagues with the air that the frames around several of them need. */
  private framed(style: string, teams: Team[]): Team[] {
    const isRow = !(style.startsWith('side') || style === 'vl' || style === 'vr' || style === 'vb');
    const isColumn = style === 'vl' || style === 'vr';
    let all = teams;
    for (const { id, tops } of this.frames) {
      const places = [...all.keys()].filter(at => tops.includes(all[at]!.id));
      if (tops.length === 1 || places.length === 0) continue;
      const { l, t, r, b } = padOf(this.page.shapes[id]!);
      const [first, last] = [places[0], places.at(-1)];
      all = all.map((team, at) => {
        if (!tops.includes(team.id)) return team;
        const isFirst = at === first;
        const isLast = at === last;
        if (isRow) return padded(team, { l: isFirst ? l : 0, t, r: isLast ? r : 0, b });
        return padded(team, { l, t: isFirst || !isColumn ? t : 0, r, b: isLast || !isColumn ? b : 0 });
      });
    }
    return all;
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
    given: Team[],
    at: { w: number; center: number; indent: number; row: number },
  ): Placed[] {
    const teams = this.frames.length > 0 ? this.framed(style, given) : given;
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
    // The cards stand in a row, whatever headings there are above some of them.
    const deepest = Math.max(...teams.map(({ top }) => top));
    return teams.map((team, i) => ({
      team,
      x: lefts[i]! + shift,
      y: at.row + (i % 2) * lower + deepest - team.top,
      ends: DOWN,
    }));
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
    // Data at the left of a column don't lie on the one before it.
    const ahead = filled.map((column, i) => {
      const most = Math.max(...column.map(leftOverhang));
      return i > 0 && most > 0 ? Math.max(0, most + this.air - between - at.indent) : 0;
    });
    const total = [...widths, ...ahead].reduce((sum, w) => sum + w, between * (filled.length - 1));
    let x = at.center - total / 2;
    return filled.flatMap((column, i) => {
      x += ahead[i]!;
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

/** Where the positions of a chart go, by their top-left corners. */
export function* places(team: Team, x: number, y: number): Iterable<{ id: string; x: number; y: number }> {
  const waiting = [{ team, x, y }];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { team, x, y } = next;
    yield { id: team.id, x: x + team.left, y: y + team.top };
    for (const report of team.reports) waiting.push({ team: report.team, x: x + report.x, y: y + report.y });
  }
}

export function spacingOf({ layout }: Page): Spacing {
  const factor = Number(layout.orgSpacing) || 1;
  return { gap: GAP * factor, levelGap: LEVEL_GAP * factor };
}
