import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { pointInPolygon, runsThrough } from '../../core/geometry/polyline.ts';
import {
  centerOf,
  inflateRect,
  pointDistance,
  rectInside,
  rectsIntersect,
  unionRect,
} from '../../core/geometry/rect.ts';
import { intoBox, shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { withMembers } from '../../core/model/tree.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { outlinePolylines } from '../../core/style/geometry.ts';
import { longestWord, textArea } from '../../core/style/text-area.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, FullStyle, Page, Point, Rect, Shape, TextBlock } from '../../core/types/index.ts';
import { extrasBounds } from '../../render/extras-bounds.ts';
import { fillBaseColor } from '../../render/fill.tsx';
import { textOnPage } from '../../render/outside-texts.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { squareTurn } from '../../render/text-turn.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { isFurniture } from './furniture.ts';
import { blockAt, isNameUnmoved, putName, textSize } from './name-place.ts';
import { isObstacle, isOn, type Obstacle, obstacleOf, obstaclesOn } from './obstacles.ts';
import { type Side, wallSides } from './sides.ts';

/** Whether its master may be one of furniture; only the drawing knows those that users have made. */
function mayBeFurniture({ kind, master }: Shape): boolean {
  if (kind === 'line' || master === undefined) return false;
  const builtin = builtinMaster(master);
  return !builtin || builtin.scale !== undefined;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The ground that the name of a piece of furniture got against its lines; another one is the user's. */
    nameGround?: string;
  }
}

const labelled = shapesOfKind(shape => mayBeFurniture(shape) && hasText(shape));

/** Things that stand close to each other may touch, in inches. */
const OVER = 0.02;

/** Shorter names stand in one line, in inches. */
const LINE = 0.6;

/** Beside a desk, longer names have several lines: a single one would reach over the next desks, too. */
const LONGEST = 1.25;

/** On pieces that are no larger than this, such as chairs, letters that have to be smaller can hardly be read, in inches. */
const SMALL = 0.4;

/** Few names reach further beyond their furniture, in inches. */
const REACH = 1.5;

/** Most reach no further than this. */
const BESIDE = 0.6;

/** Between names, which would read as one, in inches. */
const AIR = 0.05;

/** What is bad about the place of a name, from what hides it to what is merely less neat. */
const COST = {
  /** Beyond the edge of the page, which would become larger for it. */
  off: 6,
  /** Furniture or data lie on it, or another name. */
  hidden: 3,
  /** It lies on another name as a whole: neither can be read. */
  mixed: 9,
  wall: 2,
  /** It may be taken for that of another piece. */
  taken: 1,
  /** The lines of its own piece run through it. */
  figure: 0.5,
  dimension: 0.2,
};

/** A side of a wall, with half its thickness. */
type Band = Side & { half: number };

interface Surroundings {
  obstacles: readonly Obstacle[];
  walls: readonly Band[];
  /** Where the names of furniture stand, by its ids. */
  names: Map<string, Rect>;
}

/** What stands on a floor, each piece of a group by itself: a table with its chairs leaves room between them. */
const partsOf = (page: Page, ids: readonly string[]): string[] =>
  ids.flatMap(id => {
    const { children } = page.shapes[id] ?? {};
    return children ? partsOf(page, children) : page.shapes[id] ? [id] : [];
  });

/** What names in a part of the page have to do with. */
function surroundings(doc: Doc, page: Page, part: Rect, pieces: readonly Shape[]): Surroundings {
  const walls = Object.values(page.shapes).filter(shape => isWall(shape) && takesPart(page, shape));
  const there = partsOf(page, page.root).filter(id => rectsIntersect(shapeBounds(page, page.shapes[id]!), part));
  return {
    obstacles: obstaclesOn(doc, page, there).filter(({ isName }) => !isName),
    walls: walls.flatMap(wall => bandsOf(doc, page, wall)),
    names: new Map(
      pieces.flatMap(piece => {
        // Data may stand in place of a name.
        const name = textOnPage(doc, page, piece);
        return name ? [[piece.id, name] as const] : [];
      }),
    ),
  };
}

const bandsOf = (doc: Doc, page: Page, wall: Shape): Band[] =>
  wallSides(doc, page, wall).map(side => ({ ...side, half: wallWidthOf(wall) / 2 }));

