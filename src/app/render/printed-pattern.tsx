import type { VNode } from 'preact';
import { invertMatrix, scaleMatrix, svgMatrix } from '../core/geometry/matrix.ts';
import { pathBounds, segsToPath } from '../core/geometry/path.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Matrix, Segments } from '../core/types/index.ts';
import { TILE_UNIT } from './fill.tsx';
import { hatchLines } from './hatch-lines.ts';
import { type PatternTile, patternTile } from './pattern-tiles.ts';
import { round5 } from './round.ts';
import { defId, type ShapePaint } from './shape-paint.ts';

/** A path filled with its shape's pattern, for print. */
export function printedPattern(paint: ShapePaint, segs: Segments, n: number): VNode {
  const { style, ctx } = paint;
  const { pattern = 2, color = '@dk1', color2, transparency = 0 } = style.fill;
  return (
    <g key={`g${n}`} opacity={transparency ? round5(1 - transparency) : undefined}>
      <path d={segsToPath(segs)} fill={resolveColor(color2, ctx.theme, '#ffffff')} />
      {printedHatch(paint, segs, n, {
        tile: patternTile(pattern),
        place: scaleMatrix(TILE_UNIT),
        ink: resolveColor(color, ctx.theme, '#000000'),
      })}
    </g>
  );
}

interface Hatch {
  tile: PatternTile;
  /** From units of the tile to those of the path. */
  place: Matrix;
  ink: string;
}

/** A path filled with what a tile repeats, for print: as lines that are cut off at the path. */
export function printedHatch(paint: ShapePaint, segs: Segments, n: number, { tile, place, ink }: Hatch): VNode | null {
  const area = pathBounds(segs, invertMatrix(place));
  if (!area) return null;
  const id = defId(paint, `-c${n}`);
  paint.defs.push(
    <clipPath id={id}>
      <path d={segsToPath(segs)} />
    </clipPath>,
  );
  return (
    <g key={`h${n}`} clip-path={`url(#${id})`}>
      <g transform={svgMatrix(place)} fill="none" stroke={ink}>
        {hatchLines(tile, area).map(({ d, w, dashes }) => (
          <path key={d} d={d} stroke-width={w} stroke-dasharray={dashes?.join(' ')} />
        ))}
      </g>
    </g>
  );
}
