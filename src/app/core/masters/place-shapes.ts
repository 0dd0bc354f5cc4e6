import { emptyPage, pageDoc } from '../model/empty-page.ts';
import { mapLinePoints, shift } from '../model/line-points.ts';
import { descendants } from '../model/tree.ts';
import { copyRecords } from '../pages/copy.ts';
import { resizeShape, scaleShape } from '../pages/size.ts';
import { soundDoc } from '../records/sound.ts';
import type { Container, Doc, Master, Page, Point, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

/** What a shape takes over from its master as its own; all else it inherits for as long as it names the master. */
export const GIVEN = ['data', 'sol', 'beh', 'fx', 'user', 'cells', 'events', 'actions', 'controls'] as const;

/** What a master gives to a new shape. The records are those of the master: copy them. */
export function givenBy(master: Master): Partial<Shape> {
  const given: Partial<Shape> = {};
  for (const key of GIVEN) if (master[key]) Object.assign(given, { [key]: master[key] });
  if (master.cont) given.cont = { ...(master.cont as Container), members: [] };
  return given;
}

const pages = new WeakMap<Master, Page>();

/** The shapes of a master on a page of their own. Masters come from files: what is unsound in them is left out. */
export function pageOfMaster(given: Master): Page {
  const master = plain(given);
  const known = pages.get(master);
  if (known) return known;
  const [first, ...members] = master.shapes!;
  const page = emptyPage();
  for (const shape of [{ ...first!, ...givenBy(master), name: '' }, ...members]) page.shapes[shape.id] = shape;
  page.root = [first!.id];
  const sound = soundDoc(pageDoc(page)).pages[0]!;
  pages.set(master, sound);
  return sound;
}

/**
 * Puts the shapes of a master onto a draft page, the first one with its middle at a point. It stands in no group and not
 * on the page's list either. `ids` are for the first of them, at least for one.
 */
export function placeShapes(
  doc: Doc,
  page: Page,
  master: Master,
  ids: readonly [string, ...string[]],
  at: Point,
  w: number,
  h: number,
): Shape {
  const source = pageOfMaster(master);
  const [root] = source.root as [string];
  const known = [root, ...descendants(source, root)].slice(0, ids.length);
  copyRecords(doc, source, page, source.root, new Map(known.map((id, i) => [id, ids[i]!])));
  const shape = page.shapes[ids[0]]!;
  const fx = w / (master.w || 1);
  const fy = h / (master.h || 1);
  if (shape.kind === 'line') {
    if (fx !== 1 || fy !== 1) scaleShape(page, shape, fx, fy);
    const [dx, dy] = [at.x - shape.x - shape.w / 2, at.y - shape.y - shape.h / 2];
    mapLinePoints(shape, shift(dx, dy));
    shape.x += dx;
    shape.y += dy;
  } else {
    if (fx !== 1 || fy !== 1) resizeShape(page, shape, w, h);
    shape.x = at.x;
    shape.y = at.y;
  }
  return shape;
}
