import { routeCost } from '../routing/ortho.ts';
import { PRICES } from '../routing/prices.ts';
import type { Shape } from '../types/index.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** What a way costs a reader, its length and its bends included. */
export const priceOf = ({ tracks, meetings }: LineRouter, line: Shape, way: Way): number =>
  routeCost(way) +
  PRICES.falseJoin * tracks.falseJoins(line, way).length +
  PRICES.mistaken * tracks.faults(line, way) +
  PRICES.goingOn * meetings.besides(line.id, way).length +
  PRICES.crossing * tracks.crossed(line, way) +
  PRICES.beside * tracks.besides(line, way);