const isStruck = (name: Rect, { a, b, half }: Band): boolean => runsThrough(a, b, inflateRect(name, half));

/** What is no nearer than this to its own piece than to another may be taken for that one's, in inches. */
const NEARER = 0.02;

function gapBetween(a: Rect, b: Rect): number {
  const x = Math.max(0, a.x - b.x - b.w, b.x - a.x - a.w);
  const y = Math.max(0, a.y - b.y - b.h, b.y - a.y - a.h);
  return Math.hypot(x, y);
}

/** How much of the smaller one of two boxes lies on the other. */
function shareOn(a: Rect, b: Rect): number {
  const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return (Math.max(0, w) * Math.max(0, h)) / Math.min(a.w * a.h, b.w * b.h);
}

/** How bad the place of a piece's name is. */
function costAt(doc: Doc, page: Page, piece: Shape, { obstacles, walls, names }: Surroundings): number {
  const { id } = piece;
  const [own, name] = [shapeBounds(page, piece), textOnPage(doc, page, piece)!];
  // Its data go where the name lets them. What it stands on, such as a rug, is no neighbour of it.
  const data = piece.dg ? extrasBounds(doc, page, piece) : null;
  const others: Obstacle[] = [
    ...obstacles.filter(({ of, box }) => of !== id && !rectInside(own, box, OVER)),
    ...(data ? [{ box: data, isData: true }] : []),
  ];
  const far = gapBetween(name, own) + NEARER;
  const costOf = (one: Obstacle): number => {
    if (isOn(one, name)) return one.isDimension ? COST.dimension : COST.hidden;
    const isNeighbour = !one.isData && !one.isDimension && !one.swing && !rectInside(one.box, own, OVER);
    return isNeighbour && gapBetween(name, one.box) < far ? COST.taken : 0;
  };
  const mixed = [...names].reduce((sum, [other, box]) => {
    return other !== id && rectsIntersect(box, name, AIR) ? sum + COST.hidden + COST.mixed * shareOn(box, name) : sum;
  }, 0);
  const crossed = walls.filter(band => isStruck(name, band));
  const sheet = { x: 0, y: 0, w: page.w, h: page.h };
  const off = rectInside(name, sheet) || !rectInside(own, sheet) ? 0 : COST.off;
  return others.reduce((sum, one) => sum + costOf(one), off + mixed + COST.wall * crossed.length);
}

/** Places beside a piece for a text of a size: below and above, then to the right and left, in its middle or level with an edge. */
function placesBeside({ x, y, w, h }: Rect, size: { w: number; h: number }): Rect[] {
  const [right, bottom] = [x + w, y + h];
  const [left, top] = [x - size.w, y - size.h];
  const level = y + (h - size.h) / 2;
  return [
    ...[bottom, top].flatMap(y => [x + (w - size.w) / 2, x, left + w].map(x => ({ x, y, ...size }))),
    ...[level, y, top + h].flatMap(y => [right, left].map(x => ({ x, y, ...size }))),
  ];
}

/** What lies so near a piece that its name may reach there. */
function near(own: Rect, { obstacles, walls, names }: Surroundings): Surroundings {
  const reach = inflateRect(own, REACH);
  return {
    obstacles: obstacles.filter(({ box }) => rectsIntersect(box, reach)),
    walls: walls.filter(band => isStruck(reach, band)),
    names: new Map([...names].filter(([, box]) => rectsIntersect(box, reach))),
  };
}

/** The text block of a piece that stands askew with an upright text, which is put round it by itself: away from there. */
function uprightBlock(doc: Doc, page: Page, piece: Shape, at: Point, size: { w: number; h: number }): TextBlock {
  const { w, h } = piece;
  const put = (p: Point): TextBlock => {
    const { x, y } = intoBox(page, piece, p);
    return { x: (x - size.w / 2) / w, y: (y - size.h / 2) / h, w: size.w / w, h: size.h / h };
  };
  const first = put(at);
  const is = centerOf(textOnPage(doc, page, { ...piece, textBlock: first })!);
  return put({ x: 2 * at.x - is.x, y: 2 * at.y - is.y });
}

