/*
 * Builds a drawing that shows the renderer's features side by side, one table entry to a cell,
 * twelve cells to a row. Each entry pairs a name with a function that takes the middle of its cell
 * and returns one or more partial shapes. The small builders make such functions, and
 * sampleDrawing calls them in table order, fills in ids and defaults and puts the shapes on the
 * page. It also returns the cells, so that a caller can look at each sample by itself.
 */
import { newDoc } from '../core/model/create.ts';
import { textOf } from '../core/model/rich-text.ts';
import type { CharStyle, Doc, Effects, FillStyle, LineStyle, ParaStyle, Rect, Shape } from '../core/types/index.ts';
import { LINE_END_IDS, LINE_END_NAMES } from './line-ends.tsx';
import { linePatternName } from './line-patterns.ts';

/** One thing that the renderer can draw, in a cell of its own. */
export interface Sample {
  name: string;
  /** The part of the page that belongs to it, without its name. */
  cell: Rect;
}

/**
 * There is one sample for each table entry, not for each shape: an entry may add several shapes,
 * and written names add more.
 */
export interface SampleDrawing {
  doc: Doc;
  samples: Sample[];
}

/** Inches. A sample keeps 0.2 away from the sides of its cell. */
const CELL = { w: 1.3, h: 1.05 };
/**
 * Taken off the height of the cell whether or not names are written, which leaves 1.05 - 0.2 =
 * 0.85 inches to draw in.
 */
const NAME_HEIGHT = 0.2;
const COLUMNS = 12;

type Part = Partial<Shape>;
/**
 * Positions are page coordinates in inches. An array is for a sample that needs several shapes,
 * such as two lines that cross.
 */
type Draw = (middle: { x: number; y: number }) => Part | Part[];

/**
 * Encoded because a bare # in the colours would end the data of the URL and begin a fragment.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="60"><rect width="80" height="60" fill="#7ec0ee"/><circle cx="60" cy="15" r="9" fill="#ffd34d"/><path d="M0 60L28 20L45 42L55 32L80 60Z" fill="#3c7a3c"/></svg>',
)}`;

/**
 * The part is laid over the defaults one level deep, so a given style replaces a whole style
 * rather than merging with it.
 */
const box =
  (part: Part = {}): Draw =>
  ({ x, y }) => ({ kind: 'shape', x, y, w: 0.8, h: 0.55, ...part });
const filled = (fill: FillStyle): Draw => box({ style: { fill } });
/**
 * Smaller than a plain box: 0.3 inches stay free at the left and right and 0.2 above and below,
 * for effects that reach past the outline. A part with a style of its own would drop both the fill
 * and the effects.
 */
const withEffects = (effects: Effects, part: Part = {}): Draw =>
  box({ w: 0.7, h: 0.45, style: { fill: { type: 'solid', color: '#5b9bd5' }, effects }, ...part });

/** A line through points given as offsets from the middle of the cell. */
const lineThrough =
  (points: [number, number][], style: LineStyle, part: Part = {}): Draw =>
  ({ x, y }) => {
    const route = points.map(([dx, dy]) => ({ x: x + dx, y: y + dy }));
    // The route is straight unless the part says otherwise. The rest is spread last, so a style in
    // the part replaces the line style given as an argument; the sketched line and the roads rely
    // on this.
    const { conn = { route: 'straight' }, ...rest } = part;
    // The ends are the same objects as the first and last points of the route, so moving one in
    // place moves both.
    return { kind: 'line', begin: route[0], end: route.at(-1), route, conn, style: { line: style }, ...rest };
  };
const ACROSS: [number, number][] = [
  [-0.4, 0],
  [0.4, 0],
];
/**
 * Runs right, up by 0.5 and right again, since y grows downwards. Its two corners show how joins,
 * rounding and compound lines behave.
 */
