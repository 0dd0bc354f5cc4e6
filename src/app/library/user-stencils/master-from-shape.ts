import { scaleMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { masterOf, shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Geom, Master, Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { newId } from '../../lib/ids.ts';
import { masterParts } from './master-parts.ts';

/** A master that looks like a shape of the current document; it keeps the shape's data fields without their values. */
export function masterFromShape(page: Page, shape: Shape, name?: string): Master {
  const { doc } = store;
  const old = masterOf(doc, shape);
  const w = shape.w || 1;
  const h = shape.h || 1;
  const isLine = shape.kind === 'line';
  const parts = shape.kind === 'group' ? masterParts(doc, page, shape) : [];
  const data = shape.data?.map(field => ({ ...field, value: '' })) ?? old?.data;
  const master: Master = {
    id: newId('um'),
    name: name || shape.name.replace(/\.\d+$/, '') || old?.name || 'Master',
    kind: isLine ? 'line' : 'shape',
    w,
    h,
    geom: shape.geom ?? old?.geom ?? (parts.length ? { t: 'none' } : drawnGeom(doc, shape, w, h)),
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
  return deepCopy(master);
}

/** The outline as it is drawn, in fractions of the box. */
function drawnGeom(doc: Doc, shape: Shape, w: number, h: number): Geom {
  const M = scaleMatrix(1 / w, 1 / h);
  const paths = shapeGeometry(doc, shape).paths.map(({ segs, fill, stroke, tone }) => ({
    segs: transformSegs(segs, M),
    fill,
    stroke,
    tone,
  }));
  return { t: 'path', paths };
}