interface Found {
  /** Nothing for the usual place. */
  block: TextBlock | undefined;
  cost: number;
  /** The colour that hides the piece's own lines behind its name. */
  ground?: string | undefined;
}

/** The outlines of a piece, which nothing that is to be read should cross. */
const isCrossed = (outlines: readonly (readonly Point[])[], name: Rect): boolean => {
  const letters = inflateRect(name, -OVER);
  return outlines.some(pts => pts.slice(1).some((p, i) => runsThrough(pts[i]!, p, letters)));
};

/** Steps to each side in which a place within a piece is looked for. */
const STEPS = 12;

/** The place for a name within a piece that none of its lines crosses, nearest to its middle; else its ground hides them. */
function withinFigure(doc: Doc, page: Page, piece: Shape, name: Rect, style: FullStyle): Found {
  const { textBlock: _, ...usual } = piece;
  const outlines = outlinePolylines(doc, page, usual).map(pts => [...pts, pts[0]!]);
  if (!isCrossed(outlines, name)) return { block: undefined, cost: 0 };
  const own = shapeBounds(page, piece);
  const middle = centerOf(own);
  const steps = Array.from({ length: 2 * STEPS + 1 }, (_, i) => i / STEPS - 1);
  const centers = steps
    .flatMap(i => steps.map(j => ({ x: middle.x + (i * own.w) / 2, y: middle.y + (j * own.h) / 2 })))
    .sort((a, b) => pointDistance(a, middle) - pointDistance(b, middle));
  for (const length of [own.w, longestWord(piece, style)]) {
    const size = textSize(doc, page, piece, length);
    const isFree = (p: Point) => {
      const box = inflateRect({ x: p.x - size.w / 2, y: p.y - size.h / 2, ...size }, -0.045);
      return rectInside(box, own) && !isCrossed(outlines, box) && outlines.some(pts => pointInPolygon(pts, p));
    };
    const at = centers.find(isFree);
    if (!at) continue;
    const block = piece.beh?.upright ? uprightBlock(doc, page, piece, at, size) : blockAt(page, piece, at, size);
    return { block, cost: 0 };
  }
  const { fill } = style;
  return {
    block: undefined,
    cost: 0,
    ground: fill.type === 'none' ? undefined : fillBaseColor(themeOf(doc, page), fill),
  };
}

/** A piece with another ground behind its name; nothing where it has that, or somebody has chosen one. */
function onGround({ style, sol }: Shape, ground: string | undefined): Pick<Shape, 'style' | 'sol'> | undefined {
  const { nameGround, ...others } = sol ?? {};
  const { background, ...block } = style?.block ?? {};
  if (ground === nameGround || background !== nameGround) return undefined;
  return {
    style: { ...style, block: ground ? { ...block, background: ground } : block },
    sol: ground ? { ...others, nameGround: ground } : others,
  };
}

/** Names this near to each other have short lines from the first, in inches. */
const CROWD = 0.8;
const MANY = 4;

/** Where the name of a piece of furniture can be read best. */
function clearBlock(doc: Doc, page: Page, piece: Shape, all: Surroundings): Found {
  const own = shapeBounds(page, piece);
  const { textBlock: _, ...usual } = piece;
  const name = textOnPage(doc, page, usual)!;
  const style = effectiveStyle(doc, piece, themeOf(doc, page));
  const isSmall = Math.max(own.w, own.h) <= SMALL;
  const isTiny = isSmall && textArea(doc, usual, style).less !== undefined;
  const isAskew = squareTurn(page, piece) === undefined;
  // The corners of the box around a piece that stands askew are free floor.
  const inner = isAskew ? inflateRect(own, (Math.min(piece.w, piece.h) - Math.max(own.w, own.h)) / 2) : own;
  if (rectInside(name, inner) && !isTiny) return withinFigure(doc, page, piece, name, style);
  const around = near(own, all);
  const cost = costAt(doc, page, usual, around) + (rectsIntersect(name, own) ? COST.figure : 0);
  let best: Found = { block: undefined, cost };
  const figure = obstacleOf(doc, page, piece);
  // An upright text finds its own way round a piece that was turned, but for one that stands askew.
  const { w, h } = piece;
  const isRound = piece.beh?.upright && !isAskew;
  const box = isRound ? { x: 0, y: 0, w, h } : own;
  const shortest = Math.max(own.w, LINE, longestWord(piece, style));
  const longest = isSmall ? Number.MAX_SAFE_INTEGER : LONGEST;
  const isCrowded = isSmall && [...around.names.values()].filter(box => gapBetween(box, own) < CROWD).length > MANY;
  const narrow = isCrowded ? [Math.max(own.w, longestWord(piece, style))] : [];
  for (const length of [...narrow, shortest, ...(shortest < longest ? [longest] : [])]) {
    const size = textSize(doc, page, piece, length);
    for (const place of placesBeside(box, size)) {
      if (best.cost === 0) return best;
      const block = isRound
        ? { x: place.x / w, y: place.y / h, w: place.w / w, h: place.h / h }
        : piece.beh?.upright
          ? uprightBlock(doc, page, piece, centerOf(place), size)
          : blockAt(page, piece, centerOf(place), size);
      const said = { ...piece, textBlock: block };
      const cost = costAt(doc, page, said, around) + (isOn(figure, textOnPage(doc, page, said)!) ? COST.figure : 0);
      if (cost < best.cost) best = { block, cost };
    }
  }
  return best;
}

