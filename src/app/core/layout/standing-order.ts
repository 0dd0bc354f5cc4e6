import { centerOf } from '../geometry/rect.ts';
import type { Rect } from '../types/index.ts';
import type { Diagram } from './diagram.ts';
import { spanningForest } from './forest.ts';

/** Whether a diagram runs across the page, and whether to the left or up. */
export interface Flow {
  isHorizontal: boolean;
  isReversed: boolean;
}

interface Place {
  along: number;
  across: number;
}

/**
 * The shapes as they stand now, along the flow and across it. A flow to the left or up begins at the other end when
 * no more shapes are reached against it from there: what was laid out like that stays, and what runs down keeps its beginning.
 */
export function standingOrder(
  boxes: readonly Rect[],
  links: Pick<Diagram, 'out' | 'into'>,
  { isHorizontal, isReversed }: Flow,
): Pick<Diagram, 'flowOrder' | 'crossOrder' | 'isRound'> {
  // Shapes in a row are in a row, whatever rounding has made of it.
  const round = (value: number) => Math.round(value * 1e6);
  const places = boxes.map(centerOf).map(({ x, y }): Place => {
    const [along, across] = isHorizontal ? [x, y] : [y, x];
    return { along: round(along), across: round(across) };
  });
  const turned = places.map(({ along, across }) => ({ along: -along, across }));
  const steps = isReversed ? stepsFrom(turned, links) : [];
  const isTurned = steps.some(step => step > 0) && countBack(steps) <= countBack(stepsFrom(places, links));
  const from = isTurned ? turned : places;
  const flowOrder = sorted(from, 'along', 'across');
  const isRound = isHorizontal && isRing(from, links);
  return {
    isRound,
    flowOrder: isRound ? [0, ...flowOrder.filter(node => node !== 0)] : flowOrder,
    crossOrder: sorted(from, 'across', 'along'),
  };
}

/**
 * Whether shapes stand in a ring: something leads to each of them, and some don't stand after what leads to them. On its way
 * across the page it begins with the shape that was drawn first; its leftmost one says nothing.
 */
const isRing = (places: readonly Place[], links: Pick<Diagram, 'out' | 'into'>): boolean =>
  links.into.every(others => others.length > 0) && stepsFrom(places, links).some(step => step <= 0);

const sorted = (places: readonly Place[], first: keyof Place, second: keyof Place): number[] =>
  [...places.keys()].sort((i, j) => places[i]![first] - places[j]![first] || places[i]![second] - places[j]![second]);

/** How far on each shape stands from the one that it is reached from, when the flow begins with the first. */
function stepsFrom(places: readonly Place[], links: Pick<Diagram, 'out' | 'into'>): number[] {
  const { children } = spanningForest({ ...links, flowOrder: sorted(places, 'along', 'across') });
  return children.flatMap((below, node) => below.map(child => places[child]!.along - places[node]!.along));
}

const countBack = (steps: readonly number[]): number => steps.filter(step => step < 0).length;