const BENT: [number, number][] = [
  [-0.4, 0.25],
  [0, 0.25],
  [0, -0.25],
  [0.4, -0.25],
];
/**
 * The colour comes first so that a style can still replace it.
 */
const line = (style: LineStyle, part?: Part): Draw => lineThrough(ACROSS, { color: '#1f3864', ...style }, part);

/**
 * Unlike in box, a style in the part is merged key by key: a part with only a block keeps the grey
 * outline, the character size and the paragraph settings. That is why the style is written after
 * the part is spread.
 */
const text = (words: string, para: ParaStyle = {}, char: CharStyle = {}, part: Part = {}): Draw =>
  box({
    w: 0.9,
    h: 0.65,
    text: textOf(words),
    ...part,
    style: {
      fill: { type: 'none' },
      line: { color: '#bbbbbb' },
      para,
      char: { size: 9, color: '#222222', ...char },
      ...part.style,
    },
  });

/**
 * Takes a count and not a last value: upTo(23, 2) gives 2 to 24, and upTo(6) gives 0 to 5.
 */
const upTo = (count: number, first = 0) => Array.from({ length: count }, (_, i) => i + first);
const stops = [
  { pos: 0, color: '#fff2cc' },
  { pos: 1, color: '#c55a11' },
];

/**
 * The position in this table decides the cell, so an entry put in the middle shifts those after
 * it. The objects in it are made once, when the module loads, and shapes of separate drawings
 * share them; treat them as read-only. The missing picture names an asset that sampleDrawing does
 * not add.
 */
