/*
 * Draws borders with a place for the page's title and registers them as the generator
 * `pageBorder`. The generator picks a design by its style and works out the distance `s` to the
 * page's edges. It then passes on the paths, the title's rectangle and any further texts that the
 * design returns. Designs are independent of each other and share only the small helpers for
 * bands, frames and rules.
 */
import { PATH_KIT } from '../core/presets/path-kit.ts';
import { GENERATORS } from '../core/registries/generators.ts';
import { tintRef } from '../core/theme/color.ts';
import type { ResolvedPath, TextItem, TextRect } from '../core/types/index.ts';
import { dateText } from '../lib/region.ts';
import { fillPath, strokePath } from './colored-paths.ts';
import { drawing, textRect } from './drawing.ts';

const { rect, rrect, line, ellipse } = PATH_KIT;

const COLOR = '@var';
const DARK = '@dk2';
const INK = '#333333';

interface Border {
  paths: ResolvedPath[];
  /** Where the title stands. */
  title: TextRect;
  /**
   * Texts besides the title; only the design `drawing` has one.
   */
  items?: TextItem[];
}

/** Draws the border of a page of w by h inches that keeps the distance `s` to its edges. */
type Design = (w: number, h: number, s: number, by: string) => Border;

const band = (x: number, y: number, w: number, h: number, color = COLOR) => fillPath(rect(x, y, w, h), color);

/**
 * The inset applies to all four sides, so a second frame with a larger inset lies evenly inside
 * the first.
 */
const frame = (w: number, h: number, inset: number, width: number, color = COLOR) =>
  strokePath(rect(inset, inset, w - 2 * inset, h - 2 * inset), color, width);

const rule = (from: number, to: number, y: number, width: number, color = COLOR) =>
  strokePath(line({ x: from, y }, { x: to, y }), color, width);

/**
 * Paths are painted in order, so a band that has to cover something comes later. `banner`,
 * `header`, `sidebar`, `footer` and `ribbon` run their bands to the page's edges; `s` matters
 * there at most for the title or the height.
 */
