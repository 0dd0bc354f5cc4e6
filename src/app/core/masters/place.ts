import { builtinMaster } from '../catalogue/catalogue.ts';
import { activeLayers } from '../model/active-layers.ts';
import { keepMaster } from '../model/keep-master.ts';
import { emptyText, textOf } from '../model/rich-text.ts';
import { nextShapeId } from '../model/shape-id.ts';
import { uniqueShapeName } from '../model/shape-name.ts';
import { sheetName } from '../model/sheet.ts';
import { descendants } from '../model/tree.ts';
import { leaveUnthemed } from '../model/unthemed.ts';
import type { Doc, Master, MasterPart, Page, Point, RichText, Shape } from '../types/index.ts';
import { deepCopy, plain } from '../update.ts';
import { partNames } from './parts.ts';
import { givenBy, placeShapes } from './place-shapes.ts';
import { scaleStalls, thickenWalls } from './real-lengths.ts';
import { sizeOnPage } from './size-on-page.ts';

export interface PlaceOptions {
  w?: number;
  h?: number;
  /** In place of the master's text; an empty one leaves the shape without text. */
  text?: string;
  /** The group that the shape will belong to; the caller adds the id to its children. */
  parent?: string;
}

/** Makes a shape from a master on a draft page, its pin at (x, y). */
export function placeMaster(
  doc: Doc,
  page: Page,
  given: Master,
  x: number,
  y: number,
  options: PlaceOptions = {},
): Shape {
  const kept = keepMaster(doc, given);
  // The parts of a stencil's master may have other names in the drawing.
  const own = builtinMaster(kept) ? undefined : plain(doc).masters[kept];
  const master = own ?? (kept === given.id ? given : { ...given, id: kept });
  const id = nextShapeId(doc);
  const size = sizeOnPage(master, page);
  const { w = size.w, h = size.h } = options;
  const name = uniqueShapeName(page, master.name, id);
  const shape = newInstance(doc, page, master, id, { x, y }, w, h);
  shape.name = name;
  if (options.text !== undefined) shape.text = textOfMaster(master, options.text);
  if (options.parent) shape.parent = options.parent;
  return store(doc, page, shape);
}

/** The shape that a master makes, with its members on the page but not itself. `ids` are for the first of the members. */
export function newInstance(
  doc: Doc,
  page: Page,
  master: Master,
  id: string,
  at: Point,
  w: number,
  h: number,
  ids: readonly string[] = [],
): Shape {
  let shape: Shape;
  if (master.shapes?.length) {
    shape = placeShapes(doc, page, master, [id, ...ids], at, w, h);
    shape.master = master.id;
  } else {
    shape = { id, kind: master.kind, name: master.name, master: master.id, ...at, w, h, ...deepCopy(givenBy(master)) };
    thickenWalls(shape, page);
    scaleStalls(shape, sizeOnPage(master, page).w / master.w);
    if (master.kind === 'line') Object.assign(shape, lineOf(master, at.x, at.y, w, h));
    else if (master.sub) {
      shape.kind = 'group';
      shape.children = placeParts(doc, page, shape, master.sub, ids);
    }
  }
  if (!shape.text && master.text) shape.text = textOfMaster(master, master.text);
  if (shape.children) {
    const parts = partNames(master);
    page.shapes[id] = shape;
    for (const [i, member] of descendants(page, id).entries()) page.shapes[member]!.part = parts[i]!;
    delete page.shapes[id];
  }
  return shape;
}

function textOfMaster({ sol }: Master, text: string): RichText {
  const made = textOf(text);
  if (sol?.boldFirst) for (const run of made.paras[0]!.runs) run.s = { ...run.s, bold: true };
  return made;
}

/** Puts a new shape on a draft page: on top, when it is in no group, and on the active layers. */
function store(doc: Doc, page: Page, shape: Shape): Shape {
  const layers = activeLayers(page);
  if (layers.length) shape.layers = layers;
  page.shapes[shape.id] = shape;
  if (!shape.parent) page.root.push(shape.id);
  leaveUnthemed(doc, page, shape.id);
  return shape;
}

/** What a new line has of its own; the pin is the middle of its width. */
function lineOf(master: Master, x: number, y: number, w: number, h: number): Partial<Shape> {
  const at = (p: Point, height: number): Point => ({ x: x - w / 2 + p.x * w, y: y + p.y * height });
  const begin = at(master.begin ?? { x: 0, y: 0 }, h);
  const end = at(master.end ?? { x: 1, y: 0 }, h);
  const { route = 'rightAngle', dynamic = true, textPos = 0.5, textOffset, poly } = master.conn ?? {};
  const bends = master.route?.map(p => at(p, master.h || 1)) ?? [];
  return {
    x: begin.x,
    y: begin.y,
    h: 0,
    begin,
    end,
    route: [{ ...begin }, ...bends, { ...end }],
    conn: {
      route,
      dynamic,
      jumps: true,
      textPos,
      ...(textOffset && { textOffset: { ...textOffset } }),
      ...(poly && { poly }),
    },
    ...(master.arc && { arc: master.arc }),
  };
}

/** Makes the members of a group from the parts of its master; gives their ids. */
function placeParts(
  doc: Doc,
  page: Page,
  group: Shape,
  parts: readonly MasterPart[],
  ids: readonly string[],
): string[] {
  return parts.map((part, i) => {
    const id = ids[i] ?? nextShapeId(doc);
    const member: Shape = {
      id,
      kind: 'shape',
      name: sheetName({ id }),
      parent: group.id,
      x: part.x * group.w,
      y: part.y * group.h,
      w: part.w * group.w,
      h: part.h * group.h,
      geom: deepCopy(part.geom),
    };
    if (part.text) member.text = textOf(part.text);
    for (const key of ['style', 'quick', 'beh', 'adj', 'angle', 'textBlock'] as const) {
      if (part[key] !== undefined) Object.assign(member, { [key]: deepCopy(part[key]) });
    }
    page.shapes[id] = member;
    return id;
  });
}

const BASIC_NAMES = { rect: 'Rectangle', ellipse: 'Ellipse', text: 'Sheet' };

/** A rectangle, an ellipse or a text box on a draft page, its pin at (x, y). */
export function placeBasic(
  doc: Doc,
  page: Page,
  kind: 'rect' | 'ellipse' | 'text',
  x: number,
  y: number,
  w: number,
  h: number,
): Shape {
  const id = nextShapeId(doc);
  const shape: Shape = {
    id,
    kind: 'shape',
    name: uniqueShapeName(page, BASIC_NAMES[kind], id),
    x,
    y,
    w,
    h,
    geom: { t: 'preset', p: kind === 'ellipse' ? 'ellipse' : 'rect' },
  };
  if (kind === 'text') {
    shape.style = { fill: { type: 'none' }, line: { pattern: 0 }, char: { color: '@dk1' } };
    shape.beh = { isTextBox: true, textAutoHeight: true };
    shape.text = emptyText();
  }
  return store(doc, page, shape);
}
