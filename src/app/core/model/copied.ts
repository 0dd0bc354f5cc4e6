import type { Conn, Matrix, Page, Point, Shape } from '../types/index.ts';
import { routeOnPage } from './bounds.ts';
import { worldMatrix } from './frame.ts';

/** How a shape stands on its page. */
export interface Stance {
  M: Matrix;
  w: number;
  h: number;
}

/** How a connector ran on the page, and how the shapes at its ends stood there. */
export interface Standing {
  way: readonly Point[];
  begin: Stance | undefined;
  end: Stance | undefined;
}

export const stanceOf = (page: Page, shape: Shape): Stance => ({ M: worldMatrix(page, shape), w: shape.w, h: shape.h });

/** How a connector stands on a page; nothing when it has no route yet. */
export function standingOf(page: Page, line: Shape): Standing | undefined {
  if (!line.conn || !line.route || line.route.length < 2) return undefined;
  const [begin, end] = [line.conn.begin, line.conn.end].map(glue => {
    const shape = glue && page.shapes[glue.shape];
    return shape && stanceOf(page, shape);
  });
  return { way: routeOnPage(page, line), begin, end };
}

const lines = new WeakMap<Shape | Conn, Standing>();
const pages = new WeakSet<Page['root']>();

/** Notes of a copied connector how its original on a plain page stood: with copies of its shapes it runs like that. */
export function noteCopiedLine(copy: Shape, page: Page, line: Shape): void {
  const standing = standingOf(page, line);
  if (!standing) return;
  // One of the two may become another record on the way to the page.
  lines.set(copy, standing);
  lines.set(copy.conn!, standing);
}

/** How the original of a connector stood, if that is a copy. */
export const originalLine = (line: Shape): Standing | undefined =>
  lines.get(line) ?? (line.conn && lines.get(line.conn));

/** Notes that a new page holds what another one does, and nothing else. */
export const noteCopiedPage = ({ root }: Page): void => void pages.add(root);

export const isCopiedPage = ({ root }: Page): boolean => pages.has(root);