const SAMPLES: [name: string, draw: Draw][] = [
  ...upTo(23, 1).map((pattern): [string, Draw] => [linePatternName(pattern), line({ pattern, weight: 1.5 })]),
  ...LINE_END_IDS.slice(1).map((id): [string, Draw] => [
    `${id} ${LINE_END_NAMES[id]}`,
    line({ beginArrow: id, endArrow: id, beginArrowSize: 4, endArrowSize: 5 }),
  ]),
  ...(['double', 'triple', 'thickThin', 'thinThick'] as const).flatMap((compound): [string, Draw][] => [
    [`line ${compound}`, lineThrough(BENT, { compound, weight: 8, color: '#1f3864' })],
    [`box ${compound}`, box({ style: { line: { compound, weight: 8, color: '#1f3864' } } })],
  ]),
  ['line gradient', line({ weight: 8, gradient: { stops } })],
  ['flat cap', line({ weight: 12, cap: 'flat' })],
  ['square cap', line({ weight: 12, cap: 'square' })],
  ['rounded corners', box({ style: { line: { rounding: 0.15 } } })],

  ['solid', filled({ type: 'solid', color: '@accent2' })],
  ['transparent', filled({ type: 'solid', color: '@accent2', transparency: 0.6 })],
  ...[0, 45, 90].map((angle): [string, Draw] => [
    `linear ${angle}`,
    filled({ type: 'gradient', gradient: { kind: 'linear', angle, stops } }),
  ]),
  ...(['radial', 'rect', 'path'] as const).flatMap(kind =>
    (['center', 'tl', 'br'] as const).map((focus): [string, Draw] => [
      `${kind} ${focus}`,
      filled({ type: 'gradient', gradient: { kind, focus, stops } }),
    ]),
  ),
  ...upTo(23, 2).map((pattern): [string, Draw] => [
    `pattern ${pattern}`,
    filled({ type: 'pattern', pattern, color: '#1f3864', color2: '#deebf7' }),
  ]),

  ['shadow', withEffects({ shadow: { type: 'outer', dx: 3, dy: 3, blur: 4 } })],
  ['glow', withEffects({ glow: { color: '#ffc000', size: 6 } })],
  ['soft edges', withEffects({ softEdges: 8 })],
  ['reflection', withEffects({ reflection: { size: 0.5, distance: 2 } }, { h: 0.3 })],
  ...['angle', 'hard', 'cool', 'art', 'relaxed', 'divot', 'riblet', 'convex', 'circle', 'soft', 'cross', 'slope'].map(
    (kind): [string, Draw] => [`bevel ${kind}`, withEffects({ bevel: { kind, size: 6 } })],
  ),
  ['sketch', withEffects({ sketch: { amount: 2 } })],
  ['sketch hatched', withEffects({ sketch: { amount: 2, fill: true } })],
  [
    'sketched line',
    lineThrough(BENT, {}, { style: { line: { color: '#1f3864', weight: 1.5 }, effects: { sketch: { amount: 2 } } } }),
  ],
  ['turned out', withEffects({ rot3d: { x: 40, y: 30, z: 10 } }, { text: textOf('Text') })],
  ['flat text', withEffects({ rot3d: { x: 40, y: 30, z: 10, flatText: true } }, { text: textOf('Text') })],
  ['perspective', withEffects({ rot3d: { x: 50, perspective: 60 } }, { text: textOf('Text') })],

  ...upTo(6).flatMap(s =>
    upTo(8).map((c): [string, Draw] => [`quick ${c}/${s}`, box({ quick: { c, s }, text: textOf('Abc') })]),
  ),

  ...(['top', 'middle', 'bottom'] as const).flatMap(vAlign =>
    (['left', 'center', 'right', 'justify'] as const).map((align): [string, Draw] => [
      `${vAlign} ${align}`,
      text('Some words in lines', { align }, {}, { style: { block: { vAlign } } }),
    ]),
  ),
  ['vertical', text('Upwards text', {}, {}, { style: { block: { direction: 'vertical' } } })],
  ['text turned', text('Turned', {}, {}, { textBlock: { x: 0, y: 0, w: 1, h: 1, angle: 30 } })],
  ['flipped shape', text('Readable', {}, {}, { flipX: true, geom: { t: 'preset', p: 'rtTriangle' } })],
  ['kept upright', text('Upright', {}, {}, { angle: 40, w: 0.7, h: 0.4, beh: { upright: true } })],
  ['bullets', text('One\nTwo', { bullet: '•', align: 'left' })],
  ['numbers', text('One\nTwo', { bullet: '#', align: 'left' })],
  ['letters', text('Bold', {}, { bold: true, italic: true, underline: true, strike: true, caps: 'small' })],
  ['highlight', text('Marked', {}, { highlight: '#ffff00', transparency: 0.3, spacing: 1 })],
  ['background', text('Ground', {}, {}, { style: { block: { background: '#ffe699' } } })],

  ['right angles', lineThrough(BENT, { endArrow: 4 }, { conn: { route: 'rightAngle' } })],
  ['rounded', lineThrough(BENT, { endArrow: 4, rounding: 0.12 }, { conn: { route: 'rightAngle' } })],
  ['curved', lineThrough(BENT, { endArrow: 4 }, { conn: { route: 'curved' } })],
  ['arc', lineThrough(ACROSS, { endArrow: 4 }, { arc: 0.15 })],
  ['label', line({ endArrow: 4 }, { text: textOf('yes') })],
  ['end labels', line({ endArrow: 30 }, { sol: { ends: { b: '1', e: '0..*', bRole: 'a', eRole: 'b' } } })],
  [
    'jump',
    middle => [
      lineThrough(
        [
          [0, -0.25],
          [0, 0.25],
        ],
        {},
      )(middle) as Part,
      line({ weight: 1.5 })(middle) as Part,
    ],
  ],

  ['picture', box({ image: { asset: 'img' } })],
  ['cropped', box({ image: { asset: 'img', crop: { l: 0.3, t: 0.1, r: 0, b: 0.1 } } })],
  ['round', box({ image: { asset: 'img', round: true }, style: { line: { pattern: 0 }, fill: { type: 'none' } } })],
  ['grey', box({ image: { asset: 'img', recolor: 'gray' } })],
  ['sepia', box({ image: { asset: 'img', recolor: 'sepia', brightness: 0.2, contrast: 0.2 } })],
  ['missing picture', box({ image: { asset: 'none' } })],

  ['wall', line({}, { sol: { wall: { t: 0.12 } } })],
  ['room', box({ w: 0.7, h: 0.45, sol: { wallRoom: { t: 0.08 } }, style: { fill: { type: 'none' } } })],
  ...(['road', 'street', 'highway', 'bridge', 'rail', 'river'] as const).map((kind): [string, Draw] => [
    kind,
    lineThrough(
      [
        [-0.35, 0.1],
        [0, -0.1],
        [0.35, 0.1],
      ],
      {},
      { conn: { route: 'curved' }, sol: { road: { kind, t: 0.24 } }, style: {} },
    ),
  ]),
  ['roundabout', box({ w: 0.6, h: 0.6, sol: { road: { kind: 'roundabout', t: 0.12 } } })],
  ...(['horizontal', 'vertical', 'aligned', 'baseline', 'ordinate', 'radius', 'diameter', 'angle', 'arc'] as const).map(
    (kind, i): [string, Draw] => [
      `dimension ${kind}`,
      lineThrough(
        [
          [-0.2, 0.2],
          [0.2, kind === 'horizontal' || kind === 'baseline' || kind === 'angle' || kind === 'arc' ? 0.2 : -0.1],
        ],
        { weight: 0.5 },
        {
          style: { char: { size: 6 }, line: { weight: 0.5 } },
          sol: {
            dim: { kind, offset: 0.15, style: i % 2 ? 'eng' : 'arch', marks: kind === 'baseline' ? [0.5] : undefined },
          },
        },
      ),
    ],
  ),
];