const DESIGNS: Record<string, Design> = {
  simple: (w, h, s) => ({
    paths: [frame(w, h, s, 1.25), band(s, s, w - 2 * s, 0.6)],
    title: textRect(s + 0.15, s, w - s - 0.15, s + 0.6),
  }),

  banner: w => ({ paths: [band(0, 0, w, 0.7)], title: textRect(0.4, 0, w - 0.4, 0.7) }),

  tabs: (w, _h, s) => {
    const tab = Math.min(4, 0.45 * w);
    return {
      // The tab stands on the rule with square corners.
      paths: [fillPath(rrect(s, s, tab, 0.6, 0.1), COLOR), band(s, s + 0.4, tab, 0.2), rule(s, w - s, s + 0.6, 1.5)],
      title: textRect(s + 0.2, s, s + tab - 0.1, s + 0.6),
    };
  },

  retro: (w, h, s) => ({
    paths: [frame(w, h, s, 3), frame(w, h, s + 0.1, 0.75)],
    title: textRect(s + 0.3, s + 0.15, w - s - 0.3, s + 0.7),
  }),

  sidebar: (w, h, s) => ({ paths: [band(0, 0, 0.9, h)], title: textRect(1.1, s, w - s, s + 0.6) }),

  corners: (w, h, s) => {
    // The signs tell which way the arms go. At the top right, with w = 8.5 and s = 0.3, the line
    // runs from (8.2, 0.9) over the corner (8.2, 0.3) to (7.6, 0.3).
    const corner = (x: number, y: number, right: number, down: number) =>
      line({ x, y: y + 0.6 * down }, { x, y }, { x: x + 0.6 * right, y });
    const marks = [
      ...corner(s, s, 1, 1),
      ...corner(w - s, s, -1, 1),
      ...corner(w - s, h - s, -1, -1),
      ...corner(s, h - s, 1, -1),
    ];
    return { paths: [strokePath(marks, COLOR, 3)], title: textRect(s + 0.3, s + 0.1, w - s - 0.3, s + 0.7) };
  },

  header: w => ({
    paths: [band(0, 0, w, 0.75), band(0, 0.75, w, 0.08, '@accent2')],
    title: textRect(0.4, 0, w - 0.4, 0.75),
  }),

  footer: (w, h, s) => ({ paths: [band(0, h - 0.45, w, 0.45)], title: textRect(s + 0.1, s, w - s, s + 0.6) }),

  frame: (w, h, s) => ({
    paths: [frame(w, h, s, 4.5)],
    title: textRect(s + 0.25, s + 0.15, w - s - 0.25, s + 0.75),
  }),

  drawing: (w, h, s, by) => {
    const width = Math.min(4, 0.45 * w);
    // The title block sits in the bottom right corner of the frame, 0.9 high and split in the
    // middle: the title above, the signature below. On 8.5 by 11 inches with s = 0.3 it starts at
    // x = 4.375 and y = 9.8.
    const [left, right, top, middle] = [w - s - width, w - s, h - s - 0.9, h - s - 0.45];
    // An empty `by` leaves only the date. That is the day of drawing, so the same page shows
    // another date tomorrow.
    const signature: TextItem = {
      x: left + 0.08,
      y: middle,
      w: width - 0.16,
      h: 0.45,
      text: `${by && `Drawn by: ${by}\u2003`}Date: ${dateText(new Date())}`,
      size: 7,
      align: 'left',
      color: INK,
    };
    return {
      paths: [
        frame(w, h, s, 1.25, INK),
        strokePath(rect(left, top, width, 0.9), INK, 1),
        rule(left, right, middle, 0.5, INK),
      ],
      title: textRect(left + 0.08, top, right - 0.08, middle),
      items: [signature],
    };
  },

  ribbon: (w, _h, s) => {
    const [top, bottom] = [s + 0.1, s + 0.65];
    // Closed to a triangle below the left end of the band, where it looks like the ribbon's folded
    // end.
    const fold = line({ x: 0, y: bottom }, { x: 0.3, y: bottom }, { x: 0.3, y: bottom + 0.2 });
    return {
      paths: [band(0, top, w, 0.55), fillPath([...fold, [3]], DARK)],
      title: textRect(0.5, top, w - 0.5, bottom),
    };
  },

  underline: (w, h, s) => ({
    paths: [rule(s, w - s, s + 0.65, 2.25), rule(s, w - s, h - s, 0.75)],
    title: textRect(s, s, w - s, s + 0.6),
  }),

  double: (w, h, s) => ({
    paths: [frame(w, h, s, 1), frame(w, h, s + 0.06, 1)],
    title: textRect(s + 0.25, s + 0.1, w - s - 0.25, s + 0.7),
  }),

  block: (w, _h, s) => ({
    paths: [band(s, s, 0.25, 0.6), band(s + 0.3, s, w - 2 * s - 0.3, 0.6, tintRef(COLOR, 80))],
    title: textRect(s + 0.45, s, w - s - 0.15, s + 0.6),
  }),

  notebook: (w, h, s) => {
    // Holes are 0.45 apart from s + 0.35 on, with their middles more than 0.2 before the frame's
    // right side. A width of 8.5 with s = 0.3 gives 7.35 / 0.45 = 16.3 and so 17 holes.
    // Subtracting 1e-9 avoids an extra one through rounding, and a page too narrow gets none.
    const count = Math.max(0, Math.ceil((w - 2 * s - 0.55) / 0.45 - 1e-9));
    const holes = Array.from({ length: count }, (_, i) => ellipse(s + 0.35 + 0.45 * i, s, 0.07, 0.07)).flat();
    return {
      paths: [frame(w, h, s, 1), ...(count ? [fillPath(holes, DARK)] : [])],
      title: textRect(s + 0.2, s + 0.12, w - s - 0.2, s + 0.72),
    };
  },

  modern: (w, _h, s) => {
    // The band takes 0.4 of the page up to 3.5 inches, and the title is confined to it.
    const width = Math.min(3.5, 0.4 * w);
    return {
      paths: [band(w - s - width, s, width, 0.6), rule(s, w - s, s + 0.6, 0.75)],
      title: textRect(w - s - width + 0.15, s, w - s - 0.15, s + 0.6),
    };
  },
};

/** The frame of a whole page with room for its title, which is the shape's text. */
GENERATORS.pageBorder = (_shape, w, h, { style, by = '' }) => {
  // `hasOwn` ignores inherited names, and an unknown style falls back to `simple`.
  const design = Object.hasOwn(DESIGNS, style) ? DESIGNS[style]! : DESIGNS.simple!;
  // The distance is 0.3 inches unless the page is small: 5 by 7 inches give 0.2.
  const { paths, title, items } = design(w, h, Math.min(0.3, 0.04 * Math.min(w, h)), by);
  return drawing(paths, title, [], items);
};
