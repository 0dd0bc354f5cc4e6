import { apply } from '../../core/geometry/matrix.ts';
import { clamp, inflateRect, pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { controlPlace } from '../../core/model/control-place.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { intoBox, worldMatrix } from '../../core/model/frame.ts';
import { controlRules } from '../../core/registries/canvas.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { writingRules } from '../../core/registries/rules.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { busGluePoint, isNetBus, plainShapeAt } from './bus.ts';

const buses = shapesOfKind(shape => isNetBus(shape) && Boolean(shape.controls?.some(({ glue }) => glue)));

/** Where the taps of a bus lie that don't reach the shapes that they are glued to, by their number. */
function strayTaps(doc: Doc, page: Page, { id, controls = [] }: Shape, changed: ReadonlySet<string>) {
  const bus = page.shapes[id]!;
  return controls.flatMap(({ glue }, i) => {
    const target = glue && page.shapes[glue.shape];
    if (!target || !(changed.has(id) || changed.has(target.id))) return [];
    const to = busGluePoint(doc, page, bus, target);
    const { x, y } = bus.controls![i]!;
    return pointDistance({ x, y }, to) > 1e-9 ? { i, to } : [];
  });
}

/** Taps of network buses and rings stay at the shapes that they lead to. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  const isConcerned = ({ id, controls = [] }: Shape) =>
    changed.has(id) || controls.some(({ glue }) => glue && changed.has(glue.shape));
  const concerned = buses(before, base, changed).filter(isConcerned);
  if (concerned.length === 0) return;
  const now = edit.now();
  for (const bus of concerned) {
    for (const { i, to } of strayTaps(doc, now, bus, changed)) {
      Object.assign(page.shapes[bus.id]!.controls![i]!, to);
      changed.add(bus.id);
    }
  }
});

/** A tap that is dragged leads to the shape under the pointer. */
controlRules.push((doc, page, bus, p) => {
  if (!isNetBus(bus)) return undefined;
  const target = plainShapeAt(page, p, bus);
  if (!target) return controlPlace(bus, intoBox(page, bus, p));
  return { ...busGluePoint(doc, page, bus, target), glue: { shape: target.id } };
});

/** Inches that a connector keeps from the taps at its own shapes: on one, it would be joined to the bus. */
const BESIDE = 0.05;

const busesOn = idsOfKind(isNetBus);

writingRules.push((page, { conn }) => {
  const ends = [conn?.begin?.shape, conn?.end?.shape];
  return busesOn(page).flatMap(id => {
    const bus = page.shapes[id]!;
    if (ends.includes(id)) return [];
    return (bus.controls ?? []).flatMap(control => {
      if (!control.glue || !ends.includes(control.glue.shape)) return [];
      const M = worldMatrix(page, bus);
      const at = controlPlace(bus, control);
      const from = { x: clamp(at.x, 0, bus.w), y: bus.h / 2 };
      return inflateRect(pointsBounds([apply(M, at), apply(M, from)]), BESIDE);
    });
  });
});
