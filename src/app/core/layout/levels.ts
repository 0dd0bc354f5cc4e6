import { isChartPart } from '../model/chart-part.ts';
import type { Page, Shape } from '../types/index.ts';

/** Shapes that are arranged with each other: those in one container, or those that lie in none of the others. */
export interface LayoutLevel {
  /** The container whose inside this is. */
  container?: string;
  ids: string[];
}

const holderOf = (page: Page, { memberOf }: Shape): Shape | undefined =>
  memberOf === undefined || !page.shapes[memberOf]?.cont ? undefined : page.shapes[memberOf];

/** The container that a shape is arranged in, if it has one; lanes are none. */
export function homeOf(page: Page, shape: Shape): Shape | undefined {
  const home = holderOf(page, shape);
  return home && !isChartPart(home) ? home : undefined;
}

/** The lane that a shape lies in. */
export function laneOf(page: Page, shape: Shape): Shape | undefined {
  const home = holderOf(page, shape);
  return home && isChartPart(home) ? home : undefined;
}

/** The lane that a container lies in, perhaps in others. */
export function laneAround(page: Page, container: string): Shape | undefined {
  const around = new Set([container]);
  // What is added while the loop runs is visited too.
  for (const id of around) {
    const lane = laneOf(page, page.shapes[id]!);
    if (lane) return lane;
    const home = homeOf(page, page.shapes[id]!);
    if (home) around.add(home.id);
  }
  return undefined;
}

/**
 * What a layout arranges, the inner levels first. Where the shapes lie in several containers, these are arranged too, as
 * whole boxes.
 */
export function layoutLevels(page: Page, ids: readonly string[]): LayoutLevel[] {
  const all = new Set(ids);
  const homes = new Set(ids.map(id => homeOf(page, page.shapes[id]!)));
  if (homes.size > 1) {
    // What is added while the loop runs is visited too.
    for (const id of all) {
      const home = homeOf(page, page.shapes[id]!);
      if (home) all.add(home.id);
    }
  }
  const levels = new Map<string | undefined, LayoutLevel & { depth: number }>();
  for (const id of all) {
    let container = homeOf(page, page.shapes[id]!);
    if (container && !all.has(container.id)) container = undefined;
    // A list puts its members in order itself.
    if (container?.cont?.kind === 'list') continue;
    let level = levels.get(container?.id);
    if (!level) {
      level = { container: container?.id, ids: [], depth: 0 };
      for (let up = container; up && level.depth < all.size; up = homeOf(page, up)) level.depth++;
      levels.set(container?.id, level);
    }
    level.ids.push(id);
  }
  return [...levels.values()].sort((a, b) => b.depth - a.depth);
}
