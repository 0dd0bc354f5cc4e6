import { sheetName } from '../cells/sheet.ts';
import type { Doc, Master, MasterPart, Page, Point, RichText, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { activeLayers } from './active-layers.ts';
import { emptyText, textOf } from './rich-text.ts';
import { uniqueShapeName } from './shape-name.ts';

/** The next free shape id of a draft document. */
export function nextShapeId(doc: Doc): string {
  return `s${doc.nextId++}`;
}

export interface PlaceOptions {
  w?: number;
  h?: number;
  /** In place of the master's text; an empty one leaves the shape without text. */
  text?: string;
  /** The group that the shape will belong to; the caller adds the id to its children. */
  parent?: string;
}

/** What a shape takes over from its master as its own; all else it inherits for as long as it names the master. */
const COPIED = ['data', 'sol', 'beh', 'fx', 'user', 'cells', 'events', 'actions', 'controls'] as const;

/** Makes a shape from a master on a draft page, its pin at (x, y). */
export function placeMaster(
  doc: Doc,
  page: Page,
  master: Master,
  x: number,
  y: number,
  options: PlaceOptions = {},
): Shape {
  if (!Object.hasOwn(doc.masters, master.id)) doc.masters[master.id] = deepCopy(master);
  const id = nextShapeId(doc);
  const w = options.w ?? master.w;
  const h = options.h ?? master.h;
  const name = uniqueShapeName(page, master.name, id);
  const shape: Shape = { id, kind: master.kind, name, master: master.id, x, y, w, h };
  if (master.kind === 'line') Object.assign(shape, lineOf(master, x, y, w, h));
  else if (master.sub) {
    shape.kind = 'group';
    shape.children = placeParts(doc, page, shape, master.sub);
  }

  const text = options.text ?? (master.text || undefined);
  if (text !== undefined) shape.text = textOf(text);
  if (master.sol?.boldFirst) for (const run of shape.text?.paras[0]?.runs ?? []) run.s = { ...run.s, bold: true };

  for (const key of COPIED) if (master[key]) Object.assign(shape, { [key]: deepCopy(master[key]) });
  if (master.cont) shape.cont = { ...deepCopy(master.cont), members: [] };
  if (options.parent) shape.parent = options.parent;
  return store(page, shape);
}

/** Puts a new shape on a draft page: on top, when it is in no group, and on the active layers. */
function store(page: Page, shape: Shape): Shape {
  const layers = activeLayers(page);
  if (layers.length) shape.layers = layers;
  page.shapes[shape.id] = shape;
  if (!shape.parent) page.root.push(shape.id);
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
  texts: (RichText | undefined)[] = [],
): string[] {
  return parts.map((part, i) => {
    const id = nextShapeId(doc);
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
    const text = texts[i] ?? (part.text ? textOf(part.text) : undefined);
    if (text) member.text = text;
    for (const key of ['style', 'quick', 'beh', 'adj', 'angle'] as const) {
      if (part[key] !== undefined) Object.assign(member, { [key]: deepCopy(part[key]) });
    }
    page.shapes[id] = member;
    return id;
  });
}

function removeBelow(page: Page, shape: Shape): void {
  for (const id of shape.children ?? []) {
    const child = page.shapes[id];
    if (!child) continue;
    delete page.shapes[id];
    removeBelow(page, child);
  }
}

/** Makes the members of a group again from the master's parts; as many members as before keep their texts. */
export function rebuildGroupInstance(doc: Doc, page: Page, shape: Shape, master: Master): void {
  const texts = (shape.children ?? []).map(id => deepCopy(page.shapes[id]?.text));
  removeBelow(page, shape);
  if (master.sub) {
    shape.kind = 'group';
    shape.children = placeParts(doc, page, shape, master.sub, texts.length === master.sub.length ? texts : []);
  } else if (shape.kind === 'group') {
    shape.kind = 'shape';
    delete shape.children;
  }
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
  return store(page, shape);
}
