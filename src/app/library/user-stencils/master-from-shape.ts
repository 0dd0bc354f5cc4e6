/*
 * Turns a shape of the open document into a reusable master. Each property is taken from the shape
 * where it has one, then from the master that it was made from, and the result is detached from
 * both.
 */
import { drawnPaths } from '../../core/cells/vgeom.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Master, Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { masterParts } from './master-parts.ts';

/** A master that looks like a shape of the current document; it keeps the shape's data fields without their values. */
export function masterFromShape(page: Page, shape: Shape, name?: string): Master {
  const { doc } = store;
  const old = masterOf(doc, shape);
  const isLine = shape.kind === 'line';
  const parts = shape.kind === 'group' ? masterParts(doc, page, shape) : [];
  // Blanks the values on copies, so the shape keeps its own. A shape without data takes over the
  // old master's fields as they are.
  const data = shape.data?.map(field => ({ ...field, value: '' })) ?? old?.data;
  // Without a given name, a trailing number is cut off, so "Box.12" becomes "Box". A width or
  // height of zero, as a level line can have, becomes 1.
  const master: Master = {
    id: newId('um'),
    name: name || shape.name.replace(/\.\d+$/, '') || old?.name || 'Master',
    kind: isLine ? 'line' : 'shape',
    w: shape.w || 1,
    h: shape.h || 1,
    geom: shape.geom ?? old?.geom ?? (parts.length ? { t: 'none' } : { t: 'path', paths: drawnPaths(doc, shape) }),
    adj: shape.adj ?? old?.adj,
    style: shape.style ?? old?.style,
    quick: shape.quick ?? old?.quick,
    conns: shape.conns ?? old?.conns,
    beh: shape.beh ?? old?.beh,
    text: plainTextOf(shape) || old?.text,
    data,
    textRect: old?.textRect,
    ...(shape.conn && { conn: { route: shape.conn.route, dynamic: shape.conn.dynamic } }),
    ...(isLine && { begin: { x: 0, y: 0 }, end: { x: 1, y: 0 } }),
    ...(parts.length > 0 && { sub: parts }),
  };
  // Up to here the master shares nested objects with the shape and the old master; the copy keeps
  // later edits apart.
  return deepCopy(master);
}
