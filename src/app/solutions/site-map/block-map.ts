import { makeRoute } from '../../core/connectors/route/route.ts';
import { unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { besideBounds } from '../../render/outside-texts.ts';

/** Inches between what stands below each other and beside each other. */
const [ROW_GAP, COLUMN_GAP] = [0.15, 0.3];
/** Inches below a page in which its lines turn to the columns. */
const TURN = 0.3;
/** Inches from the line that runs down beside a column to what is in it. */
const LEAD = 0.25;
/** A map is about so many times as wide as high. */
const ASPECT = 1.5;
/** Connection points: a line leaves a page below and reaches the next at its left. */
const [BELOW, LEFT] = [2, 3];

/** How far a shape with its name reaches from its pin. */
interface Reach {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** A page of the site with all below it, from the corner of its block. */
interface Block {
  w: number;
  h: number;
  pin: Point;
  /** What it links to; `lead` is where the line runs down beside its column. */
  inside: readonly { node: number; x: number; y: number; lead: number }[];
}

function reachOf(doc: Doc, page: Page, id: string): Reach {
  const shape = page.shapes[id]!;
  const { x, y, w, h } = unionRect(shapeBounds(page, shape), besideBounds(doc, page, shape));
  const below = connPoints(doc, page, shape)[BELOW]?.p.y ?? 0;
  return { left: shape.x - x, right: x + w - shape.x, top: shape.y - y, bottom: Math.max(y + h, below) - shape.y };
}

/** Below a page the blocks of those it links to, in columns that make the whole about as wide as wanted. */
function blockOf(own: Reach, nodes: readonly number[], blocks: readonly Block[]): Block {
  const [w, h] = [own.left + own.right, own.top + own.bottom];
  const pin = { x: own.left, y: own.top };
  if (nodes.length === 0) return { w, h, pin, inside: [] };
  const total = nodes.reduce((sum, node) => sum + blocks[node]!.h + ROW_GAP, 0);
  const arranged = (columns: number): Block => {
    const inside: Block['inside'][number][] = [];
    const top = h + TURN;
    let [lead, y, width, lowest] = [pin.x, top, 0, 0];
    for (const node of nodes) {
      const block = blocks[node]!;
      if (y > top && y - top + block.h / 2 > total / columns) {
        lead += LEAD + width + COLUMN_GAP;
        [y, width] = [top, 0];
      }
      inside.push({ node, x: lead + LEAD, y, lead });
      width = Math.max(width, block.w);
      lowest = Math.max(lowest, y + block.h);
      y += block.h + ROW_GAP;
    }
    return { w: Math.max(w, lead + LEAD + width), h: lowest, pin, inside };
  };
  let best = arranged(1);
  const size = (block: Block) => Math.max(block.w / ASPECT, block.h);
  for (let columns = 2; columns <= nodes.length; columns++) {
    const next = arranged(columns);
    if (size(next) < size(best)) best = next;
    if (next.w / ASPECT > next.h) break;
  }
  return best;
}

/** The numbers of the nodes below each. */
function childrenOf(parents: readonly number[]): number[][] {
  const children: number[][] = parents.map(() => []);
  for (const [node, parent] of parents.entries()) children[parent]?.push(node);
  return children;
}

/** Inches that the shapes of a map take below each other. */
export function listHeight(doc: Doc, page: Page, ids: readonly string[]): number {
  const now = plain(page);
  return ids.reduce((sum, id) => {
    const { top, bottom } = reachOf(doc, now, id);
    return sum + top + bottom + ROW_GAP;
  }, 0);
}

/**
 * Arranges a map on a draft page as a block: below each page those that it links to, in columns side by side. `parents` has
 * the number of the one above, which comes earlier, `lines` the connector to each but the first.
 */
export function arrangeInBlock(
  doc: Doc,
  page: Page,
  { ids, parents, lines }: { ids: readonly string[]; parents: readonly number[]; lines: ReadonlyMap<number, string> },
  origin: Point,
): void {
  const now = plain(page);
  const reaches = ids.map(id => reachOf(doc, now, id));
  const children = childrenOf(parents);
  const blocks: Block[] = [];
  for (const node of [...ids.keys()].reverse()) blocks[node] = blockOf(reaches[node]!, children[node]!, blocks);

  const corners: Point[] = [];
  const leads: number[] = [];
  for (const [node, id] of ids.entries()) {
    const corner = corners[node] ?? origin;
    const { pin, inside } = blocks[node]!;
    Object.assign(page.shapes[id]!, { x: corner.x + pin.x, y: corner.y + pin.y });
    for (const { node: below, x, y, lead } of inside) {
      corners[below] = { x: corner.x + x, y: corner.y + y };
      leads[below] = corner.x + lead;
    }
  }

  const placed = plain(page);
  const pointOf = (node: number, point: number) => connPoints(doc, placed, placed.shapes[ids[node]!]!)[point]!.p;
  for (const [node, id] of lines) {
    const parent = parents[node]!;
    const [from, to] = [pointOf(parent, BELOW), pointOf(node, LEFT)];
    const turn = placed.shapes[ids[parent]!]!.y + reaches[parent]!.bottom + TURN / 2;
    const x = leads[node]!;
    const isBelow = Math.abs(x - from.x) < 1e-6;
    const bends = [
      ...(isBelow
        ? []
        : [
            { x: from.x, y: turn },
            { x, y: turn },
          ]),
      { x: isBelow ? from.x : x, y: to.y },
    ];
    const line = page.shapes[id]!;
    line.conn = {
      ...placed.shapes[id]!.conn!,
      manual: bends,
      begin: { shape: ids[parent]!, point: BELOW },
      end: { shape: ids[node]!, point: LEFT },
    };
    Object.assign(line, makeRoute([from, ...bends, to]));
  }
}
