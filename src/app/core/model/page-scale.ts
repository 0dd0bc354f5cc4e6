import { inchesIn } from '../../lib/length-units.ts';
import type { Page, Point, Shape } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { vgeomCellUnit } from './vgeom-rows.ts';

export const isMetric = (unit: string | undefined): boolean => /^[mck]?m$/.test(unit ?? '');

/** Page length per drawing length, as a pure number. */
export function pageScaleFactor({ scale }: Pick<Page, 'scale'>): number {
  if (!scale?.page || !scale.drawing) return 1;
  return scale.page / (scale.drawing * inchesIn(scale.unit)) || 1;
}

/** The records of a shape that hold lengths. */
const WITH_LENGTHS = [
  'begin',
  'end',
  'route',
  'former',
  'conn',
  'oneD',
  'callout',
  'cont',
  'controls',
  'vgeom',
  'style',
] as const satisfies (keyof Shape)[];

/** The page with every length multiplied: a copy, or the page itself changed in place. */
export function scalePageLengths(page: Page, factor: number, inPlace = false): Page {
  if (factor === 1 || !(factor > 0) || !Number.isFinite(factor)) return page;
  const scaled = inPlace ? page : copyWithLengths(page);
  /** A point may be the begin of a line and of its route at once. */
  const done = new Set<object>();
  const scale = <T extends object>(record: T | undefined, ...keys: (keyof T)[]) => {
    if (!record || done.has(record)) return;
    done.add(record);
    for (const key of keys) {
      const length = record[key];
      if (typeof length === 'number') record[key] = (length * factor) as T[keyof T];
    }
  };
  const scalePoint = (p: Point | undefined) => scale(p, 'x', 'y');

  scale(scaled, 'w', 'h');
  scale(scaled.autoBase, 'x', 'y', 'w', 'h');
  scale(scaled.rg, 'fixedH', 'fixedV', 'minH', 'minV', 'originX', 'originY', 'zeroX', 'zeroY');
  for (const guide of scaled.guides) scale(guide, 'pos', 'py', 'pin');
  for (const shape of Object.values(scaled.shapes)) {
    scale(shape, 'x', 'y', 'w', 'h', 'arc');
    const { begin, end, route, former, conn, oneD } = shape;
    former?.route.forEach(scalePoint);
    for (const p of [begin, end, ...(route ?? []), ...(conn?.manual ?? []), conn?.textOffset, oneD?.b, oneD?.e]) {
      scalePoint(p);
    }
    scale(shape.callout, 'dx', 'dy');
    scale(shape.cont, 'headingSize', 'margin', 'listSpacing');
    scale(shape.style?.line, 'rounding');
    shape.controls?.forEach(scalePoint);
    for (const { t, v } of shape.vgeom?.flatMap(section => section.rows) ?? []) {
      scale(v, ...Object.keys(v).filter(column => vgeomCellUnit(t, column) === 'in'));
    }
  }
  return scaled;
}

/** A copy that shares only what holds no lengths. */
function copyWithLengths(page: Page): Page {
  const copy: Page = { ...page, shapes: {}, guides: deepCopy(page.guides) };
  if (page.autoBase) copy.autoBase = { ...page.autoBase };
  if (page.rg) copy.rg = { ...page.rg };
  for (const [id, shape] of Object.entries(page.shapes)) {
    const own: Shape = { ...shape };
    for (const key of WITH_LENGTHS) if (shape[key]) Object.assign(own, { [key]: deepCopy(shape[key]) });
    copy.shapes[id] = own;
  }
  return copy;
}
