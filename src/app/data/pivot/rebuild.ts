/*
 * Redraws a pivot diagram on a draft page from the data that its top node keeps. The data and the
 * table give a tree, the tree gives places around an origin, and these are moved onto the page
 * before shapes and lines are put there. Parts are put by role and key, so that nodes that stay
 * keep their ids. The places are page coordinates, so a diagram inside a group is lifted out first
 * and put back afterwards.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { liftOntoPage } from '../../core/pages/copy.ts';
import { addToGroup } from '../../core/pages/group.ts';
import { setFields } from '../../core/pages/successor.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Master, Page, Point, Recordset, Rect } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { DiagramParts } from './diagram-parts.ts';
import { type LineEnd, nodeLines } from './node-lines.ts';
import {
  BREAK_STYLE,
  LEGEND_STYLE,
  LINE_STYLE,
  legendText,
  levelStyle,
  nodeData,
  nodeSize,
  nodeText,
} from './node-look.ts';
import { pivotDataOf } from './pivot-data.ts';
import { buildPivotTree, type PivotNode } from './pivot-tree.ts';
import { placePivotTree } from './place-tree.ts';

const MARGIN = 0.5;
const LEGEND = { w: 2.2, h: 0.9 };
const LEGEND_GAP = 0.25;

const firstMaster = (...ids: (string | undefined)[]): Master =>
  ids.flatMap(id => builtinMaster(id ?? '') ?? []).find(({ kind }) => kind !== 'line')!;

/**
 * Makes the shapes of a diagram on a draft page say what its data says; gives the ids of its nodes by their keys.
 * `recordset` is its table as it is now, when the same edit has changed it.
 */
export function rebuildPivot(doc: Doc, page: Page, topId: string, recordset?: Recordset): Map<string, string> {
  const group = plain(page).shapes[topId]?.parent;
  if (group === undefined) return rebuild(doc, page, topId, recordset);
  leaveGroups(page, topId);
  const ids = rebuild(doc, page, topId, recordset);
  // Taken again after the rebuild, which may have added and removed shapes.
  const { root, shapes } = plain(page);
  addToGroup(
    page,
    group,
    root.filter(id => shapes[id]?.sol?.pivotOf === topId),
  );
  return ids;
}

/** Puts the shapes of a diagram onto the page itself, where they look as before. */
function leaveGroups(page: Page, topId: string): void {
  // One snapshot for all members: lifting needs the groups as they were, while the loop below
  // changes the draft.
  const now = plain(page);
  const members = Object.values(now.shapes).filter(({ parent, sol }) => parent && sol?.pivotOf === topId);
  const ids = new Set(members.map(({ id }) => id));
  for (const member of members) {
    const shape = page.shapes[member.id]!;
    liftOntoPage(shape, now, member);
    delete shape.parent;
  }
  // Parts may sit in several groups; afterwards `rebuildPivot` gathers them all in the group of
  // the top node.
  for (const parent of new Set(members.map(member => member.parent!))) {
    const group = page.shapes[parent]!;
    group.children = now.shapes[parent]!.children!.filter(id => !ids.has(id));
  }
  page.root.push(...ids);
}

