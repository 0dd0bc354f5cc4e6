/*
 * Draws sport fields and similar grounds from above and registers them as the generator `court`.
 * The generator looks up a field by `kind` and lets it draw in its own colours. It then has
 * `inOwnLook` replace the ground's colour and that of the lines where the shape has a style of its
 * own. The sizes are shares of the box, so a field stretches with it, while circles take their
 * radius from one side and stay round.
 */
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Point, ResolvedPath, Segments } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { drawing, onPaper, textRect } from '../drawing.ts';
import { inOwnLook } from '../own-look.ts';

const { ellipse, line, P, rect, rrect } = PATH_KIT;

type Field = (w: number, h: number) => ResolvedPath[];

const GRASS = '#4f9a4f';

/** How far the ground goes on behind the side lines, in heights of the court. */
const TENNIS_SURROUND = 0.12;

/** The colour of the lines on a field. */
const MARKS = '#ffffff';

const mark = (segs: Segments, width?: number) => strokePath(segs, MARKS, width);
const circle = (cx: number, cy: number, r: number) => ellipse(cx, cy, r, r);
const polygon = (...points: [number, number][]) =>
  polylineToSegs(
    points.map(([x, y]) => ({ x, y })),
    true,
  );
const lineAt = (x: number, from: number, to: number) => line({ x, y: from }, { x, y: to });
const lineAcross = (y: number, from: number, to: number) => line({ x: from, y }, { x: to, y });

/**
 * Whole numbers in a row: `count(5, 1)` gives 1 to 5.
 */
const count = (n: number, from = 0) => Array.from({ length: n }, (_, i) => i + from);

function basketball(w: number, h: number): ResolvedPath[] {
  // Draws one end of the court. `edge` is the x of the end line and `inwards` is 1 or -1, so the
  // same numbers serve for the left and, mirrored, for the right.
  const end = (edge: number, inwards: number) => {
    const threePoints = count(25).map((i): Point => {
      // Goes from -90 to 90 degrees in steps of 7.5. At both ends the cosine is 0, so the arc
      // starts at 0.03 and stops at 0.97 of the height, just where the straight pieces from the
      // end line arrive.
      const angle = ((-90 + 7.5 * i) * Math.PI) / 180;
      return {
        x: edge + inwards * (0.056 * w + 0.47 * h * Math.cos(angle)),
        y: h / 2 + 0.47 * h * Math.sin(angle),
      };
    });
    // A rectangle needs its left side, so it can't be mirrored by the sign: at the right end it
    // begins at 0.8 of the width.
    return [
      mark(rect(inwards > 0 ? 0 : 0.8 * w, 0.34 * h, 0.2 * w, 0.32 * h)),
      mark(circle(edge + 0.2 * inwards * w, h / 2, 0.12 * h)),
      // From the end line straight to where the arc begins.
      mark(line({ x: edge, y: 0.03 * h }, ...threePoints, { x: edge, y: 0.97 * h })),
    ];
  };
  return [
    fillPath(rect(0, 0, w, h), '#d9a066'),
    mark(rect(0, 0, w, h)),
    mark(lineAt(w / 2, 0, h)),
    mark(circle(w / 2, h / 2, 0.12 * h)),
    ...end(0, 1),
    ...end(w, -1),
  ];
}

/**
 * The first path of a field has to be its ground, because `inOwnLook` gives the chosen fill to
 * that one alone. For tennis this is the surround, which goes beyond the box on all sides.
 * `baseball` is declared further down, which works because function declarations are hoisted.
 */
