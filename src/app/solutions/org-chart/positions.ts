import { idsOfKind } from '../../core/model/found-on-page.ts';
import { takesPart } from '../../core/model/layers.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { addReference } from '../../core/registries/references.ts';
import type { Page, Shape } from '../../core/types/index.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A reporting line from a manager to a position. */
    orgLine?: boolean;
    /** How the reports of this manager are arranged, in place of the page's way. */
    orgLayout?: string;
    /** The manager whose hidden team this belongs to. */
    hiddenBy?: string;
  }
}

addReference({ at: 'sol.hiddenBy' });

export const POSITION_TYPES = [
  'Executive',
  'Manager',
  'Position',
  'Assistant',
  'Consultant',
  'Vacancy',
  'Staff',
] as const;

export const masterOfType = (type: string): string => `org.${type.toLowerCase()}`;

export const ORG_LAYOUTS: Readonly<Record<string, string>> = {
  h: 'Horizontal, Center',
  hl: 'Horizontal, Left',
  hr: 'Horizontal, Right',
  stagger: 'Horizontal, Stagger',
  vl: 'Vertical, Left',
  vr: 'Vertical, Right',
  vb: 'Vertical, Both Sides',
  side2: 'Side by Side, 2 Columns',
  side3: 'Side by Side, 3 Columns',
  side4: 'Side by Side, 4 Columns',
};

export const isOrgShape = (shape: Shape | undefined): shape is Shape & Required<Pick<Shape, 'sol'>> =>
  Boolean(shape?.sol?.org) && shape!.kind !== 'line';

/** Every position of a plain page, hidden ones and those in groups too. */
export const positionsOn = idsOfKind(isOrgShape);

/** The positions of a page that show, back to front. */
export const orgShapes = (page: Page): string[] =>
  page.root.filter(id => {
    const shape = page.shapes[id];
    return isOrgShape(shape) && takesPart(page, shape);
  });

/** The same with those whose manager's team is hidden: they are people all the same. */
export const orgPeople = (page: Page): string[] =>
  page.root.filter(id => {
    const shape = page.shapes[id];
    return isOrgShape(shape) && (shape.sol.hiddenBy !== undefined || takesPart(page, shape));
  });

/** The positions that a line of a plain page joins, as manager and report; a dotted line makes nobody a manager. */
export function reportOf(page: Page, line: Shape): { manager: string; report: string } | undefined {
  const { kind, conn, sol } = line;
  if (kind !== 'line' || sol?.orgDotted || !conn?.begin || !conn.end) return undefined;
  const manager = topAncestor(page, conn.begin.shape);
  const report = topAncestor(page, conn.end.shape);
  const isReport = manager !== report && isOrgShape(page.shapes[manager]) && isOrgShape(page.shapes[report]);
  return isReport ? { manager, report } : undefined;
}

interface Reports {
  /** The manager of each position; a position whose first line comes from something else has none. */
  managers: Map<string, string | undefined>;
  reports: Map<string, string[]>;
}

const kept = new WeakMap<Page['shapes'], Reports>();

/** Who reports to whom on a plain page, read from its connectors once. */
function reportsOf(page: Page): Reports {
  const known = kept.get(page.shapes);
  if (known) return known;
  const found: Reports = { managers: new Map(), reports: new Map() };
  const seen = new Set<string>();
  for (const id in page.shapes) {
    const { kind, conn, sol } = page.shapes[id]!;
    if (kind !== 'line' || sol?.orgDotted || !conn?.begin || !conn.end) continue;
    const from = topAncestor(page, conn.begin.shape);
    const to = topAncestor(page, conn.end.shape);
    if (!isOrgShape(page.shapes[to]) || from === to) continue;
    const manager = isOrgShape(page.shapes[from]) ? from : undefined;
    if (!found.managers.has(to)) found.managers.set(to, manager);
    if (manager === undefined || seen.has(`${from} ${to}`)) continue;
    seen.add(`${from} ${to}`);
    const reports = found.reports.get(from);
    if (reports) reports.push(to);
    else found.reports.set(from, [to]);
  }
  kept.set(page.shapes, found);
  return found;
}

export const managerOf = (page: Page, id: string): string | undefined => reportsOf(page).managers.get(id);

export const directReports = (page: Page, id: string): readonly string[] => reportsOf(page).reports.get(id) ?? [];

/** All positions below one, each direct report followed by its own reports, each once. */
export function allReports(page: Page, id: string): string[] {
  const seen = new Set([id]);
  const all: string[] = [];
  const waiting = directReports(page, id).toReversed();
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    if (seen.has(next)) continue;
    seen.add(next);
    all.push(next);
    waiting.push(...directReports(page, next).toReversed());
  }
  return all;
}

/** Who is at the head of somebody's chart on a plain page. */
export function headOf(page: Page, id: string): string {
  const seen = new Set([id]);
  let head = id;
  for (let up = managerOf(page, id); up !== undefined && !seen.has(up); up = managerOf(page, up)) {
    seen.add(up);
    head = up;
  }
  return head;
}

/** The connectors between positions of a plain page, back to front. */
export function linesAmong(page: Page, positions: readonly string[]): string[] {
  const team = new Set(positions);
  const isIn = (id: string | undefined) => id !== undefined && team.has(topAncestor(page, id));
  return page.root.filter(id => {
    const conn = page.shapes[id]!.conn;
    return isIn(conn?.begin?.shape) && isIn(conn?.end?.shape);
  });
}

const knownStyle = (value: unknown): string | undefined => {
  const style = value === 'side' ? 'side2' : value;
  return typeof style === 'string' && Object.hasOwn(ORG_LAYOUTS, style) ? style : undefined;
};

/** How the reports of a manager are arranged. */
export const orgLayoutStyle = (page: Page, id: string): string => {
  const own = page.shapes[id]?.sol?.orgLayout;
  return (own ? knownStyle(own) : knownStyle(page.layout.org)) ?? 'h';
};

/** The whole page runs to the right or upwards, whatever its managers say. */
export const pageDirection = ({ layout }: Page): 'lr' | 'bt' | undefined =>
  layout.org === 'lr' || layout.org === 'bt' ? layout.org : undefined;

const END_POINTS = { lr: [1, 3], bt: [0, 2], tb: [2, 0] } as const;

/** Where reporting lines leave the manager and reach the position, as connection points. */
export const orgEndPoints = (page: Page): readonly [number, number] => END_POINTS[pageDirection(page) ?? 'tb'];
