import { genGeom, type MasterOptions, makeMaster, type PathSource, pathGeom } from '../../../core/catalogue/master.ts';
import type { Master, Style } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { fitted } from './fit.ts';

/** Small things have no room for margins. */
const CLOSE = { marginL: 0, marginR: 0, marginT: 0, marginB: 0 };

/** Points that can be read on a printed plan, whatever its scale. */
const READABLE = 9;

/** The look of things in plans, in other colours where these are given. */
export const planStyle = (fill = '#ffffff', line = '#404040', weight = 0.5): Style => ({
  fill: { type: 'solid', color: fill },
  line: { color: line, weight },
  char: { size: READABLE, color: '#404040' },
  block: CLOSE,
});

export const PLAN_STYLE = planStyle();

/** For the walls and the furniture of offices. */
export const FLOOR_PLAN_STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '#404040', weight: 0.75 },
  char: { size: READABLE, color: '#404040' },
  block: CLOSE,
};

export const SYMBOL_STYLE: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '#1f1f1f', weight: 0.75 },
  char: { size: 6, color: '#1f1f1f' },
  block: CLOSE,
};

/** Symbols in red letters, for what saves lives. */
export const alarmStyle = (size: number): Style => ({ ...SYMBOL_STYLE, char: { size, color: '#c00000', bold: true } });

/** What hangs above the plane in which the building is cut. */
export const OVERHEAD_STYLE: Style = { ...PLAN_STYLE, line: { ...PLAN_STYLE.line, pattern: 2 } };

export const DASHED_CABINET_STYLE: Style = { ...OVERHEAD_STYLE, fill: { type: 'none' } };

export type Size = readonly [w: number, h: number];

/** A master drawn from above on a grid, `size` inches large on the page. */
export function planMaster(
  id: string,
  name: string,
  [gridW, gridH]: Size,
  [w, h]: Size,
  paths: PathSource[],
  options: MasterOptions,
): Master {
  const geom = pathGeom(gridW, gridH, ...paths);
  return makeMaster(id, name, geom, w, h, fitted(geom, w, h, options));
}

/** A symbol that its letters tell from others: they stay when it gets a name, which stands `beside` or below it. */
export function signed({ geom, text, textRect, ...master }: Master, beside?: Master['textRect']): Master {
  if (geom.t !== 'path' || !text) return { geom, text, textRect, ...master };
  const { size, color, bold } = master.style?.char ?? {};
  const at = Array.isArray(textRect) ? textRect : [0, 0, 1, 1];
  return {
    ...master,
    text,
    geom: genGeom('signed', {
      paths: geom.paths,
      sign: text,
      at,
      size,
      color,
      ...(bold && { bold }),
      ...(beside && { beside }),
    }),
    beh: { upright: true, ...master.beh },
  };
}

/** Makes the masters of one stencil: sizes are inches of the real thing, of which `divisor` are one on the page. */
export const planMasterFactory =
  (prefix: string, words: string, divisor = 48, style = PLAN_STYLE) =>
  (key: string, name: string, w: number, h: number, paths: PathSource[], options?: MasterOptions): Master => {
    const master = planMaster(`${prefix}.${key}`, name, [w, h], [w / divisor, h / divisor], paths, {
      kw: keywords(words, name),
      style,
      ...options,
    });
    return style === SYMBOL_STYLE && master.text ? signed(master) : master;
  };