/** So often names make way for each other that change together. */
const ROUNDS = 3;

/** Names that are too long for their furniture stand beside it, where they cover the least, unless somebody moved them. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base, isGoingOn } = edit;
  if (isGoingOn || !before) return;
  const labels = labelled(before, base, changed).filter(shape => isFurniture(doc, shape) && isObstacle(base, shape));
  if (labels.length === 0) return;
  const now = edit.now();
  const touched = withMembers(now, changed);
  const others = [...changed].flatMap(id => now.shapes[id] ?? []);
  const moved = others.filter(shape => isObstacle(now, shape)).map(shape => shapeBounds(now, shape));
  // Where something has gone away, a name may come back.
  const left = [...changed].flatMap(id => {
    const was = before.shapes[id];
    return was && isObstacle(before, was) ? shapeBounds(before, was) : [];
  });
  const changedWalls = others.filter(isWall);
  const walls = changedWalls.flatMap(wall => bandsOf(doc, now, wall));
  const all = [...moved, ...left, ...changedWalls.map(wall => shapeBounds(now, wall))];
  if (all.length === 0) return;
  const part = inflateRect(all.reduce(unionRect), 2 * REACH);
  const pieces = labels.flatMap(({ id }) => {
    const piece = now.shapes[id]!;
    return rectsIntersect(shapeBounds(now, piece), part) ? piece : [];
  });
  if (pieces.length === 0) return;
  const around = surroundings(doc, now, part, pieces);
  const isConcerned = (piece: Shape) => {
    const { id } = piece;
    const name = around.names.get(id);
    if (!name) return false;
    const reach = inflateRect(shapeBounds(now, piece), BESIDE);
    if (touched.has(id) || left.some(box => rectsIntersect(box, reach))) return true;
    return moved.some(box => rectsIntersect(box, name)) || walls.some(band => isStruck(name, band));
  };
  const places = new Map<Shape, Found>();
  for (const piece of pieces) {
    if (isNameUnmoved(piece) && isConcerned(piece)) places.set(piece, { block: piece.textBlock, cost: Infinity });
  }
  const isMixed = ({ id }: Shape) => {
    const name = around.names.get(id);
    return name && [...around.names].some(([other, box]) => other !== id && rectsIntersect(box, name, AIR));
  };
  for (let round = 0; round < ROUNDS; round++) {
    for (const [piece, { cost }] of places) {
      if (cost === 0 && !isMixed(piece)) continue;
      const place = clearBlock(doc, now, piece, around);
      places.set(piece, place);
      around.names.set(piece.id, textOnPage(doc, now, { ...piece, textBlock: place.block! })!);
    }
  }
  for (const [piece, { block, ground }] of places) {
    const { id, textBlock } = piece;
    const grounded = onGround(piece, ground);
    if (grounded) {
      Object.assign(page.shapes[id]!, grounded);
      changed.add(id);
    }
    if (JSON.stringify(block) === JSON.stringify(textBlock)) continue;
    putName(page.shapes[id]!, block);
    changed.add(id);
  }
}, 'last');
