import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';
import { entered } from '../entered.ts';
import { fittingSize } from '../text-width.ts';
import { drawn, INK, stroke } from './strokes.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The cells of a tolerance frame, joined by "|". */
    fcf?: string;
  }
}

/** The shape data with the cells of a tolerance frame. */
export const FRAME_CELLS = 'Cells';

/** What stands in the cells of a frame. */
export const frameCells = (shape: Shape, usual = '⌖|⌀0.1 Ⓜ|A|B|C'): string[] =>
  String(entered(shape, FRAME_CELLS) || shape.sol?.fcf || usual).split('|');

/** The widths that the cells of a frame need, in inches. */
export const cellWidths = (texts: readonly string[]): number[] =>
  texts.map((text, i) =>
    i === 1 ? Math.max(0.5, 0.07 * text.length + 0.12) : Math.max(0.28, 0.07 * text.length + 0.1),
  );

/** A tolerance frame: symbol, tolerance and datums in a row of cells, as wide as their texts need. */
GENERATORS.fcf = (shape, w, h, { cells }) => {
  const texts = frameCells(shape, cells ? String(cells) : undefined);
  const widths = cellWidths(texts);
  const scale = w / widths.reduce((sum, width) => sum + width, 0);
  let x = 0;
  const items = widths.map((width, i): TextItem => {
    const text = texts[i]!.trim();
    const item = { x, y: 0, w: width * scale, h, text, color: INK };
    x += item.w;
    return { ...item, size: fittingSize(text, i ? 9 : 11, item.w, h) };
  });
  const dividers = items.slice(1).map(item => drawn(stroke([item.x, 0], [item.x, h])));
  return drawing([PATH_KIT.P(PATH_KIT.rect(0, 0, w, h)), ...dividers], textRect(0, 0, w, h), undefined, items);
};
