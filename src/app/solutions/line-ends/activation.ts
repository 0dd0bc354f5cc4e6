import { pointInRect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { dependentRules, slideRules } from '../../core/registries/rules.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Shape } from '../../core/types/index.ts';

const LIFELINES = new Set(['uml.seq.lifeline', 'uml.seq.actor', 'uml.lifeline']);
const ACTIVATIONS = new Set(['uml.seq.activation', 'uml.activation']);

export const isLifeline = ({ master = '' }: Pick<Shape, 'master'>): boolean => LIFELINES.has(master);
export const isActivation = ({ master = '' }: Pick<Shape, 'master'>): boolean => ACTIVATIONS.has(master);

/** What says something of the lifeline alone that it stands on. */
const PARTS = new Set([...ACTIVATIONS, 'uml.seq.self', 'uml.seq.destroy']);

dependentRules.push(({ shapes }, shape) =>
  isLifeline(shape) ? (shape.cont?.members ?? []).filter(id => PARTS.has(shapes[id]?.master ?? '')) : [],
);

/** How far beside a lifeline an activation may be dropped, in inches. */
const BESIDE = 0.3;

const lifelines = idsOfKind(isLifeline);

/** An activation that is dragged up or down stays on its line, whatever else is near. */
slideRules.push((page, shape) => {
  const isOnLine = (id: string) => Math.abs(page.shapes[id]!.x - shape.x) < 1e-6;
  const holds = (id: string) => page.shapes[id]!.cont?.members.includes(shape.id);
  return isActivation(shape) && lifelines(page).some(id => holds(id) && isOnLine(id))
    ? { away: 'x', least: BESIDE }
    : undefined;
});

/** Puts an activation that was dropped at a lifeline onto its line, below its head. */
export function snapActivation(id: string): void {
  const now = store.docPage;
  const bar = now.shapes[id]!;
  const lifeline = Object.values(now.shapes).find(shape => {
    if (!isLifeline(shape) || !takesPart(now, shape)) return false;
    const { x, y, w, h } = shapeBounds(now, shape);
    return pointInRect({ x: x - BESIDE, y, w: w + 2 * BESIDE, h }, bar);
  });
  if (!lifeline) return;
  const { x, y, h, cont } = lifeline;
  const { text } = shapeGeometry(store.doc, lifeline);
  // The name of an actor stands below its figure.
  const head = Math.max(Math.min(0.5, 0.1 * h), lifeline.master === 'uml.seq.actor' ? text.b : 0);
  const highest = y - h / 2 + head + bar.h / 2;
  store.exec(
    'Snap Activation',
    (_, page) => {
      Object.assign(page.shapes[id]!, { x, y: Math.max(bar.y, highest) });
      if (cont && !cont.members.includes(id)) setContainer(page, id, lifeline.id);
    },
    { select: [id], arranges: true },
  );
}
