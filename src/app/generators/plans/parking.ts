import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import { drawing, textRect } from '../drawing.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The width of a parking stall in inches of the page. */
    stall?: number;
    /** So many stalls share the row, whatever its length. */
    stalls?: number;
  }
}

const { line, P, rect } = PATH_KIT;

/** Of the depth of a stall, when it has no width of its own: 9 by 18 feet. */
const USUAL = 0.5;

const MOST = 500;

/** So much of a stall may be missing at the end of a row. */
const SHORT = 0.03;

/**
 * Parking stalls side by side, as many as there is room for, or as the row has. `lean` is how far they lean, as a part of their depth; on
 * `paved` ground they are marked in the colour of the line.
 */
GENERATORS.parking = ({ sol }, w, h, { lean, paved }) => {
  const slant = (Number(lean) || 0) * h;
  const room = Math.max(0.01, w - slant);
  const fixed = Math.min(MOST, Math.round(Number(sol?.stalls) || 0));
  const usual = Number(sol?.stall) > 0 ? Number(sol!.stall) : USUAL * h;
  const width = fixed > 0 ? room / fixed : Math.min(room, usual);
  const count = fixed > 0 ? fixed : Math.min(MOST, Math.max(1, Math.floor(room / width + SHORT)));
  const lines = Array.from({ length: count + 1 }, (_, i) => {
    const x = Math.min(i * width, room);
    return line({ x, y: h }, { x: x + slant, y: 0 });
  });
  const middle = Math.floor(count / 2) * width + slant / 2;
  return drawing(
    [...(paved ? [P(rect(0, 0, w, h), 'norm', true, false)] : []), P(lines.flat(), 'line', false)],
    textRect(middle, 0, middle + width, h),
  );
};
