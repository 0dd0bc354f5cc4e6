import type { Page, Shape } from '../../core/types/index.ts';
import { USUAL_HEADING } from './elements.ts';
import type { Source } from './shown.ts';

/** Inches in which the name of a pool can be read. */
const LEAST_HEADING = 0.15;
/** Inches across a pool in which its name would be cut into pieces. */
const NARROW = 1;

/** Puts the heading of a pool or lane on one of its sides; its text runs along it. */
export function headTo(pool: Shape, side: 'top' | 'left'): void {
  pool.cont!.heading = side;
  pool.sol = { ...pool.sol, dir: side === 'top' ? 'v' : 'h' };
  const direction = side === 'top' ? 'horizontal' : 'vertical';
  pool.style = { ...pool.style, block: { ...pool.style?.block, direction } };
}

/** The heading of a pool or lane ends where its lanes and steps begin. A narrow pool that holds nothing is nothing but heading. */
export function fitHeading(pool: Shape, page: Page): void {
  const { members } = pool.cont!;
  const isDown = pool.cont!.heading === 'top';
  const breadth = isDown ? pool.w : pool.h;
  if (pool.name === 'Pool' && members.length === 0 && breadth < NARROW) {
    headTo(pool, isDown ? 'left' : 'top');
    pool.cont!.headingSize = breadth;
    return;
  }
  const starts = members
    .map(id => page.shapes[id]!)
    .map(({ x, y, w, h }) => (isDown ? y - h / 2 - (pool.y - pool.h / 2) : x - w / 2 - (pool.x - pool.w / 2)));
  const room = Math.min(...starts.filter(start => start > LEAST_HEADING));
  pool.cont!.headingSize = Math.min(room, USUAL_HEADING);
}

/** Makes each shape a member of the smallest larger container that its centre lies in. */
export function joinContainers(placed: ReadonlyMap<string, Shape>, { byId }: Source): void {
  const containers = [...placed.values()].filter(({ cont }) => cont).sort((a, b) => a.w * a.h - b.w * b.h);
  for (const [id, shape] of placed) {
    // An event on the edge of an activity is beside its steps.
    const beside = placed.get(byId.get(id)?.getAttribute('attachedToRef') ?? '');
    const home = containers.find(
      container =>
        container !== beside &&
        container.w * container.h > shape.w * shape.h &&
        Math.abs(shape.x - container.x) <= container.w / 2 &&
        Math.abs(shape.y - container.y) <= container.h / 2,
    );
    if (!home) continue;
    shape.memberOf = home.id;
    home.cont!.members.push(shape.id);
  }
}
