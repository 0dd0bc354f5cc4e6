import { rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { topAncestor } from '../model/tree.ts';
import { companionsOf } from '../pages/move.ts';
import { slots } from '../slots.ts';
import type { Page, Shape } from '../types/index.ts';
import { connectedOn } from './connected.ts';
import { hangingLines } from './hanging-lines.ts';
import { isNode } from './is-node.ts';
import { homeOf } from './levels.ts';
import { liesOnOther, lyingOn } from './lying-on.ts';
import { messagesOn } from './messages.ts';
import { segmentAt } from './segments.ts';
import { titlesOf } from './titles.ts';

export interface LayoutGraph {
  nodeIds: string[];
  /** Connectors between two of the shapes or what they hold: `b` comes after `a`; `c` is the connector. */
  edges: { a: string; b: string; c: string }[];
  /** Connectors that lead from one of the shapes back to it. */
  loops: LayoutGraph['edges'];
  /** The shapes that connectors join to others than these. */
  leadOut: ReadonlySet<string>;
  /** Short lines that belong to one of the shapes alone, and what lies on it, by its id. */
  hanging: ReadonlyMap<string, readonly string[]>;
}

/** A damaged drawing may have containers that hold each other. */
const MAX_DEPTH = 50;

/** Lines that lead back to what their shape comes from: a class stands below the one that it extends. */
const LEADS_BACK = new Set(['uml.inheritance', 'uml.realization']);

/** A ball in a socket belongs to it, unless it stands on a component. */
const [BALL, SOCKET] = ['uml.cmp.provided', 'uml.cmp.required'];

/** What goes wherever a layout puts a shape. */
export function goingAlong(page: Page, shape: Shape): string[] {
  const companions = [...companionsOf(page, shape), ...segmentAt(page, shape)];
  if (shape.master !== SOCKET) return companions;
  const box = shapeBounds(page, shape);
  const balls = page.root.filter(id => {
    const other = page.shapes[id];
    return other?.master === BALL && rectsIntersect(shapeBounds(page, other), box);
  });
  if (balls.length === 0) return companions;
  const carried = new Set(page.root.flatMap(id => (page.shapes[id] ? companionsOf(page, page.shapes[id]) : [])));
  return [...companions, ...balls.filter(id => !carried.has(id))];
}

/** Whether a shape may not be moved at all. */
export const isPinned = ({ prot }: Shape): boolean => Boolean(prot?.x && prot.y);

/** The shapes of a plain page that a layout arranges, among the given ones if there are any. */
export function layoutNodes(page: Page, ids?: readonly string[]): string[] {
  const isFree = (shape: Shape) => takesPart(page, shape) && !isOnLockedLayer(page, shape);
  const wanted = ids?.length ? ids : page.root.filter(id => page.shapes[id] && isFree(page.shapes[id]));
  const connected = connectedOn(page);
  let nodes = [...new Set(wanted)].filter(id => page.shapes[id] && isNode(page.shapes[id], connected.has(id)));
  // What is joined to nothing and may not be moved says nothing of where the others belong.
  const free = nodes.filter(id => connected.has(id) || !isPinned(page.shapes[id]!));
  if (free.length > 0) nodes = free;
  if (!ids?.length) {
    const titles = new Set(titlesOf(page));
    for (const message of messagesOn(page).keys()) titles.add(message);
    if (nodes.some(id => !titles.has(id))) nodes = nodes.filter(id => !titles.has(id));
  }
  // What goes where another shape goes has its place there.
  const carried = new Set(nodes.flatMap(id => [...goingAlong(page, page.shapes[id]!), ...lyingOn(page, id)]));
  return nodes.filter(id => !carried.has(id) && (ids?.length || !liesOnOther(page, id)));
}

/** Shapes that are arranged with each other, and what connects them. */
export function layoutGraph(page: Page, nodeIds: string[]): LayoutGraph {
  const nodes = new Set(nodeIds);
  const carriers = new Map(nodeIds.flatMap(id => goingAlong(page, page.shapes[id]!).map(one => [one, id] as const)));
  const holderOf = (id: string): string | undefined => {
    let at: string | undefined = topAncestor(page, id);
    for (let step = 0; at !== undefined && !nodes.has(at) && step < MAX_DEPTH; step++) {
      if (carriers.has(at)) return carriers.get(at);
      const home: Shape | undefined = page.shapes[at] && homeOf(page, page.shapes[at]!);
      at = home && topAncestor(page, home.id);
    }
    return at !== undefined && nodes.has(at) ? at : undefined;
  };
  const edges: LayoutGraph['edges'] = [];
  const loops: LayoutGraph['edges'] = [];
  const leadOut = new Set<string>();
  for (const { id, kind, conn, master = '' } of Object.values(page.shapes)) {
    if (kind !== 'line' || !conn?.begin || !conn.end) continue;
    const a = holderOf(conn.begin.shape);
    const b = holderOf(conn.end.shape);
    if (a === undefined || b === undefined) {
      const inside = a ?? b;
      if (inside !== undefined) leadOut.add(inside);
      continue;
    }
    if (a === b) {
      // Not those within a container or a group.
      if (conn.begin.shape === a && conn.end.shape === a) loops.push({ a, b, c: id });
      continue;
    }
    edges.push(LEADS_BACK.has(master) ? { a: b, b: a, c: id } : { a, b, c: id });
  }
  // The tap of a gauge comes after what its pipe comes from.
  const taps = new Set<string>();
  for (const { a, b, c } of [...edges]) {
    for (const { line } of slots.branchesOf?.(page, c) ?? []) {
      taps.add(line);
      const { begin, end } = page.shapes[line]!.conn!;
      const tapping = begin ?? end;
      const other = tapping && holderOf(tapping.shape);
      if (other !== undefined && other !== a && other !== b) edges.push({ a, b: other, c: line });
    }
  }
  const hanging = hangingLines(page, nodeIds, holderOf, taps);
  for (const id of nodeIds) {
    const lying = lyingOn(page, id);
    if (lying.length > 0) hanging.set(id, [...lying, ...(hanging.get(id) ?? [])]);
  }
  return { nodeIds, edges, loops, leadOut, hanging };
}
