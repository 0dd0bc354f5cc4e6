import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { routeConnector } from '../../core/connectors/route/route.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { boundsOfIds } from '../../core/model/bounds.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Master, Page, QuickStyle, RouteStyle, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';

export interface AddOptions {
  w?: number;
  h?: number;
  /** Points of its letters. */
  size?: number;
  quick?: QuickStyle;
  /** Values of shape data fields by key; only fields that the master has. */
  data?: Record<string, string>;
}

export interface ConnectOptions {
  /** The connector's master, "conn.dynamic" when absent. */
  master?: string;
  route?: RouteStyle;
  /** Connection points of the two shapes; glue to the whole shape when absent. */
  aPoint?: number;
  bPoint?: number;
}

const requiredMaster = (id: string): Master => {
  const master = builtinMaster(id);
  if (!master) throw new Error(`Unknown master ${id}`);
  return master;
};

/** Adds shapes to the first page of a new drawing. Places are page inches of the pin. Each method gives the shape. */
export class StarterBuilder {
  readonly doc: Doc;
  readonly page: Page;

  constructor(doc: Doc) {
    this.doc = doc;
    this.page = doc.pages[0]!;
  }

  /** Places a master. Without a text the shape has the master's, with an empty one none. */
  add(masterId: string, x: number, y: number, text?: string, { w, h, size, quick, data = {} }: AddOptions = {}): Shape {
    const shape = placeMaster(this.doc, this.page, requiredMaster(masterId), x, y, {
      ...(w !== undefined && { w }),
      ...(h !== undefined && { h }),
      ...(text !== undefined && { text }),
    });
    if (size) shape.style = { ...shape.style, char: { ...shape.style?.char, size } };
    if (quick) shape.quick = { ...quick };
    for (const field of shape.data ?? []) field.value = data[field.key] ?? field.value;
    return shape;
  }

  /** Joins two shapes with a connector that is glued to both. */
  connect(from: Shape, to: Shape, label = '', options: ConnectOptions = {}): Shape {
    const master = requiredMaster(options.master ?? 'conn.dynamic');
    const line = placeMaster(this.doc, this.page, master, 0, 0, label ? { text: label } : {});
    const { aPoint, bPoint } = options;
    line.conn = {
      ...line.conn!,
      ...(options.route && { route: options.route }),
      dynamic: true,
      begin: { shape: from.id, ...(aPoint !== undefined && { point: aPoint }) },
      end: { shape: to.id, ...(bPoint !== undefined && { point: bPoint }) },
    };
    return Object.assign(line, routeConnector(this.doc, this.page, line));
  }

  /** A yellow note that teaches something about the editor. */
  tip(x: number, y: number, text: string, width = 2.6): Shape {
    const note = `Tip: ${text}`;
    const lines = Math.max(1, Math.ceil((note.length * 0.068) / Math.max(0.8, width - 0.2)));
    const shape = this.add('text.note', x, y, note, { w: width, h: rounded(0.22 + 0.165 * lines, 3) });
    shape.name = 'Tip';
    shape.style = {
      ...shape.style,
      fill: { type: 'solid', color: '#fff4c2' },
      line: { color: '#d9c36a', weight: 0.75 },
      char: { ...shape.style?.char, size: 9, color: '#5c4a00' },
      para: { ...shape.style?.para, align: 'left' },
      block: { ...shape.style?.block, vAlign: 'middle', marginL: 6, marginR: 6, marginT: 4, marginB: 4 },
    };
    delete shape.quick;
    return shape;
  }

  text(x: number, y: number, text: string, size = 12, width = 3, bold = false): Shape {
    const shape = this.add('text.box', x, y, text, { w: width, h: size / 40 + 0.2 });
    shape.style = { ...shape.style, char: { ...shape.style?.char, size, bold } };
    return shape;
  }

  /** Moves all that is there into the middle of the page, by eighths of an inch. */
  center(): void {
    const { root, w, h } = this.page;
    const bounds = boundsOfIds(plain(this.page), root);
    if (!bounds) return;
    const { x, y } = centerOf(bounds);
    moveShapes(this.page, root, Math.round(8 * (w / 2 - x)) / 8, Math.round(8 * (h / 2 - y)) / 8);
  }
}
