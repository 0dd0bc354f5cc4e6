/*
 * Turns the crawled nodes of a site into shapes and connectors on a draft page, and tells which
 * shapes belong to such a map. Old and new are matched by address: a shape whose address is still
 * wanted is kept or succeeded by one of another master, the rest is deleted, and the lines are
 * drawn anew. Node numbers tie the steps together, since ids[i] is the shape of nodes[i] and
 * parent is an index into the same list. Shapes have to exist before the lines that name them, and
 * both before the layout runs.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { layoutShapes } from '../../core/layout/layout-shapes.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { setFields, succeed } from '../../core/pages/successor.ts';
import type { DataField, Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { arrangeInBlock, listHeight } from './block-map.ts';
import { isBroken, type SiteNode } from './crawl.ts';
import { kindLabel, masterOfKind, type NodeKind } from './kinds.ts';
import type { SiteMapOptions } from './options.ts';

interface SiteMapData {
  url: string;
  kind: NodeKind;
  /**
   * Null when the address was not read, 0 when it could not be reached, else the HTTP status.
   */
  status: number | null;
  /** How the map was made; on its first shape. */
  opts?: SiteMapOptions;
}

/**
 * Adds the two keys to the shared type by declaration merging, so that shape.sol.siteMap and
 * shape.sol.siteMapLink are typed.
 */
declare module '../../core/types/solution.ts' {
  interface SolutionData {
    siteMap?: SiteMapData;
    /** A line between two shapes of a site map. */
    siteMapLink?: boolean;
  }
}

export type MapShape = Shape & { sol: { siteMap: SiteMapData } };

/**
 * Looks at the url alone, as that is the key by which drawSiteMap finds a shape again; kind,
 * status and opts are not checked.
 */
export function isMapShape(shape: Shape): shape is MapShape {
  const data: unknown = shape.sol?.siteMap;
  return isRecord(data) && typeof data.url === 'string';
}

/** The sides at which links leave a page and arrive, as connection points: else nobody could tell who links where. */
const SIDES: Partial<Record<SiteMapOptions['layout'], readonly [begin: number, end: number]>> = {
  'tree-tb': [2, 0],
  'tree-lr': [1, 3],
};

const MOST_LETTERS = 40;
const RED = '#d13438';
const PER_ROW = 20;
/** Inches from the corner of the page. */
const MARGIN = 0.75;

/**
 * decodeURIComponent throws on a malformed escape such as "%zz"; the text is then shown as it
 * stands.
 */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** What a shape of the map is called. */
export function nodeLabel({ url, kind, parent }: Pick<SiteNode, 'url' | 'kind' | 'parent'>): string {
  const { host, pathname, search } = new URL(url);
  if (kind === 'mailto') return decoded(pathname);
  if (kind === 'external') return host;
  // The first page is called by its host and whole path, not cut and without the query: "a.test"
  // or "a.test/x/".
  if (parent < 0) return host + (pathname === '/' ? '' : decoded(pathname));
  // The last part of the path with its closing slash: "/x/y%20z/" gives "y%20z/", and "/" gives
  // "/".
  const part = /[^/]*\/?$/.exec(pathname)![0] || '/';
  // Spreading splits by code points, so the cut at 40 can't halve a surrogate pair.
  return [...decoded(part + search)].slice(0, MOST_LETTERS).join('');
}

const field = (name: string, value: string): DataField => ({ key: name, label: name, type: 'string', value });

/** What the shape of a node has of its own. */
function fieldsOf(node: SiteNode, options: SiteMapOptions): Partial<Shape> {
  const { url, kind, status, error, title, parent } = node;
  const isRed = isBroken(node);
  const text = textOf(nodeLabel(node));
  if (parent < 0) for (const run of text.paras[0]!.runs) run.s = { bold: true };
  // Status reads as the error or "Unreachable" for 0, as nothing for an address that was not read,
  // and else as the number. The style key is there only for a broken node.
  return {
    text,
    data: [
      field('Address', url),
      field('Title', title),
      field('Type', kindLabel(kind)),
      field('Status', status === 0 ? error || 'Unreachable' : String(status ?? '')),
    ],
    sol: { siteMap: { url, kind, status: status ?? null, ...(parent < 0 && { opts: options }) } },
    ...(isRed && { style: { line: { color: RED }, char: { color: RED } } }),
  };
}

/**
 * Merges line and char one level deep, so that red replaces just the colour and other settings of
 * the master stay.
 */
const styled = (shape: Shape, style: Shape['style']): Shape['style'] => ({
  ...shape.style,
  line: { ...shape.style?.line, ...style?.line },
  char: { ...shape.style?.char, ...style?.char },
});

