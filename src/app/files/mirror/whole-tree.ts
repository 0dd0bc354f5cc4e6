import type { Page, Shape } from '../../core/types/index.ts';

/** Everything that stands in the page's tree. */
function inTree({ root, shapes }: Page): Set<string> {
  const found = new Set<string>();
  const walk = (ids: readonly string[]) => {
    for (const id of ids) {
      if (found.has(id) || !shapes[id]) continue;
      found.add(id);
      walk(shapes[id].children ?? []);
    }
  };
  walk(root);
  return found;
}

/**
 * The page with what two edits together left outside its tree, such as a shape that was put into a group which somebody
 * else took apart: each goes where `theirs` has it, else onto the page. Groups that lost all their members go.
 */
export function withWholeTree(page: Page, theirs: Page | undefined): Page {
  const shapes = { ...page.shapes };
  const root = [...page.root];
  const there = inTree(page);
  const lost = Object.keys(shapes).filter(id => !there.has(id));
  const within = new Set(lost.flatMap(id => shapes[id]!.children ?? []));
  for (const id of lost) {
    if (within.has(id)) continue;
    const { parent, ...shape } = theirs?.shapes[id] ?? shapes[id]!;
    const group = parent !== undefined && there.has(parent) ? shapes[parent] : undefined;
    const { children } = shapes[id]!;
    shapes[id] = { ...shape, ...(shape.children && { children: children ?? [] }), ...(group && { parent }) };
    if (group) shapes[group.id] = { ...group, children: [...(group.children ?? []), id] };
    else root.push(id);
  }
  const ended = endedGroups(shapes);
  if (lost.length === 0 && ended.size === 0) return page;
  const isLeft = (id: string) => !ended.has(id);
  for (const id of ended) delete shapes[id];
  for (const [id, shape] of Object.entries(shapes)) {
    if (shape.children?.some(child => ended.has(child)))
      shapes[id] = { ...shape, children: shape.children.filter(isLeft) };
  }
  return { ...page, shapes, root: root.filter(isLeft) };
}

/** The groups without members, and those that hold nothing else. */
function endedGroups(shapes: Record<string, Shape>): Set<string> {
  const ended = new Set<string>();
  const groups = Object.values(shapes).filter(({ kind, geom }) => kind === 'group' && !geom);
  for (let before = -1; before !== ended.size; ) {
    before = ended.size;
    for (const { id, children = [] } of groups) if (children.every(child => ended.has(child))) ended.add(id);
  }
  return ended;
}
