import { shapeBounds } from '../model/frame.ts';
import type { Page, Shape } from '../types/index.ts';

/** Inches between a step and the line of its phase. */
export const BESIDE_LINE = 0.15;

/** A step of a chart along its lanes. */
export interface StepPlace {
  id: string;
  /** Where it begins and ends as long as no phase before its own gets longer. */
  start: number;
  end: number;
  /** Inches that its phase keeps before it and behind it; nothing for one that stands where it always stood. */
  air?: number | undefined;
  /** It has moved on as far as this already. */
  least?: number;
}

export interface PhaseSteps {
  start: number;
  end: number;
  steps: readonly StepPlace[];
}

export interface PlacedPhase {
  start: number;
  end: number;
  /** Where each of its steps begins. */
  steps: ReadonlyMap<string, number>;
}

/**
 * Steps stay in their phases whatever puts them in order: a phase gets longer for those that need the room, and the later ones
 * move on with all that they hold.
 */
export function placePhases(phases: readonly PhaseSteps[]): PlacedPhase[] {
  let longer = 0;
  return phases.map(({ start, end, steps }, i) => {
    const lacks = steps.map(step => (step.air === undefined ? 0 : start + step.air - step.start));
    const ahead = i === 0 ? 0 : Math.max(0, ...lacks);
    const places = steps.map(step => Math.max(step.start + longer + ahead, step.least ?? -Infinity));
    const ends = steps.map(({ start, end, air }, i) =>
      air === undefined ? -Infinity : places[i]! + end - start + air,
    );
    const placed = { start: start + longer, end: Math.max(end + longer + ahead, ...ends) };
    longer = placed.end - end;
    return { ...placed, steps: new Map(steps.map(({ id }, i) => [id, places[i]!])) };
  });
}

/** The phases of a chart in their order; they lie along its lanes. */
export function phasesOfChart(page: Page, { id, sol }: Shape): Shape[] {
  const [at, size] = sol?.dir === 'v' ? (['y', 'h'] as const) : (['x', 'w'] as const);
  const found: { shape: Shape; middle: number }[] = [];
  for (const other in page.shapes) {
    const shape = page.shapes[other]!;
    if (shape.sol?.cff !== 'phase' || shape.sol.frame !== id) continue;
    const box = shapeBounds(page, shape);
    found.push({ shape, middle: box[at] + box[size] / 2 });
  }
  return found.sort((a, b) => a.middle - b.middle).map(({ shape }) => shape);
}
