/*
 * Draws the symbol of a web page: a sheet with a folded corner and, on it, a small sketch of what
 * such a page holds. The generator works out the content area from the page's size and passes it
 * to the function that KINDS has for the chosen kind, which returns paths in painting order. Grey
 * text lines come from a helper in that same content object, already bound to the area's corner
 * and width. An unknown kind gets plain text lines, and the shape's name goes through nameBelow.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedPath, Segments } from '../../core/types/index.ts';
import { nameBelow } from '../named.ts';
import { circle, cross, lineThrough, polygon, wfChevron, wfFill, wfListLines, wfStroke } from './wireframe/kit.ts';

const { rect, rrect, P } = PATH_KIT;

const BLUE = '#5b8fc9';
const PALE = '#c9d6ea';
const GREY = '#9aa3af';
const DARK = '#5c6370';
const RED = '#d63b2f';

/** The part of a page that shows its content. */
interface Content {
  /**
   * Top left corner of the content area, measured from the corner of the page; the sketches add
   * their own offsets to it.
   */
  x: number;
  y: number;
  /** Its width, and the height of the page. */
  l: number;
  h: number;
  /** The shorter side of the page. */
  m: number;
  /**
   * Rows of text: dx and dy count from the corner of the area, not of the page, and the width is l
   * unless another is given.
   */
  lines: (dx: number, dy: number, n: number, pitch: number, width?: number) => ResolvedPath;
}

const area = (segs: Segments, color: string) => wfFill(segs, color, '');
const field = (segs: Segments) => wfFill(segs, '#ffffff', GREY, 0.5);

/**
 * Horizontal measures are parts of l, vertical ones parts of the whole page height h. As the area
 * begins at 0.2 * h, an offset beyond 0.8 * h would leave the page. Radii use m, so that circles
 * stay inside narrow pages.
 */
