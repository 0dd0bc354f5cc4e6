/*
 * Builds the decorative masters: banners, scrolls, seals, frames and line ornaments. Calling the
 * exported function sends a table of rows through one helper, which prefixes the id, adds search
 * words and hands a geometry to makeMaster. Most rows name a preset shape, while the divider,
 * flourish and corner bring their own path. Those three also take their text area from textBelow,
 * so a caption stands under the drawing.
 */
import { type MasterOptions, makeMaster, pathGeom, presetGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master, Style } from '../../../core/types/index.ts';
import { textBelow } from '../master-parts.ts';

/**
 * The options are spread last and shallowly, so a row's own `quick` or `kw` replaces the default
 * as a whole: the seal ends with c 2 and s 3, nothing merged from c 0 and s 2.
 */
const ornament = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`emb.${key}`, name, geom, w, h, {
    kw: `embellishment decoration ornament ${name.toLowerCase()}`,
    quick: { c: 0, s: 2 },
    ...options,
  });

/**
 * Drawn in a box of 100 by 20, the size passed to pathGeom with it; the two must change together.
 */
const FLOURISH = 'M0 10C20 10 25 2 35 2C45 2 45 12 50 12C55 12 55 2 65 2C75 2 80 10 100 10M42 16C46 20 54 20 58 16';
/**
 * Drawn in a box of 20 by 20: an outer angle, an inner one set 4 in from it, and a short diagonal
 * tick.
 */
const CORNER = 'M0 20V4C0 2 2 0 4 0H20M4 20V8C4 6 6 4 8 4H20M8 8L12 12';

/**
 * These paths are open strokes, so a fill is switched off to leave just the lines.
 */
const ACCENT_LINES: Style = { fill: { type: 'none' }, line: { color: '@accent1', weight: 1.25 } };
const DARK_LINES: Style = { fill: { type: 'none' }, line: { color: '@dk1', weight: 1 } };

/**
 * In the divider, flourish and corner, textBelow supplies the style. The first two then narrow its
 * text area, and their textRect must follow the spread to win: the divider's caption spans its
 * width of 4 and is 0.6 × 0.25 = 0.15 high.
 */
export const embellishments = (): Master[] => [
  ornament('ribbon', 'Ribbon Banner', presetGeom('ribbon2'), 3, 0.8, { text: 'Banner' }),
  ornament('ribbonDown', 'Ribbon Banner 2', presetGeom('ribbon'), 3, 0.8, { text: 'Banner' }),
  ornament('curved', 'Curved Ribbon', presetGeom('ellipseRibbon2'), 3, 0.9, { text: 'Banner' }),
  ornament('scrollH', 'Horizontal Scroll', presetGeom('horizontalScroll'), 3, 1.2, { text: 'Title' }),
  ornament('scrollV', 'Vertical Scroll', presetGeom('verticalScroll'), 1.2, 2, { text: 'Notes' }),
  ornament('wave', 'Wave Banner', presetGeom('wave'), 2.5, 0.8, { text: 'Title' }),
  ornament('doubleWave', 'Double Wave', presetGeom('doubleWave'), 2.5, 0.8),
  ornament('seal', 'Seal', presetGeom('star24'), 1.2, 1.2, { text: 'Best', quick: { c: 2, s: 3 } }),
  ornament('burst', 'Starburst', presetGeom('irregularSeal1'), 1.4, 1.2, { text: 'New!', quick: { c: 2, s: 4 } }),
  ornament('burst2', 'Starburst 2', presetGeom('irregularSeal2'), 1.4, 1.2, { text: 'Sale', quick: { c: 2, s: 4 } }),
  ornament('plaque', 'Plaque', presetGeom('plaque'), 2, 1, { text: 'Title' }),
  ornament('frame', 'Picture Frame', presetGeom('frame'), 2, 1.5),
  ornament('halfFrame', 'Corner Frame', presetGeom('halfFrame'), 1, 1),
  ornament('divider', 'Divider', pathGeom(100, 10, 'M0 5H44M56 5H100', 'M50 0L56 5L50 10L44 5Z'), 4, 0.25, {
    ...textBelow({
      fill: { type: 'solid', color: '@accent1' },
      line: { color: '@accent1', weight: 1 },
      char: { color: '@dk1' },
    }),
    textRect: [0, 1, 1, 1.6],
  }),
  ornament('flourish', 'Flourish', pathGeom(100, 20, FLOURISH), 3, 0.6, {
    ...textBelow(ACCENT_LINES),
    textRect: [0, 1, 1, 1.6],
  }),
  ornament('corner', 'Corner Ornament', pathGeom(20, 20, CORNER), 0.8, 0.8, textBelow(ACCENT_LINES)),
  ornament('braces', 'Brace Pair', presetGeom('bracePair'), 2, 1, { style: DARK_LINES }),
  ornament('brackets', 'Bracket Pair', presetGeom('bracketPair'), 2, 1, { style: DARK_LINES }),
];