const FIELDS = new Map<unknown, Field>([
  ['basketball', basketball],
  [
    'tennis',
    (w, h) => [
      fillPath(rect(-0.08 * w, -TENNIS_SURROUND * h, 1.16 * w, (1 + 2 * TENNIS_SURROUND) * h), '#6aa36f'),
      fillPath(rect(0, 0, w, h), '#3f7cb5'),
      mark(rect(0, 0, w, h)),
      mark([...lineAcross(0.125 * h, 0, w), ...lineAcross(0.875 * h, 0, w)]),
      mark(lineAt(w / 2, 0, h), 1.5),
      mark([...lineAt(0.23 * w, 0.125 * h, 0.875 * h), ...lineAt(0.77 * w, 0.125 * h, 0.875 * h)]),
      mark(lineAcross(h / 2, 0.23 * w, 0.77 * w)),
    ],
  ],
  [
    'soccer',
    (w, h) => [
      fillPath(rect(0, 0, w, h), GRASS),
      mark(rect(0, 0, w, h)),
      mark(lineAt(w / 2, 0, h)),
      mark(circle(w / 2, h / 2, 0.13 * h)),
      ...[0, 0.84].map(x => mark(rect(x * w, 0.2 * h, 0.16 * w, 0.6 * h))),
      ...[0, 0.95].map(x => mark(rect(x * w, 0.37 * h, 0.05 * w, 0.26 * h))),
    ],
  ],
  [
    'football',
    (w, h) => [
      fillPath(rect(0, 0, w, h), GRASS),
      fillPath(rect(0, 0, w / 12, h), '#3c7d3c'),
      fillPath(rect((11 * w) / 12, 0, w / 12, h), '#3c7d3c'),
      mark(rect(0, 0, w, h)),
      ...count(13).map(k => mark(lineAt((k * w) / 12, 0, h), k % 6 ? 0.5 : 1.25)),
    ],
  ],
  ['baseball', baseball],
  [
    'volleyball',
    (w, h) => [
      fillPath(rect(0, 0, w, h), '#e0b37a'),
      mark(rect(0, 0, w, h)),
      mark(lineAt(w / 2, 0, h), 1.5),
      mark([...lineAt(w / 3, 0, h), ...lineAt((2 * w) / 3, 0, h)]),
    ],
  ],
  [
    'track',
    (w, h) => [
      fillPath(rrect(0, 0, w, h, h / 2), '#c0504d'),
      fillPath(rrect(0.18 * h, 0.18 * h, w - 0.36 * h, 0.64 * h, 0.32 * h), GRASS),
      ...count(5, 1).map(k => {
        // The radius shrinks by the same inset as the sides, so the lanes stay parallel in the
        // bends. The fifth line lies at 0.15 of the height, just outside the grass, which begins
        // at 0.18.
        const inset = 0.03 * h * k;
        return mark(rrect(inset, inset, w - 2 * inset, h - 2 * inset, h / 2 - inset), 0.4);
      }),
    ],
  ],
  [
    'pool',
    (w, h) => [
      fillPath(rect(0, 0, w, h), '#8fc6ea'),
      strokePath(rect(0, 0, w, h), '#3d79b3', 1),
      ...count(7, 1).map(k => strokePath(lineAcross((k * h) / 8, 0.03 * w, 0.97 * w), '#1f4e8c', 0.75, 2)),
    ],
  ],
  [
    'golf',
    (w, h) => {
      const green = count(120).map((k): [number, number] => {
        const angle = (3 * k * Math.PI) / 180;
        // The sine of the triple angle gives three bulges: the radius swings between 0.396 and
        // 0.504 of the box, so the outline looks irregular without jumping where it closes.
        const m = 0.45 * (1 + 0.12 * Math.sin(3 * angle));
        return [w / 2 + m * w * Math.cos(angle), h / 2 + m * h * Math.sin(angle)];
      });
      return [
        fillPath(polygon(...green), '#7cc47c'),
        fillPath(circle(0.6 * w, 0.45 * h, 0.03 * w), '#ffffff'),
        mark(lineAt(0.6 * w, 0.45 * h, 0.2 * h), 1),
      ];
    },
  ],
  [
    'playground',
    (w, h) => [
      fillPath(rrect(0, 0, w, h, 0.1 * Math.min(w, h)), '#f1e3b6'),
      ...(
        [
          [rrect(0.1 * w, 0.15 * h, 0.3 * w, 0.25 * h, 0.05), '#e06666'],
          [circle(0.7 * w, 0.6 * h, 0.15 * w), '#6fa8dc'],
          [rect(0.15 * w, 0.6 * h, 0.35 * w, 0.08 * h), '#93c47d'],
        ] as const
      ).map(([segs, color]) => ({ ...P(segs), color })),
    ],
  ],
]);

function baseball(w: number, h: number): ResolvedPath[] {
  const home = { x: w / 2, y: 0.92 * h };
  const f = 0.24 * h;
  // `front` is a share of the height, measured down from `home`, while `side` and `back` count in
  // `f`. The ground with 0.04, 1.05 and 2.1 reaches from 0.96 up to 0.416 of the height. The grass
  // with -0.02, 0.75 and 1.75 reaches from 0.9 to 0.5 and so leaves a rim around it.
  const diamond = (front: number, side: number, back: number, color: string) =>
    fillPath(
      polygon(
        [home.x, home.y + front * h],
        [home.x - side * f, home.y - f],
        [home.x, home.y - back * f],
        [home.x + side * f, home.y - f],
      ),
      color,
    );
  // The order matters, as each area covers part of the one before. The two lines from `home` end
  // at 0.32 of the height, exactly on corners of the outline.
  return [
    fillPath(
      polygon(
        [w / 2, h],
        [0.2 * w, 0.7 * h],
        [0, 0.32 * h],
        [0.2 * w, 0.08 * h],
        [w / 2, 0],
        [0.8 * w, 0.08 * h],
        [w, 0.32 * h],
        [0.8 * w, 0.7 * h],
      ),
      GRASS,
    ),
    diamond(0.04, 1.05, 2.1, '#c9925a'),
    diamond(-0.02, 0.75, 1.75, GRASS),
    mark([...line(home, { x: 0, y: 0.32 * h }), ...line(home, { x: w, y: 0.32 * h })]),
  ];
}

/** A sport field from above; its text stands below. */
GENERATORS.court = (shape, w, h, { kind }) => {
  // The surround of the tennis court hangs over the box, so the text has to start below it: at a
  // height of 2 this is 2.24.
  const bottom = kind === 'tennis' ? h + TENNIS_SURROUND * h : h;
  // An unknown kind yields a drawing without paths that still has its text.
  const field = drawing(FIELDS.get(kind)?.(w, h) ?? [], textRect(0, bottom, w, bottom + 0.25));
  return onPaper(inOwnLook(shape, field, MARKS));
};