const KINDS: Record<string, (content: Content) => ResolvedPath[]> = {
  home: ({ x, y, l, h, lines }) => [area(rect(x, y, l, 0.22 * h), PALE), lines(0, 0.34 * h, 3, 0.1 * h)],
  form: ({ x, y, l, h }) => [
    field([0, 1, 2].flatMap(k => rect(x, y + 0.18 * h * k, l, 0.1 * h))),
    area(rect(x, y + 0.56 * h, 0.45 * l, 0.1 * h), BLUE),
  ],
  search: ({ x, y, l, h, lines }) => [field(rrect(x, y, l, 0.12 * h, 0.06 * h)), lines(0, 0.25 * h, 4, 0.1 * h)],
  // Pictures and texts share a pitch of 0.18 * h, so both formulas must change together. The texts
  // start at 0.34 * l and take 0.66 * l, which ends them flush with the search field.
  results: ({ x, y, l, h, lines }) => [
    field(rrect(x, y, l, 0.12 * h, 0.06 * h)),
    area(
      [0, 1, 2].flatMap(k => rect(x, y + (0.2 + 0.18 * k) * h, 0.24 * l, 0.12 * h)),
      PALE,
    ),
    ...[0, 1, 2].map(k => lines(0.34 * l, (0.23 + 0.18 * k) * h, 2, 0.06 * h, 0.66 * l)),
  ],
  // The stripe and the white bar lie on the blue card and so have to follow it; the field and the
  // button stand below.
  checkout: ({ x, y, l, h }) => [
    area(rrect(x, y, l, 0.32 * h, 0.03 * h), BLUE),
    area(rect(x, y + 0.07 * h, l, 0.06 * h), DARK),
    area(rect(x + 0.1 * l, y + 0.2 * h, 0.35 * l, 0.05 * h), '#ffffff'),
    field(rect(x, y + 0.4 * h, l, 0.1 * h)),
    area(rect(x, y + 0.58 * h, l, 0.1 * h), BLUE),
  ],
  // Head and shoulders are white shapes on the pale disc, all sized by r, so the figure scales as
  // one.
  account: ({ x, y, l, h, m, lines }) => {
    const [cx, cy, r] = [x + l / 2, y + 0.14 * h, 0.16 * m];
    return [
      area(circle(cx, cy, r), PALE),
      area(circle(cx, cy - 0.25 * r, 0.32 * r), '#ffffff'),
      area(
        [[0, cx - 0.6 * r, cy + 0.65 * r], [2, cx - 0.6 * r, cy, cx + 0.6 * r, cy, cx + 0.6 * r, cy + 0.65 * r], [3]],
        '#ffffff',
      ),
      lines(0, 0.42 * h, 3, 0.1 * h),
    ];
  },
  about: ({ x, y, l, h, m, lines }) => [
    area(
      [0.2, 0.5, 0.8].flatMap(at => circle(x + at * l, y + 0.08 * h, 0.08 * m)),
      PALE,
    ),
    area(rect(x + 0.2 * l, y + 0.24 * h, 0.6 * l, 0.06 * h), DARK),
    lines(0, 0.4 * h, 3, 0.09 * h),
  ],
  // The hook of the question mark is two curves in one stroke, the second going on from where the
  // first ends; the dot is a separate disc below them.
  help: ({ x, y, l, h, m, lines }) => {
    const [cx, cy, r] = [x + l / 2, y + 0.16 * h, 0.17 * m];
    return [
      area(circle(cx, cy, r), BLUE),
      wfStroke(
        [
          [0, cx - 0.35 * r, cy - 0.25 * r],
          [2, cx - 0.35 * r, cy - 0.8 * r, cx + 0.4 * r, cy - 0.8 * r, cx + 0.35 * r, cy - 0.2 * r],
          [2, cx + 0.3 * r, cy, cx, cy, cx, cy + 0.25 * r],
        ],
        '#ffffff',
        1.25,
      ),
      area(circle(cx, cy + 0.55 * r, 0.1 * r), '#ffffff'),
      lines(0, 0.44 * h, 3, 0.1 * h),
    ];
  },
  // Three boxes of 0.28 * l start at 0, 0.36 and 0.72, so the last ends exactly at the right edge.
  // Half a box is 0.14 * l, which puts the middle one's centre at 0.5 * l, right under the trunk.
  // The lines come first and the boxes cover their ends.
  sitemap: ({ x, y, l, h }) => {
    const boxes = [0, 0.36, 0.72].map(at => x + at * l);
    return [
      wfStroke(
        [
          ...lineThrough([x + l / 2, y + 0.12 * h], [x + l / 2, y + 0.28 * h]),
          ...lineThrough(
            [boxes[0]! + 0.14 * l, y + 0.28 * h],
            [boxes[0]! + 0.14 * l, y + 0.2 * h],
            [boxes[2]! + 0.14 * l, y + 0.2 * h],
            [boxes[2]! + 0.14 * l, y + 0.28 * h],
          ),
        ],
        DARK,
      ),
      area(rect(x + 0.33 * l, y, 0.34 * l, 0.12 * h), BLUE),
      area(
        boxes.flatMap(left => rect(left, y + 0.28 * h, 0.28 * l, 0.12 * h)),
        PALE,
      ),
    ];
  },
  // Two tiles of 0.48 * l at a step of 0.52 * l fill the width and leave a gap of 0.04 * l.
  gallery: ({ x, y, l, h }) => [
    area(
      [0, 1].flatMap(row => [0, 1].flatMap(col => rect(x + 0.52 * l * col, y + 0.3 * h * row, 0.48 * l, 0.26 * h))),
      PALE,
    ),
  ],
  video: ({ x, y, l, h, m, lines }) => [
    area(rect(x, y, l, 0.4 * h), '#2d323a'),
    area(wfChevron(x + l / 2 + 0.01, y + 0.2 * h, 0.08 * m, 'right'), '#ffffff'),
    lines(0, 0.52 * h, 2, 0.1 * h),
  ],
  // The cart is one unbroken line: handle, sloping side, base, front, and back along the rim. It
  // ends at 0.19 * l because the side, which runs from 0.15 to 0.3 over a height of 0.3, has
  // reached 0.15 + 0.15 * 0.08 / 0.3 = 0.19 there.
  cart: ({ x, y, l, h, m }) => [
    wfStroke(
      lineThrough(
        [x, y],
        [x + 0.15 * l, y],
        [x + 0.3 * l, y + 0.3 * h],
        [x + 0.85 * l, y + 0.3 * h],
        [x + l, y + 0.08 * h],
        [x + 0.19 * l, y + 0.08 * h],
      ),
      DARK,
      1,
    ),
    area(
      [0.38, 0.78].flatMap(at => circle(x + at * l, y + 0.4 * h, 0.04 * m)),
      DARK,
    ),
  ],
  login: ({ x, y, l, h, m }) => [
    area(circle(x + l / 2, y + 0.1 * h, 0.1 * m), PALE),
    field([0.3, 0.44].flatMap(at => rect(x, y + at * h, l, 0.09 * h))),
    area(rect(x, y + 0.6 * h, l, 0.1 * h), BLUE),
  ],
  article: ({ x, y, l, h, lines }) => [area(rect(x, y, 0.7 * l, 0.06 * h), DARK), lines(0, 0.16 * h, 6, 0.09 * h)],
  // The envelope is a rectangle with the flap as a line from corner to corner through a point
  // below the middle.
  contact: ({ x, y, l, h, lines }) => [
    wfStroke([...rect(x, y, l, 0.3 * h), ...lineThrough([x, y], [x + l / 2, y + 0.17 * h], [x + l, y])], DARK),
    lines(0, 0.42 * h, 3, 0.1 * h),
  ],
  // The pin is two mirrored curves that start and end at the tip, so everything in it is measured
  // upwards from there in units of r.
  map: ({ x, y, l, h, m }) => {
    const [cx, tip, r] = [x + l / 2, y + 0.36 * h, 0.075 * m];
    return [
      area(rect(x, y, l, 0.5 * h), '#e6efe3'),
      area(
        [
          [0, cx, tip],
          [2, cx - 0.6 * r, tip - 1.2 * r, cx - 1.9 * r, tip - 3.2 * r, cx, tip - 3.2 * r],
          [2, cx + 1.9 * r, tip - 3.2 * r, cx + 0.6 * r, tip - 1.2 * r, cx, tip],
          [3],
        ],
        RED,
      ),
      area(circle(cx, tip - 2.15 * r, 0.35 * r), '#ffffff'),
    ];
  },
  error: ({ x, y, l, h, m }) => [
    area(circle(x + l / 2, y + 0.22 * h, 0.18 * m), RED),
    wfStroke(cross(x + l / 2, y + 0.22 * h, 0.07 * m), '#ffffff', 1.5),
  ],
  download: ({ x, y, l, h }) => [
    wfStroke(
      [
        ...lineThrough([x + l / 2, y], [x + l / 2, y + 0.35 * h]),
        ...lineThrough([x + 0.3 * l, y + 0.22 * h], [x + l / 2, y + 0.36 * h], [x + 0.7 * l, y + 0.22 * h]),
        ...lineThrough([x, y + 0.48 * h], [x + l, y + 0.48 * h]),
      ],
      DARK,
      1.25,
    ),
  ],
  // Five horizontal and six vertical lines give four rows of five days. The red heading comes last
  // and ends at 0.1 * h, where the grid begins.
  calendar: ({ x, y, l, h }) => [
    wfStroke(
      [
        ...[0, 1, 2, 3, 4].flatMap(k => lineThrough([x, y + 0.1 * h * (k + 1)], [x + l, y + 0.1 * h * (k + 1)])),
        ...[0, 1, 2, 3, 4, 5].flatMap(k => lineThrough([x + (k * l) / 5, y + 0.1 * h], [x + (k * l) / 5, y + 0.5 * h])),
      ],
      GREY,
      0.5,
    ),
    area(rect(x, y, l, 0.1 * h), RED),
  ],
  // Each disc and its two text lines use the same step of 0.2 * h, which keeps a post together.
  forum: ({ x, y, l, h, m, lines }) => [
    area(
      [0, 1, 2].flatMap(p => circle(x + 0.05, y + 0.2 * h * p + 0.05, 0.05 * m)),
      PALE,
    ),
    ...[0, 1, 2].map(p => lines(0.25 * l, 0.2 * h * p + 0.02, 2, 0.07 * h, 0.75 * l)),
  ],
  blog: ({ x, y, l, h, lines }) => [
    area([...rect(x, y, l, 0.18 * h), ...rect(x, y + 0.46 * h, l, 0.14 * h)], PALE),
    lines(0, 0.26 * h, 2, 0.08 * h),
  ],
  faq: ({ x, y, l, h }) => [
    wfFill(rect(x, y, l, 0.1 * h), PALE, GREY, 0.5),
    field([1, 2, 3].flatMap(k => rect(x, y + 0.14 * h * k, l, 0.1 * h))),
  ],
  dashboard: ({ x, y, l, h, lines }) => [
    area(
      [0.5, 0.8, 0.35, 0.65].flatMap((part, i) => {
        // The bars stand on a common base line at 0.5 * h. As y grows downwards, the top is the
        // base minus the height: a part of 0.8 is 0.4 * h high and starts at 0.1 * h.
        const height = 0.5 * h * part;
        return rect(x + ((i + 0.16) * l) / 4, y + 0.5 * h - height, (0.68 * l) / 4, height);
      }),
      BLUE,
    ),
    lines(0, 0.6 * h, 2, 0.08 * h),
  ],
};

GENERATORS.webPage = (_shape, w, h, { kind }) => {
  const m = Math.min(w, h);
  const corner = 0.18 * m;
  const [x, y, l] = [0.12 * w, 0.2 * h, 0.76 * w];
  // Binds the corner and the usual width of the area, so a sketch passes only offsets, a count and
  // a pitch.
  const lines: Content['lines'] = (dx, dy, n, pitch, width = l) => wfListLines(x + dx, y + dy, width, n, pitch, GREY);
  const name = String(kind);
  // The check for an own key keeps a name such as "toString" from finding an inherited method. A
  // missing kind becomes the text "undefined", isn't found either, and gets five lines.
  const content = Object.hasOwn(KINDS, name) ? KINDS[name]!({ x, y, l, h, m, lines }) : [lines(0, 0, 5, 0.1 * h)];
  const sheet = P(polygon([0, 0], [w - corner, 0], [w, corner], [w, h], [0, h]));
  const fold = wfStroke(lineThrough([w - corner, 0], [w - corner, corner], [w, corner]), DARK, 0.5);
  // The sheet has to be first, as it would otherwise cover the fold and the content.
  return nameBelow([sheet, fold, ...content], w, h);
};
