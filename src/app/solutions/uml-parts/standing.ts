import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, clamp, pointInRect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds, worldMatrix } from '../../core/model/frame.ts';
import { alongEdge } from '../../core/process/edge-events.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { companionRules, dependentRules } from '../../core/registries/rules.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';

const CARRIERS = new Set(['uml.cmp.component', 'uml.dep.env', 'uml.dep.node']);
const INTERFACES = new Set(['uml.cmp.provided', 'uml.cmp.required']);
export const ON_EDGES = new Set([...INTERFACES, 'uml.cmp.port']);
const PARTS = new Set([...ON_EDGES, 'uml.cmp.artifact', 'uml.dep.artifact', 'uml.dep.spec']);

export const isInterface = ({ master = '' }: Pick<Shape, 'master'>): boolean => INTERFACES.has(master);

const isCarrier = (shape: Shape | undefined): shape is Shape => CARRIERS.has(shape?.master ?? '');
/** The components, environments and nodes of a page. */
export const carriersOf = idsOfKind(isCarrier);
const partsOf = idsOfKind(({ master = '' }) => PARTS.has(master));

/** Inches that an interface or a port may keep from the edge that it stands on. */
export const NEAR = 0.1;

/** For each component, environment or node the parts that stand on it. */
type Standing = ReadonlyMap<string, readonly string[]>;

const known = new WeakMap<Page['shapes'], Standing>();

export function standingOn(page: Page, carrier: string): readonly string[] {
  let standing = known.get(page.shapes);
  if (!standing) {
    standing = allStanding(page);
    known.set(page.shapes, standing);
  }
  return standing.get(carrier) ?? [];
}

function allStanding(page: Page): Standing {
  const standing = new Map<string, string[]>();
  const parts = partsOf(page);
  if (parts.length === 0) return standing;
  const carriers = carriersOf(page).map(id => ({ shape: page.shapes[id]!, box: shapeBounds(page, page.shapes[id]!) }));
  carriers.sort((a, b) => a.box.w * a.box.h - b.box.w * b.box.h);
  for (const id of parts) {
    const part = page.shapes[id]!;
    const others = carriers.filter(({ shape }) => shape.parent === part.parent && shape.id !== part.memberOf);
    for (const at of placesOf(page, part)) {
      const under = others.find(({ box }) => pointInRect(box, at, ON_EDGES.has(part.master!) ? NEAR : 0));
      if (!under) continue;
      const found = standing.get(under.shape.id);
      if (found) found.push(id);
      else standing.set(under.shape.id, [id]);
      break;
    }
  }
  return standing;
}

/** Where a part may touch what it stands on: an interface with its stem, or else with its other end. */
function placesOf(page: Page, part: Shape): Point[] {
  if (!isInterface(part)) return [centerOf(shapeBounds(page, part))];
  return [0, part.w].map(x => apply(worldMatrix(page, part), { x, y: part.h / 2 }));
}

/** Interfaces, ports and artifacts go where the component or the environment goes that they stand on. */
companionRules.push((draft, { id, master = '' }) => (CARRIERS.has(master) ? standingOn(original(draft), id) : []));

/** Interfaces and ports are deleted with it. */
dependentRules.push((page, { id, master = '' }) =>
  CARRIERS.has(master) ? standingOn(page, id).filter(part => ON_EDGES.has(page.shapes[part]!.master!)) : [],
);

const isSameSize = (a: Rect, b: Rect) => Math.abs(a.w - b.w) + Math.abs(a.h - b.h) < 1e-9;

/** They also do where it got another place or size in another way, unless the edit moved them itself. */
recalcHooks.add(edit => {
  const { before, changed, base } = edit;
  if (!before || partsOf(before).length === 0) return;
  const carriers = [...changed].filter(id => isCarrier(before.shapes[id]) && base.shapes[id]);
  for (const id of carriers) {
    const parts = standingOn(before, id).filter(part => base.shapes[part] && !changed.has(part));
    if (parts.length === 0) continue;
    const now = edit.now();
    const [was, is] = [shapeBounds(before, before.shapes[id]!), shapeBounds(now, now.shapes[id]!)];
    for (const part of parts) {
      // The place at the edge nearest to it, since it may stick out.
      const middle = centerOf(shapeBounds(before, before.shapes[part]!));
      const from = { x: clamp(middle.x, was.x, was.x + was.w), y: clamp(middle.y, was.y, was.y + was.h) };
      // What stands within keeps its place while an edge is dragged.
      if (!ON_EDGES.has(before.shapes[part]!.master!) && !isSameSize(was, is)) continue;
      const to = alongEdge(from, was, is);
      if (Math.abs(to.x - from.x) + Math.abs(to.y - from.y) > 1e-9) edit.move([part], to.x - from.x, to.y - from.y);
    }
  }
});
