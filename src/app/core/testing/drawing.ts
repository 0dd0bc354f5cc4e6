import { newDoc } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import { propagateEdits } from '../recalc/recalc.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../types/index.ts';

type Make = (id: string, page: Page) => Shape;

/** A rectangle with its pin at (x, y); `more` sets any field, a text in `text` included. */
export function box(x: number, y: number, w = 1, h = 0.75, more: Partial<Shape> | string = {}): Make {
  const fields = typeof more === 'string' ? { text: textOf(more) } : more;
  return id => ({ id, kind: 'shape', name: id, x, y, w, h, geom: { t: 'preset', p: 'rect' }, ...fields });
}

/** A group of shapes named before it; their places are in the group's box already. */
export function group(x: number, y: number, w: number, h: number, children: string[], more: Partial<Shape> = {}): Make {
  return (id, page) => {
    for (const child of children) page.shapes[child]!.parent = id;
    page.root = page.root.filter(other => !children.includes(other));
    return { id, kind: 'group', name: id, x, y, w, h, children, ...more };
  };
}

type End = string | readonly [number, number] | ConnEnd;

/** A connector between shapes (by id or glue record) or points; between two points a plain line. */
export function line(from: End, to: End, more: Partial<Shape> = {}): Make {
  const isPoint = (end: End): end is readonly [number, number] => Array.isArray(end);
  return (id, page) => {
    const glue = (end: End) => (isPoint(end) ? undefined : typeof end === 'string' ? { shape: end } : end);
    const place = (end: End): Point => {
      if (isPoint(end)) return { x: end[0], y: end[1] };
      const { x, y } = page.shapes[glue(end)!.shape]!;
      return { x, y };
    };
    const [begin, end] = [place(from), place(to)];
    const dynamic = !isPoint(from) || !isPoint(to);
    const [b, e] = [glue(from), glue(to)];
    return {
      id,
      kind: 'line',
      name: id,
      x: Math.min(begin.x, end.x),
      y: Math.min(begin.y, end.y),
      w: Math.abs(end.x - begin.x),
      h: Math.abs(end.y - begin.y),
      begin,
      end,
      route: [begin, end],
      ...more,
      conn: {
        route: dynamic ? 'rightAngle' : 'straight',
        dynamic,
        jumps: true,
        textPos: 0.5,
        ...(b && { begin: b }),
        ...(e && { end: e }),
        ...more.conn,
      },
    };
  };
}

/** A document of one page whose shapes have the keys as ids, back to front, connectors routed. */
export function drawing(shapes: Record<string, Make>, page: Partial<Page> = {}): Doc {
  const doc = newDoc();
  const first = doc.pages[0]!;
  Object.assign(first, page);
  for (const [id, make] of Object.entries(shapes)) {
    first.root.push(id);
    first.shapes[id] = make(id, first);
  }
  doc.nextId = 1000;
  propagateEdits(doc, undefined, first, { changed: new Set(Object.keys(first.shapes)), deleted: new Set() });
  return doc;
}