/** A drawing with everything that the renderer knows, each in its cell; `named` writes the names below. */
export function sampleDrawing(named = false): SampleDrawing {
  // A last row that is only partly filled still gets its full height: 25 samples would need 3
  // rows, or 3.15 inches.
  const rows = Math.ceil(SAMPLES.length / COLUMNS);
  const doc = newDoc({ pageW: COLUMNS * CELL.w, pageH: rows * CELL.h });
  const page = doc.pages[0]!;
  // The key must match the asset named by the picture samples.
  doc.assets.img = { mime: 'image/svg+xml', data: PICTURE };
  // The defaults give lines a position and size too, which their builder leaves out. Shapes added
  // later lie in front, as root runs from back to front: in the jump sample the level line comes
  // after the upright one.
  const add = (part: Part) => {
    const id = `s${doc.nextId++}`;
    page.shapes[id] = { id, kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 1, ...part };
    page.root.push(id);
  };
  const samples = SAMPLES.map(([name, draw], i): Sample => {
    // Entry 14, counted from 0, falls in column 2 of row 1: its cell starts at 2.6, 1.05 and its
    // middle is 3.25, 1.475.
    const cell = { x: (i % COLUMNS) * CELL.w, y: Math.floor(i / COLUMNS) * CELL.h, w: CELL.w, h: CELL.h - NAME_HEIGHT };
    const middle = { x: cell.x + cell.w / 2, y: cell.y + cell.h / 2 };
    // Wrapping and flattening lets a single part and an array of parts take the same way.
    for (const part of [draw(middle)].flat()) add(part);
    // The name is centred in the strip below the cell, 0.95 inches under the top of the first row.
    // It takes an id as well, so the ids of later shapes differ between drawings with and without
    // names.
    if (named) {
      add({
        x: middle.x,
        y: cell.y + cell.h + NAME_HEIGHT / 2,
        w: cell.w,
        h: NAME_HEIGHT,
        text: textOf(name),
        beh: { textAutoWidth: true },
        style: { fill: { type: 'none' }, line: { pattern: 0 }, char: { size: 6, color: '#888888' } },
      });
    }
    return { name, cell };
  });
  return { doc, samples };
}
