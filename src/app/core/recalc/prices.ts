import { routeCost } from '../routing/ortho.ts';
import type { Shape } from '../types/index.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** What a reader stumbles over in a way, by how many inches he would rather follow it further. */
export const PRICES = {
  /** It seems to join two shapes that nobody joined. */
  falseJoin: 4,
  /** It would be taken for another line, or hides a text. */
  mistaken: 5,
  /** It leaves a shape where another line arrives, or arrives where one leaves. */
  goingOn: 2,
  crossing: 0.5,
  /** It runs so close beside another line that the two are hard to tell apart. */
  beside: 0.15,
  /** A line that nobody touched runs elsewhere than before. */
  elsewhere: 0.3,
  /** An end leaves its place at the side of a shape. */
  offPlace: 0.2,
};

/** What a way costs a reader, its length and its bends included. */
export const priceOf = ({ tracks, meetings }: LineRouter, line: Shape, way: Way): number =>
  routeCost(way) +
  PRICES.falseJoin * tracks.falseJoins(line, way).length +
  PRICES.mistaken * tracks.faults(line, way) +
  PRICES.goingOn * meetings.besides(line.id, way).length +
  PRICES.crossing * tracks.crossed(line, way) +
  PRICES.beside * tracks.besides(line, way);
