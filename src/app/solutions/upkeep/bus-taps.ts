import { pointDistance } from '../../core/geometry/rect.ts';
import { controlPlace } from '../../core/model/control-place.ts';
import { intoBox } from '../../core/model/frame.ts';
import { controlRules } from '../../core/registries/canvas.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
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
