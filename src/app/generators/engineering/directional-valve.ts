/*
 * Draws a row of two or three boxes with flow marks, an actuator in a zone at the left and a
 * return in an equal zone at the right. Tables keyed by the number of ways hold the ports as
 * fractions of a box. The generator scales them for the marks within the boxes and for the lines
 * that leave the resting box, and the x positions of those lines also become the connection
 * points, so that wires meet what is drawn.
 */
import { clamp } from '../../core/geometry/rect.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { arcOf, bottomPoint, drawn, polygon, solid, stroke, topPoint } from './strokes.ts';

const { rect, ellipse, P } = PATH_KIT;

/** A place in a box, in fractions of it. */
type Port = readonly [x: number, y: 0 | 1];
/** What a box connects, and the ports that it closes. */
type Flow = { arrows?: readonly (readonly [from: Port, to: Port])[]; closed?: readonly Port[] };

const CLOSED_CENTER: Flow = {
  closed: [
    [0.3, 0],
    [0.7, 0],
    [0.3, 1],
    [0.7, 1],
  ],
};

/** What the first box and the others do in a valve of so many ways; four ways is usual. */
const FLOWS: Record<number, readonly [first: Flow, others: Flow]> = {
  2: [
    {
      arrows: [
        [
          [0.3, 1],
          [0.3, 0],
        ],
      ],
    },
    {
      closed: [
        [0.3, 0],
        [0.3, 1],
      ],
    },
  ],
  3: [
    {
      arrows: [
        [
          [0.3, 1],
          [0.3, 0],
        ],
      ],
      closed: [[0.7, 1]],
    },
    {
      arrows: [
        [
          [0.3, 0],
          [0.7, 1],
        ],
      ],
      closed: [[0.3, 1]],
    },
  ],
  4: [
    {
      arrows: [
        [
          [0.3, 1],
          [0.3, 0],
        ],
        [
          [0.7, 0],
          [0.7, 1],
        ],
      ],
    },
    {
      arrows: [
        [
          [0.3, 1],
          [0.7, 0],
        ],
        [
          [0.3, 0],
          [0.7, 1],
        ],
      ],
    },
  ],
  5: [
    {
      arrows: [
        [
          [0.5, 1],
          [0.7, 0],
        ],
        [
          [0.3, 0],
          [0.15, 1],
        ],
      ],
      closed: [[0.85, 1]],
    },
    {
      arrows: [
        [
          [0.5, 1],
          [0.3, 0],
        ],
        [
          [0.7, 0],
          [0.85, 1],
        ],
      ],
      closed: [[0.15, 1]],
    },
  ],
};

interface Box {
  left: number;
  top: number;
  w: number;
  h: number;
}

/**
 * Turns the fractions of a flow into coordinates: a port's y of 0 lies on the top edge of the box
 * and 1 on the bottom edge.
 */
function flowMarks({ arrows = [], closed = [] }: Flow, { left, top, w, h }: Box): ResolvedPath[] {
  const size = 0.16 * Math.min(w, h);
  return [
    ...arrows.flatMap(([[fromX, fromY], [toX, toY]]) => {
      const [x, y] = [left + toX * w, top + toY * h];
      // Measured after scaling, because a box needn't be square. A box without size would give 0 /
      // 0, which the 1 prevents.
      const length = Math.hypot((toX - fromX) * w, (toY - fromY) * h) || 1;
      // A vector as long as the arrowhead, pointing along the line. The base lies that far behind
      // the tip, and half the vector, turned a quarter to either side, gives its corners. For a
      // line straight up and a size of 0.1 it is [0, -0.1], so the corners are [x + 0.05, y + 0.1]
      // and [x - 0.05, y + 0.1].
      const [dx, dy] = [(((toX - fromX) * w) / length) * size, (((toY - fromY) * h) / length) * size];
      return [
        drawn(stroke([left + fromX * w, top + fromY * h], [x, y])),
        solid(polygon([x, y], [x - dx - dy / 2, y - dy + dx / 2], [x - dx + dy / 2, y - dy - dx / 2])),
      ];
    }),
    ...closed.map(([portX, portY]) => {
      const x = left + portX * w;
      // The stub reaches a quarter of the height into the box from whichever edge has the port,
      // and a short bar ends it there.
      const end = top + (portY ? 0.75 : 0.25) * h;
      return drawn(stroke([x, top + portY * h], [x, end]), stroke([x - 0.08 * w, end], [x + 0.08 * w, end]));
    }),
  ];
}

/** A solenoid whose left edge is at x. */
const solenoid = (x: number, zone: number, mid: number, boxH: number): ResolvedPath[] => [
  P(rect(x, mid - 0.22 * boxH, 0.8 * zone, 0.44 * boxH)),
  drawn(stroke([x + 0.15 * zone, mid + 0.22 * boxH], [x + 0.65 * zone, mid - 0.22 * boxH])),
];