/**
 * Draws a site on a draft page in place of the map that is there. Addresses that are on it already keep their shape, and
 * with it what the user has attached.
 */
export function drawSiteMap(doc: Doc, page: Page, nodes: readonly SiteNode[], options: SiteMapOptions): string[] {
  const before = plain(page);
  // The first free shape of an address wins; a second one with the same address stays in gone and
  // is deleted.
  const old = new Map<string, MapShape>();
  const gone = new Set<string>();
  for (const shape of Object.values(before.shapes)) {
    // What the user has grouped is no longer laid out.
    const isFree = isMapShape(shape) && shape.parent === undefined;
    if (isFree && !old.has(shape.sol.siteMap.url)) old.set(shape.sol.siteMap.url, shape);
    if (isMapShape(shape) || shape.sol?.siteMapLink) gone.add(shape.id);
  }
  // All map shapes and link lines were marked as gone above; this takes back the shapes whose
  // address is still wanted.
  for (const { url } of nodes) gone.delete(old.get(url)?.id ?? '');
  deleteShapes(page, [...gone], { heal: false, ofItself: true });

  const ids = nodes.map((node, i) => {
    const fields = fieldsOf(node, options);
    // Broken goes before kind: an image with status 404 gets the unlink master, not that of an
    // image.
    const master = isBroken(node) ? 'sitemap.unlink' : masterOfKind(node.kind);
    const known = old.get(node.url);
    // With the same master the node is as broken or as whole as before, so its colours still fit;
    // only data and sol are renewed.
    if (known?.master === master) {
      setFields(page, known, { data: fields.data, sol: fields.sol });
      return known.id;
    }
    // A first place on a grid of 20 per row: number 45 gets x = 1 + 5 * 0.8 = 5 and y = 1 + 2 *
    // 1.2 = 3.4.
    const [x, y] = [1 + (i % PER_ROW) * 0.8, 1 + Math.floor(i / PER_ROW) * 1.2];
    const placed = placeMaster(doc, page, builtinMaster(master)!, x, y);
    const shape = known ? succeed(page, placed, known) : placed;
    const links = [{ id: newId('hl'), address: node.url, desc: node.title || node.url, isDefault: true }];
    // style has to come after the spread of fields, whose own style holds just the red parts and
    // would replace that of the master.
    Object.assign(shape, { ...fields, links, style: styled(shape, fields.style) });
    return shape.id;
  });

  const lines: string[] = [];
  // By the number of a node, the line that arrives at it; the first page has none.
  const lineTo = new Map<number, string>();
  for (const [i, { parent }] of nodes.entries()) {
    if (parent < 0) continue;
    const line = placeMaster(doc, page, builtinMaster('conn.dynamic')!, 0, 0);
    line.conn = {
      route: 'rightAngle',
      dynamic: true,
      begin: { shape: ids[parent]! },
      end: { shape: ids[i]! },
    };
    line.style = { line: { color: '#8a919c', weight: 0.75, endArrow: 0 } };
    // The mark by which the next drawing finds this line and deletes it.
    line.sol = { siteMapLink: true };
    lines.push(line.id);
    lineTo.set(i, line.id);
  }
  const own = new Set(lines);
  // Puts the lines ahead of the other shapes in root; the filter keeps an id from standing there
  // twice.
  if (own.size > 0) page.root = [...lines, ...plain(page).root.filter(id => !own.has(id))];
  const sheet = before.autoBase ?? before;
  // A compact map that is higher than the sheet less both margins becomes a block; a lower one
  // goes through layoutShapes like the other layouts.
  if (options.layout === 'compact' && listHeight(doc, page, ids) > sheet.h - 2 * MARGIN) {
    const parents = nodes.map(({ parent }) => parent);
    arrangeInBlock(doc, page, { ids, parents, lines: lineTo }, { x: MARGIN, y: MARGIN });
    return ids;
  }
  layoutShapes(doc, page, options.layout, {
    ids,
    order: ids,
    center: ids[0],
    spacing: 0.55,
    rankGap: 0.75,
    connectors: options.layout === 'radial' ? 'straight' : 'rightAngle',
    origin: { x: MARGIN, y: MARGIN },
  });
  // Nothing for compact and radial, whose lines then get no fixed points. For "tree-tb" a line
  // begins at point 2 of the parent and ends at point 0 of the child.
  const sides = SIDES[options.layout];
  for (const id of sides ? lines : []) {
    const { begin, end } = page.shapes[id]!.conn!;
    [begin!.point, end!.point] = sides!;
  }
  return ids;
}
