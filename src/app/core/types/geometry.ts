/** Lengths are inches and y points down, wherever nothing else is said. */
export interface Point {
  x: number;
  y: number;
}

/** The top-left corner and the extent. */
export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** [a, b, c, d, e, f] in SVG order: x' = a·x + c·y + e, y' = b·x + d·y + f. */
export type Matrix = readonly [number, number, number, number, number, number];

/** 0 move, 1 line, 2 cubic (two control points, then the end), 3 close. */
export type Segment =
  [0, number, number] | [1, number, number] | [2, number, number, number, number, number, number] | [3];

/** A path; a close takes the current point back to the start of its subpath. */
export type Segments = Segment[];

export interface Polyline {
  pts: Point[];
  /** A closed polyline does not repeat its first point. */
  closed: boolean;
}
