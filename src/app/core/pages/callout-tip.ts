import { apply, invertMatrix } from '../geometry/matrix.ts';
import { centerOf } from '../geometry/rect.ts';
import { localMatrix, shapeBounds } from '../model/frame.ts';
import { dragPresetHandle } from '../presets/handle.ts';
import { PRESET_SHAPES } from '../presets/shapes.generated.ts';
import { outlineExit } from '../routing/flow-route.ts';
import { adjustsOf, geomOf } from '../style/geometry.ts';
import type { Doc, Page, Shape } from '../types/index.ts';

/** Callouts whose last handle is the tip that points at something. */
const POINTING = /^(wedge|cloud|accent|border).*Callout\d?$|^callout\d$/;

/** The adjust values with which a callout on the page itself points at a shape; nothing when it has no tip. */
export function pointedAt(doc: Doc, page: Page, callout: Shape, target: Shape): Record<string, number> | undefined {
  const geom = geomOf(doc, callout);
  if (geom.t !== 'preset' || !POINTING.test(geom.p)) return undefined;
  const { w, h } = callout;
  const last = PRESET_SHAPES[geom.p]!.ah.length - 1;
  const at = outlineExit(doc, page, target, centerOf(shapeBounds(page, target)), callout);
  return dragPresetHandle(geom.p, w, h, adjustsOf(doc, callout), last, apply(invertMatrix(localMatrix(callout)), at));
}