/** What moves the valve, in the zone to the left of it. */
const ACTUATORS: Record<string, (zone: number, mid: number, boxH: number) => ResolvedPath[]> = {
  // The rectangle takes 0.8 of the zone, so a line bridges the last fifth to the first box.
  solenoid: (zone, mid, boxH) => [...solenoid(0, zone, mid, boxH), drawn(stroke([0.8 * zone, mid], [zone, mid]))],
  lever: (zone, mid, boxH) => [
    drawn(stroke([zone, mid], [0.4 * zone, mid]), stroke([0.4 * zone, mid], [0, mid - 0.4 * boxH])),
    solid(ellipse(0.4 * zone, mid, 0.02, 0.02)),
  ],
  button: (zone, mid, boxH) => [
    drawn(stroke([zone, mid], [0.3 * zone, mid])),
    drawn(arcOf(0.3 * zone, mid, 0.2 * boxH, 90, 270)),
  ],
  pilot: (zone, mid, boxH) => [
    solid(polygon([zone, mid], [0.3 * zone, mid - 0.18 * boxH], [0.3 * zone, mid + 0.18 * boxH])),
    drawn(stroke([0, mid], [0.3 * zone, mid])),
  ],
};

/** What brings it back, in the zone that begins at `from`. */
const RETURNS: Record<string, (from: number, zone: number, mid: number, boxH: number) => ResolvedPath[]> = {
  spring: (from, zone, mid, boxH) => {
    // Odd points lie above the middle and even ones below it; the sixth ends at 0.85 of the zone,
    // short of the drawing's edge.
    const turns = [1, 2, 3, 4, 5, 6].map(
      k => [from + (0.85 * zone * k) / 6, mid + (k % 2 ? -0.22 : 0.22) * boxH] as const,
    );
    return [drawn(stroke([from, mid], ...turns))];
  },
  solenoid: (from, zone, mid, boxH) => [
    ...solenoid(from + 0.2 * zone, zone, mid, boxH),
    drawn(stroke([from, mid], [from + 0.2 * zone, mid])),
  ],
};

/**
 * These have to agree with the ports in FLOWS whose y is 1, or the outer lines miss the marks in
 * the box. Three and four ways use 0.3 and 0.7.
 */
const BOTTOM_PORTS: Record<number, readonly number[]> = { 2: [0.3], 5: [0.15, 0.5, 0.85] };

/**
 * A directional control valve: a box for each position, its lines at the one in which it rests. That is the middle one of three;
 * of two it is the one beside what brings the valve back, if `rests` says so: it once was the other one.
 */
GENERATORS.dcv = (_shape, w, h, { pos, ways: given, act, ret, rests }) => {
  const positions = clamp(Math.round(Number(pos) || 2), 2, 3);
  // A number without an entry in FLOWS, such as 6, gets the boxes and lines of four ways.
  const ways = Math.max(2, Number(given) || 4);
  // With a width of 1.1 the zone is 0.198, which leaves (1.1 - 0.396) / 2 = 0.352 for each of two
  // boxes.
  const zone = Math.min(0.18 * w, 0.25);
  const boxW = (w - 2 * zone) / positions;
  const boxH = 0.7 * h;
  const top = 0.1 * h;
  const mid = top + boxH / 2;
  const [first, others] = FLOWS[ways] ?? FLOWS[4]!;
  const boxes = Array.from({ length: positions }, (_, i) => {
    const box: Box = { left: zone + i * boxW, top, w: boxW, h: boxH };
    const flow = positions === 3 && i === 1 ? CLOSED_CENTER : i ? others : first;
    return [P(rect(box.left, top, boxW, boxH)), ...flowMarks(flow, box)];
  });
  // The left edge of the resting box. In the example of two boxes 0.352 wide it is 0.198, or 0.55
  // with `back`.
  const rest = zone + (positions === 3 || rests === 'back' ? boxW : 0);
  const xs = (ports: readonly number[]) => ports.map(port => rest + port * boxW);
  const below = xs(BOTTOM_PORTS[ways] ?? [0.3, 0.7]);
  const above = xs(ways >= 4 ? [0.3, 0.7] : [0.3]);
  const paths = [
    ...boxes.flat(),
    drawn(...below.map(x => stroke([x, top + boxH], [x, h])), ...above.map(x => stroke([x, top], [x, 0]))),
    ...partOf(ACTUATORS, act || 'solenoid', zone, mid, boxH),
    ...partOf(RETURNS, ret || 'spring', w - zone, zone, mid, boxH),
  ];
  // Connection points are fractions of the whole width, not of a box. A drawing without width gets
  // the middle instead of a division by zero.
  const across = (x: number) => (w ? x / w : 0.5);
  // The place of the pressure port among the lower ones, then the names of the others. The empty
  // name only fills the pressure's place and is never read: four ways give P, T and five give T,
  // P, T2.
  const [pressure, exhausts] = ways === 5 ? [1, ['T', '', 'T2']] : [0, ['', 'T']];
  const ends = [
    ...below.map((x, i) => ({ ...bottomPoint(across(x)), name: i === pressure ? 'P' : exhausts[i]! })),
    ...above.map((x, i) => ({ ...topPoint(across(x)), name: i ? 'B' : 'A' })),
  ];
  return drawing(paths, textRect(0, h, w, h + 0.25), ends);
};

/** A name that the table doesn't know draws nothing. */
const partOf = <A extends unknown[]>(
  table: Record<string, (...args: A) => ResolvedPath[]>,
  name: unknown,
  ...args: A
): ResolvedPath[] => (Object.hasOwn(table, String(name)) ? table[String(name)]!(...args) : []);