function rebuild(doc: Doc, page: Page, topId: string, recordset: Recordset | undefined): Map<string, string> {
  const ids = new Map([['', topId]]);
  const now = plain(page);
  const top = now.shapes[topId];
  const data = pivotDataOf(top);
  if (!top || !data) return ids;
  const isMeant = ({ id }: Recordset) => id === data.rs;
  // A table that this edit has changed must be passed in, since the original document still has
  // its old rows. The draft comes last, for a table that the same edit has just added.
  const table = recordset ?? original(doc).recordsets.find(isMeant) ?? plain(doc.recordsets.find(isMeant));
  if (!table) {
    new DiagramParts(doc, page, topId, now, new Set()).finish();
    setFields(page, top, { text: textOf('The data for this PivotDiagram is missing.') });
    return ids;
  }

  const { dir = 'tb', totals, legend = true } = data;
  const { font } = themeOf(doc, page);
  const tree = buildPivotTree(data, table);
  const places = placePivotTree(tree, dir, node => nodeSize(node, font));
  const { x: right, y: down } = data.pushed ?? { x: 0, y: 0 };
  // Takes back the last push. A top node that was pushed from 1 to 5.35 keeps 4.35 in `pushed` and
  // starts from 1 again, so a diagram that needs less room now can move back.
  const stood = { x: top.x - right, y: top.y - down };
  // On the side that the diagram leaves free.
  const side = dir === 'rl' ? 1 : -1;
  const beside = { x: side * (places.get(tree)!.node.w / 2 + LEGEND_GAP + LEGEND.w / 2), y: 0, ...LEGEND };
  // Without a breakdown the node counts twice, which doesn't change the least values that
  // `originOf` looks for.
  const middles = [...places.values()].flatMap(({ node, breakdown = node }) => [node, breakdown]);
  const origin = originOf(legend ? [...middles, beside] : middles, stood);
  const onPage = ({ x, y, w, h }: Rect): Rect => ({ x: x + origin.x, y: y + origin.y, w, h });
  const boxes: Rect[] = [];
  const parts = new DiagramParts(doc, page, topId, now, new Set([...places.keys()].map(({ key }) => key)));

  const breakMaster = firstMaster('basic.roundRect', 'basic.rectangle');
  const lineFrom = nodeLines(doc, dir);
  const join = (from: LineEnd, to: LineEnd) => parts.putLine(lineFrom(from, to), LINE_STYLE);
  const build = (node: PivotNode): LineEnd => {
    const place = places.get(node)!;
    const at = onPage(place.node);
    boxes.push(at);
    const hasOwnShape = node.shape !== undefined && node.shape !== 'basic.rectangle';
    const look = { text: nodeText(node, totals), style: levelStyle(node.path.length, hasOwnShape) };
    const isTop = node === tree;
    const master = firstMaster(isTop ? top.master : node.shape, 'basic.rectangle');
    // The top node is changed in place and keeps its master, name and shape data; the other nodes
    // go through `parts`.
    if (isTop) setFields(page, top, { ...at, ...look });
    const fields = { ...look, name: 'PivotNode', data: nodeData(node, totals) };
    const end = { id: isTop ? topId : parts.put('node', node.key, master, at, fields), at, master };
    ids.set(node.key, end.id);
    // A collapsed node has a column but no place for its breakdown, so it ends here.
    if (place.breakdown && node.column !== undefined) {
      const middle = onPage(place.breakdown);
      boxes.push(middle);
      const name = { name: 'Breakdown', text: textOf(node.column), style: BREAK_STYLE };
      const id = parts.put('break', node.key, breakMaster, middle, name);
      const below = { id, at: middle, master: breakMaster };
      join(end, below);
      // The child is built first, since the line needs the id of its shape.
      for (const child of node.children) join(below, build(child));
    }
    return end;
  };
  build(tree);

  if (legend) {
    const text = legendText(table.name, table.refreshed, totals);
    const fields = { name: 'Data Legend', text, style: LEGEND_STYLE };
    parts.put('legend', '', firstMaster('text.box', 'basic.rectangle'), onPage(beside), fields);
  }
  parts.finish();
  // Rounding keeps tiny floating-point differences from counting as a new push, so a relayout that
  // changes nothing leaves the page untouched.
  const pushed = { x: rounded(origin.x - stood.x, 6), y: rounded(origin.y - stood.y, 6) };
  if (pushed.x !== right || pushed.y !== down) {
    const pivot = page.shapes[topId]!.sol!.pivot!;
    if (pushed.x || pushed.y) pivot.pushed = pushed;
    else delete pivot.pushed;
  }
  growPage(page, boxes);
  return ids;
}

/** Where the top node stands: where it was, or further in so that all of the diagram is on the page. */
function originOf(middles: readonly Rect[], { x, y }: Point): Point {
  // Starting from 0, the edge is never right of the origin. Five children of 1.7 with gaps of 0.3
  // span 9.7 and reach 4.85 to the left, so the top node stands at 5.35 or further right.
  const left = middles.reduce((least, box) => Math.min(least, box.x - box.w / 2), 0);
  const above = middles.reduce((least, box) => Math.min(least, box.y - box.h / 2), 0);
  return { x: Math.max(x, MARGIN - left), y: Math.max(y, MARGIN - above) };
}

/** Pages that size themselves follow every edit. */
function growPage(page: Page, boxes: readonly Rect[]): void {
  if (page.autoSize) return;
  const right = boxes.reduce((most, { x, w }) => Math.max(most, x + w / 2), 0);
  const bottom = boxes.reduce((most, { y, h }) => Math.max(most, y + h / 2), 0);
  // The page only grows here; a diagram that shrinks leaves its size alone.
  if (right + MARGIN > page.w) page.w = rounded(right + MARGIN, 2);
  if (bottom + MARGIN > page.h) page.h = rounded(bottom + MARGIN, 2);
}
