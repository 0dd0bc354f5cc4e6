import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { isNode } from '../../core/layout/is-node.ts';
import { indexOf } from '../../core/model/page-index.ts';
import { descendants } from '../../core/model/tree.ts';
import { ownLayouts } from '../../core/registries/own-layouts.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { connectorsAt } from './connector-at.ts';
import { legAt } from './onto-connector.ts';

/** Canvas pixels from a connector to the middle of what is dragged onto it, and the part of a small shape that these may be. */
const REACH = 12;
const PART = 1 / 6;

/** A connector that takes a dragged shape in, and the place of that shape's pin on it. */
export interface LineToEnter {
  line: Shape;
  at: Point;
}

/**
 * Whether a shape can be a step or a part in a line, as those from stencils are: texts only lie on lines, and charts that
 * arrange themselves have their own ways to take somebody in.
 */
const isStep = (shape: Shape): boolean =>
  shape.master !== undefined &&
  !shape.cont &&
  !shape.beh?.isTextBox &&
  isNode(shape) &&
  !ownLayouts.some(({ has }) => has(shape));

/**
 * The connector into which a shape of a plain page is put when it is dragged to a place: one that it didn't lie on before.
 * What has lines of its own keeps these, and only a copy of it goes into others.
 */
export function lineToEnter(page: Page, shape: Shape, to: Point, isCopy: boolean): LineToEnter | undefined {
  if (store.settings.splitConnectors === false || !isStep(shape)) return undefined;
  if (!isCopy && indexOf(page).linesOf([shape.id, ...descendants(page, shape.id)]).length > 0) return undefined;
  const reach = Math.min(REACH / ppi(), PART * Math.min(shape.w, shape.h));
  const [id] = connectorsAt(page, to, reach);
  const line = page.shapes[id ?? ''];
  if (!line || connectorsAt(page, shape, reach).includes(line.id)) return undefined;
  return { line, at: projectOnSegment(to, ...legAt(page, line, to)).p };
}
