import type { Container, Page, Rect } from '../types/index.ts';

/** Ids of all shapes below a shape, depth first, appended to `into`. */
export function descendants(page: Page, id: string, into: string[] = []): string[] {
  for (const child of page.shapes[id]?.children ?? []) {
    into.push(child);
    descendants(page, child, into);
  }
  return into;
}

/** Shapes with all that is in them. */
export const withMembers = (page: Page, ids: Iterable<string>): Set<string> =>
  new Set([...ids].flatMap(id => [id, ...descendants(page, id)]));

/** The top-level shape that contains the shape. */
export function topAncestor(page: Page, id: string): string {
  let top = id;
  for (let up = page.shapes[id]?.parent; up && page.shapes[up]; up = page.shapes[up]!.parent) top = up;
  return top;
}

/** Ids of all shapes of the page's tree, in tree order. */
export function allIdsInOrder(page: Page): string[] {
  const ids: string[] = [];
  const walk = (list: readonly string[]) => {
    for (const id of list) {
      const shape = page.shapes[id];
      if (!shape) continue;
      ids.push(id);
      if (shape.children) walk(shape.children);
    }
  };
  walk(page.root);
  return ids;
}

/** Space that a container's heading takes on each side. */
export function headingInsets(cont: Container | undefined): { l: number; t: number; r: number; b: number } {
  const insets = { l: 0, t: 0, r: 0, b: 0 };
  const heading = cont?.heading ?? 'top';
  if (cont && heading !== 'none') insets[heading[0] as keyof typeof insets] = cont.headingSize ?? 0.3;
  return insets;
}

/** The box of a container that just holds a rectangle. */
export function containerBox(cont: Container, { x, y, w, h }: Rect): Rect {
  const margin = containerMargin(cont);
  const { l, t, r, b } = headingInsets(cont);
  return { x: x - margin - l, y: y - margin - t, w: w + 2 * margin + l + r, h: h + 2 * margin + t + b };
}

/** The air between a container and its members, in inches. */
export const containerMargin = ({ kind, margin }: Container): number => margin ?? (kind === 'list' ? 0.1 : 0.25);
