import { drawnPaths } from '../cells/vgeom.ts';
import { isEqual } from '../equal.ts';
import { isSameMaster } from '../model/keep-master.ts';
import { effectiveStyle } from '../style/effective.ts';
import { geomOf } from '../style/geometry.ts';
import { themeOf } from '../theme/resolve.ts';
import type { Doc, FullStyle, Master, Page, PathSpec, Shape } from '../types/index.ts';
import { deepCopy, original, plain } from '../update.ts';
import { merged, withValues } from './merged.ts';

/** A shape's look as it was with its old master. */
export function lookWith(doc: Doc, page: Page, old: Master | undefined, shape: Shape): FullStyle {
  const now = plain(doc);
  const isOld = old !== undefined && isSameMaster(shape.master ?? '', old.id);
  const masters = isOld ? { ...now.masters, [old.id]: plain(old) } : now.masters;
  return effectiveStyle({ ...now, masters }, isOld ? { ...shape, master: old.id } : shape, themeOf(now, plain(page)));
}

/** What tells the outlines of a draft document's shapes: a record of all that it holds now would take long for each of them. */
export const withMasters = (doc: Doc, others?: Doc['masters']): Doc => ({
  ...original(doc),
  masters: { ...plain(doc.masters), ...others },
});

/** A line that got a color or a weight also says its dashes. Nobody has chosen them when they are those of the master. */
function withoutGivenDashes(doc: Doc, page: Page, old: Master | undefined, shape: Shape): Shape {
  const { pattern, ...line } = shape.style?.line ?? {};
  if (pattern === undefined) return shape;
  const free = { ...shape, style: { ...shape.style, line } };
  return lookWith(doc, page, old, free).line.pattern === pattern ? free : shape;
}

/**
 * Formulas that show and hide parts of an outline make it the shape's own. It isn't, when it is the one that the master
 * gave: the formulas do the same to the next one.
 */
function withoutShownOutline(doc: Doc, old: Master | undefined, shape: Shape, given: Shape['geom']): Shape {
  const { geom: own, ...bare } = shape;
  const shows = own?.t === 'path' && Object.keys(shape.fx ?? {}).some(name => /^geometry\d+\.no/i.test(name));
  if (!shows) return shape;
  const before = old && isSameMaster(shape.master ?? '', old.id) ? withMasters(doc, { [old.id]: plain(old) }) : doc;
  const free: Shape = { ...bare, ...(given && { geom: given }) };
  const geom = geomOf(before, free);
  const paths = geom.t === 'path' ? geom.paths : drawnPaths(before, free);
  const segs = (all: readonly PathSpec[]) => all.map(path => path.segs);
  return isEqual(segs(own.paths), segs(paths), 1e-6) ? free : shape;
}

/** What a master gave a shape, and what it gives now. */
interface Given {
  /** The master that gave it. */
  old: Master | undefined;
  from: Shape | undefined;
  to: Shape;
  /** Fields that stay as they are. */
  left: ReadonlySet<string>;
  /** The shape doesn't get another master: all values of its data stay. */
  isSameKind: boolean;
}

/** Gives a shape of a draft page all that its master gives now, but for what was changed on the shape itself. */
export function followMaster(doc: Doc, page: Page, target: Shape, { old, from, to, left, isSameKind }: Given): void {
  const isGiven = from?.style?.line?.pattern !== undefined;
  const now = withoutShownOutline(doc, old, plain(target), from?.geom);
  const mine = isGiven ? now : withoutGivenDashes(doc, page, old, now);
  for (const key of new Set([...Object.keys(plain(target)), ...Object.keys(to)]) as Set<keyof Shape>) {
    if (left.has(key)) continue;
    const isTyped = key === 'text' && mine.ownText;
    const next = isTyped ? mine.text : merged(mine[key], from?.[key], to[key]);
    const value = key === 'data' && isSameKind ? withValues(next as Shape['data'], mine.data, from?.data) : next;
    if (value === undefined) delete target[key];
    else if (!isEqual(value, plain(target)[key])) Object.assign(target, { [key]: deepCopy(value) });
  }
}
