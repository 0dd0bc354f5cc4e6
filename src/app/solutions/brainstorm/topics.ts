import { plainTextOf } from '../../core/model/rich-text.ts';
import { topAncestor } from '../../core/model/tree.ts';
import { slots } from '../../core/slots.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';

/** The layouts of brainstorming diagrams. */
export const LAYOUTS = ['radial', 'tree-lr', 'tree-rl', 'tree-tb', 'circular'] as const;
export type TopicLayout = (typeof LAYOUTS)[number];

export const isLayout = (value: unknown): value is TopicLayout => (LAYOUTS as readonly unknown[]).includes(value);

export const isTopic = (shape: Shape | undefined): boolean =>
  shape !== undefined && shape.kind !== 'line' && ['main', 'topic', 'subtopic'].includes(shape.sol?.bs ?? '');

/** The top-level topics of a page, back to front. */
export const pageTopics = (page: Page): string[] => page.root.filter(id => isTopic(page.shapes[id]));

interface Tree {
  parents: Map<string, string>;
  children: Map<string, string[]>;
}

const kept = new WeakMap<Page, Tree>();

/** What the connectors of a plain page say about its topics. */
function treeOf(page: Page): Tree {
  const known = kept.get(page);
  if (known) return known;
  const tree: Tree = { parents: new Map(), children: new Map() };
  for (const id in page.shapes) {
    const { kind, conn } = page.shapes[id]!;
    if (kind !== 'line' || !conn?.begin || !conn.end) continue;
    const from = topAncestor(page, conn.begin.shape);
    const to = topAncestor(page, conn.end.shape);
    if (from === to || !isTopic(page.shapes[from]) || !isTopic(page.shapes[to])) continue;
    if (!tree.parents.has(to)) tree.parents.set(to, from);
    const children = tree.children.get(from);
    if (!children) tree.children.set(from, [to]);
    else if (!children.includes(to)) children.push(to);
  }
  inOrder(page, tree);
  kept.set(page, tree);
  return tree;
}

const TURN = 2 * Math.PI;

/** The angle of a point round another one, clockwise. */
const angleOf = (p: Point, center: Point): number => Math.atan2(p.y - center.y, p.x - center.x);

/** Where a ring of topics has its middle, and the angle at which it begins. */
export function ringOf(page: Page, root: string, members: readonly string[]): { center: Point; start: number } {
  const top = page.shapes[root]!;
  if (page.layout.bs !== 'circular') return { center: top, start: -TURN / 4 };
  const pins = members.map(id => page.shapes[id]!);
  const center = {
    x: pins.reduce((sum, { x }) => sum + x, 0) / pins.length,
    y: pins.reduce((sum, { y }) => sum + y, 0) / pins.length,
  };
  return { center, start: angleOf(top, center) };
}

export const isRing = (page: Page): boolean => page.layout.bs === 'radial' || page.layout.bs === 'circular';

/** Subtopics are read from the top down, on rings clockwise. */
function inOrder(page: Page, { parents, children }: Tree): void {
  const round = (value: number) => Math.round(value * 1e6);
  const pin = (id: string) => page.shapes[id]!;
  const down = (a: string, b: string) => round(pin(a).y) - round(pin(b).y) || round(pin(a).x) - round(pin(b).x);
  for (const list of children.values()) list.sort(down);
  if (!isRing(page)) return;
  const turns = new Map<string, number>();
  for (const root of children.keys()) {
    if (parents.has(root)) continue;
    const members = below(children, root);
    const { center, start } = ringOf(page, root, members);
    for (const id of members) turns.set(id, (angleOf(pin(id), center) - start + 2 * TURN) % TURN);
  }
  const turn = (id: string) => round(turns.get(id) ?? 0);
  for (const list of children.values()) list.sort((a, b) => turn(a) - turn(b));
}

/** A topic and all below it, depth first, each once. */
function below(children: ReadonlyMap<string, readonly string[]>, root: string): string[] {
  const seen = new Set<string>();
  const waiting = [root];
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    if (seen.has(id)) continue;
    seen.add(id);
    waiting.push(...(children.get(id) ?? []).toReversed());
  }
  return [...seen];
}

export const childTopics = (page: Page, id: string): readonly string[] => treeOf(page).children.get(id) ?? [];

export const parentTopic = (page: Page, id: string): string | undefined => treeOf(page).parents.get(id);

/** A topic of a plain page and all below it, depth first. */
export const subtree = (page: Page, id: string): string[] => below(treeOf(page).children, id);

/** The topics that no other leads to, back to front; of topics that lead to each other in a ring the first. */
export function rootTopics(page: Page): string[] {
  const topics = pageTopics(page);
  const roots = topics.filter(id => parentTopic(page, id) === undefined);
  const reached = new Set(roots.flatMap(id => subtree(page, id)));
  for (const id of topics) {
    if (reached.has(id)) continue;
    roots.push(id);
    for (const other of subtree(page, id)) reached.add(other);
  }
  return roots;
}

export const topicText = (shape: Shape | undefined): string =>
  plainTextOf(shape).replace(/\n/g, ' ').trim() || '(no text)';

export interface OutlineItem {
  id: string;
  text: string;
  depth: number;
}

const outlines = new WeakMap<Page, readonly OutlineItem[]>();

/** All topics of a plain page, each main topic followed by what is below it. */
export function outlineItems(page: Page): readonly OutlineItem[] {
  const known = outlines.get(page);
  if (known) return known;
  const items: OutlineItem[] = [];
  const seen = new Set<string>();
  const waiting = rootTopics(page)
    .map(id => ({ id, depth: 0 }))
    .reverse();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { id, depth } = next;
    if (seen.has(id)) continue;
    seen.add(id);
    items.push({ id, text: topicText(page.shapes[id]), depth });
    waiting.push(
      ...childTopics(page, id)
        .map(child => ({ id: child, depth: depth + 1 }))
        .toReversed(),
    );
  }
  outlines.set(page, items);
  return items;
}

slots.outlineItems = outlineItems;
