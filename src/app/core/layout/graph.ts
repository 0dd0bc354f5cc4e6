import { topAncestor } from '../model/tree.ts';
import { takesPart } from '../pages/layers.ts';
import { isOnLockedLayer } from '../pages/touch.ts';
import type { Page, Shape } from '../types/index.ts';

export interface LayoutGraph {
  nodeIds: string[];
  /** Connectors between two of the shapes: from `a` to `b`, each a top-level shape; `c` is the connector. */
  edges: { a: string; b: string; c: string }[];
}

/** Marks of shapes that are scenery or hold others. Higher floors own them, so they are read by name. */
const KEEPS_ITS_PLACE = ['background', 'border', 'cff', 'legend'];

function isNode({ kind, parent, cont, callout, sol }: Shape): boolean {
  const marks = sol as Record<string, unknown> | undefined;
  return kind !== 'line' && !parent && !cont && !callout?.target && !KEEPS_ITS_PLACE.some(name => marks?.[name]);
}

/** The shapes of a plain page that a layout arranges, among the given ones if there are any, and what connects them. */
export function layoutGraph(page: Page, ids?: readonly string[]): LayoutGraph {
  const isFree = (shape: Shape) => takesPart(page, shape) && !isOnLockedLayer(page, shape);
  const wanted = ids?.length ? ids : page.root.filter(id => page.shapes[id] && isFree(page.shapes[id]));
  const nodeIds = [...new Set(wanted)].filter(id => page.shapes[id] && isNode(page.shapes[id]));
  const nodes = new Set(nodeIds);
  const edges: LayoutGraph['edges'] = [];
  for (const { id, kind, conn } of Object.values(page.shapes)) {
    if (kind !== 'line' || !conn?.begin || !conn.end) continue;
    const a = topAncestor(page, conn.begin.shape);
    const b = topAncestor(page, conn.end.shape);
    if (a !== b && nodes.has(a) && nodes.has(b)) edges.push({ a, b, c: id });
  }
  return { nodeIds, edges };
}
