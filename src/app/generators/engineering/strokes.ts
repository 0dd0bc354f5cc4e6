import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import type { ConnPoint, ResolvedPath, Segments } from '../../core/types/index.ts';

type Place = readonly [x: number, y: number];

const points = (places: readonly Place[]) => places.map(([x, y]) => ({ x, y }));

/** An open line through the places; lists joined together are one path of several lines. */
export const stroke = (...places: Place[]): Segments => polylineToSegs(points(places));

export const polygon = (...places: Place[]): Segments => polylineToSegs(points(places), true);

/** Part of a circle, drawn as short lines; angles in degrees, 0 to the right and 90 down. */
export const arcOf = (cx: number, cy: number, r: number, from: number, to: number): Segments =>
  stroke(
    ...Array.from({ length: 13 }, (_, k): Place => {
      const angle = ((from + ((to - from) * k) / 12) * Math.PI) / 180;
      return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)];
    }),
  );

/** Drawn with the line, never filled. */
export const drawn = (...parts: Segments[]): ResolvedPath => PATH_KIT.P(parts.flat(), 'line', false);

/** Solid in the colour of the text: arrowheads and dots. */
export const solid = (segs: Segments): ResolvedPath => PATH_KIT.P(segs, 'text', true, false);

export const leftPoint = (y: number): ConnPoint => ({ x: 0, y, dir: { x: -1, y: 0 } });
export const rightPoint = (y: number): ConnPoint => ({ x: 1, y, dir: { x: 1, y: 0 } });
export const topPoint = (x: number): ConnPoint => ({ x, y: 0, dir: { x: 0, y: -1 } });
export const bottomPoint = (x: number): ConnPoint => ({ x, y: 1, dir: { x: 0, y: 1 } });

/** What stands on the white of a drawing. */
export const INK = '#111111';
