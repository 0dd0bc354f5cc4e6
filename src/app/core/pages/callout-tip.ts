import { outlineExit } from '../connectors/route/flow-route.ts';
import { apply, invertMatrix } from '../geometry/matrix.ts';
import { centerOf } from '../geometry/rect.ts';
import { localMatrix, shapeBounds, worldMatrix } from '../model/frame.ts';
import { dragPresetHandle } from '../presets/handle.ts';
import { PRESET_SHAPES } from '../presets/shapes.generated.ts';
import { adjustsOf, geomOf, shapeGeometry } from '../style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';

/** Callouts whose last handle is the tip that points at something. */
const POINTING = /^(wedge|cloud|accent|border).*Callout\d?$|^callout\d$/;

/** Where the tip of a callout is, a point of the page; nothing when it has none. */
export function tipOf(doc: Doc, page: Page, callout: Shape): Point | undefined {
  const geom = geomOf(doc, callout);
  if (geom.t !== 'preset' || !POINTING.test(geom.p)) return undefined;
  const tip = shapeGeometry(doc, callout).handles.at(-1);
  return tip && apply(worldMatrix(page, callout), tip.pos);
}

/** The adjust values with which the tip of a callout is at a point of its box; nothing when it has none. */
export function tippedAt(doc: Doc, callout: Shape, at: Point): Record<string, number> | undefined {
  const geom = geomOf(doc, callout);
  if (geom.t !== 'preset' || !POINTING.test(geom.p)) return undefined;
  const last = PRESET_SHAPES[geom.p]!.ah.length - 1;
  return dragPresetHandle(geom.p, callout.w, callout.h, adjustsOf(doc, callout), last, at);
}

/** The adjust values with which a callout on the page itself points at a shape; nothing when it has no tip. */
export function pointedAt(doc: Doc, page: Page, callout: Shape, target: Shape): Record<string, number> | undefined {
  if (!tipOf(doc, page, callout)) return undefined;
  const at = outlineExit(doc, page, target, centerOf(shapeBounds(page, target)), callout);
  return tippedAt(doc, callout, apply(invertMatrix(localMatrix(callout)), at));
}
