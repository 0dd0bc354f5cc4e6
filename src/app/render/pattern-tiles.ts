/** One path of a pattern tile, stroked with a width or filled. */
export interface TilePath {
  d: string;
  /** Stroke width in tile units. */
  w?: number;
  fill?: boolean;
}

/** A square that repeats; `size` in tile units. */
export interface PatternTile {
  size: number;
  body: TilePath[];
}

const RISING = 'M-1 5L5 -1 M-3 3L3 -3 M1 7L7 1';
const FALLING = 'M-1 -1L5 5 M-3 1L3 7 M1 -3L7 3';

const stroked = (size: number, w: number, d: string): PatternTile => ({ size, body: [{ d, w }] });
const filled = (size: number, d: string): PatternTile => ({ size, body: [{ d, fill: true }] });

const TILES: Readonly<Record<number, PatternTile>> = {
  2: stroked(8, 1, 'M-1 9L9 -1 M-5 5L5 -5 M3 13L13 3'),
  3: stroked(8, 1, 'M0 4H8 M4 0V8'),
  4: stroked(8, 1, 'M-1 -1L9 9 M-1 9L9 -1'),
  5: stroked(8, 1, 'M-1 -1L9 9 M-5 3L5 13 M3 -5L13 5'),
  6: stroked(8, 1, 'M0 4H8'),
  7: stroked(8, 1, 'M4 0V8'),
  8: filled(8, 'M1 1h1v1h-1z M5 5h1v1h-1z'),
  9: filled(4, 'M0 0h1v1h-1z M2 2h1v1h-1z'),
  10: filled(2, 'M0 0h1v1h-1z M1 1h1v1h-1z'),
  11: filled(2, 'M0 0h2v1h-2z M0 1h1v1h-1z'),
  12: filled(8, 'M0 0h1v1h-1z M4 0h1v1h-1z M0 4h1v1h-1z M4 4h1v1h-1z'),
  13: stroked(4, 0.8, 'M0 2H4'),
  14: stroked(4, 0.8, 'M2 0V4'),
  15: stroked(4, 0.8, FALLING),
  16: stroked(4, 0.8, RISING),
  17: filled(12, 'M1 2h1v1h-1z M7 1h1v1h-1z M4 6h1v1h-1z M10 8h1v1h-1z M2 9h1v1h-1z M8 5h1v1h-1z'),
  18: filled(8, 'M0 0h2v2h-2z M4 4h2v2h-2z M4 0h2v2h-2z M0 4h2v2h-2z'),
  19: stroked(4, 1.8, 'M0 2H4'),
  20: stroked(4, 1.8, 'M2 0V4'),
  21: stroked(4, 1.6, FALLING),
  22: stroked(4, 1.6, RISING),
  23: stroked(4, 0.8, 'M0 2H4 M2 0V4'),
  24: stroked(8, 0.8, 'M0 2H8 M0 6H8 M2 2V6 M6 0V2 M6 6V8'),
};

/** The tile of a fill pattern, 2 to 24; any other number gives horizontal lines. */
export const patternTile = (pattern: number): PatternTile => TILES[pattern] ?? TILES[6]!;
